#pragma once

#include "editor/show/InkPenStroke.h"

#include <array>

class CDrawDoc;

// The pens and the eraser of a slide show. Places are those of the page.
class CSlideShowTool
{
public:
    CSlideShowTool();

    InkMode GetMode() const { return m_mode; }
    void SetInkPenType(InkMode mode);
    bool Writes() const { return m_mode != InkMode::Arrow && m_mode != InkMode::Eraser; }
    double GetWidth() const { return m_pens[size_t(m_mode)].width; } // in points
    void SetWidth(double points);
    const QColor &GetColor() const { return m_pens[size_t(m_mode)].color; }
    void SetColor(const QColor &color) { m_pens[size_t(m_mode)].color = color; }

    // Each tells what has changed on the page.
    QRectF Press(CDrawDoc &page, QPointF at, double reach);
    QRectF Move(QPointF at);
    QRectF Release();
    const CInkPenStroke *GetStroke() const; // that is being written, the last of its page

private:
    QRectF Erase();
    QRectF EraseTo(QPointF at);

    struct Pen
    {
        double width;
        QColor color;
    };
    std::array<Pen, size_t(InkMode::Count)> m_pens;
    InkMode m_mode = InkMode::Arrow;
    CDrawDoc *m_page = nullptr; // while something is written or erased there
    QPointF m_eraser;           // and how far it reaches
    double m_reach = 0;
};
