#pragma once

#include "common/commands/CommandTables.h"

// The editor's commands, menus and bars, as its CommandRegistry wants them.
const CommandTables &EditorCommands();

// The parts that stand in files of their own.
const std::vector<CommandInfo> &editorCommandRows();
const std::vector<CommandAlias> &editorAliases();
extern const char16_t editorMenuBar[];
extern const char16_t editorContextBlocks[];
const std::vector<ContextMenuInfo> &editorContextMenus();
