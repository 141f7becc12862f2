/*
 * Draws the simple entities: lines, points, filled corners, faces, arcs, ellipses, splines and
 * hatches. Each method reads its groups, builds a path or single lines and passes them on with a
 * transform. Some take the transform from placeOf(entity), others use the insertion's place
 * directly, so the two must not be swapped when code is moved between them.
 */
#include "dxfmeta/Curves.h"
#include "dxfmeta/EntityDrawer.h"
#include "dxfmeta/Hatch.h"

#include <cmath>
#include <numbers>

namespace dxf {

// Lines, points, areas and curves.

namespace {

constexpr double radians = std::numbers::pi / 180;

// The marks that a drawing shows its points as, in halves of their size.
QPainterPath markOf(int mode)
{
    // The mode holds two things: the remainder by 32 chooses the inner mark, the quotient the
    // frames around it. 34 is a plus in a circle (2 and 1), 98 a plus in circle and square (2 and
    // 3). The mode must not be negative, which DrawPointEntity ensures.
    enum { Dot, Nothing, Plus, Cross, Tick };
    enum { Circle = 1, Square = 2 };
    QPainterPath mark;
    const auto line = [&mark](QPointF from, QPointF to) {
        mark.moveTo(from);
        mark.lineTo(to);
    };
    // Makes the slanted arms as long as the upright ones, 1 from the centre.
    const double slanted = 1 / std::numbers::sqrt2;
    switch (mode % 32) {
    case Dot:
        // A dot inside a frame is a tiny stroke; for mode 0 the path stays empty.
        if (mode / 32)
            line({0, 0}, {0.02, 0});
        break;
    case Plus:
        line({-1, 0}, {1, 0});
        line({0, -1}, {0, 1});
        break;
    case Cross:
        line({-slanted, -slanted}, {slanted, slanted});
        line({slanted, -slanted}, {-slanted, slanted});
        break;
    case Tick:
        line({0, 0}, {0, 1});
        break;
    }
    if (mode / 32 & Circle)
        mark.addEllipse(QPointF(), 1, 1);
    if (mode / 32 & Square)
        mark.addRect(-1, -1, 2, 2);
    return mark;
}

} // namespace

void EntityDrawer::DrawLineEntity(const DxfEntity &entity)
{
    const QTransform &place = m_insertion.place;
    m_canvas.line(place.map(entity.point(10)), place.map(entity.point(11)), m_pen);
}

void EntityDrawer::DrawPointEntity(const DxfEntity &entity)
{
    constexpr int invisible = 1;
    const int mode = m_file.header().pointMode;
    if (mode >= 0 && mode != invisible)
        m_canvas.mark(m_insertion.place.map(entity.point()), markOf(mode), m_pen.color);
}

void EntityDrawer::DrawSolidEntity(const DxfEntity &entity)
{
    // For 10 to 13 at (0, 0), (1, 0), (0, 1) and (1, 1), taking 13 before 12 goes round the
    // square; the order of the codes would give a bow tie. Without 13 it is a triangle.
    QPolygonF corners{entity.point(10), entity.point(11)};
    if (entity.has(13))
        corners << entity.point(13);
    corners << entity.point(12) << entity.point(10); // the last two stand crosswise in the file
    QPainterPath area;
    area.addPolygon(corners);
    m_canvas.fill(placeOf(entity).map(area), m_pen.color);
}

void EntityDrawer::DrawFaceEntity(const DxfEntity &entity)
{
    const int hiddenEdges = entity.whole(70);
    // A face without a fourth corner repeats the third, and the edge between them is left out
    // below because its ends are equal. Bit i hides the edge that starts at corner i: 5 hides the
    // first and the third.
    QPointF corners[4] = {entity.point(10), entity.point(11), entity.point(12), entity.point(entity.has(13) ? 13 : 12)};
    for (int i = 0; i < 4; ++i) {
        const QPointF from = m_insertion.place.map(corners[i]), to = m_insertion.place.map(corners[(i + 1) % 4]);
        if (!(hiddenEdges >> i & 1) && from != to)
            m_canvas.line(from, to, m_pen);
    }
}

void EntityDrawer::DrawArcEntity(const DxfEntity &entity)
{
    const double start = entity.number(50) * radians, end = entity.number(51) * radians;
    QPainterPath path;
    addArc(path, entity.point(), entity.number(40), start, sweepOf(start, end));
    strokePath(path, placeOf(entity));
}

void EntityDrawer::DrawCircleEntity(const DxfEntity &entity)
{
    QPainterPath path;
    addArc(path, entity.point(), entity.number(40), 0, 2 * std::numbers::pi);
    strokePath(path, placeOf(entity));
}

void EntityDrawer::DrawEllipseEntity(const DxfEntity &entity)
{
    constexpr double whole = 2 * std::numbers::pi;
    const QPointF major = entity.point(11);
    // The second axis is the major one turned by 90 degrees and scaled: (4, 0) with ratio 0.5
    // gives (0, 2). If the entity faces down, the sign turns it to (0, -2), which also reverses
    // the way the angles run. They are in radians already, unlike those of arcs.
    const double ratio = entity.number(40, 1) * (entity.number(230, 1) < 0 ? -1 : 1);
    const double start = entity.number(41), end = entity.number(42, whole);
    QPainterPath path;
    addArc(path, entity.point(), major, QPointF(-major.y(), major.x()) * ratio, start, sweepOf(start, end));
    strokePath(path, m_insertion.place);
}

void EntityDrawer::DrawSplineEntity(const DxfEntity &entity)
{
    const Spline spline{entity.whole(71, 3), entity.numbers(40), entity.points(), entity.numbers(41)};
    QPainterPath path;
    // Without at least two control points, the curve is led through the points of code 11 instead.
    if (spline.points.size() > 1)
        addSpline(path, spline);
    else
        addCurveThrough(path, entity.points(11));
    strokePath(path, m_insertion.place);
}

void EntityDrawer::DrawHatchEntity(const DxfEntity &entity)
{
    const Hatch hatch = ReadHatch(entity);
    const QTransform place = placeOf(entity);
    // The lower bound keeps the division possible when the place flattens the area to nothing.
    const double finest = m_canvas.finest() / std::max(1e-9, std::sqrt(std::abs(place.determinant())));
    if (hatch.isSolid || finest == 0) {
        m_canvas.fill(place.map(hatch.area), m_pen.color);
        return;
    }
    LinePen pen = m_pen;
    pen.type = nullptr;
    for (const PatternLine &line : hatch.pattern) {
        if (m_canvas.isFull())
            break;
        m_canvas.stroke(place.map(HatchPatternLines(hatch.area, line, finest)), pen);
    }
}

} // namespace dxf
