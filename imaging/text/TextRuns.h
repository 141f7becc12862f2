#pragma once

#include <QColor>
#include <QGlyphRun>
#include <QLineF>
#include <QRectF>

#include <vector>

class CGlyphText;
class QPainter;
struct TextLayout;

// A laid-out text as glyphs, ready to be drawn again and again.
struct TextRuns
{
    struct Run
    { // neighbours in one line with one look
        QGlyphRun glyphs;
        QColor color;
        bool onSide = false; // drawn with the painter turned by 90 degrees
        int line = 0;
    };
    struct Underline
    {
        QLineF line;
        QColor color;
    };
    std::vector<Run> runs;
    std::vector<Underline> underlines;
};

TextRuns makeRuns(const CGlyphText &text, const TextLayout &layout);
void drawRuns(QPainter &painter, const CGlyphText &text, const TextLayout &layout, const TextRuns &runs);
