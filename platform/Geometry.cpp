/*
 * Measures the angle between two directions and uses it to project a point onto a ring.
 */
#include "platform/Geometry.h"

#include <QtMath>

#include <algorithm>
#include <cmath>

double AngleAtVertex(QPoint first, QPoint vertex, QPoint second)
{
    const QPointF a = first - vertex, b = second - vertex;
    const double lengths = std::hypot(a.x(), a.y()) * std::hypot(b.x(), b.y());
    if (lengths == 0)
        return 0;
    // Rounding can push the quotient just past 1, where acos() has no result.
    return qRadiansToDegrees(std::acos(std::clamp(QPointF::dotProduct(a, b) / lengths, -1.0, 1.0)));
}

QPoint RingPointOfDirection(QPoint point)
{
    constexpr QPoint center(500, 500);
    constexpr double radius = 550;
    const double degrees = AngleAtVertex({1000, 500}, center, point);
    // The angle has no side, so points above the center are mirrored: (500, 0) gives 90, hence
    // 270.
    const double angle = qDegreesToRadians(point.y() < center.y() ? 360 - degrees : degrees); // clockwise on screen
    return center + QPoint(int(std::lround(radius * std::cos(angle))), int(std::lround(radius * std::sin(angle))));
}
