#include "editor/equipment/placing/FrameGrid.h"
#include "editor/equipment/placing/FramePlacement.h"
#include "editor/equipment/placing/FreePosition.h"
#include "editor/equipment/placing/MarkPatterns.h"

#include <gtest/gtest.h>

namespace {

CPointDataList marksAt(const QList<QPoint> &points)
{
    CPointDataList marks;
    for (const QPoint at : points)
        marks.append({.at = at});
    return marks;
}

} // namespace

TEST(MarkPatterns, FollowTheirFigures)
{
    using enum MarkSpread;
    using Points = QList<QPoint>;
    const Rect box(0, 0, 100, 100);
    EXPECT_EQ(PointsOnLine(Ends, {0, 0}, {100, 0}, 3), Points({{0, 0}, {50, 0}, {100, 0}}));
    EXPECT_EQ(PointsOnLine(Ends, {0, 0}, {100, 0}, 1), Points({{50, 0}}));
    EXPECT_EQ(PointsOnLine(Cells, {0, 0}, {100, 0}, 2), Points({{25, 0}, {75, 0}}));
    EXPECT_EQ(PointsOnArc(Ends, {0, 0}, 0, 0, 100, 100, 4), Points({{100, 0}, {0, -100}, {-100, 0}, {0, 100}}));
    EXPECT_EQ(PointsOnArc(Ends, {0, 0}, 0, 90, 100, 100, 3), Points({{100, 0}, {71, -71}, {0, -100}}));
    EXPECT_EQ(PointsOnArc(Cells, {0, 0}, 0, 90, 100, 100, 3), Points({{97, -26}, {71, -71}, {26, -97}}));
    EXPECT_EQ(PointsOnGrid(Ends, box, 2, 3), Points({{0, 0}, {50, 0}, {100, 0}, {0, 100}, {50, 100}, {100, 100}}));
    EXPECT_EQ(PointsOnGrid(Ends, box, 1, 2), Points({{0, 50}, {100, 50}}));
    EXPECT_EQ(PointsOnGrid(Cells, box, 2, 2), Points({{25, 25}, {75, 25}, {25, 75}, {75, 75}}));
    EXPECT_EQ(PointsOnRhombus(Ends, box, 2, 2), Points({{0, 50}, {50, 0}, {50, 100}, {100, 50}}));
    EXPECT_EQ(PointsOnRhombus(Cells, box, 1, 1), Points({{50, 50}}));
    EXPECT_TRUE(PointsOnGrid(Ends, {0, 0, 0, 100}, 2, 2).isEmpty());
    EXPECT_TRUE(PointsOnLine(Ends, {0, 0}, {100, 0}, 0).isEmpty());
}

TEST(FreePosition, LiesOnTheSideOfTheMark)
{
    const Rect page(0, 0, 4200, 2970), plan(1000, 1000, 3000, 2000);
    const QSize frame(300, 200);
    struct Case
    {
        FreeSearch search;
        QPoint mark, centre;
    };
    for (const auto &[search, mark, centre] :
         {Case{FreeSearch::Around, {2100, 1050}, {2100, 900}},
          {FreeSearch::Around, {2000, 1500}, {2000, 900}}, // the middle of a wide one
          {FreeSearch::Around, {1050, 1500}, {850, 1500}},
          {FreeSearch::Around, {2950, 1550}, {3150, 1550}},
          {FreeSearch::Around, {1900, 1950}, {1900, 2100}},
          {FreeSearch::AboveAndBelow, {1050, 1450}, {1050, 900}},
          {FreeSearch::LeftAndRight, {2100, 1950}, {3150, 1950}}})
        EXPECT_EQ(FindFreeFrameRect(search, page, plan, mark, frame, {}).value_or(Rect()).center(), centre)
            << mark.x() << ", " << mark.y();
    EXPECT_FALSE(FindFreeFrameRect(FreeSearch::Around, page, plan, {999, 1500}, frame, {}));
    EXPECT_FALSE(FindFreeFrameRect(FreeSearch::Around, page, plan, {1500, 1500}, {}, {}));
}

TEST(FreePosition, MakesWayForFrames)
{
    const Rect page(0, 0, 4200, 2970), plan(1000, 1000, 3000, 2000);
    const QPoint mark(2100, 1050);
    const QSize size(300, 200);
    // Beside the occupied place, first towards the nearer corner; edges may touch.
    const Rect first = *FindFreeFrameRect(FreeSearch::Around, page, plan, mark, size, {});
    EXPECT_EQ(FindFreeFrameRect(FreeSearch::Around, page, plan, mark, size, {first}), first.translated(300, 0));
    // Nothing is free: the first place stands.
    EXPECT_EQ(FindFreeFrameRect(FreeSearch::Around, page, plan, mark, size, {page.grown(5000)}), first);
}

TEST(FrameGrid, HasCommonEdgesAndRoomBesideWhatIsThere)
{
    const Rect heading(140, 120, 4060, 300), totals(3460, 2020, 4060, 2640);
    FrameGrid grid{.page = {0, 0, 4200, 2970}, .plan = {1065, 340, 3135, 1920}, .frame = {600, 600}, .captions = 130};
    const auto cornersOf = [&] {
        QList<QPoint> corners;
        for (const Rect &place : FindGridPlaces(FreeSearch::Around, grid, {heading, totals}))
            corners += place.topLeft();
        std::sort(corners.begin(), corners.end(),
                  [](QPoint a, QPoint b) { return std::pair(a.y(), a.x()) < std::pair(b.y(), b.x()); });
        return corners;
    };
    // Columns at the margins begin level with the plan and go on in the row below it.
    EXPECT_EQ(cornersOf(), (QList<QPoint>{{140, 340},
                                          {3460, 340},
                                          {140, 1180},
                                          {3460, 1180},
                                          {140, 2020},
                                          {1100, 2020},
                                          {1800, 2020},
                                          {2500, 2020}}));
    grid.frame = {300, 300};
    const qsizetype inFront = cornersOf().size();
    grid.depth = 2;
    EXPECT_GT(cornersOf().size(), inFront);
    EXPECT_TRUE(FindGridPlaces(FreeSearch::Around, grid, {grid.page}).isEmpty());
}

TEST(FramePlacement, SharesMarksAmongTheSides)
{
    PlanPlace place{.plan = {1000, 1000, 3000, 2000}, .page = {0, 0, 4200, 2970}};
    const CPointDataList marks = marksAt({{2000, 1100}, {2000, 1900}, {1100, 1500}, {2900, 1500}, {500, 500}});
    auto sides = PlaceFramesAroundMarks(marks, place);
    for (const CPointDataList &side : sides)
        EXPECT_EQ(side.size(), 1); // and the one beside the plan is left out
    EXPECT_EQ(sides[int(PlanSide::Top)].first().frame.center().y(), 1000 - place.Distance());
    place.sides = 10; // above and below
    sides = PlaceFramesAroundMarks(marks, place);
    EXPECT_TRUE(sides[int(PlanSide::Left)].isEmpty() && sides[int(PlanSide::Right)].isEmpty());
    EXPECT_EQ(sides[int(PlanSide::Top)].size() + sides[int(PlanSide::Bottom)].size(), 4);

    // Whatever their number, every mark on the plan gets a frame, in the order of the marks.
    QList<QPoint> many;
    for (int i = 0; i < 60; ++i)
        many += {1050 + i * 30, 1020};
    sides = PlaceFramesAroundMarks(marksAt(many), place);
    int last = -10000;
    for (const CPointData &mark : sides[int(PlanSide::Top)]) {
        EXPECT_GT(mark.frame.center().x(), last);
        last = mark.frame.center().x();
    }
}

TEST(FramePlacement, FramesChangePlacesUntilTheirLinesAreShortTogether)
{
    // Each is one place too far; only all together can move up.
    QList<QList<int>> efforts(5);
    for (int mark = 0; mark < 5; ++mark)
        for (int place = 0; place < 5; ++place)
            efforts[mark] += std::abs(place - (mark + 1) % 5);
    EXPECT_EQ(AssignPlaces(efforts), (QList<int>{1, 2, 3, 4, 0}));
    EXPECT_TRUE(AssignPlaces({}).isEmpty());
}
