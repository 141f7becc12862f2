#pragma once

#include "imaging/engine/Element.h"
#include "retouch/commands/ImageCommands.h"

namespace retouch {

// The names by which recorded actions know the commands on images. They never change.
QString KeywordOf(int command); // "" for one that is not recorded
const ImageCommand *CommandOf(const QString &keyword);
// What the list of steps says, where menus above it do not explain "Add". "" where the menu's words will do.
QString ActionNameOf(const QString &keyword);

// Parameters as an action keeps them: open images by name, and nothing that only says what is there at the moment.
engine::ParamSet ForAction(const ImageCommand &command, const ImageContext &context); // before it runs
Result<engine::ParamSet> FromAction(const ImageCommand &command, const ImageContext &context);

// A value of a recorded step in words: its name, and what the dialog of the step shows for it. rows: those of the
// dialog.
std::pair<QString, QString> ShownValue(const engine::Param &param, const QList<engine::ParamSpec> &rows);

} // namespace retouch
