/*
 * Holds one row for each plain shape, with the function that builds its outline and the mirrors
 * and handles that apply to it. A caller finds the row by kind and calls its outline function with
 * a path to fill, the frame and the shape's values. The functions keep no state, so the same input
 * gives the same outline.
 */
#include "editor/drawobj/ShapeTable.h"

#include <algorithm>

namespace {

using Path = CPathDiagram;
using Frame = ShapeFrame;
using Values = ShapeValues;

constexpr Mirrors anyMirror = Mirrors(Mirror::Vertical) | Mirror::Horizontal, upsideDown = Mirror::Vertical;
// The rows hold spans, which only point at these arrays; they must therefore live as long as the
// table.
constexpr int one[] = {Handle::Adjust1}, ends[] = {Handle::Adjust3, Handle::Adjust4},
              cornerAndTail[] = {Handle::Adjust1, Handle::Adjust3},
              arrow[] = {Handle::Adjust1, Handle::Adjust3, Handle::Adjust4, Handle::Adjust5};

void rectangle(Path &path, const Frame &f, const Values &)
{
    path.SetRectPath(f.rect);
}

// Rows without field names follow the order of ShapeRow: kind, outline, mirrors, handles, last
// handle, open. A new member in the middle would shift them. Line builds on the position, which
// may run backwards, because the normalized rectangle would lose its direction.
const ShapeRow shapes[] = {
    {ObjectKind::Rectangle, rectangle},
    {ObjectKind::HousingRect, rectangle},
    {.kind = ObjectKind::RoundRect,
     .outline = [](Path &p, const Frame &f,
                   const Values &v) { p.SetRoundRectPath(f.rect, v.corner.width(), v.corner.width()); },
     .handles = one},
    {ObjectKind::Ellipse, [](Path &p, const Frame &f, const Values &) { p.SetEllipsePath(f.rect); }},
    {.kind = ObjectKind::Line,
     .outline = [](Path &p, const Frame &f,
                   const Values &) { p.SetLinePath(f.position.topLeft(), f.position.bottomRight()); },
     .lastHandle = 2,
     .open = true},
    {ObjectKind::Sector,
     [](Path &p, const Frame &f, const Values &v) {
         // Both points may lie outside the rectangle. In one of 300 by 220 at the origin, the
         // default {1050, 500} becomes (315, 110).
         p.SetPiePath(f.rect, f.FromThousandths(v.sectorStart), f.FromThousandths(v.sectorEnd));
     },
     anyMirror, ends, Handle::Adjust4},
    {ObjectKind::Arc,
     [](Path &p, const Frame &f, const Values &v) {
         p.SetArcPath(f.rect, f.FromThousandths(v.sectorStart), f.FromThousandths(v.sectorEnd));
     },
     anyMirror, ends, Handle::Adjust4, true},
    {.kind = ObjectKind::CornerLine,
     .outline = [](Path &p, const Frame &f, const Values &) { p.SetCornerLinePath(f.rect, f.fold); },
     .mirrors = anyMirror,
     .open = true},
    {ObjectKind::RegularPolygon,
     [](Path &p, const Frame &f, const Values &v) { p.SetRegularPolygonPath(f.rect, v.vertices); }, upsideDown},
    {ObjectKind::Arrow,
     [](Path &p, const Frame &f, const Values &v) {
         // The cuts go in as upper barb, tip, lower barb, the order in which ShapeValues keeps
         // them.
         p.SetArrowPath(f.rect, {v.arrow, v.arrowCuts[0], v.arrowCuts[1], v.arrowCuts[2]});
     },
     anyMirror, arrow, Handle::Adjust5},
    {ObjectKind::Star,
     [](Path &p, const Frame &f, const Values &v) { p.SetStarPath(f.rect, 100 - v.star, v.vertices); }, upsideDown,
     one},
    {.kind = ObjectKind::Parallelogram,
     .outline = [](Path &p, const Frame &f, const Values &v) { p.SetParallelogramPath(f.rect, v.parallelogram); },
     .handles = one},
    {ObjectKind::Trapezoid, [](Path &p, const Frame &f, const Values &v) { p.SetTrapezoidPath(f.rect, v.trapezoid); },
     upsideDown, one},
    {ObjectKind::Diamond, [](Path &p, const Frame &f, const Values &) { p.SetDiamondPath(f.rect); }},
    {ObjectKind::Triangle, [](Path &p, const Frame &f, const Values &v) { p.SetTrianglePath(f.rect, v.triangle); },
     upsideDown, one},
    {ObjectKind::RightTriangle, [](Path &p, const Frame &f, const Values &) { p.SetRightTrianglePath(f.rect); },
     anyMirror},
    {ObjectKind::Callout,
     [](Path &p, const Frame &f, const Values &v) {
         // The corner's width serves as both radii; its height has no say here.
         p.SetRoundCalloutPath(f.rect, v.corner.width(), v.corner.width(), f.FromThousandths(v.callout));
     },
     anyMirror, cornerAndTail, Handle::Adjust3},
    {ObjectKind::ImageCallout1, [](Path &p, const Frame &f, const Values &v) { p.SetBentArrowPath(f.rect, v.arrow); },
     anyMirror, one, Handle::Adjust5},
    {ObjectKind::ImageCallout2, [](Path &p, const Frame &f, const Values &v) { p.SetSweptArrowPath(f.rect, v.arrow); },
     anyMirror, one, Handle::Adjust5},
};

} // namespace

// The row belongs to the static table, so the pointer stays good and must not be deleted. Callers
// have to expect null, as for FreeOutline or Curve, which have no row.
const ShapeRow *FindShape(ObjectKind kind)
{
    const auto row = std::find_if(std::begin(shapes), std::end(shapes), [=](const auto &s) { return s.kind == kind; });
    return row == std::end(shapes) ? nullptr : row;
}
