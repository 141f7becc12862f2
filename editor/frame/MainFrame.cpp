/*
 * Puts the editor's main window together: menus, bars, file browser, status bar and the boards in
 * their MDI area. AddBoard wires each new board's view to the command registry and the dialogs;
 * activating a board points the property and status bars at its view. Palettes live in menus or in
 * torn-off bars, and both send their choices to the property bar. Each refresh of the commands
 * also updates the torn-off bars, which is why a change of the selection triggers one.
 */
#include "editor/frame/MainFrame.h"

#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "common/commands/ToolBars.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/ObjectDialogs.h"
#include "editor/dialogs/text/EditTexts.h"
#include "editor/document/LinkedFiles.h"
#include "editor/equipment/placing/EquipmentCommands.h"
#include "editor/equipment/placing/ProductDrags.h"
#include "editor/frame/FileBar.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PaletteBar.h"
#include "editor/frame/PropertyBar.h"
#include "editor/frame/StatusBar.h"
#include "editor/plan/PlanCommands.h"
#include "editor/view/DrawView.h"

#include <QApplication>
#include <QMenu>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

// Commands whose keys a field beside the page needs for itself: Tab there leads to the next field, Del takes a digit.
constexpr int pageKeys[] = {Cmd::SelectNext,     Cmd::Delete,    Cmd::Copy,         Cmd::Cut,
                            Cmd::Paste,          Cmd::SelectAll, Cmd::BringToFront, Cmd::SendToBack,
                            Cmd::FlipHorizontal, Cmd::RotateLeft};

// A torn-off palette among the stored bars.
QString storedPalette(PaletteKind kind)
{
    // The enum's number is part of the stored text, so renumbering PaletteKind would make stored
    // bars come back as other palettes.
    return u"palette %1"_s.arg(int(kind));
}

// A menu or its grid.
template <class Palette>
void connectPalette(Palette &palette, PaletteKind kind, CPropertyBar &bar)
{
    // The property bar is the context object, so the connection ends with it as well as with the
    // palette.
    QObject::connect(&palette, &Palette::chosen, &bar,
                     [&bar, kind](const QVariant &v) { bar.ChooseFromPalette(kind, v); });
    QObject::connect(&palette, &Palette::hovered, &bar,
                     [&bar, kind](const QVariant &v) { bar.TryFromPalette(kind, v); });
}

} // namespace

CMainFrame::CMainFrame(CommandRegistry &commands)
    : ProgramFrame(commands,
                   u"「新規作成」または「開く」で始めます。ボードのファイルをここにドロップすることもできます。"_s),
      m_tools(std::make_unique<ToolBox>())
{
    AddPlanTools(*m_tools);
    AddEquipmentTools(*m_tools);
    buildMenuBar(menuBar(), m_commands);
    addActions(m_commands.actions()); // keys work for commands without a menu entry too
    // Needs the actions' menus and keys to be set up by the lines above, and comes before the file
    // bar is docked.
    BuildBars();

    m_fileBar = new CImViewBar(*this);
    setTabPosition(Qt::AllDockWidgetAreas, QTabWidget::North);
    addDockWidget(Qt::RightDockWidgetArea, m_fileBar);
    m_fileBar->hide();

    m_statusBar = new CStatusBarEx;
    setStatusBar(m_statusBar);

    BindWindowCommands();
    ListBoards();
    m_commands.bind(Cmd::CustomizeToolBars, [this] { Customise(*m_toolBars); });
    // SetContents gets a copy, so it never reads from the very list it is replacing.
    m_commands.bind(Cmd::RebuildToolBars, [this] { m_toolBars->SetContents(QList(m_toolBars->GetContents())); });
    // Also comes when the last board is closed. GetActiveDrawView is null then, and both bars are
    // given that null.
    connect(m_area, &QMdiArea::subWindowActivated, this, [this] {
        ShowNames();
        m_commands.refresh();
        m_propertyBar->SetView(GetActiveDrawView());
        m_statusBar->SetView(GetActiveDrawView());
        if (const CMultiSplitFrm *board = GetActiveBoard())
            (void)RenewLinkedFiles(board->GetBoard()); // those that changed or came back while another was in front
    });
    // A board over the whole area gives the window its title, but not the mark that it was changed.
    connect(
        m_area, &QMdiArea::subWindowActivated, this,
        [this] {
            if (const CMultiSplitFrm *board = GetActiveBoard(); board && board->isMaximized())
                setWindowModified(board->isWindowModified());
        },
        Qt::QueuedConnection);
}

// Members are destroyed before the base class deletes its child widgets. Left to that, the boards
// would outlive m_tools, to which they hold a reference.
CMainFrame::~CMainFrame()
{
    // Boards know the tools and commands of this window, also those that are closed and not deleted yet.
    qDeleteAll(m_area->findChildren<QMdiSubWindow *>());
}

void CMainFrame::BuildBars()
{
    // Comes first, because BuildShapePalette connects its menu to this bar. The tool bars follow
    // when the shape command already has its menu.
    m_propertyBar = new CPropertyBar(m_commands);
    BuildShapePalette();
    m_toolBars = new ToolBars(*this, m_commands);
    addToolBarBreak();
    addToolBar(m_propertyBar);
    connect(m_propertyBar, &CPropertyBar::paletteTornOff, this, &CMainFrame::TearOff);
}

// All shapes at one button.
void CMainFrame::BuildShapePalette()
{
    // The number of this palette kind serves as a command number too, which gives the button its
    // action.
    constexpr int palette = int(PaletteKind::Shape);
    const PaletteContent shapes = MakePalette(PaletteKind::Shape, m_commands);
    auto *menu = new PaletteMenu(shapes.title, shapes.entries, shapes.cell, this, shapes.style);
    AddTearOff(*menu, [this] { TearOff(PaletteKind::Shape); });
    // What can be chosen depends on the selection, so it is worked out each time the menu opens.
    connect(menu, &QMenu::aboutToShow, this, [this, menu] { EnableShapes(*menu->Grid()); });
    connectPalette(*menu, PaletteKind::Shape, *m_propertyBar);
    m_commands.action(palette)->setMenu(menu);
    // Run as a command, say by a key, the menu opens at the pointer. The command is enabled while
    // a board is active.
    m_commands.bind(
        palette, [menu] { menu->popup(QCursor::pos()); }, [this] { return CommandState{GetActiveBoard() != nullptr}; });
}

// A shape in the grid has two uses. If it would change the selected objects, they must be able to
// take it; otherwise its own command decides. Without a view the second case applies.
void CMainFrame::EnableShapes(PaletteGrid &grid) const
{
    const CDrawView *view = GetActiveDrawView();
    const bool changes = view && ChangesShape(*view);
    grid.Enable([&](const QVariant &choice) {
        const int id = choice.toInt();
        return changes ? CanTakeShape(view->GetSelection(), id) : m_commands.action(id)->isEnabled();
    });
}

void CMainFrame::TearOff(PaletteKind kind)
{
    // A palette is torn off once: a closed bar is just hidden and is found again by its object
    // name, which ends in the number of its kind.
    if (auto *bar = findChild<CBCGPPaletteBar *>(u"Palette%1"_s.arg(int(kind)))) {
        bar->show();
        return;
    }
    auto *bar = new CBCGPPaletteBar(kind, m_commands);
    addToolBar(Qt::LeftToolBarArea, bar);
    connectPalette(bar->Grid(), kind, *m_propertyBar);
    // With the bar as context, the handler ends when the bar is deleted.
    connect(&m_commands, &CommandRegistry::refreshed, bar, [this, bar] {
        const CDrawView *view = GetActiveDrawView();
        // Without a board the palette is grey.
        bar->Grid().setEnabled(view && CanUsePalette(bar->GetKind(), view->GetSelection()));
        // Shapes are enabled one by one, and art text frames nothing. The other kinds show the
        // present properties, or default ones if there is no view or it has none to tell.
        if (bar->GetKind() == PaletteKind::Shape)
            EnableShapes(bar->Grid());
        else if (bar->GetKind() != PaletteKind::ArtText)
            bar->ShowPresent(view ? PropertiesAtCaret(*view).value_or(PROPINFO()) : PROPINFO());
    });
    // Runs the handler above at once, so the new bar does not wait for the next change to show the
    // right state.
    m_commands.refresh();
}

QStringList CMainFrame::GetBars() const
{
    // The texts of the tool bars come first, then one entry for each palette that is not hidden.
    // SetBars reads the same list back.
    QStringList bars = m_toolBars->ToTexts();
    for (const CBCGPPaletteBar *palette : findChildren<CBCGPPaletteBar *>())
        if (!palette->isHidden())
            bars += storedPalette(palette->GetKind());
    return bars;
}

void CMainFrame::SetBars(const QStringList &bars)
{
    QStringList own = bars;
    // removeAll tells how many entries it took out, so it both finds a palette and keeps its entry
    // from the tool bars, which get the rest.
    for (const PaletteKind kind : allPalettes)
        if (own.removeAll(storedPalette(kind)))
            TearOff(kind);
    m_toolBars->FromTexts(own);
}

bool CMainFrame::event(QEvent *event)
{
    // Qt asks this before it runs a shortcut, and a field that does not claim the key passes the
    // question up to the window. Accepting it sends the key to the field as an ordinary key press.
    // With the focus in a page, the shortcuts work as usual.
    if (event->type() == QEvent::ShortcutOverride && !qobject_cast<CDrawView *>(QApplication::focusWidget())) {
        const QKeySequence key(static_cast<QKeyEvent *>(event)->keyCombination());
        // Compares with the shortcut the action has now, not with fixed keys, so changed shortcuts
        // are covered too.
        if (std::any_of(std::begin(pageKeys), std::end(pageKeys),
                        [&](int id) { return m_commands.action(id)->shortcut() == key; })) {
            event->accept(); // no shortcut then
            return true;
        }
    }
    return ProgramFrame::event(event);
}

// The bars, and what stands on them.
QMenu *CMainFrame::createPopupMenu()
{
    QMenu *menu = QMainWindow::createPopupMenu();
    menu->removeAction(m_fileBar->toggleViewAction()); // its commands say which files
    menu->addSeparator();
    menu->addAction(m_commands.action(Cmd::CustomizeToolBars));
    return menu;
}

CMultiSplitFrm *CMainFrame::AddBoard(std::unique_ptr<CMultiDoc> board)
{
    // Takes over the board, and keeps using this window's tools and commands.
    auto *frame = new CMultiSplitFrm(std::move(board), *m_tools, m_commands);
    QMdiSubWindow *window = m_area->addSubWindow(frame);
    connect(&frame->GetBoard(), &CMultiDoc::titleChanged, this, &CMainFrame::ShowNames);
    // The frame's own flag is handed on by reference, so a listener of boardClosing can stop the
    // closing.
    connect(frame, &CMultiSplitFrm::closing, this, [this, frame](bool &refuse) { emit boardClosing(frame, refuse); });
    // A menu number that yields no menu is passed over. The menu lives until exec returns.
    connect(frame, &CMultiSplitFrm::tabMenuWanted, this, [this](int menu, QPoint global) {
        if (const auto popup = makeContextMenu(menu, m_commands))
            popup->exec(global);
    });
    CDrawView &view = frame->GetView();
    view.SetSpecialEditor(EditObjectSpecially);
    view.SetProductPlacer(DropProductsOnPlan);
    view.SetProductDrags(DragsBesidePlans());
    connect(&view, &CDrawView::contextMenuWanted, this, [this](int index, QPoint global) {
        if (const auto popup = makeContextMenu(index, m_commands))
            popup->exec(global);
    });
    connect(&view, &CDrawView::propertiesWanted, this, [this] { m_commands.execute(Cmd::Properties); });
    // The view is captured by reference, which holds because it is also the sender: once it is
    // gone, the signal cannot come.
    connect(&view, &CDrawView::textDialogWanted, this, [&view](CDrawObj *text) { EditTexts(view, text); });
    connect(&view, &CDrawView::linkClicked, this, [this] { m_commands.execute(Cmd::OpenLink); });
    // Enables or greys commands for the new selection, and through refreshed the torn-off palettes
    // as well.
    connect(&view, &CDrawView::selectionChanged, &m_commands, &CommandRegistry::refresh);
    connect(&view, &CDrawView::boardsDropped, this, &CMainFrame::filesDropped);
    ShowNames();
    // Shown before FitPage, which needs the view to have its final size.
    window->showMaximized();
    frame->GetView().FitPage();
    frame->GetView().setFocus();
    return frame;
}

QList<CMultiSplitFrm *> CMainFrame::GetBoards() const
{
    return Documents<CMultiSplitFrm>();
}

CMultiSplitFrm *CMainFrame::GetActiveBoard() const
{
    return ActiveDocument<CMultiSplitFrm>();
}

CDrawView *CMainFrame::GetActiveDrawView() const
{
    const CMultiSplitFrm *board = GetActiveBoard();
    // Null without an active board, so callers have to test it.
    return board ? &board->GetView() : nullptr;
}

void CMainFrame::ActivateBoard(CMultiSplitFrm *board)
{
    // QMdiArea has wrapped the frame in a subwindow, which is therefore its parent and the one to
    // activate.
    m_area->setActiveSubWindow(qobject_cast<QMdiSubWindow *>(board->parentWidget()));
}

} // namespace editor
