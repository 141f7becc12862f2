#pragma once

#include "editor/view/DrawTool.h"

class CDrawPoly;

// Draws figures point by point: polygons, continuous lines and curves by clicks, freehand lines in one stroke.
class CPolyTool : public CDrawTool
{
public:
    explicit CPolyTool(int id) : CDrawTool(id) {}

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonDblClk(CDrawView &view, const ToolEvent &event) override;
    bool OnKeyDown(CDrawView &view, QKeyEvent &event) override;
    void OnCancel(CDrawView &view) override;
    void OnEndEditing(CDrawView &view) override;
    bool TakePointBack(CDrawView &view) override;
    QString GetPrompt() const override;
    bool IsBusy() const override { return m_figure; }

private:
    void Begin(CDrawView &view, QPoint at);
    QPoint PointFor(const CDrawView &view, const ToolEvent &event) const;
    void RemoveLast(CDrawView &view);
    void Finish(CDrawView &view, QPoint at, bool close);
    bool IsFreehand() const { return GetId() == Cmd::Freehand; }
    bool IsCurve() const { return GetId() == Cmd::Curve; }

    CDrawPoly *m_figure = nullptr; // under construction in the view
    QPointF m_last;                // where the last freehand point was set
    bool m_pulls = false;          // the button is down since an anchor of a curve
};
