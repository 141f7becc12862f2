#include "editor/drawobj/FloorPlan.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/HousingObj.h"

#include <algorithm>

namespace {

// A door that is on its way to its place opens the wall, too.
QPainterPath without(const QPainterPath &body, const QList<QLineF> &openings, double thickness, double post)
{
    QPainterPath rest = body;
    const double reach = 2 * thickness;
    const QPointF near(thickness / 2, thickness / 2);
    for (const QLineF &opening : openings) {
        if (opening.length() == 0 || !body.intersects(QRectF(opening.center() - near, opening.center() + near)))
            continue;
        const QPointF along = (opening.p2() - opening.p1()) / opening.length(), across(-along.y(), along.x());
        const QPointF a = opening.p1() - along * post, b = opening.p2() + along * post;
        QPainterPath gap;
        gap.addPolygon(QPolygonF{a - across * reach, b - across * reach, b + across * reach, a + across * reach});
        gap.closeSubpath();
        rest = rest.subtracted(gap);
    }
    return rest;
}

} // namespace

FloorPlan::FloorPlan(const CDrawDoc &page) : m_page(&page)
{
    QList<const CHousingObj *> walls;
    QList<QLineF> openings;
    for (const CDrawObj *object : page.GetObjects()) {
        const auto *part = dynamic_cast<const CHousingObj *>(object);
        if (!part || !part->IsShown())
            continue;
        if (part->GetKind() == ObjectKind::Fitting)
            openings.append(part->GetOpening());
        else if (part->GetPaperThickness() > 0)
            walls.append(part);
    }
    for (const CHousingObj *wall : std::as_const(walls)) {
        const double thickness = wall->GetPaperThickness(),
                     line = wall->IsLineOn() ? std::min(wall->GetLineWidth() * UnitsPerPoint, thickness * 0.9) : 0;
        const auto isCorner = [&](QPointF end) {
            return std::any_of(walls.begin(), walls.end(),
                               [&](const CHousingObj *other) { return other != wall && other->EndsAt(end); });
        };
        QList<QLineF> near;
        const QRectF reach = wall->GetOutlineBounds().adjusted(-thickness, -thickness, thickness, thickness);
        for (const QLineF &opening : std::as_const(openings))
            if (reach.contains(opening.center()))
                near.append(opening);
        m_walls.append({wall, without(wall->MakeBody(thickness, isCorner), near, thickness, 0),
                        without(wall->MakeBody(thickness - line, isCorner), near, thickness, line / 2)});
    }
}

const FloorPlan::Wall *FloorPlan::Find(const CHousingObj &wall) const
{
    const auto found = std::find_if(m_walls.begin(), m_walls.end(), [&](const Wall &w) { return w.object == &wall; });
    return found == m_walls.end() ? nullptr : &*found;
}

QPainterPath FloorPlan::GetBody(const CHousingObj &wall) const
{
    const Wall *found = Find(wall);
    return found ? found->body : wall.GetOutline();
}

QPainterPath FloorPlan::GetCovered(const CHousingObj &wall) const
{
    QPainterPath covered;
    const Wall *found = Find(wall);
    if (!found)
        return covered;
    const QRectF bounds = found->body.boundingRect();
    for (const Wall &other : m_walls)
        if (&other != found && other.inside.boundingRect().intersects(bounds))
            covered = covered.united(other.inside);
    return covered;
}
