/*
 * Ties the commands for products and marks on plans to their handlers and, where one is needed, to
 * a test of the selection. Handlers fetch the selection again and use it unchecked, so a test must
 * hold for whatever its handler dereferences. Those that show a dialog open their Transaction only
 * once it is accepted, so calling it off leaves the board as it was. Group, Ungroup and Cut are
 * intercepted instead, and their handlers return whether they have dealt with the command. Placing
 * by hand goes through the one CPlacingTool in the tool box.
 */
#include "editor/equipment/placing/EquipmentCommands.h"

#include "common/Messages.h"
#include "editor/dialogs/text/FrameTextDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/lists/EquipRepareDlg.h"
#include "editor/equipment/lists/EquipRoomDlg.h"
#include "editor/equipment/placing/EquipSets.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/MarkSelectDlg.h"
#include "editor/equipment/placing/PlacingTool.h"
#include "editor/equipment/placing/PlanLayouts.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductDrags.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/equipment/placing/WindFlow.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

namespace {

// The tool is found by its command id and used unchecked, so AddEquipmentTools must have filled
// the tool box of the view before. The cast holds as long as the tool with this id is a
// CPlacingTool.
CPlacingTool &placingTool(CDrawView &view)
{
    return *static_cast<CPlacingTool *>(view.Tools().FindTool(Cmd::EquipmentMark));
}

// ---- What the commands are for

CImageGuideBox *selectedProduct(const CDrawView &view)
{
    CImageGuideBox *frame = PlacedProduct(view.GetSingleSelection());
    return frame && frame->IsLoaded() ? frame : nullptr;
}
// Shared by commands that need nothing more than one placed product; the text tells the user when
// the command can be used.
CommandState productSelected(CDrawView &view)
{
    return EnabledIf(selectedProduct(view), u"図面に配置した商品を1つ選択すると使えます。"_s);
}

// One that stands beside no plan yet.
CImageGuideBox *selectedPlainProduct(const CDrawView &view)
{
    // IsImageFrame is asked first, because the further calls and the cast rely on it. Members of a
    // group are left out, so a product inside a set is never taken for a plain one.
    CDrawObj *object = view.GetSingleSelection();
    auto *frame = IsImageFrame(object) && !object->IsEquipmentFrame() && object->IsEditable() &&
                          !object->IsGroupMember()
                      ? static_cast<CImageGuideBox *>(object)
                      : nullptr;
    return frame && frame->IsLoaded() && HasProduct(*frame) ? frame : nullptr;
}

// The test for a set is what makes the cast to CImageGroup valid; anything else selected gives
// null.
CImageGroup *selectedSet(const CDrawView &view)
{
    return IsSetOfProducts(view.GetSingleSelection()) ? static_cast<CImageGroup *>(view.GetSingleSelection()) : nullptr;
}

CDrawImage *selectedPlan(const CDrawView &view)
{
    // Whether it may be edited is asked of the selected object, while the result is what PlanIn
    // finds in it, which can be null as well.
    CDrawObj *object = view.GetSingleSelection();
    return object && object->IsEditable() ? static_cast<CDrawImage *>(PlanIn(object)) : nullptr;
}
CommandState planSelected(CDrawView &view)
{
    return EnabledIf(selectedPlan(view), u"図面の画像を1つ選択すると使えます。"_s);
}

// ---- Quantities

// The products of a set have no marks to be seen, and count by themselves.
void changeSetQuantities(CDrawView &view, const CImageGroup &set)
{
    // Members, names, pieces and the numbers chosen in the dialog belong together by index, so the
    // order of this list must not change before the loop at the end.
    const QList<CImageGuideBox *> members = CollectEquipMembers(set);
    QStringList names;
    QList<int> pieces;
    for (const CImageGuideBox *frame : members) {
        names += frame->GetProductName().isEmpty() ? frame->GetPartNumber() : frame->GetProductName();
        pieces += PiecesOfOneSet(*frame);
    }
    CSetQuantitiesDlg dialog(names, pieces, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    const QList<int> chosen = dialog.GetPieces();
    // Only members whose number differs are touched: with pieces 1, 2, 1 and 1, 3, 1 chosen,
    // SetPiecesOfOneSet is called for the second one alone.
    for (qsizetype i = 0; i < members.size(); ++i)
        if (chosen[i] != pieces[i])
            SetPiecesOfOneSet(*members[i], chosen[i]);
    change.commit();
}

// Tells three cases apart: a set has a dialog of its own with a number for each member, a placed
// product gets further marks, and a plain product only a higher number.
void AddQuantity(CDrawView &view)
{
    if (const CImageGroup *set = selectedSet(view))
        return changeSetQuantities(view, *set);
    CEquipAddItemDlg dialog(CEquipAddItemDlg::Pieces, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    if (CImageGuideBox *frame = selectedProduct(view)) {
        frame->AddMarksBeside(dialog.GetCount(), true); // there is more room than behind the others
    } else {                                            // no marks tell how many there are
        // Can be dereferenced because the command is enabled only for a set, a placed product or a
        // plain one, and the first two are ruled out by now. A quantity of 2 with 3 added becomes
        // 5.
        CImageGuideBox &plain = *selectedPlainProduct(view);
        plain.SetQuantity(plain.GetQuantity() + dialog.GetCount());
    }
    change.commit();
}

// The selected set is used unchecked here; the test bound to Cmd::AddProductSet sees to it that
// there is one.
void AddSetProducts(CDrawView &view)
{
    CEquipAddItemDlg dialog(CEquipAddItemDlg::Sets, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    AddSets(*selectedSet(view), dialog.GetCount());
    change.commit();
}

// ---- Several frames of one product become one with several marks, and the other way round

// The last one selected stays: others align by it, too. Null when they are not the same product, or the sum of the
// board would change.
CImageGuideBox *combinedInto(const CDrawObjList &selection)
{
    CImageGuideBox *into = nullptr;
    // Runs from the back, so the first frame it meets is the last one selected and becomes the
    // target. With A, B, C selected, C is compared with itself, then B and A with C. An empty
    // selection skips the loop and gives null.
    for (qsizetype i = selection.size(); i-- > 0;) {
        CImageGuideBox *frame = PlacedProduct(selection[i]);
        // One unsuitable frame refuses the whole selection; it is not just passed over, since
        // combineFrames hands on all that is selected.
        if (!frame || frame->IsGroupMember() || !frame->IsEditable() || !frame->HasAnchor())
            return nullptr;
        into = into ? into : frame;
        if (IdentityOf(*frame) != IdentityOf(*into) || frame->GetProduct().GetPrice() != into->GetProduct().GetPrice())
            return nullptr;
    }
    // A single frame passes every test above but has nothing to be combined with.
    return selection.size() > 1 ? into : nullptr;
}

// The list is a copy and the target is found before the selection is cleared, as both are read
// from it. Clearing comes before combining, so the view has none of the frames selected while they
// are being changed. The list handed to CombineFrames contains the target too.
void combineFrames(CDrawView &view)
{
    const CDrawObjList frames = view.GetSelection();
    CImageGuideBox *into = combinedInto(frames);
    view.ClearSelection();
    into->CombineFrames(frames);
    view.Select(into);
}

void dissolveFrames(CDrawView &view)
{
    CImageGuideBox *frame = selectedProduct(view);
    // The list includes the frame that was dissolved, which is why the loop below has to leave it
    // out by comparing pointers.
    const CDrawObjList frames = frame->DissolveCombination();
    for (CDrawObj *object : frames) // with captions that are new
        FitCaptionType(static_cast<CImageGuideBox &>(*object));
    // Without a plan there is nothing to stand beside, and the frames stay where
    // DissolveCombination has put them.
    const CDrawImage *plan = FindPlanOf(*frame);
    for (CDrawObj *object : frames) // those that never had a place, or have lost it meanwhile
        if (auto &single = static_cast<CImageGuideBox &>(*object);
            plan && object != frame && IsFrameInTheWay(single, *plan))
            PlaceBesidePlan(single);
    // The order is reversed because combinedInto takes the last one selected as its target. Frames
    // 1, 2, 3 are selected as 3, 2, 1, so combining them at once makes number 1 the target.
    view.Select(CDrawObjList(frames.rbegin(), frames.rend())); // combined again, they lie where they were
}

// ---- Texts

void editRoomName(CDrawView &view)
{
    CImageGuideBox &frame = *selectedProduct(view);
    CEquipRoomDlg dialog(frame.GetRoomName(), CEquipRoomDlg::KeepList::Always, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    frame.SetRoomName(dialog.GetRoomName());
    // The texts are renewed after the name is set, since they are to show the new one.
    frame.UpdateEquipTexts(&view);
    // A name that was entered is also made visible: its bit is added to the mask and the other
    // bits stay. An emptied name leaves the mask alone, so the line is not switched off for good.
    if (!dialog.GetRoomName().isEmpty())
        frame.SetDisplayMask(frame.GetPartData().displayMask | KindOf(CaptionLine::Inserted).bit);
    frame.SetDocModified();
    change.commit();
}

// Gives the products among the objects in their order, with groups replaced by their equipment
// members. Frames that only carry a mark and those without product keys are left out, and a frame
// that is met twice is listed once.
QList<CImageGuideBox *> productsOf(const CDrawObjList &objects)
{
    QList<CImageGuideBox *> frames;
    for (CDrawObj *object : objects) {
        QList<CImageGuideBox *> members;
        if (const auto *group = dynamic_cast<const CImageGroup *>(object))
            members = CollectEquipMembers(*group);
        else if (IsImageFrame(object) && !object->IsMarkOnlyFrame())
            members += static_cast<CImageGuideBox *>(object);
        for (CImageGuideBox *frame : members)
            if (!frame->GetGuideInfo().keys.isEmpty() && !frames.contains(frame))
                frames += frame;
    }
    return frames;
}

// "商品情報変更": which of their texts the products of the page show, and new ones after them.
void changeProductInfo(CDrawView &view)
{
    // The first product supplies what the dialog starts with, so the list must not be empty. The
    // test bound to Cmd::ChangeProductInfo makes the same call to productsOf and disables the
    // command when nothing comes back.
    const QList<CImageGuideBox *> frames = productsOf(view.GetDocument()->GetObjects());
    const quint32 shown = frames.first()->GetPartData().displayMask;
    CMPOptionDlg dialog(u"商品情報変更"_s, shown, &view);
    // One product whose mask differs from that of the first is enough for the dialog to offer
    // leaving things unchanged.
    if (std::ranges::any_of(frames, [shown](const auto *frame) { return frame->GetPartData().displayMask != shown; }))
        dialog.AllowUnchanged();
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    for (CImageGuideBox *frame : frames) {
        frame->SetDisplayMask(dialog.GetShown());
        frame->SetDocModified();
    }
    view.GetBoard().DefaultAttributes().equipmentDisplay = dialog.GetShown();
    change.commit();
}

// "自動修復": captions and leader lines return to where they belong.
void RepairEquipTexts(CDrawView &view)
{
    CEquipRepareDlg dialog(view, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    // Three scopes are told apart: the selection, every page, or just the page whose document the
    // view shows. The last two share one loop over the pages.
    const bool all = dialog.GetScope() == CEquipRepareDlg::AllPages;
    QList<CImageGuideBox *> frames;
    if (dialog.GetScope() == CEquipRepareDlg::Selected)
        frames = productsOf(view.GetSelection());
    else
        for (int i = 0; i < view.GetBoard().GetPageCount(); ++i)
            if (const CDrawDoc *page = view.GetBoard().GetPage(i); all || page == view.GetDocument())
                frames += productsOf(page->GetObjects());
    // With all pages the change reaches beyond the page in view, so the undo step has to cover the
    // whole board.
    Transaction change(view, all ? UndoScope::Board : UndoScope::Page);
    // The texts are renewed before the captions are laid out, because the layout depends on what
    // the captions say.
    for (CImageGuideBox *frame : frames) {
        frame->UpdateEquipTexts();
        frame->LayoutCaptions(true);
        // The anchor gets the value it already has, so the mark stays where it is and only what
        // SetAnchor does besides takes place. Members of a set and frames with a hidden leader
        // line are passed over.
        if (frame->HasAnchor() && !FindSetOf(frame) && frame->IsLeaderShown())
            frame->SetAnchor(frame->GetAnchor());
        frame->SetDocModified();
    }
    // Comes after the loop, when all captions are in their final places, and takes all frames
    // together.
    LeadLinesAnew(frames);
    change.commit();
}

// ---- Sets are grouped, opened and cut in their own way

bool GroupEquipSelection(const ActiveView &view)
{
    // False leaves the command to ordinary grouping. That is the answer without an active view,
    // too.
    if (!view() || !CanBecomeSet(view()->GetSelection()))
        return false;
    // Works on a copy, as grouping can change the selection while the list is still being read.
    // The result is true even when the user calls it off, or the products would then be grouped in
    // the ordinary way.
    GroupEquipFrames(*view(), CDrawObjList(view()->GetSelection()));
    return true;
}

bool ungroupSet(const ActiveView &view)
{
    CImageGroup *set = view() ? selectedSet(*view()) : nullptr;
    // A protected set is not opened here; false passes the command on, as for anything that is no
    // set.
    if (!set || set->IsProtected())
        return false;
    Transaction change(*view());
    CDrawObjList released;
    // A set by nature fills the list itself with those it lets go. Only when it is no such set is
    // the group dissolved like any other, and the list then holds what UngroupObject gives back.
    if (!UngroupEquipGroup(*set, released))
        released = UngroupObject(*set);
    LeadLinesAnew(productsOf(released));
    view()->Select(released);
    change.commit();
    return true;
}

// What stands on a plan belongs there: it is deleted or moved, not carried away without it.
bool refuseToCut(const ActiveView &view)
{
    // The selection is widened by what belongs to it before the test, so a product inside a
    // selected object counts as well. Without a view the list is empty and nothing is refused.
    const CDrawObjList taken = view() ? WithAllThatBelongs(view()->GetSelection()) : CDrawObjList();
    for (const CDrawObj *object : taken) {
        const CImageGuideBox *frame = PlacedProduct(object);
        // Frames without a product may be cut, and so may products whose plan is cut along with
        // them. A single product left without its plan refuses the whole command.
        if (!frame || !HasProduct(*frame) || taken.contains(frame->FindPlan()))
            continue;
        view()->ShowMessage(FindSetOf(frame) ? u"グループ商品は切り取りできません！"_s
                                             : u"商品画像は切り取りできません！"_s);
        // True ends the command here, so nothing is cut after the message.
        return true;
    }
    return false;
}

// ---- Frames around a plan

void LayOutFrames(CDrawView &view, kvc::LayoutKind kind, bool add)
{
    CDrawImage *plan = selectedPlan(view);
    // A plan whose picture object is not the plan itself stands in a picture frame. Laying out
    // removes that frame, so the user is asked before anything is changed.
    const bool framed = plan->GetPictureObject() != plan;
    if (framed && AskYesNo(&view, u"自動レイアウトすると、額縁は削除されますがよろしいでしょうか？"_s) != Reply::Yes)
        return;
    const auto bound = kind == kvc::LayoutKind::TextFrames ? BoundObjects::Texts : BoundObjects::Images;
    const bool hasFrames = plan->CountBoundObjects(bound) > 0;
    // The question whether to add or replace comes up only if frames of this kind exist and the
    // command has not already settled it with add.
    if (hasFrames && !add) {
        COccurSelectDlg dialog(&view);
        if (dialog.exec() != QDialog::Accepted)
            return;
        add = dialog.GetChoice() == COccurSelectDlg::Add;
    }
    const QStringList layouts = GetLayoutNames(*plan->GetPictureObject(), kind);
    // Products would be lost for empty frames.
    if (!add && layouts.isEmpty() && kind == kvc::LayoutKind::EquipmentFrames && !GetProductsOnPlan(*plan).isEmpty()) {
        Transaction change(view);
        // TakeFromFrame returns the image to go on with, so the pointer is set anew and the old
        // one is not used after this.
        plan = &TakeFromFrame(*plan);
        ArrangeLinkedFrames(*plan);
        view.SelectWhole(*plan);
        return change.commit();
    }
    // Without a stored layout, or when adding, the user places the frames with the tool. The last
    // argument is the opposite of add.
    if (layouts.isEmpty() || add)
        return placingTool(view).BeginFrames(view, *plan, kind, !add);

    CLayoutAreaDlg dialog(layouts, &view);
    // The last choice is offered again only if it was for the same kind: a layout of text frames
    // says nothing about equipment frames.
    if (const auto &last = plan->GetLastLayout(); last && last->kind == int(kind))
        dialog.Choose(last->layout, last->sides);
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    plan = &TakeFromFrame(*plan);
    const CPointDataList points = ReadLayout(*plan, kind, dialog.GetLayout());
    // Leaves before the present frames are deleted and before the commit, so a layout without
    // points does not cost the user the frames.
    if (points.isEmpty())
        return;
    // Has to come before PlaceFrames, or the new frames would be deleted with the old ones.
    plan->DeleteBoundObjects(bound);
    PlaceFrames(*plan, kind, points, dialog.GetSides());
    plan->SetLastLayout({int(kind), dialog.GetLayout(), dialog.GetSides()});
    view.SelectWhole(*plan);
    change.commit();
}

} // namespace

void AddEquipmentTools(ToolBox &tools)
{
    tools.Add(std::make_unique<CPlacingTool>());
}

// The object passed in must be a CDrawImage, as the cast does not check it. Unlike the command for
// marks, this starts the tool with plan and products already known.
void DropProductsOnPlan(CDrawView &view, CDrawObj &plan, const std::vector<CDropInfo> &products)
{
    placingTool(view).Begin(view, static_cast<CDrawImage *>(&plan), products);
}

// The lambdas keep copies of view, since they are called long after this function has returned.
void BindEquipmentCommands(CommandRegistry &commands, const ActiveView &view)
{
    commands.intercept(Cmd::Group, [view] { return GroupEquipSelection(view); });
    commands.intercept(Cmd::Ungroup, [view] { return ungroupSet(view); });
    commands.intercept(Cmd::Cut, [view] { return refuseToCut(view); });
    const CommandBinder binder(commands, view);
    // A selected plain product is what gets its mark; otherwise the tool starts with neither plan
    // nor products. The command is always enabled and reports whether its tool is the current one.
    binder.Bind(
        Cmd::EquipmentMark,
        [](CDrawView &v) {
            if (CImageGuideBox *frame = selectedPlainProduct(v))
                placingTool(v).BeginFrame(v, *frame);
            else
                placingTool(v).Begin(v, nullptr, {});
        },
        [](CDrawView &v) {
            return CommandState{true, v.Tools().CurrentId() == Cmd::EquipmentMark};
        });
    // These are the three cases AddQuantity tells apart; one more here would need a branch there.
    binder.Bind(Cmd::AddQuantity, AddQuantity, [](CDrawView &v) {
        return EnabledIf(selectedProduct(v) || selectedPlainProduct(v) || selectedSet(v),
                         u"商品を1つ選択すると使えます。"_s);
    });
    // Asks the same function that combineFrames uses, so the target is not null there. Both
    // handlers bound with BindChange above open no Transaction of their own.
    binder.BindChange(Cmd::CombineFrames, combineFrames, [](CDrawView &v) {
        return EnabledIf(combinedInto(v.GetSelection()), u"図面に配置した同じ商品を2つ以上選択すると使えます。"_s);
    });
    binder.BindChange(Cmd::DissolveFrames, dissolveFrames, [](CDrawView &v) {
        const CImageGuideBox *frame = selectedProduct(v);
        return EnabledIf(frame && frame->GetMarkCount() > 1 && !frame->IsGroupMember() && frame->IsEditable(),
                         u"マークが2つ以上ある商品を選択すると使えます。"_s);
    });
    binder.Bind(Cmd::AddProductSet, AddSetProducts,
                [](CDrawView &v) { return EnabledIf(selectedSet(v), u"セット商品を1つ選択すると使えます。"_s); });
    binder.Bind(Cmd::EditRoomName, editRoomName, productSelected);
    binder.Bind(Cmd::RepairEquipmentLayout, RepairEquipTexts);
    binder.Bind(Cmd::ChangeProductInfo, changeProductInfo, [](CDrawView &v) {
        return EnabledIf(!productsOf(v.GetDocument()->GetObjects()).isEmpty(), u"商品のあるページで使えます。"_s);
    });
    // The handler dereferences the selected product directly and relies on the test below it.
    binder.BindChange(
        Cmd::ArrangeMarks, [](CDrawView &v) { selectedProduct(v)->ResetMarkLayout(); },
        [](CDrawView &v) {
            const CImageGuideBox *frame = selectedProduct(v);
            return EnabledIf(frame && frame->GetMarkCount() > 1, u"マークが2つ以上ある商品を選択すると使えます。"_s);
        });
    binder.Bind(
        Cmd::LayOutEquipmentFrames, [](CDrawView &v) { LayOutFrames(v, kvc::LayoutKind::EquipmentFrames, false); },
        planSelected);
    binder.Bind(
        Cmd::LayOutTextFrames, [](CDrawView &v) { LayOutFrames(v, kvc::LayoutKind::TextFrames, false); }, planSelected);
    // With add set, LayOutFrames skips the question about replacing and goes on to the tool. Bound
    // objects of either kind enable it, not just equipment frames.
    binder.Bind(
        Cmd::AddEquipmentFrames, [](CDrawView &v) { LayOutFrames(v, kvc::LayoutKind::EquipmentFrames, true); },
        [](CDrawView &v) {
            const CDrawImage *plan = selectedPlan(v);
            return EnabledIf(plan && plan->CountBoundObjects(BoundObjects::All) > 0,
                             u"画像枠のある図面を選択すると使えます。"_s);
        });
    binder.Bind(
        Cmd::DrawAirFlow, [](CDrawView &v) { ImportWindFlow(v, *selectedPlan(v)); },
        [](CDrawView &v) {
            const CDrawImage *plan = selectedPlan(v);
            return EnabledIf(plan && plan->HasLayouts(int(kvc::LayoutKind::WindFlow)),
                             u"風の流れを持つ図面を選択すると使えます。"_s);
        });
}
