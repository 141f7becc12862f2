/*
 * Builds the signs of link buttons as vector paths and stretches the wanted one into a rectangle.
 * Each sign is drawn on a grid of its own, and a table pairs it with its action and the size of
 * that grid. The table is built at the first lookup and kept, so that later calls only search it
 * and map a path.
 */
#include "editor/show/ButtonSigns.h"

#include "editor/show/HyperLink.h"

#include <QPolygonF>
#include <QTransform>

namespace {

QPainterPath polygon(const QPolygonF &points)
{
    QPainterPath path;
    path.addPolygon(points);
    path.closeSubpath();
    return path;
}

QPainterPath circle(QPointF centre, double radius)
{
    QPainterPath path;
    path.addEllipse(centre, radius, radius);
    return path;
}

// Chimney, roof and walls are united, not just added: the foot of the chimney lies inside the
// roof, and with the odd-even fill of a painter path such an overlap would become a hole.
QPainterPath houseSign()
{
    return polygon({{70, 7}, {70, 40}, {82, 40}, {82, 7}}) | polygon({{50, 0}, {0, 50}, {100, 50}}) |
           polygon({{13, 50}, {13, 100}, {87, 100}, {87, 50}});
}

QPainterPath questionMark()
{
    QPainterPath path({3, 80});
    path.cubicTo(1, 38, 31, 1, 80, 2);
    path.cubicTo(124, 2, 160, 38, 160, 80);
    path.cubicTo(161, 115, 142, 140, 121, 140);
    path.cubicTo(109, 140, 100, 155, 100, 171);
    path.lineTo(100, 211);
    path.lineTo(61, 211);
    path.lineTo(61, 170);
    path.cubicTo(61, 137, 78, 112, 100, 111);
    path.cubicTo(111, 111, 121, 97, 121, 81);
    path.cubicTo(121, 59, 103, 41, 80, 41);
    path.cubicTo(58, 41, 40, 59, 40, 80);
    path.closeSubpath();
    // The hook ends at 211 and the dot begins at 223, so adding is enough here: nothing overlaps.
    path.addPath(circle({80, 253}, 30));
    return path;
}

QPainterPath informationSign()
{
    // Dot and letter are cut out of the disc, so that whatever lies behind the sign shows through
    // them.
    return circle({50, 50}, 50) - circle({50, 16}, 12) -
           polygon(
               {{30, 30}, {30, 36}, {40, 36}, {40, 82}, {32, 82}, {32, 88}, {68, 88}, {68, 82}, {60, 82}, {60, 30}});
}

QPainterPath documentSign()
{
    QPainterPath path = polygon({{0, 0}, {0, 1000}, {1000, 1000}, {1000, 280}, {650, 280}, {650, 0}});
    path.addPath(polygon({{700, 40}, {700, 240}, {950, 240}}));
    return path;
}

QPainterPath loudspeaker()
{
    QPainterPath path = polygon({{0, 32}, {0, 70}, {30, 70}, {62, 100}, {62, 0}, {30, 32}});
    path.addPath(polygon({{73, 48}, {73, 55}, {100, 55}, {100, 48}}));
    path.addPath(polygon({{74, 33}, {79, 38}, {100, 18}, {95, 13}}));
    path.addPath(polygon({{79, 67}, {74, 72}, {95, 90}, {100, 85}}));
    return path;
}

QPainterPath camera()
{
    return polygon({{0, 23},
                    {0, 46},
                    {7, 46},
                    {9, 43},
                    {11, 43},
                    {11, 79},
                    {79, 79},
                    {79, 65},
                    {90, 65},
                    {95, 73},
                    {100, 73},
                    {100, 30},
                    {95, 30},
                    {91, 36},
                    {79, 36},
                    {79, 30},
                    {75, 25},
                    {9, 25},
                    {7, 23}});
}

QPainterPath returnArrow()
{
    QPainterPath path({0, 103});
    path.cubicTo(0, 137, 27, 166, 62, 166);
    path.lineTo(82, 166);
    path.cubicTo(117, 166, 146, 138, 146, 104);
    path.lineTo(146, 40);
    path.lineTo(166, 40);
    path.lineTo(124, 0);
    path.lineTo(82, 40);
    path.lineTo(104, 40);
    path.lineTo(105, 104);
    path.cubicTo(104, 115, 94, 125, 82, 126);
    path.lineTo(61, 126);
    path.cubicTo(50, 126, 40, 116, 39, 104);
    path.lineTo(40, 40);
    path.lineTo(0, 40);
    path.closeSubpath();
    return path;
}

struct Sign
{
    int action;
    QSizeF grid;
    QPainterPath path;
};

const std::vector<Sign> &signs()
{
    static const QPolygonF bar{{7, 0}, {8, 0}, {8, 8}, {7, 8}}, shortTriangle{{0, 0}, {6, 4}, {0, 8}};
    // x becomes 8 - x, so this only fits signs on the grid of 8 by 8: the bar from 7 to 8 lands at
    // 0 to 1, left of the turned triangle.
    static const auto mirrored = [](const QPainterPath &path) { return QTransform(-1, 0, 0, 1, 8, 0).map(path); };
    static const QPainterPath next = polygon({{0, 0}, {8, 4}, {0, 8}}), last = polygon(shortTriangle) | polygon(bar);
    static const std::vector<Sign> all{
        {PageTarget::Next, {8, 8}, next},
        {PageTarget::Previous, {8, 8}, mirrored(next)},
        {PageTarget::First, {8, 8}, mirrored(last)},
        {PageTarget::Last, {8, 8}, last},
        {PageTarget::Home, {100, 100}, houseSign()},
        {PageTarget::Help, {161, 273}, questionMark()},
        {PageTarget::Information, {100, 100}, informationSign()},
        {PageTarget::Document, {1000, 1000}, documentSign()},
        {PageTarget::Sound, {100, 101}, loudspeaker()},
        {PageTarget::Video, {100, 100}, camera()},
        {PageTarget::LastShown, {166, 166}, returnArrow()},
    };
    return all;
}

} // namespace

QPainterPath MakeButtonSign(int action, const QRectF &area)
{
    for (const Sign &sign : signs()) {
        if (sign.action != action)
            continue;
        QTransform into = QTransform::fromTranslate(area.left(), area.top());
        // Points are scaled first and moved afterwards, because scale() acts before the
        // translation already set. With a grid of 100 by 100 and an area of 50 by 50 at 10, 20,
        // the point 50, 0 lands at 35, 20. Width and height scale apart, so the sign takes on the
        // proportions of the area.
        return into.scale(area.width() / sign.grid.width(), area.height() / sign.grid.height()).map(sign.path);
    }
    return {};
}
