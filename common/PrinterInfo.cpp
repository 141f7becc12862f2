/*
 * Asks the toolkit for the installed printers and turns the page sizes of one into the program's
 * own list of papers.
 */
#include "common/PrinterInfo.h"

#include <QPageSize>
#include <QPrinterInfo>

QStringList CPrinterInfo::EnumPrinterNames()
{
    return QPrinterInfo::availablePrinterNames();
}

QString CPrinterInfo::GetDefaultPrinterName()
{
    return QPrinterInfo::defaultPrinterName();
}

QList<Paper> CPrinterInfo::GetPapers(const QString &printer)
{
    QList<Paper> papers;
    // Sizes go from millimetres to whole tenths: A4, 210 x 297, becomes 2100 x 2970.
    for (const QPageSize &page :
         QPrinterInfo::printerInfo(printer.isEmpty() ? GetDefaultPrinterName() : printer).supportedPageSizes())
        papers << Paper{page.name(), (page.size(QPageSize::Millimeter) * 10).toSize(), page.windowsId()};
    return CPaperTable::WithStandard(papers);
}
