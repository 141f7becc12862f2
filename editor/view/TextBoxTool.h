#pragma once

#include "editor/view/DrawTool.h"
#include "imaging/text/Alignment.h"
#include "platform/Rect.h"

#include <QRectF>

// Draws a box, or marks a point with a click, and makes an object there.
class CBoxTool : public CDrawTool
{
public:
    using CDrawTool::CDrawTool;

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    void Paint(QPainter &painter, const CDrawView &view) const override;
    QString GetPrompt() const override;
    bool IsBusy() const override { return m_busy; }

protected:
    virtual void Make(CDrawView &view, const Rect &place, QPoint at) = 0; // after a click without an area

private:
    QPoint m_down;  // snapped
    QRectF m_frame; // board units
    bool m_busy = false;
};

// Makes a text box and starts typing into it: a click makes one that widens with its text, a drag one of that size.
class CTextBoxTool : public CBoxTool
{
public:
    CTextBoxTool() : CBoxTool(Cmd::EnterText) {}
    // How the next box is written; the one after it is horizontal again.
    void SetDirection(TextDirection direction) { m_direction = direction; }
    TextDirection GetDirection() const { return m_direction; }

protected:
    void Make(CDrawView &view, const Rect &place, QPoint at) override;

private:
    TextDirection m_direction = TextDirection::Horizontal;
};

// Makes a text frame: a click one of the user's usual size.
class CTextFrameTool : public CBoxTool
{
public:
    CTextFrameTool() : CBoxTool(Cmd::TextFrame) {}

protected:
    void Make(CDrawView &view, const Rect &place, QPoint at) override;
};
