#pragma once

#include "dxfmeta/Groups.h"

#include <QList>
#include <QPainterPath>

namespace dxf {

// The area and the pattern of a hatching, both in the coordinates of its entity.

struct PatternLine
{
    double angle = 0; // degrees
    QPointF base;     // a point of the first line
    QPointF offset;   // from each line to the next
    QList<double> dashes;
};

struct Hatch
{
    QPainterPath area;
    bool isSolid = true;
    QList<PatternLine> pattern;
};
Hatch ReadHatch(const DxfEntity &entity);

// The lines of a pattern within an area. Dots are as long as finest; nothing when the lines lie closer than that.
QPainterPath HatchPatternLines(const QPainterPath &area, const PatternLine &line, double finest);

} // namespace dxf
