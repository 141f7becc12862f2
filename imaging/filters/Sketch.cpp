#include "imaging/filters/Sketch.h"

#include "imaging/filters/Adjust.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Detail.h"
#include "imaging/filters/Morphology.h"
#include "imaging/filters/Plane.h"

#include <cmath>

namespace sketch {

namespace {

using Floats = Plane<float>;

double scaleOf(const QImage &image)
{
    return std::max(image.width(), image.height()) / 1000.0;
}

float smoothstep(float low, float high, float v)
{
    const float t = std::clamp((v - low) / (high - low), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

// Smooth noise from −1 to 1 whose hills are `length` apart.
float noise(float x, float y, float length, quint32 seed)
{
    x /= length, y /= length;
    const int left = int(std::floor(x)), top = int(std::floor(y));
    const float fx = smoothstep(0, 1, x - left), fy = smoothstep(0, 1, y - top);
    const auto v = [&](int dx, int dy) { return detail::random(seed, left + dx, top + dy); };
    return (v(0, 0) * (1 - fx) + v(1, 0) * fx) * (1 - fy) + (v(0, 1) * (1 - fx) + v(1, 1) * fx) * fy;
}

Floats grayOf(const QImage &image)
{
    Floats gray(image.size());
    gray.forRows([&](int y) {
        const uchar *p = image.constScanLine(y);
        for (int x = 0; x < gray.width; ++x, p += 4)
            gray.row(y)[x] = 0.299f * p[0] + 0.587f * p[1] + 0.114f * p[2];
    });
    return gray;
}

// Even areas with sharp borders: each pixel takes the calmest of the four squares that touch it.
QImage simplified(const QImage &image, int radius)
{
    const int width = image.width(), height = image.height();
    QImage result(image.size(), image.format());
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    constexpr int band = 128;
    parallelFor((height + band - 1) / band, [&](int part) {
        // Sums over everything above and left: of the colours, of the lightness and of its square.
        const int from = part * band, to = std::min(height, from + band);
        const int top = from - radius, rows = to - from + 2 * radius + 1, columns = width + 2 * radius + 1;
        std::vector<std::array<double, 5>> sums(qsizetype(rows) * columns, std::array<double, 5>{});
        for (int y = 1; y < rows; ++y) {
            const uchar *row = image.constScanLine(std::clamp(top + y - 1, 0, height - 1));
            std::array<double, 5> line{};
            for (int x = 1; x < columns; ++x) {
                const uchar *p = row + 4 * std::clamp(x - 1 - radius, 0, width - 1);
                const double gray = 0.299 * p[0] + 0.587 * p[1] + 0.114 * p[2];
                const double add[5] = {double(p[0]), double(p[1]), double(p[2]), gray, gray * gray};
                for (int k = 0; k < 5; ++k)
                    sums[qsizetype(y) * columns + x][k] = sums[qsizetype(y - 1) * columns + x][k] + (line[k] += add[k]);
            }
        }
        const double count = (radius + 1) * (radius + 1);
        for (int y = from; y < to; ++y) {
            const uchar *old = image.constScanLine(y);
            for (int x = 0; x < width; ++x) {
                double calmest = 1e18;
                std::array<double, 5> best{};
                for (int corner = 0; corner < 4; ++corner) {
                    const int x0 = x + (corner % 2) * radius, y0 = y - from + (corner / 2) * radius;
                    const auto &a = sums[qsizetype(y0) * columns + x0],
                               &b = sums[qsizetype(y0) * columns + x0 + radius + 1];
                    const auto &c = sums[qsizetype(y0 + radius + 1) * columns + x0],
                               &d = sums[qsizetype(y0 + radius + 1) * columns + x0 + radius + 1];
                    std::array<double, 5> mean;
                    for (int k = 0; k < 5; ++k)
                        mean[k] = (d[k] - b[k] - c[k] + a[k]) / count;
                    if (const double spread = mean[4] - mean[3] * mean[3]; spread < calmest)
                        calmest = spread, best = mean;
                }
                uchar *p = bits + y * stride + 4 * x;
                for (int k = 0; k < 3; ++k)
                    p[k] = uchar(std::clamp(best[k] + 0.5, 0.0, 255.0));
                p[3] = old[4 * x + 3];
            }
        }
    });
    return result;
}

// Connected parts above a limit: work(pixels) for each of them.
void forParts(const Floats &plane, float limit, const std::function<void(const std::vector<qsizetype> &)> &work)
{
    std::vector<bool> seen(plane.values.size());
    std::vector<qsizetype> part;
    for (qsizetype start = 0; start < qsizetype(plane.values.size()); ++start) {
        if (seen[start] || plane.values[start] <= limit)
            continue;
        part = {start};
        seen[start] = true;
        for (size_t next = 0; next < part.size(); ++next) {
            const int x = int(part[next] % plane.width), y = int(part[next] / plane.width);
            for (int dy = -1; dy <= 1; ++dy) {
                for (int dx = -1; dx <= 1; ++dx) {
                    if (x + dx < 0 || y + dy < 0 || x + dx >= plane.width || y + dy >= plane.height)
                        continue;
                    const qsizetype at = qsizetype(y + dy) * plane.width + x + dx;
                    if (!seen[at] && plane.values[at] > limit) {
                        seen[at] = true;
                        part.push_back(at);
                    }
                }
            }
        }
        work(part);
    }
}

// How dark a drawn line is at each pixel, 0 to 1: where a fine blur is darker than a coarse one.
Floats linesOf(const QImage &image, double sigma, float threshold)
{
    QImage gray(image.size(), QImage::Format_Grayscale16);
    const Floats light = grayOf(image);
    for (int y = 0; y < gray.height(); ++y)
        std::transform(light.row(y), light.row(y) + light.width, reinterpret_cast<quint16 *>(gray.scanLine(y)),
                       [](float v) { return quint16(v * 257 + 0.5f); });
    const QImage fine = blurred(gray, sigma), coarse = blurred(gray, 1.6 * sigma);
    Floats lines(image.size());
    lines.forRows([&](int y) {
        const auto *a = reinterpret_cast<const quint16 *>(fine.constScanLine(y)),
                   *b = reinterpret_cast<const quint16 *>(coarse.constScanLine(y));
        for (int x = 0; x < lines.width; ++x)
            lines.row(y)[x] = smoothstep(threshold, 2 * threshold, (b[x] - a[x]) / 257.f);
    });
    return lines;
}

struct Wobble
{
    float x = 0, y = 0, length = 1; // how far, and how long its waves are
    quint32 seed = 1;
};

Floats moved(const Floats &plane, const Wobble &by)
{
    if (by.x < 0.05f && by.y < 0.05f)
        return plane;
    Floats result(QSize(plane.width, plane.height));
    result.forRows([&](int y) {
        for (int x = 0; x < result.width; ++x)
            result.row(y)[x] = plane.sample(x + by.x * noise(x, y, by.length, by.seed),
                                            y + by.y * noise(x, y, by.length, by.seed + 1));
    });
    return result;
}

QImage moved(const QImage &image, const Wobble &by)
{
    if (by.x < 0.05f && by.y < 0.05f)
        return image;
    QImage result(image.size(), image.format());
    uchar *bits = result.bits();
    parallelRuns(image.height(), 16, [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            auto *out = reinterpret_cast<quint32 *>(bits + y * result.bytesPerLine());
            for (int x = 0; x < image.width(); ++x) {
                const int sx = std::clamp(int(std::lround(x + by.x * noise(x, y, by.length, by.seed))), 0,
                                          image.width() - 1);
                const int sy = std::clamp(int(std::lround(y + by.y * noise(x, y, by.length, by.seed + 1))), 0,
                                          image.height() - 1);
                out[x] = reinterpret_cast<const quint32 *>(image.constScanLine(sy))[sx];
            }
        }
    });
    return result;
}

// Pencil strokes on paper: the darker a place, the more of it the strokes cover.
struct Strokes
{
    double length, width, degrees;
    double saturation;
    bool pressed = false; // light colours are laid on as strongly as greys: plans have few others
};

QImage penciled(const QImage &image, const Strokes &strokes)
{
    const double r = scaleOf(image);
    const float along = float(std::max(2.0, 6 * strokes.length * r)), across = float(std::max(1.0, strokes.width * r));
    const float c = float(std::cos(strokes.degrees * M_PI / 180)), s = float(-std::sin(strokes.degrees * M_PI / 180));
    QImage color = image;
    adjust::shiftHsl(color, 0, strokes.saturation - 1);
    uchar *bits = color.bits();
    const qsizetype stride = color.bytesPerLine();
    parallelRuns(image.height(), 16, [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            uchar *p = bits + y * stride;
            for (int x = 0; x < image.width(); ++x, p += 4) {
                const float u = (x * c + y * s) / along, v = (-x * s + y * c) / across;
                const float grain = 0.5f + 0.55f * noise(u, v, 1, 7); // a deviation of about a quarter
                const float tone = strokes.pressed ? std::min({p[0], p[1], p[2]})
                                                   : 0.299f * p[0] + 0.587f * p[1] + 0.114f * p[2];
                const float light = tone / 255;
                const float edge = 1.6f * (1 - light), paper = 0.85f * smoothstep(edge - 0.15f, edge + 0.15f, grain);
                for (int k = 0; k < 3; ++k)
                    p[k] = uchar(p[k] + (255 - p[k]) * paper + 0.5f);
            }
        }
    });
    return color;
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

// Leaves the paper white beside lines, on the side that lies in the given direction.
void leaveGap(QImage &image, const Floats &lines, double width, double degrees)
{
    const int steps = int(std::lround(width));
    if (steps < 1)
        return;
    const float dx = float(std::cos(degrees * M_PI / 180)), dy = float(-std::sin(degrees * M_PI / 180));
    uchar *bits = image.bits();
    const qsizetype stride = image.bytesPerLine();
    lines.forRows([&](int y) {
        uchar *p = bits + y * stride;
        for (int x = 0; x < lines.width; ++x, p += 4)
            for (int k = 1; k <= steps; ++k)
                if (lines.at(int(std::lround(x - k * dx)), int(std::lround(y - k * dy))) > 0.5f) {
                    p[0] = p[1] = p[2] = 255;
                    break;
                }
    });
}

// Lines of a colour over the picture: the darker of both.
void drawLines(QImage &image, const Floats &lines, int gray)
{
    uchar *bits = image.bits();
    const qsizetype stride = image.bytesPerLine();
    lines.forRows([&](int y) {
        uchar *p = bits + y * stride;
        for (int x = 0; x < lines.width; ++x, p += 4) {
            const auto ink = uchar(255 - lines.row(y)[x] * (255 - gray) + 0.5f);
            for (int k = 0; k < 3; ++k)
                p[k] = std::min(p[k], ink);
        }
    });
}

QImage withAlphaOf(QImage image, const QImage &original)
{
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.scanLine(y)[4 * x + 3] = original.constScanLine(y)[4 * x + 3];
    return image;
}

// Colours without the lines: the lightest around, then the darkest of those.
QImage groundOf(const QImage &image, int radius)
{
    QImage planes[3];
    for (int c = 0; c < 3; ++c) {
        planes[c] = QImage(image.size(), QImage::Format_Grayscale8);
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                planes[c].scanLine(y)[x] = image.constScanLine(y)[4 * x + c];
        planes[c] = eroded(dilated(planes[c], radius), radius);
    }
    QImage ground = image;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            for (int c = 0; c < 3; ++c)
                ground.scanLine(y)[4 * x + c] = planes[c].constScanLine(y)[x];
    return ground;
}

Floats spreadBy(const Floats &plane, double radius)
{
    QImage gray(plane.width, plane.height, QImage::Format_Grayscale8);
    for (int y = 0; y < plane.height; ++y)
        std::transform(plane.row(y), plane.row(y) + plane.width, gray.scanLine(y),
                       [](float v) { return uchar(v * 255 + 0.5f); });
    gray = dilated(gray, std::max(1, int(std::lround(radius))));
    Floats result(gray.size());
    for (int y = 0; y < plane.height; ++y)
        std::transform(gray.constScanLine(y), gray.constScanLine(y) + plane.width, result.row(y),
                       [](uchar v) { return v / 255.f; });
    return result;
}

// Straight runs go on a little beyond their ends, as a hand draws corners.
void extendRuns(Floats &lines, double shortest, double by)
{
    const int reach = int(std::lround(by));
    if (reach < 1)
        return;
    const Floats source = lines;
    const auto extend = [&](int length, const std::function<float(int)> &get,
                            const std::function<void(int, float)> &put) {
        for (int from = 0; from < length;) {
            if (get(from) <= 0.3f) {
                ++from;
                continue;
            }
            int to = from;
            while (to < length && get(to) > 0.3f)
                ++to;
            if (to - from > shortest)
                for (int k = 1; k <= reach; ++k) {
                    const float fade = 1 - float(k) / float(reach + 1);
                    if (from - k >= 0)
                        put(from - k, get(from) * fade);
                    if (to - 1 + k < length)
                        put(to - 1 + k, get(to - 1) * fade);
                }
            from = to;
        }
    };
    for (int y = 0; y < lines.height; ++y)
        extend(
            lines.width, [&](int x) { return source.row(y)[x]; },
            [&](int x, float v) { lines.row(y)[x] = std::max(lines.row(y)[x], v); });
    for (int x = 0; x < lines.width; ++x)
        extend(
            lines.height, [&](int y) { return source.row(y)[x]; },
            [&](int y, float v) { lines.row(y)[x] = std::max(lines.row(y)[x], v); });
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
    const bool pencil = look.look == PhotoLook::Pencil, illustration = look.look == PhotoLook::Illustration;
    QImage color = simplified(image, std::max(1, int(std::lround((2 + 2 * look.spread) * r))));
    if (!goesOn(progress, 30))
        return {};

    const int strength = illustration ? 2 : look.strength;
    Floats lines = linesOf(image, std::max(0.4, (1 + 0.4 * look.lineWidth) * r), float(8 - 1.5 * strength));
    if (look.noise > 0)
        forParts(lines, 0.1f, [&, least = 6 * look.noise * r * r](const std::vector<qsizetype> &part) {
            if (double(part.size()) < least)
                for (const qsizetype at : part)
                    lines.values[at] = 0;
        });
    if (!goesOn(progress, 55))
        return {};

    const float shake = float(1.2 * look.distortion * r);
    lines = moved(lines, {shake, shake, float(60 * r), 11});
    color = moved(color, {shake / 2, shake / 2, float(60 * r), 11});
    adjust::ToneTable(false, adjust::contrast(0.08 * look.contrast)).apply(color);
    if (!pencil) {
        adjust::shiftHsl(color, 0, 0.5 + 0.25 * look.saturation - 1);
        inSteps(color, look.posterization);
        towardsWhite(color, 0.15 * look.transparency);
    }
    leaveGap(color, lines, look.margin * r, 165);
    if (!goesOn(progress, 80))
        return {};
    if (pencil) {
        constexpr double lengths[] = {2, 4, 8}, saturations[] = {0.5, 0.8, 1.2};
        color = penciled(color, {lengths[std::clamp(look.strokeLength, 0, 2)], 1.0 + look.strokeWidth,
                                 45 + 22.5 * look.direction, saturations[std::clamp(look.color, 0, 2)]});
    }
    drawLines(color, lines, lineGray(look.lineColor));
    return withAlphaOf(color, image);
}

QImage drawn(const QImage &original, const Plan &look, const Progress &progress)
{
    const QImage image = original.convertToFormat(QImage::Format_RGBA8888);
    const double r = scaleOf(image);
    QImage color = groundOf(image, std::max(1, int(std::lround(6 * r))));
    Floats ink(image.size()); // how much darker than the ground
    ink.forRows([&](int y) {
        const uchar *p = image.constScanLine(y), *ground = color.constScanLine(y);
        for (int x = 0; x < ink.width; ++x, p += 4, ground += 4)
            ink.row(y)[x] = 1 - float(std::max({p[0], p[1], p[2]})) /
                                    float(std::max({int(ground[0]), int(ground[1]), int(ground[2]), 1}));
    });
    if (!goesOn(progress, 30))
        return {};

    // Small separate parts are letters: they stay. What is thick is a wall, the rest are thin lines.
    Floats letters(image.size()), walls(image.size()), thin = ink;
    const double letterSize = (8 + 4 * look.text) * r;
    forParts(ink, 0.3f, [&](const std::vector<qsizetype> &part) {
        int left = ink.width, right = 0, top = ink.height, bottom = 0;
        for (const qsizetype at : part) {
            const int x = int(at % ink.width), y = int(at / ink.width);
            left = std::min(left, x), right = std::max(right, x), top = std::min(top, y), bottom = std::max(bottom, y);
        }
        if (right - left < letterSize && bottom - top < letterSize)
            for (const qsizetype at : part)
                letters.values[at] = thin.values[at], thin.values[at] = 0;
    });
    QImage solid(image.size(), QImage::Format_Grayscale8);
    for (int y = 0; y < solid.height(); ++y)
        std::transform(thin.row(y), thin.row(y) + thin.width, solid.scanLine(y),
                       [](float v) { return v > 0.3f ? 255 : 0; });
    const int core = std::max(1, int(std::lround(2 * r)));
    solid = dilated(eroded(solid, core), core + 1);
    for (int y = 0; y < solid.height(); ++y)
        for (int x = 0; x < solid.width(); ++x)
            if (solid.constScanLine(y)[x])
                walls.row(y)[x] = thin.row(y)[x], thin.row(y)[x] = 0;
    if (!goesOn(progress, 55))
        return {};

    const double w = image.width(), h = image.height();
    const double sideways = look.evenSides ? std::min(h / w, 1.0) : 1, down = look.evenSides ? std::min(w / h, 1.0) : 1;
    const auto wobble = [&](int amount, quint32 seed) {
        return Wobble{float(int(amount * sideways) / 25.0 * r), float(int(amount * down) / 25.0 * r), float(50 * r),
                      seed};
    };
    thin = moved(thin, wobble(look.wobble, 21));
    walls = moved(walls, look.wallsApart ? wobble(look.wallWobble, 31) : wobble(look.wobble, 21));
    extendRuns(thin, 20 * r, 1.2 * look.crossing * r);
    if (look.bold)
        thin = spreadBy(thin, r);
    if (look.bold || look.boldWalls)
        walls = spreadBy(walls, r);
    Floats lines(image.size());
    lines.forRows([&](int y) {
        for (int x = 0; x < lines.width; ++x) {
            const float v = std::max({thin.row(y)[x], walls.row(y)[x], letters.row(y)[x]});
            lines.row(y)[x] = look.smooth ? v : v > 0.5f ? 1 : 0;
        }
    });
    if (!goesOn(progress, 75))
        return {};

    switch (look.look) {
    case PlanLook::Pencil:
        if (look.blur)
            color = blurred(color, look.blur * r);
        if (look.colorsRun)
            color = blurred(color, 2 * r);
        adjust::shiftHsl(color, 0, 0.5 + 0.25 * look.saturation - 1);
        color = penciled(color, {4, 2, 45, 1, true});
        break;
    case PlanLook::PencilStrokes: {
        constexpr double kept[] = {0, 0.1, 0.3, 0.6, 1};
        adjust::ToneTable(false, adjust::contrast(0.08 * look.contrast)).apply(color);
        // Less accurate strokes run over the borders of their areas.
        color = moved(color, {float((1 - kept[std::clamp(look.accuracy, 0, 4)]) * 8 * r),
                              float((1 - kept[std::clamp(look.accuracy, 0, 4)]) * 8 * r), float(12 * r), 41});
        color = penciled(color, {2.0 + 2 * look.strokeLength, 2, 45, 0.5 + 0.25 * look.saturation, true});
        break;
    }
    case PlanLook::Water:
    case PlanLook::WaterGap: {
        color = simplified(color, std::max(1, int(std::lround(3 * r))));
        const QImage soft = blurred(color, 4 * r); // colour gathers at the edges of an area
        for (int y = 0; y < color.height(); ++y) {
            uchar *p = color.scanLine(y);
            const uchar *s = soft.constScanLine(y);
            for (int x = 0; x < color.width(); ++x, p += 4, s += 4) {
                const int edge = std::min(std::abs(p[0] - s[0]) + std::abs(p[1] - s[1]) + std::abs(p[2] - s[2]), 60);
                for (int c = 0; c < 3; ++c)
                    p[c] = uchar(p[c] * (400 - edge) / 400);
            }
        }
        adjust::shiftHsl(color, 0, 0.5 + 0.25 * look.saturation - 1);
        if (look.look == PlanLook::Water) {
            towardsWhite(color, 0.15 * look.transparency);
        } else {
            constexpr int sides[] = {165, 135, 105, 75, 45, 15};
            inSteps(color, look.posterization);
            leaveGap(color, lines, (look.gapWidth + 1) * r, sides[std::clamp(look.gapDirection, 0, 5)]);
        }
        break;
    }
    }
    drawLines(color, lines, lineGray(look.lineColor));
    return withAlphaOf(color, image);
}

} // namespace sketch
