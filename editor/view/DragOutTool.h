#pragma once

#include "editor/view/DrawTool.h"

class CDrawObj;

// What the tools share whose object begins where the button goes down and grows until it comes up.
class CDragOutTool : public CDrawTool
{
public:
    using CDrawTool::CDrawTool;

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    bool IsBusy() const override { return m_busy; }

protected:
    // The object as it begins at a point, with the values that new ones have on this board.
    virtual std::unique_ptr<CDrawObj> MakeObject(const CDrawView &view, QPoint at) const = 0;
    virtual void DragTo(CDrawView &view, CDrawObj &object, QPoint to, bool shift) const = 0;
    // The last touch, after a drag over so many pixels or a click. False: nothing shall be made.
    virtual bool Complete(CDrawView &view, CDrawObj &object, QPointF dragged, bool click) const = 0;

    QPoint Start() const { return m_start; }
    QPoint Pressed() const { return m_pressed; } // before the grid took it
    QPoint SquareEnd(QPoint to) const;           // as far across as down from the start, in the direction of a point

private:
    QPoint m_start, m_pressed;
    bool m_busy = false;
};
