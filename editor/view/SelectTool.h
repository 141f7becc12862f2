#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/Transaction.h"
#include "editor/view/DrawTool.h"
#include "platform/Rect.h"

#include <QRectF>

#include <optional>
#include <vector>

class CDrawObj;

// Chooses objects by click or rubber band, moves them, drags their handles, and copies them with Ctrl.
class CSelectTool : public CDrawTool
{
public:
    CSelectTool() : CDrawTool(ToolId::Select) {}
    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonDblClk(CDrawView &view, const ToolEvent &event) override;
    void OnRButtonDown(CDrawView &view, const ToolEvent &event) override;
    bool OnKeyDown(CDrawView &view, QKeyEvent &event) override;
    void OnCancel(CDrawView &view) override;
    QCursor GetCursor(const CDrawView &view) const override;
    void Paint(QPainter &painter, const CDrawView &view) const override;
    bool IsBusy() const override { return m_mode != Mode::None; }

private:
    enum class Mode { None, RubberBand, Move, Handle };
    struct Start
    {
        CDrawObj *object;
        Rect position = object->GetPositionRef();
        Rect seen = object->GetSnapRect().normalized();
        double angle = object->GetAngle();
    };

    void PressHandle(CDrawView &view);
    void PressObject(CDrawView &view, CDrawObj &object);
    void PressPaper(CDrawView &view);
    void Hover(CDrawView &view, const ToolEvent &event);
    void BeginChange(CDrawView &view, bool onlyMoves);
    QPoint GetTravel(const CDrawView &view, const ToolEvent &event) const;
    void MoveObjects(CDrawView &view, const ToolEvent &event);
    void DragHandle(CDrawView &view, const ToolEvent &event);
    void Drop(CDrawView &view, const ToolEvent &event);
    void Reset(CDrawView &view);
    // What a drag of frames and their marks can mean beside moving them.
    bool TakeMarkOut(CDrawView &view); // with Ctrl a mark becomes a product of its own; false: refused
    void FindSet(CDrawView &view, const ToolEvent &event); // which the frame would join there
    bool GiveMarks(CDrawView &view, QPoint at);            // to another frame of the same product
    void Nudge(CDrawView &view, QPoint by, quint64 time);

    Mode m_mode = Mode::None;
    bool m_changed = false;            // the drag has begun
    std::optional<Transaction> m_step; // of objects that are dragged
    ToolEvent m_down;
    QPoint m_snappedDown;
    int m_handle = 0;
    QPoint m_grip; // from the pointer to the middle of the handle
    CDrawObj *m_pressed = nullptr;
    CDrawObj *m_typeOnClick = nullptr;     // a click on the text of a selected object edits it, a drag moves the object
    CDrawObj *m_deselectOnClick = nullptr; // Shift on a selected object: a click takes it out, a drag moves it
    std::vector<Start> m_starts;
    std::optional<QPoint> m_copies; // with Ctrl: how far from the originals the copies will lie
    bool m_tookOut = false;
    QPoint m_gripStart; // where the handle was
    struct Joining
    {
        QPoint at;
        Rect bar;
    };
    std::optional<Joining> m_joins;
    struct Told // in the status bar
    {
        const CDrawObj *object = nullptr; // only compared: it may be gone
        quint64 revision = 0;             // of its page
        QString text;
    };
    Told m_told;
    QRectF m_band; // board units
    QCursor m_cursor = Qt::ArrowCursor;
    quint64 m_lastNudge = 0;
    std::optional<quint64> m_nudgeStep; // the undo step to which further arrow keys belong
};
