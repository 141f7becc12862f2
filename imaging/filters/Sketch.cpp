/*
 * Redraws photographs and plans as if by pencil, ink or watercolour. Both drawn() functions follow
 * one path: limit the settings, split the picture into a grey picture of lines, where 255 is full
 * ink, and a colour picture, shake and restyle the two, then draw the lines over the colours and
 * put the original opacity back. Photographs get their lines from linesOf(), plans from the
 * difference to a ground without lines. Sizes are multiplied by scaleOf(), so that looks stay
 * alike at different resolutions. Progress is asked between stages, and a refusal ends the work
 * with a null picture.
 */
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

// Lengths are given in thousandths of the longer side: in a picture of 2000 by 1500 pixels the
// scale is 2.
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
    // 257 is 65535 / 255, which brings the difference to 8-bit steps. With a threshold of 5,
    // differences up to 5 give no ink, 7.5 gives 128, and from 10 on it is 255.
    for (int x = 0; x < count; ++x)
        to[x] = uchar(int(255 * smoothstep(threshold, 2 * threshold, float(coarse[x] - fine[x]) / 257.f) + 0.5f));
}

// How dark a drawn line is at each pixel: where a fine blur is darker than a coarse one.
QImage linesOf(const QImage &image, double sigma, float threshold)
{
    // The two blurs may differ by little, and 16 bits keep steps that 8 would round away.
    // loadGrays() gives 0 to 255 for the 8-bit pictures that come here, and 255 * 257 is 65535.
    QImage gray(image.size(), QImage::Format_Grayscale16);
    parallelRows(gray, [&](int y, uchar *row) {
        std::vector<float> values(image.width());
        samples::loadGrays(image, y, values.data());
        for (float &v : values)
            v *= 257;
        samples::store(values.data(), image.width(), gray.format(), row);
    });
    const QImage fine = blurred(gray, sigma), coarse = blurred(gray, 1.6 * sigma);
    gray = {};
    QImage lines(image.size(), QImage::Format_Grayscale8);
    parallelRows(lines, [&](int y, uchar *row) {
        inkBetween(reinterpret_cast<const quint16 *>(fine.constScanLine(y)),
                   reinterpret_cast<const quint16 *>(coarse.constScanLine(y)), threshold, image.width(), row);
    });
    return lines;
}

// Pencil strokes on paper: the darker a place, the more of it the strokes cover.
struct Strokes
{
    double length, width, degrees, saturation;
    bool pressed = false; // light colours are laid on as strongly as greys: plans have few others
};

// `papers` has the grain of the strokes, and then how much of the paper shows.
Hot void coverPaper(const uchar *p, bool pressed, int count, float *papers)
{
    for (int x = 0; x < count; ++x) {
        const int r = p[4 * x], g = p[4 * x + 1], b = p[4 * x + 2];
        const int least = r < g ? r : g, darkest = least < b ? least : b;
        // A full yellow of 255, 255, 0 has a lightness of about 226 but a least channel of 0, so
        // when pressed it is covered as densely as black.
        const float tone = pressed ? float(darkest) : 0.299f * float(r) + 0.587f * float(g) + 0.114f * float(b);
        // White has its edge at 0, where middle grain of 0.5 is all paper; black has it at 1.6,
        // far above that grain, and is all stroke. At a tone of 175 the edge is about 0.5, and
        // middle grain is half covered.
        const float edge = 1.6f * (1 - tone / 255);
        const float grain = 0.5f + 0.55f * papers[x]; // a deviation of about a quarter
        papers[x] = 0.85f * smoothstep(edge - 0.15f, edge + 0.15f, grain);
    }
}
Hot void whiten(const float *papers, int count, uchar *p)
{
    // All four channels move towards 255, opacity too; withOpacity() sets it again at the end of
    // drawn().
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
    parallelRows(image, [&, width = image.width()](int y, uchar *row) {
        std::vector<float> papers(width);
        // Place (x, y) is turned into the strokes' own directions: x * c + y * s along them, y * c
        // - x * s across. Dividing by two different lengths stretches the noise into strokes;
        // length 4 and width 2 at r = 1 give divisors of 24 and 2.
        ink::noiseAlong({y * s / along, y * c / across}, {c / along, -s / across}, width, 7, papers.data());
        coverPaper(row, strokes.pressed, width, papers.data());
        whiten(papers.data(), width, row);
    });
}

void towardsWhite(QImage &image, double share)
{
    adjust::ToneTable(false, [share](double v) { return v + (255 - v) * share; }).apply(image);
}

// ---- Photographs

// Coloured pencil on a photograph: three layers of fine strokes. The first leaves only the lightest parts as paper, the
// second starts at middle tones, the third at darks.
struct Layer
{
    double degrees;
    float starts, full; // how dark a place is
    float weight;
};
// The first layer starts below 0, so some strokes reach even white places. Degrees also serve as
// seeds in colorInLayers(), together with the number after each, so layers with equal or
// neighbouring whole degrees would share a pattern.
constexpr Layer layers[] = {{62, -0.2f, 0.75f, 0.74f}, {50, 0.1f, 0.9f, 0.5f}, {118, 0.4f, 1, 0.5f}};

Hot void layStrokes(const float *darkness, const float *grain, const float *strength, const Layer &layer, int count,
                    float *paper)
{
    for (int x = 0; x < count; ++x) {
        const float covered = smoothstep(layer.starts, layer.full, darkness[x]);
        const float edge = 1 - 1.1f * covered;
        const float stroke = smoothstep(edge - 0.4f, edge + 0.4f, 0.5f + 0.6f * grain[x]);
        // Each layer takes a share of the paper left by those before. Full strokes at a strength
        // of 0 bring the first 0.6 down to 0.6 * 0.26 = 0.156, then to 0.078 and 0.039.
        paper[x] *= 1 - layer.weight * stroke * (1 + 0.05f * strength[x]);
    }
}
Hot void darknessOf(const uchar *p, int count, float *to)
{
    for (int x = 0; x < count; ++x)
        to[x] = 1 - (0.299f * float(p[4 * x]) + 0.587f * float(p[4 * x + 1]) + 0.114f * float(p[4 * x + 2])) / 255;
}
// Pigment where the strokes cover the paper, a little stronger than the picture: the paper between lightens it again.
Hot void pigment(const float *paper, int count, uchar *p)
{
    for (int x = 0; x < count; ++x)
        for (int c = 0; c < 3; ++c) {
            // A channel of 155 with no paper left becomes about 255 - 116 = 139, and white stays
            // white. There is no upper limit here, so paper must not exceed 1.
            const float v = 255 - 1.16f * float(255 - p[4 * x + c]) * (1 - paper[x]);
            p[4 * x + c] = uchar(v < 0 ? 0 : v);
        }
}

struct PencilTouch
{
    double length, width, turned; // thousandths of the longer side, degrees
};

void colorInLayers(QImage &image, const PencilTouch &touch)
{
    const double r = scaleOf(image);
    // Hills of noise are as long again as they are apart.
    const double along = std::max(2.0, touch.length / 2 * r), across = std::max(0.7, touch.width * 0.65 * r);
    parallelRows(image, [&, width = image.width()](int y, uchar *row) {
        std::vector<float> darkness(width), grain(width), strength(width), paper(width, 0.6f); // a soft ground first
        // Darkness is measured before pigment() changes the row, so all layers judge the same
        // colours.
        darknessOf(row, width, darkness.data());
        for (const Layer &layer : layers) {
            const double angle = (layer.degrees + touch.turned) * M_PI / 180;
            const double c = std::cos(angle), s = -std::sin(angle);
            const quint32 seed = quint32(layer.degrees);
            ink::noiseAlong({y * s / along, y * c / across}, {c / along, -s / across}, width, seed, grain.data());
            // Across the strokes, strength changes three times as slowly as the grain, so
            // neighbouring strokes are pressed alike.
            ink::noiseAlong({y * s / along, y * c / across / 3}, {c / along, -s / across / 3}, width, seed + 1,
                            strength.data());
            layStrokes(darkness.data(), grain.data(), strength.data(), layer, width, paper.data());
        }
        pigment(paper.data(), width, row);
    });
}

// Washes dry unevenly, on rough paper.
Hot void wash(const float *wide, const float *small, const float *grain, int count, uchar *p)
{
    for (int x = 0; x < count; ++x) {
        // With wide at 1 and the others at 0, the distance from white grows by a fifth: 155 goes
        // to about 135. Grain is also subtracted apart from the colour, so that white paper shows
        // it too.
        const float amount = 1 + 0.2f * wide[x] + 0.13f * small[x] + 0.1f * grain[x];
        for (int c = 0; c < 3; ++c) {
            const float v = 255 - float(255 - p[4 * x + c]) * amount - 2.5f * grain[x];
            p[4 * x + c] = uchar(v < 0 ? 0 : v > 255 ? 255 : v);
        }
    }
}
void dryUnevenly(QImage &image)
{
    const double r = scaleOf(image);
    parallelRows(image, [&, width = image.width()](int y, uchar *row) {
        std::vector<float> wide(width), small(width), grain(width);
        const auto noise = [&](double length, quint32 seed, std::vector<float> &to) {
            ink::noiseAlong({0, y / length}, {1 / length, 0}, width, seed, to.data());
        };
        noise(70 * r, 51, wide);
        noise(24 * r, 52, small);
        noise(std::max(1.5, 2.2 * r), 53, grain);
        wash(wide.data(), small.data(), grain.data(), width, row);
    });
}

// Fewer tones of lightness with soft steps between them; steps in each channel would give false colours. They are
// spread over the tones that the picture has: light plans keep their colours.
void inSoftTones(QImage &image, int count)
{
    int low = 255, high = 0;
    for (const auto &channel : adjust::levelsOf(image)) {
        const auto [first, last] = adjust::rangeOf(channel, 0.005);
        low = std::min(low, first), high = std::max(high, last);
    }
    const double span = std::max(1, high - low);
    std::array<int, 256> shift;
    for (int v = 0; v < 256; ++v) {
        // count must be at least 2, as count - 1 divides below. With low 55, high 255 and 3 tones,
        // the steps are 55, 155 and 255: level 130 lies at 0.75, past the soft part that ends at
        // 0.7, and moves up by 25 to 155.
        const double at = std::clamp((v - low) / span, 0.0, 1.0) * (count - 1), step = std::floor(at);
        const double soft = smoothstep(0.3f, 0.7f, float(at - step));
        shift[v] = int(std::lround(low + (step + soft) * span / (count - 1))) - std::clamp(v, low, std::max(low, high));
    }
    parallelRows(image, [&, width = image.width()](int, uchar *p) {
        for (int x = 0; x < width; ++x, p += 4) {
            // One shift for all three channels keeps their differences, unless one is limited at 0
            // or 255. The weights add up to 1000, so the index ends at 255.
            const int by = shift[(299 * p[0] + 587 * p[1] + 114 * p[2] + 500) / 1000];
            for (int c = 0; c < 3; ++c)
                p[c] = uchar(std::clamp(p[c] + by, 0, 255));
        }
    });
}

// ---- Plans

constexpr int someInk = 76; // above it, a place of a plan belongs to a line

QImage withOpacity(QImage image, const QImage &opacity)
{
    parallelRows(image, [&, width = image.width()](int y, uchar *row) {
        const uchar *alpha = opacity.constScanLine(y);
        for (int x = 0; x < width; ++x)
            row[4 * x + 3] = alpha[x];
    });
    return image;
}

// Colours without the lines: the lightest around, then the darkest of those.
QImage groundOf(const QImage &image, int radius)
{
    QImage ground(image.size(), image.format());
    // Black is opaque, and the loop below writes three channels only, so the ground stays fully
    // opaque.
    ground.fill(Qt::black);
    const int width = image.width();
    for (int c = 0; c < 3; ++c) {
        QImage plane(image.size(), QImage::Format_Grayscale8);
        parallelRows(plane, [&](int y, uchar *row) {
            const uchar *from = image.constScanLine(y) + c;
            for (int x = 0; x < width; ++x)
                row[x] = from[4 * x];
        });
        // Narrow dark marks vanish when the lightest is taken; the darkest afterwards brings the
        // borders of larger areas back to where they were. The other order would remove narrow
        // light gaps instead.
        plane = dilated(plane, radius);
        plane = eroded(plane, radius);
        parallelRows(ground, [&](int y, uchar *row) {
            const uchar *from = plane.constScanLine(y);
            for (int x = 0; x < width; ++x)
                row[4 * x + c] = from[x];
        });
    }
    return ground;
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
    parallelRows(ink, [&](int y, uchar *row) {
        const uchar *p = image.constScanLine(y), *light = ground.constScanLine(y);
        for (int x = 0; x < width; ++x, p += 4, light += 4) {
            // The 1 keeps a black ground from dividing by zero. Ink is relative to the ground: 50
            // on a ground of 200 gives 0.75, stored as 191.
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
    parallelRows(solid, [&](int y, uchar *row) {
        const uchar *from = lines.constScanLine(y);
        for (int x = 0; x < width; ++x)
            row[x] = from[x] > someInk ? 255 : 0;
    });
    // Shrinking first removes whatever is too thin to be a wall. Growing by one more than that
    // also takes in the soft rims of walls, which would otherwise stay behind as thin lines.
    solid = eroded(solid, radius);
    solid = dilated(solid, radius + 1);
    QImage walls = ink::blank(lines.size());
    uchar *bits = lines.bits();
    const qsizetype stride = lines.bytesPerLine();
    parallelRows(walls, [&](int y, uchar *row) {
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
    parallelRows(image, [&, width = image.width()](int y, uchar *p) {
        const uchar *s = soft.constScanLine(y);
        for (int x = 0; x < width; ++x, p += 4, s += 4) {
            // The limit of 60 keeps the darkening to 60 / 400, or 15 %: 200 becomes 170 at the
            // strongest edges.
            const int edge = std::min(std::abs(p[0] - s[0]) + std::abs(p[1] - s[1]) + std::abs(p[2] - s[2]), 60);
            for (int c = 0; c < 3; ++c)
                p[c] = uchar(p[c] * (400 - edge) / 400);
        }
    });
}

bool goesOn(const Progress &progress, int percent)
{
    return progress(percent);
}

} // namespace

int lineGray(int step)
{
    constexpr int grays[] = {128, 115, 102, 88, 77, 64, 51, 34, 26, 13, 0};
    return step < 0 || step > 10 ? grays[10] : grays[step];
}

// Damaged boards may ask for strokes and wobbles that would take hours.
template <class... Steps>
static void hold(int low, int high, Steps &...steps)
{
    ((steps = std::clamp(steps, low, high)), ...);
}

// The limits also keep later formulas valid: strength up to 4 leaves a threshold of 8 - 1.5 * 4 =
// 2 in drawn(), above the 0 at which smoothstep() would divide by zero.
static Photo withinSteps(Photo look)
{
    hold(0, 2, look.lineWidth, look.strokeLength, look.strokeWidth, look.color, look.spread);
    hold(0, 3, look.transparency, look.saturation);
    hold(0, 4, look.distortion, look.strength, look.margin, look.direction);
    hold(0, 5, look.contrast);
    hold(0, 9, look.noise, look.posterization);
    hold(0, 10, look.lineColor);
    return look;
}

static Plan withinSteps(Plan look)
{
    hold(0, 2, look.strokeLength);
    hold(0, 3, look.blur, look.saturation, look.transparency);
    hold(0, 4, look.accuracy, look.gapWidth);
    hold(0, 5, look.contrast, look.gapDirection);
    hold(0, 9, look.posterization);
    hold(0, 10, look.crossing, look.text, look.lineColor);
    hold(0, 1000, look.wobble, look.wallWobble);
    return look;
}

QImage drawn(QImage image, const Photo &wanted, const Progress &progress)
{
    const Photo look = withinSteps(wanted);
    image.convertTo(QImage::Format_RGBA8888);
    const double r = scaleOf(image);
    const bool isPencil = look.look == PhotoLook::Pencil, illustration = look.look == PhotoLook::Illustration;
    const int strength = illustration ? 2 : look.strength;
    const double fine = std::max(0.4, (1 + 0.4 * look.lineWidth) * r);
    const float threshold = float(8 - 1.5 * strength);
    QImage lines = linesOf(image, fine, threshold);
    if (illustration) { // ink has two widths: the borders of things, and what is on them
        // Coarser blurs and a threshold of 9 instead of 5 leave the stronger borders of larger
        // things; at each pixel the darker ink of the two wins.
        const QImage bold = linesOf(image, 2.2 * fine, 1.8f * threshold);
        parallelRows(lines, [&, width = image.width()](int y, uchar *row) {
            const uchar *other = bold.constScanLine(y);
            for (int x = 0; x < width; ++x)
                row[x] = std::max(row[x], other[x]);
        });
    }
    // Areas grow with the square of the scale: noise 4 at r = 2 drops parts of fewer than 6 * 4 *
    // 4 = 96 pixels. No picture is passed to receive them, so they are gone.
    const int noise = illustration ? look.noise + 4 : look.noise;
    if (noise > 0)
        ink::takeParts(lines, 25,
                       [least = 6 * noise * r * r](const ink::Part &part) { return double(part.size) < least; });
    if (!goesOn(progress, 25))
        return {};
    // Strokes follow the picture closely, washes and inked areas are even.
    QImage color = simplified(image, std::max(1, int(std::lround((isPencil ? 1 : 2 + 2 * look.spread) * r))));
    const QImage opacity = image.convertToFormat(QImage::Format_Alpha8);
    image = {};
    if (!goesOn(progress, 55))
        return {};

    const float shake = float(1.2 * look.distortion * r);
    lines = ink::moved(lines, {shake, shake, float(60 * r), 11});
    // The seed and wave length are those of the lines, but the way is half as long: colours follow
    // their lines loosely and do not quite meet them.
    color = ink::movedColors(color, {shake / 2, shake / 2, float(60 * r), 11});
    adjust::ToneTable(false, adjust::contrast(0.08 * look.contrast)).apply(color);
    if (look.look == PhotoLook::Water) {
        color = ink::movedColors(color, {float(2 * r), float(2 * r), float(9 * r), 13}); // edges wander
        // Comes after the wandering, so that the dark rims follow the new edges.
        gatherAtEdges(color, 3 * r);
    }
    if (!isPencil) {
        adjust::shiftHsl(color, 0, 0.65 + 0.25 * look.saturation - 1);
        // Step 9 leaves the tones as they are, except in illustrations, which then get 7; lower
        // steps give 2 to 10.
        if (illustration || look.posterization < 9)
            inSoftTones(color, look.posterization < 9 ? 2 + look.posterization : 7);
        towardsWhite(color, 0.08 * look.transparency);
    }
    // Comes after the tones are reduced, as inSoftTones() would flatten these small differences.
    if (look.look == PhotoLook::Water)
        dryUnevenly(color);
    if (!isPencil)
        ink::leaveGap(color, lines, 0.4 * look.margin * r, 165);
    if (!goesOn(progress, 80))
        return {};
    if (isPencil) {
        constexpr double lengths[] = {15, 30, 60}, widths[] = {0.7, 1, 1.7}, saturations[] = {0.6, 0.85, 1.2};
        adjust::shiftHsl(color, 0, saturations[std::clamp(look.color, 0, 2)] - 1);
        // Direction 3 leaves the layers at their own angles; each step from there turns them by
        // 22.5 degrees.
        colorInLayers(color, {lengths[std::clamp(look.strokeLength, 0, 2)], widths[std::clamp(look.strokeWidth, 0, 2)],
                              22.5 * (look.direction - 3)});
        ink::leaveGap(color, lines, 0.4 * look.margin * r, 165);
    }
    ink::draw(color, lines, lineGray(look.lineColor));
    return withOpacity(std::move(color), opacity);
}

QImage drawn(QImage image, const Plan &wanted, const Progress &progress)
{
    const Plan look = withinSteps(wanted);
    image.convertTo(QImage::Format_RGBA8888);
    const double r = scaleOf(image);
    QImage color = groundOf(image, std::max(1, int(std::lround(6 * r))));
    QImage lines = inkOf(image, color); // at last the thin ones only
    const QSize size = image.size();
    const QImage opacity = image.convertToFormat(QImage::Format_Alpha8);
    image = {};
    if (!goesOn(progress, 30))
        return {};

    // Small separate parts are letters: they stay. What is thick is a wall, the rest are thin lines.
    QImage letters = ink::blank(size);
    const double letterSize = (8 + 4 * look.text) * r;
    // Letters leave before walls are looked for, or bold ones could be taken for walls, and before
    // the wobble, so they are not shaken. With text 2 at r = 1 a part may be up to 16 pixels wide
    // and high.
    ink::takeParts(
        lines, someInk,
        [=](const ink::Part &part) {
            return part.around.width() - 1 < letterSize && part.around.height() - 1 < letterSize;
        },
        &letters);
    QImage walls = takeWalls(lines, std::max(1, int(std::lround(2 * r))));
    if (!goesOn(progress, 55))
        return {};

    const double w = size.width(), h = size.height();
    // With even sides, 2000 by 1000 pixels give 0.5 sideways and 1 down. An amount of 50 then
    // comes to 1 * r and 2 * r, so 2 and 4 pixels at r = 2; the int cuts a product below 1 to 0.
    const double sideways = look.evenSides ? std::min(h / w, 1.0) : 1, down = look.evenSides ? std::min(w / h, 1.0) : 1;
    const auto wobble = [&](int amount, quint32 seed) {
        return ink::Wobble{float(int(amount * sideways) / 25.0 * r), float(int(amount * down) / 25.0 * r),
                           float(50 * r), seed};
    };
    lines = ink::moved(lines, wobble(look.wobble, 21));
    // The same seed and amount keep walls joined to the lines; set apart, they move in a pattern
    // of their own.
    walls = ink::moved(walls, look.wallsApart ? wobble(look.wallWobble, 31) : wobble(look.wobble, 21));
    ink::extendRuns(lines, 20 * r, 1.2 * look.crossing * r);
    if (look.bold)
        lines = spreadBy(lines, r);
    if (look.bold || look.boldWalls)
        walls = spreadBy(walls, r);
    parallelRows(lines, [&, smooth = look.smooth, width = size.width()](int y, uchar *row) {
        const uchar *wall = walls.constScanLine(y), *letter = letters.constScanLine(y);
        for (int x = 0; x < width; ++x) {
            // From here on lines holds all three kinds of ink. Without smooth, each pixel becomes
            // full ink or none.
            const uchar v = std::max({row[x], wall[x], letter[x]});
            row[x] = smooth ? v : v > someInk ? 255 : 0;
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
        // Saturation is 1 here, as the line above has already dealt with it.
        pencil(color, {4, 2, 45, 1, true});
        break;
    case PlanLook::PencilStrokes: {
        constexpr double kept[] = {0, 0.1, 0.3, 0.6, 1};
        // Colours get stronger, not paler: plans have hardly any darks.
        adjust::ToneTable(false, [more = 1 + 0.16 * look.contrast](double v) {
            // Distances from white are stretched: at contrast 5 the factor is 1.8, and 205 becomes
            // 165.
            return 255 - (255 - v) * more;
        }).apply(color);
        // Less accurate strokes run over the borders of their areas.
        const float over = float((1 - kept[std::clamp(look.accuracy, 0, 4)]) * 8 * r);
        // Accuracy 4 gives no overrun, 0 gives 8 * r. The lines stay where they are, so colour
        // crosses them.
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
            if (look.posterization < 9)
                inSoftTones(color, 2 + look.posterization);
            // Even step 0 asks for a gap of r. Walls and letters are part of lines by now, so they
            // count here as well.
            ink::leaveGap(color, lines, (look.gapWidth + 1) * r, sides[std::clamp(look.gapDirection, 0, 5)]);
        }
        break;
    }
    ink::draw(color, lines, lineGray(look.lineColor));
    return withOpacity(std::move(color), opacity);
}

} // namespace sketch
