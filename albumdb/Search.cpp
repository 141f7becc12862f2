/*
 * Turns search conditions into one SQL query over the items of some albums, and writes query
 * results as CSV. Each condition becomes a Clause: comparison builds the test for its kind of
 * field, clauseOf adds negation and the way to the information values, and SearchItems joins them
 * all. What the user typed never enters the SQL text but travels beside it as values.
 */
#include "albumdb/Search.h"

#include "albumdb/Store.h"
#include "imaging/Picture.h"
#include "platform/CompareKey.h"
#include "platform/Cp932.h"
#include "platform/Csv.h"
#include "platform/WriteFile.h"

using namespace Qt::StringLiterals;

namespace {

// A piece of SQL and the values of its "?".
struct Clause
{
    // There must be as many "?" as values, in the same order; joined keeps both in step.
    QByteArray sql;
    QVariantList values;
};

// Adds no brackets, so callers put them where AND and OR could mix.
Clause joined(const Clause &a, const QByteArray &word, const Clause &b)
{
    return {a.sql + word + b.sql, a.values + b.values};
}

// GLOB tells capitals from small letters, so the column is folded before it meets the pattern.
Clause textClause(const QByteArray &column, const QVariant &value)
{
    return {"fold(" + column + ") GLOB ?", {ComparePattern(value.toString())}};
}

// The names that one format has among files.
Clause formatClause(const QVariant &value)
{
    static const QStringList twins[] = {{u"mpg"_s, u"mpeg"_s}, {u"htm"_s, u"html"_s}};
    QStringList names = CompareKey(value.toString()).split(u';');
    // Runs over a copy, because names grows inside the loop.
    for (const QString &name : QStringList(names))
        if (const PictureKind kind = picture::kindByExtension(u"x."_s + name); kind != PictureKind::Unknown)
            names += picture::extensionsOf(kind).replaceInStrings(u"."_s, QString());
    // "mpg" finds "mpeg" files as well, and the other way round. Names may end up in the list
    // twice, which changes nothing for IN.
    for (const QStringList &pair : twins) {
        if (names.contains(pair[0]) || names.contains(pair[1]))
            names += pair;
    }
    QVariantList values;
    QByteArray marks;
    for (const QString &name : names) {
        values << name;
        marks += marks.isEmpty() ? "?" : ", ?";
    }
    return {"fold(Extension) IN (" + marks + ")", values};
}

// Values that have an order: the column, compared with the one or two given ones.
Clause rangeClause(const QByteArray &column, const tagCONDITION &condition, const QVariant &low1, const QVariant &high1,
                   const QVariant &low2, const QVariant &high2)
{
    // low and high are the two ends of one given value: the first and last millisecond of a day,
    // or twice the same number, where BETWEEN means equal. AtMost takes high1 so that the whole
    // day is included, and Range goes from the start of the first value to the end of the second.
    // Not arrives here as a plain comparison; clauseOf negates it.
    const Clause first{column + " BETWEEN ? AND ?", {low1, high1}};
    switch (condition.code) {
    case SearchOperator::Or:
        return joined(first, " OR ", {column + " BETWEEN ? AND ?", {low2, high2}});
    case SearchOperator::AtLeast:
        return {column + " >= ?", {low1}};
    case SearchOperator::AtMost:
        return {column + " <= ?", {high1}};
    case SearchOperator::Range:
        return {column + " BETWEEN ? AND ?", {low1, high2}};
    default:
        return first;
    }
}

QVariant dayStart(const QVariant &value)
{
    // In local time, as milliseconds since 1970, to be compared with Stamp.
    return value.toDate().startOfDay().toMSecsSinceEpoch();
}

QVariant dayEnd(const QVariant &value)
{
    return value.toDate().endOfDay().toMSecsSinceEpoch();
}

QVariant dayText(const QVariant &value)
{
    // With the year first and fixed widths, the order of the texts is that of the days:
    // "2024/01/05" comes before "2024/01/10".
    return value.toDate().toString(u"yyyy/MM/dd"_s);
}

Clause comparison(const tagCONDITION &condition)
{
    const auto eitherText = [&](auto clause) {
        return condition.code == SearchOperator::Or ? joined(clause(condition.value1), " OR ", clause(condition.value2))
                                                    : clause(condition.value1);
    };
    const auto ofColumn = [](const QByteArray &column) {
        // The column is captured by value, since the returned function outlives the argument.
        return [column](const QVariant &value) { return textClause(column, value); };
    };
    const auto range = [&](const QByteArray &column, auto low, auto high) {
        return rangeClause(column, condition, low(condition.value1), high(condition.value1), low(condition.value2),
                           high(condition.value2));
    };
    const auto number = [](const QVariant &value) { return QVariant(value.toDouble()); };
    const auto whole = [](const QVariant &value) { return QVariant(value.toLongLong()); };
    switch (condition.kind) {
    case FieldKind::Filename: // "lamp.jpg" too
        return eitherText([](const QVariant &value) {
            return textClause(value.toString().contains(u'.') ? "Filename || '.' || Extension" : "Filename", value);
        });
    case FieldKind::Format:
        return eitherText(formatClause);
    case FieldKind::Spec:
        return eitherText(ofColumn("Spec"));
    case FieldKind::Comment:
        return eitherText(ofColumn("Comment"));
    case FieldKind::FileSize:
        // The size is stored in two halves of 32 bits: upper 1 and lower 0 make 4,294,967,296
        // bytes.
        return range("(FileSizeUpper << 32 | FileSize)", whole, whole);
    case FieldKind::Bpp:
        return range("Bpp", whole, whole);
    case FieldKind::Stamp:
        return range("Stamp", dayStart, dayEnd);
    case FieldKind::InfoText:
        return eitherText(ofColumn("Contents"));
    case FieldKind::InfoNumber:
        // "オープン価格" is neither above nor below any price.
        return range("iif(Contents GLOB '*[^-0-9.,]*', NULL, CAST(replace(Contents, ',', '') AS REAL))", number,
                     number);
    case FieldKind::InfoDate:
        return range("Contents", dayText, dayText);
    }
    return {"false", {}};
}

Clause clauseOf(const tagCONDITION &condition)
{
    Clause clause = comparison(condition);
    // The brackets hold an OR inside its own condition. For information, NOT applies to the stored
    // value, so items without a value in that field are not found.
    clause.sql = (condition.code == SearchOperator::Not ? "NOT (" : "(") + clause.sql + ")";
    // Relies on InfoText, InfoNumber and InfoDate standing together in FieldKind.
    if (condition.kind < FieldKind::InfoText || condition.kind > FieldKind::InfoDate)
        return clause;
    // Two brackets stay open here, around the whole and after IN; they are closed once the
    // comparison has been added. The field's name is the first value, as its "?" comes first.
    const Clause field{
        "(itemID IN (SELECT itemID FROM InfoContents WHERE infoID = (SELECT infoID FROM InfoItem WHERE InfoKey = ?)",
        {CompareKey(condition.fieldName)}};
    clause = joined(field, " AND ", clause);
    clause.sql += "))";
    return clause;
}

QString cell(const QVariant &value, const QString &field)
{
    QString text = value.toString();
    // A stamp is written as local time, and binary data leaves its cell empty.
    if (field == "Stamp"_L1 && !value.isNull())
        text = QDateTime::fromMSecsSinceEpoch(value.toLongLong()).toString(u"yyyy/MM/dd HH:mm:ss"_s);
    else if (value.typeId() == QMetaType::QByteArray)
        text.clear();
    return ToCsvCell(text);
}

} // namespace

Result<ItemIds> SearchItems(CKdDatabase &db, const FolderIds &albums, const std::vector<tagCONDITION> &conditions,
                            const Progress &progress)
{
    return Answer([&] {
        store::Steps steps(progress, 1, {&db});
        Clause all;
        // The first condition's connector is not used. No brackets are set between conditions, so
        // AND binds before OR: a OR b AND c means a OR (b AND c).
        for (const tagCONDITION &condition : conditions)
            all = all.sql.isEmpty() ? clauseOf(condition)
                                    : joined(all, condition.connector == 1 ? " OR " : " AND ", clauseOf(condition));
        // Without conditions, every item of the albums that is not discarded is found.
        if (all.sql.isEmpty())
            all.sql = "true";
        ItemIds found;
        // The albums go in as one JSON list, so a single "?" serves any number of them; it stands
        // before those of the conditions, and so does its value.
        CKdRecordset rows(
            db,
            "SELECT itemID FROM Item WHERE vFolderID IN (SELECT value FROM json_each(?)) AND SelectFlag = 0 AND (" +
                all.sql + ") ORDER BY itemID",
            store::List(albums), all.values);
        while (rows.MoveNext())
            found.push_back(rows.Get<ItemId>(0));
        steps.Next();
        return found;
    });
}

Result<int> DB2_ExportRecordsetToCSV(CKdRecordset &rows, const QString &filePath)
{
    return Answer([&] {
        // The plain names are kept beside the titles because cell recognises the stamp by its
        // field name.
        QStringList names, titles;
        for (int i = 0; i < rows.GetFieldCount(); ++i) {
            names << rows.GetFieldName(i);
            titles << ToCsvCell(names.last());
        }
        QString text = titles.join(u',') + "\r\n"_L1;
        int count = 0;
        for (; rows.MoveNext(); ++count) {
            QStringList cells;
            for (int i = 0; i < names.size(); ++i)
                cells << cell(rows.GetFieldValue(i), names[i]);
            text += cells.join(u',') + "\r\n"_L1;
        }
        // The text is complete before anything is written, so a query that fails midway creates no
        // file. The count leaves out the title line.
        if (const Result<> written = WriteFile(filePath, EncodeText(text)); !written)
            store::Fail(ErrorCode::CannotWrite, written.error().text);
        return count;
    });
}
