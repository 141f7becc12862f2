#pragma once

class CDrawView;

// Whether there is a page of properties for the selection.
bool HasPropertyPages(const CDrawView &view);
// The sheet for the objects that are selected in the view, as one undo step. False when nothing was changed.
bool EditSelectionProperties(CDrawView &view);
// The same for what the selected link button shows; its place and size are the button's.
bool HasButtonContentPages(const CDrawView &view);
bool EditButtonContentProperties(CDrawView &view);
