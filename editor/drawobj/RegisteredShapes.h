#pragma once

#include "editor/drawobj/DrawShape.h"

#include <span>

// The figures that the program brings along for the tool of registered shapes.
struct SHAPEOUTLINE
{
    const char16_t *name;
    const char *points; // in a cell of 50 x 50, y grows upwards; the last repeats the first
    const char *curves; // "1:4" four lines, "2:2" one quadratic curve by its control point and end
};
std::span<const SHAPEOUTLINE> RegisteredShapes();

// The figure with its smallest coordinates at 0, as objects keep it. None for an index outside.
std::optional<CDrawShape::Glyph> CreateShapeOutline(int index);
