/*
 * Draws callouts, text frames and parts tables by command and mouse, types into them as an input
 * method would, and follows each through undo and redo. The cases share one page and one undo
 * history, so each round has to clean up before the next begins.
 */
#include "editor/commands/Cmd.h"
#include "editor/view/ViewFixture.h"

#include <QInputMethodEvent>

namespace {

constexpr int undo = Cmd::Undo, redo = Cmd::Redo;

struct CalloutTools : DrawViewTest
{};

} // namespace

TEST_F(CalloutTools, CalloutsAndTextFramesAreDrawnAndTypedIntoAtOnce)
{
    // Sends committed text straight to the view, which needs no keyboard layout for Japanese.
    const auto type = [this](const QString &text) {
        QInputMethodEvent event;
        event.setCommitString(text);
        QCoreApplication::sendEvent(&view, &event);
    };
    const QString text = QStringLiteral("玄関");
    for (const int command : {Cmd::RoundedCallout, Cmd::CloudCallout, Cmd::LineCallout1, Cmd::LineCallout2,
                              Cmd::LineCallout3, Cmd::EllipseCallout}) {
        const CDrawObj *callout = Draw(command, {500, 500}, {900, 800});
        ASSERT_TRUE(callout) << command;
        // Counts on the ids of the three line callouts being consecutive.
        const bool line = command >= Cmd::LineCallout1 && command <= Cmd::LineCallout3;
        // The drag from (500, 500) to (900, 800) gives a bubble of 400 by 300, while a callout
        // with a leader line is expected to measure 500 by 500.
        EXPECT_EQ(callout->GetPositionRef().size(), line ? QSize(500, 500) : QSize(400, 300)) << command;
        type(text);
        EXPECT_EQ(callout->GetText(), text) << command;
        // A click well clear of the callout comes first, so that the undo meets a finished callout
        // and not one being typed into.
        Click({3000, 2500});
        EXPECT_TRUE(commands.execute(undo)); // one step, whatever was typed
        EXPECT_TRUE(Objects().isEmpty()) << command;
        EXPECT_FALSE(Draw(command, {900, 800}, {500, 500})) << "drawn backwards " << command;
        // Redo still works after the refused backward drag, which shows that the drag left no undo
        // step of its own.
        EXPECT_TRUE(commands.execute(redo));
        ASSERT_EQ(Objects().size(), 1);
        EXPECT_EQ(Objects().first()->GetText(), text) << command;
        // Empties the page again, or the check after the undo in the next round would find this
        // callout.
        commands.execute(undo);
    }
    view.ClearSelection();
    EXPECT_TRUE(commands.execute(Cmd::TextFrame));
    Click({500, 500});
    const CDrawObj *frame = view.GetSingleSelection();
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->GetPositionRef().size(), QSize(700, 790));
    type(text); // in place of the text that asks for it
    EXPECT_EQ(frame->GetText(), text);
    EXPECT_TRUE(commands.execute(Cmd::AddLeader)); // its leader
    Click({2000, 800});
    // The leader adds three handles to the eight of the frame, and undo takes them away again.
    EXPECT_EQ(frame->GetHandleCount(), 11);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Objects().first()->GetHandleCount(), 8);
}

TEST_F(CalloutTools, PartsTablesGetPagesOfTheirOwn)
{
    const int pages = board.GetPageCount();
    for (const int command : {Cmd::PartsTotalTable, Cmd::PartsListTable}) {
        EXPECT_TRUE(commands.execute(command));
        // Each command adds one page with the table selected on it, and the single undo at the end
        // of the round takes the page away too.
        EXPECT_EQ(board.GetPageCount(), pages + 1);
        ASSERT_TRUE(view.GetSingleSelection());
        // The table has to lie wholly within the extent of its page.
        EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(view.GetSingleSelection()->GetPositionRef()));
        Click(view.GetSingleSelection()->GetPositionRef().center());
        EXPECT_EQ(view.GetSelection().size(), 1);
        EXPECT_TRUE(commands.execute(undo));
        EXPECT_EQ(board.GetPageCount(), pages);
    }
}
