#include "editor/frame/MultiSplitFrm.h"

#include "editor/frame/CommandRegistry.h"
#include "editor/frame/PageBarDlg.h"
#include "editor/frame/Ruler.h"
#include "editor/view/DrawView.h"

#include <QCloseEvent>
#include <QGridLayout>

using namespace Qt::StringLiterals;

CMultiSplitFrm::CMultiSplitFrm(std::unique_ptr<CMultiDoc> board, ToolBox &tools, CommandRegistry &commands)
    : m_board(std::move(board)), m_commands(commands)
{
    setAttribute(Qt::WA_DeleteOnClose);
    m_tabs = new QTabBar;
    m_tabs->setDrawBase(false);
    m_tabs->setExpanding(false);
    m_tabs->setElideMode(Qt::ElideMiddle);
    m_tabs->setContextMenuPolicy(Qt::CustomContextMenu);
    m_tabs->setFocusPolicy(Qt::NoFocus);
    m_view = new CDrawView(*m_board, tools);
    m_top = new Ruler(Qt::Horizontal, *m_view);
    m_left = new Ruler(Qt::Vertical, *m_view);
    m_corner = new QWidget;
    m_corner->setFixedSize(Ruler::thickness, Ruler::thickness);

    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    m_pageBar = new CPageBarDlg(*this);
    m_pageBar->hide();
    grid->addWidget(m_pageBar, 0, 0, 3, 1);
    grid->addWidget(m_tabs, 0, 1, 1, 2);
    grid->addWidget(m_corner, 1, 1);
    grid->addWidget(m_top, 1, 2);
    grid->addWidget(m_left, 2, 1);
    grid->addWidget(m_view, 2, 2);
    setFocusProxy(m_view);

    for (Ruler *ruler : {m_top, m_left}) {
        const auto inPage = [this](QPoint global) {
            return m_view->Transform().toDoc(QPointF(m_view->viewport()->mapFromGlobal(global)));
        };
        connect(ruler, &Ruler::guideWanted, this,
                [=, this](bool vertical, QPoint at) { m_view->GuideLines().BeginFromRuler(vertical, inPage(at)); });
        connect(ruler, &Ruler::guideMoved, this, [=, this](QPoint at) {
            if (m_view->GuideLines().IsDragging())
                m_view->GuideLines().Drag(inPage(at));
        });
        connect(ruler, &Ruler::guideDropped, this, [this](QPoint at) {
            const QWidget &area = *m_view->viewport();
            m_view->GuideLines().EndDrag(!area.rect().contains(area.mapFromGlobal(at)));
        });
    }
    connect(m_tabs, &QTabBar::currentChanged, this, &CMultiSplitFrm::SwitchToPage);
    connect(m_tabs, &QWidget::customContextMenuRequested, this, [this](const QPoint &at) {
        if (const int index = m_tabs->tabAt(at); index >= 0)
            ShowTabMenu(index, m_tabs->mapToGlobal(at));
    });
    connect(m_pageBar, &CPageBarDlg::tabMenuWanted, this, &CMultiSplitFrm::ShowTabMenu);
    connect(m_board.get(), &CMultiDoc::pagesChanged, this, &CMultiSplitFrm::UpdatePageTabs);
    connect(m_board.get(), &CMultiDoc::titleChanged, this, &CMultiSplitFrm::UpdateTitle);
    connect(m_board.get(), &CMultiDoc::modifiedChanged, this, &CMultiSplitFrm::UpdateTitle);
    connect(m_view, &CDrawView::pageChanged, this, [this](CDrawDoc *page) {
        if (!page)
            return;
        const QSignalBlocker block(m_tabs);
        m_tabs->setCurrentIndex(m_board->GetPageIndex(page));
        ShowRulers(page->Settings().rulersShown);
    });
    UpdateTitle();
    UpdatePageTabs();
    SwitchToPage(std::max(m_board->FindNormalPage(0), 0));
}

CMultiSplitFrm::~CMultiSplitFrm()
{
    delete m_view; // before the board whose objects it knows
}

void CMultiSplitFrm::ShowTabMenu(int page, QPoint global)
{
    SwitchToPage(page);
    constexpr int normal = 17, master = 37, cover = 38;
    const PageKind kind = m_board->GetPage(page)->GetKind();
    emit tabMenuWanted(kind == PageKind::Master ? master : kind == PageKind::Cover ? cover : normal, global);
}

void CMultiSplitFrm::ShowPageBar(bool on)
{
    m_pageBar->setVisible(on);
}

bool CMultiSplitFrm::IsPageBarShown() const
{
    return !m_pageBar->isHidden();
}

int CMultiSplitFrm::GetCurrentPage() const
{
    return m_board->GetPageIndex(m_view->GetDocument());
}

bool CMultiSplitFrm::SwitchToPage(int index)
{
    CDrawDoc *page = m_board->GetPage(index);
    if (!page || page == m_view->GetDocument())
        return false;
    m_view->SetPage(page);
    m_view->FitPage();
    m_commands.refresh();
    return true;
}

QString CMultiSplitFrm::TabLabel(int index, int printNumber) const
{
    const CDrawDoc &page = *m_board->GetPage(index);
    const int masters = m_board->GetMasterPageCount();
    if (page.IsMasterPage())
        return u"マスター%1: %2"_s.arg(index + 1).arg(page.GetName());
    const QString number = page.Settings().printed ? u" [%1]"_s.arg(printNumber) : QString();
    if (page.IsCoverPage())
        return u"表紙%1: %2"_s.arg(index - masters + 1).arg(page.GetName()) + number;
    return page.GetName() + number;
}

void CMultiSplitFrm::UpdatePageTabs()
{
    const QSignalBlocker block(m_tabs);
    while (m_tabs->count() > m_board->GetPageCount())
        m_tabs->removeTab(m_tabs->count() - 1);
    int printNumber = 1;
    for (int i = 0; i < m_board->GetPageCount(); ++i) {
        const CDrawDoc &page = *m_board->GetPage(i);
        const QString label = TabLabel(i, printNumber).replace(u'&', u"&&"_s);
        if (i < m_tabs->count())
            m_tabs->setTabText(i, label);
        else
            m_tabs->addTab(label);
        if (!page.IsMasterPage() && page.Settings().printed)
            ++printNumber;
    }
    m_tabs->setCurrentIndex(GetCurrentPage());
}

void CMultiSplitFrm::UpdateTitle()
{
    setWindowTitle(m_board->GetTitle() + u"[*]"_s);
    setWindowModified(m_board->IsModified());
}

void CMultiSplitFrm::ShowRulers(bool on)
{
    for (QWidget *part : {static_cast<QWidget *>(m_top), static_cast<QWidget *>(m_left), m_corner})
        part->setVisible(on);
}

void CMultiSplitFrm::closeEvent(QCloseEvent *event)
{
    bool refuse = false;
    emit closing(refuse);
    event->setAccepted(!refuse);
}
