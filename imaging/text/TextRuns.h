#pragma once

#include "imaging/text/GlyphText.h"

#include <QColor>
#include <QLineF>
#include <QList>
#include <QPointF>

#include <vector>

class CVectFace;
class QPainter;
struct TextLayout;

// A laid-out text as glyphs, ready to be drawn again and again by the same thread.
struct TextRuns
{
    struct Run
    { // neighbours in one line with one look
        CVectFace *face = nullptr;
        double em = 0;
        QColor color;
        bool onSide = false; // drawn with the painter turned by 90 degrees
        int line = 0;
        TextRange chars; // with the blanks between them
        QList<quint32> glyphs;
        QList<QPointF> positions; // of their baselines, as that painter sees them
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
