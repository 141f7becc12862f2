/*
 * Turns rows of stored 8-bit or 16-bit samples into floats and back, in two ways. load() and
 * store() are a pair: the first multiplies colours by their opacity, the second divides by it
 * again. loadStored() and storeStored() are the other pair: colours stay as they are stored, and
 * opacity is copied from the picture. Pictures go through normal() first, as load() and store()
 * take a format they do not name for Grayscale8. No state is shared and no bounds are checked, so
 * the caller must keep x and count within the row.
 */
#include "imaging/filters/Samples.h"

#include "imaging/Hot.h"

namespace {

template <class T>
Hot void loadColor(const T *from, int count, float *to)
{
    constexpr float top = std::numeric_limits<T>::max();
    int sheer = 0;
    for (int i = 0; i < count; ++i)
        sheer += from[4 * i + 3] != T(top);
    if (!sheer) { // as most rows are: nothing to multiply by
        for (int i = 0; i < 4 * count; ++i)
            to[i] = from[i];
        return;
    }
    for (int i = 0; i < count; ++i) {
        // An 8-bit colour of 200 with opacity 51 has a share of 0.2 and becomes 40; opacity itself
        // stays 51, for storeColor() to divide by.
        const float alpha = from[4 * i + 3], share = alpha * (1 / top);
        to[4 * i] = from[4 * i] * share;
        to[4 * i + 1] = from[4 * i + 1] * share;
        to[4 * i + 2] = from[4 * i + 2] * share;
        to[4 * i + 3] = alpha;
    }
}

template <class T>
Hot void loadPlain(const T *from, int count, float *to)
{
    std::copy_n(from, count, to);
}

AlwaysInline float within(float v, float top)
{
    return v < 0 ? 0 : v > top ? top : v;
}

// Limits whole numbers, which the compiler does for many at once; it cannot for fractions.
template <class T>
Hot void storePlain(const float *from, int count, T *to)
{
    constexpr int top = std::numeric_limits<T>::max();
    for (int i = 0; i < count; ++i) {
        // Limiting comes after the cast, which cuts towards zero: -0.8 ends as 0, and 255.7
        // becomes 256 and then 255.
        const int v = int(from[i] + 0.5f);
        to[i] = T(v < 0 ? 0 : v > top ? top : v);
    }
}

template <class T>
Hot void storeColor(const float *from, int count, T *to)
{
    constexpr float top = std::numeric_limits<T>::max();
    int sheer = 0;
    // Sums of fractions may miss the top by a little, so opacity within a hundred-thousandth of it
    // still counts as full.
    for (int i = 0; i < count; ++i)
        sheer += from[4 * i + 3] < top * 0.99999f;
    if (!sheer) // as most rows are: nothing to divide by
        return storePlain(from, 4 * count, to);
    for (int i = 0; i < count; ++i) {
        // Fully transparent pixels get a share of 0, so their colours become 0 and nothing is
        // divided by zero. Otherwise 40 at opacity 51 goes back to 40 * 5 = 200.
        const float alpha = within(from[4 * i + 3], top), share = alpha > 0 ? top / alpha : 0;
        to[4 * i] = T(within(from[4 * i] * share, top) + 0.5f);
        to[4 * i + 1] = T(within(from[4 * i + 1] * share, top) + 0.5f);
        to[4 * i + 2] = T(within(from[4 * i + 2] * share, top) + 0.5f);
        to[4 * i + 3] = T(alpha + 0.5f);
    }
}

template <class T>
Hot void graysOf(const T *from, int width, float *to)
{
    // The weights add up to 1, so greys keep the range of the samples; opacity is left out.
    for (int x = 0; x < width; ++x)
        to[x] = 0.299f * from[4 * x] + 0.587f * from[4 * x + 1] + 0.114f * from[4 * x + 2];
}

template <class T>
Hot void copyAlpha(const T *from, int width, T *to)
{
    for (int x = 0; x < width; ++x)
        to[4 * x + 3] = from[4 * x + 3];
}

const quint16 *deepRow(const QImage &image, int y)
{
    return reinterpret_cast<const quint16 *>(image.constScanLine(y));
}

} // namespace

QImage samples::normal(const QImage &image)
{
    switch (image.format()) {
    case QImage::Format_RGBA8888:
    case QImage::Format_RGBA64:
    case QImage::Format_Grayscale8:
    case QImage::Format_Grayscale16:
        return image;
    case QImage::Format_RGBX64:
    // These go to 16 bits to keep their depth; whatever reaches the default below is brought to 8
    // bits.
    case QImage::Format_RGBA64_Premultiplied:
        return image.convertToFormat(QImage::Format_RGBA64);
    default:
        return image.convertToFormat(QImage::Format_RGBA8888);
    }
}

void samples::load(const QImage &image, int x, int y, int count, float *to)
{
    const uchar *row = image.constScanLine(y);
    switch (image.format()) {
    case QImage::Format_RGBA64:
        // The cast comes before the offset, which therefore counts samples and not bytes.
        return loadColor(reinterpret_cast<const quint16 *>(row) + 4 * x, count, to);
    case QImage::Format_RGBA8888:
        return loadColor(row + 4 * x, count, to);
    case QImage::Format_Grayscale16:
        return loadPlain(reinterpret_cast<const quint16 *>(row) + x, count, to);
    default:
        return loadPlain(row + x, count, to);
    }
}

void samples::store(const float *from, int count, QImage::Format format, uchar *row)
{
    if (format == QImage::Format_RGBA64)
        storeColor(from, count, reinterpret_cast<quint16 *>(row));
    else if (format == QImage::Format_RGBA8888)
        storeColor(from, count, row);
    else if (format == QImage::Format_Grayscale16)
        storePlain(from, count, reinterpret_cast<quint16 *>(row));
    else
        storePlain(from, count, row);
}

void samples::loadStored(const QImage &image, int y, float *to)
{
    const int count = image.width() * channels(image);
    if (isDeep(image))
        loadPlain(deepRow(image, y), count, to);
    else
        loadPlain(image.constScanLine(y), count, to);
}

void samples::loadGrays(const QImage &image, int y, float *to)
{
    if (channels(image) == 1)
        loadStored(image, y, to);
    else if (isDeep(image))
        graysOf(deepRow(image, y), image.width(), to);
    else
        graysOf(image.constScanLine(y), image.width(), to);
}

void samples::storeStored(const float *from, const QImage &image, int y, uchar *row)
{
    const int count = image.width() * channels(image);
    auto *deep = reinterpret_cast<quint16 *>(row);
    if (isDeep(image))
        storePlain(from, count, deep);
    else
        storePlain(from, count, row);
    // storePlain() has just written the fourth numbers too, so the picture's opacity has to go
    // over them afterwards.
    if (channels(image) == 1)
        return;
    if (isDeep(image))
        copyAlpha(deepRow(image, y), image.width(), deep);
    else
        copyAlpha(image.constScanLine(y), image.width(), row);
}
