/*
 * Turns arcs, splines, smooth lines and wide lines into painter paths. Arcs and splines are cut
 * into pieces, and each piece becomes a cubic Bézier curve whose handles follow from the speed at
 * its ends; a spline of degree 1 gives straight lines. The functions append to a path that may
 * have begun, and the arcs, splines and smooth lines join it with a straight line if they start
 * elsewhere. Wide lines go another way: their arcs become short straight steps, and the outline of
 * the whole band is returned as a path to be filled.
 */
#include "dxfmeta/Curves.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace dxf {

using std::numbers::pi;

namespace {

// Counts elements instead of asking isEmpty(), which is also true for a path with nothing but a
// moveTo. A line of no length is left out.
void lineOrStart(QPainterPath &path, QPointF to)
{
    if (path.elementCount() == 0)
        path.moveTo(to);
    else if (path.currentPosition() != to)
        path.lineTo(to);
}

// A direction of no length gives a null point, which bandOf takes as the sign that a line ends
// there.
QPointF across(QPointF direction) // to the left, of length one
{
    const double length = std::hypot(direction.x(), direction.y());
    return length > 0 ? QPointF(-direction.y(), direction.x()) / length : QPointF();
}

// A point with x and y already multiplied by its weight, so that sums and blends are plain
// arithmetic; evaluate divides by w at the end.
struct Weighted
{
    double x = 0, y = 0, w = 0;
    Weighted operator+(const Weighted &o) const { return {x + o.x, y + o.y, w + o.w}; }
    Weighted operator-(const Weighted &o) const { return {x - o.x, y - o.y, w - o.w}; }
    Weighted operator*(double f) const { return {x * f, y * f, w * f}; }
};

struct PointAndSpeed
{
    QPointF point, speed;
};

// Sets the size of the array in evaluate; addSpline limits the degree to it.
constexpr int highestDegree = 15;

// De Boor's scheme in the span that begins with this knot.
PointAndSpeed evaluate(const Spline &spline, const QList<double> &knots, qsizetype span, double at)
{
    const int p = spline.degree;
    std::array<Weighted, highestDegree + 1> d;
    for (int j = 0; j <= p; ++j) {
        const qsizetype i = span - p + j;
        const double weight = spline.weights.isEmpty() ? 1 : spline.weights[i];
        d[size_t(j)] = {spline.points[i].x() * weight, spline.points[i].y() * weight, weight};
    }
    Weighted speed;
    for (int round = 1; round <= p; ++round) {
        // The last two points give the speed, so it has to be taken before the last round
        // overwrites one of them. The span must not be empty, which addSpline sees to.
        if (round == p)
            speed = (d[size_t(p)] - d[size_t(p - 1)]) * (p / (knots[span + 1] - knots[span]));
        // Runs downwards because d[j - 1] still has to hold the value of the round before.
        for (int j = p; j >= round; --j) {
            const double low = knots[span - p + j], high = knots[span + 1 + j - round];
            const double part = high > low ? (at - low) / (high - low) : 0;
            d[size_t(j)] = d[size_t(j - 1)] * (1 - part) + d[size_t(j)] * part;
        }
    }
    const Weighted &end = d[size_t(p)];
    if (!(std::abs(end.w) > 0))
        return {};
    const QPointF point(end.x / end.w, end.y / end.w);
    // The derivative of a quotient: without weights speed.w is 0 and end.w is 1, and the plain
    // speed remains.
    return {point, QPointF(speed.x - speed.w * point.x(), speed.y - speed.w * point.y()) / end.w};
}

} // namespace

void addArc(QPainterPath &path, QPointF center, QPointF major, QPointF minor, double start, double sweep)
{
    const auto at = [&](double t) { return center + major * std::cos(t) + minor * std::sin(t); };
    const auto speed = [&](double t) { return minor * std::cos(t) - major * std::sin(t); };
    // At most a quarter turn for each curve, so a half turn takes 2. The small subtraction keeps
    // rounding from making two pieces of an exact quarter.
    const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (pi / 2) - 1e-9)));
    // For a quarter turn the handle is about 0.552 of the radius. A negative sweep makes it
    // negative too, and the arc runs clockwise.
    const double step = sweep / pieces, handle = 4.0 / 3 * std::tan(step / 4);
    lineOrStart(path, at(start));
    for (int i = 0; i < pieces; ++i) {
        const double from = start + i * step, to = from + step;
        path.cubicTo(at(from) + speed(from) * handle, at(to) - speed(to) * handle, at(to));
    }
}

void addArc(QPainterPath &path, QPointF center, double radius, double start, double sweep)
{
    addArc(path, center, {radius, 0}, {0, radius}, start, sweep);
}

double sweepOf(double start, double end)
{
    const double sweep = std::fmod(end - start, 2 * pi);
    // fmod keeps the sign, so from 350° to 10° gives -340° first and then 20°. Angles that are
    // equal but for rounding count as a whole turn.
    return sweep <= 1e-9 ? sweep + 2 * pi : sweep;
}

CircleArc BulgeToArc(double bulge, QPointF from, QPointF to)
{
    const double sweep = 4 * std::atan(bulge);
    const QPointF chord = to - from;
    const double half = std::hypot(chord.x(), chord.y()) / 2;
    // The centre lies on the line through the middle of the chord at right angles to it. Bulge 1
    // is a half turn with the centre on the chord itself; above 1 the tangent is negative and the
    // centre changes sides. Bulge 0 would divide by zero, so callers sort out straight segments
    // first.
    const QPointF center = (from + to) / 2 + across(chord) * (half / std::tan(sweep / 2));
    const QPointF arm = from - center;
    return {center, std::hypot(arm.x(), arm.y()), std::atan2(arm.y(), arm.x()), sweep};
}

void addSegment(QPainterPath &path, QPointF to, double bulge)
{
    constexpr double straight = 1e-6;
    if (std::abs(bulge) < straight || path.currentPosition() == to) {
        path.lineTo(to);
        return;
    }
    const CircleArc arc = BulgeToArc(bulge, path.currentPosition(), to);
    addArc(path, arc.center, arc.radius, arc.start, arc.sweep);
}

void addSpline(QPainterPath &path, const Spline &stated)
{
    Spline spline = stated;
    const qsizetype count = spline.points.size();
    if (count < 2)
        return;
    // A spline needs more points than its degree: three points with degree 3 are drawn with degree
    // 2.
    spline.degree = int(std::clamp<qsizetype>(spline.degree, 1, std::min<qsizetype>(count - 1, highestDegree)));
    if (spline.weights.size() != count)
        spline.weights.clear();
    const int p = spline.degree;
    QList<double> knots = spline.knots;
    // Stated knots are used only if there are enough, in order and over a range that isn't empty.
    // Otherwise five points of degree 3 get 0 0 0 0 1 2 2 2 2, and the repeated ends make the
    // curve touch the first and last point.
    if (knots.size() < count + p + 1 || !std::ranges::is_sorted(knots) || !(knots[count] > knots[p])) {
        knots.clear(); // even ones, from the first point to the last
        for (qsizetype i = 0; i < count + p + 1; ++i)
            knots << double(std::clamp<qsizetype>(i - p, 0, count - p));
    }
    // Between two knots a plain cubic is one Bézier curve; others come close in several.
    const int pieces = p <= 3 && spline.weights.isEmpty() ? 1 : 4;
    for (qsizetype span = p; span < count; ++span) {
        const double from = knots[span], step = (knots[span + 1] - from) / pieces;
        // Repeated knots make empty spans; skipping them also keeps evaluate from dividing by
        // zero.
        if (!(step > 0))
            continue;
        PointAndSpeed start = evaluate(spline, knots, span, from);
        for (int i = 1; i <= pieces; ++i) {
            const PointAndSpeed end = evaluate(spline, knots, span, from + i * step);
            lineOrStart(path, start.point);
            if (p == 1)
                path.lineTo(end.point);
            else
                path.cubicTo(start.point + start.speed * step / 3, end.point - end.speed * step / 3, end.point);
            start = end;
        }
    }
}

void addCurveThrough(QPainterPath &path, const QList<QPointF> &points)
{
    QList<QPointF> at;
    QList<double> gaps;
    for (const QPointF &point : points) {
        // Points that repeat the one before are dropped, because the gaps are divided by below.
        const QPointF way = at.isEmpty() ? QPointF() : point - at.last();
        if (!at.isEmpty() && way.isNull())
            continue;
        if (!at.isEmpty())
            gaps << std::hypot(way.x(), way.y());
        at << point;
    }
    const qsizetype count = at.size();
    if (count == 0)
        return;
    lineOrStart(path, at.first());
    // The speeds for which no curvature jumps, nor begins or ends in any: a system with three diagonals.
    QList<double> factor(count);
    QList<QPointF> speed(count);
    // Forward elimination, each row using the factor and speed of the row before; the loop after
    // it substitutes backwards. With two points both speeds become the chord divided by its
    // length, a straight line. A single point leaves just the start of the path.
    for (qsizetype i = 0; i < count && count > 1; ++i) {
        const double before = i > 0 ? 1 / gaps[i - 1] : 0, behind = i + 1 < count ? 1 / gaps[i] : 0;
        const QPointF pull = 3 * ((i > 0 ? (at[i] - at[i - 1]) * before * before : QPointF()) +
                                  (i + 1 < count ? (at[i + 1] - at[i]) * behind * behind : QPointF()));
        const double pivot = 2 * (before + behind) - (i > 0 ? before * factor[i - 1] : 0);
        factor[i] = behind / pivot;
        speed[i] = (pull - (i > 0 ? before * speed[i - 1] : QPointF())) / pivot;
    }
    for (qsizetype i = count - 2; i >= 0; --i)
        speed[i] -= factor[i] * speed[i + 1];
    for (qsizetype i = 0; i + 1 < count; ++i)
        path.cubicTo(at[i] + speed[i] * gaps[i] / 3, at[i + 1] - speed[i + 1] * gaps[i] / 3, at[i + 1]);
}

QPainterPath bandOf(const QList<WideVertex> &vertices, bool isClosed)
{
    struct Place
    {
        QPointF at;
        double half;
    };
    // Runs without a sudden change of width; within one, corners are joined.
    QList<QList<Place>> runs(1);
    const qsizetype segments = vertices.size() - (isClosed ? 0 : 1);
    // Bounds the total work: up to 72 steps for each arc in ordinary lines, but only 5 when there
    // are 100,000 segments.
    const int mostSteps = int(std::clamp<qsizetype>(500'000 / std::max<qsizetype>(segments, 1), 4, 72)); // of an arc
    for (qsizetype i = 0; i < segments; ++i) {
        const WideVertex &from = vertices[i], &to = vertices[(i + 1) % vertices.size()];
        const double startHalf = from.startWidth / 2, endHalf = from.endWidth / 2;
        // A jump in width starts a new run at the same vertex, so the band gets a step there and
        // not a slope.
        if (!runs.last().isEmpty() && runs.last().last().half != startHalf)
            runs << QList<Place>();
        if (runs.last().isEmpty())
            runs.last() << Place{from.at, startHalf};
        if (std::abs(from.bulge) > 1e-6 && from.at != to.at) {
            const CircleArc arc = BulgeToArc(from.bulge, from.at, to.at);
            const int steps = std::clamp(int(std::abs(arc.sweep) / (pi / 36)), 1, mostSteps);
            // Stops one short of the end; the vertex itself is added below, with its exact
            // position.
            for (int k = 1; k < steps; ++k) {
                const double t = double(k) / steps, angle = arc.start + t * arc.sweep;
                runs.last() << Place{arc.center + arc.radius * QPointF(std::cos(angle), std::sin(angle)),
                                     startHalf + t * (endHalf - startHalf)};
            }
        }
        // A repeated place would have no direction and would look like an end of the line.
        if (to.at != runs.last().last().at)
            runs.last() << Place{to.at, endHalf};
    }

    QPainterPath band;
    band.setFillRule(Qt::WindingFill);
    // A closed line of one run ends on the place where it began, so its first and last corner can
    // be joined; that is why the neighbour before the first is count - 2.
    const bool isRing = isClosed && runs.size() == 1 && runs[0].size() > 2 &&
                        runs[0].first().half == runs[0].last().half;
    for (const QList<Place> &run : runs) {
        const qsizetype count = run.size();
        QPolygonF left, right;
        for (qsizetype i = 0; i < count; ++i) {
            const QPointF before = i > 0    ? across(run[i].at - run[i - 1].at)
                                   : isRing ? across(run[0].at - run[count - 2].at)
                                            : QPointF();
            const QPointF behind = i + 1 < count ? across(run[i + 1].at - run[i].at)
                                   : isRing      ? across(run[1].at - run[0].at)
                                                 : QPointF();
            // The corner lies where both edges meet, but not far away at sharp turns.
            const QPointF sum = before + behind;
            const double square = QPointF::dotProduct(sum, sum);
            const bool isEnd = before.isNull() || behind.isNull();
            // Lengthens the corner to where the edges meet: straight on by 1, at a right angle by
            // about 1.41. Up to 4 half widths are allowed; at sharper turns the edge of the next
            // segment is used alone.
            const QPointF corner = isEnd ? sum : square > 0.25 ? sum * (2 / square) : behind;
            left << run[i].at + corner * run[i].half;
            right << run[i].at - corner * run[i].half;
        }
        if (count < 2)
            continue;
        // Backwards, the right side closes the outline of an open band. In a ring it runs against
        // the left side, so the windings cancel and the middle stays empty.
        std::ranges::reverse(right);
        if (isRing) {
            band.addPolygon(left);
            band.closeSubpath();
            band.addPolygon(right);
        } else {
            band.addPolygon(left + right);
        }
        band.closeSubpath();
    }
    return band;
}

} // namespace dxf
