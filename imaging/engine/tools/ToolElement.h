#pragma once

#include "imaging/engine/Element.h"

#include <QPainterPath>

#include <memory>

namespace engine {

// A tool is a small state machine. It gets plain events in page coordinates, changes the document through the engine,
// and says what it wants to be seen. It knows no window, so a test can draw with it.

struct ToolEvent
{
    QPointF at; // on the page, in pixels
    Qt::MouseButton button = Qt::LeftButton;
    Qt::KeyboardModifiers modifiers = {};
    double pressure = 1; // of a tablet's pen
    double zoom = 1;     // of the view that was used: screen pixels for each pixel
    bool doubleClick = false;
};

// What a view is asked to do beyond drawing.
struct ViewWish
{
    enum Kind { None, ScrollBy, ZoomIn, ZoomOut, ShowArea } kind = None;
    QPointF by = {}; // in page pixels
    QPointF at = {}; // comes to the middle
    QRectF area = {};
};

struct ToolContext
{
    Engine &engine;
    ImageId image = ImageId::None;
    PageId page = PageId::None;
    ParamSet options = {}; // of the tool's parameter table
};

class Tool
{
public:
    virtual ~Tool() = default;
    // What fails throws it (Need). A press that failed has changed nothing; the caller shows why.
    virtual void press(ToolContext &, const ToolEvent &) {}
    virtual void move(ToolContext &, const ToolEvent &) {} // while a button is down
    virtual void release(ToolContext &, const ToolEvent &) {}
    virtual bool key(ToolContext &, int /*key*/, Qt::KeyboardModifiers) { return false; } // true: taken
    virtual void apply(ToolContext &) {}                   // Enter, or the next tool after a question
    virtual void cancel(ToolContext &) {}                  // Escape, or a right click while dragging: nothing happened
    virtual bool stepBack(ToolContext &) { return false; } // takes back the last drag of several; false: there is one
    virtual bool isBusy() const { return false; }          // something waits for apply or cancel
    virtual bool hasBegun() const { return false; }        // its undo step is open: the page shows what waits
    virtual QPainterPath overlay() const { return {}; }    // lines over the page, in its pixels
    virtual QList<QPointF> handles() const { return {}; }
    virtual QRectF grasp(const ToolContext &) const { return {}; } // gets handles while the tool rests
    virtual QString status() const { return {}; }
    virtual double tipSize(const ToolContext &) const { return 0; } // how wide it paints, in pixels of the page
    virtual bool takesRightButton() const { return false; }         // else a press of it does nothing
    virtual bool snaps() const { return false; }                    // its points keep to guides that are near
    virtual Qt::CursorShape cursor() const { return Qt::CrossCursor; }
};

struct ToolElement : Element
{
    int group = 0; // 0 to 15: one button of the tool box
    QString key;   // acts without a modifier
    std::function<std::unique_ptr<Tool>()> make;
};

QList<ToolElement> builtInTools();

// Parts of that table.
QList<ToolElement> selectionTools();
QList<ToolElement> paintTools();
QList<ToolElement> shapeTools();
QList<ToolElement> viewTools();

} // namespace engine
