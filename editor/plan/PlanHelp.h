#pragma once

#include "editor/plan/PlanDialogs.h"

class CDrawView;

// The window beside the drawing. The page keeps the keys.
CMeasurePolyDlg *OpenPlanDialog(CDrawView &view, CMeasurePolyDlg::Mode mode, double scale);
