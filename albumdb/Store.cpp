/*
 * Keeps the tables of a cabinet consistent: albums with a path and a sortable key, items with a
 * place in their album or in the dustbin, relations, thumbnails and information contents. Album
 * paths become keys through FolderKey, and a whole subtree is then one range of keys. What removes
 * items first drops the relations to them and afterwards closes the gaps in the numbering.
 * Failures leave through Fail as exceptions, often after some statements have run, so the caller's
 * transaction has to undo those.
 */
#include "albumdb/Store.h"

#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "platform/CompareKey.h"
#include "platform/Each.h"
#include "platform/Paths.h"
#include "platform/Text.h"

#include <QFileInfo>
#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// Lower than any printable sign, so an album's subtree stays together: "a\x01" and "a\x01b\x01"
// sort before "a\x02", while "a b\x01" comes after it, the space being higher than both.
constexpr QChar separatorInKey = u'\x01';
constexpr QChar afterSeparator = u'\x02';
// Counted in UTF-16 units, as QString::size() does; a character outside the basic plane takes two.
constexpr int longestName = 50, longestText = 255, longestPath = 4096;

// Needs longest to be at least 1, because the sign at longest - 1 is looked at.
QString shortened(const QString &text, qsizetype longest)
{
    if (text.size() <= longest)
        return text;
    // With longest 50 and a high surrogate at index 49, only 49 units are kept, since its other
    // half would be cut off.
    return text.left(longest - text[longest - 1].isHighSurrogate()); // no half characters
}

std::optional<store::Album> firstOf(std::vector<store::Album> found)
{
    if (found.empty())
        return {};
    return std::move(found.front());
}

} // namespace

const QString store::currentVersion = u"10.0.0000"_s;
const QString relationAlbumName = u"関連付け"_s;

void store::Fail(ErrorCode code, const QString &text)
{
    throw CKdException{Error(code, text)};
}

Result<> store::CopyFile(const QString &from, const QString &to)
{
    const Result<> copied = CopyFileOrFail(from, to, true);
    if (copied)
        return copied;
    if (copied.error().is(ErrorCode::DiskFull))
        return DiskFullError(to);
    // CannotWrite names the target only when no file is there; if one stands in the way, the first
    // error is passed on as it is.
    return copied.error().is(ErrorCode::CannotWrite) && !QFileInfo::exists(to) ? Error(ErrorCode::CannotWrite, to)
                                                                               : copied;
}

// Keeps a reference to progress, which must outlive this object. Without a progress no pulse is
// set, and Next() merely counts.
store::Steps::Steps(const Progress &progress, int total, std::initializer_list<CKdDatabase *> databases)
    : m_progress(progress), m_total(total)
{
    if (!progress)
        return;
    for (CKdDatabase *db : databases) {
        // SetPulse hands back the pulse that was set before, which the destructor needs. The new
        // one captures this, so the object must stay where it is.
        m_former.emplace_back(db, db->SetPulse([this, db] {
            // A stop is remembered: the caller is not asked again, and the next Next() fails even
            // if the statement was allowed to finish.
            m_stopped = m_stopped || !m_progress(m_done, m_total);
            // To stop a statement would undo the caller's transaction too; Next() undoes this work alone.
            return !m_stopped || db->TransactionDepth() > 1;
        }));
    }
}

store::Steps::~Steps()
{
    // Backwards, so that a database listed twice ends up with the pulse it had before the first
    // entry.
    while (!m_former.empty()) {
        m_former.back().first->SetPulse(std::move(m_former.back().second));
        m_former.pop_back();
    }
}

void store::Steps::Next()
{
    // Counted before reporting, so the caller hears of finished steps: with a total of 2, first 1,
    // then 2.
    ++m_done;
    if (m_stopped || (m_progress && !m_progress(m_done, m_total)))
        Fail(ErrorCode::Cancelled);
}

QString store::CompletePath(const QString &path)
{
    const QString complete = path.endsWith(u'\\') ? path : path + u'\\';
    // The length includes the final "\". An empty path has become "\" by now and fails as one that
    // starts with "\"; a double "\" would mean an album without a name.
    if (complete.size() > longestAlbumPath || complete.startsWith(u'\\') || complete.contains("\\\\"_L1))
        Fail(ErrorCode::BadArgument);
    return complete;
}

QString store::FolderKey(const QString &path)
{
    return CompareKey(path).replace(u'\\', separatorInKey);
}

// The key must end with its separator, which is replaced by the next higher sign: "a\x01" gives
// "a\x02", the first key behind everything below "a".
QString store::EndOfSubtree(const QString &key)
{
    return key.chopped(1) + afterSeparator;
}

bool store::IsRelationAlbum(const QString &key)
{
    // Looks at the second part of the path, behind the first separator. The separator after the
    // name makes it match as a whole, so a longer name that merely begins like it does not count;
    // albums below it do.
    return QStringView(key).mid(key.indexOf(separatorInKey) + 1).startsWith(relationAlbumName + separatorInKey);
}

std::optional<store::Album> store::FindAlbum(CKdDatabase &db, FolderId id)
{
    return firstOf(store::Albums(db, "WHERE vFolderID = ?", id));
}

std::optional<store::Album> store::FindAlbum(CKdDatabase &db, const QString &path)
{
    // Adds a missing "\" but leaves out the checks of CompletePath: a malformed path is looked up
    // like any other and does not fail.
    return firstOf(store::Albums(db, "WHERE FolderKey = ?", FolderKey(path.endsWith(u'\\') ? path : path + u'\\')));
}

// Discarded albums are found as well; OpenAlbum is the one that takes them out.
store::Album store::NeedAlbum(CKdDatabase &db, FolderId id)
{
    std::optional<Album> album = FindAlbum(db, id);
    if (!album)
        Fail(ErrorCode::BadArgument);
    return *std::move(album);
}

store::Album store::OpenAlbum(CKdDatabase &db, FolderId id)
{
    Album album = NeedAlbum(db, id);
    // Going by the path also takes the discarded albums above it out of the dustbin, which TakeOut
    // alone would not do.
    return album.discarded ? EnsureAlbum(db, album.path) : album;
}

std::vector<store::Album> store::Subtree(CKdDatabase &db, const Album &album)
{
    return Albums(db, "WHERE FolderKey >= ? AND FolderKey < ? ORDER BY FolderKey", album.key, EndOfSubtree(album.key));
}

std::vector<store::Album> store::AlbumsAbove(CKdDatabase &db, const Album &album)
{
    std::vector<Album> above;
    for (QString path = ParentAlbumPath(album.path); !path.isEmpty(); path = ParentAlbumPath(path)) {
        // Each parent goes to the front, so the walk upwards gives a list from the top down;
        // levels without a row are skipped.
        if (std::optional<Album> found = FindAlbum(db, path))
            above.insert(above.begin(), *std::move(found));
    }
    return above;
}

store::Album store::EnsureAlbum(CKdDatabase &db, const QString &path)
{
    Album album;
    // Goes down one level at a time: "a\b\c\" looks for "a\", then "a\b\", then "a\b\c\".
    for (const QString &name : CompletePath(path).chopped(1).split(u'\\')) {
        const QString next = album.path + name + u'\\';
        std::optional<Album> found = FindAlbum(db, next);
        if (!found) {
            album = {{}, next, FolderKey(next), false};
            db.Execute("INSERT INTO VirtualFolder (FolderName, FolderKey) VALUES (?, ?)", album.path, album.key);
            album.id = FolderId(db.LastId());
            continue;
        }
        // The path goes on from the stored spelling, so new sub-albums take over the parent's name
        // as it was first written.
        album = *std::move(found);
        if (album.discarded) {
            TakeOut(db, album);
            // TakeOut changes the rows, not this copy. The next level is read afterwards and so
            // already shows what was taken out along with its parent.
            album.discarded = false;
        }
    }
    return album;
}

// Sub-albums that were discarded on their own have their own marker and stay in the dustbin with
// all below them. If "a\b\" has one, taking out "a\" leaves "a\b\" and "a\b\c\" discarded but
// frees "a\d\".
void store::TakeOut(CKdDatabase &db, const Album &album)
{
    db.Execute("DELETE FROM Item WHERE vFolderID = ? AND itemType = ?", album.id, AlbumMarker);
    QString discarded; // the last sub-album on the way that has a marker of its own
    for (const Album &each : Subtree(db, album)) {
        // Works because Subtree gives an album directly before its sub-albums; the separator at
        // the end of the key keeps "a\bx\" from passing for a part of "a\b\".
        if (!discarded.isEmpty() && each.key.startsWith(discarded))
            continue;
        if (FirstValue<int>(db, "SELECT 1 FROM Item WHERE vFolderID = ? AND itemType = ?", each.id, AlbumMarker))
            discarded = each.key;
        else
            db.Execute("UPDATE VirtualFolder SET SelectFlag = 0 WHERE vFolderID = ?", each.id);
    }
    // The deleted marker had a place in the dustbin, and its gap is closed here.
    RenumberDustbin(db);
}

// Changes the given rows alone: when an album moves, its sub-albums must be in the list with their
// new paths too.
void store::SetPaths(CKdDatabase &db, const std::vector<Album> &albums)
{
    // Keys of their own in between, so that no album meets the old path of another one.
    for (const Album &album : albums)
        db.Execute("UPDATE VirtualFolder SET FolderKey = ? WHERE vFolderID = ?",
                   u'\x03' + QString::number(qint64(album.id)), album.id);
    for (const Album &album : albums) {
        // May fail after the first loop has replaced the keys, so this must run in a transaction
        // that is undone on failure.
        const QString path = CompletePath(album.path);
        db.Execute("UPDATE VirtualFolder SET FolderName = ?, FolderKey = ? WHERE vFolderID = ?", path, FolderKey(path),
                   album.id);
    }
}

QString store::FreeAlbumPath(CKdDatabase &db, const QString &parentPath)
{
    for (int number = 1;; ++number) {
        // Discarded albums keep their numbers taken, as FindAlbum sees them too. The number is put
        // into the literal before joining, so a "%1" in the parent's path stays as it is.
        const QString path = parentPath + u"新しいアルバム%1\\"_s.arg(number);
        if (!FindAlbum(db, path))
            return path;
    }
}

// The order must match the arguments of Read() in ReadItem. The last column is computed for each
// row and names the table Item, so statements must not give that table an alias.
const QByteArray store::itemFields =
    "itemID, vFolderID, itemType, ThumbOrder, Media, Volume, drive, Path, Filename, Extension, Stamp, FileSize, "
    "FileSizeUpper, ImgSizeW, ImgSizeH, ResW, ResH, Bpp, Comment, Spec, SelectFlag, CustomerFlag, HistoryCount, "
    "EXISTS (SELECT 1 FROM Relation WHERE Relation.itemID = Item.itemID)";

ItemRecord store::ReadItem(const CKdRecordset &row)
{
    ItemRecord item;
    quint64 upper = 0;
    row.Read(item.itemID, item.vFolderID, item.itemType, item.ThumbOrder, item.Media, item.Volume, item.drive,
             item.Path, item.Filename, item.Extension, item.Stamp, item.FileSize, upper, item.ImgSizeW, item.ImgSizeH,
             item.ResW, item.ResH, item.Bpp, item.Comment, item.Spec, item.SelectFlag, item.CustomerFlag,
             item.HistoryCount, item.hasRelation);
    // The size is stored as two halves of 32 bits: 5368709120 bytes are upper 1 and lower
    // 1073741824.
    item.FileSize |= upper << 32;
    return item;
}

ItemRecord store::NeedItem(CKdDatabase &db, ItemId id)
{
    std::vector<ItemRecord> found = Items(db, "WHERE itemID = ?", id);
    if (found.empty())
        Fail(ErrorCode::BadArgument);
    return std::move(found.front());
}

void store::NeedItems(CKdDatabase &db, const ItemIds &ids)
{
    // The join counts an id once for each time it is listed, so duplicates pass, and an empty list
    // gives 0 = 0. Three ids of which one is unknown give 2 and fail.
    const auto found = FirstValue<qint64>(
        db, "SELECT count(*) FROM json_each(?) AS id JOIN Item ON Item.itemID = id.value", List(ids));
    if (found != qint64(ids.size()))
        Fail(ErrorCode::BadArgument);
}

ItemId store::AddItem(CKdDatabase &db, const ItemRecord &item)
{
    // The highest place, not the number of items, so that the new one comes last even where there
    // are gaps; the first item of an album gets 1.
    const auto last = FirstValue<int>(
        db, "SELECT ThumbOrder FROM Item WHERE vFolderID = ? AND SelectFlag = 0 ORDER BY ThumbOrder DESC LIMIT 1",
        item.vFolderID);
    // The record's own itemID, itemType, ThumbOrder and SelectFlag are ignored: it becomes a new
    // file item at the end.
    db.Execute("INSERT INTO Item (itemType, vFolderID, ThumbOrder, Media, Volume, drive, Path, Filename, Extension, "
               "Stamp, FileSize, FileSizeUpper, ImgSizeW, ImgSizeH, ResW, ResH, Bpp, Comment, Spec, CustomerFlag, "
               "HistoryCount, FileKey) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
               FileItem, item.vFolderID, last.value_or(0) + 1, shortened(item.Media, longestText),
               shortened(item.Volume, longestText), shortened(item.drive, longestText),
               shortened(item.Path, longestPath), shortened(item.Filename, longestText),
               shortened(item.Extension, longestText), item.Stamp, item.FileSize & 0xFFFFFFFF, item.FileSize >> 32,
               item.ImgSizeW, item.ImgSizeH, item.ResW, item.ResH, item.Bpp, item.Comment, item.Spec, item.CustomerFlag,
               item.HistoryCount, item.key());
    return ItemId(db.LastId());
}

// FileKey is derived from the other four, so they are written together; changing one alone would
// leave the key pointing to the old place.
void store::WritePlace(CKdDatabase &db, ItemId item, const FileLocation &file)
{
    db.Execute("UPDATE Item SET drive = ?, Path = ?, Filename = ?, Extension = ?, FileKey = ? WHERE itemID = ?",
               file.drive, file.Path, file.Filename, file.Extension, file.key(), item);
}

void store::WriteThumbnail(CKdDatabase &db, ItemId item, const ThumbnailRecord &thumbnail)
{
    // An item has one thumbnail at most: a second write replaces all four values instead of
    // failing.
    db.Execute("INSERT INTO Thumbnail (itemID, ThumbExtension, ThumbBin, ThumbSizeW, ThumbSizeH) "
               "VALUES (?, ?, ?, ?, ?) ON CONFLICT (itemID) DO UPDATE SET ThumbExtension = excluded.ThumbExtension, "
               "ThumbBin = excluded.ThumbBin, ThumbSizeW = excluded.ThumbSizeW, ThumbSizeH = excluded.ThumbSizeH",
               item, shortened(thumbnail.ThumbExtension, longestText), thumbnail.ThumbBin, thumbnail.ThumbSizeW,
               thumbnail.ThumbSizeH);
}

// Nothing means that there is no row. A row with empty ThumbBin is returned as it is, so whoever
// needs a picture has to check the bytes.
std::optional<ThumbnailRecord> store::ReadThumbnail(CKdDatabase &db, ItemId item)
{
    CKdRecordset rows(db, "SELECT ThumbExtension, ThumbBin, ThumbSizeW, ThumbSizeH FROM Thumbnail WHERE itemID = ?",
                      item);
    if (!rows.MoveNext())
        return {};
    ThumbnailRecord thumbnail;
    rows.Read(thumbnail.ThumbExtension, thumbnail.ThumbBin, thumbnail.ThumbSizeW, thumbnail.ThumbSizeH);
    return thumbnail;
}

// The gaps where the items came from are not closed here; that takes Renumber or RenumberDustbin
// afterwards.
void store::MoveItems(CKdDatabase &db, const ItemIds &items, FolderId album)
{
    // Takes the count for the last place, which holds while the album is numbered from 1 without
    // gaps: with 3 live items, two new ones get 4 and 5.
    int last = CountLive(db, album);
    for (const ItemId item : items)
        db.Execute("UPDATE Item SET SelectFlag = 0, vFolderID = ?, ThumbOrder = ? WHERE itemID = ?", album, ++last,
                   item);
}

int store::CountLive(CKdDatabase &db, FolderId album)
{
    // count(*) gives a row even for an unknown album, so there is always a value to read.
    return *FirstValue<int>(db, "SELECT count(*) FROM Item WHERE vFolderID = ? AND SelectFlag = 0", album);
}

void store::Renumber(CKdDatabase &db, FolderId album)
{
    // Equal places are decided by itemID: places 1, 3, 3 of items 7, 9, 8 become 1 for 7, 2 for 8
    // and 3 for 9. Rows that already have the right place are not written.
    db.Execute("UPDATE Item SET ThumbOrder = placed.place FROM (SELECT itemID AS id, row_number() OVER "
               "(ORDER BY ThumbOrder, itemID) AS place FROM Item WHERE vFolderID = ? AND SelectFlag = 0) AS placed "
               "WHERE itemID = placed.id AND ThumbOrder <> placed.place",
               album);
}

// The dustbin is one list across all albums, so no album is asked for.
void store::RenumberDustbin(CKdDatabase &db)
{
    db.Execute("UPDATE Item SET ThumbOrder = placed.place FROM (SELECT itemID AS id, row_number() OVER "
               "(ORDER BY ThumbOrder, itemID) AS place FROM Item WHERE SelectFlag = 1) AS placed "
               "WHERE itemID = placed.id AND ThumbOrder <> placed.place");
}

void store::SetOrder(CKdDatabase &db, const ItemIds &order)
{
    // The key of json_each is the index from 0, so [12,5,9] puts item 12 at 1, 5 at 2 and 9 at 3.
    // Items not in the list keep their places; pass the complete list to avoid doubles.
    db.Execute("UPDATE Item SET ThumbOrder = place.key + 1 FROM json_each(?) AS place "
               "WHERE itemID = place.value AND ThumbOrder <> place.key + 1",
               List(order));
}

// Moved items keep the order they have in moved: 1 2 3 4 5 with 5, 1 before 4 gives 2 3 5 1 4. The
// length changes when a moved id is not in ids or the target is missing, which DB2_OrderChange
// uses as its check.
ItemIds store::Reordered(const ItemIds &ids, ItemId target, bool after, const ItemIds &moved)
{
    if (std::ranges::find(moved, target) != moved.end())
        return ids;
    auto moving = Each<QSet<qint64>>(moved, [](const ItemId id) { return qint64(id); });
    ItemIds order;
    for (const ItemId id : ids) {
        if (id == target && !after)
            order.insert(order.end(), moved.begin(), moved.end());
        if (!moving.contains(qint64(id)))
            order.push_back(id);
        if (id == target && after)
            order.insert(order.end(), moved.begin(), moved.end());
    }
    return order;
}

void store::DeleteItems(CKdDatabase &db, const ItemIds &ids)
{
    const QString list = List(ids);
    DeleteRelationsTo(db, ids);
    // Must be asked before the deletion, as the rows are what tells the albums. Discarded items
    // are left out, since they count in the dustbin's numbering.
    const FolderIds touched = Ids<FolderId>(
        db, "SELECT DISTINCT vFolderID FROM Item WHERE SelectFlag = 0 AND itemID IN (SELECT value FROM json_each(?))",
        list);
    // When no row went, no place has changed.
    if (db.Execute("DELETE FROM Item WHERE itemID IN (SELECT value FROM json_each(?))", list) == 0)
        return;
    for (const FolderId album : touched)
        Renumber(db, album);
    RenumberDustbin(db);
}

void store::DeleteAlbum(CKdDatabase &db, const Album &album)
{
    const QString end = EndOfSubtree(album.key);
    // Read while the albums still exist, because the join needs their rows.
    const ItemIds inside = Ids<ItemId>(db,
                                       "SELECT itemID FROM VirtualFolder JOIN Item USING (vFolderID) "
                                       "WHERE FolderKey >= ? AND FolderKey < ?",
                                       album.key, end);
    DeleteRelationsTo(db, inside);
    db.Execute("DELETE FROM VirtualFolder WHERE FolderKey >= ? AND FolderKey < ?", album.key, end);
    // Live items of other albums need nothing here: those that go with their relations are
    // renumbered by DeleteItems.
    RenumberDustbin(db);
}

// Items of the relation albums are there only because others relate to them: what loses its last relation by this
// goes as well.
void store::DeleteRelationsTo(CKdDatabase &db, const ItemIds &ids)
{
    const QString list = List(ids);
    // Read before the relations are deleted. The ids themselves are left out, as their callers
    // delete them anyway.
    const ItemIds parents = Ids<ItemId>(
        db,
        "SELECT DISTINCT itemID FROM Relation WHERE RelItemID IN "
        "(SELECT value FROM json_each(?1)) AND itemID NOT IN (SELECT value FROM json_each(?1))",
        list);
    db.Execute("DELETE FROM Relation WHERE RelItemID IN (SELECT value FROM json_each(?))", list);
    ItemIds leftOver;
    for (const ItemId parent : parents) {
        // The lost relation left a gap in this item's categories.
        RenumberRelations(db, parent);
        const auto key = FirstValue<QString>(
            db,
            "SELECT FolderKey FROM Item JOIN VirtualFolder USING (vFolderID) WHERE itemID = ?1 "
            "AND NOT EXISTS (SELECT 1 FROM Relation WHERE RelItemID = ?1)",
            parent);
        if (key && IsRelationAlbum(*key))
            leftOver.push_back(parent);
    }
    // Deleted after the loop, as DeleteItems comes back here for the relations to these items in
    // turn; an empty list ends that.
    if (!leftOver.empty())
        DeleteItems(db, leftOver);
}

void store::RenumberRelations(CKdDatabase &db, ItemId item)
{
    // Counts each category on its own: orders 1, 4 in one and 2, 3 in another both become 1, 2.
    db.Execute(
        "UPDATE Relation SET RelOrder = placed.place FROM (SELECT CateID AS category, RelItemID AS related, "
        "row_number() OVER (PARTITION BY CateID ORDER BY RelOrder) AS place FROM Relation WHERE itemID = ?1) AS placed "
        "WHERE itemID = ?1 AND CateID = placed.category AND RelItemID = placed.related",
        item);
}

QString store::FittingName(const QString &infoName)
{
    return infoName.trimmed().isEmpty() ? u"情報"_s : shortened(infoName, longestName);
}

QString NumberedInfoName(const QString &name, int number)
{
    // The number is never cut, the name makes room for it: "(12)" takes 4 signs, which leaves 46
    // of 50 for the name.
    const QString end = u"(%1)"_s.arg(number);
    return shortened(store::FittingName(name), longestName - end.size()) + end;
}

std::optional<InfoItemRecord> store::FindInfoItem(CKdDatabase &db, const QString &name)
{
    // Searches by the fitted name, as EnsureInfoItem stores it; otherwise an overlong name would
    // never be found again and be added anew.
    CKdRecordset rows(db, "SELECT infoID, InfoName, Attribute, infoOrder FROM InfoItem WHERE InfoKey = ?",
                      CompareKey(FittingName(name)));
    if (!rows.MoveNext())
        return {};
    InfoItemRecord info;
    rows.Read(info.infoID, info.InfoName, info.Attribute, info.infoOrder);
    return info;
}

InfoId store::EnsureInfoItem(CKdDatabase &db, const QString &name, int attribute)
{
    // An existing item keeps its own attribute, whatever the caller asked for, so the kind must be
    // read from the record before relying on it.
    if (const std::optional<InfoItemRecord> found = FindInfoItem(db, name))
        return found->infoID;
    const QString fitting = FittingName(name);
    // max() gives one row even for an empty table, and coalesce makes it 0, so the first item gets
    // order 1.
    db.Execute("INSERT INTO InfoItem (InfoName, Attribute, infoOrder, InfoKey) "
               "SELECT ?, ?, coalesce(max(infoOrder), 0) + 1, ? FROM InfoItem",
               fitting, attribute, CompareKey(fitting));
    return InfoId(db.LastId());
}

static QString inHalfWidth(const QString &text)
{
    // The compatibility form turns full-width digits and signs into plain ones: "１，２００" becomes
    // "1,200".
    return text.normalized(QString::NormalizationForm_KC).trimmed();
}

// Gives the text as a cabinet keeps it, or nothing when it is no number or date of that kind.
// Plain text passes untouched, spaces included.
std::optional<QString> KeptContents(int attribute, const QString &text)
{
    if (attribute == InfoText)
        return text;
    QString plain = inHalfWidth(text);
    if (attribute == InfoNumber) {
        // "¥1,200" and "1,200円" are how spreadsheets and suppliers write prices; old Japanese files have "\\" for "¥".
        if (plain.startsWith(u'¥') || plain.startsWith(u'\\'))
            plain = plain.mid(1).trimmed();
        if (plain.endsWith(u'円'))
            plain = plain.chopped(1).trimmed();
        // The commas go only after the check has seen them: "¥1,200" has become "1,200" and is
        // kept as "1200".
        return IsValidNumberText(plain) ? std::optional(plain.remove(u',')) : std::nullopt;
    }
    const QDate date = ReadDate(plain);
    // Year first and with leading zeros, so that comparing the texts compares the dates.
    return date.isValid() ? std::optional(date.toString(u"yyyy/MM/dd"_s)) : std::nullopt;
}

QString StoredContents(int attribute, const QString &text)
{
    const std::optional<QString> kept = KeptContents(attribute, text);
    // A number or date that cannot be read is not lost: it is stored as trimmed half-width text.
    return shortened(kept ? *kept : inHalfWidth(text), longestContents);
}

QString ContentsWithKind(const InfoContent &content)
{
    return QString::number(content.Attribute) + u',' + content.Contents;
}

std::optional<InfoContent> ReadWithKind(const QString &infoName, const QString &text)
{
    // Expects a single digit and a comma at index 1. The contents may hold more commas: "0,a,b"
    // gives attribute 0 and "a,b".
    const int attribute = text.size() > 1 && text[1] == u',' ? text[0].unicode() - u'0' : -1;
    if (attribute < 0 || attribute >= infoAttributes)
        return {};
    return InfoContent{infoName, attribute, text.mid(2)};
}

void store::WriteContents(CKdDatabase &db, ItemId item, const InfoItemRecord &info, const QString &contents)
{
    const QString value = StoredContents(info.Attribute, contents);
    const QByteArray stands = "SELECT Contents FROM InfoContents WHERE itemID = ? AND infoID = ?";
    // Text differs from its stored form only by shortening, while numbers and dates also change by
    // being normalized, hence the limit to text. Must run before the write below: comparing with
    // what stands there keeps a repeated write of the same long text from being noted again.
    if (info.Attribute == InfoText && value != contents && FirstValue<QString>(db, stands, item, info.infoID) != value)
        db.Execute("SELECT noted(?, ?)", ShortenedNote, item);
    if (value.isEmpty())
        db.Execute("DELETE FROM InfoContents WHERE itemID = ? AND infoID = ?", item, info.infoID);
    else
        db.Execute("INSERT INTO InfoContents (itemID, infoID, Contents) VALUES (?, ?, ?) "
                   "ON CONFLICT (itemID, infoID) DO UPDATE SET Contents = excluded.Contents",
                   item, info.infoID, value);
}
