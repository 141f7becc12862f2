#pragma once

#include "editor/view/ViewCommands.h"

class CProfileInfo;

// Binds the commands that open dialogs about the selected objects, the page in front and new objects. Without a board
// the last ones edit the program's defaults, where they are given. Boards to which links lead are shown by the program.
void BindDialogCommands(
    CommandRegistry &commands, const ActiveView &view, CProfileInfo *programDefaults = nullptr,
    const std::function<void(const QString &board)> &showBoard = [](const QString &) {});
