/*
 * Searches and questions ordered lists of objects, widens a selection to what belongs to it, and
 * writes and reads such lists. The order is that of the page with the front-most last, which is
 * why ObjectAt searches from the end. ReadObjects repairs the nesting of groups before it hands
 * the objects over, so later walks from group to group come to an end.
 */
#include "editor/drawobj/DrawObjList.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/BoardContext.h"

#include <QSet>

#include <algorithm>

CDrawObj *CDrawObjList::ObjectAt(QPoint at, const EditHost *view) const
{
    // Hidden objects are passed over, so a shown one behind them can still be found.
    const auto found = std::find_if(rbegin(), rend(),
                                    [&](CDrawObj *o) { return o->IsShown() && o->HitInside(at, view); });
    return found == rend() ? nullptr : *found;
}

Rect CDrawObjList::GetUnionRect() const
{
    Rect all;
    for (const CDrawObj *object : *this)
        all |= object->GetBoundRect();
    return all;
}

bool CDrawObjList::Any(bool (CDrawObj::*question)() const) const
{
    return std::any_of(begin(), end(), [&](const CDrawObj *o) { return (o->*question)(); });
}

bool CDrawObjList::All(bool (CDrawObj::*question)() const) const
{
    return !isEmpty() && std::all_of(begin(), end(), [&](const CDrawObj *o) { return (o->*question)(); });
}

bool CDrawObjList::AnyHasText() const
{
    return std::any_of(begin(), end(), [](const CDrawObj *o) { return !o->GetText().isEmpty(); });
}

bool CDrawObjList::ApplyTextFormat(const PROPINFO &format, EditHost *view) const
{
    bool applied = false;
    // The operator does not stop at the first success, so each object gets the format.
    for (CDrawObj *object : *this)
        applied |= object->ApplyTextFormat(format, view);
    return applied;
}

CDrawObjList WithAllThatBelongs(CDrawObjList objects)
{
    QSet<const CDrawObj *> known(objects.begin(), objects.end());
    // Goes by index because the list grows during the loop, and what is appended gets its turn
    // too. The set keeps objects that belong to each other from being added forever.
    for (qsizetype i = 0; i < objects.size(); ++i)
        for (CDrawObj *object : objects[i]->GetBelongings())
            if (!known.contains(object)) {
                known.insert(object);
                objects.append(object);
            }
    if (const CDrawDoc *page = objects.isEmpty() ? nullptr : objects.first()->GetDocument()) {
        // Rebuilt from the page to get its order: C with its belonging A becomes A, C. Objects
        // that are not on the page of the first one drop out.
        objects = page->GetObjects();
        objects.removeIf([&](const CDrawObj *object) { return !known.contains(object); });
    }
    return objects;
}

namespace {

// Takes groups apart that contain each other or lie deeper in others than anyone makes them: every way through the
// groups of a page ends soon. True: there were such groups.
bool untangleGroups(const std::vector<std::unique_ptr<CDrawObj>> &objects)
{
    constexpr int deepest = 32;
    QHash<quint16, CDrawObj *> groups;
    bool repaired = false;
    const auto takeOut = [&](CDrawObj &group) {
        // Only the tie to the outer group is cut; the group keeps its own members.
        group.SetGroupId(-1);
        repaired = true;
    };
    for (const auto &object : objects) {
        if (!object->IsGroup())
            continue;
        // The first group with an id is the one that ids lead to.
        if (!groups.contains(object->GetId()))
            groups.insert(object->GetId(), object.get());
        else if (object->IsGrouped())
            takeOut(*object); // the page knows another group by that id
    }
    constexpr int backToItself = -1;
    const auto stepsOut = [&](const CDrawObj &group) {
        int steps = 0;
        // The limit also ends a walk that runs into a ring without the starting group in it.
        for (const CDrawObj *outer = &group; outer->IsGrouped() && steps <= deepest; ++steps) {
            outer = groups.value(quint16(outer->GetGroupId()));
            if (!outer)
                break;
            if (outer == &group)
                return backToItself;
        }
        return steps;
    };
    // One cut opens a ring: if A and B contain each other, A is taken out, and B then lies one
    // step deep in A.
    for (const auto &object : objects)
        if (object->IsGroup() && stepsOut(*object) == backToItself)
            takeOut(*object);
    // Has to follow the pass above, since a group that merely leads into a ring would otherwise
    // count as too deep.
    for (const auto &object : objects)
        if (object->IsGroup() && stepsOut(*object) > deepest)
            takeOut(*object);
    return repaired;
}

} // namespace

void WriteObjects(CArchive &ar, const CDrawObjList &objects)
{
    ar.WriteCount(quint32(objects.size()));
    for (CDrawObj *object : objects)
        ar.WriteObject(object);
}

std::vector<std::unique_ptr<CDrawObj>> ReadObjects(CArchive &ar)
{
    std::vector<std::unique_ptr<CDrawObj>> objects;
    BoardContext *context = BoardContext::Of(ar);
    const quint32 count = ar.ReadCount(2);
    for (quint32 i = 0; i < count && ar.ok(); ++i) {
        // Counts the objects after this one: 4 while the first of 5 is read.
        if (context)
            context->objectsLeft = int(count - i - 1);
        std::unique_ptr<CDrawObj> object = ar.ReadObjectAs<CDrawObj>();
        if (!object)
            ar.FailDamaged(); // no program leaves places empty
        else if (ar.ok())
            objects.push_back(std::move(object));
    }
    // The repair stands first in the condition, so it also runs without a context.
    if (untangleGroups(objects) && context)
        context->repaired = true;
    return objects;
}
