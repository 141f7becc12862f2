#include "editor/image/PlanScale.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/WallFollowers.h"
#include "editor/image/DrawImage.h"

#include <cmath>
#include <limits>

namespace {

constexpr int besidePlan = 50; // walls on the edge of a picture

double distance(const QRectF &box, QPointF at)
{
    return std::hypot(std::max({box.left() - at.x(), at.x() - box.right(), 0.0}),
                      std::max({box.top() - at.y(), at.y() - box.bottom(), 0.0}));
}

bool isPlanPicture(const CDrawObj *object)
{
    return object->IsImage() && object->KeepsForm();
}

// The nearest plan counts, and a picture before what was drawn on it.
template <class Counts>
const CDrawObj *planAround(const CDrawObjList &objects, QPointF at, double reach, const Counts &counts)
{
    const CDrawObj *found = nullptr;
    std::pair nearest(reach, true);
    for (const CDrawObj *object : objects) {
        const std::pair away(distance(object->GetOutlineBounds(), at), !object->IsImage());
        if (away <= nearest && object->IsShown() && counts(object)) {
            found = object;
            nearest = away;
        }
    }
    return found;
}

std::optional<double> scaleAround(const CDrawDoc &page, QPoint at, double reach, const CDrawObj *measuring = nullptr)
{
    // One plan on a master page may lie behind several suggestions.
    const CDrawDoc *master = page.GetBoard() ? page.GetBoard()->GetAppliedMasterPage(&page) : nullptr;
    CDrawObjList objects = master ? master->GetObjects() : CDrawObjList();
    objects.append(page.GetObjects());
    const CDrawObj *plan = planAround(objects, at, reach, [=](const CDrawObj *object) {
        return object != measuring && (isPlanPicture(object) || IsDrawnPlan(object));
    });
    return !plan                 ? std::nullopt
           : isPlanPicture(plan) ? plan->GetPlanScale()
                                 : std::optional(plan->GetScaleDenominator());
}

CDrawObjList withMembers(CDrawObj *object)
{
    CDrawObjList parts = object->IsGroup() ? AllMembersOf(*object) : CDrawObjList();
    parts.append(object);
    return parts;
}

GroupFrame frameOf(const CDrawObj &plan, const Rect &place)
{
    return {place, plan.GetAngle(), plan.GetSlantX(), plan.GetSlantY()};
}

// What lies above a plan, nearer to it than to any other one, and is not led by somebody else.
CDrawObjList liesOn(const CDrawImage &plan, const CDrawObjList &objects)
{
    CDrawObjList found;
    for (CDrawObj *object : objects.mid(objects.indexOf(&plan) + 1)) {
        const CDrawObj *nearest = planAround(
            objects, object->GetOutlineBounds().center(), std::numeric_limits<double>::infinity(),
            [&](const CDrawObj *other) { return other == &plan || isPlanPicture(other); });
        if (nearest == &plan && !object->IsGroupMember() && !object->HasOwner() &&
            object->GetLinkId() != plan.GetSerialId() && std::ranges::none_of(withMembers(object), isPlanPicture))
            found.append(object);
    }
    return found;
}

// A house may go on beside its drawing: what is built or measured there counts as far as it hangs together, and then
// all else that lies on it.
CDrawObjList drawnOn(const CDrawImage &plan, const CDrawObjList &objects)
{
    const QTransform upright = frameOf(plan, plan.GetPositionRef()).GetTransform().inverted();
    QList<QRectF> house{plan.GetPositionRef().grown(besidePlan).toRectF()};
    CDrawObjList others = liesOn(plan, objects), drawn;
    const auto take = [&](const auto &belongs) {
        const qsizetype before = drawn.size();
        for (CDrawObj *object : CDrawObjList(others)) {
            const QRectF place = upright.mapRect(
                object->GetDisplayRect().normalized().toRectF().adjusted(-1, -1, 1, 1));
            if (!std::ranges::any_of(house, [&](const QRectF &part) { return belongs(*object, place, part); }))
                continue;
            if (withMembers(object).Any(&CDrawObj::HasExactPoints))
                house.append(place);
            drawn.append(object);
            others.removeOne(object);
        }
        return drawn.size() > before;
    };
    while (take([](CDrawObj &object, const QRectF &place, const QRectF &part) {
        return part.intersects(place) && withMembers(&object).Any(&CDrawObj::HasExactPoints);
    }))
        ;
    take([](const CDrawObj &, const QRectF &place, const QRectF &part) {
        return part.contains(place.center()) && place.width() <= part.width() && place.height() <= part.height();
    });
    return drawn;
}

// What was drawn on plans keeps its room there when these get another size. All is reckoned from before, also when
// several plans change at once.
void followPlans(const CDrawObjList &before, const CDrawDoc &page)
{
    for (const CDrawObj *object : before) {
        const auto *former = dynamic_cast<const CDrawImage *>(object),
                   *plan = dynamic_cast<const CDrawImage *>(page.FindObject(object->GetId()));
        if (!former || !plan || !plan->WasResized() || plan->GetPositionRef() == former->GetPositionRef())
            continue;
        const Rect &was = former->GetPositionRef(), &is = plan->GetPositionRef();
        const QTransform change = ResizingOf(frameOf(*former, was), frameOf(*former, is));
        for (const CDrawObj *drawn : drawnOn(*former, before)) {
            CDrawObj *now = page.FindObject(drawn->GetId());
            if (!now || now->GetPositionRef() != drawn->GetPositionRef()) // it has its own way
                continue;
            const CDrawObjList parts = withMembers(now);
            if (parts.Any(&CDrawObj::IsImage))
                now->FollowPicture(was, is);
            else
                for (CDrawObj *part : parts)
                    part->ResizeWithPlan(change);
        }
    }
}

} // namespace

bool IsDrawnPlan(const CDrawObj *object)
{
    const auto *wall = dynamic_cast<const CHousingObj *>(object);
    return (wall && wall->GetPaperThickness() > 0) || !object->GetMeasureInfo().sides.isEmpty() ||
           dynamic_cast<const CMeasureLine *>(object) ||
           (object->GetScaleDenominator() != 100 && !object->IsImage()); // lines of a drawing
}

void KeepMeasuresTrue(const CDrawObjList &before, const CDrawDoc &page, bool finished)
{
    QHash<quint16, const CDrawObj *> formerObjects; // by their ids
    for (const CDrawObj *object : before)
        formerObjects.insert(object->GetId(), object);
    if (finished)
        followPlans(before, page);

    QList<CMeasureLine *> moved;
    for (CDrawObj *object : page.GetObjects()) {
        const CDrawObj *former = formerObjects.value(object->GetId());
        auto *line = dynamic_cast<CMeasureLine *>(object);
        const auto *formerLine = dynamic_cast<const CMeasureLine *>(former);
        const bool went = formerLine &&
                          line->GetScaleDenominator() != formerLine->GetScaleDenominator(); // with its plan
        if (line && !went && (!formerLine || line->GetPoints() != formerLine->GetPoints()))
            moved.append(line);
        else if (!line && (!former || object->GetPositionRef() != former->GetPositionRef()) && IsDrawnPlan(object))
            return; // their dimensions go with them
    }
    for (CMeasureLine *line : std::as_const(moved)) {
        std::vector<CMeasureLine::Point> points = line->GetPoints();
        for (CMeasureLine::Point &point : points)
            if (const CDrawObj *object = page.FindObject(quint16(point.objectId));
                !object || !LiesOn(*object, point.at))
                point.objectId = -1; // it measures something else now
        if (finished)
            line->SetPoints(points);
        const CMeasureLine::Point &first = points.front();
        const CDrawObj *measured = page.FindObject(quint16(first.objectId));
        if (const auto scale = measured && IsDrawnPlan(measured)
                                   ? std::optional(measured->GetScaleDenominator())
                                   : scaleAround(page, ToPlace(first.at), besidePlan, line))
            line->SetScaleDenominator(*scale);
    }
}

double PlanScaleAt(const CDrawDoc &page, QPoint at)
{
    return scaleAround(page, at, std::numeric_limits<double>::infinity()).value_or(100);
}
