/*
 * Draws leaders as paths that run from the arrow's tip towards the text, and the arrowheads that
 * dimensions use too. Older leaders hold their points directly in the entity; the newer kind nests
 * text, leaders and lines, so its groups are read in order and a state tells what each belongs to.
 * Both end in strokePath and drawArrow, where the first point of a line is the tip and the second
 * gives the direction.
 */
#include "dxfmeta/EntityDrawer.h"

#include <algorithm>
#include <cmath>

namespace dxf {

// Leaders: lines with arrows and texts.

void EntityDrawer::drawArrow(const DimStyle &style, QPointF tip, QPointF behind)
{
    const double size = style.arrowSize * style.overallScale;
    const QPointF way = tip - behind;
    // Two equal points give no direction to turn the arrow to. The negated comparison also turns
    // away a size that is not a number.
    if (way.isNull() || !(size > 0))
        return;
    // The steps apply from left to right: an arrow of size 1 with its tip at the origin, pointing
    // along x, is scaled, turned and only then moved to the tip. The plain one is a third as wide
    // as it is long, so 3 by 1 at size 3.
    const QTransform place = QTransform::fromScale(size, size) *
                             QTransform().rotate(std::atan2(way.y(), way.x()) * 180 / M_PI) *
                             QTransform::fromTranslate(tip.x(), tip.y()) * m_insertion.place;
    const DrawingFile::Block *block = style.arrowHandle.isEmpty() ? nullptr : m_file.blockOfHandle(style.arrowHandle);
    if (!block && !style.arrowBlock.isEmpty())
        block = m_file.block(style.arrowBlock);
    if (block) {
        DrawBlockContents(block, place);
        return;
    }
    QPainterPath plain;
    plain.addPolygon(QPolygonF{{0, 0}, {-1, 1.0 / 6}, {-1, -1.0 / 6}});
    plain.closeSubpath();
    m_canvas.fill(place.map(plain), m_pen.color);
}

void EntityDrawer::DrawLeaderEntity(const DxfEntity &entity)
{
    QPolygonF points = entity.points();
    if (points.size() < 2)
        return;
    const DimStyle style = m_file.dimStyle(entity);
    const QPointF tip = points[0], behind = points[1];
    constexpr int toText = 0, curved = 1;
    const bool isCurved = entity.whole(72) == curved && points.size() > 2;
    // A straight line runs on below its text.
    const double width = entity.number(41);
    if (!isCurved && width > 0 && style.isTextAbove && entity.whole(73, toText) == toText) {
        // After (6, 2) and (10, 5), a width of 4 adds (14, 5). A last piece that runs straight up
        // or down continues to the left.
        const QPointF end = points.last();
        const bool goesRight = end.x() > points[points.size() - 2].x();
        points << end + QPointF(goesRight ? width : -width, 0);
    }
    QPainterPath path;
    if (isCurved)
        addCurveThrough(path, points);
    else
        path.addPolygon(points);
    strokePath(path, m_insertion.place);
    if (entity.whole(71, 1))
        drawArrow(style, tip, behind);
}

// A leader of the newer kind has its text within it, and may have several lines.
void EntityDrawer::DrawMultiLeaderEntity(const DxfEntity &entity)
{
    enum { Outside, Context, Leader, Line } part = Outside;
    TextBlock text;
    DimStyle style = m_file.dimStyle(entity);
    style.overallScale = 1;
    double landing = 0;
    QPointF landingWay(1, 0);
    QPolygonF knee; // where the lines of a leader meet
    QList<QPolygonF> lines;
    // Runs when a leader closes, as its lines need the knee and the landing complete: tip (0, 0),
    // knee (5, 5) and a landing of 2 along (1, 0) give (0, 0), (5, 5), (7, 5). Lines and knee are
    // emptied for the next leader, while the landing stays until another is read.
    const auto drawLines = [&] {
        for (QPolygonF line : std::exchange(lines, {})) {
            line += knee;
            if (!knee.isEmpty() && landing > 0)
                line << knee.last() + landingWay * landing;
            if (line.size() < 2)
                continue;
            QPainterPath path;
            path.addPolygon(line);
            strokePath(path, m_insertion.place);
            drawArrow(style, line[0], line[1]);
        }
        knee.clear();
    };
    for (const DxfGroup &group : entity.groups) {
        // The markers are compared before the plain codes, since 304 opens a line with one value
        // but otherwise carries the text of the context.
        if (group.is(300, "CONTEXT_DATA{")) {
            part = Context;
        } else if (group.is(302, "LEADER{")) {
            part = Leader;
        } else if (group.is(304, "LEADER_LINE{")) {
            part = Line;
            lines << QPolygonF();
        } else if (group.code == 305) {
            part = Leader;
        } else if (group.code == 303) {
            part = Context;
            drawLines();
        } else if (group.code == 301) {
            break;
        } else if (part == Line) {
            group.read(10, lines.last());
        } else if (part == Leader) {
            // Clearing first makes a new knee replace the last one instead of lengthening the
            // line.
            if (group.code == 10)
                knee.clear();
            group.read(10, knee);
            group.read(11, landingWay);
            if (group.code == 40)
                landing = group.number();
        } else if (part == Context) {
            group.read(12, text.at);
            group.read(13, text.along);
            switch (group.code) {
            case 304:
                text.codes = m_file.text(group.value);
                break;
            case 41:
                text.height = group.number();
                break;
            case 43:
                text.column = group.number();
                break;
            case 140:
                style.arrowSize = group.number();
                break;
            case 171:
                text.attachment = std::clamp(group.whole(), 1, 3);
                break;
            }
        }
    }
    if (!text.along.isNull())
        m_texts.drawBlock(text, m_insertion.place, m_pen.color);
}

} // namespace dxf
