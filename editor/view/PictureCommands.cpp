/*
 * Binds the commands for selected pictures and plans: replace, crop, see-through colour, reset and
 * scale. The functions that collect the pictures also serve as the condition for enabling a
 * command, so the actions can count on finding at least one and take the first without a check.
 * Protected pictures are left out while collecting.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/ProductFrames.h"
#include "editor/image/DrawImage.h"
#include "editor/view/AskForPictures.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/InsertObjects.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace {

void SetScale(CDrawView &view, double scale)
{
    for (CDrawImage *plan : SelectedPlans(view))
        ChangeObject(view, *plan, [=] { plan->SetScaleDenominator(scale); });
}

// Of a group, the plan in it.
QList<CDrawImage *> ReplaceablePictures(const CDrawView &view)
{
    QList<CDrawImage *> pictures;
    // A protected group keeps its plan from being replaced, even if the plan itself is not
    // protected.
    for (CDrawObj *object : view.GetSelection())
        if (auto *picture = dynamic_cast<CDrawImage *>(object->IsGroup() ? PlanIn(object) : object);
            picture && !object->IsProtected() && !picture->IsProtected())
            pictures.append(picture);
    return pictures;
}

// One file for all selected pictures.
void Replace(CDrawView &view)
{
    const QList<CDrawImage *> pictures = ReplaceablePictures(view);
    // The first picture decides for all of them which kind of files is offered and in which folder
    // the dialog begins.
    const CDrawImage *first = pictures.first();
    const QStringList paths = AskForPictures(view, u"差し替え"_s, false,
                                             first->IsMetafile()     ? PictureFiles::Drawings
                                             : first->IsScaleImage() ? PictureFiles::Plans
                                                                     : PictureFiles::Pictures,
                                             GetFolderPath(first->GetPictureObject()->GetWorkingFilePath()));
    if (paths.isEmpty())
        return;
    // Opened only after the dialog, so cancelling it leaves no step behind.
    Transaction change(view);
    QString fault;
    for (CDrawImage *picture : pictures) {
        const Result<> replaced = picture->ReplacePicture(paths.first());
        if (replaced)
            picture->SetDocModified();
        else
            fault = replaced.error().text;
    }
    change.commit();
    if (!fault.isEmpty())
        view.ShowMessage(fault);
}

// Switched off at once; switched on it asks which colour shall be seen through.
void ToggleTransparentColor(CDrawView &view)
{
    const QList<CDrawImage *> pictures = SelectedPictures(view);
    // The first picture decides for all: if it has no see-through colour, the tool to pick one
    // starts, whatever the others have.
    if (!pictures.first()->GetPictureObject()->IsTransparent())
        return view.Tools().SetCurrent(Cmd::TransparentColor);
    Transaction change(view);
    for (CDrawImage *picture : pictures) {
        // The colour is passed back in unchanged; only the switch goes off.
        picture->GetPictureObject()->SetKeyColor(false, picture->GetPictureObject()->GetKeyColor());
        picture->Invalidate();
    }
    change.commit();
}

} // namespace

QList<CDrawImage *> SelectedPictures(const CDrawView &view)
{
    QList<CDrawImage *> pictures;
    for (CDrawObj *object : view.GetSelection())
        if (auto *picture = dynamic_cast<CDrawImage *>(object); picture && !picture->IsProtected())
            pictures.append(picture);
    return pictures;
}

QList<CDrawImage *> SelectedPlans(const CDrawView &view)
{
    QList<CDrawImage *> plans = SelectedPictures(view);
    // Leaves out pictures that cannot serve as plans, groups that keep their scale, and plans that
    // belong to another selected object.
    plans.removeIf([&](const CDrawImage *picture) {
        return !picture->ServesAsPlan() || (picture->IsGroup() && picture->KeepsScale()) ||
               GoesWithSelected(view, *picture);
    });
    return plans;
}

bool GoesWithSelected(const CDrawView &view, const CDrawObj &object)
{
    const CDrawObj *plan = &object;
    // Follows the chain from plan to plan, starting with the one the object belongs to, not the
    // object itself. A ring of two unselected objects is gone round fifty times and then answers
    // false.
    for (int depth = 0; plan && depth < 100; ++depth) { // damaged boards may hold rings
        plan = view.GetDocument()->FindObject(plan->GetPlanId().value_or(NoObject));
        if (view.GetSelection().contains(plan))
            return true;
    }
    return false;
}

void BindPictureCommands(const CommandBinder &binder)
{
    binder.Bind(Cmd::ReplacePicture, Replace, ReplaceablePictures);
    binder.Bind(
        Cmd::Crop, [](CDrawView &view) { view.SetCropping(!view.IsCropping()); },
        [](CDrawView &view) {
            const QList<CDrawImage *> pictures = SelectedPictures(view);
            const CDrawObj *single = view.GetSingleSelection();
            // Disabled with a hint, so the user learns how to make cropping possible.
            if (pictures.size() == 1 && pictures.first()->IsLoaded() && !pictures.first()->IsUnrotated())
                return CommandState{false, {}, {}, u"回転や斜変形を0度に戻すと、トリミングできます。"_s};
            // An embedded object can be cropped as well, provided it is neither rotated nor
            // slanted.
            const bool ole = single && single->IsOleObject() && !single->IsRotated() && !single->IsSlanted();
            return CommandState{ole || (pictures.size() == 1 && pictures.first()->IsUnrotated()), view.IsCropping()};
        });
    binder.Bind(Cmd::TransparentColor, ToggleTransparentColor, [](CDrawView &view) {
        const QList<CDrawImage *> pictures = SelectedPictures(view);
        if (std::ranges::any_of(pictures, [](const CDrawImage *one) { return one->IsMetafile(); }))
            return CommandState{false, {}, {}, u"図面の背景は、はじめから透明です。"_s};
        // The check for an empty list comes first in both values, as first() must not be called on
        // one.
        return CommandState{!pictures.isEmpty(),
                            !pictures.isEmpty() && pictures.first()->GetPictureObject()->IsTransparent()};
    });
    binder.BindChange(
        Cmd::ResetPicture,
        [](CDrawView &view) {
            for (CDrawImage *picture : SelectedPictures(view)) {
                // Marks the old area for repainting before the reset can change the place.
                picture->Invalidate(&view);
                // Kept from before the reset, so a picture that has to be moved is placed around
                // its former middle.
                const QPoint middle = picture->GetPositionRef().center();
                picture->ResetToDefaults();
                const Rect place = picture->GetPositionRef(), room({}, view.GetDocument()->GetExtent());
                // Only a picture without a plan scale is moved, and only if some part of it lies
                // outside the page.
                if (!picture->GetPlanScale() && !room.contains(place))
                    picture->MoveTo(PlaceOnPage(place.size(), *view.GetDocument(), middle), &view);
                picture->SetDocModified();
            }
        },
        SelectedPictures);
    for (const auto &[command, scale] :
         {std::pair{Cmd::ScalePicture200, 200.}, {Cmd::ScalePicture100, 100.}, {Cmd::ScalePicture50, 50.}}) {
        // Turns a percentage into a denominator: 200 gives 50, 100 stays 100, and 50 gives 200.
        binder.BindChange(
            command, [scale = scale](CDrawView &view) { SetScale(view, 10000 / scale); }, // 200 halves the plan
            SelectedPlans);
    }
}
