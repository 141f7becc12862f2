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
    BindOption(binder, 33397, &CProfileInfo::selectionMode, 0);
    BindOption(binder, 33398, &CProfileInfo::selectionMode, 1);
    BindOption(binder, 33399, &CProfileInfo::replaceMode, 0);
    BindOption(binder, 33400, &CProfileInfo::replaceMode, 1);
    BindOption(binder, 36446, &CProfileInfo::replaceBase, 0);
    BindOption(binder, 36447, &CProfileInfo::replaceBase, 1);
    BindDisplayOption(binder, 36336, &CProfileInfo::centreLines);
    BindDisplayOption(binder, 33080, &CProfileInfo::alignPoints);
}
