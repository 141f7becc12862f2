#pragma once

#include "dxfmeta/DrawingFile.h"

#include <QPainterPath>
#include <QTransform>

namespace dxf {

// How a line is drawn, resolved from entity, layer and insertion.
struct LinePen
{
    int color = 0;                  // of colorTable
    int width = 0;                  // 0.01 mm on paper
    const LineType *type = nullptr; // null: solid
    double dashScale = 1;
};

struct TextRun
{
    QString text, face;
    double em = 0;    // in units of the drawing
    double width = 1; // wider or narrower than the face has it
    bool isItalic = false, isBold = false;
    QTransform place; // from the start of the baseline, x along it and y up, to the drawing
};

// What entities are drawn on. Everything comes in units of the drawing, y up.
class Canvas
{
public:
    virtual ~Canvas() = default;
    virtual void line(QPointF from, QPointF to, const LinePen &pen) = 0;
    virtual void stroke(const QPainterPath &path, const LinePen &pen) = 0;
    virtual void fill(const QPainterPath &area, int color) = 0;
    virtual void text(const TextRun &run, int color) = 0;
    // A mark of a fixed size on paper, drawn in halves of that size; null for a dot.
    virtual void mark(QPointF at, const QPainterPath &shape, int color) = 0;
    // The shortest line that shows, in units of the drawing; 0 where nobody looks.
    virtual double finest() const { return 0; }
    virtual bool isFull() const { return false; } // has more than anyone can see: the rest is left out
};

// Finds out where a drawing lies. A few specks that somebody left far away from all the rest don't count.
class BoundsCanvas : public Canvas
{
public:
    void line(QPointF from, QPointF to, const LinePen &) override;
    void stroke(const QPainterPath &path, const LinePen &) override;
    void fill(const QPainterPath &area, int) override;
    void text(const TextRun &run, int) override;
    void mark(QPointF at, const QPainterPath &, int) override { add(QRectF(at, at)); }

    std::optional<QRectF> bounds() const;       // none when nothing was drawn
    int widestLine() const { return m_widest; } // 0.01 mm on paper
    double largestText() const { return m_largestText; }

private:
    static constexpr int mostSpecks = 8;

    void add(const QRectF &figure);

    qint64 m_count = 0;
    std::array<QList<QRectF>, 4> m_outermost; // figures, on each side
    int m_widest = 0;
    double m_largestText = 0;
};

} // namespace dxf
