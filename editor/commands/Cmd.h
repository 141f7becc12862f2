#pragma once

// The commands of the editor by name.
namespace Cmd {
enum : int {
#define COMMAND(name, number, ...) name = number,
#include "editor/commands/CommandRows.h"
};
} // namespace Cmd
