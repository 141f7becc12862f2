/*
 * Plays pointer and key input into a drawing view and checks where objects end up, what is
 * selected and which undo steps remain. A test puts objects straight into the document, selects
 * them, then drags, clicks or runs commands through the fixture's helpers. The view, the board
 * with its undo history and the snap settings are shared by the steps of a test, so the order of
 * those steps matters. Results are compared either exactly or within a tolerance, depending on
 * whether rounding to pixels can show in them.
 */
#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/ViewFixture.h"

#include <QDeadlineTimer>
#include <QMdiArea>
#include <QMdiSubWindow>

// Working on objects with the pointer and the keys.
class SelectToolTest : public DrawViewTest
{
protected:
    // Bypasses the commands, so the object is there without an undo step; tests that end by
    // expecting CanUndo() to be false depend on that. The document takes ownership and the
    // returned pointer is borrowed. Where an undo may have put another object in its place, the
    // tests look it up again by id or through Objects().
    CDrawObj *Add(const Rect &place, double angle = 0, ObjectKind kind = ObjectKind::Rectangle)
    {
        auto object = std::make_unique<CDrawRect>(place, view.GetDocument(), kind);
        object->SetAngle(angle);
        return view.GetDocument()->Add(std::move(object));
    }
    // Where the pointer is, to the nearest pixel.
    void ExpectNear(QPoint a, QPoint b, const char *what)
    {
        // One pixel in document units, rounded up, plus one unit for rounding: at 2.5 units per
        // pixel the tolerance is 3 + 1 = 4.
        const int pixel = int(std::ceil(view.UnitsPerPixel())) + 1;
        EXPECT_LE(std::abs(a.x() - b.x()), pixel) << what << ": " << a.x() << " " << b.x();
        EXPECT_LE(std::abs(a.y() - b.y()), pixel) << what << ": " << a.y() << " " << b.y();
    }
};

TEST_F(SelectToolTest, ATurnedBoxGrowsAwayFromItsOppositeCorner)
{
    CDrawObj *box = Add({1000, 1000, 1600, 1400}, 30);
    view.Select(box);
    // Both points are taken before the drag, because the handles move with the box. The position
    // is stored unturned and turned about its middle; growing shifts that middle, so the stored
    // rectangle has to shift too if the opposite corner is to stay in place.
    const QPoint still = box->GetHandle(Handle::TopLeft), to = box->GetHandle(Handle::BottomRight) + QPoint(200, 150);
    Drag(box->GetHandle(Handle::BottomRight), to);
    ExpectNear(box->GetHandle(Handle::TopLeft), still, "opposite corner");
    ExpectNear(box->GetHandle(Handle::BottomRight), to, "dragged corner");
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Objects().first()->GetPositionRef(), Rect(1000, 1000, 1600, 1400));
}

TEST_F(SelectToolTest, SeveralObjectsGrowByTheSameFactors)
{
    // The line runs from right to left, so its width is 1800 - 2000 = -200. The sign carries its
    // direction and must survive the scaling.
    CDrawObj *first = Add({300, 300, 500, 400}), *second = Add({1000, 300, 1400, 500}),
             *line = Add({2000, 900, 1800, 700}, 0, ObjectKind::Line);
    view.Select({first, second, line});
    // The handle is the bottom right corner of the first object, which grows from 200 x 100 to 400
    // x 200. The second takes over the factor 2, not the distance: 400 x 200 becomes 800 x 400,
    // measured from its own top left corner.
    Drag({500, 400}, {700, 500}); // twice as large
    ExpectNear(second->GetPositionRef().topLeft(), {1000, 300}, "top left");
    EXPECT_NEAR(second->GetPositionRef().width(), 800, 30);
    EXPECT_NEAR(second->GetPositionRef().height(), 400, 20);
    EXPECT_LT(line->GetPositionRef().width(), -380) << "a line keeps its direction";
}

TEST_F(SelectToolTest, SeveralObjectsTurnTogether)
{
    CDrawObj *first = Add({300, 300, 700, 700}), *second = Add({1000, 300, 1400, 500}, 10);
    view.Select({first, second});
    EXPECT_TRUE(commands.execute(Cmd::RotateFreely));
    // Seen from the middle of the first object, (500, 500), the pointer goes from (200, -200) to
    // (200, 200), which is 90 degrees clockwise. The second object gets the same turn on top of
    // its own 10 degrees.
    Drag({700, 300}, {700, 700}); // a quarter
    EXPECT_NEAR(first->GetAngle(), 90, 1);
    EXPECT_NEAR(second->GetAngle(), 100, 1);
}

TEST_F(SelectToolTest, ADragIsTakenBackWithoutATrace)
{
    CDrawObj *box = Add({500, 500, 700, 600});
    const quint16 id = box->GetId();
    view.Select(box);
    // Cleared after the setup, so that the check at the end sees what the drag did and nothing
    // else.
    board.SetModifiedFlag(false);
    Press({600, 550});
    Move({900, 950});
    // The button is still down here. The undo command ends the drag but reports false, since no
    // step was taken from the history; the move and the release that follow must then have no
    // effect.
    EXPECT_FALSE(commands.execute(undo)) << "it only takes the drag back";
    Move({950, 990});
    Release({950, 990});
    EXPECT_EQ(view.GetDocument()->FindObject(id)->GetPositionRef(), Rect(500, 500, 700, 600));
    EXPECT_FALSE(board.IsModified());
    EXPECT_FALSE(board.Undo().CanUndo());
    // A drag that was taken back must not come back through redo either.
    EXPECT_FALSE(board.Undo().CanRedo());
}

TEST_F(SelectToolTest, ADragShowsWhatAFullPaintWouldShow)
{
    board.DefaultAttributes().draftDrawing = false; // it shows frames only
    // Between objects that rest below and above, all of them see-through, with a connector that follows.
    CDrawObj *below = Add({300, 300, 1300, 900}), *moved = Add({500, 500, 900, 800}, 20),
             *above = Add({700, 400, 1500, 700}, 0, ObjectKind::Star);
    auto connector = std::make_unique<CConnectObj>(Rect(), view.GetDocument());
    // One end lies in the middle of the moved box, (700, 650), the other on free paper. The
    // straight way between them passes (1500, 1050), 800 to the right and 400 down, which is where
    // the second round below grips it.
    connector->SetEnds(moved->GetPositionRef().center(), {1800, 1200});
    view.GetDocument()->Add(std::move(connector));
    Add({1000, 300, 1200, 1400}, 0, ObjectKind::Ellipse);
    for (const auto &[object, colour] : {std::pair{below, Qt::yellow}, {moved, Qt::red}, {above, Qt::blue}}) {
        object->SetFillColor(colour);
        // What lies underneath shows through, so a wrong stacking order or a part painted twice
        // changes the colour of pixels.
        object->SetTransparency(40);
    }
    const auto wall = [this](QPointF from, QPointF to) {
        auto *made = Put<CHousingObj>({});
        made->SetKindWord(CHousingObj::Single);
        made->SetWallThickness(300);
        made->SetWallPoints({from, to});
        return made;
    };
    wall({300, 1700}, {1300, 1700}); // looks different where a part of the group meets it
    view.Select(wall({600, 1500}, {600, 1900}));
    // The second argument adds to the selection; without it the group would not hold both walls.
    view.Select(wall({600, 1900}, {900, 1900}), true);
    ASSERT_TRUE(commands.execute(Cmd::Group));
    view.ClearSelection();
    const auto shown = [this] { return view.viewport()->grab().toImage().convertToFormat(QImage::Format_RGB32); };
    // Sums the differences of the three channels and lets small rounding from blending pass: 4 in
    // each channel makes 12 and counts as equal, 13 does not.
    const auto differs = [](QRgb a, QRgb b) {
        return std::abs(qRed(a) - qRed(b)) + std::abs(qGreen(a) - qGreen(b)) + std::abs(qBlue(a) - qBlue(b)) > 12;
    };
    // Each round ends with an undo, so the next one finds its object at the place where it is to
    // be gripped.
    for (const QPoint from : {QPoint(600, 700), QPoint(1500, 1050), QPoint(600, 1800)}) { // box, connector, walls
        Press(from);
        Move(from + QPoint(300, 100));
        // The picture is dropped, but the painting is needed: the next move then starts from a
        // painted state, and remains of this position would show up in the comparison.
        shown();
        Move(from + QPoint(600, 200));
        const QImage seen = shown();
        view.EndDrag(); // what rests is no longer kept as pictures
        const QImage whole = shown();
        int other = 0;
        for (int y = 0; y < whole.height(); ++y)
            for (int x = 0; x < whole.width(); ++x)
                other += differs(seen.pixel(x, y), whole.pixel(x, y));
        EXPECT_EQ(other, 0) << from.x();
        Release(from + QPoint(600, 200));
        EXPECT_TRUE(commands.execute(undo));
    }
}

TEST_F(SelectToolTest, CtrlLeavesTheOriginalWhereItIs)
{
    // Drawn from right to left, so its top left corner is (900, 500) and the copy, 400 further
    // down, is expected at (900, 900).
    CDrawObj *line = Add({900, 500, 700, 500}, 0, ObjectKind::Line);
    view.Select(line);
    Press({800, 500});
    Move({800, 900});
    EXPECT_EQ(line->GetPositionRef().top, 900) << "without Ctrl it moves";
    // The pointer stays where it is and just the Ctrl key is new. The original must go back in the
    // middle of the drag, although it had already been moved.
    Move({800, 900}, Qt::ControlModifier);
    EXPECT_EQ(line->GetPositionRef().top, 500);
    Release({800, 900}, Qt::ControlModifier);
    ASSERT_EQ(Objects().size(), 2);
    ExpectNear(view.GetSingleSelection()->GetPositionRef().topLeft(), {900, 900}, "copy");
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Objects().size(), 1);
}

TEST_F(SelectToolTest, ShiftMovesAlongOneAxisAndAShakingHandNotAtAll)
{
    CDrawObj *box = Add({500, 500, 700, 600});
    view.Select(box);
    // The pointer goes 300 across and 50 down; the longer way counts and the other is dropped
    // entirely, so the top is compared exactly.
    Drag({600, 550}, {900, 600}, Qt::ShiftModifier);
    EXPECT_EQ(box->GetPositionRef().top, 500);
    EXPECT_GT(box->GetPositionRef().left, 700);
    const Rect before = box->GetPositionRef();
    // Just over one pixel, for example 3 units at 2.5 units per pixel. So small a movement must
    // not shift the box by even one unit.
    const QPoint at = before.center(), pixel(int(view.UnitsPerPixel()) + 1, 0);
    Press(at);
    Move(at + pixel);
    Release(at + pixel);
    EXPECT_EQ(box->GetPositionRef(), before);
}

TEST_F(SelectToolTest, ArrowKeysAreOneStepUntilSomethingElseHappens)
{
    const quint16 id = Add({500, 500, 700, 600})->GetId();
    const auto left = [&] { return view.GetDocument()->FindObject(id)->GetPositionRef().left; };
    view.Select(view.GetDocument()->FindObject(id));
    // Ten presses of 10 units each lead from 500 to 600, and a single undo takes them all back.
    // With Ctrl a press moves by 1 unit.
    for (int i = 0; i < 10; ++i)
        Key(Qt::Key_Right);
    EXPECT_EQ(left(), 600);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(left(), 500);
    Key(Qt::Key_Right, Qt::ControlModifier);
    EXPECT_EQ(left(), 501);
    EXPECT_TRUE(commands.execute(undo)) << "a step of its own, however soon it came";
    EXPECT_EQ(left(), 500);
    EXPECT_FALSE(board.Undo().CanUndo());
}

TEST_F(SelectToolTest, ThePageComesAlongAtTheEdgeOfTheWindow)
{
    view.SetZoom(200);
    CDrawObj *box = Add(Rect(view.FreeMiddle(), {100, 100}));
    view.Select(box);
    const double seen = view.VisibleArea().right();
    // 20 pixels beyond the right edge of the window, converted to document units.
    const QPoint outside = view.Transform().toDoc(QPointF(view.viewport()->width() + 20, 300));
    Press(box->GetPositionRef().center());
    Move(outside);
    // No further pointer moves are sent, so the page has to go on scrolling by itself while events
    // are processed. The deadline of three seconds keeps a failure from looping on.
    for (QDeadlineTimer patience(3000); !patience.hasExpired() && view.VisibleArea().right() < seen + 100;)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_GE(view.VisibleArea().right(), seen + 100);
    EXPECT_GE(box->GetPositionRef().right, seen + 100);
    Release(outside);
}

TEST_F(SelectToolTest, ADragOntoAnotherBoardLeavesTheObjectWhereItWas)
{
    QMdiArea desk;
    desk.resize(1000, 500);
    // The view belongs to the fixture, but the desk would delete it as its child. The guard is
    // declared after the desk and therefore runs before the desk is destroyed, also when the test
    // ends early.
    const auto back = qScopeGuard([this] { view.setParent(nullptr); });
    desk.addSubWindow(&view)->setGeometry(0, 0, 500, 500);
    desk.addSubWindow(new QWidget)->setGeometry(500, 0, 500, 500);
    desk.show();
    for (QMdiSubWindow *window : desk.subWindowList())
        window->show();
    view.FitPage();
    const Rect place(view.FreeMiddle(), QSize(100, 100));
    const quint16 id = Add(place)->GetId();
    const MessageAnswers answers({QMessageBox::Ok});
    // The windows meet at x = 500, so 700 lies over the other one and 300 over the view itself.
    // The texts add up over both rounds: the first drag brings the message, the second must not
    // add another.
    for (const auto &[x, stays] : {std::pair(700, true), {300, false}}) {
        const QPointF to = view.viewport()->mapFromGlobal(desk.mapToGlobal(QPointF(x, 300)));
        Drag(place.center(), view.Transform().toDoc(to));
        EXPECT_EQ(view.GetDocument()->FindObject(id)->GetPositionRef() == place, stays);
        EXPECT_EQ(answers.texts.size(), 1) << "it says how to take it there";
    }
}

TEST_F(SelectToolTest, TheRubberBandTakesWhatTheOptionSays)
{
    Add({500, 500, 700, 600});
    Add({800, 500, 1000, 600});
    EXPECT_TRUE(commands.execute(Cmd::SelectWhollyInside)); // only what lies wholly inside
    // The band ends at x = 900. The first box, 500 to 700, lies inside; the second, 800 to 1000,
    // is cut by it and counts only with the other option.
    Drag({400, 400}, {900, 700});
    EXPECT_EQ(view.GetSelection().size(), 1);
    EXPECT_TRUE(commands.execute(Cmd::SelectPartlyInside)); // also what it only touches
    Drag({400, 400}, {900, 700});
    EXPECT_EQ(view.GetSelection().size(), 2);
    EXPECT_FALSE(board.Undo().CanUndo());
}

TEST_F(SelectToolTest, PointsAreMovedAddedAndRemoved)
{
    Add({500, 500, 900, 900});
    view.Select(Objects().first());
    // Asked anew each time, because switching the point editing on or off changes which object is
    // selected. It gives null while the selection is not a CDrawPoly.
    const auto figure = [&] { return dynamic_cast<CDrawPoly *>(view.GetSingleSelection()); };
    constexpr int movePoints = Cmd::EditPoints, remove = Cmd::Delete;

    EXPECT_TRUE(commands.execute(movePoints));
    ASSERT_TRUE(figure());
    EXPECT_TRUE(commands.execute(movePoints));
    ASSERT_FALSE(figure()) << "unchanged, it is a rectangle as before";
    EXPECT_EQ(Objects().first()->GetKind(), ObjectKind::Rectangle);
    EXPECT_FALSE(board.Undo().CanUndo());

    EXPECT_TRUE(commands.execute(movePoints));
    const int points = figure()->GetPointCount();
    Drag({900, 900}, {1100, 1000});
    EXPECT_NEAR(figure()->GetPositionRef().right, 1100, 5);
    PressAgain({700, 500}); // on the upper side
    Release({700, 500});
    EXPECT_EQ(figure()->GetPointCount(), points + 1);
    // Grips the point that was just added. It is also the point that the delete command takes out
    // afterwards.
    Drag({700, 500}, {700, 300});
    EXPECT_NEAR(figure()->GetPositionRef().top, 300, 5);
    EXPECT_TRUE(commands.execute(remove)); // the point, not the figure
    ASSERT_TRUE(figure());
    EXPECT_EQ(figure()->GetPointCount(), points);
    EXPECT_TRUE(commands.execute(undo));
    ASSERT_TRUE(figure() && figure()->IsEditingPoints()) << "one goes on with the points";
    EXPECT_EQ(figure()->GetPointCount(), points + 1);

    // A click on empty paper ends the editing of points. As the outline was changed this time, it
    // stays a free outline instead of turning back into a rectangle.
    Click({2000, 2000});
    ASSERT_EQ(Objects().size(), 1);
    EXPECT_EQ(Objects().first()->GetKind(), ObjectKind::FreeOutline) << "a shape again";
    EXPECT_NEAR(Objects().first()->GetPositionRef().top, 300, 5);
}

TEST_F(SelectToolTest, OneStepForwardPassesAWholeGroup)
{
    CDrawObj *box = Add({500, 500, 700, 600}), *other = Add({800, 500, 1000, 600}),
             *third = Add({1100, 500, 1300, 600});
    view.Select({other, third});
    EXPECT_TRUE(commands.execute(Cmd::Group)); // group
    CDrawObj *group = view.GetSingleSelection();
    view.Select(box);
    EXPECT_TRUE(commands.execute(Cmd::BringForward));
    // The list runs from back to front. One step takes the box past the group and both its
    // members, not just past the next entry.
    EXPECT_EQ(Objects().last(), box);
    const bool canUndo = board.Undo().CanUndo();
    view.Select(group);
    EXPECT_TRUE(commands.execute(Cmd::BringForward));
    EXPECT_EQ(Objects().first(), box);
    EXPECT_TRUE(commands.execute(Cmd::BringForward)); // nothing is left above
    EXPECT_EQ(Objects(), CDrawObjList({box, group, other, third}));
    EXPECT_TRUE(canUndo);
}

TEST_F(SelectToolTest, ACaptionStepsForwardWithItsFrame)
{
    CDrawDoc &page = *view.GetDocument();
    CDrawObj *frame = Add({500, 500, 700, 600});
    auto *caption = AddTo<CDrawEdit>(page, {500, 600, 700, 650});
    // The owner id ties the caption to the frame, so a command on the caption takes the frame
    // along and the caption stays directly in front of it.
    caption->SetOwnerId(frame->GetId());
    CDrawObj *other = Add({600, 550, 1000, 650});
    view.Select(caption);
    EXPECT_TRUE(commands.execute(Cmd::BringForward));
    EXPECT_EQ(Objects(), CDrawObjList({other, frame, caption}));
    EXPECT_TRUE(commands.execute(Cmd::SendBackward));
    EXPECT_EQ(Objects(), CDrawObjList({frame, caption, other}));
}

TEST_F(SelectToolTest, OnAGridObjectsGoWhereTheHandPutsThem)
{
    CDrawDoc &page = *view.GetDocument();
    const PageGrid &grid = page.Settings().back.grid;
    Snap().snapToGrid = true;
    const Rect place(1290, 1390, 1590, 1490); // beside the grid
    CDrawObj *object = AddTo<CDrawRect>(page, place);
    const QPoint way(20, -60);
    // Grips the object at different places along its width, since the result must not depend on
    // where the hand took hold.
    for (int x = 1300; x < 1580; x += 20) {
        object->SetPosition(place);
        view.Select(object);
        Drag({x, 1440}, QPoint(x, 1440) + way);
        const QPoint off = object->GetPositionRef().topLeft() - place.topLeft() - way;
        // The second bound is the way itself: if a coarse grid leaves the object where it was, it
        // is off by exactly 20 here and 60 in height, and that is accepted.
        EXPECT_LE(std::abs(off.x()), std::max(grid.spacingX * 5 + 1, 20.0)) << x;
        EXPECT_LE(std::abs(off.y()), std::max(grid.spacingY * 5 + 1, 60.0)) << x;
    }
}

TEST_F(SelectToolTest, ADragThatTheGridSwallowsIsNoClick)
{
    CDrawDoc &page = *view.GetDocument();
    auto made = std::make_unique<CDrawEdit>(Rect(910, 910, 1820, 1100), &page);
    made->SetText(QStringLiteral("照明のご提案"));
    CDrawObj *text = page.Add(std::move(made));
    Snap().snapToGrid = true;
    view.Select(text);
    const QPoint before = text->GetPositionRef().topLeft(), at = before + QPoint(60, 40);
    // The text is selected, so a click on it would start editing. The pointer really travels 30
    // units, and that makes it a drag even though the grid leaves the text in place.
    Drag(at, at + QPoint(0, -30));
    EXPECT_EQ(text->GetPositionRef().topLeft(), before);
    EXPECT_FALSE(text->IsEditing());
    Drag(at, at);
    EXPECT_TRUE(text->IsEditing()) << "a click is";
}

TEST_F(SelectToolTest, TurnedObjectsAreWhereOneSeesThem)
{
    CDrawObj *bar = Add({1000, 1000, 1800, 1040}, 90), *box = Add({2000, 300, 2400, 500}); // the bar stands upright
    // The bar is 800 x 40 around (1400, 1020). Turned by 90 degrees it reaches 20 to either side
    // and 400 up and down: 1380 to 1420 and 620 to 1420.
    EXPECT_EQ(bar->GetDisplayRect(), Rect(1380, 620, 1420, 1420));
    view.Select({bar, box});
    EXPECT_TRUE(commands.execute(Cmd::AlignLeft));
    // Aligned by the edge one sees, and to the box at 2000 rather than to the leftmost object.
    EXPECT_EQ(bar->GetDisplayRect().left, 2000);

    Snap().snapToGrid = true;
    view.Select(bar);
    Drag(bar->GetDisplayRect().center(), bar->GetDisplayRect().center() + QPoint(333, 0));
    // A point that snapping leaves unchanged is already on the grid. The visible corner is what
    // has to lie there, not the corner of the unturned position.
    EXPECT_EQ(view.SnapPoint(bar->GetDisplayRect().topLeft()), bar->GetDisplayRect().topLeft());
}

TEST_F(SelectToolTest, AShortDragThatTheGridSwallowsIsAClick)
{
    Snap() = {};
    // Starts on a snapped point, so that a drag of 20 units falls back onto it and leaves a shape
    // without size.
    const QPoint at = view.SnapPoint({1500, 1000});
    // The expected counts are totals, so the button has to come last: the first two commands make
    // nothing from a mere click, while the button is placed with a size of its own.
    for (const auto &[command, made] :
         {std::pair(rectangle, 0), {int(Cmd::RoundedCallout), 0}, {int(Cmd::NextPageButton), 1}}) {
        EXPECT_TRUE(commands.execute(command));
        Drag(at, at + QPoint(20, 20));
        EXPECT_EQ(Objects().size(), made) << command;
    }
    EXPECT_FALSE(Objects().first()->GetPositionRef().isEmpty());
}

TEST_F(SelectToolTest, ADoubleClickOnATextInAGroupEditsIt)
{
    auto text = std::make_unique<CDrawEdit>(Rect(300, 300, 900, 500), view.GetDocument());
    text->SetText(QStringLiteral("居間"));
    CDrawObj *label = view.GetDocument()->Add(std::move(text));
    view.Select({label, Add({1000, 300, 1400, 500})});
    EXPECT_TRUE(commands.execute(Cmd::Group));
    // The group is what is selected, yet the double click must reach through it to the member
    // under the pointer.
    PressAgain(label->GetPositionRef().center());
    EXPECT_EQ(view.GetEditedObject(), label);
}
