#pragma once

#include <QImage>

// Rows of pixels as numbers: what filters compute with. Pictures are RGBA8888, RGBA64, Grayscale8 or Grayscale16;
// others are converted first. Colours are multiplied by their opacity, so that transparent pixels never bleed.
namespace samples {

// One of the four, whichever the picture is closest to.
QImage normal(const QImage &image);

inline int channels(const QImage &image)
{
    return image.format() == QImage::Format_Grayscale8 || image.format() == QImage::Format_Grayscale16 ? 1 : 4;
}
inline bool isDeep(const QImage &image)
{
    return image.format() == QImage::Format_RGBA64 || image.format() == QImage::Format_Grayscale16;
}
inline float top(const QImage &image)
{
    return isDeep(image) ? 65535.f : 255.f;
}

// count pixels from x on; values 0 to top().
void load(const QImage &image, int x, int y, int count, float *to);
// Onto a row that the caller holds, for several threads at once.
void store(const float *from, int count, QImage::Format format, uchar *row);

// A whole row as it is stored, colours not multiplied by their opacity, or its greys.
void loadStored(const QImage &image, int y, float *to);
void loadGrays(const QImage &image, int y, float *to);
// Stored numbers back onto a row that the caller holds; opacity is that of the picture's row y.
void storeStored(const float *from, const QImage &image, int y, uchar *row);

} // namespace samples
