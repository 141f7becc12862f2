/*
 * Makes one new object out of a press, a drag and a release. The press hands the view an object
 * under construction, each move reshapes it, and the release either places it in the page or drops
 * it. Derived tools decide what is made and how it grows. The view owns the object in the
 * meantime, so it is fetched anew at each event and may be gone.
 */
#include "editor/view/DragOutTool.h"

#include "editor/view/DrawView.h"

namespace {
constexpr double clickPixels = 3; // a shorter drag is a click
}

void CDragOutTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    m_start = view.SnapPoint(event.at);
    m_pressed = event.at;
    m_busy = true;
    view.SetUnderConstruction(MakeObject(view, m_start));
}

void CDragOutTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    CDrawObj *object = view.GetUnderConstruction();
    if (!m_busy || !object)
        return;
    DragTo(view, *object, view.SnapPoint(event.at), event.modifiers & Qt::ShiftModifier);
    view.viewport()->update();
}

void CDragOutTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    // The button may come up away from the last reported move, so the object is brought there
    // before it is judged.
    OnMouseMove(view, event);
    m_busy = false;
    view.Tools().SetCurrent(ToolId::Select); // first: what was made may ask something
    CDrawObj *object = view.GetUnderConstruction();
    const QPointF dragged = event.client - view.DocToClient(m_pressed);
    // The grid may leave nothing of a short drag, or a box without area.
    const QPoint way = view.SnapPoint(event.at) - m_start;
    const bool isBox = object && !object->IsOpenOutline() && object->GetKind() != ObjectKind::Fitting && // along a wall
                       !(event.modifiers & Qt::ShiftModifier);
    // A way of (40, 0) is empty for a box, but enough for a line.
    const bool empty = isBox ? !way.x() || !way.y() : way.isNull();
    if (object && Complete(view, *object, dragged, empty || dragged.manhattanLength() <= clickPixels))
        view.PlaceUnderConstruction(event.at);
    else
        view.SetUnderConstruction(nullptr);
}

void CDragOutTool::OnCancel(CDrawView &view)
{
    m_busy = false;
    view.SetUnderConstruction(nullptr);
}

QPoint CDragOutTool::SquareEnd(QPoint to) const
{
    const QPoint by = to - m_start;
    // The longer way decides: (30, -50) from the start becomes (50, -50).
    const int side = std::max(std::abs(by.x()), std::abs(by.y()));
    return m_start + QPoint(by.x() < 0 ? -side : side, by.y() < 0 ? -side : side);
}
