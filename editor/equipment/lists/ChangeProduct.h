#pragma once

class CDrawView;

// A frame whose product came from an album: another one that is related to it may take its place.
bool CanChangeProduct(const CDrawView &view);
// Lets the user choose it, for this frame or for every frame of the board with the same product. Captions, marks and
// rooms stay as they are.
void ChangeProductImage(CDrawView &view);
