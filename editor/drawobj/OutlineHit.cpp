#include "editor/drawobj/OutlineHit.h"

#include <QPolygonF>

#include <algorithm>

namespace {

// The part of a segment inside a rectangle shrinks side by side; what is left decides.
bool segmentMeets(QPointF a, QPointF b, const QRectF &area)
{
    double from = 0, to = 1;
    const auto clip = [&](double start, double way, double low, double high) {
        if (way == 0)
            return start >= low && start <= high;
        double enter = (low - start) / way, leave = (high - start) / way;
        if (enter > leave)
            std::swap(enter, leave);
        from = std::max(from, enter);
        to = std::min(to, leave);
        return from <= to;
    };
    const QPointF way = b - a;
    return clip(a.x(), way.x(), area.left(), area.right()) && clip(a.y(), way.y(), area.top(), area.bottom());
}

} // namespace

bool OutlineMeets(const QPainterPath &outline, const QRectF &area, bool filled, double lineWidth)
{
    const double half = lineWidth / 2;
    const QRectF reach = area.adjusted(-half, -half, half, half);
    const QRectF bounds = outline.boundingRect();
    if (bounds.left() > reach.right() || reach.left() > bounds.right() || bounds.top() > reach.bottom() ||
        reach.top() > bounds.bottom())
        return false;
    if (filled && outline.contains(area.center()))
        return true;
    if (!filled && lineWidth <= 0)
        return false;
    for (const QPolygonF &figure : outline.toSubpathPolygons())
        for (qsizetype i = 0; i + 1 < figure.size(); ++i)
            if (segmentMeets(figure[i], figure[i + 1], reach))
                return true;
    return false;
}
