#include "editor/view/TextBoxTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"

namespace {
constexpr double clickPixels = 3; // a shorter drag is a click
}

void CTextBoxTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    m_down = view.SnapPoint(event.at);
    m_frame = QRectF(event.client, event.client);
    m_busy = true;
}

void CTextBoxTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    m_frame.setBottomRight(event.client);
    view.viewport()->update();
}

void CTextBoxTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    const bool dragged = (event.client - m_frame.topLeft()).manhattanLength() > clickPixels;
    const QPoint to = dragged ? view.SnapPoint(event.at) : m_down;
    const Rect place = Rect(m_down.x(), m_down.y(), to.x(), to.y()).normalized();
    auto box = std::make_unique<CDrawEdit>(place, view.GetDocument());
    box->SetDirection(std::exchange(m_direction, TextDirection::Horizontal));
    box->SetNewText(true);
    box->InitDefaults(view.GetBoard().DefaultAttributes());
    OnCancel(view);
    view.Tools().SetCurrent(ToolId::Select);
    view.PutIntoPage(std::move(box), event.at);
}

void CTextBoxTool::OnCancel(CDrawView &view)
{
    m_busy = false;
    m_frame = {};
    view.viewport()->update();
}

void CTextBoxTool::Paint(QPainter &painter, const CDrawView &) const
{
    if (m_busy)
        DrawTrackerRect(painter, m_frame.normalized());
}
