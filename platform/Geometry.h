#pragma once

#include <QPoint>
#include <QTransform>

// A turn or another size about a point, which keeps its place.
inline QTransform About(QPointF middle, const QTransform &what)
{
    return QTransform::fromTranslate(-middle.x(), -middle.y()) * what *
           QTransform::fromTranslate(middle.x(), middle.y());
}

// Angles of boards, in degrees. y points down.

double AngleAtVertex(QPoint first, QPoint vertex, QPoint second);
// Where the direction of a point seen from (500, 500) meets the ring of radius 550 around it.
QPoint RingPointOfDirection(QPoint point);
