/*
 * Copies items and whole albums within a cabinet, between cabinets, and by way of the clipboard
 * and of find results. Copier does the work on single items and remembers which source became
 * which copy; relations can be copied only after that, since both ends must be known. Clipboard
 * and find results also hold a table CopiedFrom that leads each copy back to its source:
 * noteOrigins() writes it, Copier::Itself() reads it when pasting, and RenewFindresult() uses it
 * to bring the copies up to date.
 */
#include "albumdb/Copy.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "albumdb/SameProduct.h"
#include "albumdb/Store.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;
using store::Album;

namespace {

// Copies items of one cabinet into albums of another, or of the same, and knows afterwards which became which.
class Copier
{
public:
    Copier(CKdDatabase &from, CKdDatabase &to) : m_from(from), m_to(to)
    {
        // Add() and Tell() write information contents into the target, so the information items of
        // the source have to be known there first. Within one cabinet they are the same anyway.
        if (&from != &to)
            Need(DB2_unionInfoItem(to, from));
    }

    ItemId Add(const ItemRecord &source, FolderId album)
    {
        // The record is taken over whole except for its album; the target gives it a new id.
        // Picture and information hang on the id and are copied separately, the picture only if
        // there is one.
        ItemRecord item = source;
        item.vFolderID = album;
        const ItemId id = store::AddItem(m_to, item);
        if (const std::optional<ThumbnailRecord> picture = store::ReadThumbnail(m_from, source.itemID))
            store::WriteThumbnail(m_to, id, *picture);
        Need(DB2_EditInfoItemConAll(m_to, id, Need(DB2_GetInfoItemConAll(m_from, source.itemID))));
        // If the same source is added twice, the later copy is the one that relations will lead
        // to.
        return m_copied[source.itemID] = id;
    }

    // To the end of the album. A product that it held before, or had in the dustbin, learns what its copy knows; an
    // item that is copied onto itself stays as it is.
    ItemIds AddOrTell(const std::vector<ItemRecord> &sources, FolderId album, store::Steps &steps)
    {
        // For each source, the item of the target that stands for it already. First come the items
        // that are their own source, so that no other source can claim them in the search for
        // equal products.
        std::vector<std::optional<ItemId>> there;
        std::vector<ProductOfFile> products;
        std::set<ItemId> taken;
        for (const ItemRecord &source : sources) {
            there.push_back(Itself(source.itemID, album));
            if (there.back())
                taken.insert(*there.back());
            products.push_back({source, MarksOf(Need(DB2_GetInfoItemConAll(m_from, source.itemID)))});
        }
        // Live items are searched before discarded ones, so a product in the dustbin is used only
        // when no live one fits.
        for (const bool discarded : {false, true}) {
            const auto found = Need(FindProducts(m_to, album, products, discarded));
            for (size_t i = 0; i < sources.size(); ++i) {
                // Each item of the target is given away once. Of two sources that match the same
                // product, the first gets it and the second is looked up in the dustbin or added
                // as new.
                if (!there[i] && found[i] && taken.insert(*found[i]).second)
                    there[i] = found[i];
            }
        }
        ItemIds copies;
        for (size_t i = 0; i < sources.size(); ++i) {
            if (!there[i]) {
                copies.push_back(Add(sources[i], album));
            } else {
                // An item that is its own source has nothing to learn, but it may lie in the
                // dustbin after a cut; pasting into the same album then brings it back.
                if (!Itself(sources[i].itemID, album))
                    Tell(sources[i], *there[i]);
                if (store::NeedItem(m_to, *there[i]).SelectFlag)
                    Need(DB2_DeleteSelectFlag(m_to, {*there[i]}));
                // Found items are entered in the map like new ones, so relations reach them as
                // well. The returned ids keep the order of the sources, one for each, which
                // noteOrigins() depends on.
                copies.push_back(m_copied[sources[i].itemID] = *there[i]);
            }
            steps.Next();
        }
        return copies;
    }

    // Also true for a source that was matched with an existing item instead of being copied.
    bool Has(ItemId source) const { return m_copied.contains(source); }

    // Of these copied items, with every other copied item.
    void CopyRelations(const ItemIds &sources)
    {
        // Each source given here must have been copied before, or at() throws. Relations to items
        // that were not copied are left out, because their ids mean nothing in the target.
        for (const ItemId source : sources) {
            CKdRecordset rows(
                m_from,
                "SELECT RelItemID, CateName FROM Relation JOIN RelCateItem USING (CateID) WHERE itemID = ? "
                "ORDER BY CateID, RelOrder",
                source);
            while (rows.MoveNext()) {
                const auto related = m_copied.find(rows.Get<ItemId>(0));
                // Categories go over by name, and the id comes from the target, since the two
                // cabinets number them independently.
                if (related != m_copied.end())
                    Need(DB2_regRelation(m_to, m_copied.at(source), Need(DB2_AddCategory(m_to, rows.Get<QString>(1))),
                                         related->second));
            }
        }
    }

private:
    // The copied item, where it still lies in that album.
    std::optional<ItemId> Itself(ItemId source, FolderId album)
    {
        // Within one cabinet the source is the origin itself. From another one, CopiedFrom is
        // asked for the note that belongs to the target's present opening; a note from any other
        // opening does not count.
        std::optional<ItemId> origin = source;
        if (&m_from != &m_to)
            origin = m_from.HasTable(u"CopiedFrom"_s)
                         ? FirstValue<ItemId>(m_from,
                                              "SELECT sourceID FROM CopiedFrom WHERE itemID = ? AND opening = ?",
                                              source, m_to.GetOpening())
                         : std::nullopt;
        // The origin must still lie in the album that is copied to. If it has been moved or
        // erased, the source is treated like any other. The flag is not checked, so a discarded
        // origin is found too.
        return origin ? FirstValue<ItemId>(m_to, "SELECT itemID FROM Item WHERE itemID = ? AND vFolderID = ?", *origin,
                                           album)
                      : std::nullopt;
    }

    void Tell(const ItemRecord &source, ItemId target)
    {
        // An empty Spec or Comment is handed over as no value instead of as an empty text.
        const auto known = [](const QString &text) { return text.isEmpty() ? std::nullopt : std::optional(text); };
        Need(DB2_infoUpdate(m_to, target, known(source.Spec), known(source.Comment)));
        Need(DB2_EditInfoItemConAll(m_to, target, Need(DB2_GetInfoItemConAll(m_from, source.itemID))));
    }

    // Only references are held, so both databases must outlive the Copier. They may be one and the
    // same, which the constructor and Itself() check by address.
    CKdDatabase &m_from, &m_to;
    std::map<ItemId, ItemId> m_copied;
};

// For Copier::Itself(). Found items are copies that are copied again: theirs lead back to where they were found.
void noteOrigins(CKdDatabase &from, const ItemIds &sources, CKdDatabase &to, const ItemIds &copies)
{
    // The table is made anew each time and describes the latest copy only. Sources and copies must
    // run in parallel, index by index. The key allows one source per copy and opening.
    to.ExecuteScript("DROP TABLE IF EXISTS CopiedFrom; CREATE TABLE CopiedFrom "
                     "(itemID INTEGER, opening INTEGER, sourceID INTEGER, PRIMARY KEY (itemID, opening))");
    const bool areCopies = from.HasTable(u"CopiedFrom"_s);
    const QByteArray note = "INSERT INTO CopiedFrom VALUES (?, ?, ?)";
    for (size_t i = 0; i < sources.size(); ++i) {
        to.Execute(note, copies[i], from.GetOpening(), sources[i]);
        if (!areCopies)
            continue;
        // If item 7 of a cabinet was found as item 3 of a result and that was copied to the
        // clipboard as 5, the clipboard notes 3 for the result's opening and 7 for the cabinet's.
        // Pasting into either then recognizes the item.
        CKdRecordset before(from, "SELECT opening, sourceID FROM CopiedFrom WHERE itemID = ?", sources[i]);
        while (before.MoveNext())
            to.Execute(note, copies[i], before.Get<qint64>(0), before.Get<ItemId>(1));
    }
}

// What stands for a discarded album in the dustbin is nothing to copy.
ItemIds filesAmong(CKdDatabase &db, const ItemIds &items)
{
    // The key of json_each is the position in the list, so the caller's order is kept. Ids that
    // are not in the table fall out without an error.
    return store::Ids<ItemId>(
        db, "SELECT value FROM json_each(?) JOIN Item ON itemID = value WHERE itemType = 1 ORDER BY key",
        store::List(items));
}

std::vector<ItemRecord> liveFiles(CKdDatabase &db, FolderId album)
{
    return store::Items(db, "WHERE vFolderID = ? AND SelectFlag = 0 ORDER BY ThumbOrder", album);
}

struct Tree
{
    std::vector<Album> albums; // live ones, each before its sub-albums
    QString above;             // the path in front of their names
};

Tree treeOf(CKdDatabase &db, std::optional<FolderId> album)
{
    Tree tree;
    if (album) {
        const Album top = store::NeedAlbum(db, *album);
        tree = {store::Subtree(db, top), ParentAlbumPath(top.path)};
    } else {
        tree.albums = store::Albums(db, "ORDER BY FolderKey");
    }
    std::erase_if(tree.albums, [](const Album &each) { return each.discarded; });
    // An empty tree is refused here, which lets the callers use the first album without a check.
    if (tree.albums.empty())
        store::Fail(ErrorCode::BadArgument);
    return tree;
}

// Copies albums with their live items and gives the ids of the copied items' sources.
ItemIds copyTree(Copier &copier, CKdDatabase &from, const Tree &tree, CKdDatabase &to, const QString &parent,
                 const QString &newName, bool merge, const Progress &progress)
{
    std::vector<std::vector<ItemRecord>> items; // read first: the copy may grow inside the tree
    int total = 0;
    // One entry for each album, empty ones included, so that the same index fits both lists below.
    for (const Album &album : tree.albums)
        total += int(items.emplace_back(liveFiles(from, album.id)).size());

    ItemIds sources;
    store::Steps steps(progress, total, {&from, &to});
    for (size_t i = 0; i < tree.albums.size(); ++i) {
        QString rest = tree.albums[i].path.mid(tree.above.size());
        if (!newName.isEmpty())
            rest.replace(0, rest.indexOf(u'\\'), newName);
        const QString path = parent + rest;
        // Without merging, each album has to be new at its place; one that exists already ends the
        // copy with an error.
        if (!merge && store::FindAlbum(to, path))
            store::Fail(ErrorCode::BadArgument);
        const FolderId album = store::EnsureAlbum(to, path).id;
        if (merge)
            copier.AddOrTell(items[i], album, steps);
        // When merging, AddOrTell() has already copied the items and counted the steps, and only
        // the sources are collected here. Otherwise each item becomes a new one, without a search
        // for equal products.
        for (const ItemRecord &item : items[i]) {
            sources.push_back(item.itemID);
            if (merge)
                continue;
            copier.Add(item, album);
            steps.Next();
        }
    }
    return sources;
}

Result<FolderId> copyAlbums(CKdDatabase &from, std::optional<FolderId> album, CKdDatabase &to,
                            std::optional<FolderId> parent, const QString &newName, bool merge,
                            const Progress &progress)
{
    return Change(to, [&] {
        const Tree tree = treeOf(from, album);
        const QString place = parent ? store::NeedAlbum(to, *parent).path : QString();
        Copier copier(from, to);
        // copyTree() has finished before CopyRelations() starts, so relations between different
        // albums of the tree find both ends.
        copier.CopyRelations(copyTree(copier, from, tree, to, place, newName, merge, progress));
        const QString top = newName.isEmpty() ? LastAlbumName(tree.albums.front().path) : newName;
        // The top album was created or found by copyTree(), so the search succeeds. When a whole
        // cabinet is copied, the first of its albums is returned.
        return store::FindAlbum(to, place + top + u'\\')->id;
    });
}

} // namespace

Result<FolderId> DB2_DBFoldercopyReName(CKdDatabase &from, std::optional<FolderId> album, CKdDatabase &to,
                                        std::optional<FolderId> parent, const QString &newName,
                                        const Progress &progress)
{
    return copyAlbums(from, album, to, parent, newName, false, progress);
}

Result<FolderId> DB2_PreFolderCopy(CKdDatabase &from, FolderId album, CKdDatabase &to, std::optional<FolderId> parent,
                                   const Progress &progress)
{
    return copyAlbums(from, album, to, parent, {}, true, progress);
}

Result<> DB2_DBFoldercopyReNameMove(CKdDatabase &db, FolderId album, std::optional<FolderId> parent,
                                    const QString &newName, const Progress &progress)
{
    // Nothing is copied: the albums get new paths and keep their ids and items. An empty name
    // keeps the present one, and without a parent the album moves to the top.
    return Change(db, [&] {
        const QString name = newName.isEmpty() ? LastAlbumName(store::NeedAlbum(db, album).path) : newName;
        const QString place = parent ? store::NeedAlbum(db, *parent).path : QString();
        store::Steps steps(progress, 1, {&db});
        Need(DB2_EditvFolderNameWithChild(db, album, place + name + u'\\'));
        steps.Next();
    });
}

Result<FolderId> DB2_DBCabinetCopy(CKdDatabase &from, FolderId album, CKdDatabase &to, const Progress &progress)
{
    return Change(to, [&] {
        QStringList ofPattern;
        // All categories are taken along, including those that no copied relation uses, and the
        // ones of the pattern are marked again in the target.
        for (const CategoryRecord &category : Need(DB2_GetCategoryItem(from))) {
            Need(DB2_AddCategory(to, category.CateName));
            if (category.PatternFlag)
                ofPattern << category.CateName;
        }
        Need(DB2_EditCategory(to, ofPattern));
        Copier copier(from, to);
        const Tree tree = treeOf(from, album);
        const ItemIds sources = copyTree(copier, from, tree, to, {}, {}, false, progress);
        const QString root = LastAlbumName(tree.albums.front().path) + u'\\';
        for (const ItemId source : sources) {
            for (const ItemRecord &related : Need(DB2_GetRsobjRel(from, source))) {
                // Live items outside the tree that are related to copied ones go into an album of
                // their own below the root. Add() enters them in the map, so one that is related
                // to several sources is added once.
                if (!copier.Has(related.itemID) && !related.SelectFlag &&
                    !store::NeedAlbum(from, related.vFolderID).discarded)
                    copier.Add(related, store::EnsureAlbum(to, root + relationAlbumName + u'\\').id);
            }
        }
        // Only relations that start from items of the tree are copied; the added items appear as
        // their targets.
        copier.CopyRelations(sources);
        return store::FindAlbum(to, root)->id;
    });
}

Result<ItemIds> DB2_AllFileCopy(CKdDatabase &from, const ItemIds &items, CKdDatabase &to, FolderId album,
                                const Progress &progress)
{
    return Change(to, [&] {
        store::OpenAlbum(to, album);
        Copier copier(from, to);
        // filesAmong() would drop unknown ids silently, so the whole list is checked before it.
        store::NeedItems(from, items);
        std::vector<ItemRecord> files;
        for (const ItemId id : filesAmong(from, items))
            files.push_back(store::NeedItem(from, id));
        store::Steps steps(progress, int(files.size()), {&from, &to});
        return copier.AddOrTell(files, album, steps);
    });
}

Result<> DB2_FileEditRel(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target)
{
    return Change(to, [&] {
        const ItemRecord item = store::NeedItem(from, source);
        // A target in the dustbin is brought back when it gets new data.
        if (store::NeedItem(to, target).SelectFlag)
            Need(DB2_DeleteSelectFlag(to, {target}));
        store::WritePlace(to, target, item);
        // The size is stored in two halves of 32 bits: 5368709120 bytes become 1 in FileSizeUpper
        // and 1073741824 in FileSize. The values must stay in the order of the columns.
        to.Execute("UPDATE Item SET Media = ?, Volume = ?, Stamp = ?, FileSize = ?, FileSizeUpper = ?, ImgSizeW = ?, "
                   "ImgSizeH = ?, ResW = ?, "
                   "ResH = ?, "
                   "Bpp = ?, Comment = ?, Spec = ?, CustomerFlag = ?, HistoryCount = ? WHERE itemID = ?",
                   item.Media, item.Volume, item.Stamp, item.FileSize & 0xFFFFFFFF, item.FileSize >> 32, item.ImgSizeW,
                   item.ImgSizeH, item.ResW, item.ResH, item.Bpp, item.Comment, item.Spec, item.CustomerFlag,
                   item.HistoryCount, target);
        Need(DB2_unionOneRecord(from, source, to, target));
    });
}

Result<> DB2_SubstituPic(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target)
{
    return Change(to, [&] {
        Need(DB2_FileEditRel(from, source, to, target));
        // If the source has no picture, the target keeps the one it has.
        if (const std::optional<ThumbnailRecord> picture = store::ReadThumbnail(from, source))
            store::WriteThumbnail(to, target, *picture);
    });
}

Result<> DB2_Copy(CKdDatabase &db, const ItemIds &items, CKdDatabase &clipboard, const Progress &progress)
{
    return Change(clipboard, [&] {
        // DB2_Paste() takes every live item it finds in the clipboard, so what an earlier copy
        // left must not remain.
        Need(DB2_EraserRecord(clipboard));
        // Filtered here already, although DB2_AllFileCopy() does it again: noteOrigins() needs the
        // same list that the returned copies belong to.
        const ItemIds files = filesAmong(db, items);
        noteOrigins(
            db, files, clipboard,
            Need(DB2_AllFileCopy(db, files, clipboard, store::EnsureAlbum(clipboard, u"Copy\\"_s).id, progress)));
    });
}

Result<> DB2_Cut(CKdDatabase &db, const ItemIds &items, CKdDatabase &clipboard, const Progress &progress)
{
    return Answer([&] {
        const ItemIds files = filesAmong(db, items);
        // An empty selection fails before the clipboard is touched, so its contents survive.
        if (files.empty())
            store::Fail(ErrorCode::BadArgument);
        // The originals are deleted only after the copy has succeeded; an error before that leaves
        // the cabinet as it was.
        Need(DB2_Copy(db, files, clipboard, progress));
        Need(DB2_DBFileDeleteitemID(db, files));
    });
}

Result<ItemIds> DB2_Paste(CKdDatabase &clipboard, CKdDatabase &db, FolderId album, const Progress &progress)
{
    return Change(db, [&] {
        store::OpenAlbum(db, album);
        Copier copier(clipboard, db);
        // The items arrive in the order they have in the clipboard, where DB2_Copy() put them in
        // the order of the selection.
        const std::vector<ItemRecord> items = store::Items(clipboard,
                                                           "WHERE SelectFlag = 0 ORDER BY vFolderID, ThumbOrder");
        store::Steps steps(progress, int(items.size()), {&clipboard, &db});
        return copier.AddOrTell(items, album, steps);
    });
}

Result<> DB2_CopyFindresult(CKdDatabase &db, const ItemIds &items, CKdDatabase &result, const QString &rootText,
                            const Progress &progress)
{
    return Change(result, [&] {
        Copier copier(db, result);
        // A row is added only if Man is empty, so filling a result again does not lead to a second
        // one.
        result.Execute("INSERT INTO Man (DBversion) SELECT '' WHERE NOT EXISTS (SELECT 1 FROM Man)");
        Need(DB2_SetPattern(result, Need(DB2_GetPattern(db))));
        std::map<FolderId, FolderId> albums;
        const std::vector<ItemRecord> found = store::Items(
            db, "WHERE itemID IN (SELECT value FROM json_each(?)) AND itemType = 1 ORDER BY vFolderID, ThumbOrder",
            store::List(items));
        store::Steps steps(progress, int(found.size()), {&db, &result});
        ItemIds sources, copies;
        for (const ItemRecord &item : found) {
            // An album is created when its first item appears. Later items of the same album find
            // its id in the map.
            const auto [album, isNew] = albums.try_emplace(item.vFolderID);
            if (isNew)
                album->second = store::EnsureAlbum(result, rootText + store::NeedAlbum(db, item.vFolderID).path).id;
            // Every found item becomes a new copy, without the matching that AddOrTell() does, so
            // sources and copies stay in step for noteOrigins().
            copies.push_back(copier.Add(item, album->second));
            sources.push_back(item.itemID);
            steps.Next();
        }
        noteOrigins(db, sources, result, copies);
    });
}

Result<> RenewFindresult(CKdDatabase &db, CKdDatabase &result)
{
    return Change(result, [&] {
        // Only notes from the cabinet's present opening are followed, since an id from another one
        // could mean a different item.
        CKdRecordset found(result, "SELECT itemID, sourceID FROM CopiedFrom WHERE opening = ?", db.GetOpening());
        while (found.MoveNext()) {
            const auto item = found.Get<ItemId>(0), source = found.Get<ItemId>(1);
            const std::optional<ItemRecord> now = Need(DB2_GetRsobjfromitemID(db, source));
            // An item that was erased and one that lies in the dustbin are treated alike: the copy
            // is marked as discarded and keeps its last data. It becomes live again when the item
            // does.
            const bool isGone = !now || now->SelectFlag;
            // The flag is changed only where it differs from the present state.
            if (store::NeedItem(result, item).SelectFlag != isGone)
                Need(isGone ? DB2_AddSelectFlag(result, {item}) : DB2_DeleteSelectFlag(result, {item}));
            if (isGone)
                continue;
            Need(DB2_EditFilename(result, {item}, *now));
            Need(DB2_infoUpdate(result, item, now->Spec, now->Comment));
            Need(DB2_SetInfoItemConAllQD(result, item, Need(DB2_GetInfoItemConAllI(db, source))));
        }
    });
}
