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

// What was drawn on a plan keeps its room there when that gets another size. A house may go on beside its drawing: what
// is built or measured on it counts as far as it hangs together. All is reckoned from before, also when several plans
// change at once, and what lies on another plan stays there.
void followPlan(const CDrawImage &former, const Rect &after, const CDrawObjList &before, const CDrawDoc &page)
{
    const auto frame = [&](const Rect &place) {
        return GroupFrame{place, former.GetAngle(), former.GetSlantX(), former.GetSlantY()};
    };
    const Rect &was = former.GetPositionRef();
    const QTransform upright = frame(was).GetTransform().inverted(), change = ResizingOf(frame(was), frame(after));
    const auto placeOf = [&](const CDrawObj *object) {
        return upright.mapRect(object->GetDisplayRect().normalized().toRectF().adjusted(-1, -1, 1, 1));
    };
    const auto membersOf = [](const CDrawObj *object) {
        return object->IsGroup() ? AllMembersOf(*object) : CDrawObjList();
    };
    QList<const CDrawObj *> others;
    for (const CDrawObj *object : before.mid(before.indexOf(&former) + 1)) { // what lies above it
        const CDrawObj *now = page.FindObject(object->GetId());
        const QPointF middle = object->GetOutlineBounds().center();
        if (now && now->GetPositionRef() == object->GetPositionRef() && !object->IsGroupMember() &&
            !object->HasOwner() && object->GetLinkId() != former.GetSerialId() && !isPlanPicture(object) &&
            std::ranges::none_of(membersOf(object), isPlanPicture) &&
            planAround(before, middle, std::numeric_limits<double>::infinity(),
                       [&](const CDrawObj *plan) { return plan == &former || isPlanPicture(plan); }) == &former)
            others.append(object);
    }
    QList<QRectF> house{was.grown(besidePlan).toRectF()};
    QList<const CDrawObj *> drawn;
    const auto take = [&](const auto &belongs) {
        const auto found = std::stable_partition(others.begin(), others.end(), std::not_fn(belongs));
        const qsizetype known = drawn.size();
        drawn.append(QList<const CDrawObj *>(found, others.end()));
        others.erase(found, others.end());
        return drawn.mid(known);
    };
    const auto isBuilt = [&](const CDrawObj *object) {
        const bool isPart = object->HasExactPoints() || membersOf(object).Any(&CDrawObj::HasExactPoints);
        return isPart &&
               std::ranges::any_of(house, [&](const QRectF &part) { return part.intersects(placeOf(object)); });
    };
    for (auto found = take(isBuilt); !found.isEmpty(); found = take(isBuilt))
        for (const CDrawObj *object : std::as_const(found))
            house.append(placeOf(object));
    take([&](const CDrawObj *object) {
        const QRectF place = placeOf(object);
        return std::ranges::any_of(house, [&](const QRectF &part) {
            return part.contains(place.center()) && place.width() <= part.width() && place.height() <= part.height();
        });
    });
    for (const CDrawObj *object : std::as_const(drawn)) {
        CDrawObj *now = page.FindObject(object->GetId());
        CDrawObjList parts = membersOf(now);
        parts.append(now);
        if (parts.Any(&CDrawObj::IsImage))
            now->FollowPicture(was, after);
        else
            for (CDrawObj *part : std::as_const(parts))
                part->ResizeWithPlan(change);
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
    for (const CDrawObj *former : finished ? before : CDrawObjList())
        if (const auto *plan = dynamic_cast<const CDrawImage *>(page.FindObject(former->GetId()));
            plan && plan->WasResized() && plan->GetPositionRef() != former->GetPositionRef())
            followPlan(static_cast<const CDrawImage &>(*former), plan->GetPositionRef(), before, page);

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
