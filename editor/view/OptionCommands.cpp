/*
 * Ties menu commands to fields of the option record, so that a command both changes a field and
 * shows its present value as its check mark. Three forms occur: choices that set a number, bits
 * within one number, and plain switches; all go through BindOption, which finds the record, marks
 * the board as changed and repaints. A command works on the board in view, and some fall back on
 * the program's own options when there is none.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/Snapping.h"

// Options that boards keep, and that the menus switch directly.

namespace {

// ofNewToo: without a board, the command is about the boards to come.
void BindOption(const CommandBinder &binder, int command, const std::function<void(CProfileInfo &)> &change,
                const std::function<bool(const CProfileInfo &)> &isOn, bool ofNewToo = false)
{
    // Looked up at each call, as the view changes while the binding stays. The result is null
    // without a view unless ofNewToo is set.
    const auto options = [view = binder.View(), program = ofNewToo ? binder.Program() : nullptr] {
        return view() ? &view()->GetBoard().DefaultAttributes() : program;
    };
    binder.Commands().bind(
        command,
        [options, change, view = binder.View()] {
            // Not checked for null: the state below disables the command in that case.
            change(*options());
            // Without a board there is nothing to mark as changed or to repaint.
            if (!view())
                return;
            view()->GetBoard().SetModifiedFlag();
            view()->viewport()->update();
        },
        [options, isOn] {
            return options() ? CommandState{true, isOn(*options())} : CommandState{false};
        });
}

void BindSwitch(const CommandBinder &binder, int command, bool CProfileInfo::*field, bool ofNewToo = false)
{
    BindOption(
        binder, command, [field](CProfileInfo &o) { o.*field ^= true; },
        [field](const CProfileInfo &o) { return o.*field; }, ofNewToo);
}

} // namespace

void BindOptionCommands(const CommandBinder &binder)
{
    struct Choice
    {
        int command, CProfileInfo::*field, value;
    };
    // Commands that share a field exclude each other: setting replaceMode to 1 checks one and
    // unchecks the other.
    for (const auto &[command, field, value] : {Choice{Cmd::SelectWhollyInside, &CProfileInfo::selectionMode, 0},
                                                {Cmd::SelectPartlyInside, &CProfileInfo::selectionMode, 1},
                                                {Cmd::ReplaceInArea, &CProfileInfo::replaceMode, 0},
                                                {Cmd::ReplaceInSquare, &CProfileInfo::replaceMode, 1},
                                                {Cmd::ReplaceFromTopLeft, &CProfileInfo::replaceBase, 0},
                                                {Cmd::ReplaceFromCentre, &CProfileInfo::replaceBase, 1}})
        BindOption(
            binder, command, [=](CProfileInfo &o) { o.*field = value; },
            [=](const CProfileInfo &o) { return o.*field == value; });
    // These are independent bits of one number. With a kind of value 4, a field of 5 becomes 1,
    // and the next use makes it 5 again.
    for (const auto &[command, kind] : {std::pair{Cmd::SnapToCentres, Snapping::Centres},
                                        {Cmd::SnapToMiddles, Snapping::Middles},
                                        {Cmd::SnapToEnds, Snapping::Ends},
                                        {Cmd::SnapToCrossings, Snapping::Crossings}})
        BindOption(
            binder, command, [kind = kind](CProfileInfo &o) { o.snapPosition ^= kind; },
            [kind = kind](const CProfileInfo &o) { return (o.snapPosition & kind) != 0; });
    // These three also work without a board; the two after them are disabled then.
    BindSwitch(binder, Cmd::SnapToGrid, &CProfileInfo::snapToGrid, true);
    BindSwitch(binder, Cmd::SnapToGuides, &CProfileInfo::snapToGuides, true);
    BindSwitch(binder, Cmd::SnapToObjects, &CProfileInfo::snapToObjects, true);
    BindSwitch(binder, Cmd::ShowCentreLines, &CProfileInfo::centreLines);
    BindSwitch(binder, Cmd::ShowAlignPoints, &CProfileInfo::alignPoints);
}
