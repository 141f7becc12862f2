/*
 * Turns items, albums and products into mime data for dragging and the clipboard, and reads such
 * data back. Up to three forms travel together: a binary one for this program's own windows,
 * written by addOwn and read by ReadDragged; text records built with CDropInfo; and file URLs.
 * ReadFiles joins the last two again, matching records to files by path.
 */
#include "album/cabinet/DropRecords.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "platform/DropInfo.h"
#include "platform/DroppedFiles.h"

#include <QDataStream>
#include <QMimeData>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace album {

namespace {

const QString ownType = u"application/x-album-items"_s;

// Order and widths must match ReadDragged: the cabinet's name, the album as 64 bits, the count as
// 32 bits, then each item as 64 bits.
void addOwn(QMimeData &data, const QString &cabinet, FolderId album, const ItemIds &items)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << cabinet << qint64(album) << qint32(items.size());
    for (const ItemId item : items)
        stream << qint64(item);
    data.setData(ownType, bytes);
}

} // namespace

std::unique_ptr<QMimeData> MakeProductData(const std::vector<Product> &products)
{
    auto data = std::make_unique<QMimeData>();
    QString text;
    QList<QUrl> files;
    for (const Product &product : products) {
        files += QUrl::fromLocalFile(product.file);
        CDropInfo record;
        // The file has just been added, so numbers start at 1.
        record.AddItem(u"No"_s, QString::number(files.size()));
        record.AddItem(u"ファイル名"_s, product.file);
        for (const InfoContent &content : product.contents)
            record.AddItem(content.InfoName, ContentsWithKind(content));
        record.AddItem(u"Comment"_s, product.comment);
        // The 0 and its comma go before the text here and in BuildDragText. ReadFiles takes
        // everything after the first comma: "0,A,B" gives back "A,B".
        record.AddItem(u"スペック"_s, u"0,"_s + product.spec);
        text += record.GetText();
    }
    data->setUrls(files);
    SetDropText(*data, text);
    return data;
}

// The files decide what is returned and in which order; the records only add to them. A file
// without a record comes back with its path alone, and a record whose file is not in the list is
// left out.
std::vector<Product> ReadFiles(const QMimeData &data)
{
    std::vector<Product> products, files;
    const CDropInfo records(DropTextOf(data));
    for (const CDropItem &item : records.Items()) {
        // "No" opens a record, and the tags after it belong to that product until the next "No".
        // Tags before the first one have no product and are skipped.
        if (item.tag == "No"_L1)
            products.emplace_back(QString());
        else if (products.empty())
            continue;
        else if (item.tag == u"ファイル名"_s)
            products.back().file = item.value;
        else if (item.tag == "Comment"_L1)
            products.back().comment = item.value;
        else if (item.tag == u"スペック"_s)
            products.back().spec = item.value.section(u',', 1);
        else if (const auto content = ReadWithKind(item.tag == u"区分2"_s ? u"区分"_s
                                                                          : item.tag, // records have their own
                                                   item.value))
            products.back().contents.push_back(*content);
    }
    std::multimap<QString, Product> ofFile; // some share a photograph
    for (const Product &product : products)
        ofFile.emplace(product.file, product);
    // Each record is used up once given out: when two products share a photograph and the list
    // names it twice, each entry gets its own product.
    for (const QString &file : FilesOf(data)) {
        const auto product = ofFile.find(file);
        files.push_back(product == ofFile.end() ? Product(file) : product->second);
        if (product != ofFile.end())
            ofFile.erase(product);
    }
    return files;
}

bool HasFilesToRegister(const QMimeData &data)
{
    const QStringList files = FilesOf(data);
    // The kind is asked first, so the disk is consulted only for paths whose kind is unknown.
    return std::ranges::any_of(files, [](const QString &path) { return KindOf(path) || QFileInfo(path).isDir(); });
}

Result<QString> BuildDragText(CKdDatabase &db, const QString &cabinet, FolderId album, const ItemIds &items)
{
    return Answer([&] {
        QString albumPath = Need(DB2_GetFNameFromvFolderID(db, album));
        // Everything before the first backslash is exchanged for the name made from the cabinet's
        // file. With Root\A\B and a cabinet Shop.v2.ccs, AlbumNameOf("Shop.v2") takes the place of
        // Root and \A\B stays.
        if (!cabinet.isEmpty()) // found items lie in a cabinet of another name
            albumPath.replace(0, albumPath.indexOf(u'\\'), AlbumNameOf(QFileInfo(cabinet).completeBaseName()));
        QString text;
        int number = 0;
        for (const ItemId id : items) {
            const ItemRecord item = Need(DB2_DBGetItem(db, id));
            CDropInfo record;
            record.AddItem(u"No"_s, QString::number(++number));
            record.AddItem(u"itemType"_s, u"1"_s);
            record.AddItem(u"区分"_s, u"2"_s);
            record.AddItem(u"アルバム情報"_s, albumPath);
            record.AddItem(u"アルバムパス"_s, cabinet);
            record.AddItem(u"CD情報"_s, {});
            record.AddItem(u"サムネイル名"_s, {});
            record.AddItem(u"ファイル名"_s, DB2_getFilenameFromitemID(item));
            record.AddItem(u"Comment"_s, item.Comment);
            record.AddItem(u"スペック"_s, u"0,"_s + item.Spec);
            for (const InfoContent &info : Need(DB2_GetInfoItemConAll(db, id)))
                record.AddItem(info.InfoName, ContentsWithKind(info));
            text += record.GetText();
        }
        return text;
    });
}

// The own form carries GetFileName, by which this program knows the cabinet, while the records
// carry GetLastingPath. If the records cannot be built, the own form and the files still go out.
std::unique_ptr<QMimeData> MakeItemData(CKORDIADoc &cabinet, FolderId album, const ItemIds &items,
                                        const std::set<ItemId> &missing)
{
    auto data = std::make_unique<QMimeData>();
    addOwn(*data, cabinet.GetFileName(), album, items);
    if (const Result<QString> text = BuildDragText(cabinet.Db(), cabinet.GetLastingPath(), album, items))
        SetDropText(*data, *text);
    QList<QUrl> files;
    for (const ItemId item : items) {
        // Missing items lose their URL only; they stay in the own form and in the records.
        if (!missing.contains(item))
            files += QUrl::fromLocalFile(DB2_getFilenameFromitemIDDbobj(cabinet.Db(), item).value_or({}));
    }
    data->setUrls(files);
    return data;
}

std::unique_ptr<QMimeData> MakeAlbumData(CKORDIADoc &cabinet, FolderId album)
{
    auto data = std::make_unique<QMimeData>();
    // No items: ReadDragged then gives an empty list, which stands for the album itself.
    addOwn(*data, cabinet.GetFileName(), album, {});
    CDropInfo record;
    record.AddItem(u"No"_s, QString::number(qint64(album)));
    record.AddItem(u"itemType"_s, u"2"_s);
    record.AddItem(u"キャビネットパス"_s, cabinet.GetFileName());
    record.AddItem(u"ファイル名"_s, DB2_GetFNameFromvFolderID(cabinet.Db(), album).value_or({}));
    record.AddItem(u"Comment"_s, {});
    SetDropText(*data, record.GetText());
    return data;
}

std::optional<DraggedItems> ReadDragged(const QMimeData &data)
{
    if (!data.hasFormat(ownType))
        return {};
    QDataStream stream(data.data(ownType));
    DraggedItems dragged;
    qint64 album = 0, item = 0;
    qint32 count = 0;
    stream >> dragged.cabinet >> album >> count;
    dragged.album = FolderId(album);
    // The count comes from the data, so the status is tested at each step: with a count of 1000
    // and bytes for three items, the fourth read fails and ends the loop.
    for (; count > 0 && stream.status() == QDataStream::Ok; --count) {
        stream >> item;
        dragged.items.push_back(ItemId(item));
    }
    // Incomplete data count as none, which also discards the item pushed after the failed read.
    if (stream.status() != QDataStream::Ok)
        return {};
    return dragged;
}

} // namespace album
