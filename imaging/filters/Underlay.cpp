#include "imaging/filters/Underlay.h"

#include "imaging/Parallel.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Detail.h"
#include "imaging/filters/Resample.h"
#include "imaging/filters/Strokes.h"

#include <cmath>

QImage underlaid(QImage image, const Underlay &look)
{
    Underlay underlay = look;
    underlay.level = std::min(underlay.level, 1.0);
    underlay.size = std::min(underlay.size, 2.0); // damaged boards may ask for more than memory holds
    image.convertTo(QImage::Format_RGBA8888);
    if (image.isNull() || underlay.surface.isNull() || underlay.level <= 0 || underlay.size <= 0)
        return image;
    const double scale = std::max(image.width(), image.height()) /
                         1000.0; // tiles look alike at every size of the picture
    const QSize wanted = underlay.stretched ? image.size() * underlay.size
                                            : underlay.surface.size() * (underlay.size * scale);
    const QImage surface = resample(underlay.surface.convertToFormat(QImage::Format_Grayscale8),
                                    wanted.expandedTo({1, 1}), Sampling::Linear);
    const QPoint start = underlay.offset + (underlay.stretched ? QPoint((image.width() - surface.width()) / 2,
                                                                        (image.height() - surface.height()) / 2)
                                                               : QPoint());
    const auto place = [&](int v, int side) {
        return underlay.stretched ? std::clamp(v, 0, side - 1) : (v % side + side) % side;
    };
    const int level = int(std::lround(underlay.level * 256));
    parallelRows(image, [&, width = image.width()](int y, uchar *p) {
        const uchar *row = surface.constScanLine(place(y - start.y(), surface.height()));
        for (int x = 0; x < width; ++x, p += 4) {
            const int t = row[place(x - start.x(), surface.width())];
            for (int c = 0; c < 3; ++c) {
                const int full = t >= 128 ? p[c] + (255 - p[c]) * (t - 128) / 127 : p[c] * t / 128;
                p[c] = uchar(p[c] + (((full - p[c]) * level) >> 8));
            }
        }
    });
    return image;
}

static void toned(QImage &image, const adjust::Curve &first, const adjust::Curve &second)
{
    adjust::ToneTable(false, adjust::then(first, second)).apply(image);
}

// Paler towards the edges, as prints fade.
static void fade(QImage &image)
{
    parallelRows(image, [width = image.width(), height = image.height()](int y, uchar *p) {
        const float v = (2.f * float(y) / float(height) - 1), vv = v * v;
        for (int x = 0; x < width; ++x, p += 4) {
            const float u = 2.f * float(x) / float(width) - 1, far = u * u * u * u + vv * vv;
            const int white = std::min(120, int(80 * far));
            for (int c = 0; c < 3; ++c)
                p[c] = uchar(p[c] + (255 - p[c]) * white / 255);
        }
    });
}

QImage recollected(QImage image, const QImage &brush, const QImage &wall, double level)
{
    image = underlaid(std::move(image), {brush, true, 0.15});
    adjust::ToneTable(false, adjust::tint(35, 0.2), adjust::ToneTable::Gray).apply(image);
    toned(image, adjust::contrast(-0.26), adjust::brightness(0.15 + (level - 0.1)));
    image = underlaid(std::move(image), {wall, false, 0.12});
    fade(image);
    return image;
}

QImage painted(QImage image, const Painting &painting)
{
    image.convertTo(QImage::Format_RGBA8888);
    image = detail::sharpened(image, painting.sharpness, detail::neighbourOf(image.size()));
    image = brushed(image);
    Underlay relief = painting.underlay;
    relief.level *= 0.27; // the strokes themselves carry the colours
    image = underlaid(std::move(image), relief);
    toned(image, adjust::brightness(painting.brightness / 2), adjust::contrast(painting.contrast));
    return image;
}
