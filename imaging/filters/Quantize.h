#pragma once

#include <QImage>

#include <optional>

// A picture as numbers into a palette.
struct Indexed
{
    QImage index; // Grayscale8: the numbers
    QList<QRgb> palette;
    int nearest(QRgb color) const;
};

// The colours that serve the picture best, with or without error diffusion.
Indexed quantized(const QImage &image, int colors, bool dither);

// Black (0) and white (1): from a threshold on, or by error diffusion.
Indexed twoColors(const QImage &image, std::optional<int> threshold);
