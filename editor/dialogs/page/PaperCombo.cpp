#include "editor/dialogs/page/PaperCombo.h"

#include "common/PrinterInfo.h"
#include "editor/document/PageSettings.h"

void CPaperCombo::ShowPaper(const BACKINFO &page)
{
    if (m_printer != page.printerName) {
        m_printer = page.printerName;
        m_papers = CPrinterInfo::GetPapers(page.printerName);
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
