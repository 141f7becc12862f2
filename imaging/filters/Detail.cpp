/*
 * Makes new pictures whose pixels depend on their neighbours or on their place. Filters on whole
 * samples go through byRows, which hands typed rows to a generic lambda. Sums and slopes go
 * through fromNeighbors, which gives them rows of floats out of a ring that each run of rows keeps
 * for itself. A mosaic is made band by band instead. All three ways start from what
 * samples::normal returns and write each row of the result from one thread only. Where a filter
 * takes `at`, it adds it to the pixel's place before computing anything.
 */
#include "imaging/filters/Detail.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/filters/Samples.h"

#include <cmath>

namespace detail {

namespace {

template <class T>
constexpr float topOf = sizeof(T) == 1 ? 255 : 65535;

// A pointer to every row, where rows and columns beyond the edge are the edge's.
template <class T>
struct View
{
    // The defaults below read `image`, so it has to stay the first member. It is a reference: the
    // picture must outlive the view.
    const QImage &image;
    int channels = samples::channels(image), width = image.width(), height = image.height();
    const uchar *bits = image.constBits();
    qsizetype stride = image.bytesPerLine();
    // The stride counts bytes, so the cast to samples comes after the addition. Row -1 is row 0;
    // there must be at least one row, as clamp needs its bounds in order.
    const T *row(int y) const { return reinterpret_cast<const T *>(bits + std::clamp(y, 0, height - 1) * stride); }
    // An index of samples, not of pixels: with 4 channels and a width of 10, column 12 becomes
    // pixel 9 and thus 36.
    int column(int x) const { return std::clamp(x, 0, width - 1) * channels; }
};

// Makes a new picture row by row on all cores: work(view, y, row), once for each kind of sample.
template <class Work>
QImage byRows(const QImage &original, const Work &work)
{
    const QImage image = samples::normal(original);
    // The new picture starts with undefined contents, so `work` has to write every sample of its
    // row, the opacity too.
    QImage result(image.size(), image.format());
    parallelRows(result, [&](int y, uchar *row) {
        // Both branches are compiled whatever the picture is, so `work` must accept either kind of
        // sample.
        if (samples::isDeep(image))
            work(View<quint16>{image}, y, reinterpret_cast<quint16 *>(row));
        else
            work(View<quint8>{image}, y, row);
    });
    return result;
}

template <class T>
T stored(float v)
{
    // Adding a half before cutting off rounds to the nearest. Clamping comes first: 300 becomes
    // 255, then 255.5, and is stored as 255.
    return T(std::clamp(v, 0.f, topOf<T>) + 0.5f);
}

template <class T>
void keepAlpha(const View<T> &from, int y, T *to)
{
    const T *row = from.row(y);
    if (from.channels == 4)
        for (int x = 0; x < from.width; ++x)
            to[4 * x + 3] = row[4 * x + 3];
}

// Channels without the opacity: 3 of 4, and the single one of a grey picture.
int colors(int channels)
{
    return std::min(channels, 3);
}

// Numbers that the sums below make at once, held in the processor. Rows have room for as many more.
constexpr int block = 32;

// Makes a new picture on all cores from numbers: work(picture, y, rows, to) gets the rows from `reach` above to `reach`
// below, each going on for as many pixels beyond both ends. They are the stored colours, or their greys.
template <class Work>
QImage fromNeighbors(const QImage &original, int reach, bool gray, const Work &work)
{
    const QImage image = samples::normal(original);
    QImage result(image.size(), image.format());
    // Ends here for an empty picture or one without memory, before any pointer into the result is
    // taken.
    if (result.isNull())
        return result;
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    // The margin counts samples: a reach of 2 pixels is 8 samples with four channels, but 2 for
    // greys.
    const int height = image.height(), step = gray ? 1 : samples::channels(image), margin = reach * step;
    const qsizetype length = qsizetype(image.width()) * step, room = length + 2 * margin + block;
    parallelRuns(height, 64, [&](int from, int to) {
        const int ring = 2 * reach + 1;
        // Row r lives in slot r % ring. With a reach of 2 the ring has 5 slots: row 7 replaces row
        // 2, which row 5 no longer needs as it looks at 3 to 7.
        std::vector<float> kept(ring * room), made(qsizetype(image.width()) * samples::channels(image) + block);
        std::vector<const float *> rows(ring);
        // A run can begin in the middle of the picture, so it loads the rows above its first one
        // itself.
        int ready = std::max(0, from - reach);
        for (int y = from; y < to; ++y) {
            for (; ready < std::min(height, y + reach + 1); ++ready) {
                float *row = &kept[ready % ring * room] + margin;
                (gray ? samples::loadGrays : samples::loadStored)(image, ready, row);
                // Goes outward pixel by pixel: beyond the first pixel of margin it reads samples
                // this loop has just written. So the order of i matters.
                for (int i = 1; i <= margin; ++i)
                    row[-i] = row[step - i], row[length + i - 1] = row[length + i - 1 - step];
            }
            // Rows beyond the picture point to the first or last row, which is still in the ring.
            for (int k = -reach; k <= reach; ++k)
                rows[k + reach] = &kept[std::clamp(y + k, 0, height - 1) % ring * room] + margin;
            // The pointer is moved to the middle, so that `work` can use rows[-reach] to
            // rows[reach].
            work(image, y, rows.data() + reach, made.data());
            samples::storeStored(made.data(), image, y, bits + y * stride);
        }
    });
    return result;
}

struct Neighbor
{
    // Distances in pixels; whoever uses them multiplies dx by the samples per pixel. Neither may
    // exceed the reach given to fromNeighbors.
    int dx, dy;
    float weight;
};

Hot void weightedSum(const float *const *rows, int step, std::span<const Neighbor> neighbors, float offset, int count,
                     float *to)
{
    // Works in whole blocks, so it reads and writes past `count`: 40 samples are made as 64. That
    // is what the spare block at the end of the rows and of `made` is for.
    for (int i = 0; i < count; i += block) {
        float sum[block];
        for (int j = 0; j < block; ++j)
            sum[j] = offset;
        // One neighbour at a time over a whole block keeps the inner loop at a fixed length
        // without branches.
        for (const Neighbor &neighbor : neighbors) {
            const float *from = rows[neighbor.dy] + neighbor.dx * step + i;
            for (int j = 0; j < block; ++j)
                sum[j] += from[j] * neighbor.weight;
        }
        for (int j = 0; j < block; ++j)
            to[i + j] = sum[j];
    }
}

// What can't be seen has no colour to give: there, a pixel counts itself instead. Else cut-outs would get a rim.
void leaveOutUnseen(const float *const *rows, std::span<const Neighbor> neighbors, int width, float *to)
{
    // Takes back what the unseen neighbour gave and puts in the pixel's own colour. With 120 here,
    // 0 there and a weight of 0.25, the sum lacks 30 and gets it back. It reads a fourth sample,
    // so it is for four channels only; pixels that are unseen themselves are left alone.
    for (const Neighbor &neighbor : neighbors) {
        const float *here = rows[0], *there = rows[neighbor.dy] + 4 * neighbor.dx;
        for (int x = 0; x < 4 * width; x += 4)
            if (there[x + 3] == 0 && here[x + 3] != 0)
                for (int c = x; c < x + 3; ++c)
                    to[c] += neighbor.weight * (here[c] - there[c]);
    }
}

QImage weighted(const QImage &image, int reach, std::span<const Neighbor> neighbors, double offset = 0)
{
    // The lambda copies the span but not the neighbours behind it: the caller's list must live
    // until the picture is done.
    return fromNeighbors(image, reach, false, [=](const QImage &like, int, const float *const *rows, float *to) {
        const int step = samples::channels(like), width = like.width();
        // The offset is given in levels of 0 to 255 and scaled to the range of the samples.
        weightedSum(rows, step, neighbors, float(offset) * samples::top(like) / 255, width * step, to);
        bool unseen = false;
        // Looks for one unseen pixel first, as the correction is a second pass over all
        // neighbours. The margins only repeat edge pixels, so the plain width is enough.
        for (int y = -reach; step == 4 && !unseen && y <= reach; ++y)
            for (int x = 0; x < width; ++x)
                unseen |= rows[y][4 * x + 3] == 0;
        if (unseen)
            leaveOutUnseen(rows, neighbors, width, to);
    });
}

// How steep the picture is: the two directions of Sobel's operator.
Hot void steepness(const float *const *rows, int step, int count, float *to)
{
    const float *above = rows[-1], *here = rows[0], *below = rows[1];
    for (int i = 0; i < count; ++i) {
        const int left = i - step, right = i + step;
        const float across = above[right] + 2 * here[right] + below[right] - above[left] - 2 * here[left] - below[left];
        const float down = below[left] + 2 * below[i] + below[right] - above[left] - 2 * above[i] - above[right];
        // The division by 4 brings a straight edge back to its own height: from 0 to 255 the sum
        // across is 255 + 510 + 255 = 1020, which gives 255.
        to[i] = sqrtf(across * across + down * down) / 4;
    }
}

// Works sample by sample, so `to` may be the same row as `a` or `b`; embossed and edged rely on
// it.
Hot void mix(const float *a, float share, const float *b, int count, float *to)
{
    for (int i = 0; i < count; ++i)
        to[i] = a[i] + share * b[i];
}

// From white to black while the steepness goes from `low` to `low` + `span`.
Hot void darkenSteep(float *values, float low, float span, float top, int count)
{
    for (int i = 0; i < count; ++i) {
        // With `low` and `span` both 20, a steepness of 30 is half dark, 40 and more is black, and
        // 20 and less stays white.
        const float dark = (values[i] - low) / span;
        values[i] = top * (1 - (dark < 0 ? 0 : dark > 1 ? 1 : dark));
    }
}

// Adds the same grey to all four samples of a pixel, so the fourth is no longer its opacity
// afterwards.
Hot void addToColors(const float *grays, int width, float *to)
{
    for (int x = 0; x < width; ++x)
        for (int c = 0; c < 4; ++c)
            to[4 * x + c] += grays[x];
}

} // namespace

float random(quint32 seed, int x, int y, int channel)
{
    // Unsigned numbers wrap, so negative places work as well. Nothing but the arguments goes in:
    // threads may ask in any order and still get the same numbers.
    quint32 h = seed * 0x9e3779b1u + quint32(x) * 0x85ebca77u + quint32(y) * 0xc2b2ae3du +
                quint32(channel) * 0x27d4eb2fu;
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    h ^= h >> 15;
    // Maps 0 to −1 and 2³¹ to 0. The conversion to float can round the largest values up, so 1
    // itself can occur.
    return float(h) / 2147483648.f - 1;
}

int neighbourOf(QSize whole)
{
    // One pixel for each 1000 of the longer side: 8660 gives 9, while 400 would give 0 and is
    // raised to 1.
    return std::max(1, int(std::lround(std::max(whole.width(), whole.height()) / 1000.0)));
}

QImage sharpened(const QImage &image, double amount, int distance)
{
    std::vector<Neighbor> neighbors;
    // All nine weights are −amount / 3, the middle one among them.
    for (int i = 0; i < 9; ++i)
        neighbors.push_back({(i % 3 - 1) * distance, (i / 3 - 1) * distance, float(-amount / 3)});
    // Entry 4 is the pixel itself. The weights now add up to 1, so even areas keep their value:
    // for an amount of 0.5, eight times −1/6 and once 2 1/3. The result is v + 3 · amount · (v −
    // mean).
    neighbors[4].weight += float(1 + 3 * amount);
    return weighted(image, distance, neighbors);
}

QImage noisy(const QImage &image, double amount, bool gray, quint32 seed, QPoint at)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        // The largest change up or down: an amount of 0.3 is 38.4 of 255 levels, and the same
        // share of 65535 in deep pictures.
        const float reach = float(amount * 128 * topOf<T> / 255);
        // With `gray`, all colours ask for channel 0 and so move by the same number; otherwise
        // each has its own.
        for (int x = 0; x < view.width; ++x)
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(view.row(y)[x * view.channels + c] +
                                                      reach * random(seed, x + at.x(), y + at.y(), gray ? 0 : c));
        keepAlpha(view, y, to);
    });
}

namespace {

// How often samples occur, by their first 4 bits, their first 8 and so on: the value at a rank is found in a few steps.
template <class T>
class Ranking
{
public:
    // A count of −1 takes a value out again: converted to 16 unsigned bits it is 65535, and the
    // sum wraps to one less.
    void add(T value, int times)
    {
        // Counts the value once at every length. 0xAB goes to counter 0xA of the first 16 and to
        // counter 0xAB of the 256 after them.
        for (int digits = 1; digits <= allDigits; ++digits)
            m_counts[start(digits) + (value >> 4 * (allDigits - digits))] += quint16(times);
    }
    // Ranks begin at 0 and must be smaller than the number of values held, or the search runs past
    // the counters.
    T at(int rank) const
    {
        int value = 0;
        // Skips whole groups and then looks closer into the one that holds the rank. With 0x12,
        // 0x15 and 0x34 and rank 1, it passes group 0, stops in group 1, passes 0x12 and ends at
        // 0x15.
        for (int digits = 1; digits <= allDigits; ++digits)
            for (value *= 16; rank >= m_counts[start(digits) + value]; ++value)
                rank -= m_counts[start(digits) + value];
        return T(value);
    }

private:
    static constexpr int allDigits = 2 * sizeof(T);
    static constexpr int start(int digits) { return ((1 << 4 * digits) - 16) / 15; } // after all shorter ones
    // 272 counters for 8 bits and 69904 for 16. Each holds up to 65535, enough for windows of 255
    // × 255, a radius of 127.
    std::array<quint16, start(allDigits + 1)> m_counts{};
};

// The middle of a window that slides along the row, so that a step costs one column.
template <class T>
void medianRow(const View<T> &view, int y, int radius, int channel, T *to)
{
    const int side = 2 * radius + 1;
    Ranking<T> window;
    // View repeats the edge, so edge pixels count several times and the window always has the same
    // size.
    const auto column = [&](int x, int times) {
        for (int dy = -radius; dy <= radius; ++dy)
            window.add(view.row(y + dy)[view.column(x) + channel], times);
    };
    // Fills the window as it would stand at x = −1, so that the first step below can slide it like
    // all the others.
    for (int x = -radius - 1; x < radius; ++x)
        column(x, 1);
    for (int x = 0; x < view.width; ++x) {
        column(x + radius, 1);
        column(x - radius - 1, -1);
        // The middle rank: with a radius of 2 it is 25 / 2 = 12, the 13th of 25 values.
        to[x * view.channels + channel] = window.at(side * side / 2);
    }
}

template <class T>
AlwaysInline void sort(T &a, T &b)
{
    const T low = a < b ? a : b;
    // `a` has to be written last, as this choice still reads it.
    b = a < b ? b : a;
    a = low;
}

// The middle of each sample and its eight neighbours, `step` samples apart. Nineteen comparisons find it without a
// branch, so that many are made at once.
template <class T>
Hot void middles(const T *above, const T *here, const T *below, int step, int count, T *to)
{
    // `count` is in samples. One whole pixel must be readable before the first and after the last.
    for (int i = 0; i < count; ++i) {
        T a = above[i - step], b = above[i], c = above[i + step], d = here[i - step], e = here[i], f = here[i + step],
          g = below[i - step], h = below[i], j = below[i + step];
        // Only `e` is sure to be in its place at the end; the order of these steps must not
        // change.
        sort(b, c), sort(e, f), sort(h, j), sort(a, b), sort(d, e), sort(g, h), sort(b, c), sort(e, f), sort(h, j);
        sort(a, d), sort(f, j), sort(e, h), sort(d, g), sort(b, e), sort(c, f), sort(e, h), sort(e, c), sort(g, e);
        sort(e, c);
        to[i] = e;
    }
}

template <class T>
void middlesOfNine(const View<T> &view, int y, T *to)
{
    // `last` is the first sample of the last pixel. In a row of 5 pixels with 4 channels it is 16,
    // and the 12 samples between the ends are done directly.
    const int step = view.channels, last = (view.width - 1) * step;
    const T *rows[] = {view.row(y - 1), view.row(y), view.row(y + 1)};
    if (view.width > 2)
        middles(rows[0] + step, rows[1] + step, rows[2] + step, step, last - step, to + step);
    // In a picture one pixel wide both are 0, and the same pixel is simply made twice.
    for (const int x : {0, last}) { // beyond the edge its own pixels go on
        T around[3][3 * 4];
        for (int i = 0; i < 3; ++i)
            for (int c = 0; c < step; ++c) {
                around[i][c] = rows[i][std::max(0, x - step) + c];
                around[i][step + c] = rows[i][x + c];
                around[i][2 * step + c] = rows[i][std::min(last, x + step) + c];
            }
        middles(around[0] + step, around[1] + step, around[2] + step, step, step, to + x);
    }
}

} // namespace

QImage median(const QImage &image, int radius)
{
    // Without a radius the picture comes back as it is, in its own format.
    if (radius < 1)
        return image;
    return byRows(image, [=](const auto &view, int y, auto *to) {
        // The quick way for 3 × 3 also writes a middle of the opacities, which keepAlpha below
        // replaces; it has to come after.
        if (radius == 1)
            middlesOfNine(view, y, to);
        else
            for (int c = 0; c < colors(view.channels); ++c)
                medianRow(view, y, radius, c, to);
        keepAlpha(view, y, to);
    });
}

// Where the squares of a mosaic begin that a stretch of pixels touches, and its end.
static std::vector<int> mosaicEdges(int from, int length, double size)
{
    // Starts one square early and then moves on to the last one that begins at or before the
    // stretch. From 64 with a size of 10 that is square 6, so the edges are 0, 6, 16 and so on.
    int square = int(std::floor(from / size)) - 1;
    // Sizes may be fractions, so the places are rounded and not the size: 2.5 gives edges at 0, 3,
    // 5, 8 and 10, without drifting off.
    const auto edge = [&](int i) { return int(std::lround(i * size)) - from; };
    while (edge(square + 1) <= 0)
        ++square;
    std::vector<int> edges{0};
    while (edges.back() < length)
        edges.push_back(std::min(length, edge(++square)));
    return edges;
}

QImage mosaic(const QImage &original, double size, QPoint at)
{
    const QImage image = samples::normal(original);
    QImage result(image.size(), image.format());
    const std::vector<int> across = mosaicEdges(at.x(), image.width(), size),
                           down = mosaicEdges(at.y(), image.height(), size);
    const int channels = samples::channels(image);
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    // Each band of squares writes its own rows only. An empty picture has a single edge and so no
    // bands.
    parallelFor(int(down.size()) - 1, [&](int row) {
        const int y0 = down[row], y1 = down[row + 1];
        // Adds up each column over the band first, so that the squares are then summed along a
        // single row.
        std::vector<float> line(qsizetype(image.width()) * channels), sums(line.size());
        for (int y = y0; y < y1; ++y) {
            samples::load(image, 0, y, image.width(), line.data());
            for (size_t i = 0; i < line.size(); ++i)
                sums[i] += line[i];
        }
        for (size_t i = 1; i < across.size(); ++i) {
            const int from = across[i - 1], to = across[i];
            for (int c = 0; c < channels; ++c) {
                float sum = 0;
                for (int x = from; x < to; ++x)
                    sum += sums[x * channels + c];
                for (int x = from; x < to; ++x)
                    line[x * channels + c] = sum / float((to - from) * (y1 - y0));
            }
        }
        // All rows of the band are the same, so `line`, by now holding the means, is stored for
        // each.
        for (int y = y0; y < y1; ++y)
            samples::store(line.data(), image.width(), image.format(), bits + y * stride);
    });
    return result;
}

QImage embossed(const QImage &image, double degrees, int height, bool keepColors)
{
    // 0° is to the right, 90° up: 135° is light from the top left.
    const double angle = degrees * M_PI / 180;
    // Rows count downward, hence the minus. At 135° with a height of 4, the light is 3 pixels to
    // the left and 3 up.
    const int dx = int(std::lround(std::cos(angle) * height)), dy = -int(std::lround(std::sin(angle) * height));
    const int reach = std::max(std::abs(dx), std::abs(dy));
    return fromNeighbors(image, reach, true, [=](const QImage &like, int y, const float *const *rows, float *to) {
        const int width = like.width(), count = width * samples::channels(like);
        // The slope is added to the picture's own colours or to a middle grey, which even areas
        // therefore keep.
        if (keepColors)
            samples::loadStored(like, y, to);
        else
            std::fill_n(to, count, 128 * samples::top(like) / 255);
        std::vector<float> slopes(width);
        // The pixel towards the light minus the one on the opposite side: positive where it gets
        // brighter towards the light.
        mix(rows[dy] + dx, -1, rows[-dy] - dx, width, slopes.data());
        if (count == width)
            mix(to, 1, slopes.data(), width, to);
        else
            addToColors(slopes.data(), width, to);
    });
}

QImage outlined(const QImage &image, int threshold)
{
    return fromNeighbors(image, 1, true, [=](const QImage &like, int, const float *const *rows, float *to) {
        // Lines begin at the threshold and are black at twice of it.
        const float unit = samples::top(like) / 255;
        const int width = like.width();
        const bool colors = samples::channels(like) == 4;
        std::vector<float> lines(colors ? width : 0);
        // A grey picture needs no detour: its lines are made in the target row itself.
        float *grays = colors ? lines.data() : to;
        steepness(rows, 1, width, grays);
        // The span is at least 8 levels: a threshold of 20 is black at 40, but one of 3 only at
        // 11.
        darkenSteep(grays, float(threshold) * unit, std::max(threshold, 8) * unit, samples::top(like), width);
        if (colors) {
            std::fill_n(to, 4 * width, 0.f);
            addToColors(grays, width, to);
        }
    });
}

QImage edged(const QImage &image, double strength)
{
    return fromNeighbors(image, 1, false, [=](const QImage &like, int, const float *const *rows, float *to) {
        const int step = samples::channels(like), count = like.width() * step;
        // The target row holds the steepness for a moment. Then 200 with a steepness of 50 and a
        // strength of 0.6 becomes 170.
        steepness(rows, step, count, to);
        mix(rows[0], -float(strength), to, count, to);
    });
}

QImage convolved(const QImage &image, const std::array<double, 25> &matrix, double divisor, double offset)
{
    const auto within = [](double v) { return std::clamp(v, -1000.0, 1000.0); }; // so that sums remain whole numbers
    std::vector<Neighbor> neighbors;
    // Entry 12 is the pixel itself and entry 0 the one two left and two up. Zeros are left out, as
    // each neighbour costs a pass over the row; a divisor of 0 counts as 1.
    for (int i = 0; i < 25; ++i)
        if (matrix[i] != 0)
            neighbors.push_back({i % 5 - 2, i / 5 - 2, float(within(matrix[i] / (divisor ? divisor : 1)))});
    return weighted(image, 2, neighbors, within(offset));
}

// How far a place lies behind the start of its period.
static double within(int place, double period)
{
    // Rounding down keeps the result from going negative to the left of the whole's start: −3 in a
    // period of 10 lies 7 behind.
    return place - std::floor(place / period) * period;
}

QImage blinds(const QImage &image, double width, bool vertical, double strength, QPoint at)
{
    // Darkens evenly over each slat and jumps back: with a width of 10 and a strength of 0.5 the
    // shares are 1 at 0, 0.75 at 5 and 0.55 at 9.
    const auto shareAt = [=](int place) { return 1 - float(strength) * float(within(place, width)) / float(width); };
    std::vector<float> across(image.width());
    for (int x = 0; x < image.width(); ++x)
        across[x] = shareAt(x + at.x());
    return byRows(image, [&](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const float along = shareAt(y + at.y());
        for (int x = 0; x < view.width; ++x)
            for (int c = 0; c < colors(view.channels); ++c)
                to[x * view.channels + c] = stored<T>(view.row(y)[x * view.channels + c] *
                                                      (vertical ? across[x] : along));
        keepAlpha(view, y, to);
    });
}

QImage mesh(const QImage &image, double cell, double line, const QColor &color, QPoint at)
{
    // How much of a pixel its line covers.
    const auto covered = [=](int place) {
        const double from = within(place, cell);
        // The first term is this period's line, the second the part of the next one that begins
        // within the pixel. With a cell of 10.5 and a line of 1, pixels 10 and 11 are covered by
        // half each.
        return float(std::clamp(line - from, 0.0, 1.0) + std::clamp(from + 1 - cell, 0.0, line));
    };
    std::vector<float> across(image.width());
    for (int x = 0; x < image.width(); ++x)
        across[x] = covered(x + at.x());
    return byRows(image, [&](const auto &view, int y, auto *to) {
        using T = std::remove_pointer_t<decltype(to)>;
        const double values[3] = {color.redF(), color.greenF(), color.blueF()};
        // Copies the whole row, opacity included, so that only pixels under a line have to be
        // changed.
        std::copy_n(view.row(y), view.width * view.channels, to);
        const float along = covered(y + at.y());
        for (int x = 0; x < view.width; ++x)
            if (const float share = std::min(1.f, std::max(along, across[x])); share > 0)
                for (int c = 0; c < colors(view.channels); ++c) {
                    T &sample = to[x * view.channels + c];
                    // The larger share of both directions counts, so crossings of soft lines are
                    // no stronger than the lines.
                    sample = stored<T>(float(values[c]) * topOf<T> * share + sample * (1 - share));
                }
    });
}

QImage shifted(const QImage &image, QPoint red, QPoint green, QPoint blue)
{
    return byRows(image, [=](const auto &view, int y, auto *to) {
        const QPoint by[3] = {red, green, blue};
        for (int c = 0; c < colors(view.channels); ++c) {
            // A colour that moves right is fetched from the left: with red by 2, pixel 5 takes the
            // red of pixel 3. Grey pictures move by `red` alone.
            const auto *row = view.row(y - by[c].y());
            for (int x = 0; x < view.width; ++x)
                to[x * view.channels + c] = row[view.column(x - by[c].x()) + c];
        }
        keepAlpha(view, y, to);
    });
}

} // namespace detail
