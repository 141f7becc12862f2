#pragma once

class CDrawView;

// Whether there is a page of properties for the selection.
bool HasPropertyPages(const CDrawView &view);
// The sheet for the objects that are selected in the view, as one undo step. False when nothing was changed.
bool EditSelectionProperties(CDrawView &view);
