/*
 * Paints frame pictures for photographs and lists them in frames() as names, each with a call that
 * makes its image. There are four ways to an image: softEdge turns a distance function into greys,
 * pictureFrame computes a moulding pixel by pixel, cutOut paints a sheet and clears a window in
 * it, and bevel derives light and shade from a blurred window. Shapes are given in units of an 800
 * by 600 sheet, and pictureFrame and cutOut render them at twice that size. The window is black in
 * a picture frame but transparent in the results of cutOut and bevel. Irregular shapes draw on
 * Noise with fixed seeds.
 */
#include "tools/make_assets/Assets.h"
#include "tools/make_assets/Noise.h"

#include <QPainter>
#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize sheet(800, 600);
constexpr QRectF whole(0, 0, 800, 600);
constexpr int fine = 2; // sheets that are looked at for themselves have twice the pixels

// --- Soft edges: 128 leaves the picture alone, 255 is white.

QImage softEdge(const std::function<double(double x, double y)> &distance, double reach) // from the edge, in pixels
{
    // The edges of step are given in reverse, so the grey falls as the distance grows: 0 gives 128
    // + 127 = 255, and reach gives 128. A negative distance, outside the shape, stays white.
    return paintGrey(sheet, [&](double u, double v) { return 128 + 127 * step(reach, 0, distance(u * 800, v * 600)); });
}

// Signed distance to the outline of a rounded rectangle: positive inside, 0 on the line, negative
// outside.
double fromRoundRect(double x, double y, double inset, double radius)
{
    // Measured from the centres of the corner arcs. With inset 8 and radius 120 the middle of the
    // sheet has dx = -272 and dy = -172, so the result is 120 + 172 = 292, which is the way up to
    // the edge at y = 8. At (0, 300) dx is 128 and the result is -8.
    const double dx = std::abs(x - 400) - (400 - inset - radius), dy = std::abs(y - 300) - (300 - inset - radius);
    return radius - std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) - std::min(std::max(dx, dy), 0.0);
}

double fromSides(double x, double y)
{
    return std::min({x, 800 - x, y, 600 - y});
}

// --- Picture frames with mitred corners and a white mat. The window is exactly black and nothing else is.

struct Moulding
{
    // The window starts width + mat in from each side: 32 + 74 leaves 588 by 388 for the picture.
    double width, mat;                      // of 600
    // Only its slope is used, so a constant added to it changes nothing. It is also asked a little
    // outside 0 to 1, by 0.01 at either end.
    std::function<double(double t)> height; // across, from the outer edge 0 to the mat 1
    // along carries 1000 for each side passed, in the order top, left, bottom, right, so a colour
    // can tell the sides apart.
    std::function<Tone(double along, double t)> colour;
    // The most that the slope can brighten or darken the colour: the factor stays between 1 -
    // shine and 1 + shine.
    double shine;
};

// What lies inside the moulding: its shadow on the mat, then the slanting cut around the picture.
Tone matAt(double in, int side, double width)
{
    constexpr double cut = 2.6;
    const bool above = side < 2; // top and left lie in the shadow of the moulding
    // Two shadows add up, a strong one that ends soon and a faint wide one. Right at the moulding
    // they take 0.24 under the top and left sides, but 0.11 at the other two.
    const double shade = (above ? 0.20 : 0.07) * std::exp(-in / (above ? 7.0 : 2.5)) + 0.04 * std::exp(-in / 20);
    // With a mat of 74 the cut begins 71.4 in. Its faces at the top and left turn away from the
    // light and are darker.
    if (in > width - cut)
        return Tone(0xfffdfcfa) * (above ? 0.80 : 1);
    return Tone(0xfff7f5f0) * (1 - shade);
}

// Finds the nearest side for each pixel and then works only with the distance from it, so one
// profile serves all four sides and they meet on the diagonals by themselves.
QImage pictureFrame(const Moulding &m)
{
    const QImage image = paintPixels(sheet * fine, [&](double u, double v) {
        const double x = u * 800, y = v * 600;
        const double sides[] = {y, x, 600 - y, 800 - x}; // top, left, bottom, right
        // On a diagonal two distances are equal and min_element takes the first, so the order of
        // sides decides. That order also goes around the sheet, which the light table, matAt and
        // the search for neighbours rely on.
        const int side = int(std::min_element(sides, sides + 4) - sides);
        const double t = sides[side] / m.width;
        if (sides[side] >= m.width + m.mat)
            return qRgb(0, 0, 0);
        if (t >= 1)
            return matAt(sides[side] - m.width, side, m.mat).rgb();
        // Slope by central difference. On the top side a profile that rises inwards faces up and
        // is lit, while the same profile at the bottom faces down and is dark.
        const double slope = (m.height(t + 0.01) - m.height(t - 0.01)) / 0.02;
        constexpr double light[] = {1, 0.65, -1, -0.65}; // a slope that rises inwards faces outwards
        // tanh bounds the effect however steep the profile is. For rounded near its outer edge the
        // slope is about 2.83, so with shine 0.36 the top gets about 0.27 and the bottom the same
        // amount less.
        const double shade = std::tanh(0.35 * slope * light[side]) * m.shine;
        // How much nearer this side is than the closer of its two neighbours: 0 on the diagonal,
        // so the joint shows as a thin dark line that is gone after 0.9.
        const double mitre = std::abs(sides[side] - std::min(sides[(side + 1) % 4], sides[(side + 3) % 4]));
        // Left and right sides run along y, the others along x. No side is longer than 800, so the
        // steps of 1000 keep their ranges apart.
        const Tone tone = m.colour((side % 2 ? y : x) + 1000 * side, t) * (1 + shade) *
                          mix(0.78, 1, step(0, 0.9, mitre)) *
                          (side == 0   ? 1.03
                           : side == 2 ? 0.96
                                       : 1);
        // The floor of 12 keeps dark mouldings from reaching the exact black that stands for the
        // window.
        return Tone(std::max(tone.r, 12.0), std::max(tone.g, 12.0), std::max(tone.b, 12.0)).rgb();
    });
    // The window is marked by colour, not by transparency, so no alpha is kept.
    return image.convertToFormat(QImage::Format_RGB32);
}

// Level at 0.22 in the middle. Only the two narrow slopes at its edges catch light or shade.
double flat(double t)
{
    return 0.22 * (step(0, 0.07, t) - step(0.9, 1, t));
}
// Half a sine wave, highest at t = 0.5. The clamp keeps the samples just outside 0 to 1 level.
double rounded(double t)
{
    return std::sin(pi * std::clamp(t, 0.0, 1.0)) * 0.9;
}
// Rises to 0.5, sinks to 0.08, has a small lip of 0.2 before the mat and ends at 0 again.
double hollow(double t) // falls towards the picture
{
    return 0.5 * step(0, 0.1, t) - 0.42 * step(0.25, 0.85, t) + 0.12 * step(0.86, 0.9, t) - 0.2 * step(0.94, 1, t);
}
// Climbs to 0.7, carries a round ridge between t = 0.2 and 0.6, drops to 0.15 and ends with a lip
// of 0.37.
double stepped(double t)
{
    return 0.7 * step(0, 0.1, t) + 0.35 * std::sin(pi * std::clamp((t - 0.2) / 0.4, 0.0, 1.0)) -
           0.55 * step(0.66, 0.76, t) + 0.22 * step(0.84, 0.9, t) - 0.4 * step(0.95, 1, t);
}

// Long fibres with a few darker years, the same along each side.
Moulding wooden(Tone light, Tone dark, quint32 seed, double width, double (*height)(double))
{
    // The lambda owns its noise and copies both tones, so the Moulding can outlive this call.
    return {width, 74, height,
            [=, noise = Noise(seed)](double along, double t) {
                // floor gets the number of the side back. Divided by 4000, the sides read separate
                // stretches of the noise: the top from 0 to 0.2, the left from 0.25 to 0.4, and so
                // on.
                const double side = std::floor(along / 1000), at = along / 4000;
                const double year = noise.cloud(at, t + 0.31 * side, 6, 5, 2);
                const double fibre = noise.cloud(at, t, 40, 70, 3, 0.7);
                const double pore = step(0.3, 0.7, noise.cloud(at, t, 160, 60, 2));
                // The weights add up to 1.15 on top of 0.35, so the sum can pass 1. The clamp
                // keeps the colour between the two given tones.
                return mix(light, dark, std::clamp(0.35 + 0.45 * year + 0.35 * fibre + 0.35 * pore, 0.0, 1.0));
            },
            0.42};
}

Moulding metal(Tone light, Tone dark, double width, double (*height)(double), double beads)
{
    // Takes its tones in the same order as wooden, but here a larger share means lighter.
    return {width, 74, height,
            [=](double along, double t) {
                // Runs from -0.5 to 0.5 across one bead. As 12.5 divides 1000 evenly, the offset
                // of a side does not shift the row.
                const double bead = std::fmod(along, 12.5) / 12.5 - 0.5; // a row of them runs along the middle
                // A bead is bright in its middle and dark between two: with beads = 0.5 the share
                // changes by +0.3 and -0.2. With beads = 0 the band is plain.
                const double pearl = t > 0.78 && t < 0.9 ? beads * (0.6 - 4 * bead * bead) : 0;
                return mix(dark, light, std::clamp(0.62 + 0.18 * std::sin(5 * t) + pearl, 0.0, 1.0));
            },
            0.36};
}

// One colour all over. What can be seen of the profile comes from the shading in pictureFrame, so
// shine matters most here.
Moulding lacquer(Tone colour, double width, double (*height)(double), double shine)
{
    return {width, 74, height, [=](double, double) { return colour; }, shine};
}

// --- Sheets with a window, for photo frames.

QPainterPath starPath()
{
    // Ten corners take turns between radius 300 and 138, starting with a tip that points up. The
    // centre lies at 316, not 300, because the upper tip would otherwise touch the edge of the
    // sheet; now it ends at 16.
    QPolygonF points;
    for (int i = 0; i < 10; ++i) {
        const double r = i % 2 ? 0.46 : 1, a = -pi / 2 + i * pi / 5;
        points << QPointF(400 + 300 * r * std::cos(a), 316 + 300 * r * std::sin(a));
    }
    QPainterPath path;
    path.addPolygon(points);
    path.closeSubpath();
    return path;
}

QPainterPath heartPath()
{
    // The two halves mirror each other at x = 400 (120 and 680, 350 and 450), so points have to be
    // changed in pairs.
    QPainterPath path(QPointF(400, 560));
    path.cubicTo(120, 380, 130, 60, 290, 60);
    path.cubicTo(350, 60, 388, 100, 400, 150);
    path.cubicTo(412, 100, 450, 60, 510, 60);
    path.cubicTo(670, 60, 680, 380, 400, 560);
    return path;
}

QPainterPath cloudPath()
{
    QPainterPath path;
    // With the default odd-even rule, places where two circles overlap would become holes.
    path.setFillRule(Qt::WindingFill);
    for (const auto &[x, y, r] : {std::tuple(230.0, 340.0, 150.0), std::tuple(350.0, 230.0, 165.0),
                                  std::tuple(520.0, 250.0, 150.0), std::tuple(600.0, 350.0, 140.0)})
        path.addEllipse(QPointF(x, y), r, r);
    path.addRoundedRect(QRectF(150, 330, 540, 160), 80, 80);
    // Melts the overlapping parts into one outline, without the edges inside.
    return path.simplified();
}

QPainterPath archPath()
{
    QPainterPath path(QPointF(190, 550));
    path.lineTo(190, 260);
    // The arc starts at 180 degrees, which is (190, 260), just where the line ended, and runs over
    // the top to (610, 260). A changed rectangle needs both feet changed too.
    path.arcTo(QRectF(190, 50, 420, 420), 180, -180);
    path.lineTo(610, 550);
    path.closeSubpath();
    return path;
}

// Lets a path be built within an expression, as the functions of QPainterPath that add shapes
// return nothing.
template <class Shape>
QPainterPath pathOf(Shape draw)
{
    QPainterPath path;
    draw(path);
    return path;
}

// What paint draws, with the window cut out of it, and what reaches over its edge. The middle 100 units of a side get
// longer with it: what runs there repeats after 50.
QImage cutOut(const QPainterPath &window, const std::function<void(QPainter &)> &paint,
              const std::function<void(QPainter &)> &over = {})
{
    QImage image(sheet * fine, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.scale(fine, fine);
    // Both callbacks start without a pen and in sheet units. What paint sets is undone by restore
    // and does not reach over.
    p.setPen(Qt::NoPen);
    p.save();
    paint(p);
    p.restore();
    // Clear ignores the colour and removes what was painted; antialiasing leaves the rim partly
    // transparent. The mode must go back to SourceOver afterwards, or over would erase instead of
    // paint.
    p.setCompositionMode(QPainter::CompositionMode_Clear);
    p.fillPath(window, Qt::white);
    p.setCompositionMode(QPainter::CompositionMode_SourceOver);
    if (over)
        over(p);
    p.end();
    return image.convertToFormat(QImage::Format_ARGB32);
}

QPainterPath box(double left, double top, double right, double bottom, double radius = 0)
{
    // The four numbers are margins, not corners: 44, 44, 44, 126 gives a rectangle at (44, 44) of
    // 712 by 430.
    return pathOf([&](QPainterPath &path) {
        path.addRoundedRect(QRectF(left, top, 800 - left - right, 600 - top - bottom), radius, radius);
    });
}

// The photograph lies a little deeper than the sheet.
void sunk(QPainter &p, const QRectF &window)
{
    // Strips one unit wide along the top and left fade from alpha 26 to 2. An eighth one would get
    // a negative alpha.
    for (int i = 0; i < 7; ++i) {
        const int strength = 26 - 4 * i;
        p.fillRect(QRectF(window.left(), window.top() + i, window.width(), 1), QColor(20, 18, 14, strength));
        p.fillRect(QRectF(window.left() + i, window.top(), 1, window.height()), QColor(20, 18, 14, strength));
    }
}

QImage polaroid()
{
    // The same rectangle as the box below, in other numbers; the shadow follows the window only if
    // both change together.
    const QRectF window(44, 44, 712, 430);
    return cutOut(
        box(44, 44, 44, 126),
        [&](QPainter &p) {
            p.fillRect(whole, QColor(0xfb, 0xfa, 0xf6));
            p.setPen(QPen(QColor(0xe2, 0xde, 0xd4), 2));
            p.drawRect(whole.adjusted(1, 1, -1, -1));
        },
        [&](QPainter &p) { sunk(p, window); });
}

QImage film()
{
    return cutOut(box(32, 84, 32, 84, 8), [](QPainter &p) {
        p.fillRect(whole, QColor(0x23, 0x21, 0x20));
        for (const double y : {24.0, 542.0})
            for (int i = 0; i < 16; ++i) {
                // The holes are painted, not cut. At a step of 50 they fit the part that repeats,
                // and the row leaves 12 free at both ends.
                p.setBrush(QColor(0xf3, 0xf0, 0xea));
                p.drawRoundedRect(QRectF(12 + i * 50, y, 26, 34), 5, 5);
            }
        p.fillRect(QRectF(0, 70, 800, 1.2), QColor(0x5a, 0x50, 0x42));
        p.fillRect(QRectF(0, 528.8, 800, 1.2), QColor(0x5a, 0x50, 0x42));
    });
}

QImage stamp()
{
    return cutOut(box(80, 80, 80, 80), [](QPainter &p) {
        p.fillRect(whole, QColor(0xd3, 0xdd, 0xd8));
        // The paper measures 725 by 525, which is 29 and 21 steps of 25, so a hole sits exactly on
        // each corner.
        QPainterPath paper = box(37.5, 37.5, 37.5, 37.5), holes;
        holes.setFillRule(Qt::WindingFill);
        for (int i = 0; i <= 29; ++i)
            for (const double y : {37.5, 562.5})
                holes.addEllipse(QPointF(37.5 + i * 25, y), 7.6, 7.6);
        // Leaves out 0 and 21, the corners that the rows above have already punched.
        for (int i = 1; i < 21; ++i)
            for (const double x : {37.5, 762.5})
                holes.addEllipse(QPointF(x, 37.5 + i * 25), 7.6, 7.6);
        paper = paper.subtracted(holes);
        // Four faint copies, each a little further down and to the right, add up to a soft shadow.
        // They must come before the paper, which covers their middle.
        for (int i = 1; i <= 4; ++i)
            p.fillPath(paper.translated(i * 0.9, i * 1.2), QColor(50, 70, 62, 16));
        p.fillPath(paper, QColor(0xfd, 0xfc, 0xf8));
        p.setBrush(Qt::NoBrush);
        p.setPen(QPen(QColor(0x6f, 0x8a, 0x80), 1.2));
        p.drawRect(QRectF(72, 72, 656, 456));
    });
}

QImage dotted()
{
    const QRectF window(60, 60, 680, 480);
    return cutOut(
        box(60, 60, 60, 60),
        [](QPainter &p) {
            p.fillRect(whole, QColor(0xf4, 0xee, 0xe3));
            p.setBrush(QColor(0xd9, 0xcd, 0xb8));
            for (int row = 0; row < 49; ++row)
                for (int column = 0; column < 33; ++column)
                    p.drawEllipse(QPointF(column * 25 + (row % 2 ? 12.5 : 0), row * 12.5), 1.7, 1.7);
        },
        [&](QPainter &p) { sunk(p, window); });
}

// A leaf from the origin along the x axis, with its rib.
void leaf(QPainter &p, double length, double width, const QColor &colour)
{
    // An empty path starts at the origin, where the stalk is. This half lies at negative y, and
    // the same path mirrored gives the other one in a slightly darker shade.
    QPainterPath half;
    half.cubicTo(length * 0.25, -width, length * 0.7, -width * 0.9, length, 0);
    half.closeSubpath();
    p.fillPath(half, colour.lighter(108));
    p.save();
    p.scale(1, -1);
    p.fillPath(half, colour);
    p.restore();
    p.setPen(QPen(colour.darker(112), 0.5));
    p.drawLine(QPointF(0, 0), QPointF(length * 0.9, 0));
    // Leaves no pen behind, so the next leaf is filled without an outline.
    p.setPen(Qt::NoPen);
}

struct Twig
{
    // leaf and width are the size of a leaf at the foot of the twig, and gap is the distance
    // between two pairs.
    double angle, length, bend, leaf, width, gap; // bend: degrees over the whole length
    QRgb colour;
};

void twig(QPainter &p, const Twig &t, quint32 seed)
{
    const Noise noise(seed);
    p.save();
    p.rotate(t.angle);
    // length must be at least gap: with 0 steps the divisions below have no usable result. For
    // length 250 and gap 17 there are 14 steps and 15 places.
    const int steps = int(t.length / t.gap);
    QList<std::pair<QTransform, double>> places;
    QPainterPath stem;
    QTransform at;
    for (int i = 0; i <= steps; ++i) {
        // Stores the place before moving on, with its share of the way from 0 at the foot to 1 at
        // the tip.
        places.append({at, double(i) / steps});
        stem.lineTo(at.map(QPointF(t.gap, 0)));
        // Both calls work in the twig's own direction, so going forward and then turning a little
        // each time bends the stem. A bend of 14 over 14 steps is 1 degree per step.
        at.translate(t.gap, 0);
        at.rotate(t.bend / steps);
    }
    p.setPen(QPen(QColor(t.colour).darker(125), 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    p.setBrush(Qt::NoBrush);
    p.drawPath(stem);
    p.setPen(Qt::NoPen);
    int i = 0;
    for (const auto &[place, part] : places)
        for (const int side : {-1, 1}) {
            // Counts skipped leaves as well, so the random values of the others do not depend on
            // where the leaves begin.
            ++i;
            // The foot stays bare. With 14 steps the first leaves grow at the third place, 2 / 14
            // = 0.14.
            if (part < 0.08)
                continue;
            p.save();
            // true adds the place to the current transform; without it the twig would lose its
            // corner and angle.
            p.setTransform(place, true);
            p.translate(side > 0 ? t.gap * 0.45 : 0, 0);
            // Leaves stand off by about 62 degrees at the foot and 28 at the tip, and shrink to
            // 0.45 of their size on the way.
            p.rotate(side * (62 - 34 * part + 12 * (noise.random(i) - 0.5)));
            const double size = (1 - 0.55 * part) * (0.9 + 0.2 * noise.random(i, 2));
            leaf(p, t.leaf * size, t.width * size, QColor(t.colour).lighter(int(94 + 14 * noise.random(i, 3))));
            p.restore();
        }
    p.save();
    p.setTransform(places.last().first, true);
    leaf(p, t.leaf * 0.5, t.width * 0.5, t.colour);
    p.restore();
    p.restore();
}

// Twigs in two opposite corners reach a little over the photograph.
QImage garland(QColor paper, QColor line, const QList<Twig> &twigs, quint32 seed)
{
    return cutOut(
        box(78, 78, 78, 78),
        [=](QPainter &p) {
            p.fillRect(whole, paper);
            p.setPen(QPen(line, 1.6));
            p.setBrush(Qt::NoBrush);
            p.drawRect(QRectF(64, 64, 672, 472));
        },
        [=](QPainter &p) {
            for (const int turn : {0, 180}) {
                p.save();
                // Turns about the middle of the sheet, so the twigs start at (4, 4) and then at
                // (796, 596). Both corners use the same seeds and look alike.
                p.translate(400, 300);
                p.rotate(turn);
                p.translate(-396, -296);
                for (int i = 0; i < twigs.size(); ++i)
                    twig(p, twigs[i], seed + quint32(i));
                p.restore();
            }
        });
}

QImage foliage()
{
    // Later twigs cover earlier ones: long pale ones first, short dark ones on top. The bends are
    // opposite, 3 to 17 degrees and 86 to 70, so the outer two lean in towards the picture.
    return garland({0xfb, 0xfa, 0xf5}, {0xc9, 0xb4, 0x86},
                   {{3, 250, 14, 44, 10, 17, 0xffa9bd97},
                    {86, 215, -16, 44, 10, 17, 0xffb4c5a4},
                    {14, 205, 4, 50, 13, 19, 0xff6d8f70},
                    {75, 180, -6, 50, 13, 19, 0xff7c9b78},
                    {28, 150, 8, 50, 14, 19, 0xff47705a},
                    {60, 140, -8, 50, 14, 19, 0xff3c6350}},
                   411);
}

QImage eucalyptus()
{
    return garland({0xf8, 0xf7, 0xf4}, {0xc2, 0xc8, 0xc2},
                   {{5, 260, 16, 30, 15, 22, 0xffa8bdb4},
                    {84, 220, -18, 30, 15, 22, 0xffb6c8bf},
                    {22, 180, 10, 32, 17, 22, 0xff86a39b},
                    {66, 165, -12, 32, 17, 22, 0xff93aea4}},
                   421);
}

QImage waves()
{
    return cutOut(box(74, 74, 74, 74), [](QPainter &p) {
        p.fillRect(whole, QColor(0x2c, 0x47, 0x66));
        for (int row = -1; row < 50; ++row)
            for (int column = -1; column < 34; ++column) {
                // In row -1 the remainder is -1, which still counts as odd, so the pattern goes on
                // without a break above the sheet.
                const QPointF middle(column * 25 + (row % 2 ? 12.5 : 0), row * 12.5 + 12.5);
                for (const double r : {12.5, 8.8, 5.0}) {
                    // Filled with the background, each circle hides the lower part of those in the
                    // row above, and only scales remain. Rows must therefore be drawn downwards
                    // and circles from large to small.
                    p.setBrush(QColor(0x2c, 0x47, 0x66));
                    p.setPen(QPen(QColor(0xae, 0xbe, 0xcf), 0.8));
                    p.drawEllipse(middle, r, r);
                }
            }
        p.setBrush(Qt::NoBrush);
        // Reaches from 67.5 to 74.5, half a unit into the window at 74, so no background shows
        // between line and cut.
        p.setPen(QPen(QColor(0xf4, 0xef, 0xe4), 7));
        p.drawRect(QRectF(71, 71, 658, 458));
    });
}

// Hemp leaves: six-pointed stars of thin lines.
QImage hemp()
{
    return cutOut(box(74, 74, 74, 74), [](QPainter &p) {
        p.fillRect(whole, QColor(0xb9, 0x4a, 0x3c));
        p.setPen(QPen(QColor(0xf3, 0xdd, 0xd2), 0.9, Qt::SolidLine, Qt::RoundCap));
        constexpr double w = 25, h = 50; // a rhombus of two triangles; its pattern fits into the 50 that repeat
        for (int row = -1; row < 25; ++row)
            for (int column = -1; column < 33; ++column) {
                const QPointF at(column * w + (row % 2 ? w / 2 : 0), row * h / 2);
                const QPointF a = at, b = at + QPointF(w, 0), c = at + QPointF(w / 2, h / 2),
                              d = at + QPointF(w / 2, -h / 2);
                for (const QPointF &tip : {c, d}) {
                    // From the centre of each triangle a line goes to each corner; six triangles
                    // around a point make the star.
                    const QPointF middle = (a + b + tip) / 3;
                    for (const QPointF &corner : {a, b, tip})
                        p.drawLine(middle, corner);
                }
                // Three sides are enough, as the slanting ones of the upper triangle are drawn by
                // the row above.
                p.drawLine(a, b);
                p.drawLine(a, c);
                p.drawLine(b, c);
            }
        p.setBrush(Qt::NoBrush);
        p.setPen(QPen(QColor(0xfa, 0xf5, 0xec), 7, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        p.drawRect(QRectF(71, 71, 658, 458));
    });
}

QImage blueprint()
{
    return cutOut(box(70, 70, 70, 70), [](QPainter &p) {
        p.fillRect(whole, QColor(0x2a, 0x5b, 0x7c));
        // One loop serves both directions, so horizontal lines beyond 600 fall off the sheet.
        // Every fifth line is wider and stronger.
        for (int i = 0; i <= 80; ++i) {
            p.fillRect(QRectF(i * 10, 0, i % 5 ? 0.5 : 1, 600), QColor(255, 255, 255, i % 5 ? 30 : 62));
            p.fillRect(QRectF(0, i * 10, 800, i % 5 ? 0.5 : 1), QColor(255, 255, 255, i % 5 ? 30 : 62));
        }
        p.setPen(QPen(QColor(255, 255, 255, 225), 1.6));
        p.setBrush(Qt::NoBrush);
        p.drawRect(QRectF(66, 66, 668, 468));
        for (const double x : {66.0, 734.0}) { // dimension lines above and to the left
            p.drawLine(QPointF(x, 26), QPointF(x, 54));
            p.drawLine(QPointF(x - 5, 45), QPointF(x + 5, 35));
        }
        for (const double y : {66.0, 534.0}) {
            p.drawLine(QPointF(26, y), QPointF(54, y));
            p.drawLine(QPointF(35, y + 5), QPointF(45, y - 5));
        }
        p.drawLine(QPointF(58, 40), QPointF(742, 40));
        p.drawLine(QPointF(40, 58), QPointF(40, 542));
    });
}

QImage doubleLine()
{
    return cutOut(box(64, 64, 64, 64), [](QPainter &p) {
        p.fillRect(whole, QColor(0xfd, 0xfc, 0xfa));
        p.setBrush(Qt::NoBrush);
        p.setPen(QPen(QColor(0x4b, 0x55, 0x63), 2.6, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        p.drawRect(QRectF(26, 26, 748, 548));
        p.setPen(QPen(QColor(0x4b, 0x55, 0x63), 0.9, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        p.drawRect(QRectF(33, 33, 734, 534));
    });
}

// Thin gold lines that step back at the corners.
QImage goldLines()
{
    return cutOut(box(72, 72, 72, 72), [](QPainter &p) {
        p.fillRect(whole, QColor(0x26, 0x30, 0x3b));
        p.setBrush(Qt::NoBrush);
        for (const auto &[inset, notch, width] :
             {std::tuple(22.0, 26.0, 2.0), std::tuple(30.0, 26.0, 0.9), std::tuple(60.0, 0.0, 1.4)}) {
            QPainterPath line;
            // With inset 22 and notch 26 the upper line runs from 48 to 752 and then steps down
            // and out. With notch 0 the points of a corner coincide and a plain rectangle remains.
            const double l = inset, t = inset, r = 800 - inset, b = 600 - inset, n = notch;
            for (const QPointF &corner :
                 {QPointF(l + n, t), QPointF(r - n, t), QPointF(r - n, t + n), QPointF(r, t + n), QPointF(r, b - n),
                  QPointF(r - n, b - n), QPointF(r - n, b), QPointF(l + n, b), QPointF(l + n, b - n), QPointF(l, b - n),
                  QPointF(l, t + n), QPointF(l + n, t + n)})
                line.elementCount() == 0 ? line.moveTo(corner) : line.lineTo(corner);
            line.closeSubpath();
            p.strokePath(line, QPen(QColor(0xc8, 0xa8, 0x66), width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        }
    });
}

// A print with white edges on cream card, held by paper corners.
QImage albumPage()
{
    return cutOut(
        box(70, 70, 70, 70),
        [](QPainter &p) {
            p.fillRect(whole, QColor(0xe9, 0xe2, 0xd4));
            for (int i = 6; i > 0; --i)
                p.fillRect(QRectF(54 - i * 0.4, 54 + i * 0.2, 692 + i * 0.9, 492 + i * 0.9), QColor(60, 45, 25, 11));
            p.fillRect(QRectF(54, 54, 692, 492), QColor(0xfd, 0xfc, 0xf9));
        },
        [](QPainter &p) {
            // Each triangle has its right angle at the origin and is turned so that its legs run
            // along the print. The corner of the window lies at (24, 24) in it, and 24 + 24 is
            // less than 62, so it reaches over the photograph.
            for (const auto &[x, y, turn] : {std::tuple(46.0, 46.0, 0), std::tuple(754.0, 46.0, 90),
                                             std::tuple(754.0, 554.0, 180), std::tuple(46.0, 554.0, 270)}) {
                p.save();
                p.translate(x, y);
                p.rotate(turn);
                const QPolygonF corner{{QPointF(0, 0), QPointF(62, 0), QPointF(0, 62)}};
                // Slightly larger triangles add up to a shadow along the long side.
                for (int i = 1; i < 5; ++i) {
                    const QPolygonF shade{{QPointF(0, 0), QPointF(62 + i, 0), QPointF(0, 62 + i)}};
                    p.setBrush(QColor(30, 25, 15, 15));
                    p.drawPolygon(shade);
                }
                p.setBrush(QColor(0x4a, 0x45, 0x3e));
                p.drawPolygon(corner);
                p.setPen(QPen(QColor(255, 255, 255, 34), 1));
                p.drawLine(QPointF(4, 53), QPointF(53, 4));
                p.restore();
            }
        });
}

// Strips of translucent tape hold a print at two corners.
QImage taped()
{
    return cutOut(
        box(66, 66, 66, 66),
        [](QPainter &p) {
            p.fillRect(whole, QColor(0xee, 0xeb, 0xe4));
            for (int i = 8; i > 0; --i)
                p.fillRect(QRectF(44 - i * 0.3, 44 + i * 0.4, 712 + i, 512 + i), QColor(50, 42, 30, 9));
            p.fillRect(QRectF(44, 44, 712, 512), QColor(0xff, 0xff, 0xfd));
        },
        [](QPainter &p) {
            for (const auto &[x, y, turn, colour] : {std::tuple(58.0, 58.0, -43, QColor(0xd8, 0xb6, 0x7c, 190)),
                                                     std::tuple(742.0, 542.0, -46, QColor(0x9d, 0xb8, 0xb0, 190))}) {
                p.save();
                p.translate(x, y);
                p.rotate(turn);
                QPainterPath tape(QPointF(-66, -15));
                tape.lineTo(66, -15);
                // Ten teeth of 3 make up the 30 of the tape's height, so the last one ends exactly
                // at y = 15.
                for (int i = 0; i < 10; ++i) // torn along its teeth
                    tape.lineTo(66 + (i % 2 ? 0 : 2.4), -15 + 3 * (i + 1));
                tape.lineTo(-66, 15);
                for (int i = 0; i < 10; ++i)
                    tape.lineTo(-66 - (i % 2 ? 0 : 2.4), 15 - 3 * (i + 1));
                tape.closeSubpath();
                p.fillPath(tape.translated(1, 1.6), QColor(40, 32, 20, 30));
                p.fillPath(tape, colour);
                for (const double stripe : {-9.0, -1.5, 6.0})
                    p.fillRect(QRectF(-65, stripe, 130, 3), QColor(255, 255, 255, 40));
                p.restore();
            }
        });
}

// Greys around 128 that make the edge of a window stand out or sink in: a soft copy of the window is its slope.
QImage bevel(const QPainterPath &window, int width, bool raised)
{
    QImage mask(sheet, QImage::Format_Grayscale8);
    mask.fill(Qt::black);
    QPainter painter(&mask);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(window, Qt::white);
    painter.end();
    const int w = sheet.width(), h = sheet.height();
    // slope first holds the window as heights from 0 to 1; row is a copy of one line, long enough
    // for rows and columns.
    std::vector<double> slope(size_t(w) * h), row(size_t(std::max(w, h)));
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x)
            slope[size_t(y) * w + x] = mask.constScanLine(y)[x] / 255.0;
    // Running average over 2 * reach + 1 values in place: step 1 walks along a row, step w down a
    // column. It reads from the copy, because slope is overwritten on the way. Beyond the ends the
    // last value goes on.
    const auto soften = [&](int count, int step, size_t start) {
        double sum = 0;
        const int reach = width / 3;
        const auto at = [&](int i) { return row[size_t(std::clamp(i, 0, count - 1))]; };
        for (int i = 0; i < count; ++i)
            row[size_t(i)] = slope[start + size_t(i) * step];
        for (int i = -reach; i <= reach; ++i)
            sum += at(i);
        for (int i = 0; i < count; ++i) {
            slope[start + size_t(i) * step] = sum / (2 * reach + 1);
            // Moves the sum on by one: the next value enters and the oldest leaves.
            sum += at(i + reach + 1) - at(i - reach);
        }
    };
    // Three averages in a row give a smooth bell-like slope. For width 30 each reaches 10 pixels,
    // so together they spread the edge by 30.
    for (int round = 0; round < 3; ++round) {
        for (int y = 0; y < h; ++y)
            soften(w, 1, size_t(y) * w);
        for (int x = 0; x < w; ++x)
            soften(h, w, size_t(x));
    }
    QImage image(sheet, QImage::Format_ARGB32);
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            const auto height = [&](int dx, int dy) {
                return slope[size_t(std::clamp(y + dy, 0, h - 1)) * w + std::clamp(x + dx, 0, w - 1)];
            };
            // Positive where the height grows to the right and down, that is on slopes that face
            // the upper left, where the light comes from.
            const double fall = height(1, 0) - height(-1, 0) + 1.25 * (height(0, 1) - height(0, -1));
            // A wider blur is flatter, and the factor width makes up for it. With width 30 the
            // left edge changes by about 0.071, so a raised window gets about 128 + 47 there.
            // Level parts stay at 128.
            const int grey = std::clamp(int(128 + (raised ? 1.0 : -1.0) * 22 * width * std::tanh(fall)), 30, 232);
            // The alpha is the mask reversed: clear inside the window, opaque outside, with the
            // same soft rim.
            reinterpret_cast<QRgb *>(image.scanLine(y))[x] = qRgba(grey, grey, grey, 255 - mask.constScanLine(y)[x]);
        }
    return image;
}

} // namespace

Assets frames()
{
    const QPainterPath circle = pathOf([](QPainterPath &path) { path.addEllipse(QPointF(400, 300), 270, 270); });
    const QPainterPath ellipse = pathOf([](QPainterPath &path) { path.addEllipse(QPointF(400, 300), 370, 270); });
    // These helpers return lambdas that copy what they need, so an entry of the list does not
    // refer to a local of this function.
    const auto white = [](const QPainterPath &window) {
        return [window] { return cutOut(window, [](QPainter &) {}); };
    };
    const auto edge = [](auto distance, double reach) { return [=] { return softEdge(distance, reach); }; };
    const auto moulding = [](const Moulding &m) { return [m] { return pictureFrame(m); }; };
    const auto solid = [](const QPainterPath &window, int width, bool raised) {
        return [=] { return bevel(window, width, raised); };
    };
    // One fixed seed, so the brush, watercolour and paper edges come out the same each time.
    const Noise wave(401);
    return {
        {u"ぼかし枠/四角"_s, edge(fromSides, 90)},
        {u"ぼかし枠/角丸"_s, edge([](double x, double y) { return fromRoundRect(x, y, 8, 120); }, 80)},
        {u"ぼかし枠/楕円"_s,
         edge([](double x, double y) { return 300 * (1 - std::hypot((x - 400) / 396, (y - 300) / 296)); }, 110)},
        {u"ぼかし枠/円"_s, edge([](double x, double y) { return 292 - std::hypot(x - 400, y - 300); }, 90)},
        {u"ぼかし枠/刷毛"_s, // the first and last strokes of a broad brush
         edge(
             [wave](double x, double y) {
                 // Depends on y alone, so the strokes run across. The sign changes in the middle,
                 // which shifts the left and right ends of a stroke in the same direction.
                 const double hair = 30 * wave.cloud(0.31, y / 600, 3, 70, 2, 0.8) +
                                     46 * wave.cloud(0.7, y / 600, 2, 9, 2);
                 return std::min(std::min(x, 800 - x) - 62 + (x < 400 ? hair : -hair),
                                 std::min(y, 600 - y) - 26 - 14 * wave.cloud(x / 800, 0.4, 5, 2, 3));
             },
             14)},
        {u"ぼかし枠/水彩"_s,
         edge([wave](double x,
                     double y) { return fromSides(x, y) - 44 - 60 * wave.cloud(x / 800, y / 600, 4, 3, 5, 0.5); },
              34)},
        {u"ぼかし枠/紙片"_s,
         edge([wave](double x,
                     double y) { return fromSides(x, y) - 26 - 34 * wave.cloud(x / 800, y / 600, 10, 8, 5, 0.6); },
              12)},
        {u"ぼかし枠/上下"_s, edge([](double, double y) { return std::min(y, 600 - y); }, 130)},
        {u"額縁/木"_s, moulding(wooden(0xffd6b182, 0xffa87c4b, 421, 32, flat))},
        {u"額縁/ウォールナット"_s, moulding(wooden(0xff7a573d, 0xff49301f, 422, 32, flat))},
        {u"額縁/木 太枠"_s, moulding(wooden(0xffcda471, 0xff946a3c, 423, 54, hollow))},
        {u"額縁/金"_s, moulding(metal(0xffdcc79a, 0xff9c8352, 46, stepped, 0.5))},
        {u"額縁/真鍮 細枠"_s, moulding(metal(0xffd2bc8e, 0xffa48b5c, 13, rounded, 0))},
        {u"額縁/銀"_s, moulding(metal(0xffe4e5e7, 0xff8d9095, 40, stepped, 0.4))},
        {u"額縁/アルミ 細枠"_s, moulding(metal(0xffd9dbde, 0xff9fa3a8, 13, flat, 0))},
        {u"額縁/白"_s, moulding(lacquer(0xffeeece8, 32, flat, 0.35))},
        {u"額縁/黒"_s, moulding(lacquer(0xff303136, 32, flat, 0.5))},
        {u"photo/shape/円"_s, white(circle)},
        {u"photo/shape/楕円"_s, white(ellipse)},
        {u"photo/shape/角丸"_s, white(box(30, 30, 30, 30, 80))},
        {u"photo/shape/アーチ"_s, white(archPath())},
        {u"photo/shape/星"_s, white(starPath())},
        {u"photo/shape/ハート"_s, white(heartPath())},
        {u"photo/shape/雲"_s, white(cloudPath())},
        {u"photo/design/ポラロイド"_s, polaroid},
        {u"photo/design/フィルム"_s, film},
        {u"photo/design/切手"_s, stamp},
        {u"photo/design/ドット"_s, dotted},
        {u"photo/design/リーフ"_s, foliage},
        {u"photo/design/ユーカリ"_s, eucalyptus},
        {u"photo/design/麻の葉"_s, hemp},
        {u"photo/design/ゴールドライン"_s, goldLines},
        {u"photo/design/アルバム"_s, albumPage},
        {u"photo/design/マスキングテープ"_s, taped},
        {u"photo/design/青海波"_s, waves},
        {u"photo/design/図面"_s, blueprint},
        {u"photo/design/二重線"_s, doubleLine},
        {u"photo/solid/四角"_s, solid(box(48, 48, 48, 48), 30, true)},
        {u"photo/solid/角丸"_s, solid(box(48, 48, 48, 48, 60), 30, true)},
        {u"photo/solid/楕円"_s, solid(ellipse, 26, true)},
        {u"photo/solid/円 くぼみ"_s, solid(circle, 26, false)},
        {u"photo/solid/四角 くぼみ"_s, solid(box(48, 48, 48, 48), 22, false)},
        {u"photo/solid/アーチ"_s, solid(archPath(), 26, true)},
    };
}
