#pragma once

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
    Qt::MouseButtons buttons;
    quint64 time = 0; // milliseconds, to tell a click from a drag
};

// The number of a tool, as settings know it. Names of the insert tools say what they make. A new tool needs no entry:
// it takes the number of its command, as ToolId(Cmd::...).
enum class ToolId {
    Select = 0,
    SelectPart = 1,
    Line = 2,
    Rectangle = 3,
    RoundRect = 4,
    Ellipse = 5,
    Polygon = 6,
    Freehand = 7,
    LeaderLine = 8,
    TextFrame = 9,
    TextBox = 10,
    Picture = 11,
    ScalePicture = 12,
    Part = 13,
    Drawing = 14,
    DiscPart = 15,
    ArtText = 16,
    RegisteredShape = 17,
    Sector = 18,
    Arc = 19,
    Curve = 20,
    CornerLine = 21,
    RegularPolygon = 22,
    Arrow = 23,
    ArrowUp = 24,
    ArrowDown = 25,
    ArrowLeft = 26,
    ArrowRight = 27,
    Star = 28,
    Parallelogram = 29,
    Trapezoid = 30,
    Diamond = 31,
    Triangle = 32,
    RightTriangle = 33,
    Polyline = 34,
    Hand = 35,
    Zoom = 37,
    FirstCallout = 38,
    RoundedCallout = FirstCallout,
    CloudCallout = 39,
    LineCallout1 = 40,
    LineCallout2 = 41,
    LineCallout3 = 42,
    EllipseCallout = 43,
    LastCallout = EllipseCallout,
    ImageCallout1 = 44,
    ImageCallout2 = 45,
    TotalTable = 46,
    ListTable = 47,
    MetaData = 48,
    SlideShow = 49,
    FirstButton = 50,
    LastButton = 60,
    Movie = 61,
    Sound = 62,
    Disc = 63,
    MeasurePolygon = 64,
    ParallelLine = 65,
    FirstConnector = 66,
    LineConnector = FirstConnector,
    LeaderConnector = 67,
    ElbowConnector = 68,
    LastConnector = ElbowConnector,
    Wall = 69,
    Pillar = 70,
    Fitting = 71,
    DimensionLine = 72,
    AddLeader = 1000, // of the selected frame
};

// A way of working with the pointer in the editing view: a small state machine that receives plain events,
// changes the page through the view and names to the tool box what comes next.
class CDrawTool
{
public:
    explicit CDrawTool(ToolId id) : m_id(id) {}
    virtual ~CDrawTool() = default;
    ToolId GetId() const { return m_id; }

    virtual void OnLButtonDown(CDrawView &view, const ToolEvent &event) = 0;
    virtual void OnMouseMove(CDrawView &view, const ToolEvent &event) = 0; // with and without a button
    virtual void OnLButtonUp(CDrawView &view, const ToolEvent &event) = 0;
    virtual void OnLButtonDblClk(CDrawView &, const ToolEvent &) {}
    virtual void OnRButtonDown(CDrawView &view, const ToolEvent &event); // back to the select tool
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
    ToolId m_id;
};

// The tools of a main window and which of them is current, shared by its board windows.
class ToolBox : public QObject
{
    Q_OBJECT
public:
    ToolBox();
    ~ToolBox() override;

    void Add(std::unique_ptr<CDrawTool> tool); // before its command is bound
    CDrawTool *FindTool(ToolId id) const;      // null for a number without a tool
    CDrawTool &Current() const { return *m_current; }
    ToolId CurrentId() const { return m_current->GetId(); }
    void SetCurrent(ToolId id); // nothing for a number without a tool

    // A tool works in one window at a time: a press in another one ends what has begun.
    void WorkIn(CDrawView &view);
    bool IsBusyIn(const CDrawView &view) const { return m_view == &view && m_current->IsBusy(); }
    bool IsBusyElsewhere(const CDrawView &view) const { return m_view != &view && m_current->IsBusy(); }
    void GiveUp(); // what the current tool has begun, wherever that is
    // The same for Esc. A figure that could stand already is then an undone step: redoing brings it back.
    void Cancel();
    void Forget(const CDrawView &view);

signals:
    void toolChanged(ToolId id);

private:
    void End(); // what the current tool has begun stays if it can stand

    std::vector<std::unique_ptr<CDrawTool>> m_tools;
    CDrawTool *m_current;
    CDrawView *m_view = nullptr; // in which the current tool works
};
