#pragma once

class CommandBinder;
class ToolBox;

// Walls, fittings, dimensions and parallel lines: their tools and their commands.
void AddPlanTools(ToolBox &tools);
void BindPlanCommands(const CommandBinder &binder);
