#pragma once

#include <QImage>

// A picture set in front of a photograph: plants, fences, gates.
struct Foreground
{
    QImage picture;
    bool mirrored = false;
    // The left and lower edge and the width, as shares of the photograph. No width: as wide as the photograph, at its
    // lower edge.
    double left = 0, bottom = 0, width = 0;
};

QRectF placeOf(const Foreground &foreground, QSize photo); // in pixels of the photograph
QImage composed(QImage photo, const Foreground &foreground);
