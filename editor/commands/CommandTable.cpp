/*
 * Supplies the command tables of the editor: second numbers that stand for another command, and
 * one row of data for each command.
 */
#include "editor/commands/CommandTable.h"

#include "editor/commands/Cmd.h"

const std::vector<CommandAlias> &editorAliases()
{
    static const std::vector<CommandAlias> table = {
        {Cmd::SelectAlias, Cmd::Select},
        {Cmd::GridDialogAlias, Cmd::GridDialog},
        {Cmd::CloseUnreadable, Cmd::Close},
        {Cmd::SnapToGridFromBar, Cmd::SnapToGrid},
        {Cmd::ShowPrintableAreaAlias, Cmd::ShowPrintableArea},
        {Cmd::EditClickSoundAlias, Cmd::EditClickSound},
        {Cmd::LineConnectorAlias, Cmd::LineConnector},
        {Cmd::EbrivaServerAlias, Cmd::EbrivaServer},
        {Cmd::EbrivaDiscAlias, Cmd::EbrivaDisc},
        {Cmd::PageBackgroundAlias, Cmd::PageBackground},
        {Cmd::ShowProductInfoFromMenu, Cmd::ShowProductInfo},
    };
    return table;
}

const std::vector<CommandInfo> &editorCommandRows()
{
    // Each COMMAND row becomes one entry here and one enumerator in Cmd.h. Both come from the same
    // list, so a new command is added there only.
    static const std::vector<CommandInfo> table = {
#define COMMAND(name, number, ...) {Cmd::name, __VA_ARGS__},
#include "editor/commands/CommandRows.h"
    };
    return table;
}
