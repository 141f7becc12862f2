/*
 * Checks what happens when objects are dragged by their handles or clicked, using plain
 * coordinates and a minimal host in place of a window. The drag helper begins the tracking, feeds
 * the pointer's places one by one and finishes it; the tests then compare handles and positions.
 * Objects are made without a document. Results on turned or slanted objects are allowed a unit or
 * a few of rounding, while straight cases are compared exactly.
 */
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"

#include <gtest/gtest.h>

namespace {

// Lets a test say which keys are held; everything else is left to EditHost.
struct Host : EditHost
{
    Qt::KeyboardModifiers keys = Qt::NoModifier;
    Qt::KeyboardModifiers Modifiers() const override { return keys; }
};

// The places are absolute positions on the page, not steps. Begin, track and finish have to come
// in this order for the same handle.
void drag(CDrawObj &object, int handle, std::initializer_list<QPoint> way, Qt::KeyboardModifiers keys = {})
{
    Host host;
    host.keys = keys;
    object.BeginTrack(handle);
    for (const QPoint &to : way)
        object.TrackHandle(handle, to, &host);
    object.TrackFinished(handle);
}

// The larger of both differences, so a limit of 1 allows one unit of rounding in x and y alike.
int distance(QPoint a, QPoint b)
{
    return std::max(std::abs(a.x() - b.x()), std::abs(a.y() - b.y()));
}

// Users touch this all day: the handle follows the pointer, the one across stands still.
TEST(Handles, FollowThePointerOnTurnedAndSlantedObjects)
{
    for (double angle : {0.0, 30.0, 90.0, 200.0})
        for (double slant : {0.0, 0.4})
            for (int handle : {1, 3, 5, 7}) {
                CDrawRect box({1000, 1000, 1600, 1400}, nullptr);
                box.SetAngle(angle);
                box.SetSlantX(slant);
                // Handles are numbered 1 to 8 around the box, with the corners odd. The opposite
                // one is four further on: 1 gives 5, and 7 gives (7 + 3) % 8 + 1 = 3.
                const int across = (handle + 3) % 8 + 1;
                const QPoint fixed = box.GetHandle(across), outward = box.GetHandle(handle) - fixed;
                const QPoint to = box.GetHandle(handle) + outward / 5 + QPoint(13, -7);
                std::vector<QPoint> way;
                // Goes past the target twice before it arrives. The end must depend on the last
                // place alone; rounding that piled up from step to step would show here.
                drag(box, handle, {to + QPoint(300, 20), to + QPoint(-20, 77), to});
                EXPECT_LE(distance(box.GetHandle(handle), to), 1) << angle << ' ' << slant << ' ' << handle;
                EXPECT_LE(distance(box.GetHandle(across), fixed), 1) << angle << ' ' << slant << ' ' << handle;
                EXPECT_EQ(box.GetAngle(), angle);
            }
}

TEST(Handles, KeysAndLimits)
{
    const Rect start(1000, 1000, 1600, 1400);
    CDrawRect box(start, nullptr);
    // The width grows from 600 to 900, by half, so the height follows from 400 to 600 and the
    // bottom reaches 1600 although the pointer stayed at 1400.
    drag(box, Handle::BottomRight, {{1900, 1400}}, Qt::ShiftModifier); // the proportions stay
    EXPECT_EQ(box.GetPositionRef(), Rect(1000, 1000, 1900, 1600));

    box.SetPosition(start);
    // The right edge moves out by 100, and the left one does the same to the other side, which
    // keeps the centre at 1300.
    drag(box, Handle::Right, {{1700, 0}}, Qt::ControlModifier); // the centre stays
    EXPECT_EQ(box.GetPositionRef(), Rect(900, 1000, 1700, 1400));

    box.SetPosition(start);
    drag(box, Handle::Left, {{3000, 0}}); // never through the other edge
    // The pointer went far beyond the right edge at 1600; the box stops at a width of 10 units
    // instead of turning inside out.
    EXPECT_EQ(box.GetPositionRef(), Rect(1590, 1000, 1600, 1400));
}

// On the screen, the handles of both long sides reach over all of a thin bar.
TEST(Handles, LeaveTheMiddleOfThinObjectsToMoveThemBy)
{
    struct FarAway : EditHost
    {
        double UnitsPerPixel() const override { return 4; }
    } view;
    // At 4 units to a pixel the bar is under 8 pixels high. Its middle (1300, 1015) is also the
    // centre of turning, so the same point serves for each angle.
    CDrawRect bar({1000, 1000, 1600, 1030}, nullptr);
    for (const double angle : {0.0, 30.0, 90.0}) {
        bar.SetAngle(angle);
        EXPECT_EQ(bar.HitTest({1300, 1015}, &view, true), 0) << angle;
        // Only asks that some handle is hit, not which one, because on so thin a bar neighbouring
        // handles overlap.
        for (int handle = Handle::TopLeft; handle <= Handle::Left; ++handle)
            EXPECT_NE(bar.HitTest(bar.GetHandle(handle), &view, true), 0) << angle << ' ' << handle;
    }
    const CDrawRect line({1000, 1000, 1600, 1030}, nullptr, ObjectKind::Line);
    EXPECT_EQ(line.HitTest({1600, 1030}, &view, true), 2);
}

TEST(Handles, TurnAndSlant)
{
    CDrawRect box({0, 0, 400, 400}, nullptr);
    box.SetDragMode(DragMode::Rotate);
    // From the centre (200, 200) the corner points up to the right and is pulled to point down to
    // the right, a quarter turn clockwise.
    drag(box, Handle::TopRight, {{400, 400}});
    EXPECT_DOUBLE_EQ(box.GetAngle(), 90);
    // A free turn would end near 77 degrees, so a multiple of 15 can come only from the Shift key.
    drag(box, Handle::TopRight, {{405, 330}}, Qt::ShiftModifier);
    EXPECT_DOUBLE_EQ(std::fmod(box.GetAngle(), 15), 0);

    box.SetAngle(0);
    box.SetDragMode(DragMode::Slant);
    // The top moves 100 units to the right over a height of 400, which is a slant of 0.25,
    // negative because the upper edge leans to the right. The 10 units downwards have no effect.
    drag(box, Handle::Top, {{300, 10}});
    EXPECT_DOUBLE_EQ(box.GetSlantX(), -0.25);
    EXPECT_LE(distance(box.GetHandle(Handle::Top), {300, 0}), 1);
    EXPECT_LE(distance(box.GetHandle(Handle::Bottom), {200, 400}), 1); // the lower edge stands still
}

TEST(Handles, LinesMoveFreely)
{
    CDrawRect line({100, 100, 500, 300}, nullptr, ObjectKind::Line);
    drag(line, 2, {{20, 40}});
    // The end passes the start in both directions. The rectangle is kept unnormalized, as its
    // edges tell which end is which.
    EXPECT_EQ(line.GetPositionRef(), Rect(100, 100, 20, 40));
    drag(line, 1, {{520, 70}}, Qt::ShiftModifier); // in steps of 15 degrees
    // From the other end (20, 40) the pointer lies 500 across and 30 down, about 3 degrees, so the
    // line becomes level at y = 40.
    EXPECT_EQ(line.GetPositionRef().top, 40);
    EXPECT_TRUE(line.HitInside({270, 42}));
}

TEST(Handles, OfShapesLieAndMoveAsTheirValuesSay)
{
    CDrawRect sector({0, 0, 1000, 1000}, nullptr, ObjectKind::Sector);
    EXPECT_EQ(sector.GetHandle(11), QPoint(1050, 500));
    // The handle lies 550 from the centre (500, 500). At the 15 degrees nearest to the pointer
    // this gives 500 + 531 = 1031 and 500 + 142 = 642.
    drag(sector, 11, {{1020, 690}}, Qt::ShiftModifier); // 20 degrees, in steps of 15
    EXPECT_LE(distance(sector.GetHandle(11), {1031, 642}), 3);
    CDrawRect star({0, 0, 1000, 500}, nullptr, ObjectKind::Star);
    EXPECT_EQ(star.GetHandle(9), QPoint(310, -100));
    // Mirrored within a height of 500, a handle 100 above the star comes to lie 100 below it, at
    // 600.
    star.Flip(Mirror::Vertical);
    EXPECT_EQ(star.GetHandle(9), QPoint(310, 600));
    CDrawRect arrow({0, 0, 1000, 1000}, nullptr, ObjectKind::Arrow);
    arrow.SetAngle(90);
    // On the unturned arrow this is (1000, 550), which is 500 to the right of the centre and 50
    // below it. A quarter turn clockwise makes that 50 to the left and 500 below.
    EXPECT_EQ(arrow.GetHandle(12), QPoint(450, 1000));

    // Where a handle is dropped, there it lies.
    using K = ObjectKind;
    for (K kind : {K::RoundRect, K::Star, K::Parallelogram, K::Trapezoid, K::Triangle, K::Callout, K::Arrow})
        for (int flip = 0; flip < 3; ++flip) {
            CDrawRect shape({0, 0, 1000, 500}, nullptr, kind);
            shape.SetAngle(20);
            if (flip)
                shape.Flip(Mirror(flip));
            const QPoint before = shape.GetHandle(9);
            const QPoint along = (shape.GetHandle(3) - shape.GetHandle(1)) / 20; // an edge's direction
            // For these two kinds the handle is pulled backwards along the edge, and the test
            // looks at the size of the corner instead of the handle's place.
            const int way = kind == K::RoundRect || kind == K::Callout ? -1 : 1;
            drag(shape, 9, {before + way * along});
            if (way > 0)
                EXPECT_LE(distance(shape.GetHandle(9), before + along), 1) << int(kind) << ' ' << flip;
            else
                EXPECT_GT(shape.GetCornerSize().width(), 200);
        }
}

// A flat rectangle with a line width of 0 has no area of its own, yet its bounds must not be
// empty.
TEST(Handles, ALineWithoutAWidthTakesRoom)
{
    CDrawRect line({0, 50, 300, 50}, nullptr);
    line.SetLineOn(true);
    line.SetLineWidth(0);
    EXPECT_FALSE(line.GetBoundRect().isEmpty());
}

TEST(Handles, ShadowsFollowTheirHandles)
{
    CDrawRect box({0, 0, 100, 100}, nullptr);
    CShadowData shadow;
    shadow.style = ShadowKind::Cast;
    shadow.angle = 0;
    box.SetShadow(shadow);
    // The shadow's handle falls on the same point as the one in the middle of the right side.
    // HitTest has to prefer the shadow's, or it could not be grasped.
    EXPECT_EQ(box.GetHandle(Handle::CastShadow), QPoint(100, 50));
    EXPECT_EQ(box.HitTest({100, 50}, nullptr, true), Handle::CastShadow);
    drag(box, Handle::CastShadow, {{180, 20}});
    EXPECT_LE(distance(box.GetHandle(Handle::CastShadow), {180, 20}), 1);
}

TEST(Hitting, AFewUnitsBesideTheEdgeCount)
{
    CDrawObj plain({100, 100, 200, 200}, nullptr);
    // The margin is 5 units beyond the edge at 200: 205 still counts and 206 does not.
    EXPECT_TRUE(plain.HitInside({205, 150}));
    EXPECT_FALSE(plain.HitInside({206, 150}));
    plain.SetCanBeHit(false);
    EXPECT_FALSE(plain.HitInside({150, 150}));

    CDrawRect frame({100, 100, 300, 300}, nullptr);
    frame.SetFillOn(false);
    EXPECT_FALSE(frame.HitInside({200, 200})); // only its line
    EXPECT_TRUE(frame.HitInside({300, 200}));
    // Setting a colour also turns the fill on again, so the inside can be hit, even with white.
    frame.SetFillColor(Qt::white);
    EXPECT_TRUE(frame.HitInside({200, 200}));
    CDrawRect ellipse({0, 0, 1000, 1000}, nullptr, ObjectKind::Ellipse);
    // The point is inside the surrounding square but about 622 units from the centre, outside the
    // radius of 500.
    EXPECT_FALSE(ellipse.HitInside({60, 60}));
}

TEST(Polygons, AreDrawnClickByClick)
{
    CDrawPoly polygon(Rect(), nullptr, ObjectKind::FreeOutline);
    for (const QPoint &at : {QPoint(0, 0), QPoint(500, 0), QPoint(500, 0), QPoint(500, 400)})
        polygon.AddPoint(at);
    EXPECT_EQ(polygon.GetPointCount(), 3); // the same place twice is one point
    EXPECT_FALSE(polygon.IsOpenOutline());
    EXPECT_EQ(polygon.GetPositionRef(), Rect(0, 0, 500, 400));
    // Measured from the first point (0, 0): 9 units off in both directions still closes the
    // polygon, 12 do not.
    EXPECT_TRUE(polygon.ClosesAt({9, -9}));
    EXPECT_FALSE(polygon.ClosesAt({12, 0}));
    // Two points are left, which enclose nothing, so the outline counts as open again.
    EXPECT_TRUE(polygon.RemoveLastPoint());
    EXPECT_TRUE(polygon.IsOpenOutline());

    CDrawPoly freehand(Rect(), nullptr, ObjectKind::OpenPolyline);
    for (int i = 0; i < 19; ++i)
        freehand.AddPoint({i * 10, 0});
    // Nineteen points are too few to be reduced, and the call gives 0. With the twentieth it gives
    // 2, as many as a straight stroke needs.
    EXPECT_EQ(freehand.ReduceFreehand(), 0);
    freehand.AddPoint({190, 0});
    EXPECT_EQ(freehand.ReduceFreehand(), 2);
}

TEST(Polygons, KeepTheirPlaceWhenAPointOfATurnedOneMoves)
{
    CDrawPoly polygon(Rect(), nullptr, ObjectKind::FreeOutline);
    for (const QPoint &at : {QPoint(0, 0), QPoint(500, 0), QPoint(500, 400), QPoint(0, 400)})
        polygon.AddPoint(at);
    polygon.SetAngle(40);
    polygon.SetEditingPoints(true);
    const QPoint first = polygon.GetHandle(1), third = polygon.GetHandle(3),
                 to = polygon.GetHandle(2) + QPoint(90, -60);
    // Moving one point changes the bounds and with them the centre of turning. The other points
    // have to be adjusted for that, or the whole turned polygon would jump on the page.
    drag(polygon, 2, {to});
    EXPECT_LE(distance(polygon.GetHandle(2), to), 1);
    EXPECT_LE(distance(polygon.GetHandle(1), first), 1);
    EXPECT_LE(distance(polygon.GetHandle(3), third), 1);
}

TEST(Connectors, RouteBetweenTheirEnds)
{
    CConnectObj hook({0, 0, 400, 100}, nullptr, CConnectObj::Style::Hook);
    EXPECT_EQ(hook.GetHandle(3), QPoint(200, 50));
    // The handle of the middle piece slides sideways only: x follows the pointer to 100 and y
    // stays halfway between the ends.
    drag(hook, 3, {{100, 0}});
    EXPECT_EQ(hook.GetHandle(3), QPoint(100, 50));
    hook.SetEnds({0, 0}, {800, 100});
    // The bend keeps its share of the width: 100 of 400 is a quarter, and a quarter of 800 is 200.
    EXPECT_EQ(hook.GetHandle(3), QPoint(200, 50));
    EXPECT_TRUE(hook.HitInside({200, 70}));
    // Lies inside the line's rectangle but far from its three pieces, so the rectangle alone must
    // not decide a hit.
    EXPECT_FALSE(hook.HitInside({500, 50}));
}

} // namespace
