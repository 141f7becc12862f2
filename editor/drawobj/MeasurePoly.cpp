/*
 * Gives a polygon one dimension record for each side and lets its sides be handled as wholes. In
 * the kinds from MeasurePolygon41 to MeasurePolygon43 the handles sit in the middles of the sides,
 * handle n standing for side n - 1. The path is kept untransformed, so places from outside are
 * mapped back before a side moves, and sides are mapped forward for handles and added lines.
 */
#include "editor/drawobj/MeasurePoly.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/StoredValues.h"

bool CMeasurePoly::AddPoint(QPoint at)
{
    const bool added = CDrawPoly::AddPoint(at);
    // Done whatever the base returns, so that the records match the points. Records already there
    // keep their values.
    GetMeasureInfo().sides.resize(GetPointCount());
    return added;
}

bool CMeasurePoly::RemoveLastPoint()
{
    const bool removed = CDrawPoly::RemoveLastPoint();
    GetMeasureInfo().sides.resize(GetPointCount());
    return removed;
}

void CMeasurePoly::SetGivenLength(int side, double mm)
{
    QList<CSideInfo> &sides = GetMeasureInfo().sides;
    if (side < 0 || side >= sides.size())
        return;
    sides[side].showLength = 1;
    sides[side].givenLength = mm;
}

// ---- Handles in the middles of the sides

bool CMeasurePoly::HasSideHandles() const
{
    return GetKind() >= ObjectKind::MeasurePolygon41 && GetKind() <= ObjectKind::MeasurePolygon43;
}

// Indexes wrap around, so neighbours need no special case: with 4 points, side -1 is side 3, from
// point 3 to point 0. There must be at least one point.
QLineF CMeasurePoly::GetSide(int side) const
{
    const int n = GetPointCount();
    return {GetPath().GetPoint((side + n) % n), GetPath().GetPoint((side + 1) % n)};
}

int CMeasurePoly::SideAt(QPoint at, const EditHost *view) const
{
    for (int handle = 1; HasSideHandles() && handle <= GetPointCount(); ++handle)
        if (GetHandleRect(handle, view).contains(at))
            return handle - 1;
    return -1;
}

QPoint CMeasurePoly::GetHandle(int handle) const
{
    if (!HasSideHandles() || handle < 1 || handle > GetPointCount())
        return CDrawPoly::GetHandle(handle);
    return ToPlace(GetTransform().map(GetSide(handle - 1).center()));
}

Qt::CursorShape CMeasurePoly::GetHandleCursor(int handle) const
{
    return HasSideHandles() ? Qt::CrossCursor : CDrawPoly::GetHandleCursor(handle);
}

void CMeasurePoly::TrackHandle(int handle, QPoint to, EditHost *view)
{
    // Handles of the shadow stay with the base even in these kinds.
    if (!HasSideHandles() || IsShadowHandle(handle)) {
        CDrawPoly::TrackHandle(handle, to, view);
        return;
    }
    // In the other kinds with side handles a drag changes nothing.
    if (GetKind() == ObjectKind::MeasurePolygon41) {
        MoveSide(handle - 1, GetTransform().inverted().map(to));
        Invalidate(view);
    }
}

// Moves a side parallel to itself. Only the part of the way across the side counts: the top side
// from (0, 0) to (100, 0) of a square, dragged through (30, -20), ends up from (0, -20) to (100,
// -20). Returns false and leaves the path alone when the move is refused.
bool CMeasurePoly::MoveSide(int side, QPoint through)
{
    const int n = GetPointCount();
    if (n < 3 || side < 0 || side >= n)
        return false;
    const QLineF line = GetSide(side), before = GetSide(side - 1), after = GetSide(side + 1);
    if (line.length() == 0 || line.p1() == QPointF(through))
        return false;
    const QLineF normal = line.normalVector().unitVector();
    const QPointF across(normal.dx(), normal.dy());
    const QLineF moved = line.translated(across * QPointF::dotProduct(QPointF(through) - line.p1(), across));
    // Both neighbours end where the moved side crosses them.
    const auto corner = [&](const QLineF &neighbour, QPointF otherwise) {
        QPointF at;
        // Crossings beyond a neighbour's end count as well, so that neighbours can grow. A
        // parallel neighbour has none, and the corner then moves straight across.
        return moved.intersects(neighbour, &at) == QLineF::NoIntersection ? otherwise : at;
    };
    const QPointF first = corner(before, moved.p1()), second = corner(after, moved.p2());
    const auto turnsOver = [](QPointF far, QPointF was, QPointF is) {
        return QPointF::dotProduct(was - far, is - far) <= 0;
    };
    // Refused when a neighbour would shrink to nothing or point the other way, as when that top
    // side is dragged down to y = 100.
    if (turnsOver(before.p1(), line.p1(), first) || turnsOver(after.p2(), line.p2(), second))
        return false;
    CPathDiagram path = GetPath();
    path.SetPoint(side, ToPlace(first));
    path.SetPoint((side + 1) % n, ToPlace(second));
    SetPath(path);
    return true;
}

// ---- Parallel lines

void CMeasurePoly::OnDoubleClick(EditHost *view, QPoint at)
{
    // This kind never passes the double click on to the base; beside the side handles it does
    // nothing.
    if (GetKind() != ObjectKind::MeasurePolygon43)
        CDrawPoly::OnDoubleClick(view, at);
    else if (view && SideAt(at, view) >= 0)
        view->EditSpecially(this, at);
}

void CMeasurePoly::AddParallelLine(int side, double distance)
{
    QList<CSideInfo> &sides = GetMeasureInfo().sides;
    if (!GetDocument() || distance <= 0 || side < 0 || side >= std::min<qsizetype>(sides.size(), GetPointCount()))
        return;
    const QLineF line = GetTransform().map(GetSide(side)), normal = line.normalVector().unitVector();
    // The sign follows the turn sense of the path, because the normal alone lies inside or outside
    // depending on the order of the points.
    const double outwards = GetPathDiagram().GetTurnSense() == 0 ? -1 : 1;
    const QPointF away = QPointF(normal.dx(), normal.dy()) * outwards * distance * 10;
    const auto add = [&](QPointF from, QPointF to, bool marked) {
        const QPoint a = ToPlace(from), b = ToPlace(to);
        auto made = std::make_unique<CDrawRect>(Rect(a.x(), a.y(), b.x(), b.y()), GetDocument(), ObjectKind::Line);
        ObjectStyle style = GetStyle();
        style.fillOn = false;
        style.shadow = {};
        if (marked) {
            style.startEnd.kind = LineEnd::Round;
            style.startEnd.width = style.startEnd.length = style.startEnd.centre = 1000;
            if (const CMultiDoc *board = GetDocument()->GetBoard()) {
                style.startEnd.lineColor = style.startEnd.fillColor = board->DefaultAttributes().measureEndColor;
                style.startEnd.lineColorChanged = style.startEnd.fillColorChanged = 1;
            }
            // Copied once the start is complete, so both ends look alike.
            style.endEnd = style.startEnd;
        }
        made->SetStyle(style);
        return GetDocument()->Add(std::move(made))->GetId();
    };
    CSideInfo &record = sides[side];
    record.hasParallel = record.flag2 = 1;
    // A side of 1234 units is recorded as 123 + 0.05 = 123.05.
    record.parallelSideLength = std::floor(line.length() / 10) + 0.05;
    record.parallelDistance = distance;
    // The parallel line is plain; the second line joins the side's first point to its start and
    // carries the end marks. Each is added to the document before its id is recorded.
    record.parallelLineId = add(line.p1() + away, line.p2() + away, false);
    record.distanceLineId = add(line.p1(), line.p1() + away, true);
    SetDocModified();
}
