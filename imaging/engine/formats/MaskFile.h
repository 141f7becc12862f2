#pragma once

#include "imaging/engine/State.h"

namespace engine {

// One mask in a file of its own, ".msd2".
Result<> saveMaskFile(const Layer &mask, const QString &path);
Result<Tiles> loadMaskFile(const QString &path);

} // namespace engine
