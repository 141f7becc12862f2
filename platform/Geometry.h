#pragma once

#include "platform/Rect.h"

#include <QPainterPath>
#include <QPoint>

#include <optional>

// Points and angles of boards. y points down, angles are degrees, counter-clockwise on screen unless said otherwise.

double PointDistance(QPoint a, QPoint b);
QPoint MidPoint(QPoint a, QPoint b);
double LineSlope(QPoint a, QPoint b);       // 0 for a vertical line
double AngleOfLine(QPoint from, QPoint to); // 0 to 360
double AngleOfVector(double dx, double dy); // clockwise; 0 for no length
double AngleAtVertex(QPoint first, QPoint vertex, QPoint second);

// Rotation about a centre, clockwise on screen, coordinates rounded half away from zero.
QPoint RotatePointSinCos(QPoint point, double sine, double cosine, QPoint center);
QPoint RotatePointAround(QPoint point, double degrees, QPoint center);
// The smallest rectangle around the turned one.
Rect GetRotatedRectBounds(const Rect &rect, double degrees, QPoint center);
// The rectangle is turned about its own centre.
bool PtInRotatedRect(const Rect &rect, double degrees, QPoint point);

// The point at that distance beside the middle of a line.
QPoint PerpendicularOffsetPoint(QPoint a, QPoint b, double distance, bool left);
std::optional<QPoint> ProjectPointOnLine(QPoint a, QPoint b, QPoint point); // none for a line without length
bool IsPointNearSegment(QPoint a, QPoint b, QPoint point, double tolerance);
bool SegmentsIntersect(QPoint a1, QPoint a2, QPoint b1, QPoint b2); // ends count

// The rectangle with the proportions of size, its top left corner kept. fitLonger: the longer sides become equal,
// else it stays inside.
Rect FitRectToAspect(const Rect &rect, QSize size, bool fitLonger = false);
// Where the direction of a point seen from (500, 500) meets the ring of radius 550 around it.
QPoint RingPointOfDirection(QPoint point);

// What a click has to hit for an outline drawn with a line of that width in points, at least 2 units to each side.
QPainterPath BuildPathDiagramRegion(const QPainterPath &outline, double lineWidth);
