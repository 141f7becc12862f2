/*
 * Builds, places, draws and hit-tests figures defined by their rectangle, together with the text
 * inside them. Outline, adjust handles and the dragging of those handles all go through Adjust(),
 * which bundles kind, position, shape values and mirrors, so they agree with each other. Setting
 * the shape values or the free outline ends in OutlineChanged(); setting the text, its font or its
 * size ends in Layout(), which may resize the figure to fit the text.
 */
#include "editor/drawobj/DrawRect.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/drawobj/Transaction.h"
#include "platform/Geometry.h"

#include <algorithm>

CDrawRect::CDrawRect() : CDrawRect(Rect(), nullptr) {}
CDrawRect::~CDrawRect() = default;

CDrawRect::CDrawRect(const Rect &position, CDrawDoc *document, ObjectKind kind) : TypedObject(position, document)
{
    // The virtual call is bound to this class: an override of SetKind in a derived class does not
    // run during construction.
    CDrawRect::SetKind(kind);
}

void CDrawRect::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    // A target of another class takes over only what the base class copies.
    if (auto *shape = dynamic_cast<CDrawRect *>(&target)) {
        shape->m_values = m_values;
        shape->m_free = m_free;
        shape->m_text = m_text;
    }
}

// ---- Shape

void CDrawRect::SetKind(ObjectKind kind)
{
    if (kind == ObjectKind::OldLeaderLine) // boards open it as a line
        kind = ObjectKind::Line;
    CDrawObj::SetKind(kind);
    if (const ShapeRow *shape = FindShape(kind); shape && shape->open) {
        SetFillOn(false);
        SetLineOn(true);
    }
    switch (kind) {
    case ObjectKind::RegularPolygon:
        SetKeepRatio(true);
        break;
    case ObjectKind::Arrow:
        // Only an untouched default gives way here, so an arrow head that was already adjusted
        // survives. The two image callouts below overwrite theirs each time.
        if (m_values.arrow == ShapeValues().arrow)
            m_values.arrow = {650, 250}; // a head of a third, not of three quarters
        break;
    case ObjectKind::ImageCallout1:
        m_values.arrow = {700, 550};
        break;
    case ObjectKind::ImageCallout2:
        m_values.arrow = {500, 350};
        break;
    default:
        break;
    }
}

void CDrawRect::SetShapeValues(const ShapeValues &values)
{
    m_values = values;
    OutlineChanged();
}

bool CDrawRect::HasFreeOutline() const
{
    return GetKind() == ObjectKind::FreeOutline || GetKind() == ObjectKind::MeasurePolygon;
}

void CDrawRect::SetFreeOutline(const CPathDiagram &outline)
{
    m_free = outline;
    // The base version is called on purpose: SetPosition of this class would also move m_free from
    // the old rectangle to the new one, although the outline already lies in its place.
    CDrawObj::SetPosition(Rect::fromRectF(outline.GetBounds()));
    OutlineChanged();
}

bool CDrawRect::IsLine() const
{
    return GetKind() == ObjectKind::Line || (HasFreeOutline() && m_free.Count() == 2);
}

bool CDrawRect::IsOpenOutline() const
{
    const ShapeRow *shape = FindShape(GetShapeKind());
    return (shape && shape->open) || (HasFreeOutline() && m_free.Count() > 1 && !m_free.IsClosedPath());
}

CShapeAdjust CDrawRect::Adjust() const
{
    return {GetShapeKind(), GetPositionRef(), m_values, GetMirrors(), m_lineEndStyle};
}

CPathDiagram CDrawRect::BuildOutlinePath() const
{
    if (!HasFreeOutline())
        return Adjust().BuildOutline();
    CPathDiagram path = m_free;
    // Only the copy is fitted, so m_free keeps its own points. The position may run from right to
    // left or from bottom to top, hence normalized().
    path.FitToRect(GetPositionRef().normalized());
    return path;
}

// ---- Place

void CDrawRect::SetPosition(const Rect &position)
{
    // Must come before the base call, which replaces the old rectangle that the move is measured
    // from.
    m_free.MoveWithRect(GetPositionRef().toRectF(), position);
    CDrawObj::SetPosition(position);
    CDrawRect::Layout();
}

bool CDrawRect::Flip(Mirror mirror, EditHost *view)
{
    const bool across = mirror == Mirror::Horizontal;
    // Marks the old place while the figure still has its old shape.
    Invalidate(view);
    if (HasFreeOutline()) {
        m_free.Mirror(across);
    } else if (GetKind() == ObjectKind::Line) {
        Rect ends = GetPositionRef();
        // The rectangle of a line keeps its direction, so swapping two edges mirrors it: left 10
        // and right 50 become left 50 and right 10, and the box covers the same area.
        std::swap(across ? ends.left : ends.top, across ? ends.right : ends.bottom);
        SetPosition(ends);
    } else if (GetKind() == ObjectKind::Parallelogram) {
        m_values.parallelogram = -m_values.parallelogram;
    } else if (GetKind() == ObjectKind::Triangle && across) {
        // The apex is a share of the width in percent: 30 becomes 70. A flip from top to bottom
        // leaves it alone.
        m_values.triangle = 100 - m_values.triangle;
    }
    OutlineChanged();
    return CDrawObj::Flip(mirror, view);
}

void CDrawRect::CycleDragMode()
{
    const ObjectKind kind = GetKind();
    if (IsLine())
        return;
    if (kind == ObjectKind::Sector || kind == ObjectKind::Arc)
        SetDragMode(GetDragMode() == DragMode::Resize ? DragMode::Rotate : DragMode::Resize);
    else
        CDrawObj::CycleDragMode();
}

// ---- Drawing

CDrawRect::TextPlace CDrawRect::GetTextPlace() const
{
    static constexpr std::array upright{0, 180, 270, 90}; // the angles of arrows to the right, left, up and down
    const bool arrow = GetKind() == ObjectKind::Arrow && GetKindWord() < upright.size();
    const int across = arrow ? upright[GetKindWord()] : 0;
    TextPlace place{GetPositionRef().normalized(), {}};
    const QPoint centre = place.box.center();
    // An arrow pointing up, stored 1000 wide and 400 high and turned by 270 degrees, covers 400 by
    // 1000 on the board. The text box takes that size about the same centre, and the turn left
    // over is 270 - 270 = 0, so the text reads level.
    if (across % 180 != 0)
        place.box = Rect(centre - QPoint(place.box.height() / 2, place.box.width() / 2),
                         QSize(place.box.height(), place.box.width()));
    if (const double angle = GetAngle() - across; angle != 0)
        place.turn = About(centre, QTransform().rotate(angle));
    return place;
}

void CDrawRect::Layout()
{
    if (m_text.fitMode == TextFit::None)
        return;
    const Rect fitted = m_text.FitTo(GetPositionRef());
    if (fitted != GetPositionRef())
        FitSize(fitted.size());
}

void CDrawRect::DrawText(DrawContext &context) const
{
    // While the user types, even an empty text goes on, because the typing session draws its
    // selection.
    if (m_text.IsEmpty() && !m_typing)
        return;
    const TextPlace place = GetTextPlace();
    const QTransform before = context.painter.transform();
    context.painter.setTransform(place.turn, true);
    if (m_typing)
        m_typing->DrawSelection(context.painter);
    // If the content receiver takes the text, it is not painted here as well.
    if (!context.content || !context.content->TakeText(context.painter, m_text.text, m_text.GetShiftedFrame(place.box)))
        m_text.Draw(context.painter, place.box);
    context.painter.setTransform(before);
}

void CDrawRect::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    PaintOutline(context, GetOutlineLook());
    DrawText(context);
    if (GetKind() == ObjectKind::MeasurePolygon)
        DrawSideLengths(context);
}

Rect CDrawRect::GetBoundRect(const EditHost *view) const
{
    const Rect bounds = CDrawObj::GetBoundRect(view);
    if (m_text.IsEmpty())
        return bounds;
    const TextPlace place = GetTextPlace();
    // The text can reach beyond the figure, so its turned rectangle is joined to the bounds.
    return bounds | Rect::around(place.turn.mapRect(m_text.GetTextRect(place.box).toRectF()));
}

// ---- Hitting

bool CDrawRect::Intersects(const Rect &area) const
{
    const QRectF spot = area.normalized().toRectF();
    // An open or unfilled figure is met only along its line or on its text, not in its empty
    // inside. The line counts as at least one unit wide, and as 0 when it is switched off.
    const bool filled = !IsOpenOutline() && GetFillType() != FillKind::None;
    const double line = IsLineOn() ? std::max(GetLineWidth() * UnitsPerPoint, 1.0) : 0;
    return OutlineMeets(GetOutline(), spot, filled, line) || HitTestText(area.center());
}

bool CDrawRect::HitTestText(QPoint at) const
{
    const TextPlace place = GetTextPlace();
    // The point is turned back rather than the box turned forward, so a plain rectangle test is
    // enough.
    return !m_text.IsEmpty() && m_text.GetTextRect(place.box).contains(place.turn.inverted().map(at));
}

int CDrawRect::HitTest(QPoint at, const EditHost *view, bool selected) const
{
    // Adjust handles are tried first, so they win over whatever the base class finds at the same
    // point. As in DrawHandles, they count only while a single object is selected.
    if (selected && CanBeHit() && (!view || view->SelectionCount() == 1))
        for (int handle : CShapeAdjust::GetAdjustHandles(GetShapeKind()))
            if (GetHandleRect(handle, view).contains(at))
                return handle;
    return CDrawObj::HitTest(at, view, selected);
}

void CDrawRect::DrawSelectionFrame(QPainter &painter, const EditHost &view) const
{
    if (IsLine()) // its ends say enough
        DrawHandles(painter, view);
    else
        CDrawObj::DrawSelectionFrame(painter, view);
}

void CDrawRect::DrawHandles(QPainter &painter, const EditHost &view) const
{
    CDrawObj::DrawHandles(painter, view);
    if (IsEditable() && view.SelectionCount() == 1)
        for (int handle : CShapeAdjust::GetAdjustHandles(GetShapeKind()))
            DrawHandleMarker(painter, view, handle);
}

QPoint CDrawRect::GetHandle(int handle) const
{
    // A line has two handles numbered 1 and 2, but its second end is the bottom right corner of
    // the rectangle.
    if (IsLine() && handle == 2)
        handle = Handle::BottomRight;
    // The bounds of a free outline lose the direction of a line: one from (0, 100) to (100, 0) has
    // the corners (0, 0) and (100, 100), which are not its ends. The ends are therefore taken from
    // the path.
    if (HasFreeOutline() && IsLine() && (handle == Handle::TopLeft || handle == Handle::BottomRight))
        return ToPlace(GetPathDiagram().GetPoint(handle == Handle::TopLeft ? 0 : 1));
    const std::span<const int> own = CShapeAdjust::GetAdjustHandles(GetShapeKind());
    // Adjust() knows only the unturned figure, so its handle is mapped through the transform;
    // TrackHandle maps the pointer back the same way.
    if (std::ranges::find(own, handle) != own.end())
        return ToPlace(GetTransform().map(Adjust().GetHandle(handle)));
    return CDrawObj::GetHandle(handle);
}

Qt::CursorShape CDrawRect::GetHandleCursor(int handle) const
{
    return CDrawObj::GetHandleCursor(IsLine() && handle == 2 ? int(Handle::BottomRight) : handle);
}

void CDrawRect::MoveLineEnd(bool first, QPoint to, EditHost *view)
{
    // A turned line is stored as it lies from now on: both its ends must follow the pointer freely.
    QPoint start = GetHandle(Handle::TopLeft), end = GetHandle(Handle::BottomRight);
    if (view && view->Modifiers() & Qt::ShiftModifier)
        to = SnapPointToAngleStep(to, first ? end : start);
    (first ? start : end) = to;
    Invalidate(view);
    // Both ends were read above with turn and slant still applied. Clearing these earlier would
    // make the end that is not dragged jump.
    SetAngle(0);
    SetSlantX(0);
    SetSlantY(0);
    if (HasFreeOutline()) {
        CPathDiagram line;
        line.SetLinePath(start, end);
        SetFreeOutline(line);
    } else {
        SetRectTracked(QRectF(start, end), view);
    }
    Invalidate(view);
}

void CDrawRect::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (IsShadowHandle(handle)) {
        DragShadowHandle(handle, to, view);
    } else if (IsLine()) {
        // Tested before the adjust handles. Any handle but the top left one moves the second end.
        MoveLineEnd(handle == Handle::TopLeft, to, view);
    } else if (handle >= Handle::Adjust1) {
        const bool hasVertices = GetKind() == ObjectKind::RegularPolygon || GetKind() == ObjectKind::Star;
        const bool aboutCentre = GetKind() == ObjectKind::Sector || GetKind() == ObjectKind::Arc;
        // With Shift, sectors and arcs snap to angle steps about their centre, polygons and stars
        // relative to where the handle lies now.
        if ((hasVertices || aboutCentre) && view && view->Modifiers() & Qt::ShiftModifier)
            to = SnapPointToAngleStep(to, aboutCentre ? GetPositionRef().center() : GetHandle(handle));
        Invalidate(view);
        SetShapeValues(Adjust().MoveHandle(handle, GetTransform().inverted().map(QPointF(to))));
        Invalidate(view);
        SetDocModified();
    } else {
        CDrawObj::TrackHandle(handle, to, view);
    }
}

void CDrawRect::OnDoubleClick(EditHost *view, QPoint)
{
    if (view && view->Modifiers() & Qt::ShiftModifier) {
        Transaction change(view);
        ShapeValues values = m_values;
        ++values.vertices;
        SetShapeValues(values);
        SetDocModified();
        change.commit();
    } else {
        CycleDragMode();
    }
    Invalidate(view);
    if (view)
        view->NotifySelectionChanged();
}

// ---- Text

void CDrawRect::SetShapeText(const ShapeText &text)
{
    m_text = text;
    // The remembered fit belongs to the old text and is dropped before Layout() measures again.
    m_text.fittedBox = {};
    Layout();
}

void CDrawRect::SetLogFont(const LogFont &font)
{
    // The font is set twice: in the style, which GetLogFont() reports, and on the characters
    // already there.
    m_text.style.font = font;
    m_text.text.SetCharAttributes(
        {.face = font.face, .bold = font.IsBold(), .italic = font.italic, .underline = font.underline});
    Layout();
}

void CDrawRect::SetFontSize(double points)
{
    // Sizes are kept in whole points: 10.5 becomes 11, and GetFontSize() then returns 11.
    m_text.style.pointSize = qRound(points);
    m_text.text.SetCharAttributes({.size = qRound(points)});
    m_text.fittedBox = {};
    Layout();
}

void CDrawRect::ScaleLook(double factor)
{
    CDrawObj::ScaleLook(factor);
    // The corner is a length and must grow with the figure, while shares such as the triangle's
    // apex hold at any size.
    m_values.corner *= factor;
    m_text.Scale(factor);
    m_text.fittedBox = {};
    Layout();
    OutlineChanged();
}

void CDrawRect::SetTextColor(const QColor &color)
{
    m_text.style.color = toColorRef(color);
    // Colour changes no measurements, so no Layout() is needed.
    m_text.text.SetCharAttributes({.color = color});
}
