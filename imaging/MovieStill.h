#pragma once

#include "platform/Result.h"

#include <QImage>

// A picture from within a movie. Runs on any thread; takes some seconds at most.
Result<QImage> MovieStill(const QString &path);
