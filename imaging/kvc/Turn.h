#pragma once

#include "imaging/kvc/Document.h"

class QTransform;

namespace kvc {

// Turns pages with all that lies on them.
Result<> turn(Document &document, int quarterTurnsClockwise);

// What points at places of a page follows when its pixels move: anchor, trim, and the positions in its layouts.
// map leads from the old pixels to the new ones.
void moveNotes(Page &page, const QTransform &map, QSize newSize);

} // namespace kvc
