/*
 * Exercises page handling on boards and the export of their pictures and texts to a folder. The
 * fixture wires one command registry to one window; its tests either execute commands or call the
 * frame and view directly, then read the result back from the board, the tabs or the rulers. Tests
 * about two boards make their own pair of frames, which share the fixture's tools and commands,
 * and check that undo keeps both boards in step. The layout tests need no window: they fill a
 * board, save it into a temporary folder and compare the files found there.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/commands/CommandTable.h"
#include "editor/dialogs/DialogFixture.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/export/LayoutFiles.h"
#include "editor/frame/CustomTabCtrl.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PageCommands.h"
#include "editor/frame/Ruler.h"
#include "editor/image/DrawImage.h"
#include "editor/show/MMediaObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "platform/Dib.h"
#include "platform/Paths.h"

#include <QDir>
#include <QLineEdit>
#include <QRadioButton>
#include <QSignalSpy>
#include <QTabBar>
#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

// The tests count on what a new board holds: a master page at index 0 and one ordinary page at
// index 1, in landscape. The title carries an extension because the export names its folder after
// the title without it.
std::unique_ptr<CMultiDoc> newBoard()
{
    auto board = std::make_unique<CMultiDoc>();
    board->OnNewDocument();
    board->SetTitle(u"提案.dmt"_s);
    return board;
}

// A board in its window, with the commands about its pages.
struct PageCommands : testing::Test
{
    // The body runs once the members below exist, so the frame that the first function hands out
    // is already complete. The second function hands out an empty list of boards.
    PageCommands()
    {
        BindPageCommands(
            commands, [this] { return &frame; }, [] { return QList<CMultiDoc *>(); });
    }

    // The order of these members matters. The frame takes references to the tools and the
    // commands, so they have to be built before it and destroyed after it, and the board is a
    // reference into the frame.
    CommandRegistry commands{EditorCommands()};
    ToolBox tools;
    CMultiSplitFrm frame{newBoard(), tools, commands};
    CMultiDoc &board = frame.GetBoard();
};

} // namespace

TEST_F(PageCommands, TheShowLeavesPagesOut)
{
    frame.SwitchToPage(1);
    // A page starts out as shown, so there is nothing to include and execute() returns false. The
    // same answer comes back below when an excluded page is to be excluded again.
    EXPECT_FALSE(commands.execute(Cmd::IncludePageInShow));
    EXPECT_TRUE(commands.execute(Cmd::ExcludePageFromShow));
    EXPECT_FALSE(board.GetPage(1)->IsPageShown());
    EXPECT_FALSE(commands.execute(Cmd::ExcludePageFromShow));
    EXPECT_TRUE(commands.execute(Cmd::IncludePageInShow));
    EXPECT_TRUE(board.GetPage(1)->IsPageShown());
    frame.SwitchToPage(0); // a master page is never shown by itself
    EXPECT_FALSE(commands.execute(Cmd::ExcludePageFromShow));
}

TEST_F(PageCommands, RulersComeAndGoAtOnce)
{
    CDrawDoc &page = *frame.GetView().GetDocument();
    for (const bool shown : {false, true}) {
        PageSettings settings = page.Settings();
        settings.rulersShown = shown;
        page.SetSettings(settings);
        // The window is not shown here, so isVisible() would be false in both rounds. isHidden()
        // tells whether the ruler itself was hidden. No events are processed in between, so the
        // change has to arrive within SetSettings().
        EXPECT_EQ(frame.findChild<Ruler *>()->isHidden(), !shown);
    }
}

TEST_F(PageCommands, ThePageStaysInPlaceBesideThePanelOfATool)
{
    CDrawView &view = frame.GetView();
    frame.resize(1200, 700);
    frame.show();
    // Follows one fixed point of the page in coordinates of the window. Those of the viewport
    // would not do, as the viewport itself may shift when a panel takes room beside it.
    const auto where = [&] { return view.viewport()->mapTo(&frame, view.DocToClient({2000, 1000})).toPoint(); };
    for (const bool pageBar : {false, true}) {
        frame.ShowPageBar(pageBar);
        // Zero stands for FitPage() in this list, any greater number for a zoom that is set by
        // hand.
        for (const double zoom : {0., 70.}) { // fitted, and as somebody wanted it
            // Lets the layout settle after the page bar came or went, so that the position taken
            // as the reference is a final one.
            QCoreApplication::processEvents();
            zoom > 0 ? view.SetZoom(zoom) : view.FitPage();
            const QPoint before = where();
            auto *panel = new QWidget;
            panel->setFixedWidth(230);
            view.ShowSidePanel(panel);
            EXPECT_EQ(where(), before) << zoom;
            panel->hide();
            EXPECT_EQ(where(), before) << zoom;
            EXPECT_EQ(frame.IsPageBarShown(), pageBar);
            // Qt takes a deleted widget out of its parent, so the next round begins without the
            // old panel.
            delete panel;
        }
    }
}

TEST_F(PageCommands, AllPagesLieAlikeWhicheverIsInView)
{
    board.AddPage(u"案"_s);
    // Paper and orientation are set together, since the size is stored as it lies: 420 x 297 for
    // orientation 1, 297 x 420 for 0.
    const auto turn = [](CDrawDoc &page, int orientation) {
        BACKINFO back = page.GetBackInfo();
        back.paper = orientation == 1 ? QSize(420, 297) : QSize(297, 420);
        back.orientation = orientation;
        page.SetBackInfo(back);
    };
    for (int i = 0; i < 3; ++i)
        turn(*board.GetPage(i), 1);
    // Now the page in view lies right and another one does not. The command must look at the whole
    // board: judged by page 1 alone there would be nothing to do, and page 2 would stay upright.
    turn(*board.GetPage(2), 0);
    frame.SwitchToPage(1);
    MessageAnswers answers;
    EXPECT_TRUE(commands.execute(Cmd::Landscape));
    EXPECT_EQ(board.GetPage(2)->GetBackInfo().paper, QSize(420, 297));
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(commands.execute(Cmd::Landscape));
    // The count is still that of the first call, so no second question was asked.
    EXPECT_EQ(answers.texts.size(), 1) << "there is nothing left to turn";
}

TEST_F(PageCommands, PagesMoveBetweenBoards)
{
    CMultiSplitFrm from(newBoard(), tools, commands), to(newBoard(), tools, commands);
    from.GetBoard().AddPage(u"案"_s);
    to.GetBoard().AddPage(u"案"_s);
    ASSERT_EQ(from.GetBoard().GetPageCount(), 3); // master page, first page, 案

    EXPECT_FALSE(to.MayPlacePage(from, 2, 0, false)) << "a page before the master pages";
    EXPECT_FALSE(to.MayPlacePage(from, 0, 2, true)) << "a master page between the pages";
    ASSERT_TRUE(to.MayPlacePage(from, 2, 1, false));
    EXPECT_TRUE(from.MovePageTo(2, 1, to));
    EXPECT_EQ(from.GetBoard().GetPageCount(), 2);
    // The target has a page named 案 already, so the newcomer gets a number. Its pages are now the
    // master page, 案(2), the first page and 案.
    EXPECT_EQ(to.GetBoard().GetPage(1)->GetName(), u"案(2)"_s);
    EXPECT_EQ(to.GetCurrentPage(), 1);
    const auto pages = [&] { return std::pair(from.GetBoard().GetPageCount(), to.GetBoard().GetPageCount()); };
    // Page counts of source and target: three each while apart, two and four once the page has
    // moved.
    const std::pair apart(3, 3), moved(2, 4);
    // The move is one step in the history of both boards. Each round undoes and redoes it from one
    // side and ends in the moved state, which is where the next round starts.
    for (CDrawView *view : {&to.GetView(), &from.GetView()}) {
        EXPECT_EQ(pages(), moved);
        view->OnEditUndo();
        EXPECT_EQ(pages(), apart) << "taken back in one board, it is in the other one again";
        view->OnEditRedo();
    }
    // The source is down to its master page and one ordinary page. Giving that away would leave it
    // without an ordinary page, so its count stays 2 while the target grows from 4 to 5, and undo
    // in the target removes just the copy.
    EXPECT_TRUE(from.MovePageTo(1, 1, to)) << "the only page goes as a copy";
    EXPECT_EQ(from.GetBoard().GetPageCount(), 2);
    EXPECT_EQ(to.GetBoard().GetPageCount(), 5);
    to.GetView().OnEditUndo();
    EXPECT_EQ(to.GetBoard().GetPageCount(), 4);
}

TEST_F(PageCommands, AMovedPageIsNeverInNeitherBoardWhicheverIsClosed)
{
    // Held by pointers, so that one window can be destroyed while the other lives on with a
    // history that mentions both.
    for (const bool closesTarget : {true, false}) {
        auto from = std::make_unique<CMultiSplitFrm>(newBoard(), tools, commands);
        auto to = std::make_unique<CMultiSplitFrm>(newBoard(), tools, commands);
        for (const auto &frame : {from.get(), to.get()}) {
            // Adding the page as a transaction gives each board an older undo step beneath the
            // move. The flag is cleared afterwards, so that IsModified() below speaks of the move
            // and its undo alone.
            Transaction change(frame->GetView(), UndoScope::Board);
            frame->GetBoard().AddPage(u"案"_s);
            change.commit();
            frame->GetBoard().SetModifiedFlag(false);
        }
        EXPECT_TRUE(from->MovePageTo(1, 1, *to));
        EXPECT_TRUE(to->GetBoard().GetPage(1)->IsOnlyHere());
        (closesTarget ? to : from).reset();

        CMultiSplitFrm &left = closesTarget ? *from : *to;
        const auto count = [&] { return left.GetBoard().GetPageCount(); };
        // With the target closed, the source takes its page back and goes from 2 to 3. With the
        // source closed, the page has nowhere to return to, so the target keeps it and stays at 4.
        left.GetView().OnEditUndo();
        EXPECT_EQ(count(), closesTarget ? 3 : 4);
        // A source that has its page back equals its saved state and is unmodified. A target that
        // keeps the page differs from its file and must say so, or the page would be lost on
        // closing.
        EXPECT_EQ(left.GetBoard().IsModified(), !closesTarget) << "the file lacks a page that stays";
        left.GetView().OnEditUndo();
        EXPECT_EQ(count(), closesTarget ? 2 : 3) << "older steps go on";
        // The first redo brings back the page that was added. The second one meets the move, whose
        // other board is gone, and leaves the count as it is: 2, 3, 3 in the source and 3, 4, 4 in
        // the target.
        left.GetView().OnEditRedo();
        left.GetView().OnEditRedo();
        EXPECT_EQ(count(), closesTarget ? 3 : 4);
    }
}

TEST_F(PageCommands, APageOnAnotherBoardKeepsWhatItsMasterPageShows)
{
    CMultiSplitFrm from(newBoard(), tools, commands), to(newBoard(), tools, commands);
    // Counts the objects on the master page that applies to a page of the target, with 0 if none
    // applies.
    const auto shown = [&](int page) {
        const CDrawDoc *master = to.GetBoard().GetAppliedMasterPage(to.GetBoard().GetPage(page));
        return master ? master->GetObjects().size() : 0;
    };
    EXPECT_TRUE(from.CopyPageTo(1, 2, to));
    EXPECT_EQ(to.GetBoard().GetMasterPageCount(), 1) << "an empty one lends nothing";

    CDrawDoc &company = *from.GetBoard().GetMasterPage(0);
    AddTo<CDrawRect>(company, {100, 100, 900, 300});
    QSignalSpy told(&to.GetView(), &CDrawView::statusText);
    EXPECT_TRUE(from.CopyPageTo(1, 3, to));
    EXPECT_EQ(to.GetBoard().GetMasterPageCount(), 2);
    // Asks for the current page instead of a fixed index, because a master page that comes along
    // shifts the ordinary pages behind it.
    EXPECT_EQ(shown(to.GetCurrentPage()), 1);
    EXPECT_TRUE(told.last().first().toString().contains(company.GetName()));
    // The master page that came with the copy before serves this one too: the count further down
    // is still 2.
    EXPECT_TRUE(from.CopyPageTo(1, 3, to));
    EXPECT_EQ(shown(to.GetCurrentPage()), 1);

    // Once its board was closed, only what it shows tells that it is the same.
    CMultiSplitFrm later(newBoard(), tools, commands);
    AddTo<CDrawRect>(*later.GetBoard().GetMasterPage(0), {100, 100, 900, 300});
    EXPECT_TRUE(later.CopyPageTo(1, 3, to));
    EXPECT_EQ(shown(to.GetCurrentPage()), 1);
    EXPECT_EQ(to.GetBoard().GetMasterPageCount(), 2);
    // Takes back the last three of the four copies. The third undo reaches the copy that brought
    // the master page, which leaves together with it, so one master page remains.
    for (int i = 0; i < 3; ++i)
        to.GetView().OnEditUndo();
    EXPECT_EQ(to.GetBoard().GetMasterPageCount(), 1);
}

TEST_F(PageCommands, ALinkToAPageThatStaysBehindIsTold)
{
    CMultiSplitFrm from(newBoard(), tools, commands), to(newBoard(), tools, commands);
    CMultiDoc &source = from.GetBoard();
    source.AddPage(u"平面図"_s);
    source.AddPage(u"展開図"_s);
    AddTo<CDrawRect>(*source.GetPage(2), {100, 100, 900, 300})
        ->SetHyperLink(std::make_unique<CPageLink>(source.GetPage(3)->GetId()));
    QSignalSpy told(&to.GetView(), &CDrawView::statusText);
    // Reports whether a message about links has come since the last call, and empties the spy in
    // doing so. The cast reaches the list that QSignalSpy derives from, since the spy itself,
    // being a QObject, can't be assigned.
    const auto tells = [&] {
        return std::ranges::any_of(std::exchange(static_cast<QList<QList<QVariant>> &>(told), {}),
                                   [](const auto &text) { return text[0].toString().contains(u"リンク"_s); });
    };
    for (const int page : {2, 3}) { // whichever goes
        // The rectangle on page 2 links to page 3. Whichever of the two goes first, the link and
        // its destination are on different boards for a while, and that has to be told.
        EXPECT_TRUE(from.MovePageTo(page, 2, to));
        EXPECT_TRUE(tells()) << page;
        // Index 2 is right in both rounds: if page 2 went, page 3 has moved up to its place, and
        // if page 3 went, page 2 is still there.
        EXPECT_TRUE(from.MovePageTo(2, 2, to));
        EXPECT_FALSE(tells()) << "together they are linked again";
        to.GetView().OnEditUndo();
        to.GetView().OnEditUndo();
        // Called for its side effect: messages that came with the undo steps must not count in the
        // next round.
        tells();
    }
}

TEST_F(PageCommands, NumbersInNamesFollowTheOrder)
{
    // Starts at 1 to leave the master page out.
    const auto names = [&] {
        QStringList all;
        for (int i = 1; i < board.GetPageCount(); ++i)
            all += board.GetPage(i)->GetName();
        return all.join(u' ');
    };
    frame.SwitchToPage(1);
    EXPECT_TRUE(commands.execute(Cmd::AddPage));
    EXPECT_TRUE(frame.RenamePage(2, u"平面図"_s));
    EXPECT_TRUE(commands.execute(Cmd::AddPage));
    EXPECT_EQ(names(), u"1ページ 平面図 3ページ"_s);
    const CDrawDoc *last = board.GetPage(3);
    // With its own frame as the target, the move changes the order within the board. The former
    // 3ページ becomes 1ページ and the former 1ページ becomes 2ページ, while the name given by hand stays as it
    // is.
    EXPECT_TRUE(frame.MovePageTo(3, 1, frame));
    EXPECT_EQ(names(), u"1ページ 2ページ 平面図"_s);
    // Compares pointers: it is the same page object in a new place, not a copy of it.
    EXPECT_EQ(board.GetPage(1), last);
    frame.DeletePage(1);
    EXPECT_EQ(names(), u"1ページ 平面図"_s);
    frame.GetView().OnEditUndo();
    frame.GetView().OnEditUndo();
    EXPECT_EQ(names(), u"1ページ 平面図 3ページ"_s);
}

TEST_F(PageCommands, TabsFollowNamesPrintMarksAndUndo)
{
    frame.SwitchToPage(1);
    const auto textOfTab = [&] {
        // Gives updates of the tabs that were put off until the event loop runs a chance to happen
        // before the text is read.
        QCoreApplication::processEvents();
        return frame.findChild<QTabBar *>()->tabText(1);
    };
    EXPECT_EQ(textOfTab(), u"1ページ [1]"_s);
    EXPECT_TRUE(frame.RenamePage(1, u"平面図"_s));
    EXPECT_EQ(textOfTab(), u"平面図 [1]"_s);
    EXPECT_TRUE(commands.execute(Cmd::TogglePagePrinted));
    EXPECT_EQ(textOfTab(), u"平面図"_s) << "only printed pages have a number";
    // Renaming and the print mark are separate steps: the first undo brings the number back, the
    // second one the name.
    frame.GetView().OnEditUndo();
    EXPECT_EQ(textOfTab(), u"平面図 [1]"_s);
    frame.GetView().OnEditUndo();
    EXPECT_EQ(textOfTab(), u"1ページ [1]"_s);
}

TEST_F(PageCommands, PageSetupGivesPagesOnlyWhatWasChanged)
{
    // Handed in as 297 x 210 with orientation 0, the paper is read back below as 210 x 297: the
    // orientation decides which side is the width.
    board.AddPage(u"別紙"_s)->SetPaper({297, 210}, 0, 9);
    board.SetModifiedFlag(false);
    frame.SwitchToPage(1);
    const QSize a3(420, 297), a4(210, 297);
    const auto setUp = [&](const std::function<void(QDialog &)> &edit) {
        // The answer has to be arranged before the command runs, since it is the command that
        // opens the dialog.
        AnswerNextDialog(edit);
        EXPECT_TRUE(commands.execute(Cmd::PageSetup));
    };
    // Used up in this order, one for each question. A question asked too early would take the
    // Cancel meant for the first turn, which is why the steps before it check that none was asked.
    const MessageAnswers answers({QMessageBox::Cancel, QMessageBox::Ok});

    setUp([](QDialog &) {});
    EXPECT_FALSE(board.IsModified());

    // One field is changed, so page 2 takes over the resolution and keeps its A4 paper, although
    // the dialog also showed the A3 of page 1.
    setUp([](QDialog &dialog) { Field<CNumEdit>(dialog, u"解像度(&S):"_s)->SetValue(600); });
    EXPECT_EQ(board.GetPage(2)->GetBackInfo().resolution, 600);
    EXPECT_EQ(board.GetPage(2)->GetBackInfo().paper, a4);
    EXPECT_TRUE(answers.texts.isEmpty());

    const auto upright = [](QDialog &dialog) {
        for (auto *choice : dialog.findChildren<QRadioButton *>())
            if (choice->text() == u"縦(&T)"_s)
                choice->click();
    };
    setUp(upright);
    EXPECT_EQ(board.GetPage(1)->GetBackInfo().paper, a3) << "the question was answered with no";
    setUp(upright);
    EXPECT_EQ(board.GetPage(1)->GetBackInfo().paper, a3.transposed());
    // Turning passes on the paper as a whole: page 2 was A4 and is now A3 upright, like page 1.
    EXPECT_EQ(board.GetPage(2)->GetBackInfo().paper, a3.transposed());
    EXPECT_EQ(answers.texts.size(), 2);
}

TEST_F(PageCommands, TurningAllPagesAsksFirst)
{
    board.AddPage(u"別紙"_s);
    frame.SwitchToPage(1);
    const auto isUpright = [&] {
        // The checked states are brought up to date by a refresh, so it is forced before they are
        // read. Exactly one of the two actions has to be checked.
        commands.refreshNow();
        EXPECT_NE(commands.action(Cmd::Portrait)->isChecked(), commands.action(Cmd::Landscape)->isChecked());
        return commands.action(Cmd::Portrait)->isChecked();
    };
    EXPECT_FALSE(isUpright());
    const MessageAnswers answers({QMessageBox::Cancel, QMessageBox::Ok});
    // Asks for what is already so. It must not use up an answer, or the Cancel below would go to
    // the wrong question.
    EXPECT_TRUE(commands.execute(Cmd::Landscape));
    EXPECT_TRUE(answers.texts.isEmpty()) << "it lies that way";
    // This question gets Cancel. execute() still returns true: it tells that the command ran, not
    // that the pages were turned.
    EXPECT_TRUE(commands.execute(Cmd::Portrait));
    EXPECT_FALSE(isUpright());
    EXPECT_TRUE(commands.execute(Cmd::Portrait));
    EXPECT_TRUE(isUpright());
    EXPECT_EQ(board.GetPage(2)->GetBackInfo().paper, QSize(297, 420));
}

TEST_F(PageCommands, ATabIsRenamedInPlace)
{
    frame.show();
    auto *tabs = frame.findChild<CCustomTabCtrl *>();
    // Both rounds type the same name. Escape drops it and the page keeps 1ページ, Return applies it.
    for (const auto &[key, name] : {std::pair{Qt::Key_Escape, u"1ページ"_s}, {Qt::Key_Return, u"案"_s}}) {
        tabs->EditLabel(1);
        auto *edit = tabs->findChild<QLineEdit *>(QString(), Qt::FindDirectChildrenOnly);
        ASSERT_TRUE(edit);
        edit->setFocus();
        edit->setText(u"案"_s);
        QTest::keyClick(edit, key);
        EXPECT_EQ(board.GetPage(1)->GetName(), name);
        EXPECT_FALSE(tabs->IsEditing());
        // Objects given to deleteLater() go away here. Otherwise an editor that was closed but not
        // yet deleted could be found again in the next round.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

TEST_F(PageCommands, NamesOfCopies)
{
    // The spaced 案 (2) and the tight 案(1) are different names, and the cases below depend on that.
    const QStringList taken{u"案"_s, u"案 (2)"_s, u"案(1)"_s, u"別案(2)"_s};
    EXPECT_EQ(FreePageName(u"他"_s, taken), u"他"_s);
    // Counting starts at 2, and 案(2) without a space is still free. A name that already ends in a
    // number counts on from it instead of getting a second one.
    EXPECT_EQ(FreePageName(u"案"_s, taken), u"案(2)"_s);
    EXPECT_EQ(FreePageName(u"別案(2)"_s, taken), u"別案(3)"_s);
    // The last argument asks for the form with a space. There 案 (2) is taken, so 3 follows; in
    // 案(1) the tight number counts as part of the name, and a new one is put behind it.
    EXPECT_EQ(FreePageName(u"案"_s, taken, true), u"案 (3)"_s);
    EXPECT_EQ(FreePageName(u"案 (2)"_s, taken, true), u"案 (3)"_s);
    EXPECT_EQ(FreePageName(u"案(1)"_s, taken, true), u"案(1) (2)"_s);
}

TEST(LayoutFiles, EveryPictureIsThereOnceWithItsOwnContent)
{
    const QTemporaryDir folder;
    const std::unique_ptr<CMultiDoc> board = newBoard();
    EXPECT_FALSE(HasLayoutFiles(*board));
    CDrawDoc *page = board->GetPage(1);
    int side = 10;
    for (const QString &name : {u"a"_s, u"b"_s}) { // two files of one name
        const QString path = folder.filePath(name + u"/plan.png"_s);
        // The two files share a name but not a width: a/plan.png is 10 pixels wide and b/plan.png
        // 11, which shows later which of them was written where.
        ASSERT_TRUE(QDir().mkpath(folder.filePath(name)) && QImage(side++, 10, QImage::Format_RGB32).save(path));
        // Each file is placed twice, so four pictures have to end up as just two files.
        for (int i = 0; i < 2; ++i) {
            auto picture = std::make_unique<CDrawImage>(Rect(), page);
            ASSERT_TRUE(picture->PlacePictureFile(path, {}, i == 0));
            page->Add(std::move(picture));
        }
    }
    auto movie = std::make_unique<CMovieObj>(Rect(0, 0, 100, 100), page);
    movie->SetTagText(u"https://example.jp/film"_s); // nothing to copy
    page->Add(std::move(movie));
    auto unnamed = std::make_unique<CDrawImage>(Rect(0, 0, 100, 100), page);
    ASSERT_TRUE(unnamed->ImportDib(QImage(4, 4, QImage::Format_RGB32)));
    unnamed->SetTagText({});
    page->Add(std::move(unnamed));
    EXPECT_TRUE(HasLayoutFiles(*board));
    // The second round saves into the same place. The folder 提案 exists by then, so a number is
    // added instead of mixing into it.
    for (const QString &expected : {u"提案"_s, u"提案_1"_s}) {
        const Result<QString> saved = SaveLayoutFiles(*board, folder.path());
        ASSERT_TRUE(saved);
        EXPECT_EQ(*saved, folder.filePath(expected));
        // There is one folder per page that has something to save: the master page has nothing and
        // gets none.
        EXPECT_EQ(QDir(*saved).entryList(QDir::Dirs | QDir::NoDotAndDotDot), QStringList{u"1ページ"_s});
        const QDir place(*saved + u"/1ページ"_s);
        EXPECT_EQ(place.entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
                  QStringList({u"plan.png"_s, u"plan_2.png"_s, u"画像.png"_s}));
        // A width of 11 proves that the numbered file holds the picture from b and not a second
        // copy of the one from a.
        EXPECT_EQ(QImage(place.filePath(u"plan_2.png"_s)).width(), 11);
    }
}

TEST(LayoutFiles, BackgroundsOfPagesAndMastersAreThere)
{
    const QTemporaryDir folder;
    const std::unique_ptr<CMultiDoc> board = newBoard();
    const QImage image(30, 20, QImage::Format_RGB32);
    // Stores the encoded bytes and switches the kind of background to an image in the same change.
    const auto setGround = [&](int page, const QByteArray &ground) {
        board->GetPage(page)->ChangeSettings([&](PageSettings &settings) {
            settings.back.image = ground;
            settings.back.back.kind = PageBackground::Image;
        });
    };
    setGround(0, toDib(image));
    // If encoding failed, the page would get empty bytes and the count of two files below would
    // not be reached.
    setGround(1, picture::encode(image, PictureKind::Jpeg).value_or(QByteArray()));
    EXPECT_TRUE(HasLayoutFiles(*board));
    const Result<QString> saved = SaveLayoutFiles(*board, folder.path());
    ASSERT_TRUE(saved);
    QStringList found;
    // Searches the subfolders too, because the files lie in one folder per page.
    for (const QString &path : ListFilesRecursive(*saved, {})) {
        found += GetFileName(path);
        EXPECT_EQ(QImage(path).size(), image.size());
    }
    EXPECT_EQ(found.size(), 2) << found.join(u' ').toStdString();
}

TEST(LayoutFiles, NamesOfOtherSystemsAreShortened)
{
    const QTemporaryDir folder;
    const std::unique_ptr<CMultiDoc> board = newBoard();
    CDrawDoc *page = board->GetPage(1);
    auto picture = std::make_unique<CDrawImage>(Rect(0, 0, 100, 100), page);
    ASSERT_TRUE(picture->ImportDib(QImage(4, 4, QImage::Format_RGB32)));
    // The name is set after adding, through the object that Add() returns. Its path uses
    // backslashes, which are no separators outside Windows, yet only the part behind the last one
    // may become the file name.
    page->Add(std::move(picture))->SetTagText(u"C:\\写真\\"_s + QString(100, u'長') + u".png"_s);
    auto text = std::make_unique<CDrawEdit>(Rect(0, 0, 100, 100), page);
    text->SetText(u"文"_s);
    page->Add(std::move(text))->SetTagText(u"C:\\文書\\"_s + QString(100, u'長') + u".txt"_s);
    const Result<QString> saved = SaveLayoutFiles(*board, folder.path());
    ASSERT_TRUE(saved) << qPrintable(saved.error().text);
    // Of the 100 characters 65 are left, and the extension is kept after the cut. The two names
    // differ by extension alone, so neither needs a number.
    const QString start(65, u'長');
    EXPECT_EQ(QDir(*saved + u"/1ページ"_s).entryList(QDir::Files), QStringList({start + u".png"_s, start + u".txt"_s}));
}
