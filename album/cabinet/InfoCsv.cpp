/*
 * Writes a cabinet's items as a CSV table, one row for each item in an album, and takes such a
 * table back. CheckCsv finds the row of headings, vets them and gathers what the user should know.
 * ImportCsv repeats that check inside one change, adds the information items, groups the rows by
 * album and file, pairs them with products and then writes the cells that differ. A wrong value or
 * a cancelled run ends as an error from within the change, so nothing of the table stays.
 */
#include "album/cabinet/InfoCsv.h"

#include "album/cabinet/InfoKinds.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/SameProduct.h"
#include "platform/CompareKey.h"
#include "platform/Cp932.h"
#include "platform/WriteFile.h"

#include <QFileInfo>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// The export writes these headings and the import looks for them, so changing one shuts out tables
// written before.
const QString albumColumn = u"アルバムパス名"_s, fileColumn = u"ファイル名"_s, specName = u"スペック"_s,
              commentName = u"コメント"_s;
constexpr int notACsv = 20014;

// The guard against formulas comes before the quoting, so its apostrophe lands inside the quotes.
// Each cell brings its own comma, so every line ends with one and is read back with an empty
// column at the end, which columnsOf leaves out.
QString cell(const QString &value)
{
    return ToCsvCell(KeptFromRunning(value)) + u',';
}

QString column(const QString &name, int attribute)
{
    return cell(u"%1(%2)"_s.arg(name, InfoKindOf(attribute).name));
}

// The exception carries the text for the user out of nested helpers; Answer and Change hand it on
// as the error of their result.
[[noreturn]] void fail(const QString &text)
{
    throw CKdException{Error(notACsv, u"CSVファイルの内容が正しくないため、インポートできません。\n%1"_s.arg(text))};
}

struct Column
{
    QString name;
    int attribute = InfoText;
};

// "価格(数値)", also with the brackets of a Japanese keyboard.
Column columnOf(const QString &title)
{
    for (int attribute = 0; attribute < infoAttributes; ++attribute) {
        const QString &kind = InfoKindOf(attribute).name;
        for (const QString &end : {u'(' + kind + u')', u'（' + kind + u'）'}) {
            // "価格(数値)" ends with "(数値)", which leaves "価格". A title that is nothing but the
            // brackets has no name and is refused below.
            if (const QString name = title.chopped(title.endsWith(end) ? end.size() : 0).trimmed();
                title.endsWith(end) && !name.isEmpty())
                return {name, attribute};
        }
    }
    fail(u"列「%1」の見出しには、最後に (文字)、(数値)、(日付) のどれかが必要です。\n例: 価格(数値)"_s.arg(title));
}

// The number of the row that names the columns: people write a title and a date above it.
size_t titlesOf(const CsvTable &table)
{
    const auto titles = std::ranges::find_if(table, [](const QStringList &row) {
        return row.value(0).trimmed() == albumColumn && row.value(1).trimmed() == fileColumn;
    });
    // The size of the table when no row has both headings. CheckCsv refuses such a table, and has
    // to run before columnsOf, which reads the row found here.
    return size_t(titles - table.begin());
}

// Those after the first two. One without a name is left out: its place is empty, or taken by an earlier one.
std::vector<Column> columnsOf(CKdDatabase &db, const CsvTable &table,
                              const std::vector<DictionaryItemRecord> &dictionary)
{
    // Every column from the third on gets an entry, also those left out, so that entry c belongs
    // to cell c + 2 of each row.
    std::vector<Column> columns;
    QStringList names;
    const auto titles = table.begin() + ptrdiff_t(titlesOf(table));
    for (qsizetype c = 2; c < titles->size(); ++c) {
        Column &column = columns.emplace_back();
        const QString title = titles->at(c).trimmed();
        // Without a title but with contents below it, the column goes on to columnOf and is
        // refused there, so no data is dropped in silence.
        if (title.isEmpty() &&
            std::all_of(titles, table.end(), [c](const QStringList &row) { return row.value(c).isEmpty(); }))
            continue;
        column = columnOf(title);
        if (names.contains(CompareKey(column.name))) {
            column.name.clear();
            continue;
        }
        names += CompareKey(column.name);
        // These two are fields of the item itself, so there is no information item whose kind
        // could differ.
        if (column.name == specName || column.name == commentName)
            continue;
        std::optional<int> known;
        for (const DictionaryItemRecord &entry : dictionary) {
            if (SameText(entry.name, column.name))
                known = entry.attribute;
        }
        // Asked after the dictionary, so the kind that the cabinet has outweighs the one in the
        // dictionary.
        if (const std::optional<InfoItemRecord> own = Need(DB2_Seekinfoitem(db, column.name)))
            known = own->Attribute;
        if (known && *known != column.attribute)
            fail(u"「%1」は%2の情報です。列の見出しを「%1(%2)」にしてください。"_s.arg(column.name,
                                                                                       InfoKindOf(*known).name));
    }
    return columns;
}

// Spreadsheets take the part number "007" for a number and give back "7", and long ones as "4.90123E+12".
QString throughSpreadsheet(const QString &text)
{
    // "007" becomes "7" and "4901234567890" stays as it is, while "LP-1" is no number and comes
    // back untouched.
    constexpr int digits = 15;
    bool isNumber = false;
    const double value = text.toDouble(&isNumber);
    return isNumber ? QString::number(value, 'g', digits) : text;
}

// What a spreadsheet has made of a text is no change, nor are spaces that fill a column. Neither is a price in words
// that came with a list, though nobody may type it.
bool isUnchanged(const QString &kept, const QString &read, int attribute)
{
    // Spaces at the ends are ignored for each kind of information. The rest is for texts, and an
    // empty cell is not covered by it: that is a deletion.
    if (read.trimmed() == kept.trimmed())
        return true;
    if (attribute != InfoText || read.isEmpty())
        return false;
    constexpr double shown = 1e-5; // of the digits of a long number
    bool isNumber = false;
    const double value = kept.toDouble(&isNumber);
    // Kept "4901234567890", read "4.90123E+12": they differ by 4567890, and about 49012346 is
    // allowed. The tolerance needs the "E", so that a number typed out in full with another last
    // digit still counts as a change.
    return isNumber && (read == throughSpreadsheet(kept) ||
                        (read.contains(u'E') && std::abs(read.toDouble() - value) <= std::abs(value) * shown));
}

// A row on its way to a product. The number is its index in the table, from 0; messages add 1. The
// item stays empty until findItems is sure.
struct Row
{
    size_t number;
    ProductMarks marks;
    std::optional<ItemId> item = {};
};

// Rows and items both pass through here, so a "7" in the table has the same marks as a "007" in
// the cabinet.
ProductMarks marksOf(std::vector<InfoContent> contents)
{
    for (InfoContent &content : contents)
        content.Contents = throughSpreadsheet(content.Contents);
    return MarksOf(contents);
}

// The rows of one file in one album find their products by number and name. A file with one product needs neither; else
// order counts where all of the rest are there and nothing tells them apart. What stays open gets no product.
void findItems(CKdDatabase &db, std::vector<Row *> rows, const std::vector<ItemRecord> &items)
{
    // Products that no row has yet. Each match takes one out, so two rows cannot get the same
    // product.
    std::vector<std::pair<ItemId, ProductMarks>> left;
    for (const ItemRecord &item : items)
        left.emplace_back(item.itemID, marksOf(Need(DB2_GetInfoItemConAll(db, item.itemID))));
    // The surest likeness goes first for all rows, so that a renamed product is not given away
    // before the row that fits it fully has had its turn.
    for (const Likeness likeness : {Likeness::Full, Likeness::Likely, Likeness::Renamed}) {
        for (Row *row : rows) {
            if (row->item || (row->marks.number.isEmpty() && row->marks.name.isEmpty()))
                continue;
            const auto isLike = [&](const auto &item) { return Compare(row->marks, item.second) == likeness; };
            // Rows that are still without a product and have the same marks as this one. Two equal
            // rows may share out two equal products in their order, but one row that fits two
            // products stays open, as nothing says which is meant.
            const auto twins = std::ranges::count_if(rows, [&](const Row *other) {
                return !other->item && Compare(row->marks, other->marks) == Likeness::Full;
            });
            const auto item = std::ranges::find_if(left, isLike);
            if (item == left.end() || std::ranges::count_if(left, isLike) > twins)
                continue;
            row->item = item->first;
            left.erase(item);
        }
    }
    // Has to be asked before the matched rows are erased. If the only row has its product already,
    // rows is empty and the loop below does nothing.
    const bool isOnly = rows.size() == 1 && items.size() == 1;
    std::erase_if(rows, [](const Row *row) { return row->item.has_value(); });
    const auto mayBe = [](const Row *row, const auto &item) {
        return Compare(row->marks, item.second) >= Likeness::Open;
    };
    // Two rows with prices alone for two products of one photograph go by order. One such row for
    // two products does not, since the numbers differ, nor does a row whose number speaks against
    // the product left over. A file with one row and one product skips the comparison, so its
    // number may change.
    if (isOnly || std::equal(rows.begin(), rows.end(), left.begin(), left.end(), mayBe)) {
        for (size_t i = 0; i < rows.size(); ++i)
            rows[i]->item = left[i].first;
    }
}

bool isOfProduct(const QStringList &row)
{
    // A line of totals has no file name and an empty line has neither, so both are passed over.
    return !row.value(0).isEmpty() && !row.value(1).isEmpty();
}

QString rootOf(const QString &albumPath)
{
    // "R\灯り" and "R\" both give "R".
    return albumPath.section(u'\\', 0, 0);
}

} // namespace

Result<int> ExportCsv(CKdDatabase &db, const QString &path, const Progress &progress)
{
    QString text;
    const Result<int> written = Answer([&] {
        const std::vector<InfoItemRecord> infos = Need(DB2_GetInfoItemAttr(db));
        text = cell(albumColumn) + cell(fileColumn);
        // The headings and the cells of each item below have to come in the same order, as nothing
        // but the position ties them together.
        for (const InfoItemRecord &info : infos)
            text += column(info.InfoName, info.Attribute);
        text += column(specName, InfoText) + column(commentName, InfoText) + u"\r\n"_s;
        const std::vector<AlbumRecord> albums = Need(DB2_GetFolderPartALL(db, {}, AlbumScope::Live));
        int items = 0, position = 0;
        for (const AlbumRecord &album : albums) {
            // Asked once for each album, before its items are read.
            if (!progress(position++, int(albums.size())))
                throw CKdException{ErrorCode::Cancelled};
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, album.vFolderID))) {
                text += cell(album.FolderName) + cell(DB2_getFilenameFromitemID(item));
                for (const InfoContent &info : Need(DB2_GetInfoItemConAllI(db, item.itemID)))
                    text += cell(info.Contents);
                text += cell(item.Spec) + cell(item.Comment) + u"\r\n"_s;
                ++items;
            }
        }
        return items;
    });
    if (!written)
        return written;
    // The file is written after everything has been read, so an export that fails or is cancelled
    // before this leaves an older file of that name alone.
    if (const Result<> saved = WriteFile(path, EncodeText(text)); !saved)
        return saved.error();
    return written;
}

Result<CsvCheck> CheckCsv(CKdDatabase &db, const CsvTable &table, const std::vector<DictionaryItemRecord> &dictionary)
{
    return Answer([&] {
        const size_t titles = titlesOf(table);
        if (titles == table.size())
            fail(u"どの商品の情報かを示す列がありません。1列目に「%1」、2列目に「%2」が必要です。\n"
                 u"「情報のCSVエクスポート」で書き出した表に新しい内容を入力し、その表をインポートしてください。"_s.arg(
                     albumColumn, fileColumn));
        (void)columnsOf(db, table, dictionary);
        CsvCheck check;
        const QString root = rootOf(Need(RootAlbum(db)).FolderName);
        for (size_t i = titles + 1; i < table.size(); ++i) {
            const QString album = table[i].value(0);
            if (!isOfProduct(table[i]))
                continue;
            // The first product row decides whose table it is; later ones are merely counted.
            if (check.rows++ == 0 && !SameText(rootOf(album), root))
                check.otherCabinet = rootOf(album);
            // Looking in the list first names each album once and spares asking the database for
            // it again.
            if (!check.missingAlbums.contains(album) && !Need(DB2_getvFolderID(db, album)))
                check.missingAlbums += album;
        }
        return check;
    });
}

Result<CsvReport> ImportCsv(CKdDatabase &db, const CsvTable &table, const Progress &progress)
{
    return Change(db, [&] {
        // Run again even if the caller has checked, since columnsOf below relies on a row of
        // headings being there.
        Need(CheckCsv(db, table));
        const std::vector<Column> columns = columnsOf(db, table, {});
        std::vector<InfoItemRecord> wanted;
        for (const Column &column : columns) {
            if (!column.name.isEmpty() && column.name != specName && column.name != commentName)
                wanted.push_back({{}, column.name, column.attribute});
        }
        // The items have to exist before contents are written for them further down.
        Need(DB2_SetInfoItem(db, wanted));

        std::vector<Row> rows;
        // ofFile keeps pointers to these rows. Without the room reserved here, a growing vector
        // would move them and leave the pointers dangling.
        rows.reserve(table.size());
        std::map<std::pair<QString, QString>, std::vector<Row *>> ofFile; // by album and file
        for (size_t i = titlesOf(table) + 1; i < table.size(); ++i) {
            if (!isOfProduct(table[i]))
                continue; // a total, or nothing
            std::vector<InfoContent> contents;
            for (size_t c = 0; c < columns.size(); ++c)
                contents.push_back({columns[c].name, columns[c].attribute, table[i].value(qsizetype(c) + 2)});
            rows.push_back({i, marksOf(contents)});
            // The keys bring together rows that write the same album or file differently, so that
            // findItems sees all rows of a photograph at once.
            ofFile[{CompareKey(table[i][0]), FileLocation::fromText(table[i][1]).key()}].push_back(&rows.back());
        }
        CsvReport report;
        for (const auto &[place, ofOne] : ofFile) {
            const QStringList &first = table[ofOne.front()->number];
            const std::optional<FolderId> album = Need(DB2_getvFolderID(db, first[0]));
            const std::vector<ItemRecord> items = album
                                                      ? Need(ItemsOfFile(db, *album, FileLocation::fromText(first[1])))
                                                      : std::vector<ItemRecord>();
            findItems(db, ofOne, items);
            for (const Row *row : ofOne) {
                // No item for the file at all means missing; items of which none could be chosen
                // mean open. Neither stops the import.
                if (!row->item)
                    (items.empty() ? report.missing : report.open) +=
                        u"%1行目: %2"_s.arg(row->number + 1).arg(QFileInfo(table[row->number][1]).fileName());
            }
        }

        QStringList wrong; // all of them, else each would be found by another try
        for (size_t r = 0; r < rows.size(); ++r) {
            if (!progress(int(r), int(rows.size())))
                throw CKdException{ErrorCode::Cancelled};
            if (!rows[r].item)
                continue;
            const ItemId item = *rows[r].item;
            const ItemRecord before = Need(DB2_DBGetItem(db, item));
            std::vector<InfoContent> contents;
            // Unset leaves the field as it is, which is what a table without that column gets. An
            // empty cell sets an empty text instead, and so deletes.
            std::optional<QString> spec, comment;
            // Counts a deletion when something was there and the new text is empty, then hands the
            // text on.
            const auto note = [&](const QString &old, const QString &text) {
                report.deleted += text.isEmpty() && !old.isEmpty();
                return text;
            };
            for (size_t c = 0; c < columns.size(); ++c) {
                const auto &[name, attribute] = columns[c];
                const QString text = table[rows[r].number].value(qsizetype(c) + 2);
                if (name == specName && text != before.Spec) {
                    spec = note(before.Spec, text);
                } else if (name == commentName && text != before.Comment) {
                    comment = note(before.Comment, text);
                } else if (!name.isEmpty() && name != specName && name != commentName) {
                    const QString old = Need(DB2_GetInfoItemCon(db, item, name));
                    // Comes before the check of the kind, so that a price in words which the
                    // cabinet has already passes through.
                    if (isUnchanged(old, text, attribute))
                        continue;
                    // Turns "1,200" into "1200" for a number and gives nothing for "five". An
                    // empty cell skips this, as it is valid for every kind. The comparison further
                    // down is with the form that would be stored, so a text that gets shortened is
                    // not a change each time.
                    const std::optional<QString> value = text.isEmpty() ? text : KeptContents(attribute, text);
                    if (!value)
                        wrong += u"%1行目: 「%2」は%3ではありません。"_s.arg(rows[r].number + 1)
                                     .arg(text, InfoKindOf(attribute).name);
                    else if (StoredContents(attribute, *value) != old)
                        contents.push_back({name, attribute, note(old, *value)});
                }
            }
            Need(DB2_EditInfoItemConAll(db, item, contents));
            Need(DB2_infoUpdate(db, item, spec, comment));
            ++report.products;
            report.changed += !contents.empty() || spec || comment;
        }
        // Rows before and after a wrong one have been written by now; failing here undoes them
        // together.
        if (!wrong.isEmpty())
            fail(wrong.join(u'\n'));
        return report;
    });
}

} // namespace album
