// Sets of products: their marks and how many pieces they have.
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/EditHost.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"

using namespace Qt::StringLiterals;

// Asks with -1, so one selected mark anywhere in the set is enough for the menu of marks.
int CImageGroup::GetContextMenuIndex() const
{
    return !IsEquipmentFrame()   ? GroupOf::GetContextMenuIndex()
           : GetMarkSelected(-1) ? ObjMenu::EquipmentMark
                                 : ObjMenu::EquipmentGroup;
}

// Those of the base come first, as the line leads there. Their order stays while marks are dragged.
QList<CImageGroup::Mark> CImageGroup::GetMarks() const
{
    // The place in this list is the mark number that the other methods of the group take, while
    // Mark::number counts within its frame. The list is built anew on each call.
    QList<Mark> marks;
    if (GetFrameKind() != FrameKind::Equipment)
        return marks;
    QList<CImageGuideBox *> frames;
    for (CDrawObj *member : CollectMembers())
        if (auto *frame = IsEquipImageFrame(member) ? static_cast<CImageGuideBox *>(member) : nullptr;
            frame && frame->HasMark())
            frames += frame;
    const auto find = [&](auto &&isBase) { return std::ranges::find_if(frames, isBase); };
    const auto plays = [](QStringView role) {
        return [role](const CImageGuideBox *frame) { return frame->GetGuideInfo().GetValue(ProductKey::Role) == role; };
    };
    // The base is sought by role, then the indoor unit, and at last the frame whose anchor is that
    // of the group.
    auto base = find(plays(ProductRole::Base));
    if (base == frames.end())
        base = find(plays(ProductRole::Indoor));
    if (base == frames.end())
        base = find([this](const CImageGuideBox *frame) { return frame->GetAnchor() == GetAnchor(); });
    // Moves the base to the front and leaves the others in order: a, b, c with c as base becomes
    // c, a, b.
    if (base != frames.end())
        std::rotate(frames.begin(), base, base + 1);
    for (CImageGuideBox *frame : frames)
        for (int i = 0; i < frame->GetMarkCount(); ++i)
            marks.append({frame, i});
    return marks;
}

// A group without marks still counts as one, and GetMarkObject(0) then gives the group itself.
int CImageGroup::GetMarkCount() const
{
    return std::max(1, int(GetMarks().size()));
}

CImageGuideBox *CImageGroup::GetMarkObject(int mark)
{
    const QList<Mark> marks = GetMarks();
    if (marks.isEmpty())
        return mark == 0 ? this : nullptr;
    return mark < 0 || mark >= marks.size() ? nullptr : marks[mark].frame->GetMarkObject(marks[mark].number);
}

void CImageGroup::MoveMark(int mark, QPoint to)
{
    const QList<Mark> marks = GetMarks();
    if (mark < 0 || mark >= marks.size())
        return CImageGuideBox::MoveMark(mark, to);
    Invalidate();
    marks[mark].frame->MoveMark(marks[mark].number, to);
    // The group's anchor goes along with its first mark. GetMarks may know the base by nothing but
    // this equality, so without it the numbering could change during a drag.
    if (mark == 0)
        SetAnchorPoint(to);
    Invalidate();
}

quint8 CImageGroup::GetMarkSelected(int mark) const
{
    const QList<Mark> marks = GetMarks();
    for (int i = 0; i < marks.size(); ++i)
        if (const quint8 flags = mark < 0 || mark == i ? marks[i].frame->GetMarkSelected(marks[i].number) : 0)
            return flags;
    return 0;
}

// Equal marks on one spot look like one: they are selected, moved and deleted together.
void CImageGroup::SetMarkSelected(int mark, quint8 flags)
{
    const QList<Mark> marks = GetMarks();
    const CImageGuideBox *chosen = GetMarkObject(mark);
    const auto covers = [chosen](const CImageGuideBox *other) {
        return chosen && other && other->GetAnchor() == chosen->GetAnchor() &&
               other->GetMarkNumber() == chosen->GetMarkNumber() &&
               other->GetEquipInfo().markColour == chosen->GetEquipInfo().markColour;
    };
    for (int i = 0; i < marks.size(); ++i) {
        const auto &[frame, number] = marks[i];
        // The mark that was named gets the flags in full. Those it covers get them without
        // LeadingMark, so that one click does not make several marks lead.
        if (mark < 0 || mark == i)
            frame->SetMarkSelected(number, flags);
        else if (covers(frame->GetMarkObject(number)))
            frame->SetMarkSelected(number, flags & ~LeadingMark);
    }
}

void CImageGroup::RemoveMark(int mark)
{
    const QList<Mark> marks = GetMarks();
    if (mark < 0 || mark >= marks.size())
        return;
    marks[mark].frame->RemoveMark(marks[mark].number);
    if (mark == 0) // the line leads to the next one
        SetAnchorPoint(marks[mark].frame->GetAnchor());
}

// Part of a set can go only in whole sets. With two indoor units and one outdoor unit per set,
// selecting two and one is one set and passes; selecting two and none gives 1 against 0 and is
// refused with a message. With no mark or every mark selected the check does not apply.
bool CImageGroup::DeleteGuarded(EditHost *view)
{
    QHash<CImageGuideBox *, int> selected;
    const QList<Mark> marks = GetMarks();
    int all = 0;
    for (const Mark &mark : marks) {
        const bool chosen = mark.frame->GetMarkSelected(mark.number) != 0;
        // Also makes an entry of 0 for a frame without selected marks, which the comparison below
        // needs to notice that a product was left out.
        selected[mark.frame] += chosen;
        all += chosen;
    }
    std::optional<int> sets;
    for (const auto &[frame, count] : selected.asKeyValueRange()) {
        const int pieces = PiecesOfOneSet(*frame);
        const bool whole = count % pieces == 0 && sets.value_or(count / pieces) == count / pieces;
        if (all > 0 && all < marks.size() && !whole) {
            if (view)
                view->ShowMessage(u"形名または数量が一致しませんので、削除できません！"_s);
            return false;
        }
        sets = count / pieces;
    }
    return GroupOf::DeleteGuarded(view);
}

// Declares the marks the member has now to be the pieces of one set.
static void storeSetCount(CImageGuideBox &member)
{
    CImageGuideInfo info = member.GetGuideInfo();
    info.SetValue(ProductKey::Quantity, QString::number(member.GetMarkCount()));
    member.SetGuideInfo(info);
}

void CImageGroup::StoreSetCounts()
{
    // Asked once before the loop, because storing a count changes the very quantities that
    // HasSetCounts compares.
    const bool known = HasSetCounts();
    for (CDrawObj *member : GetMembers())
        if (!known && IsEquipImageFrame(member))
            storeSetCount(static_cast<CImageGuideBox &>(*member));
    // From here on HasSetCounts has no members to check and answers true.
    m_group.groupingFlag = 0;
    SetDocModified();
}

// A set from an album that grew before its counts were settled holds whole sets by those of the album.
bool CImageGroup::HasSetCounts() const
{
    std::optional<int> sets;
    for (const CDrawObj *member : m_group.groupingFlag ? GetMembers() : CDrawObjList()) {
        if (!IsSoldInSet(member))
            return false;
        const auto &frame = static_cast<const CImageGuideBox &>(*member);
        const int pieces = PiecesOf(frame.GetGuideInfo().GetValue(ProductKey::Quantity));
        if (frame.GetMarkCount() != pieces * sets.value_or(frame.GetMarkCount() / pieces))
            return false;
        sets = frame.GetMarkCount() / pieces;
    }
    return true;
}

void CImageGroup::ShareMark(CImageGuideBox &member) const
{
    member.ChangeMarks([&](CEquipInfo &look) {
        const int own = look.markNumber;
        if (own != GetMarkNumber() && !EquipMark::GetMarkText(own).isEmpty()) { // else it is a sketch of the product
            look.markNumber = GetMarkNumber();
            // Remembers the first number for good: a mark 3 that joins a set numbered 7 and later
            // one numbered 9 still has 3 as its own.
            look.ownNumber = look.ownNumber < 0 ? own : look.ownNumber;
        }
        look.markColour = GetEquipInfo().markColour;
    });
}

void CImageGroup::Insert(CImageGuideBox &frame)
{
    ShareMark(frame);
    // Comes before the frame gets the group's id, so the answer is about the set as it was.
    if (HasSetCounts())
        storeSetCount(frame);
    frame.SetGroupId(GetId());
    frame.FitSet();
    SetLeaderShape(FitLeader(GetLineBox(), GetAnchor(), GetLeaderShape()));
    SetDocModified();
}

// While the counts of a set are not settled, all marks of a member count as one set, so
// DeleteGuarded lets such a member go only as a whole. Otherwise, and for a frame in no set, the
// product's quantity decides.
int PiecesOfOneSet(const CImageGuideBox &member)
{
    const CDrawDoc *page = member.GetDocument();
    const auto *set = page ? dynamic_cast<const CImageGroup *>(page->FindObject(quint16(member.GetParentId())))
                           : nullptr;
    return set && !set->HasSetCounts() ? member.GetMarkCount()
                                       : PiecesOf(member.GetGuideInfo().GetValue(ProductKey::Quantity));
}
