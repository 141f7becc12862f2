#pragma once

#include "editor/view/DrawTool.h"

class CDrawRect;

// The selected line of which copies can be made; null for anything else.
CDrawRect *LineToCopy(const CDrawView &view);
// Asks how many and how far apart, and puts the copies beside the line.
void CreateParallelLines(CDrawView &view);

// One copy of a line through each clicked point; a right click makes them.
class CParallelTool : public CDrawTool
{
public:
    CParallelTool() : CDrawTool(Cmd::ParallelLineByPoints) {}
    void SetLine(quint16 id) { m_line = id; }

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &, const ToolEvent &) override {}
    void OnLButtonUp(CDrawView &, const ToolEvent &) override {}
    void OnRButtonDown(CDrawView &view, const ToolEvent &) override { Finish(view); }
    bool OnKeyDown(CDrawView &view, QKeyEvent &event) override; // Return does the same
    void OnCancel(CDrawView &view) override;
    QString GetPrompt() const override;
    void Paint(QPainter &painter, const CDrawView &view) const override; // where the copies will lie
    bool IsBusy() const override { return !m_points.isEmpty(); }

private:
    void Finish(CDrawView &view);

    quint16 m_line = 0;
    QList<QPoint> m_points;
};
