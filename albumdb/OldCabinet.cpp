/*
 * Moves the contents of an earlier cabinet into an empty one of the present layout. Helpers read
 * tables whose columns may have other names or be missing, and take apart specifications that
 * carry records within their text; Reader then goes through the tables in a fixed order. Its steps
 * note in maps which new id an old one became, and later steps look their references up there.
 * Albums must therefore come before items, and items before pictures, contents and relations.
 */
#include "albumdb/OldCabinet.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Convert.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Information.h"
#include "albumdb/Relations.h"
#include "albumdb/Store.h"
#include "platform/Text.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// SQL wants a quotation mark within a quoted name doubled: a"b becomes "a""b".
QByteArray quoted(const QString &name)
{
    return '"' + name.toUtf8().replace('"', "\"\"") + '"';
}

} // namespace

// Builds one SELECT with a column per field, in the order of the list, so that column i of the
// result belongs to fields[i]. A field that the table lacks is selected as NULL and still has its
// entry in the row. Rows go to the caller one at a time and are not kept here, which counts for
// large tables.
void oldlayout::ForEachRow(CKdDatabase &db, const QString &table, const QList<Field> &fields, const QString &order,
                           const std::function<void(const Row &)> &use)
{
    const QStringList present = db.FieldNames(table);
    if (present.isEmpty())
        return;
    QByteArray list, sorting;
    for (const Field &field : fields) {
        QByteArray column = "NULL";
        for (const QString &name : QStringList(field.name) + field.formerNames) {
            if (present.contains(name, Qt::CaseInsensitive)) {
                column = quoted(name);
                break;
            }
        }
        // The order is given by the present name of a field, while the sorting uses the column
        // really found. If that field is missing, or not among those asked for, the rows come
        // unsorted.
        if (field.name == order && column != "NULL")
            sorting = " ORDER BY " + column;
        list += (list.isEmpty() ? "" : ", ") + column;
    }
    CKdRecordset rows(db, "SELECT " + list + " FROM " + quoted(table) + sorting);
    while (rows.MoveNext()) {
        Row row;
        for (int i = 0; i < fields.size(); ++i)
            row.insert(fields[i].name, rows.GetFieldValue(i));
        use(row);
    }
}

std::vector<oldlayout::Row> oldlayout::Rows(CKdDatabase &db, const QString &table, const QList<Field> &fields,
                                            const QString &order)
{
    std::vector<Row> found;
    ForEachRow(db, table, fields, order, [&](const Row &row) { found.push_back(row); });
    return found;
}

bool oldlayout::IsOlder(const QString &version, const char *than)
{
    return DB2_VerCompare(QString::fromLatin1(than), version) == 1;
}

// Text before the first "<" is free text; each round then takes a name up to ">" and a value up to
// the next "<" or the end. "abc<Size>0,12<Note>0,x" gives the text "abc" and the records Size with
// "0,12" and Note with "0,x", from which ReadWithKind then parts the kind.
oldlayout::SpecText oldlayout::SplitSpec(const QString &spec)
{
    SpecText result;
    qsizetype at = spec.indexOf(u'<');
    result.text = spec.left(at < 0 ? spec.size() : at);
    while (at >= 0) {
        const qsizetype close = spec.indexOf(u'>', at);
        if (close < 0) { // opens no record
            result.text += spec.mid(at);
            break;
        }
        const qsizetype next = spec.indexOf(u'<', close);
        // A length of -1 makes mid take all that is left, which is the value of the last record.
        SpecRecord record{spec.mid(at + 1, close - at - 1), InfoText,
                          spec.mid(close + 1, next < 0 ? -1 : next - close - 1)};
        // The kind and its comma are missing in the oldest form.
        if (const auto content = ReadWithKind(record.name, record.value)) {
            record.attribute = content->Attribute;
            record.value = content->Contents;
        }
        // A record of this name holds free text itself, so its value joins the text and makes no
        // information item.
        if (record.name == u"スペック"_s)
            result.text += record.value;
        else
            result.records.push_back(record);
        at = next;
    }
    result.text = result.text.trimmed();
    return result;
}

using oldlayout::IsOlder;
using oldlayout::Row;
using oldlayout::Rows;

namespace {

class Reader
{
public:
    // CountRows runs while the members are still being set up. It reads m_old, which is declared
    // before m_steps and so is bound already; keep that order.
    Reader(CKdDatabase &old, const QString &version, CKdDatabase &cabinet, const Progress &progress)
        : m_old(old), m_version(version), m_cabinet(cabinet), m_steps(progress, CountRows(), {&old, &cabinet})
    {}

    void Fill()
    {
        ReadPatterns();
        ReadAlbums();
        ReadInformation();
        ReadItems();
        ReadPictures();
        ReadContents();
        ReadRelations();
        Discard();
        // Waits until the items are in and the discarded ones are marked. Old albums of equal path
        // share one new id, which is then simply renumbered again.
        for (const auto &[id, album] : m_albums)
            store::Renumber(m_cabinet, album.id);
        store::RenumberDustbin(m_cabinet);
    }

private:
    // What became of one old album: its id in the new cabinet, which old albums of equal path
    // share, and whether it was discarded.
    struct OldAlbum
    {
        FolderId id{};
        bool discarded = false;
    };

    // The total for the progress. The readers of these three tables call m_steps.Next once per
    // row, so a reader that starts to count its rows needs its table here too.
    int CountRows()
    {
        int rows = 0;
        for (const QString &table : {u"Item"_s, u"Thumbnail"_s, u"InfoContents"_s}) {
            if (m_old.HasTable(table))
                rows += FirstValue<int>(m_old, "SELECT count(*) FROM " + table.toLatin1()).value_or(0);
        }
        return rows;
    }

    void ReadPatterns()
    {
        const std::vector<Row> rows = Rows(m_old, u"Man"_s, {{u"Pattern"_s}, {u"CatePattern"_s}});
        // Comes before the early return, so that the new cabinet has this row even if the old one
        // had none.
        m_cabinet.Execute("INSERT INTO Man (DBversion) VALUES ('')");
        if (rows.empty())
            return;
        QString pattern = rows.front()[u"Pattern"_s].toString();
        // Drops what stands before the first backslash: "a\b" becomes "b". Without a backslash
        // indexOf gives -1, and mid(0) keeps the whole text.
        if (IsOlder(m_version, "1.1.1000"))
            pattern = pattern.mid(pattern.indexOf(u'\\') + 1);
        if (IsOlder(m_version, "4.0.0000")) {
            const oldlayout::SpecText text = oldlayout::SplitSpec(pattern);
            for (const oldlayout::SpecRecord &record : text.records) // gives the information items their order
                store::EnsureInfoItem(m_cabinet, record.name, record.attribute);
            pattern = text.text;
        }
        Need(DB2_SetPattern(m_cabinet, pattern));
        Need(DB2_SetPatternCate(m_cabinet, rows.front()[u"CatePattern"_s].toString()));
    }

    void ReadAlbums()
    {
        QSet<qint64> live;
        for (const Row &row : Rows(m_old, u"VirtualFolder"_s, {{u"vFolderID"_s}, {u"FolderName"_s}, {u"SelectFlag"_s}},
                                   u"vFolderID"_s)) {
            // Empty parts fall out: "\A\\B\" becomes "A\B". A path with nothing left makes no
            // album and no entry in the map, so the items in it are left out later.
            const QString path = row[u"FolderName"_s].toString().trimmed().split(u'\\', Qt::SkipEmptyParts).join(u'\\');
            if (path.isEmpty())
                continue;
            const FolderId id = store::EnsureAlbum(m_cabinet, path).id;
            const bool discarded = row[u"SelectFlag"_s].toInt() != 0;
            // Entered under the old id even if the album existed already, so the items of both old
            // albums find their way into the one new album.
            m_albums[row[u"vFolderID"_s].toLongLong()] = {id, discarded};
            if (!discarded)
                live.insert(qint64(id));
        }
        // This takes a second pass, since the live album may come later in the table than the
        // discarded one.
        for (auto &[id, album] : m_albums) // a live album wins over a discarded one of its name
            album.discarded = album.discarded && !live.contains(qint64(album.id));
    }

    void ReadInformation()
    {
        for (const Row &row :
             Rows(m_old, u"InfoItem"_s,
                  {{u"infoID"_s}, {u"InfoName"_s, {u"Name"_s}}, {u"Attribute"_s}, {u"infoOrder"_s}}, u"infoOrder"_s)) {
            const QString name = row[u"InfoName"_s].toString().trimmed();
            if (name.isEmpty())
                continue;
            // A kind out of range goes to the nearest end: -1 becomes 0, and infoAttributes
            // becomes infoAttributes - 1.
            store::EnsureInfoItem(m_cabinet, name, std::clamp(row[u"Attribute"_s].toInt(), 0, infoAttributes - 1));
            // Looked up again, since the name may have been there before, from the pattern or an
            // earlier row, with an id of its own.
            m_information[row[u"infoID"_s].toLongLong()] = *store::FindInfoItem(m_cabinet, name);
        }
    }

    void ReadItems()
    {
        const QList<oldlayout::Field> fields = {
            {u"itemID"_s},     {u"itemType"_s},     {u"vFolderID"_s},     {u"ThumbOrder"_s}, {u"Media"_s},
            {u"Volume"_s},     {u"drive"_s},        {u"Path"_s},          {u"Filename"_s},   {u"Extension"_s},
            {u"Stamp"_s},      {u"FileSize"_s},     {u"FileSizeUpper"_s}, {u"ImgSizeW"_s},   {u"ImgSizeH"_s},
            {u"ResW"_s},       {u"ResH"_s},         {u"Bpp"_s},           {u"Comment"_s},    {u"Spec"_s},
            {u"SelectFlag"_s}, {u"CustomerFlag"_s}, {u"HistoryCount"_s},  {u"Keyword"_s},    {u"ThumbID"_s}};
        // Rows come by ThumbOrder, so store::AddItem meets the items of an album in the order they
        // had there.
        oldlayout::ForEachRow(m_old, u"Item"_s, fields, u"ThumbOrder"_s, [&](const Row &row) {
            // Stands before the tests, because CountRows has counted the rows that are skipped as
            // well.
            m_steps.Next();
            const auto album = m_albums.find(row[u"vFolderID"_s].toLongLong());
            // A skipped row gets no entry in m_items, so the later steps pass over its contents
            // and relations too.
            if (album == m_albums.end() || row[u"itemType"_s].toInt() == AlbumMarker)
                return;
            if (!IsOlder(m_version, "4.0.0010") || !IsUnsupported(row[u"Extension"_s].toString()))
                ReadItem(row, album->second.id);
        });
    }

    void ReadItem(const Row &row, FolderId album)
    {
        ItemRecord item;
        item.vFolderID = album;
        static_cast<FileLocation &>(item) = Place(row);
        item.Media = row[u"Media"_s].toString();
        item.Volume = row[u"Volume"_s].toString();
        const QVariant stamp = row[u"Stamp"_s];
        // The time may be a text, in the form that CopyJetFile writes, or a number of milliseconds
        // since 1970. Null needs its own case: toLongLong would turn it into 0, and the item would
        // seem to date from 1970.
        item.Stamp = stamp.typeId() == QMetaType::QString
                         ? QDateTime::fromString(stamp.toString(), u"yyyy-MM-dd HH:mm:ss"_s)
                     : stamp.isNull() ? QDateTime()
                                      : QDateTime::fromMSecsSinceEpoch(stamp.toLongLong());
        // The size lies in two halves of 32 bits. The lower one can read as negative from a signed
        // column, and the cast to quint32 brings it back: -1 becomes 4294967295. Without it the
        // sign would fill the upper half. Upper 1 and lower 0 give 4294967296.
        item.FileSize = quint64(quint32(row[u"FileSizeUpper"_s].toLongLong())) << 32 |
                        quint32(row[u"FileSize"_s].toLongLong());
        item.ImgSizeW = row[u"ImgSizeW"_s].toInt();
        item.ImgSizeH = row[u"ImgSizeH"_s].toInt();
        item.ResW = row[u"ResW"_s].toInt();
        item.ResH = row[u"ResH"_s].toInt();
        item.Bpp = row[u"Bpp"_s].toInt();
        item.Comment = row[u"Comment"_s].toString();
        item.CustomerFlag = row[u"CustomerFlag"_s].toInt() != 0;
        const bool countsInKeyword = IsOlder(m_version, "4.0.0000");
        // Cabinets before 4.0.0000 have this count as text in Keyword.
        item.HistoryCount = countsInKeyword ? ParseInt(row[u"Keyword"_s].toString()) : row[u"HistoryCount"_s].toInt();

        QString spec = row[u"Spec"_s].toString();
        oldlayout::SpecText parts{spec, {}};
        // For the oldest cabinets both steps apply, and this one must come first, so that
        // SplitSpec sees the names without the prefix. From 4.0.0000 on the text stays whole, even
        // if it contains "<".
        if (IsOlder(m_version, "1.1.1000"))
            spec.remove(u"情報辞書\\"_s);
        if (IsOlder(m_version, "4.0.0000"))
            parts = oldlayout::SplitSpec(spec);
        item.Spec = parts.text;
        std::vector<InfoContent> contents;
        for (const oldlayout::SpecRecord &record : parts.records) {
            contents.push_back({record.name, record.attribute, record.value});
            // A value longer than a content may be is also written out in the free text, as "name:
            // value" on a line of its own.
            if (record.value.size() > longestContents) // they had no limit then
                item.Spec += (item.Spec.isEmpty() ? u""_s : u"\n"_s) + record.name + u": "_s + record.value;
        }

        const ItemId id = store::AddItem(m_cabinet, item);
        // Two keys for the same new item, since ReadPictures may need either. A null ThumbID is
        // left out, as it would read as 0 and stand for a picture of that number.
        m_items[row[u"itemID"_s].toLongLong()] = id;
        if (!row[u"ThumbID"_s].isNull())
            m_pictures[row[u"ThumbID"_s].toLongLong()] = id;
        // Just noted here; Discard marks these items once contents and relations are in place.
        if (row[u"SelectFlag"_s].toInt())
            m_discarded.push_back(id);
        if (!contents.empty())
            Need(DB2_SetInfoItemConAllQD(m_cabinet, id, contents));
    }

    // An empty drive stood for the beginning of a network path, and folders could have a "\" at their ends.
    static FileLocation Place(const Row &row)
    {
        FileLocation place{row[u"drive"_s].toString(), row[u"Path"_s].toString(), row[u"Filename"_s].toString(),
                           row[u"Extension"_s].toString()};
        // With this drive the parts stay as they are, backslashes included.
        if (place.drive == "/"_L1)
            return place;
        while (place.Path.startsWith(u'\\'))
            place.Path.remove(0, 1);
        while (place.Path.endsWith(u'\\'))
            place.Path.chop(1);
        // The path "server\share\a" with the file "b.jpg" becomes "\\server\share\a\b.jpg", which
        // fromText then divides anew into drive and path.
        if (place.drive.isEmpty() && !place.Path.isEmpty())
            return FileLocation::fromText(u"\\\\"_s + place.Path + u'\\' + place.fileName());
        return place;
    }

    static bool IsUnsupported(const QString &extension)
    {
        static const QStringList gone = {u"cur"_s, u"fpx"_s, u"ico"_s, u"pcd"_s, u"pct"_s,
                                         u"pcx"_s, u"psd"_s, u"tga"_s, u"wpg"_s};
        // Case does not matter, so "PCX" is found too. The list has no dots, so the extension must
        // come without one.
        return gone.contains(extension, Qt::CaseInsensitive);
    }

    void ReadPictures()
    {
        // Either a thumbnail names its item, or an item names its thumbnail by ThumbID. The column
        // that is there decides, not the version, and the map must go with it: both keys are plain
        // numbers, so the wrong map would give pictures to other items without any error.
        const bool byItem = m_old.FieldNames(u"Thumbnail"_s).contains("itemID"_L1, Qt::CaseInsensitive);
        const std::map<qint64, ItemId> &owners = byItem ? m_items : m_pictures;
        CKdRecordset rows(m_old, QByteArray("SELECT ") + (byItem ? "itemID" : "ThumbID") +
                                     ", ThumbExtension, ThumbBin, ThumbSizeW, ThumbSizeH FROM Thumbnail");
        while (rows.MoveNext()) {
            m_steps.Next();
            qint64 id = 0;
            ThumbnailRecord picture;
            rows.Read(id, picture.ThumbExtension, picture.ThumbBin, picture.ThumbSizeW, picture.ThumbSizeH);
            if (const auto owner = owners.find(id); owner != owners.end())
                store::WriteThumbnail(m_cabinet, owner->second, picture);
        }
    }

    void ReadContents()
    {
        oldlayout::ForEachRow(
            m_old, u"InfoContents"_s, {{u"itemID"_s}, {u"infoID"_s}, {u"Contents"_s}}, {}, [&](const Row &row) {
                m_steps.Next();
                const auto item = m_items.find(row[u"itemID"_s].toLongLong());
                const auto information = m_information.find(row[u"infoID"_s].toLongLong());
                const QString contents = row[u"Contents"_s].toString();
                // Rows whose item or information item was left out are passed over, and so are
                // blank contents. Trimming is for this test alone; the text is stored with its
                // spaces.
                if (item != m_items.end() && information != m_information.end() && !contents.trimmed().isEmpty())
                    store::WriteContents(m_cabinet, item->second, information->second, contents);
            });
    }

    // Reads the categories first, then the relations by RelOrder, because DB2_regRelation puts a
    // new relation at the end of its category and so repeats the old order.
    void ReadRelations()
    {
        std::map<qint64, CategoryId> categories;
        QStringList ofPattern;
        for (const Row &row : Rows(m_old, u"RelCateItem"_s,
                                   {{u"CateID"_s}, {u"CateName"_s, {u"Name"_s}}, {u"CateOrder"_s}, {u"PatternFlag"_s}},
                                   u"CateOrder"_s)) {
            const QString name = row[u"CateName"_s].toString().trimmed();
            if (name.isEmpty())
                continue;
            categories[row[u"CateID"_s].toLongLong()] = Need(DB2_AddCategory(m_cabinet, name));
            if (row[u"PatternFlag"_s].toInt())
                ofPattern << name;
        }
        // Comes after the loop, because it numbers the categories anew, those of the pattern
        // first, and so must find them all there.
        Need(DB2_EditCategory(m_cabinet, ofPattern));

        for (Row row :
             Rows(m_old, u"Relation"_s,
                  {{u"itemID"_s}, {u"RelItemID"_s}, {u"RelOrder"_s}, {u"CateID"_s}, {u"Relations"_s}}, u"RelOrder"_s)) {
            qint64 related = row[u"RelItemID"_s].toLongLong();
            const auto category = categories.find(row[u"CateID"_s].toLongLong());
            std::optional<CategoryId> place = category == categories.end() ? std::nullopt
                                                                           : std::optional(category->second);
            // Where a relation is kept as one text, that text names both the related item and the
            // category and takes the place of the two columns. DB2_AddCategory gives the existing
            // category if the name is known, or else makes it.
            if (const QString list = row[u"Relations"_s].toString().trimmed(); !list.isEmpty()) {
                const OldRelation entry = Need(DB2_RelationsSepa(list));
                related = qint64(entry.related);
                place = Need(DB2_AddCategory(m_cabinet, entry.category));
            }
            const auto item = m_items.find(row[u"itemID"_s].toLongLong()), other = m_items.find(related);
            // DB2_regRelation refuses items and categories that do not exist, so a row with an end
            // that was left out must not get there.
            if (place && item != m_items.end() && other != m_items.end())
                Need(DB2_regRelation(m_cabinet, item->second, *place, other->second));
        }
    }

    void Discard()
    {
        Need(DB2_AddSelectFlag(m_cabinet, m_discarded));
        for (const auto &[id, album] : m_albums) {
            const QString path = Need(DB2_GetFNameFromvFolderID(m_cabinet, album.id));
            // An album without a parent is not discarded, whatever its mark says.
            if (album.discarded && !ParentAlbumPath(path).isEmpty())
                Need(DB2_SelectFlagAlbum(m_cabinet, album.id, true));
        }
    }

    CKdDatabase &m_old;
    const QString m_version;
    CKdDatabase &m_cabinet;
    store::Steps m_steps;
    // By the old vFolderID; several entries may hold the same new id.
    std::map<qint64, OldAlbum> m_albums;
    // By the old infoID.
    std::map<qint64, InfoItemRecord> m_information;
    std::map<qint64, ItemId> m_items, m_pictures; // by the old itemID and ThumbID
    // New ids, gathered by ReadItem for Discard.
    ItemIds m_discarded;
};

} // namespace

void FillFromOldCabinet(CKdDatabase &old, const QString &version, CKdDatabase &cabinet, const Progress &progress)
{
    Reader(old, version, cabinet, progress).Fill();
}
