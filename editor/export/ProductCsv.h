#pragma once

#include <QByteArray>
#include <QString>

class CDrawDoc;
class CDrawObjList;
class CMultiDoc;
class QWidget;

// The products of frames as a table for spreadsheets, in the code page that they expect: maker, number, name, room,
// quantity and prices with and without tax.
QByteArray MakeProductCsv(const CDrawObjList &frames);

// Asks for the pages and the file, which is proposed in the folder; then shows the table or opens an estimate when the
// user wants that. Estimates are spreadsheets in the folder of templates.
void SaveProductCsvWithDialog(const CMultiDoc &board, const CDrawDoc *current, const QString &folder, QWidget *parent);
