/*
 * Keeps a path as a list of typed points and converts it to and from Qt's paths. A curve takes
 * three points in a row, two controls and its end, and a flag on a figure's last point closes it.
 * Editing must therefore keep the types in step with the points: the first begins the figure and
 * the closing flag stays on the last. Reading and setting count from 0, inserting and removing
 * from 1. MovedPath holds exact places across repeated moves.
 */
#include "editor/drawobj/PathDiagram.h"

#include "editor/drawobj/StoredValues.h"

#include <QTransform>

#include <algorithm>

namespace {

// The answer for an index out of range.
constexpr QPointF NoPoint{-1, -1};

// One smooth curve through all points: each tangent runs along the line between the neighbours.
QPainterPath smoothCurve(const std::vector<CPathDiagram::Point> &points)
{
    QPainterPath path(points.front().at());
    // Past the end the last point repeats, so the ends need no special case.
    const auto point = [&](size_t i) { return points[std::min(i, points.size() - 1)].at(); };
    // A sixth of the way between the neighbours: for x at 0, 30 and 60 the middle tangent is 10,
    // and the controls beside that point lie at 20 and 40.
    const auto tangent = [&](size_t i) { return (point(i + 1) - point(i ? i - 1 : 0)) / 6; };
    for (size_t i = 0; i + 1 < points.size(); ++i)
        path.cubicTo(point(i) + tangent(i), point(i + 1) - tangent(i + 1), point(i + 1));
    return path;
}

} // namespace

CPathDiagram CPathDiagram::FromPainterPath(const QPainterPath &path)
{
    std::vector<Point> points;
    size_t start = 0;
    // Qt closes a figure by returning to its start.
    const auto endFigure = [&] {
        // A figure of fewer than three points or with its ends apart stays open.
        if (points.size() < start + 3 || points.back().at() != points[start].at())
            return;
        // A straight return to the start is implied by the flag: A, B, C, A becomes A, B, C with C
        // closing. The end of a curve is needed for its shape and stays.
        if (points.back().type == LineTo)
            points.pop_back();
        points.back().type |= Close;
    };
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo()) {
            endFigure();
            start = points.size();
        }
        // Qt marks the second control and the end of a curve differently; here all three have the
        // same type.
        const quint8 type = element.isMoveTo() ? MoveTo : element.isLineTo() ? LineTo : BezierTo;
        points.push_back({element.x, element.y, type});
    }
    // No further start follows the last figure, so it is ended here.
    endFigure();
    return CPathDiagram(std::move(points));
}

QPainterPath CPathDiagram::ToPainterPath() const
{
    if (IsSmoothCurve())
        return smoothCurve(m_points);
    QPainterPath path;
    bool begun = false;
    for (size_t i = 0; i < m_points.size(); ++i) {
        const int kind = m_points[i].type & ~Close;
        if (kind == BoundsOnly)
            continue;
        // The first drawn point begins a figure whatever its type.
        if (kind == MoveTo || !begun) {
            // A curve without its three points falls through to straight lines.
            path.moveTo(m_points[i].at());
        } else if (kind == BezierTo && i + 2 < m_points.size()) {
            path.cubicTo(m_points[i].at(), m_points[i + 1].at(), m_points[i + 2].at());
            // The index now stands on the curve's end, where the closing flag is looked for below.
            i += 2;
        } else {
            path.lineTo(m_points[i].at());
        }
        begun = true;
        if (m_points[i].type & Close)
            path.closeSubpath();
    }
    return path;
}

bool CPathDiagram::IsClosedPath() const
{
    // Looks at the last point alone, so of several figures only the last one counts.
    return IsValid() && (m_points.back().type == (LineTo | Close) || m_points.back().type == (BezierTo | Close));
}

// Control points count too, so a curve may stay inside these bounds without touching them.
QRectF CPathDiagram::GetBounds() const
{
    if (m_points.empty())
        return {};
    QPointF low = m_points.front().at(), high = low;
    for (const Point &p : m_points) {
        low = {std::min(low.x(), p.x), std::min(low.y(), p.y)};
        high = {std::max(high.x(), p.x), std::max(high.y(), p.y)};
    }
    return {low, high};
}

int CPathDiagram::GetTurnSense() const
{
    int sum = 0;
    const size_t n = m_points.size();
    for (size_t i = 0; i < n; ++i) {
        const QPointF first = m_points[(i + 1) % n].at() - m_points[i].at();
        const QPointF second = m_points[(i + 2) % n].at() - m_points[(i + 1) % n].at();
        // Each corner has one vote, by the sign of the cross product. With y growing downwards, a
        // square from (0, 0) over (10, 0) to (10, 10) votes -1 four times and the answer is 1. A
        // tie and an empty path give 1 as well.
        sum += first.x() * second.y() - second.x() * first.y() < 0 ? 1 : -1;
    }
    return sum > 0 ? 0 : 1;
}

// ---- Single points

QPointF CPathDiagram::GetPoint(int index) const
{
    return index >= 0 && index < Count() ? m_points[size_t(index)].at() : NoPoint;
}

quint8 CPathDiagram::GetPointType(int index) const
{
    return index >= 0 && index < Count() ? m_points[size_t(index)].type : quint8(BoundsOnly);
}

void CPathDiagram::SetPoint(int index, QPointF to)
{
    if (index >= 0 && index < Count())
        m_points[size_t(index)] = {to.x(), to.y(), m_points[size_t(index)].type};
}

void CPathDiagram::InsertPoint(quint8 type, QPointF at, int position)
{
    // The new point goes before the one at this position; any other position appends.
    if (position >= 1 && position <= Count()) {
        m_points.insert(m_points.begin() + position - 1, {at.x(), at.y(), type});
        return;
    }
    // What closed the figure moves on to the new last point.
    if (IsClosedPath()) {
        m_points.back().type &= quint8(~Close);
        type |= Close;
    }
    m_points.push_back({at.x(), at.y(), type});
}

void CPathDiagram::RemovePoint(int position)
{
    if (m_points.empty())
        return;
    // A position out of range removes the last point.
    const int index = position >= 1 && position <= Count() ? position - 1 : Count() - 1;
    const quint8 type = m_points[size_t(index)].type;
    m_points.erase(m_points.begin() + index);
    if (m_points.empty())
        return;
    // The next point inherits the type, so that the path still begins with a start. Likewise a new
    // last point inherits the closing flag, unless it is the only one left.
    if (index == 0)
        m_points.front().type = type;
    else if (index == Count())
        m_points.back().type = Count() == 1 ? quint8(MoveTo) : type;
}

void CPathDiagram::ToggleClosed()
{
    if (Count() > 1 && !IsSmoothCurve())
        m_points.back().type ^= Close;
}

void CPathDiagram::MakeBezierTypes()
{
    if (Count() <= 3)
        return;
    // Asked before the loop overwrites the flag.
    const bool closed = IsClosedPath();
    // Points after the start that fill whole curves: of 9 points, 8 / 3 * 3 = 6 become curves and
    // the last two lines.
    const size_t curves = (m_points.size() - 1) / 3 * 3;
    for (size_t i = 0; i < m_points.size(); ++i)
        m_points[i].type = i == 0 ? MoveTo : i <= curves ? BezierTo : LineTo;
    if (closed)
        m_points.back().type |= Close;
}

// ---- The whole path

void CPathDiagram::Transform(const QTransform &transform)
{
    // Writing into the same point is fine, since the map takes its inputs by value.
    for (Point &p : m_points)
        transform.map(p.x, p.y, &p.x, &p.y);
}

void CPathDiagram::Offset(double dx, double dy)
{
    for (Point &p : m_points) {
        p.x += dx;
        p.y += dy;
    }
}

void CPathDiagram::ScaleToRect(const QRectF &target)
{
    const QRectF bounds = GetBounds();
    // A path without width is only moved; there is nothing to stretch.
    const double sx = bounds.width() ? target.width() / bounds.width() : 1;
    const double sy = bounds.height() ? target.height() / bounds.height() : 1;
    for (Point &p : m_points) {
        p.x = target.left() + (p.x - bounds.left()) * sx;
        p.y = target.top() + (p.y - bounds.top()) * sy;
    }
}

void CPathDiagram::FitToRect(const Rect &target)
{
    const QRectF bounds = GetBounds();
    // A difference below a twentieth only moves the path, 100 to 104 for instance. Both directions
    // must be that close, else both are scaled.
    const auto nearlyOne = [](double now, double wanted) { return !now || std::abs(1 - wanted / now) < 0.05; };
    if (nearlyOne(bounds.width(), target.width()) && nearlyOne(bounds.height(), target.height()))
        Offset(target.left - bounds.left(), target.top - bounds.top());
    else
        ScaleToRect(target.toRectF());
}

void CPathDiagram::MoveWithRect(const QRectF &before, const Rect &after)
{
    const QRectF from = before.normalized();
    const Rect was = Rect::fromRectF(from), to = after.normalized();
    // The side that stays does so exactly, also between whole places.
    const auto along = [](double from, double size, int first, int last, int firstNow, int lastNow) {
        const int sizeNow = lastNow - firstNow;
        // An unchanged size means a plain shift, and a size of 0 must not be divided by.
        const bool isMoved = size == 0 || sizeNow == last - first;
        // Take 10.4 to 30.4, held as 10 to 30. Widened to 0 to 30, the right side stays: the start
        // is 10.4 + 20 - 30 = 0.4 and the end 30.4 as before.
        const double start = isMoved || firstNow == first ? from + firstNow - first
                             : lastNow == last            ? from + size - sizeNow
                                                          : firstNow;
        return [=, factor = isMoved ? 1 : sizeNow / size](double &at) { at = start + (at - from) * factor; };
    };
    const auto moveX = along(from.left(), from.width(), was.left, was.right, to.left, to.right),
               moveY = along(from.top(), from.height(), was.top, was.bottom, to.top, to.bottom);
    for (Point &p : m_points) {
        moveX(p.x);
        moveY(p.y);
    }
}

const CPathDiagram &MovedPath::Move(const CPathDiagram &places, const Rect &before, const Rect &after)
{
    const auto isPlaceOf = [](const CPathDiagram::Point &place, const CPathDiagram::Point &exact) {
        return ToPlace(place.at()) == ToPlace(exact.at());
    };
    const std::vector<CPathDiagram::Point> &now = places.Points(), &last = m_exact.Points();
    // If the places no longer match the exact ones when rounded, or their number differs, the path
    // was changed elsewhere and is taken afresh. Otherwise the exact path goes on, and rounding
    // does not add up over many moves.
    if (!std::equal(now.begin(), now.end(), last.begin(), last.end(), isPlaceOf))
        m_exact = places;
    m_exact.MoveWithRect(before.toRectF(), after);
    return m_exact;
}

void CPathDiagram::Mirror(bool horizontally)
{
    // Both edges added: between 10 and 30 a point at 12 goes to 40 - 12 = 28, and the bounds stay.
    const QPointF sum = GetBounds().topLeft() + GetBounds().bottomRight();
    for (Point &p : m_points)
        (horizontally ? p.x : p.y) = horizontally ? sum.x() - p.x : sum.y() - p.y;
}

void CPathDiagram::Append(const CPathDiagram &other)
{
    m_points.insert(m_points.end(), other.m_points.begin(), other.m_points.end());
}
