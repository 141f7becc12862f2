#pragma once

#include "editor/view/DrawTool.h"

// Makes link buttons, each tool those of one action: a drag gives the size, a click makes one of the usual size.
class CButtonTool : public CDrawTool
{
public:
    explicit CButtonTool(ToolId id) : CDrawTool(id) {}
    int GetAction() const; // 10000 and on

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    bool IsBusy() const override { return m_busy; }

private:
    QPoint m_down; // snapped
    QPointF m_downClient;
    bool m_busy = false;
};
