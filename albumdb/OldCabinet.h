#pragma once

#include "albumdb/Types.h"

#include <QMap>

// What all readers of earlier layouts need: tables whose fields had other names, or were not there yet.

namespace oldlayout {

// The rows of a table with the fields asked for, whichever of their names it has; a field that it lacks reads as
// nothing. No table: no rows.
struct Field
{
    QString name; // under which the row gives it
    QStringList formerNames = {};
};
using Row = QMap<QString, QVariant>;
void ForEachRow(CKdDatabase &db, const QString &table, const QList<Field> &fields, const QString &order,
                const std::function<void(const Row &)> &use);
std::vector<Row> Rows(CKdDatabase &db, const QString &table, const QList<Field> &fields, const QString &order = {});

bool IsOlder(const QString &version, const char *than);

// One record of a specification as items kept them before information items were tables: "<name>0,value".
struct SpecRecord
{
    QString name;
    int attribute = InfoText;
    QString value;
};
struct SpecText
{
    QString text; // what is no record: the free text
    std::vector<SpecRecord> records;
};
SpecText SplitSpec(const QString &spec);

} // namespace oldlayout

// Fills an empty cabinet of the present layout from the tables of an earlier one, whose version decides what their
// texts mean. Albums, information items and categories of equal names become one; rows that hang on nothing stay out.
void FillFromOldCabinet(CKdDatabase &old, const QString &version, CKdDatabase &cabinet, const Progress &progress);
