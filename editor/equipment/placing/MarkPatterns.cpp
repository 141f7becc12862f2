/*
 * Computes the points for marks along a line, an arc, a grid or a rhombus. All but the arc are one
 * lattice spanned by two vectors from a corner, and along alone decides how both ways of spreading
 * divide a side.
 */
#include "editor/equipment/placing/MarkPatterns.h"

#include <QPointF>
#include <QtMath>

#include <cmath>

namespace {

QPoint rounded(QPointF at)
{
    return {int(std::round(at.x())), int(std::round(at.y()))}; // half away from zero
}

// How far along a side of length 1 the i-th of some points lies. A single one stands in the middle.
double along(MarkSpread spread, int i, int count)
{
    // Four points stand at 0, 1/3, 2/3 and 1 for Ends, and at 1/8, 3/8, 5/8 and 7/8 for Cells. The
    // test for fewer than two also avoids dividing by 0.
    return spread == MarkSpread::Cells || count < 2 ? (i + 0.5) / count : double(i) / (count - 1);
}

QList<QPoint> lattice(MarkSpread spread, QPointF corner, QPointF across, QPointF down, int rows, int columns)
{
    QList<QPoint> points;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            points += rounded(corner + across * along(spread, column, columns) + down * along(spread, row, rows));
    return points;
}

} // namespace

QList<QPoint> PointsOnLine(MarkSpread spread, QPoint from, QPoint to, int count)
{
    return lattice(spread, from, to - from, {}, 1, count);
}

QList<QPoint> PointsOnArc(MarkSpread spread, QPoint centre, double startAngle, double endAngle, double radiusX,
                          double radiusY, int count)
{
    const auto normal = [](double degrees) { return std::fmod(std::fmod(degrees, 360) + 360, 360); };
    const double start = normal(startAngle), end = normal(endAngle);
    // Always above 0 and at most 360: from 270 to 90 gives 180.
    const double sweep = (end <= start ? end + 360 : end) - start;
    // On a whole ellipse the last point would meet the first.
    const bool whole = spread == MarkSpread::Ends && sweep == 360 && count > 1;
    QList<QPoint> points;
    for (int i = 0; i < count; ++i) {
        const double part = whole ? double(i) / count : along(spread, i, count);
        const double angle = qDegreesToRadians(start + sweep * part);
        // The sine is subtracted because y grows downwards.
        points += rounded(centre + QPointF(radiusX * std::cos(angle), -radiusY * std::sin(angle)));
    }
    return points;
}

QList<QPoint> PointsOnGrid(MarkSpread spread, const Rect &box, int rows, int columns)
{
    const Rect r = box.normalized();
    if (r.width() == 0 || r.height() == 0)
        return {};
    return lattice(spread, r.topLeft(), QPointF(r.width(), 0), QPointF(0, r.height()), rows, columns);
}

QList<QPoint> PointsOnRhombus(MarkSpread spread, const Rect &box, int rows, int columns)
{
    const Rect r = box.normalized();
    const QPointF half(r.width() / 2.0, r.height() / 2.0);
    // Both vectors start at the left corner. In a box of 200 by 100, Ends with two rows and
    // columns gives (0,50), (100,0), (100,100), (200,50).
    return lattice(spread, QPointF(r.left, r.top + half.y()), QPointF(half.x(), -half.y()), half, rows, columns);
}
