/*
 * Draws dimensions, either from the block stored with one or, if there is none, by building lines,
 * arrows and number from its points. Each kind works out the same three things: where its number
 * belongs, which way the text runs and what was measured. One common ending then composes and
 * places the text from these. Points stay in the coordinates of the entity until the insertion's
 * transform maps them for the canvas.
 */
#include "dxfmeta/EntityDrawer.h"

#include <cmath>
#include <numbers>

using namespace Qt::StringLiterals;

namespace dxf {

// Dimensions. Most programs store with each how it looks; what others only state in numbers is drawn here.

namespace {

enum Kind { Linear, Aligned, Angular, Diameter, Radius, AngularOfPoints, Ordinate, KindMask = 7 };

double angleOf(QPointF way)
{
    return std::atan2(way.y(), way.x());
}

QPointF direction(double angle)
{
    return {std::cos(angle), std::sin(angle)};
}

double lengthOf(QPointF way)
{
    return std::hypot(way.x(), way.y());
}

// Where two lines meet; none for parallel ones.
std::optional<QPointF> meeting(QPointF a, QPointF alongA, QPointF b, QPointF alongB)
{
    // The cross product is weighed against both lengths, so the test depends on the angle and not
    // on the size. The test for 0 catches a direction without length, where 0 < 0 would let a
    // division by zero through. For a (0, 0) along (1, 0) and b (2, -1) along (0, 1), cross is 1
    // and the lines meet at (2, 0).
    const double cross = alongA.x() * alongB.y() - alongA.y() * alongB.x();
    if (std::abs(cross) < 1e-9 * lengthOf(alongA) * lengthOf(alongB) || cross == 0)
        return std::nullopt;
    const QPointF way = b - a;
    return a + alongA * ((way.x() * alongB.y() - way.y() * alongB.x()) / cross);
}

QString shortNumber(double value)
{
    constexpr int decimals = 2;
    QString text = QString::number(value, 'f', decimals);
    // The point in the text stops this loop, so 100.00 ends as 100 and not as 1; 12.50 becomes
    // 12.5.
    while (text.endsWith(u'0'))
        text.chop(1);
    return text.endsWith(u'.') ? text.chopped(1) : text;
}

} // namespace

void EntityDrawer::DrawDimensionEntity(const DxfEntity &entity)
{
    const bool isSeen = resolve(entity, false);
    // What resolve returned decides only about the plain drawing below; a stored block is drawn
    // even when it is false, unless this layer is frozen.
    const Layer *layer = layerOf(m_layerName).layer;
    if (entity.whole(60) != 0 || (layer && layer->isFrozen))
        return;
    if (const DrawingFile::Block *block = m_file.block(entity.text(2))) {
        // It is drawn where it stands; only copies of a dimension state a way.
        const QPointF way = entity.point(12);
        DrawBlockContents(block, QTransform::fromTranslate(way.x(), way.y()) * m_insertion.place);
    } else if (isSeen) {
        drawPlainDimension(entity);
    }
}

void EntityDrawer::drawPlainDimension(const DxfEntity &entity)
{
    const DimStyle style = m_file.dimStyle(entity);
    const double gap = style.arrowSize * style.overallScale / 2;
    m_pen.type = nullptr;
    const auto line = [&](QPointF from, QPointF to) {
        m_canvas.line(m_insertion.place.map(from), m_insertion.place.map(to), m_pen);
    };
    // From a measured point to the line with the number, with a gap before and an end behind.
    const auto extend = [&](QPointF from, QPointF to) {
        if (const double length = lengthOf(to - from); length > gap)
            line(from + (to - from) / length * gap, to + (to - from) / length * gap);
    };

    const QPointF onLine = entity.point(10), first = entity.point(13), second = entity.point(14);
    const int kind = entity.whole(70) & KindMask;
    QPointF along(1, 0), middle = onLine;
    double value = 0;
    QString before, behind;
    switch (kind) {
    case Linear:
    case Aligned: {
        along = kind == Linear ? direction(entity.number(50) * std::numbers::pi / 180)
                               : direction(angleOf(second - first));
        // Drops a point squarely onto the dimension line: with onLine (0, 5) and along (1, 0), the
        // point (2, 1) lands on (2, 5). Between (0, 0) and (3, 4), a linear dimension at 0 degrees
        // thus measures 3, an aligned one 5.
        const auto footOf = [&](QPointF point) { return onLine + along * QPointF::dotProduct(point - onLine, along); };
        const QPointF start = footOf(first), end = footOf(second);
        extend(first, start);
        extend(second, end);
        line(start, end);
        drawArrow(style, start, end);
        drawArrow(style, end, start);
        middle = (start + end) / 2;
        value = lengthOf(end - start);
        break;
    }
    case Radius:
    case Diameter: {
        const QPointF edge = entity.point(15);
        line(onLine, edge);
        drawArrow(style, edge, onLine);
        if (kind == Diameter)
            drawArrow(style, onLine, edge);
        middle = (onLine + edge) / 2;
        along = direction(angleOf(edge - onLine));
        value = lengthOf(edge - onLine);
        before = kind == Radius ? u'R' : u'φ';
        break;
    }
    case Angular:
    case AngularOfPoints: {
        const QPointF third = entity.point(15), onArc = kind == Angular ? entity.point(16) : onLine;
        const std::optional<QPointF> center = kind == AngularOfPoints
                                                  ? third
                                                  : meeting(first, second - first, third, onLine - third);
        if (!center)
            return;
        double start = angleOf((kind == Angular ? second : first) - *center);
        double sweep = sweepOf(start, angleOf((kind == Angular ? onLine : second) - *center));
        // If the point on the arc is outside the sweep, the rest of the circle is meant. From 0
        // degrees with a sweep of 90 and a point at 200, the arc becomes one from 90 with a sweep
        // of 270.
        if (sweepOf(start, angleOf(onArc - *center)) > sweep) {
            start += sweep;
            sweep = 2 * std::numbers::pi - sweep;
        }
        const double radius = lengthOf(onArc - *center);
        QPainterPath arc;
        addArc(arc, *center, radius, start, sweep);
        strokePath(arc, m_insertion.place);
        for (const bool isEnd : {false, true}) {
            const double angle = start + (isEnd ? sweep : 0);
            const QPointF arm = direction(angle), tip = *center + arm * radius;
            // The body of each arrow lies along the tangent towards the inside of the arc, so the
            // direction is reversed at its end.
            drawArrow(style, tip, tip + QPointF(-arm.y(), arm.x()) * (isEnd ? -1 : 1));
        }
        const QPointF half = direction(start + sweep / 2);
        middle = *center + half * radius;
        along = {half.y(), -half.x()};
        value = sweep * 180 / std::numbers::pi;
        behind = u'°';
        break;
    }
    default: {
        constexpr int alongX = 64;
        line(first, second);
        middle = second;
        value = std::abs(entity.whole(70) & alongX ? first.x() - onLine.x() : first.y() - onLine.y());
    }
    }

    // Readable from below or from the right.
    if (along.x() < -1e-6 || (std::abs(along.x()) <= 1e-6 && along.y() < 0))
        along = -along;
    // A number stored in the entity goes before the computed one. A stated text replaces the
    // whole, with <> standing for the number: for 12.5, "<> mm" gives "12.5 mm".
    const QString measured = before + shortNumber(entity.number(42, value)) + behind,
                  stated = m_file.text(entity.text(1));
    TextBlock text;
    text.codes = stated.isEmpty() ? measured : QString(stated).replace(u"<>"_s, measured);
    text.height = style.textHeight * style.overallScale;
    text.along = along;
    // A text point of exactly (0, 0) counts as not placed. A placed text is centred on its point
    // (5); otherwise the middle of its lower edge (8) sits half a gap off the line.
    const bool isPlaced = entity.has(11) && !entity.point(11).isNull();
    text.at = isPlaced ? entity.point(11) : middle + QPointF(-along.y(), along.x()) * gap / 2;
    text.attachment = isPlaced ? 5 : 8;
    m_texts.drawBlock(text, m_insertion.place, m_pen.color);
}

} // namespace dxf
