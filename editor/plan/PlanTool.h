#pragma once

#include "editor/view/DrawTool.h"

#include <QPointer>

class CDrawObj;
class CMeasurePolyDlg;

// What the tools for plans share: an object grows by clicks, and a small window takes the length of its next side.
class CPlanTool : public CDrawTool
{
public:
    using CDrawTool::CDrawTool;
    ~CPlanTool() override;

    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override; // a side may also be drawn in one drag
    void OnLButtonDblClk(CDrawView &view, const ToolEvent &event) override;
    bool OnKeyDown(CDrawView &view, QKeyEvent &event) override;
    void OnCancel(CDrawView &view) override;
    void OnEndEditing(CDrawView &view) override;
    bool TakePointBack(CDrawView &view) override;
    QString GetPrompt() const override;
    bool IsBusy() const override { return !m_points.isEmpty(); }

protected:
    virtual std::unique_ptr<CDrawObj> MakeObject(CDrawView &view, QPoint at) const = 0;
    // The points so far; the last one follows the pointer until the object is finished.
    virtual void ShowPoints(CDrawObj &object) const = 0;
    virtual int LeastPoints() const = 0;
    virtual int MostPoints() const = 0;            // with the last of them it is finished
    virtual bool CanClose() const { return true; } // by a click on the first point
    virtual bool IsBox() const { return false; }   // two corners: typed lengths are its width, then its height
    virtual bool IsSide(QPointF from, QPointF to) const { return from != to; }
    // What comes into the page in place of the drawn object; null: this one.
    virtual std::unique_ptr<CDrawObj> Finished(const CDrawObj &) const { return nullptr; }

    const QList<QPointF> &Points() const { return m_points; }     // typed lengths seldom end in whole places
    const QList<double> &GivenLengths() const { return m_given; } // mm on paper, one a side; 0 as drawn

private:
    void Begin(CDrawView &view, QPointF at);
    void Fix(CDrawView &view, const ToolEvent &event);
    void FixTyped(CDrawView &view);
    void RemoveLast(CDrawView &view);
    void Finish(CDrawView &view, bool close);
    void Show(CDrawView &view);
    void OpenDialog(CDrawView &view);
    void Forget();
    double TypedLength() const;
    QPointF PointFor(const CDrawView &view, const ToolEvent &event) const;

    QList<QPointF> m_points;
    QList<double> m_given;
    double m_width = 0;  // of a box, once it was typed
    QPointF m_down;      // of the last press, in the window
    ToolEvent m_pointer; // where it was last
    QPointer<CMeasurePolyDlg> m_dialog;
};

// A polygon that shows the lengths of its sides.
class CMeasurePolyTool : public CPlanTool
{
public:
    CMeasurePolyTool() : CPlanTool(Cmd::DimensionPolygon) {}

protected:
    std::unique_ptr<CDrawObj> MakeObject(CDrawView &view, QPoint at) const override;
    void ShowPoints(CDrawObj &object) const override;
    int LeastPoints() const override { return 3; }
    int MostPoints() const override { return 1000; }
    std::unique_ptr<CDrawObj> Finished(const CDrawObj &drawn) const override;
};

// Walls. Pillars, doors and windows are boxes: CRectTool draws them.
class CHousingTool : public CPlanTool
{
public:
    CHousingTool() : CPlanTool(ToolId::Wall) {}
    void SetForm(int form) { m_form = form; }          // CHousingObj::WallForm
    void SetThickness(double mm) { m_thickness = mm; } // of the next walls, in reality

protected:
    std::unique_ptr<CDrawObj> MakeObject(CDrawView &view, QPoint at) const override;
    void ShowPoints(CDrawObj &object) const override;
    int LeastPoints() const override { return 2; }
    int MostPoints() const override;
    QString GetPrompt() const override;
    bool CanClose() const override;
    bool IsBox() const override;
    void Paint(QPainter &painter, const CDrawView &view) const override; // the lengths of what is being drawn
    bool IsSide(QPointF from, QPointF to) const override;

private:
    int m_form = 0;
    double m_thickness = 150;
};
