/*
 * Finds the members of groups and implements the plain group. Membership is not stored as a list
 * in the group: objects carry a group id, and a search of the page compares it with the ids the
 * group owns. Nested groups are resolved by recursion on top of that search.
 */
#include "editor/drawobj/DrawGroup.h"

#include "editor/drawobj/GroupOfImpl.h"

namespace {
const ArchiveClass<CDrawGroup> registration("CDrawGroup");
}

// Gives direct members in page order. A group that is on no page has none.
CDrawObjList MembersOf(const CDrawObj &group)
{
    CDrawObjList members;
    if (group.GetDocument())
        for (CDrawObj *object : group.GetDocument()->GetObjects())
            if (object != &group && group.OwnsGroupId(object->GetGroupId()))
                members.append(object);
    return members;
}

CDrawObjList AllMembersOf(const CDrawObj &group)
{
    CDrawObjList all;
    for (CDrawObj *member : MembersOf(group)) {
        if (member->IsGroup())
            all.append(AllMembersOf(*member));
        // Inner members come before their group: if a group holds A and a group H with B in it,
        // the result is A, B, H.
        all.append(member);
    }
    return all;
}

CDrawObjList WithMembers(CDrawObj *object)
{
    CDrawObjList all = object->IsGroup() ? AllMembersOf(*object) : CDrawObjList();
    all.append(object);
    return all;
}

template class GroupOf<CDrawRect>;

CDrawGroup::CDrawGroup(const Rect &position, CDrawDoc *document) : GroupOf(position, document, ObjectKind::Group)
{
    m_style.pen.color = 0x99CC00;
    m_style.brush.color = 0xFFFFFF;
}

void CDrawGroup::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    // The members may not be loaded yet at this point, so their layout is just marked as due.
    if (ar.IsLoading())
        SetNeedsMemberLayout(true);
}

CDrawObj *CDrawGroup::FindFirstImageMember() const
{
    const CDrawObjList members = CollectMembers();
    const auto found = std::ranges::find_if(members, [](CDrawObj *o) { return o->IsImage(); });
    return found == members.end() ? nullptr : *found;
}

const ObjectStyle &CDrawGroup::GetSeenStyle() const
{
    const CDrawObj *image = FindFirstImageMember();
    return image ? image->GetStyle() : m_style;
}
