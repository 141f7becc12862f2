#pragma once

#include "editor/view/DrawTool.h"

// Draws a callout from the upper left to the lower right and starts typing into it. Those with a leader line point at
// the place where the button went down.
class CCalloutTool : public CDrawTool
{
public:
    using CDrawTool::CDrawTool;

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    bool IsBusy() const override { return m_busy; }
    QString GetPrompt() const override;

private:
    QPoint m_down; // snapped
    QPoint m_pressed;
    bool m_busy = false;
};
