#pragma once

class CommandBinder;

// Links and click sounds of the selected object.
void BindLinkCommands(const CommandBinder &binder);
