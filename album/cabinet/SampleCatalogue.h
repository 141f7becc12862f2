#pragma once

#include "albumdb/Types.h"

namespace album {

class CKORDIADoc;

// Fills a new cabinet with the photographs that come with the program and their product data, an album for each room.
// Their pictures are still to be made.
Result<ItemIds> FillSampleCatalogue(CKORDIADoc &cabinet);

} // namespace album
