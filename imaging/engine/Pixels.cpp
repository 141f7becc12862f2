/*
 * Works on rows of pixels for three layouts: one byte, four bytes, or four 16-bit values with
 * opacity last. The public functions pick the layout from PixelType and pass the row to a template
 * that does the arithmetic for both depths. Colours are not multiplied by their opacity, so
 * whatever blends two pixels weighs the colours by opacity and divides by the sum afterwards.
 */
#include "imaging/engine/Pixels.h"

#include "imaging/Hot.h"

#include <cstring>

namespace engine {

namespace {

template <class T>
constexpr int top = sizeof(T) == 1 ? 255 : 65535;

template <class T>
Hot void grayRow(T *p, int count)
{
    // The weights add up to 1000, so white stays white, and 500 rounds to nearest: pure red of 255
    // gives (76245 + 500) / 1000 = 76. Even at 16 bits the sum stays far below the limit of 32
    // bits.
    for (int x = 0; x < count; ++x, p += 4)
        p[0] = p[1] = p[2] = T((299u * p[0] + 587u * p[1] + 114u * p[2] + 500u) / 1000u);
}

template <int Channels, class T>
Hot void average(const T *upper, const T *lower, T *to, int count)
{
    // The 2 rounds before the shift divides by four: 10, 11, 11, 11 give 45 >> 2 = 11. The first
    // value is widened to 32 bits, as four 16-bit values would not fit their own type.
    for (int i = 0; i < count; ++i)
        for (int c = 0; c < Channels; ++c)
            to[Channels * i + c] = T((quint32(upper[2 * Channels * i + c]) + upper[2 * Channels * i + Channels + c] +
                                      lower[2 * Channels * i + c] + lower[2 * Channels * i + Channels + c] + 2) >>
                                     2);
}

template <class T>
AlwaysInline void overRow(const T *above, T *under, int count)
{
    constexpr float full = top<T>;
    for (int x = 0; x < count; ++x, above += 4, under += 4) {
        // s and b are the two opacities from 0 to 1; rest is what still shows of the lower pixel,
        // and a is the opacity of both together. Grey 200 at opacity 128 over an opaque 100 gives
        // about 150.
        const float s = above[3] / full, b = under[3] / full, rest = b * (1 - s), a = s + rest;
        // Besides saving work, this keeps a from being 0 in the division below when both pixels
        // are transparent.
        if (s == 0)
            continue;
        for (int c = 0; c < 3; ++c)
            under[c] = T((above[c] * s + under[c] * rest) / a + 0.5f);
        under[3] = T(a * full + 0.5f);
    }
}

template <class T>
AlwaysInline void mixRow(const T *now, const uchar *selected, ChannelFlags active, T *old, int count,
                         pixels::Opacity opacity)
{
    constexpr float full = top<T>;
    for (int x = 0; x < count; ++x, now += 4, old += 4) {
        const int amount = selected ? selected[x] : 255;
        if (amount == 0)
            continue;
        // Both opacities are scaled by the selected share, so a transparent pixel adds no colour.
        // Opaque paint at amount 51 on a fully transparent pixel gives a = 51 and b = 0: the
        // paint's pure colour at opacity 51.
        const float t = amount / 255.f, a = now[3] * t, b = old[3] * (1 - t), sum = a + b;
        for (int c = 0; c < 3; ++c)
            if (active[c])
                old[c] = amount == 255 ? now[c] : sum > 0 ? T((now[c] * a + old[c] * b) / sum + 0.5f) : old[c];
        // A fully selected pixel is copied without arithmetic, so that no rounding creeps in;
        // otherwise the sum is capped, since float errors could lift it past the top.
        const T covered = amount == 255 ? now[3] : T(std::min(sum, full) + 0.5f);
        if (active == AllChannels) {
            old[3] = covered;
        } else if (opacity == pixels::Opacity::Covers && covered > old[3]) {
            // The inactive colour is thinned by as much as the opacity grows: 80 at opacity 100
            // becomes 40 at opacity 200, so colour times opacity stays the same.
            for (int c = 0; c < 3; ++c)
                if (!active[c]) // nothing of it came with the paint
                    old[c] = T(old[c] * (float(old[3]) / covered) + 0.5f);
            old[3] = covered;
        }
    }
}

} // namespace

// Byte rows have no colours and pass through unchanged.
void pixels::makeGray(PixelType type, uchar *row, int count)
{
    if (type == PixelType::Rgba8)
        grayRow(row, count);
    else if (type == PixelType::Rgba16)
        grayRow(reinterpret_cast<quint16 *>(row), count);
}

void pixels::makeGray(Tiles &tiles)
{
    tiles.change([type = tiles.type()](uchar *row, int count) { makeGray(type, row, count); });
}

// count is the number of pixels written; upper and lower must each hold twice as many.
void pixels::halveRow(PixelType type, const uchar *upper, const uchar *lower, uchar *to, int count)
{
    if (type == PixelType::Byte)
        average<1>(upper, lower, to, count);
    else if (type == PixelType::Rgba8)
        average<4>(upper, lower, to, count);
    else
        average<4>(reinterpret_cast<const quint16 *>(upper), reinterpret_cast<const quint16 *>(lower),
                   reinterpret_cast<quint16 *>(to), count);
}

void pixels::over(PixelType type, const uchar *above, uchar *under, int count)
{
    if (type == PixelType::Rgba8)
        overRow(above, under, count);
    else if (type == PixelType::Rgba16)
        overRow(reinterpret_cast<const quint16 *>(above), reinterpret_cast<quint16 *>(under), count);
    else
        std::memcpy(under, above, count);
}

void pixels::mix(PixelType type, const uchar *now, const uchar *selected, ChannelFlags active, uchar *old, int count,
                 Opacity opacity)
{
    if (!selected && active == AllChannels) {
        std::memcpy(old, now, qsizetype(count) * bytesPerPixel(type));
    } else if (type == PixelType::Byte) {
        // Adding 127 rounds to nearest: 255 over 0 with 128 selected gives 32767 / 255 = 128. The
        // active channels play no part in this layout.
        for (int x = 0; x < count; ++x)
            old[x] = uchar((now[x] * selected[x] + old[x] * (255 - selected[x]) + 127) / 255);
    } else if (type == PixelType::Rgba8) {
        mixRow(now, selected, active, old, count, opacity);
    } else {
        mixRow(reinterpret_cast<const quint16 *>(now), selected, active, reinterpret_cast<quint16 *>(old), count,
               opacity);
    }
}

// The toolkit's conversion would weigh the channels, and round.
QImage pixels::deepGrays(const QImage &picture)
{
    QImage gray(picture.size(), QImage::Format_Grayscale16);
    for (int y = 0; y < picture.height(); ++y) {
        const auto *from = reinterpret_cast<const quint16 *>(picture.constScanLine(y));
        auto *to = reinterpret_cast<quint16 *>(gray.scanLine(y));
        for (int x = 0; x < picture.width(); ++x)
            to[x] = from[4 * x];
    }
    return gray;
}

bool pixels::isBlack(const QImage &gray)
{
    // Reads one byte per pixel and stops at the width, so the padding at the end of a scan line
    // does not count. An empty picture is black.
    for (int y = 0; y < gray.height(); ++y)
        if (const uchar *row = gray.constScanLine(y);
            std::any_of(row, row + gray.width(), [](uchar v) { return v != 0; }))
            return false;
    return true;
}

void pixels::onColor(PixelType type, quint64 color, uchar *row, int count)
{
    const int size = bytesPerPixel(type);
    for (int x = 0; x < count; ++x, row += size) {
        const bool opaque = type == PixelType::Rgba8 ? row[3] == 255 : reinterpret_cast<quint16 *>(row)[3] == 65535;
        if (opaque)
            continue;
        // over() writes its result into the lower pixel, so each pixel needs a fresh copy of the
        // colour. color must hold a pixel in the layout of type, and the result is opaque only if
        // that pixel is.
        quint64 under = color;
        over(type, row, reinterpret_cast<uchar *>(&under), 1);
        std::memcpy(row, &under, size);
    }
}

} // namespace engine
