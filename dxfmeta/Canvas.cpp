#include "dxfmeta/Canvas.h"

#include "dxfmeta/FaceWidths.h"

#include <algorithm>
#include <cmath>

namespace dxf {

void BoundsCanvas::add(QPointF point)
{
    constexpr double farthest = 1e12; // nothing real lies there
    if (!(std::abs(point.x()) < farthest && std::abs(point.y()) < farthest))
        return;
    if (m_isEmpty)
        m_least = m_most = point;
    m_isEmpty = false;
    m_least = {std::min(m_least.x(), point.x()), std::min(m_least.y(), point.y())};
    m_most = {std::max(m_most.x(), point.x()), std::max(m_most.y(), point.y())};
}

void BoundsCanvas::add(const QRectF &rect)
{
    add(rect.topLeft());
    add(rect.bottomRight());
}

void BoundsCanvas::line(QPointF from, QPointF to, const LinePen &pen)
{
    m_widest = std::max(m_widest, pen.width);
    add(from);
    add(to);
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
    const double halves = run.text.size() * (IsNarrowText(run.text) ? 1 : 2);
    add(run.place.mapRect(QRectF(0, -0.2 * run.em, halves / 2 * run.em * run.width, 1.1 * run.em)));
}

std::optional<QRectF> BoundsCanvas::bounds() const
{
    return m_isEmpty ? std::nullopt : std::optional(QRectF(m_least, m_most));
}

} // namespace dxf
