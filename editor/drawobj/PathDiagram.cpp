#include "editor/drawobj/PathDiagram.h"

#include <algorithm>

CPathDiagram CPathDiagram::FromPainterPath(const QPainterPath &path)
{
    std::vector<Point> points;
    QPointF start;
    const auto close = [&] {
        // Qt closes a figure with a line back to its start.
        if (!points.empty() && points.back().type != MoveTo && points.back().at() == start) {
            if (points.back().type == LineTo && points.size() > 2)
                points.pop_back();
            points.back().type |= Close;
        }
    };
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element e = path.elementAt(i);
        if (e.isMoveTo()) {
            close();
            start = e;
        }
        points.push_back({e.x, e.y, quint8(e.isMoveTo() ? MoveTo : e.isLineTo() ? LineTo : BezierTo)});
    }
    close();
    return CPathDiagram(std::move(points));
}

QRectF CPathDiagram::GetBounds() const
{
    if (m_points.empty())
        return {};
    const auto [left, right] = std::minmax_element(m_points.begin(), m_points.end(),
                                                   [](auto &a, auto &b) { return a.x < b.x; });
    const auto [top, bottom] = std::minmax_element(m_points.begin(), m_points.end(),
                                                   [](auto &a, auto &b) { return a.y < b.y; });
    return {QPointF(left->x, top->y), QPointF(right->x, bottom->y)};
}

QPainterPath CPathDiagram::ToPainterPath() const
{
    QPainterPath path;
    for (size_t i = 0; i < m_points.size(); ++i) {
        const Point &p = m_points[i];
        const int kind = p.type & ~Close;
        size_t last = i;
        if (kind == MoveTo || path.elementCount() == 0) {
            path.moveTo(p.at());
        } else if (kind == BezierTo && i + 2 < m_points.size()) {
            last = i + 2;
            path.cubicTo(p.at(), m_points[i + 1].at(), m_points[last].at());
        } else if (kind == LineTo) {
            path.lineTo(p.at());
        }
        if (m_points[last].type & Close)
            path.closeSubpath();
        i = last;
    }
    return path;
}
