#pragma once

#include <vector>

// One row a command: its number, which stays its key in code, settings and tests, and what people read.
struct CommandInfo
{
    int id;
    const char16_t *caption;  // with its "&" and "..."
    const char16_t *shortcut; // as QKeySequence reads it
    const char16_t *prompt;   // for the status bar
    const char16_t *tip;
    const char *icon = nullptr; // a file of assets/icons without its ending
};

const std::vector<CommandInfo> &commandTable();

// Numbers that mean the same command as another one.
struct CommandAlias
{
    int id, command;
};
const std::vector<CommandAlias> &commandAliases();
