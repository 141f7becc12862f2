/*
 * Works on ink pictures, one byte a pixel from 0 for bare paper to 255, and on the colours that go
 * with them: it makes lines waver, takes out connected parts, draws line ends on, keeps colours
 * off the lines and puts ink on colours. The functions stand on their own and share no state.
 * moved() and movedColors() both get their places from Sources, which fills its rows through
 * noiseAlong(). Work that is shared out is split so that no two threads write the same pixel.
 */
#include "imaging/filters/Ink.h"

#include "imaging/Hot.h"
#include "imaging/filters/Detail.h"

#include <cmath>

namespace ink {

namespace {

AlwaysInline float eased(float t)
{
    // Rounding at the edge of a square can lead a little outside, so the value is held. The curve
    // is flat at 0 and 1, so neighbouring hills meet without a crease: 0.25 gives 0.156, 0.5 stays
    // 0.5.
    t = t < 0 ? 0 : t > 1 ? 1 : t;
    return t * t * (3 - 2 * t);
}

// Between the four corners of one hill.
Hot void mixCorners(float x, float dx, float y, float dy, const float *corners, int count, float *to)
{
    // Upper left, upper right, lower left, lower right.
    const float a = corners[0], b = corners[1], c = corners[2], d = corners[3];
    for (int i = 0; i < count; ++i) {
        const float fx = eased(x + float(i) * dx), fy = eased(y + float(i) * dy);
        const float above = a + (b - a) * fx, below = c + (d - c) * fx;
        to[i] = above + (below - above) * fy;
    }
}

// How many steps a value takes until it leaves [0, 1).
int stepsInside(double at, double step)
{
    // The result is at least 1, so noiseAlong() moves on. From 0.25 in steps of 0.25 it is 4
    // pixels, the last right on the edge, where the next square has the same value. The cap of 1e9
    // keeps tiny steps from overflowing the int.
    const double steps = step > 0 ? (1 - at) / step : step < 0 ? at / -step : 1e9;
    return int(std::min(steps, 1e9)) + 1;
}

// `values` comes in as noise and goes out as places: noise of 0.5 and a `far` of 3 send pixel 5 to
// 6.5. Holding them within 0 and `last` is what lets the callers read the picture there without a
// test.
Hot void placeAround(float start, float step, float far, float last, int count, float *values)
{
    for (int i = 0; i < count; ++i) {
        const float v = start + step * float(i) + far * values[i];
        values[i] = v < 0 ? 0 : v > last ? last : v;
    }
}

// Where each pixel of a row comes from.
class Sources
{
public:
    Sources(const Wobble &by, QSize size) : m_by(by), m_size(size), x(size.width()), y(size.width()) {}
    // Overwrites `x` and `y`, so each run of rows makes its own object. The second seed keeps the
    // moves sideways and up and down from being alike. With a length of 50, pixel 100 of row 25
    // lies at 2, 0.5 in the noise.
    void ofRow(int row)
    {
        const int width = m_size.width();
        const QPointF start(0, row / double(m_by.length)), step(1 / double(m_by.length), 0);
        noiseAlong(start, step, width, m_by.seed, x.data());
        noiseAlong(start, step, width, m_by.seed + 1, y.data());
        placeAround(0, 1, m_by.x, float(width - 1), width, x.data());
        placeAround(float(row), 0, m_by.y, float(m_size.height() - 1), width, y.data());
    }

private:
    Wobble m_by;
    QSize m_size;

public:
    std::vector<float> x, y;
};

// The larger of both, from `shift` pixels aside; beyond the ends the last pixel goes on.
Hot void darkenFrom(const uchar *row, int shift, int count, uchar *to)
{
    // Splits the row so that the main loop needs no test for its ends. Of 10 pixels with a shift
    // of 3, those from 0 to 6 have a source and 7 to 9 take the last one.
    const int from = std::clamp(-shift, 0, count), end = std::clamp(count - shift, from, count);
    for (int x = from; x < end; ++x)
        to[x] = to[x] < row[x + shift] ? row[x + shift] : to[x];
    for (int x = 0; x < from; ++x)
        to[x] = std::max(to[x], row[0]);
    for (int x = end; x < count; ++x)
        to[x] = std::max(to[x], row[count - 1]);
}

// Which squares of the picture hold any ink: most of a plan is paper.
class Inked
{
public:
    explicit Inked(const QImage &ink)
        : m_columns(ink.width() / side + 1), m_rows(ink.height() / side + 1), m_squares(m_columns * m_rows)
    {
        // One row of squares for each call, and bytes can be written side by side by several
        // threads, which the packed bits of a vector<bool> can't.
        parallelFor(m_rows, [&](int row) {
            for (int y = row * side; y < std::min(ink.height(), (row + 1) * side); ++y) {
                const uchar *line = ink.constScanLine(y);
                for (int column = 0; column < m_columns; ++column) {
                    const uchar *from = line + column * side;
                    const uchar *to = line + std::min(ink.width(), (column + 1) * side);
                    uchar &any = m_squares[row * m_columns + column];
                    any = any || std::any_of(from, to, [](uchar v) { return v; });
                }
            }
        });
    }
    // May say yes for ink elsewhere in a square it touches, but doesn't miss any within the
    // bounds. These may lie outside the picture.
    bool any(int left, int top, int right, int bottom) const
    {
        for (int y = std::max(0, top / side); y <= std::min(m_rows - 1, bottom / side); ++y)
            for (int x = std::max(0, left / side); x <= std::min(m_columns - 1, right / side); ++x)
                if (m_squares[y * m_columns + x])
                    return true;
        return false;
    }

private:
    static constexpr int side = 64;
    int m_columns, m_rows;
    std::vector<uchar> m_squares;
};

} // namespace

QImage blank(QSize size)
{
    QImage image(size, QImage::Format_Grayscale8);
    image.fill(0);
    return image;
}

void noiseAlong(QPointF start, QPointF step, int count, quint32 seed, float *to)
{
    for (int i = 0; i < count;) {
        // Worked out from `i` instead of added up, so rounding errors don't grow along the row.
        const double x = start.x() + i * step.x(), y = start.y() + i * step.y();
        const int left = int(std::floor(x)), top = int(std::floor(y));
        // Until the square's edge the four corners stay the same, so they are fetched once for
        // that many pixels.
        const int steps = std::min({count - i, stepsInside(x - left, step.x()), stepsInside(y - top, step.y())});
        const float corners[] = {detail::random(seed, left, top), detail::random(seed, left + 1, top),
                                 detail::random(seed, left, top + 1), detail::random(seed, left + 1, top + 1)};
        mixCorners(float(x - left), float(step.x()), float(y - top), float(step.y()), corners, steps, to + i);
        i += steps;
    }
}

QImage moved(const QImage &ink, const Wobble &by)
{
    if (by.x < 0.05f && by.y < 0.05f)
        return ink;
    QImage result = blank(ink.size());
    const Inked inked(ink);
    // How far away a pixel may be read, as long as the noise stays within -1 and 1: a by.x of 3.4
    // and one more pixel for mixing stay under the 5 this gives.
    const int width = ink.width(), height = ink.height(), farX = int(by.x) + 2, farY = int(by.y) + 2;
    const uchar *old = ink.constBits();
    uchar *bits = result.bits();
    // One stride serves both pictures, so `ink` has to lie in memory as blank() lays out its own.
    const qsizetype stride = result.bytesPerLine();
    constexpr int piece = 64;
    parallelRuns(height, 16, [&](int from, int to) {
        std::vector<int> pieces;
        for (int x = 0; x < width; x += piece)
            if (inked.any(x - farX, from - farY, x + piece + farX, to + farY))
                pieces.push_back(x);
        // The result is bare paper already, so rows with no ink near them need no work.
        if (pieces.empty())
            return;
        Sources sources(by, ink.size());
        for (int y = from; y < to; ++y) {
            sources.ofRow(y);
            for (const int start : pieces)
                for (int x = start; x < std::min(width, start + piece); ++x) {
                    const int left = int(sources.x[x]), top = int(sources.y[x]);
                    const float fx = sources.x[x] - float(left), fy = sources.y[x] - float(top);
                    const uchar *above = old + top * stride + left;
                    // In the last row and column a pixel is mixed with itself, as there is none
                    // beyond.
                    const uchar *below = above + (top + 1 < height ? stride : 0);
                    const int next = left + 1 < width;
                    const float v = (float(above[0]) * (1 - fx) + float(above[next]) * fx) * (1 - fy) +
                                    (float(below[0]) * (1 - fx) + float(below[next]) * fx) * fy;
                    bits[y * stride + x] = uchar(v + 0.5f);
                }
        }
    });
    return result;
}

QImage movedColors(const QImage &image, const Wobble &by)
{
    if (by.x < 0.05f && by.y < 0.05f)
        return image;
    QImage result(image.size(), image.format());
    uchar *bits = result.bits();
    const uchar *old = image.constBits();
    const qsizetype stride = result.bytesPerLine();
    const int width = image.width();
    parallelRuns(image.height(), 16, [&](int from, int to) {
        Sources sources(by, image.size());
        for (int y = from; y < to; ++y) {
            sources.ofRow(y);
            auto *out = reinterpret_cast<quint32 *>(bits + y * stride);
            // The nearest pixel is taken whole. Mixing would make colours along an edge that the
            // picture doesn't have.
            for (int x = 0; x < width; ++x)
                out[x] = reinterpret_cast<const quint32 *>(old +
                                                           int(sources.y[x] + 0.5f) * stride)[int(sources.x[x] + 0.5f)];
        }
    });
    return result;
}

void takeParts(QImage &ink, int above, const std::function<bool(const Part &)> &chosen, QImage *to)
{
    struct Run
    {
        int from, to;
    };
    // Each row's runs on their own, then joined with those of the row above.
    const int width = ink.width(), height = ink.height();
    std::vector<std::vector<Run>> rows(height);
    parallelRows(ink, [&](int y, const uchar *row) {
        for (int x = 0; x < width; ++x) {
            if (row[x] <= above)
                continue;
            const int from = x;
            while (x < width && row[x] > above)
                ++x;
            rows[y].push_back({from, x});
        }
    });
    std::vector<int> first(height + 1); // the number of each row's first run
    for (int y = 0; y < height; ++y)
        first[y + 1] = first[y] + int(rows[y].size());
    std::vector<int> parents(first[height]); // each run's way to the one that stands for its part
    std::vector<Part> parts(first[height]);
    const auto rootOf = [&](int run) {
        while (parents[run] != run)
            run = parents[run] = parents[parents[run]];
        return run;
    };
    for (int y = 0; y < height; ++y) {
        size_t old = 0;
        for (size_t i = 0; i < rows[y].size(); ++i) {
            const Run &run = rows[y][i];
            int root = first[y] + int(i);
            parents[root] = root;
            parts[root] = {run.to - run.from, QRect(run.from, y, run.to - run.from, 1)};
            if (y == 0)
                continue;
            const std::vector<Run> &before = rows[y - 1];
            // Runs are sorted from left to right, so `old` needn't go back, but it stays at a run
            // that the next one may touch too. `to` is one past the end, so equality means
            // touching at a corner: 3 to 6 above joins a run that begins at 7.
            while (old < before.size() && before[old].to < run.from)
                ++old;
            for (size_t k = old; k < before.size() && before[k].from <= run.to; ++k) {
                const int other = rootOf(first[y - 1] + int(k));
                root = rootOf(root);
                if (other == root)
                    continue;
                // The arms of a U are two parts until the row that joins them; then one takes over
                // the size and rectangle of the other.
                parents[root] = other;
                parts[other].size += parts[root].size;
                parts[other].around |= parts[root].around;
            }
        }
    }
    // `chosen` is asked once for each part, one after another and before a pixel is changed. The
    // other runs then follow their root.
    std::vector<char> taken(parents.size());
    for (int i = 0; i < int(parents.size()); ++i)
        if (parents[i] == i)
            taken[i] = chosen(parts[i]);
    for (int i = 0; i < int(parents.size()); ++i)
        taken[i] = taken[rootOf(i)];
    uchar *other = to ? to->bits() : nullptr;
    parallelRows(ink, [&](int y, uchar *row) {
        for (size_t i = 0; i < rows[y].size(); ++i) {
            const Run &run = rows[y][i];
            if (!taken[first[y] + int(i)])
                continue;
            // Copied before it is cleared. The pixels go to the same place, so `to` needs the size
            // of `ink` and a byte a pixel.
            if (other)
                std::copy(row + run.from, row + run.to, other + y * to->bytesPerLine() + run.from);
            std::fill(row + run.from, row + run.to, 0);
        }
    });
}

void extendRuns(QImage &ink, double shortest, double by)
{
    constexpr int line = 76;
    const int reach = int(std::lround(by)), width = ink.width(), height = ink.height();
    if (reach < 1)
        return;
    // Shares the pixels until bits() gives `ink` its own. Reading from here keeps drawn-on ends
    // from being taken for ink and drawn on again.
    const QImage source = ink;
    const qsizetype stride = ink.bytesPerLine();
    const uchar *old = source.constBits();
    uchar *bits = ink.bits();
    // A run of `length` pixels, `step` apart, the first at `at`; before and after it so many pixels are left.
    const auto extend = [&](qsizetype at, int length, qsizetype step, int before, int after) {
        if (length <= shortest)
            return;
        const qsizetype last = at + (length - 1) * step;
        for (int k = 1; k <= reach; ++k) {
            // With a reach of 3 an end of 200 goes on as 150, 100 and 50.
            const float fade = 1 - float(k) / float(reach + 1);
            const auto put = [&](qsizetype place, uchar v) {
                bits[place] = std::max(bits[place], uchar(float(v) * fade + 0.5f));
            };
            if (k <= before)
                put(at - k * step, old[at]);
            if (k <= after)
                put(last + k * step, old[last]);
        }
    };
    parallelRuns(height, 16, [&](int from, int to) {
        for (int y = from; y < to; ++y)
            for (int x = 0; x < width; ++x) {
                const uchar *row = old + y * stride;
                if (row[x] <= line)
                    continue;
                const int start = x;
                while (x < width && row[x] > line)
                    ++x;
                extend(y * stride + start, x - start, 1, start, width - x);
            }
    });
    // Columns side by side, row after row: that is how they lie in memory.
    parallelRuns(width, 256, [&](int from, int to) {
        std::vector<int> starts(to - from, -1);
        // One row more than there are, to close the runs that reach the lower edge.
        for (int y = 0; y <= height; ++y)
            for (int x = from; x < to; ++x) {
                int &start = starts[x - from];
                const bool inside = y < height && old[y * stride + x] > line;
                if (inside == (start >= 0))
                    continue;
                if (!inside)
                    extend(start * stride + x, y - start, stride, start, height - y);
                start = inside ? y : -1;
            }
    });
}

void leaveGap(QImage &colors, const QImage &ink, double width, double degrees)
{
    const int steps = int(std::lround(width)), columns = ink.width(), height = ink.height();
    if (steps < 1)
        return;
    const double dx = std::cos(degrees * M_PI / 180), dy = -std::sin(degrees * M_PI / 180);
    std::vector<QPoint> places; // of the lines that whiten a pixel, seen from it
    // With a width of 3, 0 degrees looks at the three pixels to the left, so the gap opens to the
    // right of a line. 90 degrees opens it above, as rows count downwards.
    for (int k = 1; k <= steps; ++k)
        places.emplace_back(-int(std::lround(k * dx)), -int(std::lround(k * dy)));
    parallelRuns(height, 16, [&, bits = colors.bits(), stride = colors.bytesPerLine()](int from, int to) {
        std::vector<uchar> darkest(columns);
        for (int y = from; y < to; ++y) {
            std::fill(darkest.begin(), darkest.end(), 0);
            for (const QPoint &place : places) {
                const uchar *row = ink.constScanLine(std::clamp(y + place.y(), 0, height - 1));
                darkenFrom(row, place.x(), columns, darkest.data());
            }
            auto *out = reinterpret_cast<quint32 *>(bits + y * stride);
            // White goes into the lower three bytes; the top one stays as it is.
            for (int x = 0; x < columns; ++x)
                out[x] |= darkest[x] > half ? 0x00ffffffu : 0;
        }
    });
}

void draw(QImage &colors, const QImage &ink, int gray)
{
    std::array<uchar, 256> limits; // the lightest colour that the ink leaves
    // With a `gray` of 0, ink of 100 leaves at most 155; full ink leaves `gray` itself.
    for (int v = 0; v < 256; ++v)
        limits[v] = uchar(255 - v * (255 - gray) / 255.0 + 0.5);
    parallelRows(colors, [&, width = ink.width()](int y, uchar *row) {
        const uchar *from = ink.constScanLine(y);
        // Taking the smaller value can only darken, and the same ink drawn twice gets no darker
        // than once. The fourth byte of a pixel stays.
        for (int x = 0; x < width; ++x)
            if (from[x])
                for (int c = 0; c < 3; ++c)
                    row[4 * x + c] = std::min(row[4 * x + c], limits[from[x]]);
    });
}

} // namespace ink
