#pragma once

#include "common/commands/CommandTables.h"

namespace album {

const CommandTables &AlbumCommands();

// Places that have a menu of their own.
enum ContextMenu { TreeAlbumMenu, TreeRootMenu, DustbinMenu, DustbinItemMenu, AlbumGroundMenu, AlbumItemMenu };

} // namespace album
