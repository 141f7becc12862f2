#include "imaging/filters/Detail.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/filters/Samples.h"

#include <cmath>
#include <cstring>

namespace detail {

namespace {

template <class T>
constexpr float topOf = sizeof(T) == 1 ? 255 : 65535;

// A pointer to every row, where rows and columns beyond the edge are the edge's.
template <class T>
struct View
{
    const QImage &image;
    int channels = samples::channels(image), width = image.width(), height = image.height();
    const T *row(int y) const { return reinterpret_cast<const T *>(image.constScanLine(std::clamp(y, 0, height - 1))); }
    int column(int x) const { return std::clamp(x, 0, width - 1) * channels; }
};

// Makes a new picture row by row on all cores: work(view, y, row), once for each kind of sample.
template <class Work>
QImage byRows(const QImage &original, const Work &work)
{
    const QImage image = samples::normal(original);
    QImage result(image.size(), image.format());
    if (result.isNull())
        return result;
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelRuns(image.height(), 16, [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            if (samples::isDeep(image))
                work(View<quint16>{image}, y, reinterpret_cast<quint16 *>(bits + y * stride));
            else
                work(View<quint8>{image}, y, bits + y * stride);
        }
    });
    return result;
}

template <class T>
T stored(float v)
{
    return T(std::clamp(v, 0.f, topOf<T>) + 0.5f);
}

template <class T>
float grayOf(const T *p, int channels)
{
    return channels == 1 ? p[0] : 0.299f * p[0] + 0.587f * p[1] + 0.114f * p[2];
}

template <class T>
void keepAlpha(const View<T> &from, int y, T *to)
{
    if (from.channels == 4)
        for (int x = 0; x < from.width; ++x)
            to[4 * x + 3] = from.row(y)[4 * x + 3];
}

int colors(int channels)
{
    return std::min(channels, 3);
}

} // namespace

float random(quint32 seed, int x, int y, int channel)
{
    quint32 h = seed * 0x9e3779b1u + quint32(x) * 0x85ebca77u + quint32(y) * 0xc2b2ae3du +
                quint32(channel) * 0x27d4eb2fu;
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    h ^= h >> 15;
    return float(h) / 2147483648.f - 1;
}

QImage sharpened(const QImage &image, double amount, int distance)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const float k = float(3 * amount);
        const T *rows[3] = {view.row(y - distance), view.row(y), view.row(y + distance)};
        for (int x = 0; x < view.width; ++x) {
            const int left = view.column(x - distance), middle = view.column(x), right = view.column(x + distance);
            for (int c = 0; c < colors(view.channels); ++c) {
                float sum = 0;
                for (const T *row : rows)
                    sum += row[left + c] + row[middle + c] + row[right + c];
                const float v = rows[1][middle + c];
                to[middle + c] = stored<T>(v + k * (v - sum / 9));
            }
        }
        keepAlpha(view, y, to);
    });
}

QImage noisy(const QImage &image, double amount, bool gray, quint32 seed, QPoint at)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const float reach = float(amount * 128 * topOf<T> / 255);
        for (int x = 0; x < view.width; ++x)
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(view.row(y)[x * view.channels + c] +
                                                      reach * random(seed, x + at.x(), y + at.y(), gray ? 0 : c));
        keepAlpha(view, y, to);
    });
}

// The middle of the window: a histogram that slides along the row, coarse and fine, so that a step costs one column.
template <class T>
static void medianRow(const View<T> &view, int y, int radius, int channel, T *to)
{
    const int side = 2 * radius + 1, half = side * side / 2;
    if constexpr (sizeof(T) == 1) {
        int coarse[16] = {}, fine[256] = {};
        const auto column = [&](int x, int by) {
            for (int dy = -radius; dy <= radius; ++dy) {
                const int v = view.row(y + dy)[view.column(x) + channel];
                coarse[v >> 4] += by, fine[v] += by;
            }
        };
        for (int x = -radius - 1; x < radius; ++x)
            column(x, 1);
        for (int x = 0; x < view.width; ++x) {
            column(x + radius, 1);
            column(x - radius - 1, -1);
            int below = 0, v = 0;
            while (below + coarse[v] <= half)
                below += coarse[v++];
            for (v *= 16; below + fine[v] <= half; ++v)
                below += fine[v];
            to[x * view.channels + channel] = T(v);
        }
    } else {
        std::vector<T> window(side * side);
        for (int x = 0; x < view.width; ++x) {
            auto *next = window.data();
            for (int dy = -radius; dy <= radius; ++dy)
                for (int dx = -radius; dx <= radius; ++dx)
                    *next++ = view.row(y + dy)[view.column(x + dx) + channel];
            std::nth_element(window.begin(), window.begin() + half, window.end());
            to[x * view.channels + channel] = window[half];
        }
    }
}

QImage median(const QImage &image, int radius)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        for (int c = 0; c < colors(view.channels); ++c)
            medianRow(view, y, radius, c, to);
        keepAlpha(view, y, to);
    });
}

QImage mosaic(const QImage &original, int size, QPoint at)
{
    const QImage image = samples::normal(original);
    QImage result(image.size(), image.format());
    const auto start = [size](int v) { return -((v % size + size) % size); };
    const int left = start(at.x()), top = start(at.y());
    const int channels = samples::channels(image);
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelFor((image.height() - top + size - 1) / size, [&](int row) {
        const int y0 = std::max(0, top + row * size), y1 = std::min(image.height(), top + (row + 1) * size);
        std::vector<float> line(qsizetype(image.width()) * channels), sums(line.size());
        for (int y = y0; y < y1; ++y) {
            samples::load(image, 0, y, image.width(), line.data());
            for (size_t i = 0; i < line.size(); ++i)
                sums[i] += line[i];
        }
        for (int x0 = left; x0 < image.width(); x0 += size) {
            const int from = std::max(0, x0), to = std::min(image.width(), x0 + size);
            for (int c = 0; c < channels; ++c) {
                float sum = 0;
                for (int x = from; x < to; ++x)
                    sum += sums[x * channels + c];
                for (int x = from; x < to; ++x)
                    line[x * channels + c] = sum / float((to - from) * (y1 - y0));
            }
        }
        for (int y = y0; y < y1; ++y)
            samples::store(line.data(), image.width(), image.format(), bits + y * stride);
    });
    return result;
}

QImage embossed(const QImage &image, double degrees, int height, bool keepColors)
{
    // 0° is to the right, 90° up: 135° is light from the top left.
    const double angle = degrees * M_PI / 180;
    const int dx = int(std::lround(std::cos(angle) * height)), dy = -int(std::lround(std::sin(angle) * height));
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const auto *lit = view.row(y + dy), *dark = view.row(y - dy), *here = view.row(y);
        for (int x = 0; x < view.width; ++x) {
            const float slope = grayOf(lit + view.column(x + dx), view.channels) -
                                grayOf(dark + view.column(x - dx), view.channels);
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(
                    (keepColors ? here[x * view.channels + c] : 128 * topOf<T> / 255) + slope);
        }
        keepAlpha(view, y, to);
    });
}

// How steep the picture is: the two directions of Sobel's operator.
template <class T>
static float steepness(const View<T> &view, int x, int y, int channel)
{
    const T *rows[3] = {view.row(y - 1), view.row(y), view.row(y + 1)};
    const auto v = [&](int dx, int dy) {
        const T *p = rows[dy + 1] + view.column(x + dx);
        return channel < 0 ? grayOf(p, view.channels) : float(p[channel]);
    };
    const float across = v(1, -1) + 2 * v(1, 0) + v(1, 1) - v(-1, -1) - 2 * v(-1, 0) - v(-1, 1);
    const float down = v(-1, 1) + 2 * v(0, 1) + v(1, 1) - v(-1, -1) - 2 * v(0, -1) - v(1, -1);
    return std::sqrt(across * across + down * down) / 4;
}

QImage outlined(const QImage &image, int threshold)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const float unit = topOf<T> / 255;
        for (int x = 0; x < view.width; ++x) {
            // Lines begin at the threshold and are black at twice of it.
            const float above = steepness(view, x, y, -1) - float(threshold) * unit;
            const float dark = std::clamp(above / (std::max(threshold, 8) * unit), 0.f, 1.f);
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(topOf<T> * (1 - dark));
        }
        keepAlpha(view, y, to);
    });
}

QImage edged(const QImage &image, double strength)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        for (int x = 0; x < view.width; ++x)
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(view.row(y)[x * view.channels + c] -
                                                      float(strength) * steepness(view, x, y, c));
        keepAlpha(view, y, to);
    });
}

QImage convolved(const QImage &image, const std::array<double, 25> &matrix, double divisor, double offset)
{
    std::array<float, 25> weights;
    for (int i = 0; i < 25; ++i)
        weights[i] = float(matrix[i] / (divisor ? divisor : 1));
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        for (int x = 0; x < view.width; ++x) {
            for (int c = 0; c < colors(view.channels); ++c) {
                float sum = float(offset) * topOf<T> / 255;
                for (int i = 0; i < 25; ++i)
                    if (weights[i] != 0)
                        sum += weights[i] * view.row(y + i / 5 - 2)[view.column(x + i % 5 - 2) + c];
                to[x * view.channels + c] = stored<T>(sum);
            }
        }
        keepAlpha(view, y, to);
    });
}

QImage blinds(const QImage &image, int width, bool vertical, double strength, QPoint at)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        for (int x = 0; x < view.width; ++x) {
            const int place = vertical ? x + at.x() : y + at.y();
            const float share = 1 - float(strength) * float((place % width + width) % width) / float(width);
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(view.row(y)[x * view.channels + c] * share);
        }
        keepAlpha(view, y, to);
    });
}

QImage mesh(const QImage &image, int cell, int line, const QColor &color, QPoint at)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const double values[3] = {color.redF(), color.greenF(), color.blueF()};
        std::copy_n(view.row(y), view.width * view.channels, to);
        const auto onLine = [=](int v) { return (v % cell + cell) % cell < line; };
        for (int x = 0; x < view.width; ++x)
            if (onLine(x + at.x()) || onLine(y + at.y()))
                for (int c = 0; c < colors(view.channels); ++c)
                    to[x * view.channels + c] = stored<T>(float(values[c]) * topOf<T>);
    });
}

QImage shifted(const QImage &image, QPoint red, QPoint green, QPoint blue)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        const QPoint by[3] = {red, green, blue};
        for (int c = 0; c < colors(view.channels); ++c) {
            const auto *row = view.row(y - by[c].y());
            for (int x = 0; x < view.width; ++x)
                to[x * view.channels + c] = row[view.column(x - by[c].x()) + c];
        }
        keepAlpha(view, y, to);
    });
}

} // namespace detail
