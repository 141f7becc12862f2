#pragma once

#include "editor/drawobj/DrawObj.h"

#include <memory>
#include <vector>

class CDrawView;

enum class Placement {
    AsTheyAre, // at their own places
    BesideOld, // moved right and down until they cover no equal object exactly
};

// Clones of the selected objects with all that belongs to them, in page order.
std::vector<std::unique_ptr<CDrawObj>> CloneSelectionInOrder(const CDrawView &view);

// The one way in which copies come into a page: new ids, references among them rewritten, added and selected.
// The caller takes the undo step.
void InsertClones(CDrawView &view, std::vector<std::unique_ptr<CDrawObj>> clones, Placement placement);
