/*
 * Makes a copy of a page at half its size. halvedPage goes through the layers and masks and drops
 * the pixels of those that do not matter; halve picks the kind of averaging and moves the offset,
 * halved walks over the filled tiles, and halveRow turns two source rows into one. Pixels are
 * paired on the page's grid, at even coordinates, so that layers with different offsets still fit
 * together afterwards.
 */
#include "imaging/engine/HalvedPage.h"

#include "imaging/Hot.h"

namespace engine {

namespace {

enum class Kind { Opaque, Transparent, Mask, Index };

// Four neighbours become one pixel. upper and lower hold two pixels for each.
template <class T, int Channels>
AlwaysInline void average(const T *upper, const T *lower, T *to, int count)
{
    // The sum is taken in 32 bits, which holds four 16-bit values, and the 2 rounds: 10, 11, 12
    // and 12 give 47 >> 2 = 11.
    for (int i = 0; i < count; ++i)
        for (int c = 0; c < Channels; ++c)
            to[Channels * i + c] = T((quint32(upper[2 * Channels * i + c]) + upper[2 * Channels * i + Channels + c] +
                                      lower[2 * Channels * i + c] + lower[2 * Channels * i + Channels + c] + 2) >>
                                     2);
}
Hot void averageColors8(const quint8 *upper, const quint8 *lower, quint8 *to, int count)
{
    average<quint8, 4>(upper, lower, to, count);
}
Hot void averageColors16(const quint16 *upper, const quint16 *lower, quint16 *to, int count)
{
    average<quint16, 4>(upper, lower, to, count);
}
Hot void averageMasks(const quint8 *upper, const quint8 *lower, quint8 *to, int count)
{
    average<quint8, 1>(upper, lower, to, count);
}

// Colours count as much as they cover.
template <class T>
void averageByOpacity(const T *upper, const T *lower, T *to, int count)
{
    // Each colour is weighted by its pixel's opacity. Colour 100 at opacity 255 and colour 0 at
    // opacity 85, beside two clear pixels, give colour 75 and opacity 85.
    for (int i = 0; i < count; ++i, upper += 8, lower += 8, to += 4) {
        const T *const from[] = {upper, upper + 4, lower, lower + 4};
        const quint64 all = quint64(from[0][3]) + from[1][3] + from[2][3] + from[3][3];
        for (int c = 0; c < 3; ++c) {
            quint64 sum = 0;
            for (const T *pixel : from)
                sum += quint64(pixel[c]) * pixel[3];
            // Four clear pixels have no weight to divide by and become colour 0.
            to[c] = all ? T((sum + all / 2) / all) : T(0);
        }
        to[3] = T((all + 2) / 4);
    }
}

void halveRow(Kind kind, PixelType type, const uchar *upper, const uchar *lower, uchar *to, int count)
{
    // Used only for 16-bit pixels; the buffer in halved is aligned for them.
    const auto *upper16 = reinterpret_cast<const quint16 *>(upper), *lower16 = reinterpret_cast<const quint16 *>(lower);
    const bool deep = type == PixelType::Rgba16;
    // Takes the upper left pixel of the four.
    if (kind == Kind::Index) // no numbers between two colours of a palette
        for (int i = 0; i < count; ++i)
            to[i] = upper[2 * i];
    else if (kind == Kind::Mask)
        averageMasks(upper, lower, to, count);
    else if (kind == Kind::Opaque)
        deep ? averageColors16(upper16, lower16, reinterpret_cast<quint16 *>(to), count)
             : averageColors8(upper, lower, to, count);
    else
        deep ? averageByOpacity(upper16, lower16, reinterpret_cast<quint16 *>(to), count)
             : averageByOpacity(upper, lower, to, count);
}

// phase: 1 where the first pixel is the second of its pair.
Tiles halved(const Tiles &from, QPoint phase, quint64 outside, Kind kind)
{
    // Counts the pairs that the layer touches: 5 pixels need three in either phase, 4 pixels two
    // with phase 0 but three with phase 1.
    const QSize size((from.size().width() + phase.x() + 1) / 2, (from.size().height() + phase.y() + 1) / 2);
    Tiles result(size, from.type(), outside);
    QRect filled; // most layers are small things on a large nothing
    // Finds the tiles with anything other than the outside value, so that large empty areas cost
    // no averaging.
    for (int row = 0; row < from.rows(); ++row)
        for (int column = 0; column < from.columns(); ++column)
            if (from.bits(column, row) || from.value(column, row) != outside)
                filled |= from.tileRect(column, row);
    if (filled.isEmpty())
        return result;
    // The corners are inclusive and follow the same pairing: with phase 1, columns 0 to 63 meet 0
    // to 32.
    const QRect met(QPoint((filled.left() + phase.x()) / 2, (filled.top() + phase.y()) / 2),
                    QPoint((filled.right() + phase.x()) / 2, (filled.bottom() + phase.y()) / 2));
    const int pixel = bytesPerPixel(from.type());
    result.edit(met, [&](const QRect &part, uchar *bits) {
        const qsizetype stride = qsizetype(part.width()) * 2 * pixel;
        // Holds both source rows, rounded up to whole 64-bit words: 3 pixels of 4 bytes need 2 x
        // 24 bytes, which is 6 words.
        std::vector<quint64> room((2 * stride + 7) / 8);
        auto *upper = reinterpret_cast<uchar *>(room.data()), *lower = upper + stride;
        QRect rows(part.left() * 2 - phase.x(), part.top() * 2 - phase.y(), part.width() * 2, 2);
        // The target moves on by a full tile row, however narrow the part is.
        for (int y = 0; y < part.height(); ++y, rows.translate(0, 2), bits += Tiles::Side * pixel) {
            from.read(rows, upper, stride, outside);
            if (kind == Kind::Opaque) { // it goes on where the page ends
                // rows.right() equals the width when the last pair has one real pixel. That pixel
                // is repeated in both rows, before the upper row may be copied down, so the corner
                // is right too.
                if (rows.right() == from.size().width())
                    std::copy_n(lower - 2 * pixel, pixel, lower - pixel),
                        std::copy_n(lower + stride - 2 * pixel, pixel, lower + stride - pixel);
                if (rows.bottom() == from.size().height())
                    std::copy_n(upper, stride, lower);
            }
            halveRow(kind, from.type(), upper, lower, bits, part.width());
        }
    });
    result.simplify(met);
    return result;
}

void halve(Layer &layer, const Page &page)
{
    // The lowest bit is 1 for odd offsets, negative ones as well, which agrees with the shift
    // below: -1 has phase 1 and becomes -1, the pair (-2, -1).
    const QPoint phase(layer.offset.x() & 1, layer.offset.y() & 1);
    const Kind kind = layer.isMask()      ? Kind::Mask
                      : !page.hasLayers() ? Kind::Index
                      : layer.background  ? Kind::Opaque
                                          : Kind::Transparent;
    // What lies around a mask counts as its newArea value, around a layer as 0.
    layer.pixels = halved(layer.pixels, phase, layer.isMask() ? layer.newArea() : 0, kind);
    layer.offset = {layer.offset.x() >> 1, layer.offset.y() >> 1}; // down, also left of the page
}

} // namespace

PageRef halvedPage(const Page &page, LayerId changed)
{
    PageRef half(new Page(page));
    half->size = {(page.size.width() + 1) / 2, (page.size.height() + 1) / 2};
    half->pxPerMeter = page.pxPerMeter / 2;
    half->stored.reset();
    half->floating.reset();
    for (LayerRef &layer : half->layers) {
        if (layer->visible || layer->id == changed)
            halve(*layer, page);
        else
            layer->pixels = {};
    }
    for (LayerRef &mask : half->masks) {
        // The selection counts while the page is selected, other masks while they are in use.
        const bool counts = mask->mask == MaskKind::Selection ? page.selected : mask->inUse;
        if (counts || mask->id == changed || mask->id == page.target)
            halve(*mask, page);
        else
            mask->pixels = {};
    }
    return half;
}

} // namespace engine
