/*
 * Turns, mirrors and slants the selection and decides when these commands are enabled. Selected
 * walls and plans count as one house: HouseAmong gives their common rectangle, and turns and flips
 * go about its centre, down through groups where needed. Without a house each object turns or
 * flips by itself. The rules ask HouseAmong just as the handlers do, so both have to agree on what
 * counts as a house.
 */
#include "editor/commands/Cmd.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/view/CommandBinder.h"
#include "platform/Geometry.h"

namespace {

bool Rotatable(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    return selection.All(&CDrawObj::IsEditable) && selection.All(&CDrawObj::CanRotate);
}

// All of it is turned and mirrored as one picture, about the same point each time. Null without walls and plans.
QRectF HouseAmong(const CDrawObjList &objects)
{
    // A null rectangle adds nothing to a union, so the first wall or plan found sets the start.
    QRectF house;
    for (const CDrawObj *object : objects) {
        // A group counts by its members; only if they hold no house is the group itself tested
        // like a single object.
        const QRectF within = object->IsGroup() ? HouseAmong(MembersOf(*object)) : QRectF();
        if (!within.isNull())
            house |= within;
        else if (object->GetKind() == ObjectKind::Wall || object->KeepsForm())
            house |= object->GetTransform().mapRect(object->GetExactPlace().normalized());
    }
    return house;
}

bool Turnable(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    // A selection that can't rotate as it stands may still be turned with its house, since
    // TurnWith goes into groups. Objects that keep their scale rule this out.
    return Rotatable(view) || (selection.All(&CDrawObj::IsEditable) && !selection.Any(&CDrawObj::KeepsScale) &&
                               !HouseAmong(selection).isNull());
}

// A product stays beside a house whichever way that is turned, and only its marks go along: with a drawing by
// themselves. False: it is something else.
bool LeaveBeside(const QRectF &house, CDrawObj &object, const QTransform &change)
{
    auto *product = dynamic_cast<CImageGuideBox *>(&object);
    if (!product || !product->HasAnchor() || (product->IsGroup() && !product->IsEquipmentFrame()))
        return false;
    // A product with a plan of its own stays wholly as it is, marks included; true tells the
    // caller to leave it alone.
    if (product->FindPlan())
        return true;
    // Marks outside the house point at something else and stay.
    for (int i = 0; i < product->GetMarkCount(); ++i)
        if (const QPointF mark = product->GetMarkPosition(i); house.contains(mark))
            product->MoveMark(i, ToPlace(change.map(mark)));
    // Gets the house before and after the change: one from (0, 0) to (400, 200), turned by 90
    // degrees about its centre, then reaches from (100, -100) to (300, 300).
    product->StepAside(Rect::fromRectF(house), Rect::fromRectF(change.mapRect(house)));
    return true;
}

void TurnWith(const QRectF &house, CDrawObj &object, const QTransform &turn, CDrawView &view)
{
    if (LeaveBeside(house, object, turn))
        return;
    // A group that can't rotate is taken apart. Its members get the same house and turn, so they
    // keep their places relative to each other.
    if (object.IsGroup() && !object.CanRotate()) {
        for (CDrawObj *member : MembersOf(object))
            TurnWith(house, *member, turn, view);
        return;
    }
    // Invalidated before and after, since both the old and the new area have to be redrawn.
    object.Invalidate(&view);
    TransformObject(object, turn);
    object.Invalidate(&view);
    object.SetDocModified();
}

// What can't be mirrored itself looks as before in its new place.
void FlipWith(const QRectF &house, CDrawObj &object, Mirror mirror, CDrawView &view)
{
    const QTransform flip = About(house.center(), mirror == Mirror::Horizontal ? QTransform::fromScale(-1, 1)
                                                                               : QTransform::fromScale(1, -1));
    if (LeaveBeside(house, object, flip))
        return;
    // Needed for the last case, which shifts without mirroring: with the house centre at x = 100,
    // a middle at 130 maps to 70, and the object moves by -60.
    const QPointF middle = object.GetExactPlace().center();
    if (object.CanFlip())
        FlipAbout(house.center(), object, mirror, &view);
    else if (object.IsGroup())
        for (CDrawObj *member : MembersOf(object))
            FlipWith(house, *member, mirror, view);
    else
        object.MoveTo(object.GetPositionRef().translated(ToPlace(flip.map(middle) - middle)), &view);
}

CommandBinder::Rule Flippable(bool alsoTexts)
{
    return [alsoTexts](CDrawView &view) {
        const CDrawObjList &selection = view.GetSelection();
        // With a house the whole selection takes part, so one object that isn't editable disables
        // the command.
        if (!HouseAmong(selection).isNull())
            return selection.All(&CDrawObj::IsEditable) && !selection.Any(&CDrawObj::KeepsScale);
        // Without a house one fitting object is enough, as the handler passes over those that
        // can't flip.
        return std::ranges::any_of(selection, [&](const CDrawObj *object) {
            return object->IsEditable() && object->GetDragMode() == DragMode::Resize && object->CanFlip() &&
                   object->GetKind() != ObjectKind::Curve && (alsoTexts || !object->IsTextObject());
        });
    };
}

CommandBinder::Handler Turn(int step)
{
    return [step](CDrawView &view) {
        const CDrawObjList objects = view.GetSelection();
        // Measured once before the loop; if it were measured again after a turn, later objects
        // would get another centre.
        const QRectF house = HouseAmong(objects);
        // Steps 1, 2 and 3 pick -90, 90 and 180 degrees, and other values would read past the
        // array. Without a house the transform isn't used.
        const QTransform turn = About(house.center(), QTransform().rotate(std::array{-90, 90, 180}[step - 1]));
        for (CDrawObj *object : objects)
            if (house.isNull() || (objects.size() == 1 && object->CanRotate()))
                object->RotateStep(step, &view);
            else
                TurnWith(house, *object, turn, view);
    };
}

CommandBinder::Handler Flip(Mirror mirror)
{
    return [mirror](CDrawView &view) {
        const CDrawObjList objects = view.GetSelection();
        // Measured before the first flip, so that all objects share one axis.
        const QRectF house = HouseAmong(objects);
        for (CDrawObj *object : objects)
            if (!house.isNull())
                FlipWith(house, *object, mirror, view);
            else if (object->CanFlip())
                object->Flip(mirror, &view);
    };
}

// The handles turn or slant instead of resizing, until the command comes again.
CommandBinder::Handler ToggleDragMode(DragMode mode, Ability needed)
{
    return [mode, needed](CDrawView &view) {
        // The loop needs its own copy of the list, because Deselect changes the selection
        // meanwhile.
        const CDrawObjList selection = view.GetSelection();
        for (CDrawObj *object : selection) {
            // Each object toggles for itself: in a mixed selection those already in the mode go
            // back to resizing while the others enter it.
            if (object->Can(needed))
                object->SetDragMode(object->GetDragMode() == mode ? DragMode::Resize : mode);
            else
                view.Deselect(object);
        }
        view.viewport()->update();
        view.NotifySelectionChanged();
    };
}

// One object in the mode is enough to show the command as switched on.
bool AnyInMode(const CDrawObjList &objects, DragMode mode)
{
    return std::ranges::any_of(objects, [mode](const CDrawObj *o) { return o->GetDragMode() == mode; });
}

} // namespace

void BindTransformCommands(const CommandBinder &binder)
{
    // The step numbers are positions, counted from one, in the table of angles in Turn.
    for (const auto &[command, step] : {std::pair{Cmd::RotateLeft, 1}, {Cmd::RotateRight, 2}, {Cmd::Rotate180, 3}})
        binder.BindChange(command, Turn(step), Turnable);
    // Texts alone don't enable the horizontal flip, but they do enable the vertical one.
    binder.BindChange(Cmd::FlipHorizontal, Flip(Mirror::Horizontal), Flippable(false));
    binder.BindChange(Cmd::FlipVertical, Flip(Mirror::Vertical), Flippable(true));
    binder.Bind(Cmd::RotateFreely, ToggleDragMode(DragMode::Rotate, Ability::Rotate), [](CDrawView &view) {
        return CommandState{Rotatable(view), AnyInMode(view.GetSelection(), DragMode::Rotate)};
    });
    binder.Bind(Cmd::SlantFreely, ToggleDragMode(DragMode::Slant, Ability::Slant), [](CDrawView &view) {
        // Slanting is offered for a single object only, unlike free rotation, which takes a whole
        // selection.
        const CDrawObj *object = view.GetSingleSelection();
        return CommandState{object && object->IsEditable() && object->CanSlant(),
                            AnyInMode(view.GetSelection(), DragMode::Slant)};
    });
    binder.BindChange(
        Cmd::KeepRatio,
        [](CDrawView &view) {
            // The first object decides for all, so a mixed selection ends up uniform. This needs a
            // selection, for which the rule below asks.
            const bool keep = !view.GetSelection().first()->IsScaled();
            for (CDrawObj *object : view.GetSelection()) {
                object->SetKeepRatio(keep);
                object->UpdateAspectRatio(-1);
            }
        },
        [](CDrawView &view) {
            const CDrawObjList &selection = view.GetSelection();
            return CommandState{!selection.isEmpty(), !selection.isEmpty() && selection.first()->IsScaled()};
        });
}
