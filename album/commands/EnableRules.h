#pragma once

#include "common/commands/CommandRegistry.h"

namespace album {

// What stands open and is selected, as far as commands depend on it.
struct AlbumState
{
    bool free = true; // no window waits for a click on a place among the items
    bool view = false, writable = false;
    enum class Shown { Nothing, Album, Dustbin } shown = Shown::Nothing;
    bool hasItems = false; // the album shown or one below it
    bool dustbinFull = false;
    int items = 0, selected = 0;
    bool itemsCopied = false, albumCopied = false;
    enum class Node { None, Root, Album, Dustbin } target = Node::None; // of the commands for albums
};

// Whether a command can run now, and if not, why.
CommandState RuleOf(int command, const AlbumState &state);

} // namespace album
