#pragma once

#include "editor/view/DrawTool.h"

#include <QRectF>

// The dotted rectangle that follows the pointer, in pixels of the view.
void DrawTrackerRect(QPainter &painter, const QRectF &frame);

// Pans by dragging. Ctrl drags a rectangle to zoom to, Shift and Alt click zoom steps in and out.
class CHandTool : public CDrawTool
{
public:
    CHandTool() : CDrawTool(Cmd::Hand) {}
    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    QCursor GetCursor(const CDrawView &view) const override;
    void Paint(QPainter &painter, const CDrawView &) const override { DrawTrackerRect(painter, m_frame); }

private:
    enum class Doing { Nothing, Panning, Zooming };
    Doing m_doing = Doing::Nothing;
    QPointF m_last;
    QRectF m_frame;
};

// Zooms in with the left button, out with the right: a click one step, a drag to the rectangle.
class CZoomTool : public CDrawTool
{
public:
    CZoomTool() : CDrawTool(Cmd::Zoom) {}
    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override { EndTrack(view, event); }
    void OnRButtonDown(CDrawView &, const ToolEvent &event) override { BeginTrack(event, 2); }
    void OnRButtonUp(CDrawView &view, const ToolEvent &event) override { EndTrack(view, event); }
    QCursor GetCursor(const CDrawView &view) const override;
    void Paint(QPainter &painter, const CDrawView &) const override { DrawTrackerRect(painter, m_frame); }

private:
    void BeginTrack(const ToolEvent &event, int direction);
    void EndTrack(CDrawView &view, const ToolEvent &event);
    int m_direction = 0; // 1 in, 2 out, 0 no button is down
    QRectF m_frame;
};
