/*
 * Measures how far a drawing reaches instead of painting it. Lines, paths and texts become
 * rectangles that are counted and, if they reach far enough out, kept in a short list for each
 * side. bounds then starts from a rectangle without the outermost few and takes back what isn't a
 * distant speck. The widest line and the largest text are gathered on the way.
 */
#include "dxfmeta/Canvas.h"

#include "dxfmeta/FaceWidths.h"

#include <algorithm>
#include <cmath>

namespace dxf {

namespace {

// How far a figure reaches to each side; more is always farther out, hence the minus for left and
// top. The order is that of m_outermost.
constexpr std::array<double (*)(const QRectF &), 4> sides = {
    [](const QRectF &r) { return -r.left(); }, [](const QRectF &r) { return r.right(); },
    [](const QRectF &r) { return -r.top(); }, [](const QRectF &r) { return r.bottom(); }};

QRectF around(const QRectF &a, const QRectF &b) // also points
{
    return {QPointF(std::min(a.left(), b.left()), std::min(a.top(), b.top())),
            QPointF(std::max(a.right(), b.right()), std::max(a.bottom(), b.bottom()))};
}

double lengthOf(const QRectF &r)
{
    return std::max(r.width(), r.height());
}

} // namespace

void BoundsCanvas::add(const QRectF &figure)
{
    constexpr double farthest = 1e12; // nothing real lies there
    // Also drops NaN, for which the comparison is false.
    if (!std::ranges::all_of(sides, [&](const auto &reach) { return std::abs(reach(figure)) < farthest; }))
        return;
    ++m_count;
    for (size_t side = 0; side < sides.size(); ++side) {
        QList<QRectF> &outermost = m_outermost[side];
        if (outermost.size() > mostSpecks && sides[side](figure) <= sides[side](outermost.last()))
            continue;
        // Keeps each list sorted, farthest first, with one figure more than can be skipped.
        outermost.insert(std::ranges::upper_bound(outermost, sides[side](figure), std::greater(), sides[side]), figure);
        outermost.resize(std::min<qsizetype>(outermost.size(), mostSpecks + 1));
    }
}

void BoundsCanvas::line(QPointF from, QPointF to, const LinePen &pen)
{
    m_widest = std::max(m_widest, pen.width);
    add(around({from, from}, {to, to}));
}

void BoundsCanvas::stroke(const QPainterPath &path, const LinePen &pen)
{
    m_widest = std::max(m_widest, pen.width);
    if (!path.isEmpty())
        add(path.boundingRect());
}

void BoundsCanvas::fill(const QPainterPath &area, int)
{
    if (!area.isEmpty())
        add(area.boundingRect());
}

void BoundsCanvas::text(const TextRun &run, int)
{
    m_largestText = std::max(m_largestText, run.em * std::sqrt(std::abs(run.place.determinant())));
    // An estimate without a font: four wide characters with em 10 measure 40 by 11.
    const double halves = run.text.size() * (IsNarrowText(run.text) ? 1 : 2);
    add(run.place.mapRect(QRectF(0, -0.2 * run.em, halves / 2 * run.em * run.width, 1.1 * run.em)));
}

std::optional<QRectF> BoundsCanvas::bounds() const
{
    constexpr qint64 others = 10;  // for each speck
    constexpr double farAway = 50; // times the length of all the rest
    if (m_count == 0)
        return std::nullopt;
    // Stays below the length of each list: 35 figures allow 3 specks, fewer than 10 allow none.
    const auto specks = qsizetype(std::min<qint64>(mostSpecks, m_count / others));
    const auto &[left, right, top, bottom] = m_outermost;
    QRectF drawn(QPointF(left[specks].left(), top[specks].top()),
                 QPointF(right[specks].right(), bottom[specks].bottom()));
    // Repeats until a pass adds nothing, since a figure that is too far from a small rectangle may
    // be near enough to a grown one.
    for (bool grows = true; std::exchange(grows, false);)
        for (const QRectF &figure : left + right + top + bottom) {
            const QRectF both = around(drawn, figure);
            const bool isSpeck = lengthOf(figure) < lengthOf(drawn) && lengthOf(both) > farAway * lengthOf(drawn);
            if (both == drawn || isSpeck)
                continue;
            drawn = both;
            grows = true;
        }
    return drawn;
}

} // namespace dxf
