#pragma once

#include <QColor>
#include <QImage>

#include <array>

// Filters that look at neighbours or at the place. Pictures are RGBA8888, RGBA64 or Grayscale8; opacity stays, and
// the edge pixels go on outside. `at` is where the picture's first pixel lies in the whole: a part filtered alone,
// with margins, then looks as it does in the whole.
namespace detail {

QImage sharpened(const QImage &image, double amount,
                 int distance = 1); // 0 to 1: away from the mean of 3 × 3 neighbours
int neighbourOf(QSize whole); // the distance at which a picture of this size is sharpened: small copies look like it
QImage noisy(const QImage &image, double amount, bool gray, quint32 seed, QPoint at = {});
QImage median(const QImage &image, int radius);
QImage mosaic(const QImage &image, double size, QPoint at = {}); // means of squares, as far as the picture has them
QImage embossed(const QImage &image, double degrees, int height, bool keepColors); // the light comes from there
QImage outlined(const QImage &image, int threshold);                               // dark lines on white
QImage edged(const QImage &image, double strength);                                // 0 to 1
QImage convolved(const QImage &image, const std::array<double, 25> &matrix, double divisor, double offset);
QImage blinds(const QImage &image, double width, bool vertical, double strength, QPoint at = {});
QImage mesh(const QImage &image, double cell, double line, const QColor &color, QPoint at = {});
QImage shifted(const QImage &image, QPoint red, QPoint green, QPoint blue);

// The same number for the same place, seed and channel, spread evenly from −1 to 1.
float random(quint32 seed, int x, int y, int channel = 0);

} // namespace detail
