#include "editor/image/PlanScale.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/image/DrawImage.h"

#include <cmath>
#include <limits>
#include <typeinfo>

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

// What was drawn larger than before has the same measures.
void countIn(CDrawObj &object, const CDrawObj &before, double factor)
{
    if (IsDrawnPlan(&before) || object.GetKind() == ObjectKind::Fitting)
        object.SetScaleDenominator(before.GetScaleDenominator() / factor);
    QList<CSideInfo> sides = before.GetMeasureInfo().sides;
    for (CSideInfo &side : sides)
        side.givenLength *= factor;
    object.GetMeasureInfo().sides = sides;
}

Rect placeAfter(const CDrawObj &object, const QTransform &change)
{
    const Rect place = object.GetPositionRef();
    const QPoint from = change.map(place.topLeft()), to = change.map(QPoint(place.right, place.bottom));
    return {from.x(), from.y(), to.x(), to.y()};
}

// The measures of a plan remain: they count in its new scale.
void enlarge(CDrawObj &object, const QTransform &change)
{
    object.Invalidate();
    if (!object.TransformPoints(change)) // without what else belongs to a wall: that lies on the plan, too
        object.SetPosition(placeAfter(object, change));
    countIn(object, object, change.m11());
    object.Invalidate();
    object.SetDocModified();
}

using FormerObjects = QHash<quint16, const CDrawObj *>; // by their ids

struct Resized
{
    CDrawObj *now;
    const CDrawObj *before;
};

// From the former places to those that all members have now; none where the group lost its proportions.
std::optional<QTransform> changeOf(const QList<Resized> &members)
{
    Rect before, now;
    for (const Resized &member : members) {
        before = UnionOfPlaces(before, member.before->GetPositionRef().normalized());
        now = UnionOfPlaces(now, member.now->GetPositionRef().normalized());
    }
    const bool wide = before.width() > before.height();
    const double factor = wide ? double(now.width()) / before.width()
                               : double(now.height()) / std::max(before.height(), 1);
    const QTransform change = QTransform::fromTranslate(-before.left, -before.top) *
                              QTransform::fromScale(factor, factor) * QTransform::fromTranslate(now.left, now.top);
    constexpr double rounded = 3;
    const auto fits = [&](const Resized &member) {
        const QRectF to = member.now->GetPositionRef().toRectF(),
                     led = change.mapRect(member.before->GetPositionRef().toRectF());
        return QLineF(to.topLeft(), led.topLeft()).length() < rounded &&
               QLineF(to.bottomRight(), led.bottomRight()).length() < rounded;
    };
    return factor > 0 && factor != 1 && std::all_of(members.begin(), members.end(), fits) ? std::optional(change)
                                                                                          : std::nullopt;
}

void keepMeasures(const CDrawObj &group, const FormerObjects &formerObjects)
{
    const CDrawObjList own = MembersOf(group); // those of groups in it keep the distance to the box of theirs
    QList<Resized> members, ownMembers;
    for (CDrawObj *member : MeasuresFirst(AllMembersOf(group))) {
        if (!member->IsGrouped()) // the group is open: they are changed one by one
            return;
        const CDrawObj *was = formerObjects.value(member->GetId());
        if (was && typeid(*was) == typeid(*member) && !member->IsTextObject())
            (own.contains(member) ? ownMembers : members).append({member, was});
    }
    const std::optional<QTransform> change = changeOf(ownMembers);
    if (!change)
        return;
    members.append(ownMembers);
    // As exact as before, whichever way a drag takes: each of its steps begins with the former points.
    for (const auto &[now, was] : std::as_const(members))
        if (auto *wall = dynamic_cast<CHousingObj *>(now); wall && !wall->GetWallPoints().isEmpty())
            wall->SetWallPoints(static_cast<const CHousingObj *>(was)->GetWallPoints());
        else if (wall) // a door
            wall->SetPosition(placeAfter(*was, *change));
        else if (auto *line = dynamic_cast<CMeasureLine *>(now))
            line->SetPoints(static_cast<const CMeasureLine *>(was)->GetPoints());
    for (const auto &[now, was] : std::as_const(members)) {
        if (dynamic_cast<CMeasureLine *>(now) || dynamic_cast<CHousingObj *>(now))
            now->TransformPoints(*change);
        countIn(*now, *was, change->m11());
        now->Invalidate();
        now->SetDocModified();
    }
}

// By hand, which gives it another scale.
bool isResizedPlan(const CDrawObj &object, const CDrawObj *former)
{
    const auto *now = dynamic_cast<const CDrawImage *>(&object), *was = dynamic_cast<const CDrawImage *>(former);
    if (!now || !was || now->IsGroupMember() || now->GetScaleDenominator() != was->GetScaleDenominator() ||
        !now->GetPlanScale() || !was->GetPlanScale() || was->GetPositionRef().isEmpty())
        return false;
    const QSizeF size = now->GetPositionRef().size(), before = was->GetPositionRef().size();
    constexpr double rounded = 3;
    return size != before && std::abs(size.height() - before.height() * size.width() / before.width()) < rounded &&
           std::abs(size.width() - before.width() * *was->GetPlanScale() / *now->GetPlanScale()) < rounded;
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
    FormerObjects formerObjects;
    for (const CDrawObj *object : before)
        formerObjects.insert(object->GetId(), object);
    for (const CDrawObj *object : page.GetObjects())
        if (const CDrawObj *former = object->IsGroup() ? formerObjects.value(object->GetId()) : nullptr;
            former && former->GetPositionRef().size() != object->GetPositionRef().size())
            keepMeasures(*object, formerObjects);

    const CDrawObjList &objects = page.GetObjects();
    const auto stands = [&](const CDrawObj *object) {
        const CDrawObj *former = formerObjects.value(object->GetId());
        return !IsDrawnPlan(object) || (former && former->GetPositionRef() == object->GetPositionRef());
    };
    if (finished && std::all_of(objects.begin(), objects.end(), stands)) // else they were resized with it
        for (const CDrawObj *object : CDrawObjList(objects))
            if (const CDrawObj *former = formerObjects.value(object->GetId()); isResizedPlan(*object, former))
                DrawingsFollow(static_cast<const CDrawImage &>(*object), former->GetPositionRef());

    QList<CMeasureLine *> moved;
    for (CDrawObj *object : page.GetObjects()) {
        const CDrawObj *former = formerObjects.value(object->GetId());
        auto *line = dynamic_cast<CMeasureLine *>(object);
        const auto *formerLine = dynamic_cast<const CMeasureLine *>(former);
        if (line && (!formerLine || line->GetPoints() != formerLine->GetPoints()))
            moved.append(line);
        else if (!line && (!former || object->GetPositionRef() != former->GetPositionRef()) && IsDrawnPlan(object))
            return; // their dimensions go with them
    }
    for (CMeasureLine *line : std::as_const(moved)) {
        const CMeasureLine::Point &first = line->GetPoints().front();
        const CDrawObj *measured = first.objectId == -1 ? nullptr : page.FindObject(quint16(first.objectId));
        if (const auto scale = measured && IsDrawnPlan(measured) ? std::optional(measured->GetScaleDenominator())
                                                                 : scaleAround(page, first.at, besidePlan, line))
            line->SetScaleDenominator(*scale);
    }
}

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
        const Rect around = before.grown(besidePlan);
        if (object->IsGroupMember() || object->HasOwner() || object->GetLinkId() == plan.GetSerialId() ||
            !around.contains(place.center()) || place.width() > around.width() || place.height() > around.height())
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
    return scaleAround(page, at, std::numeric_limits<double>::infinity()).value_or(100);
}
