#pragma once

#include "dxfmeta/kvDxtoMe.h"

// CAD drawings as boards show them. What took long to convert is kept as long as the file stays as it is.
Result<Metafile> ReadCadDrawing(const QString &path, DxfOptions options);

// Texts as CAD programs set them: whoever opens a drawing for a board converts it like this.
constexpr bool boardTextMode = true;
