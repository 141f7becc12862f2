#pragma once

#include "editor/drawobj/PathDiagram.h"

#include <QColor>
#include <QRectF>

#include <memory>
#include <vector>

class CDrawDoc;
class CDrawObj;
class QPainter;

// What the pointer does in a slide show, by the numbers that boards know.
enum class InkMode { Arrow, Pen, Highlighter, ThirdPen, Eraser, Count };

// A line that was written on a page during a slide show. It lives in units of the page, so that screens of any size
// show it in its place, and its width is one of the page, too.
class CInkPenStroke
{
public:
    static constexpr double millimetre = 1 / 0.3514; // in points
    static constexpr double leastHighlighter = 8 * millimetre;

    CInkPenStroke(InkMode kind, double points, const QColor &color) : m_kind(kind), m_width(points), m_color(color) {}

    void AddPoint(QPointF at);
    int GetPointCount() const { return int(m_points.size()); }
    QRectF ComputeBounds() const { return GetBounds(0); }
    QRectF GetNewestBounds() const; // what the last point changed
    bool HitTest(QPointF at, double tolerance) const;
    void Simplify(); // once it is written: without what the hand trembled

    void Draw(QPainter &painter) const;
    // The same as an object of the page; null for a stroke without length.
    std::unique_ptr<CDrawObj> MakeObject(CDrawDoc &page) const;

private:
    bool IsHighlighter() const { return m_kind == InkMode::Highlighter; }
    double GetWidth() const; // in units of the page
    QRectF GetBounds(size_t first) const;
    CPathDiagram GetCurve() const;
    QPainterPath GetNibPath() const; // what a nib covers that is held upright

    InkMode m_kind;
    double m_width;
    QColor m_color;
    std::vector<QPointF> m_points;
};

// The ink of a page, in the order in which it was written.
class CInkPenStrokeList : public std::vector<CInkPenStroke>
{
public:
    void RenderAll(QPainter &painter) const;
    iterator FindHit(QPointF at, double tolerance); // the first one there, or end()
};
