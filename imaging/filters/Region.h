#pragma once

#include <QColor>
#include <QImage>

// Areas of a picture by colour, as grey pictures: white belongs to them.

// Every pixel whose channels lie within the tolerance of the colour; transparent ones only for a transparent colour.
QImage similarTo(const QImage &image, const QColor &color, int tolerance);

// What hangs together with the point, from side to side.
QImage connectedTo(const QImage &area, QPoint point);

// A soft border, `radius` wide at both sides.
QImage feathered(const QImage &area, double radius);

// A band of that width along the area's edge.
QImage borderOf(const QImage &area, int width);
