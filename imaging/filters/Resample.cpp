/*
 * Brings pictures to another size or through a transform, with floats between reading and storing.
 * resample works in one direction after the other: weights say which old pixels each new column
 * and row takes, and old rows are narrowed first, then summed downwards. warp goes from each new
 * pixel back to its place in the old picture and mixes the four pixels around it, with a fast loop
 * for the inner part of colour pictures and a checked one for the border. Nearest sampling and
 * quarter turns copy pixels instead. New rows are shared out to run in parallel.
 */
#include "imaging/filters/Resample.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/filters/Samples.h"

#include <cmath>

namespace {

// Lanczos with three lobes, zero from 3 on. At 0 the formula would be 0 / 0, hence the fixed 1.
double lanczos(double x)
{
    x = std::abs(x);
    if (x < 1e-8)
        return 1;
    return x >= 3 ? 0 : 3 * std::sin(M_PI * x) * std::sin(M_PI * x / 3) / (M_PI * M_PI * x * x);
}

// Mitchell-Netravali with B and C of 1/3. Both pieces give 1/18 at 1, so the curve joins there; at
// 0 it is 8/9, so pixels are smoothed a little even where they fall on an old one.
double mitchell(double x)
{
    x = std::abs(x);
    if (x < 1)
        return (7 * x * x * x - 12 * x * x + 16 / 3.0) / 6;
    return x >= 2 ? 0 : (-7 / 3.0 * x * x * x + 12 * x * x - 20 * x + 32 / 3.0) / 6;
}

double triangle(double x)
{
    return std::max(0.0, 1 - std::abs(x));
}

// For each new pixel of one direction: which old ones it takes, and how much of each.
struct Weights
{
    int span = 0; // weights for each
    // The weights of new pixel i begin at i * span; only the first count[i] of them are used, for
    // the old pixels from first[i] on.
    std::vector<int> first, count;
    std::vector<float> weight;
};

// Means over areas, for shrinking only: each new pixel takes the stretch of old ones it covers,
// cut ones by their share. From 5 to 2 the step is 2.5: the first takes 0.4, 0.4 and 0.2 of pixels
// 0 to 2, the second 0.2, 0.4 and 0.4 of pixels 2 to 4.
Weights meansFor(int from, int to)
{
    const double step = double(from) / to;
    // A stretch can touch one pixel more at both ends than its whole length: 2.5 from 0.8 to 3.3
    // touches four.
    Weights result{int(step) + 2, std::vector<int>(to), std::vector<int>(to), {}};
    result.weight.resize(qsizetype(to) * result.span);
    for (int i = 0; i < to; ++i) {
        const double start = i * step, end = std::min(start + step, double(from));
        // The small amount taken off keeps a rounding error from adding a pixel of no weight.
        const int first = int(start), last = std::min(from, int(std::ceil(end - 1e-9)));
        for (int n = first; n < last; ++n)
            result.weight[qsizetype(i) * result.span + n - first] = float(
                (std::min(n + 1.0, end) - std::max(double(n), start)) / step);
        result.first[i] = first;
        result.count[i] = last - first;
    }
    return result;
}

Weights weightsFor(int from, int to, Sampling sampling)
{
    if (sampling == Sampling::Mean) {
        // Means need more old pixels than new ones; otherwise straight lines between pixels take
        // their place.
        if (from > to)
            return meansFor(from, to);
        sampling = Sampling::Linear;
    }
    Weights result{0, std::vector<int>(to), std::vector<int>(to), {}};
    // When shrinking, the filter is stretched by the step, so that no old pixels are skipped; when
    // enlarging, it keeps its own width.
    const double step = double(from) / to, scale = std::max(1.0, step);
    // Lanczos shrinks and Mitchell enlarges. From 100 to 25 with Lanczos, scale is 4 and support
    // 12: new pixel 10 has its centre at 42 and takes the old ones from 30 to 53.
    const auto filter = sampling == Sampling::Linear ? triangle : step > 1 ? lanczos : mitchell;
    const double support = scale * (sampling == Sampling::Linear ? 1 : step > 1 ? 3 : 2);
    result.span = int(2 * support) + 3;
    result.weight.resize(qsizetype(to) * result.span);
    for (int i = 0; i < to; ++i) {
        const double center = (i + 0.5) * step;
        const int first = std::max(0, int(center - support + 0.5)), last = std::min(from, int(center + support + 0.5));
        double sum = 0;
        float *weight = &result.weight[qsizetype(i) * result.span];
        for (int n = first; n < last; ++n)
            sum += filter((n - center + 0.5) / scale);
        // Divided by their sum the weights add up to 1, also at the borders, where part of the
        // filter is cut off. Without this, flat areas would change their brightness.
        for (int n = first; n < last; ++n)
            weight[n - first] = float(filter((n - center + 0.5) / scale) / sum);
        result.first[i] = first;
        result.count[i] = last - first;
    }
    return result;
}

// Each pixel is one Four, so a weight multiplies its channels at once. An odd count leaves one
// pixel for after the loop.
Hot void across4(const float *row, const Weights &w, int count, float *to)
{
    for (int i = 0; i < count; ++i) {
        Four even{}, odd{}; // two sums, so that one need not wait for the other
        const float *weight = &w.weight[qsizetype(i) * w.span];
        const Four *from = reinterpret_cast<const Four *>(row + 4 * w.first[i]);
        int n = 0;
        for (; n + 1 < w.count[i]; n += 2) {
            even += weight[n] * from[n];
            odd += weight[n + 1] * from[n + 1];
        }
        if (n < w.count[i])
            even += weight[n] * from[n];
        reinterpret_cast<Four *>(to)[i] = even + odd;
    }
}

// With one channel, four neighbouring pixels make one Four: 11 weights are two such steps and
// three single ones.
Hot void across1(const float *row, const Weights &w, int count, float *to)
{
    for (int i = 0; i < count; ++i) {
        const float *weight = &w.weight[qsizetype(i) * w.span], *from = row + w.first[i];
        Four sums{};
        int n = 0;
        for (; n + 4 <= w.count[i]; n += 4)
            sums += *reinterpret_cast<const Four *>(weight + n) * *reinterpret_cast<const Four *>(from + n);
        float sum = sums[0] + sums[1] + (sums[2] + sums[3]);
        for (; n < w.count[i]; ++n)
            sum += weight[n] * from[n];
        to[i] = sum;
    }
}

// Adds to what is there, so callers clear the sums before the first row. It serves the downward
// pass of resample and the mean of several points in warp.
Hot void addRow(const float *from, float weight, int count, float *to)
{
    for (int i = 0; i < count; ++i)
        to[i] += from[i] * weight;
}

// Copies pixels as plain bytes, whatever they mean; the depth has to be a multiple of 8.
QImage nearest(const QImage &image, QSize size)
{
    QImage result(size, image.format());
    if (result.isNull()) // more than memory holds
        return {};
    const int bytes = image.depth() / 8;
    parallelRows(result, [&](int y, uchar *to) {
        // The old row under the middle of the new one, in whole numbers: from 10 rows to 4 it
        // takes 1, 3, 6 and 8. The 64 bits keep the product from overflowing.
        const uchar *row = image.constScanLine(int((2LL * y + 1) * image.height() / (2LL * size.height())));
        for (int x = 0; x < size.width(); ++x, to += bytes)
            std::copy_n(row + (2LL * x + 1) * image.width() / (2LL * size.width()) * bytes, bytes, to);
    });
    return result;
}

// Which i, from 0 to count, give a start + step * i between two limits: the first, and the one after the last.
std::pair<int, int> between(double low, double high, double start, double step, int count)
{
    if (low >= high)
        return {};
    // Without a step the place is the same for every i, so all of them qualify or none. Both
    // limits are excluded, here as below.
    if (std::abs(step) < 1e-12)
        return {0, start > low && start < high ? count : 0};
    // A negative step swaps the limits, hence minmax. With limits -0.5 and 9.5, start 9 and step
    // -1, the quotients are -0.5 and 9.5 and the result is 0 to 10.
    const auto [first, last] = std::minmax({(low - start) / step, (high - start) / step});
    // Clamped before the cast, because a quotient may be far larger than an int holds, as with the
    // limit of 1e300 in inside.
    const int from = int(std::clamp(std::floor(first) + 1, 0.0, double(count)));
    return {from, std::max(from, int(std::clamp(std::ceil(last), 0.0, double(count))))};
}

// The overlap of two ranges. Where they do not meet it is empty, not of negative length.
std::pair<int, int> common(std::pair<int, int> a, std::pair<int, int> b)
{
    const int from = std::max(a.first, b.first);
    return {from, std::max(from, std::min(a.second, b.second))};
}

// A place in the picture before, and the steps to the places of the next pixel and the next row. In perspective, places
// are divided by their distance, which changes along a row.
struct Way
{
    QPointF start, right, down;
    double distance = 1, farther = 0;
};

// Quarter turns and mirrors: pixels keep their values. Squares are copied, which fit the cache in both directions.
template <class Pixel>
void turn(const QImage &image, const Way &way, uchar nothing, QImage &result)
{
    // The start is the middle of the first new pixel, so floor gives the old pixel it lies in.
    // Rounding the steps removes what sine and cosine leave over.
    const int x0 = int(std::floor(way.start.x())), y0 = int(std::floor(way.start.y()));
    const QPoint right = way.right.toPoint(), down = way.down.toPoint();
    const int width = result.width(), height = result.height();
    // Along a new row either x or y changes in the old picture, and that one decides which columns
    // have a source. Down a column it is the other one.
    const auto [left, last] = right.x() ? between(-0.5, image.width() - 0.5, x0, right.x(), width)
                                        : between(-0.5, image.height() - 0.5, y0, right.y(), width);
    const auto [top, bottom] = down.x() ? between(-0.5, image.width() - 0.5, x0, down.x(), height)
                                        : between(-0.5, image.height() - 0.5, y0, down.y(), height);
    const qsizetype stride = image.bytesPerLine(), resultStride = result.bytesPerLine();
    // Bytes from the source of one new pixel to that of the next; for a quarter turn this is a
    // whole line, up or down.
    const qsizetype across = right.x() * qsizetype(sizeof(Pixel)) + right.y() * stride;
    // Taken once before the work is shared out, since bits() may detach the picture.
    uchar *bits = result.bits();
    // Needed only when the old picture does not reach every new pixel; otherwise the copying below
    // writes them all.
    if (last - left < width || bottom - top < height)
        std::fill_n(bits, result.sizeInBytes(), nothing);
    constexpr int side = 64;
    parallelRuns(bottom - top, side, [&, left = left, last = last, top = top](int from, int to) {
        for (int x1 = left; x1 < last; x1 += side)
            for (int y = top + from; y < top + to; ++y) {
                const uchar *source = image.constBits() + (y0 + x1 * right.y() + y * down.y()) * stride +
                                      (x0 + x1 * right.x() + y * down.x()) * qsizetype(sizeof(Pixel));
                auto *line = reinterpret_cast<Pixel *>(bits + y * resultStride);
                for (int x = x1; x < std::min(last, x1 + side); ++x, source += across)
                    line[x] = *reinterpret_cast<const Pixel *>(source);
            }
    });
}

// Takes the old pixel in which the middle of a new one falls. The corner is where the result's
// first pixel stands in the transformed picture.
void pick(const QImage &image, const QTransform &back, QPoint corner, uchar nothing, QImage &result)
{
    const int bytes = image.depth() / 8;
    parallelRows(result, [&, width = result.width()](int y, uchar *to) {
        for (int x = 0; x < width; ++x, to += bytes) {
            const QPointF at = back.map(QPointF(corner) + QPointF(x + 0.5, y + 0.5));
            const int sx = int(std::floor(at.x())), sy = int(std::floor(at.y()));
            if (sx < 0 || sy < 0 || sx >= image.width() || sy >= image.height())
                std::fill_n(to, bytes, nothing);
            else
                std::copy_n(image.constScanLine(sy) + sx * bytes, bytes, to);
        }
    });
}

// A colour multiplied by its opacity.
template <class T>
AlwaysInline Four weighed(const T *pixel)
{
    // Weighed like this, a fully transparent pixel adds no colour to a mix, so edges do not take
    // on a tint from it. In 8 bits, 200 with alpha 51 becomes 40; the alpha itself stays as it is.
    const float share = pixel[3] * (1.f / std::numeric_limits<T>::max());
    return Four{pixel[0] * share, pixel[1] * share, pixel[2] * share, float(pixel[3])};
}

// One row between pixels, all of whose neighbours exist.
template <bool InPerspective, class T>
Hot void mixColors(const T *bits, qsizetype stride, const Way &way, int from, int to, float *out)
{
    const auto [startX, startY] = way.start;
    const auto [stepX, stepY] = way.right;
    for (int i = from; i < to; ++i) {
        double x = startX + i * stepX, y = startY + i * stepY;
        // The start and the steps are still multiplied by the distance here. They run evenly along
        // the row, but their quotients do not, so each pixel needs its own division.
        if constexpr (InPerspective) {
            const double nearness = 1 / (way.distance + i * way.farther);
            x *= nearness;
            y *= nearness;
        }
        // Truncation equals floor only from 0 on, and the right and lower neighbours are read
        // without a check. The range must therefore come from inside.
        const int left = int(x), top = int(y);
        const float fx = float(x - left), fy = float(y - top);
        // The stride counts values of T, not bytes, so 16-bit callers halve bytesPerLine.
        const T *above = bits + top * stride + 4 * left, *below = above + stride;
        reinterpret_cast<Four *>(out)[i] = (1 - fy) * ((1 - fx) * weighed(above) + fx * weighed(above + 4)) +
                                           fy * ((1 - fx) * weighed(below) + fx * weighed(below + 4));
    }
}

// Which pixels of a row lie between four that exist.
std::pair<int, int> inside(const Way &way, QSize size, int count)
{
    constexpr double edge = 1e-6, any = 1e300; // the edge is more than numbers of this size are rounded by
    // The distance must be positive first. Then x / distance > edge can be multiplied by it
    // without turning the comparison round, which leaves conditions that change evenly with i, as
    // between needs them.
    std::pair<int, int> all = between(0, any, way.distance, way.farther, count);
    const auto stay = [&](double start, double step, double last) {
        all = common(all, between(0, any, start - edge * way.distance, step - edge * way.farther, count));
        all = common(all,
                     between(0, any, (last - edge) * way.distance - start, (last - edge) * way.farther - step, count));
    };
    // Places stay below size - 1 so that the next neighbour exists: at width 100, start 0 and step
    // 1, pixels 1 to 98 qualify. A picture one pixel wide has none.
    stay(way.start.x(), way.right.x(), size.width() - 1);
    stay(way.start.y(), way.right.y(), size.height() - 1);
    return all;
}

Hot void loadBits(const uchar *row, float zero, float one, int count, float *to)
{
    // The highest bit of a byte is the leftmost pixel.
    for (int x = 0; x < count; ++x)
        to[x] = row[x / 8] >> (7 - x % 8) & 1 ? one : zero;
}

// Rows of any picture as numbers. Those of few bits are widened one by one: as a whole, a plan in black and white would
// take 32 times its memory.
class Rows
{
public:
    // Whether samples::normal would change the format is tried on a single pixel, which spares
    // converting the whole picture to find out.
    explicit Rows(const QImage &image)
        : m_isNarrow(image.depth() < 32 && samples::normal(image.copy(0, 0, 1, 1)).format() != image.format()),
          m_isGray(m_isNarrow && image.isGrayscale() && !image.hasAlphaChannel()),
          m_image(m_isNarrow ? image : samples::normal(image))
    {}
    QImage::Format format() const
    {
        // resample makes its result in this format and takes its channel count from there, so load
        // has to deliver numbers of the same kind.
        return !m_isNarrow ? m_image.format() : m_isGray ? QImage::Format_Grayscale8 : QImage::Format_RGBA8888;
    }
    void load(int y, float *to) const
    {
        const int width = m_image.width();
        if (!m_isNarrow)
            return samples::load(m_image, 0, y, width, to);
        // Goes straight from bits to the grey values of the two colours, without a converted row
        // in between.
        if (m_isGray && m_image.format() == QImage::Format_Mono)
            return loadBits(m_image.constScanLine(y), float(qGray(m_image.color(0))), float(qGray(m_image.color(1))),
                            width, to);
        // One row as a picture of its own, so that QImage can convert it alone. Made from memory,
        // it has no colour table until it is given one.
        QImage row(m_image.constScanLine(y), width, 1, m_image.bytesPerLine(), m_image.format());
        row.setColorTable(m_image.colorTable());
        samples::load(row.convertToFormat(format()), 0, 0, width, to);
    }

private:
    // m_isGray and m_image are initialized from m_isNarrow, so it must be declared before them.
    bool m_isNarrow, m_isGray;
    QImage m_image;
};

} // namespace

QImage resample(const QImage &image, QSize size, Sampling sampling, const Progress &progress)
{
    if (image.isNull() || size.isEmpty())
        return {};
    if (image.size() == size)
        return samples::normal(image);
    if (sampling == Sampling::Nearest)
        return nearest(samples::normal(image), size);

    const Weights across = weightsFor(image.width(), size.width(), sampling);
    const Weights down = weightsFor(image.height(), size.height(), sampling);
    const Rows source(image);
    QImage result(size, source.format());
    const int channels = samples::channels(result);
    if (result.isNull())
        return {};
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine(), length = qsizetype(size.width()) * channels;

    // Each run of new rows reads the old rows it needs once, and keeps them, already narrow, in a ring.
    const int run = std::clamp(8 * down.span * size.height() / image.height() + 8, 16, 256);
    // Where runs meet, old rows are read twice. Unless the limits step in, a run covers at least
    // about eight spans of old rows, which keeps that part small: from 4000 rows to 1000 along
    // straight lines, span is 11 and run is 30.
    const bool whole = parallelFor(
        (size.height() + run - 1) / run,
        [&](int part) {
            // One place more than the weights of a new row can take up, so the old rows summed for
            // it do not overwrite each other.
            const int ring = down.span + 1;
            std::vector<float> wide(qsizetype(image.width()) * channels), rows(ring * length), sum(length);
            int ready = down.first[part * run];
            for (int y = part * run; y < std::min(size.height(), (part + 1) * run); ++y) {
                const int first = down.first[y], last = first + down.count[y];
                // The first old row does not move back as y grows. Rows still in the ring are thus
                // not read again, and rows that no new one needs are skipped.
                for (ready = std::max(ready, first); ready < last; ++ready) {
                    source.load(ready, wide.data());
                    (channels == 4 ? across4 : across1)(wide.data(), across, size.width(),
                                                        &rows[ready % ring * length]);
                }
                std::fill(sum.begin(), sum.end(), 0.f);
                for (int n = 0; n < down.count[y]; ++n)
                    addRow(&rows[(first + n) % ring * length], down.weight[qsizetype(y) * down.span + n], int(length),
                           sum.data());
                samples::store(sum.data(), size.width(), result.format(), bits + y * stride);
            }
        },
        progress);
    // When parallelFor returns false, rows may be unwritten, so the result is dropped.
    return whole ? result : QImage();
}

QImage warp(const QImage &original, const QTransform &transform, const QRect &target, Sampling sampling, quint8 outside)
{
    const QImage image = samples::normal(original);
    QImage result(target.size(), image.format());
    if (result.isNull() || image.isNull())
        return {};
    bool invertible = false;
    const QTransform back = transform.inverted(&invertible);
    const int channels = samples::channels(image), bytes = image.depth() / 8, width = target.width();
    // Used byte by byte, this also fills 16-bit grey correctly: 128 twice is 32896, which is 128 *
    // 257. Pictures in colour get zeros, which are transparent.
    const uchar nothing = channels == 1 ? outside : 0;

    // Quarter turns and mirrors land on whole pixels: they are copied as they are.
    const bool whole = transform.type() <= QTransform::TxRotate &&
                       std::abs(std::abs(transform.determinant()) - 1) < 1e-12 &&
                       (std::abs(transform.m11()) < 1e-12 || std::abs(transform.m12()) < 1e-12);
    const Way way{
        back.map(QPointF(target.left() + 0.5, target.top() + 0.5)), {back.m11(), back.m12()}, {back.m21(), back.m22()}};
    // Such a transform flattens the picture, so there is no way back from a new pixel to an old
    // one.
    if (!invertible) {
        std::fill_n(result.bits(), result.sizeInBytes(), nothing);
        return result;
    }
    if (whole) {
        (bytes == 1   ? turn<quint8>
         : bytes == 2 ? turn<quint16>
         : bytes == 4 ? turn<quint32>
                      : turn<quint64>)(image, way, nothing, result);
        return result;
    }

    if (sampling == Sampling::Nearest) {
        pick(image, back, target.topLeft(), nothing, result);
        return result;
    }

    const float ground = nothing * samples::top(image) / 255;
    const auto pixel = [&](int x, int y, float *to) {
        if (x < 0 || y < 0 || x >= image.width() || y >= image.height())
            std::fill_n(to, channels, ground);
        else
            samples::load(image, x, y, 1, to);
    };
    // One place at a time, for the border and for grey pictures. Missing neighbours count as
    // ground, so the picture's edge fades over one pixel instead of ending in steps.
    const auto mixed = [&](QPointF at, float *to) {
        const int sx = int(std::floor(at.x())), sy = int(std::floor(at.y()));
        const float fx = float(at.x() - sx), fy = float(at.y() - sy);
        float corner[4][4];
        // At -1 the right or lower neighbours still lie in the picture; beyond that, all four are
        // missing.
        if (sx < -1 || sy < -1 || sx >= image.width() || sy >= image.height())
            return void(std::fill_n(to, channels, ground));
        for (int i = 0; i < 4; ++i)
            pixel(sx + i % 2, sy + i / 2, corner[i]);
        for (int c = 0; c < channels; ++c)
            to[c] = (corner[0][c] * (1 - fx) + corner[1][c] * fx) * (1 - fy) +
                    (corner[2][c] * (1 - fx) + corner[3][c] * fx) * fy;
    };
    // Shrinking by much would skip pixels: take the mean of several points then.
    const int points = std::clamp(int(std::sqrt(std::abs(back.determinant())) + 0.5), 1, 8);
    // Without perspective the distance is 1 all along, so that loop goes without the division.
    const auto mix8 = back.isAffine() ? mixColors<false, quint8> : mixColors<true, quint8>;
    const auto mix16 = back.isAffine() ? mixColors<false, quint16> : mixColors<true, quint16>;
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelRuns(target.height(), 16, [&](int from, int to) {
        std::vector<float> row(qsizetype(width) * channels), sum(row.size());
        for (int y = from; y < to; ++y) {
            std::fill(sum.begin(), sum.end(), 0.f);
            // The points form a grid within the pixel, at 0.25 and 0.75 for two a side. At a
            // quarter of the size, back has the determinant 16, which gives 4 by 4 points.
            for (int p = 0; p < points * points; ++p) {
                const QPointF first(target.left() + (p % points + 0.5) / points,
                                    target.top() + y + (p / points + 0.5) / points);
                std::pair<int, int> inner;
                if (channels == 4) {
                    // The place before its division by the distance. Pixel values stand at the
                    // pixels' middles, so half a pixel has to come off; it is multiplied by the
                    // distance here because (x - 0.5 * d) / d is x / d - 0.5.
                    const double distance = back.m13() * first.x() + back.m23() * first.y() + back.m33();
                    const QPointF start(back.m11() * first.x() + back.m21() * first.y() + back.m31(),
                                        back.m12() * first.x() + back.m22() * first.y() + back.m32());
                    const Way line{start - QPointF(0.5, 0.5) * distance,
                                   way.right - QPointF(0.5, 0.5) * back.m13(),
                                   {},
                                   distance,
                                   back.m13()};
                    inner = inside(line, image.size(), width);
                    if (samples::isDeep(image))
                        mix16(reinterpret_cast<const quint16 *>(image.constBits()), image.bytesPerLine() / 2, line,
                              inner.first, inner.second, row.data());
                    else
                        mix8(image.constBits(), image.bytesPerLine(), line, inner.first, inner.second, row.data());
                }
                for (int x = 0; x < width; ++x) {
                    // Jumps over what mixColors has done: at width 10 with inner from 1 to 9, only
                    // 0 and 9 are left. For grey pictures inner is empty at 0, and the jump leads
                    // to the same place.
                    if (x == inner.first)
                        x = inner.second;
                    // The inner part may reach the end of the row, and then the jump lands behind
                    // it.
                    if (x < width)
                        mixed(back.map(first + QPointF(x, 0)) - QPointF(0.5, 0.5), &row[x * channels]);
                }
                addRow(row.data(), 1.f / float(points * points), int(row.size()), sum.data());
            }
            samples::store(sum.data(), width, image.format(), bits + y * stride);
        }
    });
    return result;
}
