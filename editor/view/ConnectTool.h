#pragma once

#include "editor/view/DrawTool.h"

// Draws a connector. Both ends catch on the connection points of objects and follow these from then on.
class CConnectTool : public CDrawTool
{
public:
    explicit CConnectTool(ToolId id) : CDrawTool(id) {}

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    void Paint(QPainter &painter, const CDrawView &view) const override; // the connection points near the pointer
    bool IsBusy() const override { return m_busy; }

private:
    bool m_busy = false;
    QPoint m_down, m_pointer;
    QPointF m_downClient;
};
