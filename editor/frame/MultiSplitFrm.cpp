/*
 * Shows one board in a window: a view of the current page with rulers and a row of page tabs, and
 * beside it a strip of pages. Tabs, menus and page operations change the page through
 * SwitchToPage, and the view's pageChanged then brings the selected tab and the rulers into line.
 * Renaming, moving, copying and deleting pages run in board-wide transactions, and editing in the
 * view is ended before pages are moved, copied or deleted. A move to another board is a copy there
 * followed by a deletion here, after which the undo of both boards is linked. The frame owns its
 * board, and the view must be gone before the board is.
 */
#include "editor/frame/MultiSplitFrm.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/frame/MultiSplitTab.h"
#include "editor/frame/PageBarDlg.h"
#include "editor/frame/Ruler.h"
#include "editor/show/SoundMng.h"
#include "editor/view/DrawView.h"

#include <QCloseEvent>
#include <QGridLayout>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace {
// Below this height a side panel takes the place of the strip of pages instead of sharing the
// column with it.
constexpr int leastHeightForBoth = 800; // of the window
}

CMultiSplitFrm::CMultiSplitFrm(std::unique_ptr<CMultiDoc> board, ToolBox &tools, CommandRegistry &commands)
    : m_board(std::move(board)), m_commands(commands)
{
    // An accepted close deletes the frame, and with it the board that it owns.
    setAttribute(Qt::WA_DeleteOnClose);
    // Comes before the layout, because MakeRuledView hands the view to the rulers.
    m_view = new CDrawView(*m_board, tools);
    m_editing = new QWidget;
    InColumn(m_editing, {MakeTabRow(), {MakeRuledView(), 1}}, 0, QMargins());
    m_pageBar = new CPageBarDlg(*this);
    m_pageBar->hide();
    auto *side = InColumn({{m_pageBar, 1}}, 0);
    InRow(this, {side, {m_editing, 1}}, 0, QMargins());
    // Giving the focus to the frame gives it to the page view.
    setFocusProxy(m_view);

    // It takes the upper part of the strip of pages, or all of it where there is little room.
    connect(m_view, &CDrawView::sidePanelWanted, this, [this, side](QWidget *panel) {
        // The panel changes the width left for the view. Activating the layout inside the lambda
        // makes the new sizes take effect before it returns, rather than at a later event.
        m_view->KeepPageInPlace([&] {
            side->insertWidget(0, panel);
            panel->show();
            // Only a strip that is showing can wait. In a window 700 high it is hidden and marked
            // for return; at 900 it stays below the panel; one that was hidden before stays hidden
            // without a mark.
            m_pageBarWaits = !m_pageBar->isHidden() && window()->height() < leastHeightForBoth;
            m_pageBar->setHidden(m_pageBar->isHidden() || m_pageBarWaits);
            layout()->activate();
        });
        // eventFilter learns in this way that the panel has been hidden and the strip may return.
        panel->installEventFilter(this);
    });
    connect(m_pageBar, &CPageBarDlg::tabMenuWanted, this, &CMultiSplitFrm::ShowTabMenu);
    connect(m_pageBar, &CPageBarDlg::pageDropped, this, &CMultiSplitFrm::OnPageDropped);
    connect(m_pageBar, &CPageBarDlg::deletionWanted, this, [this] {
        // The strip reports only that a deletion is wanted; the kind of the shown page decides
        // which command runs.
        const CDrawDoc &page = *m_view->GetDocument();
        m_commands.execute(page.IsMasterPage()  ? Cmd::DeleteMasterPage
                           : page.IsCoverPage() ? Cmd::DeleteCoverPage
                                                : Cmd::DeletePage);
    });
    connect(m_board.get(), &CMultiDoc::pagesChanged, this, &CMultiSplitFrm::UpdatePageTabs);
    // Changes of page settings go through this timer. Each start begins its wait anew, so a burst
    // of changes ends in a single rebuild of the tabs.
    m_renewTabs.setSingleShot(true);
    connect(&m_renewTabs, &QTimer::timeout, this, &CMultiSplitFrm::UpdatePageTabs);
    connect(m_board.get(), &CMultiDoc::modifiedChanged, this, &QWidget::setWindowModified);
    connect(m_view, &CDrawView::pageChanged, this, [this](CDrawDoc *page) {
        if (!page)
            return;
        // Without the blocker, setting the tab would emit currentChanged and call SwitchToPage in
        // the middle of a page change.
        const QSignalBlocker block(m_tabs);
        m_tabs->setCurrentIndex(m_board->GetPageIndex(page));
        const auto showRulers = [this, page] { ShowRulers(page->Settings().rulersShown); };
        // Only the shown page may steer the rulers, so the connection to the previous page is cut
        // before the new one is made.
        disconnect(m_pageSettings);
        m_pageSettings = connect(page, &CDrawDoc::settingsChanged, this, showRulers);
        showRulers();
    });
    ShowName(m_board->GetTitle());
    setWindowModified(m_board->IsModified());
    // The tabs have to exist before the switch, because pageChanged selects one of them. A first
    // page that is not found has a negative index and becomes page 0.
    UpdatePageTabs();
    SwitchToPage(std::max(m_board->GetPageIndex(m_board->GetFirstShownPage()), 0));
}

QWidget *CMultiSplitFrm::MakeTabRow()
{
    auto *row = new QWidget;
    auto *layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // The registry must know an action for each command used here, as its tool tip is read without
    // a test. NoFocus leaves the keyboard with the page view when a button is clicked.
    const auto button = [&](int command, const QString &icon) {
        QToolButton *button = MakeToolButton(icon, m_commands.action(command)->toolTip());
        button->setFocusPolicy(Qt::NoFocus);
        button->setIconSize({16, 16});
        connect(button, &QToolButton::clicked, this, [this, command] { m_commands.execute(command); });
        return button;
    };
    for (const auto &[command, icon] : {std::pair{Cmd::FirstPage, u"first-page"_s},
                                        {Cmd::PreviousPage, u"previous-page"_s},
                                        {Cmd::NextPage, u"next-page"_s},
                                        {Cmd::LastPage, u"last-page"_s}}) {
        m_navigation += button(command, icon);
        layout->addWidget(m_navigation.last());
    }
    m_tabs = new CMultiSplitTab(*this);
    m_tabs->setContextMenuPolicy(Qt::CustomContextMenu);
    layout->addWidget(m_tabs);
    m_addPage = button(Cmd::AddPage, u"add"_s);
    layout->addWidget(m_addPage);
    layout->addStretch();

    connect(m_tabs, &QTabBar::currentChanged, this, &CMultiSplitFrm::SwitchToPage);
    connect(m_tabs, &QWidget::customContextMenuRequested, this, [this](const QPoint &at) {
        if (const int index = m_tabs->tabAt(at); index >= 0)
            ShowTabMenu(index, m_tabs->mapToGlobal(at));
    });
    // The tabs may belong to another frame, and the page then comes from that frame's board. The
    // cast relies on each source of a drop being a CMultiSplitTab.
    connect(m_tabs, &CCustomTabCtrl::dropped, this, [this](CCustomTabCtrl *source, int tab, int before, bool copy) {
        OnPageDropped(static_cast<CMultiSplitTab *>(source)->GetFrame(), tab, before, copy);
    });
    return row;
}

QWidget *CMultiSplitFrm::MakeRuledView()
{
    m_top = new Ruler(Qt::Horizontal, *m_view);
    m_left = new Ruler(Qt::Vertical, *m_view);
    m_corner = new QWidget;
    m_corner->setFixedSize(Ruler::thickness, Ruler::thickness);
    auto *area = new QWidget;
    auto *grid = new QGridLayout(area);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    grid->addWidget(m_corner, 0, 0);
    grid->addWidget(m_top, 0, 1);
    grid->addWidget(m_left, 1, 0);
    grid->addWidget(m_view, 1, 1);
    for (Ruler *ruler : {m_top, m_left}) {
        // The rulers report global positions, since the mouse leaves them during a drag; the way
        // to the page leads through the viewport and the view's current transform.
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
            // EndDrag is told whether the guide was let go outside the viewport, for instance back
            // on a ruler.
            m_view->GuideLines().EndDrag(!area.rect().contains(area.mapFromGlobal(at)));
        });
    }
    return area;
}

CMultiSplitFrm::~CMultiSplitFrm()
{
    // Goes out first, while listeners can still reach both the view and the board. Left to itself,
    // the view would be deleted as a child widget by the base class, after the member m_board.
    emit leaving();
    delete m_view; // before the board whose objects it knows
}

void CMultiSplitFrm::ShowTabMenu(int page, QPoint global)
{
    // The page becomes the current one first, so that commands chosen from the menu meet the page
    // whose tab was clicked. The index must be that of an existing page.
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

// Changes between editing one page and the list of pages, in which the strip fills the whole area.
// Going back hides the strip too, whatever it was before the list.
void CMultiSplitFrm::SetViewMode(ViewMode mode)
{
    if (m_mode == mode)
        return;
    m_mode = mode;
    const bool list = mode == ViewMode::PageList;
    m_view->EndEditing();
    m_pageBar->SetWholeArea(list);
    m_pageBar->setVisible(list);
    m_editing->setVisible(!list);
    // Fitted only after m_editing is visible again.
    if (!list)
        m_view->FitPage();
    m_commands.refresh();
}

int CMultiSplitFrm::GetCurrentPage() const
{
    return m_board->GetPageIndex(m_view->GetDocument());
}

// Answers true only if the page really changed. An index without a page and the page already shown
// are left alone, so callers need not test for them.
bool CMultiSplitFrm::SwitchToPage(int index)
{
    CDrawDoc *page = m_board->GetPage(index);
    if (!page || page == m_view->GetDocument())
        return false;
    // Editing belongs to the old page and has to end while the view still shows it.
    m_view->EndEditing();
    m_view->SetPage(page);
    m_view->FitPage();
    m_commands.refresh();
    return true;
}

void CMultiSplitFrm::UpdatePageTabs()
{
    // This runs after each change of the pages, so UniqueConnection keeps old pages from being
    // connected again. It works with pointers to member functions only, which is why no lambda
    // stands here.
    for (CDrawDoc *page : m_board->GetPages()) // names and print marks, by undo too
        connect(page, &CDrawDoc::settingsChanged, &m_renewTabs, qOverload<>(&QTimer::start), Qt::UniqueConnection);
    m_tabs->Rebuild();
    m_pageBar->ShowNames();
    UpdateNavigation();
}

// The buttons that go through the pages stand there when the tabs need more room than there is.
void CMultiSplitFrm::UpdateNavigation()
{
    // The width of the navigation buttons is left out, so showing them cannot change the answer.
    // Tabs of 500 and an add button of 24 fit into 600, which hides the buttons; at 520 they show.
    const bool fits = m_tabs->sizeHint().width() + m_addPage->sizeHint().width() <= m_editing->width();
    for (QToolButton *button : std::as_const(m_navigation))
        button->setVisible(!fits);
}

// Who has placed one product finds the spot of the next where it was.
bool CMultiSplitFrm::eventFilter(QObject *panel, QEvent *event)
{
    // Qt sends HideToParent when the panel itself is hidden, not when the whole window disappears.
    if (event->type() == QEvent::HideToParent)
        m_view->KeepPageInPlace([this] {
            // A strip that made room comes back, and its mark is cleared; one that was hidden for
            // another reason stays hidden.
            m_pageBar->setHidden(m_pageBar->isHidden() && !std::exchange(m_pageBarWaits, false));
            layout()->activate();
        });
    return QWidget::eventFilter(panel, event);
}

void CMultiSplitFrm::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    UpdateNavigation();
}

// ---- Pages on their way

QString FreePageName(const QString &name, const QStringList &taken, bool dragged)
{
    // The name itself is kept where it is free. Otherwise the lowest free number from 2 on is
    // taken, not the next higher one: "案(5)" becomes "案(2)" if that is free.
    if (!taken.contains(name))
        return name;
    // "案(2)" goes on with "案(3)".
    static const QRegularExpression numbered(uR"(^(.*)\(([2-9]|[1-9][0-9])\)$)"_s);
    const QRegularExpressionMatch match = numbered.match(name);
    const QString stem = match.hasMatch() ? match.captured(1) : name;
    // A dragged "案" becomes "案 (2)", with a space. "案 (2)" then goes on as "案 (3)" with the form
    // without a space, because the space is already part of the stem.
    const QString form = dragged && !match.hasMatch() ? u"%1 (%2)"_s : u"%1(%2)"_s;
    for (int n = 2;; ++n)
        if (const QString free = form.arg(stem).arg(n); !taken.contains(free))
            return free;
}

bool CMultiSplitFrm::IsDesign() const
{
    return m_board->GetPathName().endsWith(u".tmd"_s, Qt::CaseInsensitive);
}

// Names need to differ only within one kind of page, so only that kind is listed. except leaves
// out the page that is being renamed, whose own name is no clash.
QStringList CMultiSplitFrm::PageNames(PageKind kind, const CDrawDoc *except) const
{
    QStringList names;
    for (const CDrawDoc *page : m_board->GetPages())
        if (page != except && page->GetKind() == kind)
            names += page->GetName();
    return names;
}

// Finds the frame that shows this board among the windows of the same MDI area; null if there is
// none or this frame is not in such an area.
CMultiSplitFrm *CMultiSplitFrm::FrameOf(const CMultiDoc &board)
{
    if (&board == m_board.get())
        return this;
    const auto *window = qobject_cast<QMdiSubWindow *>(parentWidget());
    for (const QMdiSubWindow *other : window ? window->mdiArea()->subWindowList() : QList<QMdiSubWindow *>()) {
        auto *frame = qobject_cast<CMultiSplitFrm *>(other->widget());
        if (frame && frame->m_board.get() == &board)
            return frame;
    }
    return nullptr;
}

// False means that the name was refused and the user has been told. A missing page or an unchanged
// name counts as done and makes no undo step.
bool CMultiSplitFrm::RenamePage(int index, const QString &name)
{
    CDrawDoc *page = m_board->GetPage(index);
    if (!page || page->GetName() == name)
        return true;
    const QString fault = CPageRenameDlg::ValidatePageName(name, PageNames(page->GetKind(), page));
    if (!fault.isEmpty()) {
        AppMessageBox(this, fault, QMessageBox::Warning);
        return false;
    }
    Transaction change(m_view, UndoScope::Board);
    page->SetName(name);
    change.commit();
    return true;
}

bool CMultiSplitFrm::MayPlacePage(const CMultiSplitFrm &source, int index, int before, bool copy) const
{
    const CDrawDoc *page = source.m_board->GetPage(index);
    // before names the page in front of which the dragged one lands. Moving page 2 before 2 or
    // before 3 would leave it where it is; a copy may go there.
    if (!page || (&source == this && !copy && (before == index || before == index + 1)))
        return false;
    // Pages of one kind stand together. With two of the kind and an end of 5, the places 3, 4 and
    // 5 are allowed.
    const int end = m_board->GetEndOf(page->GetKind()), first = end - m_board->CountPages(page->GetKind());
    return before >= first && before <= end;
}

bool CMultiSplitFrm::MovePageTo(int index, int before, CMultiSplitFrm &target, const QString &newName)
{
    CDrawDoc *page = m_board->GetPage(index);
    if (!page)
        return false;
    if (&target == this) {
        m_view->EndEditing();
        Transaction change(m_view, UndoScope::Board);
        // before counts with the page still in its old place. Taking out page 1 shifts what
        // follows, so before 4 becomes index 3. newName is not used within one board.
        m_board->MovePage(page, before > index ? before - 1 : before);
        m_board->RenumberPageNames();
        change.commit();
        SwitchToPage(m_board->GetPageIndex(page));
        UpdatePageTabs();
        return true;
    }
    if (!CopyPageTo(index, before, target, newName))
        return false;
    // The last page of its kind stays: moving it elsewhere copies it.
    if (page->GetKind() != PageKind::Cover && m_board->CountPages(page->GetKind()) == 1)
        return true;
    DeletePage(index);
    // Speaks of the links of this board but shows it in the target, whose window CopyPageTo has
    // brought to the front.
    TellLostLinks(*target.m_view);
    target.m_view->GetDocument()->SetOnlyHere();
    // Two boards have changed, each with its own undo, so these are joined and the views told of
    // each other's steps in both directions. A second move between the same two adds no further
    // connection.
    m_board->Undo().TakeTogether(target.m_board->Undo());
    connect(m_view, &CDrawView::stepsTogether, target.m_view, &CDrawView::GoAlong, Qt::UniqueConnection);
    connect(target.m_view, &CDrawView::stepsTogether, m_view, &CDrawView::GoAlong, Qt::UniqueConnection);
    return true;
}

bool CMultiSplitFrm::CopyPageTo(int index, int before, CMultiSplitFrm &target, const QString &newName)
{
    const CDrawDoc *page = m_board->GetPage(index);
    if (!page)
        return false;
    // A design file takes normal pages from no other board; copying within the file is not
    // stopped.
    if (&target != this && page->GetKind() == PageKind::Normal && target.IsDesign()) {
        AppMessageBox(this, u"編集中のテンプレートデザインファイルには、通常ページはコピーできません！"_s,
                      QMessageBox::Warning);
        return false;
    }
    m_view->EndEditing();
    target.m_view->EndEditing();
    // Belongs to the target's view, since copying leaves this board unchanged.
    Transaction change(target.m_view, UndoScope::Board);
    const auto place = [&](const CDrawDoc &source, int index, const QString &name) {
        const std::shared_ptr<CDrawDoc> copy = CMultiDoc::CopyPage(source);
        // A name given by the caller is taken as it is; an empty one is replaced by a name free
        // among the target's pages of that kind.
        copy->SetName(name.isEmpty() ? FreePageName(source.GetName(), target.PageNames(source.GetKind())) : name);
        return target.m_board->InsertPageObject(index, copy);
    };
    CDrawDoc *placed = place(*page, before, newName);
    const CDrawDoc *master = m_board->GetAppliedMasterPage(page);
    // Asked after the page is in place, because the answer depends on the placed copy. If the
    // target does not keep the master page, it is copied as well.
    const bool bringsMaster = master && !target.m_board->KeepsMasterPage(*placed, *master);
    if (bringsMaster)
        place(*master, target.m_board->GetMasterPageCount(), {});
    target.m_board->RenumberPageNames();
    // Sounds are held by the board, not by the page, so they have to be brought along separately.
    target.m_board->Sounds().TakeFrom(m_board->Sounds());
    // The index is looked up anew, as inserting the master page may have shifted the page from
    // before.
    target.SwitchToPage(target.m_board->GetPageIndex(placed));
    change.commit();
    if (auto *window = qobject_cast<QMdiSubWindow *>(target.parentWidget()); window && &target != this)
        window->mdiArea()->setActiveSubWindow(window);
    if (bringsMaster)
        emit target.m_view->statusText(u"マスターページ「%1」も一緒にコピーしました。"_s.arg(master->GetName()));
    target.TellLostLinks(*target.m_view);
    return true;
}

void CMultiSplitFrm::DeletePage(int index)
{
    m_view->EndEditing();
    Transaction change(m_view, UndoScope::Board);
    m_board->DeletePage(m_board->GetPage(index));
    m_board->RenumberPageNames();
    // The view has no document left if the deleted page was the one shown. The page that moved up
    // takes its place, or the new last one: after deleting index 4 of 5, min(4, 3) gives 3.
    if (!m_view->GetDocument())
        SwitchToPage(std::min(index, m_board->GetPageCount() - 1));
    change.commit();
    TellLostLinks(*m_view);
}

void CMultiSplitFrm::TellLostLinks(CDrawView &shown) const
{
    if (m_board->HasLostLinks())
        emit shown.statusText(u"リンク先のページがないリンクがあります。ページがそろうとつながります。"_s);
}

// Runs in the frame that receives the page; source may be this same frame. The name is sought
// among the pages here, as it must be free where the page lands.
void CMultiSplitFrm::OnPageDropped(CMultiSplitFrm &source, int page, int before, bool copy)
{
    const CDrawDoc &dragged = *source.m_board->GetPage(page);
    const QString name = FreePageName(dragged.GetName(), PageNames(dragged.GetKind()), true);
    if (copy)
        source.CopyPageTo(page, before, *this, name);
    else
        source.MovePageTo(page, before, *this, name);
}

void CMultiSplitFrm::ShowName(const QString &name)
{
    // Qt shows its mark for unsaved changes at "[*]" as soon as setWindowModified is on.
    setWindowTitle(name + u"[*]"_s);
}

void CMultiSplitFrm::ShowRulers(bool on)
{
    // The corner goes with the rulers; left visible, it would keep the first row and column of the
    // grid open.
    for (QWidget *part : {static_cast<QWidget *>(m_top), static_cast<QWidget *>(m_left), m_corner})
        part->setVisible(on);
}

void CMultiSplitFrm::closeEvent(QCloseEvent *event)
{
    bool refuse = false;
    // Listeners answer through the reference, so they have to be connected directly; a queued call
    // would come after the decision.
    emit closing(refuse);
    event->setAccepted(!refuse);
}
