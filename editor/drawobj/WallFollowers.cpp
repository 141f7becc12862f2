#include "editor/drawobj/WallFollowers.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"

#include <cmath>

namespace {

double awayFrom(const QLineF &side, QPointF at)
{
    const double length = side.length();
    if (length == 0)
        return QLineF(side.p1(), at).length();
    const QPointF along = (side.p2() - side.p1()) / length;
    const double place = std::clamp(QPointF::dotProduct(at - side.p1(), along), 0.0, length);
    return QLineF(side.p1() + along * place, at).length();
}

qsizetype nearestSide(const QList<QLineF> &sides, QPointF at)
{
    const auto nearest = std::min_element(sides.begin(), sides.end(), [at](const QLineF &a, const QLineF &b) {
        return awayFrom(a, at) < awayFrom(b, at);
    });
    return nearest - sides.begin();
}

// The same place on a side that was moved or turned. Where only one end was moved, what stood on it stays as far from
// the other one; but what is nearer to an end than that stays there. Without a distance, it stands in the middle.
QPointF placeOn(const QLineF &now, const QLineF &before, QPointF at, double near = -1)
{
    const double length = before.length();
    if (length == 0 || now.length() == 0)
        return at + now.p1() - before.p1();
    near = std::min(near, length / 2);
    const QPointF along = (before.p2() - before.p1()) / length, alongNow = (now.p2() - now.p1()) / now.length();
    const QPointF across(along.y(), -along.x()), acrossNow(alongNow.y(), -alongNow.x());
    const double place = QPointF::dotProduct(at - before.p1(), along),
                 beside = near < 0 ? 0 : QPointF::dotProduct(at - before.p1(), across);
    const bool atStart = place <= near, atEnd = !atStart && place >= length - near && near >= 0;
    const double from = atStart || (!atEnd && now.p1() == before.p1()) ? place
                        : atEnd || now.p2() == before.p2()             ? now.length() - length + place
                                                                       : place * now.length() / length;
    return now.p1() + alongNow * from + acrossNow * beside;
}

QList<QLineF> sidesOf(const CHousingObj &wall)
{
    QList<QLineF> sides;
    const QPainterPath middle = wall.GetMiddleLine();
    if (wall.GetKindWord() == CHousingObj::Curved && middle.length() > 0) {
        constexpr int pieces = 64; // however it is bent
        for (int i = 0; i < pieces; ++i)
            sides.append({middle.pointAtPercent(double(i) / pieces), middle.pointAtPercent(double(i + 1) / pieces)});
        return sides;
    }
    for (const QPolygonF &line : middle.toSubpathPolygons())
        for (qsizetype i = 1; i < line.size(); ++i)
            sides.append({line[i - 1], line[i]});
    return sides;
}

bool holds(const CDrawObj *object, const QLineF &opening)
{
    const auto *wall = dynamic_cast<const CHousingObj *>(object);
    const QList<QLineF> sides = wall && wall->GetPaperThickness() > 0 ? sidesOf(*wall) : QList<QLineF>();
    if (sides.isEmpty())
        return false;
    const QLineF &side = sides[nearestSide(sides, opening.center())];
    const double turned = std::fmod(std::abs(opening.angleTo(side)), 180);
    constexpr double parallel = 3; // degrees
    return awayFrom(side, opening.center()) <= wall->GetPaperThickness() / 2 &&
           std::min(turned, 180 - turned) <= parallel;
}

// A door stays in its own wall while another one passes it.
quint16 wallOf(CHousingObj &door)
{
    const CDrawDoc &page = *door.GetDocument();
    const QLineF opening = door.GetOpening();
    if (!holds(page.FindObject(door.GetWallId()), opening)) {
        const CDrawObjList &objects = page.GetObjects();
        const auto wall = std::find_if(objects.begin(), objects.end(),
                                       [&](const CDrawObj *object) { return holds(object, opening); });
        door.SetWallId(wall == objects.end() ? NoObject : quint16((*wall)->GetId()));
    }
    return door.GetWallId();
}

} // namespace

QList<CHousingObj *> OpeningsOf(const CHousingObj &wall)
{
    QList<CHousingObj *> openings;
    for (CDrawObj *object : wall.GetDocument() ? wall.GetDocument()->GetObjects() : CDrawObjList())
        if (auto *door = object->GetKind() == ObjectKind::Fitting ? dynamic_cast<CHousingObj *>(object) : nullptr;
            door && wallOf(*door) == wall.GetId())
            openings.append(door);
    return openings;
}

WallFollowers::WallFollowers(CHousingObj &wall, const EditHost *view) : m_wall(wall)
{
    if (!wall.GetDocument() || wall.GetPaperThickness() <= 0)
        return;
    m_before = sidesOf(wall);
    const CDrawObj *group = wall.IsGrouped() ? wall.GetTopGroup() : nullptr; // in an open one, a wall moves alone
    const auto movesItself = [&](const CDrawObj *object) {
        return (view && view->IsSelected(object)) || (group && object->GetTopGroup() == group);
    };
    QList<int> taken{wall.GetId()};
    for (CHousingObj *opening : OpeningsOf(wall)) {
        taken += opening->GetId();
        const QPointF at = opening->GetOpening().center();
        if (!movesItself(opening))
            m_openings.push_back({opening, nearestSide(m_before, at), at});
    }
    for (CDrawObj *object : wall.GetDocument()->GetObjects()) {
        auto *line = dynamic_cast<CMeasureLine *>(object);
        for (size_t i = 0; line && !movesItself(line) && i < line->GetPoints().size(); ++i)
            if (const CMeasureLine::Point &point = line->GetPoints()[i]; taken.contains(point.objectId))
                m_points.push_back({line, i, nearestSide(m_before, point.at), point.at});
    }
}

WallFollowers::~WallFollowers()
{
    const QList<QLineF> now = m_openings.empty() && m_points.empty() ? QList<QLineF>() : sidesOf(m_wall);
    if (now.size() != m_before.size() || now == m_before)
        return;
    for (const auto &[opening, side, at] : m_openings) {
        opening->Invalidate();
        opening->TurnTo(opening->GetAngle() + now[side].angleTo(m_before[side]), nullptr);
        const QPointF way = placeOn(now[side], m_before[side], at) - opening->GetOpening().center();
        opening->SetPosition(opening->GetPositionRef().translated(way.toPoint()));
        opening->Invalidate();
        opening->SetDocModified();
    }
    const auto follows = [this](const CMeasureLine *line, size_t point) {
        return std::any_of(m_points.begin(), m_points.end(),
                           [&](const MeasuredPoint &one) { return one.line == line && one.point == point; });
    };
    for (const auto &[line, index, side, at] : m_points) {
        std::vector<CMeasureLine::Point> points = line->GetPoints();
        const QPoint way = points.size() > 1 ? points[1].at - points[0].at : QPoint();
        points[index].at = placeOn(now[side], m_before[side], at, m_wall.GetPaperThickness()).toPoint();
        // The first two tell the direction. When only one of them moves, what was measured level or upright stays so.
        const bool turns = index < 2 && !follows(line, 1 - index);
        if (turns && way.y() == 0 && points[1].at.x() != points[0].at.x())
            points[1].at.setY(points[0].at.y());
        else if (turns && way.x() == 0 && points[1].at.y() != points[0].at.y())
            points[1].at.setX(points[0].at.x());
        for (CMeasureLine::Point &point : points)
            point.givenLength = 0; // lengths of the former place
        line->Invalidate();
        line->SetPoints(std::move(points));
        line->Invalidate();
        line->SetDocModified();
    }
}
