/*
 * Turns press, move and release into changes of a page's ink, and returns the area to paint again.
 * Press remembers the page until Release. A stroke being written is already the last in the page's
 * list, so nothing else may be appended meanwhile; the eraser keeps its last place in m_eraser
 * instead.
 */
#include "editor/view/SlideShowTool.h"

#include "editor/document/DrawDoc.h"

#include <QLineF>

CSlideShowTool::CSlideShowTool()
{
    m_pens.fill({4 * CInkPenStroke::millimetre, QColor(255, 221, 51)});
    m_pens[size_t(InkMode::Pen)].width = 2 * CInkPenStroke::millimetre;
}

void CSlideShowTool::SetInkPenType(InkMode mode)
{
    m_mode = mode;
    // Sets the width again under the new mode, so that a highlighter gets its least width even if
    // none was chosen.
    SetWidth(GetWidth());
}

void CSlideShowTool::SetWidth(double points)
{
    m_pens[size_t(m_mode)].width = m_mode == InkMode::Highlighter ? std::max(points, CInkPenStroke::leastHighlighter)
                                                                  : points;
}

QRectF CSlideShowTool::Press(CDrawDoc &page, QPointF at, double reach)
{
    m_page = &page;
    if (Writes()) {
        page.GetInkStrokes().emplace_back(m_mode, GetWidth(), GetColor()).AddPoint(at);
        return {};
    }
    m_eraser = at;
    m_reach = reach;
    return Erase();
}

QRectF CSlideShowTool::Erase()
{
    CInkPenStrokeList &ink = m_page->GetInkStrokes();
    const auto hit = ink.FindHit(m_eraser, m_reach);
    if (hit == ink.end())
        return {};
    const QRectF bounds = hit->ComputeBounds();
    ink.erase(hit);
    return bounds;
}

// Step by step: a quick hand leaves no line out.
QRectF CSlideShowTool::EraseTo(QPointF at)
{
    QRectF erased;
    // With a reach of 10, a move from 0 to 35 erases at 10, 20 and 30; the remaining 5 wait for
    // the next move. The reach must be above 0, or the loop would not get ahead.
    for (QLineF way(m_eraser, at); way.length() > m_reach; way.setP1(m_eraser)) {
        m_eraser = way.pointAt(m_reach / way.length());
        erased |= Erase();
    }
    return erased;
}

const CInkPenStroke *CSlideShowTool::GetStroke() const
{
    return m_page && Writes() && !m_page->GetInkStrokes().empty() ? &m_page->GetInkStrokes().back() : nullptr;
}

QRectF CSlideShowTool::Move(QPointF at)
{
    if (!GetStroke())
        return m_page ? EraseTo(at) : QRectF();
    CInkPenStroke &stroke = m_page->GetInkStrokes().back();
    stroke.AddPoint(at);
    return stroke.GetNewestBounds();
}

QRectF CSlideShowTool::Release()
{
    const bool writes = GetStroke() != nullptr;
    CDrawDoc *page = std::exchange(m_page, nullptr);
    if (!writes)
        return {};
    CInkPenStrokeList &ink = page->GetInkStrokes();
    // Measured before the stroke is dropped or simplified, so that a dropped click is painted away
    // too.
    const QRectF bounds = ink.back().ComputeBounds();
    if (ink.back().GetPointCount() < 2)
        ink.pop_back(); // a click
    else
        ink.back().Simplify();
    return bounds;
}
