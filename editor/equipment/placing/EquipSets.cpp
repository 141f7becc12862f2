/*
 * Builds sets of products, groups of frames that share the mark of one base member, and keeps them
 * consistent. PlaceSet makes frames for new products and hands them to MakeSetOnPlan, while
 * GroupEquipFrames joins frames that are already on the page. A member's role is stored as text in
 * its guide info and helps to find the base; RelayoutEquipGroup copies the base's mark and anchor
 * to the group, so it runs after the base or the members change. AddSets and SetPiecesOfOneSet
 * keep a member's number of marks in step with its pieces per set.
 */
#include "editor/equipment/placing/EquipSets.h"

#include "common/DialogParts.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/view/DrawView.h"

#include <QListWidget>

using namespace Qt::StringLiterals;

namespace {

QString roleOf(const CImageGuideBox &member)
{
    return member.GetGuideInfo().GetValue(ProductKey::Role);
}

CImageGuideBox *FindEquipMemberByValue(const CImageGroup &set, QStringView role)
{
    for (CDrawObj *member : set.GetMembers())
        if (CImageGuideBox *frame = PlacedProduct(member); frame && roleOf(*frame) == role)
            return frame;
    return nullptr;
}

// The line of a set looks like those of single products.
void takeLineOfProducts(CImageGroup &set, const CProfileInfo &options)
{
    FrameDefaults look = options.groupFrame;
    look.style = set.GetStyle();
    look.leader = options.equipmentFrame.leader;
    set.ApplyFrameProfile(look);
}

// "基準商品選択": which product gives the set its mark.
CImageGuideBox *askForBase(const CDrawObjList &candidates, QWidget *parent)
{
    // Each candidate must be a CImageGuideBox, as the casts here do not check. GroupEquipFrames
    // therefore puts a set's base in place of the set.
    QDialog dialog(parent);
    dialog.setWindowTitle(u"基準商品選択"_s);
    auto *list = new QListWidget;
    for (const CDrawObj *object : candidates) {
        const auto &frame = static_cast<const CImageGuideBox &>(*object);
        list->addItem(QStringList{frame.GetPartNumber(), frame.GetProductName()}.join(u"  "_s).trimmed());
    }
    list->setCurrentRow(0);
    QObject::connect(list, &QListWidget::itemDoubleClicked, &dialog, &QDialog::accept);
    MakeColumn(&dialog, {new QLabel(u"基準となる商品画像を選択してください。"_s), list, MakeOkCancel(&dialog)});
    return dialog.exec() == QDialog::Accepted ? static_cast<CImageGuideBox *>(candidates.value(list->currentRow()))
                                              : nullptr;
}

} // namespace

QString GetSetModel(const std::vector<CDropInfo> &parts)
{
    for (const CDropInfo &part : parts)
        if (const QString model = part.GetValue(u"セット形名"_s); !model.isEmpty())
            return model;
    return {};
}

QList<EquipSetRow> MakeSetRows(const std::vector<CDropInfo> &parts, const CEquipInfo &mark)
{
    // One row for each part in the same order, since PlaceSet pairs products and rows by index.
    QList<EquipSetRow> rows;
    for (const CDropInfo &part : parts) {
        QString model = part.GetValue(u"形名"_s);
        if (model.isEmpty())
            model = part.GetValue(u"品番"_s);
        if (model.isEmpty())
            model = part.GetValue(u"品名"_s);
        rows.append({.model = model,
                     .room = part.GetValue(u"部屋名"_s),
                     .category = part.GetValue(u"分類"_s),
                     .quantity = std::min(PiecesOf(part.GetValue(u"数量"_s)), mostMarks),
                     .equipment = mark});
    }
    return rows;
}

Result<CImageGuideBox *> PlaceSet(CDrawImage &plan, const std::vector<CDropInfo> &products,
                                  const QList<EquipSetRow> &parts, const CPointData &mark)
{
    CDrawDoc &page = *plan.GetDocument();
    const CProfileInfo &options = page.GetBoard()->DefaultAttributes();
    const int gap = std::max(10, int(options.groupFrame.margin * 10));
    CDrawObjList members;
    for (size_t i = 0; i < products.size(); ++i) {
        const EquipSetRow &part = parts[qsizetype(i)];
        Result<std::unique_ptr<CImageGuideBox>> made = MakeProductFrame(page, products[i], mark.at,
                                                                        FrameKind::Equipment);
        if (!made)
            return made.error();
        CEquipInfo look = part.equipment;
        look.markNumber = std::max(look.markNumber, 0);
        look.roomName = part.room;
        look.flags |= CEquipInfo::PartOfSet;
        (*made)->SetEquipInfo(look);
        CImageGuideInfo info = (*made)->GetGuideInfo();
        info.SetValue(ProductKey::Quantity, QString::number(part.quantity));
        (*made)->SetProduct(info);
        (*made)->SetLinkId(plan.GetSerialId());
        CImageGuideBox *frame = AddProductFrame(page, std::move(*made));
        frame->SetAnchor(mark.at);
        // The frame's first mark is already counted, so three pieces add two.
        if (part.quantity > 1)
            frame->AddMarksBeside(part.quantity - 1);
        members.append(frame);
    }
    LayOutInRows(members, page.GetExtent().width(), gap);
    return MakeSetOnPlan(plan, members, mark.at);
}

CImageGroup *MakeSetOnPlan(const CDrawImage &plan, const CDrawObjList &members, QPoint mark)
{
    CDrawDoc &page = *plan.GetDocument();
    const CProfileInfo &options = page.GetBoard()->DefaultAttributes();
    CImageGroup *set = GroupObjects(page, members, options);
    takeLineOfProducts(*set, options);
    set->SetLinkId(plan.GetSerialId());
    RelayoutEquipGroup(*set);
    // RelayoutEquipGroup moves the anchor to that of the base, so the wanted place is set after
    // it.
    set->SetAnchor(mark);
    return set;
}

bool IsSetOfProducts(const CDrawObj *object)
{
    return IsEquipImageGroup(object) && !CollectEquipMembers(static_cast<const CImageGroup &>(*object)).isEmpty();
}

QList<CImageGuideBox *> CollectEquipMembers(const CImageGroup &set)
{
    QList<CImageGuideBox *> members;
    for (CDrawObj *member : set.CollectMembers())
        if (CImageGuideBox *frame = PlacedProduct(member))
            members += frame;
    // The member with the Indoor role goes first, or else the base; the others keep their order.
    // A, B (base), C (indoor) becomes C, A, B. Index 0 needs no move and -1 means that nothing was
    // found.
    qsizetype base = -1, indoor = -1;
    for (qsizetype i = 0; i < members.size(); ++i) {
        const QString role = roleOf(*members[i]);
        if (role == ProductRole::Base)
            base = i;
        else if (role == ProductRole::Indoor)
            indoor = i;
    }
    if (const qsizetype first = indoor >= 0 ? indoor : base; first > 0)
        members.move(first, 0);
    return members;
}

// Without a member marked as base, the first of the collected ones stands in, which is the one
// with the Indoor role if there is one. Null means that the set holds no products.
CImageGuideBox *FindBaseEquipGroup(const CImageGroup &set)
{
    if (CImageGuideBox *base = FindEquipMemberByValue(set, ProductRole::Base))
        return base;
    return CollectEquipMembers(set).value(0);
}

void SetBaseItem(CImageGroup &set, const CImageGuideBox &base)
{
    for (CImageGuideBox *frame : CollectEquipMembers(set)) {
        CImageGuideInfo info = frame->GetGuideInfo();
        const QString role = info.GetValue(ProductKey::Role);
        // A member with another role, such as Outdoor, keeps it. Elsewhere the Base role is given
        // or cleared, so that an earlier base does not stay beside the new one.
        if (!role.isEmpty() && role != ProductRole::Base)
            continue;
        info.SetValue(ProductKey::Role, frame == &base ? ProductRole::Base.toString() : QString());
        frame->SetGuideInfo(info);
    }
}

void RelayoutEquipGroup(CImageGroup &set)
{
    const CImageGuideBox *base = FindBaseEquipGroup(set);
    if (!base)
        return;
    set.SetFrameKind(FrameKind::Equipment);
    CEquipInfo mark = base->GetEquipInfo();
    // The mark is taken over from the base, but the set's own number must survive that.
    mark.ownNumber = set.GetEquipInfo().ownNumber;
    set.SetEquipInfo(mark);
    if (base->HasAnchor())
        set.SetAnchor(base->GetAnchor()); // where the base draws its mark
    if (CImageGuideBox *outdoor = FindEquipMemberByValue(set, ProductRole::Outdoor); outdoor && outdoor != base) {
        // The marks of the outdoor member stand in a row below the base's. With the base's anchor
        // at (100, 200), a mark height of 30 and an outdoor mark width of 20, they are put at
        // (100, 230), (120, 230) and so on.
        QPoint at = base->GetAnchor() + QPoint(0, mark.markHeight < 1 ? 45 : mark.markHeight);
        for (int i = 0; i < outdoor->GetMarkCount(); ++i) {
            outdoor->MoveMark(i, at);
            at.rx() += std::max(outdoor->GetEquipInfo().markWidth, 1);
        }
    }
    set.SetDocModified();
}

bool AddSets(CImageGroup &set, int count)
{
    bool added = false;
    if (count < 1)
        return added;
    set.StoreSetCounts();
    for (CDrawObj *member : set.GetMembers())
        if (auto *inner = dynamic_cast<CImageGroup *>(member)) {
            // The right side of |= runs even when added is already true, so each member gets its
            // marks; with || the first success would end the work. Two more sets of a member with
            // three pieces ask for six more marks.
            added |= AddSets(*inner, count);
        } else if (CImageGuideBox *frame = PlacedProduct(member)) {
            added |= frame->AddMarksBeside(count * std::min(PiecesOfOneSet(*frame), mostMarks));
        }
    return added;
}

void SetPiecesOfOneSet(CImageGuideBox &member, int pieces)
{
    if (auto *set = dynamic_cast<CImageGroup *>(member.GetDocument()->FindObject(quint16(member.GetParentId()))))
        set->StoreSetCounts();
    // The number of sets comes from the old pieces, so it is worked out before the new ones are
    // written. Six marks at three a set are two sets: with two pieces, four marks remain and the
    // last two are removed; with five, four are added to make ten.
    const int sets = std::max(1, member.GetMarkCount() / PiecesOfOneSet(member));
    CImageGuideInfo product = member.GetGuideInfo();
    product.SetValue(ProductKey::Quantity, QString::number(pieces));
    member.SetGuideInfo(product);
    member.AddMarksBeside(pieces * sets - member.GetMarkCount());
    while (member.GetMarkCount() > pieces * sets)
        member.RemoveMark(member.GetMarkCount() - 1);
}

bool CanBecomeSet(const CDrawObjList &objects)
{
    // GroupEquipFrames needs objects that pass here: each is then a single product or a set with
    // at least one, so a base is found and the casts there hold.
    return objects.size() > 1 && std::ranges::all_of(objects, [](const CDrawObj *object) {
               return (PlacedProduct(object) && !object->IsGroupMember()) || IsSetOfProducts(object);
           });
}

CImageGroup *GroupEquipFrames(CDrawView &view, const CDrawObjList &objects)
{
    CDrawObjList candidates, ofSets;
    for (CDrawObj *object : objects) {
        const auto *set = dynamic_cast<const CImageGroup *>(object);
        candidates += set ? FindBaseEquipGroup(*set) : object;
        if (set)
            ofSets += candidates.last();
    }
    // A single set among the objects keeps its base without a question. With none or several, the
    // user chooses.
    CDrawObj *chosen = ofSets.size() == 1 ? ofSets.first() : askForBase(candidates, &view);
    auto *base = static_cast<CImageGuideBox *>(chosen);
    if (!base)
        return nullptr;

    // Opened after the dialog, so that cancelling leaves no change behind.
    Transaction change(view);
    view.ClearSelection();
    CImageGroup *set = GroupObjects(*view.GetDocument(), objects, view.GetBoard().DefaultAttributes());
    if (set) {
        takeLineOfProducts(*set, view.GetBoard().DefaultAttributes());
        set->SetLinkId(base->GetLinkId());
        // The role has to be written first, as the relayout looks for the base by it. The marks
        // are shared after that, when the set has taken over the mark of its base.
        SetBaseItem(*set, *base);
        RelayoutEquipGroup(*set);
        for (CDrawObj *member : set->CollectMembers())
            if (IsEquipObject(member))
                set->ShareMark(static_cast<CImageGuideBox &>(*member));
        if (const CDrawImage *plan = set->HasAnchor() ? FindPlanOf(*set) : nullptr)
            LeadLines(*plan, {set});
    }
    if (set)
        view.Select(set);
    change.commit();
    return set;
}

bool UngroupEquipGroup(CImageGroup &set, CDrawObjList &released)
{
    CDrawObjList parts, others;
    for (CDrawObj *member : set.GetMembers())
        (IsSoldInSet(member) ? parts : others).append(member);
    // Checked before anything changes: at least two members must remain, and one must be there to
    // release. On false, released is as the caller left it.
    if (parts.size() < 2 || others.isEmpty())
        return false;
    for (CDrawObj *member : others) {
        member->SetGroupId(set.GetParentId());
        if (auto *frame = dynamic_cast<CImageGuideBox *>(member))
            frame->KeepLeaderOutside();
    }
    released = others;
    NumberMarks(*set.GetDocument(), released);
    // What stays moves together, from the right to the left as it stood.
    std::ranges::stable_sort(parts, {}, [](const CDrawObj *part) { return part->GetPositionRef().left; });
    const int gap = set.GetGap(), top = parts.first()->GetPositionRef().top;
    int left = parts.first()->GetPositionRef().left;
    for (CDrawObj *member : parts) {
        const QSize size = member->GetPositionRef().normalized().size();
        member->MoveTo(Rect(QPoint(left, top), size));
        // From 100, with widths of 50 and 80 and a gap of 10, three parts stand at 100, 160 and
        // 250, level with the top of the leftmost.
        left += size.width() + gap;
    }
    // The base may be among those released, so mark and anchor are taken again from what stays,
    // after the bounds have followed the moves.
    set.RecalcBounds();
    RelayoutEquipGroup(set);
    return true;
}
