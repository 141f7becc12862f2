/*
 * Binds the menu commands for the main window's parts and the boards' windows, lists and names
 * those windows, and writes and reads the window's placement as a line of ten numbers.
 * GetPlacement writes that line and ShowPlaced reads it back, so both must agree on the order of
 * the fields. ShowWithPlacement is the way in at the start: it shows the window through ShowPlaced
 * and then lifts the floating bars.
 */
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "common/commands/ToolBars.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PropertyBar.h"
#include "platform/Each.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QStatusBar>
#include <QToolBar>

using namespace Qt::StringLiterals;

// How the main window and the windows of the boards stand, and how they look.

namespace editor {

namespace {

enum ShowState { Normal = 1, Maximised = 3 }; // as stored

QStringList namesOf(const QList<CMultiSplitFrm *> &boards)
{
    return NamesOfBoards(
        Each<QList<CMultiDoc *>>(boards, [](const CMultiSplitFrm *board) { return &board->GetBoard(); }));
}

} // namespace

void CMainFrame::BindWindowCommands()
{
    // A function and not a value, so that the state can be worked out anew as windows open and
    // close.
    const auto withBoard = [this] { return CommandState{!m_area->subWindowList().isEmpty()}; };
    m_commands.bind(
        Cmd::CascadeWindows, [this] { CascadeDocuments(); }, withBoard);
    m_commands.bind(
        Cmd::TileWindowsVertically, [this] { TileDocuments(true); }, withBoard);
    m_commands.bind(
        Cmd::TileWindowsHorizontally, [this] { TileDocuments(false); }, withBoard);
    BindLooks(Cmd::LookOffice2000);
    BindPart(Cmd::ShowStandardBar, m_toolBars->GetStandardBar());
    BindPart(Cmd::ShowStatusBar, statusBar());
    BindPart(Cmd::ShowPropertyBar, m_propertyBar);
}

void CMainFrame::ListBoards()
{
    ListWindows(m_commands, Cmd::CascadeWindows, [this] {
        QList<OpenWindow> open;
        // Fetched inside the function, so that each call lists the boards open at that time. Names
        // and boards share their index.
        const QList<CMultiSplitFrm *> boards = GetBoards();
        const QStringList names = namesOf(boards);
        for (int i = 0; i < boards.size(); ++i)
            open += {names[i], boards[i] == GetActiveBoard(), [this, board = boards[i]] { ActivateBoard(board); }};
        return open;
    });
}

void CMainFrame::ShowNames() // one may tell apart others
{
    // All boards are named again, not just a new one, because namesOf works out the names from the
    // whole list.
    const QList<CMultiSplitFrm *> boards = GetBoards();
    const QStringList names = namesOf(boards);
    for (int i = 0; i < boards.size(); ++i)
        boards[i]->ShowName(names[i]);
}

void CMainFrame::SetLook(Look look)
{
    if (look != currentLook())
        applyLook(look);
}

QString CMainFrame::GetPlacement() const
{
    // While the window is maximised this is the size it returns to. Before that is known it is
    // invalid, and the present geometry is taken.
    const QRect r = normalGeometry().isValid() ? normalGeometry() : geometry();
    // The last four are left, top, left + width and top + height. QRect's own right() is one less
    // than left + width, so using it would make the window shrink by one at each start. Left 100
    // and width 800 are stored as 100 and 900, and ShowPlaced gets 900 - 100 = 800 back.
    return u"%1,%2,-1,-1,-1,-1,%3,%4,%5,%6"_s.arg(isMaximized() ? 2 : 0)
        .arg(isMaximized() ? Maximised : Normal)
        .arg(r.left())
        .arg(r.top())
        .arg(r.left() + r.width())
        .arg(r.top() + r.height());
}

// The window system takes a moment for it. A dialog that opens next is to stand in the middle of the full window.
void CMainFrame::ShowFull()
{
    constexpr int longest = 500; // milliseconds
    const int full = screen()->availableGeometry().width();
    showMaximized();
    QElapsedTimer since;
    // Ends when the window is as wide as the screen's free area or after the half second,
    // whichever comes first. User input is held back meanwhile, so no click is handled in a
    // half-grown window.
    for (since.start(); width() < full && since.elapsed() < longest;)
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
}

// Floating bars that were restored before the window was there do not know that they belong above it.
void CMainFrame::ShowWithPlacement(const QString &placement)
{
    ShowPlaced(placement);
    for (QToolBar *bar : findChildren<QToolBar *>()) {
        // Bars the user has hidden must stay hidden, so only the visible floating ones are shown
        // again.
        if (bar->isFloating() && !bar->isHidden()) {
            bar->hide();
            bar->show();
        }
    }
}

void CMainFrame::ShowPlaced(const QString &placement)
{
    const QStringList fields = placement.split(u',');
    QList<int> numbers;
    for (const QString &field : fields) {
        bool ok = false;
        const int number = field.trimmed().toInt(&ok);
        // A field that is no number is dropped. One bad field among ten leaves nine, and the
        // default placement below is used.
        if (ok)
            numbers += number;
    }
    const QRect screen = QApplication::primaryScreen()->availableGeometry();
    if (numbers.size() != 10) {
        // Three quarters of the free area, such as 1440 by 810 of 1920 by 1080. It is set before
        // maximising, so that the window has this size to return to.
        QRect place({}, screen.size() * 3 / 4); // when it is no longer maximised
        place.moveCenter(screen.center());
        setGeometry(place);
        return ShowFull();
    }
    const QRect place(numbers[6], numbers[7], numbers[8] - numbers[6], numbers[9] - numbers[7]);
    // A stored size below the minimum is ignored, but the stored state still decides how the
    // window is shown.
    if (place.width() >= minimumWidth() && place.height() >= minimumHeight())
        setGeometry(place);
    if (numbers[1] == Maximised)
        ShowFull();
    else
        show();
}

} // namespace editor
