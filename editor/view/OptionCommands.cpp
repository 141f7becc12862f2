#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/view/CommandBinder.h"

// Options of the board that the menus switch directly.

namespace {

template <class Value>
void BindOption(const CommandBinder &binder, int command, Value CProfileInfo::*field, Value value)
{
    binder.Bind(
        command,
        [field, value](CDrawView &view) {
            view.GetBoard().DefaultAttributes().*field = value;
            view.GetBoard().SetModifiedFlag();
        },
        [field, value](CDrawView &view) {
            return CommandState{true, view.GetBoard().DefaultAttributes().*field == value};
        });
}

// What pages show beside their content.
void BindDisplayOption(const CommandBinder &binder, int command, bool CProfileInfo::*field)
{
    binder.Bind(
        command,
        [field](CDrawView &view) {
            bool &shown = view.GetBoard().DefaultAttributes().*field;
            shown = !shown;
            view.GetBoard().SetModifiedFlag();
            view.viewport()->update();
        },
        [field](CDrawView &view) {
            return CommandState{true, view.GetBoard().DefaultAttributes().*field};
        });
}

} // namespace

void BindOptionCommands(const CommandBinder &binder)
{
    BindOption(binder, Cmd::SelectWhollyInside, &CProfileInfo::selectionMode, 0);
    BindOption(binder, Cmd::SelectPartlyInside, &CProfileInfo::selectionMode, 1);
    BindOption(binder, Cmd::ReplaceInArea, &CProfileInfo::replaceMode, 0);
    BindOption(binder, Cmd::ReplaceInSquare, &CProfileInfo::replaceMode, 1);
    BindOption(binder, Cmd::ReplaceFromTopLeft, &CProfileInfo::replaceBase, 0);
    BindOption(binder, Cmd::ReplaceFromCentre, &CProfileInfo::replaceBase, 1);
    BindDisplayOption(binder, Cmd::ShowCentreLines, &CProfileInfo::centreLines);
    BindDisplayOption(binder, Cmd::ShowAlignPoints, &CProfileInfo::alignPoints);
}
