#pragma once

#include "imaging/engine/State.h"

namespace engine {

// What a page brought from its file and only carries along: layouts, anchor and trim point at places of the page, so
// they follow when its pixels move.
std::shared_ptr<const StoredPage> movedAlong(const std::shared_ptr<const StoredPage> &stored, const QTransform &map,
                                             QSize newSize);

} // namespace engine
