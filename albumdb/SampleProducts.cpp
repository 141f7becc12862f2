/*
 * Reads the list of sample products, a UTF-8 table with tabs between its columns, into records
 * with their information ready for a cabinet. A list that cannot be read is an error, while a line
 * with too few columns is only passed over.
 */
#include "albumdb/SampleProducts.h"

#include "platform/Folders.h"
#include "platform/WriteFile.h"

using namespace Qt::StringLiterals;

// Each maker makes one kind of thing.
static QString kindOf(const QString &maker)
{
    // Any maker not named here falls to the last kind.
    return maker == u"北町照明"_s           ? u"照明器具"_s
           : maker == u"森の木工房"_s       ? u"家具"_s
           : maker == u"港キッチン"_s       ? u"水まわり"_s
           : maker == u"織音テキスタイル"_s ? u"ファブリック"_s
                                            : u"庭と緑"_s;
}

Result<std::vector<SampleProduct>> ReadSampleProducts()
{
    const Result<QByteArray> list = ReadFile(Folders::data(u"catalogue/catalogue.tsv"_s));
    if (!list)
        return list.error();
    std::vector<SampleProduct> products;
    // The first line holds the headings.
    for (const QString &line : QString::fromUtf8(*list).split(u'\n', Qt::SkipEmptyParts).mid(1)) {
        // The order of the columns in the list; Count, 6, is the least that a line must have.
        enum { File, Name, Number, Maker, Price, Room, Count };
        const QStringList fields = line.split(u'\t');
        if (fields.size() < Count)
            continue;
        // The list names its photographs relative to its own folder. Room and kind appear twice,
        // as fields of the record and among its contents.
        products.push_back({Folders::data(u"catalogue/"_s + fields[File]),
                            fields[Room],
                            kindOf(fields[Maker]),
                            {{u"品名"_s, InfoText, fields[Name]},
                             {u"品番"_s, InfoText, fields[Number]},
                             {u"メーカー名"_s, InfoText, fields[Maker]},
                             {u"価格"_s, InfoNumber, fields[Price]},
                             {u"部屋"_s, InfoText, fields[Room]},
                             {u"分類"_s, InfoText, kindOf(fields[Maker])}}});
    }
    return products;
}
