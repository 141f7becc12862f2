#include "platform/metafile/Hatching.h"

#include <QLineF>
#include <QPolygonF>

#include <algorithm>
#include <cmath>

// Lines across a rectangle in one of the six directions of hatching.
QPainterPath hatchLines(const QRectF &area, Qt::BrushStyle style, double step)
{
    QPainterPath lines;
    constexpr double most = 4000;
    step = std::max({step, area.width() / most, area.height() / most});
    if (!(step > 0))
        return lines;
    const auto first = [step](double from) { return std::ceil(from / step) * step; };
    if (style == Qt::HorPattern || style == Qt::CrossPattern) {
        for (double y = first(area.top()); y <= area.bottom(); y += step) {
            lines.moveTo(area.left(), y);
            lines.lineTo(area.right(), y);
        }
    }
    if (style == Qt::VerPattern || style == Qt::CrossPattern) {
        for (double x = first(area.left()); x <= area.right(); x += step) {
            lines.moveTo(x, area.top());
            lines.lineTo(x, area.bottom());
        }
    }
    const double height = area.height();
    if (style == Qt::FDiagPattern || style == Qt::DiagCrossPattern) { // falls to the right
        for (double c = first(area.left() - area.bottom()); c <= area.right() - area.top(); c += step) {
            lines.moveTo(area.top() + c, area.top());
            lines.lineTo(area.top() + c + height, area.bottom());
        }
    }
    if (style == Qt::BDiagPattern || style == Qt::DiagCrossPattern) {
        for (double c = first(area.left() + area.top()); c <= area.right() + area.bottom(); c += step) {
            lines.moveTo(c - area.top(), area.top());
            lines.lineTo(c - area.top() - height, area.bottom());
        }
    }
    return lines;
}

QPainterPath linesInside(const QPainterPath &lines, const QPainterPath &area)
{
    const QList<QPolygonF> outlines = area.toSubpathPolygons();
    const bool winding = area.fillRule() == Qt::WindingFill;
    struct Crossing
    {
        double way; // along the line
        int turn;   // into which side the outline crosses it
    };
    QPainterPath inside;
    for (int i = 1; i < lines.elementCount(); i += 2) {
        const QPointF start = lines.elementAt(i - 1), along = QPointF(lines.elementAt(i)) - start;
        const auto besides = [&](QPointF p) {
            return along.x() * (p.y() - start.y()) - along.y() * (p.x() - start.x());
        };
        const double length = QPointF::dotProduct(along, along);
        QList<Crossing> crossings;
        for (const QPolygonF &outline : outlines) {
            for (qsizetype j = 0; j < outline.size(); ++j) {
                const QPointF a = outline[j], b = outline[(j + 1) % outline.size()];
                const double sideA = besides(a), sideB = besides(b);
                if ((sideA < 0) == (sideB < 0))
                    continue;
                const QPointF at = a + (b - a) * (sideA / (sideA - sideB));
                crossings.append({QPointF::dotProduct(at - start, along) / length, sideA < 0 ? 1 : -1});
            }
        }
        std::sort(crossings.begin(), crossings.end(),
                  [](const Crossing &a, const Crossing &b) { return a.way < b.way; });
        int turns = 0;
        for (qsizetype j = 0; j + 1 < crossings.size(); ++j) {
            turns += crossings[j].turn;
            const bool filled = winding ? turns != 0 : j % 2 == 0;
            const double from = std::clamp(crossings[j].way, 0.0, 1.0), to = std::clamp(crossings[j + 1].way, 0.0, 1.0);
            if (!filled || from >= to)
                continue;
            inside.moveTo(start + along * from);
            inside.lineTo(start + along * to);
        }
    }
    return inside;
}
