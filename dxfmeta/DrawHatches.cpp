/*
 * Fills the area of a solid hatch, or draws its pattern line by line until the canvas is full.
 */
#include "dxfmeta/EntityDrawer.h"
#include "dxfmeta/Hatch.h"

namespace dxf {

void EntityDrawer::DrawHatchEntity(const DxfEntity &entity)
{
    if (!resolve(entity, false))
        return;
    const Hatch hatch = ReadHatch(entity);
    const QTransform place = placeOf(entity);
    // The limit is brought into the hatch's own units: a place that enlarges 4 times has
    // determinant 16 and divides it by 4.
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
