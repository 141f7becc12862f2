#pragma once

#include "platform/Rect.h"

#include <QList>
#include <QPoint>

// Where marks stand that follow a figure on the plan. Each figure takes them in two ways: from end to end with the
// corners included, or each in the middle of an equal part. Angles are degrees, counter-clockwise from the right.
// A figure without extent and a count of 0 give no points.
enum class MarkSpread { Ends, Cells }; // "等距離", "等面積"

QList<QPoint> PointsOnLine(MarkSpread spread, QPoint from, QPoint to, int count);
// Equal angles mean the whole ellipse.
QList<QPoint> PointsOnArc(MarkSpread spread, QPoint centre, double startAngle, double endAngle, double radiusX,
                          double radiusY, int count);
QList<QPoint> PointsOnGrid(MarkSpread spread, const Rect &box, int rows, int columns); // row by row from the top
// Of a rhombus in a box; columns run along the edge from its left corner up, rows along the one down.
QList<QPoint> PointsOnRhombus(MarkSpread spread, const Rect &box, int rows, int columns);
