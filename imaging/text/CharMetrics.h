#pragma once

#include "imaging/text/GlyphPool.h"

#include <vector>

class CGlyphText;
struct TextFrame;

// A character of a text at its own size, in 0.1 mm.
struct CharMetrics
{
    double advance = 0; // along the line, with the character's spacing
    int height = 0;     // across it
    int ascent = 0;
    double em = 0;
    CVectGlyphObj glyph;
};
std::vector<CharMetrics> measureChars(const CGlyphText &text, const TextFrame &frame, int sizeDelta = 0);

// The height of a character of that size.
constexpr int heightOfPoints(double points)
{
    return int((points < 0 ? -points : points) * 0.3514 * 10);
}
