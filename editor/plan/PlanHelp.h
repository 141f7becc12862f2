#pragma once

#include "editor/plan/PlanDialogs.h"

class CDrawDoc;
class CDrawView;

// What the tools for plans need beside the page.

// The denominator of the scale in which lengths count at a point: that of the plan picture there, else 100.
double PlanScaleAt(const CDrawDoc &page, QPoint at);

// The window beside the drawing. The page keeps the keys.
CMeasurePolyDlg *OpenPlanDialog(CDrawView &view, CMeasurePolyDlg::Mode mode, double scale);
