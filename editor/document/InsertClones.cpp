/*
 * Puts copies of objects on a page, the same one or another, and keeps them connected with each
 * other. CloneObjects makes the copies with whatever belongs to them; InsertClones then gives them
 * new ids, rewrites their references, shifts them and hands them to the page. Marks are placed
 * only after that, since their place depends on which plans were copied too.
 */
#include "editor/document/InsertClones.h"

#include "editor/document/DrawDoc.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "platform/Each.h"

#include <QSet>

#include <algorithm>

namespace {

Rect unionOf(const std::vector<std::unique_ptr<CDrawObj>> &objects)
{
    Rect all;
    // Without this flag the empty starting rectangle would count as a place and stretch the
    // result. No objects give an empty rectangle.
    bool first = true;
    for (const auto &object : objects) {
        const Rect r = object->GetPositionRef().normalized(); // lines have no area, but a place
        all = first ? r
                    : Rect(std::min(all.left, r.left), std::min(all.top, r.top), std::max(all.right, r.right),
                           std::max(all.bottom, r.bottom));
        first = false;
    }
    return all;
}

// Beside what is there already, and never wholly outside the page.
QPoint freePlace(const CDrawDoc &page, const std::vector<std::unique_ptr<CDrawObj>> &clones, int step)
{
    QPoint by;
    const auto covers = [&](const auto &clone) {
        const Rect place = clone->GetPositionRef().translated(by);
        return std::ranges::any_of(page.GetObjects(), [&](const CDrawObj *o) { return o->GetPositionRef() == place; });
    };
    // Only an identical rectangle counts as taken; overlapping is allowed. With a step of 10 and
    // objects at 100 and 110 on the diagonal, a copy from 100 goes to 120. A step of 0 would loop
    // without end, hence the check.
    while (step > 0 && std::ranges::any_of(clones, covers))
        by += QPoint(step, step);
    const Rect all = unionOf(clones).translated(by), paper({}, page.GetExtent());
    // Grown by one, so that a line without area can touch the paper as well.
    if (all.grown(1).intersects(paper))
        return by;
    // On paper 2100 wide, copies 300 wide at 2500 are clamped to 1800 and so move by -700. Copies
    // wider than the paper start at its edge.
    return by + QPoint(std::clamp(all.left, 0, std::max(0, paper.right - all.width())) - all.left,
                       std::clamp(all.top, 0, std::max(0, paper.bottom - all.height())) - all.top);
}

// Switches that turn each other off do so as copies, too.
void groupExclusively(CDrawDoc &page, const QList<QList<quint16>> &originals, const QHash<quint16, quint16> &newIds)
{
    // If 4, 7 and 9 exclude each other and only 4 and 9 are copied, their two copies form a new
    // group. A single copy has nothing to turn off and gets none.
    for (const QList<quint16> &group : originals) {
        QList<quint16> copies;
        for (const quint16 id : group)
            if (const quint16 copy = newIds.value(id, NoObject); copy != NoObject)
                copies += copy;
        std::ranges::sort(copies);
        if (copies.size() > 1)
            page.ChangeSettings([&](PageSettings &settings) { settings.exclusiveButtons += copies; });
    }
}

QList<QPoint> marksOf(const CDrawObj *object)
{
    QList<QPoint> marks;
    const auto *frame = dynamic_cast<const CImageGuideBox *>(object);
    for (int i = 0; frame && frame->HasAnchor() && i < frame->GetMarkCount(); ++i)
        if (const CImageGuideBox *mark = frame->GetMarkObject(i); mark && mark->HasMark())
            marks += frame->GetMarkPosition(i);
    return marks;
}

// The shortest way of some marks to where they can be seen.
QPoint wayInto(const Rect &area, const QList<QPoint> &marks)
{
    constexpr int edge = 50;
    // At most one term counts while the marks fit between the edges. In an area from 0 to 2100,
    // marks from 20 to 300 move by 30, and a mark at 2100 moves by -50.
    const auto way = [](int from, int to, std::pair<int, int> marks) {
        return std::max(from + edge - marks.first, 0) + std::min(to - edge - marks.second, 0);
    };
    // The marks must not be empty, as minmax needs an element; placeMarks leaves out frames
    // without marks.
    const auto ends = [&](int (QPoint::*of)() const) {
        const auto [first, last] = std::ranges::minmax(marks, {}, of);
        return std::pair((first.*of)(), (last.*of)());
    };
    return {way(area.left, area.right, ends(&QPoint::x)), way(area.top, area.bottom, ends(&QPoint::y))};
}

// The plan on which a mark stands that comes from another page: the one below it, else any that has products.
const CDrawImage *findPlanFor(const CDrawDoc &page, QPoint mark)
{
    // Objects come back to front, so the lowest plan under the mark wins at once, while of those
    // elsewhere the uppermost is kept.
    const CDrawImage *found = nullptr;
    for (const CDrawObj *object : page.GetObjects()) {
        if (!IsPlan(object))
            continue;
        const auto *plan = static_cast<const CDrawImage *>(object);
        if (plan->GetPositionRef().normalized().contains(mark))
            return plan;
        if (plan->ServesAsPlan())
            found = plan;
    }
    return found;
}

// Marks go along with a copy of their plan. Else they stand beside those that they would hide: each piece counts.
void placeMarks(const CDrawDoc &page, const CDrawObjList &copies, QPoint by, int step)
{
    const Rect paper({}, page.GetExtent());
    // The copies are on the page already and must be left out here, or they would be in their own
    // way.
    QSet<QPoint> taken;
    for (const CDrawObj *object : page.GetObjects())
        if (!copies.contains(object))
            for (const QPoint &mark : marksOf(object))
                taken.insert(mark);
    for (CDrawObj *object : copies) {
        const QList<QPoint> marks = marksOf(object);
        if (marks.isEmpty() || object->IsMarkOnlyFrame() || FindSetOf(object)) // which went along already, or will
            continue;
        // The plan came along if a copied image has the serial id that this frame links to, or if
        // its outermost group is such a plan. That group has been shifted by now and the marks
        // have not, so its rectangle is shifted back for the comparison.
        const bool withPlan = std::ranges::any_of(copies, [&](const CDrawObj *plan) {
            return plan != object &&
                   (plan->IsImage() ? plan->GetSerialId() == object->GetLinkId()
                                    : plan == object->GetTopGroup() && plan->KeepsForm() &&
                                          plan->GetSnapRect().translated(-by).contains(marks.first()));
        });
        const bool isLinked = object->GetLinkId() != NoObject;
        const CDrawImage *plan = withPlan || isLinked ? nullptr : findPlanFor(page, marks.first());
        QPoint way = withPlan ? by : QPoint();
        // Without any plan the marks only have to be on the paper; with one, on the part of it
        // that lies on the paper.
        if (!withPlan && !isLinked)
            way = wayInto(plan ? plan->GetPositionRef().normalized() & paper : paper, marks);
        const auto hides = [&](const QPoint &mark) { return taken.contains(mark + way); };
        while (!withPlan && step > 0 && std::ranges::any_of(marks, hides))
            way += QPoint(step, step);
        for (int i = 0; !way.isNull() && i < marks.size(); ++i)
            static_cast<CImageGuideBox *>(object)->MoveMark(i, marks[i] + way);
        if (plan) // its own stayed on another page
            object->SetLinkId(plan->GetSerialId());
    }
}

} // namespace

CDrawObjList InsertClones(CDrawDoc &page, std::vector<std::unique_ptr<CDrawObj>> clones,
                          const ClonePlacement &placement)
{
    // The new ids are all known before the first clone is changed, so clones can refer to each
    // other in either direction. The ids of the clones must differ, or two of them would get the
    // same new one.
    QHash<quint16, quint16> newIds;
    for (const auto &clone : clones)
        newIds.insert(clone->GetId(), page.NewObjectId());
    groupExclusively(page, placement.exclusiveButtons, newIds);
    // Each id that was not copied leads to NoObject, so a reference to an object left behind is
    // cut instead of hitting a stranger with the same number.
    if (!placement.samePage) // the same numbers mean other objects here
        for (quint16 id = 0; id != NoObject; ++id)
            if (!newIds.contains(id))
                newIds.insert(id, NoObject);
    const QPoint by = placement.offset    ? *placement.offset
                      : placement.topLeft ? *placement.topLeft - unionOf(clones).topLeft()
                                          : freePlace(page, clones, placement.step);

    // Collected with the old ids, so this has to happen before RemapIds, and the test for it in
    // the loop before SetId.
    QSet<quint16> attached; // to a frame that is copied with them
    for (const auto &clone : clones)
        if (const auto *part = dynamic_cast<const CDrawPart *>(clone.get()))
            attached.unite({part->GetPartData().relatedImages.begin(), part->GetPartData().relatedImages.end()});
    CDrawObjList top, copies;
    for (auto &clone : clones) {
        clone->SetSecondId(clone->GetId());
        const quint16 group = newIds.value(quint16(clone->GetGroupId()), NoObject);
        // Also true for a member whose group was not copied; on another page it then leaves that
        // group.
        const bool outermost = clone->GetGroupId() == -1 || group == NoObject;
        const bool follows = clone->HasOwner() || attached.contains(clone->GetId());
        clone->RemapIds(newIds);
        if (!placement.samePage && outermost)
            clone->SetGroupId(-1);
        clone->SetId(newIds.value(clone->GetId()));
        clone->SetSerialId(clone->GetId());
        clone->SetDocument(nullptr); // alone it moves without its group
        clone->Offset(by.x(), by.y());
        CDrawObj *added = page.Add(std::move(clone));
        copies.append(added);
        if (outermost && !follows)
            top.append(added);
    }
    placeMarks(page, copies, by, placement.step);
    NumberMarks(page, copies);
    // Runs over a copy of the list, because the loop takes objects out of the list itself.
    for (const CDrawObj *plan : CDrawObjList(top)) // its products come along as before
        for (const CDrawObj *object : plan->IsImage() ? plan->GetBelongings() : CDrawObjList())
            top.removeOne(object);
    // Locked objects drop out only if there are others; if each one is locked, they all stay in
    // the answer.
    if (top.AnyLocked() && !top.All(&CDrawObj::IsLocked))
        top.removeIf([](const CDrawObj *object) { return object->IsLocked(); });
    return top;
}

// The copies must still have the ids of their originals, as InsertClones builds its table of new
// ids from them.
std::vector<std::unique_ptr<CDrawObj>> CloneObjects(const CDrawObjList &objects)
{
    return Each<std::vector<std::unique_ptr<CDrawObj>>>(WithAllThatBelongs(objects), &CDrawObj::Snapshot);
}
