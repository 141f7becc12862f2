/*
 * Draws a connector from press to release, with both ends caught by connection points nearby. The
 * press puts a connector of no length under construction in the view, moves pull its far end, and
 * the release places it or drops it if the mouse hardly moved. Paint marks the connection points
 * around the pointer, before a drag as well as during one.
 */
#include "editor/view/ConnectTool.h"

#include "common/Look.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/Connections.h"
#include "editor/view/DrawView.h"

namespace {

constexpr double clickPixels = 3;
constexpr double markRadius = 4; // pixels

} // namespace

void CConnectTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    auto connector = std::make_unique<CConnectObj>(Rect(event.at, {0, 0}), view.GetDocument(), m_style);
    connector->InitDefaults(view.GetBoard().DefaultAttributes());
    // The start is caught once and kept in m_down, so that later moves change the far end alone.
    m_down = m_pointer = SnapToConnectionPoint(*view.GetDocument(), event.at, *connector);
    m_downClient = event.client;
    m_busy = true;
    connector->SetEnds(m_down, m_down);
    view.SetUnderConstruction(std::move(connector));
}

void CConnectTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    m_pointer = event.at;
    if (auto *connector = static_cast<CConnectObj *>(m_busy ? view.GetUnderConstruction() : nullptr))
        connector->SetEnds(m_down, SnapToConnectionPoint(*view.GetDocument(), event.at, *connector));
    // Repaints without a connector too, because the marks follow the pointer before the button
    // goes down.
    view.viewport()->update();
}

void CConnectTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    // A release after OnCancel, or without a press, finds the tool idle and does nothing.
    if (!std::exchange(m_busy, false))
        return;
    // Measured in pixels of the view, so the zoom does not matter. 2 across and 1 down make 3 and
    // count as a click; 2 and 2 make 4 and place the connector.
    if ((event.client - m_downClient).manhattanLength() > clickPixels)
        view.PlaceUnderConstruction(event.at);
    else
        view.SetUnderConstruction(nullptr);
    view.Tools().SetCurrent(ToolId::Select);
}

void CConnectTool::OnCancel(CDrawView &view)
{
    m_busy = false;
    view.SetUnderConstruction(nullptr);
}

void CConnectTool::Paint(QPainter &painter, const CDrawView &view) const
{
    const CDrawObj *object = view.ObjectAt(m_pointer);
    const ConnectionPoint near = FindConnectionPoint(*view.GetDocument(), m_pointer);
    // A connection point close by wins over the object under the pointer, so an object can be
    // caught from just outside it.
    if (near.object)
        object = near.object;
    if (!object)
        return;
    painter.setPen(lookColours().accent);
    for (const QPoint point : object->GetConnectionPoints()) {
        // The point found near the pointer is filled, the others stay white.
        painter.setBrush(near.object == object && near.at == point ? lookColours().accent : QColor(Qt::white));
        painter.drawEllipse(view.DocToClient(point), markRadius, markRadius);
    }
}
