#pragma once

#include <QPoint>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;

// The denominator of the scale in which lengths count at a point, or in what is drawn there: that of the nearest plan,
// be it a picture or drawn on the page, else 100. Walls and dimensions lie around a plan as often as on it.
double PlanScaleAt(const CDrawDoc &page, QPoint at, QSize size = {0, 0});

bool IsDrawnPlan(const CDrawObj *object); // what has measures without a picture: walls, dimensions, lines of a drawing

// Once a change is finished, what was drawn on a plan follows that into another size, and walls that were taken to
// another plan are as long there as they were. before: the objects of the page when the change began.
void FollowPlans(const CDrawObjList &before, const CDrawDoc &page);

// What was drawn or moved keeps its place on its plan from now on, and dimensions count in the scale of theirs.
void RememberPlans(const CDrawObjList &before, const CDrawDoc &page);
