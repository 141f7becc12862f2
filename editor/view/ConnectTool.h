#pragma once

#include "editor/drawobj/ConnectObj.h"
#include "editor/view/DrawTool.h"

// Draws a connector. Both ends catch on the connection points of objects and follow these from then on.
class CConnectTool : public CDrawTool
{
public:
    CConnectTool(int id, CConnectObj::Style style) : CDrawTool(id), m_style(style) {}

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    void Paint(QPainter &painter, const CDrawView &view) const override; // the connection points near the pointer
    bool IsBusy() const override { return m_busy; }

private:
    CConnectObj::Style m_style;
    bool m_busy = false;
    QPoint m_down, m_pointer;
    QPointF m_downClient;
};
