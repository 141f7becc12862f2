#pragma once

#include "editor/view/DrawTool.h"

#include <span>

// Draws objects that a press and a drag describe: boxes, lines, arrows, callouts, texts, frames and buttons.
class CRectTool : public CDrawTool
{
public:
    explicit CRectTool(ToolId id);
    static std::span<const ToolId> Served();

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    QString GetPrompt() const override;
    bool IsBusy() const override { return m_busy; }

private:
    QPoint m_down, m_pressed; // where the object begins, and where the pointer was
    bool m_busy = false;
};
