/*
 * Works out the line that leads from an anchor to a frame: straight, with one bend, or with two.
 * FitLeader and AttachLeaderAt choose the side and the place on it in percent, RouteLeader turns
 * these into points, BendLeader adds the bends and ToPath makes the path to draw. CalcSlope and
 * CalcBendPosition go backwards, from a dragged bend to the values of the shape. Axes lets the
 * same arithmetic serve all four sides.
 */
#include "editor/frames/GuideLeader.h"

#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

constexpr int LeastPart = 40; // of a line, before its bend and behind it

bool isUpright(Side side) // the line leaves upwards or downwards
{
    return side == Side::Top || side == Side::Bottom;
}

// A line looks the same from all four sides. What follows is computed along the way to the frame and across it.
struct Axes
{
    bool upright;
    int way; // towards the frame: 1 right or down, -1 left or up

    explicit Axes(Side side) : upright(isUpright(side)), way(side == Side::Left || side == Side::Top ? 1 : -1) {}
    int along(QPoint p) const { return upright ? p.y() : p.x(); }
    int across(QPoint p) const { return upright ? p.x() : p.y(); }
    QPoint at(int along, int across) const { return upright ? QPoint(across, along) : QPoint(along, across); }
    // The further of two places towards the frame, and the nearer.
    int further(int a, int b) const { return way > 0 ? std::max(a, b) : std::min(a, b); }
    int nearer(int a, int b) const { return way > 0 ? std::min(a, b) : std::max(a, b); }
};

// By how much a bend is shifted along the way, because a part leans or has a length of its own.
int bendShift(const Axes &axes, QPoint anchor, QPoint attachment, const LeaderShape &shape)
{
    // The lower limit avoids a division by zero, and the cap of 1e6 keeps a nearly flat slope
    // within int. From 10 on the part counts as upright, and its own length decides. Otherwise 200
    // across at slope 2 gives a shift of 100.
    const double slope = std::max(shape.slope, 0.00001);
    if (slope >= 10)
        return int(shape.firstLength * 10);
    return int(std::min(std::abs(axes.across(anchor) - axes.across(attachment)) / slope, 1e6));
}

} // namespace

// The larger offset from the centre decides, whatever the proportions of the frame. Equal offsets
// count as vertical, so an anchor in the very centre gives Bottom.
Side SideTowards(const Rect &frame, QPoint anchor)
{
    const QPoint away = anchor - frame.normalized().center();
    if (std::abs(away.y()) >= std::abs(away.x()))
        return away.y() < 0 ? Side::Top : Side::Bottom;
    return away.x() < 0 ? Side::Left : Side::Right;
}

LeaderShape FitLeader(const Rect &frame, QPoint anchor, LeaderShape shape)
{
    const Rect r = frame.normalized();
    // Lines with fewer than two bends keep their shape. An empty frame must stop here, as share
    // divides by its width and height.
    if (shape.kind < 2 || r.isEmpty())
        return shape;
    constexpr int nearest = 5, corner = 13; // percent of the side, from its end
    const auto share = [](int at, int from, int to) { return int(qint64(at - from) * 100 / (to - from)); };
    const auto beside = [](int percent) { return percent >= nearest && percent <= 100 - nearest; };
    const int down = share(anchor.y(), r.top, r.bottom), across = share(anchor.x(), r.left, r.right);
    const bool left = anchor.x() < r.center().x(), above = anchor.y() < r.center().y();
    // The anchor lies above or below the frame, so the line can run straight. For a frame from 0
    // to 1000 across and 0 to 500 down, the anchor (300, 900) gives 180 and 30 percent: Bottom at
    // 30.
    if (!beside(down) && beside(across)) {
        shape.side = above ? Side::Top : Side::Bottom;
        shape.attachment = across;
        return shape;
    }
    // Beside the frame there must be room for the bends.
    const int room = left ? r.left - anchor.x() : anchor.x() - r.right;
    // Off a corner with little room at the side, the line takes the top or bottom near that
    // corner. With the right edge at 1000, an anchor at 1050 leaves 50, so it attaches at 87
    // percent.
    if (constexpr int least = 100; !beside(down) && room < least) {
        shape.side = above ? Side::Top : Side::Bottom;
        shape.attachment = left ? corner : 100 - corner;
        return shape;
    }
    shape.side = left ? Side::Left : Side::Right;
    shape.attachment = beside(down) ? down : above ? corner : 100 - corner;
    return shape;
}

// With two bends the side is taken as given. Otherwise the shape's side says just whether the line
// runs upright, and the anchor picks which of the two opposite sides it meets.
LeaderLine RouteLeader(const Rect &frame, QPoint anchor, const LeaderShape &shape)
{
    const Rect r = frame.normalized();
    const QPoint middle = r.center();
    LeaderLine line;
    line.anchor = anchor;
    if (shape.kind >= 2)
        line.side = shape.side;
    else if (isUpright(shape.side))
        line.side = anchor.y() < middle.y() ? Side::Top : Side::Bottom;
    else
        line.side = anchor.x() < middle.x() ? Side::Left : Side::Right;

    const Axes axes(line.side);
    const int gap = int(shape.gap * 10), share = std::clamp(shape.attachment, 0, 100);
    const int edge = axes.way > 0 ? axes.along(r.topLeft()) : axes.along(r.bottomRight());
    const int start = axes.across(r.topLeft()), end = axes.across(r.bottomRight());
    int where = start + int(qint64(end - start) * share / 100);
    // Percents are coarse: a line that is meant to be straight is.
    if (shape.kind >= 2 && std::abs(where - axes.across(anchor)) <= (end - start) / 100 + 1)
        where = axes.across(anchor);
    line.attachment = axes.at(edge - axes.way * gap, where);
    BendLeader(line, shape);
    return line;
}

// Needs side, anchor and attachment in the line, and replaces the bends it had.
void BendLeader(LeaderLine &line, const LeaderShape &shape)
{
    line.bends.clear();
    if (shape.kind <= 0)
        return;
    const Axes axes(line.side);
    const int from = axes.along(line.anchor), to = axes.along(line.attachment);
    const int shift = bendShift(axes, line.anchor, line.attachment, shape);
    const bool square = shape.slope > 10 && shape.firstLength < 1;
    if (shape.kind == 1) {
        // The bend stays at least LeastPart before the attachment. A square line turns level with
        // the anchor.
        const int bend = square ? from : axes.nearer(from + axes.way * shift, to - axes.way * LeastPart);
        line.bends = {axes.at(bend, axes.across(line.attachment))};
        return;
    }
    const auto bendAt = [&](double percent) { return from - int(std::clamp(percent, 0.0, 100.0) * (from - to) / 100); };
    int first = bendAt(shape.position[0]), second = bendAt(shape.position[1]);
    if (!square) {
        // The two bends move apart by half the shift each, so the part between them leans. With
        // both at 50 percent of a way of 400 and a shift of 100, they lie at 150 and 250.
        first = axes.further(first - axes.way * shift / 2, from + axes.way * LeastPart);
        second = axes.nearer(second + axes.way * shift / 2, to - axes.way * LeastPart);
    }
    line.bends = {axes.at(first, axes.across(line.anchor)), axes.at(second, axes.across(line.attachment))};
}

QPainterPath LeaderLine::ToPath(double cornerRadius) const
{
    const QList<QPoint> points = GetPoints();
    QPainterPath path(points.first());
    for (qsizetype i = 1; i < points.size(); ++i) {
        const QPointF bend = points[i];
        if (cornerRadius <= 0 || i + 1 == points.size()) {
            path.lineTo(bend);
            continue;
        }
        const QLineF back(bend, points[i - 1]), on(bend, points[i + 1]);
        const bool between = points.size() > 3; // the part between two bends has two round corners
        const double room = std::min(back.length() / (between && i > 1 ? 2 : 1),
                                     on.length() / (between && i == 1 ? 2 : 1));
        // Each corner uses at most half of the part that two bends share, or the curves would
        // overlap: 60 between the bends allows 30, even if the radius asks for 50.
        const double by = std::min(cornerRadius * 10, room);
        const auto towards = [by](const QLineF &part) {
            return part.length() > 0 ? part.pointAt(by / part.length()) : part.p1();
        };
        path.lineTo(towards(back));
        path.quadTo(bend, towards(on));
    }
    return path;
}

LeaderShape AttachLeaderAt(const Rect &frame, QPoint anchor, LeaderShape shape, QPoint to)
{
    const Rect r = frame.normalized();
    if (r.isEmpty())
        return shape;
    const QPoint middle = r.center(), away = to - middle;
    // The products compare the offsets relative to the frame's proportions, so its diagonals
    // divide upright from sideways. A straight line keeps its direction.
    const bool upright = shape.kind == 0
                             ? isUpright(shape.side)
                             : qint64(std::abs(away.y())) * r.width() >= qint64(std::abs(away.x())) * r.height();
    int share = 0;
    if (upright) {
        shape.side = anchor.y() < middle.y() ? Side::Top : Side::Bottom;
        share = int(qint64(to.x() - r.left) * 100 / r.width());
    } else {
        shape.side = anchor.x() < middle.x() ? Side::Left : Side::Right;
        share = int(qint64(to.y() - r.top) * 100 / r.height());
    }
    // Snaps to the ends and the middle: 47 becomes 50, 99 becomes 100.
    shape.attachment = share <= 1 ? 0 : share > 98 ? 100 : std::abs(share - 50) <= 5 ? 50 : share;
    return shape;
}

double CalcSlope(const LeaderLine &upright, int bend, QPoint to)
{
    const Axes axes(upright.side);
    const int across = std::abs(axes.across(upright.anchor) - axes.across(upright.attachment));
    // Two bends move apart, each by half.
    const int bends = int(upright.bends.size()), way = bends == 2 && bend == 0 ? -axes.way : axes.way;
    // Undoes bendShift. The second of two bends dragged by 50 means a shift of 100, so 200 across
    // gives slope 2. Dragging the wrong way or not at all gives 100, a square bend.
    const int by = way * (axes.along(to) - axes.along(upright.bends.value(bend))) * bends;
    return by > 0 ? std::min(double(across) / by, 100.0) : 100;
}

double CalcBendPosition(const LeaderLine &line, QPoint bend)
{
    const Axes axes(line.side);
    const int from = axes.along(line.anchor), way = from - axes.along(line.attachment);
    // The reverse of bendAt: a bend 100 along a way of 400 is at 25 percent. One behind the anchor
    // goes to the middle, and the limits keep others off both ends.
    const double percent = (from - axes.along(bend)) * 100.0 / (way ? way : 1);
    return percent < 0 ? 50 : std::clamp(percent, 2.0, 98.0);
}
