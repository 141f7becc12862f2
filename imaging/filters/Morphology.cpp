/*
 * Grows or shrinks white areas by a circle, after turning the picture into 8 bits of grey.
 * Pictures of pure black and white take a way through column distances, others collect maxima row
 * by row. Shrinking is growing on the inverted picture. Both ways split the work into runs that
 * write to separate columns or rows of one shared buffer.
 */
#include "imaging/filters/Morphology.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"

#include <cmath>

namespace {

// How far below the nearest white pixel of its column each pixel lies, and no more than `far`.
Hot void countDown(const uchar *row, const quint16 *above, quint16 far, int count, quint16 *to)
{
    for (int x = 0; x < count; ++x) {
        // Stopping at `far` keeps a long black column from counting beyond 16 bits.
        const quint16 next = above[x] < far ? quint16(above[x] + 1) : far;
        to[x] = row[x] ? 0 : next;
    }
}
// Runs after countDown and from the bottom row up: `to` already holds the distance to white above,
// and the smaller one stays.
Hot void countUp(const quint16 *below, int count, quint16 *to)
{
    for (int x = 0; x < count; ++x)
        to[x] = std::min(to[x], quint16(below[x] + 1));
}

// Distances along columns first; along rows, each pixel then reaches as far as the circle is wide at its distance. Any
// radius costs the same.
QImage grownBinary(const QImage &image, int radius)
{
    // This makes `far` at most 65534. countUp still adds one to it, and 65535 just fits; one more
    // would wrap to 0 and pass for white.
    radius = std::min(radius, 65533);
    const int width = image.width(), height = image.height();
    const auto far = quint16(radius + 1);
    std::vector<quint16> distances(qsizetype(width) * height);
    // Each row needs its neighbour finished, but columns are independent, so the runs divide the
    // width.
    parallelRuns(width, 512, [&](int from, int to) {
        const std::vector<quint16> outside(to - from, far);
        const auto row = [&](int y) { return &distances[qsizetype(y) * width + from]; };
        for (int y = 0; y < height; ++y)
            countDown(image.constScanLine(y) + from, y ? row(y - 1) : outside.data(), far, to - from, row(y));
        for (int y = height - 2; y >= 0; --y)
            countUp(row(y + 1), to - from, row(y));
    });
    std::vector<int> reach(radius + 1);
    // Radius 2 gives reaches of 2, 1 and 0 at distances 0, 1 and 2. The square of a large radius
    // needs 64 bits.
    for (qint64 down = 0; down <= radius; ++down)
        reach[down] = int(std::sqrt(double(qint64(radius) * radius - down * down)));
    QImage result(image.size(), QImage::Format_Grayscale8);
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelRuns(height, 32, [&](int from, int to) {
        // One place more than there are pixels, for stretches that end at the right edge.
        std::vector<int> change(width + 1);
        for (int y = from; y < to; ++y) {
            std::fill(change.begin(), change.end(), 0);
            const quint16 *down = &distances[qsizetype(y) * width];
            for (int x = 0; x < width; ++x) {
                if (down[x] > radius)
                    continue;
                // Marks only where a stretch begins and ends. With radius 2, a white pixel at x =
                // 5 adds one at 3 and takes it away at 8, so the running sum below is positive
                // from 3 to 7.
                ++change[std::max(0, x - reach[down[x]])];
                --change[std::min(width, x + reach[down[x]] + 1)];
            }
            int covered = 0;
            for (int x = 0; x < width; ++x)
                bits[y * stride + x] = (covered += change[x]) > 0 ? 255 : 0;
        }
    });
    return result;
}

Hot void largerRow(const uchar *from, uchar *to, int count)
{
    for (int i = 0; i < count; ++i)
        to[i] = to[i] < from[i] ? from[i] : to[i];
}

QImage grownGray(const QImage &image, int radius)
{
    const int width = image.width(), height = image.height();
    QImage result(image.size(), QImage::Format_Grayscale8);
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    // A run also reads up to `radius` rows on either side of its own, so longer runs repeat less
    // of that work.
    parallelRuns(height, std::clamp(2 * radius, 16, 256), [&](int from, int to) {
        // Maxima over windows of 2, 4, 8 … pixels; two of them cover a window of any width.
        std::vector<std::vector<uchar>> doubled(1 + int(std::log2(2 * radius + 1)),
                                                std::vector<uchar>(width + 2 * radius + 1));
        for (int y = from; y < to; ++y)
            std::fill_n(bits + y * stride, width, 0);
        for (int source = std::max(0, from - radius); source < std::min(height, to + radius); ++source) {
            // The zeros left on both sides of the copied row stand for the black outside.
            std::fill(doubled[0].begin(), doubled[0].end(), 0);
            std::copy_n(image.constScanLine(source), width, doubled[0].begin() + radius);
            for (size_t k = 1; k < doubled.size(); ++k) {
                // Place i of level k becomes the largest of the 2^k pixels from i on: the level
                // before, at i and half a window further.
                doubled[k] = doubled[k - 1];
                const int shift = 1 << (k - 1);
                largerRow(doubled[k - 1].data() + shift, doubled[k].data(), int(doubled[k].size()) - shift);
            }
            for (int y = std::max(from, source - radius); y < std::min(to, source + radius + 1); ++y) {
                const int down = y - source, reach = int(std::sqrt(double(radius * radius - down * down)));
                // With radius 3 and two rows away, reach is 2 and the window 5 wide, so k is 2.
                // Windows of 4 from places 1 and 2 together cover 1 to 5.
                const int k = int(std::log2(2 * reach + 1)), start = radius - reach;
                largerRow(doubled[k].data() + start, bits + y * stride, width);
                largerRow(doubled[k].data() + start + 2 * reach + 1 - (1 << k), bits + y * stride, width);
            }
        }
    });
    return result;
}

// One grey in between has to rule out grownBinary, which takes anything above 0 for white.
bool blackAndWhite(const QImage &image)
{
    for (int y = 0; y < image.height(); ++y) {
        const uchar *row = image.constScanLine(y);
        if (!std::all_of(row, row + image.width(), [](uchar v) { return v == 0 || v == 255; }))
            return false;
    }
    return true;
}

} // namespace

QImage dilated(const QImage &original, int radius)
{
    const QImage image = original.convertToFormat(QImage::Format_Grayscale8);
    if (radius <= 0 || image.isNull())
        return image;
    return blackAndWhite(image) ? grownBinary(image, radius) : grownGray(image, radius);
}

QImage eroded(const QImage &original, int radius, bool blackOutside)
{
    QImage image = original.convertToFormat(QImage::Format_Grayscale8);
    if (radius <= 0 || image.isNull())
        return image;
    // The largest inverted value is the smallest one inverted: 50 and 200 become 205 and 55, and
    // 205 turns back into 50.
    image.invertPixels();
    if (blackOutside) { // a white frame eats into the picture like any other white area
        // One pixel is wide enough, because the nearest place outside touches the edge. Its 255
        // keeps a black and white picture on the quicker way.
        QImage framed(image.size() + QSize(2, 2), QImage::Format_Grayscale8);
        framed.fill(255);
        for (int y = 0; y < image.height(); ++y)
            std::copy_n(image.constScanLine(y), image.width(), framed.scanLine(y + 1) + 1);
        image = dilated(framed, radius).copy(1, 1, image.width(), image.height());
    } else {
        image = dilated(image, radius);
    }
    image.invertPixels();
    return image;
}
