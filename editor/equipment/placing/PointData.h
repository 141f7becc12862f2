#pragma once

#include "editor/frames/EquipInfo.h"
#include "editor/frames/ImageGuideInfo.h"
#include "platform/Rect.h"

#include <QPoint>

#include <optional>

// The side of a plan on which the frame of a mark lies.
enum class PlanSide { Top, Right, Bottom, Left };

// A place on a plan where a product belongs, on its way to a mark and a frame.
struct CPointData
{
    QPoint at;
    Rect frame = {};                   // where its frame comes
    std::optional<PlanSide> side = {}; // not known yet
    int object = -1;                   // the id of a frame that is there already
    CImageGuideInfo product = {};
    std::optional<CEquipInfo> equipment = {};
};
using CPointDataList = QList<CPointData>;
