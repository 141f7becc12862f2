#pragma once

#include "albumdb/Types.h"

#include <optional>

// Files registered in albums. Two places are the same file when their FileLocation::key() is equal.

Result<ItemId> DB2_DBRegisterFI(CKdDatabase &db, FolderId album, const RegistFileInfo &file); // at the album's end

Result<std::vector<ItemRecord>> DB2_GetRsobj(CKdDatabase &db, FolderId album); // live items in thumbnail order
// A file can lie in an album more than once. In thumbnail order.
Result<std::vector<ItemRecord>> ItemsOfFile(CKdDatabase &db, FolderId album, const FileLocation &file);
Result<std::vector<ItemRecord>> AllFileItems(CKdDatabase &db);  // of the whole cabinet, live or not
Result<std::vector<ItemRecord>> LiveFileItems(CKdDatabase &db); // without the dustbin
Result<ItemRecord> DB2_DBGetItem(CKdDatabase &db, ItemId item);
Result<std::optional<ItemRecord>> DB2_GetRsobjfromitemID(CKdDatabase &db, ItemId item); // a missing one is no error

// The full path of the file, for an album marker its name; "" when there is no such item.
QString DB2_getFilenameFromitemID(const ItemRecord &item);
Result<QString> DB2_getFilenameFromitemIDDbobj(CKdDatabase &db, ItemId item);

// Where a file is registered.
Result<std::optional<ItemId>> DB2_CheckRegisterFile(CKdDatabase &db, const FileLocation &file, FolderId album);
Result<std::optional<ItemId>> DB2_CheckRegDustFile(CKdDatabase &db, const FileLocation &file, FolderId album);
Result<std::optional<ItemId>> DB2_getitemIDFromFileAlbum(CKdDatabase &db, const QString &albumPath,
                                                         const FileLocation &file);
Result<int> DB2_SameCheckDB(CKdDatabase &db, const std::vector<FileLocation> &files,
                            FolderId album); // how many are there
// All items of that file, discarded ones too; no album: in any.
Result<std::vector<ItemRecord>> DB2_GetFullPathRsobj(CKdDatabase &db, const FileLocation &file,
                                                     std::optional<FolderId> album = {});
Result<std::vector<ItemRecord>> DB2_SetSeekFile(CKdDatabase &db, const ItemIds &items); // ordered by place

// Number and bytes of the files of an album and all below it, or of the given items.
Result<SizeTotals> DB2_GetAllFIleSize8(CKdDatabase &db, FolderId album, const ItemIds &only = {});

// What the cabinet knows about a file.
Result<> DB2_DBEditFI(CKdDatabase &db, ItemId item, const RegistFileInfo &file);            // all but place and album
Result<> DB2_EditFilename(CKdDatabase &db, const ItemIds &items, const FileLocation &file); // the new place
Result<> DB2_Editfsize_date(CKdDatabase &db, ItemId item, quint64 fileSize, const QDateTime &stamp);

// Moving inside a cabinet. A live item that the album holds already (FindProducts) gives way, after the other one has
// taken over the contents, texts and relations that only it had.
Result<> DB2_AllFileMove(CKdDatabase &db, const ItemIds &items, FolderId album, const Progress &progress = {});

// Deletes items with everything that hangs on them, and closes the gaps in their albums. An album marker of the dustbin
// deletes its album. Items that are gone already are no error.
Result<> DB2_DBFileDeleteitemID(CKdDatabase &db, const ItemIds &items, const Progress &progress = {});
