/*
 * Checks the patterns that spread marks along a figure, and the assignment of marks to places, by
 * exact results on small inputs.
 */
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
    // Equal start and end angles mean the whole round, here in steps of 90 degrees. Angles run
    // counter-clockwise, so 90 degrees is at y = -100.
    EXPECT_EQ(PointsOnArc(Ends, {0, 0}, 0, 0, 100, 100, 4), Points({{100, 0}, {0, -100}, {-100, 0}, {0, 100}}));
    EXPECT_EQ(PointsOnArc(Ends, {0, 0}, 0, 90, 100, 100, 3), Points({{100, 0}, {71, -71}, {0, -100}}));
    // Cells puts each mark in the middle of its share: 90 degrees in three parts gives 15, 45 and
    // 75.
    EXPECT_EQ(PointsOnArc(Cells, {0, 0}, 0, 90, 100, 100, 3), Points({{97, -26}, {71, -71}, {26, -97}}));
    EXPECT_EQ(PointsOnGrid(Ends, box, 2, 3), Points({{0, 0}, {50, 0}, {100, 0}, {0, 100}, {50, 100}, {100, 100}}));
    EXPECT_EQ(PointsOnGrid(Ends, box, 1, 2), Points({{0, 50}, {100, 50}}));
    EXPECT_EQ(PointsOnGrid(Cells, box, 2, 2), Points({{25, 25}, {75, 25}, {25, 75}, {75, 75}}));
    EXPECT_EQ(PointsOnRhombus(Ends, box, 2, 2), Points({{0, 50}, {50, 0}, {50, 100}, {100, 50}}));
    EXPECT_EQ(PointsOnRhombus(Cells, box, 1, 1), Points({{50, 50}}));
    EXPECT_TRUE(PointsOnGrid(Ends, {0, 0, 0, 100}, 2, 2).isEmpty());
    EXPECT_TRUE(PointsOnLine(Ends, {0, 0}, {100, 0}, 0).isEmpty());
}

TEST(Untangling, FramesChangePlacesUntilTheirLinesAreShortTogether)
{
    // Each is one place too far; only all together can move up.
    QList<QList<int>> efforts(5);
    // A mark wants place (mark + 1) % 5 and pays one for each step away from it: row 0 is 1, 0, 1,
    // 2, 3. Leaving each mark at its own number costs 1 + 1 + 1 + 1 + 4 = 8, the expected order 0.
    for (int mark = 0; mark < 5; ++mark)
        for (int place = 0; place < 5; ++place)
            efforts[mark] += std::abs(place - (mark + 1) % 5);
    EXPECT_EQ(AssignPlaces(efforts), (QList<int>{1, 2, 3, 4, 0}));
    EXPECT_TRUE(AssignPlaces({}).isEmpty());
}
