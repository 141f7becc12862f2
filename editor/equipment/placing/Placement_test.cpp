#include "editor/equipment/placing/FrameGrid.h"
#include "editor/equipment/placing/MarkPatterns.h"
#include "editor/equipment/placing/Untangling.h"

#include <gtest/gtest.h>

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

TEST(FrameGrid, NeighboursMoveALittleForOneMore)
{
    const FrameGrid grid{
        .page = {0, 0, 4200, 2970}, .plan = {1000, 300, 3000, 1500}, .frame = {400, 400}, .leastGap = 50};
    const QList<Rect> row{{1000, 1600, 1400, 2000}, {1450, 1600, 1850, 2000}, {2300, 1600, 2700, 2000}};
    const Rect wall(140, 1600, 940, 2000); // stays
    const auto inGap = [&](const TightPlace &tight) { return tight.place.left > 1450 && tight.place.left < 2300; };
    const QList<TightPlace> found = FindTightPlaces(grid, row, {wall});
    ASSERT_TRUE(std::ranges::any_of(found, inGap));
    for (const TightPlace &tight : found) {
        QList<Rect> after = row + QList<Rect>{wall, grid.plan};
        for (const auto &[index, by] : tight.moved) {
            EXPECT_LT(by.manhattanLength(), 200);
            after[index] = after[index].translated(by);
        }
        for (const Rect &other : after)
            EXPECT_FALSE(other.intersects(tight.place)) << tight.place.left << ' ' << tight.place.top;
    }
}

TEST(Untangling, FramesChangePlacesUntilTheirLinesAreShortTogether)
{
    // Each is one place too far; only all together can move up.
    QList<QList<int>> efforts(5);
    for (int mark = 0; mark < 5; ++mark)
        for (int place = 0; place < 5; ++place)
            efforts[mark] += std::abs(place - (mark + 1) % 5);
    EXPECT_EQ(AssignPlaces(efforts), (QList<int>{1, 2, 3, 4, 0}));
    EXPECT_TRUE(AssignPlaces({}).isEmpty());
}
