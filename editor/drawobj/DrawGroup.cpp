#include "editor/drawobj/DrawGroup.h"

#include "editor/document/ObjectFile.h"
#include "editor/drawobj/GroupOfImpl.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawGroup> registration("CDrawGroup");
constexpr int DeepestNesting = 32; // damaged boards may hold groups that contain each other

} // namespace

void CollectGroupMembers(const CDrawDoc &page, const CDrawObj &group, CDrawObjList &list, int depth)
{
    for (CDrawObj *object : page.GetObjects()) {
        if (object == &group || !group.OwnsGroupId(object->GetGroupId()) || list.contains(object))
            continue;
        if (object->IsGroup() && depth < DeepestNesting)
            CollectGroupMembers(page, *object, list, depth + 1);
        list.append(object);
    }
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
    if (ar.IsLoading())
        SetNeedsMemberLayout(true);
}

CDrawObj *CDrawGroup::FindFirstImageMember() const
{
    CDrawObjList members;
    CollectMembers(members);
    const auto found = std::find_if(members.begin(), members.end(), [](CDrawObj *o) { return o->IsImage(); });
    return found == members.end() ? nullptr : *found;
}

bool CDrawGroup::IsAcceptedFile(const QString &path) const
{
    return picture::kindByExtension(path) == PictureKind::ObjectFile;
}

bool CDrawGroup::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const QString path = ResolvePath(drop.GetValue(u"ファイル名"_s));
    if (!GetDocument() || !IsAcceptedFile(path))
        return false;
    const CDrawObjList former = GetMembers();
    const Result<CDrawObjList> added = ImportObjectFile(path, *GetDocument(), GetPositionRef().topLeft());
    if (!added || added->isEmpty())
        return false;
    for (CDrawObj *member : former)
        member->Delete();
    for (CDrawObj *member : *added)
        member->SetGroupId(GetId());
    RecalcBounds();
    SetNeedsMemberLayout(true);
    Invalidate(view);
    return true;
}

QColor CDrawGroup::GetLineColor() const
{
    const CDrawObj *image = FindFirstImageMember();
    return image ? image->GetLineColor() : CDrawRect::GetLineColor();
}

QColor CDrawGroup::GetFillColor() const
{
    const CDrawObj *image = FindFirstImageMember();
    return image ? image->GetFillColor() : CDrawRect::GetFillColor();
}

FillKind CDrawGroup::GetFillType() const
{
    const CDrawObj *image = FindFirstImageMember();
    return image ? image->GetFillType() : CDrawRect::GetFillType();
}

ShadowKind CDrawGroup::GetShadowStyle() const
{
    const CDrawObj *image = FindFirstImageMember();
    return image ? image->GetShadowStyle() : CDrawRect::GetShadowStyle();
}

QColor CDrawGroup::GetShadowColor() const
{
    const CDrawObj *image = FindFirstImageMember();
    return image ? image->GetShadowColor() : CDrawRect::GetShadowColor();
}

FillPalette CDrawGroup::GetFillDialogId() const
{
    return FindFirstImageMember() ? FillPalette::ColoursAndNone : FillPalette::Full;
}

void CDrawGroup::ApplyFillToMembers()
{
    ForMembers([&](CDrawObj &member) {
        if (!member.CanFill())
            return;
        ObjectStyle style = member.GetStyle();
        style.fillOn = m_style.fillOn;
        style.fillKind = m_style.fillKind;
        style.brush = m_style.brush;
        style.gradation = m_style.gradation;
        style.texture = m_style.texture;
        style.pattern = m_style.pattern;
        member.SetStyle(style);
    });
}

CPathDiagram CDrawGroup::BuildOutlinePath() const
{
    return CDrawObj::BuildOutlinePath();
}
