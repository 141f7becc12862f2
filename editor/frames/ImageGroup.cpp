/*
 * Makes one frame out of several objects: the members are found by the group id that they carry,
 * and the group's rectangle is computed from theirs plus a margin. While the group is open for
 * editing its members give up that id and keep an outer id instead, so code that needs them either
 * asks for the open members or calls BindMembers(false) first. Changes can mark the member layout
 * as due, and RecalcBounds then brings the rectangle up to date. The functions at the end make,
 * refit, replace and dissolve groups on a page.
 */
#include "editor/frames/ImageGroup.h"

#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupOfImpl.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/frames/ProductFrames.h"

// The bodies of the template are in GroupOfImpl.h; this line generates them here for this one base
// class.
template class GroupOf<CImageGuideBox>;

namespace {
const ArchiveClass<CImageGroup> registration("CImageGroup");

// What an object covers; of a group, what its members' outlines make together. Lines cover nothing.
QPainterPath regionOf(const CDrawObj &object)
{
    // A combination knows its own region. For other objects it is built from the members, one
    // after another onto the first, going down into inner groups. An object without members, or
    // with nothing but lines, gives its own outline.
    if (const auto *combine = dynamic_cast<const CDrawCombine *>(&object))
        return combine->GetRegion();
    CDrawObjList members = MembersOf(object);
    members.removeIf([](const CDrawObj *member) { return member->IsOpenOutline(); });
    if (members.isEmpty())
        return object.GetOutline();
    const auto *group = dynamic_cast<const CImageGroup *>(&object);
    const bool combined = group && group->DrawsMembers();
    QPainterPath region = regionOf(*members.first());
    for (qsizetype i = 1; i < members.size(); ++i)
        region = CombineOutlines(region, regionOf(*members[i]),
                                 combined ? group->GetCombineMode() : CDrawCombine::Mode::Union);
    return region;
}

// Without the objects' own lines, which would run through a combined figure.
void drawFills(DrawContext &context, const CDrawObjList &objects)
{
    for (const CDrawObj *object : objects) {
        const bool combined = object->DrawsMembers() || dynamic_cast<const CDrawCombine *>(object);
        // A plain group is taken apart so that its members lose their lines too, while a combined
        // one draws itself.
        if (object->IsGroup() && !combined) {
            drawFills(context, MembersOf(*object));
        } else if (object->IsGroup()) {
            object->Draw(context);
        } else if (object->IsShown() && !object->IsOpenOutline()) {
            // The line is turned off on a copy, since the object itself must keep it.
            const std::unique_ptr<CDrawObj> plain = object->Snapshot();
            plain->SetLineOn(false);
            plain->Draw(context);
        }
    }
}

// A combined figure has the line of its first shape; pictures, which have none, are framed in black.
ObjectStyle lineAround(const CDrawObjList &members)
{
    for (const CDrawObj *member : members) {
        if (member->IsGroup())
            return lineAround(MembersOf(*member));
        if (!member->IsImage())
            return member->GetStyle();
    }
    ObjectStyle thin;
    // Line widths are in points: this one is 5 page units, half a millimetre.
    thin.lineWidth = 5 / UnitsPerPoint;
    return thin;
}
} // namespace

CImageGroup::CImageGroup(const Rect &position, CDrawDoc *document) : GroupOf(position, document)
{
    m_style.lineOn = m_style.fillOn = false;
    m_style.fillKind = FillKind::None;
}

void CImageGroup::InitDefaults(const CProfileInfo &defaults)
{
    m_style = defaults.groupFrame.style;
    m_group.margin = defaults.groupFrame.margin;
    m_leader.shown = m_leader.anchorMarkerShown = false;
}

// ---- Storing

void CImageGroup::Serialize(CArchive &ar)
{
    CImageGuideBox::Serialize(ar);
    ar.Field<double>(m_group.margin).Field<qint32>(m_group.carried);
    LimitStored(m_group.margin, 1e5, 0);
    // The rectangle is not computed while loading but marked as due, for Layout to bring up to
    // date.
    if (ar.IsLoading())
        SetNeedsMemberLayout(true);
}

void CImageGroup::StoreExtraData(CSerializeDataList &list) const
{
    CImageGuideBox::StoreExtraData(list);
    list.SetValue<quint8>(StoredTag::GroupingFlag, m_group.groupingFlag);
    list.SetValue<qint32>(StoredTag::CombineMode, m_group.combineMode);
    list.SetValue<double>(StoredTag::GroupStretch, m_stretch);
}

void CImageGroup::LoadExtraData(const CSerializeDataList &list)
{
    CImageGuideBox::LoadExtraData(list);
    m_group.groupingFlag = list.Value<quint8>(StoredTag::GroupingFlag).value_or(1);
    m_group.combineMode = list.Value<qint32>(StoredTag::CombineMode).value_or(-1);
    m_stretch = list.Factor(StoredTag::GroupStretch);
}

void CImageGroup::ConvertOldUnits(double dpi)
{
    CImageGuideBox::ConvertOldUnits(dpi);
    SetNeedsMemberLayout(true); // the members follow one by one
}

void CImageGroup::CopyAttributesTo(CDrawObj &target) const
{
    GroupOf::CopyAttributesTo(target);
    if (auto *group = dynamic_cast<CImageGroup *>(&target)) {
        group->m_group = m_group;
        group->m_stretch = m_stretch;
    }
}

// ---- Members

CDrawObjList CImageGroup::GetBelongings() const
{
    // Open members carry this group's id only as their outer id, so they are added separately.
    CDrawObjList all = GroupOf::GetBelongings();
    all.append(GetOpenMembers());
    return all;
}

bool CImageGroup::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    // An open group is closed first, so that the drop finds the members bound to it again.
    BindMembers(false);
    return GroupOf::AcceptDrop(drop, view);
}

void CImageGroup::MoveTo(const Rect &position, EditHost *view)
{
    // The leader's end goes first, while GetPositionRef still gives the old place.
    MoveLeaderEnd(GetPositionRef().normalized(), position.normalized());
    if (view && position != GetPositionRef())
        SetPlacedAutomatically(false);
    // The old place of the plan has to be noted before the move, as the marks on it are led from
    // there to the new one at the end. If it is empty, the last loop has nothing to do.
    const Rect plan = KeepsForm() && !IsGrouped() ? GetSnapRect() : Rect();
    GroupOf::MoveTo(position, view);
    for (CDrawObj *member : CollectMembers()) {
        auto *plan = IsPlan(member) ? static_cast<CDrawImage *>(member) : nullptr;
        const CDrawObjList products = plan ? plan->GetBoundObjects(BoundObjects::All) : CDrawObjList();
        // A plan and its products are treated as one only if the products all have the same
        // outermost group as this one; a single product elsewhere makes the loop skip the plan.
        const auto isHere = [this](const CDrawObj *product) {
            return product->GetTopGroup() == (IsGrouped() ? GetTopGroup() : this);
        };
        if (products.isEmpty() || !std::ranges::all_of(products, isHere))
            continue;
        plan->TakeFormerGround(); // all of it goes as one: nothing has to make room
        for (CDrawObj *product : products)
            if (auto *frame = dynamic_cast<CImageGuideBox *>(product))
                frame->KeepStand();
    }
    for (CImageGuideBox *product : plan.isEmpty() ? QList<CImageGuideBox *>() : GetProducts())
        if (product->HasMark() && !product->FindPlan() && plan.contains(product->GetAnchor()))
            product->KeepMarksOn(plan, GetSnapRect()); // a picture would lead them itself
}

void CImageGroup::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    MoveLeaderEnd(GetPositionRef().normalized(), Rect::fromRectF(share.normalized()));
    m_group.margin *= letters;
    GroupOf::TakeShare(share, letters, view);
}

void CImageGroup::FollowPicture(const Rect &before, const Rect &after)
{
    // A group that its products fill well follows like a single frame. Otherwise it is shifted as
    // a whole, and its marks are then led from the old picture to the new one.
    if (StandsTogether())
        return CImageGuideBox::FollowPicture(before, after);
    const QPoint by = WayOf(before, after); // it may stand around the plan, with its middle there
    Offset(by.x(), by.y());
    KeepMarksOn(before, after);
}

bool CImageGroup::SetScaleDenominator(double scale)
{
    const Rect plan = GetSnapRect();
    // The group ids are noted because the products leave the group while the scale changes. They
    // get them back whether it changed or not, and RecalcBounds has to wait for that, or it would
    // miss them.
    QList<std::pair<CImageGuideBox *, int>> products;
    for (CImageGuideBox *product : GetProducts())
        products.emplace_back(product, product->GetGroupId());
    for (const auto &[product, group] : products)
        product->SetGroupId(-1); // they follow their plan as others do
    const bool changed = GroupOf::SetScaleDenominator(scale);
    for (const auto &[product, group] : products) {
        if (changed && !product->FindPlan()) {
            product->FollowPicture(plan, GetSnapRect());
            product->StepAside(plan, GetSnapRect());
        }
        product->SetGroupId(group);
    }
    if (changed)
        RecalcBounds();
    return changed;
}

QList<CImageGuideBox *> CImageGroup::GetProducts() const
{
    QList<CImageGuideBox *> products;
    for (CDrawObj *member : CollectMembers())
        if (IsEquipObject(member) && !FindSetOf(member))
            products += static_cast<CImageGuideBox *>(member);
    return products;
}

void CImageGroup::SetPlacedAutomatically(bool automatic)
{
    CImageGuideBox::SetPlacedAutomatically(automatic);
    for (CDrawObj *member : GetMembers())
        if (auto *frame = dynamic_cast<CImageGuideBox *>(member))
            frame->SetPlacedAutomatically(automatic);
}

void CImageGroup::SetMargin(double mm)
{
    m_group.margin = mm;
    RecalcBounds();
}

void CImageGroup::FitToMembers()
{
    SetNeedsMemberLayout(true);
    for (CDrawObj *member : CollectMembers()) // inner groups before those around them
        if (auto *inner = dynamic_cast<CImageGroup *>(member))
            inner->RecalcBounds();
    RecalcBounds();
}

Rect CImageGroup::CalcGroupRect() const
{
    Rect frame;
    for (const CDrawObj *member : IsOpen() ? GetOpenMembers() : GetMembers()) {
        if (!member->IsShown())
            continue;
        const auto *part = dynamic_cast<const CDrawPart *>(member);
        frame = UnionOfPlaces(frame, part ? part->GetRectWithCaptions() : member->GetDisplayRect().normalized());
    }
    // Without a shown member the rectangle stays null and gets no margin. The margin is in
    // millimetres: 2.5 becomes 25 units.
    return frame.isNull() ? frame : frame.grown(int(m_group.margin * 10));
}

CDrawObjList CImageGroup::GetVisibleMembers() const
{
    CDrawObjList members = GetOpenMembers();
    // An open group gives its direct members, a closed one the single objects at whatever depth,
    // without the groups between.
    if (members.isEmpty()) {
        members = CollectMembers();
        members.removeIf([](const CDrawObj *member) { return member->IsGroup(); });
    }
    return members;
}

// A product counts if it has a mark and its anchor is exactly that of the group.
QList<const CImageGuideBox *> CImageGroup::FindMarkedProducts() const
{
    QList<const CImageGuideBox *> products;
    for (const CDrawObj *member : GetVisibleMembers())
        if (const auto *frame = dynamic_cast<const CImageGuideBox *>(member);
            frame && frame->HasMark() && frame->GetAnchor() == GetAnchor())
            products += frame;
    return products;
}

bool CImageGroup::StandsTogether() const
{
    const auto areaOf = [](const Rect &place) { return double(place.width()) * place.height(); };
    double filled = 0;
    for (const CDrawObj *member : GetVisibleMembers())
        if (const auto *frame = dynamic_cast<const CImageGuideBox *>(member))
            filled += areaOf(frame->GetRectWithCaptions());
    // In an equipment frame the products with their captions must fill more than half of the box:
    // of 1000 by 600, more than 300000 square units. Other groups count as standing together
    // however sparse they are.
    return !IsEquipmentFrame() || filled > areaOf(GetLineBox()) / 2;
}

Rect CImageGroup::LineBoxAt(const Rect &place) const
{
    return IsBoxDrawn() ? place.normalized() : place.normalized().grown(-GetInset());
}

std::optional<Rect> CImageGroup::GetPlaceBesideMark() const
{
    // There is no such place if the box is drawn, if the anchor lies outside the group or if no
    // product shares its anchor; otherwise it is the place of the first product that does.
    if (IsBoxDrawn() || !GetPositionRef().normalized().contains(GetAnchor()))
        return std::nullopt;
    const QList<const CImageGuideBox *> marked = FindMarkedProducts();
    return marked.isEmpty() ? std::nullopt : std::optional(marked.first()->GetPositionRef().normalized());
}

// Nobody sees a box without line and fill: the line goes on to the member that lies next to its end.
QPoint CImageGroup::GetLeaderEnd(const LeaderLine &line) const
{
    if (IsBoxDrawn())
        return line.attachment;
    constexpr int inside = 5, corner = 50; // pictures cover its end
    constexpr int notable = 25;
    const bool upright = line.side == Side::Top || line.side == Side::Bottom;
    // Where one product alone has the mark, the line leads to it if none lies before it.
    const QList<const CImageGuideBox *> marked = FindMarkedProducts();
    std::optional<int> nearest;
    QPoint end = line.attachment;
    for (const CDrawObj *member : GetVisibleMembers()) {
        if (!member->IsShown() || member->GetRelatedObject())
            continue;
        // Captions count only for a line that comes from above or below; from the side it goes to
        // the object's own rectangle.
        const auto *part = dynamic_cast<const CDrawPart *>(member);
        const Rect place = part && upright ? part->GetRectWithCaptions() : member->GetPositionRef().normalized();
        const auto within = [](int at, int from, int to, int margin) {
            // Narrow members get a smaller margin, or clamp would be called with its lower limit
            // above the upper one.
            margin = std::min(margin, (to - from) / 2);
            const int best = std::clamp(at, from + margin, to - margin);
            // For a member from 1000 to 1400 and a margin of 50, 1030 is kept, as 1050 is only 20
            // away; 1010 becomes 1050, being 40 away; and 990, which misses the member, gives 1050
            // too.
            return at > from && at < to && std::abs(at - best) < notable ? at : best; // else a straight line has a step
        };
        const QPoint at(within(line.attachment.x(), place.left, place.right, upright ? corner : inside),
                        within(line.attachment.y(), place.top, place.bottom, upright ? inside : corner));
        const QPoint by = at - line.attachment;
        const bool leadsThere = marked.size() == 1 && marked.first() == member;
        // The one marked product counts only the way along the line, less 1, so that it wins
        // against a member at the same distance but not against one that lies clearly before it.
        const int way = leadsThere ? std::abs(upright ? by.y() : by.x()) - 1 : by.manhattanLength();
        // The fallback of way + 1 lets the first candidate in; after that a tie keeps the earlier
        // one.
        if (way < nearest.value_or(way + 1)) {
            nearest = way;
            end = at;
        }
    }
    return end;
}

ObjectClasses CImageGroup::GetClasses() const
{
    ObjectClasses classes = ObjectClass::Group | ObjectClass::ImageGroup;
    classes.setFlag(ObjectClass::EquipmentFrame, GetFrameKind() == FrameKind::Equipment);
    return classes;
}

// ---- Open for editing. The members remember the group; nothing else does.

CDrawObjList CImageGroup::GetOpenMembers() const
{
    CDrawObjList members;
    if (GetDocument())
        for (CDrawObj *object : GetDocument()->GetObjects())
            if (object != this && object->GetOuterGroupId() == GetId())
                members.append(object);
    return members;
}

void CImageGroup::BindMembers(bool open)
{
    if (open == IsOpen())
        return;
    for (CDrawObj *member : open ? GetMembers() : GetOpenMembers()) {
        // One of the two ids names this group at a time: the group id while it is closed, the
        // outer id while it is open. The searches for members rely on that.
        member->SetGroupId(open ? -1 : GetId());
        member->SetOuterGroupId(open ? GetId() : -1);
        if (auto *frame = dynamic_cast<CImageGuideBox *>(member); frame && open)
            frame->KeepLeaderOutside();
        // Inner groups open and close along with this one. On closing they have fitted themselves
        // before this one measures them below.
        if (auto *inner = dynamic_cast<CImageGroup *>(member))
            inner->BindMembers(open);
    }
    if (!open)
        FitToMembers();
    Invalidate();
}

CDrawObj *CImageGroup::EndEdit(EditHost *view)
{
    BindMembers(false);
    return GroupOf::EndEdit(view);
}

// ---- Place, drawing, order

void CImageGroup::Layout()
{
    if (NeedsMemberLayout())
        RecalcBounds();
}

void CImageGroup::TrackFinished(int handle)
{
    const Rect start = Rect::fromRectF(GetTrackStart().rect.normalized()), dragged = GetPositionRef();
    GroupOf::TrackFinished(handle);
    // Other handles than those up to Left, and turned or slanted boxes, are left without a refit.
    if (handle <= 0 || handle > Handle::Left || IsRotated() || IsSlanted())
        return;
    FitToMembers();
    // The margin has its width again. The side across from the handle stays, or the middle, and the members follow.
    const Rect now = GetPositionRef();
    // Say the box ran from 1000 to 1400 and its right side was dragged to 1500. If the refit gives
    // 1010 to 1480, the left side did not move in the drag, so the group is shifted by -10 and
    // ends at 1000 to 1470.
    MoveTo(now.translated(dragged.left == start.left     ? dragged.left - now.left
                          : dragged.right == start.right ? dragged.right - now.right
                                                         : dragged.center().x() - now.center().x(),
                          dragged.top == start.top         ? dragged.top - now.top
                          : dragged.bottom == start.bottom ? dragged.bottom - now.bottom
                                                           : dragged.center().y() - now.center().y()));
    Invalidate();
}

void CImageGroup::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    // An equipment frame leaves out its box when it belongs to a set, another group when it is
    // itself a member of a group.
    const bool isOneOfMany = IsEquipmentFrame() ? FindSetOf(this) != nullptr : IsGroupMember();
    if (!isOneOfMany && IsBoxDrawn())
        PaintOutline(context, GetOutlineLook());
    if (DrawsMembers() && !IsOpen())
        DrawCombined(context);
    DrawLeader(context);
    if (!context.OnScreen() || !IsOpen())
        return;
    const PainterState state(context.painter);
    // A pen of width 0 stays one pixel wide at whatever zoom.
    context.painter.setPen(QPen(QColor(0, 0, 255, 128), 0, Qt::DashLine));
    context.painter.setBrush(Qt::NoBrush);
    context.painter.drawRect(CalcGroupRect().toRectF());
}

QPainterPath CImageGroup::GetRegion() const
{
    return regionOf(*this);
}

void CImageGroup::DrawCombined(DrawContext &context) const
{
    const QPainterPath region = GetRegion();
    const CDrawObjList members = GetMembers();
    {
        const PainterState state(context.painter);
        // The clip is for the fills alone and ends with the block: the line below runs along the
        // edge of the region, and the clip would cut off its outer half.
        context.painter.setClipPath(region, Qt::IntersectClip);
        drawFills(context, members);
    }
    DrawOutlineStroke(context, {lineAround(members), region, Rect::around(region.boundingRect()), {}});
    for (const CDrawObj *member : members)
        if (member->IsOpenOutline() && GetCombineMode() == CombineMode::Union)
            member->Draw(context);
}

bool CImageGroup::Intersects(const Rect &area) const
{
    // A combined figure is tested by the centre of the area alone, so an area that merely touches
    // its rim does not count.
    return DrawsMembers() ? GetRegion().contains(area.normalized().toRectF().center()) : GroupOf::Intersects(area);
}

// What one member cannot do would take the others apart. Pictures that lie beside each other would have to change
// places in a mirror.
Abilities CImageGroup::GetAbilities() const
{
    Abilities abilities = Ability::Default;
    const CDrawObjList members = CollectMembers();
    const auto consistsOfPoints = [](const CDrawObj *member) { // which turn with the group
        return member->IsConnectable() || member->HasExactPoints();
    };
    // One member that cannot turn or slant takes that ability from the whole group. Inner groups
    // are passed over because their members are in the list themselves.
    for (const CDrawObj *member : members)
        for (const Ability ability : {Ability::Rotate, Ability::Slant})
            if (!member->IsGroup() && !consistsOfPoints(member) && !member->Can(ability))
                abilities.setFlag(ability, false);
    const auto pictures = std::ranges::count_if(
        members, [](const CDrawObj *member) { return member->IsImage() || member->IsImageBalloon(); });
    abilities.setFlag(Ability::Flip, !IsOpen() && pictures <= 1 && !KeepsScale());
    return abilities;
}

void CImageGroup::OnDoubleClick(EditHost *view, QPoint at)
{
    CDrawObjList members = CollectMembers();
    members.removeIf([&](const CDrawObj *member) {
        return member->IsGroup() || !member->IsShown() || !member->HitInside(at, view);
    });
    // The last member hit is the one drawn on top. Pictures, films and sounds take the click
    // themselves and the group stays closed, even when it is protected, as that is asked only
    // afterwards.
    CDrawObj *hit = members.isEmpty() ? nullptr : members.last();
    if (hit && (hit->IsImage() || hit->IsMovieObject() || hit->IsSoundObject()))
        return hit->OnDoubleClick(view, at);
    if (IsProtected())
        return;
    BindMembers(true);
    if (view)
        view->ClearSelection();
    if (view && hit && hit->IsTextObject() && !hit->HasOwner()) {
        view->Select(hit);
        hit->OnDoubleClick(view, at);
    }
}

void CImageGroup::PlaceBelowFirstMember()
{
    const CDrawObjList members = CollectMembers();
    if (members.isEmpty())
        return;
    const CDrawObjList &objects = GetDocument()->GetObjects();
    const auto first = std::ranges::find_first_of(objects, members) - objects.begin(), own = objects.indexOf(this);
    // The target index counts without the group itself. With the order A, member, B, group it goes
    // to 1, right below the member. With group, A, member the member is at 2 but slips to 1 once
    // the group is taken out, so the target is 1 as well.
    GetDocument()->MoveObject(this, first > own ? first - 1 : first);
}

namespace {
void applyToBox(ObjectStyle &style, const PROPINFO &info)
{
    style.lineOn = info.lineOn.value_or(style.lineOn);
    style.lineWidth = info.lineWidth.value_or(style.lineWidth);
    if (info.lineColor)
        style.pen.color = toColorRef(*info.lineColor);
    info.pen.ApplyTo(style.pen);
    if (info.fillKind) {
        style.fillKind = *info.fillKind;
        // Choosing a kind of fill also turns the fill on or off. Fields that are not set leave the
        // style as it is.
        style.fillOn = *info.fillKind != FillKind::None;
    }
    if (info.fillColor)
        style.brush.color = toColorRef(*info.fillColor);
}
} // namespace

int CImageGroup::GetPageMask() const
{
    const int group = ObjPage::GroupFrame | ObjPage::GroupFill | ObjPage::Leader;
    return group | (IsEquipmentFrame() ? ObjPage::Mark | ObjPage::MarkColor : 0);
}

// Attributes are those of the members; the box has line and fill of its own.
void CImageGroup::GetPropData(PROPINFO &info) const
{
    GroupOf::GetPropData(info);
    PROPINFO box;
    box.SetStyle(m_style);
    info.SetGroupBox(box);
    info.groupBox.margin = m_group.margin;
    GetLeaderFields(info);
    GetMarkFields(info);
}

void CImageGroup::SetPropData(const PROPINFO &info)
{
    const Rect before = GetPositionRef();
    PROPINFO forMembers = info;
    if (IsEquipmentFrame()) { // maybe only some of its marks are selected
        // The marks are set through the group below, so the members' copy of the changes carries
        // none; otherwise marks that are not selected would change too.
        forMembers.mark = {};
        SetMarkFields(info);
    }
    GroupOf::SetPropData(forMembers);
    if (GetPositionRef() != before)
        SetPlacedAutomatically(false);
    m_style.shadow.style = info.shadowStyle.value_or(m_style.shadow.style);
    if (info.shadowColor)
        m_style.shadow.color = toColorRef(*info.shadowColor);
    applyToBox(m_style, info.GetGroupBox());
    m_style.transparency = info.groupBox.transparency.value_or(m_style.transparency);
    if (info.groupBox.margin)
        SetMargin(*info.groupBox.margin);
    SetLeaderFields(info);
    // A box with line or fill would cover the members that lie below it, so it goes under them.
    if (m_style.lineOn || m_style.fillOn)
        PlaceBelowFirstMember();
}

// ---- Commands

CImageGroup *GroupObjects(CDrawDoc &page, const CDrawObjList &objects, const CProfileInfo &defaults)
{
    if (objects.size() < 2)
        return nullptr;
    // The place of the first object is provisional; RecalcBounds replaces it once the members are
    // known.
    auto made = std::make_unique<CImageGroup>(objects.first()->GetPositionRef(), &page);
    made->InitDefaults(defaults);
    made->SetId(page.NewObjectId());
    made->SetSerialId(made->GetId());
    auto *group = static_cast<CImageGroup *>(page.Add(std::move(made)));
    group->SetPlacedAutomatically(std::ranges::all_of(objects, [](const CDrawObj *object) {
        const auto *frame = dynamic_cast<const CImageGuideBox *>(object);
        return frame && frame->IsPlacedAutomatically();
    }));
    // The ids have to be set first: both calls below find the members by them.
    for (CDrawObj *object : objects)
        object->SetGroupId(group->GetId());
    group->RecalcBounds();
    group->PlaceBelowFirstMember();
    return group;
}

void FitGroups(const CDrawObjList &before, const CDrawDoc &page)
{
    QHash<quint16, Rect> places;
    QSet<int> changed;
    // The list has to hold copies made before the change, as their places are compared with those
    // on the page. An object that has gone marks the group it was in; one that moved or is new
    // marks the group it is in now. A new one has no former place and is compared with an empty
    // Rect.
    for (const CDrawObj *former : before) {
        places.insert(former->GetId(), former->GetPositionRef());
        if (!page.FindObject(former->GetId()))
            changed.insert(former->GetGroupId());
    }
    const auto stands = [&](const CDrawObj *object) {
        return places.value(object->GetId()) == object->GetPositionRef();
    };
    for (const CDrawObj *object : page.GetObjects())
        if (!stands(object))
            changed.insert(object->GetGroupId());
    for (const int id : std::as_const(changed)) {
        CDrawObj *inner = page.FindObject(quint16(id)), *top = inner ? inner->GetTopGroup() : nullptr;
        // The outermost group is refitted, which takes the inner ones along. A group that has
        // itself changed place is left as it is.
        if (auto *group = dynamic_cast<CImageGroup *>(top ? top : inner); group && stands(group))
            group->FitToMembers();
    }
}

CDrawObj *ReplaceWithParts(CDrawObj &object, const CDrawObjList &parts)
{
    // There must be at least one part. With a single part no group is made, and the part itself
    // replaces the object.
    CDrawObj *result = parts.first();
    if (CImageGroup *group = GroupObjects(*object.GetDocument(), parts, CProfileInfo())) {
        ObjectStyle bare = group->GetStyle();
        bare.lineOn = bare.fillOn = false;
        bare.fillKind = FillKind::None;
        group->SetStyle(bare);
        group->SetMargin(0);
        result = group;
    }
    // The members are noted while the group's id still leads to them, then bound to the id that
    // the result has after the replacement.
    const CDrawObjList members = MembersOf(*result);
    result = ReplaceObject(object, object.GetDocument()->Remove(result), nullptr);
    for (CDrawObj *member : members)
        member->SetGroupId(result->GetId());
    return result;
}

CDrawObjList UngroupObject(CDrawObj &group)
{
    CDrawDoc *page = group.GetDocument();
    if (!page || !group.IsGroup())
        return {};
    // An open group is closed first, or MembersOf would miss its members.
    if (auto *image = dynamic_cast<CImageGroup *>(&group))
        image->BindMembers(false);
    if (auto *combine = dynamic_cast<CDrawCombine *>(&group))
        combine->SetCombineMode(CDrawCombine::Mode::None); // it hides its members
    const CDrawObjList members = MembersOf(group);
    for (CDrawObj *member : members) {
        // The members go to the group around this one, if there is one, so outer groups stay
        // whole.
        member->SetGroupId(group.GetParentId());
        if (auto *frame = dynamic_cast<CImageGuideBox *>(member))
            frame->KeepLeaderOutside();
    }
    // Asked before Remove, after which the group may no longer exist.
    const bool isSet = IsEquipImageGroup(&group);
    page->Remove(&group); // without the members that it would take along
    if (isSet)
        NumberMarks(*page, members);
    return members;
}
