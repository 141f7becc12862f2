#pragma once

#include "editor/view/ViewCommands.h"

class QWidget;
struct CEnviron;

// Binds the commands around the products of boards: their window, files, plans and rooms, and another product in the
// place of one.
void BindListCommands(CommandRegistry &commands, const ActiveView &view, CEnviron &environment, QWidget *window);
