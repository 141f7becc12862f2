#pragma once

#include "common/SessionPrinter.h"
#include "editor/export/PageExport.h"
#include "platform/Result.h"

#include <QList>
#include <QPageSize>
#include <QRectF>

class CDrawDoc;
class CMultiDoc;
class PicturesAhead;
class QPainter;
class QPrinter;
class QWidget;

// How pages come onto sheets.
struct PrintLayout
{
    bool fitToPaper = true;    // reduces a page that is larger than the sheet, never enlarges
    int columns = 1, rows = 1; // sheets that one page is spread over, with an overlap to join them by
    QPageSize paper = SessionPrinter::ChosenPaper(); // of all sheets; invalid: as large as their pages

    bool IsSplit() const { return columns * rows > 1; }
};

// One sheet of paper and what of a page lies on it. In 0.1 mm from the sheet's corner.
struct PrintSheet
{
    const CDrawDoc *page = nullptr;
    QPageSize paper;
    QSizeF size;
    QRectF shown;   // the part that the page can take
    QPointF origin; // of the page
    double scale = 1;
    QRectF part; // null: one sheet for the page. Else cut along its sides, where marks are, it meets the next ones
    bool isCut = false; // the page is larger than all its sheets
};
QList<PrintSheet> MakeSheets(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout = {});
void PaintSheet(QPainter &painter, const PrintSheet &sheet, PicturesAhead *ahead = nullptr);

// Prints pages as they lie in the board, which stays untouched, on paper or into the printer's PDF file.
Result<> printBoard(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout = {},
                    const Progress &progress = {});

// Pages that printing takes: no master pages, and none that are marked as not printing.
QList<const CDrawDoc *> PrintingPages(const CMultiDoc &board);
QString NoPagesText(); // what the user is told when there is none

// Asks for printer, pages and layout, then prints the board of the page that the user sees. Without a printer a PDF is
// offered. Answers what was done, for the status bar; "" for nothing.
QString PrintWithDialog(const CDrawDoc &inView, QWidget *parent);

// The sheets that would be printed now.
QList<PrintSheet> PreviewSheets(const CMultiDoc &board);

// All printing pages on the printer that the board names, else on the chosen or the system's one: no question asked.
Result<> PrintDirectly(const CMultiDoc &board);
