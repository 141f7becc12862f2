#pragma once

#include "albumdb/Types.h"

// What a cabinet keeps of a picture file, with a thumbnail whose longer side is at most side pixels long.
Result<RegistFileInfo> ReadPictureInfo(const QString &path, int side = 192);
