#pragma once

#include "retouch/commands/ImageCommands.h"

namespace retouch {

// The names by which recorded actions know the commands on images. They never change.
QString KeywordOf(int command); // "" for one that is not recorded
const ImageCommand *CommandOf(const QString &keyword);

} // namespace retouch
