/*
 * Converts the side databases for information, categories and their patterns to layout 7. For each
 * file found, the old tables are read into records, upgraded step by step according to the old
 * version, freed of doubles and saved into a fresh database in a work folder. DB2_ConvertInfoDB
 * moves the results into place only after the last file has been converted, so an error during
 * reading or saving leaves the folder's databases as they were.
 */
#include "albumdb/Convert.h"
#include "albumdb/InfoDatabases.h"
#include "albumdb/JetReader.h"
#include "albumdb/OldCabinet.h"
#include "albumdb/Store.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFile>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;
using oldlayout::IsOlder;
using oldlayout::Row;
using oldlayout::Rows;

namespace {

const QString presentLayout = u"7.0"_s;
const QString standardPattern = u"標準パターン"_s;
const QString formerMaker = u"製造・販売元"_s, maker = u"メーカー名"_s, priceUnit = u"価格単位"_s;

const std::vector<PatternItem> &standardItems()
{
    static const std::vector<PatternItem> items = {{maker, InfoText, true},
                                                   {u"品番"_s, InfoText, true},
                                                   {u"品名"_s, InfoText, true},
                                                   {u"価格"_s, InfoNumber, true}};
    return items;
}

QString plain(const QVariant &name)
{
    // Only the backslash at the end goes: "情報辞書\メーカー名\" becomes "情報辞書\メーカー名", and the prefix is
    // left to the upgrade of versions before 1.0.
    const QString text = name.toString().trimmed();
    return text.endsWith(u'\\') ? text.chopped(1) : text;
}

int attributeOf(const Row &row)
{
    // A missing or unreadable value counts as 0, and one outside the known attributes is moved to
    // the nearest valid one, so it can be used without further checks.
    return std::clamp(row[u"attribute"_s].toInt(), 0, infoAttributes - 1);
}

QString versionOf(CKdDatabase &old)
{
    const std::vector<Row> rows = Rows(old, u"Main"_s, {{u"Version"_s}});
    // Without a version the file counts as older than all others and goes through every upgrade
    // step.
    return rows.empty() ? u"0.0"_s : rows.front()[u"Version"_s].toString().trimmed();
}

// Before version 7 each entry had a table of its own, named by its id.
std::vector<Row> ownTable(CKdDatabase &old, qint64 id, const QList<oldlayout::Field> &fields, const QString &order)
{
    return Rows(old, u"Table%1"_s.arg(id), fields, order);
}

template <class List, class Name>
void renameMaker(List &entries, Name name)
{
    const auto has = [&](const QString &wanted) {
        return std::ranges::any_of(entries, [&](const auto &entry) { return entry.*name == wanted; });
    };
    // This has to be known before anything is erased. If both names are there, the former entry is
    // dropped, since renaming it would give the same name twice; if it stands alone, it is renamed
    // and keeps its place and its data. The price unit is dropped in either case.
    const bool both = has(formerMaker) && has(maker);
    std::erase_if(entries,
                  [&](const auto &entry) { return entry.*name == priceUnit || (both && entry.*name == formerMaker); });
    for (auto &entry : entries) {
        if (entry.*name == formerMaker)
            entry.*name = maker;
    }
}

std::vector<DictionaryItemRecord> readDictionary(CKdDatabase &old, const QString &version)
{
    const bool present = !IsOlder(version, "7.0");
    std::vector<DictionaryItemRecord> entries;
    // Column names differ between the layouts; the inner lists name the alternatives, so an old
    // "item" arrives as name and an old "index" as order.
    for (const Row &row : Rows(old, present ? u"Item"_s : u"Content"_s,
                               {{u"ID"_s},
                                {u"name"_s, {u"InfoName"_s, u"CateName"_s, u"item"_s}},
                                {u"attribute"_s},
                                {u"order"_s, {u"ItemOrder"_s, u"index"_s}},
                                {u"fix"_s},
                                {u"itemUnique"_s}},
                               u"order"_s)) {
        DictionaryItemRecord entry;
        entry.name = plain(row[u"name"_s]);
        entry.attribute = attributeOf(row);
        entry.fix = row[u"fix"_s].toInt() != 0;
        entry.itemUnique = row[u"itemUnique"_s].toInt() != 0;
        const qint64 id = row[u"ID"_s].toLongLong();
        // Layout 7 keeps the contents of all entries in one table, where ID names the entry. In an
        // entry's own table ID is merely the position of the content, hence the sorting by it.
        if (present) {
            for (const Row &content : Rows(old, u"Contents"_s, {{u"ID"_s}, {u"Content"_s}})) {
                if (content[u"ID"_s].toLongLong() == id)
                    entry.contents << content[u"Content"_s].toString();
            }
        } else {
            for (const Row &content : ownTable(old, id, {{u"ID"_s}, {u"item"_s}}, u"ID"_s))
                entry.contents << content[u"item"_s].toString();
        }
        if (!entry.name.isEmpty())
            entries.push_back(entry);
    }
    return entries;
}

// The steps build on each other: the maker must have its present name before the standard items
// are looked up, or it would be added a second time beside the former one. Found entries keep
// place, attribute and contents and only become fixed; missing ones are added at the end.
void upgradeDictionary(std::vector<DictionaryItemRecord> &entries, const QString &version)
{
    if (IsOlder(version, "1.0")) {
        for (DictionaryItemRecord &entry : entries)
            entry.name.remove(u"情報辞書\\"_s);
        renameMaker(entries, &DictionaryItemRecord::name);
    }
    if (!IsOlder(version, "2.0"))
        return;
    for (const PatternItem &item : standardItems()) {
        const auto found = std::ranges::find(entries, item.name, &DictionaryItemRecord::name);
        if (found == entries.end())
            entries.push_back({0, item.name, item.attribute, 0, true});
        else
            found->fix = true;
    }
}

std::vector<PatternRecord> readPatterns(CKdDatabase &old, const QString &version)
{
    const bool present = !IsOlder(version, "7.0");
    const QList<oldlayout::Field> fields = {{u"ID"_s},
                                            {u"name"_s, {u"InfoName"_s, u"CateName"_s, u"item"_s}},
                                            {u"attribute"_s},
                                            {u"order"_s, {u"ItemOrder"_s, u"index"_s}},
                                            {u"fix"_s}};
    std::vector<PatternRecord> patterns;
    for (const Row &row :
         Rows(old, u"pattern"_s, {{u"ID"_s}, {u"name"_s, {u"PatternName"_s, u"item"_s}}, {u"index"_s}}, u"ID"_s)) {
        PatternRecord pattern{0, plain(row[u"name"_s]), {}};
        const qint64 id = row[u"ID"_s].toLongLong();
        for (const Row &item :
             present ? Rows(old, u"Item"_s, fields, u"order"_s) : ownTable(old, id, fields, u"order"_s)) {
            // In a pattern's own table ID numbers the items, so comparing it with the pattern's id
            // would lose nearly all of them. The comparison is for the shared table of layout 7.
            if (!present || item[u"ID"_s].toLongLong() == id)
                pattern.items.push_back({plain(item[u"name"_s]), attributeOf(item), item[u"fix"_s].toInt() != 0});
        }
        patterns.push_back(pattern);
    }
    return patterns;
}

void upgradePatterns(std::vector<PatternRecord> &patterns, const QString &version)
{
    if (IsOlder(version, "1.0")) {
        for (PatternRecord &pattern : patterns) {
            pattern.PatternName.remove(u"情報パターン\\"_s);
            renameMaker(pattern.items, &PatternItem::name);
        }
    }
    if (!IsOlder(version, "2.0"))
        return;
    // The standard pattern is created if it is missing, and insert() returns an iterator that is
    // valid after the vector has grown.
    auto standard = std::ranges::find(patterns, standardPattern, &PatternRecord::PatternName);
    if (standard == patterns.end())
        standard = patterns.insert(patterns.end(), {0, standardPattern, {}});
    // The standard items come first, in their own order and with their own attributes; the
    // pattern's other items follow, now fixed as well. From 色 and 品名 this makes メーカー名, 品番, 品名, 価格,
    // 色.
    std::vector<PatternItem> items = standardItems();
    for (PatternItem item : standard->items) {
        item.fix = true;
        if (std::ranges::none_of(items, [&](const PatternItem &other) { return other.name == item.name; }))
            items.push_back(item);
    }
    standard->items = items;
}

// A pattern or a dictionary entry that has no name, or the same one twice, has no place in the present tables.
template <class List, class Name>
void dropDoubles(List &entries, Name name)
{
    // The first of several equal names stays. Names are compared exactly, with regard to case.
    QStringList seen;
    std::erase_if(entries, [&](const auto &entry) {
        const bool drop = (entry.*name).isEmpty() || seen.contains(entry.*name);
        seen << entry.*name;
        return drop;
    });
}

// Writes the converted database into the work folder and leaves the one at path alone. False means
// that the file has the present layout and that nothing was written for it.
bool convert(const QString &path, InfoDatabase which, const QString &workFolder)
{
    const bool former = IsJetFile(path);
    CKdDatabase old, fresh;
    if (former) {
        const QString tables = QDir(workFolder).filePath(u"tables"_s);
        CKdDatabase::RemoveFile(tables);
        Need(CopyJetFile(path, tables));
        Need(old.Open(tables));
    } else {
        Need(old.Open(path, false, true));
    }
    const QString version = versionOf(old);
    // A file of the former engine is converted whatever version it carries, because its format has
    // to change too.
    if (!former && !IsOlder(version, "7.0"))
        return false;

    Need(OpenInfoDatabase(workFolder, which, fresh));
    // The upgrade steps deal with makers, prices and the standard pattern, which belong to
    // information; categories are carried over without them.
    const bool information = which == InfoDatabase::Information || which == InfoDatabase::InformationPatterns;
    if (which == InfoDatabase::Information || which == InfoDatabase::Categories) {
        std::vector<DictionaryItemRecord> entries = readDictionary(old, version);
        if (information)
            upgradeDictionary(entries, version);
        dropDoubles(entries, &DictionaryItemRecord::name);
        Need(SaveDictionary(fresh, entries));
    } else {
        std::vector<PatternRecord> patterns = readPatterns(old, version);
        if (information)
            upgradePatterns(patterns, version);
        dropDoubles(patterns, &PatternRecord::PatternName);
        for (PatternRecord &pattern : patterns)
            dropDoubles(pattern.items, &PatternItem::name);
        Need(SavePatterns(fresh, patterns));
    }
    return true;
}

} // namespace

Result<bool> DB2_ConvertInfoDB(const QString &folder, const Progress &progress)
{
    if (folder.isEmpty())
        return ErrorCode::BadArgument;
    const QDir place(folder), work(place.filePath(u"convert"_s));
    constexpr std::array all = {InfoDatabase::Information, InfoDatabase::InformationPatterns, InfoDatabase::Categories,
                                InfoDatabase::CategoryPatterns};
    // An interrupted run may have left its work folder behind.
    RemoveFolder(work.path());
    const Result<bool> done = Answer([&] {
        QStringList converted;
        store::Steps steps(progress, int(all.size()));
        for (const InfoDatabase which : all) {
            // Counted before the check for existence, so that missing files also move the progress
            // on to its total.
            steps.Next();
            const QString name = InfoDatabaseName(which);
            if (!QFile::exists(place.filePath(name)))
                continue;
            // The work databases are made only when a file is there to convert. The call is
            // repeated until the first conversion, but no longer after it, when the folder holds a
            // result.
            if (converted.isEmpty())
                Need(CreateInfoDatabases(work.path()));
            if (convert(place.filePath(name), which, work.path()))
                converted << name;
        }
        // All of them are ready before the first one takes its place.
        for (const QString &name : converted) {
            // The former file has to be kept before its place is taken.
            if (IsJetFile(place.filePath(name)))
                Need(KeepJetFile(place.filePath(name)));
            Need(ReplaceFile(work.filePath(name), place.filePath(name)));
        }
        return !converted.isEmpty();
    });
    // Reached after success and failure alike, since Answer() hands errors back as a result.
    RemoveFolder(work.path());
    return done;
}
