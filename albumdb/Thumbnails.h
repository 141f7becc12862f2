#pragma once

#include "albumdb/Types.h"

#include <optional>

// Stored pictures, and the order in which an album shows its items. After every function of this library the
// live items of each album are numbered 1 to n, and so is the dustbin.

Result<std::optional<ThumbnailRecord>> DB2_DBSearchThumb(CKdDatabase &db, ItemId item);
Result<> DB2_SaveDBFromFile(CKdDatabase &db, ItemId item, const ThumbnailRecord &thumbnail);
Result<ThumbnailKind> DB2_WriteFileFromDB(CKdDatabase &db, ItemId item, const QString &filePath);

// Files whose picture was not made yet: registering them was cut off, or they were saved early.
Result<ItemIds> ItemsWithoutPicture(CKdDatabase &db);
// Gives the saved file of a cabinet the pictures that it lacks, with what was found out about their files.
Result<> CompletePictures(CKdDatabase &work, CKdDatabase &saved, const Progress &progress = {});

// Puts the moved items, in their listed order, before or after the target among its neighbours.
Result<> DB2_OrderChange(CKdDatabase &db, ItemId target, bool after, const ItemIds &moved);
Result<> DB2_SetSort(CKdDatabase &db, FolderId album, const std::vector<SortKey> &keys, const Progress &progress = {});
Result<int> DB2_GetThumbOrderMax(CKdDatabase &db, FolderId album); // number of live items
