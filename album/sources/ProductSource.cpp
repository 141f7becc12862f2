/*
 * Turns a folder into products, with data from a CSV or TSV list in it where one fits. ListSource
 * picks the list, matches its rows to the files in the folder and adds the files that no row
 * names; without a list it reads as FolderSource does. Nothing is kept between calls, so Knows and
 * Read each look for the list again.
 */
#include "album/sources/ProductSource.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/InfoCsv.h"
#include "platform/CompareKey.h"
#include "platform/Text.h"

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// How lists call what the dictionary knows.
const std::pair<QString, QString> columnNames[] = {
    {u"name"_s, u"品名"_s},           {u"商品名"_s, u"品名"_s}, {u"number"_s, u"品番"_s}, {u"maker"_s, u"メーカー名"_s},
    {u"メーカー"_s, u"メーカー名"_s}, {u"price"_s, u"価格"_s},  {u"room"_s, u"部屋"_s},
};

// The order of the names counts before the order of the columns: with "画像" in column 0 and "ファイル名"
// in column 1 the result is 1. Gives -1 when no column names files.
int fileColumn(const QStringList &header)
{
    for (const QString &name : {u"ファイル名"_s, u"ファイル"_s, u"画像"_s, u"file"_s}) {
        for (int i = 0; i < header.size(); ++i) {
            if (SameText(TrimSpaces(header[i]), name))
                return i;
        }
    }
    return -1;
}

// A name that the list uses itself is given to no other column.
QStringList titlesOf(const QStringList &header)
{
    // Titles keep the places of the header, so an index fits both. With "name" and "商品名" in one
    // list, "name" becomes "品名" first and "商品名" then stays as it is.
    QStringList titles;
    for (const QString &title : header)
        titles += TrimSpaces(title);
    const auto find = [&titles](const QString &name) {
        return std::find_if(titles.begin(), titles.end(), [&](const QString &title) { return SameText(title, name); });
    };
    for (const auto &[foreign, own] : columnNames) {
        if (const auto title = find(foreign); title != titles.end() && find(own) == titles.end())
            *title = own;
    }
    return titles;
}

QStringList filesIn(const QString &folder)
{
    QStringList names = QDir(folder).entryList(QDir::Files);
    names.removeIf([](const QString &name) { return !KindOf(name); });
    std::ranges::sort(names, ComesBefore);
    return names;
}

std::map<QString, QString> filesByKey(const QString &folder) // lists may say "A1.jpg" for "a1.JPG"
{
    // Where two names differ only in what the key ignores, the later one in the sorted order
    // stays.
    std::map<QString, QString> files;
    for (const QString &name : filesIn(folder))
        files[CompareKey(name)] = name;
    return files;
}

// The newest one that names files beside it: last year's prices often lie there, too. Empty without one.
CsvTable listIn(const QString &folder)
{
    const std::map<QString, QString> files = filesByKey(folder);
    // QDir::Time puts the newest first. A list that cannot be read counts as empty and is passed
    // over, as is one without a file column or with no row that names a file here.
    for (const QString &name : QDir(folder).entryList({u"*.csv"_s, u"*.tsv"_s}, QDir::Files, QDir::Time)) {
        CsvTable table = ReadCsv(QDir(folder).filePath(name)).value_or({});
        const int file = table.empty() ? -1 : fileColumn(table.front());
        if (file >= 0 && std::any_of(table.begin() + 1, table.end(), [&](const QStringList &row) {
                return files.contains(CompareKey(TrimSpaces(row.value(file))));
            }))
            return table;
    }
    return {};
}

} // namespace

Result<std::vector<Product>> FolderSource::Read(const QString &folder) const
{
    std::vector<Product> products;
    for (const QString &name : filesIn(folder))
        products.push_back({QDir(folder).filePath(name)});
    return products;
}

bool ListSource::Knows(const QString &folder) const
{
    return !listIn(folder).empty();
}

Result<std::vector<Product>> ListSource::Read(const QString &folder) const
{
    const CsvTable table = listIn(folder);
    // The list may have gone or changed since Knows() found it.
    if (table.empty())
        return FolderSource().Read(folder);
    const int file = fileColumn(table.front());
    const QStringList titles = titlesOf(table.front()), files = filesIn(folder);
    const std::map<QString, QString> known = filesByKey(folder);
    QSet<QString> listed;
    std::vector<Product> products;
    for (size_t row = 1; row < table.size(); ++row) {
        const QStringList &values = table[row];
        const QString name = TrimSpaces(values.value(file));
        const auto found = known.find(CompareKey(name));
        if (found == known.end()) // a list names files beside it, nothing elsewhere
            continue;
        // The exact spelling wins, as two files may share a key; otherwise the file's own spelling
        // replaces that of the list.
        Product product{QDir(folder).filePath(files.contains(name) ? name : found->second)};
        // Only keeps the file out of the rest below: two rows with one file still give two
        // products.
        listed += product.file;
        // Rows may be shorter or longer than the header; values without a title are dropped.
        for (int i = 0; i < std::min(titles.size(), values.size()); ++i) {
            const QString &title = titles[i];
            // These two have fields of their own. Other columns become contents, without the file
            // column and empty values. "販売価格" ends with "価格" and so becomes a number, as does
            // "price" once titlesOf has renamed it.
            if (SameText(title, u"スペック"_s))
                product.spec = values[i];
            else if (SameText(title, u"コメント"_s))
                product.comment = values[i];
            else if (i != file && !title.isEmpty() && !values[i].isEmpty())
                product.contents.push_back({title, title.endsWith(u"価格"_s) ? InfoNumber : InfoText, values[i]});
        }
        products.push_back(product);
    }
    for (const QString &name : files) {
        if (const QString path = QDir(folder).filePath(name); !listed.contains(path))
            products.push_back({path});
    }
    return products;
}

std::vector<std::unique_ptr<ProductSource>> AllSources()
{
    // FolderSource knows every folder, so it must stay last or no list would be used.
    std::vector<std::unique_ptr<ProductSource>> sources;
    sources.push_back(std::make_unique<ListSource>());
    sources.push_back(std::make_unique<FolderSource>());
    return sources;
}

} // namespace album
