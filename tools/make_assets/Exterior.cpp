/*
 * Paints hedges, a tree, fences, walls and gates on transparent pictures 1200 pixels wide and
 * offers them as a list of names with drawing functions. Each drawing function hands a lambda to
 * scene(), which prepares the image and painter, and the lambda builds its subject from shared
 * helpers for leaves, flowers, boards and walls. Depth comes only from the order of the calls:
 * what is painted later covers what came before. Variation comes from Noise objects with fixed
 * seeds, and the functions share nothing but constant colours.
 */
#include "tools/make_assets/Assets.h"
#include "tools/make_assets/Noise.h"

#include <QPainter>
#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace {

// Everything stands on the lower edge of a picture that will be as wide as the photograph.
QImage scene(int width, int height, const std::function<void(QPainter &)> &paint)
{
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    // A new QImage holds undefined pixels, so it has to be cleared before anything is blended onto
    // it.
    image.fill(Qt::transparent);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    // The helpers set brushes only and rely on this, otherwise each leaf and petal would get an
    // outline.
    p.setPen(Qt::NoPen);
    paint(p);
    p.end();
    return image.convertToFormat(QImage::Format_ARGB32);
}

struct Greens
{
    Tone dark, middle, light;
};
const Greens hedge{0xff2f4a26, 0xff557a38, 0xff9ab85f};
const Greens tree{0xff2c4a30, 0xff4f7b4a, 0xff9cc07c};
const Greens olive{0xff4a5a45, 0xff7b8f6c, 0xffb9c7a0};

// Leaves within some ellipses: the dark ones behind, the light ones in front and towards the light at the upper left.
void foliage(QPainter &p, const QList<QRectF> &clumps, const Greens &greens, double leaf, int count, quint32 seed)
{
    const Noise noise(seed);
    for (int i = 0; i < count; ++i) {
        // Taking off 0.001 keeps the index in range even for a random value of 1: with six clumps
        // 5.999 becomes 5. The list must not be empty. Clumps are chosen without regard to size,
        // so small ones grow denser.
        const QRectF clump = clumps[int(noise.random(i, 1) * (double(clumps.size()) - 0.001))];
        // The square root spreads leaves evenly over the disc. A quarter of them fall within half
        // the radius, which is a quarter of the area; without it they would crowd at the centre.
        const double angle = 2 * pi * noise.random(i, 2), r = std::sqrt(noise.random(i, 3));
        const double x = r * std::cos(angle), y = r * std::sin(angle);
        const double front = double(i) / count;
        // x and y run from -1 to 1 with y pointing down. At -0.6, -0.6 the sum is 0.99 before the
        // jitter of up to 0.25; the first leaf keeps 0.35 of that, the last nearly all.
        const double light = std::clamp(0.5 - 0.32 * x - 0.5 * y + 0.5 * (noise.random(i, 4) - 0.5), 0.0, 1.0) *
                             (0.35 + 0.65 * front);
        // Two ramps that meet at the middle green: 0.25 lies halfway from dark to middle, 0.75
        // halfway from middle to light.
        const Tone tone = light < 0.5 ? mix(greens.dark, greens.middle, light * 2)
                                      : mix(greens.middle, greens.light, light * 2 - 1);
        p.save();
        // Moving before turning makes the leaf spin about its own centre. Only that centre stays
        // inside the clump; the tip may stick out by the length of leaf.
        p.translate(clump.center() + QPointF(x * clump.width() / 2, y * clump.height() / 2));
        p.rotate(360 * noise.random(i, 5));
        p.setBrush(QColor(tone.rgb()));
        p.drawEllipse(QRectF(-leaf, -leaf * 0.42, 2 * leaf, leaf * 0.84));
        p.restore();
    }
}

void flowers(QPainter &p, const QRectF &area, QRgb colour, double size, int count, quint32 seed)
{
    const Noise noise(seed);
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * pi * noise.random(i, 2), r = 0.95 * std::sqrt(noise.random(i, 3));
        const QPointF at = area.center() +
                           QPointF(r * std::cos(angle) * area.width() / 2, r * std::sin(angle) * area.height() / 2);
        // A factor below 100 makes darker() lighten, so blossoms vary to both sides of the given
        // colour.
        p.setBrush(QColor(colour).darker(int(95 + 22 * noise.random(i, 4))));
        // 1.257 is about a fifth of a full turn in radians. Petals reach 1.15 times size from the
        // centre, so blossoms near the rim overhang the area.
        for (int petal = 0; petal < 5; ++petal)
            p.drawEllipse(at + QPointF(std::cos(petal * 1.257), std::sin(petal * 1.257)) * size * 0.6, size * 0.55,
                          size * 0.55);
        p.setBrush(QColor(0xf4, 0xe3, 0x9c));
        p.drawEllipse(at, size * 0.3, size * 0.3);
    }
}

// width is half the thickness at the foot, and the top is a quarter of the foot: 11 gives 22
// pixels below and 5.5 above. The right side flares a little more than the left, which avoids a
// turned look.
void trunk(QPainter &p, QPointF foot, double height, double width, QRgb colour)
{
    QPainterPath path(foot + QPointF(-width, 0));
    path.cubicTo(foot + QPointF(-width * 0.5, -height * 0.3), foot + QPointF(-width * 0.3, -height * 0.6),
                 foot + QPointF(-width * 0.25, -height));
    path.lineTo(foot + QPointF(width * 0.25, -height));
    path.cubicTo(foot + QPointF(width * 0.3, -height * 0.6), foot + QPointF(width * 0.6, -height * 0.3),
                 foot + QPointF(width, 0));
    QLinearGradient bark(foot.x() - width, 0, foot.x() + width, 0);
    bark.setColorAt(0, QColor(colour).lighter(125));
    bark.setColorAt(1, QColor(colour).darker(140));
    p.fillPath(path, bark);
}

// A board or post with light on its upper left edges.
void board(QPainter &p, const QRectF &r, QRgb colour, quint32 seed, double grain = 1)
{
    const Noise noise(seed);
    // The tone depends on the seed, so boards that share a seed match and boards with their own
    // seeds differ slightly.
    const QColor base = QColor(colour).lighter(int(96 + 10 * noise.random(1)));
    p.fillRect(r, base);
    const bool lies = r.width() > r.height();
    // The grain runs along the longer side. A grain of 1 gives seven lines, 0.3 gives three
    // because 2.1 is rounded up by the loop, and 0 gives none, as used for metal.
    for (int i = 0; i < 7 * grain; ++i) {
        const double at = noise.random(i, 2);
        p.fillRect(lies ? QRectF(r.left(), r.top() + at * r.height(), r.width(), 1)
                        : QRectF(r.left() + at * r.width(), r.top(), 1, r.height()),
                   QColor(60, 35, 15, 26));
    }
    p.fillRect(QRectF(r.left(), r.top(), r.width(), 1.6), QColor(255, 255, 255, 70));
    p.fillRect(QRectF(r.left(), r.top(), 1.6, r.height()), QColor(255, 255, 255, 50));
    p.fillRect(QRectF(r.left(), r.bottom() - 1.6, r.width(), 1.6), QColor(0, 0, 0, 60));
    p.fillRect(QRectF(r.right() - 1.6, r.top(), 1.6, r.height()), QColor(0, 0, 0, 50));
}

QImage clippedHedge()
{
    return scene(1200, 260, [](QPainter &p) {
        QList<QRectF> clumps;
        // Columns start at -60 and end at 1310, beyond both sides of the picture, so the hedge
        // does not thin out at its ends. The middle row is shifted by half a step.
        for (int i = -1; i < 21; ++i)
            for (int row = 0; row < 3; ++row)
                clumps << QRectF(i * 60 + (row % 2) * 30, 40 + row * 62, 110, 92);
        // Closes the gaps between leaves. It starts 30 pixels below the top of the clumps so that
        // its straight edge stays hidden behind the foliage.
        p.fillRect(QRectF(0, 70, 1200, 190), QColor(0x2a, 0x42, 0x22));
        foliage(p, clumps, hedge, 8, 16000, 501);
    });
}

QImage shrubs()
{
    return scene(1200, 240, [](QPainter &p) {
        // All bushes end at 260, below the picture's 240, so the lower edge cuts them and they
        // appear to stand on the ground.
        const QList<QRectF> bushes = {{-40, 70, 280, 190},  {190, 100, 230, 160}, {380, 60, 300, 200},
                                      {640, 104, 220, 156}, {820, 70, 260, 190},  {1030, 96, 230, 164}};
        for (int i = 0; i < bushes.size(); ++i) {
            foliage(p, {bushes[i]}, i % 2 ? olive : hedge, 7, 2600, 510 + quint32(i));
            if (i % 2 == 0)
                flowers(p, bushes[i].adjusted(20, 10, -20, -50), i == 2 ? 0xfff3e8ee : 0xffd77fa1, 7, 60,
                        520 + quint32(i));
        }
    });
}

QImage symbolTree()
{
    return scene(1200, 900, [](QPainter &p) {
        for (const double lean : {-26.0, 4.0, 30.0}) {
            p.save();
            // With the origin at the foot, the rotation swings only the top. A lean of -26 puts
            // the foot at 934 and tilts the stem 5.2 degrees to the left, so the three stems fan
            // out.
            p.translate(960 + lean, 900);
            p.rotate(lean / 5);
            trunk(p, {0, 0}, 640, 11, 0xff8b7a66);
            p.restore();
        }
        const QList<QRectF> crown = {{760, 90, 240, 220},  {880, 30, 250, 230},  {960, 160, 210, 220},
                                     {800, 250, 250, 210}, {900, 300, 230, 190}, {740, 210, 160, 150}};
        // Painted after the stems to hide their cut tops; the low shrub that follows hides their
        // feet.
        foliage(p, crown, tree, 9, 9000, 531);
        foliage(p, {{760, 800, 420, 130}}, hedge, 7, 2600, 532);
    });
}

QImage flowerBed()
{
    return scene(1200, 170, [](QPainter &p) {
        for (int i = 0; i < 15; ++i)
            foliage(p, {{i * 80.0 - 20, 40, 130, 100}}, i % 3 ? hedge : olive, 6, 420, 540 + quint32(i));
        const QRgb colours[] = {0xffe8b64c, 0xffd65f5f, 0xfff4f0ea, 0xff8f79bf};
        // A separate loop, since neighbouring clumps overlap by 50 pixels and the next clump's
        // leaves would cover blossoms already painted.
        for (int i = 0; i < 15; ++i)
            flowers(p, QRectF(i * 80.0 - 10, 34, 110, 76), colours[i % 4], 8, 16, 560 + quint32(i));
        for (int i = 0; i < 20; ++i) // an edging of bricks
            board(p, QRectF(i * 60, 142, 58, 28), i % 3 ? 0xffb07a5c : 0xffa06a50, 580 + quint32(i), 0.3);
    });
}

QImage boardFence()
{
    return scene(1200, 330, [](QPainter &p) {
        // Posts go first and show through the 7 pixel gaps between the boards. The last one ends
        // exactly at 1178 + 22 = 1200.
        for (int i = 0; i < 7; ++i)
            board(p, QRectF(i * 196 + 2, 8, 22, 322), 0xff7a5638, 600 + quint32(i));
        for (int row = 0; row < 9; ++row)
            board(p, QRectF(0, 20 + row * 33, 1200, 26), 0xffa97c52, 610 + quint32(row));
    });
}

QImage picketFence()
{
    return scene(1200, 260, [](QPainter &p) {
        for (const double y : {80.0, 190.0})
            board(p, QRectF(0, y, 1200, 20), 0xffdcdad4, 621, 0.3);
        for (int i = 0; i < 30; ++i) {
            // Pickets are 28 wide in steps of 40, which leaves 6 pixels free at either end of the
            // picture and 12 between pickets.
            const double x = i * 40 + 6;
            QPainterPath picket(QPointF(x, 260));
            for (const QPointF &corner :
                 {QPointF(x, 30), QPointF(x + 14, 8), QPointF(x + 28, 30), QPointF(x + 28, 260)})
                picket.lineTo(corner);
            QLinearGradient white(x, 0, x + 28, 0);
            white.setColorAt(0, QColor(0xff, 0xff, 0xff));
            white.setColorAt(1, QColor(0xdd, 0xdd, 0xd8));
            p.fillPath(picket, white);
            // The path is left open at the bottom, so no line is drawn where the picket meets the
            // ground.
            p.strokePath(picket, QPen(QColor(0, 0, 0, 46), 1));
        }
    });
}

QImage barFence()
{
    return scene(1200, 280, [](QPainter &p) {
        // One seed for all bars gives them the same tone. The rails and then the posts are painted
        // over them.
        for (int i = 0; i < 60; ++i)
            board(p, QRectF(i * 20 + 6, 24, 7, 236), 0xff4a4e54, 631, 0);
        for (const double y : {14.0, 244.0})
            board(p, QRectF(0, y, 1200, 12), 0xff3e4248, 632, 0);
        for (int i = 0; i < 5; ++i)
            board(p, QRectF(i * 296, 6, 16, 274), 0xff3a3e44, 633, 0);
    });
}

void wall(QPainter &p, const QRectF &r, QRgb colour, quint32 seed)
{
    const Noise noise(seed);
    p.fillRect(r, QColor(colour));
    // One speck for every 26 square pixels keeps the texture equally dense on walls of any size;
    // 1200 by 280 gets 12923. Subtracting 2 from the range keeps specks inside the wall.
    for (int i = 0; i < int(r.width() * r.height() / 26); ++i)
        p.fillRect(QRectF(r.left() + noise.random(i, 1) * (r.width() - 2),
                          r.top() + noise.random(i, 2) * (r.height() - 2), 2, 2),
                   noise.random(i, 3) > 0.5 ? QColor(255, 255, 255, 40) : QColor(0, 0, 0, 18));
    p.fillRect(QRectF(r.left(), r.top(), r.width(), 9), QColor(0x8f, 0x8a, 0x80));
    p.fillRect(QRectF(r.left(), r.top() + 9, r.width(), 5), QColor(0, 0, 0, 36));
    p.fillRect(QRectF(r.right() - 10, r.top() + 9, 10, r.height() - 9), QColor(0, 0, 0, 26));
}

QImage plasterWall()
{
    return scene(1200, 290, [](QPainter &p) {
        wall(p, {0, 10, 1200, 280}, 0xffe6dfd1, 641);
        for (int i = 0; i < 5; ++i) // slits with bars
            for (int bar = 0; bar < 5; ++bar)
                board(p, QRectF(120 + i * 230 + bar * 12, 90, 6, 120), 0xff55483a, 642, 0.4);
    });
}

void lamp(QPainter &p, QPointF at)
{
    QRadialGradient glow(at, 70);
    glow.setColorAt(0, QColor(255, 236, 184, 190));
    // The same colour with zero alpha lets the glow fade without turning grey. It reaches zero at
    // radius 70, so the corners of the square stay invisible.
    glow.setColorAt(1, QColor(255, 236, 184, 0));
    p.fillRect(QRectF(at - QPointF(70, 70), QSizeF(140, 140)), glow);
    board(p, QRectF(at - QPointF(9, 15), QSizeF(18, 30)), 0xfffff3d2, 651, 0);
}

QImage gatePost()
{
    return scene(1200, 520, [](QPainter &p) {
        wall(p, {820, 60, 210, 460}, 0xffefe9dc, 661);
        board(p, QRectF(1034, 96, 60, 424), 0xff9a6f48, 662);
        board(p, QRectF(858, 150, 96, 34), 0xff4a4e54, 663, 0);  // name plate
        board(p, QRectF(858, 236, 110, 40), 0xff6b6f76, 664, 0); // letter box
        p.fillRect(QRectF(868, 252, 90, 4), QColor(0, 0, 0, 120));
        lamp(p, {996, 150});
        // Comes last to hide the feet of the wall and the wooden post; both clumps run past the
        // lower edge at 520.
        foliage(p, {{740, 400, 170, 150}, {1040, 430, 150, 110}}, hedge, 7, 3400, 665);
    });
}

QImage slidingGate()
{
    return scene(1200, 340, [](QPainter &p) {
        wall(p, {0, 20, 170, 320}, 0xffe6dfd1, 671);
        wall(p, {1030, 20, 170, 320}, 0xffe6dfd1, 672);
        for (int row = 0; row < 11; ++row)
            board(p, QRectF(178, 60 + row * 24, 844, 14), 0xff8a6040, 673 + quint32(row));
        // The outer uprights end flush with the slats, at 178 and 1022, and cover their cut ends.
        for (const double x : {178.0, 590.0, 1008.0})
            board(p, QRectF(x, 50, 14, 280), 0xff4a4e54, 690, 0);
        board(p, QRectF(170, 330, 860, 8), 0xff4a4e54, 691, 0);
    });
}

QImage archGate()
{
    return scene(1200, 620, [](QPainter &p) {
        QPainterPath arch(QPointF(420, 620));
        arch.lineTo(420, 250);
        // Qt counts angles counterclockwise from three o'clock, so this starts at the left, where
        // the line ended, and sweeps over the top to 780, 250.
        arch.arcTo(QRectF(420, 70, 360, 360), 180, -180);
        arch.lineTo(780, 620);
        p.strokePath(arch, QPen(QColor(0x4a, 0x4e, 0x54), 9, Qt::SolidLine, Qt::FlatCap));
        QList<QRectF> vine;
        // Gives 29 clumps, about 46 pixels apart along the arch. Being 68 by 60 they overlap, so
        // the vine has no breaks; a larger step would open them.
        for (double t = 0; t <= 1; t += 0.035) {
            const QPointF at = arch.pointAtPercent(t);
            vine << QRectF(at - QPointF(34, 30), QSizeF(68, 60));
        }
        foliage(p, vine, tree, 7, 5200, 701);
        for (int i = 0; i < vine.size(); i += 2)
            flowers(p, vine[i], i % 4 ? 0xfff6eef0 : 0xffe08aa2, 9, 5, 710 + quint32(i));
        // The gate is painted after the vine and so stands in front of it, between the legs at 420
        // and 780.
        for (int i = 0; i < 12; ++i)
            board(p, QRectF(438 + i * 27.4, 420, 18, 200), 0xfff2f1ec, 730, 0);
        for (const double y : {450.0, 580.0})
            board(p, QRectF(432, y, 336, 14), 0xffe4e2dc, 731, 0);
    });
}

} // namespace

Assets exterior()
{
    // Only the functions are stored, so nothing is painted until a caller invokes draw. A new
    // picture needs an entry here to be reachable, as the drawing functions are local to this
    // file.
    return {
        {u"ext/front/植栽/生垣"_s, clippedHedge},
        {u"ext/front/植栽/低木と花"_s, shrubs},
        {u"ext/front/植栽/シンボルツリー"_s, symbolTree},
        {u"ext/front/植栽/花壇"_s, flowerBed},
        {u"ext/front/フェンス/板塀"_s, boardFence},
        {u"ext/front/フェンス/白い柵"_s, picketFence},
        {u"ext/front/フェンス/縦格子"_s, barFence},
        {u"ext/front/フェンス/塗り壁"_s, plasterWall},
        {u"ext/front/門/門柱"_s, gatePost},
        {u"ext/front/門/引き戸"_s, slidingGate},
        {u"ext/front/門/アーチ"_s, archGate},
    };
}
