#pragma once

#include "albumdb/Types.h"
#include "imaging/FileThumbnail.h"

// What a cabinet keeps of a file of any kind: its place, medium, measures and thumbnail. A file whose content cannot be
// shown gets the icon of its kind; reason then tells why, with no code for kinds that have no picture. Fails only when
// there is no such file. Runs on any thread.
Result<RegistFileInfo> FillRegistFileInfo(const QString &path, const ThumbnailSizes &sizes = {},
                                          Error *reason = nullptr);
