/*
 * Takes snapshots of objects, tells whether the live ones still match them and puts them back. A
 * state finds its object again by page and id, so one that is gone makes the comparison false and
 * is passed over when restoring.
 */
#include "editor/document/ObjectStates.h"

#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/GroupOf.h"

QByteArray StoredBytes(const CDrawObjList &objects)
{
    BoardContext context;
    return Archived([&](CArchive &ar) { WriteObjects(ar, objects); }, &context);
}

void ObjectStates::Keep(const CDrawObj &object)
{
    CDrawObjList objects = object.IsGroup() ? AllMembersOf(object) : CDrawObjList();
    objects.prepend(const_cast<CDrawObj *>(&object));
    for (const CDrawObj *each : std::as_const(objects))
        m_states.push_back({each->GetDocument(), each->GetId(), each->Snapshot()});
}

bool ObjectStates::AreStillSo() const
{
    return std::ranges::all_of(m_states, [](const State &state) {
        CDrawObj *object = state.page ? state.page->FindObject(state.id) : nullptr;
        // Compares serialized forms, so a difference counts only if it would be stored.
        return object && StoredBytes({object}) == StoredBytes({state.object.get()});
    });
}

// The list is emptied as it is taken, so a second call does nothing.
void ObjectStates::Restore()
{
    // Groups come before their members: what they pass on to them is put right after it.
    for (const State &state : std::exchange(m_states, {})) {
        CDrawObj *object = state.page ? state.page->FindObject(state.id) : nullptr;
        if (!object)
            continue;
        // CopyAttributesTo may overwrite the second id; the object keeps its present one.
        const quint16 secondId = object->GetSecondId();
        object->Invalidate();
        object->SetPosition(
            state.object->GetPositionRef()); // lines bring their points along, and then get the old ones
        state.object->CopyAttributesTo(*object);
        object->SetSecondId(secondId);
        object->SetPosition(state.object->GetPositionRef());
        object->Invalidate();
    }
}
