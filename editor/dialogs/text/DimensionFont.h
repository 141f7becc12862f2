#pragma once

class CDrawObj;
class CDrawView;

// Whether an object shows the lengths of its sides.
bool ShowsDimensions(const CDrawObj *object);
// Font, distance and presence of these lengths, in the text dialog. False when nothing was changed.
bool EditDimensionFont(CDrawView &view, CDrawObj &object);
