/*
 * Paints a house plan into an image through one QPainter that is scaled so that coordinates are
 * paper millimetres with the origin at the house's top left corner. Plan wraps that painter and
 * offers one method for each kind of thing drawn. Nothing is kept as a model: later strokes simply
 * cover earlier ones, so the order of calls is part of the drawing. Floors come first, then lamp
 * light, furniture and walls; doors and windows then paint their gaps over finished walls, and
 * names and measures come last.
 */
#include "Sheet.h"

#include <QPainter>

using namespace Qt::StringLiterals;

// The ground floor of a house, in millimetres on paper at 1/50, with the light that its lamps give.

namespace {

const QColor wall(0x3d, 0x46, 0x54), furniture(0xb4, 0xbc, 0xc8), timber(0xfb, 0xf3, 0xe6), tile(0xee, 0xf3, 0xf8),
    tatami(0xe9, 0xee, 0xd9), plain(0xe8, 0xea, 0xee), glow(0xff, 0xc1, 0x5a);
constexpr double thick = 2.6; // of outer walls

// Holds only a reference, so the painter must outlive it. Pens are left as the last call set them,
// which is why the drawing methods choose their own before they stroke.
class Plan
{
public:
    explicit Plan(QPainter &painter) : p(painter) {}

    // Boards is the distance between joints; at 0 the loop's own condition ends it at once, where
    // a step of 0 would otherwise never reach the bottom. A room 64 high with boards of 4 gets 15
    // lines, at 4 to 60, as the bottom edge is left out.
    void Floor(const QRectF &room, const QColor &color, double boards = 0)
    {
        p.fillRect(room, color);
        p.setPen(QPen(color.darker(105), 0.15));
        for (double y = room.top() + boards; boards > 0 && y < room.bottom(); y += boards)
            p.drawLine(QPointF(room.left(), y), QPointF(room.right(), y));
    }
    // Both ends of the gradient have the same colour and differ only in alpha, so the light fades
    // without a tint. Beyond the radius the gradient goes on with its last, fully transparent
    // colour, so the corners of the filled square stay unseen.
    void Light(QPointF at, double radius)
    {
        QRadialGradient light(at, radius);
        QColor inner = glow, outer = glow;
        inner.setAlpha(150);
        outer.setAlpha(0);
        light.setColorAt(0, inner);
        light.setColorAt(1, outer);
        p.fillRect(QRectF(at - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)), light);
    }
    void Wall(QPointF a, QPointF b, double width = thick)
    {
        // The square cap runs half a width past each end. Two outer walls of 2.6 that meet at a
        // point thus overlap by 1.3 and close the corner.
        p.setPen(QPen(wall, width, Qt::SolidLine, Qt::SquareCap));
        p.drawLine(a, b);
    }
    void Window(QPointF a, QPointF b)
    {
        // Rubs out the wall with a stroke 0.2 wider than it, so that no dark edge is left; the
        // flat cap ends the gap exactly at a and b.
        p.setPen(QPen(Qt::white, thick + 0.2, Qt::SolidLine, Qt::FlatCap));
        p.drawLine(a, b);
        // Offset across the wall. Only upright and level walls are provided for: a slanting one
        // would be treated as level.
        const QPointF side = a.x() == b.x() ? QPointF(0.8, 0) : QPointF(0, 0.8);
        p.setPen(QPen(wall, 0.25));
        for (const double k : {-1.0, 0.0, 1.0})
            p.drawLine(a + side * k, b + side * k);
        p.drawLine(a - side, a + side);
        p.drawLine(b - side, b + side);
    }
    // A gap in a wall, and the leaf that turns about its first end.
    void Door(QPointF hinge, QPointF end, bool left, double width = thick)
    {
        // The width must be that of the wall being cut, so inner doors pass 1.8. A smaller one
        // would leave strips of wall along the gap.
        p.setPen(QPen(plain, width + 0.2, Qt::SolidLine, Qt::FlatCap));
        p.drawLine(hinge, end);
        const QPointF along = end - hinge;
        const double length = std::hypot(along.x(), along.y());
        // The way along the gap turned by a quarter, to the left or right as seen from the hinge.
        // With y growing downwards, a door from (72,46) to (72,60) has along (0,14), and left
        // gives (14,0): the leaf opens towards larger x.
        const QPointF open = left ? QPointF(along.y(), -along.x()) : QPointF(-along.y(), along.x());
        p.setPen(QPen(wall, 0.35));
        p.drawLine(hinge, hinge + open);
        p.setPen(QPen(wall, 0.15));
        // Qt counts arc angles counter-clockwise in sixteenths of a degree, while y grows
        // downwards here, hence the minus. For along (0,14) the arc starts at -90 degrees, at the
        // far end of the gap, and sweeps +90 to the tip of the open leaf.
        const double from = -std::atan2(along.y(), along.x()) * 180 / M_PI;
        p.drawArc(QRectF(hinge - QPointF(length, length), QSizeF(2 * length, 2 * length)), int(from * 16),
                  (left ? 90 : -90) * 16);
    }
    void Piece(const QRectF &box, double round = 1)
    {
        p.setPen(QPen(furniture, 0.3));
        // Slightly transparent, so that floor and lamp light show through. Where pieces overlap
        // the fill grows whiter, as with pillows on a bed.
        p.setBrush(QColor(255, 255, 255, 215));
        p.drawRoundedRect(box, round, round);
        p.setBrush(Qt::NoBrush);
    }
    void Name(QPointF at, const QString &name, const QString &size = {})
    {
        Write(QRectF(at.x() - 20, at.y() - 3, 40, 5), name, 3.1, true, wall);
        Write(QRectF(at.x() - 20, at.y() + 1.6, 40, 4), size, 2.3, false, wall);
    }
    // Only the centre of the box counts: the text is centred there in a far larger rectangle, so
    // it is neither wrapped nor cut to the box. A height of 3.1 gives a scale of 0.031 for the 100
    // pixel font.
    void Write(const QRectF &box, const QString &text, double height, bool bold, const QColor &color)
    {
        QFont font(u"IPAPGothic"_s);
        font.setPixelSize(100); // whole letters at every size
        font.setBold(bold);
        const double scale = height / 100;
        p.save();
        p.translate(box.center());
        p.scale(scale, scale);
        p.setFont(font);
        p.setPen(color);
        p.drawText(QRectF(-2000, -200, 4000, 400), Qt::AlignCenter, text);
        p.restore();
    }
    void Measure(QPointF a, QPointF b, const QString &text)
    {
        const QColor soft(0x8a, 0x92, 0x9e);
        const bool upright = a.x() == b.x();
        const QPointF tick = upright ? QPointF(1.4, 0) : QPointF(0, 1.4);
        p.setPen(QPen(soft, 0.15));
        p.drawLine(a, b);
        p.drawLine(a - tick, a + tick);
        p.drawLine(b - tick, b + tick);
        p.save();
        p.translate((a + b) / 2);
        // Turned counter-clockwise, the text reads upwards and what was above the line is now to
        // its left, outside the house.
        if (upright)
            p.rotate(-90);
        Write(QRectF(-15, -4.4, 30, 4), text, 2.3, false, soft);
        p.restore();
    }

private:
    QPainter &p;
};

} // namespace

QImage DrawFloorPlan()
{
    constexpr double scale = 12; // pixels in a millimetre: 300 dpi
    constexpr double left = 8, top = 8, width = 196, height = 146;
    // 207 by 158 mm, or 2484 by 1896 pixels. The margins of 8 at left and top hold the measures;
    // the others leave room for half the thickness of the outer walls.
    QImage image(QSize(int((left + width + 3) * scale), int((top + height + 4) * scale)), QImage::Format_ARGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(scale, scale);
    // After the scaling, so this shifts by millimetres; before it, the shift would be 8 pixels.
    painter.translate(left, top);
    Plan plan(painter);

    // Rooms: above sleeping room, entrance with stairs, bath and study; below living, dining and the tatami room.
    constexpr double bed = 72, hall = 115, bath = 150, split = 64, tatamiTop = 106, tatamiLeft = 144;
    plan.Floor({0, 0, bed, split}, timber, 4);
    plan.Floor({bed, 0, hall - bed, split}, plain);
    plan.Floor({hall, 0, bath - hall, split}, tile);
    plan.Floor({bath, 0, width - bath, split}, timber, 4);
    plan.Floor({0, split, width, height - split}, timber, 4);
    // Lies within the floor painted just before and covers a corner of it, so it has to follow.
    plan.Floor({tatamiLeft, tatamiTop, width - tatamiLeft, height - tatamiTop}, tatami);

    // Where the lamps of the board hang.
    painter.save();
    // Keeps light inside the house: the lamp at (10,136) with radius 20 would otherwise reach 10
    // mm past the left and bottom edges. Inner walls do not stop it.
    painter.setClipRect(QRectF(0, 0, width, height));
    struct Lamp
    {
        QPointF at;
        double radius;
    };
    for (const Lamp &lamp : {Lamp{{38, 33}, 27},
                             {{22, 79}, 22},
                             {{44, 79}, 22},
                             {{10, 136}, 20},
                             {{47, 137}, 18},
                             {{102, 105}, 24},
                             {{170, 127}, 22},
                             {{164, 87}, 20},
                             {{186, 87}, 20},
                             {{178, 33}, 22}})
        plan.Light(lamp.at, lamp.radius);
    painter.restore();

    plan.Piece({22, 4, 32, 40}, 1.5); // bed
    plan.Piece({24, 5.5, 13, 8});
    plan.Piece({39, 5.5, 13, 8});
    plan.Piece({63, 22, 7, 34}, 0.5);     // wardrobe
    plan.Piece({103, 26, 10.5, 36}, 0.2); // stairs
    // Treads: boxes of almost no height, of which only the outline is seen, 11 of them from 29 to
    // 59.
    for (double y = 29; y < 62; y += 3)
        plan.Piece({103, y, 10.5, 0.01}, 0);
    plan.Piece({118, 4, 29, 17}, 3); // bath
    plan.Piece({120, 6, 25, 13}, 5);
    plan.Piece({119, 50, 12, 11}, 2);
    plan.Piece({133, 50, 12, 11}, 2);
    plan.Piece({153, 4, 40, 11}, 0.5); // desk
    plan.Piece({167, 17, 10, 9}, 2.5);
    plan.Piece({14, 68, 40, 7}, 0.5); // television
    plan.Piece({20, 94, 25, 12}, 1.5);
    plan.Piece({14, 116, 38, 15}, 2.5); // sofa
    plan.Piece({14, 124, 38, 7}, 1.5);
    plan.Piece({84, 68, 56, 10}, 0.5); // kitchen
    plan.Piece({86, 97, 33, 16}, 0.8);
    for (const double x : {92.0, 102.0, 112.0})
        plan.Piece({x - 2.5, 115.5, 5, 5}, 2.5);
    plan.Piece({155, 79, 39, 15}, 1); // table
    for (const double x : {162.0, 174.5, 187.0}) {
        plan.Piece({x - 3.5, 72.5, 7, 5.5}, 1.5);
        plan.Piece({x - 3.5, 95, 7, 5.5}, 1.5);
    }

    // Inner walls go first, so that the thicker outer ones cover their ends.
    plan.Wall({bed, 0}, {bed, split}, 1.8);
    plan.Wall({hall, 0}, {hall, split}, 1.8);
    plan.Wall({bath, 0}, {bath, split}, 1.8);
    plan.Wall({0, split}, {width, split}, 1.8);
    plan.Wall({tatamiLeft, tatamiTop}, {tatamiLeft, height}, 1.8);
    plan.Wall({tatamiLeft, tatamiTop}, {width, tatamiTop}, 1.8);
    plan.Wall({0, 0}, {width, 0});
    plan.Wall({width, 0}, {width, height});
    plan.Wall({width, height}, {0, height});
    plan.Wall({0, height}, {0, 0});

    plan.Door({72, 46}, {72, 60}, true, 1.8);
    plan.Door({82, 0}, {99, 0}, false);
    plan.Door({115, 26}, {115, 39}, true, 1.8);
    plan.Door({178, 64}, {192, 64}, true, 1.8);
    plan.Door({78, 64}, {94, 64}, false, 1.8);
    plan.Window({0, 12}, {0, 44});
    plan.Window({20, 0}, {50, 0});
    plan.Window({124, 0}, {140, 0});
    plan.Window({width, 14}, {width, 42});
    plan.Window({0, 80}, {0, 112});
    plan.Window({14, height}, {54, height});
    plan.Window({70, height}, {110, height});
    plan.Window({156, height}, {184, height});
    plan.Window({width, 72}, {width, 96});

    plan.Name({17, 50}, u"寝室"_s, u"7.0帖"_s);
    plan.Name({86, 34}, u"玄関"_s);
    plan.Name({133, 38}, u"洗面室"_s);
    plan.Name({164, 44}, u"書斎"_s, u"4.4帖"_s);
    plan.Name({66, 96}, u"リビング"_s, u"LDK 21.7帖"_s);
    plan.Name({100, 84}, u"キッチン"_s);
    plan.Name({138, 91}, u"ダイニング"_s);
    plan.Name({186, 135}, u"和室"_s);

    constexpr double above = -4.5, beside = -4.8;
    // The figures are fixed texts, not worked out from the distance: whoever moves a wall must
    // change its text as well.
    plan.Measure({0, above}, {bed, above}, u"3,640"_s);
    plan.Measure({bed, above}, {hall, above}, u"2,275"_s);
    plan.Measure({hall, above}, {bath, above}, u"1,820"_s);
    plan.Measure({bath, above}, {width, above}, u"2,275"_s);
    plan.Measure({beside, split}, {beside, 0}, u"3,185"_s);
    plan.Measure({beside, height}, {beside, split}, u"4,095"_s);
    painter.end();
    // 12 pixels in a millimetre are 12000 in a metre; with this the image carries its paper size
    // of 207 by 158 mm.
    image.setDotsPerMeterX(int(scale * 1000));
    image.setDotsPerMeterY(int(scale * 1000));
    return image;
}
