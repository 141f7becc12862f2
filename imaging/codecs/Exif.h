#pragma once

#include <QByteArray>

// What cameras note about a picture that concerns its size and place.
struct ExifFacts
{
    int orientation = 1;
    double perMetre = 0; // 0 = none
};

// exif: the block from its byte order mark ("II" or "MM") on.
ExifFacts readExif(QByteArrayView exif);

// The same block for a picture that was turned upright: orientation 1, no embedded thumbnail any more,
// and its noted sides exchanged when asked.
QByteArray exifTurnedUpright(const QByteArray &exif, bool exchangeSides);
