/*
 * Holds a fixed table of figures as text and turns one row into a glyph that a drawn shape can
 * keep. An index into the table picks the row, pairsOf parses its points and curves, and
 * CreateShapeOutline then moves the points so that the smallest x and y become 0. In each row the
 * second numbers of the curves add up to one less than the count of points, because the start
 * point belongs to no curve.
 */
#include "editor/drawobj/RegisteredShapes.h"

#include <algorithm>

namespace {

// Opens the pairs of a glyph, beside the number of its points; the curves follow it.
constexpr int polygonHeader = 24;

// clang-format off
constexpr SHAPEOUTLINE shapes[] = {
    {u"矩形", "10,12 10,38 40,38 40,12 10,12", "1:4"},
    {u"平行四辺形", "18,10 8,40 32,40 42,10 18,10", "1:4"},
    {u"台形", "8,12 14,38 36,38 42,12 8,12", "1:4"},
    {u"ひし形", "25,10 10,25 25,40 40,25 25,10", "1:4"},
    {u"面取矩形", "14,11 8,11 8,17 8,33 8,39 14,39 36,39 42,39 42,33 42,17 42,11 36,11 14,11", "2:2 1:1 2:2 1:1 2:2 1:1 2:2 1:1"},
    {u"八角形", "14,12 8,18 8,32 14,38 36,38 42,32 42,18 36,12 14,12", "1:8"},
    {u"十字型", "16,8 16,16 8,16 8,34 16,34 16,42 34,42 34,34 42,34 42,16 34,16 34,8 16,8", "1:12"},
    {u"円・楕円", "25,10 18,10 14,14 10,18 10,25 10,32 14,36 18,40 25,40 32,40 36,36 40,32 40,25 40,18 36,14 32,10 25,10", "2:2 2:2 2:2 2:2 2:2 2:2 2:2 2:2"},
    {u"吹き出し型", "13,15 9,16 8,20 8,34 9,38 13,39 37,39 41,38 42,34 42,20 41,16 37,15 17,15 14,9 14,15 13,15", "2:2 1:1 2:2 1:1 2:2 1:1 2:2 1:4"},
    {u"五角形", "10,12 10,38 33,38 40,25 33,12 10,12", "1:5"},
    {u"六角形", "18,10 10,25 18,40 32,40 40,25 32,10 18,10", "1:6"},
    {u"二等辺三角形", "10,10 25,40 40,10 10,10", "1:3"},
    {u"直角三角形", "10,10 10,40 40,10 10,10", "1:3"},
    {u"星型", "14,10 18,23 8,30 21,30 25,42 29,30 42,30 32,23 36,10 25,18 14,10", "1:10"},
    {u"ギザギザ型", "25,7 22,10 18,8 16,12 12,12 12,16 8,18 10,22 7,25 10,28 8,32 12,34 12,38 16,38 18,42 22,40 25,43 28,40 32,42 34,38 38,38 38,34 42,32 40,28 43,25 40,22 42,18 38,16 38,12 34,12 32,8 28,10 25,7", "1:32"},
    {u"五角形 (Type2)", "10,12 10,36 30,36 40,26 40,12 10,12", "1:5"},
    {u"右向き矢印", "10,19 10,31 25,31 25,40 40,25 25,10 25,19 10,19", "1:7"},
    {u"左向き矢印", "25,10 10,25 25,40 25,31 40,31 40,19 25,19 25,10", "1:7"},
    {u"上向き矢印", "19,10 19,25 10,25 25,40 40,25 31,25 31,10 19,10", "1:7"},
    {u"下向き矢印", "25,10 10,25 19,25 19,40 31,40 31,25 40,25 25,10", "1:7"},
    {u"右向き太矢印", "10,16 10,34 25,34 25,40 40,25 25,10 25,16 10,16", "1:7"},
    {u"左向き太矢印", "25,10 10,25 25,40 25,34 40,34 40,16 25,16 25,10", "1:7"},
    {u"上向き太矢印", "16,10 16,25 10,25 25,40 40,25 34,25 34,10 16,10", "1:7"},
    {u"下向き太矢印", "25,10 10,25 16,25 16,40 34,40 34,25 40,25 25,10", "1:7"},
};
// clang-format on

// "10,12 10,38" or "1:4 2:2".
QList<QPoint> pairsOf(const char *text, char separator)
{
    // Each piece between blanks must hold two numbers around the separator, since both parts are
    // taken unchecked. "1:4 2:2" gives (1, 4) and (2, 2).
    QList<QPoint> pairs;
    for (const QByteArray &pair : QByteArray(text).split(' ')) {
        const QList<QByteArray> parts = pair.split(separator);
        pairs.append({parts[0].toInt(), parts[1].toInt()});
    }
    return pairs;
}

} // namespace

std::span<const SHAPEOUTLINE> RegisteredShapes()
{
    // The table is static, so the span stays valid as long as the program runs.
    return shapes;
}

std::optional<CDrawShape::Glyph> CreateShapeOutline(int index)
{
    if (index < 0 || index >= int(std::size(shapes)))
        return {};
    CDrawShape::Glyph glyph;
    // The code is the row's place in the table, so reordering the rows changes which figure a code
    // belongs to.
    glyph.code = quint16(index);
    glyph.drawing = 1;
    glyph.points = pairsOf(shapes[index].points, ',');
    glyph.pairs = QList<QPoint>{{polygonHeader, int(glyph.points.size())}} + pairsOf(shapes[index].curves, ':');
    // These are iterators into the points, not copies, so the origin and the box must be worked
    // out before the loop below moves the points.
    const auto [left, right] = std::ranges::minmax_element(glyph.points,
                                                           [](QPoint a, QPoint b) { return a.x() < b.x(); });
    const auto [bottom, top] = std::ranges::minmax_element(glyph.points,
                                                           [](QPoint a, QPoint b) { return a.y() < b.y(); });
    const QPoint origin(left->x(), bottom->y());
    // For the first row x runs from 10 to 40 and y from 12 to 38: the origin is (10, 12) and the
    // box measures 30 by 26.
    glyph.box = Rect(0, 0, right->x() - origin.x(), top->y() - origin.y());
    for (QPoint &point : glyph.points)
        point -= origin;
    return glyph;
}
