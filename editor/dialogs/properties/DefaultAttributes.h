#pragma once

#include "editor/view/ViewCommands.h"

class CProfileInfo;

// Binds the commands that edit what new objects look like: on the board in front, else on the boards to come.
void BindDefaultAttributeCommands(CommandRegistry &commands, const ActiveView &view, CProfileInfo *program);
