#pragma once

#include "platform/Result.h"

#include <QByteArray>

#include <functional>

class QIODevice;

// Writes a PDF that the toolkit made anew, with its photographs in that JPEG quality and each picture only once,
// however many pages show it. Both are beyond what the toolkit's writer offers.
Result<> PackPdfPictures(const QByteArray &pdf, int quality, QIODevice &to, const std::function<bool()> &isWanted);
