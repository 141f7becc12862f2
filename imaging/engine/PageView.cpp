/*
 * Turns layers into the pixels that a view or a thumbnail shows. A Source renders areas at full
 * size and stamps them; ViewCache builds tiles from it in levels, where level 1 is full size and
 * each further one halves the one before. sampledArea picks the level for a zoom, gathers the
 * tiles it meets and resamples them, and viewImage and thumbnail then pick channels and lay the
 * picture over the checker. The tiles are shared between threads under the cache's lock, while
 * rendering runs outside it. Mask and layer sources point at their layers, which must outlive
 * them.
 */
#include "imaging/engine/PageView.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/Pixels.h"

#include <cmath>

namespace engine {

// Rounds up, also below zero, where the division already cuts towards zero. It pairs with
// pixelOffset: pixel p fills the zoomed positions from zoomedOffset(p) up to but without
// zoomedOffset(p + 1). At 150 %, pixel 1 starts at 2, and pixelOffset gives 0 for position 1 and 1
// for position 2.
int zoomedOffset(int pixel, Zoom zoom)
{
    const qint64 product = qint64(pixel) * zoom;
    return int(product >= 0 ? (product + FullSize - 1) / FullSize : -(-product / FullSize));
}

// Rounds down, also below zero, so that positions left of the page never land on pixel 0. The zoom
// must not be 0.
int pixelOffset(int zoomed, Zoom zoom)
{
    const qint64 product = qint64(zoomed) * FullSize;
    return int(product >= 0 ? product / zoom : -((-product + zoom - 1) / zoom));
}

double pixelOffsetExact(int zoomed, Zoom zoom)
{
    return double(zoomed) * FullSize / zoom;
}

// At least 1 x 1, so that even an empty size gives something to draw.
QSize zoomedSize(QSize size, Zoom zoom)
{
    return {std::max(1, zoomedOffset(size.width(), zoom)), std::max(1, zoomedOffset(size.height(), zoom))};
}

// The smallest level that still has at least as many pixels as the zoom needs, so that sampling
// never has to enlarge a reduced level. At 30 %, level 2 (50 %) is taken, as level 3 (25 %) would
// be too small. It ends at 16.
int levelFor(Zoom zoom)
{
    int level = 1;
    while (level < 16 && FullSize >> level >= zoom)
        ++level;
    return level;
}

// The cache counts its costs in KiB, as they are int; tile() must give its costs in the same unit.
ViewCache::ViewCache(qint64 bytes) : m_tiles(int(bytes >> 10)) {}

// Rounds up, so that a rest at the edge keeps a pixel of its own: 1001 pixels are 251 at level 3.
// Halving step by step with rounding up gives the same, which lets tile() build a level from the
// one before.
QSize ViewCache::sizeAt(QSize size, int level)
{
    const int round = (1 << (level - 1)) - 1;
    return {(size.width() + round) >> (level - 1), (size.height() + round) >> (level - 1)};
}

void ViewCache::clear()
{
    QMutexLocker lock(&m_lock);
    m_tiles.clear();
}

// At an odd edge the last column and row count twice.
static void halve(const QImage &from, QImage &to, QPoint at)
{
    const int width = from.width() / 2, height = (from.height() + 1) / 2;
    for (int y = 0; y < height; ++y) {
        const uchar *upper = from.constScanLine(2 * y),
                    *lower = from.constScanLine(std::min(2 * y + 1, from.height() - 1));
        uchar *line = to.scanLine(at.y() + y) + at.x() * 4;
        pixels::halveRow(PixelType::Rgba8, upper, lower, line, width);
        // halveRow did the whole pairs; the single column left over has no right neighbour, so
        // only its two rows are averaged.
        if (from.width() % 2)
            for (int c = 0; c < 4; ++c)
                line[4 * width + c] = (upper[8 * width + c] + lower[8 * width + c] + 1) / 2;
    }
}

// Column and row count tiles of the given level. Beyond the picture the result is null; at its
// right and lower edge a tile is smaller than Side. A missing tile is made from the four below it,
// down to full size.
QImage ViewCache::tile(const Source &source, int level, int column, int row)
{
    const QSize size = sizeAt(source.size, level);
    const QRect here = QRect(column * Tiles::Side, row * Tiles::Side, Tiles::Side, Tiles::Side) & QRect(QPoint(), size);
    if (here.isEmpty())
        return {};
    // The full-size pixels that this tile shows. The clip is needed because the level's size was
    // rounded up.
    const QRect area = QRect(here.topLeft() * (1 << (level - 1)), here.size() * (1 << (level - 1))) &
                       QRect(QPoint(), source.size);
    // The key has no position and no source, so equal stamps must mean equal pixels. A change to
    // the page needs no clearing here: it gives a new stamp, and old tiles fall out when room is
    // needed.
    const Key key{source.stamp(area), level};
    {
        QMutexLocker lock(&m_lock);
        // Copied while the lock is held, since another thread's insert may delete the cached
        // object. The lock is then let go for the rendering, so two threads may make the same
        // tile; the later insert replaces the earlier.
        if (const QImage *found = m_tiles.object(key))
            return *found;
    }
    QImage made(here.size(), QImage::Format_ARGB32_Premultiplied);
    if (level == 1) {
        source.render(area, made.bits(), made.bytesPerLine());
    } else {
        QImage parts[4];
        // Each call writes its own entry of parts, so the four can run at once without a lock.
        const auto make = [&](int i) { parts[i] = tile(source, level - 1, 2 * column + i % 2, 2 * row + i / 2); };
        if (level > 2) {
            parallelFor(4, make);
        } else { // full size is not kept for a reduced view: composing four tiles again costs less than the memory
            for (int i = 0; i < 4; ++i) {
                const QPoint at = (QPoint(2 * column, 2 * row) + QPoint(i % 2, i / 2)) * Tiles::Side;
                const QRect part = QRect(at, QSize(Tiles::Side, Tiles::Side)) & QRect(QPoint(), source.size);
                if (part.isEmpty())
                    continue;
                parts[i] = QImage(part.size(), made.format());
                source.render(part, parts[i].bits(), parts[i].bytesPerLine());
            }
        }
        // Each part fills its quarter of the new tile. Parts beyond the edge are null, and the
        // tile was cut there too, so no pixel stays unset.
        for (int i = 0; i < 4; ++i)
            if (!parts[i].isNull())
                halve(parts[i], made, QPoint(i % 2, i / 2) * (Tiles::Side / 2));
    }
    if (level - 1 > m_levels)
        return made;
    QMutexLocker lock(&m_lock);
    // One is added so that no tile costs nothing. The cache deletes at once an object that costs
    // more than its whole limit, which is why the caller gets made and not the cached object.
    m_tiles.insert(key, new QImage(made), int(made.sizeInBytes() >> 10) + 1);
    return made;
}

// Swaps the first and third byte of each pixel in place, from the order compose writes to that of
// QImage's 32-bit formats on little-endian machines.
static void toArgb(uchar *rgba, qsizetype stride, QSize size)
{
    for (int y = 0; y < size.height(); ++y, rgba += stride)
        for (int x = 0; x < size.width(); ++x)
            std::swap(rgba[4 * x], rgba[4 * x + 2]);
}

static ViewCache::Source sourceOf(QSize size, const ComposeStack &items)
{
    // Both functions share one copy of the stack, so stamp and pixels come from the same items,
    // and copying the Source stays cheap.
    const auto stack = std::make_shared<ComposeStack>(items);
    return {size, [stack](const QRect &area) { return composeStamp(*stack, area); },
            [stack](const QRect &area, uchar *argb, qsizetype stride) {
                compose(*stack, area, PixelType::Rgba8, true, argb, stride);
                toArgb(argb, stride, area.size());
            }};
}

ViewCache::Source pageSource(const Page &page)
{
    return sourceOf(page.size, visibleStack(page));
}

// The layer alone, yet in the size of the page, so that it shows where it lies there.
ViewCache::Source layerSource(const Page &page, const Layer &layer)
{
    return sourceOf(page.size, {{{&layer, nullptr}}, nullptr, &page});
}

ViewCache::Source maskSource(const Page &page, const Layer &mask)
{
    ComposeStack only;
    only.items = {{&mask, nullptr}};
    // The stamp is inverted because tiles are found by stamp and level alone: else the gray
    // picture of a mask could be mistaken for the composed pixels of the same layer.
    return {page.size, [only](const QRect &area) { return ~composeStamp(only, area); },
            [&mask](const QRect &area, uchar *argb, qsizetype stride) {
                const QImage hidden = maskArea(mask, area);
                for (int y = 0; y < area.height(); ++y)
                    for (int x = 0; x < area.width(); ++x) {
                        // Mask values come out inverted: 0 becomes white and 255 black. tint()
                        // turns them back.
                        const int v = 255 - hidden.constScanLine(y)[x];
                        reinterpret_cast<QRgb *>(argb + y * stride)[x] = qRgb(v, v, v);
                    }
            }};
}

namespace {

// Where the pixels of one direction come from: two neighbours and the weight of the second in 1/256.
struct Taps
{
    std::vector<int> first, weight;
};

// Finds the taps for count zoomed positions starting at from, kept within 0 to limit - 1. They
// never descend, so the first and last give the range of pixels needed.
Taps tapsFor(int from, int count, Zoom zoom, int level, int limit, bool smooth)
{
    Taps taps{std::vector<int>(count), std::vector<int>(count)};
    const double step = double(FullSize) / zoom / (1 << (level - 1));
    for (int i = 0; i < count; ++i) {
        if (smooth) {
            // Matches the centres of pixels, not their corners. At 75 % a step is 1.333: position
            // 0 lies at 0.167, so pixel 0 with weight 43 for its neighbour; position 1 lies at
            // 1.5, so pixel 1 with weight 128.
            const double at = std::clamp((from + i + 0.5) * step - 0.5, 0.0, limit - 1.0);
            taps.first[i] = int(at);
            taps.weight[i] = int((at - int(at)) * 256 + 0.5);
        } else {
            taps.first[i] = std::clamp(pixelOffset(from + i, zoom), 0, limit - 1);
        }
    }
    return taps;
}

// Mixes two channels per multiplication, each in 16 bits of its own, so a weight of 0 to 256
// cannot spill into the neighbour. Adding 0x80 rounds: 10 and 20 at weight 64 give 3328 >> 8 = 13.
AlwaysInline quint32 mix(quint32 a, quint32 b, int weight)
{
    const quint32 rest = 256 - weight;
    const quint32 rb = ((a & 0xff00ff) * rest + (b & 0xff00ff) * weight + 0x800080) >> 8 & 0xff00ff;
    const quint32 ag = ((a >> 8 & 0xff00ff) * rest + (b >> 8 & 0xff00ff) * weight + 0x800080) & 0xff00ff00;
    return rb | ag;
}

Hot void sampleRow(const quint32 *from, const int *first, const int *weight, int last, quint32 *to, int count)
{
    // At the last pixel the second neighbour is the pixel itself, so nothing is read past the end
    // of the row.
    for (int i = 0; i < count; ++i)
        to[i] = mix(from[first[i]], from[first[i] + (first[i] < last)], weight[i]);
}

Hot void mixRows(const quint32 *upper, const quint32 *lower, int weight, quint32 *to, int count)
{
    for (int i = 0; i < count; ++i)
        to[i] = mix(upper[i], lower[i], weight);
}

} // namespace

// Wanted is in zoomed pixels and must not be empty, as the first and last taps are read. The
// picture returned has its size.
QImage sampledArea(ViewCache &cache, const ViewCache::Source &source, const QRect &wanted, Zoom zoom, Interpolation how)
{
    const int level = levelFor(zoom);
    const QSize size = ViewCache::sizeAt(source.size, level);
    // Where a level fits the zoom exactly (100 %, 50 %, 25 %), or enlarged pixels shall stay
    // squares, pixels are copied unmixed.
    const bool exact = zoom == FullSize >> (level - 1) || (zoom > FullSize && how == Interpolation::Pixels);
    Taps across = tapsFor(wanted.left(), wanted.width(), zoom, level, size.width(), !exact);
    Taps down = tapsFor(wanted.top(), wanted.height(), zoom, level, size.height(), !exact);
    // tapsFor gave full-size pixels here, but the reduced level has one pixel for each zoomed one,
    // so the position is the pixel.
    if (exact && level > 1) {
        for (int i = 0; i < wanted.width(); ++i)
            across.first[i] = std::clamp(wanted.left() + i, 0, size.width() - 1);
        for (int i = 0; i < wanted.height(); ++i)
            down.first[i] = std::clamp(wanted.top() + i, 0, size.height() - 1);
    }
    // One more pixel than the last tap, as smooth sampling reads its neighbour too.
    const int left = across.first.front(), right = std::min(across.first.back() + 1, size.width() - 1);
    const int top = down.first.front(), bottom = std::min(down.first.back() + 1, size.height() - 1);
    const QRect met(QPoint(left / Tiles::Side, top / Tiles::Side), QPoint(right / Tiles::Side, bottom / Tiles::Side));
    std::vector<QImage> tiles(qsizetype(met.width()) * met.height());
    parallelFor(int(tiles.size()), [&](int i) {
        tiles[i] = cache.tile(source, level, met.left() + i % met.width(), met.top() + i / met.width());
    });

    // Columns now count from the start of the gathered line; rows stay those of the level, since
    // row() finds tiles by them.
    for (int &x : across.first)
        x -= left;
    QImage result(wanted.size(), QImage::Format_ARGB32_Premultiplied);
    // Taken once before the threads start, so that they write to their own rows through a plain
    // pointer and none makes the image detach.
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelRuns(wanted.height(), 32, [&](int from, int to) {
        std::vector<quint32> line(right - left + 1),
            rows[2] = {std::vector<quint32>(wanted.width()), std::vector<quint32>(wanted.width())};
        int have[2] = {-1, -1};
        // Gives row y of the level, already sampled across. Neighbouring rows go to different
        // slots, so the upper one stays valid while the lower is fetched, and when enlarging, the
        // same pair serves several lines. Each run has its own buffers.
        const auto row = [&](int y) -> const quint32 * {
            const int slot = y % 2;
            if (have[slot] == y)
                return rows[slot].data();
            for (int column = met.left(); column <= met.right(); ++column) {
                const QImage &tile = tiles[(y / Tiles::Side - met.top()) * met.width() + column - met.left()];
                const int begin = std::max(left, column * Tiles::Side),
                          end = std::min(right + 1, column * Tiles::Side + tile.width());
                // Shifted back by the tile's start, so that the columns of the level index it
                // directly.
                const auto *pixels = reinterpret_cast<const quint32 *>(tile.constScanLine(y % Tiles::Side)) -
                                     column * Tiles::Side;
                std::copy(pixels + begin, pixels + end, line.begin() + (begin - left));
            }
            if (exact)
                for (int i = 0; i < wanted.width(); ++i)
                    rows[slot][i] = line[across.first[i]];
            else
                sampleRow(line.data(), across.first.data(), across.weight.data(), right - left, rows[slot].data(),
                          wanted.width());
            have[slot] = y;
            return rows[slot].data();
        };
        for (int y = from; y < to; ++y) {
            auto *out = reinterpret_cast<quint32 *>(bits + y * stride);
            const int first = down.first[y];
            const quint32 *upper = row(first);
            if (down.weight[y] == 0)
                std::copy_n(upper, wanted.width(), out);
            else
                mixRows(upper, row(std::min(first + 1, size.height() - 1)), down.weight[y], out, wanted.width());
        }
    });
    return result;
}

namespace {

// A single channel shows as gray; with several, those not shown become 0. Alpha stays, and as no
// value grows beyond it, the pixel remains validly premultiplied.
QRgb onlyChannels(QRgb pixel, ChannelFlags shown)
{
    const int values[3] = {qRed(pixel), qGreen(pixel), qBlue(pixel)}, alpha = qAlpha(pixel);
    if (std::ranges::count(shown, true) == 1) {
        const int v = values[std::ranges::find(shown, true) - shown.begin()];
        return qRgba(v, v, v, alpha);
    }
    return qRgba(shown[0] ? values[0] : 0, shown[1] ? values[1] : 0, shown[2] ? values[2] : 0, alpha);
}

// Lays the picture over the checker, which starts at origin.
void onChecker(QImage &image, QPoint origin, const ViewSettings &settings)
{
    const int cell = settings.checkerCell;
    const QRgb colors[2] = {settings.checker[0].rgb(), settings.checker[cell ? 1 : 0].rgb()};
    parallelRows(image, [&, width = image.width()](int y, uchar *row) {
        auto *line = reinterpret_cast<QRgb *>(row);
        for (int x = 0; x < width; ++x) {
            const int rest = 255 - qAlpha(line[x]);
            if (rest == 0)
                continue;
            // The origin is added so that the cells stay in place on the page whichever part is
            // drawn. A cell of 0 means one plain colour.
            const QRgb under = colors[cell ? ((x + origin.x()) / cell + (y + origin.y()) / cell) & 1 : 0];
            // The colours are premultiplied, so they are added as they are, and the sum cannot
            // pass 255: 100 at alpha 128 over white gives 100 + 127 = 227.
            line[x] = qRgb(qRed(line[x]) + (qRed(under) * rest + 127) / 255,
                           qGreen(line[x]) + (qGreen(under) * rest + 127) / 255,
                           qBlue(line[x]) + (qBlue(under) * rest + 127) / 255);
        }
    });
}

// Both pictures must have the same size, and the image must be opaque already, since alpha is
// dropped. Mask value 255 with a colour of alpha 128 gives s = 128, so about half of the picture
// remains.
void tint(QImage &image, const QImage &mask, const QColor &color)
{
    const int width = image.width();
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        const auto *selected = reinterpret_cast<const QRgb *>(mask.constScanLine(y));
        for (int x = 0; x < width; ++x) {
            const int s = (255 - qBlue(selected[x])) * color.alpha() / 255, rest = 255 - s;
            line[x] = qRgb((qRed(line[x]) * rest + color.red() * s) / 255,
                           (qGreen(line[x]) * rest + color.green() * s) / 255,
                           (qBlue(line[x]) * rest + color.blue() * s) / 255);
        }
    }
}

} // namespace

QImage viewImage(ViewCache &cache, const Page &shown, const ViewRequest &request, const ViewSettings &settings)
{
    if (request.preview && request.preview->page && request.preview->page->id == shown.id) {
        ViewRequest smaller = request;
        smaller.preview = nullptr;
        // The preview's page is smaller by its level, so the zoom grows to match: at level 3 it is
        // four times as much. It is computed in 64 bits and held at the largest Zoom instead of
        // wrapping round.
        smaller.zoom = Zoom(std::min<quint64>(quint64(request.zoom) << (request.preview->level - 1), ~Zoom(0)));
        if (request.preview->level > 1)
            smaller.interpolation = Interpolation::Smooth;
        return viewImage(cache, *request.preview->page, smaller, settings);
    }
    const QRect all(QPoint(), zoomedSize(shown.size, request.zoom)), wanted = request.source & all;
    if (wanted.isEmpty())
        return {};
    const Layer *mask = shown.find(shown.target);
    if (mask && !mask->isMask())
        mask = nullptr;

    QImage picture;
    if (mask && request.maskDisplay == MaskDisplay::Gray) {
        picture = sampledArea(cache, maskSource(shown, *mask), wanted, request.zoom, request.interpolation);
    } else {
        picture = sampledArea(cache, pageSource(shown), wanted, request.zoom, request.interpolation);
        // Channels are picked before the checker is laid under, so that the checker keeps its
        // colours.
        if (request.shown != AllChannels)
            for (int y = 0; y < picture.height(); ++y)
                for (auto *line = reinterpret_cast<QRgb *>(picture.scanLine(y)), *end = line + picture.width();
                     line < end; ++line)
                    *line = onlyChannels(*line, request.shown);
        onChecker(picture, wanted.topLeft(), settings);
        if (mask && request.maskDisplay == MaskDisplay::Color)
            tint(picture, sampledArea(cache, maskSource(shown, *mask), wanted, request.zoom, request.interpolation),
                 settings.maskColor);
    }
    if (wanted == request.source)
        return picture;
    // Gives the size asked for even where it reaches beyond the page: copy() fills what lies
    // outside with transparent pixels. A request from -10 with 100 columns gets 10 empty ones at
    // its left.
    return picture.copy(request.source.translated(-wanted.topLeft()));
}

// Fits the box but never enlarges. A side that would vanish stays 1: 4000 x 10 in a box of 100 x
// 100 becomes 100 x 1.
static QSize thumbnailSize(QSize size, QSize box)
{
    return size.boundedTo(size.scaled(box, Qt::KeepAspectRatio)).expandedTo({1, 1});
}

QImage thumbnail(ViewCache &cache, const ViewCache::Source &source, QSize box, const ViewSettings &settings,
                 ChannelFlags shown)
{
    if (box.isEmpty() || source.size.isEmpty())
        return {};
    const QSize size = thumbnailSize(source.size, box);
    // At least 1, as sampling divides by the zoom. It follows the width alone and is cut to a
    // whole number, so the other overload brings the picture to its exact size.
    const Zoom zoom = Zoom(
        std::clamp(qint64(FullSize) * size.width() / source.size.width(), qint64(1), qint64(FullSize)));
    return thumbnail(
        sampledArea(cache, source, QRect(QPoint(), zoomedSize(source.size, zoom)), zoom, Interpolation::Smooth),
        source.size, box, settings, shown);
}

QImage thumbnail(const QImage &original, QSize pageSize, QSize box, const ViewSettings &settings, ChannelFlags shown)
{
    if (box.isEmpty() || pageSize.isEmpty())
        return {};
    // onlyChannels and onChecker work on premultiplied 32-bit pixels, whatever format came in.
    QImage picture = original.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    if (const QSize size = thumbnailSize(pageSize, box); picture.size() != size)
        picture = picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (shown != AllChannels)
        for (int y = 0; y < picture.height(); ++y)
            for (auto *line = reinterpret_cast<QRgb *>(picture.scanLine(y)), *end = line + picture.width(); line < end;
                 ++line)
                *line = onlyChannels(*line, shown);
    onChecker(picture, {}, settings);
    return picture;
}

} // namespace engine
