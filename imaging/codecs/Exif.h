#pragma once

#include <QByteArray>
#include <QSize>

// What cameras note about a picture that concerns its size and place.
struct ExifFacts
{
    int orientation = 1;
    double perMetre = 0; // 0 = none
};

// exif: the block from its byte order mark ("II" or "MM") on.
ExifFacts readExif(QByteArrayView exif);

// The same block for the picture as it is now: upright, of that size and resolution (0: unchanged), and without the
// small picture that cameras put in. Empty when the block is damaged.
QByteArray exifOf(const QByteArray &exif, QSize size, double perMetre = 0);
