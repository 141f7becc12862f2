#pragma once

#include "editor/commands/Cmd.h"
#include "editor/equipment/placing/PlacingPanel.h"
#include "editor/equipment/placing/PlanLayouts.h"
#include "editor/view/DrawTool.h"
#include "platform/DropInfo.h"

#include <QPointer>

class CDrawImage;
class CImageGuideBox;

// Products get their marks: the user clicks on the plan where each belongs, or draws a figure along which they stand.
// A panel beside the page tells how, and holds what goes with them. The page changes once, at the end.
class CPlacingTool : public CDrawTool
{
public:
    CPlacingTool() : CDrawTool(Cmd::EquipmentMark) {}
    ~CPlacingTool() override;

    // Several products are the parts of one set. Without any, marks alone are placed, anywhere on the page.
    void Begin(CDrawView &view, CDrawImage *plan, std::vector<CDropInfo> products);
    // Frames that get their pictures later, at the places that the user clicks; instead of those that the plan has.
    void BeginFrames(CDrawView &view, CDrawImage &plan, kvc::LayoutKind kind, bool replace);
    // The marks of a frame that had none: it becomes a piece of equipment.
    void BeginFrame(CDrawView &view, const CImageGuideBox &frame);
    CPlacingPanel *GetPanel() const { return m_panel; }

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnRButtonDown(CDrawView &, const ToolEvent &) override {} // marks are not lost by a slip
    void OnCancel(CDrawView &view) override;
    void OnEndEditing(CDrawView &view) override; // marked products are no less on the page than a typed text
    QCursor GetCursor(const CDrawView &view) const override;
    QString GetPrompt() const override;
    void Paint(QPainter &painter, const CDrawView &view) const override;
    bool IsBusy() const override { return m_panel; }

private:
    struct Frames
    {
        kvc::LayoutKind kind;
        bool replace;
    };
    CPlacingPanel *Start(CDrawView &view, const CDrawImage *plan);
    void Show(CDrawView &view);
    struct Figure
    {
        QPoint from, to;
    };
    CDrawImage *FindPlan(const CDrawView &view) const;
    bool MayStand(const CDrawView &view, QPoint at) const;
    std::optional<QPoint> GetLastMark() const;
    QList<QPoint> GetPoints() const; // not fixed yet: clicked, or along the figure
    CEquipInfo GetLook() const;      // of these
    int CountMarks() const { return int(m_fixed.size() + GetPoints().size()); }
    void Fix();
    void Place(CDrawView &view);
    void Finish(CDrawView &view);
    void Reset(CDrawView &view);
    void End(CDrawView &view);
    void SpreadPieces();
    void UpdatePanel();
    bool IsSet() const { return m_products.size() > 1; }

    QPointer<CPlacingPanel> m_panel;
    std::vector<CDropInfo> m_products;
    std::optional<Frames> m_frames;
    int m_plan = -1, m_existing = -1; // ids
    QList<QPoint> m_clicked;
    std::optional<Figure> m_figure;
    bool m_drawing = false; // the figure
    CPointDataList m_fixed;
    int m_before = 0;  // marks that the existing frame has
    int m_ordered = 1; // pieces that came with the product
    int m_wanted = 1;  // the same until the user asks for others, however many marks there are
    QPoint m_pointer;
    bool m_shift = false;
};
