/*
 * Reads and changes the tree of albums, which exists only through the paths: an album lies below
 * another when its key begins with the other's key. Readers mostly go through part(), which
 * fetches a subtree as one range of keys in tree order, and then filter the records. Changes of a
 * path go through rename(), which moves the whole subtree. Readers run inside Answer and writers
 * inside Change; a store::Fail in the lambda comes out as the error of the Result.
 */
#include "albumdb/Albums.h"

#include "albumdb/Items.h"
#include "albumdb/Store.h"
#include "platform/CompareKey.h"
#include "platform/Each.h"

#include <algorithm>

using store::Album;

namespace {

AlbumRecord record(const Album &album)
{
    return {album.id, album.path, album.discarded, store::IsRelationAlbum(album.key)};
}

std::vector<AlbumRecord> records(const std::vector<Album> &albums)
{
    return Each<std::vector<AlbumRecord>>(albums, [](const Album &album) { return record(album); });
}

// The subtree of an album, or of the whole cabinet.
std::vector<AlbumRecord> part(CKdDatabase &db, std::optional<FolderId> id, AlbumScope scope)
{
    // Indexed by the number of the scope, so the order here has to match the values of AlbumScope.
    static const QByteArray conditions[] = {"", " AND SelectFlag = 0", " AND SelectFlag = 1"};
    const QByteArray condition = conditions[int(scope)] + " ORDER BY counted(FolderKey)";
    if (!id)
        return records(store::Albums(db, "WHERE true" + condition));
    // An unknown id gives an empty list, not an error, unlike a missing id, which means
    // everything.
    const std::optional<Album> album = store::FindAlbum(db, *id);
    if (!album)
        return {};
    // A half-open range of keys holds the album itself and all below it. Unlike a LIKE pattern it
    // gives no special meaning to "%" or "_" in a name.
    return records(store::Albums(db, "WHERE FolderKey >= ? AND FolderKey < ?" + condition, album->key,
                                 store::EndOfSubtree(album->key)));
}

std::vector<AlbumRecord> withoutRelationAlbums(std::vector<AlbumRecord> albums)
{
    std::erase_if(albums, [](const AlbumRecord &album) { return album.relationAlbum; });
    return albums;
}

std::vector<AlbumRecord> leaves(CKdDatabase &db, FolderId id, AlbumScope scope)
{
    // Relation albums go first; otherwise an album with nothing but such a one below it would not
    // count as a leaf. The scope matters too: sub-albums outside it do not keep their album from
    // being a leaf.
    const std::vector<AlbumRecord> albums = withoutRelationAlbums(part(db, id, scope));
    std::vector<AlbumRecord> found;
    for (size_t i = 0; i < albums.size(); ++i) {
        // Sub-albums follow right after their album.
        const bool last = i + 1 == albums.size();
        // Looking at the next record is enough because of the order. After "R\A\" comes "R\A\x\"
        // if there is one, so "R\A\" is dropped; "R\AB\" does not start with "R\A\", so it would
        // leave it a leaf.
        if (last || !store::FolderKey(albums[i + 1].FolderName).startsWith(store::FolderKey(albums[i].FolderName)))
            found.push_back(albums[i]);
    }
    return found;
}

// Moves an album with its subtree to a new path, for both DB2_EditvFolderNameWithChild and
// DB2_FoldernameChange. Checks come before the first write.
void rename(CKdDatabase &db, const Album &album, const QString &newPath)
{
    QString path = store::CompletePath(newPath);
    const QString key = store::FolderKey(path);
    const std::optional<Album> other = store::FindAlbum(db, path);
    // Finding the album itself under the new path is fine: that is how "R\B\" can become "R\b\",
    // which has the same key. A longer key that begins with the old one would put the album below
    // itself.
    if ((other && other->id != album.id) || (key != album.key && key.startsWith(album.key)))
        store::Fail(ErrorCode::BadArgument); // taken, or inside itself
    const QString parent = ParentAlbumPath(path);
    // Only a real move gets here. It creates the new parent where needed and takes over its stored
    // spelling, so that the path of the album begins exactly like that of its parent. An album in
    // the dustbin can get another name but not another parent.
    if (!SameText(parent, ParentAlbumPath(album.path))) {
        if (album.discarded)
            store::Fail(ErrorCode::BadArgument);
        if (!parent.isEmpty())
            path = store::EnsureAlbum(db, parent).path + LastAlbumName(path) + u'\\';
    }
    std::vector<Album> subtree = store::Subtree(db, album);
    // Only the leading part is exchanged: with "R\B\" becoming "R\C\", "R\B\x\" turns into
    // "R\C\x\".
    for (Album &each : subtree)
        each.path.replace(0, album.path.size(), path);
    store::SetPaths(db, subtree);
    // The marker item of an album carries its last name. Sub-albums keep theirs, so one album's
    // marker is enough.
    db.Execute("UPDATE Item SET Filename = ? WHERE vFolderID = ? AND itemType = ?", LastAlbumName(path), album.id,
               AlbumMarker);
}

} // namespace

// A "\" left in a name would split it into two levels of the tree.
QString AlbumNameOf(const QString &text)
{
    return QString(text).replace(u'\\', u'＼');
}

// For "R\A\" the closing "\" is set aside, the last one left is at 1, and the first 2 characters,
// "R\", are the answer. For "R\" none is left, and -1 + 1 gives an empty path.
QString ParentAlbumPath(const QString &path)
{
    return path.left(path.chopped(path.endsWith(u'\\') ? 1 : 0).lastIndexOf(u'\\') + 1);
}

QString LastAlbumName(const QString &path)
{
    const QString name = path.mid(ParentAlbumPath(path).size());
    return name.endsWith(u'\\') ? name.chopped(1) : name;
}

Result<AlbumRecord> RootAlbum(CKdDatabase &db)
{
    return Answer([&] {
        // The key of an album is the beginning of all keys below it, so the root sorts first.
        const std::vector<Album> first = store::Albums(db, "ORDER BY FolderKey LIMIT 1");
        if (first.empty())
            store::Fail(ErrorCode::BadArgument);
        return record(first.front());
    });
}

Result<std::vector<AlbumRecord>> DB2_TreeFromDB(CKdDatabase &db, bool inDustbin)
{
    return Answer(
        [&] { return records(store::Albums(db, "WHERE SelectFlag = ? ORDER BY counted(FolderKey)", inDustbin)); });
}

Result<std::optional<FolderId>> DB2_getvFolderID(CKdDatabase &db, const QString &albumPath)
{
    return Answer([&]() -> std::optional<FolderId> {
        const std::optional<Album> album = store::FindAlbum(db, albumPath);
        return album && !album->discarded ? std::optional(album->id) : std::nullopt;
    });
}

Result<QString> DB2_GetFNameFromvFolderID(CKdDatabase &db, FolderId album)
{
    return Answer([&] { return store::FindAlbum(db, album).value_or(Album()).path; });
}

Result<std::optional<AlbumRecord>> DB2_GetRsobjfromVFolder(CKdDatabase &db, FolderId album)
{
    return Answer([&]() -> std::optional<AlbumRecord> {
        const std::optional<Album> found = store::FindAlbum(db, album);
        return found ? std::optional(record(*found)) : std::nullopt;
    });
}

Result<bool> DB2_CheckRegisterFolder(CKdDatabase &db, const QString &albumPath)
{
    return Answer([&] { return store::FindAlbum(db, albumPath).has_value(); });
}

Result<QString> DB2_GetFolderMax(CKdDatabase &db, std::optional<FolderId> album)
{
    return Answer([&] {
        QString longest;
        for (const AlbumRecord &each : part(db, album, AlbumScope::All)) {
            // Among paths of equal length the first in tree order stays.
            if (each.FolderName.size() > longest.size())
                longest = each.FolderName;
        }
        return longest;
    });
}

Result<std::vector<AlbumRecord>> DB2_GetFolderPartALL(CKdDatabase &db, std::optional<FolderId> album, AlbumScope scope)
{
    return Answer([&] { return withoutRelationAlbums(part(db, album, scope)); });
}

Result<std::vector<AlbumRecord>> DB2_GetFolderPart(CKdDatabase &db, FolderId album)
{
    return Answer([&] { return part(db, album, AlbumScope::All); });
}

Result<std::vector<AlbumRecord>> DB2_GetFolderPartOnlyL(CKdDatabase &db, FolderId album)
{
    return Answer([&] { return leaves(db, album, AlbumScope::All); });
}

Result<std::vector<AlbumRecord>> DB2_GetFolderPartOnlyLFile(CKdDatabase &db, FolderId album, AlbumScope scope)
{
    return Answer([&] {
        std::vector<AlbumRecord> albums = leaves(db, album, scope);
        // Filters the finished leaves, so an album that has customer items and also sub-albums
        // does not show up here.
        std::erase_if(albums, [&](const AlbumRecord &each) {
            return !FirstValue<int>(db, "SELECT 1 FROM Item WHERE vFolderID = ? AND CustomerFlag = 1", each.vFolderID);
        });
        return albums;
    });
}

Result<AlbumContent> DB2_AlbumContent(CKdDatabase &db, FolderId album)
{
    return Answer([&] {
        AlbumContent content;
        content.items = store::Items(db, "WHERE vFolderID = ? AND SelectFlag = 0 ORDER BY ThumbOrder", album);
        const QString path = store::FindAlbum(db, album).value_or(Album()).path;
        for (const AlbumRecord &each : part(db, album, AlbumScope::All)) {
            // The subtree also holds the album itself and deeper levels; comparing the parent
            // keeps the level right below.
            if (SameText(ParentAlbumPath(each.FolderName), path))
                content.children.push_back(each);
        }
        return content;
    });
}

Result<std::vector<ItemRecord>> DB2_GetFolderOnlyOne(CKdDatabase &db, FolderId album)
{
    return Answer([&] {
        // The ids travel as one JSON text, so a single parameter serves however many albums there
        // are. Albums without a live item at ThumbOrder 1 add nothing to the result.
        return store::Items(db,
                            "WHERE vFolderID IN (SELECT value FROM json_each(?)) AND SelectFlag = 0 AND ThumbOrder = 1 "
                            "ORDER BY vFolderID",
                            store::List(Each<FolderIds>(part(db, album, AlbumScope::All), &AlbumRecord::vFolderID)));
    });
}

Result<std::vector<ItemRecord>> DB2_GetvFRsobj(CKdDatabase &db, const QString &albumPath)
{
    return Answer([&] {
        const std::optional<Album> album = store::FindAlbum(db, albumPath);
        // An unknown or discarded album gives an empty list, not an error.
        if (!album || album->discarded)
            return std::vector<ItemRecord>();
        return store::Items(db, "WHERE vFolderID = ? ORDER BY SelectFlag, ThumbOrder", album->id);
    });
}

Result<QString> DB2_GetFolderName(CKdDatabase &db, ItemId item)
{
    return Answer([&] {
        return FirstValue<QString>(
                   db, "SELECT FolderName FROM Item JOIN VirtualFolder USING (vFolderID) WHERE itemID = ?", item)
            .value_or(QString());
    });
}

Result<FolderId> DB2_DBRegisterFO(CKdDatabase &db, const QString &albumPath)
{
    return Change(db, [&] { return store::EnsureAlbum(db, albumPath).id; });
}

Result<> DB2_EditvFolderNameWithChild(CKdDatabase &db, FolderId album, const QString &newPath)
{
    return Change(db, [&] { rename(db, store::NeedAlbum(db, album), newPath); });
}

Result<> DB2_FoldernameChange(CKdDatabase &db, const QString &newPrefix, const QString &oldPrefix)
{
    return Change(db, [&] {
        for (const AlbumRecord &album : part(db, {}, AlbumScope::Live)) {
            // An earlier one may have taken it along.
            const std::optional<Album> now = store::FindAlbum(db, album.vFolderID);
            // With "R\A\" replaced by "R\B\", renaming "R\A\" already makes "R\B\x\" of "R\A\x\".
            // The path read afresh no longer matches, so it is not changed twice.
            if (now->path.startsWith(oldPrefix, Qt::CaseInsensitive))
                rename(db, *now, newPrefix + now->path.mid(oldPrefix.size()));
        }
    });
}

Result<> DB2_DBFolderDelete(CKdDatabase &db, FolderId album, const Progress &progress)
{
    return Change(db, [&] {
        store::Steps steps(progress, 1, {&db});
        // Deleting an album that does not exist counts as done.
        if (const std::optional<Album> found = store::FindAlbum(db, album))
            store::DeleteAlbum(db, *found);
        steps.Next();
    });
}
