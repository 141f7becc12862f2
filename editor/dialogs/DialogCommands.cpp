/*
 * Binds the commands that open dialogs for the page in front and its selection, and carries out
 * several of them itself. A binding pairs a function with a rule that tells whether the command
 * can be used now. The functions rely on that rule: some take the first object or picture without
 * testing for an empty list. Changes go through an EditSession or a Transaction and become one
 * undo step at commit; leaving a Transaction without commit puts things back. The grid and the
 * default attributes can also be edited without a board.
 */
#include "editor/dialogs/DialogCommands.h"

#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/GuideOptionDlg.h"
#include "editor/dialogs/LinkCommands.h"
#include "editor/dialogs/MediaCommands.h"
#include "editor/dialogs/ScreenArea.h"
#include "editor/dialogs/ValueDialogs.h"
#include "editor/dialogs/page/AutoImageLayoutDlg.h"
#include "editor/dialogs/page/GridDialog.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/dialogs/page/RequestInfoDlg.h"
#include "editor/dialogs/page/TimeSettingDlg.h"
#include "editor/dialogs/properties/DefaultAttributes.h"
#include "editor/dialogs/properties/SelectionProperties.h"
#include "editor/dialogs/text/ArtTextCommands.h"
#include "editor/dialogs/text/EditTexts.h"
#include "editor/dialogs/text/FrameCaptions.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/image/DrawImage.h"
#include "editor/plan/PlanCommands.h"
#include "editor/view/AskForPictures.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/EditSession.h"

#include <QApplication>

using namespace Qt::StringLiterals;

namespace {

// Makes a rule that holds when all selected objects are editable and have the given ability, so a
// single unsuitable object disables the command for the whole selection.
CommandBinder::Rule Free(Ability needed)
{
    return [needed](CDrawView &view) {
        const CDrawObjList &selection = view.GetSelection();
        return selection.All(&CDrawObj::IsEditable) &&
               std::ranges::all_of(selection, [needed](const CDrawObj *object) { return object->Can(needed); });
    };
}

// Whether a value that stands for all of them is that of each: confirming it changes nothing then.
bool AreAlike(const CDrawObjList &objects, double (CDrawObj::*value)() const)
{
    // first() is evaluated inside the predicate, so an empty list is not asked for its first
    // element and counts as alike.
    return std::ranges::all_of(
        objects, [&](const CDrawObj *object) { return (object->*value)() == (objects.first()->*value)(); });
}

// Shows the angle of the first selected object and gives the entered one to all. An object at 315
// is shown as 360 - 315 = 45; entering 45 gives 720 - 45 = 675, which fmod brings back to 315.
void EnterAngle(CDrawView &view)
{
    // People count turns to the left, objects keep them to the right.
    CRotateDlg dialog(std::fmod(360 - view.GetSelection().first()->GetAngle(), 360), &view);
    // Read back from the dialog, so that a mere OK is compared with the value as the dialog gives
    // it out.
    const double shown = dialog.GetAngle();
    if (dialog.exec() != QDialog::Accepted ||
        (dialog.GetAngle() == shown && AreAlike(view.GetSelection(), &CDrawObj::GetAngle)))
        return;
    // Starting from 720 keeps the result from turning negative for entries between 360 and 720:
    // 405 gives 315, where 360 - 405 would give -45.
    const double angle = std::fmod(720 - dialog.GetAngle(), 360);
    EditSession(view).Commit([angle](CDrawObj &object) { object.SetAngle(angle); });
}

// Works like EnterAngle: the first object's slants are shown, and confirming them changes nothing
// if all objects share them already.
void EnterSlant(CDrawView &view)
{
    const CDrawObj *first = view.GetSelection().first();
    CSlantDlg dialog(first->GetSlantX(), first->GetSlantY(), &view);
    const std::pair shown(dialog.GetSlantX(), dialog.GetSlantY());
    if (dialog.exec() != QDialog::Accepted ||
        (std::pair(dialog.GetSlantX(), dialog.GetSlantY()) == shown &&
         AreAlike(view.GetSelection(), &CDrawObj::GetSlantX) && AreAlike(view.GetSelection(), &CDrawObj::GetSlantY)))
        return;
    // Both values are set together, so editing X alone also gives the other objects the first
    // one's Y.
    EditSession(view).Commit([x = dialog.GetSlantX(), y = dialog.GetSlantY()](CDrawObj &object) {
        object.SetSlantX(x);
        object.SetSlantY(y);
    });
}

// Pictures, and groups with walls or dimensions.
CDrawObjList PlansToScale(const CDrawView &view)
{
    CDrawObjList plans;
    // Pictures are listed first, so the dialog shows the scale of a selected plan rather than that
    // of a group.
    for (CDrawImage *plan : SelectedPlans(view))
        plans.append(plan);
    for (CDrawObj *object : view.GetSelection())
        if (object->IsGroup() && object->KeepsForm() && object->IsEditable() && !object->KeepsScale() &&
            !GoesWithSelected(view, *object))
            plans.append(object);
    return plans;
}

void EnterScale(CDrawView &view)
{
    // Some objects report a plan scale of their own; for the others the denominator itself is the
    // scale.
    const auto scaleOf = [](const CDrawObj *plan) {
        return plan->GetPlanScale().value_or(plan->GetScaleDenominator());
    };
    const CDrawObjList plans = PlansToScale(view);
    CImageResDlg dialog(qRound(scaleOf(plans.first())), &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    Transaction change(view);
    for (CDrawObj *plan : plans) {
        // The stored denominator changes by the ratio of the entered scale to the present one.
        // With 100 stored and a plan scale of 50, entering 100 gives 100 * 100 / 50 = 200. Without
        // a plan scale the two cancel out and the entered value is stored as it is.
        plan->SetScaleDenominator(plan->GetScaleDenominator() * dialog.GetDenominator() / scaleOf(plan));
        plan->SetDocModified();
    }
    change.commit();
}

// Returns the one picture that can be optimised, or null. This is both the rule of the command and
// the way OptimisePicture finds its object. Protection is tested on the selected object, not on
// the picture found in it.
CDrawImage *PictureToOptimise(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    CDrawImage *picture = selection.size() == 1 ? PictureIn(selection.first()) : nullptr;
    return picture && !selection.first()->IsProtected() && picture->CanOptimise() ? picture : nullptr;
}

void OptimisePicture(CDrawView &view)
{
    CImageOptimizeDlg dialog(&view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    CDrawImage *picture = PictureToOptimise(view);
    Transaction change(view);
    const Result<bool> done = picture->Optimise(dialog.RunsFilters(), dialog.DeletesTrimmedParts());
    // An error and a result of false both end without an undo step, but only an error is shown;
    // false means that nothing was left to do.
    if (!done || !*done) {
        change.forget();
        if (!done)
            view.ShowMessage(done.error().text);
        return;
    }
    picture->Invalidate(&view);
    picture->SetDocModified();
    change.commit();
    // Reached only after the commit, so not for an attempt that was dropped.
    picture->PrepareFinishedPicture();
}

// Pictures whose file holds more than one thing to show.
QList<CDrawImage *> LayeredPictures(const CDrawObjList &objects)
{
    QList<CDrawImage *> pictures;
    for (CDrawObj *object : objects) {
        CDrawImage *picture = PictureIn(object);
        if (!picture || object->IsProtected())
            continue;
        const QList<picture::PageInfo> &pages = picture->GetImageFile().GetPages();
        // Several pages count, and so do several layers on a single page; one page with one layer
        // leaves nothing to choose.
        if (pages.size() > 1 || (pages.size() == 1 && pages.first().layers.size() > 1))
            pictures += picture;
    }
    return pictures;
}

void ChoosePictureLayer(CDrawView &view)
{
    QList<CDrawImage *> pictures = LayeredPictures(view.GetSelection());
    const CDrawImage *first = pictures.first();
    CMultiPageDlg2 dialog(first->GetImageFile().GetPages(), first->GetPage(), first->GetLayer(), &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    const int page = dialog.GetPage(), layer = dialog.GetLayer();
    // This takes in the layered pictures of the page in front, not those of the whole board.
    if (dialog.ApplyToAllPictures())
        pictures = LayeredPictures(view.GetDocument()->GetObjects());
    // Pictures that already show the chosen layer are dropped before the transaction starts, so
    // confirming the present choice makes no undo step.
    pictures.removeIf([=](const CDrawImage *p) { return p->GetPage() == page && p->GetLayer() == layer; });
    if (pictures.isEmpty())
        return;
    Transaction change(view);
    for (CDrawImage *picture : pictures)
        if (picture->SelectPage(page, layer)) // a file need not have that page
            picture->SetDocModified();
    change.commit();
}

void EditGrid(CDrawView &view)
{
    CProfileInfo &defaults = view.GetBoard().DefaultAttributes();
    const PageGrid before = view.GetDocument()->Settings().back.grid;
    CViewDialog dialog(before, defaults.gridForAllPages, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    const PageGrid grid = dialog.GetGrid();
    const bool all = dialog.ApplyToAllPages();
    if (grid == before && !all)
        return;
    // Changing all pages needs the wider scope, as the undo step then has to cover more than the
    // page in front.
    Transaction change(view, all ? UndoScope::Board : UndoScope::Page);
    defaults.grid = grid;
    defaults.gridForAllPages = all;
    for (CDrawDoc *page : all ? view.GetBoard().GetPages() : QList{view.GetDocument()})
        page->ChangeSettings([&](PageSettings &settings) {
            const bool shown = settings.back.grid.shown; // each page's own
            settings.back.grid = grid;
            settings.back.grid.shown = shown;
        });
    change.commit();
}

// The plans follow at once. When they cannot be fitted in, all stays as it is.
bool LayOutPlans(CDrawView &view, const ImageLayoutSettings &layout)
{
    CDrawDoc &page = *view.GetDocument();
    // Returning before commit takes back the new settings together with any moves of the plans.
    Transaction change(view);
    page.ChangeSettings([&](PageSettings &settings) { settings.imageLayout = layout; });
    // Called before and after the layout, so that both the old and the new places of the plans are
    // drawn again.
    const auto renew = [&] {
        for (CDrawImage *plan : CollectLayoutImages(page))
            plan->Invalidate(&view);
    };
    renew();
    // With the style None the settings are stored and the plans stay where they are.
    if (layout.style != ImageLayoutStyle::None && RunImageLayout(layout, page) == ImageLayoutResult::NeverFits)
        return false;
    renew();
    change.commit();
    return true;
}

void EditLayoutArea(CDrawView &view)
{
    const CDrawDoc &page = *view.GetDocument();
    ImageLayoutSettings layout = page.Settings().imageLayout;
    if (layout.left == layout.right || layout.top == layout.bottom) { // a page that has none yet
        constexpr int margin = 20;
        const QSize paper = page.Settings().back.paper;
        // Paper of 210 by 297 gets an area from 20 to 190 across and from 20 to 277 down.
        layout.left = layout.top = margin;
        layout.right = paper.width() - margin;
        layout.bottom = paper.height() - margin;
        layout.gapX = layout.gapY = margin;
    }
    CAutoImageLayoutDlg dialog(layout, int(CollectLayoutImages(page).size()), &view);
    // The same dialog object is run again after a failure, so the entries are still there. Cancel
    // ends the loop without another attempt.
    while (dialog.exec() == QDialog::Accepted && !LayOutPlans(view, dialog.GetSettings()))
        AppMessageBox(&view, u"リンク縮尺画像は、この範囲に収まりません。"_s,
                      QMessageBox::Warning); // and can be given another one
}

// Takes the place of EditGrid when no board is open: there is no page to change and no undo, so
// only the options are written.
void EditGridOfNewBoards(CProfileInfo &options)
{
    CViewDialog dialog(options.grid, options.gridForAllPages, QApplication::activeWindow());
    if (dialog.exec() != QDialog::Accepted)
        return;
    options.grid = dialog.GetGrid();
    options.gridForAllPages = dialog.ApplyToAllPages();
}

} // namespace

// The bound functions keep programDefaults as a pointer, so it must live as long as the commands
// can run. It may be null; the grid command then needs a board.
void BindDialogCommands(CommandRegistry &commands, const ActiveView &view, CProfileInfo *programDefaults,
                        const std::function<void(const QString &board)> &showBoard)
{
    const CommandBinder binder(commands, view);
    BindPlanCommands(binder);
    binder.Bind(Cmd::Properties, EditSelectionProperties,
                [](CDrawView &v) { return FreeSelection(v) && HasPropertyPages(v); });
    binder.Bind(Cmd::ButtonContentProperties, EditButtonContentProperties, HasButtonContentPages);
    binder.Bind(
        Cmd::EditTexts, [](CDrawView &v) { EditTexts(v); }, HasEditableText);
    binder.Bind(Cmd::LeaderOptions, ShowLeaderOptions, HasLeaderOptions);
    binder.Bind(Cmd::EnterAngle, EnterAngle, Free(Ability::Rotate));
    binder.Bind(Cmd::EnterSlant, EnterSlant, Free(Ability::Slant));
    // PlansToScale is the rule as well as the source of the list, which is why EnterScale can take
    // the first plan without a test.
    binder.Bind(Cmd::EnterPictureScale, EnterScale,
                Needs(PlansToScale, u"図面か、グループにした壁を選択すると使えます。"_s));
    binder.Bind(Cmd::OptimizePicture, OptimisePicture, Needs(PictureToOptimise, u"画像を1つ選択すると使えます。"_s));
    binder.Bind(Cmd::ChoosePictureLayer, ChoosePictureLayer,
                [](CDrawView &v) { return LayeredPictures(v.GetSelection()); });
    binder.Bind(Cmd::EditPictureInfo, EditPictureOrder, [](CDrawView &v) {
        return EnabledIf(!v.GetDocument()->Settings().imageOrder.isEmpty(), u"画像情報のあるページで使えます。"_s);
    });
    binder.Bind(Cmd::LayoutArea, EditLayoutArea);
    // Bound without the binder because it also has to work with no view. The state function
    // requires a view or program defaults, so the branch that is taken has its object.
    commands.bind(
        Cmd::GridDialog,
        [view, programDefaults] { view() ? EditGrid(*view()) : EditGridOfNewBoards(*programDefaults); },
        [view, programDefaults] { return CommandState{view() || programDefaults}; });
    BindArtTextCommands(binder);
    BindFrameCommands(binder);
    BindDateCommands(binder);
    BindMediaCommands(binder);
    BindLinkCommands(binder, showBoard);
    BindScreenCommands(binder);
    BindDefaultAttributeCommands(commands, view, programDefaults);
}
