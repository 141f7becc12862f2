#pragma once

#include "imaging/engine/Element.h"

// The built-in commands that the menus take from the engine.
QList<CommandElement> colorModeCommands();
QList<CommandElement> sizeCommands();
QList<CommandElement> selectionCommands();
QList<CommandElement> fileCommands();
