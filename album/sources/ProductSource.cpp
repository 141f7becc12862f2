#include "album/sources/ProductSource.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/InfoCsv.h"
#include "platform/CompareKey.h"
#include "platform/Text.h"

#include <QCollator>
#include <QDir>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// How lists call what the dictionary knows.
const std::pair<QString, QString> columnNames[] = {
    {u"name"_s, u"品名"_s},           {u"商品名"_s, u"品名"_s}, {u"number"_s, u"品番"_s}, {u"maker"_s, u"メーカー名"_s},
    {u"メーカー"_s, u"メーカー名"_s}, {u"price"_s, u"価格"_s},  {u"room"_s, u"部屋"_s},
};

QString listIn(const QString &folder)
{
    return QDir(folder).entryList({u"*.csv"_s, u"*.tsv"_s}, QDir::Files, QDir::Name).value(0);
}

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

QStringList filesIn(const QString &folder)
{
    QStringList names = QDir(folder).entryList(QDir::Files);
    names.removeIf([](const QString &name) { return !KindOf(name); });
    QCollator inOrder;
    inOrder.setNumericMode(true);
    std::sort(names.begin(), names.end(), inOrder);
    return names;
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
    const QString list = listIn(folder);
    if (list.isEmpty())
        return false;
    const Result<CsvTable> table = ReadCsv(QDir(folder).filePath(list));
    return table && !table->rows.empty() && fileColumn(table->rows.front()) >= 0;
}

Result<std::vector<Product>> ListSource::Read(const QString &folder) const
{
    const Result<CsvTable> table = ReadCsv(QDir(folder).filePath(listIn(folder)));
    if (!table)
        return table.error();
    const QStringList &header = table->rows.front();
    const int file = fileColumn(header);
    QStringList unlisted = filesIn(folder);
    std::vector<Product> products;
    for (size_t row = 1; row < table->rows.size(); ++row) {
        const QStringList &values = table->rows[row];
        const QString name = TrimSpaces(values.value(file));
        // A list names files beside it, nothing elsewhere.
        if (name.isEmpty() || QFileInfo(name).fileName() != name || !KindOf(name) || !QDir(folder).exists(name))
            continue;
        unlisted.removeAll(name);
        Product product{QDir(folder).filePath(name)};
        for (int i = 0; i < std::min(header.size(), values.size()); ++i) {
            QString title = TrimSpaces(header[i]);
            for (const auto &[foreign, own] : columnNames)
                title = SameText(title, foreign) ? own : title;
            const bool number = title.endsWith(u"価格"_s) && IsValidNumberText(values[i]);
            if (SameText(title, u"スペック"_s))
                product.spec = values[i];
            else if (SameText(title, u"コメント"_s))
                product.comment = values[i];
            else if (i != file && !title.isEmpty() && !values[i].isEmpty())
                product.contents.push_back({title, number ? InfoNumber : InfoText, values[i]});
        }
        products.push_back(product);
    }
    for (const QString &name : unlisted)
        products.push_back({QDir(folder).filePath(name)});
    return products;
}

std::vector<std::unique_ptr<ProductSource>> AllSources()
{
    std::vector<std::unique_ptr<ProductSource>> sources;
    sources.push_back(std::make_unique<ListSource>());
    sources.push_back(std::make_unique<FolderSource>());
    return sources;
}

} // namespace album
