#pragma once

#include "imaging/engine/State.h"

namespace engine {

// A page at half its size, for pictures that need not be exact: what is seen of it, and the layer or mask that is
// being changed. It keeps the ids.
PageRef halvedPage(const Page &page, LayerId changed);

} // namespace engine
