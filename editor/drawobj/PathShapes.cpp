/*
 * Builds shapes as point lists that replace what the path held. Ellipses, sectors and the pointer
 * consist of arcs of at most a quarter turn; arrows are laid out in a box of 1000 × 1000 and
 * mapped into the rectangle; regular polygons, stars and clouds are drawn in a measure of their
 * own and then stretched to it. The rounded callout sets its tail into a finished rectangle and
 * relies on the order and number of its points. y grows downwards, so heights from angles are
 * subtracted.
 */
#include "editor/drawobj/PathDiagram.h"
#include "platform/Geometry.h"

#include <QTransform>
#include <QtMath>

#include <array>
#include <cmath>

// The outlines of the shapes.

namespace {

using Point = CPathDiagram::Point;
constexpr quint8 Move = CPathDiagram::MoveTo, Line = CPathDiagram::LineTo, Bezier = CPathDiagram::BezierTo;
constexpr quint8 LastLine = Line | CPathDiagram::Close, LastBezier = Bezier | CPathDiagram::Close;

// How far the control points of a quarter circle reach along its tangents.
constexpr double Kappa = 0.5522847498;

std::vector<Point> polygon(std::initializer_list<QPointF> corners)
{
    std::vector<Point> points;
    for (const QPointF &corner : corners)
        points.push_back({corner.x(), corner.y(), points.empty() ? Move : Line});
    // The flag closes the outline without a repeat of the first corner. At least one corner is
    // needed.
    points.back().type = LastLine;
    return points;
}

// A curve of a quarter turn or less on an ellipse, both angles in radians, counter-clockwise on paper.
void appendArc(std::vector<Point> &points, const QRectF &r, double from, double to)
{
    // For a quarter turn this is 4/3 · tan 22.5° = 0.5523, the same as Kappa. The start of the arc
    // isn't added: it must already be the last point in the list.
    const double reach = 4.0 / 3 * std::tan((to - from) / 4);
    const QPointF centre = r.center();
    const auto place = [&](double x, double y) {
        points.push_back({centre.x() + x * r.width() / 2, centre.y() - y * r.height() / 2, Bezier});
    };
    place(std::cos(from) - reach * std::sin(from), std::sin(from) + reach * std::cos(from));
    place(std::cos(to) + reach * std::sin(to), std::sin(to) - reach * std::cos(to));
    place(std::cos(to), std::sin(to));
}

// The angle on the ellipse at which the line from its middle to a point leaves it.
double ellipseAngle(const QRectF &r, QPointF point)
{
    const QPointF away = point - r.center();
    // The offset is scaled as if the ellipse were a circle. On one of 200 × 100, a point 100 right
    // and 100 up gives atan2(2, 1), 63.4°; its place, 44.7 right and 44.7 up, does lie in that
    // direction.
    return std::atan2(-away.y() * r.width(), away.x() * r.height());
}

std::vector<Point> arc(const QRectF &r, QPointF from, QPointF to)
{
    const double start = ellipseAngle(r, from);
    double sweep = ellipseAngle(r, to) - start;
    // atan2 jumps at 180°: from 170° to -170° the difference is -340° and becomes 20°. Equal
    // directions give 0 and so a whole turn.
    if (sweep <= 1e-9)
        sweep += 2 * M_PI;
    // As few arcs as keep each to a quarter turn: 200° takes three. The small amount taken off
    // keeps rounding from adding an arc to an exact quarter.
    const int parts = int(std::ceil(sweep / M_PI_2 - 1e-9));
    const QPointF centre = r.center();
    std::vector<Point> points{
        {centre.x() + std::cos(start) * r.width() / 2, centre.y() - std::sin(start) * r.height() / 2, Move}};
    for (int i = 0; i < parts; ++i)
        appendArc(points, r, start + sweep * i / parts, start + sweep * (i + 1) / parts);
    return points;
}

// From a box of 1000 × 1000 into the rectangle.
QPointF inBox(const QRectF &r, double x, double y)
{
    return {r.left() + x * r.width() / 1000, r.top() + y * r.height() / 1000};
}

} // namespace

void CPathDiagram::SetRectPath(const QRectF &r)
{
    // Counter-clockwise from the top right; SetRoundCalloutPath counts on this order.
    m_points = polygon({r.topRight(), r.topLeft(), r.bottomLeft(), r.bottomRight()});
}

void CPathDiagram::SetRoundRectPath(const QRectF &r, double width, double height)
{
    // The sizes are those of whole ellipses, so half of them is the corner's reach, at most half a
    // side. r must not have a negative size: std::clamp needs its limits in order.
    const double w = std::clamp(width, 0.0, r.width()) / 2, h = std::clamp(height, 0.0, r.height()) / 2;
    if (w <= 0 || h <= 0) {
        SetRectPath(r);
        return;
    }
    const double cw = w * (1 - Kappa), ch = h * (1 - Kappa);
    const double l = r.left(), t = r.top(), right = r.right(), b = r.bottom();
    // Four points to a corner, counter-clockwise from the top right: its beginning, two control
    // points, its end. The corners therefore end at 3, 7, 11 and 15, and the closing flag draws
    // the right side.
    m_points = {{right, t + h, Move}, {right, t + ch, Bezier}, {right - cw, t, Bezier}, {right - w, t, Bezier},
                {l + w, t, Line},     {l + cw, t, Bezier},     {l, t + ch, Bezier},     {l, t + h, Bezier},
                {l, b - h, Line},     {l, b - ch, Bezier},     {l + cw, b, Bezier},     {l + w, b, Bezier},
                {right - w, b, Line}, {right - cw, b, Bezier}, {right, b - ch, Bezier}, {right, b - h, LastBezier}};
}

void CPathDiagram::SetEllipsePath(const QRectF &r)
{
    m_points = {{r.right(), r.center().y(), Move}};
    for (int quarter = 0; quarter < 4; ++quarter)
        appendArc(m_points, r, quarter * M_PI_2, (quarter + 1) * M_PI_2);
    m_points.back().type = LastBezier;
}

void CPathDiagram::SetLinePath(QPointF from, QPointF to)
{
    m_points = {{from.x(), from.y(), Move}, {to.x(), to.y(), Line}};
}

void CPathDiagram::SetRegularPolygonPath(const QRectF &r, int corners)
{
    corners = std::max(corners, 3);
    m_points.clear();
    // Counting from 1 puts the last corner at a full turn, on top. The corners lie on a circle of
    // radius 1 until ScaleToRect stretches their bounds: a triangle, reaching from -1 to 0.5, then
    // fills the whole height.
    for (int i = 1; i <= corners; ++i) {
        const double angle = 2 * M_PI * i / corners;
        m_points.push_back({std::sin(angle), -std::cos(angle), i == 1 ? Move : Line});
    }
    m_points.back().type = LastLine;
    ScaleToRect(r);
}

void CPathDiagram::SetStarPath(const QRectF &r, double innerPercent, int points)
{
    points = std::max(points, 3);
    m_points.clear();
    for (int i = 0; i < 2 * points; ++i) {
        const double angle = M_PI * i / points, radius = i % 2 ? innerPercent / 100 : 1;
        m_points.push_back({radius * std::sin(angle), -radius * std::cos(angle), i ? Line : Move});
    }
    m_points.back().type = LastLine;
    ScaleToRect(r);
}

void CPathDiagram::SetParallelogramPath(const QRectF &r, double percent)
{
    // The sign picks the corners that move in. At -30 percent and a width of 600, lower is 180:
    // the top right and the bottom left move in by that, the other two stay.
    const double slant = r.width() * percent / 100, upper = std::max(slant, 0.0), lower = std::max(-slant, 0.0);
    m_points = polygon({{r.right() - lower, r.top()},
                        {r.left() + upper, r.top()},
                        {r.left() + lower, r.bottom()},
                        {r.right() - upper, r.bottom()}});
}

void CPathDiagram::SetTrapezoidPath(const QRectF &r, double percent)
{
    const double inset = r.width() / 2 * percent / 100;
    m_points = polygon({{r.right() - inset, r.top()}, {r.left() + inset, r.top()}, r.bottomLeft(), r.bottomRight()});
}

void CPathDiagram::SetTrianglePath(const QRectF &r, double apexPercent)
{
    m_points = polygon({{r.left() + r.width() * apexPercent / 100, r.top()}, r.bottomLeft(), r.bottomRight()});
}

void CPathDiagram::SetRightTrianglePath(const QRectF &r)
{
    m_points = polygon({r.topLeft(), r.bottomLeft(), r.bottomRight()});
}

void CPathDiagram::SetDiamondPath(const QRectF &r)
{
    const QPointF c = r.center();
    m_points = polygon({{c.x(), r.top()}, {r.left(), c.y()}, {c.x(), r.bottom()}, {r.right(), c.y()}});
}

void CPathDiagram::SetCornerLinePath(const QRectF &r, int code)
{
    // The middle point is the fold. No point gets a closing flag, so the line stays open.
    std::array<QPointF, 3> corners{r.topLeft(), r.topRight(), r.bottomRight()};
    if (code == 1 || code == 4)
        corners = {r.topLeft(), r.bottomLeft(), r.bottomRight()};
    else if (code == 6 || code == 9)
        corners = {r.bottomLeft(), r.topLeft(), r.topRight()};
    else if (code == 7 || code == 10)
        corners = {r.bottomLeft(), r.bottomRight(), r.topRight()};
    m_points.clear();
    for (const QPointF &corner : corners)
        m_points.push_back({corner.x(), corner.y(), m_points.empty() ? Move : Line});
}

void CPathDiagram::SetArcPath(const QRectF &r, QPointF from, QPointF to)
{
    m_points = arc(r, from, to);
}

void CPathDiagram::SetPiePath(const QRectF &r, QPointF from, QPointF to)
{
    m_points = arc(r, from, to);
    m_points.push_back({r.center().x(), r.center().y(), LastLine});
}

void CPathDiagram::SetArrowPath(const QRectF &r, const ArrowShape &shape)
{
    const double neck = std::clamp(shape.neck.x(), 0.0, 1000.0), shaft = std::clamp(shape.neck.y(), 0.0, 500.0);
    const double upper = shaft * shape.upperBarb / 100, lower = 1000 - shaft * shape.lowerBarb / 100;
    // At 100 percent half the head's length goes. With the neck at 250, full barbs and 40 percent,
    // tip is 850 and cut 0.2: the blunt end reaches from 400 to 600, just where the slanted edges
    // pass. Uncut, both points meet at (1000, 500).
    const double tip = 1000 - (1000 - neck) / 100 * shape.tip * 0.5;
    const double cut = tip < 1000 && neck < 1000 ? (1000 - tip) / (1000 - neck) : 0; // of the head's height
    const auto at = [&](double x, double y) { return inBox(r, x, y); };
    m_points = polygon({at(0, shaft), at(neck, shaft), at(neck, upper), at(tip, 500 - (500 - upper) * cut),
                        at(tip, 500 + (lower - 500) * cut), at(neck, lower), at(neck, 1000 - shaft),
                        at(0, 1000 - shaft)});
}

void CPathDiagram::SetBentArrowPath(const QRectF &r, QPointF neck)
{
    // The head reaches from the top down to the neck's height; the shaft is half as thick.
    const double x = std::clamp(neck.x(), 100.0, 950.0), head = std::clamp(neck.y(), 100.0, 1000.0);
    const double outer = head / 4, inner = head * 3 / 4;
    // The thickness goes from thousandths of the height to thousandths of the width, so that both
    // legs look equally thick. In 600 × 300 with head 550, 275 becomes 137.5: 82.5 units either
    // way.
    const double thick = std::min((inner - outer) * r.height() / std::max(r.width(), 1.0), x / 2);
    const double bend = std::min(x, 2.2 * thick), k = Kappa;
    // Back into thousandths of the height, so that the bend is as high as it is wide if there is
    // room. The inner curve then ends at the height where the outer one begins.
    const double outerDrop = std::min(1000 - outer, bend * r.width() / std::max(r.height(), 1.0));
    const double innerDrop = std::max(outer + outerDrop - inner, 0.0);
    const auto add = [&](double px, double py, quint8 type) {
        const QPointF p = inBox(r, px, py);
        m_points.push_back({p.x(), p.y(), type});
    };
    m_points.clear();
    add(0, 1000, Move);
    add(0, outer + outerDrop, Line);
    add(0, outer + outerDrop * (1 - k), Bezier);
    add(bend * (1 - k), outer, Bezier);
    add(bend, outer, Bezier);
    add(x, outer, Line);
    add(x, 0, Line);
    add(1000, head / 2, Line);
    add(x, head, Line);
    add(x, inner, Line);
    add(bend, inner, Line);
    add(bend - (bend - thick) * k, inner, Bezier);
    add(thick, inner + innerDrop * (1 - k), Bezier);
    add(thick, inner + innerDrop, Bezier);
    add(thick, 1000, LastLine);
}

void CPathDiagram::SetSweptArrowPath(const QRectF &r, QPointF neck)
{
    // Twice the neck's height, within limits, so that the tip at head / 2 lies level with the
    // neck.
    const double x = std::clamp(neck.x(), 100.0, 950.0), head = std::clamp(neck.y() * 2, 200.0, 1000.0);
    const double outer = head / 4, inner = head * 3 / 4;
    const auto add = [&](double px, double py, quint8 type) {
        const QPointF p = inBox(r, px, py);
        m_points.push_back({p.x(), p.y(), type});
    };
    m_points.clear();
    add(0, 1000, Move);
    // One control point stands straight above the start, the next level with the shaft: the curve
    // leaves upwards and arrives horizontally.
    add(0, outer + (1000 - outer) * 0.4, Bezier);
    add(x * 0.4, outer, Bezier);
    add(x, outer, Bezier);
    add(x, 0, Line);
    add(1000, head / 2, Line);
    add(x, head, Line);
    add(x, inner, Line);
    add(x * 0.6, inner, Bezier);
    add(x * 0.15, inner + (1000 - inner) * 0.45, Bezier);
    add(0, 1000, LastBezier);
}

// ---- Callouts

int CalcSideCode(const Rect &rect, QPoint point)
{
    const Rect r = rect.normalized();
    if (r.isEmpty())
        return 0;
    const double dx = point.x() - r.center().x(), dy = point.y() - r.center().y();
    // The height of the falling diagonal at dx; its negative gives the rising one. Together they
    // part left, top, right and bottom. In 600 × 300, a point 600 right of the middle and 130
    // above it has 300 here and gives 4.
    const double diagonal = dx * r.height() / r.width();
    if (dy >= diagonal && dy < -diagonal)
        return dy < 0 ? 1 : 8;
    if (dy < diagonal && dy < -diagonal)
        return dx < 0 ? 2 : 3;
    if (dy < diagonal)
        return dy < 0 ? 4 : 5;
    return dx > 0 ? 6 : 7;
}

QPointF CalcEllipseEdgePoint(const QRectF &rect, QPointF point)
{
    const QPointF centre = rect.center();
    if (rect.width() <= 1)
        return {point.x(), centre.y()};
    if (rect.height() <= 1)
        return {centre.x(), point.y()};
    const double angle = ellipseAngle(rect, point);
    return {centre.x() + std::cos(angle) * rect.width() / 2, centre.y() - std::sin(angle) * rect.height() / 2};
}

void CPathDiagram::SetRoundCalloutPath(const QRectF &r, double width, double height, QPointF tail)
{
    SetRoundRectPath(r, width, height);
    const int side = CalcSideCode(Rect::fromRectF(r), tail.toPoint());
    if (r.contains(tail) || !side)
        return;
    // The tail leaves the half of the side that it points at, a sixth to five twelfths along its straight part.
    // Sides in the order in which the outline passes them, each with its two ends.
    const double w = std::clamp(width, 0.0, r.width()) / 2, h = std::clamp(height, 0.0, r.height()) / 2;
    struct Edge
    {
        QPointF from, to;
        int firstHalf, secondHalf; // side codes
        int after;                 // the point behind which the tail is set in
    };
    const bool round = Count() == 16;
    // Follows the order of the corners in both kinds of rectangle; the tail goes in behind the end
    // of the corner at which its side starts.
    const std::array<Edge, 4> edges{{
        {{r.right() - w, r.top()}, {r.left() + w, r.top()}, 3, 2, round ? 3 : 0},
        {{r.left(), r.top() + h}, {r.left(), r.bottom() - h}, 1, 8, round ? 7 : 1},
        {{r.left() + w, r.bottom()}, {r.right() - w, r.bottom()}, 7, 6, round ? 11 : 2},
        {{r.right(), r.bottom() - h}, {r.right(), r.top() + h}, 5, 4, round ? 15 : 3},
    }};
    for (const Edge &edge : edges) {
        if (side != edge.firstHalf && side != edge.secondHalf)
            continue;
        // With the top side running from x 570 to 30, a tail over the left half starts at 7/12, so
        // that its foot lies between 255 and 120.
        const double start = side == edge.firstHalf ? 1 / 6.0 : 7 / 12.0;
        const QPointF a = edge.from + (edge.to - edge.from) * start,
                      b = edge.from + (edge.to - edge.from) * (start + 0.25);
        const std::array<Point, 3> spike{{{a.x(), a.y(), Line}, {tail.x(), tail.y(), Line}, {b.x(), b.y(), Line}}};
        // On the right side the spike goes behind the last point. Taking the flag off first and
        // giving it to whichever point is last afterwards suits all four sides.
        m_points.back().type &= quint8(~Close);
        m_points.insert(m_points.begin() + edge.after + 1, spike.begin(), spike.end());
        m_points.back().type |= Close;
        return;
    }
}

void CPathDiagram::SetPointerPath(const QRectF &r, QPointF tail)
{
    const auto turned = [&](double degrees) { return About(r.center(), QTransform().rotate(degrees)).map(tail); };
    // Starts ten degrees counter-clockwise of the tail and runs the long way round to ten degrees
    // on its other side, which leaves a gap for the tail.
    m_points = arc(r, turned(-10), turned(10));
    // The tail's point becomes the start of the path, so the arc's own start turns into a line
    // from it; the closing flag draws the line back.
    m_points.front().type = Line;
    m_points.insert(m_points.begin(), {tail.x(), tail.y(), Move});
    m_points.back().type |= Close;
}

void CPathDiagram::SetCloudPath(const QRectF &r)
{
    // Eleven bumps, four points each.
    static constexpr short bumps[44][2] = {
        {1340, 382},  {1403, 63},   {1691, 80},   {1777, 264},  {1741, 354},  {1846, 0},    {2247, 81},   {2267, 515},
        {2261, 445},  {2381, 461},  {2615, 783},  {2378, 1149}, {2448, 1009}, {2547, 1102}, {2649, 1834}, {2264, 1834},
        {2200, 1700}, {2389, 1924}, {2100, 2492}, {1708, 2221}, {1722, 2119}, {1679, 2689}, {1104, 2704}, {978, 2259},
        {1017, 2353}, {841, 2477},  {570, 2488},  {412, 2132},  {473, 2114},  {223, 2228},  {29, 1833},   {198, 1577},
        {334, 1639},  {0, 1581},    {3, 1017},    {302, 945},   {317, 1030},  {218, 687},   {527, 83},    {945, 483},
        {884, 431},   {980, 169},   {1233, 143},  {1357, 319}};
    m_points.clear();
    for (const auto &[x, y] : bumps) {
        // Every fourth point joins a bump to the one before with a line; the very first begins the
        // figure.
        const bool first = m_points.size() % 4 == 0;
        m_points.push_back({double(x), double(y), !first ? Bezier : m_points.empty() ? Move : Line});
    }
    m_points.back().type = LastBezier;
    ScaleToRect(r);
}

void CPathDiagram::SetBubbleTailPath(const QRectF &r, QPointF tail)
{
    const QPointF edge = CalcEllipseEdgePoint(r, tail);
    m_points.clear();
    // Sizes are parts of r, ways parts of the line from the ellipse's edge to the tail: in 600 ×
    // 300 the bubbles shrink from 90 × 45 to 30 × 15, the last one centred on the tail's point.
    for (const auto &[size, way] : {std::pair{0.15, 0.3}, {0.10, 0.7}, {0.05, 1.0}}) {
        QRectF bubble(0, 0, r.width() * size, r.height() * size);
        bubble.moveCenter(edge + (tail - edge) * way);
        CPathDiagram ellipse;
        ellipse.SetEllipsePath(bubble);
        Append(ellipse);
    }
}

void CPathDiagram::SetCloudCalloutPath(const QRectF &r, QPointF tail)
{
    SetCloudPath(r);
    // Built apart, because SetBubbleTailPath clears the path that it is called on.
    CPathDiagram bubbles;
    bubbles.SetBubbleTailPath(r, tail);
    Append(bubbles);
}
