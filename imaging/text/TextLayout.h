#pragma once

#include "imaging/text/Alignment.h"
#include "platform/Rect.h"

#include <QPointF>

#include <vector>

class CGlyphText;

// Where a text is set, in 0.1 mm. A turned text is set upright; whoever draws it turns the painter.
struct TextFrame
{
    Rect rect;
    TextDirection direction = TextDirection::Horizontal;
    bool kinsoku = true;           // Japanese line breaking
    bool uprightHalfWidth = false; // in vertical lines, half-width characters stand instead of lying on their side

    bool isVertical() const { return direction != TextDirection::Horizontal; }
    bool operator==(const TextFrame &) const = default;
};

// Where every character of a text stands. It depends on the text, the frame and the fonts, never on the
// device: lines break alike on screen, in print and in exports.
struct TextLayout
{
    struct Char
    {
        Rect cell;    // its part of the line, from one edge of the line to the other
        int line = 0; // in lines
    };
    struct Line
    { // one row, or one column of vertical writing
        int first = 0, end = 0;
        Rect cell;        // as long as its characters
        int ascent = 0;   // from its top to the baseline of horizontal writing
        int overhang = 0; // how far a closing mark hangs beyond the frame
    };
    TextFrame frame;
    std::vector<Char> chars;
    std::vector<Line> lines; // an empty last one after a closing line break
    Rect bounds;             // around all lines

    bool isEmpty() const { return lines.empty(); }
    int extentAcross() const { return frame.isVertical() ? bounds.width() : bounds.height(); }
};
