/*
 * Makes coloured tiles of wood, stone, grass and cloth, and small two-colour patterns. Most
 * textures hand paintPixels a function that works out one pixel from noise, usually by mixing a
 * light and a dark tone; the grass is drawn blade by blade with a painter. Whole counts of rings,
 * rows and threads keep the tiles seamless. textures returns functions that draw when called,
 * whereas patterns builds its images at once and returns functions that hand them out.
 */
#include "tools/make_assets/Assets.h"
#include "tools/make_assets/Noise.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// The flooring and the lawn count in pixels with 256 and 64 written out, so they have to change
// along with this size.
constexpr QSize tile(256, 256);

// Fibres along the picture's width: years that end in a darker line, fine pores. Dark is 1.
double woodGrain(const Noise &noise, double u, double v, int rings)
{
    const double bend = 0.6 * noise.cloud(u, v, 1, 2, 1) + 0.05 * noise.cloud(u, v, 3, 14, 3);
    // rings has to be whole so that a year is cut at the same point at the top and the bottom.
    const double year = rings * v + 1.6 * bend, part = year - std::floor(year);
    // Rises to the dark line and fades within the last tenth of the year: 0.51 at 0.8, about 0.43
    // at 0.95.
    const double late = std::pow(part, 3) * step(1, 0.9, part);
    // Few cells along and a hundred across stretch the pores into fine lines.
    const double pore = step(0.2, 0.65, noise.cloud(u, v, 8, 100, 2));
    return 0.5 * late + 0.3 * pore + 0.45 * noise.cloud(u, v, 2, 80, 3, 0.7);
}

QImage wood(Tone light, Tone dark, quint32 seed, int rings)
{
    return paintPixels(tile, [=, noise = Noise(seed)](double u, double v) {
        // mix does not limit its part, and the grain can leave 0 to 1, so the sum is clamped
        // first.
        return mix(light, dark, std::clamp(0.25 + woodGrain(noise, u, v, rings), 0.0, 1.0)).rgb();
    });
}

// Boards of a quarter of the tile, each with its own tone and grain, joints staggered.
QImage flooring(Tone light, Tone dark)
{
    return paintPixels(tile, [=, noise = Noise(31)](double u, double v) {
        constexpr int boards = 4;
        const int row = int(v * boards);
        const double offset = row % 2 ? 0.5 : 0.13;
        // A board is as long as the tile and wraps around it. Its end lies at u = 0.5 in odd rows
        // and at 0.87 in even ones.
        const double along = std::fmod(u + offset, 1.0);
        const double across = v * boards - row;
        // Every row has its own seed, so the grain does not run on into the next board.
        const double grain = woodGrain(Noise(40 + quint32(row)), u, v, 5);
        const double tone = noise.random(row, 7) * 0.3 - 0.15;
        // Pixels to the nearest side or end of the board, which is 256 long and 64 wide.
        const double joint = std::min({across * 64, (1 - across) * 64, along * 256, (1 - along) * 256});
        const Tone board = mix(light, dark, std::clamp(0.3 + tone + 0.8 * grain, 0.0, 1.0));
        // The board has 62% of its brightness up to 0.2 pixels from the joint and all of it from
        // 2.2 on.
        return (board * mix(0.62, 1, step(0.2, 2.2, joint))).rgb();
    });
}

QImage marble(Tone ground, Tone vein, double strength, quint32 seed)
{
    return paintPixels(tile, [=, noise = Noise(seed), bend = Noise(seed + 9)](double u, double v) {
        // Reads one noise at two places half a tile apart to get two separate shifts; they bend
        // the veins.
        const double du = 0.09 * bend.cloud(u, v, 3, 3, 4), dv = 0.09 * bend.cloud(u, v + 0.5, 3, 3, 4);
        // Highest where the noise crosses 0, which happens along winding curves.
        const double ridge = 1 - std::abs(noise.cloud(u + du, v + dv, 2, 2, 4));
        const double fine = 1 - std::abs(bend.cloud(u + dv, v + du, 4, 4, 3));
        // The high power thins the curves into veins: a ridge of 0.9 keeps only 0.15. The noise
        // can slightly exceed 1, hence the clamps.
        const double veins = strength * std::pow(std::clamp(ridge, 0.0, 1.0), 18) +
                             0.3 * std::pow(std::clamp(fine, 0.0, 1.0), 26);
        return mix(ground + 6 * noise.cloud(u, v, 4, 4), vein, std::clamp(veins, 0.0, 1.0)).rgb();
    });
}

QImage granite()
{
    return paintPixels(tile, [noise = Noise(71)](double u, double v) {
        // Large grains of about 6 pixels lie under small ones of about 3.
        const auto large = noise.cell(u, v, 40, 40);
        const auto small = Noise(72).cell(u, v, 90, 90);
        const Tone stones[] = {Tone(0xffb9b6b0), Tone(0xff8f8d89), Tone(0xffd6d2ca), Tone(0xffa79a8d),
                               Tone(0xff55565a)};
        // 4.999 keeps the index at 4 even when the value is exactly 1.
        const Tone base = stones[int(large.value * 4.999)];
        // The small grain makes up 40% of the colour, so the large ones still show.
        return (mix(base, stones[int(small.value * 4.999)], 0.4) + 8 * noise.cloud(u, v, 30, 30, 2)).rgb();
    });
}

// rows × columns of stones in a running bond (or square when shift is 0), with joints and slightly round edges.
struct Masonry
{
    // With a shift of 0.5, rows has to be even, or the bond would not continue across the seam.
    int rows, columns;
    double shift, joint; // joint in parts of a row's height
    // One is picked at random for each stone, so the list must not be empty.
    QList<QRgb> stones;
    QRgb mortar;
    double roughness, spread; // of the surface; of the tones from stone to stone
    quint32 seed;
};

QImage masonry(const Masonry &m)
{
    // m is a constant copy inside the function, so the threads can read its list together without
    // detaching it.
    return paintPixels(tile, [m, noise = Noise(m.seed)](double u, double v) {
        // In parts of a stone: at roughness 1 the joints stray by about a twentieth.
        const double wobble = 0.05 * m.roughness * noise.cloud(u, v, 12, 12, 3);
        const double y = v * m.rows + wobble;
        // The wobble can carry y just outside the tile; -1 becomes the last row, so a stone cut by
        // the seam keeps its colour on both sides.
        const int row = (int(std::floor(y)) % m.rows + m.rows) % m.rows;
        const double x = u * m.columns + (row % 2 ? m.shift : 0) + wobble;
        const int column = (int(std::floor(x)) % m.columns + m.columns) % m.columns;
        // 8 rows and 4 columns give 2. Measuring x in row heights makes upright and level joints
        // equally thick.
        const double ratio = double(m.rows) / m.columns; // a stone's width in heights
        const double inX = (x - std::floor(x)) * ratio, inY = y - std::floor(y);
        // Distance to the joint, negative inside it; the neighbouring stone supplies the other
        // half.
        const double edge = std::min({inX, ratio - inX, inY, 1 - inY}) - m.joint / 2;
        const double grain = noise.cloud(u, v, 24, 24, 4, 0.7);
        if (edge < 0)
            return (Tone(m.mortar) + 14 * m.roughness * grain).rgb();
        // Taking off 0.001 keeps a random 1 inside the list: four stones give 3.999, so index 3.
        const int pick = int(noise.random(column, row, 4) * (double(m.stones.size()) - 0.001));
        // spread is the full width of the difference: 26 means 13 steps up or down.
        Tone stone = Tone(m.stones[pick]) + m.spread * (noise.random(column, row, 5) - 0.5) + 22 * m.roughness * grain;
        // Light from above: the upper and left edges shine, the lower and right ones lie in shade.
        const double light = step(0.12, 0, inY - m.joint / 2) + step(0.12, 0, inX - m.joint / 2);
        // Each term is 1 at the joint and fades out within 0.12 of a row's height. At a corner two
        // terms add up, for 24 steps of light or 32 of shade.
        const double shade = step(0.12, 0, 1 - inY - m.joint / 2) + step(0.12, 0, ratio - inX - m.joint / 2);
        return (stone + (12 * light - 16 * shade)).rgb();
    });
}

// Blades, each drawn as often as it reaches over an edge.
QImage lawn()
{
    QImage image(tile, QImage::Format_RGB32);
    image.fill(0xff4d6b2f);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    const Noise noise(91);
    // Later blades lie over earlier ones and are lighter, which gives the lawn depth.
    for (int i = 0; i < 9000; ++i) {
        const double x = noise.random(i, 1) * 256, y = noise.random(i, 2) * 256;
        const double lean = (noise.random(i, 3) - 0.5) * 7, height = 5 + noise.random(i, 4) * 8;
        const double lightness = double(i) / 9000;
        // The sixth power keeps the third tone rare: a random 0.5 adds under 1% of it, 0.9 about
        // 27%.
        const Tone tone = mix(mix(Tone(0xff3f5b27), Tone(0xff7f9d45), lightness), Tone(0xffb2b968),
                              0.5 * std::pow(noise.random(i, 5), 6));
        p.setPen(QPen(QColor(tone.rgb()), 1.1, Qt::SolidLine, Qt::RoundCap));
        for (const double dx : {-256.0, 0.0, 256.0})
            for (const double dy : {-256.0, 0.0, 256.0}) {
                const QPointF foot(x + dx, y + dy);
                // A blade is at most 13 pixels high and leans 3.5, so a foot more than 16 pixels
                // outside cannot reach the picture.
                if (QRectF(-16, -16, 288, 288).contains(foot))
                    p.drawLine(foot, foot + QPointF(lean, -height));
            }
    }
    return image;
}

// Warp and weft lie over each other in turn; each thread has its own tone.
QImage linen(Tone light, Tone dark, int threads)
{
    return paintPixels(tile, [=, noise = Noise(101)](double u, double v) {
        const double x = u * threads, y = v * threads;
        const int i = int(x), j = int(y);
        // Alternates from crossing to crossing; threads has to be even for this to close at the
        // seam.
        const bool over = (i + j) % 2;
        const double across = over ? x - i : y - j; // over the thread that lies on top
        // Brightest along the middle of the thread and 0 at its sides.
        const double round = std::sin(pi * across);
        const double thread = over ? noise.random(i, 0, 1) : noise.random(0, j, 2);
        // The cells are long in the direction of the upper thread, so thick and thin places follow
        // it.
        const double slub = 0.25 * noise.cloud(u, v, over ? threads : 6, over ? 6 : threads, 2);
        return mix(dark, light, std::clamp(0.15 + 0.6 * round + 0.35 * (thread - 0.4) + slub, 0.0, 1.0)).rgb();
    });
}

QImage tatami()
{
    return paintPixels(tile, [noise = Noise(111)](double u, double v) {
        // 64 rushes of 4 pixels each; the even count lets the staggered dents below meet at the
        // seam.
        const double rush = v * 64;
        const int line = int(rush);
        const double round = std::sin(pi * (rush - line));
        const double column = u * 16 + (line % 2 ? 0.5 : 0);
        // Distance to the nearest whole column. The dent is deepest there and gone after 0.14 of a
        // column, about 2 pixels.
        const double dent = step(0.14, 0, std::abs(column - std::round(column)));
        const double tone = noise.random(line) * 0.5 + 0.3 * noise.cloud(u, v, 8, 64, 2);
        // The brightness runs from 0.78 at a rush's side to 1.02 at its middle, less up to 0.16 in
        // a dent.
        return (mix(Tone(0xffa9a878), Tone(0xffcfc99a), std::clamp(tone, 0.0, 1.0)) *
                (0.78 + 0.24 * round - 0.16 * dent))
            .rgb();
    });
}

QImage concrete()
{
    return paintPixels(tile, [noise = Noise(121)](double u, double v) {
        const auto hole = noise.cell(u, v, 14, 14);
        // A little over a quarter of the cells have a pit, up to 0.16 of a cell or about 3 pixels
        // in radius.
        const double pit = hole.value > 0.72 ? step(0.16, 0.05, hole.near) : 0;
        return (Tone(0xffb9b8b4) + 16 * noise.cloud(u, v, 3, 3, 5, 0.6) + 7 * noise.cloud(u, v, 64, 64, 2) +
                (-42 * pit))
            .rgb();
    });
}

// Rows of "#" and "." become a tile of two colours.
QImage pattern(const QStringList &rows)
{
    // The first row sets the width, so there must be at least one row and the others must be as
    // long.
    QImage image(int(rows[0].size()), int(rows.size()), QImage::Format_Mono);
    // In this format setPixel takes an index into this table, not a colour: 0 is the ink, 1 the
    // ground.
    image.setColorTable({0xff000000, 0xffffffff});
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixel(x, y, rows[y][x] == u'#' ? 0 : 1);
    return image;
}

// Asks ink for each pixel and writes the answers as text rows, so both ways of giving a pattern
// end in the same drawing code.
QImage pattern(int width, int height, const std::function<bool(int, int)> &ink)
{
    QStringList rows;
    for (int y = 0; y < height; ++y) {
        QString row;
        for (int x = 0; x < width; ++x)
            row += ink(x, y) ? u'#' : u'.';
        rows << row;
    }
    return pattern(rows);
}

} // namespace

Assets textures()
{
    // The name gets its folder in front, and the drawing function is moved into the entry without
    // being run.
    const auto named = [](const char16_t *name, std::function<QImage()> draw) {
        return Asset{u"テクスチャ/"_s + QString::fromUtf16(name), std::move(draw)};
    };
    return {
        named(u"木目 オーク", [] { return wood(0xffd8b98c, 0xffa67c4c, 11, 11); }),
        named(u"木目 ウォールナット", [] { return wood(0xff8a6446, 0xff4b3122, 17, 12); }),
        named(u"木目 ホワイト", [] { return wood(0xfff1ece3, 0xffcfc5b4, 23, 10); }),
        named(u"フローリング", [] { return flooring(0xffd7b184, 0xff9a6c3f); }),
        named(u"大理石", [] { return marble(0xfff3f1ee, 0xff9a9a9e, 0.7, 51); }),
        named(u"大理石 グリーン", [] { return marble(0xff3f5b4d, 0xff9fb5a4, 0.45, 57); }),
        named(u"御影石", granite),
        named(u"レンガ",
              [] {
                  return masonry(
                      {8, 4, 0.5, 0.14, {0xffa8583e, 0xffb5684a, 0xff964a35, 0xffbd7a57}, 0xffc9c0b2, 1, 26, 61});
              }),
        named(u"レンガ ホワイト",
              [] {
                  return masonry({8, 4, 0.5, 0.12, {0xffeeebe4, 0xffe6e1d8, 0xfff4f2ed}, 0xffd4cec3, 0.7, 10, 62});
              }),
        named(u"タイル",
              [] {
                  return masonry({4, 4, 0, 0.05, {0xfff2f4f4, 0xffeef1f1}, 0xffc6cbcc, 0.06, 4, 63});
              }),
        named(u"モザイクタイル",
              [] {
                  return masonry({16,
                                  16,
                                  0,
                                  0.12,
                                  {0xff9cc3cb, 0xff7fb0bd, 0xffc4dcdd, 0xff5f98a8, 0xffdfe9e6},
                                  0xffeceeea,
                                  0.15,
                                  12,
                                  64});
              }),
        named(u"芝", lawn),
        named(u"布", [] { return linen(0xffe9e1d2, 0xffb9ab93, 64); }),
        named(u"畳", tatami),
        named(u"コンクリート", concrete),
    };
}

Assets patterns()
{
    // The function keeps a copy of the finished image; QImage shares its data, so handing it out
    // is cheap.
    const auto named = [](const char16_t *name, const QImage &image) {
        return Asset{u"パターン/"_s + QString::fromUtf16(name), [image] { return image; }};
    };
    // Where x - y is used, the tile's size is added first, because a negative remainder would not
    // match: x = 0, y = 7 gives 1 instead of -7.
    return {
        named(u"斜線", pattern(8, 8, [](int x, int y) { return (x + y) % 8 == 0; })),
        named(u"斜線 逆", pattern(8, 8, [](int x, int y) { return (x - y + 8) % 8 == 0; })),
        named(u"斜線 太", pattern(16, 16, [](int x, int y) { return (x + y) % 16 < 6; })),
        named(u"横線", pattern(8, 8, [](int, int y) { return y == 0; })),
        named(u"縦線", pattern(8, 8, [](int x, int) { return x == 0; })),
        named(u"格子", pattern(16, 16, [](int x, int y) { return x == 0 || y == 0; })),
        named(u"斜め格子", pattern(16, 16, [](int x, int y) { return (x + y) % 16 == 0 || (x - y + 16) % 16 == 0; })),
        named(u"点", pattern(8, 8, [](int x, int y) { return x % 8 < 2 && y % 8 < 2; })),
        named(u"水玉", pattern(24, 24,
                               [](int x, int y) {
                                   const auto dot = [x, y](int cx, int cy) {
                                       // Compares squares, so the radius is the root of 14, about
                                       // 3.7 pixels.
                                       return (x - cx) * (x - cx) + (y - cy) * (y - cy) <= 14;
                                   };
                                   // The second dot sits half a tile further both ways, which
                                   // staggers the rows when the tile repeats.
                                   return dot(6, 6) || dot(18, 18);
                               })),
        named(u"ひし形", pattern(16, 16, [](int x, int y) { return std::abs(x - 8) + std::abs(y - 8) < 6; })),
        named(u"市松", pattern(16, 16, [](int x, int y) { return (x < 8) == (y < 8); })),
        named(u"青海波", pattern(32, 16,
                                 [](int x, int y) {
                                     // Three rings around each centre; a lower row lies over the one behind it.
                                     for (const auto &[cx, cy] :
                                          {std::pair(16, 24), std::pair(0, 16), std::pair(32, 16), std::pair(16, 8),
                                           std::pair(0, 0), std::pair(32, 0)}) {
                                         // Measured from the pixel's middle. Some centres lie on
                                         // or outside the edge, since their circles still reach
                                         // into the tile.
                                         const double r = std::hypot(x + 0.5 - cx, y + 0.5 - cy);
                                         // The first circle that holds the pixel decides, even
                                         // when it gives no ink, and so hides those behind it. The
                                         // centres must therefore stay ordered from the lowest up.
                                         if (r < 16)
                                             return r > 14.4 || (r > 9 && r < 10.4) || (r > 4 && r < 5.4);
                                     }
                                     return false;
                                 })),
    };
}
