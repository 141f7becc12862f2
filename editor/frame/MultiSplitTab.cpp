/*
 * Mirrors the pages of a board as a row of tabs, where tab i stands for page i. Rebuild brings
 * count, texts, icons and selection in line with the board and has to run when the pages change.
 * Renaming and dropping change no tab here: they are put to the frame, and their outcome shows at
 * the next Rebuild.
 */
#include "editor/frame/MultiSplitTab.h"

#include "common/Look.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/MultiSplitFrm.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr int widestLabel = 220; // pixels

} // namespace

// A master is numbered by its place, which works because masters stand first; the others carry the
// board's page number. A printed page with number 3 named 案 reads "案 [3]", an unprinted one just
// "案", while a cover keeps its number in front either way.
QString CMultiSplitTab::Label(int index) const
{
    const CMultiDoc &board = m_frame.GetBoard();
    const CDrawDoc &page = *board.GetPage(index);
    if (page.IsMasterPage())
        return u"マスター%1: %2"_s.arg(index + 1).arg(page.GetName());
    const QString number = page.Settings().printed ? u" [%1]"_s.arg(board.GetPageNumber(index)) : QString();
    if (page.IsCoverPage())
        return u"表紙%1: %2"_s.arg(board.GetPageNumber(index)).arg(page.GetName()) + number;
    return page.GetName() + number;
}

void CMultiSplitTab::Rebuild()
{
    // Adding and removing tabs moves the selection; unblocked, listeners would take that for a
    // choice of page.
    const QSignalBlocker block(this);
    const CMultiDoc &board = m_frame.GetBoard();
    m_rebuilding = true;
    while (count() > board.GetPageCount())
        removeTab(count() - 1);
    for (int i = 0; i < board.GetPageCount(); ++i) {
        const CDrawDoc &page = *board.GetPage(i);
        if (i >= count())
            addTab({});
        // Shortened before the ampersands are doubled, or the cut could split a pair and leave a
        // lone one, which Qt reads as a shortcut mark.
        const QString label = fontMetrics().elidedText(Label(i), Qt::ElideMiddle, widestLabel);
        if (const QString text = QString(label).replace(u'&', u"&&"_s); text != tabText(i))
            setTabText(i, text);
        setTabToolTip(i, page.GetName());
        if (const int kind = int(page.GetKind()); tabData(i) != kind) {
            setTabData(i, kind);
            setTabIcon(i, page.IsMasterPage()  ? Icon(u"page-master"_s)
                          : page.IsCoverPage() ? Icon(u"page-cover"_s)
                                               : QIcon());
        }
    }
    m_rebuilding = false;
    // Must follow the reset of m_rebuilding, since tabSizeHint gives no real sizes until then.
    setElideMode(elideMode()); // lays them out
    setCurrentIndex(m_frame.GetCurrentPage());
}

// Each tab that changes has all of them measured; while many do, that waits.
QSize CMultiSplitTab::tabSizeHint(int index) const
{
    return m_rebuilding ? QSize() : CCustomTabCtrl::tabSizeHint(index);
}

QString CMultiSplitTab::GetItemName(int index) const
{
    const CDrawDoc *page = m_frame.GetBoard().GetPage(index);
    return page ? page->GetName() : QString();
}

bool CMultiSplitTab::Rename(int index, const QString &name)
{
    return m_frame.RenamePage(index, name);
}

bool CMultiSplitTab::MayDrop(const CCustomTabCtrl &source, int tab, int before, bool copy) const
{
    const auto *pages = qobject_cast<const CMultiSplitTab *>(&source);
    return pages && m_frame.MayPlacePage(pages->m_frame, tab, before, copy);
}

void CMultiSplitTab::paintEvent(QPaintEvent *event)
{
    CCustomTabCtrl::paintEvent(event);
    QPainter painter(this);
    for (int i = 0; i < count(); ++i) {
        const CDrawDoc *page = m_frame.GetBoard().GetPage(i);
        if (!page || page->GetKind() == PageKind::Normal)
            continue;
        const QRect tab = tabRect(i);
        painter.fillRect(QRect(tab.left() + 4, tab.top(), tab.width() - 10, 2),
                         page->IsMasterPage() ? lookColours().accent : lookColours().mark);
    }
}
