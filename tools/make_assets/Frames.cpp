#include "tools/make_assets/Assets.h"
#include "tools/make_assets/Noise.h"

#include <QPainter>
#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize sheet(800, 600);
constexpr QRectF whole(0, 0, 800, 600);

// --- Soft edges: 128 leaves the picture alone, 255 is white.

QImage softEdge(const std::function<double(double x, double y)> &distance, double reach) // from the edge, in pixels
{
    return paintGrey(sheet, [&](double u, double v) { return 128 + 127 * step(reach, 0, distance(u * 800, v * 600)); });
}

double fromRoundRect(double x, double y, double inset, double radius)
{
    const double dx = std::abs(x - 400) - (400 - inset - radius), dy = std::abs(y - 300) - (300 - inset - radius);
    return radius - std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) - std::min(std::max(dx, dy), 0.0);
}

double fromSides(double x, double y)
{
    return std::min({x, 800 - x, y, 600 - y});
}

// --- Picture frames with mitred corners. The window is exactly black and nothing else is.

struct Moulding
{
    int width;
    std::function<double(double t)> height; // across, from the outer edge 0 to the window 1
    std::function<Tone(double along, double t)> colour;
    double shine;
};

QImage pictureFrame(const Moulding &m)
{
    const QImage image = paintPixels(sheet, [&](double u, double v) {
        const double x = u * 800, y = v * 600;
        const double sides[] = {y, x, 600 - y, 800 - x}; // top, left, bottom, right
        const int side = int(std::min_element(sides, sides + 4) - sides);
        const double t = sides[side] / m.width;
        if (t >= 1)
            return qRgb(0, 0, 0);
        const double slope = (m.height(t + 0.01) - m.height(t - 0.01)) / 0.02;
        constexpr double light[] = {1, 0.65, -1, -0.65}; // a slope that rises inwards faces outwards
        const double shade = std::tanh(0.35 * slope * light[side]) * m.shine;
        const double mitre = std::abs(sides[side] - std::min(sides[(side + 1) % 4], sides[(side + 3) % 4]));
        const Tone tone = m.colour((side % 2 ? y : x) + 1000 * side, t) * (1 + shade) *
                          mix(0.8, 1, step(0, 1.6, mitre));
        return Tone(std::max(tone.r, 12.0), std::max(tone.g, 12.0), std::max(tone.b, 12.0)).rgb();
    });
    return image.convertToFormat(QImage::Format_RGB32);
}

double flat(double t)
{
    return 0.25 * (step(0, 0.08, t) - step(0.86, 1, t));
}
double rounded(double t)
{
    return std::sin(pi * std::clamp(t, 0.0, 1.0)) * 0.9;
}
double stepped(double t)
{
    return 0.8 * step(0, 0.12, t) + 0.5 * std::sin(pi * std::clamp((t - 0.2) / 0.45, 0.0, 1.0)) -
           0.7 * step(0.72, 0.8, t) + 0.3 * step(0.86, 0.92, t) - 0.4 * step(0.95, 1, t);
}

Moulding wooden(Tone light, Tone dark, quint32 seed)
{
    return {64, flat,
            [=, noise = Noise(seed)](double along, double t) {
                const double grain = 0.5 + 0.5 * std::sin(14 * t + 3 * noise.cloud(along / 4000, t, 12, 2, 3)) * 0.6 +
                                     0.5 * noise.cloud(along / 4000, t, 24, 30, 3);
                return mix(light, dark, std::clamp(grain, 0.0, 1.0));
            },
            0.5};
}

Moulding metal(Tone light, Tone dark, quint32 seed)
{
    return {76, stepped,
            [=, noise = Noise(seed)](double along, double t) {
                // A row of beads runs along the middle.
                const double bead = std::fmod(along, 12) / 12 - 0.5;
                const double pearl = t > 0.76 && t < 0.9 ? 0.35 * (1 - 4 * bead * bead) : 0;
                return mix(dark, light,
                           std::clamp(0.55 + 0.3 * noise.cloud(along / 4000, t, 60, 8, 3) + pearl, 0.0, 1.0));
            },
            0.55};
}

Moulding lacquer(Tone colour)
{
    return {52, rounded, [=](double, double) { return colour; }, 0.35};
}

// --- Sheets with a window, for photo frames.

QPainterPath starPath()
{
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
    path.setFillRule(Qt::WindingFill);
    for (const auto &[x, y, r] : {std::tuple(230.0, 340.0, 150.0), std::tuple(350.0, 230.0, 165.0),
                                  std::tuple(520.0, 250.0, 150.0), std::tuple(600.0, 350.0, 140.0)})
        path.addEllipse(QPointF(x, y), r, r);
    path.addRoundedRect(QRectF(150, 330, 540, 160), 80, 80);
    return path.simplified();
}

QPainterPath archPath()
{
    QPainterPath path(QPointF(190, 550));
    path.lineTo(190, 260);
    path.arcTo(QRectF(190, 50, 420, 420), 180, -180);
    path.lineTo(610, 550);
    path.closeSubpath();
    return path;
}

template <class Shape>
QPainterPath pathOf(Shape draw)
{
    QPainterPath path;
    draw(path);
    return path;
}

// What paint draws, with the window cut out of it.
QImage cutOut(const QPainterPath &window, const std::function<void(QPainter &)> &paint)
{
    QImage image(sheet, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.setPen(Qt::NoPen);
    paint(p);
    p.setCompositionMode(QPainter::CompositionMode_Clear);
    p.fillPath(window, Qt::white);
    p.end();
    return image.convertToFormat(QImage::Format_ARGB32);
}

QPainterPath box(double left, double top, double right, double bottom, double radius = 0)
{
    return pathOf([&](QPainterPath &path) {
        path.addRoundedRect(QRectF(left, top, 800 - left - right, 600 - top - bottom), radius, radius);
    });
}

void shadowAround(QPainter &p, const QPainterPath &path, double reach, int strength)
{
    for (double width = reach; width > 0; width -= 1.5)
        p.strokePath(path, QPen(QColor(40, 36, 30, strength), 2 * width));
}

QImage polaroid()
{
    const QPainterPath window = box(44, 44, 44, 126);
    return cutOut(window, [&](QPainter &p) {
        p.fillRect(whole, QColor(0xfb, 0xfa, 0xf6));
        p.setPen(QPen(QColor(0xdd, 0xd9, 0xcf), 2));
        p.drawRect(whole.adjusted(1, 1, -1, -1));
        shadowAround(p, window, 6, 8);
    });
}

QImage film()
{
    return cutOut(box(36, 84, 36, 84, 10), [](QPainter &p) {
        p.fillRect(whole, QColor(0x24, 0x22, 0x21));
        p.setBrush(QColor(0xf3, 0xf0, 0xea));
        for (int i = 0; i < 16; ++i)
            for (const double y : {24.0, 542.0})
                p.drawRoundedRect(QRectF(12 + i * 50, y, 26, 34), 6, 6);
        p.fillRect(QRectF(0, 70, 800, 1.5), QColor(0x5a, 0x50, 0x42));
        p.fillRect(QRectF(0, 528.5, 800, 1.5), QColor(0x5a, 0x50, 0x42));
    });
}

QImage stamp()
{
    return cutOut(box(82, 82, 82, 82), [](QPainter &p) {
        p.fillRect(whole, QColor(0xcf, 0xdc, 0xd6));
        QPainterPath paper = box(34, 34, 34, 34);
        for (int i = 0; i <= 24; ++i)
            for (const double y : {34.0, 566.0})
                paper = paper.subtracted(
                    pathOf([&](QPainterPath &hole) { hole.addEllipse(QPointF(34 + i * 30.5, y), 9, 9); }));
        for (int i = 1; i < 18; ++i)
            for (const double x : {34.0, 766.0})
                paper = paper.subtracted(
                    pathOf([&](QPainterPath &hole) { hole.addEllipse(QPointF(x, 34 + i * 29.55), 9, 9); }));
        p.fillPath(paper.translated(3, 4), QColor(60, 80, 70, 50));
        p.fillPath(paper, QColor(0xfd, 0xfc, 0xf8));
    });
}

QImage dotted()
{
    const QPainterPath window = box(60, 60, 60, 60);
    return cutOut(window, [&](QPainter &p) {
        p.fillRect(whole, QColor(0xf6, 0xf1, 0xe7));
        p.setBrush(QColor(0xe3, 0xdb, 0xca));
        for (int y = 20; y < 600; y += 20)
            for (int x = 20; x < 800; x += 20)
                p.drawEllipse(QPointF(x, y), 1.2, 1.2);
        shadowAround(p, window, 5, 7);
    });
}

// A leaf from the origin along the x axis.
QPainterPath leaf(double length)
{
    QPainterPath path;
    path.cubicTo(length * 0.3, -length * 0.26, length * 0.75, -length * 0.2, length, 0);
    path.cubicTo(length * 0.75, length * 0.2, length * 0.3, length * 0.26, 0, 0);
    return path;
}

QImage botanical()
{
    return cutOut(box(78, 78, 78, 78, 4), [](QPainter &p) {
        p.fillRect(whole, QColor(0xfb, 0xfa, 0xf5));
        const Noise noise(411);
        const QColor greens[] = {QColor(0x5d, 0x7f, 0x62), QColor(0x86, 0xa3, 0x7f), QColor(0x3f, 0x63, 0x52),
                                 QColor(0xb0, 0xbf, 0x9c)};
        // Two opposite corners carry a twig with leaves on both sides.
        for (const int turn : {0, 180})
            for (int twig = 0; twig < 5; ++twig) {
                p.save();
                p.translate(400, 300);
                p.rotate(turn);
                p.translate(-388, -288);
                p.rotate(2 + twig * 21.5);
                const double length = 190 + 70 * noise.random(twig, turn);
                const QColor colour = greens[(twig + turn / 60) % 4];
                p.setPen(QPen(colour.darker(115), 2.2, Qt::SolidLine, Qt::RoundCap));
                p.drawLine(QPointF(0, 0), QPointF(length, 0));
                p.setPen(Qt::NoPen);
                for (double at = 24; at < length; at += 21)
                    for (const int side : {-1, 1}) {
                        p.save();
                        p.translate(at, 0);
                        p.rotate(side * (38 + 10 * noise.random(int(at), twig)));
                        p.fillPath(leaf(46 - 22 * at / length), side > 0 ? colour : colour.lighter(112));
                        p.restore();
                    }
                p.restore();
            }
        p.setPen(QPen(QColor(0xc7, 0xb2, 0x84), 2));
        p.setBrush(Qt::NoBrush);
        p.drawRect(QRectF(66, 66, 668, 468));
    });
}

QImage waves()
{
    return cutOut(box(74, 74, 74, 74), [](QPainter &p) {
        p.fillRect(whole, QColor(0x2c, 0x47, 0x66));
        for (int row = -1; row < 26; ++row)
            for (int column = -1; column < 18; ++column) {
                const QPointF middle(column * 50 + (row % 2 ? 25 : 0), row * 25 + 25);
                for (const double r : {25.0, 17.5, 10.0}) {
                    p.setBrush(QColor(0x2c, 0x47, 0x66));
                    p.setPen(QPen(QColor(0xd9, 0xe2, 0xea), 1.6));
                    p.drawEllipse(middle, r, r);
                }
            }
        p.setBrush(Qt::NoBrush);
        p.setPen(QPen(QColor(0xc9, 0xa8, 0x62), 5));
        p.drawRect(QRectF(70, 70, 660, 460));
    });
}

QImage blueprint()
{
    return cutOut(box(70, 70, 70, 70), [](QPainter &p) {
        p.fillRect(whole, QColor(0x2a, 0x5b, 0x7c));
        for (int i = 0; i <= 80; ++i) {
            p.fillRect(QRectF(i * 10, 0, i % 5 ? 0.6 : 1.2, 600), QColor(255, 255, 255, i % 5 ? 34 : 70));
            p.fillRect(QRectF(0, i * 10, 800, i % 5 ? 0.6 : 1.2), QColor(255, 255, 255, i % 5 ? 34 : 70));
        }
        p.setPen(QPen(QColor(255, 255, 255, 220), 2));
        p.setBrush(Qt::NoBrush);
        p.drawRect(QRectF(66, 66, 668, 468));
        for (const double x : {66.0, 734.0}) // dimension lines above and to the left
            p.drawLine(QPointF(x, 24), QPointF(x, 52));
        for (const double y : {66.0, 534.0})
            p.drawLine(QPointF(24, y), QPointF(52, y));
        p.drawLine(QPointF(66, 38), QPointF(734, 38));
        p.drawLine(QPointF(38, 66), QPointF(38, 534));
    });
}

QImage doubleLine()
{
    return cutOut(box(64, 64, 64, 64), [](QPainter &p) {
        p.fillRect(whole, QColor(0xfd, 0xfc, 0xfa));
        p.setBrush(Qt::NoBrush);
        p.setPen(QPen(QColor(0x4b, 0x55, 0x63), 3));
        p.drawRect(QRectF(26, 26, 748, 548));
        p.setPen(QPen(QColor(0x4b, 0x55, 0x63), 1));
        p.drawRect(QRectF(34, 34, 732, 532));
    });
}

// Greys around 128 that make an edge stand out or sink in.
QImage bevel(const QPainterPath &window, double width, bool raised)
{
    QImage image = cutOut(window, [&](QPainter &p) {
        p.fillRect(whole, QColor(128, 128, 128));
        for (double at = width; at > 0; at -= 1) {
            const int change = int(70 * std::sin(pi * at / width));
            const int light = 128 + (raised ? change : -change), dark = 128 - (raised ? change : -change);
            QLinearGradient tone(0, 0, 800, 600);
            tone.setColorAt(0.3, QColor(light, light, light));
            tone.setColorAt(0.7, QColor(dark, dark, dark));
            p.strokePath(window, QPen(QBrush(tone), 2 * at, Qt::SolidLine, Qt::RoundCap, Qt::MiterJoin));
        }
    });
    return image;
}

} // namespace

Assets frames()
{
    const QPainterPath circle = pathOf([](QPainterPath &path) { path.addEllipse(QPointF(400, 300), 270, 270); });
    const QPainterPath ellipse = pathOf([](QPainterPath &path) { path.addEllipse(QPointF(400, 300), 370, 270); });
    const auto white = [](const QPainterPath &window) {
        return [window] { return cutOut(window, [](QPainter &) {}); };
    };
    const auto edge = [](auto distance, double reach) { return [=] { return softEdge(distance, reach); }; };
    const auto moulding = [](const Moulding &m) { return [m] { return pictureFrame(m); }; };
    const auto solid = [](const QPainterPath &window, double width, bool raised) {
        return [=] { return bevel(window, width, raised); };
    };
    const Noise wave(401);
    return {
        {u"ぼかし枠/四角"_s, edge(fromSides, 90)},
        {u"ぼかし枠/角丸"_s, edge([](double x, double y) { return fromRoundRect(x, y, 8, 120); }, 80)},
        {u"ぼかし枠/楕円"_s,
         edge([](double x, double y) { return 300 * (1 - std::hypot((x - 400) / 396, (y - 300) / 296)); }, 110)},
        {u"ぼかし枠/円"_s, edge([](double x, double y) { return 292 - std::hypot(x - 400, y - 300); }, 90)},
        {u"ぼかし枠/波"_s,
         edge(
             [](double x, double y) {
                 const bool lies = std::min(y, 600 - y) < std::min(x, 800 - x); // the wave runs along the nearest side
                 return fromSides(x, y) - 20 - 12 * std::cos(2 * pi * (lies ? (x - 400) / 50 : (y - 300) / 50));
             },
             46)},
        {u"ぼかし枠/紙片"_s,
         edge([wave](double x,
                     double y) { return fromSides(x, y) - 26 - 34 * wave.cloud(x / 800, y / 600, 10, 8, 5, 0.6); },
              12)},
        {u"ぼかし枠/上下"_s, edge([](double, double y) { return std::min(y, 600 - y); }, 130)},
        {u"額縁/木"_s, moulding(wooden(0xffd2ab78, 0xff94683a, 421))},
        {u"額縁/ウォールナット"_s, moulding(wooden(0xff7d5a40, 0xff452d1e, 422))},
        {u"額縁/金"_s, moulding(metal(0xffecd28b, 0xff9a7330, 423))},
        {u"額縁/銀"_s, moulding(metal(0xffe9eaec, 0xff84878c, 424))},
        {u"額縁/白"_s, moulding(lacquer(0xffefedea))},
        {u"額縁/黒"_s, moulding(lacquer(0xff34353a))},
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
        {u"photo/design/リーフ"_s, botanical},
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
