/*
 * Finds where the leader lines of a page run over each other and puts a sign into the later one.
 * The manager copies the shown lines in page order when it is built, so build it again after
 * frames have moved. GetCrossings compares a frame's line with those before it, and MarkCrossings
 * cuts the path at the points found.
 */
#include "editor/frames/LineCrossings.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGuideBox.h"

#include <QtMath>

#include <algorithm>

QList<QPointF> FindCrossings(const QPolygon &line, const QPolygon &other)
{
    QList<QPointF> crossings;
    for (qsizetype i = 1; i < line.size(); ++i) {
        for (qsizetype j = 1; j < other.size(); ++j) {
            QPointF at;
            const QLineF part(line[i - 1], line[i]);
            if (part.intersects({other[j - 1], other[j]}, &at) == QLineF::BoundedIntersection)
                crossings.append(at);
        }
    }
    return crossings;
}

LineCrossManager::LineCrossManager(const CDrawDoc &page) : m_page(page)
{
    for (const CDrawObj *object : page.GetObjects()) {
        if (!object->IsImageGuideBox() || !object->IsShown())
            continue;
        const auto *frame = static_cast<const CImageGuideBox *>(object);
        if (const std::optional<LeaderLine> line = frame->GetLeaderLine()) {
            const QPolygon points(line->GetPoints());
            // The bounds are a quick filter before the exact test, and one unit of margin keeps
            // lines that barely touch.
            m_lines.push_back({frame, points, points.boundingRect().adjusted(-1, -1, 1, 1)});
        }
    }
}

QList<QPointF> LineCrossManager::GetCrossings(const CImageGuideBox &frame) const
{
    QList<QPointF> crossings;
    const auto own = std::ranges::find(m_lines, &frame, &Line::frame);
    // Hidden frames and those without a drawn line are not in the list.
    if (own == m_lines.end())
        return crossings;
    for (auto other = m_lines.begin(); other != own; ++other)
        if (other->bounds.intersects(own->bounds))
            crossings += FindCrossings(own->points, other->points);
    return crossings;
}

QPainterPath MarkCrossings(const QPainterPath &line, const QList<QPointF> &crossings, CrossingStyle style,
                           double radius)
{
    // Curves are flattened here and just the first subpath is kept, so a marked line consists of
    // straight parts.
    const QPolygonF points = line.toSubpathPolygons().value(0);
    if (crossings.isEmpty() || points.size() < 2)
        return line;
    const auto isEnd = [&](QPointF at) {
        return QLineF(at, points.first()).length() <= radius || QLineF(at, points.last()).length() <= radius;
    };
    QPainterPath marked(points.first());
    for (qsizetype i = 1; i < points.size(); ++i) {
        const QLineF part(points[i - 1], points[i]);
        std::vector<double> places; // along this part
        for (const QPointF &at : crossings) {
            const QLineF to(part.p1(), at);
            // A point is on the part if the way through it is less than 0.1 longer. On a part of
            // 100, a point 1 beside the middle adds 0.02 and counts, while one 3 beside it adds
            // 0.18 and does not.
            const bool on = std::abs(to.length() + QLineF(at, part.p2()).length() - part.length()) < 0.1;
            if (on && !isEnd(at))
                places.push_back(to.length());
        }
        // The crossings come in the order of the other lines, but the path is built forwards.
        std::ranges::sort(places);
        double gone = 0;
        for (const double place : places) {
            // With radius 5, places 20 and 26 give signs from 15 to 25 and from 25 to 31. A second
            // crossing at 20 ends at 25 too and is skipped.
            const double before = std::max(gone, place - radius), after = std::min(part.length(), place + radius);
            if (after <= gone)
                continue;
            const QPointF from = part.pointAt(before / part.length()), to = part.pointAt(after / part.length());
            marked.lineTo(from);
            const QPointF middle = (from + to) / 2, across = QPointF(part.dy(), -part.dx()) / part.length() * radius;
            if (style == CrossingStyle::Hop) {
                const bool upwards = across.y() < 0 || (across.y() == 0 && across.x() < 0);
                // A cubic rises to three quarters of its control points' height, so 4/3 brings the
                // top to the radius.
                const QPointF top = middle + (upwards ? across : -across) * 4 / 3;
                marked.cubicTo(from + (top - middle), to + (top - middle), to);
            } else if (style == CrossingStyle::Bars) {
                for (const QPointF &bar : {from, to}) {
                    marked.moveTo(bar - across);
                    marked.lineTo(bar + across);
                }
            }
            if (style != CrossingStyle::Hop)
                marked.moveTo(to);
            gone = after;
        }
        marked.lineTo(part.p2());
    }
    return marked;
}
