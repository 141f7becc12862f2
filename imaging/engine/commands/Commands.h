#pragma once

#include "imaging/engine/Element.h"

namespace engine {

CommandElement commandElement(const QString &plugin, int number, const Caption &name, const QString &place,
                              QList<ParamSpec> params, std::function<Result<>(RunContext &)> run);

// The built-in commands that the menus take from the engine.
QList<CommandElement> colorModeCommands();
QList<CommandElement> sizeCommands();
QList<CommandElement> selectionCommands();
QList<CommandElement> fileCommands();

} // namespace engine
