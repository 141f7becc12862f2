/*
 * Tests whether a small area touches a painted outline. OutlineMeets rules out distant outlines by
 * their bounds, then looks at the inside and at last cuts each straight piece with PartWithin.
 */
#include "editor/drawobj/OutlineHit.h"

#include <QPolygonF>

#include <algorithm>

std::optional<QLineF> PartWithin(const QRectF &area, const QLineF &line)
{
    double from = 0, to = 1;
    const auto cut = [&](double start, double along, double least, double most) {
        if (along == 0)
            return start >= least && start <= most;
        // The share of the line at which it enters and leaves the strip: x from 0 to 10 against 2
        // to 5 gives 0.2 and 0.5. Minmax sorts them for lines that run backwards.
        const auto [enter, leave] = std::minmax({(least - start) / along, (most - start) / along});
        from = std::max(from, enter);
        to = std::min(to, leave);
        return from <= to;
    };
    if (!cut(line.x1(), line.dx(), area.left(), area.right()) || !cut(line.y1(), line.dy(), area.top(), area.bottom()))
        return {};
    return QLineF(line.pointAt(from), line.pointAt(to));
}

bool OutlineMeets(const QPainterPath &outline, const QRectF &area, bool filled, double lineWidth)
{
    const double half = lineWidth / 2;
    const QRectF reach = area.adjusted(-half, -half, half, half);
    const QRectF bounds = outline.boundingRect();
    // Compared by hand because QRectF::intersects is false for a rectangle without height, such as
    // the bounds of a level line.
    if (bounds.left() > reach.right() || reach.left() > bounds.right() || bounds.top() > reach.bottom() ||
        reach.top() > bounds.bottom())
        return false;
    // An area deep inside meets no edge.
    if (filled && outline.contains(area.center()))
        return true;
    if (!filled && lineWidth <= 0)
        return false;
    for (const QPolygonF &figure : outline.toSubpathPolygons())
        for (qsizetype i = 0; i + 1 < figure.size(); ++i)
            if (PartWithin(reach, {figure[i], figure[i + 1]}))
                return true;
    return false;
}
