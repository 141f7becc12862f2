#pragma once

// The commands of the retouch program by name.
namespace retouch::Cmd {
enum : int {
#define COMMAND(name, number, ...) name = number,
#include "retouch/commands/CommandRows.h"
};
} // namespace retouch::Cmd
