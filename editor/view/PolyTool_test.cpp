/*
 * Drives the drawing tools through commands and simulated mouse input, and checks the shapes that
 * come out, the undo steps they leave and the tool that is current afterwards. The fixture
 * supplies the view, the board and the commands; each test starts a tool by its command and then
 * clicks or drags on the page.
 */
#include "editor/commands/Cmd.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/view/ViewFixture.h"

class PolyToolTest : public DrawViewTest
{
protected:
    static constexpr int polygon = Cmd::Polygon, polyline = Cmd::Polyline, curve = Cmd::Curve, freehand = Cmd::Freehand;
    // Null unless a single CDrawRect is selected, so a test that gets one also knows that the
    // figure was converted.
    CDrawRect *Shape() const { return dynamic_cast<CDrawRect *>(view.GetSingleSelection()); }
};

TEST_F(PolyToolTest, ClicksMakeOneFigureAndOneUndoStep)
{
    EXPECT_TRUE(commands.execute(polyline));
    for (const QPoint at : {QPoint(500, 500), {900, 500}, {900, 900}})
        Click(at);
    DoubleClick({500, 900});
    ASSERT_TRUE(Shape());
    // Three clicks and the first press of the double click; the point that followed the pointer is
    // not among them.
    EXPECT_EQ(Shape()->GetFreeOutline().Count(), 4);
    EXPECT_TRUE(Shape()->IsOpenOutline());
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    EXPECT_TRUE(commands.execute(Cmd::ToggleOutlineClosed)); // closed
    EXPECT_FALSE(Shape()->IsOpenOutline());
    // The first undo opens the outline again, the second takes away the whole figure, whatever the
    // number of clicks.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(PolyToolTest, APolygonIsFilledLikeOtherShapes)
{
    // A rectangle drawn with the same defaults tells what the polygon's fill has to be.
    const bool filled = Draw(rectangle, {100, 100}, {300, 200})->IsFillOn();
    EXPECT_TRUE(commands.execute(polygon));
    for (const QPoint at : {QPoint(500, 500), {900, 500}, {900, 900}})
        Click(at);
    Click({500, 500}); // back at its first point
    ASSERT_TRUE(Shape());
    EXPECT_FALSE(Shape()->IsOpenOutline());
    EXPECT_EQ(Shape()->IsFillOn(), filled);
    // The fourth click closed the outline and added no corner.
    EXPECT_EQ(Shape()->GetFreeOutline().Count(), 3);
}

TEST_F(PolyToolTest, EscapeLeavesAnUndoneStepAndAnotherToolOrPageFinishesIt)
{
    const auto begin = [&](int tool) {
        EXPECT_TRUE(commands.execute(tool));
        Click({500, 500});
        Click({900, 500});
        Click({700, 800});
        Move({900, 900});
    };
    const auto nothingLeft = [&](const char *how) {
        EXPECT_FALSE(board.IsModified()) << how;
        EXPECT_FALSE(view.GetUnderConstruction()) << how;
        EXPECT_FALSE(board.Undo().CanUndo()) << how;
        EXPECT_TRUE(Objects().isEmpty()) << how;
    };
    board.SetModifiedFlag(false);
    for (const int tool : {polygon, polyline, curve}) {
        begin(tool);
        // Escape finishes the figure and undoes it at once: nothing can be undone any more, but
        // redo brings it back.
        EXPECT_TRUE(commands.execute(Cmd::Cancel));
        nothingLeft("Escape");
        EXPECT_TRUE(commands.execute(redo));
        EXPECT_EQ(Objects().size(), 1) << "redone";
        EXPECT_TRUE(commands.execute(undo));
        begin(tool);
        // Choosing another tool finishes the figure and keeps it, and the new tool stays current.
        EXPECT_TRUE(commands.execute(rectangle));
        EXPECT_EQ(tools.CurrentId(), Cmd::Rectangle);
        EXPECT_EQ(Objects().size(), 1);
        EXPECT_TRUE(commands.execute(undo));
        nothingLeft("undo");
        EXPECT_TRUE(commands.execute(Cmd::Select));
    }
    begin(polygon);
    CDrawDoc *page = view.GetDocument();
    // Leaving the page finishes the polygon, too, so it is there on return.
    view.SetPage(nullptr);
    view.SetPage(page);
    EXPECT_EQ(Objects().size(), 1);
    // A single click leaves one point, and a polygon needs three: the count stays at 1.
    EXPECT_TRUE(commands.execute(polygon));
    Click({1200, 900}); // too little to stand
    EXPECT_TRUE(commands.execute(Cmd::Select));
    EXPECT_EQ(Objects().size(), 1);
}

TEST_F(PolyToolTest, ACurveRunsThroughItsAnchors)
{
    EXPECT_TRUE(commands.execute(curve));
    Drag({500, 500}, {600, 300});
    Drag({1000, 500}, {1100, 700});
    DoubleClick({1500, 500});
    ASSERT_TRUE(Shape());
    EXPECT_TRUE(Shape()->GetFreeOutline().Points()[1].IsControl());
    // The path ends at its current position, which must be the last anchor.
    EXPECT_NEAR(Shape()->GetOutline().currentPosition().x(), 1500, 5);
}
