#include "albumdb/Copy.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "albumdb/Store.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using store::Album;

namespace {

// Copies items of one cabinet into albums of another, or of the same, and knows afterwards which became which.
class Copier
{
public:
    Copier(CKdDatabase &from, CKdDatabase &to) : m_from(from), m_to(to)
    {
        if (&from != &to)
            Need(DB2_unionInfoItem(to, from));
    }

    ItemId Add(const ItemRecord &source, FolderId album)
    {
        ItemRecord item = source;
        item.vFolderID = album;
        const ItemId id = store::AddItem(m_to, item);
        if (const std::optional<ThumbnailRecord> picture = store::ReadThumbnail(m_from, source.itemID))
            store::WriteThumbnail(m_to, id, *picture);
        Need(DB2_EditInfoItemConAll(m_to, id, Need(DB2_GetInfoItemConAll(m_from, source.itemID))));
        return m_copied[source.itemID] = id;
    }

    // Overwrites the album's item of the same file, or adds one.
    ItemId AddOrOverwrite(const ItemRecord &source, FolderId album)
    {
        const std::optional<ItemId> same = Find(source, album);
        if (!same)
            return Add(source, album);
        if (&m_from != &m_to || *same != source.itemID)
            Need(DB2_FileEditRel(m_from, source.itemID, m_to, *same));
        return m_copied[source.itemID] = *same;
    }

    std::optional<ItemId> Find(const FileLocation &file, FolderId album)
    {
        const std::optional<ItemId> live = store::FindFile(m_to, file, album, false);
        return live ? live : store::FindFile(m_to, file, album, true);
    }

    bool Has(ItemId source) const { return m_copied.contains(source); }

    // Of these copied items, with every other copied item.
    void CopyRelations(const ItemIds &sources)
    {
        for (const ItemId source : sources) {
            CKdRecordset rows(
                m_from,
                "SELECT RelItemID, CateName FROM Relation JOIN RelCateItem USING (CateID) WHERE itemID = ? "
                "ORDER BY CateID, RelOrder",
                source);
            while (rows.MoveNext()) {
                const auto related = m_copied.find(rows.Get<ItemId>(0));
                if (related != m_copied.end())
                    Need(DB2_regRelation(m_to, m_copied.at(source), Need(DB2_AddCategory(m_to, rows.Get<QString>(1))),
                                         related->second));
            }
        }
    }

private:
    CKdDatabase &m_from, &m_to;
    std::map<ItemId, ItemId> m_copied;
};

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
    for (const Album &album : tree.albums)
        total += int(items.emplace_back(liveFiles(from, album.id)).size());

    ItemIds sources;
    store::Steps steps(progress, total, {&from, &to});
    for (size_t i = 0; i < tree.albums.size(); ++i) {
        QString rest = tree.albums[i].path.mid(tree.above.size());
        if (!newName.isEmpty())
            rest.replace(0, rest.indexOf(u'\\'), newName);
        const QString path = parent + rest;
        if (!merge && store::FindAlbum(to, path))
            store::Fail(ErrorCode::BadArgument);
        const FolderId album = store::EnsureAlbum(to, path).id;
        for (const ItemRecord &item : items[i]) {
            if (merge)
                copier.AddOrOverwrite(item, album);
            else
                copier.Add(item, album);
            sources.push_back(item.itemID);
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
        copier.CopyRelations(copyTree(copier, from, tree, to, place, newName, merge, progress));
        const QString top = newName.isEmpty() ? LastAlbumName(tree.albums.front().path) : newName;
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
                if (!copier.Has(related.itemID))
                    copier.Add(related, store::EnsureAlbum(to, root + relationAlbumName + u'\\').id);
            }
        }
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
        ItemIds copies;
        store::Steps steps(progress, int(items.size()), {&from, &to});
        for (const ItemId id : items) {
            const ItemRecord item = store::NeedItem(from, id);
            if (item.itemType == FileItem)
                copies.push_back(copier.AddOrOverwrite(item, album));
            steps.Next();
        }
        return copies;
    });
}

Result<> DB2_FileEditRel(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target)
{
    return Change(to, [&] {
        const ItemRecord item = store::NeedItem(from, source);
        if (store::NeedItem(to, target).SelectFlag)
            Need(DB2_AllFileMove(to, {target}, store::NeedItem(to, target).vFolderID));
        store::WritePlace(to, target, item);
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
        if (const std::optional<ThumbnailRecord> picture = store::ReadThumbnail(from, source))
            store::WriteThumbnail(to, target, *picture);
    });
}

Result<> DB2_Copy(CKdDatabase &db, const ItemIds &items, CKdDatabase &clipboard, const Progress &progress)
{
    return Change(clipboard, [&] {
        Need(DB2_EraserRecord(clipboard));
        Need(DB2_AllFileCopy(db, items, clipboard, store::EnsureAlbum(clipboard, u"Copy\\"_s).id, progress));
    });
}

Result<> DB2_Cut(CKdDatabase &db, const ItemIds &items, CKdDatabase &clipboard, const Progress &progress)
{
    return Answer([&] {
        // The clipboard takes files only: what stands for a discarded album stays, and so does the album.
        const ItemIds files = store::Ids<ItemId>(
            db, "SELECT value FROM json_each(?) JOIN Item ON itemID = value WHERE itemType = 1 ORDER BY key",
            store::List(items));
        if (files.empty())
            store::Fail(ErrorCode::BadArgument);
        Need(DB2_Copy(db, files, clipboard, progress));
        Need(DB2_DBFileDeleteitemID(db, files));
    });
}

Result<ItemIds> DB2_Paste(CKdDatabase &clipboard, CKdDatabase &db, FolderId album, const Progress &progress)
{
    return Change(db, [&] {
        store::OpenAlbum(db, album);
        Copier copier(clipboard, db);
        ItemIds pasted;
        const std::vector<ItemRecord> items = store::Items(clipboard,
                                                           "WHERE SelectFlag = 0 ORDER BY vFolderID, ThumbOrder");
        store::Steps steps(progress, int(items.size()), {&clipboard, &db});
        for (const ItemRecord &item : items) {
            if (const std::optional<ItemId> same = copier.Find(item, album)) {
                if (store::NeedItem(db, *same).SelectFlag)
                    Need(DB2_AllFileMove(db, {*same}, album));
                Need(DB2_infoUpdate(db, *same, item.Spec, item.Comment));
                Need(DB2_unionOneRecord(clipboard, item.itemID, db, *same));
                pasted.push_back(*same);
            } else {
                pasted.push_back(copier.Add(item, album));
            }
            steps.Next();
        }
        return pasted;
    });
}

Result<> DB2_CopyFindresult(CKdDatabase &db, const ItemIds &items, CKdDatabase &result, const QString &rootText,
                            const Progress &progress)
{
    return Change(result, [&] {
        Copier copier(db, result);
        result.Execute("INSERT INTO Man (DBversion) SELECT '' WHERE NOT EXISTS (SELECT 1 FROM Man)");
        Need(DB2_SetPattern(result, Need(DB2_GetPattern(db))));
        std::map<FolderId, FolderId> albums;
        const std::vector<ItemRecord> found = store::Items(
            db, "WHERE itemID IN (SELECT value FROM json_each(?)) AND itemType = 1 ORDER BY vFolderID, ThumbOrder",
            store::List(items));
        store::Steps steps(progress, int(found.size()), {&db, &result});
        for (const ItemRecord &item : found) {
            const auto [album, isNew] = albums.try_emplace(item.vFolderID);
            if (isNew)
                album->second = store::EnsureAlbum(result, rootText + store::NeedAlbum(db, item.vFolderID).path).id;
            copier.Add(item, album->second);
            steps.Next();
        }
    });
}
