#pragma once

#include "editor/view/DrawTool.h"

#include <QColor>
#include <QImage>

// Takes the colour that is seen through out of the picture itself: the pixel that was clicked, however small it is
// shown. The pictures are those that are selected.
class CKeyColorTool : public CDrawTool
{
public:
    CKeyColorTool();

    void OnLButtonDown(CDrawView &, const ToolEvent &) override {}
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    bool OnKeyDown(CDrawView &view, QKeyEvent &event) override; // Return: the colour is chosen in a dialog
    void OnCancel(CDrawView &view) override;
    QCursor GetCursor(const CDrawView &view) const override;
    QString GetPrompt() const override;
    void Paint(QPainter &painter, const CDrawView &view) const override; // the colour under the pointer
    bool IsBusy() const override { return !m_pixels.isNull(); }

private:
    QColor ColorAt(const CDrawView &view, QPoint at);
    void Take(CDrawView &view, const QColor &color);

    QImage m_pixels; // of the picture that was under the pointer last
    int m_picture = -1;
    QColor m_color;
    QPointF m_pointer;
};
