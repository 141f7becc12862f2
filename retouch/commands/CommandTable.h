#pragma once

#include "common/commands/CommandTables.h"

namespace engine {
struct Engine;
}

namespace retouch {

// The program's own commands. Recorded actions know them by words, which never change.
struct CommandRow : CommandInfo
{
    const char *keyword = ""; // of those that are recorded
    int name = 0;             // the number of the text that lists of steps show; 0: as in the menu
};
const std::vector<CommandRow> &OwnCommands();

// The program's own commands and, at their places in the menus, what the engine offers: commands, filters and tools.
// The engine outlives the tables.
CommandTables RetouchCommands(engine::Engine &engine);

} // namespace retouch
