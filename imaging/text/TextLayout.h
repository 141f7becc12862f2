#pragma once

#include "imaging/text/Alignment.h"
#include "platform/Rect.h"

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
//
// "Along" is the way the text runs, right or down, "across" the way its lines follow each other.
struct TextLayout
{
    struct Char
    {
        double start = 0, end = 0; // along
        int line = 0;
    };
    struct Line
    { // a row, or a column of vertical writing
        int first = 0, end = 0;
        double start = 0, length = 0; // along, without what hangs beyond the frame
        int edge = 0, thickness = 0;  // across: its top or its left side, and its height or width
        int ascent = 0;               // of horizontal lines, from the top to the baseline
    };
    TextFrame frame;
    std::vector<Char> chars;
    std::vector<Line> lines; // after a closing line break an empty one more
    Rect bounds;             // around all lines
    int maxOverhang = 0;     // of the marks that hang beyond the frame

    Rect CellOf(int index) const; // the character's part of its line
    Rect CellOfLine(const Line &line) const;
};

// sizeDelta: points that every character is larger than the text says.
TextLayout layoutText(const CGlyphText &text, const TextFrame &frame, int sizeDelta = 0);
