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

// The nearest plan counts, and a picture before what was drawn on it.
std::optional<double> scaleAround(const CDrawDoc &page, QPoint at, double reach, const CDrawObj *measuring = nullptr)
{
    std::optional<double> found;
    std::pair nearest(reach, true);
    // One plan on a master page may lie behind several suggestions.
    const CDrawDoc *master = page.GetBoard() ? page.GetBoard()->GetAppliedMasterPage(&page) : nullptr;
    for (const CDrawObj *object : (master ? master->GetObjects() : CDrawObjList()) + page.GetObjects()) {
        const auto *picture = dynamic_cast<const CDrawImage *>(object);
        const std::optional<double> scale = picture               ? picture->GetPlanScale()
                                            : IsDrawnPlan(object) ? std::optional(object->GetScaleDenominator())
                                                                  : std::nullopt;
        const std::pair away(distance(object->GetOutlineBounds(), at), !picture);
        if (scale.value_or(0) > 0 && object != measuring && object->IsShown() && away <= nearest) {
            found = scale;
            nearest = away;
        }
    }
    return found;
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

void DrawingsFollow(const CDrawImage &plan, const Rect &before)
{
    const Rect &after = plan.GetPositionRef();
    const auto frame = [&](const Rect &place) {
        return GroupFrame{place, plan.GetAngle(), plan.GetSlantX(), plan.GetSlantY()};
    };
    const QTransform upright = frame(before).GetTransform().inverted(),
                     change = ResizingOf(frame(before), frame(after));
    CDrawObjList above = plan.GetDocument() && before != after ? plan.GetDocument()->GetObjects() : CDrawObjList();
    above.remove(0, above.indexOf(&plan) + 1);
    above.removeIf([&](const CDrawObj *object) {
        return object->IsGroupMember() || object->HasOwner() || object->GetLinkId() == plan.GetSerialId();
    });
    const auto placeOf = [&](const CDrawObj *object) {
        return upright.mapRect(object->GetDisplayRect().normalized().toRectF().adjusted(-1, -1, 1, 1));
    };
    // A house may go on beside its drawing: what is built or measured on it counts as far as it hangs together.
    QRectF house = before.grown(besidePlan).toRectF();
    CDrawObjList drawn;
    const auto take = [&](const auto &belongs) {
        const auto others = std::stable_partition(above.begin(), above.end(), std::not_fn(belongs));
        const QList<CDrawObj *> found(others, above.end());
        above.erase(others, above.end());
        drawn.append(found);
        return found;
    };
    const auto isBuilt = [&](const CDrawObj *object) {
        return (object->HasExactPoints() ||
                (object->IsGroup() && AllMembersOf(*object).Any(&CDrawObj::HasExactPoints))) &&
               house.intersects(placeOf(object));
    };
    for (QList<CDrawObj *> found = take(isBuilt); !found.isEmpty(); found = take(isBuilt))
        for (const CDrawObj *object : std::as_const(found))
            house |= placeOf(object);
    take([&](const CDrawObj *object) {
        const QRectF place = placeOf(object);
        return house.contains(place.center()) && place.width() <= house.width() && place.height() <= house.height();
    });
    for (CDrawObj *object : std::as_const(drawn)) {
        CDrawObjList parts = object->IsGroup() ? AllMembersOf(*object) : CDrawObjList();
        parts.append(object);
        if (parts.Any(&CDrawObj::IsImage))
            object->FollowPicture(before, after);
        else
            for (CDrawObj *part : std::as_const(parts))
                part->ResizeWithPlan(change);
    }
}

double PlanScaleAt(const CDrawDoc &page, QPoint at)
{
    return scaleAround(page, at, std::numeric_limits<double>::infinity()).value_or(100);
}
