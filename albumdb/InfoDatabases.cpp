/*
 * Creates, opens, reads and saves four small databases: dictionaries of information items and of
 * categories, and patterns made up of either. Both sorts go through the same functions, which ask
 * nameField what the name column is called and leave out what categories do not have. Names in
 * dictionaries and names of patterns are stored with a backslash at the end, which is taken off on
 * loading and put back on saving; items inside a pattern are stored without it. Saving replaces
 * the whole content but keeps the ids that entries bring along.
 */
#include "albumdb/InfoDatabases.h"

#include "albumdb/Information.h"
#include "albumdb/Store.h"
#include "platform/CompareKey.h"
#include "platform/Folders.h"

#include <QDir>
#include <QFile>

#include <array>

using namespace Qt::StringLiterals;

namespace {

struct Kind
{
    QString file;
    QByteArray content; // layout and first content
};

// The order has to match the values of InfoDatabase, because InfoDatabaseName uses them as an
// index.
const std::array<Kind, 4> &kinds()
{
    // The length limits count the closing backslash: 2 to 51 for InfoName in the dictionary means
    // 1 to 50 characters of real name, the same as in the patterns. The strings are raw, so the
    // backslash reaches SQL as it stands.
    static const std::array<Kind, 4> all = {
        Kind{u"InfoD.mdb"_s, R"sql(
CREATE TABLE Main (Version TEXT NOT NULL) STRICT;
CREATE TABLE Item (
  ID         INTEGER PRIMARY KEY AUTOINCREMENT,
  InfoName   TEXT    NOT NULL CHECK (length(InfoName) BETWEEN 2 AND 51),
  attribute  INTEGER NOT NULL DEFAULT 0 CHECK (attribute IN (0, 1, 2)),
  ItemOrder  INTEGER NOT NULL DEFAULT 0,
  itemUnique INTEGER NOT NULL DEFAULT 0 CHECK (itemUnique IN (0, 1)),
  fix        INTEGER NOT NULL DEFAULT 0 CHECK (fix IN (0, 1))
) STRICT;
CREATE TABLE Contents (
  ID      INTEGER NOT NULL REFERENCES Item (ID) ON DELETE CASCADE,
  Content TEXT    NOT NULL CHECK (length(Content) BETWEEN 1 AND 255)
) STRICT;
CREATE INDEX iteminfoIndex ON Contents (ID);
INSERT INTO Main VALUES ('7.0');
INSERT INTO Item (InfoName, attribute, ItemOrder, fix) VALUES
  ('メーカー名\', 0, 1, 1), ('品番\', 0, 2, 1), ('品名\', 0, 3, 1), ('価格\', 1, 4, 1),
  ('税込価格\', 1, 5, 0), ('税抜価格\', 1, 6, 0);
)sql"},
        Kind{u"InfoP.mdb"_s, R"sql(
CREATE TABLE Main (Version TEXT NOT NULL) STRICT;
CREATE TABLE pattern (
  ID          INTEGER PRIMARY KEY AUTOINCREMENT,
  PatternName TEXT    NOT NULL CHECK (length(PatternName) BETWEEN 2 AND 255)
) STRICT;
CREATE TABLE Item (
  ID        INTEGER NOT NULL REFERENCES pattern (ID) ON DELETE CASCADE,
  attribute INTEGER NOT NULL DEFAULT 0 CHECK (attribute IN (0, 1, 2)),
  InfoName  TEXT    NOT NULL CHECK (length(InfoName) BETWEEN 1 AND 50),
  fix       INTEGER NOT NULL DEFAULT 0 CHECK (fix IN (0, 1)),
  ItemOrder INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (ID, InfoName)
) STRICT, WITHOUT ROWID;
INSERT INTO Main VALUES ('7.0');
INSERT INTO pattern (PatternName) VALUES ('標準パターン\');
INSERT INTO Item (ID, attribute, InfoName, fix, ItemOrder) VALUES
  (1, 0, 'メーカー名', 1, 1), (1, 0, '品番', 1, 2), (1, 0, '品名', 1, 3), (1, 1, '価格', 1, 4),
  (1, 1, '税込価格', 0, 5), (1, 1, '税抜価格', 0, 6);
)sql"},
        Kind{u"InfoDC.mdb"_s, R"sql(
CREATE TABLE Main (Version TEXT NOT NULL) STRICT;
CREATE TABLE Item (
  ID        INTEGER PRIMARY KEY AUTOINCREMENT,
  CateName  TEXT    NOT NULL CHECK (length(CateName) BETWEEN 2 AND 255),
  ItemOrder INTEGER NOT NULL DEFAULT 0,
  fix       INTEGER NOT NULL DEFAULT 0 CHECK (fix IN (0, 1))
) STRICT;
INSERT INTO Main VALUES ('7.0');
INSERT INTO Item (CateName, ItemOrder) VALUES ('関連商品\', 1), ('色違い\', 2), ('図面\', 3);
)sql"},
        Kind{u"InfoPC.mdb"_s, R"sql(
CREATE TABLE Main (Version TEXT NOT NULL) STRICT;
CREATE TABLE pattern (
  ID          INTEGER PRIMARY KEY AUTOINCREMENT,
  PatternName TEXT    NOT NULL CHECK (length(PatternName) BETWEEN 2 AND 255)
) STRICT;
CREATE TABLE Item (
  ID        INTEGER NOT NULL REFERENCES pattern (ID) ON DELETE CASCADE,
  CateName  TEXT    NOT NULL CHECK (length(CateName) BETWEEN 1 AND 50),
  fix       INTEGER NOT NULL DEFAULT 0 CHECK (fix IN (0, 1)),
  ItemOrder INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (ID, CateName)
) STRICT, WITHOUT ROWID;
INSERT INTO Main VALUES ('7.0');
INSERT INTO pattern (PatternName) VALUES ('標準パターン\');
INSERT INTO Item (ID, CateName, ItemOrder) VALUES (1, '関連商品', 1), (1, '色違い', 2), (1, '図面', 3);
)sql"},
    };
    return all;
}

constexpr int notAnInfoDatabase = 20010;
// A folder of this name holds finished databases only, as it gets the name after the last one is
// written. FinishInfoDatabases relies on that.
const QString madeFolder = u"InfoD.made"_s;

// Names of information items and of categories stand in columns of different names.
QByteArray nameField(CKdDatabase &db)
{
    const QStringList fields = db.FieldNames(u"Item"_s);
    // Throws instead of returning an error, so callers run it inside Answer or Change.
    if (!db.HasTable(u"Main"_s) || fields.isEmpty())
        throw CKdException{{notAnInfoDatabase, db.GetName()}};
    return fields.contains("InfoName"_L1) ? "InfoName" : "CateName";
}

bool isOfInformation(const QByteArray &field)
{
    return field == "InfoName";
}

// Takes off one backslash at most; a name without one comes back unchanged.
QString plain(const QString &name)
{
    return name.endsWith(u'\\') ? name.chopped(1) : name;
}

// Goes through plain first, so a name that already ends in a backslash does not get a second one.
// An empty name becomes a lone backslash, which the length checks of the tables refuse.
QString stored(const QString &name)
{
    return plain(name) + u'\\';
}

// Keeps the ids of what was there, so that nothing that refers to them loses its meaning.
qint64 saveEntry(CKdDatabase &db, const QByteArray &table, const QByteArray &field, qint64 id, const QString &name)
{
    // Table and field are put into the statement as text, since SQL cannot bind them, and must
    // come from the code. The name itself is bound.
    if (id > 0) {
        db.Execute("INSERT INTO " + table + " (ID, " + field + ") VALUES (?, ?)", id, stored(name));
        return id;
    }
    // Without an id, AUTOINCREMENT picks one above the highest that the table has ever held, so
    // the id of a deleted entry is not given out again.
    db.Execute("INSERT INTO " + table + " (" + field + ") VALUES (?)", stored(name));
    return db.LastId();
}

} // namespace

QString InfoDatabaseName(InfoDatabase which)
{
    return kinds()[size_t(which)].file;
}

// All four are made in a folder beside and moved once they are whole; whoever comes next goes on where that was cut
// off.
Result<> CreateInfoDatabases(const QString &folder)
{
    const QDir place(folder);
    const QString making = place.filePath(u"InfoD.making"_s);
    // Clears what an interrupted run may have left, which could be half written.
    RemoveFolder(making);
    Result<> made = QDir().mkpath(making) ? Result<>() : Error(ErrorCode::CannotWrite, making);
    for (const Kind &kind : kinds()) {
        CKdDatabase db;
        // A database that is in place already is not made again; db then stays closed, and the
        // next step passes it over. After a failure the remaining rounds do nothing. db lives for
        // one round, so no database is still held when the folder is renamed.
        if (made && !place.exists(kind.file))
            made = db.Create(making + u'/' + kind.file);
        // One transaction for layout and first content, so a database never has the one without
        // the other.
        if (made && db.IsOpen())
            made = Answer([&] { db.ExecuteScript("BEGIN;" + kind.content + "COMMIT"); });
    }
    // This single rename marks the whole set as finished. Before it, the next run starts over;
    // after it, only the moving is left to do.
    if (made && !QDir().rename(making, place.filePath(madeFolder)))
        made = Error(ErrorCode::CannotWrite, folder);
    RemoveFolder(making);
    return made ? FinishInfoDatabases(folder) : made;
}

// Can be called again after an interruption: databases that were moved are no longer in the
// folder, and without the folder there is nothing to do and it succeeds.
Result<> FinishInfoDatabases(const QString &folder)
{
    const QDir made(folder + u'/' + madeFolder);
    for (const Kind &kind : kinds()) {
        const QString path = folder + u'/' + kind.file;
        // A database that stands at the target is never overwritten. On failure the folder
        // remains, so that a later call can move the rest.
        if (made.exists(kind.file) && !QFileInfo::exists(path) && !QFile::rename(made.filePath(kind.file), path))
            return Error(ErrorCode::CannotWrite, path);
    }
    // Reached only when no move failed. A finished copy whose place was already taken is deleted
    // with the folder.
    RemoveFolder(made.path());
    return {};
}

Result<> OpenInfoDatabase(const QString &folder, InfoDatabase which, CKdDatabase &db)
{
    const Result<> opened = db.Open(QDir(folder).filePath(InfoDatabaseName(which)));
    // The field name is not needed here; the call serves as a check that turns a database of
    // another kind into an error.
    return opened ? Answer([&] { nameField(db); }) : opened;
}

Result<std::vector<DictionaryItemRecord>> LoadDictionary(CKdDatabase &dictionary)
{
    return Answer([&] {
        const QByteArray field = nameField(dictionary);
        const bool information = isOfInformation(field);
        std::vector<DictionaryItemRecord> entries;
        // Categories have neither attribute nor itemUnique. The two zeros keep the number of
        // columns at six, so one Read serves both.
        CKdRecordset rows(dictionary, "SELECT ID, " + field + ", ItemOrder, fix" +
                                          (information ? ", attribute, itemUnique" : ", 0, 0") +
                                          " FROM Item ORDER BY ItemOrder, ID");
        while (rows.MoveNext()) {
            DictionaryItemRecord &entry = entries.emplace_back();
            rows.Read(entry.ID, entry.name, entry.ItemOrder, entry.fix, entry.attribute, entry.itemUnique);
            entry.name = plain(entry.name);
            if (!information)
                continue;
            // rowid follows the order of insertion, so the contents come back in the order in
            // which they were saved.
            CKdRecordset contents(dictionary, "SELECT Content FROM Contents WHERE ID = ? ORDER BY rowid", entry.ID);
            while (contents.MoveNext())
                entry.contents << contents.Get<QString>(0);
        }
        return entries;
    });
}

// The list is the complete new state: an entry missing from it is gone afterwards, along with its
// contents.
Result<> SaveDictionary(CKdDatabase &dictionary, const std::vector<DictionaryItemRecord> &entries)
{
    return Change(dictionary, [&] {
        const QByteArray field = nameField(dictionary);
        // The rows of Contents go by ON DELETE CASCADE, which SQLite applies only while foreign
        // keys are switched on for the connection. Otherwise old contents would remain and join
        // the new ones under the same id.
        dictionary.Execute("DELETE FROM Item");
        int order = 0;
        for (const bool isNew : {false, true}) { // new ones take no id that an older one has
            for (size_t i = 0; i < entries.size(); ++i) {
                const DictionaryItemRecord &entry = entries[i];
                if ((entry.ID == 0) != isNew)
                    continue;
                // The place in the list counts, not the order of insertion. With a new entry first
                // and ID 5 second, 5 is inserted first and still gets ItemOrder 2.
                order = int(i) + 1;
                const qint64 id = saveEntry(dictionary, "Item", field, entry.ID, entry.name);
                dictionary.Execute("UPDATE Item SET ItemOrder = ?, fix = ? WHERE ID = ?", order, entry.fix, id);
                if (!isOfInformation(field))
                    continue;
                dictionary.Execute("UPDATE Item SET attribute = ?, itemUnique = ? WHERE ID = ?", entry.attribute,
                                   entry.itemUnique, id);
                for (const QString &content : entry.contents) {
                    const QString text = StoredContents(entry.attribute, content);
                    // Contents refuses texts shorter than one character, so an empty one would
                    // make the whole save fail.
                    if (!text.isEmpty())
                        dictionary.Execute("INSERT INTO Contents (ID, Content) VALUES (?, ?)", id, text);
                }
            }
        }
    });
}

Result<std::vector<PatternRecord>> LoadPatterns(CKdDatabase &patterns)
{
    return Answer([&] {
        const QByteArray field = nameField(patterns);
        std::vector<PatternRecord> all;
        CKdRecordset rows(patterns, "SELECT ID, PatternName FROM pattern ORDER BY ID");
        while (rows.MoveNext()) {
            PatternRecord &pattern = all.emplace_back();
            rows.Read(pattern.ID, pattern.PatternName);
            pattern.PatternName = plain(pattern.PatternName);
            // One query for each pattern, with 0 standing in for the attribute that categories
            // lack.
            CKdRecordset items(patterns,
                               "SELECT " + field + ", " + (isOfInformation(field) ? "attribute" : "0") +
                                   ", fix FROM Item WHERE ID = ? ORDER BY ItemOrder",
                               pattern.ID);
            while (items.MoveNext()) {
                PatternItem &item = pattern.items.emplace_back();
                items.Read(item.name, item.attribute, item.fix);
            }
        }
        return all;
    });
}

Result<> SavePatterns(CKdDatabase &patterns, const std::vector<PatternRecord> &all)
{
    return Change(patterns, [&] {
        const QByteArray field = nameField(patterns);
        // The items go with their patterns by cascade. If they stayed, inserting them again would
        // break the primary key of pattern and name.
        patterns.Execute("DELETE FROM pattern");
        // Patterns with an id go first, as in SaveDictionary. There is no column for their order:
        // LoadPatterns sorts by ID, so new ones come back last wherever they stood in the list.
        for (const bool isNew : {false, true}) {
            for (const PatternRecord &pattern : all) {
                if ((pattern.ID == 0) != isNew)
                    continue;
                const qint64 id = saveEntry(patterns, "pattern", "PatternName", pattern.ID, pattern.PatternName);
                int order = 0;
                for (const PatternItem &item : pattern.items) {
                    // Numbering starts at 1 in each pattern. The same name twice in one pattern
                    // violates the primary key, and so do two names that differ only in the
                    // closing backslash.
                    patterns.Execute("INSERT INTO Item (ID, " + field + ", fix, ItemOrder) VALUES (?, ?, ?, ?)", id,
                                     plain(item.name), item.fix, ++order);
                    // Set in a second step because only patterns of information items have the
                    // column; id and plain name find the row just inserted.
                    if (isOfInformation(field))
                        patterns.Execute("UPDATE Item SET attribute = ? WHERE ID = ? AND InfoName = ?", item.attribute,
                                         id, plain(item.name));
                }
            }
        }
    });
}

Result<bool> DB2_IsInfoItemUnique(CKdDatabase &dictionary, const QString &infoName)
{
    return Answer([&] {
        // Needs the dictionary of information items, as that of categories has neither column.
        // Names are compared here and not in SQL, so that SameText decides what counts as equal.
        CKdRecordset rows(dictionary, "SELECT InfoName FROM Item WHERE itemUnique = 1");
        while (rows.MoveNext()) {
            if (SameText(plain(rows.Get<QString>(0)), plain(infoName)))
                return true;
        }
        return false;
    });
}
