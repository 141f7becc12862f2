/*
 * Works out how the walls of a page look together. The constructor collects the shown walls and
 * the openings of the fittings, cuts the openings out and keeps two forms of each wall: its full
 * body and the inside within its line. GetLines then leaves out those parts of a wall's outline
 * that lie inside its neighbours, so that joined walls look like one. The result is a snapshot
 * with pointers to the page's objects and has to be built anew when these change.
 */
#include "editor/drawobj/FloorPlan.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/HousingObj.h"
#include "platform/PartsInside.h"

#include <algorithm>

namespace {

// A door that is on its way to its place opens the wall, too.
QPainterPath without(const QPainterPath &body, const QList<QLineF> &openings, double thickness, double post,
                     bool isRound)
{
    QPainterPath rest = body;
    const QPointF near(thickness / 2, thickness / 2);
    // The test takes a square as wide as the wall is thick, so an opening slightly off the wall
    // still counts.
    const auto isInWall = [&](QPointF at) { return body.intersects(QRectF(at - near, at + near)); };
    for (const QLineF &opening : openings) {
        // A round wall bends away from the middle of a wide door.
        const bool opens = isRound ? isInWall(opening.p1()) && isInWall(opening.p2()) : isInWall(opening.center());
        // The length is a divisor below, so an opening without any is passed over.
        if (opening.length() == 0 || !opens)
            continue;
        // The cut reaches far to both sides of the opening's line. An arc can rise above its chord
        // by half the chord: a thickness of 10 and an opening of 90 give 45 for a round wall, 20
        // for a straight one.
        const double reach = std::max(2 * thickness, isRound ? opening.length() / 2 : 0);
        const QPointF along = (opening.p2() - opening.p1()) / opening.length(), across(-along.y(), along.x());
        // Doors often end exactly where the next wall begins. Areas whose sides lie on each other are not cut reliably.
        const double apart = 0.02 - post;
        // Without a post the gap is 0.02 shorter at each end. With a post of 2 it is 1.98 longer
        // there, so the inside stops short of the door and leaves room for the line.
        const QPointF a = opening.p1() + along * apart, b = opening.p2() - along * apart;
        QPainterPath gap;
        gap.addPolygon(QPolygonF{a - across * reach, b - across * reach, b + across * reach, a + across * reach});
        gap.closeSubpath();
        rest = rest.subtracted(gap);
    }
    return rest;
}

} // namespace

FloorPlan::FloorPlan(const CDrawDoc &page, bool alsoUnprinted) : m_page(&page)
{
    QList<const CHousingObj *> walls;
    QList<QLineF> openings;
    for (const CDrawObj *object : page.GetObjects()) {
        const auto *part = dynamic_cast<const CHousingObj *>(object);
        if (!part || !part->IsShown() || !(alsoUnprinted || part->IsPrintable()))
            continue;
        // Walls without thickness on paper are not kept; for them the getters fall back to the
        // plain outline.
        if (part->GetKind() == ObjectKind::Fitting)
            openings.append(part->GetOpening());
        else if (part->GetPaperThickness() > 0)
            walls.append(part);
    }
    for (const CHousingObj *wall : std::as_const(walls)) {
        // The cap leaves an inside even under a heavy line: for a thickness of 10 and a line of 12
        // it takes 9, and the inside is 1 thick.
        const double thickness = wall->GetPaperThickness(),
                     line = wall->IsLineOn() ? std::min(wall->GetLineWidth() * UnitsPerPoint, thickness * 0.9) : 0;
        const auto isCorner = [&](QPointF end) {
            // The wall itself has to be left out, as it would find its own ends.
            return std::ranges::any_of(walls,
                                       [&](const CHousingObj *other) { return other != wall && other->EndsAt(end); });
        };
        QList<QLineF> near;
        const QRectF reach = wall->GetOutlineBounds().adjusted(-thickness, -thickness, thickness, thickness);
        for (const QLineF &opening : std::as_const(openings))
            if (reach.contains(opening.center()))
                near.append(opening);
        const bool isRound = wall->GetKindWord() == CHousingObj::Curved;
        const QPainterPath body = without(wall->MakeBody(thickness, isCorner), near, thickness, 0, isRound),
                           inside = without(wall->MakeBody(thickness - line, isCorner), near, thickness, line / 2,
                                            isRound);
        m_walls.append({wall, body, inside.toSubpathPolygons(), body.boundingRect()});
    }
}

const FloorPlan::Wall *FloorPlan::Find(const CHousingObj &wall) const
{
    const auto found = std::ranges::find_if(m_walls, [&](const Wall &w) { return w.object == &wall; });
    return found == m_walls.end() ? nullptr : &*found;
}

QPainterPath FloorPlan::GetBody(const CHousingObj &wall) const
{
    const Wall *found = Find(wall);
    return found ? found->body : wall.GetOutline();
}

QPainterPath FloorPlan::GetLines(const CHousingObj &wall) const
{
    const Wall *found = Find(wall);
    if (!found)
        return wall.GetOutline();
    QList<const Wall *> others;
    for (const Wall &other : m_walls)
        if (&other != found && other.bounds.intersects(found->bounds))
            others.append(&other);
    if (others.isEmpty())
        return found->body;
    QPainterPath lines;
    for (const QPolygonF &outline : found->body.toSubpathPolygons()) {
        QList<QPolygonF> seen; // each in one go, so that its corners are whole
        for (qsizetype i = 1; i < outline.size(); ++i) {
            const QLineF side(outline[i - 1], outline[i]);
            if (side.length() == 0)
                continue;
            // Hidden parts are fractions of the side, 0 at its start and 1 at its end.
            QList<LinePart> hidden;
            for (const Wall *other : std::as_const(others))
                hidden += PartsInside(side, other->inside, Qt::WindingFill);
            // This empty part at the end makes the loop add what is still visible after the last
            // hidden one. With 0.2 to 0.5 and 0.4 to 0.7 hidden, 0 to 0.2 and 0.7 to 1 remain.
            hidden.append({1, 1});
            std::ranges::sort(hidden, [](const LinePart &a, const LinePart &b) { return a.from < b.from; });
            double reached = 0;
            for (const LinePart &part : std::as_const(hidden)) {
                if (part.from > reached) {
                    // A new line starts after a hidden part or where the previous line did not
                    // reach this side's start; otherwise the side continues that line.
                    if (reached > 0 || seen.isEmpty() || seen.last().last() != side.p1())
                        seen.append(QPolygonF{side.pointAt(reached)});
                    seen.last().append(part.from < 1 ? side.pointAt(part.from) : side.p2());
                }
                // A part may lie within an earlier one, so the reach must never go back.
                reached = std::max(reached, part.to);
            }
        }
        // The outline's first point may lie in the middle of a visible line. The last line then
        // takes over the first, without the point they share.
        if (seen.size() > 1 && seen.last().last() == seen.first().first())
            seen.last() += seen.takeFirst().mid(1);
        for (const QPolygonF &line : std::as_const(seen))
            lines.addPolygon(line);
    }
    return lines;
}
