#pragma once

#include "albumdb/Types.h"

#include <QVariant>

enum class FieldKind {
    Filename = 0,
    Format = 1, // extensions separated by ";"
    FileSize = 3,
    Stamp = 5,
    InfoText = 6,
    InfoNumber = 7,
    InfoDate = 8,
    Spec = 9,
    Comment = 10,
    Bpp = 11,
};
enum class SearchOperator { Equal = 0, Not = 2, Or = 3, AtLeast = 4, AtMost = 5, Range = 6 };

// One row of the search dialog. Texts are found anywhere in the field; "*", "?" and "#" in them are wildcards.
struct tagCONDITION
{
    FieldKind kind = FieldKind::Filename;
    QString fieldName = {}; // of information items
    QVariant value1 = {};
    SearchOperator code = SearchOperator::Equal;
    QVariant value2 = {}; // of Or and Range
    int connector = -1;   // to the conditions before it: 1 "または", else "かつ", which binds closer
};

// The live items of these albums that fulfil the conditions.
Result<ItemIds> SearchItems(CKdDatabase &db, const FolderIds &albums, const std::vector<tagCONDITION> &conditions,
                            const Progress &progress = {});

// Writes the rows that are left, under a line of field names, and gives their number.
Result<int> DB2_ExportRecordsetToCSV(CKdRecordset &rows, const QString &filePath);
