/*
 * Runs one slide show at a time over a board and binds the commands, ink tools and links that
 * belong to it. m_view exists exactly while a show runs, and the command states test it, so that
 * most handlers can use it directly. m_shown is the board being shown and is cleared early if that
 * board goes away. Start ends any earlier show before it builds the new view; End settles the ink,
 * gives the board its view back and emits ended last.
 */
#include "editor/app/SlideShow.h"

#include "common/ColorButton.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "editor/app/LinkQuestions.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/LinkCommands.h"
#include "editor/dialogs/page/SlideAnimDlg.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/show/SlidePrint.h"
#include "editor/show/SoundMng.h"
#include "editor/view/DrawView.h"
#include "editor/view/SlideShowView.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace editor {

namespace {

// Line widths of the menus, in millimetres.
constexpr std::pair<int, double> inkWidths[] = {
    {Cmd::LineWidth005, 0.05}, {Cmd::LineWidth01, 0.1}, {Cmd::LineWidth025, 0.25}, {Cmd::LineWidth05, 0.5},
    {Cmd::LineWidth075, 0.75}, {Cmd::LineWidth1, 1},    {Cmd::LineWidth2, 2},      {Cmd::LineWidth4, 4},
    {Cmd::LineWidth8, 8},      {Cmd::LineWidth10, 10},  {Cmd::LineWidth12, 12},    {Cmd::LineWidth16, 16},
    {Cmd::LineWidth24, 24},
};

} // namespace

// The bound handlers capture this, so the commands may not be run once this object is gone.
SlideShow::SlideShow(CommandRegistry &commands, ActiveBoard board, QWidget *window)
    : m_commands(commands), m_board(std::move(board)), m_window(window)
{
    BindCommands();
    BindInk();
}

// Messages take this as their parent, so that during a show they belong to the show and not to the
// window behind it.
QWidget *SlideShow::GetWindow() const
{
    return m_view ? m_view : m_window;
}

bool SlideShow::CanShow(const CMultiSplitFrm &board) const
{
    if (board.GetBoard().HasSlidePage())
        return true;
    AppMessageBox(GetWindow(), u"スライドショーできるページがありません！"_s, QMessageBox::Warning);
    return false;
}

// A running show is ended first, and its ended signal is sent, before m_shown and m_view are set
// to the new ones. Updates of the board's view stay off until End turns them on again.
void SlideShow::Start(CMultiSplitFrm &board)
{
    End();
    board.GetView().EndEditing();
    board.GetView().ClearSelection();
    board.GetView().Stage().StopAll();
    board.GetView().setUpdatesEnabled(false); // nobody sees it
    m_shown = &board;
    // m_shown is cleared before End is called. End then neither asks about the ink nor touches the
    // view of a board that is just being taken down, and sends no ended signal.
    connect(&board, &CMultiSplitFrm::leaving, this, [this] {
        m_shown = nullptr;
        End();
    });
    m_view = new CSlideShowView(board.GetBoard(), m_window);
    // All these connections have this object as receiver or context, so the single disconnect in
    // End cuts them together, lambdas included.
    connect(m_view, &CSlideShowView::ended, this, &SlideShow::End);
    connect(m_view, &CSlideShowView::linkClicked, this, [this](CDrawObj *object) { Follow(*object); });
    connect(m_view, &CSlideShowView::menuWanted, this, &SlideShow::ShowMenu);
    connect(m_view, &CSlideShowView::colorWanted, this, &SlideShow::ChooseInkColor);
    connect(m_view, &CSlideShowView::helpWanted, this, &SlideShow::ShowHelp);
    connect(m_view, &CSlideShowView::printWanted, this, [this] { Print(false); });
    connect(m_view, &CSlideShowView::addressOpened, this, [this](const QString &a) { FollowWebPage(m_view, a); });
    // Must come after m_view is set, as the states of the commands are read from it.
    m_commands.refresh();
    m_view->Start();
}

// Does nothing without a show, so it may be called from several places for the same end. The order
// of the steps matters: the view is needed for the questions about ink, and everything must be
// restored before ended is sent.
void SlideShow::End()
{
    if (!m_view)
        return;
    // Comes first, so that an ended signal sent while the view closes does not lead back into this
    // method.
    m_view->disconnect(this);
    m_view->End();
    // Done while the view still stands, because it is the parent of the boxes that TakeInk shows.
    if (m_shown)
        TakeInk();
    m_view->hide();
    m_view->setEnabled(false); // the board may be gone before it: a late move of the mouse means nothing
    // End can be running inside a signal of this very view, for instance after a click on a link
    // that ends the show. Deleting it at once would destroy the sender in the middle of its call.
    m_view->deleteLater();
    // Cleared before the refresh and the signal below, so that IsRunning is already false for the
    // command states and for receivers of ended.
    m_view = nullptr;
    CMultiSplitFrm *board = m_shown;
    if (!board) // it goes, with its window
        return;
    // Drops the connection to leaving. Otherwise this board, when closed later, would end a show
    // of another board.
    board->disconnect(this);
    board->GetView().setUpdatesEnabled(true);
    m_window->activateWindow();
    board->GetView().setFocus();
    m_commands.refresh();
    emit ended(board);
}

void SlideShow::Tell(const QString &text)
{
    if (m_view && !text.isEmpty())
        m_view->ShowMessage(text);
}

// What was written becomes part of the pages, where undo takes it back, or goes. A second Esc throws nothing away.
void SlideShow::TakeInk()
{
    CMultiDoc &board = m_shown->GetBoard();
    if (!board.HasInk())
        return;
    // Only a plain No erases the ink; any other reply goes on to keep it.
    if (AskYesNo(m_view, u"インク注釈を保存しますか？"_s) == Reply::No)
        return board.ClearAllInk();
    // One transaction for the whole board, so that a single undo takes back the ink of all pages.
    // It is committed even if a part could not be converted; the warning then follows.
    Transaction change(m_shown->GetView(), UndoScope::Board);
    const bool all = board.ConvertInkToObjects();
    change.commit();
    if (!all)
        AppMessageBox(m_view, u"一部のインク注釈を保存できませんでした。次のスライドショーにも表示されます。"_s,
                      QMessageBox::Warning);
}

// ---- Commands

void SlideShow::BindCommands()
{
    const auto runs = [this] { return CommandState{IsRunning()}; };
    // Enabled with a running show or an active board. This is what allows toggle to dereference
    // m_board() when no show runs.
    const auto withBoard = [this] { return CommandState{IsRunning() || m_board()}; };
    // The same command ends a running show or starts one. CanShow comes first, so the user is not
    // asked about links when there is no page to show.
    const auto toggle = [this] {
        if (IsRunning())
            End();
        else if (CMultiSplitFrm &board = *m_board();
                 CanShow(board) && GoOnWithLinks(m_window, board.GetBoard(), u"スライドショーを始めますか？"_s, true))
            Start(board);
    };
    m_commands.bind(Cmd::RunSlideShow, toggle, withBoard);
    m_commands.bind(
        Cmd::SlideShowHelp,
        [this, toggle] {
            if (IsRunning())
                ShowHelp();
            else
                toggle();
        },
        withBoard);
    for (const int end : {Cmd::EndSlideShow, Cmd::LeaveSlideShow})
        m_commands.bind(
            end, [this] { End(); }, runs);
    m_commands.bind(
        Cmd::NextSlide, [this] { m_view->ShowNextSlidePage(); }, runs);

    BoardBinder(m_commands, m_board)
        .Bind(
            Cmd::PageTransition,
            [this](CMultiSplitFrm &frame) {
                CSlideAnimDlg dialog(frame.GetView().GetDocument()->Settings().slide, m_window);
                if (dialog.exec() != QDialog::Accepted)
                    return;
                Transaction change(frame.GetView(), UndoScope::Board);
                for (CDrawDoc *page : frame.GetBoard().GetPages()) {
                    // Master pages are left out in any case. With pages A, B and C, and B in
                    // front, the dialog changes only B unless it was told to take all pages.
                    if (page->IsMasterPage() || (!dialog.ForAllPages() && page != frame.GetView().GetDocument()))
                        continue;
                    page->ChangeSettings([&](PageSettings &settings) { dialog.ApplyTo(settings.slide); });
                }
                change.commit();
                const QString sound = dialog.GetSoundFile();
                // Added after the commit: a sound that cannot be loaded costs a message, while the
                // new settings stay.
                if (!sound.isEmpty() && !frame.GetBoard().Sounds().AddSoundFile(sound)) // it travels with the board
                    frame.GetView().ShowMessage(u"サウンドファイルを読み込めません。 [%1]"_s.arg(sound));
            },
            [](const CMultiSplitFrm &frame) { return !frame.GetView().GetDocument()->IsMasterPage(); });
}

void SlideShow::BindInk()
{
    // Each mode is copied into its handlers by mode = mode, as the binding itself ends with its
    // turn of the loop.
    for (const auto &[id, mode] : {std::pair{Cmd::InkArrow, InkMode::Arrow},
                                   {Cmd::InkPen, InkMode::Pen},
                                   {Cmd::InkHighlighter, InkMode::Highlighter},
                                   {Cmd::InkThirdPen, InkMode::ThirdPen},
                                   {Cmd::InkEraser, InkMode::Eraser}})
        m_commands.bind(
            id, [this, mode = mode] { m_view->SetInkPenType(mode); },
            [this, mode = mode] {
                // First whether the command is enabled, then whether it is checked. The eraser
                // also needs ink to erase. m_view is tested first in both, since states are asked
                // for outside a show too.
                return CommandState{m_view && (mode != InkMode::Eraser || m_view->HasInk()),
                                    m_view && m_view->Tool().GetMode() == mode};
            });
    m_commands.bind(
        Cmd::EraseAllInk, [this] { m_view->EraseAllInk(); },
        [this] { return CommandState{m_view && m_view->HasInk()}; });
    m_commands.bind(
        Cmd::InkColor, [this] { ChooseInkColor(QCursor::pos()); },
        [this] { return CommandState{m_view && m_view->Tool().Writes()}; });
}

void SlideShow::ChooseInkColor(QPoint global)
{
    CColorPopupEx popup(m_view);
    auto *widths = new QMenu(u"太さ(&W)"_s, &popup);
    for (const auto &[command, millimetres] : inkWidths) {
        // The table is in millimetres and the pen in points. Neighbouring widths lie at least 0.05
        // mm apart, so the tolerance of 0.1 points below has to stay under 0.05 times this factor,
        // or two entries would be checked at once.
        const double points = millimetres * CInkPenStroke::millimetre;
        // Borrows only the text of the command. Choosing the entry sets the width of the ink and
        // does not run the command itself.
        QAction *width = widths->addAction(m_commands.action(command)->text(), this,
                                           [this, points] { m_view->SetInkWidth(points); });
        width->setCheckable(true);
        width->setChecked(std::abs(m_view->Tool().GetWidth() - points) < 0.1);
    }
    popup.AddEntryMenu(widths);
    popup.SetColor(m_view->Tool().GetColor());
    connect(&popup, &CColorPopupEx::colorChosen, m_view, &CSlideShowView::SetInkColor);
    // Moved up by its own height, so that its lower edge is at the given point: a popup 200 high,
    // asked for at y 900, opens at y 700.
    popup.exec(global - QPoint(0, popup.sizeHint().height()));
}

void SlideShow::ShowMenu(QPoint global)
{
    constexpr int showMenu = 45;
    const std::unique_ptr<QMenu> menu = makeContextMenu(showMenu, m_commands);
    if (!menu)
        return;
    // Outside a show these turn the pages of the editor.
    for (const auto &[id, turn] : {std::pair{Cmd::PreviousPage, &CSlideShowView::ShowPrevSlidePage},
                                   {Cmd::FirstPage, &CSlideShowView::ShowFirstSlidePage},
                                   {Cmd::LastPage, &CSlideShowView::ShowLastSlidePage}}) {
        QAction *page = m_commands.action(id);
        // Without this check insertAction would append the new entry at the end, because it finds
        // no action to put it before.
        if (!menu->actions().contains(page))
            continue;
        auto *own = new QAction(page->icon(), page->text(), menu.get());
        connect(own, &QAction::triggered, m_view, turn);
        // Inserted before the old action and only then is that one removed, which keeps the place
        // in the menu. The removed action belongs to the registry and lives on; the new one goes
        // with the menu.
        menu->insertAction(page, own);
        menu->removeAction(page);
    }
    menu->exec(global);
}

void SlideShow::ShowHelp()
{
    const InkMode mode = m_view->Tool().GetMode();
    // The pointer is an arrow while the help is open, and the tool in use comes back afterwards.
    // The show may end during exec, which is why m_view is tested again.
    m_view->SetInkPenType(InkMode::Arrow);
    CSlideHlpDlg(m_view).exec();
    if (m_view)
        m_view->SetInkPenType(mode);
}

// ---- Links

void SlideShow::Follow(CDrawObj &object)
{
    const CHyperLink *link = object.GetHyperLink();
    if (!link)
        return;
    const QString target = link->GetTarget();
    switch (link->GetKind()) {
    case CHyperLink::File:
        // Two handlers are passed along: a board is left to whoever receives boardWanted, while a
        // sound plays within the running show.
        return FollowFile(m_view, object.ResolvePath(target),
                          {[this](const QString &board) { emit boardWanted(board); },
                           [this](const QString &sound) { m_view->Stage().PlaySound(sound, GetFileName(sound)); }});
    case CHyperLink::Web:
        return FollowWebPage(m_view, target);
    case CHyperLink::Page:
        // The cast relies on links of kind Page being CPageLink objects.
        return FollowPage(static_cast<const CPageLink &>(*link));
    case CHyperLink::NoKind:
        break;
    }
}

void SlideShow::FollowPage(const CPageLink &link)
{
    switch (link.GetAction()) {
    case PageTarget::Next:
        return m_view->ShowNextSlidePage();
    case PageTarget::Previous:
        return m_view->ShowPrevSlidePage();
    case PageTarget::First:
    case PageTarget::Home:
        return m_view->ShowFirstSlidePage();
    case PageTarget::Last:
        return m_view->ShowLastSlidePage();
    case PageTarget::LastShown:
        return m_view->ShowLastShownPage();
    case PageTarget::EndOfShow:
        // Called from within a signal of the view, which End allows for by deleting the view
        // later.
        return End();
    case PageTarget::Print:
        return Print(false);
    case PageTarget::PrintPreview:
        return Print(true);
    default:
        m_view->GoToPage(m_shown->GetBoard().GetPageIndex(m_shown->GetBoard().FindPage(link.GetPage())));
    }
}

void SlideShow::Print(bool preview)
{
    // The sheets belong to this method and go out by reference. Receivers must be done with them
    // when the signal returns, so the connection may not be a queued one.
    const std::unique_ptr<CMultiDoc> sheets = BuildSlidePrintPages(m_shown->GetBoard(),
                                                                   Folders::data(u"back/スライド背景.dmt"_s));
    if (!sheets)
        m_view->ShowMessage(u"お選びいただいた商品がありません。"_s);
    else if (preview)
        emit previewWanted(*sheets, m_view);
    else
        emit printWanted(*sheets, m_view);
}

} // namespace editor
