#pragma once

#include <QLineF>
#include <QList>
#include <QPolygonF>

// Which parts of a straight line lie in an area: where each begins and ends, in parts of the line's length.
struct LinePart
{
    double from, to;
};
QList<LinePart> PartsInside(const QLineF &line, const QList<QPolygonF> &area, Qt::FillRule rule);
