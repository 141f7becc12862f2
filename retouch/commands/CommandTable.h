#pragma once

#include "common/commands/CommandTables.h"

namespace engine {
struct Engine;
}

namespace retouch {

// The program's own commands and, at their places in the menus, what the engine offers: commands, filters and tools.
// The engine outlives the tables.
CommandTables RetouchCommands(engine::Engine &engine);

} // namespace retouch
