#pragma once

#include "editor/frames/EquipInfo.h"
#include "editor/frames/ImageGuideInfo.h"

#include <QPoint>

#include <optional>

// A place on a plan where a product belongs, on its way to a mark and a frame.
struct CPointData
{
    QPoint at;
    CImageGuideInfo product = {};
    std::optional<CEquipInfo> equipment = {};
};
using CPointDataList = QList<CPointData>;
