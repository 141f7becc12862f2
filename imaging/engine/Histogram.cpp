/*
 * Counts how often each of 256 levels occurs in a page or a layer, derives figures such as mean
 * and median from the counts, and finds the smallest turned rectangle around white pixels.
 * pageHistogram and layerHistogram choose what is composed and which area; histogramOf picks the
 * reduced picture, cuts it along the tile grid and lets parallelFor run count on the parts. Each
 * part has its own Histogram, and these are added up after the workers are done, so counting needs
 * no lock. The figures read the finished levels and give 0 when nothing was counted.
 */
#include "imaging/engine/Histogram.h"

#include "imaging/Parallel.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/PagePixels.h"

#include <cmath>

namespace engine {

using EngineError::NoSuchObject;

namespace {

constexpr qint64 enoughPixels = 256000;

// One strip of pixels into the counts.
void count(const QImage &image, const QImage &selected, bool color, Histogram &into)
{
    const bool deep = image.format() == QImage::Format_RGBA64,
               argb = image.format() == QImage::Format_ARGB32_Premultiplied;
    const bool single = image.format() == QImage::Format_Grayscale8;
    const int width = image.width();
    for (int y = 0; y < image.height(); ++y) {
        const uchar *row = image.constScanLine(y), *chosen = selected.isNull() ? nullptr : selected.constScanLine(y);
        for (int x = 0; x < width; ++x) {
            if (chosen && chosen[x] < 128)
                continue;
            int r, g, b, a = 255;
            if (single) {
                ++into.levels[0][255 - row[x]]; // a mask's white is selected
                continue;
            }
            // 16-bit levels are cut to their high byte, so 0x80ff counts as 128. Alpha keeps its
            // full value, since it is only compared with zero.
            if (deep) {
                const auto *p = reinterpret_cast<const quint16 *>(row) + 4 * x;
                r = p[0] >> 8, g = p[1] >> 8, b = p[2] >> 8, a = p[3];
            } else if (argb) {
                // Premultiplied colours are darkened by their alpha and would land on levels that
                // are too low: a stored 64 with alpha 128 stands for about 128.
                const QRgb p = qUnpremultiply(reinterpret_cast<const QRgb *>(row)[x]);
                r = qRed(p), g = qGreen(p), b = qBlue(p), a = qAlpha(p);
            } else {
                const uchar *p = row + 4 * x;
                r = p[0], g = p[1], b = p[2], a = p[3];
            }
            // A fully transparent pixel has no visible colour. Leaving it out means that sum() can
            // be less than the number of pixels in the area.
            if (a == 0)
                continue;
            // The weights add up to 1000 and the 500 rounds, so white stays 255 and pure red gives
            // (76245 + 500) / 1000 = 76.
            ++into.levels[0][color ? (299 * r + 587 * g + 114 * b + 500) / 1000 : r];
            if (color)
                ++into.levels[1][r], ++into.levels[2][g], ++into.levels[3][b];
        }
    }
}

// Gives the selection at the scale of the counted picture, or a null image when there is none,
// which count takes as "everything". In a reduced picture one sample near the middle of each block
// decides: at level 3 a block is 4 pixels wide and half is 2, so pixel (5, 1) of the area reads
// the selection at (22, 6).
QImage selectedOf(const Page &page, const QRect &area, int level)
{
    if (!page.selected)
        return {};
    if (level == 1)
        return selectedArea(page, area);
    const QImage whole = selectedArea(page,
                                      QRect(area.topLeft() * (1 << (level - 1)), area.size() * (1 << (level - 1))));
    QImage reduced(area.size(), QImage::Format_Grayscale8);
    const int half = (1 << (level - 1)) / 2;
    for (int y = 0; y < reduced.height(); ++y)
        for (int x = 0; x < reduced.width(); ++x)
            reduced.scanLine(y)[x] = whole.constScanLine((y << (level - 1)) + half)[(x << (level - 1)) + half];
    return reduced;
}

Result<Histogram> histogramOf(ViewCache &cache, const Page &page, const ComposeStack &stack,
                              const ViewCache::Source &source, QRect area, bool useCache, const Progress &progress)
{
    Histogram result;
    result.area = area &= page.rect();
    const bool mask = stack.items.size() == 1 && stack.items.first().layer->isMask();
    if (area.isEmpty())
        return Error(EngineError::EmptyArea);
    if (page.content == Content::Mono && !mask)
        return Error(EngineError::FilterColorMode);
    const bool color = !mask && page.content != Content::Gray;
    result.channels = color ? 4 : 1;
    // Level n is reduced by n - 1 halvings, so the test looks at the size of the next level. For
    // 4000 x 3000 pixels, 2000 x 1500 and 1000 x 750 pass but 500 x 375 = 187,500 does not: level
    // 3 is counted, with 750,000 pixels.
    while (useCache && qint64(area.width() >> result.cacheLevel) * (area.height() >> result.cacheLevel) >= enoughPixels)
        ++result.cacheLevel;
    const int level = result.cacheLevel, shift = level - 1;
    const QRect counted(area.left() >> shift, area.top() >> shift, std::max(1, area.width() >> shift),
                        std::max(1, area.height() >> shift));
    const QRect tiles(QPoint(counted.left() / Tiles::Side, counted.top() / Tiles::Side),
                      QPoint(counted.right() / Tiles::Side, counted.bottom() / Tiles::Side));
    const PixelType type = page.hasLayers() ? page.pixelType() : PixelType::Rgba8;
    std::vector<Histogram> parts(qsizetype(tiles.width()) * tiles.height());
    const bool whole = parallelFor(
        int(parts.size()),
        [&](int i) {
            const int column = tiles.left() + i % tiles.width(), row = tiles.top() + i / tiles.width();
            // Parts follow the grid of the cached tiles, so that one worker needs one tile; those
            // at the border are cut to what is counted.
            const QRect part = QRect(column * Tiles::Side, row * Tiles::Side, Tiles::Side, Tiles::Side) & counted;
            QImage pixels;
            if (mask)
                pixels = maskArea(*stack.items.first().layer, part);
            else if (level == 1)
                pixels = composeImage(stack, part, type);
            else
                pixels = cache.tile(source, level, column, row)
                             .copy(part.translated(-column * Tiles::Side, -row * Tiles::Side));
            count(pixels, selectedOf(page, part, mask ? 1 : level), color, parts[i]);
        },
        progress);
    // After a cancel some parts may not have been counted, so no partial sum is handed out.
    if (!whole)
        return ErrorCode::Cancelled;
    for (const Histogram &part : parts)
        for (int c = 0; c < 4; ++c)
            for (int v = 0; v < 256; ++v)
                result.levels[c][v] += part.levels[c][v];
    return result;
}

} // namespace

quint64 Histogram::sum(int channel) const
{
    quint64 all = 0;
    for (const quint64 n : levels[channel])
        all += n;
    return all;
}

quint64 Histogram::maxFreq(int channel) const
{
    return *std::ranges::max_element(levels[channel]);
}

double Histogram::mean(int channel) const
{
    double all = 0;
    for (int v = 0; v < 256; ++v)
        all += double(levels[channel][v]) * v;
    return sum(channel) ? all / double(sum(channel)) : 0;
}

double Histogram::deviation(int channel) const
{
    const double middle = mean(channel);
    double all = 0;
    for (int v = 0; v < 256; ++v)
        all += double(levels[channel][v]) * (v - middle) * (v - middle);
    return sum(channel) ? std::sqrt(all / double(sum(channel))) : 0;
}

// The first level at which at least half of the pixels are passed. For an even count this is the
// lower of the two middle ones: one pixel at 10 and one at 20 give 10.
int Histogram::median(int channel) const
{
    const quint64 all = sum(channel);
    quint64 passed = 0;
    for (int v = 0; v < 256; ++v)
        if ((passed += levels[channel][v]) * 2 >= all && all)
            return v;
    return 0;
}

// Without any pixels the result is {0, 0}, the same as when only level 0 occurs; sum() tells the
// two apart.
std::pair<int, int> Histogram::occupied(int channel) const
{
    const auto &list = levels[channel];
    const auto some = [](quint64 n) { return n > 0; };
    const auto first = std::ranges::find_if(list, some);
    if (first == list.end())
        return {0, 0};
    return {int(first - list.begin()), 255 - int(std::find_if(list.rbegin(), list.rend(), some) - list.rbegin())};
}

Result<Histogram> pageHistogram(ViewCache &cache, const Page &page, bool useCache, const Progress &progress)
{
    return histogramOf(cache, page, visibleStack(page), pageSource(page), page.rect(), useCache, progress);
}

// The layer is composed alone, in a stack of one item, and its placement is clipped to the page
// later. Masks are read directly from their pixels, hence never from the cache.
Result<Histogram> layerHistogram(ViewCache &cache, const Page &page, const Layer &layer, bool useCache,
                                 const Progress &progress)
{
    const ComposeStack only{{{&layer, nullptr}}, nullptr, &page};
    return histogramOf(cache, page, only, layerSource(page, layer), layer.placement(), useCache && !layer.isMask(),
                       progress);
}

// Returns the corners in order around the rectangle, rounded to whole coordinates, or four times
// (0, 0) when nothing is white. Builds the convex hull of the white pixels, then tries a rectangle
// along each of its sides.
std::array<QPoint, 4> enclosingRectangle(const QImage &white)
{
    // The outermost pixels of each row are enough; their corners count.
    std::vector<QPoint> points;
    for (int y = 0; y < white.height(); ++y) {
        const uchar *row = white.constScanLine(y), *end = row + white.width();
        const auto lit = [](uchar v) { return v >= 128; };
        const uchar *first = std::find_if(row, end, lit);
        if (first == end)
            continue;
        // The right edge lies one past the last white pixel, since pixels count as squares: with
        // white at 3 to 5 in a width of 10, four are skipped from the end and right is 6.
        const int left = int(first - row), right = white.width() - int(std::find_if(std::reverse_iterator(end),
                                                                                    std::reverse_iterator(row), lit) -
                                                                       std::reverse_iterator(end));
        for (const int x : {left, right})
            points.insert(points.end(), {QPoint(x, y), QPoint(x, y + 1)});
    }
    if (points.empty())
        return {};
    const auto cross = [](QPoint a, QPoint b, QPoint c) {
        return qint64(b.x() - a.x()) * (c.y() - a.y()) - qint64(b.y() - a.y()) * (c.x() - a.x());
    };
    std::ranges::sort(points, [](QPoint a, QPoint b) { return std::pair(a.x(), a.y()) < std::pair(b.x(), b.y()); });
    std::vector<QPoint> hull;
    // The first pass over the sorted points makes one half of the hull and the second, in reverse
    // order, the other. The last point of each half starts the next one, so it is taken off.
    for (int side = 0; side < 2; ++side) {
        const size_t start = hull.size();
        for (const QPoint p : points) {
            // Zero is removed too: it means points in a line or the duplicates that neighbouring
            // rows share. No hull side can then have length 0, by which it is divided below.
            while (hull.size() >= start + 2 && cross(hull[hull.size() - 2], hull.back(), p) <= 0)
                hull.pop_back();
            hull.push_back(p);
        }
        hull.pop_back();
        std::ranges::reverse(points);
    }
    // One side of the smallest rectangle lies on a side of the hull.
    double least = std::numeric_limits<double>::max();
    std::array<QPoint, 4> best{};
    for (size_t i = 0; i < hull.size(); ++i) {
        const QPointF side = hull[(i + 1) % hull.size()] - hull[i];
        const double length = std::hypot(side.x(), side.y());
        const QPointF along = side / length, across(-along.y(), along.x());
        double low[2] = {1e18, 1e18}, high[2] = {-1e18, -1e18};
        for (const QPoint p : hull) {
            const double v[2] = {QPointF::dotProduct(p, along), QPointF::dotProduct(p, across)};
            for (int k = 0; k < 2; ++k)
                low[k] = std::min(low[k], v[k]), high[k] = std::max(high[k], v[k]);
        }
        const double area = (high[0] - low[0]) * (high[1] - low[1]);
        // The small margin keeps the first of equally good rectangles, whatever the rounding
        // errors.
        if (area < least - 1e-6) {
            least = area;
            const auto corner = [&](double a, double b) { return (along * a + across * b).toPoint(); };
            best = {corner(low[0], low[1]), corner(high[0], low[1]), corner(high[0], high[1]), corner(low[0], high[1])};
        }
    }
    return best;
}

} // namespace engine
