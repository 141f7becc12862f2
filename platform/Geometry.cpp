#include "platform/Geometry.h"

#include <QLineF>
#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

double turnedInto360(double degrees)
{
    return degrees < 0 ? degrees + 360 : degrees;
}

QPoint truncated(double x, double y)
{
    return {int(x), int(y)};
}

} // namespace

double PointDistance(QPoint a, QPoint b)
{
    return QLineF(a, b).length();
}

QPoint MidPoint(QPoint a, QPoint b)
{
    return Rect(a.x(), a.y(), b.x(), b.y()).center();
}

double LineSlope(QPoint a, QPoint b)
{
    return a.x() == b.x() ? 0 : double(b.y() - a.y()) / (b.x() - a.x());
}

double AngleOfLine(QPoint from, QPoint to)
{
    return turnedInto360(qRadiansToDegrees(std::atan2(from.y() - to.y(), to.x() - from.x())));
}

double AngleOfVector(double dx, double dy)
{
    const double length = std::hypot(dx, dy);
    if (length == 0)
        return 0;
    const double angle = qRadiansToDegrees(std::acos(dx / length));
    return dy < 0 ? 360 - angle : angle;
}

double AngleAtVertex(QPoint first, QPoint vertex, QPoint second)
{
    const QPointF a = first - vertex, b = second - vertex;
    const double lengths = std::hypot(a.x(), a.y()) * std::hypot(b.x(), b.y());
    if (lengths == 0)
        return 0;
    return qRadiansToDegrees(std::acos(std::clamp(QPointF::dotProduct(a, b) / lengths, -1.0, 1.0)));
}

QPoint RotatePointSinCos(QPoint point, double sine, double cosine, QPoint center)
{
    const double dx = point.x() - center.x(), dy = point.y() - center.y();
    return center + QPoint(int(std::lround(dx * cosine - dy * sine)), int(std::lround(dy * cosine + dx * sine)));
}

QPoint RotatePointAround(QPoint point, double degrees, QPoint center)
{
    const double angle = qDegreesToRadians(degrees);
    return RotatePointSinCos(point, std::sin(angle), std::cos(angle), center);
}

Rect GetRotatedRectBounds(const Rect &rect, double degrees, QPoint center)
{
    const double angle = qDegreesToRadians(degrees), sine = std::sin(angle), cosine = std::cos(angle);
    const QPoint first = RotatePointSinCos(rect.topLeft(), sine, cosine, center);
    Rect bounds(first, {});
    for (const QPoint corner : {QPoint(rect.right, rect.top), rect.bottomRight(), QPoint(rect.left, rect.bottom)}) {
        const QPoint p = RotatePointSinCos(corner, sine, cosine, center);
        bounds = {std::min(bounds.left, p.x()), std::min(bounds.top, p.y()), std::max(bounds.right, p.x()),
                  std::max(bounds.bottom, p.y())};
    }
    return bounds;
}

bool PtInRotatedRect(const Rect &rect, double degrees, QPoint point)
{
    const Rect area = rect.normalized();
    if (int(degrees) % 360 == 0)
        return area.contains(point);
    // Turning the point back is the same as turning the rectangle.
    const double angle = -qDegreesToRadians(degrees);
    const QPointF d = point - area.center();
    const QPointF back = d * std::cos(angle) + QPointF(-d.y(), d.x()) * std::sin(angle) + area.center();
    return back.x() >= area.left && back.x() < area.right && back.y() >= area.top && back.y() < area.bottom;
}

QPoint PerpendicularOffsetPoint(QPoint a, QPoint b, double distance, bool left)
{
    const QPoint middle = MidPoint(a, b);
    const QPointF arm = a - middle;
    const double length = std::hypot(arm.x(), arm.y());
    if (distance == 0 || length == 0)
        return middle;
    const double step = (left ? distance : -distance) / length;
    return truncated(middle.x() - arm.y() * step, middle.y() + arm.x() * step);
}

std::optional<QPoint> ProjectPointOnLine(QPoint a, QPoint b, QPoint point)
{
    const QPointF line = b - a;
    const double square = QPointF::dotProduct(line, line);
    if (square == 0)
        return {};
    const double t = QPointF::dotProduct(point - a, line) / square;
    return truncated(a.x() + t * line.x(), a.y() + t * line.y());
}

bool IsPointNearSegment(QPoint a, QPoint b, QPoint point, double tolerance)
{
    const std::optional<QPoint> foot = ProjectPointOnLine(a, b, point);
    if (!foot)
        return false;
    if (PointDistance(a, point) <= tolerance || PointDistance(b, point) <= tolerance)
        return true;
    const QPointF line = b - a;
    const double t = QPointF::dotProduct(point - a, line) / QPointF::dotProduct(line, line);
    return t >= 0 && t <= 1 && PointDistance(*foot, point) <= tolerance;
}

bool SegmentsIntersect(QPoint a1, QPoint a2, QPoint b1, QPoint b2)
{
    const auto cross = [](QPointF a, QPointF b) { return a.x() * b.y() - a.y() * b.x(); };
    const QPointF a = a2 - a1, b = b2 - b1, between = b1 - a1;
    const double d = cross(a, b);
    if (d == 0)
        return false;
    const double alongA = cross(between, b) / d, alongB = cross(between, a) / d;
    return alongA >= 0 && alongA <= 1 && alongB >= 0 && alongB <= 1;
}

Rect FitRectToAspect(const Rect &rect, QSize size, bool fitLonger)
{
    const double w = rect.width(), h = rect.height(), cx = size.width(), cy = size.height();
    if (w <= 0 || h <= 0 || cx <= 0 || cy <= 0)
        return rect;
    const double scale = fitLonger ? std::max(w, h) / std::max(cx, cy) : std::min(w / cx, h / cy);
    return {rect.left, rect.top, rect.left + int(cx * scale + 0.5), rect.top + int(cy * scale + 0.5)};
}

QPoint RingPointOfDirection(QPoint point)
{
    constexpr QPoint center(500, 500);
    const double angle = AngleAtVertex({1000, 500}, center, point);
    return RotatePointAround({1050, 500}, point.y() < center.y() ? 360 - angle : angle, center);
}

QPainterPath BuildPathDiagramRegion(const QPainterPath &outline, double lineWidth)
{
    constexpr double unitsPerPoint = 0.3514 * 10;
    QPainterPathStroker stroker;
    stroker.setWidth(2 * std::max(2, int(lineWidth * unitsPerPoint / 2)));
    stroker.setCapStyle(Qt::RoundCap);
    stroker.setJoinStyle(Qt::RoundJoin);
    return stroker.createStroke(outline);
}
