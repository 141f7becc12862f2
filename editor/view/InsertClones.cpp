/*
 * Copies a selection out of a page and puts clones into one. The first function walks the page's
 * object list, not the selection, so that the clones keep the page's order. The second goes over
 * the clones twice: all new ids must be known before references are rewritten, as a clone may
 * refer to one that comes later.
 */
#include "editor/view/InsertClones.h"

#include "editor/document/DrawDoc.h"
#include "editor/view/DrawView.h"

namespace {

constexpr int pasteOffset = 50; // 5 mm

} // namespace

std::vector<std::unique_ptr<CDrawObj>> CloneSelectionInOrder(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    // Members and captions come along with what they belong to.
    const auto belongs = [&](const CDrawObj *object) {
        if (selection.contains(const_cast<CDrawObj *>(object)))
            return true;
        const CDrawObj *group = object->GetTopGroup();
        // A related object counts as owner only if HasOwner says so; other relations do not pull
        // an object in.
        const CDrawObj *owner = object->HasOwner() ? object->GetRelatedObject() : nullptr;
        return (group && selection.contains(const_cast<CDrawObj *>(group))) ||
               (owner && selection.contains(const_cast<CDrawObj *>(owner)));
    };
    std::vector<std::unique_ptr<CDrawObj>> clones;
    for (const CDrawObj *object : view.GetDocument()->GetObjects()) {
        if (belongs(object))
            clones.push_back(object->Snapshot());
    }
    return clones;
}

void InsertClones(CDrawView &view, std::vector<std::unique_ptr<CDrawObj>> clones, Placement placement)
{
    CDrawDoc &page = *view.GetDocument();
    QHash<quint16, quint16> newIds;
    for (const auto &clone : clones) {
        const quint16 old = clone->GetId();
        clone->SetSecondId(old);
        clone->SetDocument(&page);
        clone->SetId(page.NewObjectId());
        clone->SetSerialId(clone->GetId());
        newIds.insert(old, clone->GetId());
    }
    QPoint by;
    if (placement == Placement::BesideOld && !clones.empty()) {
        const auto covered = [&](const Rect &r) {
            const CDrawObjList &objects = page.GetObjects();
            return std::any_of(objects.begin(), objects.end(),
                               [&](const CDrawObj *o) { return o->GetPositionRef() == r; });
        };
        // Only the first clone is tested, and all move by the same distance, so their arrangement
        // stays. With equal objects at 0 and +50, the copy lands at +100.
        while (covered(clones.front()->GetPositionRef().translated(by)))
            by += QPoint(pasteOffset, pasteOffset);
    }
    CDrawObjList added;
    for (auto &clone : clones) {
        clone->RemapIds(newIds);
        if (!by.isNull())
            clone->SetPosition(clone->GetPositionRef().translated(by));
        CDrawObj *object = page.Add(std::move(clone));
        // Members and captions are added too, but are left out of the new selection.
        if (!object->IsGrouped() && !object->HasOwner())
            added.append(object);
    }
    view.Select(added);
}
