#include "editor/frame/PageBarDlg.h"

#include "common/ThumbnailCtrl.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/view/DrawView.h"

#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize pictureSize(132, 93);
constexpr int renewDelay = 1000; // milliseconds after the last change of the page in view

} // namespace

CPageBarDlg::CPageBarDlg(CMultiSplitFrm &frame) : m_frame(frame), m_grid(new CThumbnailCtrl)
{
    setFixedWidth(width);
    m_grid->SetCellSize(pictureSize);
    m_grid->SetShadows(true);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_grid);
    m_grid->setContextMenuPolicy(Qt::CustomContextMenu);
    m_grid->SetRearrangeable(true, [this](const QList<int> &pages, int before) {
        return std::all_of(pages.begin(), pages.end(), [&](int page) { return MayMove(page, before); });
    });

    connect(m_grid, &CThumbnailCtrl::itemSelected, this, [this](int index) {
        if (index >= 0)
            m_frame.SwitchToPage(index);
    });
    connect(m_grid, &CThumbnailCtrl::itemsMoved, this, [this](const QList<int> &pages, int before) {
        CMultiDoc &board = m_frame.GetBoard();
        CDrawView &view = m_frame.GetView();
        view.PushUndo(UndoScope::Board);
        for (const int page : pages)
            board.MovePage(board.GetPage(page), before > page ? before - 1 : before);
        Rebuild();
    });
    connect(m_grid, &QWidget::customContextMenuRequested, this, [this](const QPoint &at) {
        if (const int page = m_grid->HitTest(at); page >= 0)
            emit tabMenuWanted(page, m_grid->mapToGlobal(at));
    });
    connect(&frame.GetBoard(), &CMultiDoc::pagesChanged, this, &CPageBarDlg::Rebuild);
    connect(&frame.GetBoard(), &CMultiDoc::undoChanged, this, [this] { m_renew.start(renewDelay); });
    connect(&frame.GetView(), &CDrawView::pageChanged, this, [this] {
        const QSignalBlocker block(m_grid);
        m_grid->SelectItem(m_frame.GetCurrentPage());
    });
    m_renew.setSingleShot(true);
    connect(&m_renew, &QTimer::timeout, this, &CPageBarDlg::RenewPictures);
}

bool CPageBarDlg::MayMove(int page, int before) const
{
    const CMultiDoc &board = m_frame.GetBoard();
    const int masters = board.GetMasterPageCount(), covers = masters + board.GetCoverPageCount();
    switch (board.GetPage(page)->GetKind()) {
    case PageKind::Master:
        return before <= masters;
    case PageKind::Cover:
        return before >= masters && before <= covers;
    case PageKind::Normal:
        return before >= covers;
    }
    return false;
}

void CPageBarDlg::Rebuild()
{
    if (!isVisible())
        return;
    const QSignalBlocker block(m_grid);
    const CMultiDoc &board = m_frame.GetBoard();
    m_grid->RemoveAllItems();
    m_revisions.clear();
    for (int i = 0; i < board.GetPageCount(); ++i) {
        m_grid->AddItem({{}, u"%1 %2"_s.arg(i + 1).arg(board.GetPage(i)->GetName()), {}, {}});
        m_revisions += ~0ull;
    }
    RenewPictures();
    m_grid->SelectItem(m_frame.GetCurrentPage());
}

void CPageBarDlg::RenewPictures()
{
    const CMultiDoc &board = m_frame.GetBoard();
    for (int i = 0; isVisible() && i < std::min<int>(board.GetPageCount(), int(m_revisions.size())); ++i) {
        const CDrawDoc &page = *board.GetPage(i);
        if (m_revisions[i] == page.GetRevision())
            continue;
        m_revisions[i] = page.GetRevision();
        if (const Result<QImage> picture = renderPageInto(page, pictureSize * 2))
            m_grid->SetPicture(i, *picture);
    }
}

void CPageBarDlg::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    Rebuild();
}
