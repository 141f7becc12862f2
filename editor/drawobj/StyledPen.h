#pragma once

#include "editor/drawobj/ObjectStyle.h"

#include <QPen>

// A pen for a stored style word, width and colour, in board units. Dashes grow with the width, slower than it.
QPen CreateStyledPen(quint32 style, double width, const QColor &color);

// The pen of an object's outline.
inline QPen CreateStyledPen(const ObjectStyle &style)
{
    return CreateStyledPen(style.pen.style, style.lineWidth * UnitsPerPoint, fromColorRef(style.pen.color));
}

// A line's end turned about its start to the next multiple of 15 degrees.
QPoint SnapPointToAngleStep(QPoint end, QPoint start);
// What leans by no more than that is level or upright, from where the side exactly begins.
QPointF StraightFrom(QPointF start, QPointF end, double lean = 0.5);
