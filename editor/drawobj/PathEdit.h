#pragma once

#include "editor/drawobj/PathDiagram.h"

// Changing an outline point by point. Points are counted from 0.
namespace PathEdit {

// Whether the outline passes a point; else it only pulls a curve.
bool isAnchor(const CPathDiagram &path, int index);

// Moves a point; an anchor takes its control points along, and a closed curve stays closed.
void movePoint(CPathDiagram &path, int index, QPointF to);

// Splits the outline where it passes within reach of a point, without changing its course. The new point, or -1.
int insertPoint(CPathDiagram &path, QPointF at, double reach);

// Removes a point that the outline passes, with its control points. False for a control point, or when too little
// would be left.
bool deletePoint(CPathDiagram &path, int index);

// Leaves out points that lie on the line between others, or nearly so.
std::vector<QPointF> simplify(const std::vector<QPointF> &points, double tolerance);

} // namespace PathEdit
