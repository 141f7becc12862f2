#pragma once

#include "editor/drawobj/MeasureLine.h"
#include "editor/view/DrawTool.h"

#include <QPointer>

class CMeasurePolyDlg;

// Draws a dimension line: both ends of the measured line, the side on which the lengths stand, further points.
class CMeasureLineTool : public CDrawTool
{
public:
    CMeasureLineTool() : CDrawTool(ToolId::DimensionLine) {}
    ~CMeasureLineTool() override;

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonDblClk(CDrawView &view, const ToolEvent &) override { Finish(view); }
    bool OnKeyDown(CDrawView &view, QKeyEvent &event) override;
    void OnCancel(CDrawView &view) override;
    bool TakePointBack(CDrawView &view) override;
    QString GetPrompt() const override;
    void Paint(QPainter &painter, const CDrawView &view) const override; // the point on which it would catch
    bool IsBusy() const override { return m_step != Step::Start; }

private:
    enum class Step { Start, End, Side, Points };

    CMeasureLine::Point PointFor(const CDrawView &view, const ToolEvent &event) const;
    void LevelFirst(const CDrawView &view, const CMeasureLine::Point &end);
    void GoTo(CDrawView &view, Step step);
    void Show(CDrawView &view, const CMeasureLine::Point *moving = nullptr);
    void Finish(CDrawView &view);
    void Forget();

    Step m_step = Step::Start;
    std::vector<CMeasureLine::Point> m_points; // those that are fixed
    std::optional<QPointF> m_caught;
    QPointF m_down;
    QPoint m_start; // where the first point was clicked
    QPointer<CMeasurePolyDlg> m_dialog;
};
