#pragma once

#include "common/commands/CommandTables.h"

// The editor's commands, menus and bars, as its CommandRegistry wants them.
const CommandTables &EditorCommands();

// The property bars stand under the kinds that the selected objects answer.
enum class BarKind { Standard = -2, Preview = -1, Page = 0, MultiSelection = 1, Shape = 3, Image = 7, Group = 8 };
struct BarInfo
{
    BarKind kind;
    QString title;
    QString entries; // command numbers, "/" is a separator
};
const std::vector<BarInfo> &bars();
