/*
 * Reads, registers, edits, moves and deletes the Item rows of a cabinet through SQL on the open
 * database. Work that only reads runs inside Answer and work that writes inside Change; a store
 * helper or Need that fails in there ends the lambda, and the caller sees it as the error of the
 * Result. Lists of ids travel as one bound JSON text that json_each unpacks, so a statement stays
 * the same for one id or thousands. Discarding is a flag on the item or on its album, and the
 * queries differ mainly in which of these flags they look at.
 */
#include "albumdb/Items.h"

#include "albumdb/Information.h"
#include "albumdb/SameProduct.h"
#include "albumdb/Store.h"
#include "platform/Each.h"

#include <algorithm>

namespace {

SizeTotals totals(CKdDatabase &db, const QByteArray &where, const QString &ids)
{
    // The size lies in two columns of 32 bits each. SQLite gives << and | the same rank and works
    // from left to right, so the shift comes first: upper 1 and lower 705032704 give 5000000000.
    const QByteArray size = "(FileSizeUpper << 32 | FileSize)";
    // Yields 1 or 0, so its sum counts the discarded items, and size * discarded adds up just
    // their bytes. An item counts as discarded with its album even when its own flag is clear.
    const QByteArray discarded = "(Item.SelectFlag = 1 OR VirtualFolder.SelectFlag = 1)";
    // The column name in where becomes part of the SQL text, so it has to be a constant from the
    // code; the ids are bound.
    CKdRecordset rows(db,
                      "SELECT count(*), coalesce(sum(" + size + "), 0), coalesce(sum(" + discarded +
                          "), 0), "
                          "coalesce(sum(" +
                          size + " * " + discarded +
                          "), 0) "
                          "FROM Item JOIN VirtualFolder USING (vFolderID) WHERE itemType = 1 AND " +
                          where + " IN (SELECT value FROM json_each(?))",
                      ids);
    // An aggregate without GROUP BY gives exactly one row, even when nothing matches, so there is
    // no test for the end. The sums would be NULL then, which coalesce turns into 0.
    rows.MoveNext();
    SizeTotals result;
    rows.Read(result.count, result.bytes, result.dustbinCount, result.dustbinBytes);
    return result;
}

// Which items have the file; the products that they show may be others.
std::optional<ItemId> firstOfFile(CKdDatabase &db, const FileLocation &file, FolderId album, bool discarded)
{
    // The rows come ordered by itemID, so among several items of the file with the wanted flag the
    // one with the lowest id is returned.
    for (const ItemRecord &item : Need(DB2_GetFullPathRsobj(db, file, album))) {
        if (item.SelectFlag == discarded)
            return item.itemID;
    }
    return {};
}

// What the moved item knows and the one that the album held before lacks.
void takeOver(CKdDatabase &db, ItemId from, ItemId to)
{
    // OR IGNORE lets the target keep its own contents where both items have the same infoID; only
    // what it lacks is added.
    db.Execute("INSERT OR IGNORE INTO InfoContents (itemID, infoID, Contents) "
               "SELECT ?, infoID, Contents FROM InfoContents WHERE itemID = ?",
               to, from);
    // A column name cannot be bound, so it is put in for each @. The last condition keeps a text
    // that the target already has; only an empty one is filled.
    for (const char *text : {"Spec", "Comment"})
        db.Execute(QByteArray("UPDATE Item SET @ = (SELECT @ FROM Item WHERE itemID = ?) WHERE itemID = ? AND @ = ''")
                       .replace('@', text),
                   from, to);
    // The relations taken over go behind the target's own of the same category: if it has two,
    // orders 1 and 2 become 3 and 4. A relation to the target itself is left out, as the item
    // would otherwise be related to itself.
    db.Execute(
        "INSERT OR IGNORE INTO Relation (itemID, RelItemID, RelOrder, CateID) "
        "SELECT ?1, RelItemID, RelOrder + (SELECT count(*) FROM Relation AS own WHERE own.itemID = ?1 AND own.CateID = "
        "Relation.CateID), CateID FROM Relation WHERE itemID = ?2 AND RelItemID <> ?1",
        to, from);
    // The other direction: items that pointed to the moved one now point to the target as well,
    // again without a relation to itself.
    db.Execute("INSERT OR IGNORE INTO Relation (itemID, RelItemID, RelOrder, CateID) "
               "SELECT itemID, ?1, RelOrder, CateID FROM Relation WHERE RelItemID = ?2 AND itemID <> ?1",
               to, from);
    // Ignored duplicates leave holes. If the target has A at 1 and the source has A and B at 1 and
    // 2, they are offered 2 and 3; A is dropped and B sits at 3.
    store::RenumberRelations(db, to);
}

} // namespace

Result<ItemId> DB2_DBRegisterFI(CKdDatabase &db, FolderId album, const RegistFileInfo &file)
{
    return Change(db, [&] {
        // Comes first, so that an unknown album fails before a row is written.
        store::OpenAlbum(db, album);
        ItemRecord item;
        // Assigns only the FileData part that both types share; the album is set by itself, and
        // the thumbnail has to wait for the id that AddItem gives.
        static_cast<FileData &>(item) = file;
        item.vFolderID = album;
        const ItemId id = store::AddItem(db, item);
        store::WriteThumbnail(db, id, file.thumbnail);
        return id;
    });
}

Result<std::vector<ItemRecord>> DB2_GetRsobj(CKdDatabase &db, FolderId album)
{
    return Answer(
        [&] { return store::Items(db, "WHERE vFolderID = ? AND SelectFlag = 0 ORDER BY ThumbOrder", album); });
}

Result<std::vector<ItemRecord>> ItemsOfFile(CKdDatabase &db, FolderId album, const FileLocation &file)
{
    return Answer([&] {
        // The plus keeps the engine from walking through the whole album in its order.
        return store::Items(
            db, "WHERE FileKey = ? AND +vFolderID = ? AND SelectFlag = 0 AND itemType = 1 ORDER BY ThumbOrder",
            file.key(), album);
    });
}

Result<std::vector<ItemRecord>> AllFileItems(CKdDatabase &db)
{
    return Answer([&] { return store::Items(db, "WHERE itemType = 1 ORDER BY itemID"); });
}

Result<std::vector<ItemRecord>> LiveFileItems(CKdDatabase &db)
{
    // Both flags are needed, since an item in a discarded album may have a clear flag of its own.
    return Answer([&] {
        return store::Items(db, "WHERE itemType = 1 AND SelectFlag = 0 AND vFolderID IN "
                                "(SELECT vFolderID FROM VirtualFolder WHERE SelectFlag = 0) ORDER BY itemID");
    });
}

Result<ItemRecord> DB2_DBGetItem(CKdDatabase &db, ItemId item)
{
    return Answer([&] { return store::NeedItem(db, item); });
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
    // Two levels: an error means that the query failed, an empty optional that there is no such
    // item, which gives an empty text and no error.
    const Result<std::optional<ItemRecord>> found = DB2_GetRsobjfromitemID(db, item);
    if (!found)
        return found.error();
    return *found ? DB2_getFilenameFromitemID(**found) : QString();
}

Result<std::optional<ItemId>> DB2_CheckRegisterFile(CKdDatabase &db, const FileLocation &file, FolderId album)
{
    return Answer([&] { return firstOfFile(db, file, album, false); });
}

Result<std::optional<ItemId>> DB2_CheckRegDustFile(CKdDatabase &db, const FileLocation &file, FolderId album)
{
    // Looks at the flag of the item alone, so an item whose album was discarded as a whole is not
    // found by this.
    return Answer([&] { return firstOfFile(db, file, album, true); });
}

Result<std::optional<ItemId>> DB2_getitemIDFromFileAlbum(CKdDatabase &db, const QString &albumPath,
                                                         const FileLocation &file)
{
    return Answer([&]() -> std::optional<ItemId> {
        const std::optional<store::Album> album = store::FindAlbum(db, albumPath);
        // An unknown path is an empty answer here and no error, the same as a file that the album
        // lacks.
        return album ? firstOfFile(db, file, album->id, false) : std::nullopt;
    });
}

Result<int> DB2_SameCheckDB(CKdDatabase &db, const std::vector<FileLocation> &files, FolderId album)
{
    return Answer([&] {
        // Counts the given files, not the items: a file that lies in the album twice counts once.
        // Discarded items count too, as the query does not ask for SelectFlag.
        return int(std::ranges::count_if(files, [&](const FileLocation &file) {
            return FirstValue<int>(db, "SELECT 1 FROM Item WHERE FileKey = ? AND vFolderID = ?", file.key(), album)
                .has_value();
        }));
    });
}

Result<std::vector<ItemRecord>> DB2_GetFullPathRsobj(CKdDatabase &db, const FileLocation &file,
                                                     std::optional<FolderId> album)
{
    return Answer([&] {
        // A missing album is bound as NULL and switches its condition off. firstOfFile relies on
        // the order by itemID.
        return store::Items(db,
                            "WHERE FileKey = ?1 AND itemType = 1 AND (?2 IS NULL OR vFolderID = ?2) ORDER BY itemID",
                            file.key(), album);
    });
}

Result<std::vector<ItemRecord>> DB2_SetSeekFile(CKdDatabase &db, const ItemIds &items)
{
    // Ids without a row are dropped silently and a repeated id gives one row, so the result need
    // not match the argument in length or order.
    return Answer([&] {
        return store::Items(
            db, "WHERE itemID IN (SELECT value FROM json_each(?)) ORDER BY drive, Path, Filename, Extension",
            store::List(items));
    });
}

Result<SizeTotals> DB2_GetAllFIleSize8(CKdDatabase &db, FolderId album, const ItemIds &only)
{
    return Answer([&] {
        // A list of items wins and the album is then not even looked up. An empty list means the
        // whole album with all below it, so a caller with an empty selection gets the total of the
        // album.
        if (!only.empty())
            return totals(db, "itemID", store::List(only));
        return totals(db, "vFolderID",
                      store::List(Each<FolderIds>(store::Subtree(db, store::NeedAlbum(db, album)), &store::Album::id)));
    });
}

Result<> DB2_DBEditFI(CKdDatabase &db, ItemId item, const RegistFileInfo &file)
{
    return Change(db, [&] {
        // An UPDATE for an unknown id would change no row and still succeed; this makes it an
        // error.
        store::NeedItem(db, item);
        // The size is split as totals() joins it: 5000000000 becomes 705032704 in FileSize and 1
        // in FileSizeUpper.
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
        // Checks all ids before the first one is written. Every item then gets the same place.
        store::NeedItems(db, items);
        for (const ItemId item : items)
            store::WritePlace(db, item, file);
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

Result<> DB2_AllFileMove(CKdDatabase &db, const ItemIds &items, FolderId album, const Progress &progress)
{
    return Change(db, [&] {
        store::OpenAlbum(db, album);
        std::vector<ItemRecord> moved;
        std::vector<ProductOfFile> products; // what comes out of the dustbin joins nothing
        for (const ItemId id : items) {
            ItemRecord item = store::NeedItem(db, id);
            // Skips album markers and live items that are in the album already. A discarded item
            // of this very album goes on, because it still has to come out of the dustbin.
            if (item.itemType != FileItem || (!item.SelectFlag && item.vFolderID == album))
                continue;
            if (!item.SelectFlag)
                products.push_back({item, MarksOf(Need(DB2_GetInfoItemConAll(db, id)))});
            moved.push_back(std::move(item));
        }
        // Asked once for the whole batch and before anything moves, so the answers rest on what
        // the album held beforehand. They come in the order of products, which has entries for the
        // live items only.
        const auto there = Need(FindProducts(db, album, products));
        auto same = there.begin();
        FolderIds left;
        ItemIds arrived, gaveWay;
        store::Steps steps(progress, int(moved.size()), {&db});
        for (const ItemRecord &item : moved) {
            // Steps forward only for live items, by the same test that filled products. For live
            // A, discarded B and live C there are two answers: A takes the first, B none and C the
            // second.
            const std::optional<ItemId> stays = item.SelectFlag ? std::nullopt : *same++;
            if (stays) {
                // Has to run before DeleteItems below, because it copies from the rows of the item
                // that gives way.
                takeOver(db, item.itemID, *stays);
                gaveWay.push_back(item.itemID);
            } else {
                arrived.push_back(item.itemID);
            }
            left.push_back(item.vFolderID);
            steps.Next();
        }
        store::MoveItems(db, arrived, album);
        store::DeleteItems(db, gaveWay);
        // unique removes only equal neighbours, hence the sort: 3, 1, 3 becomes 1, 3, 3 and then
        // 1, 3, and each album is renumbered once.
        std::ranges::sort(left);
        left.erase(std::unique(left.begin(), left.end()), left.end());
        for (const FolderId each : left)
            store::Renumber(db, each);
        store::RenumberDustbin(db);
    });
}

Result<> DB2_DBFileDeleteitemID(CKdDatabase &db, const ItemIds &items, const Progress &progress)
{
    return Change(db, [&] {
        // Has to be read before DeleteItems, since the rows of the markers are what names the
        // albums.
        const FolderIds discarded = store::Ids<FolderId>(
            db, "SELECT vFolderID FROM Item WHERE itemType = 2 AND itemID IN (SELECT value FROM json_each(?))",
            store::List(items));
        // One step for the items together and one for each album.
        store::Steps steps(progress, int(discarded.size()) + 1, {&db});
        store::DeleteItems(db, items);
        steps.Next();
        for (const FolderId id : discarded) {
            if (const std::optional<store::Album> album = store::FindAlbum(db, id)) // not yet gone with another
                store::DeleteAlbum(db, *album);
            steps.Next();
        }
    });
}
