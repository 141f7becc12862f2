#pragma once

#include "platform/PaperTable.h"

#include <QStringList>

// The installed printers and the papers that pages can have with them.
class CPrinterInfo
{
public:
    static QStringList EnumPrinterNames();
    static QString GetDefaultPrinterName(); // "" without a printer
    // Those of a printer or, without a name, of the system's one; then the standard ones and the user's own size.
    static QList<Paper> GetPapers(const QString &printer);
};
