/*
 * Holds a figure as a path of points and lets it be drawn point by point, edited and turned into a
 * CDrawRect shape. The path is kept upright; angle and slant are applied when it is shown, so
 * places from the mouse go through the inverse transform before they become points. Changes to
 * points end in PointsChanged, which brings the object's place into line with the path. Handles
 * and point numbers count from 1, indexes into the path from 0.
 */
#include "editor/drawobj/DrawPoly.h"

#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PathEdit.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/drawobj/Transaction.h"
#include "platform/Geometry.h"

#include <QtMath>

#include <cmath>

namespace {
constexpr int CloseDistance = 10; // a click so near to the first point closes the figure
constexpr int LeastFreehandPoints = 20;
constexpr double FreehandTolerance = 2.5; // 0.25 mm: what the hand trembles, not what it draws
} // namespace

CDrawPoly::CDrawPoly() : CDrawPoly(Rect(), nullptr) {}

CDrawPoly::CDrawPoly(const Rect &position, CDrawDoc *document, ObjectKind kind) : CDrawObj(position, document)
{
    SetKind(kind);
    SetLineOn(true);
    SetFillOn(false);
}

// A target of another class gets the common attributes alone. The state of point editing is not
// copied.
void CDrawPoly::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    if (auto *poly = dynamic_cast<CDrawPoly *>(&target)) {
        poly->m_path = m_path;
        poly->m_modes = m_modes;
        poly->m_text = m_text;
    }
}

// ---- The figure

void CDrawPoly::SetPath(const CPathDiagram &path)
{
    m_path = path;
    PointsChanged(nullptr);
}

void CDrawPoly::PointsChanged(EditHost *view)
{
    // A turned figure turns about its middle. That moves with the points, and they must not.
    const QPointF before = GetPositionRef().toRectF().center();
    const Rect bounds = Rect::fromRectF(m_path.GetBounds());
    if (IsRotated() || IsSlanted()) {
        // Must be taken before SetPosition, while it still turns about the old middle. Say the
        // middle moves from (0, 0) to (10, 0) and a quarter turn maps that to (0, 10): the path is
        // shifted by (-10, 10), its new middle is (0, 10), and turning about that shows each point
        // where it was.
        const QTransform turn = GetTransform();
        const QPointF middle = bounds.toRectF().center(), shift = turn.map(middle) - middle;
        if (before != middle)
            m_path.Offset(shift.x(), shift.y());
    }
    Invalidate(view);
    // The base method is called on purpose: the override in this class would move the path along
    // once more.
    CDrawObj::SetPosition(Rect::fromRectF(m_path.GetBounds()));
    OutlineChanged();
    Invalidate(view);
    SetDocModified();
}

void CDrawPoly::ToggleClosed(EditHost *view)
{
    m_path.ToggleClosed();
    OutlineChanged();
    Invalidate(view);
}

// Returns null for fewer than two points. The geometry is set first and the position dropped from
// the properties, so that SetPropData cannot move the new shape. Measures, scale and text are
// copied separately because the properties do not carry them over. The caller owns the result;
// this object stays as it is.
std::unique_ptr<CDrawRect> CDrawPoly::ConvertToShape(CDrawDoc *document) const
{
    if (m_path.Count() < 2)
        return nullptr;
    auto shape = std::make_unique<CDrawRect>(GetPositionRef(), document);
    const bool line = (m_path.Count() == 2 && !IsCurve()) || (GetKind() == ObjectKind::Bezier && m_path.Count() == 3);
    PROPINFO info;
    GetPropData(info);
    info.DropPosition();
    if (line) {
        const QPoint from = ToPlace(m_path.GetPoint(0)), to = ToPlace(m_path.GetPoint(m_path.Count() - 1));
        shape->SetKind(ObjectKind::Line);
        shape->SetPosition({from.x(), from.y(), to.x(), to.y()});
    } else {
        const bool measured = dynamic_cast<const CMeasurePoly *>(this) != nullptr;
        shape->SetKind(measured ? ObjectKind::MeasurePolygon : ObjectKind::FreeOutline);
        shape->SetFreeOutline(m_path);
    }
    shape->SetPropData(info);
    shape->GetMeasureInfo() = GetMeasureInfo();
    shape->SetScaleDenominator(GetScaleDenominator());
    ShapeText text = shape->GetShapeText();
    text.text = m_text;
    shape->SetShapeText(text);
    return shape;
}

// ---- While it is drawn

bool CDrawPoly::AddPoint(QPoint at)
{
    if (m_path.IsValid() && m_path.GetPoint(m_path.Count() - 1) == QPointF(at) && GetKind() != ObjectKind::Bezier)
        return false;
    m_path.InsertPoint(m_path.IsValid() ? CPathDiagram::LineTo : CPathDiagram::MoveTo, at, 0);
    const bool open = GetKind() == ObjectKind::OpenPolyline || GetKind() == ObjectKind::Bezier || IsCurve();
    // A polygon closes itself with its third point, since two points enclose nothing.
    // RemoveLastPoint opens it again when it falls back to two.
    if (!open && m_path.Count() == 3)
        m_path.ToggleClosed();
    PointsChanged(nullptr);
    return true;
}

bool CDrawPoly::RemoveLastPoint()
{
    if (m_path.Count() < (GetKind() == ObjectKind::Bezier ? 4 : 2))
        return false;
    m_path.RemovePoint(0);
    if (m_path.Count() == 2 && m_path.IsClosedPath())
        m_path.ToggleClosed();
    PointsChanged(nullptr);
    return true;
}

void CDrawPoly::MoveLastPoint(QPoint to)
{
    m_path.SetPoint(m_path.Count() - 1, to);
    PointsChanged(nullptr);
}

bool CDrawPoly::ClosesAt(QPoint at) const
{
    const QPointF first = m_path.GetPoint(0);
    return m_path.Count() > 2 && Rect(at.x(), at.y(), at.x(), at.y()).grown(CloseDistance).contains(first.toPoint());
}

// Returns 0 and changes nothing if the stroke has too few points. Otherwise the remaining points
// replace the path, all of them as smooth curve points, and their number is returned.
int CDrawPoly::ReduceFreehand()
{
    if (m_path.Count() < LeastFreehandPoints)
        return 0;
    std::vector<QPointF> points;
    for (const CPathDiagram::Point &p : m_path.Points())
        points.push_back(p.at());
    std::vector<CPathDiagram::Point> smooth;
    for (const QPointF &p : PathEdit::simplify(points, FreehandTolerance))
        smooth.push_back({p.x(), p.y(), CPathDiagram::SmoothCurve});
    SetPath(CPathDiagram(std::move(smooth)));
    return m_path.Count();
}

// The first anchor is a single point; each later one adds two control points and itself, so
// anchors make 1, 4, 7 points. The first control starts on the previous anchor and the second on
// the new one, which gives a straight piece until TrackBezier moves them.
void CDrawPoly::AddBezierAnchor(QPoint at)
{
    if (m_path.IsValid()) {
        m_path.InsertPoint(CPathDiagram::BezierTo, m_path.GetPoint(m_path.Count() - 1), 0);
        m_path.InsertPoint(CPathDiagram::BezierTo, at, 0);
    }
    m_path.InsertPoint(m_path.IsValid() ? CPathDiagram::BezierTo : CPathDiagram::MoveTo, at, 0);
    m_pulled = false;
    PointsChanged(nullptr);
}

void CDrawPoly::TrackBezier(QPoint to, bool pulls, EditHost *view)
{
    const int n = m_path.Count();
    if (n < 4)
        return;
    const QPointF anchor = m_path.GetPoint(n - 4); // the last one that was set
    if (view)
        to = view->Modifiers() & Qt::ShiftModifier ? SnapPointToAngleStep(to, anchor.toPoint()) : view->SnapPoint(to);
    if (pulls) {
        // Pulling moves the control that leaves the anchor and mirrors the one that arrives there,
        // which keeps the turn smooth. With the anchor at (100, 100) and the mouse at (130, 110),
        // the other control goes to (70, 90).
        m_path.SetPoint(n - 3, to);
        if (n > 4)
            m_path.SetPoint(n - 5, 2 * anchor - to);
        m_pulled = true;
    } else {
        m_path.SetPoint(n - 2, to);
        m_path.SetPoint(n - 1, to);
    }
    if (!m_pulled && n > 6) {
        // A smooth turn at the anchor, the wider the sharper it is.
        const QPointF before = m_path.GetPoint(n - 7), along = to - before;
        const double way = std::hypot(along.x(), along.y());
        double angle = AngleAtVertex(before.toPoint(), anchor.toPoint(), to);
        // Angles beyond 90 degrees are folded back, 150 to 30, so a straight course gives 0 and no
        // bulge. For a right angle and 100 units to the mouse the reach is 100 * 90 / 200 = 45.
        // The controls lie that far to both sides of the anchor, parallel to the line from the
        // previous anchor to the mouse.
        angle = std::min(angle, 180 - angle);
        const double reach = std::hypot(to.x() - anchor.x(), to.y() - anchor.y()) * std::clamp(angle, 0.0, 90.0) / 200;
        const QPointF control = way > 0 ? along / way * reach : QPointF();
        m_path.SetPoint(n - 5, anchor - control);
        m_path.SetPoint(n - 3, anchor + control);
    }
    PointsChanged(view);
}

// ---- Points

void CDrawPoly::MovePoint(int number, QPoint to, EditHost *view)
{
    const int index = number - 1, last = m_path.Count() - 1;
    if (index < 0 || index > last)
        return;
    if (view && view->Modifiers() & Qt::ShiftModifier) {
        // The point from which the angle is measured. The first point of a closed path takes the
        // last one; in an open path it has no predecessor and uses its own former place. It is
        // mapped to the page, where the mouse position is.
        const int before = index > 0 ? index - 1 : m_path.IsClosedPath() ? last : index;
        to = SnapPointToAngleStep(to, GetTransform().map(m_path.GetPoint(before)).toPoint());
    }
    const QPointF place = GetTransform().inverted().map(QPointF(to));
    if (place == m_path.GetPoint(index))
        return;
    PathEdit::movePoint(m_path, index, place);
    PointsChanged(view);
}

void CDrawPoly::SetEditingPoints(bool on)
{
    m_editsPoints = on;
    m_currentPoint = 0;
}

void CDrawPoly::OnListMembership(bool added)
{
    if (!added) // no longer selected
        SetEditingPoints(false);
}

// Returns the number of the new point, or 0 if the outline was not within reach, which
// OnDoubleClick takes as a failure. The reach is half the line width plus a margin.
int CDrawPoly::InsertPointAt(QPoint at, EditHost *view)
{
    const double reach = GetLineWidth() * UnitsPerPoint / 2 + (view ? view->PickMargin() / 2 : 5);
    const int before = m_path.Count();
    const int index = PathEdit::insertPoint(m_path, GetTransform().inverted().map(QPointF(at)), reach);
    if (index >= 0) {
        m_currentPoint = index + 1;
        // One insertion may add several points, so as many empty entries go in to keep later sides
        // with their own measures.
        if (QList<CSideInfo> &sides = GetMeasureInfo().sides; index <= sides.size() && !sides.isEmpty())
            sides.insert(index, m_path.Count() - before, CSideInfo());
        PointsChanged(view);
    }
    return index + 1;
}

bool CDrawPoly::DeletePoint(int number, EditHost *view)
{
    const int before = m_path.Count();
    if (!PathEdit::deletePoint(m_path, number - 1))
        return false;
    m_currentPoint = 0;
    // Entries may be fewer than points, so the count is cut to what is left. With 4 entries,
    // number 4 and 3 points gone, just one is removed.
    if (QList<CSideInfo> &sides = GetMeasureInfo().sides; number <= sides.size())
        sides.remove(number - 1, std::min<qsizetype>(before - m_path.Count(), sides.size() - number + 1));
    PointsChanged(view);
    return true;
}

// ---- Place

void CDrawPoly::SetPosition(const Rect &position)
{
    // Needs the old place to scale from, so it has to run before the base class stores the new
    // one.
    m_path.MoveWithRect(GetExactPlace(), position);
    CDrawObj::SetPosition(position);
}

bool CDrawPoly::Flip(Mirror mirror, EditHost *view)
{
    Invalidate(view);
    // What is seen is mirrored, and is the plain figure from now on.
    m_path.Transform(GetTransform());
    m_path.Mirror(mirror == Mirror::Horizontal);
    // The transform is in the points by now. Angle and slant must be zero before PointsChanged, or
    // the figure would be turned a second time.
    SetAngle(0);
    SetSlantX(0);
    SetSlantY(0);
    PointsChanged(view);
    return true;
}

// ---- Drawing and handles

void CDrawPoly::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    PaintOutline(context, GetOutlineLook());
    DrawSideLengths(context);
}

bool CDrawPoly::Intersects(const Rect &area) const
{
    const bool filled = !IsOpenOutline() && GetFillType() != FillKind::None;
    // An unfilled figure is met along its outline even if its line is off, with a width of at
    // least 1. A filled one without a line is met by its area alone.
    const double line = IsLineOn() || !filled ? std::max(GetLineWidth() * UnitsPerPoint, 1.0) : 0;
    return OutlineMeets(GetOutline(), area.normalized().toRectF(), filled, line);
}

QPoint CDrawPoly::GetHandle(int handle) const
{
    if (!m_editsPoints || IsShadowHandle(handle))
        return CDrawObj::GetHandle(handle);
    return ToPlace(GetTransform().map(m_path.GetPoint(handle - 1)));
}

Qt::CursorShape CDrawPoly::GetHandleCursor(int handle) const
{
    return m_editsPoints ? Qt::CrossCursor : CDrawObj::GetHandleCursor(handle);
}

QColor CDrawPoly::GetHandleColor(const EditHost &view, int handle) const
{
    if (!m_editsPoints)
        return CDrawObj::GetHandleColor(view, handle);
    if (handle == m_currentPoint)
        return EditHost::accentColor;
    return PathEdit::isAnchor(m_path, handle - 1) ? Qt::yellow : Qt::white;
}

void CDrawPoly::BeginTrack(int handle)
{
    if (m_editsPoints && !IsShadowHandle(handle))
        m_currentPoint = handle;
    CDrawObj::BeginTrack(handle);
}

void CDrawPoly::OnDoubleClick(EditHost *view, QPoint at)
{
    if (!m_editsPoints) {
        CycleDragMode();
        Invalidate(view);
        return;
    }
    Transaction change(view);
    if (InsertPointAt(at, view))
        change.commit();
    else
        change.forget();
}

void CDrawPoly::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (m_editsPoints && !IsShadowHandle(handle))
        MovePoint(handle, to, view);
    else
        CDrawObj::TrackHandle(handle, to, view);
}

void CDrawPoly::DrawSelectionFrame(QPainter &painter, const EditHost &view) const
{
    if (!m_editsPoints) {
        CDrawObj::DrawSelectionFrame(painter, view);
        return;
    }
    // Lines from the points that the outline passes to their control points.
    painter.setPen(QPen(Qt::black, 0, Qt::DotLine));
    const auto &points = m_path.Points();
    // A curve piece is a point, two controls and the next point. The bound keeps i + 2 inside the
    // list, and the step at the end goes on to the next piece, so that its second control is not
    // taken for a first one.
    for (size_t i = 1; i + 2 < points.size(); ++i)
        if (points[i].IsControl()) {
            painter.drawLine(GetTransform().map(QLineF(points[i - 1].at(), points[i].at())));
            painter.drawLine(GetTransform().map(QLineF(points[i + 1].at(), points[i + 2].at())));
            i += 2;
        }
    DrawHandles(painter, view);
}
