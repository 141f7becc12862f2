#pragma once

class CommandBinder;

// Commands about single captions of a product's frame, and about its marks.
void BindFrameCommands(const CommandBinder &binder);
