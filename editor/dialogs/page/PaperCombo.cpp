#include "editor/dialogs/page/PaperCombo.h"

#include "editor/document/PageSettings.h"

#include <QPageSize>
#include <QPrinterInfo>

// Those of a printer or, without a name, of the system's one; then the standard ones and the user's own size.
static QList<Paper> papersOf(const QString &printer)
{
    QList<Paper> papers;
    for (const QPageSize &page :
         QPrinterInfo::printerInfo(printer.isEmpty() ? QPrinterInfo::defaultPrinterName() : printer)
             .supportedPageSizes())
        papers << Paper{page.name(), (page.size(QPageSize::Millimeter) * 10).toSize(), page.windowsId()};
    return CPaperTable::WithStandard(papers);
}

void CPaperCombo::ShowPaper(const BACKINFO &page)
{
    if (m_printer != page.printerName) {
        m_printer = page.printerName;
        m_papers = papersOf(page.printerName);
        clear();
        for (const Paper &paper : std::as_const(m_papers))
            addItem(paper.name);
    }
    setCurrentIndex(CPaperTable::Find(m_papers, page.paperName, page.paper * 10));
}

void CPaperCombo::Apply(BACKINFO &page) const
{
    constexpr int ownKind = 256; // as printing systems number it
    const Paper &paper = m_papers[currentIndex()];
    page.paperName = paper.name;
    page.paperKind = paper.id > 0 ? paper.id : ownKind;
    const bool landscape = page.IsLandscape();
    if (!IsOwnSize())
        page.paper = paper.size / 10;
    page.Turn(landscape);
}
