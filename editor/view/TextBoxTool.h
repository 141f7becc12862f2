#pragma once

#include "editor/view/DrawTool.h"
#include "imaging/text/Alignment.h"

#include <QRectF>

// Makes a text box and starts typing into it: a click makes one that widens with its text, a drag one of that size.
class CTextBoxTool : public CDrawTool
{
public:
    CTextBoxTool() : CDrawTool(ToolId::TextBox) {}
    // How the next box is written; the one after it is horizontal again.
    void SetDirection(TextDirection direction) { m_direction = direction; }
    TextDirection GetDirection() const { return m_direction; }

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnCancel(CDrawView &view) override;
    void Paint(QPainter &painter, const CDrawView &view) const override;
    QString GetPrompt() const override;
    bool IsBusy() const override { return m_busy; }

private:
    TextDirection m_direction = TextDirection::Horizontal;
    QPoint m_down;  // snapped
    QRectF m_frame; // board units
    bool m_busy = false;
};
