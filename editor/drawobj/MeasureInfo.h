#pragma once

#include "editor/drawobj/LogFont.h"
#include "editor/drawobj/ObjectKinds.h"

#include <QList>

// The dimension of one side of a figure. Lengths are millimetres on paper.
struct CSideInfo
{
    qint32 showLength = 1;
    double givenLength = 0; // as typed while drawing
    qint32 hasParallel = 0;
    double parallelSideLength = 0, parallelDistance = 0;
    qint32 flag2 = 1;
    quint16 distanceLineId = NoObject, parallelLineId = NoObject;

    void Serialize(CArchive &ar);
    bool operator==(const CSideInfo &) const = default;
};

// The lengths that a figure shows beside its sides; side i runs from point i to the next one.
struct CMeasureInfo
{
    qint32 showDimensions = 1;
    float textOffset = 0; // mm from the side
    ShortTextStyle textStyle;
    QList<CSideInfo> sides;

    void Serialize(CArchive &ar);
    bool operator==(const CMeasureInfo &) const = default;
};
