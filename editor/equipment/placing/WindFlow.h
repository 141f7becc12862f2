#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/placing/PointData.h"

class CDrawImage;
class CDrawView;

// Where the air of a house goes: plans can say for every outlet where it blows, how much, and into which others.
// Outlets become arrows with their volume below them, and lines show the way from one to the next.
CDrawObjList PlaceWindArrows(CDrawImage &plan, const CPointDataList &outlets, bool withFlowLines);

// Asks which of the plan's tables, and whether lines are wanted.
void ImportWindFlow(CDrawView &view, CDrawImage &plan);
