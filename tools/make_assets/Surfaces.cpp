/*
 * Computes seamless grey tiles of walls, wood, paper and cloth. Most are a Surface, a function
 * from a place to a height and a tone; lit samples it for the whole tile, shades the heights and
 * evens the greys with levelled. The fibre paper is instead painted as curves and lit by relief.
 * Cell, row and thread counts are whole numbers so that opposite edges meet, and the surfaces only
 * read what they captured, since lit calls them from several threads. surfaces pairs each name
 * with a function that draws on demand.
 */
#include "tools/make_assets/Assets.h"
#include "tools/make_assets/Noise.h"

#include <QPainter>
#include <QtConcurrentMap>

#include <array>
#include <numeric>

using namespace Qt::StringLiterals;

namespace {

// Must stay a power of two, because lit wraps coordinates with a bit mask.
constexpr int side = 512;

struct Spot
{
    // The same unit as the distance between samples, so height differences are true slopes before
    // depth scales them.
    double height;   // pixels
    // lit turns 1 into 22% lighter and -1 into 22% darker.
    double tone = 0; // the material's own lightness, -1 to 1
};
using Surface = std::function<Spot(double u, double v)>;

// The surface in low light from the upper left; hollows are darker. Its greys lie around 128, and it has no seam.
QImage lit(const Surface &surface, double range, double depth = 1)
{
    // All heights have to be there before shading starts, as a pixel reads neighbours up to 5
    // pixels away, across rows that other threads fill.
    std::vector<Spot> spots(side * side);
    QList<int> rows(side);
    std::iota(rows.begin(), rows.end(), 0);
    QtConcurrent::blockingMap(rows, [&](int y) {
        for (int x = 0; x < side; ++x)
            spots[y * side + x] = surface((x + 0.5) / side, (y + 0.5) / side);
    });
    // The mask wraps both ways: -1 becomes 511 and 512 becomes 0.
    const auto height = [&](int x, int y) { return spots[(y & (side - 1)) * side + (x & (side - 1))].height; };
    QImage image(side, side, QImage::Format_Grayscale8);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const double dx = depth * (height(x + 1, y) - height(x - 1, y)) / 2;
            const double dy = depth * (height(x, y + 1) - height(x, y - 1)) / 2;
            // Flat ground gives 1. Ground that rises to the lower right faces the light: dx and dy
            // of 0.2 give 1.34 / 1.04, about 1.29.
            const double light = std::max(0.0, 1 + 0.85 * (dx + dy)) / std::sqrt(1 + dx * dx + dy * dy);
            double around = 0;
            for (const auto &[ax, ay] : {std::pair(5, 0), std::pair(-5, 0), std::pair(0, 5), std::pair(0, -5),
                                         std::pair(3, 3), std::pair(-3, -3), std::pair(3, -3), std::pair(-3, 3)})
                around += height(x + ax, y + ay) / 8;
            // Compares the height with the mean of a ring around it. With depth 0.5, lying 7
            // pixels below the ring darkens by a quarter; a raised spot gains at most 12%.
            const double hollow = std::clamp(depth * (around - height(x, y)) / 14, -0.12, 0.5);
            const double grey = 118 * light * (1 - hollow) * (1 + 0.22 * spots[y * side + x].tone);
            image.scanLine(y)[x] = uchar(std::clamp(grey, 0.0, 255.0));
        }
    return levelled(image, range);
}

// --- Walls

Surface trowelled(quint32 seed)
{
    return [noise = Noise(seed), bend = Noise(seed + 1), fine = Noise(seed + 2)](double u, double v) {
        // Shifts the places where the other layers are read, which bends their shapes. Places
        // outside 0 to 1 are fine, since the noise wraps.
        const double turn = 0.05 * bend.cloud(u, v, 4, 4, 3);
        const double broad = noise.cloud(u + turn, v - 0.6 * turn, 6, 10, 3, 0.5);
        // The trowel leaves thin ridges, here and there, and drags sand along.
        const double line = std::pow(1 - std::abs(bend.cloud(u - turn, v + turn, 5, 9, 2)), 22);
        // line is 1 where the noise crosses 0 and falls to about 0.1 at 0.1 away, so it traces
        // thin curves. They are kept only where this second noise is positive.
        const double ridge = line * step(0, 0.5, fine.cloud(u, v, 7, 7, 2));
        // Few cells across and many down stretch the noise into flat streaks.
        const double drag = fine.cloud(u + turn, v, 6, 70, 2);
        return Spot{5 * broad + 1.3 * ridge + 0.6 * drag + 0.4 * fine.cloud(u, v, 110, 110, 2), 0.2 * broad};
    };
}

Surface earthen()
{
    return [noise = Noise(912), grains = Noise(913)](double u, double v) {
        const auto grain = grains.cell(u, v, 74, 74);
        // Only cells with a value above 0.45 carry a stone. step with its limits swapped falls
        // instead of rising: 1 up to 0.1 from the centre, 0 from 0.55 on.
        const double stone = grain.value > 0.45 ? step(0.55, 0.1, grain.near) * grain.value : 0;
        return Spot{6 * noise.cloud(u, v, 5, 5, 4) + 1.9 * stone + 0.6 * noise.cloud(u, v, 120, 120, 2),
                    0.2 * noise.cloud(u, v, 3, 3, 3)};
    };
}

Surface combed()
{
    return [noise = Noise(921)](double u, double v) {
        // 40 is whole, so the lines meet at the seam; the noise moves a line by about half its
        // spacing at most.
        const double line = v * 40 + 0.55 * noise.cloud(u, v, 2, 9, 3);
        // The absolute sine has one tooth per line, about 12.8 pixels high in the picture.
        const double tooth = std::abs(std::sin(pi * line));
        const double torn = step(0.1, 0.55, noise.cloud(u, v, 36, 40, 3));
        // A power below 1 fattens the teeth and leaves narrow grooves; torn places lose up to half
        // their height.
        return Spot{3.4 * std::pow(tooth, 0.7) * (1 - 0.5 * torn) + 0.9 * noise.cloud(u, v, 80, 80, 3), 0};
    };
}

// Cast between boards of plywood: joints, four holes of the ties, a few bubbles.
Surface concrete()
{
    return [noise = Noise(931), holes = Noise(932)](double u, double v) {
        const auto bubble = holes.cell(u, v, 26, 26);
        // About one cell in five has a bubble. Its outer radius grows with the value, from 0.1 of
        // a cell at 0.8 to 0.24 at 1.
        const double pit = bubble.value > 0.8 ? step(0.1 + 0.14 * (bubble.value - 0.8) * 5, 0.02, bubble.near) : 0;
        // Pixels to the nearest edge of the tile: each tile holds half of the joint, and the other
        // half comes from its neighbour.
        const double joint = std::min({u, 1 - u, v, 1 - v}) * side;
        double tie = 0, rim = 0;
        for (const auto &[x, y] :
             {std::pair(0.25, 0.25), std::pair(0.75, 0.25), std::pair(0.25, 0.75), std::pair(0.75, 0.75)}) {
            // The hole is full within 7.5 pixels and gone at 9.5. The wider rim changes only the
            // tone, not the height.
            const double r = std::hypot(u - x, v - y) * side;
            tie = std::max(tie, step(9.5, 7.5, r));
            rim = std::max(rim, step(14, 10, r));
        }
        const double cloud = noise.cloud(u, v, 2, 3, 5, 0.55);
        return Spot{1.6 * cloud + 0.25 * noise.cloud(u, v, 100, 100, 2) - 3 * pit - 5 * tie -
                        2.5 * step(2.2, 0.6, joint),
                    0.75 * cloud - 0.5 * tie - 0.1 * rim + 0.12 * noise.cloud(u, v, 40, 4, 3)};
    };
}

struct Bond
{
    // rows has to be even: every second row is shifted by half a stone, and an odd count would put
    // two unshifted rows together at the seam.
    int rows, columns;
    double joint; // pixels
    double round; // of the edges, pixels
    double rough;
    double spread; // of the stones' tones
    quint32 seed;
};

Surface masonry(const Bond &b)
{
    return [b, noise = Noise(b.seed)](double u, double v) {
        // In parts of the picture: at rough 1 the joints stray by about 1.1 pixels.
        const double wobble = 0.0022 * b.rough;
        const double y = (v + wobble * noise.cloud(u, v, 14, 14, 3)) * b.rows;
        // The wobble can push y just below 0 or past the last row. With 8 rows, -1 becomes 7 and 8
        // becomes 0, so a stone on the seam keeps its random numbers on both sides.
        const int row = (int(std::floor(y)) + b.rows) % b.rows;
        const double x = (u + wobble * noise.cloud(u, v, 13, 17, 3)) * b.columns + (row % 2 ? 0.5 : 0);
        const int column = (int(std::floor(x)) + b.columns) % b.columns;
        const double w = double(side) / b.columns, h = double(side) / b.rows;
        const double inX = (x - std::floor(x)) * w, inY = (y - std::floor(y)) * h;
        // Pixels from the edge of the joint: negative inside the joint, growing towards the middle
        // of the stone.
        const double dx = std::min(inX, w - inX) - b.joint / 2, dy = std::min(inY, h - inY) - b.joint / 2;
        const double reach = b.round + 1; // round corners, too
        // Near a corner the distance is measured to an arc, so the corner point itself is negative
        // and becomes joint. Elsewhere the nearer edge counts, which lets the value grow beyond
        // reach.
        const double in = std::min(dx, dy) < reach && std::max(dx, dy) < 2 * reach
                              ? reach - std::hypot(std::max(0.0, reach - dx), std::max(0.0, reach - dy))
                              : std::min(dx, dy);
        const double grain = noise.cloud(u, v, 30, 30, 4, 0.65);
        if (in < 0)
            return Spot{0.8 * b.rough * noise.cloud(u, v, 90, 90, 2), 0.1};
        // Two random slopes tip the stone about its middle, where both terms are 0.
        const double tilt = b.rough * ((noise.random(column, row, 1) - 0.5) * (inX / w - 0.5) +
                                       (noise.random(column, row, 2) - 0.5) * (inY / h - 0.5));
        // A quarter circle from 0 at the edge to 1 at the rounding's width; halfway in it is
        // already 0.87. The 0.01 avoids dividing by 0 when nothing is rounded.
        const double top = std::sqrt(std::max(0.0, 1 - std::pow(1 - std::min(1.0, in / (b.round + 0.01)), 2)));
        return Spot{(b.round * 0.55 + 2.2) * top + 2 * tilt + 1.5 * b.rough * grain,
                    b.spread * (noise.random(column, row, 3) - 0.5) + 0.12 * b.rough * grain};
    };
}

// Split stones in courses of different heights, each course cut where it likes.
Surface courses()
{
    // Upper borders of the courses, in parts of the height. They must ascend for upper_bound and
    // start at 0, or the row could become -1; the last course ends at 1.
    constexpr std::array<double, 12> cuts = {0, 0.075, 0.18, 0.235, 0.34, 0.43, 0.485, 0.60, 0.69, 0.745, 0.86, 0.93};
    return [cuts, noise = Noise(951)](double u, double v0) {
        const double v = v0 - std::floor(v0);
        // For v = 0.2 the first greater border is 0.235 at index 3, so the row is 2.
        const int row = int(std::ranges::upper_bound(cuts, v) - cuts.begin()) - 1;
        const double top = cuts[row], bottom = row + 1 < int(cuts.size()) ? cuts[row + 1] : 1;
        const int stones = 3 + int(noise.random(row, 1) * 3);
        const double at = u * stones + noise.random(row, 2);
        // Moves border i by up to 0.275 of a stone. The index is wrapped only for the random
        // number, so both ends of the course agree on a border.
        const auto cut = [&](int i) {
            return i + 0.55 * (noise.random(row, ((i % stones) + stones) % stones, 3) - 0.5);
        };
        int stone = int(std::floor(at));
        // Borders move by less than half a stone, so the guess is off by one at most. At 2.9 with
        // border 3 moved to 2.8, stone 2 becomes 3.
        stone += at >= cut(stone + 1) ? 1 : at < cut(stone) ? -1 : 0;
        const int own = ((stone % stones) + stones) % stones;
        const double dx = std::min(at - cut(stone), cut(stone + 1) - at) / stones * side;
        const double dy = std::min(v - top, bottom - v) * side;
        // Leaves 1.6 pixels of joint on each side, and the noise makes the edge ragged.
        const double in = std::min(dx, dy) - 1.6 + 1.2 * noise.cloud(u, v, 30, 30, 2);
        // Each stone reads the noise at its own shift, so the pattern breaks off at the joints.
        const double face = noise.cloud(u + 0.13 * own, v + 0.29 * row, 9, 22, 5, 0.6);
        const double stand = 7 * noise.random(row, own, 4);
        return Spot{step(0, 4, in) * (5 + stand + 6 * face) + 0.5 * noise.cloud(u, v, 100, 100, 2),
                    step(0, 3, in) * (0.9 * (noise.random(row, own, 5) - 0.5) + 0.3 * face) - 0.5 * step(2, 0, in)};
    };
}

// --- Wood

double veins(const Noise &noise, double u, double v, double rings, int shift)
{
    // Slow waves that bend the rings; the few cells along u make long flames.
    const double flame = 0.6 * noise.cloud(u, v, 1, 2, 1) + 0.05 * noise.cloud(u, v, 3, 14, 3);
    // rings must be whole for v to close at the seam; shift gives each board another start.
    const double ring = rings * v + 2.2 * flame + 0.37 * shift;
    const double saw = ring - std::floor(ring);
    // Darkens slowly and drops within the last 7% of a ring: 0.13 at half, 0.73 at 0.9, 0 at the
    // end.
    const double late = std::pow(saw, 3) * step(1, 0.93, saw);
    const double pores = step(0.15, 0.6, noise.cloud(u, v, 12, 170, 2));
    return 0.6 * late + 0.6 * pores + 0.55 * noise.cloud(u, v, 2, 110, 3, 0.7);
}

Surface grain()
{
    return [noise = Noise(961)](double u, double v) {
        const double dark = veins(noise, u, v, 16, 0);
        // The same value lowers and darkens, so pores and late rings look sunken.
        return Spot{-0.8 * dark, -0.75 * dark};
    };
}

Surface boarding()
{
    return [noise = Noise(966)](double u, double v) {
        constexpr int boards = 6;
        // The limit keeps u = 1 on the last board.
        const int board = std::min(boards - 1, int(u * boards));
        const double across = u * boards - board;
        const double in = std::min(across, 1 - across) * side / boards;
        // u and v are swapped to let the grain run down the boards. A seed for each board keeps
        // the grain from running on across a joint.
        const double dark = veins(Noise(970 + quint32(board)), v, u, 24, board);
        return Spot{4.5 * step(1.2, 4, in) - 0.6 * dark,
                    -0.55 * dark - 0.9 * step(2.4, 0.8, in) + 0.5 * (noise.random(board) - 0.5)};
    };
}

// --- Papers and cloths

Surface sheet(int grain, double height, quint32 seed)
{
    return [=, noise = Noise(seed)](double u, double v) {
        const double felt = noise.cloud(u, v, grain / 2, grain / 2, 4, 0.75); // coarse and fine together, no pattern
        // Makes hollows deeper than bumps are high: 0.5 becomes 0.35, -0.5 becomes -0.65.
        return Spot{height * (felt - 0.3 * std::abs(felt)), 0};
    };
}

QImage fibres()
{
    QImage heights = paintGrey({side, side}, [noise = Noise(205)](double u, double v) {
                         return 110 + 26 * noise.cloud(u, v, 20, 20, 4);
                     }).convertToFormat(QImage::Format_RGB32);
    QPainter p(&heights);
    p.setRenderHint(QPainter::Antialiasing);
    const Noise noise(206);
    for (int i = 0; i < 520; ++i) {
        const QPointF start(noise.random(i, 1) * side, noise.random(i, 2) * side);
        // Squaring favours short fibres: a random 0.5 gives 48.5 pixels out of 26 to 116.
        const double angle = noise.random(i, 3) * 2 * pi, length = 26 + 90 * std::pow(noise.random(i, 4), 2);
        // across is the way turned by a quarter, equally long, so the curve bulges in proportion
        // to its length.
        const QPointF way(std::cos(angle) * length, std::sin(angle) * length), across(-way.y(), way.x());
        QPainterPath fibre(start);
        fibre.cubicTo(start + way * 0.3 + across * (noise.random(i, 5) - 0.5),
                      start + way * 0.7 + across * (noise.random(i, 6) - 0.5), start + way);
        p.setPen(QPen(QColor(215, 215, 215, int(40 + 90 * noise.random(i, 7))), 0.8 + 1.1 * noise.random(i, 8),
                      Qt::SolidLine, Qt::RoundCap));
        // Draws the fibre again one tile away in each direction, so that what leaves at one edge
        // enters at the other. The margin of 2 allows for the pen, which the bounding box leaves
        // out.
        for (const double dx : {-1.0 * side, 0.0, 1.0 * side})
            for (const double dy : {-1.0 * side, 0.0, 1.0 * side})
                if (fibre.boundingRect().translated(dx, dy).intersects(QRectF(-2, -2, side + 4, side + 4)))
                    p.drawPath(fibre.translated(dx, dy));
    }
    // The painter has to finish before the picture is converted. relief reads one byte per pixel,
    // hence the grey format.
    p.end();
    return levelled(relief(heights.convertToFormat(QImage::Format_Grayscale8), 0.8), 22);
}

// Threads that dive under each other in turn.
Surface woven(int threads, double uneven, quint32 seed)
{
    return [=, noise = Noise(seed)](double u, double v) {
        // Shifts threads sideways by up to about half a thread, slowly along the thread and
        // differently from one to the next.
        const double x = u * threads + uneven * 0.5 * noise.cloud(u, v, 6, threads / 2, 2);
        const double y = v * threads + uneven * 0.5 * noise.cloud(u, v, threads / 2, 6, 2);
        const int i = int(std::floor(x)), j = int(std::floor(y));
        const double fx = x - i, fy = y - j;
        const int wi = (i % threads + threads) % threads, wj = (j % threads + threads) % threads;
        // Picks the thread on top: the one running down when true. threads must be even, or the
        // alternation would break at the seam.
        const bool up = (wi + wj) % 2;
        // The third argument keeps the numbers of the two directions apart.
        const double own = up ? noise.random(wi, 0, 1) : noise.random(wj, 0, 2);
        const double thick = 1 - uneven * 0.45 * own;
        const double across = up ? fx : fy, along = up ? fy : fx;
        // A half circle across the thread; beyond its thickness the root is held at 0, which
        // leaves a gap.
        const double round = std::sqrt(std::max(0.0, 1 - std::pow((2 * across - 1) / thick, 2)));
        const double size = double(side) / threads;
        // The thread is highest in the middle of the crossing and half as high where it dives. The
        // second sine adds slanting twist.
        return Spot{0.42 * size * round * (0.5 + 0.5 * std::sin(pi * along)) +
                        0.05 * size * std::sin(2 * pi * (3 * along + 2 * across)),
                    0.7 * uneven * (own - 0.5) - 0.5 * (1 - step(0, 0.5, round))};
    };
}

// Slanting ribs that turn at every eighth thread.
Surface herringbone()
{
    return [noise = Noise(214)](double u, double v) {
        constexpr int threads = 64;
        const double x = u * threads, y = v * threads;
        // Makes 8 columns, an even number, so the slant also turns at the seam.
        const int column = int(x) / 8;
        // The added 512 keeps the value positive for the casts; x - y alone can reach -64.
        const double slant = (column % 2 ? x - y : x + y) / 4 + 8 * threads;
        // Crossing the tile once changes slant by 16, so the remainder gives a rib the same tone
        // on both sides.
        const int rib = int(slant) % (threads / 4);
        const double round = std::sqrt(std::max(0.0, 1 - std::pow(2 * (slant - std::floor(slant)) - 1, 2)));
        const double edge = std::min(x - 8 * column, 8 * column + 8 - x);
        const double thread = 0.5 + 0.5 * std::sin(2 * pi * (column % 2 ? x + y : x - y));
        return Spot{3 * round * step(0, 0.8, edge) + 0.7 * thread, 0.5 * (noise.random(rib, column) - 0.5) +
                                                                       0.2 * noise.cloud(u, v, 5, 5, 3) -
                                                                       0.35 * step(0.5, 0, round)};
    };
}

} // namespace

Assets surfaces()
{
    // range goes to levelled as the spread of the greys, while depth scales the heights before
    // shading. The returned function holds its own copy of the surface.
    const auto named = [](const char16_t *name, const Surface &surface, double range, double depth = 1) {
        return Asset{u"アンダーレイ/"_s + QString::fromUtf16(name), [=] { return lit(surface, range, depth); }};
    };
    return {
        named(u"漆喰", trowelled(241), 20, 0.55),
        named(u"珪藻土", earthen(), 22, 0.5),
        named(u"櫛引き", combed(), 30, 0.4),
        named(u"コンクリート", concrete(), 24, 0.5),
        named(u"レンガ", masonry({8, 3, 7, 3, 1, 0.9, 941}), 36, 0.42),
        named(u"白レンガ", masonry({10, 4, 4, 4, 0.8, 0.25, 942}), 30, 0.45),
        named(u"タイル", masonry({8, 4, 3, 5, 0.05, 0.14, 943}), 26, 0.4),
        named(u"石積み", courses(), 38, 0.3),
        named(u"木目", grain(), 26, 0.5),
        named(u"板張り", boarding(), 32, 0.45),
        named(u"紙", sheet(90, 1.3, 201), 12, 0.5),
        named(u"画用紙", sheet(64, 2.4, 202), 20, 0.5),
        named(u"水彩紙", sheet(40, 4.4, 203), 28, 0.5),
        {u"アンダーレイ/和紙"_s, fibres},
        named(u"布", woven(80, 0.25, 211), 30, 0.5),
        named(u"キャンバス", woven(44, 0.22, 212), 38, 0.5),
        named(u"麻布", woven(52, 0.9, 213), 38, 0.5),
        named(u"ヘリンボーン", herringbone(), 34, 0.4),
        named(u"11_壁D", sheet(26, 4, 251), 24, 0.4),
        named(u"00_絵画調", trowelled(271), 34, 0.7), // as a tile
    };
}
