#pragma once

#include <QPoint>

// Angles of boards, in degrees. y points down.

double AngleAtVertex(QPoint first, QPoint vertex, QPoint second);
// Where the direction of a point seen from (500, 500) meets the ring of radius 550 around it.
QPoint RingPointOfDirection(QPoint point);
