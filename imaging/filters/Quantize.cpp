/*
 * Reduces a picture to numbers into a small palette, or to black and white. For a palette, the
 * pixels are counted in coarse colour cells, the cells are split into boxes by median cut, and
 * each box gives its mean as one colour. quantized then finds a palette number for each pixel and,
 * with dithering, hands the error on to neighbours not yet visited. twoColors works alike with a
 * fixed palette and a single grey value. Since errors are carried along, dithered rows and pixels
 * must be worked in order, not in parallel.
 */
#include "imaging/filters/Quantize.h"

#include "imaging/Parallel.h"

#include <algorithm>
#include <array>

namespace {

struct Cell
{
    quint32 count = 0;
    // 64 bits, because about 16.8 million pixels of value 255 would already fill 32.
    quint64 sum[3] = {};
};

// Colours in cells of 32 × 32 × 32, cut in halves at the longest side until there are as many boxes as wanted.
struct Box
{
    std::vector<int> cells;
    quint64 count = 0;
    int axis = 0, extent = 0;
};

// Axis 0 is red, 1 green and 2 blue, with five bits each: cell 25990 is red 25, green 12, blue 6.
int coordinate(int cell, int axis)
{
    return cell >> (10 - 5 * axis) & 31;
}

Box boxOf(std::vector<int> cells, const std::vector<Cell> &all)
{
    Box box{std::move(cells)};
    for (int axis = 0; axis < 3; ++axis) {
        int low = 31, high = 0;
        for (const int cell : box.cells)
            low = std::min(low, coordinate(cell, axis)), high = std::max(high, coordinate(cell, axis));
        // Strictly longer, so on a tie the earlier axis stays.
        if (high - low > box.extent || axis == 0)
            box.extent = high - low, box.axis = axis;
    }
    for (const int cell : box.cells)
        box.count += all[cell].count;
    return box;
}

QList<QRgb> paletteFor(const QImage &image, int colors)
{
    std::vector<Cell> cells(32768);
    for (int y = 0; y < image.height(); ++y) {
        const auto *row = reinterpret_cast<const QRgb *>(image.constScanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int r = qRed(row[x]), g = qGreen(row[x]), b = qBlue(row[x]);
            Cell &cell = cells[(r >> 3) << 10 | (g >> 3) << 5 | b >> 3];
            ++cell.count;
            cell.sum[0] += r, cell.sum[1] += g, cell.sum[2] += b;
        }
    }
    std::vector<int> used;
    for (int i = 0; i < 32768; ++i)
        if (cells[i].count)
            used.push_back(i);
    std::vector<Box> boxes{boxOf(std::move(used), cells)};
    while (int(boxes.size()) < colors) {
        // The longest side times the root of the pixel count, so a wide box with few pixels may
        // wait behind a narrower, fuller one: extent 10 with 100 pixels scores 100, extent 4 with
        // 2500 scores 200.
        const auto widest = std::ranges::max_element(boxes, [](const Box &a, const Box &b) {
            return double(a.extent) * std::sqrt(double(a.count)) < double(b.extent) * std::sqrt(double(b.count));
        });
        // Extent 0 means a single cell. When even the best box is one, nothing can be cut any more
        // and the palette stays shorter than asked for.
        if (widest->extent == 0)
            break;
        Box box = std::move(*widest);
        std::ranges::stable_sort(box.cells,
                                 [&](int a, int b) { return coordinate(a, box.axis) < coordinate(b, box.axis); });
        quint64 half = 0;
        size_t cut = 0;
        // Stops at the cell that brings the sum to half of the box's pixels; this cell goes to the
        // first part. The clamp leaves at least one cell for the second: with counts 1, 1, 1, 5
        // the cut falls at 3, not 4.
        while (cut < box.cells.size() - 1 && (half += cells[box.cells[cut]].count) * 2 < box.count)
            ++cut;
        cut = std::clamp<size_t>(cut + 1, 1, box.cells.size() - 1);
        *widest = boxOf({box.cells.begin(), box.cells.begin() + cut}, cells);
        // Comes last, since growing the vector invalidates widest.
        boxes.push_back(boxOf({box.cells.begin() + cut, box.cells.end()}, cells));
    }
    QList<QRgb> palette;
    for (const Box &box : boxes) {
        quint64 sum[3] = {};
        for (const int cell : box.cells)
            for (int c = 0; c < 3; ++c)
                sum[c] += cells[cell].sum[c];
        const quint64 n = std::max<quint64>(box.count, 1);
        palette.append(qRgb(int((sum[0] + n / 2) / n), int((sum[1] + n / 2) / n), int((sum[2] + n / 2) / n)));
    }
    return palette;
}

// Squared distance in which green weighs most and blue least; it is at most 650250, well within
// int. Of equal distances the first entry wins.
int nearestOf(const QList<QRgb> &palette, int r, int g, int b)
{
    int best = 0, least = INT_MAX;
    for (int i = 0; i < palette.size(); ++i) {
        const int dr = qRed(palette[i]) - r, dg = qGreen(palette[i]) - g, db = qBlue(palette[i]) - b;
        const int distance = 3 * dr * dr + 6 * dg * dg + db * db;
        if (distance < least)
            least = distance, best = i;
    }
    return best;
}

} // namespace

int Indexed::nearest(QRgb color) const
{
    return nearestOf(palette, qRed(color), qGreen(color), qBlue(color));
}

Indexed quantized(const QImage &original, int colors, bool dither)
{
    const QImage image = original.convertToFormat(QImage::Format_RGB32);
    Indexed result{QImage(image.size(), QImage::Format_Grayscale8), paletteFor(image, colors)};
    std::vector<qint16> known(32768, -1); // the nearest colour of a cell
    // Errors in sixteenths, for this row and the next. Slot x + 1 belongs to pixel x; the spare
    // slots at both ends take what falls outside the picture.
    std::vector<std::array<int, 3>> error(image.width() + 2), next(image.width() + 2);
    for (int y = 0; y < image.height(); ++y) {
        const auto *row = reinterpret_cast<const QRgb *>(image.constScanLine(y));
        uchar *out = result.index.scanLine(y);
        std::fill(next.begin(), next.end(), std::array<int, 3>{});
        for (int x = 0; x < image.width(); ++x) {
            int value[3] = {qRed(row[x]), qGreen(row[x]), qBlue(row[x])};
            if (dither)
                for (int c = 0; c < 3; ++c)
                    value[c] = std::clamp(value[c] + error[x + 1][c] / 16, 0, 255);
            // The palette is searched once per cell, for the cell's middle: reds from 200 to 207
            // all count as 204, so the answer does not depend on which pixel came first.
            qint16 &index = known[(value[0] >> 3) << 10 | (value[1] >> 3) << 5 | value[2] >> 3];
            if (index < 0)
                index = qint16(
                    nearestOf(result.palette, (value[0] & ~7) + 4, (value[1] & ~7) + 4, (value[2] & ~7) + 4));
            // One byte per number, so the palette must not exceed 256 colours.
            out[x] = uchar(index);
            if (!dither)
                continue;
            const QRgb chosen = result.palette[index];
            // Floyd-Steinberg: an error of 10 puts 70 to the right and 30, 50 and 10 below, 160
            // sixteenths in all. What the clamp cut off is not passed on.
            const int off[3] = {value[0] - qRed(chosen), value[1] - qGreen(chosen), value[2] - qBlue(chosen)};
            for (int c = 0; c < 3; ++c) {
                error[x + 2][c] += off[c] * 7;
                next[x][c] += off[c] * 3;
                next[x + 1][c] += off[c] * 5;
                next[x + 2][c] += off[c];
            }
        }
        std::swap(error, next);
    }
    return result;
}

Indexed twoColors(const QImage &original, std::optional<int> threshold)
{
    const QImage image = original.convertToFormat(QImage::Format_RGB32);
    Indexed result{QImage(image.size(), QImage::Format_Grayscale8), {0xff000000, 0xffffffff}};
    std::vector<int> error(image.width() + 2), next(image.width() + 2);
    for (int y = 0; y < image.height(); ++y) {
        const auto *row = reinterpret_cast<const QRgb *>(image.constScanLine(y));
        uchar *out = result.index.scanLine(y);
        std::fill(next.begin(), next.end(), 0);
        for (int x = 0; x < image.width(); ++x) {
            const int gray = (299 * qRed(row[x]) + 587 * qGreen(row[x]) + 114 * qBlue(row[x]) + 500) / 1000;
            if (threshold) {
                out[x] = gray >= *threshold;
                continue;
            }
            // With two neighbours of grey 100, the first turns black and passes on 700 sixteenths;
            // the second becomes 143 and turns white.
            const int value = gray + error[x + 1] / 16;
            out[x] = value >= 128;
            const int off = value - (out[x] ? 255 : 0);
            error[x + 2] += off * 7;
            next[x] += off * 3;
            next[x + 1] += off * 5;
            next[x + 2] += off;
        }
        std::swap(error, next);
    }
    return result;
}
