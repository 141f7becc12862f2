/*
 * A sales plan is kept as 19 texts and seven categories, and is turned into and read from a single
 * line of quoted fields. The same texts fill the names in braces on pages and travel to and from
 * the partner's program as CSV. The amounts don't come from the user's texts: ComputeTotals sorts
 * the board's products into the categories and adds them up.
 */
#include "editor/document/PlanInfo.h"

#include "editor/document/ProductList.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/frames/ProductText.h"
#include "platform/Cp932.h"
#include "platform/Csv.h"
#include "platform/Paths.h"
#include "platform/Text.h"

#include <QDate>
#include <QFile>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// The order is that of the columns, for writing and reading alike: the fifth column is OwnCompany
// both ways. A change here changes the exchanged format.
constexpr int partnerTexts[] = {
    EQUIPPLANINFO::Date,       EQUIPPLANINFO::ManagementNumber, EQUIPPLANINFO::Subject,     EQUIPPLANINFO::Customer1,
    EQUIPPLANINFO::OwnCompany, EQUIPPLANINFO::OwnBranch,        EQUIPPLANINFO::Salesperson,
};

// Which category a product's class belongs to: the first word that is in it.
size_t categoryOf(const QString &productClass)
{
    // The order decides when a class holds several words: with 照明 and 空調 in it, it counts as 1. A
    // class with none of the words ends at 6, the last category; 0 is left to the sum of all.
    const QString words[] = {u"照明"_s, u"換気"_s, u"空調"_s, u"エアリゾート"_s, u"温水器"_s};
    size_t category = 1;
    for (const QString &word : words) {
        if (productClass.contains(word))
            break;
        ++category;
    }
    return category;
}

} // namespace

QString EQUIPPLANINFO::ToText() const
{
    if (IsEmpty())
        return {};
    QString text;
    for (int i = 0; i < TextCount; ++i) // a quote inside would end the field for every reader
        text += u'"' + texts.value(i).replace(u'"', u'＂') + u"\","_s;
    for (const Category &c : categories)
        text += u"\"%1\",\"%2\",\"%3\","_s.arg(c.status).arg(c.amountWithoutTax).arg(c.amountWithTax);
    return text;
}

EQUIPPLANINFO EQUIPPLANINFO::FromText(const QString &text)
{
    EQUIPPLANINFO info;
    QStringList fields;
    for (qsizetype start = 0, end; start < text.size(); start = end + 2) {
        end = text.indexOf(u"\","_s, start + 1); // the quote that opens a field ends none
        if (end < 0)
            break;
        fields.append(text.mid(start + 1, end - start - 1).replace(u'＂', u'"'));
    }
    if (fields.isEmpty())
        return info;
    info.texts = fields.mid(0, TextCount);
    // Shorter lines are filled up to 19 texts; numbers that are absent become 0 below.
    while (info.texts.size() < TextCount)
        info.texts.append(QString());
    for (int i = 0; i < 7; ++i) {
        // Three fields for each category follow the texts: category 0 has fields 19 to 21,
        // category 1 has 22 to 24.
        const int at = TextCount + 3 * i;
        info.categories[size_t(i)] = {fields.value(at).toInt(), fields.value(at + 1).toLongLong(),
                                      fields.value(at + 2).toLongLong()};
    }
    return info;
}

void EQUIPPLANINFO::FillField(QString &form, const QString &name, const QString &value)
{
    // A value with a title of its own takes the 様 of the form away with the name. The plain
    // replacement afterwards serves names that stand without 様.
    static const QRegularExpression titled(u"(?:様|御中|殿)$"_s);
    if (value.contains(titled))
        form.replace(QRegularExpression(QRegularExpression::escape(name) + u" ?様"_s), value);
    form.replace(name, value);
}

QString EQUIPPLANINFO::FillIn(QString form) const
{
    const QDate date = ReadDate(texts.value(Date));
    // Owner and first customer stand in for each other when one is empty. A date that cannot be
    // read is shown as it was typed, and circles mark what is still unknown.
    for (const auto &[name, value, unknown] :
         {std::tuple{u"{得意先}"_s, GetCustomer(), u"○○ ○○"_s},
          {u"{施主}"_s, texts.value(texts.value(Owner).isEmpty() ? Customer1 : Owner), u"○○"_s},
          {u"{件名}"_s, texts.value(Subject), u"○○○○"_s},
          {u"{日付}"_s, date.isValid() ? date.toString(u"yyyy年M月d日"_s) : texts.value(Date), u"○年○月○日"_s},
          {u"{管理番号}"_s, texts.value(ManagementNumber), u"○○○○"_s},
          {u"{自社名}"_s, texts.value(OwnCompany), u"○○○○株式会社"_s},
          {u"{支店}"_s, texts.value(OwnBranch), u"○○店"_s},
          {u"{担当者}"_s, texts.value(Salesperson), u"○○"_s}})
        FillField(form, name, value.isEmpty() ? unknown : value);
    return form;
}

void EQUIPPLANINFO::ComputeTotals(const CMultiDoc &board)
{
    std::array<QList<ListedProduct>, std::tuple_size_v<decltype(categories)>> rows;
    for (const ListedProduct &row : ListProducts(board)) {
        // Each product counts twice, in the sum of all and in its own category. Categories without
        // products get 0, so old amounts don't linger; the status is left alone.
        rows[0] += row;
        rows[categoryOf(row.frame->GetGuideInfo().GetValue(ProductKey::Category))] += row;
    }
    for (size_t i = 0; i < rows.size(); ++i) {
        const ProductTotals sum = AddUp(rows[i]);
        categories[i].amountWithTax = sum.withTax;
        categories[i].amountWithoutTax = sum.withoutTax;
    }
}

QString EQUIPPLANINFO::FormatExportFields() const
{
    QStringList fields;
    for (const int i : partnerTexts)
        fields += texts.value(i);
    return ToCsvLine(fields);
}

Result<> EQUIPPLANINFO::ReadPartnerHandOver(const QString &path)
{
    QFile file(path);
    constexpr qint64 largest = 100'000; // it holds two lines
    if (!OpenToRead(file))
        return Error(ErrorCode::CannotOpen, file.errorString());
    const CsvTable lines = ParseCsv(Cp932::decode(file.read(largest)), u',');
    if (lines.size() < 2 || !lines[0][0].contains(u"TESSARO-Vm5→KT4"_s))
        return Error(17); // another kind of file
    // Only now is the plan touched, so a refused file leaves it as it was. The twelve texts that
    // the partner doesn't send become empty.
    texts = QStringList(TextCount);
    for (qsizetype i = 0; i < qsizetype(std::size(partnerTexts)); ++i)
        texts[partnerTexts[i]] = lines[1].value(i);
    return {};
}
