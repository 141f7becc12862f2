/*
 * Builds the main window around an area of cabinet tabs and ties it to the command registry, from
 * which its menus, bars and shortcuts come. A cabinet enters through AddCabinet, which wraps it in
 * a subwindow; from then on its parentWidget() is that subwindow, and titles, activation and
 * closing go through it. A change of the active cabinet renews titles and command states and is
 * passed on as cabinetActivated. Remember writes look, bars, shortcuts, places and open cabinets
 * into AlbumOptions; Restore takes them back, except for the cabinets, which it does not open.
 */
#include "album/app/MainFrame.h"

#include "album/app/StatusBar.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/AlbumOptions.h"
#include "album/cabinet/DropRecords.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/commands/Cmd.h"
#include "album/sources/WorkSpaceBar.h"
#include "common/Look.h"
#include "common/StatusProgress.h"
#include "common/commands/Menus.h"
#include "common/commands/ToolBars.h"
#include "platform/DroppedFiles.h"
#include "platform/Paths.h"

#include <QDragEnterEvent>
#include <QMenu>
#include <QTabBar>
#include <QToolBar>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Window width from which the wordy buttons show text: at 1000 they do, at 999 they are icons
// only.
constexpr int roomForWords = 1000;
constexpr int wordy[] = {Cmd::RegisterFiles, Cmd::Enlarge, Cmd::EditInfo, Cmd::EditInfoOfMany, Cmd::Find};

} // namespace

CMainFrame::CMainFrame(CommandRegistry &commands)
    : ProgramFrame(commands, u"「新規作成」でキャビネットを作るか、「開く」で選んでください。"_s, &LookColours::panel)
{
    m_area->setDocumentMode(true);
    m_area->setTabsClosable(true);
    m_area->setTabsMovable(true);
    ShowTabs();
    buildMenuBar(menuBar(), m_commands);
    // The window holds the actions itself too, so a shortcut works even when its command is on no
    // visible bar.
    addActions(m_commands.actions());
    m_toolBars = new ToolBars(*this, m_commands);
    m_toolBars->GetStandardBar()->installEventFilter(this);
    m_toolBars->ListOwn(Cmd::ShowStandardBar);
    m_statusBar = new CKdRibbonStatusBar;
    setStatusBar(m_statusBar);
    m_progress = new StatusProgress(m_statusBar);
    m_sources = new CWorkSpaceBar(this);
    addDockWidget(Qt::RightDockWidgetArea, m_sources);
    m_sources->hide();
    // The bar can also be closed by its own button, without a command, so the command states have
    // to follow its visibility.
    connect(m_sources, &QDockWidget::visibilityChanged, this, [this] { m_commands.refresh(); });
    BindWindowCommands();
    // Entries hold bare cabinet pointers and are good only while those cabinets are open, so the
    // list is made by a function and not kept here.
    ListWindows(m_commands, Cmd::CascadeWindows, [this] {
        QList<OpenWindow> open;
        for (CChildFrame *cabinet : GetCabinets())
            open += {cabinet->GetCabinet().GetShownTitle(), cabinet == GetActiveCabinet(),
                     [this, cabinet] { ActivateCabinet(cabinet); }};
        return open;
    });
    ShowWords();
    // Qt also sends this when the last window has gone, so listeners to cabinetActivated must
    // expect GetActiveCabinet() to give null.
    connect(m_area, &QMdiArea::subWindowActivated, this, [this] {
        ShowTitles();
        m_commands.refresh();
        emit cabinetActivated();
    });
}

CMainFrame::~CMainFrame()
{
    qDeleteAll(m_area->subWindowList()); // cabinets know the commands
}

// Runs at the start and again when a maximised cabinet ends a free arrangement. Closable and
// movable belong to the area and outlast a change of view, but the settings made here belong to
// the tab bar and are lost with it.
void CMainFrame::ShowTabs()
{
    m_area->setViewMode(QMdiArea::TabbedView); // makes new tabs
    if (auto *tabs = m_area->findChild<QTabBar *>()) {
        tabs->setExpanding(false);
        tabs->setChangeCurrentOnDrag(true); // what is dragged can go into another cabinet
    }
}

void CMainFrame::BindWindowCommands()
{
    m_commands.bind(Cmd::CustomizeToolBars, [this] { Customise(*m_toolBars); });
    BindLooks(Cmd::LookOffice2000);
    BindPart(Cmd::ShowStandardBar, m_toolBars->GetStandardBar());
    BindPart(Cmd::ShowStatusBar, m_statusBar);
    BindPart(Cmd::ShowSources, m_sources);
    // One open cabinet is enough to enable these commands.
    const auto several = [this] { return CommandState{!m_area->subWindowList().isEmpty()}; };
    m_commands.bind(
        Cmd::CascadeWindows,
        [this] {
            // The view mode changes first, because tabs have no places of their own that could be
            // arranged.
            m_area->setViewMode(QMdiArea::SubWindowView);
            CascadeDocuments();
        },
        several);
    // Beside or below each other, for dragging between them. A cabinet that is maximised brings the tabs back.
    for (const auto &[command, below] :
         {std::pair<int, bool>{Cmd::TileWindowsVertically, true}, {Cmd::TileWindowsHorizontally, false}})
        m_commands.bind(
            command,
            [this, below = below] {
                // The flag is captured as a copy, since the list it comes from is gone by the time
                // the command runs.
                m_area->setViewMode(QMdiArea::SubWindowView);
                TileDocuments(below);
            },
            several);
}

void CMainFrame::ShowWords()
{
    QToolBar *bar = m_toolBars->GetStandardBar();
    for (const int command : wordy) {
        QAction *action = m_commands.action(command);
        action->setIconText(action->toolTip());
        // The user may have taken the command off the bar; then there is no button and the cast
        // gives null.
        if (auto *button = qobject_cast<QToolButton *>(bar->widgetForAction(action)))
            button->setToolButtonStyle(width() >= roomForWords ? Qt::ToolButtonTextBesideIcon : Qt::ToolButtonIconOnly);
    }
}

bool CMainFrame::eventFilter(QObject *watched, QEvent *event)
{
    // A filter sees the event before the bar does, so the button is not there yet. The queued call
    // runs once the bar has made it.
    if (event->type() == QEvent::ActionAdded) // its button comes with it
        QMetaObject::invokeMethod(this, &CMainFrame::ShowWords, Qt::QueuedConnection);
    return QMainWindow::eventFilter(watched, event);
}

// The cabinets' own items, let go beside a place for them, are no files to take in.
void CMainFrame::dragEnterEvent(QDragEnterEvent *event)
{
    const QMimeData &data = *event->mimeData();
    const QStringList files = FilesOf(data);
    const bool hasCabinet = std::ranges::any_of(
        files, [](const QString &path) { return MatchFileExtension(path, u"*.mms;*.mmb"); });
    // One cabinet among the files is enough. Without the call to the base the event stays
    // unaccepted, and the drop is refused.
    if (!ReadDragged(data) && (hasCabinet || HasFilesToRegister(data)))
        ProgramFrame::dragEnterEvent(event);
}

void CMainFrame::resizeEvent(QResizeEvent *event)
{
    QMainWindow::resizeEvent(event);
    ShowWords();
}

QMenu *CMainFrame::createPopupMenu()
{
    // Qt returns null for a window with neither bars nor docks; the dock added in the constructor
    // rules that out. The caller owns the menu.
    QMenu *menu = QMainWindow::createPopupMenu();
    menu->addSeparator();
    menu->addAction(m_commands.action(Cmd::CustomizeToolBars));
    return menu;
}

void CMainFrame::AddCabinet(CChildFrame *cabinet)
{
    QMdiSubWindow *window = m_area->addSubWindow(cabinet);
    // Closing deletes the subwindow and the cabinet in it, so no pointer to the cabinet may be
    // used after that.
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWindowIcon(Icon(u"cabinet"_s));
    QMenu *menu = window->systemMenu(); // also that of its tab, which may be another than the one in front
    for (QAction *action : menu->actions())
        action->setShortcut({}); // Ctrl+W is the program's own
    auto *save = new QAction(Icon(u"save"_s), u"上書き保存(&S)"_s, menu);
    // For an empty menu value(0) is null, and insertAction then appends.
    menu->insertAction(menu->actions().value(0), save);
    connect(save, &QAction::triggered, this, [this, cabinet] {
        ActivateCabinet(cabinet);
        m_commands.execute(Cmd::Save);
    });
    ShowTitles();
    connect(cabinet, &CChildFrame::stateChanged, this, &CMainFrame::ShowTitles);
    // Queued, because changing the view mode alters window states while this signal is still
    // reporting such a change.
    connect(window, &QMdiSubWindow::windowStateChanged, this, [this](Qt::WindowStates, Qt::WindowStates now) {
        if (now & Qt::WindowMaximized && m_area->viewMode() == QMdiArea::SubWindowView)
            QMetaObject::invokeMethod(this, &CMainFrame::ShowTabs, Qt::QueuedConnection);
    });
    // Comes after the connection above: a cabinet added while others are tiled is maximised and so
    // brings the tabs back.
    window->showMaximized();
}

void CMainFrame::ShowTitles() // one may tell apart others
{
    for (const CChildFrame *cabinet : GetCabinets())
        cabinet->parentWidget()->setWindowTitle(cabinet->GetCaption());
}

QList<CChildFrame *> CMainFrame::GetCabinets() const
{
    return Documents<CChildFrame>();
}

CChildFrame *CMainFrame::GetActiveCabinet() const
{
    return ActiveDocument<CChildFrame>();
}

void CMainFrame::ActivateCabinet(CChildFrame *cabinet)
{
    m_area->setActiveSubWindow(qobject_cast<QMdiSubWindow *>(cabinet->parentWidget()));
}

void CMainFrame::CloseCabinet(CChildFrame *cabinet)
{
    cabinet->parentWidget()->close();
}

void CMainFrame::Restore(const AlbumOptions &options)
{
    if (options.look)
        m_commands.execute(options.look);
    // The bars must exist before restoreState, which only places those it finds.
    m_toolBars->FromTexts(options.toolBars);
    m_commands.SetShortcuts(options.shortcuts);
    m_sources->SetLargestPreview(options.GetPreviewLimit());
    m_sources->SetFolder(QFileInfo(options.homeFolder).isDir() ? options.homeFolder : options.registerFolder);
    restoreState(options.windowState);
    // A size for the first start. An empty windowPlace changes nothing in restoreGeometry, so this
    // remains the size behind the maximised window.
    ResizeWithinScreen(*this, {1440, 900});
    restoreGeometry(options.windowPlace);
    if (options.windowPlace.isEmpty())
        showMaximized();
    else
        show();
}

void CMainFrame::Remember(AlbumOptions &options) const
{
    // Restore executes this number as a command, so the ids must follow the order of the looks:
    // look 2 is stored as LookOffice2000 + 2.
    options.look = Cmd::LookOffice2000 + int(currentLook());
    options.toolBars = m_toolBars->ToTexts();
    options.shortcuts = m_commands.GetChangedShortcuts();
    options.windowState = saveState();
    // While the bar is hidden, the folder remembered earlier stays.
    if (!m_sources->isHidden())
        options.registerFolder = m_sources->GetFolder();
    options.windowPlace = saveGeometry();
    options.openCabinets.clear();
    for (const CChildFrame *cabinet : GetCabinets())
        options.openCabinets += cabinet->GetCabinet().GetPathName();
    // The active cabinet goes to the end of the list: with B active, A, B, C becomes A, C, B.
    if (const CChildFrame *cabinet = GetActiveCabinet()) {
        cabinet->GetWidths(options);
        options.openCabinets.removeAll(cabinet->GetCabinet().GetPathName());
        options.openCabinets += cabinet->GetCabinet().GetPathName();
    }
    options.openCabinets.removeAll(QString()); // those that were never saved
}

} // namespace album
