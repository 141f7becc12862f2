#include "editor/drawobj/DrawGroup.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/PropInfo.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawGroup> registration("CDrawGroup");
constexpr int DeepestNesting = 32; // damaged boards may hold groups that contain each other

void collect(const CDrawDoc &page, const CDrawObj &group, CDrawObjList &list, int depth)
{
    for (CDrawObj *object : page.GetObjects()) {
        if (object == &group || !group.OwnsGroupId(object->GetGroupId()) || list.contains(object))
            continue;
        if (object->IsGroup() && depth < DeepestNesting)
            collect(page, *object, list, depth + 1);
        list.append(object);
    }
}

} // namespace

CDrawGroup::CDrawGroup(const Rect &position, CDrawDoc *document) : CDrawRect(position, document, ObjectKind::Group)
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

bool CDrawGroup::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawRect::CopyAttributesTo(target, attached))
        return false;
    if (attached)
        for (const CDrawObj *member : GetMembers()) {
            const size_t first = attached->size();
            std::unique_ptr<CDrawObj> copy = member->CloneKeepId(target.GetDocument(), attached);
            if (!copy)
                continue;
            copy->SetGroupId(target.GetId());
            if (!member->IsGroup()) // captions of a frame belong to the same group
                for (size_t i = first; i < attached->size(); ++i)
                    (*attached)[i]->SetGroupId(target.GetId());
            attached->push_back(std::move(copy));
        }
    return true;
}

// ---- Members

template <class Change>
void CDrawGroup::ForMembers(Change change) const
{
    for (CDrawObj *member : GetMembers())
        change(*member);
}

CDrawObjList CDrawGroup::GetMembers() const
{
    CDrawObjList members;
    if (GetDocument())
        for (CDrawObj *object : GetDocument()->GetObjects())
            if (object != this && OwnsGroupId(object->GetGroupId()))
                members.append(object);
    return members;
}

void CDrawGroup::CollectMembers(CDrawObjList &list) const
{
    if (GetDocument())
        collect(*GetDocument(), *this, list, 0);
}

CDrawObj *CDrawGroup::FindFirstImageMember() const
{
    CDrawObjList members;
    CollectMembers(members);
    const auto found = std::find_if(members.begin(), members.end(), [](CDrawObj *o) { return o->IsImage(); });
    return found == members.end() ? nullptr : *found;
}

bool CDrawGroup::ContainsScaledImage() const
{
    CDrawObjList members;
    CollectMembers(members);
    return members.Any(&CDrawObj::IsScaleImage);
}

void CDrawGroup::RecalcBounds()
{
    if (GetAngle() != 0)
        return;
    Rect frame;
    ForMembers([&](const CDrawObj &member) {
        double line = member.IsLineOn() ? member.GetLineWidth() * UnitsPerPoint : 0;
        if (!member.IsImage() && !member.IsTextObject())
            line /= 2;
        const Rect place = member.GetPositionRef().normalized().grown(int(line));
        frame = frame.isNull() ? place
                               : Rect(std::min(frame.left, place.left), std::min(frame.top, place.top),
                                      std::max(frame.right, place.right), std::max(frame.bottom, place.bottom));
    });
    if (!frame.isNull())
        SetPosition(frame);
}

// ---- Place

void CDrawGroup::StoreRatios() const
{
    const GroupFrame frame = GetFrame();
    ForMembers([&](CDrawObj &member) { member.SetMemberRatio(StoreMemberRatios(frame, member.GetPositionRef())); });
}

void CDrawGroup::BeginTrack(int handle)
{
    CDrawRect::BeginTrack(handle);
    StoreRatios(); // every move of the drag starts from here
    SetNeedsMemberLayout(false);
}

void CDrawGroup::MoveTo(const Rect &position, EditHost *view)
{
    const Rect before = GetPositionRef();
    if (position == before)
        return;
    Invalidate(view);
    const bool resized = position.size() != before.size();
    if (resized && NeedsMemberLayout())
        StoreRatios();
    SetPosition(position);
    const GroupFrame frame = GetFrame();
    const QPoint by = position.topLeft() - before.topLeft();
    ForMembers([&](CDrawObj &member) {
        member.MoveTo(resized ? CalcMemberRect(frame, member.GetMemberRatio()) : member.GetPositionRef().translated(by),
                      view);
    });
    Invalidate(view);
    SetDocModified();
}

void CDrawGroup::MoveHandleTo(int handle, QPoint to, EditHost *view)
{
    if (!ContainsScaledImage())
        CDrawRect::MoveHandleTo(handle, to, view);
    else if (view)
        view->ShowMessage(u"グループ内に縮尺画像がある場合は、サイズ変更はできません。"_s);
}

void CDrawGroup::TrackFinished(int handle)
{
    CDrawRect::TrackFinished(handle);
    SetNeedsMemberLayout(true); // members may move by themselves before the next resize
}

void CDrawGroup::TransformMembers(const GroupFrame &before)
{
    const QTransform change = before.GetTransform().inverted() * GetFrame().GetTransform();
    ForMembers([&](CDrawObj &member) { TransformObject(member, change); });
    SetNeedsMemberLayout(true);
}

void CDrawGroup::SetAngle(double degrees)
{
    if (std::abs(degrees - GetAngle()) <= 0.01)
        return;
    const GroupFrame before = GetFrame();
    CDrawRect::SetAngle(degrees);
    TransformMembers(before);
}

void CDrawGroup::SetSlantX(double factor)
{
    if (std::abs(factor - GetSlantX()) <= 0.001)
        return;
    const GroupFrame before = GetFrame();
    CDrawRect::SetSlantX(factor);
    TransformMembers(before);
}

void CDrawGroup::SetSlantY(double factor)
{
    if (std::abs(factor - GetSlantY()) <= 0.001)
        return;
    const GroupFrame before = GetFrame();
    CDrawRect::SetSlantY(factor);
    TransformMembers(before);
}

bool CDrawGroup::Flip(Mirror mirror, EditHost *view)
{
    StoreRatios();
    Invalidate(view);
    CDrawObj::SetAngle(std::fmod(360 - GetAngle(), 360));
    CDrawObj::SetSlantX(-GetSlantX());
    CDrawObj::SetSlantY(-GetSlantY());
    const GroupFrame frame = GetFrame();
    ForMembers([&](CDrawObj &member) {
        member.SetMemberRatio(MirrorMemberRatio(member.GetMemberRatio(), mirror));
        member.Flip(mirror, view);
        const Rect place = CalcMemberRect(frame, member.GetMemberRatio());
        const QPoint by = place.center() - member.GetPositionRef().center();
        member.MoveTo(member.GetPositionRef().translated(by), view); // the size stays as it is
    });
    SetNeedsMemberLayout(true);
    Invalidate(view);
    return true;
}

void CDrawGroup::SetShadow(const CShadowData &shadow)
{
    CDrawRect::SetShadow(shadow);
    ForMembers([&](CDrawObj &member) {
        CShadowData own = member.GetStyle().shadow;
        own.style = shadow.style;
        own.offsetX = shadow.offsetX;
        own.offsetY = shadow.offsetY;
        own.angle = shadow.angle;
        own.height = shadow.height;
        member.SetShadow(own);
    });
}

// ---- Attributes

void CDrawGroup::SetPrintable(bool on)
{
    CDrawRect::SetPrintable(on);
    ForMembers([&](CDrawObj &member) { member.SetPrintable(on); });
}

void CDrawGroup::SetCanBeHit(bool on)
{
    CDrawRect::SetCanBeHit(on);
    ForMembers([&](CDrawObj &member) { member.SetCanBeHit(on); });
}

void CDrawGroup::SetShown(bool on)
{
    CDrawRect::SetShown(on);
    ForMembers([&](CDrawObj &member) { member.SetShown(on); });
}

bool CDrawGroup::IsEditable() const
{
    const CDrawObjList members = GetMembers();
    return !IsProtected() && (members.isEmpty() || members.All(&CDrawObj::IsEditable));
}

void CDrawGroup::SetLineOn(bool on)
{
    ForMembers([&](CDrawObj &member) { member.SetLineOn(on); });
}

void CDrawGroup::SetLineColor(const QColor &color)
{
    m_style.pen.color = toColorRef(color);
    ForMembers([&](CDrawObj &member) { member.SetLineColor(color); });
}

void CDrawGroup::SetLineWidth(double points)
{
    CDrawRect::SetLineWidth(points);
    ForMembers([&](CDrawObj &member) { member.SetLineWidth(points); });
    RecalcBounds();
}

void CDrawGroup::SetPenStyle(int style)
{
    ForMembers([&](CDrawObj &member) { member.SetPenStyle(style); });
}

void CDrawGroup::SetFillOn(bool on)
{
    CDrawRect::SetFillOn(on);
    ForMembers([&](CDrawObj &member) {
        if (member.CanFill())
            member.SetFillOn(on);
    });
}

void CDrawGroup::SetFillColor(const QColor &color)
{
    m_style.brush.color = toColorRef(color);
    m_style.fillOn = true;
    m_style.fillKind = FillKind::Solid;
    ForMembers([&](CDrawObj &member) {
        if (member.CanFill())
            member.SetFillColor(color);
    });
}

void CDrawGroup::SetShadowStyle(ShadowKind style)
{
    CDrawRect::SetShadowStyle(style);
    ForMembers([&](CDrawObj &member) { member.SetShadowStyle(style); });
}

void CDrawGroup::SetShadowColor(const QColor &color)
{
    CDrawRect::SetShadowColor(color);
    ForMembers([&](CDrawObj &member) { member.SetShadowColor(color); });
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

void CDrawGroup::ConvertToPolygon(EditHost *view)
{
    if (view)
        view->ClearSelection();
    bool refused = false;
    for (CDrawObj *member : GetMembers()) {
        const auto *shape = dynamic_cast<const CDrawRect *>(member);
        std::unique_ptr<CDrawPoly> figure = shape ? ::ConvertToPolygon(*shape, GetDocument()) : nullptr;
        if (!figure) {
            refused = true;
            continue;
        }
        CDrawObj *placed = ReplaceObject(*member, std::move(figure), view);
        if (view)
            view->Select(placed, true);
    }
    if (refused && view)
        view->ShowMessage(u"未サポートです。"_s);
}

void CDrawGroup::GetPropData(PROPINFO &info) const
{
    CDrawObjList members;
    CollectMembers(members);
    members.removeIf([](const CDrawObj *o) { return o->IsGroup(); });
    if (members.isEmpty())
        CDrawObj::GetPropData(info);
    for (qsizetype i = 0; i < members.size(); ++i) {
        PROPINFO one;
        members[i]->GetPropData(one);
        if (i == 0)
            info = one;
        else
            info.MergeMixed(one);
    }
    info.kind = GetKind();
    info.SetPosition(GetPositionRef());
    info.angle = GetAngle();
    info.slantX = GetSlantX();
    info.slantY = GetSlantY();
    info.locked = IsLocked();
}

void CDrawGroup::SetPropData(const PROPINFO &info)
{
    if (info.angle)
        SetAngle(*info.angle);
    MoveTo(info.GetPosition(GetPositionRef()));
    if (info.locked)
        SetLock(*info.locked);
    PROPINFO rest = info;
    rest.left = rest.top = rest.width = rest.height = {};
    rest.angle = rest.slantX = rest.slantY = {};
    rest.locked = {};
    CDrawObjList members;
    CollectMembers(members);
    for (CDrawObj *member : members)
        if (!member->IsGroup())
            member->SetPropData(rest);
}

int CDrawGroup::GetContextMenuIndex(bool selected) const
{
    return !selected ? 0 : GetMembers().Any(&CDrawObj::IsTextObject) ? 29 : 35;
}

// ---- Drawing, hitting, order

CPathDiagram CDrawGroup::BuildOutlinePath() const
{
    return CDrawObj::BuildOutlinePath();
}

Rect CDrawGroup::GetBoundRect(const EditHost *view) const
{
    Rect bounds = CDrawObj::GetBoundRect(view);
    ForMembers([&](const CDrawObj &member) { bounds |= member.GetBoundRect(); });
    return bounds;
}

bool CDrawGroup::Intersects(const Rect &area) const
{
    const CDrawObjList members = GetMembers();
    return std::any_of(members.begin(), members.end(), [&](const CDrawObj *o) { return o->Intersects(area); });
}

void CDrawGroup::OnDoubleClick(EditHost *view, QPoint at)
{
    // Pictures and texts take it themselves.
    for (CDrawObj *member : GetMembers())
        if ((member->IsImage() || member->IsTextObject()) && member->HitInside(at, view)) {
            member->OnDoubleClick(view, at);
            return;
        }
    CDrawObj::CycleDragMode();
    Invalidate(view);
}

bool CDrawGroup::SendToBack()
{
    const CDrawObjList members = GetMembers(); // in their order, which stays
    for (qsizetype i = members.size(); i-- > 0;)
        members[i]->SendToBack();
    return CDrawRect::SendToBack();
}

bool CDrawGroup::BringToFront()
{
    for (CDrawObj *member : GetMembers())
        member->BringToFront();
    return CDrawRect::BringToFront();
}

bool CDrawGroup::Delete()
{
    for (CDrawObjList members = GetMembers(); !members.isEmpty(); members = GetMembers())
        if (!members.first()->Delete())
            break;
    return CDrawRect::Delete();
}
