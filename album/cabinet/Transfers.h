#pragma once

#include "albumdb/Types.h"

#include <optional>

namespace album {

// Items and albums on their way to another album of the same or of another cabinet. What moves between cabinets goes
// into the dustbin of its source once the target has everything: nobody knows yet which of the two will be saved.

struct ItemTransfer
{
    CKdDatabase &from;
    ItemIds items;
    CKdDatabase &to;
    FolderId album{};
    bool copy = false;
    std::optional<ItemId> before = {}; // else to the end
};
// Those that have arrived.
Result<ItemIds> TransferItems(const ItemTransfer &transfer, const Progress &progress = {});

struct AlbumTransfer
{
    CKdDatabase &from;
    std::optional<FolderId> album; // none: all, as the clipboard holds it
    CKdDatabase &to;
    FolderId parent{};
    bool copy = false;
};
Result<FolderId> TransferAlbum(const AlbumTransfer &transfer, const Progress &progress = {});

// An album with everything below it as a cabinet of its own. A file that has that name is replaced at the end only.
Result<> SaveAlbumAsCabinet(CKdDatabase &db, FolderId album, const QString &path, const Progress &progress = {});

// A name that is free below the parent: "椅子", then "コピー(1)～椅子".
Result<QString> MakeCopyAlbumName(CKdDatabase &db, FolderId parent, const QString &name);

} // namespace album
