#include "imaging/filters/Samples.h"

#include "imaging/Hot.h"

namespace {

template <class T>
AlwaysInline void loadColor(const T *from, int count, float top, float *to)
{
    int sheer = 0;
    for (int i = 0; i < count; ++i)
        sheer += from[4 * i + 3] != T(top);
    if (!sheer) { // as most rows are: nothing to multiply by
        for (int i = 0; i < 4 * count; ++i)
            to[i] = from[i];
        return;
    }
    for (int i = 0; i < count; ++i) {
        const float alpha = from[4 * i + 3], share = alpha * (1 / top);
        to[4 * i] = from[4 * i] * share;
        to[4 * i + 1] = from[4 * i + 1] * share;
        to[4 * i + 2] = from[4 * i + 2] * share;
        to[4 * i + 3] = alpha;
    }
}
Hot void load8(const quint8 *from, int count, float *to)
{
    loadColor(from, count, 255.f, to);
}
Hot void load16(const quint16 *from, int count, float *to)
{
    loadColor(from, count, 65535.f, to);
}
Hot void loadGray16(const quint16 *from, int count, float *to)
{
    std::copy_n(from, count, to);
}
Hot void loadGray(const quint8 *from, int count, float *to)
{
    std::copy_n(from, count, to);
}

AlwaysInline float within(float v, float top)
{
    return v < 0 ? 0 : v > top ? top : v;
}

// Limits whole numbers, which the compiler does for many at once; it cannot for fractions.
template <class T>
AlwaysInline void storePlain(const float *from, int count, int top, T *to)
{
    for (int i = 0; i < count; ++i) {
        const int v = int(from[i] + 0.5f);
        to[i] = T(v < 0 ? 0 : v > top ? top : v);
    }
}

template <class T>
AlwaysInline void storeColor(const float *from, int count, float top, T *to)
{
    int sheer = 0;
    for (int i = 0; i < count; ++i)
        sheer += from[4 * i + 3] < top * 0.99999f;
    if (!sheer) // as most rows are: nothing to divide by
        return storePlain(from, 4 * count, int(top), to);
    for (int i = 0; i < count; ++i) {
        const float alpha = within(from[4 * i + 3], top), share = alpha > 0 ? top / alpha : 0;
        to[4 * i] = T(within(from[4 * i] * share, top) + 0.5f);
        to[4 * i + 1] = T(within(from[4 * i + 1] * share, top) + 0.5f);
        to[4 * i + 2] = T(within(from[4 * i + 2] * share, top) + 0.5f);
        to[4 * i + 3] = T(alpha + 0.5f);
    }
}
Hot void store8(const float *from, int count, quint8 *to)
{
    storeColor(from, count, 255.f, to);
}
Hot void store16(const float *from, int count, quint16 *to)
{
    storeColor(from, count, 65535.f, to);
}
Hot void storeGray(const float *from, int count, quint8 *to)
{
    storePlain(from, count, 255, to);
}
Hot void storeGray16(const float *from, int count, quint16 *to)
{
    storePlain(from, count, 65535, to);
}

template <class T>
AlwaysInline void graysOf(const T *from, int width, float *to)
{
    for (int x = 0; x < width; ++x)
        to[x] = 0.299f * from[4 * x] + 0.587f * from[4 * x + 1] + 0.114f * from[4 * x + 2];
}
Hot void grays8(const quint8 *from, int width, float *to)
{
    graysOf(from, width, to);
}
Hot void grays16(const quint16 *from, int width, float *to)
{
    graysOf(from, width, to);
}

template <class T>
AlwaysInline void copyAlpha(const T *from, int width, T *to)
{
    for (int x = 0; x < width; ++x)
        to[4 * x + 3] = from[4 * x + 3];
}
Hot void copyAlpha8(const quint8 *from, int width, quint8 *to)
{
    copyAlpha(from, width, to);
}
Hot void copyAlpha16(const quint16 *from, int width, quint16 *to)
{
    copyAlpha(from, width, to);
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
        return load16(reinterpret_cast<const quint16 *>(row) + 4 * x, count, to);
    case QImage::Format_RGBA8888:
        return load8(row + 4 * x, count, to);
    case QImage::Format_Grayscale16:
        return loadGray16(reinterpret_cast<const quint16 *>(row) + x, count, to);
    default:
        return loadGray(row + x, count, to);
    }
}

void samples::store(const float *from, int count, QImage::Format format, uchar *row)
{
    if (format == QImage::Format_RGBA64)
        store16(from, count, reinterpret_cast<quint16 *>(row));
    else if (format == QImage::Format_RGBA8888)
        store8(from, count, row);
    else if (format == QImage::Format_Grayscale16)
        storeGray16(from, count, reinterpret_cast<quint16 *>(row));
    else
        storeGray(from, count, row);
}

void samples::loadStored(const QImage &image, int y, float *to)
{
    const int count = image.width() * channels(image);
    if (isDeep(image))
        loadGray16(deepRow(image, y), count, to);
    else
        loadGray(image.constScanLine(y), count, to);
}

void samples::loadGrays(const QImage &image, int y, float *to)
{
    if (channels(image) == 1)
        loadStored(image, y, to);
    else if (isDeep(image))
        grays16(deepRow(image, y), image.width(), to);
    else
        grays8(image.constScanLine(y), image.width(), to);
}

void samples::storeStored(const float *from, const QImage &image, int y, uchar *row)
{
    const int count = image.width() * channels(image);
    auto *deep = reinterpret_cast<quint16 *>(row);
    if (isDeep(image))
        storeGray16(from, count, deep);
    else
        storeGray(from, count, row);
    if (channels(image) == 1)
        return;
    if (isDeep(image))
        copyAlpha16(deepRow(image, y), image.width(), deep);
    else
        copyAlpha8(image.constScanLine(y), image.width(), row);
}
