#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QByteArrayView>
#include <QImage>

// A packed DIB, the form in which boards, clipboards and metafiles hold bitmaps: a BMP file without
// its first 14 bytes. Only files hold it; in memory every picture is a QImage.

// Depths 1, 8, 24 and 32 bits; only the last keeps transparency, the others lie on white.
QByteArray toDib(const QImage &image, int bits = 24);

// Reads every header, depth and compression, also of a whole BMP or JPEG file. Palettes up to 8 bits stay.
Result<QImage> fromDib(const QByteArray &dib);

// For records that hold the header and the pixels apart.
struct DibParts
{
    QByteArrayView header; // with masks and colour table
    QByteArrayView pixels;
    QRgb monochrome[2] = {qRgb(0, 0, 0), qRgb(255, 255, 255)}; // for 1-bit pictures without colours of their own
};
Result<QImage> decodeDib(const DibParts &parts);

// Bitmaps and metafiles may hold a whole PNG, JPEG, GIF, TIFF or BMP file in place of pixels.
Result<QImage> decodePacked(QByteArrayView file);
