/*
 * Reads tables of earlier layouts by a list of wanted fields, and takes apart specification texts
 * with records in them. ForEachRow first asks which columns a table has and fits its query to
 * them, so callers need not know the layout; Rows gathers what it hands out.
 */
#include "albumdb/OldLayout.h"

#include "albumdb/CabinetFile.h"
#include "albumdb/Information.h"

using namespace Qt::StringLiterals;

namespace {

QByteArray quoted(const QString &name)
{
    return '"' + name.toUtf8().replace('"', "\"\"") + '"';
}

} // namespace

void oldlayout::ForEachRow(CKdDatabase &db, const QString &table, const QList<Field> &fields, const QString &order,
                           const std::function<void(const Row &)> &use)
{
    const QStringList present = db.FieldNames(table);
    // A missing table has no field names, and a query on it would fail.
    if (present.isEmpty())
        return;
    QByteArray list, sorting;
    for (const Field &field : fields) {
        QByteArray column = "NULL";
        // The present name is tried first, so it wins in a table that has a former one as well.
        for (const QString &name : QStringList(field.name) + field.formerNames) {
            if (present.contains(name, Qt::CaseInsensitive)) {
                column = quoted(name);
                break;
            }
        }
        // A missing column is left out of the sorting, and the rows then come in no set order.
        if (field.name == order && column != "NULL")
            sorting = " ORDER BY " + column;
        list += (list.isEmpty() ? "" : ", ") + column;
    }
    CKdRecordset rows(db, "SELECT " + list + " FROM " + quoted(table) + sorting);
    while (rows.MoveNext()) {
        Row row;
        for (int i = 0; i < fields.size(); ++i)
            row.insert(fields[i].name, rows.GetFieldValue(i));
        use(row);
    }
}

// Holds the whole result in memory; ForEachRow suits large tables better.
std::vector<oldlayout::Row> oldlayout::Rows(CKdDatabase &db, const QString &table, const QList<Field> &fields,
                                            const QString &order)
{
    std::vector<Row> found;
    ForEachRow(db, table, fields, order, [&](const Row &row) { found.push_back(row); });
    return found;
}

bool oldlayout::IsOlder(const QString &version, const char *than)
{
    return DB2_VerCompare(QString::fromLatin1(than), version) == 1;
}

oldlayout::SpecText oldlayout::SplitSpec(const QString &spec)
{
    SpecText result;
    qsizetype at = spec.indexOf(u'<');
    result.text = spec.left(at < 0 ? spec.size() : at);
    while (at >= 0) {
        const qsizetype close = spec.indexOf(u'>', at);
        // A "<" without its ">" is plain text: "a<b" comes back whole as text, with no record.
        if (close < 0) { // opens no record
            result.text += spec.mid(at);
            break;
        }
        const qsizetype next = spec.indexOf(u'<', close);
        SpecRecord record{spec.mid(at + 1, close - at - 1), InfoText,
                          spec.mid(close + 1, next < 0 ? -1 : next - close - 1)};
        // The kind and its comma are missing in the oldest form.
        if (const auto content = ReadWithKind(record.name, record.value)) {
            record.attribute = content->Attribute;
            record.value = content->Contents;
        }
        // The value under this name belongs to the free text.
        if (record.name == u"スペック"_s)
            result.text += record.value;
        else
            result.records.push_back(record);
        at = next;
    }
    result.text = result.text.trimmed();
    return result;
}
