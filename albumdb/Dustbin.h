#pragma once

#include "albumdb/Types.h"

#include <optional>

// A discarded album is flagged with all below it; one marker among the entries of the dustbin stands for it, and its
// items keep their places. Taking it out undoes exactly that: a sub-album with a marker of its own stays discarded.

Result<> DB2_SelectFlagAlbum(CKdDatabase &db, FolderId album, bool inDustbin);
Result<> DB2_AddSelectFlag(CKdDatabase &db, const ItemIds &items); // to the dustbin's end
Result<> DB2_GoDustContent(CKdDatabase &db, FolderId album);       // an album's items and direct sub-albums

// Takes entries out: markers first, then files, each to the end of its album. A file whose album stays discarded
// goes into a new album below the nearest live one; add AlbumMarkersAbove to the entries to avoid that.
Result<> DB2_DeleteSelectFlag(CKdDatabase &db, const ItemIds &entries);
Result<ItemIds> AlbumMarkersAbove(CKdDatabase &db, const ItemIds &entries);
// For a discarded album a free path for its restored files; nothing for a live one.
Result<std::optional<QString>> DB2_CheckSelectFlag(CKdDatabase &db, FolderId album);

Result<std::vector<ItemRecord>> DB2_DustbinData(CKdDatabase &db);
Result<> EmptyDustbin(CKdDatabase &db, const Progress &progress = {}); // for good
Result<bool> DB2_ExistSelectFlag(CKdDatabase &db);
Result<> DB2_SetSelectFlagToChildAlbum(CKdDatabase &db); // for older cabinets: flags live albums below a discarded one
