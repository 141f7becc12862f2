#pragma once

#include "imaging/engine/FilterElement.h"

namespace engine {

// The built-in filters, group by group as the menus show them.
QList<FilterElement> colorFilters();
QList<FilterElement> detailFilters();
QList<FilterElement> artFilters();

} // namespace engine
