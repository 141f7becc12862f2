#include "editor/view/SlideShowTool.h"

#include "editor/document/DrawDoc.h"

CSlideShowTool::CSlideShowTool()
{
    m_pens.fill({4 * CInkPenStroke::millimetre, QColor(255, 221, 51)});
    m_pens[size_t(InkMode::Pen)].width = 2 * CInkPenStroke::millimetre;
}

void CSlideShowTool::SetInkPenType(InkMode mode)
{
    m_mode = mode;
    SetWidth(GetWidth());
}

void CSlideShowTool::SetWidth(double points)
{
    m_pens[size_t(m_mode)].width = m_mode == InkMode::Highlighter ? std::max(points, CInkPenStroke::leastHighlighter)
                                                                  : points;
}

QRectF CSlideShowTool::Press(CDrawDoc &page, QPointF at, double reach)
{
    CInkPenStrokeList &ink = page.GetInkStrokes();
    if (Writes()) {
        m_page = &page;
        ink.emplace_back(m_mode, GetWidth(), GetColor()).AddPoint(at);
        return {};
    }
    const auto hit = m_mode == InkMode::Eraser ? ink.FindHit(at, reach) : ink.end();
    if (hit == ink.end())
        return {};
    const QRectF bounds = hit->ComputeBounds();
    ink.erase(hit);
    return bounds;
}

const CInkPenStroke *CSlideShowTool::GetStroke() const
{
    return m_page && !m_page->GetInkStrokes().empty() ? &m_page->GetInkStrokes().back() : nullptr;
}

QRectF CSlideShowTool::Move(QPointF at)
{
    if (!GetStroke())
        return {};
    CInkPenStroke &stroke = m_page->GetInkStrokes().back();
    stroke.AddPoint(at);
    return stroke.GetNewestBounds();
}

QRectF CSlideShowTool::Release()
{
    if (!GetStroke())
        return {};
    CInkPenStrokeList &ink = std::exchange(m_page, nullptr)->GetInkStrokes();
    const QRectF bounds = ink.back().ComputeBounds();
    if (ink.back().GetPointCount() < 2)
        ink.pop_back(); // a click
    else
        ink.back().Simplify();
    return bounds;
}
