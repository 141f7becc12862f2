#pragma once

#include "imaging/engine/FilterElement.h"

// The built-in filters, group by group as the menus show them.
QList<FilterElement> colorFilters();
QList<FilterElement> detailFilters();
QList<FilterElement> artFilters();
