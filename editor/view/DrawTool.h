#pragma once

#include "editor/commands/Cmd.h"

#include <QCursor>
#include <QObject>
#include <QPoint>
#include <QPointF>
#include <QString>

#include <memory>
#include <vector>

class CDrawView;
class QKeyEvent;
class QPainter;

// What a tool learns of a press, move or release.
struct ToolEvent
{
    QPoint at;      // board units, not snapped
    QPointF client; // pixels of the view
    Qt::KeyboardModifiers modifiers;
    quint64 time = 0; // milliseconds, to tell a click from a drag
};

// A tool has the number of the command that chooses it. The last ones are chosen from the list of building parts.
namespace ToolId {
inline constexpr int Select = Cmd::Select, Wall = 1, Pillar = 2, Fitting = 3, DimensionLine = 4;
}

// A way of working with the pointer in the editing view: a small state machine that receives plain events,
// changes the page through the view and names to the tool box what comes next.
class CDrawTool
{
public:
    explicit CDrawTool(int id) : m_id(id) {}
    virtual ~CDrawTool() = default;
    int GetId() const { return m_id; }

    virtual void OnLButtonDown(CDrawView &view, const ToolEvent &event) = 0;
    virtual void OnMouseMove(CDrawView &view, const ToolEvent &event) = 0; // with and without a button
    virtual void OnLButtonUp(CDrawView &view, const ToolEvent &event) = 0;
    virtual void OnLButtonDblClk(CDrawView &, const ToolEvent &) {}
    virtual void OnRButtonDown(CDrawView &view,
                               const ToolEvent &event); // takes the last point back, else to the select tool
    virtual void OnRButtonUp(CDrawView &, const ToolEvent &) {}
    virtual bool OnKeyDown(CDrawView &, QKeyEvent &) { return false; } // true: taken
    virtual void OnCancel(CDrawView &) {} // gives up what has begun; the select tool follows
    // Another tool is taken, or the page is saved, printed or left: what can stand stays.
    virtual void OnEndEditing(CDrawView &) {}
    // Undo while something is drawn means its last point. False: it has none.
    virtual bool TakePointBack(CDrawView &) { return false; }

    virtual QCursor GetCursor(const CDrawView &) const { return Qt::CrossCursor; }
    virtual QString GetPrompt() const { return {}; } // for the status bar
    // What the tool shows over the page, in pixels of the view.
    virtual void Paint(QPainter &, const CDrawView &) const {}
    virtual bool IsBusy() const { return false; } // something has begun that a cancel would take back

private:
    int m_id;
};

// The tools of a main window and which of them is current, shared by its board windows.
class ToolBox : public QObject
{
    Q_OBJECT
public:
    ToolBox();
    ~ToolBox() override;

    void Add(std::unique_ptr<CDrawTool> tool); // before its command is bound
    CDrawTool *FindTool(int id) const;         // null for a number without a tool
    CDrawTool &Current() const { return *m_current; }
    int CurrentId() const { return m_current->GetId(); }
    void SetCurrent(int id); // nothing for a number without a tool

    // A tool works in one window at a time: a press in another one ends what has begun.
    void WorkIn(CDrawView &view);
    bool IsBusyIn(const CDrawView &view) const { return m_view == &view && m_current->IsBusy(); }
    bool IsBusyElsewhere(const CDrawView &view) const { return m_view != &view && m_current->IsBusy(); }
    void GiveUp(); // what the current tool has begun, wherever that is
    // The same for Esc. A figure that could stand already is then an undone step: redoing brings it back.
    void Cancel();
    void Forget(const CDrawView &view);

signals:
    void toolChanged(int id);

private:
    void End(); // what the current tool has begun stays if it can stand

    std::vector<std::unique_ptr<CDrawTool>> m_tools;
    CDrawTool *m_current;
    CDrawView *m_view = nullptr; // in which the current tool works
};
