#pragma once

#include <QImage>

// Even areas with sharp borders: each pixel takes the mean of the calmest of the four squares that touch it, whose
// sides are radius + 1. For 8-bit colours; opacity stays.
QImage simplified(const QImage &image, int radius);
