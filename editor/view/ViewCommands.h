#pragma once

#include <functional>

class CDrawView;
class CommandRegistry;
class CProfileInfo;
class ToolBox;

// Answers the view in front, null without a board.
using ActiveView = std::function<CDrawView *()>;

// Binds everything that the editing view does by command: tools, zoom, clipboard, order, groups, flags, turning.
// program: the options of new boards; grid and snapping change them while no board is open.
void BindViewCommands(CommandRegistry &commands, ToolBox &tools, const ActiveView &view,
                      CProfileInfo *program = nullptr);
