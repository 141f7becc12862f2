#pragma once

#include "editor/document/ProductList.h"
#include "platform/Result.h"

#include <QByteArray>

class QWidget;
struct EQUIPPLANINFO;

// The products as a table for spreadsheets.
QByteArray MakeProductCsv(const QList<ListedProduct> &rows);
// The same table for the partner's program, below its mark and the plan's texts. Lost: characters that it cannot hold.
QByteArray MakeVm5File(const EQUIPPLANINFO &plan, QList<ListedProduct> rows, bool *lost = nullptr);

// A workbook for spreadsheets (.xlsx) from the parts that lie in a folder. Names in braces, such as {件名}, give way to
// what they stand for, and the row with {品番} is there for each product.
Result<QByteArray> MakeEstimate(const QString &form, const EQUIPPLANINFO &plan, const QList<ListedProduct> &rows);

// Both ask for the file, which is proposed in the folder. The table may be of one page; then it is shown or an estimate
// is opened when the user wants that. It is a spreadsheet of the folder, or made from the form that came along.
void SaveProductCsvWithDialog(const CMultiDoc &board, const CDrawDoc *current, const QString &folder, QWidget *parent);
void ExportVm5File(const CMultiDoc &board, const QString &folder, QWidget *parent);
