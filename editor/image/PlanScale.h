#pragma once

#include <QPoint>

class CDrawDoc;
class CDrawImage;
struct Rect;

// The denominator of the scale in which lengths count at a point: that of the nearest plan, be it a picture or drawn
// on the page, else 100. Walls and dimensions lie around a plan as often as on it.
double PlanScaleAt(const CDrawDoc &page, QPoint at);

// A plan is larger or smaller than before: what was drawn on it keeps its room there, and walls and dimensions their
// measures. Texts and pictures keep their size.
void DrawingsFollow(const CDrawImage &plan, const Rect &before);
