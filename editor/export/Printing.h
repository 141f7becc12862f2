#pragma once

#include "editor/export/PageExport.h"
#include "platform/Result.h"

#include <QList>
#include <QSizeF>

class CDrawDoc;
class CMultiDoc;
class QPageLayout;
class QPainter;
class QPrinter;
class QWidget;

// How pages come onto sheets.
struct PrintLayout
{
    bool fitToPaper = true;    // reduces a page that is larger than the sheet, never enlarges
    int columns = 1, rows = 1; // sheets that one page is spread over, with an overlap to join them by
    bool ownPaper = true;      // each sheet is as large as its page; else the printer's paper, turned like the page

    bool IsSplit() const { return columns * rows > 1; }
};

// One sheet of paper and what of a page lies on it.
struct PrintSheet
{
    const CDrawDoc *page = nullptr;
    QSizeF size; // 0.1 mm
    int column = 0, row = 0;
};
QList<PrintSheet> MakeSheets(const QPageLayout &printer, const QList<const CDrawDoc *> &pages,
                             const PrintLayout &layout);
// In 0.1 mm from the sheet's corner.
void PaintSheet(QPainter &painter, const PrintSheet &sheet, const PrintLayout &layout);

// Prints pages as they lie in the board, which stays untouched. Progress is told in per cent.
Result<> printBoard(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout = {},
                    const ExportProgress &progress = {});

// The same into the printer's PDF file, which is there whole or stays as it was.
Result<> PrintIntoFile(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout = {},
                       const ExportProgress &progress = {});

// Pages that printing takes: no master pages, and none that are marked as not printing.
QList<const CDrawDoc *> PrintingPages(const CMultiDoc &board);

// Asks for printer, pages and layout, then prints. Without a printer a PDF is offered. Answers what was done, for the
// status bar; "" for nothing.
QString PrintWithDialog(CMultiDoc &board, const CDrawDoc *current, QWidget *parent);

// The paper that a page would be printed on now: the layout tells whether it is the page's own.
QPageLayout GetPrinterPaper(const CDrawDoc &page, PrintLayout &layout);

// All printing pages on the printer that the board names, else on the chosen or the system's one: no question asked.
Result<> PrintDirectly(const CMultiDoc &board);
