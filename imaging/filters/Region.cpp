/*
 * Finds and reshapes areas of a picture, held as grey masks in which 255 belongs and 0 does not.
 * similarTo makes such a mask from a colour, connectedTo keeps the part that hangs together with a
 * point, and the other two soften a mask or turn it into a band along its edge. Each returns a new
 * picture, so they can be chained.
 */
#include "imaging/filters/Region.h"

#include "imaging/Parallel.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Morphology.h"
#include "imaging/filters/Samples.h"

QImage similarTo(const QImage &original, const QColor &color, int tolerance)
{
    const QImage image = samples::normal(original);
    QImage area(image.size(), QImage::Format_Grayscale8);
    const QRgba64 wanted = color.rgba64();
    // Deep pictures have 16 bits a channel, where one step of 8 bits is 257: tolerance 10 becomes
    // 2570. For the others the wanted colour is brought down instead, 65535 to 255.
    const int unit = samples::isDeep(image) ? 257 : 1, limit = tolerance * unit, channels = samples::channels(image);
    const int values[4] = {wanted.red() / (257 / unit), wanted.green() / (257 / unit), wanted.blue() / (257 / unit),
                           wanted.alpha() / (257 / unit)};
    const bool nothing = color.alpha() == 0;
    const int width = image.width();
    const auto row = [&](const auto *p, uchar *to) {
        for (int x = 0; x < width; ++x, p += channels) {
            bool same = true;
            // Pixel and colour only have to agree on being fully transparent or not; other alphas
            // are not compared.
            if (channels == 4 && nothing != (p[3] == 0))
                same = false;
            for (int c = 0; same && !nothing && c < std::min(channels, 3); ++c)
                same = std::abs(int(p[c]) - values[c]) <= limit;
            to[x] = same ? 255 : 0;
        }
    };
    parallelRows(area, [&](int y, uchar *to) {
        samples::isDeep(image) ? row(reinterpret_cast<const quint16 *>(image.constScanLine(y)), to)
                               : row(image.constScanLine(y), to);
    });
    return area;
}

QImage connectedTo(const QImage &area, QPoint point)
{
    QImage found(area.size(), QImage::Format_Grayscale8);
    found.fill(0);
    if (!area.rect().contains(point) || area.constScanLine(point.y())[point.x()] < 128)
        return found;
    uchar *bits = found.bits();
    const qsizetype stride = found.bytesPerLine();
    std::vector<QPoint> open{point};
    while (!open.empty()) {
        const QPoint p = open.back();
        open.pop_back();
        const uchar *row = area.constScanLine(p.y());
        uchar *out = bits + p.y() * stride;
        // Two runs can have put the same one on the stack.
        if (out[p.x()])
            continue;
        int left = p.x(), right = p.x();
        while (left > 0 && row[left - 1] >= 128)
            --left;
        while (right + 1 < area.width() && row[right + 1] >= 128)
            ++right;
        std::fill(out + left, out + right + 1, 255);
        for (const int y : {p.y() - 1, p.y() + 1}) {
            if (y < 0 || y >= area.height())
                continue;
            const uchar *next = area.constScanLine(y), *done = bits + y * stride;
            // One seed for each white run that touches this one; its full width is found when it
            // is taken from the stack. For a run from 3 to 9 next to white at 1 to 4 and 7 to 8,
            // the seeds are 3 and 7.
            for (int x = left; x <= right; ++x)
                if (next[x] >= 128 && !done[x] && (x == left || next[x - 1] < 128))
                    open.emplace_back(x, y);
        }
    }
    return found;
}

QImage feathered(const QImage &area, double radius)
{
    return blurred(area, radius / 2);
}

QImage borderOf(const QImage &area, int width)
{
    // The odd pixel goes outside: width 5 grows by 3 and shrinks by 2.
    QImage outer = dilated(area, (width + 1) / 2);
    const QImage inner = eroded(area, width / 2);
    for (int y = 0; y < outer.height(); ++y)
        for (int x = 0; x < outer.width(); ++x)
            outer.scanLine(y)[x] = uchar(outer.constScanLine(y)[x] * (255 - inner.constScanLine(y)[x]) / 255);
    return outer;
}
