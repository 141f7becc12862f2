/*
 * Checks that measured polygons, registered shapes, walls, fittings and dimension lines keep their
 * geometry while they are edited. A test either builds a page, adds objects and changes one of
 * them, or works on single objects without a page. Where doors, windows or measured points have to
 * follow a wall, the change runs through changeOn, which shows FollowWalls the state before it; a
 * bare call on the wall would leave that step out. Coordinates are tenths of a millimetre on paper
 * with y growing downwards, while the thickness of a wall is given in its real size.
 */
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/drawobj/WallFollowers.h"

#include <gtest/gtest.h>

namespace {

// As a step of the user does it.
template <class Change>
void changeOn(const CDrawDoc &page, const Change &change)
{
    // Owns the snapshots, while the list below holds plain pointers to them, so both have to live
    // until FollowWalls is done.
    std::vector<std::unique_ptr<CDrawObj>> kept;
    CDrawObjList before;
    for (const CDrawObj *object : page.GetObjects())
        before.append(kept.emplace_back(object->Snapshot()).get());
    // The snapshots have to be complete before this runs, since afterwards the page shows only the
    // new state and FollowWalls needs both.
    change();
    QSet<quint16> moved;
    FollowWalls(before, page, moved, true);
}

// Adds the figure with an empty box and lets the corners give it its shape. The page owns it; the
// pointer returned is for use while the object stays there.
CMeasurePoly *addFigure(CDrawDoc &page, ObjectKind kind, const QList<QPoint> &corners)
{
    auto *figure = static_cast<CMeasurePoly *>(page.Add(std::make_unique<CMeasurePoly>(Rect(), &page)));
    for (const QPoint &corner : corners)
        figure->AddPoint(corner);
    figure->SetKind(kind);
    return figure;
}

} // namespace

TEST(MeasurePoly, SidesMoveParallelToThemselves)
{
    CDrawDoc page;
    CMeasurePoly *box = addFigure(page, ObjectKind::MeasurePolygon41, {{0, 0}, {400, 0}, {400, 200}, {0, 200}});
    // This handle sits in the middle of the right side, between (400, 0) and (400, 200).
    EXPECT_EQ(box->GetHandle(2), QPoint(400, 100));
    // The side is upright, so only the x of the target counts: the box grows to 500, and the y of
    // 150 changes nothing.
    box->TrackHandle(2, {500, 150}, nullptr);
    EXPECT_EQ(box->GetPositionRef(), Rect(0, 0, 500, 200));

    CMeasurePoly *triangle = addFigure(page, ObjectKind::MeasurePolygon41, {{0, 300}, {200, 0}, {400, 300}});
    // Sides count from 0 here, so 2 is the one that closes the triangle, from (400, 300) back to
    // (0, 300). It rises to y 200 and stays level.
    EXPECT_TRUE(triangle->MoveSide(2, {100, 200}));
    EXPECT_EQ(triangle->GetPositionRef().bottom, 200);
    const CPathDiagram before = triangle->GetPath();
    EXPECT_FALSE(triangle->MoveSide(2, {100, -50})); // beyond the top, where it would turn over
    EXPECT_EQ(triangle->GetPath(), before);
}

TEST(MeasurePoly, SidesKeepTheirLengthsWhenPointsComeAndGo)
{
    CDrawDoc page;
    CMeasurePoly *box = addFigure(page, ObjectKind::MeasurePolygon, {{0, 0}, {400, 0}, {400, 200}, {0, 200}});
    // A reference into the figure, so the checks below see the list as it is after each change.
    const QList<CSideInfo> &sides = box->GetMeasureInfo().sides;
    // Side 2 is the bottom one. Its hidden length is the mark by which it is recognised when the
    // indices shift.
    box->GetMeasureInfo().sides[2].showLength = 0;
    // Splits the top side in two, so each side after it moves up by one: the hidden length goes
    // from 2 to 3, and what was side 3 becomes 4.
    ASSERT_TRUE(box->InsertPointAt({200, 0}, nullptr));
    ASSERT_EQ(sides.size(), 5);
    EXPECT_FALSE(sides[3].showLength);
    EXPECT_TRUE(sides[4].showLength);
    // Takes away a point ahead of the marked side, which therefore falls back from index 3 to 2.
    ASSERT_TRUE(box->DeletePoint(2, nullptr));
    ASSERT_EQ(sides.size(), 4);
    EXPECT_FALSE(sides[2].showLength);
}

TEST(MeasurePoly, ParallelLinesLieOutside)
{
    // Outside must not depend on the direction in which the corners were set, so the same box is
    // drawn both ways round.
    for (const bool clockwise : {true, false}) {
        CDrawDoc page;
        QList<QPoint> corners{{0, 0}, {400, 0}, {400, 200}, {0, 200}};
        if (!clockwise)
            std::reverse(corners.begin(), corners.end());
        CMeasurePoly *box = addFigure(page, ObjectKind::MeasurePolygon43, corners);
        // Reversed, the corners begin at (0, 200), and the side from (400, 0) to (0, 0) comes
        // third, which makes the top side index 2.
        const int top = clockwise ? 0 : 2;
        box->AddParallelLine(top, 5);
        const CSideInfo &side = box->GetMeasureInfo().sides[top];
        ASSERT_TRUE(page.FindObject(side.parallelLineId));
        // A distance of 5 comes out as 50 units. The top side lies at y 0, so outside is -50; a
        // line at 50 would run through the box.
        EXPECT_EQ(page.FindObject(side.parallelLineId)->GetPositionRef().top, -50) << clockwise;
        // The distance line may run up or down, so only its length is compared.
        EXPECT_EQ(std::abs(page.FindObject(side.distanceLineId)->GetPositionRef().height()), 50);
    }
}

TEST(MeasurePoly, DistanceLinesEndInTheColourOfTheDefaults)
{
    CMultiDoc board;
    board.OnNewDocument();
    // Set before the lines are made, because they take the colour when they are created. The test
    // needs a whole document, as the defaults belong to it and not to a bare page.
    board.DefaultAttributes().measureEndColor = 0x123456;
    CDrawDoc &page = *board.GetPage(board.FindNormalPage(0));
    CMeasurePoly *box = addFigure(page, ObjectKind::MeasurePolygon43, {{0, 0}, {400, 0}, {400, 200}, {0, 200}});
    box->AddParallelLine(1, 5);
    const LineEnd &end = page.FindObject(box->GetMeasureInfo().sides[1].distanceLineId)->GetStyle().endEnd;
    EXPECT_EQ(end.fillColor, 0x123456u);
    // The colour alone is not enough: PROPINFO::SetStyle, for one, passes on the fill colour of a
    // line end only when this flag is set.
    EXPECT_TRUE(end.fillColorChanged);
}

TEST(RegisteredShapes, TurnAndMirrorInTheirBoxes)
{
    const CDrawShape::Glyph star = *CreateShapeOutline(13);
    EXPECT_EQ(star.box, Rect(0, 0, 34, 32));
    EXPECT_EQ(star.points.first(), QPoint(6, 0));
    // A number without a shape gives an empty result, so it has to be tested before it is
    // dereferenced.
    EXPECT_FALSE(CreateShapeOutline(-1));

    CDrawShape shape({0, 0, 100, 60}, nullptr);
    shape.SetGlyph(*CreateShapeOutline(2)); // a trapezoid
    const QPainterPath before = shape.GetOutline();
    // One quarter turn about the centre (50, 30): the box of 100 by 60 becomes 60 by 100 and so
    // reaches from (20, -20) to (80, 80).
    shape.ApplyTextDirection(2);
    EXPECT_EQ(shape.GetPositionRef(), Rect(20, -20, 80, 80));
    EXPECT_EQ(shape.GetOutlineBounds(), shape.GetPositionRef().toRectF());
    // Three more quarter turns complete the circle. The outline is compared exactly, so the turns
    // may not leave rounding errors behind.
    for (int i = 0; i < 3; ++i)
        shape.ApplyTextDirection(2);
    EXPECT_EQ(shape.GetOutline(), before);
    // The trapezoid differs from its mirror image, so a flip that did nothing would be noticed
    // here; the second flip has to undo the first exactly.
    shape.Flip(Mirror::Vertical);
    EXPECT_NE(shape.GetOutline(), before);
    shape.Flip(Mirror::Vertical);
    EXPECT_EQ(shape.GetOutline(), before);
}

TEST(Walls, BendThroughTheirThirdPoint)
{
    CHousingObj wall({}, nullptr);
    wall.SetKindWord(CHousingObj::Curved);
    // The ends are 400 apart, so the first point gives a half circle of radius 200 upwards, the
    // second a flat arc of radius 425, and the third more than half a circle of radius 290.
    for (const QPoint via : {QPoint(200, -200), QPoint(200, 50), QPoint(200, 500)}) {
        // Without thickness the outline is the centre line itself. It is set anew each time, as
        // the round before left 200 behind.
        wall.SetWallThickness(0);
        wall.SetWallPoints({{0, 0}, {400, 0}, via});
        const QRectF line = wall.GetOutlineBounds();
        EXPECT_NEAR(via.y() < 0 ? line.top() : line.bottom(), via.y(), 1);
        wall.SetWallThickness(200); // 2 mm on paper at 1:100
        // 2 mm are 20 units, of which 10 lie on either side of the centre line, so the outer edge
        // is 10 beyond the third point.
        EXPECT_NEAR(via.y() < 0 ? wall.GetOutlineBounds().top() : wall.GetOutlineBounds().bottom(),
                    via.y() + (via.y() < 0 ? -10 : 10), 1.5);
    }
}

// A window of a plan at 1:200: its symbol is half as large as it was drawn, its three lines are not half as thin.
TEST(Fittings, KeepReadableLinesOnSmallPlans)
{
    CHousingObj window({0, 0, 46, 8}, nullptr, ObjectKind::Fitting);
    window.SetKindWord(5);
    constexpr int fine = 20; // pixels of 0.1 mm
    // Four units higher than the window, which leaves a margin of 2 above and below once the
    // painter is shifted.
    QImage paper(46 * fine, 12 * fine, QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter painter(&paper);
    painter.scale(fine, fine);
    // After the scaling, so the 2 counts in units of the plan and not in pixels.
    painter.translate(0, 2);
    DrawContext context(painter, DrawContext::Purpose::Print);
    window.Draw(context);
    int dark = 0;
    // Goes down the pixel column through the middle of the window, where its three lines are
    // crossed, and counts the dark pixels.
    for (int y = 0; y < paper.height(); ++y)
        dark += qGray(paper.pixel(23 * fine, y)) < 128;
    // Three lines of 0.13 mm, each 1.3 units or 26 pixels wide, make 78.
    EXPECT_NEAR(dark, 3 * 1.3 * fine, 6);
}

// The middle of a plan stays its middle, however slowly it is dragged larger.
TEST(PlanObjects, InnerPointsDoNotDriftWhileAPlanIsDragged)
{
    CMeasureLine line;
    std::vector<CMeasureLine::Point> points(3);
    points[1].at = {1456, 0};
    // The inner point comes after both ends in the dimension line, whereas the wall below has it
    // between them.
    points[2].at = {728, 0};
    line.SetPoints(points);
    CHousingObj wall({}, nullptr);
    wall.SetWallPoints({{0, 0}, {728, 300}, {1456, 0}});
    // 486 small steps from 1457 to 2912, twice the first width. If each step rounded the inner
    // point from the last rounded one, the errors would add up far beyond the 1 unit allowed.
    for (int width = 1457; width <= 2912; width += 3) {
        line.SetPosition({0, 0, width, 0});
        wall.SetPosition({0, 0, width, 300});
    }
    const int middle = line.GetPositionRef().right / 2;
    EXPECT_NEAR(line.GetPoints()[2].at.x(), middle, 1);
    EXPECT_NEAR(wall.GetWallPoints()[1].x(), middle, 1);
}

TEST(Walls, TakeTheirDoorsAndMeasuredPointsAlong)
{
    struct Case
    {
        const char *name;
        std::function<void(CHousingObj &)> change;
        QPointF door, end; // the middle of the door and the measured end afterwards
        double angle;
    };
    // The door begins 300 from the start of the wall and keeps that distance. When the wall grows
    // from 900 to 1200 it stays at x 400, where keeping its share of the length would bring it to
    // 500. When the wall is turned, the same 300 lead down to (100, 500).
    const Case cases[] = {{"moved", [](CHousingObj &wall) { wall.Offset(0, 182); }, {400, 382}, {1000, 382}, 0},
                          {"made longer",
                           [](CHousingObj &wall) {
                               wall.TrackHandle(2, {1300, 200}, nullptr);
                           },
                           {400, 200},
                           {1300, 200},
                           0},
                          {"turned",
                           [](CHousingObj &wall) {
                               wall.TrackHandle(2, {100, 1100}, nullptr);
                           },
                           {100, 500},
                           {100, 1100},
                           90}};
    for (const Case &c : cases) {
        SCOPED_TRACE(c.name);
        CDrawDoc page;
        auto *wall = static_cast<CHousingObj *>(page.Add(std::make_unique<CHousingObj>(Rect(), &page)));
        wall->SetKindWord(CHousingObj::Single);
        wall->SetWallThickness(150);
        wall->SetWallPoints({{100, 200}, {1000, 200}});
        auto *door = static_cast<CHousingObj *>(
            page.Add(std::make_unique<CHousingObj>(Rect(360, 160, 440, 240), &page, ObjectKind::Fitting)));
        // Called once the wall has its points and is on the page, so that there is something to
        // join.
        door->JoinWall();
        ASSERT_NEAR(door->GetOpening().center().x(), 400, 1);
        auto *line = static_cast<CMeasureLine *>(page.Add(std::make_unique<CMeasureLine>(Rect(), &page)));
        CMeasureLine::Point start, end;
        start.at = {100, 800};
        end.at = {1000, 200};
        // Only this end is tied to the wall. The start has no object and must stay at (100, 800)
        // in each case.
        end.objectId = wall->GetId();
        line->SetPoints({start, end});

        changeOn(page, [&] { c.change(*wall); });
        EXPECT_LE((door->GetOpening().center() - c.door).manhattanLength(), 2);
        // A door turned by half a turn lies in the wall just the same, so angles count modulo 180;
        // adding 360 first keeps a negative angle from giving a negative remainder.
        EXPECT_NEAR(std::fmod(door->GetAngle() + 360, 180), c.angle, 0.1);
        EXPECT_LE((line->GetPoints()[1].at - c.end).manhattanLength(), 2);
        EXPECT_EQ(line->GetPoints()[0].at, QPoint(100, 800));
    }
}

TEST(Walls, LeaveTheDoorsOfWallsThatTheyPass)
{
    CDrawDoc page;
    const auto wall = [&](int x) {
        auto *made = static_cast<CHousingObj *>(page.Add(std::make_unique<CHousingObj>(Rect(), &page)));
        made->SetKindWord(CHousingObj::Single);
        made->SetWallThickness(150);
        made->SetWallPoints({{double(x), 100}, {double(x), 900}});
        // The box is off the axis on purpose: its middle lies 37.5 to the right of the wall, and
        // joining has to bring the opening onto it.
        auto *door = static_cast<CHousingObj *>(
            page.Add(std::make_unique<CHousingObj>(Rect(x - 5, 460, x + 80, 540), &page, ObjectKind::Fitting)));
        door->JoinWall();
        return std::pair{made, door};
    };
    const auto [moved, own] = wall(300);
    const auto [other, passed] = wall(482);
    // Four steps of 91 take the wall from 300 over 391, 482 and 573 to 664. After the second it
    // lies exactly on the other wall, where its door and the other one could be mixed up. Each
    // step has its own snapshots, as separate moves do.
    for (int step = 0; step < 4; ++step)
        changeOn(page, [&] { moved->Offset(91, 0); });
    EXPECT_NEAR(own->GetOpening().center().x(), 664, 1);
    EXPECT_NEAR(passed->GetOpening().center().x(), 482, 1);
    // Moves the other wall along its own direction, so its door has to keep the x of 482.
    changeOn(page, [&] { other->Offset(0, 91); });
    EXPECT_NEAR(passed->GetOpening().center().x(), 482, 1);
    // Of two walls and two doors, the wall and the door belonging to it go, and two objects are
    // left.
    EXPECT_TRUE(moved->Delete());
    EXPECT_EQ(page.GetObjects().size(), 2) << "no door hangs in the air";
}

TEST(Walls, TakeTheirWindowsAlongWhenTheyAreBent)
{
    CDrawDoc page;
    auto *wall = static_cast<CHousingObj *>(page.Add(std::make_unique<CHousingObj>(Rect(), &page)));
    wall->SetKindWord(CHousingObj::Curved);
    wall->SetWallThickness(150);
    // A half circle about (500, 500) with radius 400; the third point (500, 100) is its top, and
    // there the window is put.
    wall->SetWallPoints({{100, 500}, {900, 500}, {500, 100}});
    auto *window = static_cast<CHousingObj *>(
        page.Add(std::make_unique<CHousingObj>(Rect(460, 60, 540, 140), &page, ObjectKind::Fitting)));
    window->JoinWall();
    auto *line = static_cast<CMeasureLine *>(page.Add(std::make_unique<CMeasureLine>(Rect(), &page)));
    line->SetPoints({{{100, 500}, {}, 0, wall->GetId()}, {{900, 500}, {}, 0, wall->GetId()}});
    ASSERT_NEAR(window->GetOpening().center().y(), 100, 3);
    // Handle 3 is the point the wall bends through. Pulled down to y 420 it leaves an arc only 80
    // high, and the window has to come down with it.
    changeOn(page, [&] { wall->TrackHandle(3, {500, 420}, nullptr); });
    EXPECT_NEAR(window->GetOpening().center().y(), 420, 3);
    EXPECT_NEAR(window->GetOpening().center().x(), 500, 3);
    // Handle 2 is the far end, to which the second measured point is tied.
    changeOn(page, [&] { wall->TrackHandle(2, {1200, 500}, nullptr); });
    EXPECT_EQ(line->GetPoints()[1].at, QPoint(1200, 500));
    EXPECT_EQ(wall->GetCornerAt({1200, 500}), QPointF(1200, 500)) << "where it is measured";
}

TEST(Walls, LeaveLevelAndUprightDimensionLinesSo)
{
    CDrawDoc page;
    const auto wall = [&](QPointF from, QPointF to) {
        auto *made = static_cast<CHousingObj *>(page.Add(std::make_unique<CHousingObj>(Rect(), &page)));
        made->SetKindWord(CHousingObj::Continuous);
        made->SetWallThickness(150);
        made->SetWallPoints({from, to});
        return made;
    };
    // The outer wall ends at a fraction, 823.4, but measured points are whole, so the line has
    // 823. This difference must not tilt the line or shift its end.
    CHousingObj *outer = wall({1000, 100}, {1000, 823.4}), *inner = wall({500, 464}, {1000, 464});
    auto *line = static_cast<CMeasureLine *>(page.Add(std::make_unique<CMeasureLine>(Rect(), &page)));
    line->SetPoints({{{1000, 100}, {}, 0, outer->GetId()},
                     {{1000, 464}, {}, 0, inner->GetId()},
                     {{1000, 823}, {}, 0, outer->GetId()}});
    const auto expectUpright = [&](int x) {
        EXPECT_EQ(line->GetPoints()[0].at, QPoint(x, 100));
        EXPECT_EQ(line->GetPoints()[1].at, QPoint(x, 464));
        EXPECT_EQ(line->GetPoints()[2].at, QPoint(x, 823));
    };
    // The inner wall is not moved here, yet the point measured on it has to come to x 1091 too, or
    // the line would have a kink.
    changeOn(page, [&] { outer->Offset(91, 0); });
    expectUpright(1091);
    // Draws the end of the inner wall up to the outer one again. The point is already at this x
    // and must not be shifted a second time.
    changeOn(page, [&] { inner->TrackHandle(2, {1091, 464}, nullptr); });
    expectUpright(1091);
    // Across the inner wall, so only its own point goes along, from 464 to 555, and stays on the
    // upright line.
    changeOn(page, [&] { inner->Offset(0, 91); });
    EXPECT_EQ(line->GetPoints()[1].at, QPoint(1091, 555));
}
