#pragma once

#include <QPoint>

class CDrawDoc;

// The denominator of the scale in which lengths count at a point: that of the nearest plan, be it a picture or drawn
// on the page, else 100. Walls and dimensions lie around a plan as often as on it.
double PlanScaleAt(const CDrawDoc &page, QPoint at);
