#include "editor/image/PlanScale.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/image/DrawImage.h"

#include <cmath>
#include <limits>

namespace {

bool isDrawnPlan(const CDrawObj &object)
{
    const auto *wall = dynamic_cast<const CHousingObj *>(&object);
    return (wall && wall->GetPaperThickness() > 0) || !object.GetMeasureInfo().sides.isEmpty() ||
           dynamic_cast<const CMeasureLine *>(&object) || object.GetScaleDenominator() != 100; // lines of a drawing
}

double distance(const QRectF &box, QPointF at)
{
    return std::hypot(std::max({box.left() - at.x(), at.x() - box.right(), 0.0}),
                      std::max({box.top() - at.y(), at.y() - box.bottom(), 0.0}));
}

// The measures of a plan remain: they count in its new scale.
void enlarge(CDrawObj &object, const QTransform &change)
{
    const Rect place = object.GetPositionRef();
    const QPoint from = change.map(place.topLeft()), to = change.map(QPoint(place.right, place.bottom));
    object.Invalidate();
    if (!object.TransformPoints(change)) // without what else belongs to a wall: that lies on the plan, too
        object.SetPosition(Rect(from.x(), from.y(), to.x(), to.y()));
    if (isDrawnPlan(object) || object.GetKind() == ObjectKind::Fitting)
        object.SetScaleDenominator(object.GetScaleDenominator() / change.m11());
    for (CSideInfo &side : object.GetMeasureInfo().sides)
        side.givenLength *= change.m11();
    object.Invalidate();
    object.SetDocModified();
}

} // namespace

void DrawingsFollow(const CDrawImage &plan, const Rect &before)
{
    const Rect &after = plan.GetPositionRef();
    const double factor = double(after.width()) / std::max(before.width(), 1);
    const QTransform change = QTransform::fromTranslate(-before.left, -before.top) *
                              QTransform::fromScale(factor, factor) * QTransform::fromTranslate(after.left, after.top);
    const CDrawObjList all = plan.GetDocument() && before != after ? plan.GetDocument()->GetObjects() : CDrawObjList();
    CDrawObjList drawn;
    for (CDrawObj *object : all.mid(all.indexOf(&plan) + 1)) { // what lies above it
        const Rect place = object->GetPositionRef().normalized();
        constexpr int beside = 50; // walls on the edge of the picture
        const Rect around = before.grown(beside);
        if (object->IsGroupMember() || object->GetLinkId() == plan.GetSerialId() || !around.contains(place.center()) ||
            place.width() > around.width() || place.height() > around.height())
            continue;
        CDrawObjList parts = object->IsGroup() ? AllMembersOf(*object) : CDrawObjList();
        parts.append(object);
        if (parts.Any(&CDrawObj::IsImage))
            object->FollowPicture(before, after);
        else
            drawn.append(parts);
    }
    for (CDrawObj *part : MeasuresFirst(drawn))
        if (part->IsTextObject())
            part->FollowPicture(before, after);
        else
            enlarge(*part, change);
}

double PlanScaleAt(const CDrawDoc &page, QPoint at)
{
    double found = 100;
    std::pair nearest(std::numeric_limits<double>::infinity(), true); // a picture goes before what was drawn on it
    // One plan on a master page may lie behind several suggestions.
    const CDrawDoc *master = page.GetBoard() ? page.GetBoard()->GetAppliedMasterPage(&page) : nullptr;
    for (const CDrawObj *object : (master ? master->GetObjects() : CDrawObjList()) + page.GetObjects()) {
        const auto *picture = dynamic_cast<const CDrawImage *>(object);
        const std::optional<double> scale = picture                ? picture->GetPlanScale()
                                            : isDrawnPlan(*object) ? std::optional(object->GetScaleDenominator())
                                                                   : std::nullopt;
        const std::pair away(distance(object->GetOutlineBounds(), at), !picture);
        if (scale.value_or(0) > 0 && object->IsShown() && away <= nearest) {
            found = *scale;
            nearest = away;
        }
    }
    return found;
}
