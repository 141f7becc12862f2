#pragma once

#include "albumdb/InfoDatabases.h"
#include "platform/Csv.h"

namespace album {

// The information of all items as a table for spreadsheet programs, and back. A round trip changes nothing.
// Columns: アルバムパス名, ファイル名, "品番(文字)" and the like, スペック(文字), コメント(文字).

// Code page 932 as long as every character fits, else UTF-8 with its mark.
Result<int> ExportCsv(CKdDatabase &db, const QString &path, const Progress &progress = {}); // number of items

// What the user should decide before a table is taken in.
struct CsvCheck
{
    QString otherCabinet = {}; // whose table it is, when it is not that of this one
    QStringList missingAlbums = {};
    int rows = 0; // that tell of a product: totals and empty ones do not
};
// Fails with a text for the user when the table cannot be taken in.
Result<CsvCheck> CheckCsv(CKdDatabase &db, const CsvTable &table,
                          const std::vector<DictionaryItemRecord> &dictionary = {});

struct CsvReport
{
    int products = 0, changed = 0; // whose row was found; of these, with other information than before
    int deleted = 0;               // information that was there and has an empty cell now
    QStringList missing = {};      // rows of files that the cabinet lacks
    QStringList open = {};         // rows that may be about several products of one photograph
};
// Adds information items that the cabinet lacks; those that the table lacks keep their contents, and so do the items
// that it does not name.
Result<CsvReport> ImportCsv(CKdDatabase &db, const CsvTable &table, const Progress &progress = {});

} // namespace album
