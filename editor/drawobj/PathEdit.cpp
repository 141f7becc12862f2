/*
 * Works on an outline by first cutting it into stretches: the lines and curves between the points
 * it passes, with a closing side where it doesn't already end on its start. From these follows
 * which points are control points, which place is nearest and how much may be removed. Inserting
 * and deleting change a copy of the point list and put it back as a new path; moving changes
 * points in place. Thinning out a list of points shares only the distance measure.
 */
#include "editor/drawobj/PathEdit.h"

#include <cmath>
#include <optional>

namespace {

using Point = CPathDiagram::Point;
constexpr quint8 Close = CPathDiagram::Close;

// A stretch of the outline between two points that it passes. A curve has its two control points before its end.
struct Stretch
{
    // On the side that closes a figure, to is smaller than from; insertPoint tells it by this.
    int from, to;
    bool curved;
};

std::vector<Stretch> stretchesOf(const CPathDiagram &path)
{
    std::vector<Stretch> stretches;
    int figure = 0, last = 0;
    for (int i = 0; i < path.Count(); ++i) {
        const int kind = path.GetPointType(i) & ~Close;
        if (i == 0 || kind == CPathDiagram::MoveTo) {
            figure = last = i;
            continue;
        }
        // A curve needs two control points and an end: curve points left over at the end of the
        // list count as ends of lines.
        const bool curved = kind == CPathDiagram::BezierTo && i + 2 < path.Count();
        i += curved ? 2 : 0;
        stretches.push_back({last, i, curved});
        last = i;
        if ((path.GetPointType(i) & Close) && !path.IsSmoothCurve() && path.GetPoint(i) != path.GetPoint(figure))
            stretches.push_back({i, figure, false});
    }
    return stretches;
}

bool isControl(const CPathDiagram &path, int index)
{
    // Goes by the place in a stretch, not by the type, which the end of a curve shares. An index
    // outside gives false, so deletePoint may ask for index + 1 at the last point.
    for (const Stretch &s : stretchesOf(path))
        if (s.curved && (index == s.to - 1 || index == s.to - 2))
            return true;
    return false;
}

// The last point of a closed curve lies on the first one.
bool meetsItself(const CPathDiagram &path)
{
    return path.Count() > 3 && path.IsClosedPath() && path.GetPoint(0) == path.GetPoint(path.Count() - 1);
}

struct Hit
{
    double distance, at; // at: the part of the way, 0 to 1
};

Hit nearest(QPointF a, QPointF b, QPointF p)
{
    const QPointF way = b - a;
    const double length = QPointF::dotProduct(way, way);
    // The foot of the perpendicular, held between the ends: from (0, 0) to (10, 0), the point (12,
    // 5) gives 1 and is measured from the end. A stretch without length is measured from a.
    const double at = length > 0 ? std::clamp(QPointF::dotProduct(p - a, way) / length, 0.0, 1.0) : 0;
    const QPointF off = p - (a + way * at);
    return {std::hypot(off.x(), off.y()), at};
}

QPointF between(QPointF a, QPointF b, double at)
{
    return a + (b - a) * at;
}

// The control points of both halves of a curve that is cut, and the cut.
struct Halves
{
    QPointF c1, c2, middle, c3, c4;
};

Halves cut(const CPathDiagram &path, const Stretch &s, double at)
{
    const QPointF a = path.GetPoint(s.from), b = path.GetPoint(s.to - 2), c = path.GetPoint(s.to - 1),
                  d = path.GetPoint(s.to);
    // De Casteljau's construction: each round puts points between neighbours at the same part, and
    // the last one lies on the curve. The first points of the rounds control the first half, the
    // last ones the second.
    const QPointF ab = between(a, b, at), bc = between(b, c, at), cd = between(c, d, at);
    const QPointF abc = between(ab, bc, at), bcd = between(bc, cd, at);
    return {ab, abc, between(abc, bcd, at), bcd, cd};
}

Hit nearestOn(const CPathDiagram &path, const Stretch &s, QPointF p)
{
    if (!s.curved)
        return nearest(path.GetPoint(s.from), path.GetPoint(s.to), p);
    // The curve is measured as 64 chords. The result is the curve's own parameter, which cut
    // needs, not a part of its length: the middle of the 33rd chord gives 32.5 / 64.
    constexpr int Parts = 64;
    Hit best{1e9, 0};
    QPointF before = path.GetPoint(s.from);
    for (int i = 1; i <= Parts; ++i) {
        const QPointF now = cut(path, s, double(i) / Parts).middle;
        const Hit hit = nearest(before, now, p);
        if (hit.distance < best.distance)
            best = {hit.distance, (i - 1 + hit.at) / Parts};
        before = now;
    }
    return best;
}

} // namespace

bool PathEdit::isAnchor(const CPathDiagram &path, int index)
{
    return !isControl(path, index);
}

void PathEdit::movePoint(CPathDiagram &path, int index, QPointF to)
{
    const QPointF by = to - path.GetPoint(index);
    const int last = path.Count() - 1;
    if (index < 0 || index > last)
        return;
    const auto shift = [&](int i) { path.SetPoint(i, path.GetPoint(i) + by); };
    const auto withControls = [&](int i) {
        if (i > 0 && isControl(path, i - 1))
            shift(i - 1);
        if (i < last && isControl(path, i + 1))
            shift(i + 1);
        shift(i);
    };
    if (isControl(path, index)) {
        shift(index);
        return;
    }
    // Asked before anything moves, since the first shift parts the two ends.
    const bool joined = meetsItself(path) && (index == 0 || index == last);
    withControls(index);
    if (joined)
        withControls(last - index);
}

int PathEdit::insertPoint(CPathDiagram &path, QPointF at, double reach)
{
    std::optional<Stretch> found;
    // Starting with reach makes it the limit: a place exactly that far away still counts, and of
    // equal distances the later stretch wins.
    Hit best{reach, 0};
    for (const Stretch &s : stretchesOf(path))
        if (const Hit hit = nearestOn(path, s, at); hit.distance <= best.distance) {
            best = hit;
            found = s;
        }
    if (!found)
        return -1;
    std::vector<Point> points = path.Points();
    const auto add = [&](int index, std::initializer_list<QPointF> more, quint8 type) {
        std::vector<Point> added;
        for (const QPointF &p : more)
            added.push_back({p.x(), p.y(), type});
        points.insert(points.begin() + index, added.begin(), added.end());
    };
    int index = found->from + 1;
    if (found->curved) {
        const Halves halves = cut(path, *found, best.at);
        // The second half's control points replace the old ones before the three new points go in
        // ahead of them and shift the indexes. The end keeps its type, and with it a closing flag.
        points[size_t(found->to - 1)] = {halves.c4.x(), halves.c4.y(), CPathDiagram::BezierTo};
        points[size_t(found->to - 2)] = {halves.c3.x(), halves.c3.y(), CPathDiagram::BezierTo};
        add(index, {halves.c1, halves.c2, halves.middle}, CPathDiagram::BezierTo);
        index += 2;
    } else {
        const QPointF middle = between(path.GetPoint(found->from), path.GetPoint(found->to), best.at);
        if (found->to < found->from) { // the side that closes the figure
            // The new point comes behind the last one of the figure, so the closing flag moves to
            // it.
            points[size_t(found->from)].type &= quint8(~Close);
            add(index, {middle}, CPathDiagram::LineTo | Close);
        } else {
            add(index, {middle}, path.IsSmoothCurve() ? CPathDiagram::SmoothCurve : CPathDiagram::LineTo);
        }
    }
    path = CPathDiagram(std::move(points));
    return index;
}

bool PathEdit::deletePoint(CPathDiagram &path, int index)
{
    const int last = path.Count() - 1;
    if (index < 0 || index > last || isControl(path, index))
        return false;
    const std::vector<Stretch> stretches = stretchesOf(path);
    const bool joined = meetsItself(path);
    // Needed before a point may go: four stretches in a closed outline, three if it ends on its
    // start, two in an open one.
    if (stretches.size() < (path.IsClosedPath() ? 4u : 2u) - (joined ? 1u : 0u))
        return false;
    if (joined && index == last)
        index = 0;
    const bool curveBefore = index > 0 && isControl(path, index - 1), curveAfter = isControl(path, index + 1);

    std::vector<Point> points = path.Points();
    if (index == 0) {
        // What followed the first point begins the figure; a closed curve ends there from now on.
        const int count = curveAfter ? 3 : 1;
        const Point next = points[size_t(count)], control = points[size_t(count - 1)];
        // With three closed curves, points 0 to 9, point 3 becomes the start. Point 9 moves onto
        // it and point 8 to where control point 2 was, so that the last curve arrives there as the
        // removed one did.
        if (joined) {
            points.back() = {next.x, next.y, points.back().type};
            if (curveAfter && isControl(path, last - 1))
                points[size_t(last - 1)] = {control.x, control.y, CPathDiagram::BezierTo};
        }
        const quint8 first = points.front().type;
        points.erase(points.begin(), points.begin() + count);
        points.front().type = first;
    } else if (index == last) {
        const quint8 closing = points.back().type & Close;
        points.erase(points.end() - (curveBefore ? 3 : 1), points.end());
        points.back().type |= path.IsSmoothCurve() ? 0 : closing;
    } else if (curveBefore && curveAfter) { // the outer control points keep the course at both ends
        points.erase(points.begin() + index - 1, points.begin() + index + 2);
    } else if (curveBefore) { // a line follows: it begins where the curve began
        points.erase(points.begin() + index - 2, points.begin() + index + 1);
    } else {
        // A line came before: a curve that follows keeps both control points and begins where the
        // line began.
        points.erase(points.begin() + index);
    }
    path = CPathDiagram(std::move(points));
    return true;
}

std::vector<QPointF> PathEdit::simplify(const std::vector<QPointF> &points, double tolerance)
{
    if (points.size() < 3)
        return points;
    std::vector<bool> kept(points.size(), false);
    kept.front() = kept.back() = true;
    std::vector<std::pair<size_t, size_t>> open{{0, points.size() - 1}};
    // Each pass keeps the point farthest from the line between two kept ones, if it is beyond the
    // tolerance, and leaves both halves to later passes. Their order doesn't matter, as the result
    // is collected from the marks.
    while (!open.empty()) {
        const auto [from, to] = open.back();
        open.pop_back();
        double farthest = tolerance;
        size_t split = 0;
        for (size_t i = from + 1; i < to; ++i)
            if (const double distance = nearest(points[from], points[to], points[i]).distance; distance > farthest) {
                farthest = distance;
                split = i;
            }
        if (split) {
            kept[split] = true;
            open.push_back({from, split});
            open.push_back({split, to});
        }
    }
    std::vector<QPointF> left;
    for (size_t i = 0; i < points.size(); ++i)
        if (kept[i])
            left.push_back(points[i]);
    return left;
}
