/*
 * Lets a group act on the page through its members: most setters pass a value on to them, and most
 * questions are answered from them. A resize runs from MoveTo to Resize, which measures the frame
 * inside the rim before and after and hands the change to ShareOut, or to ResizePlan for groups
 * that keep their form. Both start from what StoreStart noted in m_rim, m_start and the members'
 * ratios. BeginTrack notes it once for a whole drag and TrackFinished drops it; outside a drag
 * each Resize notes it afresh, as long as NeedsMemberLayout is set. Turning and slanting go
 * through TakeMembersAlong, which applies the difference between the old and the new frame to each
 * member.
 */
#pragma once

// The bodies of GroupOf. Only the files that make a class of it include them.

#include "editor/document/DrawDoc.h"
#include "editor/document/ObjectFile.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/DrawPart.h"
#include "editor/image/PlanScale.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"
#include "platform/Geometry.h"

#include <algorithm>
#include <cmath>

// ---- Members

template <class Base>
CDrawObjList GroupOf<Base>::GetBelongings() const
{
    // StoreStart relies on this: through it the members of inner groups are found and stored as
    // well.
    CDrawObjList all = Base::GetBelongings();
    all.append(GetMembers());
    return all;
}

template <class Base>
bool GroupOf<Base>::KeepsScale() const
{
    // Looks into inner groups, too. One scale image anywhere is enough to refuse a new scale and
    // the dragging of handles.
    return CollectMembers().Any(&CDrawObj::IsScaleImage);
}

template <class Base>
std::optional<double> GroupOf<Base>::GetPlanScale() const
{
    // The first member in page order that knows a scale decides. An inner group is asked in the
    // same way, while the number of a dimension line is passed over.
    for (const CDrawObj *member : GetMembers())
        if (const auto scale = IsDrawnPlan(member) ? member->GetScaleDenominator() : member->GetPlanScale();
            scale && member->GetKind() != ObjectKind::DimensionLine)
            return scale;
    return {};
}

// The group's own number tells nothing: only its members have a scale.
template <class Base>
bool GroupOf<Base>::SetScaleDenominator(double scale)
{
    if (!KeepsForm() || KeepsScale() || scale <= 0)
        return false;
    const QPoint corner = StayingCorner(GetSnapRect()); // lines and texts around the walls keep their size
    // From 1:100 to 1:50 the factor is 2: the plan becomes twice as large about the corner that
    // stays.
    const double factor = this->GetScaleDenominator() / scale;
    const QTransform change = About(corner, QTransform::fromScale(factor, factor));
    // Inner groups are in this list beside their own members, so each object is resized by itself
    // and none passes the change on.
    for (CDrawObj *member : CollectMembers())
        member->ResizeWithPlan(change);
    this->ResizeWithPlan(change);
    // Only now, because not everything grows by the factor and the frame has to fit what came out.
    RecalcBounds();
    this->NoteWay(change);
    return true;
}

template <class Base>
Rect GroupOf<Base>::CalcGroupRect() const
{
    Rect frame;
    ForMembers([&](const CDrawObj &member) {
        double line = member.IsLineOn() ? member.GetLineWidth() * UnitsPerPoint : 0;
        // Half of a line lies outside the outline of a shape, but all of it outside a picture or
        // text: a line of 10 units adds 5 or 10.
        if (!member.IsImage() && !member.IsTextObject())
            line /= 2;
        frame = UnionOfPlaces(frame, member.GetPositionRef().normalized().grown(int(line)));
    });
    return frame;
}

template <class Base>
void GroupOf<Base>::RecalcBounds()
{
    if (!this->IsRotated() && !this->IsSlanted()) {
        // Without members there is nothing to measure, and the group keeps its place.
        if (const Rect frame = CalcGroupRect(); !frame.isNull())
            SetPosition(frame);
        return;
    }
    const QTransform turn = GetFrame().GetTransform(), upright = turn.inverted();
    const QRectF before = GetPositionRef().normalized().toRectF();
    QRectF frame = before;
    // Outlines are turned back into the upright frame and joined to the old one, which is why this
    // frame can grow but not shrink.
    ForMembers([&](const CDrawObj &member) { frame |= upright.map(member.GetOutline()).boundingRect(); });
    // Differences of up to one unit come from rounding; following them would let the frame creep
    // outwards with each call.
    if (before.adjusted(-1, -1, 1, 1).contains(frame))
        return;
    // The new frame will turn about its own centre, so that centre has to be brought to where it
    // lies on the page.
    frame.moveCenter(turn.map(frame.center()));
    SetPosition(Rect::fromRectF(frame));
}

template <class Base>
void GroupOf<Base>::ConvertToPolygon(EditHost *view)
{
    if (view)
        view->ClearSelection();
    bool refused = false;
    // The list is a copy, so replacing members does not disturb the loop. One that cannot be
    // converted stays as it is, and a single message follows at the end for all of them.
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
        view->ShowMessage(QStringLiteral("未サポートです。"));
}

template <class Base>
bool GroupOf<Base>::IsAcceptedFile(const QString &path) const
{
    // Goes by the extension alone; whether the file can be read shows when AcceptDrop imports it.
    return picture::kindByExtension(path) == PictureKind::ObjectFile;
}

template <class Base>
bool GroupOf<Base>::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const QString path = this->ResolvePath(drop.GetValue(QStringLiteral("ファイル名")));
    if (!GetDocument() || !IsAcceptedFile(path))
        return false;
    // Taken before the import, so that only the old members are deleted below.
    const CDrawObjList former = GetMembers();
    const QPoint corner = GetPositionRef().topLeft() + QPoint(GetInset(), GetInset());
    const Result<CDrawObjList> added = ImportObjectFile(path, *GetDocument(), corner);
    if (!added || added->isEmpty()) // the old members stay
        return false;
    for (CDrawObj *member : former)
        if (GetDocument()->GetObjects().contains(member)) // some take others with them
            member->Delete();
    // The new objects join after the old ones are gone, so RecalcBounds measures just them.
    for (CDrawObj *member : *added)
        member->SetGroupId(GetId());
    this->SetTagText(path);
    RecalcBounds();
    // Ratios and rim still belong to the former members; this makes the next resize note them
    // again.
    SetNeedsMemberLayout(true);
    Invalidate(view);
    return true;
}

// ---- Place

template <class Base>
GroupFrame GroupOf<Base>::GetMembersFrame() const
{
    GroupFrame frame = GetFrame();
    frame.rect = frame.rect.normalized().adjusted(m_rim.left, m_rim.top, -m_rim.right, -m_rim.bottom);
    // At least 1 x 1, even if the rim takes up the whole box, because Resize and ResizingOf divide
    // by these sides.
    frame.rect.setSize(frame.rect.size().expandedTo({1, 1}));
    return frame;
}

template <class Base>
Rect GroupOf<Base>::CalcRim() const
{
    // The rim is measured along the page, which means nothing for a turned or slanted box.
    if (this->IsRotated() || this->IsSlanted())
        return {};
    if (const int inset = GetInset(); !KeepsForm())
        return {inset, inset, inset, inset};
    const Rect box = GetPositionRef().normalized();
    Rect places, rim; // what is written on a plan keeps its size
    ForMembers([&](const CDrawObj &m) { places = UnionOfPlaces(places, m.GetDisplayRect().normalized()); });
    // With a box from 0 to 200 and members from 10 to 180, the rim is 10 on the left and 20 on the
    // right. Without any extent in a direction it stays 0 there.
    if (places.width() > 0)
        rim.left = places.left - box.left, rim.right = box.right - places.right;
    if (places.height() > 0)
        rim.top = places.top - box.top, rim.bottom = box.bottom - places.bottom;
    return rim;
}

template <class Base>
QSize GroupOf<Base>::GetRim() const
{
    const Rect rim = NeedsMemberLayout() ? CalcRim() : m_rim; // a drag goes on with what it began with
    return {rim.left + rim.right, rim.top + rim.bottom};
}

template <class Base>
Rect GroupOf<Base>::GetSnapRect() const
{
    Rect walls;
    // Members of inner groups count as well. Texts and dimension lines around the walls do not, so
    // a plan snaps by its walls; without walls or drawings the whole box serves.
    for (const CDrawObj *member : CollectMembers())
        if (member->GetKind() == ObjectKind::Wall || (member->IsImage() && member->KeepsForm()))
            walls = UnionOfPlaces(walls, member->GetDisplayRect());
    return walls.isNull() ? Base::GetSnapRect() : walls;
}

template <class Base>
CDrawObjList GroupOf<Base>::GetSharers() const
{
    CDrawObjList sharers = CollectMembers();
    // Walks over a second list because the first one grows meanwhile. The check keeps out captions
    // that are members themselves, which would otherwise be resized twice.
    for (const CDrawObj *member : CollectMembers())
        if (const auto *part = dynamic_cast<const CDrawPart *>(member))
            for (CDrawObj *caption : part->GetAttachedObjects())
                if (!sharers.contains(caption))
                    sharers.append(caption);
    return sharers;
}

// Products and photographs with their captions; what else is on a plan counts in another scale.
inline bool LooksTheSameOnPlans(const CDrawObj &member)
{
    // On a plan these follow the overall change from their stored state through TakeShare; all
    // others go through ResizeWithPlan.
    return member.HasOwner() || (member.IsImage() && !member.IsGroup() && !member.KeepsForm());
}

template <class Base>
void GroupOf<Base>::StoreStart()
{
    // Must come first, as GetMembersFrame takes the rim off the box and the ratios count from what
    // is left.
    m_rim = CalcRim();
    m_start = {};
    const bool isPlan = KeepsForm();
    const GroupFrame frame = GetMembersFrame();
    for (CDrawObj *sharer : isPlan ? CDrawObjList() : GetSharers())
        sharer->SetMemberRatio(StoreMemberRatios(frame, sharer->GetExactPlace()));
    // Stored after the ratios are set, so that bringing an object back cannot return older ones. A
    // plan stores only what ResizePlan will bring back.
    for (CDrawObj *object : WithAllThatBelongs(GetMembers()))
        if (!isPlan || LooksTheSameOnPlans(*object))
            m_start.objects.emplace_back(object, object->Snapshot());
}

// Every move of a drag starts from where that began, so that nothing drifts.
template <class Base>
void GroupOf<Base>::ShareOut(double letters, EditHost *view)
{
    // Steps of 1.5 and 1.2 add up to 1.8. That total is right because the objects are brought back
    // to their first look before it is applied.
    m_start.letters *= letters;
    for (const auto &[object, before] : m_start.objects)
        object->BringBack(*before);
    const GroupFrame frame = GetMembersFrame();
    for (CDrawObj *sharer : GetSharers())
        sharer->TakeShare(CalcMemberRect(frame, sharer->GetMemberRatio()), m_start.letters, view);
}

// As a whole, with the members of groups within it.
template <class Base>
void GroupOf<Base>::ResizePlan(const QTransform &change, EditHost *view)
{
    m_start.change *= change;
    for (const auto &[object, before] : m_start.objects)
        object->BringBack(*before);
    // The length of the transformed unit width: the bare factor of size, whatever turn the change
    // contains.
    const double factor = std::hypot(m_start.change.m11(), m_start.change.m12());
    // What was brought back takes the whole change since the start; the rest still stands where
    // the last step left it and takes this step alone.
    for (CDrawObj *member : GetSharers())
        if (LooksTheSameOnPlans(*member))
            member->TakeShare(m_start.change.mapRect(member->GetExactPlace()), factor, view);
        else
            member->ResizeWithPlan(change, view);
}

// As a part of another group, whose sharers its members are, too.
template <class Base>
void GroupOf<Base>::TakeShare(const QRectF &share, double letters, EditHost *)
{
    const QSizeF before = this->GetExactPlace().size(), after = share.size();
    // From 100 x 100 to 200 x 100 the stretch doubles. An empty size on either side would divide
    // by zero and leaves it unchanged.
    if (!before.isEmpty() && !after.isEmpty())
        m_stretch *= after.width() / before.width() * before.height() / after.height();
    this->ScaleLook(letters);
    this->SetExactPlace(share);
}

template <class Base>
void GroupOf<Base>::BeginTrack(int handle)
{
    Base::BeginTrack(handle);
    StoreStart();
    // Keeps Resize from storing again at each step, so the whole drag counts from this moment.
    SetNeedsMemberLayout(false);
}

template <class Base>
void GroupOf<Base>::MoveTo(const Rect &wanted, EditHost *view)
{
    const Rect before = GetPositionRef(), position = this->GetAllowedPlace(wanted);
    if (position == before)
        return;
    // Only a pure move goes on below; with another size the members need new shares instead of an
    // offset.
    if (position.size() != before.size())
        return Resize(position, view);
    // Once before and once after the move, so that both the old and the new area are redrawn.
    Invalidate(view);
    SetPosition(position);
    const QPoint by = position.topLeft() - before.topLeft();
    ForMembers([&](CDrawObj &member) { member.MoveTo(member.GetPositionRef().translated(by), view); });
    this->NoteWay(QTransform::fromTranslate(by.x(), by.y()));
    Invalidate(view);
    SetDocModified();
}

template <class Base>
void GroupOf<Base>::Resize(const Rect &position, EditHost *view)
{
    Invalidate(view);
    // A resize outside a drag has no stored start yet and makes its own.
    if (NeedsMemberLayout())
        StoreStart();
    const GroupFrame before = GetMembersFrame();
    SetPosition(position);
    // The rim has not changed in between, so it keeps its width and only the space within it is
    // resized.
    const GroupFrame after = GetMembersFrame();
    const double across = after.rect.width() / before.rect.width(), down = after.rect.height() / before.rect.height();
    const double pressed = std::min(m_stretch, 1.0);
    m_stretch *= across / down;
    // Letters follow the side that has grown less. Twice the width alone gives a stretch of 2 and
    // letters of 1; twice the height after that brings the stretch back to 1 and the letters to 2.
    // Half the width alone gives 0.5 for both.
    const double letters = down * std::min(m_stretch, 1.0) / pressed;
    this->NoteWay(ResizingOf(before, after));
    if (KeepsForm())
        ResizePlan(ResizingOf(before, after), view);
    else
        ShareOut(letters, view);
    // Outside a drag the stored objects served this one resize; during a drag the next step still
    // needs them.
    if (NeedsMemberLayout())
        m_start = {};
    Invalidate(view);
    SetDocModified();
}

template <class Base>
void GroupOf<Base>::MoveHandleTo(int handle, QPoint to, EditHost *view)
{
    // Scale images fix the size of what they show, so the handles do nothing but explain that.
    if (!KeepsScale())
        Base::MoveHandleTo(handle, to, view);
    else if (view)
        view->ShowMessage(QStringLiteral("グループ内に縮尺画像がある場合は、サイズ変更はできません。"));
}

template <class Base>
void GroupOf<Base>::TrackFinished(int handle)
{
    Base::TrackFinished(handle);
    m_start = {};
    SetNeedsMemberLayout(true); // members may move by themselves before the next resize
}

template <class Base>
void GroupOf<Base>::TakeMembersAlong(const auto &turn)
{
    const GroupFrame before = GetFrame();
    turn();
    // Undoes the old frame and applies the new one: from 30 to 45 degrees, each member turns by 15
    // about the centre of the group.
    const QTransform change = before.GetTransform().inverted() * GetFrame().GetTransform();
    ForMembers([&](CDrawObj &member) { TransformObject(member, change); });
    SetNeedsMemberLayout(true);
}

template <class Base>
void GroupOf<Base>::SetAngle(double degrees)
{
    // A difference of 0.01 degrees or less changes nothing, which spares the members needless
    // recalculation. The call to Base turns the frame alone.
    if (std::abs(degrees - GetAngle()) > 0.01)
        TakeMembersAlong([&] { Base::SetAngle(degrees); });
}

template <class Base>
void GroupOf<Base>::SetSlantX(double factor)
{
    // As with the angle, tiny differences are ignored, here up to a factor of 0.001.
    if (std::abs(factor - GetSlantX()) > 0.001)
        TakeMembersAlong([&] { Base::SetSlantX(factor); });
}

template <class Base>
void GroupOf<Base>::SetSlantY(double factor)
{
    if (std::abs(factor - GetSlantY()) > 0.001)
        TakeMembersAlong([&] { Base::SetSlantY(factor); });
}

template <class Base>
bool GroupOf<Base>::Flip(Mirror mirror, EditHost *view)
{
    Invalidate(view);
    // Calls CDrawObj directly because the group's own setters would turn the members as well, and
    // FlipAbout mirrors those one by one. An angle of 30 becomes 330, and 0 stays 0.
    this->CDrawObj::SetAngle(std::fmod(360 - GetAngle(), 360));
    this->CDrawObj::SetSlantX(-GetSlantX());
    this->CDrawObj::SetSlantY(-GetSlantY());
    const QPointF middle = GetPositionRef().toRectF().center();
    ForMembers([&](CDrawObj &member) { FlipAbout(middle, member, mirror, view); });
    SetNeedsMemberLayout(true);
    Invalidate(view);
    return true;
}

template <class Base>
void GroupOf<Base>::SetShadow(const CShadowData &shadow)
{
    Base::SetShadow(shadow);
    ForMembers([&](CDrawObj &member) {
        // Starts from the member's own shadow, so whatever is not copied here, such as its colour,
        // stays different from member to member.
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

template <class Base>
bool GroupOf<Base>::IsPrintable() const
{
    const CDrawObjList members = GetMembers();
    // An empty group answers for itself alone; otherwise a single member that is not printed is
    // enough for no.
    return Base::IsPrintable() && (members.isEmpty() || members.All(&CDrawObj::IsPrintable));
}

template <class Base>
bool GroupOf<Base>::IsEditable() const
{
    const CDrawObjList members = GetMembers();
    return !IsProtected() && (members.isEmpty() || members.All(&CDrawObj::IsEditable));
}

template <class Base>
void GroupOf<Base>::SetLineColor(const QColor &color)
{
    m_style.pen.color = toColorRef(color);
    ForMembers([&](CDrawObj &member) { member.SetLineColor(color); });
}

template <class Base>
void GroupOf<Base>::SetLineWidth(double points)
{
    Base::SetLineWidth(points);
    ForMembers([&](CDrawObj &member) { member.SetLineWidth(points); });
    // The frame includes the members' lines, so it has to be measured again after they have their
    // new width.
    RecalcBounds();
}

template <class Base>
void GroupOf<Base>::SetFillOn(bool on)
{
    Base::SetFillOn(on);
    ForMembers([&](CDrawObj &member) {
        // Members without an area to fill are left alone.
        if (member.CanFill())
            member.SetFillOn(on);
    });
}

template <class Base>
void GroupOf<Base>::SetFillColor(const QColor &color)
{
    m_style.brush.color = toColorRef(color);
    // Choosing a colour also turns the fill on and replaces a gradation, even if the group had no
    // fill before.
    m_style.fillOn = true;
    m_style.fillKind = FillKind::Solid;
    ForMembers([&](CDrawObj &member) {
        if (member.CanFill())
            member.SetFillColor(color);
    });
}

template <class Base>
void GroupOf<Base>::GetPropData(PROPINFO &info) const
{
    CDrawObjList members = CollectMembers();
    // Inner groups drop out because their members are already in the list and would otherwise
    // count twice.
    members.removeIf([](const CDrawObj *o) { return o->IsGroup(); });
    if (members.isEmpty())
        this->CDrawObj::GetPropData(info);
    for (qsizetype i = 0; i < members.size(); ++i) {
        PROPINFO one;
        members[i]->GetPropData(one);
        // The first member is taken whole, so that the others are merged with real values and not
        // with a blank set.
        if (i == 0)
            info = one;
        else
            info.MergeMixed(one);
    }
    // Place, angle, slant and lock describe the group itself and replace what the members gave.
    info.kind = GetKind();
    info.SetPosition(this->GetShownPlace());
    info.angle = GetAngle();
    info.slantX = GetSlantX();
    info.slantY = GetSlantY();
    info.locked = IsLocked();
}

template <class Base>
void GroupOf<Base>::SetPropData(const PROPINFO &info)
{
    if (info.angle)
        SetAngle(*info.angle);
    this->TakeShownPlace(info);
    if (info.locked)
        SetLock(*info.locked);
    PROPINFO rest = info;
    // What the group has taken for itself must not reach the members: with its position, they
    // would all be put in the same place.
    rest.DropPosition();
    rest.angle = rest.slantX = rest.slantY = {};
    rest.locked = {};
    rest.groupBox = {}; // what the group draws by itself
    rest.leader = {};
    for (CDrawObj *member : CollectMembers())
        if (!member->IsGroup())
            member->SetPropData(rest);
}

template <class Base>
int GroupOf<Base>::GetContextMenuIndex() const
{
    // Only direct members count here; a text within an inner group does not change the menu.
    return GetMembers().Any(&CDrawObj::IsTextObject) ? ObjMenu::GroupWithTexts : ObjMenu::Group;
}

// ---- Drawing, hitting, order

template <class Base>
Rect GroupOf<Base>::GetBoundRect(const EditHost *view) const
{
    // Members may reach beyond the frame, for instance with a shadow, so their bounds are added to
    // its own.
    Rect bounds = this->CDrawObj::GetBoundRect(view);
    ForMembers([&](const CDrawObj &member) { bounds |= member.GetBoundRect(); });
    return bounds;
}

template <class Base>
bool GroupOf<Base>::Intersects(const Rect &area) const
{
    const CDrawObjList members = GetMembers();
    // The gaps between members do not belong to the group, and an empty group is not met anywhere.
    return std::any_of(members.begin(), members.end(), [&](const CDrawObj *o) { return o->Intersects(area); });
}

template <class Base>
void GroupOf<Base>::OnDoubleClick(EditHost *view, QPoint at)
{
    // Pictures and texts take it themselves.
    for (CDrawObj *member : GetMembers())
        if ((member->IsImage() || member->IsTextObject()) && member->HitInside(at, view)) {
            member->OnDoubleClick(view, at);
            return;
        }
    this->CDrawObj::CycleDragMode();
    Invalidate(view);
}

template <class Base>
bool GroupOf<Base>::SendToBack()
{
    const CDrawObjList members = GetMembers(); // in their order, which stays
    // From the last to the first: with A, B and C, C goes back first and A last, which leaves A,
    // B, C. The group itself then goes behind them.
    for (qsizetype i = members.size(); i-- > 0;)
        members[i]->SendToBack();
    return Base::SendToBack();
}

template <class Base>
bool GroupOf<Base>::BringToFront()
{
    // Here the forward order keeps A, B, C as they were, and the group follows in front of them.
    for (CDrawObj *member : GetMembers())
        member->BringToFront();
    return Base::BringToFront();
}
