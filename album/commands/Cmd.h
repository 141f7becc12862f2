#pragma once

// The commands of the album program by name.
namespace Cmd {
enum : int {
#define COMMAND(name, number, ...) name = number,
#include "album/commands/CommandRows.h"
};
} // namespace Cmd
