#pragma once

#include "platform/PaperTable.h"

#include <QStringList>

// The installed printers and their papers. Without a printer, or for one that reports no papers, the standard
// papers take their place. Sizes are 0.1 mm.
class CPrinterInfo
{
public:
    static QStringList EnumPrinterNames();
    static QString GetDefaultPrinterName(); // "" without a printer

    static QList<Paper> GetPapers(const QString &printer); // the printer's own; may be empty
    static QList<Paper> GetPapersOrBuiltIn(const QString &printer);
    static QStringList GetPaperNamesOrBuiltIn(const QString &printer);

    static QSize GetPaperSizeByName(const QString &printer, const QString &name); // (0, 0) when there is none
    static int GetPaperIdOrBuiltIn(const QString &printer, QSize size);           // 256 for any other size
    static QString GetPaperName(const QString &printer, QSize size);              // else that of the user-defined paper
    static bool IsUserDefinedPaper(const QString &name) { return CPaperTable::IsUserDefinedPaper(name); }
};
