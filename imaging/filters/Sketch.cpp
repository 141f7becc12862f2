#include "imaging/filters/Sketch.h"

#include "imaging/Hot.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Ink.h"
#include "imaging/filters/Morphology.h"
#include "imaging/filters/Samples.h"
#include "imaging/filters/Simplify.h"

#include <cmath>

namespace sketch {

namespace {

double scaleOf(const QImage &image)
{
    return std::max(image.width(), image.height()) / 1000.0;
}

AlwaysInline float smoothstep(float low, float high, float v)
{
    float t = (v - low) / (high - low);
    t = t < 0 ? 0 : t > 1 ? 1 : t;
    return t * t * (3 - 2 * t);
}

Hot void inkBetween(const quint16 *fine, const quint16 *coarse, float threshold, int count, uchar *to)
{
    for (int x = 0; x < count; ++x)
        to[x] = uchar(int(255 * smoothstep(threshold, 2 * threshold, float(coarse[x] - fine[x]) / 257.f) + 0.5f));
}

// How dark a drawn line is at each pixel: where a fine blur is darker than a coarse one.
QImage linesOf(const QImage &image, double sigma, float threshold)
{
    QImage gray(image.size(), QImage::Format_Grayscale16);
    ink::forRows(gray, [&](int y, uchar *row) {
        std::vector<float> values(image.width());
        samples::loadGrays(image, y, values.data());
        for (float &v : values)
            v *= 257;
        samples::store(values.data(), image.width(), gray.format(), row);
    });
    const QImage fine = blurred(gray, sigma), coarse = blurred(gray, 1.6 * sigma);
    gray = {};
    QImage lines(image.size(), QImage::Format_Grayscale8);
    ink::forRows(lines, [&](int y, uchar *row) {
        inkBetween(reinterpret_cast<const quint16 *>(fine.constScanLine(y)),
                   reinterpret_cast<const quint16 *>(coarse.constScanLine(y)), threshold, image.width(), row);
    });
    return lines;
}

// Pencil strokes on paper: the darker a place, the more of it the strokes cover.
struct Strokes
{
    double length, width, degrees;
    double saturation;
    bool pressed = false; // light colours are laid on as strongly as greys: plans have few others
};

// `papers` has the grain of the strokes, and then how much of the paper shows.
Hot void coverPaper(const uchar *p, bool pressed, int count, float *papers)
{
    for (int x = 0; x < count; ++x) {
        const int r = p[4 * x], g = p[4 * x + 1], b = p[4 * x + 2];
        const int least = r < g ? r : g, darkest = least < b ? least : b;
        const float tone = pressed ? float(darkest) : 0.299f * float(r) + 0.587f * float(g) + 0.114f * float(b);
        const float edge = 1.6f * (1 - tone / 255);
        const float grain = 0.5f + 0.55f * papers[x]; // a deviation of about a quarter
        papers[x] = 0.85f * smoothstep(edge - 0.15f, edge + 0.15f, grain);
    }
}
Hot void whiten(const float *papers, int count, uchar *p)
{
    for (int x = 0; x < count; ++x)
        for (int c = 0; c < 4; ++c)
            p[4 * x + c] = uchar(int(float(p[4 * x + c]) + float(255 - p[4 * x + c]) * papers[x] + 0.5f));
}

void pencil(QImage &image, const Strokes &strokes)
{
    const double r = scaleOf(image);
    const double along = std::max(2.0, 6 * strokes.length * r), across = std::max(1.0, strokes.width * r);
    const double c = std::cos(strokes.degrees * M_PI / 180), s = -std::sin(strokes.degrees * M_PI / 180);
    adjust::shiftHsl(image, 0, strokes.saturation - 1);
    ink::forRows(image, [&, width = image.width()](int y, uchar *row) {
        std::vector<float> papers(width);
        ink::noiseAlong({y * s / along, y * c / across}, {c / along, -s / across}, width, 7, papers.data());
        coverPaper(row, strokes.pressed, width, papers.data());
        whiten(papers.data(), width, row);
    });
}

void towardsWhite(QImage &image, double share)
{
    adjust::ToneTable(false, [share](double v) { return v + (255 - v) * share; }).apply(image);
}

// Fewer tones, spread over those that the picture has: light plans keep their colours.
void inSteps(QImage &image, int value)
{
    if (value >= 9)
        return;
    const adjust::Levels levels = adjust::levelsOf(image);
    int low = 255, high = 0;
    for (const auto &channel : levels) {
        const auto [first, last] = adjust::rangeOf(channel, 0.005);
        low = std::min(low, first), high = std::max(high, last);
    }
    const adjust::Curve steps = adjust::posterize(2 + value);
    const double span = std::max(1, high - low);
    adjust::ToneTable(false, [=](double v) {
        return low + steps(std::clamp((v - low) * 255 / span, 0.0, 255.0)) * span / 255;
    }).apply(image);
}

constexpr int someInk = 76; // above it, a place of a plan belongs to a line

QImage withAlphaOf(QImage image, const QImage &original)
{
    ink::forRows(image, [&, width = image.width()](int y, uchar *row) {
        const uchar *old = original.constScanLine(y);
        for (int x = 0; x < width; ++x)
            row[4 * x + 3] = old[4 * x + 3];
    });
    return image;
}

// Colours without the lines: the lightest around, then the darkest of those.
QImage groundOf(const QImage &image, int radius)
{
    QImage ground(image.size(), image.format());
    const int width = image.width();
    for (int c = 0; c < 3; ++c) {
        QImage plane(image.size(), QImage::Format_Grayscale8);
        ink::forRows(plane, [&](int y, uchar *row) {
            const uchar *from = image.constScanLine(y) + c;
            for (int x = 0; x < width; ++x)
                row[x] = from[4 * x];
        });
        plane = dilated(plane, radius);
        plane = eroded(plane, radius);
        ink::forRows(ground, [&](int y, uchar *row) {
            const uchar *from = plane.constScanLine(y);
            for (int x = 0; x < width; ++x)
                row[4 * x + c] = from[x];
        });
    }
    return withAlphaOf(std::move(ground), image);
}

QImage spreadBy(const QImage &lines, double radius)
{
    return dilated(lines, std::max(1, int(std::lround(radius))));
}

// How much darker the picture is than its ground.
QImage inkOf(const QImage &image, const QImage &ground)
{
    QImage ink(image.size(), QImage::Format_Grayscale8);
    const int width = image.width();
    ink::forRows(ink, [&](int y, uchar *row) {
        const uchar *p = image.constScanLine(y), *light = ground.constScanLine(y);
        for (int x = 0; x < width; ++x, p += 4, light += 4) {
            const int most = std::max({int(light[0]), int(light[1]), int(light[2]), 1});
            row[x] = uchar(std::max(0.f, 1 - float(std::max({p[0], p[1], p[2]})) / float(most)) * 255 + 0.5f);
        }
    });
    return ink;
}

// Thick lines go over to another picture.
QImage takeWalls(QImage &lines, int radius)
{
    QImage solid(lines.size(), QImage::Format_Grayscale8);
    const int width = lines.width();
    ink::forRows(solid, [&](int y, uchar *row) {
        const uchar *from = lines.constScanLine(y);
        for (int x = 0; x < width; ++x)
            row[x] = from[x] > someInk ? 255 : 0;
    });
    solid = eroded(solid, radius);
    solid = dilated(solid, radius + 1);
    QImage walls = ink::blank(lines.size());
    uchar *bits = lines.bits();
    const qsizetype stride = lines.bytesPerLine();
    ink::forRows(walls, [&](int y, uchar *row) {
        const uchar *isWall = solid.constScanLine(y);
        uchar *line = bits + y * stride;
        for (int x = 0; x < width; ++x)
            if (isWall[x])
                row[x] = std::exchange(line[x], 0);
    });
    return walls;
}

// Colour gathers at the edges of an area.
void gatherAtEdges(QImage &image, double sigma)
{
    const QImage soft = blurred(image, sigma);
    ink::forRows(image, [&, width = image.width()](int y, uchar *p) {
        const uchar *s = soft.constScanLine(y);
        for (int x = 0; x < width; ++x, p += 4, s += 4) {
            const int edge = std::min(std::abs(p[0] - s[0]) + std::abs(p[1] - s[1]) + std::abs(p[2] - s[2]), 60);
            for (int c = 0; c < 3; ++c)
                p[c] = uchar(p[c] * (400 - edge) / 400);
        }
    });
}

bool goesOn(const Progress &progress, int percent)
{
    return !progress || progress(percent);
}

} // namespace

int lineGray(int step)
{
    constexpr int grays[] = {128, 115, 102, 88, 77, 64, 51, 34, 26, 13, 0};
    return step < 0 || step > 10 ? grays[10] : grays[step];
}

QImage drawn(const QImage &original, const Photo &look, const Progress &progress)
{
    const QImage image = original.convertToFormat(QImage::Format_RGBA8888);
    const double r = scaleOf(image);
    const bool isPencil = look.look == PhotoLook::Pencil, illustration = look.look == PhotoLook::Illustration;
    const int strength = illustration ? 2 : look.strength;
    QImage lines = linesOf(image, std::max(0.4, (1 + 0.4 * look.lineWidth) * r), float(8 - 1.5 * strength));
    if (look.noise > 0)
        ink::takeParts(lines, 25,
                       [least = 6 * look.noise * r * r](const ink::Part &part) { return double(part.size) < least; });
    if (!goesOn(progress, 25))
        return {};
    QImage color = simplified(image, std::max(1, int(std::lround((2 + 2 * look.spread) * r))));
    if (!goesOn(progress, 55))
        return {};

    const float shake = float(1.2 * look.distortion * r);
    lines = ink::moved(lines, {shake, shake, float(60 * r), 11});
    color = ink::movedColors(color, {shake / 2, shake / 2, float(60 * r), 11});
    adjust::ToneTable(false, adjust::contrast(0.08 * look.contrast)).apply(color);
    if (!isPencil) {
        adjust::shiftHsl(color, 0, 0.5 + 0.25 * look.saturation - 1);
        inSteps(color, look.posterization);
        towardsWhite(color, 0.15 * look.transparency);
    }
    ink::leaveGap(color, lines, look.margin * r, 165);
    if (!goesOn(progress, 80))
        return {};
    if (isPencil) {
        constexpr double lengths[] = {2, 4, 8}, saturations[] = {0.5, 0.8, 1.2};
        pencil(color, {lengths[std::clamp(look.strokeLength, 0, 2)], 1.0 + look.strokeWidth, 45 + 22.5 * look.direction,
                       saturations[std::clamp(look.color, 0, 2)]});
    }
    ink::draw(color, lines, lineGray(look.lineColor));
    return withAlphaOf(std::move(color), image);
}

QImage drawn(const QImage &original, const Plan &look, const Progress &progress)
{
    const QImage image = original.convertToFormat(QImage::Format_RGBA8888);
    const double r = scaleOf(image);
    QImage color = groundOf(image, std::max(1, int(std::lround(6 * r))));
    QImage lines = inkOf(image, color); // at last the thin ones only
    if (!goesOn(progress, 30))
        return {};

    // Small separate parts are letters: they stay. What is thick is a wall, the rest are thin lines.
    QImage letters = ink::blank(image.size());
    const double letterSize = (8 + 4 * look.text) * r;
    ink::takeParts(
        lines, someInk,
        [=](const ink::Part &part) {
            return part.around.width() - 1 < letterSize && part.around.height() - 1 < letterSize;
        },
        &letters);
    QImage walls = takeWalls(lines, std::max(1, int(std::lround(2 * r))));
    if (!goesOn(progress, 55))
        return {};

    const double w = image.width(), h = image.height();
    const double sideways = look.evenSides ? std::min(h / w, 1.0) : 1, down = look.evenSides ? std::min(w / h, 1.0) : 1;
    const auto wobble = [&](int amount, quint32 seed) {
        return ink::Wobble{float(int(amount * sideways) / 25.0 * r), float(int(amount * down) / 25.0 * r),
                           float(50 * r), seed};
    };
    lines = ink::moved(lines, wobble(look.wobble, 21));
    walls = ink::moved(walls, look.wallsApart ? wobble(look.wallWobble, 31) : wobble(look.wobble, 21));
    ink::extendRuns(lines, 20 * r, 1.2 * look.crossing * r);
    if (look.bold)
        lines = spreadBy(lines, r);
    if (look.bold || look.boldWalls)
        walls = spreadBy(walls, r);
    ink::forRows(lines, [&, smooth = look.smooth, width = image.width()](int y, uchar *row) {
        const uchar *wall = walls.constScanLine(y), *letter = letters.constScanLine(y);
        for (int x = 0; x < width; ++x) {
            const uchar v = std::max({row[x], wall[x], letter[x]});
            row[x] = smooth ? v : v > ink::half ? 255 : 0;
        }
    });
    walls = letters = {};
    if (!goesOn(progress, 75))
        return {};

    switch (look.look) {
    case PlanLook::Pencil:
        if (look.blur)
            color = blurred(color, look.blur * r);
        if (look.colorsRun)
            color = blurred(color, 2 * r);
        adjust::shiftHsl(color, 0, 0.5 + 0.25 * look.saturation - 1);
        pencil(color, {4, 2, 45, 1, true});
        break;
    case PlanLook::PencilStrokes: {
        constexpr double kept[] = {0, 0.1, 0.3, 0.6, 1};
        adjust::ToneTable(false, adjust::contrast(0.08 * look.contrast)).apply(color);
        // Less accurate strokes run over the borders of their areas.
        const float over = float((1 - kept[std::clamp(look.accuracy, 0, 4)]) * 8 * r);
        color = ink::movedColors(color, {over, over, float(12 * r), 41});
        pencil(color, {2.0 + 2 * look.strokeLength, 2, 45, 0.5 + 0.25 * look.saturation, true});
        break;
    }
    case PlanLook::Water:
    case PlanLook::WaterGap:
        color = simplified(color, std::max(1, int(std::lround(3 * r))));
        gatherAtEdges(color, 4 * r);
        adjust::shiftHsl(color, 0, 0.5 + 0.25 * look.saturation - 1);
        if (look.look == PlanLook::Water) {
            towardsWhite(color, 0.15 * look.transparency);
        } else {
            constexpr int sides[] = {165, 135, 105, 75, 45, 15};
            inSteps(color, look.posterization);
            ink::leaveGap(color, lines, (look.gapWidth + 1) * r, sides[std::clamp(look.gapDirection, 0, 5)]);
        }
        break;
    }
    ink::draw(color, lines, lineGray(look.lineColor));
    return withAlphaOf(std::move(color), image);
}

} // namespace sketch
