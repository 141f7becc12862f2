/*
 * Gives a picture the look of a painting or of an old print. The painting is built up in brushed:
 * Flow tells how steep the lightness is at a place, Brush holds the ready masks, and three sizes
 * of strokes are first collected and then laid down from coarse to fine. A grey surface is worked
 * in by underlaid, which both looks share and which also turns the picture into RGBA8888, the four
 * bytes per pixel that the loops here step by. The loops change colour only and leave the opacity
 * byte alone.
 */
#include "imaging/filters/Underlay.h"

#include "imaging/Parallel.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Detail.h"
#include "imaging/filters/Resample.h"

#include <cmath>
#include <vector>

namespace {

// Steps over half a turn, 7.5 degrees each; a stroke looks the same when turned by 180 degrees, so
// the other half needs no masks.
constexpr int directions = 24;

// One brush in all directions: how much of its colour a stroke leaves at each place.
class Brush
{
public:
    // The side is made odd so that a mask has a middle pixel: a length of 30 gives 31, with 15
    // pixels on either side.
    Brush(double length, double width) : m_side(std::max(3, int(std::ceil(length)) | 1)), m_masks(directions)
    {
        for (int d = 0; d < directions; ++d) {
            std::vector<uchar> &mask = m_masks[d];
            mask.resize(size_t(m_side) * m_side);
            const double c = std::cos(d * M_PI / directions), s = std::sin(d * M_PI / directions);
            for (int y = 0; y < m_side; ++y)
                for (int x = 0; x < m_side; ++x) {
                    const double dx = x - m_side / 2, dy = y - m_side / 2;
                    // Both are measured from the middle of the stroke in halves of its length and
                    // width, so 1 is the rim.
                    const double along = std::abs(dx * c + dy * s) * 2 / length, across = (dy * c - dx * s) * 2 / width;
                    // Full strength up to three quarters of the way to the tip, then an even fall
                    // to nothing.
                    const double end = std::clamp((1 - along) * 4, 0.0, 1.0);
                    // For wide strokes the side fades over about one pixel; the factor never drops
                    // below 1, so thin strokes fade from their middle line.
                    const double edge = std::clamp((1 - std::abs(across)) * std::max(1.0, width / 2), 0.0, 1.0);
                    const double hairs = 0.85 + 0.15 * std::cos(across * 9); // they part the paint
                    // The peak is 235 and not 255, so even the middle of a stroke lets a little of
                    // the paint below through.
                    mask[size_t(y) * m_side + x] = uchar(std::lround(235 * end * edge * hairs));
                }
        }
    }
    int side() const { return m_side; }
    const uchar *mask(int direction) const { return m_masks[direction].data(); }

private:
    int m_side;
    std::vector<std::vector<uchar>> m_masks;
};

struct Stroke
{
    int x, y, direction;
    uchar color[3];
};

// Where the lightness runs, and how steeply, on a small copy.
struct Flow
{
    QImage gray;
    double scale;
    explicit Flow(const QImage &image)
    {
        // With at least 3 pixels each way, the clamps in slope always find a place that has a
        // neighbour on every side.
        constexpr int longest = 500, least = 3; // a slope needs its neighbours
        const QSize size = image.size().scaled(longest, longest, Qt::KeepAspectRatio).expandedTo({least, least});
        gray = resample(image, size, Sampling::Mean).convertToFormat(QImage::Format_Grayscale8);
        gray = blurred(gray, 1.6);
        scale = double(gray.width()) / image.width();
    }
    std::pair<double, double> slope(double x, double y) const
    {
        const int gx = std::clamp(int(x * scale), 1, gray.width() - 2),
                  gy = std::clamp(int(y * scale), 1, gray.height() - 2);
        const auto at = [this](int px, int py) { return int(gray.constScanLine(py)[px]); };
        // The differences across two pixels of the small copy, positive where it gets lighter to
        // the right or downwards. Their length is what brushed compares with its limits.
        return {at(gx + 1, gy) - at(gx - 1, gy), at(gx, gy + 1) - at(gx, gy - 1)};
    }
};

} // namespace

QImage brushed(const QImage &original)
{
    const QImage image = original.convertToFormat(QImage::Format_RGBA8888);
    const double r = std::max(image.width(), image.height()) / 1000.0;
    // Tiny and null pictures come back unpainted, only converted.
    if (image.width() < 8 || image.height() < 8)
        return image;
    const Flow flow(image);
    QImage result = image;
    // Taking the writable bits separates result from image before any thread starts. Strokes go
    // into result, while image keeps the original colours for the means and for the details at the
    // end.
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    struct Size
    {
        double length, width, from; // thousandths; how steep a place must be
    };
    // At a longer side of 1000 pixels r is 1 and these are pixels. The long strokes have the limit
    // 0 and cover everything; the finer ones need a slope of 5 or 9.
    for (const auto &[length, width, from] : {Size{30, 7, 0}, {15, 3.6, 5}, {8, 1.6, 9}}) {
        const Brush brush(std::max(3.0, length * r), std::max(1.2, width * r));
        const double step = std::max(1.2, width * 0.8 * r);
        const int rows = int(image.height() / step) + 1, columns = int(image.width() / step) + 1,
                  half = brush.side() / 2;
        // A stroke has the mean colour of its width: thin dark lines leave no dots.
        const int longest = int(1800 / width);
        const QSize coarse = image.size().scaled(longest, longest, Qt::KeepAspectRatio).expandedTo({1, 1});
        const QImage means = coarse.width() < image.width() ? resample(image, coarse, Sampling::Mean) : image;
        // One list for each row, so that the threads collecting strokes need no lock and the order
        // does not depend on which finishes first.
        std::vector<std::vector<Stroke>> strokes(rows);
        parallelFor(rows, [&, from = from, length = length](int row) {
            for (int column = 0; column < columns; ++column) {
                // Each size has its own seeds, 30 to 34, 15 to 19 and 8 to 12, so the sizes do not
                // repeat each other's pattern.
                const quint32 seed = quint32(length);
                const double x = (column + 0.5 + 0.5 * detail::random(seed, column, row)) * step;
                const double y = (row + 0.5 + 0.5 * detail::random(seed + 1, column, row)) * step;
                const auto [dx, dy] = flow.slope(x, y);
                const double steep = std::hypot(dx, dy);
                // Only the middle size has the limit 5, so it alone is thinned out at random.
                if (steep < from || (from == 5 && detail::random(seed + 2, column, row) > 0.6))
                    continue;
                // Along the edges; on even ground in long curves.
                const double free = 0.6 + 0.9 * std::sin(x / (170 * r)) + 0.7 * std::cos(y / (120 * r));
                // The slope turned by a quarter, so strokes follow an edge instead of crossing it.
                // For an upright edge, dx = 50 and dy = 0 give half of pi and so direction 12, an
                // upright stroke. Where the slope is 3 or less its direction says little, and the
                // curves take over.
                const double angle = (steep > 3 ? std::atan2(dx, -dy) : free) +
                                     0.25 * detail::random(seed + 3, column, row);
                int direction = int(std::lround(angle / M_PI * directions)) % directions;
                // The remainder keeps its sign in C++: -10 becomes 14, which is the same line half
                // a turn further.
                direction += direction < 0 ? directions : 0;
                const int px = std::clamp(int(x), 0, image.width() - 1), py = std::clamp(int(y), 0, image.height() - 1);
                const uchar *p = means.constScanLine(py * means.height() / image.height()) +
                                 4 * (px * means.width() / image.width());
                // One shift for all three channels makes strokes differ in lightness rather than
                // in hue.
                const int light = int(7 * detail::random(seed + 4, column, row));
                Stroke stroke{px, py, direction, {}};
                for (int c = 0; c < 3; ++c)
                    stroke.color[c] = uchar(std::clamp(p[c] + light, 0, 255));
                strokes[row].push_back(stroke);
            }
        });
        // Each run of rows takes its part of every stroke, in the same order.
        parallelRuns(image.height(), 64, [&](int top, int bottom) {
            // The rows whose strokes can reach into this run, with two spare rows because strokes
            // are moved off their grid. With step 5.6, half 15 and top 64 it starts at row 6. Too
            // few rows would show as seams between the runs.
            const int first = std::max(0, int((top - half) / step) - 2),
                      last = std::min(rows - 1, int((bottom + half) / step) + 2);
            for (int row = first; row <= last; ++row)
                for (const Stroke &stroke : strokes[row]) {
                    const uchar *mask = brush.mask(stroke.direction);
                    const int left = std::max(0, stroke.x - half), right = std::min(image.width(), stroke.x + half + 1);
                    for (int y = std::max(top, stroke.y - half); y < std::min(bottom, stroke.y + half + 1); ++y) {
                        // The mask's middle lies on the stroke's place; where the picture cuts the
                        // stroke off at the left, reading starts further inside the mask.
                        const uchar *from = mask + qsizetype(y - stroke.y + half) * brush.side() + left - stroke.x +
                                            half;
                        uchar *to = bits + y * stride + 4 * left;
                        for (int x = left; x < right; ++x, to += 4, ++from)
                            if (*from)
                                for (int c = 0; c < 3; ++c)
                                    to[c] = uchar(to[c] + (stroke.color[c] - to[c]) * *from / 255);
                    }
                }
        });
    }
    // What is finer than any brush is drawn in last: cords, legs of tables.
    const QImage gray = image.convertToFormat(QImage::Format_Grayscale8);
    // A picture of 4000 pixels has r = 4 and is blurred by 4 on a quarter-size copy, which amounts
    // to 16 at full size.
    const int part = std::max(1, int(r)); // a wide blur needs no finer copy
    const QSize less = (image.size() / part).expandedTo({1, 1});
    const QImage soft = resample(blurred(resample(gray, less, Sampling::Mean), std::max(1.0, 4 * r / part)),
                                 image.size(), Sampling::Linear);
    parallelRuns(image.height(), 32, [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            const uchar *sharp = gray.constScanLine(y), *wide = soft.constScanLine(y), *p = image.constScanLine(y);
            uchar *out = bits + y * stride;
            // The original returns where it differs from its surroundings by more than 18 levels:
            // a difference of 30 gives a share of 96, and from 46 on it stays at 220, so some
            // paint remains.
            for (int x = 0; x < image.width(); ++x, p += 4, out += 4)
                if (const int share = std::clamp((std::abs(sharp[x] - wide[x]) - 18) * 8, 0, 220))
                    for (int c = 0; c < 3; ++c)
                        out[c] = uchar(out[c] + (p[c] - out[c]) * share / 255);
        }
    });
    return result;
}

// Without a surface, or with a level or size of 0 or less, the picture is returned as it was,
// though converted to RGBA8888; later steps count on that.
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
    // A stretched surface is measured by the picture, a repeated one by its own size at a longer
    // side of 1000 pixels.
    const QSize wanted = underlay.stretched ? image.size() * underlay.size
                                            : underlay.surface.size() * (underlay.size * scale);
    // At least one pixel each way, since place divides by the side.
    const QImage surface = resample(underlay.surface.convertToFormat(QImage::Format_Grayscale8),
                                    wanted.expandedTo({1, 1}), Sampling::Linear);
    const QPoint start = underlay.offset + (underlay.stretched ? QPoint((image.width() - surface.width()) / 2,
                                                                        (image.height() - surface.height()) / 2)
                                                               : QPoint());
    // Beyond a stretched surface its rim pixel goes on. A repeated one wraps, also left of its
    // start: -3 with a side of 10 gives 7.
    const auto place = [&](int v, int side) {
        return underlay.stretched ? std::clamp(v, 0, side - 1) : (v % side + side) % side;
    };
    const int level = int(std::lround(underlay.level * 256));
    parallelRows(image, [&, width = image.width()](int y, uchar *p) {
        const uchar *row = surface.constScanLine(place(y - start.y(), surface.height()));
        for (int x = 0; x < width; ++x, p += 4) {
            const int t = row[place(x - start.x(), surface.width())];
            for (int c = 0; c < 3; ++c) {
                // Full effect reaches black at 0 and white at 255. A surface of 64 turns 200 into
                // 100; at level 128, which is one half, the pixel becomes 150.
                const int full = t >= 128 ? p[c] + (255 - p[c]) * (t - 128) / 127 : p[c] * t / 128;
                p[c] = uchar(p[c] + (((full - p[c]) * level) >> 8));
            }
        }
    });
    return image;
}

// Both curves are joined into one table, first before second, and the picture is passed through
// once.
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
            // Fourth powers keep the middle nearly untouched: far is 0 there, 1 halfway along a
            // side and 2 in the corners, which gives 80 and, capped, 120 parts of white out of
            // 255.
            const float u = 2.f * float(x) / float(width) - 1, far = u * u * u * u + vv * vv;
            const int white = std::min(120, int(80 * far));
            for (int c = 0; c < 3; ++c)
                p[c] = uchar(p[c] + (255 - p[c]) * white / 255);
        }
    });
}

// The first underlaid must come before the toning even when `brush` is missing, because it brings
// the pixels into the format for the steps after it. The wall goes on after the toning, so its
// grain is not tinted or flattened with the picture.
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
    // Sharpening comes before the strokes, because they take their colours and directions from
    // this picture.
    image = detail::sharpened(image, painting.sharpness, detail::neighbourOf(image.size()));
    image = brushed(image);
    Underlay relief = painting.underlay;
    // The factor applies before underlaid caps the level at 1, so a level of 2 still counts as
    // 0.54.
    relief.level *= 0.27; // the strokes themselves carry the colours
    image = underlaid(std::move(image), relief);
    toned(image, adjust::brightness(painting.brightness / 2), adjust::contrast(painting.contrast));
    return image;
}
