#pragma once

#include "editor/equipment/placing/PointData.h"

#include <array>

// What the frames of a plan are laid out around.
struct PlanPlace
{
    Rect plan; // as it lies on the page
    Rect page;
    QSize frame{300, 300}; // of each frame
    int sides = 0;         // bits: 1 left, 2 top, 4 right, 8 bottom; 0 and 15 all of them
    int Distance() const;  // from the plan to the middle of the frames
};

// Distributes the marks of a plan over its sides and lays their frames out there in rows, in the order of the marks, so
// that leader lines do not cross. Marks beside the plan are left out. Always finds places, if need be in two rows.
std::array<CPointDataList, 4> PlaceFramesAroundMarks(const CPointDataList &marks, const PlanPlace &place);
