/*
 * Blurs pictures with a Gaussian of any width in bounded time per pixel. Up to a limit the blur
 * runs at full size, first along the rows and then down the columns, in pieces spread over the
 * cores. Beyond it the picture is reduced to means of squares, blurred by what is still missing
 * and enlarged again, so the number of weights stays small. Outside the picture the edge pixels
 * are taken to go on. An empty picture comes back when memory is short or the blur was not
 * completed.
 */
#include "imaging/filters/Blur.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/filters/Samples.h"

#include <cmath>

namespace {

constexpr double largestDirect = 12; // beyond it the blur works on a reduced picture: no detail is left that could miss

// One half of the bell, weights[0] being the middle. The others are used on both sides and so
// count twice in the sum; dividing by it keeps the brightness. Sigma 1 gives a reach of 4 and 5
// weights.
std::vector<float> weightsOf(double sigma)
{
    std::vector<float> weights(blurReach(sigma) + 1);
    double sum = 0;
    for (size_t i = 0; i < weights.size(); ++i)
        sum += (weights[i] = float(std::exp(-double(i * i) / (2 * sigma * sigma)))) * (i ? 2 : 1);
    for (float &weight : weights)
        weight /= float(sum);
    return weights;
}

// to[i] = the weighted sum of the values at both sides of from[i], step floats apart.
Hot void blurLine(const float *from, qsizetype step, const float *weights, int reach, float *to, int count)
{
    constexpr int block = 32;
    int i = 0;
    // The inner loops have a fixed length, which suits vector instructions; the loop after this
    // one does the remaining floats.
    for (; i + block <= count; i += block) {
        float sum[block];
        for (int j = 0; j < block; ++j)
            sum[j] = from[i + j] * weights[0];
        for (int k = 1; k <= reach; ++k) {
            const float *before = from + i - k * step, *after = from + i + k * step;
            for (int j = 0; j < block; ++j)
                sum[j] += (before[j] + after[j]) * weights[k];
        }
        for (int j = 0; j < block; ++j)
            to[i + j] = sum[j];
    }
    for (; i < count; ++i) {
        float sum = from[i] * weights[0];
        for (int k = 1; k <= reach; ++k)
            sum += (from[i - k * step] + from[i + k * step]) * weights[k];
        to[i] = sum;
    }
}

// A column of rows: the same sum downwards.
Hot void blurRows(const float *const *rows, const float *weights, int reach, float *to, int count)
{
    constexpr int block = 32;
    int i = 0;
    for (; i + block <= count; i += block) {
        float sum[block];
        for (int j = 0; j < block; ++j)
            sum[j] = rows[0][i + j] * weights[0];
        for (int k = 1; k <= reach; ++k) {
            const float *before = rows[-k] + i, *after = rows[k] + i;
            for (int j = 0; j < block; ++j)
                sum[j] += (before[j] + after[j]) * weights[k];
        }
        for (int j = 0; j < block; ++j)
            to[i + j] = sum[j];
    }
    for (; i < count; ++i) {
        float sum = rows[0][i] * weights[0];
        for (int k = 1; k <= reach; ++k)
            sum += (rows[-k][i] + rows[k][i]) * weights[k];
        to[i] = sum;
    }
}

QImage blurredDirectly(const QImage &image, double sigma, const Progress &progress)
{
    const std::vector<float> weights = weightsOf(sigma);
    const int reach = int(weights.size()) - 1, channels = samples::channels(image);
    const int width = image.width(), height = image.height(), ring = 2 * reach + 1, margin = reach * channels;
    QImage result(image.size(), image.format());
    if (result.isNull())
        return {};
    // Taken once before the threads start, because bits() may detach the picture; the pieces write
    // to separate places through this pointer.
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();

    // Pieces so narrow that the rows they keep stay in the core's own cache, and so high that few rows are read twice.
    constexpr int cached = 256 * 1024;
    // A piece keeps ring rows of floats. For sigma 12 and 4 channels the reach is 39 and the ring
    // 79, so a pixel of width takes 1264 bytes; 262144 / 1264 = 207 is rounded down to 192, a
    // multiple of 16.
    const int across = std::clamp(cached / int(ring * channels * sizeof(float)) & ~15, 64, 1024);
    const int down = std::clamp(8 * reach, 64, 512), columns = (width + across - 1) / across;
    const bool whole = parallelFor(
        (height + down - 1) / down * columns,
        [&](int part) {
            // Pieces are numbered row by row; the last column and the last row may be smaller.
            const int x0 = part % columns * across, x1 = std::min(width, x0 + across), length = (x1 - x0) * channels;
            const int y0 = part / columns * down, y1 = std::min(height, y0 + down);
            const int left = std::max(0, x0 - reach), right = std::min(width, x1 + reach);
            // kept is a ring of rows already blurred sideways, so going down one row costs one new
            // row, not a full window.
            std::vector<float> source(length + 2 * margin), kept(qsizetype(ring) * length), out(length);
            // Where real pixels begin in source: after the whole margin at the left edge of the
            // picture, at 0 when reach pixels are available there.
            const auto first = source.begin() + (left - x0 + reach) * channels;
            const auto last = first + (right - left) * channels;
            std::vector<const float *> rows(ring);
            int ready = std::max(0, y0 - reach);
            for (int y = y0; y < y1; ++y) {
                for (; ready < std::min(height, y + reach + 1); ++ready) {
                    samples::load(image, left, ready, right - left, &*first);
                    // Going backwards, each float is copied from the one a pixel further right, so
                    // the channels keep their order.
                    for (auto v = first; v != source.begin(); --v) // the edge pixels go on outside
                        v[-1] = v[channels - 1];
                    for (auto v = last; v != source.end(); ++v)
                        *v = v[-channels];
                    blurLine(source.data() + margin, channels, weights.data(), reach,
                             &kept[qsizetype(ready % ring) * length], length);
                }
                // The window never spans more than ring rows, so row % ring gives its rows
                // different places. Beyond the top and bottom the clamp repeats the edge row.
                for (int k = -reach; k <= reach; ++k)
                    rows[k + reach] = &kept[qsizetype(std::clamp(y + k, 0, height - 1) % ring) * length];
                blurRows(rows.data() + reach, weights.data(), reach, out.data(), length);
                samples::store(out.data(), x1 - x0, image.format(), bits + y * stride + x0 * (image.depth() / 8));
            }
        },
        progress);
    return whole ? result : QImage();
}

// Means of squares of k × k pixels, in 16 bits so that no steps show when it is enlarged again. Around them lie
// `margin` more squares of the edge pixels.
QImage reducedBy(const QImage &image, int k, int margin)
{
    const int channels = samples::channels(image), width = image.width();
    // Rounded up, so a last incomplete square gets its own place.
    const QSize size((width + k - 1) / k + 2 * margin, (image.height() + k - 1) / k + 2 * margin);
    QImage result(size, QImage::Format_RGBA64);
    if (result.isNull())
        return {};
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    // Turns a sum of k × k samples into a 16-bit mean: for k = 2 and 8 bits, four whites add up to
    // 1020, and times 64.25 that is 65535.
    const float scale = 65535 / samples::top(image) / float(k * k);
    parallelRuns(size.height(), 8, [&](int from, int to) {
        std::vector<float> row(qsizetype(width) * channels), sum(qsizetype(size.width()) * 4);
        for (int y = from; y < to; ++y) {
            std::fill(sum.begin(), sum.end(), 0.f);
            for (int i = 0; i < k; ++i) {
                // Clamping fills both the margin and incomplete squares with edge pixels, here for
                // rows and below for columns.
                samples::load(image, 0, std::clamp((y - margin) * k + i, 0, image.height() - 1), width, row.data());
                for (int square = 0; square < size.width(); ++square) {
                    for (int n = 0; n < k; ++n) {
                        const float *p =
                            &row[qsizetype(std::clamp((square - margin) * k + n, 0, width - 1)) * channels];
                        // Pictures with one channel are spread to three equal colours with full
                        // opacity, as the result has four channels.
                        for (int c = 0; c < 4; ++c)
                            sum[square * 4 + c] += channels == 4 ? p[c] : c == 3 ? samples::top(image) : p[0];
                    }
                }
            }
            for (float &value : sum)
                value *= scale;
            samples::store(sum.data(), size.width(), result.format(), bits + y * stride);
        }
    });
    return result;
}

// Back to the full size along straight lines between the middles of the squares.
QImage enlargedBy(const QImage &small, int k, int margin, const QImage &like)
{
    QImage result(like.size(), like.format());
    if (result.isNull())
        return {};
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    const int channels = samples::channels(like);
    const float scale = samples::top(like) / 65535;
    std::vector<std::pair<int, float>> places(like.width());
    for (int x = 0; x < like.width(); ++x) {
        // Lines up the middles of pixels and squares. With k = 2 and margin 5, pixel 0 lies at
        // 4.75: a quarter of square 4 and three quarters of square 5. The margin keeps this above
        // 0, so int() rounds down, and leaves a neighbour on the right.
        const float at = (x + 0.5f) / k - 0.5f + margin;
        places[x] = {int(at), at - int(at)};
    }
    parallelRuns(like.height(), 32, [&](int from, int to) {
        std::vector<float> rows[2] = {std::vector<float>(small.width() * 4), std::vector<float>(small.width() * 4)};
        std::vector<float> middle(small.width() * 4), out(qsizetype(like.width()) * channels);
        int loaded = -1;
        for (int y = from; y < to; ++y) {
            const float at = (y + 0.5f) / k - 0.5f + margin;
            const int first = int(at);
            // Neighbouring rows mostly lie between the same two rows of squares, which are loaded
            // again only when the upper one changes.
            if (std::exchange(loaded, first) != first)
                for (int i = 0; i < 2; ++i)
                    samples::load(small, 0, first + i, small.width(), rows[i].data());
            for (size_t i = 0; i < middle.size(); ++i)
                middle[i] = (rows[0][i] + (rows[1][i] - rows[0][i]) * (at - first)) * scale;
            for (int x = 0; x < like.width(); ++x) {
                const auto [left, share] = places[x];
                for (int c = 0; c < channels; ++c)
                    out[x * channels + c] = middle[left * 4 + c] +
                                            (middle[left * 4 + 4 + c] - middle[left * 4 + c]) * share;
            }
            samples::store(out.data(), like.width(), like.format(), bits + y * stride);
        }
    });
    return result;
}

} // namespace

int blurReach(double sigma)
{
    // At 3.2 sigma the bell has fallen to under a hundredth of its height. At least 1, so there is
    // a neighbour to blur with.
    return std::max(1, int(std::ceil(3.2 * sigma)));
}

QImage blurred(const QImage &original, double sigma, const Progress &progress)
{
    const QImage image = samples::normal(original);
    if (sigma < 0.05 || image.isNull())
        return image;
    if (sigma <= largestDirect)
        return blurredDirectly(image, sigma, progress);
    // The smallest reduction that leaves the small picture a sigma of no more than the direct
    // limit.
    const int k = int(std::ceil(sigma / largestDirect));
    // Reducing and enlarging blur a little themselves; the rest is left to do.
    const double left = sigma * sigma - (k * k - 1) / 12.0 - (k * k - 1) / 6.0;
    // Squares of sigmas add up, so the parts of the squares and of the straight lines are taken
    // off, then the rest is measured in squares. Sigma 30 gives k = 3, 900 − 2 = 898 left and an
    // own sigma of about 9.99.
    const double own = std::sqrt(left) / k;
    // Room for the full reach of the small blur, and one square more for the interpolation, which
    // reads past the outermost middles.
    const int margin = blurReach(own) + 1;
    // Only this middle step reports progress; an empty result from it ends the work before
    // enlarging.
    const QImage small = blurredDirectly(reducedBy(image, k, margin), own, progress);
    return small.isNull() ? QImage() : enlargedBy(small, k, margin, image);
}
