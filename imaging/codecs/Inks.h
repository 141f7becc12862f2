#pragma once

#include <QByteArray>
#include <QImage>

namespace picture {

// Pictures of four inks, cyan, magenta, yellow and black, in each pixel's four bytes become screen colours: as the
// profile describes the inks, or plainly when there is none for them.
struct Inks
{
    QByteArray profile;
    bool inverted = false;              // 255 is no ink
    void toColors(QImage &image) const; // of 32 bits; RGB32 comes out
};

} // namespace picture
