/*
 * Turns a seed and a place into repeatable numbers and builds pictures from them. A hash gives
 * each lattice point its number, smooth blends the slopes at four such points, cloud adds up
 * octaves of smooth, and cell looks for the nearest scattered centres. Lattice points are wrapped
 * at the period before they are hashed, which makes opposite edges meet. The free functions paint
 * pixels in parallel rows and turn 8-bit grey heights into light with a fixed mean.
 */
#include "tools/make_assets/Noise.h"

#include <QtConcurrentMap>

#include <numeric>

namespace {

int wrapped(int value, int period)
{
    // The remainder keeps the sign of value, so -1 with period 8 gives -1 and becomes 7 here;
    // period must not be 0.
    const int rest = value % period;
    return rest < 0 ? rest + period : rest;
}

double eased(double t)
{
    // Slope and curvature are 0 at both 0 and 1, so neighbouring cells join without a crease.
    return t * t * t * (t * (t * 6 - 15) + 10);
}

} // namespace

double Noise::random(int x, int y, int z) const
{
    quint32 h = m_seed * 0x9E3779B1u ^ quint32(x) * 0x85EBCA77u ^ quint32(y) * 0xC2B2AE3Du ^ quint32(z) * 0x27D4EB2Fu;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    // Both ends are included: a caller that makes an index of this must allow for exactly 1.
    return double(h ^ h >> 15) / 4294967295.0;
}

double Noise::smooth(double x, double y, int periodX, int periodY) const
{
    const int x0 = int(std::floor(x)), y0 = int(std::floor(y));
    const double fx = x - x0, fy = y - y0;
    const auto slope = [&](int dx, int dy) {
        // Only the hashed corner is wrapped; the offsets below keep the true distance, so the last
        // cell blends into the first.
        const double angle = 2 * pi * random(wrapped(x0 + dx, periodX), wrapped(y0 + dy, periodY));
        return std::cos(angle) * (fx - dx) + std::sin(angle) * (fy - dy);
    };
    return 1.5 * std::lerp(std::lerp(slope(0, 0), slope(1, 0), eased(fx)),
                           std::lerp(slope(0, 1), slope(1, 1), eased(fx)), eased(fy));
}

double Noise::cloud(double u, double v, int cellsX, int cellsY, int octaves, double fade) const
{
    double sum = 0, part = 1, whole = 0;
    // Doubling whole cell counts keeps each octave periodic. Dividing by whole evens out the sum
    // of the weights, 1.9375 for five octaves at 0.5.
    for (int i = 0; i < octaves; ++i, part *= fade, cellsX *= 2, cellsY *= 2) {
        sum += part * Noise(m_seed + 101 * quint32(i)).smooth(u * cellsX, v * cellsY, cellsX, cellsY);
        whole += part;
    }
    return sum / whole;
}

Noise::Cell Noise::cell(double u, double v, int cellsX, int cellsY, double jitter) const
{
    const double x = u * cellsX, y = v * cellsY;
    const int x0 = int(std::floor(x)), y0 = int(std::floor(y));
    double first = 1e9, second = 1e9, value = 0;
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) {
            const int cx = wrapped(x0 + dx, cellsX), cy = wrapped(y0 + dy, cellsY);
            const double px = x0 + dx + 0.5 + jitter * (random(cx, cy, 1) - 0.5);
            const double py = y0 + dy + 0.5 + jitter * (random(cx, cy, 2) - 0.5);
            const double distance = std::hypot(px - x, py - y);
            // The old nearest becomes the second, so the edge falls to 0 where two centres are
            // equally far.
            if (distance < first) {
                second = std::exchange(first, distance);
                value = random(cx, cy, 3);
            } else {
                second = std::min(second, distance);
            }
        }
    return {first, second - first, value};
}

QImage paintPixels(QSize size, const std::function<QRgb(double, double)> &color)
{
    QImage image(size, QImage::Format_ARGB32);
    QList<int> rows(size.height());
    std::iota(rows.begin(), rows.end(), 0);
    // bits() may detach the image, so it is called once before the threads start; each row then
    // writes only its own line. color runs on several threads at once and must not change shared
    // state.
    uchar *bits = image.bits();
    const qsizetype stride = image.bytesPerLine();
    QtConcurrent::blockingMap(rows, [&](int y) {
        auto *line = reinterpret_cast<QRgb *>(bits + y * stride);
        for (int x = 0; x < size.width(); ++x)
            line[x] = color((x + 0.5) / size.width(), (y + 0.5) / size.height());
    });
    return image;
}

QImage paintGrey(QSize size, const std::function<double(double, double)> &grey)
{
    return paintPixels(size,
                       [&](double u, double v) {
                           const double value = grey(u, v);
                           return Tone(value, value, value).rgb();
                       })
        .convertToFormat(QImage::Format_Grayscale8);
}

QImage relief(const QImage &heights, double strength)
{
    QImage light(heights.size(), QImage::Format_Grayscale8);
    const int w = heights.width(), h = heights.height();
    for (int y = 0; y < h; ++y) {
        // Neighbours wrap around the picture. With strength 0.5, 140 at the lower right and 100 at
        // the upper left give 148.
        const uchar *above = heights.constScanLine((y + h - 1) % h), *below = heights.constScanLine((y + 1) % h);
        uchar *out = light.scanLine(y);
        for (int x = 0; x < w; ++x)
            out[x] = uchar(std::clamp(128 + strength * (below[(x + 1) % w] - above[(x + w - 1) % w]), 0.0, 255.0));
    }
    return light;
}

QImage levelled(const QImage &grey, double range)
{
    double sum = 0, squares = 0;
    const double count = double(grey.width()) * grey.height();
    for (int y = 0; y < grey.height(); ++y)
        for (int x = 0; x < grey.width(); ++x) {
            const double value = grey.constScanLine(y)[x];
            sum += value;
            squares += value * value;
        }
    // The lower limit keeps a flat picture from dividing by 0. One deviation moves a grey by half
    // the range, so 15 steps for a range of 30.
    const double mean = sum / count, deviation = std::sqrt(std::max(1e-6, squares / count - mean * mean));
    QImage made = grey;
    for (int y = 0; y < made.height(); ++y)
        for (int x = 0; x < made.width(); ++x) {
            uchar &value = made.scanLine(y)[x];
            value = uchar(std::clamp(128 + (value - mean) / deviation * range / 2, 0.0, 255.0));
        }
    return made;
}
