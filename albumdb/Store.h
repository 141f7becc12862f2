#pragma once

#include "albumdb/Types.h"

#include <optional>

// What the functions of this library share. Everything here may throw CKdException and runs inside their Answer()
// or Change(); the schema and the keys are known only here and beside the statements.
namespace store {

extern const QByteArray cabinetSchema;
extern const QString currentVersion; // of cabinets that need no conversion
constexpr ErrorCode notACabinet = ErrorCode(17);

// What writing notes for CKdDatabase::Listener, beside the triggers of a work copy.
enum Note { AlbumNote, ItemNote, DustbinNote, PictureNote, InformationNote, ShortenedNote };

[[noreturn]] void Fail(ErrorCode code, const QString &text = {});
Result<> CopyFile(const QString &from, const QString &to); // to a place where none is

// Tells the caller of long work how far it is, at each step and while one statement of these databases takes long.
// When the caller says stop, the work fails with Cancelled.
class Steps
{
public:
    Steps(const Progress &progress, int total, std::initializer_list<CKdDatabase *> databases = {});
    ~Steps();
    Steps(const Steps &) = delete;
    Steps &operator=(const Steps &) = delete;
    void Next(); // one more is done

private:
    const Progress &m_progress;
    const int m_total;
    int m_done = 0;
    bool m_stopped = false;
    std::vector<std::pair<CKdDatabase *, CKdDatabase::Pulse>> m_former;
};

// Ids for "IN (SELECT value FROM json_each(?))".
template <class Id>
QString List(const std::vector<Id> &ids)
{
    QString text = QStringLiteral("[");
    for (const Id id : ids)
        text += QString::number(qint64(id)) + u',';
    if (text.endsWith(u','))
        text.chop(1);
    return text + u']';
}

// Albums. The key of a path orders albums before their sub-albums; the subtree of a key is
// FolderKey >= key AND FolderKey < EndOfSubtree(key), so that no sign in a name is special.
struct Album
{
    FolderId id{};
    QString path, key;
    bool discarded = false;
};
QString CompletePath(const QString &path); // with "\" at its end; fails when it cannot be one
QString FolderKey(const QString &path);
QString EndOfSubtree(const QString &key);
bool IsRelationAlbum(const QString &key);
template <class... V>
std::vector<Album> Albums(CKdDatabase &db, const QByteArray &where, const V &...values)
{
    std::vector<Album> albums;
    CKdRecordset rows(db, "SELECT vFolderID, FolderName, FolderKey, SelectFlag FROM VirtualFolder " + where, values...);
    while (rows.MoveNext()) {
        Album &album = albums.emplace_back();
        rows.Read(album.id, album.path, album.key, album.discarded);
    }
    return albums;
}
std::optional<Album> FindAlbum(CKdDatabase &db, FolderId id);
std::optional<Album> FindAlbum(CKdDatabase &db, const QString &path);
Album NeedAlbum(CKdDatabase &db, FolderId id);
Album OpenAlbum(CKdDatabase &db, FolderId id); // for new items: taken out of the dustbin, where nobody would see them
std::vector<Album> Subtree(CKdDatabase &db, const Album &album);     // itself first
std::vector<Album> AlbumsAbove(CKdDatabase &db, const Album &album); // from the top down; those that exist
// The album of that path, with all above it; what is missing is made, what is discarded is taken out.
Album EnsureAlbum(CKdDatabase &db, const QString &path);
void TakeOut(CKdDatabase &db, const Album &album);                 // of the dustbin, without those above it
void SetPaths(CKdDatabase &db, const std::vector<Album> &albums);  // in one go: they may swap their paths
QString FreeAlbumPath(CKdDatabase &db, const QString &parentPath); // "...新しいアルバム1\"

// Items.
extern const QByteArray itemFields; // of table Item, as ReadItem expects them
ItemRecord ReadItem(const CKdRecordset &row);
int CountLive(CKdDatabase &db, FolderId album);
template <class... V>
std::vector<ItemRecord> Items(CKdDatabase &db, const QByteArray &fromWhere, const V &...values)
{
    std::vector<ItemRecord> items;
    if constexpr (std::is_same_v<std::tuple<V...>, std::tuple<FolderId>>)
        items.reserve(size_t(CountLive(db, values...)));
    CKdRecordset rows(db, "SELECT " + itemFields + " FROM Item " + fromWhere, values...);
    while (rows.MoveNext())
        items.push_back(ReadItem(rows));
    return items;
}
template <class Id, class... V>
std::vector<Id> Ids(CKdDatabase &db, const QByteArray &sql, const V &...values)
{
    std::vector<Id> ids;
    CKdRecordset rows(db, sql, values...);
    while (rows.MoveNext())
        ids.push_back(rows.template Get<Id>(0));
    return ids;
}
ItemRecord NeedItem(CKdDatabase &db, ItemId id);
void NeedItems(CKdDatabase &db, const ItemIds &ids);     // every one of them
ItemId AddItem(CKdDatabase &db, const ItemRecord &item); // at the end of its album
void WritePlace(CKdDatabase &db, ItemId item, const FileLocation &file);
void WriteThumbnail(CKdDatabase &db, ItemId item, const ThumbnailRecord &thumbnail);
std::optional<ThumbnailRecord> ReadThumbnail(CKdDatabase &db, ItemId item);
void MoveItems(CKdDatabase &db, const ItemIds &items, FolderId album); // to its end, also out of the dustbin

// Order.
void Renumber(CKdDatabase &db, FolderId album);
void RenumberDustbin(CKdDatabase &db);
void SetOrder(CKdDatabase &db, const ItemIds &order);
// ids with the moved ones before or after the target; unchanged when the target is among them.
ItemIds Reordered(const ItemIds &ids, ItemId target, bool after, const ItemIds &moved);

// Deleting.
void DeleteItems(CKdDatabase &db, const ItemIds &ids);
void DeleteAlbum(CKdDatabase &db, const Album &album);
void DeleteRelationsTo(CKdDatabase &db, const ItemIds &ids);
void RenumberRelations(CKdDatabase &db, ItemId item); // each category from 1

// Information. Names and contents that are longer than a cabinet takes are shortened here and nowhere else; whoever
// shows the cabinet hears of the items.
QString FittingName(const QString &infoName); // never empty
std::optional<InfoItemRecord> FindInfoItem(CKdDatabase &db, const QString &name);
InfoId EnsureInfoItem(CKdDatabase &db, const QString &name, int attribute);
void WriteContents(CKdDatabase &db, ItemId item, const InfoItemRecord &info, const QString &contents); // "" deletes

} // namespace store
