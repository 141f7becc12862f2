/*
 * Discards and restores albums and items by setting and clearing flags, so that nothing is lost
 * before the dustbin is emptied. Discarding an album flags its whole range of folder keys and adds
 * one marker item; discarding items gives them places after the last entry. Restoring handles
 * markers before files, since where a file may go depends on whether its album is live again by
 * then. New entries are numbered from the count of entries, so the numbering has to stay without
 * gaps.
 */
#include "albumdb/Dustbin.h"

#include "albumdb/Albums.h"
#include "albumdb/Items.h"
#include "albumdb/Store.h"
#include "platform/Each.h"

#include <algorithm>

using store::Album;

namespace {

// count(*) yields a row even for an empty dustbin, so there is a value to dereference.
int dustbinSize(CKdDatabase &db)
{
    return *FirstValue<int>(db, "SELECT count(*) FROM Item WHERE SelectFlag = 1");
}

// The marker is an item row whose vFolderID names the album it stands for. With three entries in
// the dustbin it gets ThumbOrder 4.
void addEntry(CKdDatabase &db, const Album &album)
{
    db.Execute("INSERT INTO Item (itemType, vFolderID, ThumbOrder, Filename, SelectFlag) VALUES (?, ?, ?, ?, 1)",
               AlbumMarker, album.id, dustbinSize(db) + 1, LastAlbumName(album.path));
}

// Those of the albums above it, and its own.
ItemIds entriesFor(CKdDatabase &db, const Album &album)
{
    std::vector<Album> path = store::AlbumsAbove(db, album);
    path.push_back(album);
    ItemIds entries;
    for (const Album &each : path) {
        // An album that was flagged only along with one above it has no marker and adds nothing
        // here.
        if (const auto entry = FirstValue<ItemId>(db, "SELECT itemID FROM Item WHERE vFolderID = ? AND itemType = ?",
                                                  each.id, AlbumMarker))
            entries.push_back(*entry);
    }
    return entries;
}

void discardAlbum(CKdDatabase &db, const Album &album)
{
    // Also true when an album above was discarded, so no second marker appears for a tree that is
    // already in the dustbin.
    if (album.discarded)
        return;
    if (ParentAlbumPath(album.path).isEmpty()) // the cabinet itself
        store::Fail(ErrorCode::BadArgument);
    // The range starts at the album's own key and stops before the end of its subtree, so one
    // statement flags the album and its sub-albums. Their items are not flagged.
    db.Execute("UPDATE VirtualFolder SET SelectFlag = 1 WHERE FolderKey >= ? AND FolderKey < ?", album.key,
               store::EndOfSubtree(album.key));
    addEntry(db, album);
}

void discardItems(CKdDatabase &db, const ItemIds &items)
{
    store::NeedItems(db, items);
    const FolderIds touched = store::Ids<FolderId>(
        db, "SELECT DISTINCT vFolderID FROM Item WHERE itemID IN (SELECT value FROM json_each(?))", store::List(items));
    int last = dustbinSize(db);
    // The count of changed rows moves the number on. With five entries, the items A, A, B give A
    // place 6, skip the second A and give B place 7.
    for (const ItemId item : items)
        last += db.Execute("UPDATE Item SET SelectFlag = 1, ThumbOrder = ? WHERE itemID = ? AND SelectFlag = 0",
                           last + 1, item);
    // ThumbOrder now counts places in the dustbin, so the albums that lost items are numbered
    // anew.
    for (const FolderId album : touched)
        store::Renumber(db, album);
}

// Where the files of a discarded album go as long as it stays discarded.
QString pathForFiles(CKdDatabase &db, const Album &album)
{
    QString base;
    // Goes from the top down and keeps the last live album before the first discarded one: with A
    // and B live and C discarded, base is B.
    for (const Album &above : store::AlbumsAbove(db, album)) {
        if (above.discarded)
            break;
        base = above.path;
    }
    return store::FreeAlbumPath(db, base);
}

} // namespace

Result<> DB2_SelectFlagAlbum(CKdDatabase &db, FolderId album, bool inDustbin)
{
    return Change(db, [&] {
        const Album found = store::NeedAlbum(db, album);
        if (inDustbin)
            discardAlbum(db, found);
        else
            store::EnsureAlbum(db, found.path); // with those above it, else nobody would see it
    });
}

Result<> DB2_AddSelectFlag(CKdDatabase &db, const ItemIds &items)
{
    return Change(db, [&] { discardItems(db, items); });
}

Result<> DB2_GoDustContent(CKdDatabase &db, FolderId album)
{
    return Change(db, [&] {
        const AlbumContent content = Need(DB2_AlbumContent(db, album));
        // The album itself stays live; each sub-album gets its own marker and can be restored
        // alone.
        discardItems(db, Each<ItemIds>(content.items, &ItemRecord::itemID));
        for (const AlbumRecord &child : content.children)
            discardAlbum(db, store::NeedAlbum(db, child.vFolderID));
    });
}

Result<> DB2_DeleteSelectFlag(CKdDatabase &db, const ItemIds &entries)
{
    return Change(db, [&] {
        std::map<FolderId, ItemIds> files; // by their albums
        for (const ItemId id : entries) {
            const std::vector<ItemRecord> found = store::Items(db, "WHERE itemID = ? AND SelectFlag = 1", id);
            if (found.empty()) // taken out with an album before it
                continue;
            if (found.front().itemType == AlbumMarker)
                store::EnsureAlbum(db, store::NeedAlbum(db, found.front().vFolderID).path);
            else
                files[found.front().vFolderID].push_back(id);
        }
        // Each album is read again after the markers are done, so a file listed ahead of its
        // album's marker still returns to that album.
        for (const auto &[id, items] : files) {
            const Album album = store::NeedAlbum(db, id);
            store::MoveItems(db, items, album.discarded ? store::EnsureAlbum(db, pathForFiles(db, album)).id : id);
        }
        // Closes the gaps. If 2 of 1, 2, 3 left, the next entry would otherwise get 2 + 1 = 3, a
        // number already taken.
        store::RenumberDustbin(db);
    });
}

Result<ItemIds> AlbumMarkersAbove(CKdDatabase &db, const ItemIds &entries)
{
    return Answer([&] {
        ItemIds markers;
        const FolderIds albums = store::Ids<FolderId>(
            db, "SELECT DISTINCT vFolderID FROM Item WHERE itemID IN (SELECT value FROM json_each(?))",
            store::List(entries));
        for (const FolderId id : albums) {
            for (const ItemId marker : entriesFor(db, store::NeedAlbum(db, id))) {
                const auto isThere = [marker](const ItemIds &ids) {
                    return std::ranges::find(ids, marker) != ids.end();
                };
                // Albums often share a marker higher up; it is listed once, and not at all if the
                // caller has it already.
                if (!isThere(markers) && !isThere(entries))
                    markers.push_back(marker);
            }
        }
        return markers;
    });
}

Result<std::optional<QString>> DB2_CheckSelectFlag(CKdDatabase &db, FolderId album)
{
    return Answer([&]() -> std::optional<QString> {
        // An unknown album gives nothing, just as a live one does. No album is created here.
        const std::optional<Album> found = store::FindAlbum(db, album);
        return found && found->discarded ? std::optional(pathForFiles(db, *found)) : std::nullopt;
    });
}

Result<std::vector<ItemRecord>> DB2_DustbinData(CKdDatabase &db)
{
    return Answer([&] { return store::Items(db, "WHERE SelectFlag = 1 ORDER BY ThumbOrder"); });
}

Result<> EmptyDustbin(CKdDatabase &db, const Progress &progress)
{
    return Change(db, [&] {
        Need(DB2_DBFileDeleteitemID(db, Each<ItemIds>(Need(DB2_DustbinData(db)), &ItemRecord::itemID), progress));
    });
}

Result<bool> DB2_ExistSelectFlag(CKdDatabase &db)
{
    return Answer([&] { return FirstValue<int>(db, "SELECT 1 FROM Item WHERE SelectFlag = 1 LIMIT 1").has_value(); });
}

Result<> DB2_SetSelectFlagToChildAlbum(CKdDatabase &db)
{
    return Change(db, [&] {
        const FolderIds discarded = store::Ids<FolderId>(db,
                                                         "SELECT vFolderID FROM VirtualFolder WHERE SelectFlag = 1");
        for (const FolderId id : discarded) {
            const Album album = store::NeedAlbum(db, id);
            // Rows that are flagged already are left alone, so a repeated run changes nothing.
            db.Execute(
                "UPDATE VirtualFolder SET SelectFlag = 1 WHERE FolderKey >= ? AND FolderKey < ? AND SelectFlag = 0",
                album.key, store::EndOfSubtree(album.key));
        }
        // Without an entry in the dustbin nobody could bring an album back.
        for (const Album &album : store::Albums(db, "WHERE SelectFlag = 1 ORDER BY FolderKey")) {
            // Key order brings a parent before its sub-albums. Once the parent has a marker,
            // entriesFor finds it for them too, and they get none of their own.
            if (entriesFor(db, album).empty())
                addEntry(db, album);
        }
    });
}
