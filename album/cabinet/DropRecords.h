#pragma once

#include "albumdb/Types.h"

#include <memory>

class QMimeData;

namespace album {

class CKORDIADoc;

// What leaves a cabinet by mouse or clipboard: records that the editor reads, the files for other programs, and which
// items or album of which cabinet it was for the windows of this program.
// missing: items whose files are known to be away; nobody waits for a drive here.
std::unique_ptr<QMimeData> MakeItemData(CKORDIADoc &cabinet, FolderId album, const ItemIds &items,
                                        const std::set<ItemId> &missing = {});
std::unique_ptr<QMimeData> MakeAlbumData(CKORDIADoc &cabinet, FolderId album);

struct DraggedItems
{
    QString cabinet; // CKORDIADoc::GetFileName
    FolderId album{};
    ItemIds items; // none: the album itself
};
std::optional<DraggedItems> ReadDragged(const QMimeData &data);

// Files that bring product data along.
struct Product
{
    QString file;
    std::vector<InfoContent> contents = {};
    QString spec = {}, comment = {};
};
std::unique_ptr<QMimeData> MakeProductData(const std::vector<Product> &products);

// Files from outside, read at once: the data go with the drop.
struct DroppedFiles
{
    QStringList files;
    std::vector<Product> products; // those that brought data
};
DroppedFiles ReadFiles(const QMimeData &data);
bool HasFilesToRegister(const QMimeData &data); // or folders

// The records of items, one after another. They name the cabinet in which others find the items later, if there is one.
Result<QString> BuildDragText(CKdDatabase &db, const QString &cabinet, FolderId album, const ItemIds &items);

} // namespace album
