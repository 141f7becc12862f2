/*
 * Runs the grid search and the search for tight places on a page of 4200 by 2970 with a plan in
 * it. The first test pins the exact corners, then varies frame size, depth and occupied area. The
 * second carries out the moves that a found place asks for and checks that everything keeps its
 * distance.
 */
#include "editor/frames/FrameGrid.h"

#include <gtest/gtest.h>

TEST(FrameGrid, HasCommonEdgesAndRoomBesideWhatIsThere)
{
    // The totals stand where the right column would have its third place, at (3460, 2060), so that
    // column ends after two.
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
    // Columns at the margins begin level with the plan and go on in the row below it, which is as wide as the plan.
    EXPECT_EQ(cornersOf(), (QList<QPoint>{{140, 340},
                                          {3460, 340},
                                          {140, 1200},
                                          {3460, 1200},
                                          {140, 2060},
                                          {1065, 2060},
                                          {1800, 2060},
                                          {2535, 2060}}));
    grid.frame = {300, 300};
    const qsizetype inFront = cornersOf().size();
    // From the margin to the plan are 925 units on the left, enough for two frames of 300 with 100
    // after each, 800 in all.
    grid.depth = 2;
    EXPECT_GT(cornersOf().size(), inFront);
    EXPECT_TRUE(FindGridPlaces(FreeSearch::Around, grid, {grid.page}).isEmpty());
}

TEST(FrameGrid, NeighboursMoveALittleForOneMore)
{
    const FrameGrid grid{
        .page = {0, 0, 4200, 2970}, .plan = {1000, 300, 3000, 1500}, .frame = {400, 400}, .leastGap = 50};
    // Between the second and third frame are 450 units, but a frame of 400 with 50 on either side
    // needs 500.
    const QList<Rect> row{{1000, 1600, 1400, 2000}, {1450, 1600, 1850, 2000}, {2300, 1600, 2700, 2000}};
    const Rect wall(140, 1600, 940, 2000), below(3000, 2010, 3400, 2410); // stay
    const auto inGap = [&](const TightPlace &tight) { return tight.place.left > 1450 && tight.place.left < 2300; };
    const QList<TightPlace> found = FindTightPlaces(grid, row, {wall, below});
    ASSERT_TRUE(std::ranges::any_of(found, inGap));
    for (const TightPlace &tight : found) {
        // The row comes first, as the indexes in moved count from its start.
        QList<Rect> after = row + QList<Rect>{wall, below, grid.plan};
        for (const auto &[index, by] : tight.moved) {
            EXPECT_LT(by.manhattanLength(), 200);
            after[index] = after[index].translated(by);
        }
        // Grown by 49, the place does not reach a neighbour that is exactly 50 away.
        for (const Rect &other : after)
            EXPECT_FALSE(other.intersects(tight.place.grown(grid.leastGap - 1)))
                << tight.place.left << ' ' << tight.place.top;
    }
    // Also those that stand closer to the edge of the paper stay on it.
    const QList<Rect> atEdge{{50, 1600, 450, 2000}, {500, 1600, 900, 2000}, {1350, 1600, 1750, 2000}};
    for (const TightPlace &tight : FindTightPlaces(grid, atEdge, {}))
        for (const auto &[index, by] : tight.moved)
            EXPECT_GE(atEdge[index].left + by.x(), 50);
}
