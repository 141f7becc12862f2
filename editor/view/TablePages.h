#pragma once

#include "editor/drawobj/ObjectKinds.h"

class CDrawView;

// Adds a table of the board's products at its end, on a page of its own; a long one goes on on further pages. Two
// kinds: ObjectKind::TotalsTable and ObjectKind::ListTable.
void AddTablePages(CDrawView &view, ObjectKind table);
