#pragma once

#include "platform/Result.h"

#include <QImage>

namespace engine {

// The pictures that some filters work with. A stored path that exists is used as it is; else the same file is looked
// for in the folder of the installed data where such pictures lie, whatever the case of the folder's name.
Result<QImage> helperPicture(const QString &path, const QString &folder);

} // namespace engine
