#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QImage>

// A packed DIB, the form in which boards, clipboards and metafiles hold bitmaps: a BMP file without
// its first 14 bytes. Only files hold it; in memory every picture is a QImage.
QByteArray toDib(const QImage &image, int bits = 24);
Result<QImage> fromDib(const QByteArray &dib);
