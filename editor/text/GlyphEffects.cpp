/*
 * Builds the coloured areas and lines that lie behind art letters, and paints them. LayersBehind
 * turns a style and the outlines of the letters into a list that runs from back to front, and
 * PaintLayers goes through it in that order, so a later layer covers an earlier one. Lengths are
 * in 0.1 mm, apart from the letter size, which is in points.
 */
#include "editor/text/GlyphEffects.h"

#include "editor/drawobj/ObjectStyle.h"
#include "editor/drawobj/StoredValues.h"

#include <QPainter>

namespace {

constexpr int farthest = 1000; // 10 cm

// All that the letters pass on their way to the other place.
QPainterPath passedBy(const QPainterPath &letters, QPointF way)
{
    QPainterPath passed;
    passed.setFillRule(Qt::WindingFill);
    for (const QPolygonF &outline : letters.toSubpathPolygons()) {
        // The modulo joins the last point to the first. Where the polygon is closed already, that
        // side has no length and adds no area.
        for (qsizetype i = 0; i < outline.size(); ++i) {
            const QPointF from = outline[i], to = outline[(i + 1) % outline.size()], side = to - from;
            // All run the same way round: where two overlap, they would take each other's area otherwise.
            if (side.x() * way.y() - side.y() * way.x() > 0)
                passed.addPolygon({{from, to, to + way, from + way, from}});
            else
                passed.addPolygon({{from, from + way, to + way, to, from}});
        }
    }
    return passed;
}

} // namespace

void GlyphStyle::Serialize(CArchive &ar)
{
    ar.Field<qint32>(effect).Field<qint32>(offsetX).Field<qint32>(offsetY).Field<qint32>(spacing);
    ar.Field<qint32>(placement).Field<qint32>(border).Field<qint32>(hollow).Field<quint32>(color);
    LimitStored(offsetX, farthest, 0);
    LimitStored(offsetY, farthest, 0);
    LimitStored(border, ThickestBorder, 0);
}

double GlyphStyle::BorderWidth(double pointSize) const
{
    constexpr double thinnest = 3; // hollow letters without a border
    // Each step of the border is a fiftieth of the letter size, so 5 steps make a tenth of it.
    return border > 0 ? pointSize * UnitsPerPoint / 50 * border : hollow ? thinnest : 0;
}

double GlyphStyle::Reach(double pointSize) const
{
    const int away = effect == None ? 0 : std::max(std::abs(offsetX), std::abs(offsetY));
    // Half of the border lies outside the outline. The larger value is enough, as the border is
    // stroked round the letters in place and not round their shadow: offsets of 12 and -30 with a
    // border of 10 reach 30.
    return std::max<double>(away, BorderWidth(pointSize) / 2);
}

std::vector<GlyphLayer> LayersBehind(const QPainterPath &letters, const GlyphStyle &style, double pointSize)
{
    std::vector<GlyphLayer> layers;
    const QPointF way(style.offsetX, style.offsetY);
    const QColor color = fromColorRef(style.color);
    if (style.effect == GlyphStyle::Shadow)
        layers.push_back({letters.translated(way), color});
    else if (style.effect == GlyphStyle::Solid && !way.isNull())
        layers.insert(layers.end(),
                      {{passedBy(letters, way), color}, {letters, color}}); // no gap shows where they meet
    if (!layers.empty() && style.hollow)
        layers.push_back({letters, Qt::white}); // they could not be read before their own shadow
    if (const double width = style.BorderWidth(pointSize); width > 0)
        layers.push_back({letters, color, width});
    return layers;
}

void PaintLayers(QPainter &painter, const std::vector<GlyphLayer> &layers)
{
    for (const GlyphLayer &layer : layers) {
        // An area has to be filled here, as Qt would draw a pen of width 0 as a hairline.
        if (layer.lineWidth > 0)
            painter.strokePath(layer.path,
                               QPen(layer.color, layer.lineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        else
            painter.fillPath(layer.path, layer.color);
    }
}
