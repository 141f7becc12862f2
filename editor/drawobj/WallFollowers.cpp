/*
 * Compares the objects of a page with those before a change and takes doors, windows and measured
 * points along with what they lie on. FollowWalls runs the steps in order: changed walls give a
 * Way, which pairs their old sides with the new ones; doors are led by these and add Ways of their
 * own; measured simple shapes add theirs; then measure lines move their points by the Way of the
 * object that a point names. Places are reckoned from the former objects, so that repeated calls
 * within one change do not add up.
 */
#include "editor/drawobj/WallFollowers.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "platform/Each.h"
#include "platform/Geometry.h"

#include <cmath>

namespace {

// Distance to the side itself, not to its endless line: the foot of the perpendicular is clamped
// to the ends. For a side from (0, 0) to (10, 0) and the point (13, 4), place is 13, clamped to
// 10, and the distance is 5.
double awayFrom(const QLineF &side, QPointF at)
{
    const double length = side.length();
    if (length == 0)
        return QLineF(side.p1(), at).length();
    const QPointF along = (side.p2() - side.p1()) / length;
    const double place = std::clamp(QPointF::dotProduct(at - side.p1(), along), 0.0, length);
    return QLineF(side.p1() + along * place, at).length();
}

// The first one wins a tie. An empty list gives 0, so callers that use the index need at least one
// side.
qsizetype nearestSide(const QList<QLineF> &sides, QPointF at)
{
    const auto nearest = std::min_element(sides.begin(), sides.end(), [at](const QLineF &a, const QLineF &b) {
        return awayFrom(a, at) < awayFrom(b, at);
    });
    return nearest - sides.begin();
}

// The middle must lie in the widened bounds, the opening must be parallel to the nearest side, and
// it must lie within the thickness there. The bounds come first, as they spare the sides of walls
// far away.
bool holds(const CHousingObj &wall, const QLineF &opening)
{
    const double thickness = wall.GetPaperThickness();
    if (!wall.GetOutlineBounds().adjusted(-thickness, -thickness, thickness, thickness).contains(opening.center()))
        return false;
    const QList<QLineF> sides = wall.GetSides();
    const QLineF &side = sides[nearestSide(sides, opening.center())];
    // The opening may run either way along the side: 358 degrees becomes 178 here, and min(178, 2)
    // is 2, which is within the 3 degrees.
    const double turned = std::fmod(std::abs(opening.angleTo(side)), 180);
    constexpr double parallel = 3; // degrees
    const auto isInWall = [&](QPointF at) { return IsInWall(sides[nearestSide(sides, at)], thickness, at); };
    const bool isRound = wall.GetKindWord() == CHousingObj::Curved; // which bends away from the middle of a wide door
    return std::min(turned, 180 - turned) <= parallel &&
           (isRound ? isInWall(opening.p1()) && isInWall(opening.p2()) : isInWall(opening.center()));
}

// Only a thickness above zero makes a wall here. The order of the objects is kept, and it decides
// in wallOf which wall gets a door that two of them could hold.
QList<CHousingObj *> wallsAmong(const CDrawObjList &objects)
{
    QList<CHousingObj *> walls;
    for (CDrawObj *object : objects)
        if (auto *wall = dynamic_cast<CHousingObj *>(object); wall && wall->GetPaperThickness() > 0)
            walls.append(wall);
    return walls;
}

CHousingObj *asOpening(CDrawObj *object)
{
    return object && object->GetKind() == ObjectKind::Fitting ? dynamic_cast<CHousingObj *>(object) : nullptr;
}

// A door stays in its own wall while another one passes it.
quint16 wallOf(CHousingObj &door, const QList<CHousingObj *> &walls)
{
    const QLineF opening = door.GetOpening();
    const auto isOwn = [&](const CHousingObj *wall) { return wall->GetId() == door.GetWallId(); };
    const auto own = std::find_if(walls.begin(), walls.end(), isOwn);
    // This writes as well as reads: the door gets another wall id when its own wall is gone or
    // holds it no longer, and NoObject when no wall does. WallOf and OpeningsOf come through here,
    // too.
    if (own == walls.end() || !holds(**own, opening)) {
        const auto wall = std::find_if(walls.begin(), walls.end(), [&](const auto *w) { return holds(*w, opening); });
        door.SetWallId(wall == walls.end() ? NoObject : (*wall)->GetId());
    }
    return door.GetWallId();
}

// The place runs along the side from p1; beside is the distance across it, towards (dy, -dx). On a
// side from (0, 0) to (10, 0), place 4 and beside 2 give (4, -2). The side must have a length,
// since it is divided by.
QPointF pointOn(const QLineF &side, double place, double beside)
{
    const QPointF along = (side.p2() - side.p1()) / side.length();
    return side.p1() + along * place + QPointF(along.y(), -along.x()) * beside;
}

// The way of a wall or a door, and of what lies on it.
struct Way
{
    const CDrawObj *object; // as it is now
    double thickness;
    // Side i of before has become side i of now, so both lists must have the same size; whoever
    // makes a Way sees to that.
    QList<QLineF> before, now;
    bool inProportion; // as with its plan, which leads its doors, too
    bool mirrored = false, otherThickness = false, isRound = false;

    // A closed group moves all its members itself; in an open one, a wall moves alone.
    bool IsSharedBy(const CDrawObj &other) const
    {
        return object->IsGrouped() && object->GetTopGroup() == other.GetTopGroup();
    }

    // Where only one end was moved, what stood on a side stays as far from the other one; but what is nearer to an end
    // than that stays there.
    double Along(qsizetype side, double place, double near) const
    {
        // Needs a side that had a length, as it is divided by; both Lead methods turn back before
        // that. If a side of 100 gets 30 longer at p2, place 40 stays 40. If it grows at p1, 40
        // becomes 70, still 60 from p2. If both ends moved, it becomes 52. With near 5, place 98
        // goes with the end p2 to 128.
        const QLineF &was = before[side], &is = now[side];
        const double length = was.length(), longer = is.length() - length;
        constexpr double settles = 0.5;
        // How far the new side leans away from the old direction. A side that was only turned
        // leans, too, but has kept its length, so the proportion is 1 and the place stays.
        const double aslant = QPointF::dotProduct(is.p2() - is.p1(), QPointF(was.dy(), -was.dx())) / length;
        if (inProportion || std::abs(aslant) > settles) // so that a corner and then the other one may be pulled
            return place * is.length() / length;
        near = std::min(near, length / 2);
        const QPointF along = length > 0 ? (was.p2() - was.p1()) / length : QPointF();
        const auto stays = [&](QPointF now, QPointF before) { // however far it was moved sideways
            return std::abs(QPointF::dotProduct(now - before, along)) < 0.5;
        };
        if (place <= near || (place < length - near && stays(is.p1(), was.p1())))
            return place;
        return place >= length - near || stays(is.p2(), was.p2()) ? place + longer : place * is.length() / length;
    }

    bool IsTurned() const
    {
        // The first side speaks for all of them. An angle of 359.995 degrees counts as 0.005 and
        // so as not turned.
        const double turned = before.isEmpty() ? 0 : before.first().angleTo(now.first());
        return std::min(turned, 360 - turned) > 0.01;
    }

    // Mirrored or turned where it stands, it may have a corner there as before.
    bool KeepsCorner(QPointF at) const
    {
        const auto middle = [](const QList<QLineF> &sides) {
            QPolygonF corners;
            for (const QLineF &side : sides)
                corners << side.p1() << side.p2();
            return corners.boundingRect().center();
        };
        constexpr double rounded = 1;
        // Both are asked for: the middle has hardly moved, and one of the present sides ends at
        // the point. A box pulled 10 wider at one end has its middle moved by 5 and fails.
        return QLineF(middle(before), middle(now)).length() < rounded &&
               std::ranges::any_of(now, [at](const QLineF &side) {
                   return std::min(QLineF(side.p1(), at).length(), QLineF(side.p2(), at).length()) < rounded;
               });
    }

    // Splits the point into a place along the nearest former side and a distance beside it, and
    // puts both together on the new side. In proportion, with a side from (0, 0)-(100, 0) to (0,
    // 50)-(200, 50), the point (25, -5) has place 25 and beside 5; these become 50 and 10, which
    // gives (50, 40).
    QPointF Lead(QPointF at) const
    {
        const qsizetype side = nearestSide(before, at);
        const QLineF &was = before[side], &is = now[side];
        // A side without length has no direction to go by; the point then moves as p1 did.
        if (was.length() == 0 || is.length() == 0)
            return at + is.p1() - was.p1();
        const QPointF along = (was.p2() - was.p1()) / was.length(), from = at - was.p1();
        const double beside = QPointF::dotProduct(from, QPointF(along.y(), -along.x())) * (mirrored ? -1 : 1) *
                              (inProportion ? is.length() / was.length() : 1);
        return pointOn(is, Along(side, QPointF::dotProduct(from, along), thickness), beside);
    }

    // Leads the middle of a door. Unlike a point, it keeps no distance from the side, except on a
    // round wall: it is put right on the line.
    void Lead(CHousingObj &door, const CHousingObj &former) const
    {
        const QLineF opening = former.GetOpening();
        const qsizetype side = nearestSide(before, opening.center());
        const QLineF &was = before[side], &is = now[side];
        const double length = was.length(), width = opening.length();
        if (length == 0 || is.length() == 0)
            return;
        const QPointF along = (was.p2() - was.p1()) / length, from = opening.center() - was.p1();
        // With -1 as near, the rule for points close to an end is off: the middle of a door does
        // not cling to a corner.
        double place = Along(side, QPointF::dotProduct(from, along), -1), beside = 0;
        // Otherwise the door is kept off the corners only when its side became shorter or was too
        // short for it before. One that stands close to a corner thus does not jump when the wall
        // is merely moved.
        if (isRound) // its sides are short
            beside = QPointF::dotProduct(from, QPointF(along.y(), -along.x())) * (mirrored ? -1 : 1);
        else if (is.length() < length - 0.01 || width > length)
            place = PlaceInSide(place, width, is.length(), thickness);
        door.Invalidate();
        door.TurnWithWall(former, was, is, mirrored);
        // Comes after the turning, so that the point reckoned here is the one that counts.
        door.PutOpeningAt(pointOn(is, place, beside));
        door.Invalidate();
        door.SetDocModified();
    }
};

using Ways = QHash<quint16, Way>; // by the ids of what has moved

Ways waysOfWalls(const QList<CHousingObj *> &walls, const CDrawDoc &page, const QSet<quint16> &moved)
{
    Ways ways;
    for (const CHousingObj *wall : walls) {
        const auto *now = dynamic_cast<const CHousingObj *>(page.FindObject(wall->GetId()));
        // A wall that stands as before still gets a Way when it had been away during this change:
        // what followed it has to come back, too.
        if (!now || (now->StandsAs(*wall) && !moved.contains(wall->GetId())))
            continue;
        const Way way{now,
                      now->GetPaperThickness(),
                      wall->GetSides(),
                      now->GetSides(),
                      now->GetScaleDenominator() != wall->GetScaleDenominator(),
                      now->IsMirrored() != wall->IsMirrored(),
                      now->GetPaperThickness() != wall->GetPaperThickness(),
                      wall->GetKindWord() == CHousingObj::Curved};
        // Sides are paired by their index, so a wall that has another number of them now leads
        // nothing.
        if (way.before.size() == way.now.size())
            ways.insert(wall->GetId(), way);
    }
    return ways;
}

// A plan that is pasted is as it was copied.
bool cameWithWall(CHousingObj &door, const QList<CHousingObj *> &formerWalls)
{
    // True when the wall that holds the door now was not there before the change: both are new,
    // and the door is not fitted again.
    const quint16 wall = wallOf(door, wallsAmong(door.GetDocument()->GetObjects()));
    return wall != NoObject && std::none_of(formerWalls.begin(), formerWalls.end(),
                                            [=](const CHousingObj *former) { return former->GetId() == wall; });
}

// Begins with the Ways of the walls and adds those of the doors that moved or whose wall did, so
// that measured points can follow a door as they follow a wall.
Ways followDoors(const CDrawObjList &before, const CDrawDoc &page, const QSet<quint16> &moved, bool finished)
{
    const QList<CHousingObj *> walls = wallsAmong(before);
    Ways ways = waysOfWalls(walls, page, moved);
    QHash<quint16, CHousingObj *> formerDoors;
    for (CDrawObj *object : before)
        if (CHousingObj *door = asOpening(object))
            formerDoors.insert(door->GetId(), door);
    for (CDrawObj *object : page.GetObjects()) {
        CHousingObj *door = asOpening(object), *former = door ? formerDoors.value(door->GetId()) : nullptr;
        if (!door)
            continue;
        if (!former) {
            if (finished && !door->IsGrouped() && !cameWithWall(*door, walls))
                door->JoinWall();
            continue;
        }
        const auto hasOtherScale = [&] { return door->GetScaleDenominator() != former->GetScaleDenominator(); };
        const bool stands = door->StandsAs(*former), wentWithPlan = hasOtherScale();
        // Sought with the former door among the former walls. At its present place, a door would
        // lose its wall as soon as that one moved on without it.
        if (!ways.isEmpty() || !stands)
            door->SetWallId(wallOf(*former, walls));
        const auto found = ways.constFind(door->GetWallId());
        // A copy, since the insert at the end of the loop may rearrange the table and leave a
        // pointer into it dangling.
        const std::optional<Way> wall = found == ways.cend() ? std::nullopt : std::optional(*found);
        if (!wall && stands && !moved.contains(door->GetId()))
            continue;
        // In a shared closed group or with a new scale, the door has already been moved along and
        // would go twice.
        if (wall && !wall->IsSharedBy(*door) && !wentWithPlan)
            wall->Lead(*door, *former);
        if (finished && !wentWithPlan && (wall ? wall->otherThickness : !stands && !door->IsGrouped()))
            door->JoinWall();
        const QLineF was = former->GetOpening(), is = door->GetOpening();
        // Where the first end should be now. If the second end is nearer to it, the ends have
        // changed places and are swapped back for the Way: an opening from (0, 0)-(10, 0) that now
        // runs (10, 0)-(0, 0) is entered as before, and a point measured at the left post stays
        // there.
        const QPointF post = wall ? wall->Lead(was.p1()) : was.p1() + is.center() - was.center();
        const bool turned = QLineF(post, is.p1()).length() > QLineF(post, is.p2()).length(); // it opens another way
        ways.insert(
            door->GetId(),
            {door, 0, {was}, {turned ? QLineF(is.p2(), is.p1()) : is}, hasOtherScale(), wall && wall->mirrored});
    }
    return ways;
}

void followMeasures(const CMeasureLine &former, CMeasureLine &line, const Ways &ways)
{
    std::vector<CMeasureLine::Point> points = line.GetPoints();
    const std::vector<CMeasureLine::Point> &before = former.GetPoints();
    // The first two points are used below, and points are paired by index, so another number of
    // them cannot be followed.
    if (points.size() < 2 || points.size() != before.size())
        return;
    std::vector<const Way *> followed(points.size());
    for (size_t i = 0; i < points.size(); ++i) {
        // The test for -1 comes before the cast, which would make it 65535 and look like an id.
        const auto way = before[i].objectId == -1 ? ways.cend() : ways.constFind(quint16(before[i].objectId));
        // A null entry stays for a point that does not follow: its object stands, moves it with a
        // common group, or is no longer the same one.
        if (way != ways.cend() && !way->IsSharedBy(line) && points[i].objectId == before[i].objectId)
            followed[i] = &*way;
    }
    // Only when some point stands still may the others keep their corners; if all of them follow,
    // the line goes as a whole.
    const bool isHeld = std::ranges::count(followed, nullptr) > 0; // by what stands
    for (size_t i = 0; i < points.size(); ++i)
        if (isHeld && followed[i] && points[i].at == before[i].at && followed[i]->KeepsCorner(points[i].GetSpot())) {
            followed[i] = nullptr;
        } else if (followed[i]) {
            points[i].at = followed[i]->Lead(before[i].at);
            // The spot is led on its own and the difference taken, because aside has to turn with
            // the side that it belongs to.
            points[i].aside = followed[i]->Lead(before[i].GetSpot()) - points[i].at;
        }
    // The first two tell the direction. What was measured level or upright stays so, unless all of it was turned.
    const QPointF was = before[1].at - before[0].at;
    constexpr double level = 0.5;
    const bool bothMove = followed[0] && followed[1];
    if (bothMove ? !followed[0]->IsTurned() && !followed[1]->IsTurned() : followed[0] || followed[1]) {
        const QPointF spot = points[1].GetSpot();
        points[1].at = spot;
        // From (0, 0) to (100, 0.2) counts as level. If the second spot is now (120, 30), at
        // becomes (120, 0) and aside (0, 30), so the spot itself stays. Where x is the same,
        // levelling would put both points on one place, so it is left out.
        if (std::abs(was.y()) < level && points[1].at.x() != points[0].at.x())
            points[1].at.setY(points[0].at.y());
        else if (std::abs(was.x()) < level && points[1].at.y() != points[0].at.y())
            points[1].at.setX(points[0].at.x());
        points[1].aside = spot - points[1].at;
    }
    if (points == line.GetPoints())
        return;
    for (CMeasureLine::Point &point : points)
        point.givenLength = 0; // lengths of the former place
    // The lines stay on their side of the wall; a mirrored one takes them to the other side of the measured points.
    CMeasureLine::Measures measures = line.GetMeasures();
    // If not both points were led, the side changes when one has passed the other: was (100, 0)
    // and now (-20, 0) give -2000.
    const bool otherSide = bothMove ? followed[0]->mirrored && followed[1]->mirrored
                                    : QPointF::dotProduct(was, points[1].at - points[0].at) < 0;
    // Taken from the former line, so that a second call in the same change does not turn it back.
    measures.side = otherSide ? !former.GetMeasures().side : former.GetMeasures().side;
    line.Invalidate();
    line.SetMeasures(measures);
    line.SetPoints(std::move(points));
    line.Invalidate();
    line.SetDocModified();
}

// The sign of the area tells the sense of rotation. The square (0, 0), (1, 0), (1, 1), (0, 1)
// gives 0 + 1 + 1 + 0 = 2; run through backwards, it gives -2.
bool turnsRight(const QList<QLineF> &sides)
{
    double area = 0;
    for (const QLineF &side : sides)
        area += side.x1() * side.y2() - side.x2() * side.y1();
    return area > 0;
}

// Each where it came from: the outline of a mirrored box begins in the same corner as before.
QList<QLineF> sidesSince(const CDrawObj &former, const CDrawObj &now)
{
    // Only what differs counts: a box that was mirrored before and still is comes out as not
    // mirrored.
    const Mirrors mirrored = former.GetMirrors() ^ now.GetMirrors();
    if (!mirrored)
        return SidesOf(now.GetOutline());
    const QPointF middle = former.GetExactPlace().center(), way = now.GetExactPlace().center() - middle;
    const QTransform flip = About(middle, QTransform::fromScale(mirrored.testFlag(Mirror::Horizontal) ? -1 : 1,
                                                                mirrored.testFlag(Mirror::Vertical) ? -1 : 1));
    // Read from left to right: out of the former transform, flipped about the middle, moved by the
    // way of the middle, into the present transform. The sides keep their former number and order,
    // which the pairing by index needs.
    const QTransform all = former.GetTransform().inverted() * flip * QTransform::fromTranslate(way.x(), way.y()) *
                           now.GetTransform();
    return Each<QList<QLineF>>(SidesOf(former.GetOutline()), [&](const QLineF &side) { return all.map(side); });
}

// What was drawn with simple shapes: cupboards, kitchens. Pictures are plans, on which much is measured that is not
// theirs.
void addMeasuredShapes(const CDrawObjList &before, const CDrawDoc &page, const QSet<quint16> &moved, Ways &ways)
{
    QSet<int> measured;
    for (const CDrawObj *object : before)
        if (const auto *line = dynamic_cast<const CMeasureLine *>(object))
            for (const CMeasureLine::Point &point : line->GetPoints())
                measured.insert(point.objectId);
    for (const CDrawObj *former : before) {
        const quint16 id = former->GetId();
        // Only what a measure line names needs a Way, and walls or doors that have one keep it.
        const CDrawObj *now = measured.contains(id) && !ways.contains(id) ? page.FindObject(id) : nullptr;
        if (!now || former->GetClasses() || former->GetKind() != now->GetKind())
            continue;
        // In proportion: a point at a quarter of a side stays at a quarter, however the shape is
        // stretched.
        Way way{now, 0, SidesOf(former->GetOutline()), sidesSince(*former, *now), true};
        way.mirrored = turnsRight(way.before) != turnsRight(way.now);
        if (way.before.size() == way.now.size() && (way.before != way.now || moved.contains(id)))
            ways.insert(id, way);
    }
}

// What was measured is gone: nothing that gets its number later is meant. A wall that is drawn anew takes its place.
void forgetWhatWent(const CDrawObjList &before, const CDrawDoc &page)
{
    // Once those known before are struck out, only walls that are new to the page remain.
    QList<CHousingObj *> added = wallsAmong(page.GetObjects());
    for (const CDrawObj *former : before)
        added.removeOne(page.FindObject(former->GetId()));
    for (CDrawObj *object : page.GetObjects()) {
        auto *line = dynamic_cast<CMeasureLine *>(object);
        std::vector<CMeasureLine::Point> points = line ? line->GetPoints() : std::vector<CMeasureLine::Point>();
        for (CMeasureLine::Point &point : points)
            if (!page.FindObject(quint16(point.objectId))) {
                const auto there = std::ranges::find_if(
                    added, [&](const CHousingObj *wall) { return wall->GetCornerAt(point.GetSpot()).has_value(); });
                point.objectId = there == added.end() ? -1 : (*there)->GetId();
            }
        if (line && points != line->GetPoints())
            line->SetPoints(std::move(points));
    }
}

} // namespace

// Curves come out as many short straight sides, and no side joins one part to the next. A closed
// rectangle has five points and gives four sides.
QList<QLineF> SidesOf(const QPainterPath &line)
{
    QList<QLineF> sides;
    for (const QPolygonF &part : line.toSubpathPolygons())
        for (qsizetype i = 1; i < part.size(); ++i)
            sides.append({part[i - 1], part[i]});
    return sides;
}

bool LiesOn(const CDrawObj &object, QPointF at)
{
    const auto *part = dynamic_cast<const CHousingObj *>(&object);
    const double thickness = part ? part->GetPaperThickness() : 0;
    const QList<QLineF> sides = thickness > 0                             ? part->GetSides()
                                : object.GetKind() == ObjectKind::Fitting ? QList{part->GetOpening()}
                                                                          : SidesOf(object.GetOutline());
    constexpr double near = 3;
    // Thin things can still be hit: a thickness of 4 gives max(2, 3) = 3, one of 10 gives 5.
    return !sides.isEmpty() && awayFrom(sides[nearestSide(sides, at)], at) <= std::max(thickness / 2, near);
}

bool IsInWall(const QLineF &side, double thickness, QPointF at)
{
    return awayFrom(side, at) <= thickness / 2;
}

double PlaceInSide(double middle, double width, double length, double thickness)
{
    // With length 100, width 20 and thickness 10, nearest is 15: a middle at 5 goes to 15, one at
    // 95 to 85. With length 25 there is no room, and it stands at 12.5. That test also keeps the
    // lower bound of clamp from passing the upper one, which is not allowed.
    const double nearest = (thickness + width) / 2;
    return nearest * 2 > length ? length / 2 : std::clamp(middle, nearest, length - nearest);
}

quint16 WallOf(CDrawObj &object, const CDrawObjList &objects)
{
    CHousingObj *door = asOpening(&object);
    return door ? wallOf(*door, wallsAmong(objects)) : NoObject;
}

QList<CHousingObj *> OpeningsOf(const CHousingObj &wall)
{
    const CDrawObjList objects = wall.GetDocument() ? wall.GetDocument()->GetObjects() : CDrawObjList();
    const QList<CHousingObj *> walls = wallsAmong(objects);
    QList<CHousingObj *> openings;
    // Each door is asked where it stands now; its stored wall id alone is not enough.
    for (CDrawObj *object : objects)
        if (CHousingObj *door = asOpening(object); door && wallOf(*door, walls) == wall.GetId())
            openings.append(door);
    return openings;
}

void FollowWalls(const CDrawObjList &before, const CDrawDoc &page, QSet<quint16> &moved, bool finished)
{
    // Doors come before shapes, which skip ids that have a Way, and lines come last, as they need
    // all Ways.
    Ways ways = followDoors(before, page, moved, finished);
    addMeasuredShapes(before, page, moved, ways);
    for (const CDrawObj *object : ways.isEmpty() ? CDrawObjList() : before)
        if (const auto *former = dynamic_cast<const CMeasureLine *>(object))
            if (auto *line = dynamic_cast<CMeasureLine *>(page.FindObject(former->GetId())))
                followMeasures(*former, *line, ways);
    // Kept for the next call: what has then returned to its place looks unmoved, and only this set
    // makes its followers return as well.
    for (auto way = ways.keyBegin(); way != ways.keyEnd(); ++way)
        moved.insert(*way);
    // Not earlier: a point whose id was replaced is no longer followed.
    if (finished)
        forgetWhatWent(before, page);
}
