/*
 * Joins the files of a folder with the rows of a price list that lies beside them. The folder is
 * read first, so that a list can be judged by whether it names files that are really there. Rows
 * of the chosen list become products in the list's order, and files without a row follow in sorted
 * order. Without a fitting list, the sorted files alone are the result.
 */
#include "album/cabinet/ProductList.h"

#include "album/cabinet/FileKinds.h"
#include "platform/CompareKey.h"
#include "platform/Csv.h"
#include "platform/Each.h"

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

// The names are tried in order of preference, whatever the order of the columns: "画像,ファイル名" gives
// 1, because ファイル名 is looked for first. -1 marks a row that is no header.
int fileColumn(const QStringList &header)
{
    for (const QString &name : {u"ファイル名"_s, u"ファイル"_s, u"画像"_s, u"file"_s}) {
        for (int i = 0; i < header.size(); ++i) {
            if (SameText(header[i].trimmed(), name))
                return i;
        }
    }
    return -1;
}

// A name that the list uses itself is given to no other column.
QStringList titlesOf(const QStringList &header)
{
    auto titles = Each<QStringList>(header, [](const QString &title) { return title.trimmed(); });
    const auto find = [&titles](const QString &name) {
        return std::ranges::find_if(titles, [&](const QString &title) { return SameText(title, name); });
    };
    // A renaming counts for the next ones: in "name,商品名" the first becomes 品名, and 商品名 then keeps
    // its title because 品名 is taken.
    for (const auto &[foreign, own] : columnNames) {
        if (const auto title = find(foreign); title != titles.end() && find(own) == titles.end())
            *title = own;
    }
    return titles;
}

using FilesByKey = std::map<QString, QString>; // lists may say "A1.jpg" for "a1.JPG"

// The newest one that names files beside it, from its titles on: last year's prices often lie there, too. Empty without
// one.
CsvTable listIn(const QDir &folder, const FilesByKey &files)
{
    for (const QString &name : folder.entryList({u"*.csv"_s, u"*.tsv"_s}, QDir::Files, QDir::Time)) {
        CsvTable table = ReadCsv(folder.filePath(name)).value_or({});
        // Cuts off what stands above the header. Without a header the table becomes empty, and
        // any_of below is then false without ever using the column -1.
        table.erase(table.begin(),
                    std::ranges::find_if(table, [](const QStringList &row) { return fileColumn(row) >= 0; }));
        const int file = table.empty() ? -1 : fileColumn(table.front());
        if (std::ranges::any_of(
                table, [&](const QStringList &row) { return files.contains(CompareKey(row.value(file).trimmed())); }))
            return table;
    }
    return {};
}

} // namespace

std::vector<Product> ProductsIn(const QString &path)
{
    const QDir folder(path);
    QStringList names = folder.entryList(QDir::Files);
    names.removeIf([](const QString &name) { return !KindOf(name); });
    std::ranges::sort(names, ComesBefore);
    FilesByKey known;
    for (const QString &name : names)
        known[CompareKey(name)] = name;

    std::vector<Product> products;
    const CsvTable table = known.empty() ? CsvTable() : listIn(folder, known);
    const QStringList titles = table.empty() ? QStringList() : titlesOf(table.front());
    // Renaming touches no title of a file column, so this index fits the raw rows, too.
    const int file = fileColumn(titles);
    const QSet<QString> there(names.begin(), names.end());
    QSet<QString> listed;
    for (const QStringList &values : table) {
        const QString name = values.value(file).trimmed();
        const auto found = known.find(CompareKey(name));
        if (found == known.end()) // a list names files beside it, nothing elsewhere
            continue;
        // An exact spelling wins over one that merely has the same key. The set holds a file once,
        // but a second row for it still makes a second product.
        const QString &own = *listed.insert(there.contains(name) ? name : found->second);
        Product &product = products.emplace_back(folder.filePath(own));
        // Rows may be shorter or longer than the header. Cells without a title or a value are left
        // out of the contents.
        for (int i = 0; i < std::min(titles.size(), values.size()); ++i) {
            const QString &title = titles[i];
            if (SameText(title, u"スペック"_s))
                product.spec = values[i];
            else if (SameText(title, u"コメント"_s))
                product.comment = values[i];
            else if (i != file && !title.isEmpty() && !values[i].isEmpty())
                product.contents.push_back({title, title.endsWith(u"価格"_s) ? InfoNumber : InfoText, values[i]});
        }
    }
    for (const QString &name : names) {
        if (!listed.contains(name))
            products.emplace_back(folder.filePath(name));
    }
    return products;
}

} // namespace album
