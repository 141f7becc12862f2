/*
 * Collects points and turns them into one path whose corners become curves between straight sides.
 * AddPoint drops a repeated point, and Build asks corner() for each turn and joins the turns with
 * lines. Where all corners are rounded, the path starts at a rounding instead of at the first
 * point.
 */
#include "platform/RoundedPathBuilder.h"

#include <QLineF>

#include <algorithm>
#include <optional>

namespace {

struct Corner
{
    QPointF start, corner, end; // where the rounding begins and ends
};

std::optional<Corner> corner(QPointF previous, QPointF at, QPointF next, double radius)
{
    const double in = QLineF(previous, at).length();
    const double out = QLineF(at, next).length();
    if (in == 0 || out == 0)
        return {};
    // Half a side at most, so that the roundings at its two ends can't overlap: radius 10 between
    // sides of 8 and 30 becomes 4.
    const double r = std::min(radius, std::min(in, out) / 2);
    return Corner{at + (previous - at) * (r / in), at, at + (next - at) * (r / out)};
}

} // namespace

bool RoundedPathBuilder::AddPoint(QPointF point)
{
    if (!m_points.empty() && m_points.back() == point)
        return false;
    m_points.push_back(point);
    return true;
}

QPainterPath RoundedPathBuilder::Build() const
{
    QPainterPath path;
    size_t count = m_points.size();
    if (m_closing == ClosedRounded && count > 3 && m_points.front() == m_points.back())
        --count; // the figure was closed by hand
    if (count < 2)
        return path;
    const bool allRounded = m_closing == ClosedRounded && count > 2;
    bool started = !allRounded;
    if (started)
        path.moveTo(m_points.front());

    // Four points, all rounded, give the corners 1, 2, 3 and 0; an open line of four gives only 1
    // and 2.
    const size_t end = allRounded ? count + 1 : count - 1; // the corner after the last one is the first
    for (size_t i = 1; i < end; ++i) {
        const auto turn = corner(m_points[i - 1], m_points[i % count], m_points[(i + 1) % count], m_radius);
        if (!turn)
            continue;
        if (!started)
            path.moveTo(turn->start);
        else if (path.currentPosition() != turn->start)
            path.lineTo(turn->start);
        started = true;
        // With radius 0 both ends fall on the corner, which then stays sharp.
        if (turn->start != turn->end)
            path.cubicTo(turn->corner, turn->corner, turn->end);
    }
    if (!allRounded)
        path.lineTo(m_points.back());
    if (m_closing != Open && count > 2)
        path.closeSubpath();
    return path;
}
