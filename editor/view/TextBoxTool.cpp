#include "editor/view/TextBoxTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"

namespace {
constexpr int leastDrag = 50; // board units; a shorter drag is a click
}

void CTextBoxTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    m_down = view.SnapPoint(event.at);
    m_frame = QRectF(event.at, event.at);
    m_busy = true;
    view.BeginDrag({});
}

void CTextBoxTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    m_frame.setBottomRight(event.at);
    view.viewport()->update();
}

void CTextBoxTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    const QPointF way = event.at - m_frame.topLeft();
    const bool dragged = std::max(std::abs(way.x()), std::abs(way.y())) > leastDrag;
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
    view.EndDrag();
}

void CTextBoxTool::Paint(QPainter &painter, const CDrawView &view) const
{
    if (m_busy)
        DrawTrackerRect(painter, view.Transform().matrix().mapRect(m_frame.normalized()));
}

QString CTextBoxTool::GetPrompt() const
{
    return QStringLiteral("クリックした位置から入力します。ドラッグすると、その幅で折り返します");
}
