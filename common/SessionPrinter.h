#pragma once

#include "platform/Rect.h"
#include "platform/Result.h"

#include <QPageSize>

#include <functional>

class QPrinter;
class QWidget;

// The printer and paper that the user chose for this session: print dialogs, previews and printing without a question
// all begin with them. Sizes are 0.1 mm.
namespace SessionPrinter {

bool HasPrinter();
bool Select(const QString &name); // as if chosen in the dialog. False: there is no such printer
void Choose(QWidget *parent);     // asks for printer and paper

QPageSize PaperOf(QSize size);
// The chosen printer and paper, else the wanted ones, else the system's; without any printer a PDF. True: the sheets
// are as large as the page.
bool Prepare(QPrinter &printer, QSize page, const QString &wantedPrinter = {});
// The part of a page that the printer reaches; all of it without a printer.
Rect PrintableArea(QSize page, const QString &wantedPrinter = {});
// The sheets, counted from 0, in the order to print them: backwards when the user wants it so, and with the copies that
// the printer does not make itself, as PDFs don't.
QList<int> SheetOrder(const QPrinter &printer, int sheets);
// Runs what prints into the printer's file, which is replaced when all of it is there, or stays as it was.
Result<> PrintIntoFile(QPrinter &printer, const std::function<Result<>()> &print);

} // namespace SessionPrinter
