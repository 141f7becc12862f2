#include "editor/drawobj/ShapeAdjust.h"

#include "platform/Geometry.h"

#include <algorithm>

namespace {

constexpr double EdgeDistance = 100; // of a handle beside the shape, board units

double percent(double value)
{
    return std::clamp(value, 0.0, 100.0);
}

Mirrors mirrorsOfOutline(ObjectKind kind)
{
    switch (kind) {
    case ObjectKind::Sector:
    case ObjectKind::Arc:
    case ObjectKind::CornerLine:
    case ObjectKind::Arrow:
    case ObjectKind::RightTriangle:
    case ObjectKind::Callout:
    case ObjectKind::ImageCallout1:
    case ObjectKind::ImageCallout2:
        return Mirror::Vertical | Mirror::Horizontal;
    case ObjectKind::RegularPolygon:
    case ObjectKind::Star:
    case ObjectKind::Trapezoid:
    case ObjectKind::Triangle:
        return Mirror::Vertical;
    default: // symmetric, or mirrored by their values
        return {};
    }
}

} // namespace

CPathDiagram CShapeAdjust::BuildOutline() const
{
    const ShapeValues &v = m_values;
    CPathDiagram path;
    switch (m_kind) {
    case ObjectKind::Rectangle:
    case ObjectKind::HousingRect:
        path.SetRectPath(m_rect);
        break;
    case ObjectKind::RoundRect:
        path.SetRoundRectPath(m_rect, v.corner.width(), v.corner.width());
        break;
    case ObjectKind::Ellipse:
        path.SetEllipsePath(m_rect);
        break;
    case ObjectKind::Line:
        path.SetLinePath(m_position.topLeft(), m_position.bottomRight());
        break;
    case ObjectKind::Sector:
        path.SetPiePath(m_rect, FromThousandths(v.sectorStart), FromThousandths(v.sectorEnd));
        break;
    case ObjectKind::Arc:
        path.SetArcPath(m_rect, FromThousandths(v.sectorStart), FromThousandths(v.sectorEnd));
        break;
    case ObjectKind::CornerLine:
        path.SetCornerLinePath(m_rect, m_fold);
        break;
    case ObjectKind::RegularPolygon:
        path.SetRegularPolygonPath(m_rect, v.vertices);
        break;
    case ObjectKind::Arrow:
        path.SetArrowPath(m_rect, {v.arrow, v.arrowCuts[0], v.arrowCuts[1], v.arrowCuts[2]});
        break;
    case ObjectKind::Star:
        path.SetStarPath(m_rect, 100 - v.star, v.vertices);
        break;
    case ObjectKind::Parallelogram:
        path.SetParallelogramPath(m_rect, v.parallelogram);
        break;
    case ObjectKind::Trapezoid:
        path.SetTrapezoidPath(m_rect, v.trapezoid);
        break;
    case ObjectKind::Diamond:
        path.SetDiamondPath(m_rect);
        break;
    case ObjectKind::Triangle:
        path.SetTrianglePath(m_rect, v.triangle);
        break;
    case ObjectKind::RightTriangle:
        path.SetRightTrianglePath(m_rect);
        break;
    case ObjectKind::Callout:
        path.SetRoundCalloutPath(m_rect, v.corner.width(), v.corner.width(), FromThousandths(v.callout));
        break;
    case ObjectKind::ImageCallout1:
        path.SetBentArrowPath(m_rect, v.arrow);
        break;
    case ObjectKind::ImageCallout2:
        path.SetSweptArrowPath(m_rect, v.arrow);
        break;
    default:
        break;
    }
    if (const Mirrors mirrors = m_mirrors & mirrorsOfOutline(m_kind)) {
        const QPointF centre = m_rect.center();
        const double sx = mirrors & Mirror::Horizontal ? -1 : 1, sy = mirrors & Mirror::Vertical ? -1 : 1;
        path.Transform({sx, 0, 0, sy, centre.x() * (1 - sx), centre.y() * (1 - sy)});
    }
    return path;
}

int CShapeAdjust::GetLastHandle(ObjectKind kind)
{
    switch (kind) {
    case ObjectKind::Line:
        return 2;
    case ObjectKind::Callout:
        return 11;
    case ObjectKind::Sector:
    case ObjectKind::Arc:
        return 12;
    case ObjectKind::Arrow:
    case ObjectKind::ImageCallout1:
    case ObjectKind::ImageCallout2:
        return 13;
    default:
        return 10;
    }
}

const std::vector<int> &CShapeAdjust::GetAdjustHandles(ObjectKind kind)
{
    static const std::vector<int> none, first{9}, sector{11, 12}, callout{9, 11}, arrow{9, 11, 12, 13};
    switch (kind) {
    case ObjectKind::RoundRect:
    case ObjectKind::Star:
    case ObjectKind::Parallelogram:
    case ObjectKind::Trapezoid:
    case ObjectKind::Triangle:
    case ObjectKind::ImageCallout1:
    case ObjectKind::ImageCallout2:
        return first;
    case ObjectKind::Sector:
    case ObjectKind::Arc:
        return sector;
    case ObjectKind::Callout:
        return callout;
    case ObjectKind::Arrow:
        return arrow;
    default:
        return none;
    }
}

QPointF CShapeAdjust::FromThousandths(QPointF point) const
{
    return {m_rect.left() + point.x() * m_rect.width() / 1000, m_rect.top() + point.y() * m_rect.height() / 1000};
}

QPointF CShapeAdjust::ToThousandths(QPointF point) const
{
    const auto part = [](double distance, double size) { return size > 0 ? distance * 1000 / size : 0; };
    return {part(point.x() - m_rect.left(), m_rect.width()), part(point.y() - m_rect.top(), m_rect.height())};
}

QPointF CShapeAdjust::BesideEdge(double x) const
{
    return {x, m_mirrors & Mirror::Vertical ? m_rect.bottom() + EdgeDistance : m_rect.top() - EdgeDistance};
}

QPointF CShapeAdjust::GetHandle(int handle) const
{
    const ShapeValues &v = m_values;
    const auto at = [&](double x, double y) { return FromThousandths({MirroredX(x), MirroredY(y)}); };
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
        if (handle == 12)
            return at(1000 - (1000 - v.arrow.x()) / 100.0 * v.arrowCuts[1] * 0.5, 550);
        if (handle == 13)
            return at(v.arrow.x() - 50, 1000 - v.arrow.y() / 100.0 * v.arrowCuts[2]);
        return at(v.arrow.x(), v.arrow.y());
    case ObjectKind::Star:
    case ObjectKind::Trapezoid: {
        const double inset = (m_kind == ObjectKind::Star ? v.star : v.trapezoid) / 100 * m_rect.width() / 2;
        return BesideEdge(m_mirrors & Mirror::Horizontal ? m_rect.right() - inset : m_rect.left() + inset);
    }
    case ObjectKind::Parallelogram: {
        const double slant = m_mirrors & Mirror::Vertical ? -v.parallelogram : v.parallelogram;
        return BesideEdge(m_rect.left() + (slant < 0 ? slant + 100 : slant) / 100 * m_rect.width());
    }
    case ObjectKind::Triangle:
        return BesideEdge(m_rect.left() + v.triangle / 100 * m_rect.width());
    case ObjectKind::Callout:
        if (handle == 11)
            return at(v.callout.x(), v.callout.y());
        [[fallthrough]];
    default:
        return m_rect.bottomRight() - QPointF(v.corner.width(), v.corner.width()) / 2;
    }
}

ShapeValues CShapeAdjust::MoveHandle(int handle, QPointF to) const
{
    ShapeValues v = m_values;
    const QPointF part = ToThousandths(to);
    const QPointF point(MirroredX(part.x()), MirroredY(part.y()));
    const double across = part.x() / 10; // percent from the left
    switch (m_kind) {
    case ObjectKind::Sector:
    case ObjectKind::Arc:
        (handle == 11 ? v.sectorStart : v.sectorEnd) = RingPointOfDirection(point.toPoint());
        break;
    case ObjectKind::Arrow:
        if (handle == 9) {
            v.arrow = {std::clamp(qRound(point.x()), 0, 950), std::clamp(qRound(point.y()), 0, 490)};
        } else if (handle == 12) {
            v.arrowCuts[1] = percent((1000 - point.x()) * 200 / (1000 - v.arrow.x()));
        } else if (v.arrow.y() > 0) {
            const double cut = handle == 11 ? point.y() : 1000 - point.y();
            v.arrowCuts[handle == 11 ? 0 : 2] = percent(cut * 100 / v.arrow.y());
        }
        break;
    case ObjectKind::ImageCallout1:
    case ObjectKind::ImageCallout2:
        v.arrow = {std::clamp(qRound(point.x()), 100, 950), std::clamp(qRound(point.y()), 100, 1000)};
        break;
    case ObjectKind::Star:
    case ObjectKind::Trapezoid: {
        const double inset = percent((m_mirrors & Mirror::Horizontal ? 100 - across : across) * 2);
        (m_kind == ObjectKind::Star ? v.star : v.trapezoid) = m_kind == ObjectKind::Star ? std::min(inset, 95.0)
                                                                                         : inset;
        break;
    }
    case ObjectKind::Parallelogram: {
        const double sign = m_mirrors & Mirror::Vertical ? -1 : 1;
        v.parallelogram = sign * (sign * v.parallelogram < 0 ? percent(across) - 100 : percent(across));
        break;
    }
    case ObjectKind::Triangle:
        v.triangle = percent(across);
        break;
    case ObjectKind::Callout:
        if (handle == 11) {
            v.callout = point.toPoint();
            break;
        }
        [[fallthrough]];
    default: {
        const QPointF inside = m_rect.bottomRight() - to;
        const double radius = std::clamp((inside.x() + inside.y()) / 2, 0.0,
                                         std::min(m_rect.width(), m_rect.height()) / 2);
        v.corner = QSize(qRound(radius * 2), qRound(radius * 2));
    }
    }
    return v;
}
