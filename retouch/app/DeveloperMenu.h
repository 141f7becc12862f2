#pragma once

struct CommandTables;

namespace retouch {

class CFOTENZAApp;

// A menu to try the engine by hand. It comes from one table and is there only where the settings say "DeveloperMenu".
bool HasDeveloperMenu();
void AddDeveloperMenu(CommandTables &tables);
void BindDeveloperMenu(CFOTENZAApp &app);

} // namespace retouch
