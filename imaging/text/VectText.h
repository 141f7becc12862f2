#pragma once

#include "imaging/text/GlyphText.h"
#include "imaging/text/TextLayout.h"

#include <QColor>
#include <QLineF>
#include <QList>
#include <QPointF>
#include <QSize>

#include <memory>
#include <vector>

class CVectFace;
class QPainter;
struct TextLayout;
struct TextRuns;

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

// A styled text that can be laid out and drawn: the text of text boxes, callouts, shapes and text layers.
// Lengths are 0.1 mm. A value; one object belongs to one thread, copies may go to others.
class CVectText : public CGlyphText
{
public:
    // Kept until the text or the frame changes.
    const TextLayout &Layout(const TextFrame &frame) const;

    // Draws the text as it lies in the frame. The painter's unit is 0.1 mm. In a PDF the text can be searched.
    void Draw(QPainter &painter, const TextFrame &frame) const;

    // The room that the text takes in the frame with every size changed by some points.
    // Nothing when a character would fall below MinSize.
    std::optional<Rect> MeasureWithSizeDelta(const TextFrame &frame, int sizeDelta) const;

    // The size of the text when only line breaks end its lines.
    QSize GetTextBounds(TextDirection direction, bool uprightHalfWidth = false) const;

private:
    struct Cache
    { // what was laid out last; fonts belong to a thread, so a copy of the text starts without
        Cache() = default;
        Cache(const Cache &) {}
        Cache &operator=(const Cache &) { return *this = Cache(); }
        Cache &operator=(Cache &&) = default;
        std::shared_ptr<const TextLayout> layout;
        std::shared_ptr<const TextRuns> runs;
        quint64 revision = 0;
    };
    mutable Cache m_cache;
};
