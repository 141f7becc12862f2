/*
 * Binds the menu commands that change the stacking order, align, distribute and equalise sizes to
 * the code that performs them. Each is bound together with a rule that tells from the selection
 * whether it is available. Stacking is worked out here on the object list of the page, where an
 * object moves together with its caption or its group. The other commands build a fresh
 * Arrangement from the selection for each call and leave the work to it.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/DrawDoc.h"
#include "editor/frames/ImageGroup.h"
#include "editor/view/Arrangement.h"
#include "editor/view/CommandBinder.h"

namespace {

using Edge = Arrangement::Edge;

struct EdgeCommand
{
    int command;
    Edge edge;
};
constexpr EdgeCommand alignCommands[] = {{Cmd::AlignLeft, Edge::Left},      {Cmd::AlignCentre, Edge::CentreX},
                                         {Cmd::AlignRight, Edge::Right},    {Cmd::AlignTop, Edge::Top},
                                         {Cmd::AlignMiddle, Edge::CentreY}, {Cmd::AlignBottom, Edge::Bottom}};
constexpr EdgeCommand distributeCommands[] = {
    {Cmd::DistributeLeft, Edge::Left}, {Cmd::DistributeCentres, Edge::CentreX}, {Cmd::DistributeRight, Edge::Right},
    {Cmd::DistributeTop, Edge::Top},   {Cmd::DistributeMiddles, Edge::CentreY}, {Cmd::DistributeBottom, Edge::Bottom}};

// Counts items, not objects: a group is one item, while a frame with three marks selected on a
// plan brings three. The number is captured by value because the rule is called long after this
// function has returned.
CommandBinder::Rule Items(int least)
{
    return [least](CDrawView &view) {
        if (!FreeSelection(view))
            return CommandState{false};
        return Arrangement(view).ItemCount() >= least ? CommandState{} : NeedsItems(least);
    };
}

CommandState Orderable(CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    const auto media = std::ranges::count_if(
        selection, [](const CDrawObj *o) { return o->IsMovieObject() || o->IsSoundObject(); });
    // The test for an empty selection has to come first, as first() needs an element. Protection
    // is read from the first object only, and at most one film or sound may be among the selected.
    return {!selection.isEmpty() && !selection.first()->IsProtected() && media < 2};
}

// A caption goes with its frame.
CDrawObj *OwnerOf(CDrawObj *object)
{
    CDrawObj *owner = object->GetRelatedObject();
    return owner ? owner : object;
}

// What moves as one: the outermost group or the owner of an object.
CDrawObj *UnitOf(CDrawObj *object)
{
    // The group is asked of the owner and not of the object itself, so a caption counts with the
    // group its frame is in.
    CDrawObj *owner = OwnerOf(object), *group = owner->GetTopGroup();
    return group ? group : owner;
}

// Past the next unit. Selected neighbours rise and sink together.
void Step(CDrawDoc &page, CDrawObj &unit, const CDrawObjList &selected, bool forward)
{
    // In an open group, its members pass each other.
    const auto unitOf = [&](CDrawObj *object) { return unit.IsGroupMember() ? object : UnitOf(object); };
    // For a step back the list is reversed, so the neighbour to pass is the next one in either
    // direction. With A, B, its caption C and D in the list, a step forward of B collects B and C,
    // finds D next and takes place 3.
    CDrawObjList order = page.GetObjects(), own;
    if (!forward)
        std::ranges::reverse(order);
    for (CDrawObj *object : order)
        if (object == &unit || unitOf(object) == &unit)
            own.append(object);
    const qsizetype next = order.indexOf(own.last()) + 1;
    CDrawObj *other = next < order.size() ? unitOf(order[next]) : nullptr;
    // Nothing happens at the end of the list or before another selected unit. Selected units that
    // already lie at the end thus keep their order instead of swapping with each other.
    if (!other || selected.contains(other))
        return;
    // Searched from the far end, so that the whole neighbour with its caption or members is passed
    // and not just its nearest part. The place is then looked up in the page's own list, as the
    // order here may be reversed.
    const auto past = std::find_if(order.crbegin(), order.crend(), [&](CDrawObj *o) { return unitOf(o) == other; });
    const qsizetype place = page.GetObjects().indexOf(*past);
    for (CDrawObj *object : own)
        page.MoveObject(object, place);
}

void StepAll(CDrawView &view, bool forward)
{
    CDrawObjList units;
    // The units are collected before any of them moves, because moving changes the list that is
    // read here. A frame and its caption, both selected, give one unit and so one step.
    for (CDrawObj *object : view.GetDocument()->GetObjects())
        if (view.IsSelected(object) && !units.contains(OwnerOf(object)))
            units.append(OwnerOf(object));
    // With A and B selected in A B C, B must pass C first. A then finds C next to it and passes
    // too, which gives C A B; had A begun, B would have blocked it.
    if (forward) // the one that leads the way begins
        std::ranges::reverse(units);
    for (CDrawObj *unit : units)
        Step(*view.GetDocument(), *unit, units, forward);
}

// The box of a group lies behind its members.
void MoveToEnd(const CDrawObjList &objects, bool (CDrawObj::*move)())
{
    for (CDrawObj *object : objects) {
        (object->*move)();
        // Has to follow each single move, since the move has just taken the box out of its place
        // behind the members.
        if (auto *group = dynamic_cast<CImageGroup *>(object))
            group->PlaceBelowFirstMember();
    }
}

} // namespace

void BindArrangeCommands(const CommandBinder &binder)
{
    binder.BindChange(
        Cmd::BringForward, [](CDrawView &view) { StepAll(view, true); }, Orderable);
    binder.BindChange(
        Cmd::SendBackward, [](CDrawView &view) { StepAll(view, false); }, Orderable);
    // The last selected ends frontmost, the first selected rearmost.
    binder.BindChange(
        Cmd::BringToFront, [](CDrawView &view) { MoveToEnd(view.GetSelection(), &CDrawObj::BringToFront); }, Orderable);
    binder.BindChange(
        Cmd::SendToBack,
        [](CDrawView &view) {
            // Each object sent to the back lands behind those sent before it. From a selection A,
            // B, C the calls go C, B, A, which leaves A rearmost.
            CDrawObjList objects = view.GetSelection();
            std::ranges::reverse(objects);
            MoveToEnd(objects, &CDrawObj::SendToBack);
        },
        Orderable);

    for (const EdgeCommand &row : alignCommands)
        binder.BindChange(
            row.command, [row](CDrawView &view) { Arrangement(view).Align(row.edge); }, Items(2));
    // The pair is copied into the handler, because this list is gone once the loop is over.
    for (const auto &[command, line] :
         {std::pair{Cmd::AlignAnchorsHorizontal, Qt::Horizontal}, {Cmd::AlignAnchorsVertical, Qt::Vertical}})
        binder.BindChange(
            command, [line = line](CDrawView &view) { Arrangement(view).AlignPoints(line); }, Items(2));
    // The outer two items stay where they are, so with fewer than three there would be nothing to
    // move.
    for (const EdgeCommand &row : distributeCommands)
        binder.BindChange(
            row.command, [row](CDrawView &view) { Arrangement(view).Distribute(row.edge); }, Items(3));
    using Size = Arrangement::Size;
    for (const auto &[command, size] :
         {std::pair{Cmd::SameWidth, Size::Width}, {Cmd::SameHeight, Size::Height}, {Cmd::SameSize, Size::Both}})
        binder.BindChange(
            command, [size = size](CDrawView &view) { Arrangement(view).MakeSameSize(size); }, Items(2));
}
