/*
 * Makes grey relief pictures of brush strokes and a pencil grain, and lists them by name with the
 * function that draws each. strokes paints a height map stroke by stroke, lights it with relief,
 * adds some of the height back and evens the greys with levelled. Each random trait comes from the
 * stroke's index and a fixed channel number, so the pictures come out the same on each run.
 * reliefs itself draws nothing; the work happens when an entry's function is called.
 */
#include "tools/make_assets/Assets.h"
#include "tools/make_assets/Noise.h"

using namespace Qt::StringLiterals;

namespace {

constexpr QSize sheet(512, 512);
constexpr QSize canvas(1024, 768);

struct Brush
{
    // Width and length are full mean sizes in canvas pixels; strokes varies and halves them.
    double width, length, hairs; // hairs: how uneven a stroke is across, 0 to 1
    int count;
    std::function<double(double u, double v)> direction; // radians
    quint32 seed;
};

// Short strokes that follow a direction field, each with its hairs, seen in low light.
QImage strokes(const Brush &brush)
{
    const int w = canvas.width(), h = canvas.height();
    QImage heights(canvas, QImage::Format_Grayscale8);
    heights.fill(128);
    const Noise noise(brush.seed);
    // Later strokes cover earlier ones, so the order of the indices is part of the picture.
    for (int i = 0; i < brush.count; ++i) {
        const double u = noise.random(i, 1), v = noise.random(i, 2);
        const double angle = brush.direction(u, v) + 0.35 * (noise.random(i, 3) - 0.5);
        const double width = brush.width * (0.7 + 0.6 * noise.random(i, 4)) / 2;
        const double length = brush.length * (0.6 + 0.8 * noise.random(i, 5)) / 2;
        const double base = 70 + 120 * noise.random(i, 6);
        const double c = std::cos(angle), s = std::sin(angle);
        // Half the stroke's diagonal, so the square around the centre holds it at any angle. The
        // loops cut it off at the canvas border.
        const int reach = int(std::hypot(width, length)) + 1;
        const int cx = int(u * w), cy = int(v * h);
        for (int y = std::max(0, cy - reach); y < std::min(h, cy + reach); ++y)
            for (int x = std::max(0, cx - reach); x < std::min(w, cx + reach); ++x) {
                // Turns the pixel into the stroke's own axes: along its length and across its
                // width.
                const double along = (x - cx) * c + (y - cy) * s, across = (y - cy) * c - (x - cx) * s;
                if (std::abs(across) > width)
                    continue;
                // floor, not a plain cast, keeps the hair at the middle as wide as the others:
                // -0.5 falls in hair -1 and 0.5 in hair 0.
                const int hair = int(std::floor(across / 1.7));
                // Each hair stops up to 30% short of the full length, which frays the tips.
                const double end = length * (1 - 0.3 * noise.random(i, hair, 8)) - std::abs(along);
                if (end < 0)
                    continue;
                const double round = 1 - std::pow(across / width, 4);
                // With hairs at 1 this stays between 40 and 250, so a full stroke is not clipped.
                const double tone = base + brush.hairs * 60 * (noise.random(i, hair, 7) - 0.5) + 30 * round;
                const double paint = step(0, 2.4, width - std::abs(across)) * step(0, 0.3 * length, end); // thin rims
                uchar &value = heights.scanLine(y)[x];
                value = uchar(std::clamp(mix(value, tone, paint), 0.0, 255.0));
            }
    }
    // A little of the height itself, so that strokes towards the light do not vanish.
    QImage light = relief(heights, 0.5);
    // A height of 190 adds about 13 to the light.
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            uchar &value = light.scanLine(y)[x];
            value = uchar(std::clamp(value + 0.22 * (heights.constScanLine(y)[x] - 128), 0.0, 255.0));
        }
    return levelled(light, 36);
}

QImage pencilGrain()
{
    const QImage white = paintGrey(
        sheet, [noise = Noise(301)](double u, double v) { return 255 * noise.random(int(u * 512), int(v * 512)); });
    QImage soft(sheet, QImage::Format_Grayscale8); // along 45 degrees
    for (int y = 0; y < 512; ++y)
        for (int x = 0; x < 512; ++x) {
            int sum = 0;
            // Nineteen pixels on a rising diagonal are averaged. Adding 512 keeps both indices
            // positive at the edges, and levelled then restores the contrast that averaging takes
            // away.
            for (int k = -9; k <= 9; ++k)
                sum += white.constScanLine((y - k + 512) % 512)[(x + k + 512) % 512];
            soft.scanLine(y)[x] = uchar(sum / 19);
        }
    return levelled(soft, 60);
}

} // namespace

Assets reliefs()
{
    const Noise flow(270);
    const auto swirl = [flow](double u, double v) { return 3.2 * flow.cloud(u, v, 3, 2, 2); };
    const auto along = [](double radians) { return [radians](double, double) { return radians; }; };
    // The angle from the centre plus a quarter turn runs along a circle: right of the centre it is
    // pi / 2, a vertical stroke.
    const auto around = [](double u, double v) { return std::atan2(v - 0.5, u - 0.5) + pi / 2; };
    // The drawing functions outlive this call, so they hold copies of the direction fields.
    return {
        {u"picture/00_絵画調"_s,
         [=] {
             return strokes({12, 46, 0.8, 9000, swirl, 261});
         }},
        {u"picture/01_細筆"_s,
         [=] {
             return strokes({5, 26, 0.7, 26000, swirl, 262});
         }},
        {u"picture/02_平筆"_s,
         [=] {
             return strokes({22, 70, 1, 4200, swirl, 263});
         }},
        {u"picture/03_横塗り"_s,
         [=] {
             return strokes({14, 90, 0.9, 5200, along(0.05), 264});
         }},
        {u"picture/04_縦塗り"_s,
         [=] {
             return strokes({14, 90, 0.9, 5200, along(pi / 2), 265});
         }},
        {u"picture/05_斜め塗り"_s,
         [=] {
             return strokes({14, 80, 0.9, 5600, along(-pi / 4), 266});
         }},
        {u"picture/06_渦"_s,
         [=] {
             return strokes({12, 50, 0.8, 9000, around, 267});
         }},
        {u"picture/07_点描"_s,
         [=] {
             return strokes({11, 9, 0.3, 16000, swirl, 268});
         }},
        {u"hand/pen"_s, pencilGrain},
    };
}
