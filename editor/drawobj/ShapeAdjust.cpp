/*
 * Turns the adjustable values of a shape into its outline, into the places of its handles, and
 * back from a dragged handle into values. GetHandle and MoveHandle are counterparts: a formula
 * changed in one needs its inverse changed in the other, or the handle jumps away from the mouse.
 * Many values are thousandths or percent of the frame, so they keep their meaning when the shape
 * is resized. MoveHandle returns a changed copy and leaves the object as it is.
 */
#include "editor/drawobj/ShapeAdjust.h"

#include "platform/Geometry.h"

#include <algorithm>

namespace {

constexpr double EdgeDistance = 100; // of a handle beside the shape, board units

double percent(double value)
{
    return std::clamp(value, 0.0, 100.0);
}

} // namespace

CPathDiagram CShapeAdjust::BuildOutline() const
{
    CPathDiagram path;
    const ShapeRow *shape = FindShape(m_kind);
    if (!shape)
        return path;
    shape->outline(path, m_frame, m_values);
    // Only mirrors that the row of the shape allows are applied here.
    if (const Mirrors mirrors = m_mirrors & shape->mirrors) {
        const QPointF centre = m_frame.rect.center();
        const double sx = mirrors & Mirror::Horizontal ? -1 : 1, sy = mirrors & Mirror::Vertical ? -1 : 1;
        // Mirrors about the centre of the frame: with the centre at x = 50, a point at 20 goes to
        // -20 + 100 = 80. Without a mirror the factor is 1 and the shift 0.
        path.Transform({sx, 0, 0, sy, centre.x() * (1 - sx), centre.y() * (1 - sy)});
    }
    return path;
}

int CShapeAdjust::GetLastHandle(ObjectKind kind)
{
    const ShapeRow *shape = FindShape(kind);
    return shape ? shape->lastHandle : 10;
}

std::span<const int> CShapeAdjust::GetAdjustHandles(ObjectKind kind)
{
    const ShapeRow *shape = FindShape(kind);
    return shape ? shape->handles : std::span<const int>();
}

QPointF CShapeAdjust::ToThousandths(QPointF point) const
{
    // A frame without extent gives 0 instead of a division by zero. Points outside the frame give
    // values below 0 or above 1000.
    const auto part = [](double distance, double size) { return size > 0 ? distance * 1000 / size : 0; };
    return {part(point.x() - m_frame.rect.left(), m_frame.rect.width()),
            part(point.y() - m_frame.rect.top(), m_frame.rect.height())};
}

QPointF CShapeAdjust::BesideEdge(double x) const
{
    // Lies outside the frame, above it or, when mirrored vertically, below it.
    return {x, m_mirrors & Mirror::Vertical ? m_frame.rect.bottom() + EdgeDistance : m_frame.rect.top() - EdgeDistance};
}

QPointF CShapeAdjust::GetHandle(int handle) const
{
    const ShapeValues &v = m_values;
    const auto at = [&](double x, double y) { return m_frame.FromThousandths({MirroredX(x), MirroredY(y)}); };
    switch (m_kind) {
    case ObjectKind::Sector:
    case ObjectKind::Arc: {
        const QPoint point = handle == 11 ? v.sectorStart : v.sectorEnd;
        return at(point.x(), point.y());
    }
    case ObjectKind::Arrow:
    case ObjectKind::ImageCallout1:
    case ObjectKind::ImageCallout2:
        if (handle == 11)
            return at(v.arrow.x() - 50, v.arrow.y() / 100.0 * v.arrowCuts[0]);
        // The cut is a percentage of half the way from the right end to the arrow's x. With x =
        // 600 and a cut of 50 the handle stands at 1000 - 100 = 900.
        if (handle == 12)
            return at(1000 - (1000 - v.arrow.x()) / 100.0 * v.arrowCuts[1] * 0.5, 550);
        if (handle == 13)
            return at(v.arrow.x() - 50, 1000 - v.arrow.y() / 100.0 * v.arrowCuts[2]);
        return at(v.arrow.x(), v.arrow.y());
    case ObjectKind::Star:
    case ObjectKind::Trapezoid: {
        // The inset is a percentage of half the width: 40 percent in a frame 300 wide is 60 units.
        const double inset = (m_kind == ObjectKind::Star ? v.star : v.trapezoid) / 100 * m_frame.rect.width() / 2;
        return BesideEdge(m_mirrors & Mirror::Horizontal ? m_frame.rect.right() - inset : m_frame.rect.left() + inset);
    }
    case ObjectKind::Parallelogram: {
        const double slant = m_mirrors & Mirror::Vertical ? -v.parallelogram : v.parallelogram;
        // A negative slant is measured from the right edge, so -30 stands at 70 percent of the
        // width.
        return BesideEdge(m_frame.rect.left() + (slant < 0 ? slant + 100 : slant) / 100 * m_frame.rect.width());
    }
    case ObjectKind::Triangle:
        return BesideEdge(m_frame.rect.left() + v.triangle / 100 * m_frame.rect.width());
    case ObjectKind::Callout:
        if (handle == 11)
            return at(v.callout.x(), v.callout.y());
        [[fallthrough]];
    default:
        // The handle sits half the corner's width inside the right and bottom edges; the height is
        // not needed, as dragging sets both alike.
        return m_frame.rect.bottomRight() - QPointF(v.corner.width(), v.corner.width()) / 2;
    }
}

ShapeValues CShapeAdjust::MoveHandle(int handle, QPointF to) const
{
    ShapeValues v = m_values;
    const QPointF part = ToThousandths(to);
    // Undoes the mirroring for the values kept unmirrored. The percentage below stays as seen on
    // the board, and the cases that use it deal with mirrors themselves.
    const QPointF point(MirroredX(part.x()), MirroredY(part.y()));
    const double across = part.x() / 10; // percent from the left
    switch (m_kind) {
    case ObjectKind::Sector:
    case ObjectKind::Arc:
        (handle == 11 ? v.sectorStart : v.sectorEnd) = RingPointOfDirection(point.toPoint());
        break;
    case ObjectKind::Arrow:
        if (handle == 9) {
            // The limit of 950 leaves at least 50 to the right end, by which the next branch
            // divides.
            v.arrow = {std::clamp(qRound(point.x()), 0, 950), std::clamp(qRound(point.y()), 0, 490)};
        } else if (handle == 12) {
            // The inverse of GetHandle: 900 with x = 600 gives 100 * 200 / 400 = 50.
            v.arrowCuts[1] = percent((1000 - point.x()) * 200 / (1000 - v.arrow.x()));
        } else if (v.arrow.y() > 0) {
            // The third cut is measured from the bottom. With the arrow's y at 0 there is nothing
            // to divide by, and the cuts stay.
            const double cut = handle == 11 ? point.y() : 1000 - point.y();
            v.arrowCuts[handle == 11 ? 0 : 2] = percent(cut * 100 / v.arrow.y());
        }
        break;
    case ObjectKind::ImageCallout1:
    case ObjectKind::ImageCallout2:
        // Here the handle number does not matter: the arrow point moves in any case.
        v.arrow = {std::clamp(qRound(point.x()), 100, 950), std::clamp(qRound(point.y()), 100, 1000)};
        break;
    case ObjectKind::Star:
    case ObjectKind::Trapezoid: {
        // Doubled because the value refers to half the width: 20 percent across is a value of 40.
        const double inset = percent((m_mirrors & Mirror::Horizontal ? 100 - across : across) * 2);
        (m_kind == ObjectKind::Star ? v.star : v.trapezoid) = m_kind == ObjectKind::Star ? std::min(inset, 95.0)
                                                                                         : inset;
        break;
    }
    case ObjectKind::Parallelogram: {
        const double sign = m_mirrors & Mirror::Vertical ? -1 : 1;
        // The value keeps the side it leans to. Unmirrored, -30 dragged to 80 percent becomes -20,
        // while 30 becomes 80.
        v.parallelogram = sign * (sign * v.parallelogram < 0 ? percent(across) - 100 : percent(across));
        break;
    }
    case ObjectKind::Triangle:
        v.triangle = percent(across);
        break;
    case ObjectKind::Callout:
        if (handle == 11) {
            // Not clamped, so the tip may lie outside the frame.
            v.callout = point.toPoint();
            break;
        }
        [[fallthrough]];
    default: {
        const QPointF inside = m_frame.rect.bottomRight() - to;
        // The mean of both distances keeps the corner round: 40 and 20 give a radius of 30 and a
        // corner of 60 by 60. It ends at half the shorter side.
        const double radius = std::clamp((inside.x() + inside.y()) / 2, 0.0,
                                         std::min(m_frame.rect.width(), m_frame.rect.height()) / 2);
        v.corner = QSize(qRound(radius * 2), qRound(radius * 2));
    }
    }
    return v;
}
