#pragma once

#include "editor/view/ViewCommands.h"

#include <vector>

class CDrawObj;
class CDropInfo;

// Marks and products on plans: placing them, and what is done with them there.
void AddEquipmentTools(ToolBox &tools);
// After the commands of the view, some of which do something else with products.
void BindEquipmentCommands(CommandRegistry &commands, const ActiveView &view);

// Products that were dropped on a plan get their marks there.
void DropProductsOnPlan(CDrawView &view, CDrawObj &plan, const std::vector<CDropInfo> &products);
