#include "dxfmeta/EntityDrawer.h"

#include <cmath>

// Leaders and dimensions: lines with arrows.

void EntityDrawer::drawArrow(const DimStyle &style, QPointF tip, QPointF behind)
{
    const double size = style.arrowSize * style.overallScale;
    const QPointF way = tip - behind;
    if (way.isNull() || !(size > 0))
        return;
    const QTransform place = QTransform::fromScale(size, size) *
                             QTransform().rotate(std::atan2(way.y(), way.x()) * 180 / M_PI) *
                             QTransform::fromTranslate(tip.x(), tip.y()) * m_insertion.place;
    const DrawingFile::Block *block = style.arrowHandle.isEmpty() ? nullptr : m_file.blockOfHandle(style.arrowHandle);
    if (!block && !style.arrowBlock.isEmpty())
        block = m_file.block(style.arrowBlock);
    if (block) {
        insertBlock(block, place);
        return;
    }
    QPainterPath plain;
    plain.addPolygon(QPolygonF{{0, 0}, {-1, 1.0 / 6}, {-1, -1.0 / 6}});
    plain.closeSubpath();
    m_canvas.fill(place.map(plain), m_pen.color);
}

void EntityDrawer::DrawLeaderEntity(const DxfEntity &entity)
{
    if (!resolve(entity))
        return;
    QPolygonF points;
    for (const DxfGroup &group : entity.groups) {
        if (group.code == 10)
            points << QPointF(group.number(), 0);
        else if (group.code == 20 && !points.isEmpty())
            points.last().setY(group.number());
    }
    if (points.size() < 2)
        return;
    const DimStyle style = m_file.dimStyle(entity);
    const QPointF tip = points[0], behind = points[1];
    // The line runs on below its text.
    constexpr int toText = 0;
    const double width = entity.number(41);
    if (width > 0 && style.isTextAbove && entity.whole(73, toText) == toText) {
        const QPointF end = points.last();
        const bool goesRight = end.x() > points[points.size() - 2].x();
        points << end + QPointF(goesRight ? width : -width, 0);
    }
    QPainterPath path;
    path.addPolygon(points);
    strokePath(path, m_insertion.place);
    if (entity.whole(71, 1))
        drawArrow(style, tip, behind);
}

void EntityDrawer::DrawDimensionEntity(const DxfEntity &entity)
{
    resolve(entity, false);
    const Layer *layer = layerOf(m_layerName).layer;
    if (entity.whole(60) != 0 || (layer && layer->isFrozen))
        return;
    // Its block is drawn where it stands; only copies of a dimension state a way.
    const QPointF way = entity.point(12);
    insertBlock(m_file.block(entity.text(2)), QTransform::fromTranslate(way.x(), way.y()) * m_insertion.place);
}
