#pragma once

#include "imaging/engine/State.h"

namespace engine {

// One mask in a file of its own, ".msd2".
Result<> saveMaskFile(const Layer &mask, const QString &path);
Result<Tiles> loadMaskFile(const QString &path);

// What a page brought from its file and only carries along: layouts, anchor and trim point at places of the page, so
// they follow when its pixels move.
std::shared_ptr<const StoredPage> movedAlong(const std::shared_ptr<const StoredPage> &stored, const QTransform &map,
                                             QSize newSize);

} // namespace engine
