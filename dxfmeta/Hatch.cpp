/*
 * Turns the groups of a hatch into an area and a list of pattern lines, and cuts such lines to an
 * area. ReadHatch passes the boundary groups in file order to a BoundaryReader, which makes closed
 * paths of edges or polyline vertices; areaOf then picks the paths that count for the style.
 * HatchPatternLines is a separate step: it turns the area so that the lines lie along x, finds
 * where they cross the outlines and draws the dashes in between.
 */
#include "dxfmeta/Hatch.h"

#include "dxfmeta/Curves.h"

#include <QPolygonF>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace dxf {

namespace {

constexpr double radians = std::numbers::pi / 180;

double distance(QPointF a, QPointF b)
{
    return std::hypot(a.x() - b.x(), a.y() - b.y());
}

// One stretch of a boundary, as its groups come in.
struct Edge
{
    enum Kind { None, Line, Arc, Ellipse, Curve } kind = None;
    QPolygonF points, second;
    QList<double> numbers, weights; // 40: a radius, a ratio, or knots
    double start = 0, end = 360;
    bool isCounterClockwise = true;
    int degree = 3;

    QPainterPath path() const
    {
        QPainterPath path;
        if (points.isEmpty())
            return path;
        const double number = numbers.isEmpty() ? 1 : numbers.first(), side = isCounterClockwise ? 1 : -1;
        // A clockwise edge has its angles mirrored: a start of 30 degrees becomes -30, and the
        // sweep runs the other way.
        const double sweep = side * sweepOf(start * radians, end * radians), from = side * start * radians;
        // The end of a line or, for an ellipse, the major axis. With (4, 0) and a ratio of 0.5 the
        // minor axis becomes (0, 2).
        const QPointF major = second.isEmpty() ? QPointF() : second.first();
        switch (kind) {
        case None:
            break;
        case Line:
            path.moveTo(points.first());
            path.lineTo(major);
            break;
        case Arc:
            addArc(path, points.first(), number, from, sweep);
            break;
        case Ellipse:
            addArc(path, points.first(), major, QPointF(-major.y(), major.x()) * number, from, sweep);
            break;
        case Curve:
            addSpline(path, {degree, numbers, points, weights});
            break;
        }
        return path;
    }
};

// Edges follow one another, but some programs write them backwards.
void join(QPainterPath &outline, const QPainterPath &edge, int edgesBefore)
{
    if (edge.elementCount() < 2)
        return;
    if (outline.isEmpty()) {
        outline = edge;
        return;
    }
    const QPointF first = outline.elementAt(0), last = outline.currentPosition();
    const QPointF start = edge.elementAt(0), end = edge.currentPosition();
    // The tolerance grows with the coordinates, which get coarser far from the origin: at
    // (1000000, 1000000) it is about 0.2.
    const double near = 1e-7 * (std::abs(last.x()) + std::abs(last.y())) + 1e-6;
    if (distance(first, last) <= near && distance(last, start) > near && distance(last, end) > near) {
        outline.addPath(edge); // the boundary was complete: another one
        return;
    }
    // The first edge may itself be backwards, which shows when the second one touches its start.
    // An edge from (1, 0) to (0, 0) is turned round if (1, 0) to (1, 1) follows. After that the
    // direction is settled.
    if (edgesBefore == 1 &&
        std::min(distance(first, start), distance(first, end)) < std::min(distance(last, start), distance(last, end)))
        outline = outline.toReversed();
    const QPointF here = outline.currentPosition();
    outline.connectPath(distance(here, end) < distance(here, start) ? edge.toReversed() : edge);
}

// Takes groups one by one. 92 begins a path and 72 an edge of it, after closing what was open;
// finish does this for the last path, so it must come after all groups.
class BoundaryReader
{
public:
    void take(const DxfGroup &group)
    {
        if (!m_isPolyline)
            group.read(10, m_edge.points);
        group.read(11, m_edge.second);
        switch (group.code) {
        case 92:
            endPath();
            m_isPolyline = group.whole() & 2;
            break;
        case 72:
            if (!m_isPolyline) {
                endEdge();
                m_edge.kind = Edge::Kind(std::clamp(group.whole(), 0, 4));
            }
            break;
        case 73:
            m_edge.isCounterClockwise = group.whole() != 0;
            break;
        case 94:
            m_edge.degree = group.whole();
            break;
        case 10:
            if (m_isPolyline)
                m_vertices << WideVertex{{group.number(), 0}};
            break;
        case 20:
            if (!m_vertices.isEmpty())
                m_vertices.last().at.setY(group.number());
            break;
        case 40:
            m_edge.numbers << group.number();
            break;
        case 42:
            if (!m_isPolyline)
                m_edge.weights << group.number();
            else if (!m_vertices.isEmpty())
                m_vertices.last().bulge = group.number();
            break;
        case 50:
            m_edge.start = group.number();
            break;
        case 51:
            m_edge.end = group.number();
            break;
        // In a path of edges, what comes behind 97 gathers in an edge of kind None, which endEdge
        // throws away.
        case 97:
            endEdge();
            break;
        }
    }

    QList<QPainterPath> finish()
    {
        endPath();
        return m_paths;
    }

private:
    void endEdge()
    {
        const Edge edge = std::exchange(m_edge, {});
        if (edge.kind != Edge::None)
            join(m_outline, edge.path(), m_edges++);
    }

    void endPath()
    {
        endEdge();
        if (!m_vertices.isEmpty()) {
            // The last round leads back to the first vertex with the bulge of the last one: four
            // vertices make four segments.
            m_outline = QPainterPath(m_vertices.first().at);
            for (qsizetype i = 1; i <= m_vertices.size(); ++i)
                addSegment(m_outline, m_vertices[i % m_vertices.size()].at, m_vertices[i - 1].bulge);
        }
        if (m_outline.elementCount() > 2) {
            m_outline.closeSubpath();
            m_paths << m_outline;
        }
        m_outline.clear();
        m_vertices.clear();
        m_edges = 0;
    }

    QList<QPainterPath> m_paths;
    bool m_isPolyline = false;
    QList<WideVertex> m_vertices;
    Edge m_edge;
    int m_edges = 0;
    QPainterPath m_outline;
};

// How many of the others a boundary lies in.
int depthOf(const QList<QPainterPath> &paths, qsizetype which)
{
    const QPointF point = (QPointF(paths[which].elementAt(0)) + QPointF(paths[which].elementAt(1))) / 2;
    int depth = 0;
    for (qsizetype i = 0; i < paths.size(); ++i)
        depth += i != which && paths[i].boundingRect().contains(point) && paths[i].contains(point);
    return depth;
}

QPainterPath areaOf(const QList<QPainterPath> &paths, int style)
{
    enum { EverySecond, Outermost, Everything };
    // depthOf compares a path with all others, so the effort grows with the square of their
    // number. Beyond this limit every path is taken.
    constexpr qsizetype quicklyCompared = 300;
    QPainterPath area;
    for (qsizetype i = 0; i < paths.size(); ++i) {
        // Of three boundaries inside one another, with depths 0, 1 and 2, Outermost keeps two and
        // fills the ring between them, Everything keeps the first and fills it whole, and
        // EverySecond leaves all three to the odd-even rule.
        const int deepest = style == Outermost ? 1 : style == Everything ? 0 : INT_MAX;
        if (deepest == INT_MAX || paths.size() > quicklyCompared || depthOf(paths, i) <= deepest)
            area.addPath(paths[i]);
    }
    area.setFillRule(Qt::OddEvenFill);
    return area;
}

} // namespace

Hatch ReadHatch(const DxfEntity &entity)
{
    Hatch hatch;
    hatch.isSolid = entity.whole(70) != 0 || entity.text(2) == "SOLID";
    BoundaryReader boundary;
    enum { Head, Boundary, Pattern, Behind } part = Head;
    // The same code can mean different things in different parts of a hatch, so the part is
    // tracked: a 10 before 91 must not become a boundary point. In the pattern, 53 begins a line
    // and later codes fill the last one begun.
    for (const DxfGroup &group : entity.groups) {
        if (group.code == 91)
            part = Boundary;
        else if (group.code == 75)
            part = Pattern;
        else if (group.code == 98)
            part = Behind;
        else if (part == Boundary)
            boundary.take(group);
        else if (part != Pattern)
            continue;
        else if (group.code == 53)
            hatch.pattern << PatternLine{group.number(), {}, {}, {}};
        else if (hatch.pattern.isEmpty())
            continue;
        else if (PatternLine &line = hatch.pattern.last(); group.code == 43)
            line.base.setX(group.number());
        else if (group.code == 44)
            line.base.setY(group.number());
        else if (group.code == 45)
            line.offset.setX(group.number());
        else if (group.code == 46)
            line.offset.setY(group.number());
        else if (group.code == 49)
            line.dashes << group.number();
    }
    hatch.area = areaOf(boundary.finish(), entity.whole(75));
    return hatch;
}

QPainterPath HatchPatternLines(const QPainterPath &area, const PatternLine &line, double finest)
{
    // Everything is turned so that the lines run along x.
    // One unit is what can just be seen, so that curves become lines of the right length.
    const QTransform back = QTransform::fromScale(finest, finest) * QTransform().rotate(line.angle);
    const QTransform turn = back.inverted();
    const QPointF base = turn.map(line.base), step = turn.map(line.offset);
    const double height = step.y();
    QPainterPath drawn;
    // Lines no more than a unit apart would run into one another. The divisions below also need a
    // height other than 0.
    if (!(std::abs(height) > 1))
        return drawn;

    const QList<QPolygonF> outlines = area.toSubpathPolygons(turn);
    // Heights are counted in lines from here: line k lies at base.y() + k * height. crossed adds
    // up how many lines the edges pass, beginning at the last point so that the closing edge
    // counts.
    double least = HUGE_VAL, most = -HUGE_VAL, crossed = 0;
    for (const QPolygonF &outline : outlines) {
        double before = (outline.last().y() - base.y()) / height;
        for (const QPointF &point : outline) {
            const double at = (point.y() - base.y()) / height;
            least = std::min(least, at);
            most = std::max(most, at);
            crossed += std::abs(at - std::exchange(before, at));
        }
    }
    constexpr double mostLines = 20'000, mostCrossings = 5'000'000;
    // Tested before the lists are made, whose number follows from these values. An empty area
    // leaves least infinite and ends here too.
    if (!(most - least < mostLines) || !(crossed < mostCrossings) || std::abs(least) > 1e15)
        return drawn;
    const double first = std::ceil(least);
    QList<QList<double>> crossings(qsizetype(std::max(0.0, std::floor(most) - first + 1)));
    for (const QPolygonF &outline : outlines) {
        for (qsizetype i = 0; i < outline.size(); ++i) {
            const QPointF from = outline[i], to = outline[(i + 1) % outline.size()];
            const double a = (from.y() - base.y()) / height, b = (to.y() - base.y()) / height;
            if (a == b)
                continue;
            // A corner belongs to the edge that begins there, never to two.
            for (double k = std::ceil(std::min(a, b)); k < std::max(a, b); ++k)
                crossings[qsizetype(k - first)] << from.x() + (to.x() - from.x()) * (k - a) / (b - a);
        }
    }

    double period = 0, length = 0;
    for (const double dash : line.dashes)
        period += std::abs(dash) / finest;
    for (QList<double> &ends : crossings) {
        // Once sorted, the crossings pair up as entry and exit, as in the odd-even rule.
        std::ranges::sort(ends);
        for (qsizetype k = 0; k + 1 < ends.size(); k += 2)
            length += ends[k + 1] - ends[k];
    }
    constexpr double mostDashes = 500'000;
    // Patterns no longer than two units, or with too many dashes in all, become full lines. So do
    // lines without dashes, whose period is 0.
    const bool hasDashes = period > 2 && length / period * double(line.dashes.size()) < mostDashes;
    for (qsizetype i = 0; i < crossings.size(); ++i) {
        const QList<double> &ends = crossings[i];
        const double y = base.y() + (first + double(i)) * height, origin = base.x() + (first + double(i)) * step.x();
        const auto draw = [&](double from, double to) {
            drawn.moveTo(from, y);
            drawn.lineTo(to, y);
        };
        for (qsizetype k = 0; k + 1 < ends.size(); k += 2) {
            const double left = ends[k], right = ends[k + 1];
            // Finds the last period that begins at or before left: with origin 0, period 10 and
            // left 25 it begins at 20, and a first dash of 6 is cut to 25 up to 26.
            const double before = std::floor((left - origin) / period); // periods
            constexpr double mostBefore = 1e12;                         // beyond, a step is lost in the digits
            // Where a step is lost, at would stop growing and the loop below would not end.
            if (!hasDashes || !(std::abs(before) < mostBefore)) {
                draw(left, right);
                continue;
            }
            double at = origin + before * period;
            while (at < right) {
                // Positive values are dashes, negative ones gaps, and 0 is a dot, drawn one unit
                // long.
                for (const double dash : line.dashes) {
                    const double end = at + std::abs(dash) / finest;
                    if (dash > 0 && end > left && at < right)
                        draw(std::max(at, left), std::min(end, right));
                    else if (dash == 0 && at >= left && at < right)
                        draw(at, at + 1);
                    at = end;
                }
            }
        }
    }
    return back.map(drawn);
}

} // namespace dxf
