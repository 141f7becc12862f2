/*
 * Blends the layers of a page, bottom first, into pixels of a wanted type. visibleStack picks the
 * layers and masks that count; compose cuts each to the area and works row by row in floats, or
 * looks colours up in the palette when the page has no layers. The row buffers hold one tile's
 * width, so composeImage splits its area into pieces no wider, while composeTiles has Tiles::edit
 * hand out the pieces. composeStamp condenses what an area depends on into one number. A stack
 * only borrows the page's layers, so the page has to outlive it unchanged.
 */
#include "imaging/engine/Compose.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/engine/Pixels.h"

#include <cstring>

namespace engine {

namespace {

constexpr int Width = Tiles::Side;

// One row of pixels, channel by channel, values from 0 to 1.
struct Row
{
    alignas(64) float r[Width], g[Width], b[Width], a[Width];
};

template <class T>
Hot void load(const T *from, int count, Row &to)
{
    constexpr float scale = 1.f / std::numeric_limits<T>::max();
    for (int x = 0; x < count; ++x) {
        to.r[x] = from[4 * x] * scale;
        to.g[x] = from[4 * x + 1] * scale;
        to.b[x] = from[4 * x + 2] * scale;
        to.a[x] = from[4 * x + 3] * scale;
    }
}

template <class T>
Hot void store(const Row &from, int count, bool premultiplied, T *to)
{
    constexpr float top = std::numeric_limits<T>::max();
    for (int x = 0; x < count; ++x) {
        // Straight colours need the division by alpha: 0.25 at alpha 0.5 gives 0.25 * 510 + 0.5 =
        // 128. Where alpha is 0 there is no colour to recover, and 0 avoids the division.
        const float scale = premultiplied ? top : from.a[x] > 0 ? top / from.a[x] : 0;
        // The half rounds, as the cast cuts off; the limit keeps a colour that came out slightly
        // above its alpha from overflowing T.
        const float r = from.r[x] * scale + 0.5f, g = from.g[x] * scale + 0.5f, b = from.b[x] * scale + 0.5f;
        to[4 * x] = T(r < top ? r : top);
        to[4 * x + 1] = T(g < top ? g : top);
        to[4 * x + 2] = T(b < top ? b : top);
        to[4 * x + 3] = T(from.a[x] * top + 0.5f);
    }
}

Hot void scaleAlpha(float *alpha, const quint8 *hidden, bool inverted, int count)
{
    // A mask says how much is hidden, 255 for all. Inverting flips the bits: 200 becomes 55, and
    // 200/255 of the alpha stays.
    const int flip = inverted ? 255 : 0;
    for (int x = 0; x < count; ++x)
        alpha[x] *= (255 - (hidden[x] ^ flip)) * (1.f / 255);
}

// The picture so far is premultiplied: under + above, with mix the blended colour times the lower opacity.
template <class Mix>
AlwaysInline void blendRow(Row &under, const Row &above, float opacity, int count, Mix mix)
{
    // mix gets the colour below times its alpha, that alpha, and the upper colour as it is. Where
    // nothing lies below, b and the mix are 0 and the layer keeps its own colour. Multiplying 0.5
    // at full opacity onto an opaque 0.5 gives 0 + 1 * (0 * 0.5 + 0.25) = 0.25.
    for (int x = 0; x < count; ++x) {
        const float s = above.a[x] * opacity, b = under.a[x];
        under.r[x] = under.r[x] * (1 - s) + s * ((1 - b) * above.r[x] + mix(under.r[x], b, above.r[x]));
        under.g[x] = under.g[x] * (1 - s) + s * ((1 - b) * above.g[x] + mix(under.g[x], b, above.g[x]));
        under.b[x] = under.b[x] * (1 - s) + s * ((1 - b) * above.b[x] + mix(under.b[x], b, above.b[x]));
        under.a[x] = s + b - s * b;
    }
}

AlwaysInline float smaller(float a, float b)
{
    return a < b ? a : b;
}
AlwaysInline float larger(float a, float b)
{
    return a < b ? b : a;
}

Hot void blendNormal(Row &under, const Row &above, float opacity, int count)
{
    // The same as blendRow with b * above as its mix: the two upper terms then add up to the plain
    // colour, so b drops out.
    for (int x = 0; x < count; ++x) {
        const float s = above.a[x] * opacity, rest = 1 - s;
        under.r[x] = under.r[x] * rest + s * above.r[x];
        under.g[x] = under.g[x] * rest + s * above.g[x];
        under.b[x] = under.b[x] * rest + s * above.b[x];
        under.a[x] = under.a[x] * rest + s;
    }
}
Hot void blendAdd(Row &under, const Row &above, float opacity, int n)
{
    // The limit is b and not 1, because a premultiplied colour may not exceed its alpha.
    blendRow(under, above, opacity, n, [](float c, float b, float s) { return smaller(b, c + b * s); });
}
Hot void blendSubtract(Row &under, const Row &above, float opacity, int n)
{
    blendRow(under, above, opacity, n, [](float c, float b, float s) { return larger(0, c - b * s); });
}
Hot void blendMultiply(Row &under, const Row &above, float opacity, int n)
{
    blendRow(under, above, opacity, n, [](float c, float, float s) { return c * s; });
}
Hot void blendDarken(Row &under, const Row &above, float opacity, int n)
{
    blendRow(under, above, opacity, n, [](float c, float b, float s) { return smaller(c, b * s); });
}
Hot void blendLighten(Row &under, const Row &above, float opacity, int n)
{
    blendRow(under, above, opacity, n, [](float c, float b, float s) { return larger(c, b * s); });
}

using BlendRow = void (*)(Row &, const Row &, float, int);
// compose takes the number of the blend mode as index, so the order has to follow that
// enumeration.
constexpr BlendRow blendRows[] = {blendNormal, blendAdd, blendSubtract, blendMultiply, blendDarken, blendLighten};

// An item as one area needs it: only the pixels it really has there.
struct Part
{
    const ComposeItem *item;
    QRect area;    // of the page
    QImage pixels; // the area's; null when colour stands for all
    QImage mask;
    quint64 color = 0;
};

bool transparent(quint64 pixel, PixelType type)
{
    return type == PixelType::Rgba16 ? pixel >> 48 == 0 : type == PixelType::Rgba8 && (pixel >> 24 & 255) == 0;
}

// The single value of an area, when its tiles agree on one.
bool oneValue(const Tiles &tiles, const QRect &area, quint64 &value)
{
    // A tile with bits of its own ends the search. value may have changed even when the answer is
    // false, so it counts only with true.
    const QRect met = tiles.tilesAt(area);
    for (int row = met.top(); row <= met.bottom(); ++row) {
        for (int column = met.left(); column <= met.right(); ++column) {
            if (tiles.bits(column, row))
                return false;
            if (row == met.top() && column == met.left())
                value = tiles.value(column, row);
            else if (tiles.value(column, row) != value)
                return false;
        }
    }
    return !met.isEmpty();
}

// Pixels of an area without a copy where one tile holds them all.
QImage areaOf(const Tiles &tiles, const QRect &area, quint64 outside = 0)
{
    const int column = area.left() / Tiles::Side, row = area.top() / Tiles::Side;
    if (tiles.rect().contains(area) && tiles.tileRect(column, row).contains(area)) {
        if (const uchar *bits = tiles.bits(column, row)) {
            const int size = bytesPerPixel(tiles.type());
            // Steps to the area's first pixel within the tile. The image only borrows the memory,
            // with a whole tile row as stride, so it must not outlive the tiles or a change to
            // them.
            bits += ((area.top() % Tiles::Side) * Tiles::Side + area.left() % Tiles::Side) * size;
            return QImage(bits, area.width(), area.height(), Tiles::Side * size, imageFormat(tiles.type()));
        }
    }
    QImage image(area.size(), imageFormat(tiles.type()));
    tiles.read(area, image.bits(), image.bytesPerLine(), outside);
    return image;
}

QImage hiddenPart(const Layer *mask, const QRect &area)
{
    quint64 value = 0;
    const QRect there = area.translated(-mask->offset);
    // No image means that nothing is hidden here, and callers skip the mask: a uniform 0, or a
    // uniform 255 when inverted.
    if (mask->pixels.rect().contains(there) && oneValue(mask->pixels, there, value) &&
        (value ^ (mask->inverted ? 255 : 0)) == 0)
        return {};
    // The last argument turns into 0 once inverted, so it hides nothing. The pixels come back as
    // stored; scaleAlpha does the inverting.
    return areaOf(mask->pixels, there, mask->inverted ? 255 : 0);
}

// What floats over an indexed picture, in its own colours: it settles as the nearest of the palette, and a colour is
// there or not.
void composeFloating(const Layer &floating, const QRect &area, PixelType type, uchar *to, qsizetype stride)
{
    const QRect part = area & floating.placement();
    if (part.isEmpty())
        return;
    const QImage above = areaOf(floating.pixels, part.translated(-floating.offset)).convertToFormat(imageFormat(type));
    const int size = bytesPerPixel(type);
    to += (part.top() - area.top()) * stride + (part.left() - area.left()) * size;
    for (int y = 0; y < part.height(); ++y, to += stride) {
        pixels::over(type, above.constScanLine(y), to, part.width());
        // The last byte of a pixel holds alpha, or with 16 bits its upper byte on a little-endian
        // machine. Below 128 the pixel is cleared, otherwise its alpha, the last quarter, becomes
        // full.
        for (uchar *pixel = to, *end = to + part.width() * size; pixel < end; pixel += size)
            if (pixel[size - 1] < 128)
                std::memset(pixel, 0, size);
            else
                std::memset(pixel + size * 3 / 4, 255, size / 4);
    }
}

void composeIndexed(const ComposeStack &stack, const QRect &area, PixelType type, uchar *to, qsizetype stride)
{
    const QList<QRgb> palette = paletteOf(*stack.page);
    // The first item is the indexed picture and the second what floats over it, as visibleStack
    // orders them.
    const Layer *layer = stack.items.isEmpty() ? nullptr : stack.items.first().layer;
    quint64 colors[256];
    // All 256 entries are filled, so a pixel cannot point past the table. Numbers beyond the
    // palette become opaque black, the transparent one all zeros.
    for (int i = 0; i < 256; ++i)
        colors[i] = pixelOf(
            i == stack.page->transparentIndex ? QColor(0, 0, 0, 0) : QColor(palette.value(i, 0xff000000)), type);
    const int size = bytesPerPixel(type);
    const QImage index = layer ? areaOf(layer->pixels, area.translated(-layer->offset)) : QImage();
    for (int y = 0; y < area.height(); ++y)
        for (int x = 0; x < area.width(); ++x)
            std::memcpy(to + y * stride + x * size, &colors[index.isNull() ? 0 : index.constScanLine(y)[x]], size);
    if (layer && stack.items.size() > 1)
        composeFloating(*stack.items.at(1).layer, area, type, to, stride);
}

} // namespace

QList<QRgb> paletteOf(const Page &page)
{
    if (page.content == Content::Mono && page.palette.size() < 2)
        return {0xff000000, 0xffffffff};
    return page.palette;
}

ComposeStack visibleStack(const Page &page)
{
    ComposeStack stack;
    stack.page = &page;
    for (const LayerRef &layer : page.layers) {
        // Skips what floats over a hidden layer too.
        if (!layer->visible)
            continue;
        const Layer *mask = page.maskOf(layer->id);
        const ComposeItem item{layer.constData(), mask && mask->inUse ? mask : nullptr};
        stack.items.append(item);
        // Goes in right after its owner, so that it is blended directly over it and below the
        // layers that follow. When page.selected is set it goes without the owner's mask.
        if (page.floating && page.floating->owner == layer->id) // with the looks that it will have there
            stack.items.append(
                ComposeItem{page.floating->layer.constData(), page.selected ? nullptr : item.mask, item.layer});
    }
    if (const Layer *mask = page.pageMask(); mask && mask->inUse)
        stack.pageMask = mask;
    return stack;
}

QImage maskArea(const Layer &mask, const QRect &area)
{
    QImage hidden = mask.pixels.image(area.translated(-mask.offset), mask.newArea());
    if (mask.inverted)
        hidden.invertPixels();
    return hidden;
}

void compose(const ComposeStack &stack, const QRect &area, PixelType type, bool premultiplied, uchar *to,
             qsizetype stride)
{
    // premultiplied is not needed here: a pixel comes out opaque or all zero, which is the same
    // both ways.
    if (stack.page && !stack.page->hasLayers()) {
        composeIndexed(stack, area, type, to, stride);
        return;
    }
    std::vector<Part> parts;
    parts.reserve(stack.items.size());
    // Whatever adds nothing is dropped once per area and not once per row: no overlap, opacity 0,
    // or one transparent value throughout.
    for (const ComposeItem &item : stack.items) {
        const Layer &layer = *item.layer;
        Part part{&item, area & layer.placement(), {}, {}};
        if (part.area.isEmpty() || item.opacity() == 0)
            continue;
        const QRect there = part.area.translated(-layer.offset);
        if (oneValue(layer.pixels, there, part.color)) {
            if (transparent(part.color, layer.pixels.type()))
                continue;
        } else {
            part.pixels = areaOf(layer.pixels, there);
        }
        if (item.mask)
            part.mask = hiddenPart(item.mask, part.area);
        parts.push_back(std::move(part));
    }
    const int size = bytesPerPixel(type);
    const QImage pageHidden = stack.pageMask ? hiddenPart(stack.pageMask, area) : QImage();

    // Most pages are one opaque picture: it is its own composition.
    if (parts.size() == 1 && parts[0].area == area && parts[0].item->layer->background && pageHidden.isNull() &&
        parts[0].item->layer->pixels.type() == type && !parts[0].pixels.isNull()) {
        for (int y = 0; y < area.height(); ++y)
            std::memcpy(to + y * stride, parts[0].pixels.constScanLine(y), qsizetype(area.width()) * size);
        return;
    }

    Row under, above;
    for (int y = area.top(); y <= area.bottom(); ++y, to += stride) {
        std::memset(&under, 0, sizeof under);
        for (const Part &part : parts) {
            if (y < part.area.top() || y > part.area.bottom())
                continue;
            const Layer &layer = *part.item->layer;
            const int count = part.area.width(), skip = part.area.left() - area.left();
            if (part.pixels.isNull()) {
                // Filled anew for each row, since above is shared by the parts and the mask scales
                // its alpha in place.
                const QColor color = colorOf(part.color, layer.pixels.type());
                std::fill_n(above.r, count, color.redF());
                std::fill_n(above.g, count, color.greenF());
                std::fill_n(above.b, count, color.blueF());
                std::fill_n(above.a, count, color.alphaF());
            } else if (layer.pixels.type() == PixelType::Rgba16) {
                load(reinterpret_cast<const quint16 *>(part.pixels.constScanLine(y - part.area.top())), count, above);
            } else {
                load(part.pixels.constScanLine(y - part.area.top()), count, above);
            }
            if (!part.mask.isNull())
                scaleAlpha(above.a, part.mask.constScanLine(y - part.area.top()), part.item->mask->inverted, count);
            const BlendRow blend = blendRows[int(part.item->blend())];
            if (skip == 0) {
                blend(under, above, part.item->opacity() / 255.f, count);
            } else { // the layer begins further right
                // Blending counts from 0 in both rows, but under begins at the area's left edge.
                // With a skip of 10 and a count of 20, columns 10 to 29 move to 0 to 19 and back
                // afterwards.
                Row shifted;
                for (auto [from, into] :
                     {std::pair{under.r, shifted.r}, {under.g, shifted.g}, {under.b, shifted.b}, {under.a, shifted.a}})
                    std::copy_n(from + skip, count, into);
                blend(shifted, above, part.item->opacity() / 255.f, count);
                for (auto [from, into] :
                     {std::pair{shifted.r, under.r}, {shifted.g, under.g}, {shifted.b, under.b}, {shifted.a, under.a}})
                    std::copy_n(from, count, into + skip);
            }
        }
        // under is premultiplied, so the page mask has to scale the colours as well; a layer's
        // mask needs alpha alone, as above is not.
        if (!pageHidden.isNull())
            for (float *channel : {under.r, under.g, under.b, under.a})
                scaleAlpha(channel, pageHidden.constScanLine(y - area.top()), stack.pageMask->inverted, area.width());
        if (type == PixelType::Rgba16)
            store(under, area.width(), premultiplied, reinterpret_cast<quint16 *>(to));
        else
            store(under, area.width(), premultiplied, to);
    }
}

// Hashes what the composition of an area depends on, with tile stamps in place of the pixels. The
// type and premultiplied are left out, so whoever keeps results by stamp has to tell those apart.
quint64 composeStamp(const ComposeStack &stack, const QRect &area)
{
    quint64 sum = 0x51a7e;
    const auto add = [&sum](quint64 value) { sum = (sum ^ value) * 0xff51afd7ed558ccdu, sum ^= sum >> 33; };
    // The inner cast keeps a negative left or top within 32 bits; extended to 64 it would spill
    // over the other half.
    add(quint64(quint32(area.left())) << 32 | quint32(area.top()));
    add(quint64(quint32(area.width())) << 32 | quint32(area.height()));
    const auto addTiles = [&](const Layer &layer) {
        add(quint64(quint32(layer.offset.x())) << 32 | quint32(layer.offset.y()));
        const QRect met = layer.pixels.tilesAt(area.translated(-layer.offset));
        for (int row = met.top(); row <= met.bottom(); ++row)
            for (int column = met.left(); column <= met.right(); ++column)
                add(layer.pixels.stamp(column, row));
    };
    for (const ComposeItem &item : stack.items) {
        if (!item.layer->placement().intersects(area))
            continue;
        add(quint64(item.blend()) << 8 | item.opacity());
        addTiles(*item.layer);
        if (item.mask) {
            add(2 + item.mask->inverted);
            addTiles(*item.mask);
        }
    }
    if (stack.pageMask) {
        add(4 + stack.pageMask->inverted);
        addTiles(*stack.pageMask);
    }
    if (stack.page && !stack.page->hasLayers()) {
        add(stack.page->transparentIndex);
        for (QRgb color : stack.page->palette)
            add(color);
    }
    return sum;
}

Tiles composeTiles(const ComposeStack &stack, const QRect &area, PixelType type, const Progress &progress)
{
    Tiles result(area.size(), type);
    const auto make = [&](const QRect &part, uchar *bits) {
        // result starts at 0, 0, so the part is moved to its place on the page. The stride is that
        // of a whole tile, even where the part is narrower.
        compose(stack, part.translated(area.topLeft()), type, false, bits, Tiles::Side * bytesPerPixel(type));
    };
    result.edit(result.rect(), make, progress);
    result.simplify(result.rect());
    return result;
}

QImage composeImage(const ComposeStack &stack, const QRect &area, PixelType type)
{
    QImage image(area.size(), imageFormat(type));
    if (image.isNull())
        return image;
    // Taken once before the threads start, as bits() may detach the image. The pieces do not
    // overlap, so they need no lock.
    uchar *bits = image.bits();
    const qsizetype stride = image.bytesPerLine();
    // Rounded up: a height of 130 gives (130 + 63) / 64 = 3 rows of pieces, the last cut down to 2
    // pixels by the intersection below.
    const int columns = (area.width() + Tiles::Side - 1) / Tiles::Side, rows = (area.height() + 63) / 64;
    parallelFor(columns * rows, [&](int i) {
        const QRect part = QRect(i % columns * Tiles::Side, i / columns * 64, Tiles::Side, 64) &
                           QRect(QPoint(), area.size());
        compose(stack, part.translated(area.topLeft()), type, false,
                bits + part.top() * stride + qsizetype(part.left()) * bytesPerPixel(type), stride);
    });
    return image;
}

} // namespace engine
