#pragma once

#include "imaging/engine/State.h"

namespace engine {

struct PaintedText
{
    Tiles pixels;
    QPoint offset; // on the page
};

// How a text layer looks at a page's resolution.
PaintedText paintText(const TextLayer &text, double pxPerMeter, PixelType type);

} // namespace engine
