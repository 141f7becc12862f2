#pragma once

#include "editor/view/DrawView.h"

// What becomes of products that are dragged beside their plan.

// Dropped onto a set, a product becomes part of it: beside the one that it is dropped on, or next to another one where
// there is room. Where there is none, others make room.
CDrawView::ProductDrags DragsBesidePlans();
// The free place for a frame whose mark stands on a plan.
void PlaceBesidePlan(CImageGuideBox &frame);
