#pragma once

class CDrawView;

// Asks, and breaks the selected drawings apart into objects of the board.
void ConvertDrawings(CDrawView &view);
