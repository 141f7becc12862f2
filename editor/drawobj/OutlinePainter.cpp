/*
 * Paints an outline with its shadow, fill, line and heads. PaintOutline leads through all of it
 * and is the one place that applies the object's transparency; the parts called singly leave the
 * painter's opacity alone. The outline is already turned while the box is not, so fills that span
 * the box are placed through the turn. Opacity and the smoothing hint are put back afterwards, but
 * the painter's pen and brush stay changed.
 */
#include "editor/drawobj/OutlinePainter.h"

#include "editor/drawobj/FillImages.h"
#include "editor/drawobj/StyledPen.h"
#include "platform/Geometry.h"

#include <QPaintEngine>
#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

// An open line has no fill, whatever its style says.
bool hasFill(const OutlineLook &look)
{
    return !look.open && look.style.fillOn && look.style.fillKind != FillKind::None;
}

// A head follows the colour of the pen until its own colour is marked as changed.
QColor headColor(qint32 changed, quint32 own, const ObjectStyle &style)
{
    return fromColorRef(changed ? own : style.pen.color);
}

// The two ends of a line, each with the point from which it comes.
struct Ends
{
    QPointF start, afterStart, end, beforeEnd;
};

// Needs a path with at least one element; DrawOutlineStroke turns empty ones away first.
Ends endsOf(const QPainterPath &line)
{
    const int last = line.elementCount() - 1;
    // Steps over points that coincide with the end, as they give no direction. For a curve the
    // neighbour is a control point, so the direction is that of the tangent. When all points
    // coincide the end itself comes back, and callers see a length of 0.
    const auto different = [&](int from, int step) {
        const QPointF end = line.elementAt(from);
        for (int i = from + step; i >= 0 && i <= last; i += step)
            if (QPointF(line.elementAt(i)) != end)
                return QPointF(line.elementAt(i));
        return end;
    };
    return {line.elementAt(0), different(0, 1), line.elementAt(last), different(last, -1)};
}

// Where a head covers the end of the line, the line stops a little earlier: its corners would stand out at the tip.
QPainterPath withoutTips(const QPainterPath &line, const ObjectStyle &style)
{
    const double width = style.lineWidth * UnitsPerPoint;
    const Ends ends = endsOf(line);
    QPainterPath shorter = line;
    const auto pullBack = [&](int index, int control, QPointF end, QPointF before, const LineEnd &head) {
        const QPointF way = before - end;
        const double length = std::hypot(way.x(), way.y());
        // Only arrows have a tip that the line could stick out of; under a dot the line runs to
        // its end.
        if (head.kind != LineEnd::Arrow || length == 0)
            return;
        // At least one line width is taken off. With a width of 10, a head length of 300 and a
        // centre of 100 it is 300 / 100 * 10 * 100 / 200 = 15.
        const double hidden = std::max(width, head.length / 100.0 * width * std::min(head.centre, 100) / 200.0);
        // Not more than nine tenths of the way to the next point, so that this end does not pass
        // it.
        const QPointF by = way / length * std::min(hidden, length * 0.9);
        // At a curve the control point moves along with the end, which keeps the direction there.
        // At a straight piece the neighbour is a real corner and must stay.
        for (int i : {index, control}) {
            const QPointF at = QPointF(shorter.elementAt(i)) + by;
            if (i == index || !line.elementAt(std::max(index, control)).isLineTo())
                shorter.setElementPositionAt(i, at.x(), at.y());
        }
    };
    const int last = line.elementCount() - 1;
    pullBack(0, 1, ends.start, ends.afterStart, style.startEnd);
    pullBack(last, last - 1, ends.end, ends.beforeEnd, style.endEnd);
    return shorter;
}

// ---- Shadows

// The outline a little larger, so that its area covers the line around it too.
QPainterPath grown(const QPainterPath &path, double by)
{
    // Scaled about the middle: a width of 100 grown by 5 becomes 110, a factor of 1.1. A path
    // without width or height has nothing to scale and would divide by zero.
    const QRectF r = path.boundingRect();
    if (r.width() <= 0 || r.height() <= 0 || by <= 0)
        return path;
    return About(r.center(), QTransform::fromScale(1 + 2 * by / r.width(), 1 + 2 * by / r.height())).map(path);
}

// Every straight corner rounded, a tenth of its sides long.
QPainterPath rounded(const QPainterPath &path)
{
    const QList<QPolygonF> figures = path.toSubpathPolygons();
    // Curves would arrive as many short sides, each of which would be rounded, so a path with any
    // curve stays as it is.
    for (int i = 0; i < path.elementCount(); ++i)
        if (path.elementAt(i).isCurveTo())
            return path;
    QPainterPath soft;
    for (QPolygonF corners : figures) {
        // A closed polygon repeats its first point; without it n counts the real corners.
        if (corners.size() > 1 && corners.isClosed())
            corners.removeLast();
        const qsizetype n = corners.size();
        if (n < 3)
            continue;
        // Indexes wrap around, so the last corner joins the first side again.
        const auto along = [&](qsizetype from, double part) {
            const QPointF a = corners[from % n], b = corners[(from + 1) % n];
            return a + (b - a) * part;
        };
        soft.moveTo(along(0, 0.1));
        for (qsizetype i = 0; i < n; ++i) {
            // Of a side 100 long, the part from 10 to 90 stays straight. The curve to the next
            // side has both control points on the corner.
            soft.lineTo(along(i, 0.9));
            soft.cubicTo(corners[(i + 1) % n], corners[(i + 1) % n], along(i + 1, 0.1));
        }
        soft.closeSubpath();
    }
    return soft;
}

// An area that fades towards its edge: nested copies, each a little smaller and darker. No picture is needed, so
// it stays sharp in print.
void fillSoft(DrawContext &context, const QPainterPath &path, QColor color, int softness)
{
    // Capped at 99, so that the innermost copy keeps a hundredth of the size and does not vanish.
    const double edge = std::min(softness, 99) / 100.0; // the share of the way to the middle that fades
    const double alpha = color.alphaF();
    const QRectF r = path.boundingRect();
    const double scale = context.PixelsPerUnit(), large = std::max(r.width(), r.height()) * scale;
    const bool pixels = context.painter.paintEngine()->type() == QPaintEngine::Raster;
    const double most = pixels && large > 4000 ? 12 : 40; // at a high zoom every copy takes its time
    const double fading = std::min(r.width(), r.height()) / 2 * edge * scale;
    // One copy for every pixel and a half of the fading rim: a shape 60 pixels wide at softness 50
    // fades over 15 pixels, in 10 steps. Vector targets have no fixed resolution and get the full
    // 40.
    const int steps = int(pixels ? std::clamp(fading / 1.5, 4.0, most) : most);
    const auto wanted = [&](double way) { // faint at the edge, half in the middle of the way
        const double faint = std::min(10 / 255.0, alpha / 2);
        return way < 0.5 ? faint + (alpha / 2 - faint) * way * 2 : alpha / 2 + alpha * (way - 0.5);
    };
    double reached = 0;
    for (int i = 0; i <= steps; ++i) {
        const double way = double(i) / steps, target = wanted(way), size = 1 - edge * way;
        // The copies lie on top of each other, so each adds only what is still lacking: from 0.2
        // to 0.4 takes (0.4 - 0.2) / (1 - 0.2) = 0.25. The tiny addend avoids a division by zero
        // once full cover is reached.
        color.setAlphaF(float(std::clamp((target - reached) / (1 - reached + 1e-9), 0.0, 1.0)));
        reached = target;
        context.painter.fillPath(About(r.center(), QTransform::fromScale(size, size)).map(path), color);
    }
}

// ---- Fills

void fillWithTexture(DrawContext &context, const OutlineLook &look)
{
    const bool pattern = look.style.fillKind == FillKind::Pattern;
    const FillTile tile = pattern ? LoadPatternTile(look.style.pattern) : LoadTextureTile(look.style.texture);
    // Without a picture the area stays unpainted.
    if (tile.image.isNull())
        return;
    QBrush brush(tile.image);
    // The last step added acts first: a pixel is scaled to board units, moved to the corner of the
    // box and then turned with it. The pattern so stays fixed to the object when it moves or
    // turns.
    QTransform place = look.turn;
    place.translate(look.box.left, look.box.top);
    place.scale(tile.unitsPerPixel, tile.unitsPerPixel);
    brush.setTransform(place);
    const bool smooth = context.painter.testRenderHint(QPainter::SmoothPixmapTransform);
    context.painter.setRenderHint(QPainter::SmoothPixmapTransform);
    context.painter.fillPath(look.outline, brush);
    context.painter.setRenderHint(QPainter::SmoothPixmapTransform, smooth);
}

// Some gradations are painted in pieces. Files with figures of their own keep the area as one: there it is a picture.
QBrush gradationPicture(const QRectF &box, const CGradationInfo &gradation)
{
    // Bounds the memory for the picture: a box of 4000 by 1000 is painted at half size, 2000 by
    // 500. The box must not be empty, which the caller checks.
    constexpr double largest = 2000;
    const double scale = std::min(1.0, largest / std::max(box.width(), box.height()));
    const QSize size = (box.size() * scale).toSize().expandedTo({1, 1});
    QImage picture(size, QImage::Format_RGB32);
    // From pixels of the picture to the page. Its inverse lets the gradation be painted in page
    // coordinates, and the brush uses it to lay the picture back over the box.
    QTransform place = QTransform::fromTranslate(box.left(), box.top());
    place.scale(box.width() / size.width(), box.height() / size.height());
    QPainter painter(&picture);
    painter.setTransform(place.inverted());
    CGradation::Prepare(painter, box, gradation);
    painter.end();
    QBrush brush(picture);
    brush.setTransform(place);
    return brush;
}

// Three ways: as a picture, directly when the box is not turned, or with the painter turned.
void fillWithGradation(DrawContext &context, const OutlineLook &look)
{
    const QRectF box = look.box.normalized().toRectF();
    const GradationKind kind = look.style.gradation.kind;
    if (context.content && (kind == GradationKind::SquareRings || kind == GradationKind::Fan) && !box.isEmpty()) {
        QBrush brush = gradationPicture(box, look.style.gradation);
        // First onto the box, then turned with it; the other order would turn the picture about
        // the wrong place.
        brush.setTransform(brush.transform() * look.turn);
        context.painter.fillPath(look.outline, brush);
        return;
    }
    if (look.turn.isIdentity()) {
        CGradation::Prepare(context.painter, box, look.style.gradation, look.outline);
        return;
    }
    const PainterState state(context.painter);
    context.painter.setTransform(look.turn, true);
    // The painter now turns everything, so the outline, which is turned already, is turned back
    // first.
    CGradation::Prepare(context.painter, box, look.style.gradation, look.turn.inverted().map(look.outline));
}

} // namespace

QPainterPath MakeLineEndPath(QPointF from, QPointF end, const LineEnd &head, double lineWidth)
{
    const QPointF way = end - from;
    const double length = std::hypot(way.x(), way.y());
    QPainterPath path;
    // Points that coincide give no direction for a head.
    if (!head.IsDrawn() || length == 0)
        return path;
    // Half the head's width, at least one unit: 300 percent of a line of 10 gives 15. A dot then
    // loses 5, half the line.
    double half = std::max(1.0, head.width / 100.0 * lineWidth / 2);
    if (head.kind != LineEnd::Arrow) {
        if (half > lineWidth / 2)
            half -= lineWidth / 2; // the pen adds it
        path.addEllipse(end, half, half);
        return path;
    }
    // The unit vector along the line and the one at right angles to it; the corners are measured
    // from the tip with them.
    const QPointF along = way / length, across(-along.y(), along.x());
    const double reach = head.length / 100.0 * lineWidth;
    path.moveTo(end - along * reach + across * half);
    path.lineTo(end);
    path.lineTo(end - along * reach - across * half);
    // The middle of the back edge. A centre of 100 makes the back straight, 50 cuts a notch
    // halfway to the tip.
    path.lineTo(end - along * reach * head.centre / 100.0);
    path.closeSubpath();
    return path;
}

double LineEndExtent(const ObjectStyle &style)
{
    double extent = 0;
    for (const LineEnd *head : {&style.startEnd, &style.endEnd})
        if (head->IsDrawn())
            extent = std::max(extent, head->width / 2.0);
    // Half the head's width in percent, turned into board units: 400 percent on a line of 2 points
    // reaches 200 / 100 * 2 * 3.514, about 14.
    return extent / 100 * style.lineWidth * UnitsPerPoint;
}

QTransform ShadowTransform(const CShadowData &shadow, double bottom)
{
    if (shadow.style == ShadowKind::Drop)
        return QTransform::fromTranslate(shadow.offsetX, shadow.offsetY);
    // Thrown on the floor: the lower edge stays, the rest lies down and leans over.
    const double lean = std::tan(qDegreesToRadians(std::clamp(shadow.angle, -89.0, 89.0))), flat = shadow.height / 100;
    // Read from the last step up: the lower edge moves to 0, then the height shrinks, then the
    // lean follows. With the bottom at 100, a height of 50 and 45 degrees, the point (0, 0) lands
    // on (50, 50).
    QTransform floor;
    floor.translate(0, bottom);
    floor.shear(-lean, 0);
    floor.scale(1, flat);
    floor.translate(0, -bottom);
    return floor;
}

void DrawShadow(DrawContext &context, const OutlineLook &look)
{
    const ObjectStyle &style = look.style;
    const CShadowData &shadow = style.shadow;
    const bool filled = hasFill(look);
    // Nothing to throw a shadow, or nothing that would be seen of it. A cast shadow of no height
    // would be flat.
    if (shadow.style == ShadowKind::None || shadow.transparency >= 100 || look.outline.isEmpty() ||
        (!filled && !style.lineOn) || (shadow.style == ShadowKind::Cast && shadow.height == 0))
        return;
    // The target may take the shadow over; then it must not be painted a second time.
    if (context.content && context.content->TakeShadow(shadow))
        return;

    QColor color = fromColorRef(shadow.color);
    color.setAlphaF(float(OpacityOf(shadow.transparency)));
    const QPainterPath path = ShadowTransform(shadow, look.outline.boundingRect().bottom()).map(look.outline);
    // Without a fill only the line throws a shadow, with its width and dashes but in the shadow's
    // colour.
    if (!filled) {
        QPen pen = CreateStyledPen(style);
        pen.setColor(color);
        context.painter.strokePath(path, pen);
        return;
    }
    const QPainterPath area = style.lineOn ? grown(path, style.lineWidth * UnitsPerPoint / 2) : path;
    if (shadow.blur > 0)
        fillSoft(context, look.roundShadow ? rounded(area) : area, color, shadow.blur);
    else
        context.painter.fillPath(area, color);
}

void PaintFill(DrawContext &context, const OutlineLook &look)
{
    if (!hasFill(look))
        return;
    switch (look.style.fillKind) {
    case FillKind::Gradation:
        fillWithGradation(context, look);
        break;
    case FillKind::Pattern:
    case FillKind::Texture:
        fillWithTexture(context, look);
        break;
    // A solid colour, also for a kind that has no case of its own.
    default:
        context.painter.fillPath(look.outline, fromColorRef(look.style.brush.color));
    }
}

// Lines finer than a pixel would be pale on the screen.
static QPen linePen(const DrawContext &context, const ObjectStyle &style)
{
    // The width in pixels decides. Print keeps the true width, and a width of 0 could not be
    // divided by.
    QPen pen = CreateStyledPen(style);
    const double finer = pen.widthF() * context.PixelsPerUnit();
    if (!context.OnScreen() || finer >= 1 || finer <= 0)
        return pen;
    if (QList<qreal> pattern = pen.dashPattern(); !pattern.isEmpty()) { // counts widths
        // Dashes count pen widths and would grow with the pen. At a quarter of a pixel a dash of 8
        // widths is 2 pixels long; on the pen of one pixel it becomes 2 widths, the same length.
        for (qreal &length : pattern)
            length *= finer;
        pen.setDashPattern(pattern);
    }
    pen.setWidthF(pen.widthF() / finer);
    return pen;
}

void DrawOutlineStroke(DrawContext &context, const OutlineLook &look)
{
    const ObjectStyle &style = look.style;
    if (!style.lineOn || look.outline.isEmpty())
        return;
    // Heads are measured by the true width, not by the one raised to a pixel for the screen.
    const QPen pen = CreateStyledPen(style);
    if (!look.open || (!style.startEnd.IsDrawn() && !style.endEnd.IsDrawn())) {
        context.painter.strokePath(look.outline, linePen(context, style));
        return;
    }
    context.painter.strokePath(withoutTips(look.outline, style), linePen(context, style));

    // Taken from the full outline, so that the tips touch the real ends and not the shortened
    // line.
    const Ends ends = endsOf(look.outline);
    const auto drawHead = [&](QPointF from, QPointF end, const LineEnd &head) {
        const QPainterPath path = MakeLineEndPath(from, end, head, pen.widthF());
        if (path.isEmpty())
            return;
        // Heads have a solid edge even when the line is dashed.
        context.painter.setPen(QPen(headColor(head.lineColorChanged, head.lineColor, style), pen.widthF(),
                                    Qt::SolidLine, pen.capStyle(), pen.joinStyle()));
        context.painter.setBrush(headColor(head.fillColorChanged, head.fillColor, style));
        context.painter.drawPath(path);
    };
    // From the inside outwards, so that both heads point away from the line.
    drawHead(ends.afterStart, ends.start, style.startEnd);
    drawHead(ends.beforeEnd, ends.end, style.endEnd);
}

void PaintOutline(DrawContext &context, const OutlineLook &look)
{
    const ObjectStyle &style = look.style;
    // Only damaged boards hold figures so large; they would take seconds.
    constexpr double LargestPixels = 500'000;
    // Cheaper than the exact bounds, and never smaller, since curves stay within their control
    // points.
    const QRectF bounds = look.outline.controlPointRect();
    if (style.transparency >= 100 ||
        std::max(bounds.width(), bounds.height()) * context.PixelsPerUnit() > LargestPixels)
        return;
    // Before the opacity is set, because a shadow has its own transparency.
    if (style.shadow.style != ShadowKind::None)
        DrawShadow(context, look);

    const double before = context.painter.opacity();
    // Multiplied with what the painter already has, so transparencies of nested things add up. 50
    // percent gives 127 / 255.
    if (style.transparency > 0)
        context.painter.setOpacity(before * OpacityOf(style.transparency));
    // A filled outline is not open and so has no heads that this short way would miss.
    if (hasFill(look) && style.fillKind == FillKind::Solid && style.lineOn) { // by far the most frequent: one call
        context.painter.setPen(linePen(context, style));
        context.painter.setBrush(fromColorRef(style.brush.color));
        context.painter.drawPath(look.outline);
    } else {
        PaintFill(context, look);
        DrawOutlineStroke(context, look);
    }
    if (style.transparency > 0)
        context.painter.setOpacity(before);
}
