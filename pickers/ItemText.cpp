/*
 * Turns an item of a cabinet into a text record for a board, and finds the item again from such a
 * record together with those related to it. BuildRelatedItemText writes the album, cabinet, file
 * and product data that FindRelatedItems later reads back. The partner's cabinet names its files
 * without a drive, so a folder is passed along for it, and a set folder also selects the way of
 * searching. Helpers that use Need() have to run inside Answer(), which turns a failure into the
 * returned Result.
 */
#include "pickers/ItemText.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetReader.h"
#include "albumdb/Convert.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "albumdb/SameProduct.h"
#include "albumdb/Thumbnails.h"
#include "imaging/Picture.h"
#include "imaging/ThumbnailLoader.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFileInfo>
#include <QImage>

using namespace Qt::StringLiterals;

namespace {

const QString partnerCabinet = u"KT4Data.mms"_s;
constexpr int noSuchCabinet = 20003;

bool same(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

// The first entry of that name counts. A missing one gives "", the same as an empty one, and
// findModel relies on this when it compares.
QString contentOf(const std::vector<InfoContent> &contents, const QString &name)
{
    for (const InfoContent &content : contents) {
        if (same(content.InfoName, name))
            return content.Contents;
    }
    return {};
}

// The partner's cabinet may hold one file several times, as different models: the record tells which one it was.
ItemId findModel(CKdDatabase &db, const CDropInfoEx &record, const QString &album, const QString &folder)
{
    const QString file = record.GetFile();
    for (const ItemRecord &item : Need(DB2_GetvFRsobj(db, album))) {
        // Only the file names are compared, since the folder in the record may be that of another
        // machine.
        if (item.SelectFlag || !same(GetFileName(FileOfItem(item, folder)), GetFileName(file)))
            continue;
        const auto contents = Need(DB2_GetInfoItemConAll(db, item.itemID));
        const QString names[] = {u"形名"_s, u"セット形名"_s, u"関連形名"_s};
        // File name alone is not enough here: the three model names must agree as well. An item
        // that lacks one of them agrees with a record where it is empty.
        if (std::all_of(std::begin(names), std::end(names),
                        [&](const QString &name) { return same(contentOf(contents, name), record.GetValue(name)); }))
            return item.itemID;
    }
    return {};
}

// The album is taken by value because its first part is exchanged: "Old\Kitchen" becomes
// "New\Kitchen" when the root is now called New. A path without a backslash is looked up as it is.
// An unknown album or product gives an empty ItemId, while a failed query leaves through Need().
ItemId findItem(CKdDatabase &db, const CDropInfoEx &record, QString album)
{
    // A cabinet that was renamed has the new name inside only when it is saved.
    if (const qsizetype root = album.indexOf(u'\\'); root > 0)
        album.replace(0, root, LastAlbumName(Need(RootAlbum(db)).FolderName));
    const std::optional<FolderId> place = Need(DB2_getvFolderID(db, album));
    if (!place)
        return {};
    const std::vector<InfoContent> marks = {{u"品番"_s, InfoText, record.GetValue(u"品番"_s)},
                                            {u"品名"_s, InfoText, record.GetValue(u"品名"_s)}};
    return Need(FindProduct(db, *place, {FileLocation::fromText(record.GetFile()), MarksOf(marks)})).value_or(ItemId());
}

} // namespace

QString FileOfItem(const ItemRecord &item, const QString &folder)
{
    // With a drive the item's own path is enough; without a folder there is nothing to put in
    // front.
    if (!item.drive.isEmpty() || folder.isEmpty())
        return DB2_getFilenameFromitemID(item);
    // Path "a\b" and file "c.jpg" under "D:/x" give "D:/x/a/b/c.jpg". An empty Path gets no slash,
    // since a leading one could make filePath() take the name as absolute and ignore the folder.
    QString path = item.Path;
    if (!path.isEmpty())
        path = path.replace(u'\\', u'/') + u'/';
    return QDir(folder).filePath(path + item.fileName());
}

Result<QString> BuildRelatedItemText(CKdDatabase &db, const QString &cabinet, ItemId id, ItemSource source,
                                     const QString &folder)
{
    return Answer([&] {
        const ItemRecord item = Need(DB2_DBGetItem(db, id));
        const std::vector<InfoContent> contents = Need(DB2_GetInfoItemConAll(db, id));
        CDropInfo record;
        record.AddItem(u"No"_s, QString::number(item.ThumbOrder));
        record.AddItem(u"itemType"_s, u"1"_s);
        record.AddItem(u"区分"_s, QString::number(int(source)));
        // Together with the cabinet's path below, this is what FindRelatedItems needs at least;
        // without either it refuses the record.
        record.AddItem(u"アルバム情報"_s, Need(DB2_GetFNameFromvFolderID(db, item.vFolderID)));
        record.AddItem(u"アルバムパス"_s, cabinet);
        record.AddItem(u"CD情報"_s, {});
        record.AddItem(u"サムネイル名"_s, {});
        record.AddItem(u"ファイル名"_s, FileOfItem(item, folder));
        record.AddItem(u"Comment"_s, item.Comment);
        // What every board knows, in this order, and then the cabinet's own.
        const QStringList known{u"メーカー名"_s, u"品番"_s, u"品名"_s,   u"価格"_s,     u"校了日"_s,
                                u"有効期限"_s,   u"単位"_s, u"部材名"_s, u"シリーズ"_s, u"商品色名称"_s};
        // A value carries a prefix, "1," for the price and "0," for the others. The field is
        // written even when the item lacks it, and then holds the prefix alone.
        for (const QString &name : known)
            record.AddItem(name, (name == u"価格"_s ? u"1,"_s : u"0,"_s) + contentOf(contents, name));
        record.AddItem(u"スペック"_s, u"0,"_s + item.Spec);
        for (const InfoContent &content : contents) {
            const bool kind = same(content.InfoName, u"区分"_s); // the record has one of its own
            if (known.contains(content.InfoName, Qt::CaseInsensitive) || same(content.InfoName, u"セット形名検索"_s))
                continue;
            // Related pictures are named relative to the folder too, so they get it in front. An
            // empty one stays empty, or it would come out as the folder itself.
            const bool picture = !folder.isEmpty() && same(content.InfoName, u"関連画像"_s) &&
                                 !content.Contents.isEmpty();
            InfoContent shown = content;
            if (picture)
                shown.Contents = QDir(folder).filePath(content.Contents);
            record.AddItem(kind ? u"区分2"_s : content.InfoName, ContentsWithKind(shown));
        }
        return record.GetText();
    });
}

Result<QImage> PictureOfItem(CabinetReader &cabinet, ItemId id, int side)
{
    // Filled inside the callback, because Read() hands back only the item. Both come from one
    // visit to the cabinet, and the decoding below happens outside it.
    ThumbnailRecord stored;
    const Result<ItemRecord> item = cabinet.Read([&](CKdDatabase &db) {
        return Answer([&] {
            stored = Need(DB2_DBSearchThumb(db, id)).value_or(ThumbnailRecord());
            return Need(DB2_DBGetItem(db, id));
        });
    });
    if (!item)
        return item.error();
    Result<QImage> picture = picture::decode(stored.ThumbBin);
    const QString file = DB2_getFilenameFromitemID(*item);
    // The file is tried when the stored picture cannot be decoded or its longer side is too short,
    // such as 150 x 120 for a side of 300. If the file fails as well, the small picture is still
    // used, and only without one is the decoding error returned.
    if ((!picture || std::max(picture->width(), picture->height()) < side) && QFileInfo(file).isFile()) {
        if (Result<QImage> sharper = ThumbnailLoader::ofPicture(file, side))
            return sharper;
    }
    return picture ? picture::fitted(*picture, side) : picture;
}

Result<RelatedItems> FindRelatedItems(const QString &itemText, const QString &albumFolder)
{
    const CDropInfoEx record(itemText);
    RelatedItems found;
    found.cabinet = record.GetValue(u"アルバムパス"_s);
    const QString album = record.GetValue(u"アルバム情報"_s);
    if (album.isEmpty() || found.cabinet.isEmpty())
        return Error(ErrorCode::BadArgument);
    // The path in the record may come from another machine, so the partner's cabinet is known by
    // its file name and looked for in the local folder. This has to come before the check that the
    // file exists.
    if (!albumFolder.isEmpty() && same(GetFileName(found.cabinet), partnerCabinet)) {
        found.folder = albumFolder;
        found.cabinet = QDir(albumFolder).filePath(partnerCabinet);
    }
    if (!QFileInfo(found.cabinet).isFile())
        return Error(noSuchCabinet);
    return Answer([&] {
        CKdDatabase db;
        Need(db.Open(Need(ReadableCabinet(found.cabinet)), false, true));
        found.source = found.folder.isEmpty() ? findItem(db, record, album)
                                              : findModel(db, record, album, found.folder);
        if (found.source == ItemId())
            throw CKdException{Error(ErrorCode::Cancelled, u"この商品はアルバムにありません。"_s)};
        // source stays the item that is shown now; base moves to the item whose relations are
        // offered.
        ItemId base = found.source;
        ItemIds related = Need(DB2_GetarrRel(db, base));
        if (related.empty()) { // it may be one of those that another one names
            const ItemIds relating = Need(ItemsRelatingTo(db, base));
            if (relating.empty())
                throw CKdException{Error(ErrorCode::Cancelled, u"変更可能な商品画像がありません。"_s)};
            // Say A names B and C, and the record tells of B, which names none. Then base becomes
            // A and the items are A, B, C, with B as the source.
            base = relating.front();
            related = Need(DB2_GetarrRel(db, base));
        }
        found.items = {base};
        // base is in the list already, so a relation to itself or one stored twice adds nothing.
        for (const ItemId item : related) {
            if (std::ranges::find(found.items, item) == found.items.end())
                found.items.push_back(item);
        }
        return found;
    });
}
