/*
 * Shows a board's pages as pictures in a grid whose item i is page i. Rebuild refills the grid
 * from the pictures kept in m_shown, then RenewPictures renders those that are out of date, in
 * short turns driven by m_renew. A changed page only restarts that timer. Clicks switch the page
 * at the frame, while moves, copies and dropped tabs leave as pageDropped for others to carry out.
 * While the bar is hidden nothing is rendered, and showEvent catches up.
 */
#include "editor/frame/PageBarDlg.h"

#include "common/DialogParts.h"
#include "common/ThumbnailCtrl.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/MultiSplitTab.h"
#include "editor/view/DrawView.h"

#include <QDeadlineTimer>
#include <QDropEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// Rendering uses the larger size for both layouts, so a change of layout needs no new pictures.
constexpr QSize pictureSize(140, 99), largePicture(264, 186);
constexpr int renewDelay = 1000; // milliseconds after the last change of the page in view

// Pages that are not printed.
QImage Greyed(const QImage &picture)
{
    // White at 140 of 255 over the grey lifts black to 140 and leaves white as it is.
    QImage grey = picture.convertToFormat(QImage::Format_Grayscale8).convertToFormat(QImage::Format_RGB32);
    QPainter(&grey).fillRect(grey.rect(), QColor(255, 255, 255, 140));
    return grey;
}

} // namespace

CPageBarDlg::CPageBarDlg(CMultiSplitFrm &frame) : m_frame(frame), m_grid(new CThumbnailCtrl)
{
    SetWholeArea(false);
    setAcceptDrops(true);
    m_grid->SetShadows(true);
    m_grid->SetCopyable(true);
    InColumn(this, {m_grid}, 0, QMargins());
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    // The grid does not say here whether it moves or copies, so the frame is asked as for a copy.
    m_grid->SetRearrangeable(true, [this](const QList<int> &pages, int before) {
        return std::ranges::all_of(pages, [&](int page) { return m_frame.MayPlacePage(m_frame, page, before, true); });
    });

    connect(m_grid, &CThumbnailCtrl::itemSelected, this, [this](int index) {
        if (index >= 0)
            m_frame.SwitchToPage(index);
    });
    connect(m_grid, &CThumbnailCtrl::itemsMoved, this, [this](const QList<int> &pages, int before) {
        emit pageDropped(m_frame, pages.first(), before, false);
        // Puts the pictures back in the board's order, whether or not the move took place.
        Rebuild();
    });
    connect(m_grid, &CThumbnailCtrl::itemsCopied, this,
            [this](const QList<int> &pages, int before) { emit pageDropped(m_frame, pages.first(), before, true); });
    connect(m_grid, &QAbstractItemView::activated, this,
            [this] { m_frame.SetViewMode(CMultiSplitFrm::ViewMode::Standard); });
    connect(m_grid, &CThumbnailCtrl::deletionWanted, this, &CPageBarDlg::deletionWanted);
    connect(m_grid, &QWidget::customContextMenuRequested, this, [this](const QPoint &at) {
        if (const int page = m_grid->HitTest(at); page >= 0)
            emit tabMenuWanted(page, m_grid->mapToGlobal(at));
    });
    connect(&frame.GetBoard(), &CMultiDoc::pagesChanged, this, &CPageBarDlg::Rebuild);
    connect(&frame.GetView(), &CDrawView::pageChanged, this, [this] {
        // Unblocked, the selection would come back through itemSelected as another switch of page.
        const QSignalBlocker block(m_grid);
        m_grid->SelectItem(m_frame.GetCurrentPage());
    });
    m_renew.setSingleShot(true);
    connect(&m_renew, &QTimer::timeout, this, &CPageBarDlg::RenewPictures);
}

void CPageBarDlg::SetWholeArea(bool on)
{
    setMinimumWidth(width);
    setMaximumWidth(on ? QWIDGETSIZE_MAX : width);
    m_grid->SetCellSize(on ? largePicture : pictureSize);
}

// ---- Tabs that are dragged here

int CPageBarDlg::PlaceOf(const QDropEvent &event) const
{
    const auto *source = qobject_cast<const CMultiSplitTab *>(CCustomTabCtrl::SourceOf(event));
    if (!source)
        return -1;
    const int hit = m_grid->HitTest(m_grid->mapFrom(this, event.position().toPoint()));
    // Beside the pictures means behind the last page: 5 on a board of five pages.
    const int before = hit < 0 ? m_frame.GetBoard().GetPageCount() : hit;
    const bool copy = event.modifiers() & Qt::ControlModifier;
    return m_frame.MayPlacePage(source->GetFrame(), source->GetDraggedTab(), before, copy) ? before : -1;
}

void CPageBarDlg::dragEnterEvent(QDragEnterEvent *event)
{
    event->setAccepted(CCustomTabCtrl::SourceOf(*event));
}

void CPageBarDlg::dragMoveEvent(QDragMoveEvent *event)
{
    event->setDropAction(event->modifiers() & Qt::ControlModifier ? Qt::CopyAction : Qt::MoveAction);
    event->setAccepted(PlaceOf(*event) >= 0);
}

void CPageBarDlg::dropEvent(QDropEvent *event)
{
    const int before = PlaceOf(*event);
    if (before < 0)
        return event->ignore();
    event->accept();
    // The cast holds because PlaceOf gives a place only for a CMultiSplitTab.
    const auto *source = static_cast<const CMultiSplitTab *>(CCustomTabCtrl::SourceOf(*event));
    emit pageDropped(source->GetFrame(), source->GetDraggedTab(), before, event->modifiers() & Qt::ControlModifier);
}

void CPageBarDlg::ShowNames()
{
    const CMultiDoc &board = m_frame.GetBoard();
    for (int i = 0; i < std::min(board.GetPageCount(), m_grid->GetCount()); ++i) {
        const CDrawDoc &page = *board.GetPage(i);
        const int number = board.GetPageNumber(i);
        // Page 3 named 3ページ stays "3ページ", while one named 案 becomes "3 案".
        const QString caption = page.IsMasterPage() ? u"マスター%1 %2"_s.arg(i + 1).arg(page.GetName())
                                : page.GetName() == u"%1ページ"_s.arg(number)
                                    ? page.GetName() // tells its number already
                                    : u"%1 %2"_s.arg(number).arg(page.GetName());
        if (m_grid->GetItem(i)->caption != caption)
            m_grid->SetCaption(i, caption);
    }
}

void CPageBarDlg::Rebuild()
{
    if (!isVisible())
        return;
    const QSignalBlocker block(m_grid);
    const CMultiDoc &board = m_frame.GetBoard();
    m_grid->RemoveAllItems();
    // A kept picture goes in even if it is stale, so the grid does not go blank while new ones are
    // made. The connection is unique because the same pages pass here at every Rebuild, and each
    // further one would call RenewSoon once more per change.
    for (CDrawDoc *page : board.GetPages()) {
        m_grid->AddItem({.picture = m_shown[page->GetId()].picture});
        connect(page, &CDrawDoc::pictureChanged, this, &CPageBarDlg::RenewSoon, Qt::UniqueConnection);
    }
    ShowNames();
    RenewPictures();
    m_grid->SelectItem(m_frame.GetCurrentPage());
}

void CPageBarDlg::RenewSoon()
{
    // Starting a running timer sets it back, so steady drawing puts the rendering off until a
    // second of quiet.
    m_renew.start(renewDelay);
}

void CPageBarDlg::RenewPictures()
{
    const CMultiDoc &board = m_frame.GetBoard();
    const int count = std::min(board.GetPageCount(), m_grid->GetCount()), first = std::max(m_frame.GetCurrentPage(), 0);
    const QDeadlineTimer turn(30); // then the window answers again
    for (int n = 0; isVisible() && n < count; ++n) {
        // With index 3 in view of 5 pages the order is 3, 4, 0, 1, 2.
        const int i = (first + n) % count; // what the user looks at comes first
        const CDrawDoc &page = *board.GetPage(i);
        const CDrawDoc *master = board.GetAppliedMasterPage(&page);
        const std::pair state(page.GetRevision(), master ? master->GetId() : PageId::None);
        Shown &shown = m_shown[page.GetId()];
        if (shown.state == state)
            continue;
        // The next turn starts at the page in view again and passes over those whose state already
        // matches.
        if (turn.hasExpired())
            return m_renew.start(0);
        // Noted before rendering, so a page that fails keeps its old picture and is not tried
        // again until its state changes.
        shown.state = state;
        if (const Result<QImage> picture = renderPageInto(page, largePicture * devicePixelRatioF()); picture) {
            shown.picture = page.IsMasterPage() || page.Settings().printed ? *picture : Greyed(*picture);
            m_grid->SetPicture(i, shown.picture);
        }
    }
}

void CPageBarDlg::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    Rebuild();
}
