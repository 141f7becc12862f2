/*
 * Builds a figure from clicks or from one freehand stroke. The view owns the figure while it is
 * under construction, and m_figure only points to it. For polygons and polylines the last point is
 * provisional: it follows the pointer, each click fixes it and adds a new one, and Finish takes it
 * off before the figure is converted to a shape and placed. Figures with too few points are
 * dropped there.
 */
#include "editor/view/PolyTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/view/DrawView.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;

namespace {

constexpr double freehandStep = 2; // pixels between two points of a freehand line

ObjectKind kindOf(int id)
{
    switch (id) {
    case Cmd::Polygon:
        return ObjectKind::FreeOutline;
    case Cmd::Curve:
        return ObjectKind::Bezier;
    // Polylines and freehand lines both come here.
    default:
        return ObjectKind::OpenPolyline;
    }
}

} // namespace

void CPolyTool::Begin(CDrawView &view, QPoint at)
{
    view.ClearSelection();
    auto figure = std::make_unique<CDrawPoly>(Rect(at, {0, 0}), view.GetDocument(), kindOf(GetId()));
    figure->InitDefaults(view.GetBoard().DefaultAttributes());
    // The plain pointer has to be taken before the figure is moved into the view.
    m_figure = figure.get();
    view.SetUnderConstruction(std::move(figure));
    if (IsCurve()) {
        m_figure->AddBezierAnchor(at);
    } else {
        m_figure->AddPoint(at);
        if (!IsFreehand())
            m_figure->AddPoint(at + QPoint(1, 0)); // follows the pointer until the next click
    }
}

void CPolyTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    // Only the addresses are compared, as the old figure may no longer exist.
    if (m_figure != view.GetUnderConstruction()) // it went with its window
        m_figure = nullptr;
    const QPoint at = PointFor(view, event);
    m_pulls = true;
    m_last = event.client;
    if (!m_figure) {
        Begin(view, at);
    } else if (m_figure->ClosesAt(at)) {
        Finish(view, at, true);
    } else if (IsCurve()) {
        m_figure->AddBezierAnchor(at);
    } else {
        // The provisional point is fixed here and a new one follows: after clicks at A and B the
        // figure holds A, B and B + (1, 0).
        m_figure->MoveLastPoint(at);
        m_figure->AddPoint(at + QPoint(1, 0));
    }
    view.viewport()->update();
}

void CPolyTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (!m_figure)
        return;
    if (IsFreehand()) {
        // Measured in pixels of the window, so the zoom doesn't matter. A way of (1, 0) is too
        // short, (1, 1) counts as 2 and sets a point.
        if (!m_pulls || (event.client - m_last).manhattanLength() < freehandStep)
            return;
        m_last = event.client;
        m_figure->AddPoint(event.at);
    } else if (IsCurve()) {
        m_figure->TrackBezier(view.SnapPoint(event.at), m_pulls, &view);
    } else {
        m_figure->MoveLastPoint(PointFor(view, event));
    }
    view.viewport()->update();
}

// Shift draws sides in steps of 15 degrees.
QPoint CPolyTool::PointFor(const CDrawView &view, const ToolEvent &event) const
{
    if (IsFreehand())
        return event.at;
    const int fixed = m_figure && !IsCurve() ? m_figure->GetPointCount() - 1 : 0; // the last one follows the pointer
    if (!fixed)
        return view.SnapPoint(event.at);
    // Of three points, number 2 follows the pointer, so the side and its angle start at number 1.
    const QPoint from = m_figure->GetPath().GetPoint(fixed - 1).toPoint(), at = view.SnapPoint(event.at, from);
    return event.modifiers & Qt::ShiftModifier ? SnapPointToAngleStep(at, from) : at;
}

void CPolyTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    m_pulls = false;
    if (m_figure && IsFreehand()) {
        m_figure->ReduceFreehand();
        Finish(view, event.at, false);
    }
}

void CPolyTool::OnLButtonDblClk(CDrawView &view, const ToolEvent &event)
{
    // The first press of the double click has already set the point here, so none is added.
    if (m_figure && !IsFreehand())
        Finish(view, event.at, GetId() == Cmd::Polygon);
}

bool CPolyTool::TakePointBack(CDrawView &view)
{
    if (!m_figure)
        return false;
    RemoveLast(view);
    return true;
}

bool CPolyTool::OnKeyDown(CDrawView &view, QKeyEvent &event)
{
    if (!m_figure)
        return false;
    if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter)
        OnEndEditing(view);
    else if (event.key() == Qt::Key_Backspace)
        RemoveLast(view);
    else
        return false;
    return true;
}

void CPolyTool::RemoveLast(CDrawView &view)
{
    // Counted with the provisional point. A, B and the pointer's point become A and one that is
    // moved to the pointer; A and the pointer's point alone fall to 1, and the figure is given up.
    const int least = IsCurve() ? 4 : 2;
    // The point that follows the pointer stays: the one before it goes.
    const QPoint pointer = m_figure->GetPath().GetPoint(m_figure->GetPointCount() - 1).toPoint();
    m_figure->RemoveLastPoint();
    if (m_figure->GetPointCount() < least) {
        OnCancel(view);
        view.Tools().SetCurrent(ToolId::Select);
        return;
    }
    if (!IsCurve())
        m_figure->MoveLastPoint(pointer);
    view.viewport()->update();
}

void CPolyTool::Finish(CDrawView &view, QPoint at, bool close)
{
    // Cleared first, so that a call which reaches the tool while it finishes, such as
    // OnEndEditing, finds no figure to finish twice.
    CDrawPoly *figure = std::exchange(m_figure, nullptr);
    m_pulls = false;
    if (!IsFreehand() && !IsCurve())
        figure->RemoveLastPoint(); // it only followed the pointer
    // Counted without the provisional point: a polygon of two corners and a freehand line of one
    // point are discarded.
    const int least = GetId() == Cmd::Polygon ? 3 : 2;
    if (figure->GetPointCount() < least) {
        view.SetUnderConstruction(nullptr);
    } else {
        // This is a toggle, which would open an outline that is closed already.
        if (close && figure->IsOpenOutline())
            figure->ToggleClosed(nullptr);
        // From now on it is a shape like the others, into which one can also type.
        if (std::unique_ptr<CDrawRect> shape = figure->ConvertToShape(view.GetDocument()))
            view.SetUnderConstruction(std::move(shape));
        // The view may hold the new shape instead by now, so the old pointer is not used from here
        // on.
        view.PlaceUnderConstruction(at);
    }
    view.Tools().SetCurrent(ToolId::Select);
}

void CPolyTool::OnEndEditing(CDrawView &view)
{
    // There is no mouse event here, so the last point stands in for the pointer's position.
    if (m_figure)
        Finish(view, m_figure->GetPath().GetPoint(m_figure->GetPointCount() - 1).toPoint(), GetId() == Cmd::Polygon);
}

void CPolyTool::OnCancel(CDrawView &view)
{
    m_figure = nullptr;
    m_pulls = false;
    view.SetUnderConstruction(nullptr);
}

QString CPolyTool::GetPrompt() const
{
    return IsFreehand() ? u"ドラッグして描きます"_s : u"クリックで点を追加、ダブルクリックで終了"_s;
}
