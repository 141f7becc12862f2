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
    bool sameCabinet = true;
    QStringList missingAlbums = {};
};
Result<CsvCheck> CheckCsv(CKdDatabase &db, const CsvTable &table);

// Adds information items that the cabinet lacks; those that the table lacks keep their contents, and so do the items
// that it does not name. Gives the number of items written.
Result<int> ImportCsv(CKdDatabase &db, const CsvTable &table, const Progress &progress = {});

} // namespace album
