/*
 * Makes hatching as real lines: hatchLines() covers a rectangle, and linesInside() cuts the result
 * to the shape of an area. The lines are pairs of a start and an end, which the cutting relies on.
 */
#include "platform/metafile/Hatching.h"

#include "platform/PartsInside.h"

#include <algorithm>
#include <cmath>

// Lines across a rectangle in one of the six directions of hatching.
QPainterPath hatchLines(const QRectF &area, Qt::BrushStyle style, double step)
{
    QPainterPath lines;
    constexpr double most = 4000;
    // Widens the step so that a huge area gets about 4000 lines across or down at most. With no
    // step and an empty area it stays 0, and the loops would not advance.
    step = std::max({step, area.width() / most, area.height() / most});
    if (!(step > 0))
        return lines;
    // Lines lie on multiples of the step, not at the area's edge: from 23 with step 10 the first
    // is at 30. Neighbouring areas therefore match.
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
        // c is x - y, the same along the whole line. The ends may stick out at the sides of the
        // rectangle. The other diagonal uses x + y.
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
    QPainterPath inside;
    for (int i = 1; i < lines.elementCount(); i += 2) {
        const QLineF line(lines.elementAt(i - 1), lines.elementAt(i));
        // The polygons no longer know the fill rule, so it is passed along.
        for (const LinePart &part : PartsInside(line, outlines, area.fillRule())) {
            inside.moveTo(line.pointAt(part.from));
            inside.lineTo(line.pointAt(part.to));
        }
    }
    return inside;
}
