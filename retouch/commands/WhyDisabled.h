#pragma once

#include "retouch/commands/ImageCommands.h"

namespace retouch {

// What the user can do so that a disabled command can be used, or why it never can here; "" when nothing is known.
QString WhyDisabled(int command, const ImageContext &context);

} // namespace retouch
