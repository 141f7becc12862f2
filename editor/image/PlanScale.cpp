#include "editor/image/PlanScale.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/WallFollowers.h"
#include "editor/image/MetaObj.h"
#include "platform/Geometry.h"

#include <cmath>
#include <limits>

namespace {

constexpr int besidePlan = 50; // walls on the edge of a picture
constexpr double onEdge = 5;   // and points of it
constexpr double near = 3;     // what stands may settle

QRectF spot(QPointF at)
{
    return {at, QSizeF(0, 0)};
}

double distance(const QRectF &box, const QRectF &place)
{
    return std::hypot(std::max({box.left() - place.right(), place.left() - box.right(), 0.0}),
                      std::max({box.top() - place.bottom(), place.top() - box.bottom(), 0.0}));
}

bool isPlanPicture(const CDrawObj *object)
{
    return object->IsImage() && object->KeepsForm();
}

double areaOf(const QRectF &box)
{
    return box.width() * box.height();
}

// The frame of a sheet, or something else as large as it is: there are no walls in it.
bool isSheet(const CDrawObj *object)
{
    return isPlanPicture(object) && object->GetPlanScale().value_or(100) < 2;
}

double scaleOf(const CDrawObj &plan)
{
    return plan.GetPlanScale().value_or(plan.GetScaleDenominator());
}

// The nearest plan counts, a picture before the walls on it, and these before other shapes. Where several lie on each
// other, it is one with room for what lies there, the most detailed, and the innermost. from: where that is seen from.
const CDrawObj *planAround(const CDrawObjList &objects, const QRectF &place, const QRectF &from, double reach,
                           const auto &counts)
{
    const CDrawObj *found = nullptr;
    constexpr double any = std::numeric_limits<double>::infinity();
    std::tuple nearest(reach, true, 2, any, any);
    for (const CDrawObj *object : objects) {
        const QRectF box = object->GetOutlineBounds();
        const bool isTooSmall = place.width() > box.width() + besidePlan || place.height() > box.height() + besidePlan;
        const std::tuple away(std::max(distance(box, from) - onEdge, 0.0), isTooSmall,
                              object->IsImage()          ? 0
                              : object->HasExactPoints() ? 1
                                                         : 2,
                              std::round(scaleOf(*object)), areaOf(box));
        if (away <= nearest && object->IsShown() && counts(object)) {
            found = object;
            nearest = away;
        }
    }
    return found;
}

std::optional<double> scaleAmong(const CDrawObjList &objects, const QRectF &place, const QRectF &from, double reach,
                                 const auto &counts)
{
    const CDrawObj *plan = planAround(objects, place, from, reach, [&](const CDrawObj *object) {
        return (isPlanPicture(object) || IsDrawnPlan(object)) && counts(object);
    });
    return !plan                 ? std::nullopt
           : isPlanPicture(plan) ? plan->GetPlanScale()
                                 : std::optional(plan->GetScaleDenominator());
}

std::optional<double> scaleAround(const CDrawDoc &page, const QRectF &place, const QRectF &from, double reach,
                                  const CDrawObj *measuring = nullptr)
{
    // One plan on a master page may lie behind several suggestions.
    const CDrawObjList objects = page.GetSeenObjects();
    const auto among = [&](bool sheets) {
        return scaleAmong(objects, place, from, reach,
                          [=](const CDrawObj *object) { return object != measuring && isSheet(object) == sheets; });
    };
    const auto scale = among(false);
    return scale || !measuring ? scale : among(true);
}

bool isPhotograph(const CDrawObj *object)
{
    return object->IsImage() && !isPlanPicture(object);
}

// Photographs, with their texts, keep their size whatever lies below them.
bool keepsSize(CDrawObj *object)
{
    const CDrawObjList parts = WithMembers(object);
    return std::ranges::any_of(parts, isPhotograph) && std::ranges::all_of(parts, [](const CDrawObj *part) {
               return isPhotograph(part) || part->IsTextObject() || part->IsGroup();
           });
}

bool isPlan(const CDrawObj *object) // as a whole: a drawing, or a group of walls
{
    return (object->IsImage() || object->IsGroup()) && !object->IsGroupMember() && object->KeepsForm();
}

// Drawings of furniture in a house, and houses on their site: somebody may have changed their size a little.
bool isSymbolOn(const CDrawObj &plan, const CDrawObj &object)
{
    const QRectF house = plan.GetOutlineBounds(), symbol = object.GetOutlineBounds();
    return isPlan(&object) && house.contains(symbol.center()) && areaOf(symbol) < areaOf(house) / 2 &&
           std::abs(std::log2(scaleOf(plan) / scaleOf(object))) < 0.5;
}

bool differs(double scale, double other) // more than is rounded
{
    return std::abs(scale / other - 1) > 0.01;
}

// A drawing of furniture has no walls.
bool isHouse(const CDrawObj &plan)
{
    constexpr double smallest = 3500; // real millimetres
    const QSizeF size = plan.GetExactPlace().size() * scaleOf(plan) / 10;
    return std::max(size.width(), size.height()) >= smallest;
}

bool hasLengths(const CDrawObj *object)
{
    return object->GetKind() == ObjectKind::Wall || !object->GetMeasureInfo().sides.isEmpty();
}

bool isBuilding(const CDrawObj *object)
{
    return object->GetKind() == ObjectKind::Wall || object->GetKind() == ObjectKind::Fitting;
}

// Whether something may belong to the plan that is nearest to it. Walls in another scale are another house.
bool mayLieOn(const CDrawObj &plan, CDrawObj *object)
{
    return !(hasLengths(object) && differs(object->GetScaleDenominator(), scaleOf(plan))) &&
           (isHouse(plan) || std::ranges::none_of(WithMembers(object), isBuilding)) && !object->HasOwner() &&
           object->GetLinkId() != plan.GetSerialId() &&
           (isSymbolOn(plan, *object) ||
            !(plan.IsGroup() ? isPlan(object) : std::ranges::any_of(WithMembers(object), isPlanPicture)));
}

// A house may go on beside its drawing: what is built or measured there counts as far as it hangs together, and then
// all else that lies on it. known: what belongs to it already.
CDrawObjList drawnOn(const CDrawObj &plan, const CDrawObjList &known, CDrawObjList sought)
{
    const GroupFrame frame{plan.GetPositionRef().toRectF(), plan.GetAngle(), plan.GetSlantX(), plan.GetSlantY()};
    const QTransform upright = frame.GetTransform().inverted();
    QList<QRectF> house{plan.GetPositionRef().grown(plan.IsGroup() ? 0 : besidePlan).toRectF()};
    const auto placeOf = [&](const CDrawObj &object) {
        return upright.mapRect(object.GetDisplayRect().normalized().toRectF().adjusted(-1, -1, 1, 1));
    };
    const auto isBuilt = [](CDrawObj *object) { return WithMembers(object).Any(&CDrawObj::HasExactPoints); };
    for (CDrawObj *object : known)
        if (isBuilt(object))
            house.append(placeOf(*object));
    CDrawObjList drawn;
    const auto take = [&](const auto &belongs) {
        const qsizetype before = drawn.size();
        for (CDrawObj *object : CDrawObjList(sought)) {
            const QRectF place = placeOf(*object);
            if (!std::ranges::any_of(house, [&](const QRectF &part) { return belongs(*object, place, part); }))
                continue;
            if (isBuilt(object))
                house.append(place);
            drawn.append(object);
            sought.removeOne(object);
        }
        return drawn.size() > before;
    };
    const auto goesOn = [&](CDrawObj &object, const QRectF &place, const QRectF &part) {
        return part.intersects(place) && isBuilt(&object);
    };
    while (!plan.IsGroup() && take(goesOn))
        ;
    house[0] = plan.GetPositionRef().toRectF();
    take([](const CDrawObj &object, const QRectF &place, const QRectF &part) {
        const bool fits = place.width() <= part.width() && place.height() <= part.height();
        return part.contains(place.center()) && (fits || object.IsTextObject());
    });
    return drawn;
}

using Formers = QHash<quint16, CDrawObj *>; // what was on the page before, by ids

Formers byIds(const CDrawObjList &objects)
{
    Formers formers;
    for (CDrawObj *object : objects)
        formers.insert(object->GetId(), object);
    return formers;
}

bool resizes(const QTransform &way)
{
    return std::abs(std::hypot(way.m11(), way.m12()) - 1) > 1e-9;
}

// For each point of a dimension that measures something: the plan that this is, or on which it lies, and those on which
// that lies.
QList<QList<quint16>> plansMeasuredBy(const CDrawObj &object, const CDrawObjList &plans, const Formers &all,
                                      const QHash<quint16, quint16> &found)
{
    QList<QList<quint16>> measured;
    const auto *line = dynamic_cast<const CMeasureLine *>(&object);
    const std::vector<CMeasureLine::Point> points = line ? line->GetPoints() : std::vector<CMeasureLine::Point>();
    if (std::ranges::all_of(points, [](const CMeasureLine::Point &point) { return point.objectId == -1; }))
        return measured;
    for (const CMeasureLine::Point &point : points) {
        const CDrawObj *part = point.objectId == -1 ? planAround(plans, spot(point.at), spot(point.at), besidePlan,
                                                                 [](auto) { return true; })
                                                    : all.value(quint16(point.objectId));
        const CDrawObj *whole = part && part->IsGrouped() ? part->GetTopGroup() : part;
        QList<quint16> around;
        for (quint16 id = !whole          ? NoObject
                          : isPlan(whole) ? whole->GetId()
                                          : found.value(whole->GetId(), NoObject);
             id != NoObject && !around.contains(id); id = found.value(id, NoObject))
            around.append(id);
        measured.append(around);
    }
    return measured;
}

bool stands(const CDrawObj &before, const CDrawObj &now)
{
    return before.IsGroupMember() == now.IsGroupMember() &&
           (before.GetExactPlace().center() - now.GetExactPlace().center()).manhattanLength() <= near;
}

// Neither was moved against the other, or both came or went into a group together. What is not on a plan stays when
// that gets another size.
bool standStill(const CDrawObj &plan, const CDrawObj &object, const Formers &formers)
{
    const CDrawObj *planWas = formers.value(plan.GetId()), *was = formers.value(object.GetId());
    if (!planWas || !was || was->IsGroupMember() != planWas->IsGroupMember())
        return !planWas && !was;
    const QTransform way = plan.GetWaySince(*planWas);
    const QPointF led = way.map(was->GetExactPlace().center());
    return (led - object.GetExactPlace().center()).manhattanLength() <= near || (resizes(way) && stands(*was, object));
}

// To which plan something belongs is seen when it is drawn or moved. A plan that comes or grows over other things later
// takes none of them. formers: as they were when that was known.
void lookForPlans(const CDrawObjList &objects, const Formers &formers, const CDrawDoc &page)
{
    const Formers all = byIds(objects);
    CDrawObjList plans = objects, changed;
    plans.removeIf([](const CDrawObj *object) { return !isPlan(object) || isSheet(object); });
    QHash<quint16, quint16> found;                       // by ids
    QHash<const CDrawObj *, CDrawObjList> known, sought; // by their plans
    for (CDrawObj *object : objects) {
        if (object->IsGroupMember())
            continue; // which may come out again
        const CDrawObj *was = formers.value(object->GetId()), *own = all.value(object->GetPlanId().value_or(NoObject));
        if (own && own->IsGroupMember())
            own = own->GetTopGroup();
        if (own && isPlan(own) && standStill(*own, *object, formers)) {
            found.insert(object->GetId(), own->GetId());
            known[own].append(object);
            continue;
        }
        const QRectF box = object->GetOutlineBounds();
        const CDrawObj *plan = planAround(plans, box, spot(box.center()), std::numeric_limits<double>::infinity(),
                                          [=](const CDrawObj *other) { return other != object; });
        const bool isFree = object->GetPlanId() == NoObject,
                   stood = (was && stands(*was, *object)) || (plan && isFree && standStill(*plan, *object, formers));
        const CDrawObj *planWas = plan ? formers.value(plan->GetId()) : nullptr;
        const bool came = plan && (!planWas || !stands(*planWas, *plan)); // else it was below its own one all the time
        if (plan && plan != own && stood && (isFree || (own && came)))
            continue;
        changed.append(object);
        if (plan && mayLieOn(*plan, object))
            sought[plan].append(object);
    }
    for (auto plan = sought.cbegin(); plan != sought.cend(); ++plan)
        for (const CDrawObj *object : drawnOn(*plan.key(), known.value(plan.key()), plan.value()))
            found.insert(object->GetId(), plan.key()->GetId());
    for (CDrawObj *door : objects) // goes with its wall, however far it opens
        if (const CDrawObj *wall = all.value(WallOf(*door, objects)); wall && !wall->IsGroupMember())
            found.insert(door->GetId(), found.value(wall->GetId(), NoObject));
    for (const CDrawObj *object : changed) // a dimension, to the plan on which all lies that it measures
        if (const QList<QList<quint16>> measured = plansMeasuredBy(*object, plans, all, found); !measured.isEmpty()) {
            const auto isCommon = [&](quint16 plan) {
                return std::ranges::all_of(measured,
                                           [=](const QList<quint16> &around) { return around.contains(plan); });
            };
            const auto plan = std::ranges::find_if(measured.first(), isCommon);
            found.insert(object->GetId(), plan == measured.first().end() ? NoObject : *plan);
        }
    for (const CDrawObj *object : objects)
        if (CDrawObj *now = page.FindObject(object->GetId()); now && !object->IsGroupMember())
            now->SetPlanId(found.value(object->GetId(), NoObject));
}

// A dimension between two plans stays where it measures another one. plan: as it was.
void leadPoints(CMeasureLine &line, const CMeasureLine &former, const CDrawObj &plan, const QTransform &change)
{
    const QRectF place = plan.GetOutlineBounds().adjusted(-onEdge, -onEdge, onEdge, onEdge);
    std::vector<CMeasureLine::Point> points = line.GetPoints();
    for (size_t i = 0; i < std::min(points.size(), former.GetPoints().size()); ++i)
        if (points[i].objectId == plan.GetId() && points[i].at == former.GetPoints()[i].at &&
            place.contains(points[i].at))
            points[i] = {change.map(points[i].at), {}, 0, points[i].objectId};
    if (points == line.GetPoints())
        return;
    line.Invalidate();
    line.SetPoints(std::move(points));
    line.Invalidate();
    line.SetDocModified();
}

// What was drawn on plans keeps its room there when these get another size. All is reckoned from before, also when
// several plans change at once.
void followPlans(const CDrawObjList &before, const CDrawDoc &page)
{
    if (std::ranges::any_of(before,
                            [](const CDrawObj *object) { return !object->GetPlanId() && !object->IsGroupMember(); }))
        lookForPlans(before, byIds(before), page); // as on older boards
    QList<std::pair<const CDrawObj *, QTransform>> plans;
    for (const CDrawObj *former : before)
        if (const CDrawObj *plan = page.FindObject(former->GetId()); plan && isPlan(former) && plan->KeepsForm())
            if (const QTransform change = plan->GetWaySince(*former); resizes(change))
                plans.append({former, change});
    for (qsizetype i = 0; i < plans.size(); ++i) {
        const auto [former, change] = plans[i];
        const CDrawObj *plan = page.FindObject(former->GetId());
        for (CDrawObj *drawn : before) {
            CDrawObj *now = page.FindObject(drawn->GetId());
            if (!now || now->GetPositionRef() != drawn->GetPositionRef()) // it has its own way
                continue;
            if (now->GetPlanId() != plan->GetId()) {
                if (auto *line = dynamic_cast<CMeasureLine *>(now))
                    leadPoints(*line, static_cast<const CMeasureLine &>(*drawn), *former, change);
                continue;
            }
            for (CDrawObj *part : keepsSize(now) ? CDrawObjList{now} : WithMembers(now))
                if (isPhotograph(part))
                    part->FollowPicture(former->GetPositionRef(), plan->GetPositionRef());
                else
                    part->ResizeWithPlan(change);
            if (isPlan(drawn)) // a sofa takes its name along
                plans.append({drawn, change});
        }
    }
}

// Not moved as a whole, but drawn out by what it measures.
bool isStretched(const CDrawObj &object, const Formers &formers)
{
    const auto *line = dynamic_cast<const CMeasureLine *>(&object),
               *former = dynamic_cast<const CMeasureLine *>(formers.value(object.GetId()));
    return line && former && line->GetPoints().size() > 1 && former->GetPoints().size() > 1 &&
           QPointF((line->GetPoints()[0].at - former->GetPoints()[0].at) -
                   (line->GetPoints()[1].at - former->GetPoints()[1].at))
                   .manhattanLength() > 1;
}

// Loose walls and figures with typed sides that come to another plan are as long there as they were, with all that is
// taken along. What has no lengths of its own keeps its size on paper, as a whole house does that comes to its site.
void keepLengths(const CDrawObjList &before, const CDrawDoc &page)
{
    const Formers formers = byIds(before);
    CDrawObjList parts;
    QSet<const CDrawObj *> taken;
    Rect place, former;
    double own = 0;
    for (CDrawObj *object : page.GetObjects()) {
        const CDrawObj *was = formers.value(object->GetId());
        if ((was && object->GetPositionRef() == was->GetPositionRef()) || object->IsGroupMember() ||
            keepsSize(object) || isStretched(*object, formers))
            continue;
        if (isPlan(object) && isHouse(*object)) // with all that is on it
            return;
        const CDrawObjList all = WithMembers(object);
        parts.append(all);
        taken.unite({all.begin(), all.end()});
        if (object->GetKind() == ObjectKind::DimensionLine) // which may lie anywhere
            continue;
        if (hasLengths(object))
            own = object->GetScaleDenominator();
        place = UnionOfPlaces(place, object->GetDisplayRect().normalized());
        if (was)
            former = UnionOfPlaces(former, was->GetDisplayRect().normalized());
    }
    const auto scaleAt = [&](const CDrawObjList &objects, const Rect &at) {
        const QRectF middle = spot(at.toRectF().center());
        return scaleAmong(objects, middle, middle, 0, [&](const CDrawObj *object) {
            return !taken.contains(page.FindObject(object->GetId())) &&
                   object->GetKind() != ObjectKind::DimensionLine && !isSheet(object);
        });
    };
    const auto now = own > 0 ? scaleAt(page.GetObjects(), place) : std::nullopt,
               was = former.isNull() ? std::nullopt : scaleAt(before, former);
    if (!now || !differs(*now, own) || (was && !differs(*was, *now)))
        return;
    const QTransform change = About(place.topLeft(), QTransform::fromScale(own / *now, own / *now));
    for (CDrawObj *part : std::as_const(parts))
        part->ResizeWithPlan(change);
}

QList<CMeasureLine *> linesOf(const CDrawDoc &page)
{
    QList<CMeasureLine *> lines;
    for (CDrawObj *object : page.GetObjects())
        if (auto *line = dynamic_cast<CMeasureLine *>(object))
            lines.append(line);
    return lines;
}

// Points that measure what is gone, or what they have left, measure nothing.
void letGo(CMeasureLine &line, const auto &hasLeft)
{
    std::vector<CMeasureLine::Point> points = line.GetPoints();
    for (CMeasureLine::Point &point : points)
        if (const CDrawObj *measured = line.GetDocument()->FindObject(quint16(point.objectId));
            !measured || hasLeft(*measured, point.GetSpot()))
            point.objectId = -1;
    if (points != line.GetPoints())
        line.SetPoints(std::move(points));
}

// Where it is put, it counts in the scale of the wall that it measures, or of the plan on which it lies, or of what is
// next to it. Whatever comes there later changes nothing.
void countInScale(CMeasureLine &line, const CMeasureLine *former, const CDrawDoc &page)
{
    const std::vector<CMeasureLine::Point> &points = line.GetPoints();
    if (points.empty()) // damaged boards hold such
        return;
    const auto isMoved = [&] {
        return !std::ranges::equal(points, former->GetPoints(), {}, &CMeasureLine::Point::at, &CMeasureLine::Point::at);
    };
    const bool wasResized = former && former->GetScaleDenominator() != line.GetScaleDenominator(); // with its plan
    if (former && (wasResized || !isMoved()))
        return;
    const CDrawObj *whole = line.IsGroupMember() ? line.GetTopGroup() : &line,
                   *plan = page.FindObject(whole->GetPlanId().value_or(NoObject)),
                   *wall = page.FindObject(quint16(points.front().objectId));
    std::optional<double> scale;
    if (wall && hasLengths(wall))
        scale = wall->GetScaleDenominator();
    else if (plan)
        scale = scaleOf(*plan);
    else {
        const QRectF place = QRectF(points.front().at, points.back().at).normalized();
        scale = scaleAround(page, place, spot(place.center()), besidePlan, &line);
    }
    line.SetScaleDenominator(scale.value_or(line.GetScaleDenominator()));
}

} // namespace

bool IsDrawnPlan(const CDrawObj *object)
{
    const auto *wall = dynamic_cast<const CHousingObj *>(object);
    return (wall && wall->GetPaperThickness() > 0) || !object->GetMeasureInfo().sides.isEmpty() ||
           dynamic_cast<const CMeasureLine *>(object) ||
           (object->GetScaleDenominator() != 100 && !object->IsImage()); // lines of a drawing
}

void FollowPlans(const CDrawObjList &before, const CDrawDoc &page)
{
    const Formers formers = byIds(before);
    for (CMeasureLine *line : linesOf(page)) {
        const auto *former = dynamic_cast<const CMeasureLine *>(formers.value(line->GetId()));
        if (!former || former->GetPoints() != line->GetPoints())
            letGo(*line, [&](const CDrawObj &measured, QPointF at) { // from a wall, say, it was taken away by hand
                const CDrawObj *was = isPlanPicture(&measured) ? nullptr : formers.value(measured.GetId());
                return was && was->GetPositionRef() == measured.GetPositionRef() && !LiesOn(measured, at);
            });
    }
    followPlans(before, page);
    keepLengths(before, page);
}

void RememberPlans(const CDrawObjList &before, const CDrawDoc &page)
{
    const Formers formers = byIds(before);
    QList<CMeasureLine *> lines = linesOf(page);
    lines.removeIf([](const CMeasureLine *line) { return line->IsGroupMember() && isPlan(line->GetTopGroup()); });
    for (CMeasureLine *line : std::as_const(lines))
        letGo(*line, [](const CDrawObj &measured, QPointF at) { // a drawing that is moved leaves it behind
            return isPlanPicture(&measured) && distance(measured.GetOutlineBounds(), spot(at)) > onEdge;
        });
    lookForPlans(page.GetObjects(), formers, page);
    for (CMeasureLine *line : std::as_const(lines))
        countInScale(*line, dynamic_cast<const CMeasureLine *>(formers.value(line->GetId())), page);
}

double PlanScaleAt(const CDrawDoc &page, QPoint at, QSize size)
{
    const QRect place(at, size);
    return scaleAround(page, place, place, std::numeric_limits<double>::infinity()).value_or(100);
}
