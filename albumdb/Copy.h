#pragma once

#include "albumdb/Types.h"

#include <memory>
#include <optional>

class QMimeData;

// Copying between albums and cabinets: all data, pictures, contents; relations where both items are copied.

// An album tree under a parent (none: to the top), the top album under a new name when one is given. No album:
// everything. Discarded albums and items stay behind.
Result<FolderId> DB2_DBFoldercopyReName(CKdDatabase &from, std::optional<FolderId> album, CKdDatabase &to,
                                        std::optional<FolderId> parent, const QString &newName = {},
                                        const Progress &progress = {});
// Into albums of the same paths when they are there.
Result<FolderId> DB2_PreFolderCopy(CKdDatabase &from, FolderId album, CKdDatabase &to, std::optional<FolderId> parent,
                                   const Progress &progress = {});
// Moves an album tree inside one cabinet, discarded albums included; items keep their ids.
Result<> DB2_DBFoldercopyReNameMove(CKdDatabase &db, FolderId album, std::optional<FolderId> parent,
                                    const QString &newName = {}, const Progress &progress = {});
// An album tree as a cabinet of its own: to is empty. Related items from outside the tree go along.
Result<FolderId> DB2_DBCabinetCopy(CKdDatabase &from, FolderId album, CKdDatabase &to, const Progress &progress = {});

// Single items, to the end of the album. A product that it holds already (FindProducts), or has in the dustbin, learns
// what its copy knows; the copied item itself stays as it is. Album markers stay behind.
Result<ItemIds> DB2_AllFileCopy(CKdDatabase &from, const ItemIds &items, CKdDatabase &to, FolderId album,
                                const Progress &progress = {});
Result<> DB2_FileEditRel(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target); // data and contents
Result<> DB2_SubstituPic(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target); // the picture too

// By way of a clipboard cabinet, which holds what was copied or cut last.
Result<> DB2_Copy(CKdDatabase &db, const ItemIds &items, CKdDatabase &clipboard, const Progress &progress = {});
Result<> DB2_Cut(CKdDatabase &db, const ItemIds &items, CKdDatabase &clipboard, const Progress &progress = {});
Result<ItemIds> DB2_Paste(CKdDatabase &clipboard, CKdDatabase &db, FolderId album, const Progress &progress = {});

// Found items with their albums into an empty cabinet; rootText goes in front of every album path.
Result<> DB2_CopyFindresult(CKdDatabase &db, const ItemIds &items, CKdDatabase &result, const QString &rootText = {},
                            const Progress &progress = {});
// What the cabinet knows about them by now, and which of them lie in its dustbin.
Result<> RenewFindresult(CKdDatabase &db, CKdDatabase &result);

// A file's picture or text for the system clipboard, which the caller sets. dpi: of drawings and metafiles.
Result<std::unique_ptr<QMimeData>> DB2_CopyClipboard(const QString &filePath, int dpi);
