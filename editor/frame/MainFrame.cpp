#include "editor/frame/MainFrame.h"

#include "common/Look.h"
#include "editor/dialogs/EditTexts.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/frame/FileBar.h"
#include "editor/frame/MenuTable.h"
#include "editor/frame/Menus.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PropertyBar.h"
#include "editor/frame/StatusBar.h"
#include "editor/view/DrawView.h"

#include <QCloseEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMimeData>
#include <QToolBar>
#include <QToolButton>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace editor {

CMainFrame::CMainFrame(CommandRegistry &commands)
    : m_commands(commands), m_tools(std::make_unique<ToolBox>()), m_area(new QMdiArea)
{
    setObjectName(u"MainFrame"_s);
    m_area->setBackground(lookColours().desk);
    m_area->setFrameShape(QFrame::NoFrame);
    setCentralWidget(m_area);
    buildMenuBar(menuBar(), m_commands);
    addActions(m_commands.actions()); // keys work for commands without a menu entry too
    BuildBars();

    addToolBarBreak();
    m_propertyBar = new CPropertyBar(m_commands);
    addToolBar(m_propertyBar);

    m_fileBar = new CImViewBar(this);
    addDockWidget(Qt::RightDockWidgetArea, m_fileBar);
    m_fileBar->hide();

    m_statusBar = new CStatusBarEx;
    setStatusBar(m_statusBar);

    BindWindowCommands();
    setAcceptDrops(true);
    connect(m_area, &QMdiArea::subWindowActivated, this, [this] {
        m_commands.refresh();
        m_propertyBar->SetView(GetActiveDrawView());
        m_statusBar->SetView(GetActiveDrawView());
        emit activeBoardChanged(GetActiveBoard());
    });
}

CMainFrame::~CMainFrame()
{
    // Boards know the tools and commands of this window.
    qDeleteAll(m_area->subWindowList());
}

void CMainFrame::BuildBars()
{
    for (const BarInfo &info : bars()) {
        if (info.kind != BarKind::Standard)
            continue;
        QToolBar *bar = addToolBar(info.title);
        bar->setObjectName(u"StandardBar"_s);
        for (const QString &word : info.entries.split(u' ')) {
            if (word == u"/")
                bar->addSeparator();
            else if (QAction *action = m_commands.action(word.toInt()))
                bar->addAction(action);
        }
        BuildShapePalette(*bar);
    }
}

// All shapes at one button.
void CMainFrame::BuildShapePalette(QToolBar &bar)
{
    constexpr int palette = 36347;
    constexpr int shapes[] = {32771, 33133, 33089, 33090, 32807, 33083, 0,     32772, 32773, 32782,
                              33086, 32774, 33081, 33161, 33160, 33159, 33162, 33163, 33157, 0,
                              33094, 33092, 33095, 33093, 0,     33278, 32783, 33274, 33277};
    auto *menu = new QMenu(this);
    for (const int id : shapes) {
        if (id)
            menu->addAction(m_commands.action(id));
        else
            menu->addSeparator();
    }
    QAction *action = m_commands.action(palette);
    action->setMenu(menu);
    m_commands.bind(
        palette, [] {}, [this] { return CommandState{GetActiveBoard() != nullptr}; });
    if (auto *button = qobject_cast<QToolButton *>(bar.widgetForAction(action)))
        button->setPopupMode(QToolButton::InstantPopup);
}

CMultiSplitFrm *CMainFrame::AddBoard(std::unique_ptr<CMultiDoc> board)
{
    auto *frame = new CMultiSplitFrm(std::move(board), *m_tools, m_commands);
    QMdiSubWindow *window = m_area->addSubWindow(frame);
    connect(frame, &CMultiSplitFrm::closing, this, [this, frame](bool &refuse) { emit boardClosing(frame, refuse); });
    connect(frame, &CMultiSplitFrm::tabMenuWanted, this, [this](int menu, QPoint global) {
        if (const auto popup = makeContextMenu(menu, m_commands))
            popup->exec(global);
    });
    CDrawView &view = frame->GetView();
    connect(&view, &CDrawView::contextMenuWanted, this, [this](int index, QPoint global) {
        if (const auto popup = makeContextMenu(index, m_commands))
            popup->exec(global);
    });
    connect(&view, &CDrawView::propertiesWanted, this, [this] { m_commands.execute(33485); });
    connect(&view, &CDrawView::textDialogWanted, this, [&view](CDrawObj *text) { EditTexts(view, text); });
    connect(&view, &CDrawView::selectionChanged, &m_commands, &CommandRegistry::refresh);
    connect(&view, &CDrawView::boardsDropped, this, &CMainFrame::boardsDropped);
    window->showMaximized();
    frame->GetView().FitPage();
    frame->GetView().setFocus();
    return frame;
}

QList<CMultiSplitFrm *> CMainFrame::GetBoards() const
{
    QList<CMultiSplitFrm *> boards;
    for (const QMdiSubWindow *window : m_area->subWindowList(QMdiArea::CreationOrder)) {
        if (auto *board = qobject_cast<CMultiSplitFrm *>(window->widget()))
            boards += board;
    }
    return boards;
}

CMultiSplitFrm *CMainFrame::GetActiveBoard() const
{
    const QMdiSubWindow *window = m_area->currentSubWindow();
    return window ? qobject_cast<CMultiSplitFrm *>(window->widget()) : nullptr;
}

CDrawView *CMainFrame::GetActiveDrawView() const
{
    const CMultiSplitFrm *board = GetActiveBoard();
    return board ? &board->GetView() : nullptr;
}

void CMainFrame::ActivateBoard(CMultiSplitFrm *board)
{
    for (QMdiSubWindow *window : m_area->subWindowList()) {
        if (window->widget() == board)
            m_area->setActiveSubWindow(window);
    }
}

void CMainFrame::closeEvent(QCloseEvent *event)
{
    bool refuse = false;
    emit closing(refuse);
    event->setAccepted(!refuse);
}

// Files that miss a page are opened.
void CMainFrame::dragEnterEvent(QDragEnterEvent *event)
{
    if (event->mimeData()->hasUrls())
        event->acceptProposedAction();
}

void CMainFrame::dropEvent(QDropEvent *event)
{
    QStringList paths;
    for (const QUrl &url : event->mimeData()->urls()) {
        if (url.isLocalFile())
            paths += url.toLocalFile();
    }
    event->acceptProposedAction();
    emit boardsDropped(paths);
}

} // namespace editor
