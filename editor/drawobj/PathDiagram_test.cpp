/*
 * Checks the outline class and the point-by-point editing on it with small paths whose results can
 * be worked out on paper. The numbers behind the coordinates are point types: 6 begins a figure, 2
 * is a line, 4 a curve, and 3 or 5 also closes the figure. Shapes are judged by their bounds and
 * by the places they contain, edits by the points that are left or by the distance from the old
 * course.
 */
#include "editor/drawobj/PathDiagram.h"
#include "editor/drawobj/PathEdit.h"

#include <gtest/gtest.h>

namespace {

using P = CPathDiagram;

TEST(PathDiagram, BecomesAPainterPathAndBack)
{
    // A triangle, an open curve with a line after it and a path of two figures: a closing flag
    // must come back as a flag on the last point, not as one more point on the start.
    for (const P &path :
         {P({{0, 0, 6}, {10, 0, 2}, {10, 10, 3}}), P({{0, 0, 6}, {0, 5, 4}, {5, 10, 4}, {10, 10, 4}, {20, 10, 2}}),
          P({{0, 0, 6}, {0, 9, 4}, {9, 9, 4}, {0, 0, 5}, {50, 50, 6}, {60, 50, 2}, {60, 60, 3}})})
        EXPECT_EQ(P::FromPainterPath(path.ToPainterPath()), path);
}

TEST(PathDiagram, FitToRectKeepsNearlyEqualSizes)
{
    P path;
    path.SetRectPath({0, 0, 1000, 1000});
    // The new size is 1030 against 1000, so only the position may follow; the second call doubles
    // the width and must scale.
    path.FitToRect({100, 100, 1130, 1130}); // 3 % larger
    EXPECT_EQ(path.GetBounds(), QRectF(100, 100, 1000, 1000));
    path.FitToRect({0, 0, 2000, 1000});
    EXPECT_EQ(path.GetBounds(), QRectF(0, 0, 2000, 1000));
}

TEST(PathDiagram, ShapesFillTheirRectangle)
{
    const QRectF r(100, 200, 600, 300);
    std::vector<P> paths(9);
    paths[0].SetEllipsePath(r);
    paths[1].SetRoundRectPath(r, 100, 100);
    paths[2].SetRegularPolygonPath(r, 5);
    paths[3].SetStarPath(r, 38);
    paths[4].SetParallelogramPath(r, -30);
    paths[5].SetTrapezoidPath(r, 30);
    paths[6].SetArrowPath(r, {});
    paths[7].SetBentArrowPath(r, {700, 550});
    paths[8].SetCloudPath(r);
    // The bounds count control points as well, so curves pass only if these stay inside the
    // rectangle too.
    for (size_t i = 0; i < paths.size(); ++i) {
        EXPECT_TRUE(paths[i].IsClosedPath()) << i;
        const QRectF bounds = paths[i].GetBounds();
        EXPECT_NEAR(bounds.left(), r.left(), 0.01) << i;
        EXPECT_NEAR(bounds.bottom(), r.bottom(), 0.01) << i;
        EXPECT_NEAR(bounds.width(), r.width(), 0.01) << i;
        EXPECT_NEAR(bounds.height(), r.height(), 0.01) << i;
    }
    P triangle;
    triangle.SetRegularPolygonPath(r, 2); // at least three corners, the last one on top
    ASSERT_EQ(triangle.Count(), 3);
    EXPECT_EQ(triangle.GetPoint(2).toPoint(), QPoint(400, 200));
}

TEST(PathDiagram, SectorRunsCounterClockwise)
{
    P pie;
    pie.SetPiePath({0, 0, 200, 200}, {200, 100}, {100, 0}); // from the right to the top
    const QPainterPath path = pie.ToPainterPath();
    // y grows downwards: the upper right quarter is the sector, the upper left and lower right
    // ones are not.
    EXPECT_TRUE(path.contains(QPointF(150, 50)));
    EXPECT_FALSE(path.contains(QPointF(50, 50)));
    EXPECT_FALSE(path.contains(QPointF(150, 150)));
}

TEST(PathDiagram, CalloutTailReachesItsPoint)
{
    for (const QPointF &tail : {QPointF(-200, 50), QPointF(50, -200), QPointF(900, 20), QPointF(300, 600)}) {
        P callout;
        callout.SetRoundCalloutPath({0, 0, 600, 300}, 60, 60, tail);
        // Sixteen points of the rounded rectangle and three for the tail.
        ASSERT_EQ(callout.Count(), 19);
        EXPECT_TRUE(callout.GetBounds().united(QRectF(tail, tail)) == callout.GetBounds()) << tail.x();
        EXPECT_TRUE(callout.ToPainterPath().contains(QPointF(300, 150))) << tail.x();
    }
}

// ---- Point by point

double largestDistance(const QPainterPath &a, const QPainterPath &b)
{
    double largest = 0;
    // Each of 51 places on a looks for the nearest of 501 on b; the worst of them counts.
    for (int i = 0; i <= 50; ++i) {
        double nearest = 1e9;
        for (int k = 0; k <= 500; ++k) {
            const QPointF off = a.pointAtPercent(i / 50.0) - b.pointAtPercent(k / 500.0);
            nearest = std::min(nearest, std::hypot(off.x(), off.y()));
        }
        largest = std::max(largest, nearest);
    }
    return largest;
}

TEST(PathEdit, InsertingChangesNoCourse)
{
    const P curve({{0, 0, 6}, {0, 300, 4}, {600, 300, 4}, {600, 0, 4}, {0, 0, 3}});
    P path = curve;
    // Half way along, the curve passes (300, 225), 3 from the given point. The cut puts two
    // control points before the new anchor, hence index 3.
    const int index = PathEdit::insertPoint(path, {300, 228}, 10);
    EXPECT_EQ(index, 3);
    EXPECT_EQ(path.Count(), curve.Count() + 3);
    EXPECT_LT(largestDistance(curve.ToPainterPath(), path.ToPainterPath()), 2.0);
    EXPECT_EQ(PathEdit::insertPoint(path, {300, 100}, 10), -1); // beside it

    P polygon({{0, 0, 6}, {100, 0, 2}, {100, 100, 3}});
    EXPECT_EQ(PathEdit::insertPoint(polygon, {50, 52}, 10), 3); // on the side that closes it
    EXPECT_TRUE(polygon.IsClosedPath());
}

TEST(PathEdit, AnchorsTakeTheirControlPointsAlong)
{
    P path({{0, 0, 6}, {0, 100, 4}, {100, 100, 4}, {100, 0, 4}, {100, -100, 4}, {0, -100, 4}, {0, 0, 5}});
    PathEdit::movePoint(path, 3, {110, 10});
    EXPECT_EQ(path.GetPoint(2), QPointF(110, 110));
    EXPECT_EQ(path.GetPoint(4), QPointF(110, -90));
    PathEdit::movePoint(path, 0, {-5, 5}); // the closed curve stays closed
    EXPECT_EQ(path.GetPoint(6), QPointF(-5, 5));
    EXPECT_EQ(path.GetPoint(5), QPointF(-5, -95));
}

TEST(PathEdit, DeletingKeepsAFigure)
{
    P polygon({{0, 0, 6}, {100, 0, 2}, {100, 100, 2}, {0, 100, 3}});
    EXPECT_TRUE(PathEdit::deletePoint(polygon, 0));
    EXPECT_EQ(polygon, P({{100, 0, 6}, {100, 100, 2}, {0, 100, 3}}));
    EXPECT_FALSE(PathEdit::deletePoint(polygon, 1)); // a triangle keeps its corners

    P curve({{0, 0, 6}, {0, 9, 4}, {9, 9, 4}, {9, 0, 4}, {9, -9, 4}, {20, -9, 4}, {20, 0, 4}});
    EXPECT_FALSE(PathEdit::deletePoint(curve, 1)); // a control point
    // The two curves merge: points 2 to 4 go, the outer control points 1 and 5 stay.
    EXPECT_TRUE(PathEdit::deletePoint(curve, 3));
    EXPECT_EQ(curve, P({{0, 0, 6}, {0, 9, 4}, {20, -9, 4}, {20, 0, 4}}));
}

TEST(PathEdit, SimplifyKeepsCorners)
{
    std::vector<QPointF> points;
    for (int i = 0; i <= 20; ++i)
        points.push_back({i * 10.0, i < 10 ? 0.4 * (i % 2) : (i - 10) * 10.0});
    // The wobble of 0.4 stays under the tolerance; the corner at (100, 0) is about 45 from the
    // line between the ends.
    EXPECT_EQ(PathEdit::simplify(points, 2.5).size(), 3u);
}

} // namespace
