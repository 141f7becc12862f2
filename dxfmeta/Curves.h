#pragma once

#include <QList>
#include <QPainterPath>
#include <QPointF>

namespace dxf {

// Curves of drawings as Bézier paths. y points up, angles are radians, counter-clockwise.

// The part of the ellipse center + major · cos t + minor · sin t that begins at start. A path that has begun runs on
// to it in a straight line.
void addArc(QPainterPath &path, QPointF center, QPointF major, QPointF minor, double start, double sweep);
// The same of a circle.
void addArc(QPainterPath &path, QPointF center, double radius, double start, double sweep);

struct CircleArc
{
    QPointF center;
    double radius = 0, start = 0, sweep = 0;
};
// The arc between two vertices. The bulge is the tangent of a quarter of its angle, above 0 for counter-clockwise.
CircleArc BulgeToArc(double bulge, QPointF from, QPointF to);
// From where the path stands to the next vertex.
void addSegment(QPainterPath &path, QPointF to, double bulge);

// A B-spline of any degree.
struct Spline
{
    int degree = 3;
    QList<double> knots;
    QList<QPointF> points;
    QList<double> weights; // empty: all alike
};
void addSpline(QPainterPath &path, const Spline &spline);
// A smooth line through points.
void addCurveThrough(QPainterPath &path, const QList<QPointF> &points);

// How far an arc goes from one angle to the other; equal ones make a whole turn.
double sweepOf(double start, double end);

// A line with a width that may change along it.
struct WideVertex
{
    QPointF at;
    double bulge = 0;
    double startWidth = 0, endWidth = 0; // of the segment that begins here
};
QPainterPath bandOf(const QList<WideVertex> &vertices, bool isClosed);

} // namespace dxf
