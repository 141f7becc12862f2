/*
 * Smooths a picture while keeping its borders, with work for each pixel that hardly grows with the
 * radius. addRow() keeps running sums for each column over radius + 1 rows, sumSquares() slides
 * along them to get the spread and mean of each square, and pickCalmest() chooses among four
 * squares for each pixel. Rows are handled in runs, each with sums of its own. Pixels are read as
 * four bytes, red first and opacity last, and squares that reach over the picture's edge repeat
 * its outermost pixels.
 */
#include "imaging/filters/Simplify.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"

namespace {

// Sums over the rows of a square, one for each column: of the colours, of the lightness and of its square.
struct Columns
{
    std::vector<qint32> red, green, blue, gray;
    // A square of lightness can reach 255000 * 255000, about 6.5e10, too much for 32 bits. These
    // are whole numbers, which a double holds exactly up to 2^53, so rows can be taken off again
    // without a remainder.
    std::vector<double> square;
    explicit Columns(int count) : red(count), green(count), blue(count), gray(count), square(count) {}
};

Hot void addRow(const uchar *row, int sign, int width, qint32 *red, qint32 *green, qint32 *blue, qint32 *gray,
                double *square)
{
    for (int x = 0; x < width; ++x) {
        const qint32 r = row[4 * x], g = row[4 * x + 1], b = row[4 * x + 2], light = 299 * r + 587 * g + 114 * b;
        red[x] += sign * r;
        green[x] += sign * g;
        blue[x] += sign * b;
        gray[x] += sign * light;
        square[x] += sign * (double(light) * light);
    }
}

// The squares of one row: how lively they are, and their mean colours.
struct Squares
{
    std::vector<double> spread;
    std::vector<quint32> color;
};

// Square i takes the columns i - side + 1 to i, counted so that the first pixel's column is `side` - 1.
void sumSquares(const Columns &columns, int width, int side, Squares &to)
{
    const double count = double(side) * side;
    const float share = 1 / float(count);
    const int last = width - 1;
    qint64 red = 0, green = 0, blue = 0, gray = 0;
    double square = 0;
    const auto add = [&](int x, int sign) {
        x = std::clamp(x, 0, last);
        red += sign * columns.red[x], green += sign * columns.green[x], blue += sign * columns.blue[x];
        gray += sign * columns.gray[x], square += sign * columns.square[x];
    };
    // The first square ends at column 0, so the columns left of it are added beforehand; all of
    // them are column 0 repeated.
    for (int x = 1 - side; x < 0; ++x)
        add(x, 1);
    for (int i = 0; i < width + side - 1; ++i) {
        add(i, 1);
        // This is the variance times count squared. All squares have the same count, so their
        // order is right without a division.
        to.spread[i] = square * count - double(gray) * double(gray);
        const auto mean = [share](qint64 sum) { return quint32(float(sum) * share + 0.5f); };
        to.color[i] = mean(red) | mean(green) << 8 | mean(blue) << 16;
        add(i - side + 1, -1);
    }
}

Hot void pickCalmest(const double *const spreads[4], const quint32 *const colors[4], const quint32 *old, int width,
                     quint32 *to)
{
    for (int x = 0; x < width; ++x) {
        double calmest = spreads[0][x];
        quint32 color = colors[0][x];
        for (int i = 1; i < 4; ++i) {
            // On a tie the earlier square stays, the upper left one first.
            const bool calmer = spreads[i][x] < calmest;
            calmest = calmer ? spreads[i][x] : calmest;
            color = calmer ? colors[i][x] : color;
        }
        to[x] = color | (old[x] & 0xff000000u);
    }
}

} // namespace

QImage simplified(const QImage &image, int radius)
{
    const int width = image.width(), height = image.height(), side = radius + 1;
    QImage result(image.size(), image.format());
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelRuns(height, std::max(64, 4 * side), [&](int from, int to) {
        Columns columns(width);
        // Rows of squares, by their lowest row: a pixel needs those that end at it and those that begin at it.
        std::vector<Squares> kept(side, {std::vector<double>(width + radius), std::vector<quint32>(width + radius)});
        const auto add = [&](int y, int sign) {
            addRow(image.constScanLine(std::clamp(y, 0, height - 1)), sign, width, columns.red.data(),
                   columns.green.data(), columns.blue.data(), columns.gray.data(), columns.square.data());
        };
        // The sums must hold radius rows before the first square can be finished; each run gathers
        // them anew.
        for (int y = from - radius; y < from; ++y)
            add(y, 1);
        for (int lowest = from; lowest < to + radius; ++lowest) {
            add(lowest, 1);
            sumSquares(columns, width, side, kept[lowest % side]);
            add(lowest - radius, -1);
            const int y = lowest - radius;
            if (y < from)
                continue;
            // The kept rows form a ring. With radius 2, row y = 10 is written when lowest is 12:
            // slot 10 % 3 = 1 has rows 8 to 10, slot 12 % 3 = 0 has rows 10 to 12.
            const Squares &above = kept[y % side], &below = kept[lowest % side];
            // Square x ends at column x and square x + radius begins there, so the shifted
            // pointers give the right-hand squares at the same index.
            const double *const spreads[] = {above.spread.data(), above.spread.data() + radius, below.spread.data(),
                                             below.spread.data() + radius};
            const quint32 *const colors[] = {above.color.data(), above.color.data() + radius, below.color.data(),
                                             below.color.data() + radius};
            pickCalmest(spreads, colors, reinterpret_cast<const quint32 *>(image.constScanLine(y)), width,
                        reinterpret_cast<quint32 *>(bits + y * stride));
        }
    });
    return result;
}
