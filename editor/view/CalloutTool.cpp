#include "editor/view/CalloutTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/text/DrawBalloon.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

constexpr double clickPixels = 3; // a shorter drag is a click

// The tools from the first to the last callout.
constexpr CalloutKind kinds[] = {CalloutKind::Rounded, CalloutKind::Cloud, CalloutKind::Line1,
                                 CalloutKind::Line2,   CalloutKind::Line3, CalloutKind::Ellipse};

} // namespace

void CCalloutTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    m_down = view.SnapPoint(event.at);
    m_pressed = event.at;
    m_busy = true;
    auto callout = MakeCallout(kinds[int(GetId()) - int(ToolId::FirstCallout)], m_down, view.GetDocument());
    callout->InitDefaults(view.GetBoard().DefaultAttributes());
    view.SetUnderConstruction(std::move(callout));
}

void CCalloutTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    auto *callout = dynamic_cast<CDrawBalloon *>(view.GetUnderConstruction());
    if (!m_busy || !callout)
        return;
    QPoint to = view.SnapPoint(event.at);
    if (event.modifiers & Qt::ShiftModifier && !callout->HasLeaderOptions()) { // as high as wide
        const int side = std::max((to - m_down).x(), (to - m_down).y());
        to = m_down + QPoint(side, side);
    }
    callout->TrackHandle(Handle::BottomRight, to, &view);
    view.viewport()->update();
}

void CCalloutTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    m_busy = false;
    view.Tools().SetCurrent(ToolId::Select);
    const QPointF way = event.client - view.DocToClient(m_pressed);
    if (way.manhattanLength() > clickPixels && way.x() >= 0 && way.y() >= 0)
        view.PlaceUnderConstruction(event.at);
    else
        view.SetUnderConstruction(nullptr);
}

void CCalloutTool::OnCancel(CDrawView &view)
{
    m_busy = false;
    view.SetUnderConstruction(nullptr);
}

QString CCalloutTool::GetPrompt() const
{
    const CalloutKind kind = kinds[int(GetId()) - int(ToolId::FirstCallout)];
    const bool line = kind == CalloutKind::Line1 || kind == CalloutKind::Line2 || kind == CalloutKind::Line3;
    return line ? u"引き出し線の先から右下へドラッグします"_s : u"右下へドラッグして吹き出しを描きます"_s;
}
