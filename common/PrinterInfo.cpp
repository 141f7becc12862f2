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
    if (printer.isEmpty())
        return papers;
    for (const QPageSize &page : QPrinterInfo::printerInfo(printer).supportedPageSizes())
        papers << Paper{page.name(), (page.size(QPageSize::Millimeter) * 10).toSize(), page.windowsId()};
    return papers;
}

QList<Paper> CPrinterInfo::GetPapersOrBuiltIn(const QString &printer)
{
    const QList<Paper> papers = GetPapers(printer);
    return papers.isEmpty() ? CPaperTable::BuiltIn() : papers;
}

QStringList CPrinterInfo::GetPaperNamesOrBuiltIn(const QString &printer)
{
    QStringList names;
    for (const Paper &paper : GetPapersOrBuiltIn(printer))
        names << paper.name;
    return names;
}

QSize CPrinterInfo::GetPaperSizeByName(const QString &printer, const QString &name)
{
    const QList<Paper> papers = GetPapersOrBuiltIn(printer);
    const Paper *paper = CPaperTable::FindByName(papers, name);
    return paper ? paper->size : QSize(0, 0);
}

int CPrinterInfo::GetPaperIdOrBuiltIn(const QString &printer, QSize size)
{
    return CPaperTable::IdOrBuiltIn(GetPapers(printer), size);
}

QString CPrinterInfo::GetPaperName(const QString &printer, QSize size)
{
    return CPaperTable::NameOfSize(GetPapersOrBuiltIn(printer), size);
}
