/*
 * Cuts a line where the outlines of an area cross it and returns the stretches that lie inside.
 * The crossings are taken on the endless line, sorted by their way along it, and walked through
 * while the fill rule decides on each gap between two of them. Only then are the gaps cut to the
 * line itself.
 */
#include "platform/PartsInside.h"

#include <algorithm>

QList<LinePart> PartsInside(const QLineF &line, const QList<QPolygonF> &area, Qt::FillRule rule)
{
    struct Crossing
    {
        double way;
        int turn; // into which side the outline crosses the line
    };
    const QPointF start = line.p1(), along = line.p2() - line.p1();
    const double length = QPointF::dotProduct(along, along);
    // Positive on one side of the line, negative on the other, 0 on it. For a line without length
    // it is 0 everywhere, so nothing crosses and nothing is divided by that length.
    const auto beside = [&](QPointF p) { return along.x() * (p.y() - start.y()) - along.y() * (p.x() - start.x()); };
    QList<Crossing> crossings;
    for (const QPolygonF &outline : area) {
        for (qsizetype i = 0; i < outline.size(); ++i) {
            const QPointF a = outline[i], b = outline[(i + 1) % outline.size()];
            const double sideA = beside(a), sideB = beside(b);
            // A corner on the line counts to the positive side, so an outline that passes through
            // it crosses once. Edges along the line drop out here, too, which keeps the divisor
            // below from being 0.
            if ((sideA < 0) == (sideB < 0))
                continue;
            const QPointF at = a + (b - a) * (sideA / (sideA - sideB));
            crossings.append({QPointF::dotProduct(at - start, along) / length, sideA < 0 ? 1 : -1});
        }
    }
    std::ranges::sort(crossings, {}, &Crossing::way);
    QList<LinePart> parts;
    int turns = 0;
    // From (5,5) to (15,5) through a square from 0 to 10, the crossings lie at -0.5 and 0.5, and
    // the part is 0 to 0.5. Without the crossing before the start, the count would be wrong.
    // Neighbouring parts are not joined.
    for (qsizetype i = 0; i + 1 < crossings.size(); ++i) {
        turns += crossings[i].turn;
        const bool inside = rule == Qt::WindingFill ? turns != 0 : i % 2 == 0;
        const double from = std::clamp(crossings[i].way, 0.0, 1.0), to = std::clamp(crossings[i + 1].way, 0.0, 1.0);
        if (inside && from < to)
            parts.append({from, to});
    }
    return parts;
}
