#include "albumdb/Items.h"

#include "albumdb/Information.h"
#include "albumdb/Library.h"
#include "albumdb/Store.h"
#include "albumdb/Thumbnails.h"

#include <algorithm>

namespace {

void writePlace(CKdDatabase &db, ItemId item, const FileLocation &file)
{
    db.Execute("UPDATE Item SET drive = ?, Path = ?, Filename = ?, Extension = ?, FileKey = ? WHERE itemID = ?",
               file.drive, file.Path, file.Filename, file.Extension, file.key(), item);
}

// What the older item of the same file knows and the newer one lacks.
void takeOver(CKdDatabase &db, const ItemRecord &from, const ItemRecord &to)
{
    db.Execute("INSERT OR IGNORE INTO InfoContents (itemID, infoID, Contents) "
               "SELECT ?, infoID, Contents FROM InfoContents WHERE itemID = ?",
               to.itemID, from.itemID);
    db.Execute("UPDATE Item SET Spec = ? WHERE itemID = ? AND Spec = ''", from.Spec, to.itemID);
    db.Execute("UPDATE Item SET Comment = ? WHERE itemID = ? AND Comment = ''", from.Comment, to.itemID);
    db.Execute(
        "INSERT OR IGNORE INTO Relation (itemID, RelItemID, RelOrder, CateID) "
        "SELECT ?1, RelItemID, RelOrder + (SELECT count(*) FROM Relation AS own WHERE own.itemID = ?1 AND own.CateID = "
        "Relation.CateID), CateID FROM Relation WHERE itemID = ?2 AND RelItemID <> ?1",
        to.itemID, from.itemID);
    db.Execute("INSERT OR IGNORE INTO Relation (itemID, RelItemID, RelOrder, CateID) "
               "SELECT itemID, ?1, RelOrder, CateID FROM Relation WHERE RelItemID = ?2 AND itemID <> ?1",
               to.itemID, from.itemID);
    store::RenumberRelations(db, to.itemID);
}

// A discarded item comes out of the dustbin by it.
void moveItem(CKdDatabase &db, const ItemRecord &item, FolderId album)
{
    if (const std::optional<ItemId> same = store::FindFile(db, item, album, false)) {
        // The item that is there keeps its place; the moved one gives up its row.
        takeOver(db, item, store::NeedItem(db, *same));
        store::DeleteItems(db, {item.itemID});
        return;
    }
    db.Execute("UPDATE Item SET SelectFlag = 0, vFolderID = ?, ThumbOrder = ? WHERE itemID = ?", album,
               store::CountLive(db, album) + 1, item.itemID);
}

SizeTotals totals(CKdDatabase &db, const QByteArray &where, const QString &ids)
{
    const QByteArray size = "(FileSizeUpper << 32 | FileSize)";
    const QByteArray discarded = "(Item.SelectFlag = 1 OR VirtualFolder.SelectFlag = 1)";
    CKdRecordset rows(db,
                      "SELECT count(*), coalesce(sum(" + size + "), 0), coalesce(sum(" + discarded +
                          "), 0), "
                          "coalesce(sum(" +
                          size + " * " + discarded +
                          "), 0) "
                          "FROM Item JOIN VirtualFolder USING (vFolderID) WHERE itemType = 1 AND " +
                          where + " IN (SELECT value FROM json_each(?))",
                      ids);
    rows.MoveNext();
    SizeTotals result;
    rows.Read(result.count, result.bytes, result.dustbinCount, result.dustbinBytes);
    return result;
}

} // namespace

Result<ItemId> DB2_DBRegisterFI(CKdDatabase &db, FolderId album, const RegistFileInfo &file)
{
    return Change(db, [&] {
        if (!FirstValue<int>(db, "SELECT 1 FROM VirtualFolder WHERE vFolderID = ?", album))
            store::Fail(ErrorCode::BadArgument);
        ItemRecord item;
        static_cast<FileData &>(item) = file;
        item.vFolderID = album;
        const ItemId id = store::AddItem(db, item);
        store::WriteThumbnail(db, id, file.thumbnail);
        return id;
    });
}

Result<std::vector<ItemRecord>> DB2_GetRsobj(CKdDatabase &db, FolderId album)
{
    const QByteArray customers = DB2_GetFlgCustomer(db) ? "AND CustomerFlag = 1 " : "";
    return Answer([&] {
        return store::Items(db, "WHERE vFolderID = ? AND SelectFlag = 0 " + customers + "ORDER BY ThumbOrder", album);
    });
}

Result<std::vector<ItemRecord>> AllFileItems(CKdDatabase &db)
{
    return Answer([&] { return store::Items(db, "WHERE itemType = 1 ORDER BY itemID"); });
}

Result<ItemRecord> DB2_DBGetItem(CKdDatabase &db, ItemId item)
{
    return Answer([&] { return store::NeedItem(db, item); });
}

Result<ItemRecord> DB2_DBGetItemSize(CKdDatabase &db, ItemId item)
{
    return DB2_DBGetItem(db, item);
}

Result<ItemRecord> DB2_DBGetSmallData(CKdDatabase &db, ItemId item)
{
    return DB2_DBGetItem(db, item);
}

Result<std::optional<ItemRecord>> DB2_GetRsobjfromitemID(CKdDatabase &db, ItemId item)
{
    return Answer([&]() -> std::optional<ItemRecord> {
        std::vector<ItemRecord> found = store::Items(db, "WHERE itemID = ?", item);
        if (found.empty())
            return {};
        return std::move(found.front());
    });
}

QString DB2_getFilenameFromitemID(const ItemRecord &item)
{
    return item.itemType == AlbumMarker ? item.Filename : item.toText();
}

Result<QString> DB2_getFilenameFromitemIDDbobj(CKdDatabase &db, ItemId item)
{
    const Result<std::optional<ItemRecord>> found = DB2_GetRsobjfromitemID(db, item);
    if (!found)
        return found.error();
    return *found ? DB2_getFilenameFromitemID(**found) : QString();
}

Result<QString> DB2_GetFullpathDBobj(CKdDatabase &db, ItemId item)
{
    return DB2_getFilenameFromitemIDDbobj(db, item);
}

Result<std::optional<ItemId>> DB2_CheckRegisterFile(CKdDatabase &db, const FileLocation &file, FolderId album)
{
    return Answer([&] { return store::FindFile(db, file, album, false); });
}

Result<std::optional<ItemId>> DB2_CheckRegDustFile(CKdDatabase &db, const FileLocation &file, FolderId album)
{
    return Answer([&] { return store::FindFile(db, file, album, true); });
}

Result<std::optional<ItemId>> DB2_getitemIDFromFileAlbum(CKdDatabase &db, const QString &albumPath,
                                                         const FileLocation &file)
{
    return Answer([&]() -> std::optional<ItemId> {
        const std::optional<store::Album> album = store::FindAlbum(db, albumPath);
        return album ? store::FindFile(db, file, album->id, false) : std::nullopt;
    });
}

Result<int> DB2_SameCheckDB(CKdDatabase &db, const std::vector<FileLocation> &files, FolderId album)
{
    return Answer([&] {
        return int(std::count_if(files.begin(), files.end(), [&](const FileLocation &file) {
            return FirstValue<int>(db, "SELECT 1 FROM Item WHERE FileKey = ? AND vFolderID = ?", file.key(), album)
                .has_value();
        }));
    });
}

Result<std::vector<ItemRecord>> DB2_GetFullPathRsobj(CKdDatabase &db, const FileLocation &file)
{
    return DB2_GetItemFromFullpath(db, file, {});
}

Result<std::vector<ItemRecord>> DB2_GetItemFromFullpath(CKdDatabase &db, const FileLocation &file,
                                                        std::optional<FolderId> album)
{
    return Answer([&] {
        return store::Items(db,
                            "WHERE FileKey = ?1 AND itemType = 1 AND (?2 IS NULL OR vFolderID = ?2) ORDER BY itemID",
                            file.key(), album);
    });
}

Result<std::vector<ItemRecord>> DB2_GetPathAndFolderRsobj(CKdDatabase &db, const FileLocation &file, FolderId album)
{
    return DB2_GetItemFromFullpath(db, file, album);
}

Result<std::vector<ItemRecord>> DB2_SetSeekFile(CKdDatabase &db, const ItemIds &items)
{
    return Answer([&] {
        return store::Items(
            db, "WHERE itemID IN (SELECT value FROM json_each(?)) ORDER BY drive, Path, Filename, Extension",
            store::List(items));
    });
}

Result<std::vector<ItemRecord>> DB2_SetDGFilePath(CKdDatabase &db, const ItemIds &items, FolderId album)
{
    return Answer([&] {
        return store::Items(db,
                            "WHERE itemID IN (SELECT value FROM json_each(?)) AND vFolderID = ? ORDER BY ThumbOrder",
                            store::List(items), album);
    });
}

Result<SizeTotals> DB2_GetAllFIleSize8(CKdDatabase &db, FolderId album, const ItemIds &only)
{
    return Answer([&] {
        if (!only.empty())
            return totals(db, "itemID", store::List(only));
        FolderIds albums;
        for (const store::Album &each : store::Subtree(db, store::NeedAlbum(db, album)))
            albums.push_back(each.id);
        return totals(db, "vFolderID", store::List(albums));
    });
}

Result<SizeTotals> DB2_GetAllFIleSize(CKdDatabase &db, FolderId album, const ItemIds &only)
{
    return DB2_GetAllFIleSize8(db, album, only);
}

Result<> DB2_DBEditFI(CKdDatabase &db, ItemId item, const RegistFileInfo &file)
{
    return Change(db, [&] {
        store::NeedItem(db, item);
        db.Execute("UPDATE Item SET Media = ?, Volume = ?, Stamp = ?, FileSize = ?, FileSizeUpper = ?, ImgSizeW = ?, "
                   "ImgSizeH = ?, ResW = ?, ResH = ?, Bpp = ? WHERE itemID = ?",
                   file.Media, file.Volume, file.Stamp, file.FileSize & 0xFFFFFFFF, file.FileSize >> 32, file.ImgSizeW,
                   file.ImgSizeH, file.ResW, file.ResH, file.Bpp, item);
        store::WriteThumbnail(db, item, file.thumbnail);
    });
}

Result<> DB2_EditFilename(CKdDatabase &db, const ItemIds &items, const FileLocation &file)
{
    return Change(db, [&] {
        store::NeedItems(db, items);
        for (const ItemId item : items)
            writePlace(db, item, file);
    });
}

Result<> DB2_DBGetSmallDataMove(CKdDatabase &db, ItemId item, const QString &media, const QString &volume,
                                const FileLocation &file)
{
    return Change(db, [&] {
        store::NeedItem(db, item);
        db.Execute("UPDATE Item SET Media = ?, Volume = ? WHERE itemID = ?", media, volume, item);
        writePlace(db, item, file);
    });
}

Result<> DB2_Editfsize_date(CKdDatabase &db, ItemId item, quint64 fileSize, const QDateTime &stamp)
{
    return Change(db, [&] {
        store::NeedItem(db, item);
        db.Execute("UPDATE Item SET FileSize = ?, FileSizeUpper = ?, Stamp = ? WHERE itemID = ?", fileSize & 0xFFFFFFFF,
                   fileSize >> 32, stamp, item);
    });
}

Result<> DB2_SetProperty(CKdDatabase &db, ItemId item, const QDateTime &stamp)
{
    return Change(db, [&] {
        store::NeedItem(db, item);
        db.Execute("UPDATE Item SET Stamp = ? WHERE itemID = ?", stamp, item);
    });
}

Result<> DB2_inFileName(CKdDatabase &db, ItemId item, const QString &filename)
{
    return Change(db, [&] {
        FileLocation file = store::NeedItem(db, item);
        file.Filename = filename;
        writePlace(db, item, file);
    });
}

Result<> DB2_AllFileMove(CKdDatabase &db, const ItemIds &items, FolderId album, const DBProgress &progress)
{
    return Change(db, [&] {
        store::NeedAlbum(db, album);
        FolderIds left;
        for (size_t i = 0; i < items.size(); ++i) {
            const ItemRecord item = store::NeedItem(db, items[i]);
            if (item.itemType == FileItem && (item.SelectFlag || item.vFolderID != album)) {
                moveItem(db, item, album);
                left.push_back(item.vFolderID);
            }
            store::Tell(progress, int(i) + 1, int(items.size()));
        }
        std::sort(left.begin(), left.end());
        left.erase(std::unique(left.begin(), left.end()), left.end());
        for (const FolderId each : left)
            store::Renumber(db, each);
        store::RenumberDustbin(db);
    });
}

Result<> DB2_DBFilemove2(CKdDatabase &db, ItemId item, FolderId album, std::optional<ItemId> before)
{
    return Change(db, [&] {
        Need(DB2_AllFileMove(db, {item}, album));
        if (before && Need(DB2_GetRsobjfromitemID(db, item)))
            Need(DB2_OrderChange(db, *before, false, {item}));
    });
}

Result<> DB2_AllMove(CKdDatabase &db, const ItemIds &items, FolderId album, const DBProgress &progress)
{
    return DB2_AllFileMove(db, items, album, progress);
}

Result<> DB2_DBFileDeleteitemID(CKdDatabase &db, ItemId item)
{
    return DB2_AllCut(db, {item});
}

Result<> DB2_DBFileDelete2(CKdDatabase &db, ItemId item)
{
    return DB2_AllCut(db, {item});
}

Result<> DB2_DBFileDelete(CKdDatabase &db, ItemId item)
{
    return DB2_AllCut(db, {item});
}

Result<> DB2_AllCut(CKdDatabase &db, const ItemIds &items, const DBProgress &progress)
{
    return Change(db, [&] {
        const FolderIds discarded = store::Ids<FolderId>(
            db, "SELECT vFolderID FROM Item WHERE itemType = 2 AND itemID IN (SELECT value FROM json_each(?))",
            store::List(items));
        const int total = int(discarded.size()) + 1;
        store::DeleteItems(db, items);
        store::Tell(progress, 1, total);
        for (int i = 1; i < total; ++i) {
            if (const std::optional<store::Album> album = store::FindAlbum(
                    db, discarded[size_t(i) - 1])) // not yet gone with another
                store::DeleteAlbum(db, *album);
            store::Tell(progress, i + 1, total);
        }
    });
}
