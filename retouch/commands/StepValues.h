#pragma once

#include "imaging/engine/Element.h"

namespace retouch {

// A value of a recorded step in words: its name, and what the dialog of the step shows for it. rows: those of the
// dialog.
std::pair<QString, QString> ShownValue(const engine::Param &param, const QList<engine::ParamSpec> &rows);

} // namespace retouch
