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

// A file with what it brings along about its product, often nothing.
struct Product
{
    Product(const QString &file, std::vector<InfoContent> contents = {}, const QString &spec = {},
            const QString &comment = {})
        : file(file), contents(std::move(contents)), spec(spec), comment(comment)
    {}
    QString file;
    std::vector<InfoContent> contents;
    QString spec, comment;
};
inline std::vector<Product> AsProducts(const QStringList &files)
{
    return {files.begin(), files.end()};
}
std::unique_ptr<QMimeData> MakeProductData(const std::vector<Product> &products);

std::vector<Product> ReadFiles(const QMimeData &data); // from outside, at once: the data go with the drop
bool HasFilesToRegister(const QMimeData &data);        // or folders

// The records of items, one after another. They name the cabinet in which others find the items later, if there is one.
Result<QString> BuildDragText(CKdDatabase &db, const QString &cabinet, FolderId album, const ItemIds &items);

} // namespace album
