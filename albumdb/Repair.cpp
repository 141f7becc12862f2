/*
 * Finds damage in a cabinet's SQLite file, saves the rows that can still be read into a new file,
 * and puts right contents that break the rules of the tables. RepairCabinet checks first, then
 * corrects the page count, copies table by table into path + ".new" and replaces the old file only
 * when all of that has worked. MendCabinet works on an open database in one change, and its steps
 * build on each other: keys, paths, names, then lost references. mendReferences serves both ways.
 * Errors inside travel as exceptions up to Answer or Change, which hand them back as a Result.
 */
#include "albumdb/Repair.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Information.h"
#include "albumdb/JetReader.h"
#include "albumdb/Store.h"
#include "platform/CompareKey.h"
#include "platform/Paths.h"

#include <QFile>
#include <QtEndian>

#include <deque>

using namespace Qt::StringLiterals;

namespace {

// The engine opens no file that is shorter than its head says.
void correctSize(const QString &path)
{
    // Places in the head of an SQLite file, whose numbers are big-endian.
    constexpr int headSize = 100, pageSizeAt = 16, pageCountAt = 28;
    QFile file(path);
    if (!file.open(QIODevice::ReadWrite))
        return;
    const QByteArray head = file.read(headSize);
    if (head.size() < headSize)
        return;
    const int pageSize = qFromBigEndian<quint16>(head.constData() + pageSizeAt); // 1 stands for 65536
    // The division rounds down, so a last page that was only partly written does not count. With
    // pages of 4096 bytes, a file of 10,000 bytes has 2; if its head says 5, then 2 is written
    // there. A page size of 0 also falls to 65536, which keeps the division from failing.
    const qint64 pages = file.size() / (pageSize > 1 ? pageSize : 65536);
    // The count is only ever lowered, and a file without one whole page stays as it is.
    if (pages == 0 || pages >= qFromBigEndian<quint32>(head.constData() + pageCountAt))
        return;
    QByteArray count(sizeof(quint32), 0);
    qToBigEndian(quint32(pages), count.data());
    file.seek(pageCountAt);
    file.write(count);
}

struct Table
{
    // These go into the SQL text as they are, so they have to be plain names; key must be a column
    // of integers, since it is read by ranges.
    QByteArray name, key, counted; // which table counts the key's values
};

// Both ends belong to the range, as with BETWEEN in SQL.
struct IdRange
{
    qint64 first, last;
};

// Columns are matched by position alone, so each table needs the same columns in the same order in
// both files. When reading fails midway, the rows before that point are already in the new file.
void copyRows(CKdDatabase &damaged, const Table &table, IdRange range, CKdDatabase &db)
{
    CKdRecordset rows(damaged, "SELECT * FROM " + table.name + " WHERE " + table.key + " BETWEEN ? AND ?", range.first,
                      range.last);
    while (rows.MoveNext()) {
        QVariantList values;
        for (int i = 0; i < rows.GetFieldCount(); ++i)
            values += rows.GetFieldValue(i);
        // Three values give "?, ?, ?": "?, " three times, less the last two characters.
        const QByteArray places = QByteArray("?, ").repeated(int(values.size())).chopped(2);
        // The halves of a range that failed midway bring its first rows once more; OR IGNORE
        // passes over those whose unique key is there already.
        db.Execute("INSERT OR IGNORE INTO " + table.name + " VALUES (" + places + ")", values);
    }
}

// What cannot be read is closed in on by halves, the large parts first: all of it may be lost.
void copyReadableRows(CKdDatabase &damaged, const Table &table, IdRange all, CKdDatabase &db)
{
    // Each try is one query. A table of 1,000,000 ids with nothing readable would take almost
    // 2,000,000 of them; at the limit, the ranges still waiting are given up.
    constexpr int mostTries = 50'000;
    std::deque<IdRange> waiting{all};
    for (int tries = 0; !waiting.empty() && tries < mostTries; ++tries) {
        const IdRange range = waiting.front();
        waiting.pop_front();
        const Result<> copied = Answer([&] { copyRows(damaged, table, range, db); });
        if (copied)
            continue;
        // Smaller ranges help only against damage. Any other error ends the repair, as going on
        // would leave out rows that could have been read.
        if (copied.error().engineCode != EngineDamaged)
            throw CKdException{copied.error()};
        // Halves go to the end of the queue, so all ranges of one size come before the smaller
        // ones: 1 to 8 gives 1 to 4 and 5 to 8, then 1 to 2, 3 to 4 and so on. A single id that
        // fails is not divided again, and its row is lost.
        const qint64 middle = range.first + (range.last - range.first) / 2;
        if (range.first < range.last)
            waiting.insert(waiting.end(), {{range.first, middle}, {middle + 1, range.last}});
    }
}

qint64 lastId(CKdDatabase &damaged, const QByteArray &table)
{
    constexpr qint64 most = 1'000'000; // whatever a damaged file says
    // SQLite keeps the highest id it has given out in sqlite_sequence. The inner value_or serves a
    // table without an entry there, the outer one a failed read. An entry of 0 becomes 1, so that
    // the range from 1 is never upside down.
    const Result<qint64> last = Answer([&] {
        return FirstValue<qint64>(damaged, "SELECT seq FROM sqlite_sequence WHERE name = ?", QString(table))
            .value_or(most);
    });
    return std::clamp<qint64>(last.value_or(most), 1, most);
}

// Rows whose album or information item is lost get a new one; what belonged to lost items goes.
void mendReferences(CKdDatabase &db)
{
    // Items may have survived without any album, and RootAlbum below needs one.
    if (!FirstValue<int>(db, "SELECT 1 FROM VirtualFolder"))
        store::EnsureAlbum(db, u"キャビネット"_s);
    // "R\a\b\" may have been read while "R\a\" was lost; the parent is made again from the path of
    // its child.
    for (const store::Album &album : store::Albums(db, "ORDER BY FolderKey")) {
        const QString above = ParentAlbumPath(album.path);
        if (!above.isEmpty() && !store::FindAlbum(db, above))
            store::EnsureAlbum(db, above);
    }
    const QString root = Need(RootAlbum(db)).FolderName;
    // The new album takes the lost id itself: items that point to album 99 find an album 99 again
    // and need no change.
    for (const FolderId lost : store::Ids<FolderId>(
             db, "SELECT DISTINCT vFolderID FROM Item WHERE vFolderID NOT IN (SELECT vFolderID FROM VirtualFolder)")) {
        const QString path = store::FreeAlbumPath(db, root);
        db.Execute("INSERT INTO VirtualFolder (vFolderID, FolderName, FolderKey) VALUES (?, ?, ?)", lost, path,
                   store::FolderKey(path));
    }
    // Values come first: an information item with id 7 that was lost returns as "情報7", and its
    // values keep a heading. A relation goes when either of its two items or its category is
    // missing.
    db.ExecuteScript(R"sql(
        INSERT INTO InfoItem (infoID, InfoName, InfoKey)
            SELECT DISTINCT infoID, '情報' || infoID, fold('情報' || infoID) FROM InfoContents
            WHERE infoID NOT IN (SELECT infoID FROM InfoItem);
        DELETE FROM InfoContents WHERE itemID NOT IN (SELECT itemID FROM Item);
        DELETE FROM Thumbnail WHERE itemID NOT IN (SELECT itemID FROM Item);
        DELETE FROM Relation WHERE itemID NOT IN (SELECT itemID FROM Item)
            OR RelItemID NOT IN (SELECT itemID FROM Item) OR CateID NOT IN (SELECT CateID FROM RelCateItem);
    )sql");
}

// Albums whose paths cannot be: nothing above them could get another name, and so the cabinet could not be opened. They
// keep their own names, below the first album.
void mendPaths(CKdDatabase &db)
{
    // A path needs 2 to 255 characters and a "\" at its end, with none at its start and no two in
    // a row. SQL gives "\" no special meaning, so '\\' here is two of them. The outer brackets let
    // the query below put NOT in front of the whole.
    const QByteArray impossible = R"sql((length(FolderName) NOT BETWEEN 2 AND 255 OR substr(FolderName, -1) <> '\'
        OR substr(FolderName, 1, 1) = '\' OR instr(FolderName, '\\') > 0))sql";
    const FolderIds albums = store::Ids<FolderId>(db, "SELECT vFolderID FROM VirtualFolder WHERE " + impossible);
    if (albums.empty())
        return;
    const QString sound = FirstValue<QString>(db, "SELECT FolderName FROM VirtualFolder WHERE NOT " + impossible +
                                                      " ORDER BY FolderKey")
                              .value_or(u"キャビネット\\"_s);
    // The first name of a sound path with its "\": "R\a\" gives "R\".
    const QString root = sound.left(sound.indexOf(u'\\') + 1);
    for (const FolderId id : albums) {
        const QString old = *FirstValue<QString>(db, "SELECT FolderName FROM VirtualFolder WHERE vFolderID = ?", id);
        // Empty parts are dropped, so "R\\a\" leaves R and a, and the album becomes "R\a\".
        const QStringList names = old.split(u'\\', Qt::SkipEmptyParts);
        // While no album has the root's path, the first one mended takes it. A path without names,
        // such as "\", asks for it too and gets a free one on the next line if it is taken. So
        // does a name that makes the path too long.
        QString path = !store::FindAlbum(db, root) || names.isEmpty() ? root : root + names.last() + u'\\';
        if (path.size() > longestAlbumPath || store::FindAlbum(db, path))
            path = store::FreeAlbumPath(db, root);
        // Path and key change together, and at once: FindAlbum has to see this album when the next
        // one is placed.
        db.Execute("UPDATE VirtualFolder SET FolderName = ?, FolderKey = ? WHERE vFolderID = ?", path,
                   store::FolderKey(path), id);
    }
}

// Those that found no place there under their own names: a cabinet has one first album.
void moveBelowRoot(CKdDatabase &db)
{
    // Sorted by key, the first album is the root, and whatever does not begin with its key lies
    // outside. Without albums the loop never runs, so front() is not called on an empty list.
    const std::vector<store::Album> albums = store::Albums(db, "ORDER BY FolderKey");
    for (const store::Album &album : albums) {
        if (album.key.startsWith(albums.front().key))
            continue;
        const QString path = store::FreeAlbumPath(db, albums.front().path);
        db.Execute("UPDATE VirtualFolder SET FolderName = ?, FolderKey = ? WHERE vFolderID = ?", path,
                   store::FolderKey(path), album.id);
    }
}

// Names of information and categories that dictionaries would refuse.
void mendNames(CKdDatabase &db)
{
    for (const InfoItemRecord &info : Need(DB2_GetInfoItemAttr(db))) {
        const QString fitting = store::FittingName(info.InfoName);
        if (fitting == info.InfoName)
            continue;
        // If the fitting name is taken, numbers from 2 upwards are tried. The search goes by the
        // key, as names that differ only in their spelling count as one.
        QString name = fitting;
        for (int number = 2; FirstValue<int>(db, "SELECT 1 FROM InfoItem WHERE InfoKey = ?", CompareKey(name));
             ++number)
            name = NumberedInfoName(fitting, number);
        Need(RenameInfoItem(db, info.infoID, name));
    }
    // Blank category names become "関連" and the id; those over 255 characters are cut to 50, while
    // 51 to 255 stay. The right-hand sides of an UPDATE see the old row, so CateKey has to repeat
    // the whole expression. A row whose new key is taken stays unchanged.
    db.ExecuteScript(R"sql(
        UPDATE OR IGNORE RelCateItem SET CateName = iif(trim(CateName) = '', '関連' || CateID, substr(CateName, 1, 50)),
            CateKey = fold(iif(trim(CateName) = '', '関連' || CateID, substr(CateName, 1, 50)))
            WHERE trim(CateName) = '' OR length(CateName) > 255;
        UPDATE Man SET Pattern = substr(Pattern, 1, 255), CatePattern = substr(CatePattern, 1, 255),
            DBversion = substr(DBversion, 1, 255), Appname = substr(Appname, 1, 255),
            AppVersion = substr(AppVersion, 1, 255)
            WHERE max(length(Pattern), length(CatePattern), length(DBversion), length(Appname), length(AppVersion)) > 255;
    )sql");
}

// Runs as one change on the new file: either everything readable is there with its references
// mended, or nothing is.
void copyReadable(CKdDatabase &damaged, CKdDatabase &db, const Progress &progress)
{
    // InfoContents, Thumbnail and Relation are read by itemID, so the highest id of Item is the
    // end of their range too.
    const Table tables[] = {{"Man", "rowid", "Man"},
                            {"VirtualFolder", "vFolderID", "VirtualFolder"},
                            {"Item", "itemID", "Item"},
                            {"InfoItem", "infoID", "InfoItem"},
                            {"InfoContents", "itemID", "Item"},
                            {"Thumbnail", "itemID", "Item"},
                            {"RelCateItem", "CateID", "RelCateItem"},
                            {"Relation", "itemID", "Item"}};
    // INSERT OR IGNORE would silently leave out rows that break a CHECK.
    db.ExecuteScript("PRAGMA ignore_check_constraints = ON");
    store::Steps steps(progress, int(std::size(tables)));
    Need(Change(db, [&] {
        for (const Table &table : tables) {
            copyReadableRows(damaged, table, {1, lastId(damaged, table.counted)}, db);
            steps.Next();
        }
        // An empty cabinet must not replace the damaged one. Items alone are enough, since
        // mendReferences makes an album for them.
        if (!FirstValue<int>(db, "SELECT 1 FROM VirtualFolder UNION ALL SELECT 1 FROM Item"))
            throw CKdException{Error(DatabaseError, u"ファイルが壊れています。"_s, EngineDamaged, damaged.GetName())};
        mendReferences(db);
    }));
}

} // namespace

Result<bool> MendCabinet(CKdDatabase &db)
{
    return Change(db, [&] {
        // Keys come first, as the steps below sort and search by them. With char(1) for "\", an
        // album's children sort directly behind it, before a neighbour such as "R 2\".
        db.ExecuteScript(R"sql(
            UPDATE OR IGNORE VirtualFolder SET FolderKey = replace(fold(FolderName), '\', char(1))
                WHERE FolderKey <> replace(fold(FolderName), '\', char(1));
        )sql");
        // Has to precede the next step, which takes the first key for the root: an empty path
        // would sort before all others.
        mendPaths(db);
        // With "R\" as the root, "Z\b\" becomes "R\Z\b\". Where that path exists already, OR
        // IGNORE leaves the album to moveBelowRoot.
        db.ExecuteScript(R"sql(
            WITH root AS (SELECT FolderName AS top, FolderKey AS topKey FROM VirtualFolder ORDER BY FolderKey LIMIT 1)
                UPDATE OR IGNORE VirtualFolder SET FolderName = top || FolderName, FolderKey = topKey || FolderKey
                FROM root WHERE substr(FolderKey, 1, length(topKey)) <> topKey;
        )sql");
        moveBelowRoot(db);
        // An unknown flag counts as discarded, so the entry turns up in the dustbin. The first
        // album is set to 0 after that, or it could end up discarded itself. Information keys are
        // renewed before mendNames looks for names that are taken.
        db.ExecuteScript(R"sql(
            UPDATE OR IGNORE InfoItem SET InfoKey = fold(InfoName) WHERE InfoKey <> fold(InfoName);
            UPDATE OR IGNORE RelCateItem SET CateKey = fold(CateName) WHERE CateKey <> fold(CateName);
            UPDATE InfoItem SET Attribute = 0 WHERE Attribute NOT IN (0, 1, 2);
            UPDATE VirtualFolder SET SelectFlag = 1 WHERE SelectFlag NOT IN (0, 1);
            UPDATE VirtualFolder SET SelectFlag = 0 WHERE FolderKey = (SELECT min(FolderKey) FROM VirtualFolder);
            UPDATE Item SET SelectFlag = 1 WHERE SelectFlag NOT IN (0, 1);
        )sql");
        mendNames(db);
        // False says only that no item had lost its album, not that nothing was changed.
        if (!FirstValue<int>(db, "SELECT 1 FROM Item WHERE vFolderID NOT IN (SELECT vFolderID FROM VirtualFolder)"))
            return false;
        mendReferences(db);
        return true;
    });
}

Result<bool> IsCabinetDamaged(const QString &path, const Progress &progress)
{
    CKdDatabase db;
    const Result<bool> damaged = Answer([&] {
        Need(db.Open(path, false, true));
        // quick_check(1) stops at the first complaint; those about the structure of the file begin
        // with "*** in database".
        const store::Steps steps(progress, 1, {&db});
        // Other complaints are about single values, which do no harm.
        return FirstValue<QString>(db, "PRAGMA quick_check(1)").value_or(QString()).startsWith("*** in database"_L1);
    });
    // Damage can also show as an error while opening or checking, which is an answer here. Other
    // errors are passed on.
    return !damaged && damaged.error().engineCode == EngineDamaged ? true : damaged;
}

Result<bool> RepairCabinet(const QString &path, const Progress &progress)
{
    if (IsJetFile(path))
        return false;
    const Result<bool> damaged = IsCabinetDamaged(path, progress);
    if (!damaged || !*damaged)
        return damaged;
    // Changes the damaged file itself, so it waits until damage is certain.
    correctSize(path);
    const QString sound = path + ".new"_L1;
    // A run that broke off may have left its copy there.
    CKdDatabase::RemoveFile(sound);
    const Result<> repaired = Answer([&] {
        {
            // Both databases close at the end of this block, before the files are exchanged;
            // Windows does not let go of a file that is open.
            CKdDatabase from, to;
            Need(from.Open(path, false, true));
            Need(DB2_DBCreate(sound));
            Need(to.Open(sound));
            copyReadable(from, to, progress);
        }
        Need(ReplaceFile(sound, path));
    });
    // After a failure the unfinished copy goes, and the cabinet stays where it was.
    CKdDatabase::RemoveFile(sound);
    return repaired ? Result<bool>(true) : repaired.error();
}
