#pragma once

#include "editor/document/ProductList.h"

#include <QByteArray>

class QWidget;
struct EQUIPPLANINFO;

// The products as a table for spreadsheets.
QByteArray MakeProductCsv(const QList<ListedProduct> &rows);
// The same table for the partner's program, below its mark and the plan's texts.
QByteArray MakeVm5File(const EQUIPPLANINFO &plan, const QList<ListedProduct> &rows);

// Both ask for the file, which is proposed in the folder. The table may be of one page; then it is shown or an estimate
// is opened when the user wants that. Estimates are spreadsheets in the folder of templates.
void SaveProductCsvWithDialog(const CMultiDoc &board, const CDrawDoc *current, const QString &folder, QWidget *parent);
void ExportVm5File(const CMultiDoc &board, const QString &folder, QWidget *parent);
