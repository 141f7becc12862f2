/*
 * Breaks a loaded drawing on a page into separate figures and pictures that take its place.
 * ConvertToShapes walks through the shapes of the metafile: one with an image or a texture brush
 * becomes a picture, another becomes one figure or two. They are cut to the area that the drawing
 * occupies, then mirrored, then turned. All of them are gathered first and go to the page only
 * when their number fits, so a refusal leaves the page as it was.
 */
#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/MetaObj.h"

#include <QPainter>

#include <cmath>

using namespace Qt::StringLiterals;

// A drawing becomes the figures and pictures that it consists of.

namespace {

// Cuts the line itself, not the area that it encloses, so no new edges arise along the border. A
// path that lies inside comes back untouched, with its curves; of others, curves are flattened and
// each short piece is cut on its own.
QPainterPath linesWithin(const QRectF &area, const QPainterPath &path)
{
    if (area.contains(path.controlPointRect()))
        return path;
    QPainterPath kept;
    for (const QPolygonF &polygon : path.toSubpathPolygons()) {
        for (qsizetype i = 1; i < polygon.size(); ++i) {
            const std::optional<QLineF> part = PartWithin(area, {polygon[i - 1], polygon[i]});
            if (!part)
                continue;
            // Pieces that meet stay one line, so that dashes and joins run on. A new start is made
            // only where the border interrupted the line or another polygon begins elsewhere.
            if (kept.isEmpty() || kept.currentPosition() != part->p1())
                kept.moveTo(part->p1());
            kept.lineTo(part->p2());
        }
    }
    return kept;
}

QPainterPath areaWithin(const QRectF &area, const QPainterPath &path)
{
    // Figures are filled by another rule than characters: their parts must not overlap.
    const QPainterPath simple = path.fillRule() == Qt::WindingFill ? path.simplified() : path;
    if (area.contains(path.controlPointRect()))
        return simple;
    QPainterPath window;
    window.addRect(area);
    return simple.intersected(window);
}

// Places on a page are whole units: what is smaller would have no length and not be drawn.
QPainterPath atLeastADot(const QPainterPath &path)
{
    const QRectF box = path.controlPointRect();
    if (box.width() >= 1 || box.height() >= 1)
        return path;
    // A point at (12.7, 30.2) becomes the line from (12, 30) to (13, 30), which keeps its length
    // when places are rounded.
    QPainterPath dot(QPointF(std::floor(box.left()), std::floor(box.top())));
    dot.lineTo(dot.currentPosition() + QPointF(1, 0));
    return dot;
}

// Areas are filled whether their outlines return to the start or not; figures only when they do.
CPathDiagram closed(const CPathDiagram &path)
{
    std::vector<CPathDiagram::Point> points = path.Points();
    while (!points.empty() && points.back().type == CPathDiagram::MoveTo)
        points.pop_back();
    for (size_t i = 0; i < points.size(); ++i) {
        // A subpath ends at the last point of all or right before a MoveTo. A MoveTo with nothing
        // behind it has no outline to close.
        if ((i + 1 == points.size() || points[i + 1].type == CPathDiagram::MoveTo) &&
            points[i].type != CPathDiagram::MoveTo)
            points[i].type |= CPathDiagram::Close;
    }
    return CPathDiagram(std::move(points));
}

// The gradation that comes nearest to what a brush paints in a box.
CGradationInfo gradationOf(const QBrush &brush, const QRectF &box)
{
    CGradationInfo info;
    if (brush.style() == Qt::LinearGradientPattern) {
        const auto *line = static_cast<const QLinearGradient *>(brush.gradient());
        // Only the direction counts, so both ends go through the brush's transform and its
        // translation cancels out.
        const QPointF way = brush.transform().map(line->finalStop()) - brush.transform().map(line->start());
        using enum GradationKind;
        constexpr GradationKind turned[] = {LeftToRight, FromTopLeft,     TopToBottom, FromTopRight,
                                            RightToLeft, FromBottomRight, BottomToTop, FromBottomLeft};
        // Measured in proportion to the box, so that a diagonal is one in a box of any shape. In a
        // box of 400 x 100 the way (400, 100) gives 45 degrees and thus FromTopLeft; unscaled, its
        // 14 degrees would round to LeftToRight.
        const double angle = std::atan2(way.y() / std::max(box.height(), 1.0), way.x() / std::max(box.width(), 1.0));
        // Angles grow clockwise because y points down. Upwards is -90 degrees: -2 + 8 gives 6,
        // BottomToTop. The remainder also brings -180 and 180 degrees to the same entry.
        info.kind = turned[(qRound(angle / M_PI_4) + 8) % 8];
    } else {
        info.kind = GradationKind::Circle;
    }
    const QGradientStops stops = brush.gradient()->stops();
    // Colours between the first and the last stop are lost. The list must not be empty, which
    // styleOf checks before it calls.
    info.color1 = stops.first().second;
    info.color2 = stops.last().second;
    return info;
}

ObjectStyle styleOf(const MetaShape &shape, bool line, bool fill)
{
    ObjectStyle style;
    style.lineOn = line;
    style.fillOn = fill;
    style.fillKind = fill ? FillKind::Solid : FillKind::None;
    style.transparency = qRound((1 - shape.opacity) * 100);
    if (line) {
        // Qt counts from SolidLine = 1, so a solid line becomes 0 and a dashed one 1.
        style.pen.SetDash(int(shape.pen.style()) - int(Qt::SolidLine));
        style.pen.SetFlatEnds(shape.pen.capStyle() != Qt::RoundCap);
        style.pen.color = toColorRef(shape.pen.color());
        style.lineWidth = std::min(shape.pen.widthF(), 200.0) / UnitsPerPoint;
    }
    if (fill) {
        const bool runs = shape.brush.gradient() && !shape.brush.gradient()->stops().isEmpty();
        style.brush.color = toColorRef(runs ? shape.brush.gradient()->stops().first().second : shape.brush.color());
        if (runs) {
            style.fillKind = FillKind::Gradation;
            style.gradation = gradationOf(shape.brush, shape.path.boundingRect());
        }
    }
    return style;
}

// An area that is filled with a picture, as that picture.
MetaShape pictured(const MetaShape &shape)
{
    constexpr double longest = 2000; // pixels
    const QRectF box = shape.path.boundingRect();
    // Large areas are drawn coarser, never finer: 8000 x 3000 gives 0.25 and an image of 2000 x
    // 750.
    const double fine = std::min({1.0, longest / std::max(box.width(), 1.0), longest / std::max(box.height(), 1.0)});
    QImage image((box.size() * fine).toSize().expandedTo({1, 1}), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.scale(fine, fine);
    painter.translate(-box.topLeft());
    painter.fillPath(shape.path, shape.brush);
    painter.end();
    MetaShape picture;
    // The path becomes the whole box, since addPicture stretches an image over the bounds of its
    // path. What the former path left out is transparent in the image.
    picture.path.addRect(box);
    picture.opacity = shape.opacity;
    picture.image = image;
    picture.imageSource = image.rect();
    return picture;
}

} // namespace

Result<CDrawObj *> CMetaObj::ConvertToShapes(EditHost *view)
{
    const Error nothing(ErrorCode::NotSupported, u"この図面には変換できる図形がありません。"_s);
    CDrawDoc *page = GetDocument();
    if (!page || !IsLoaded())
        return nothing;
    const QRectF area = GetPositionRef().normalized().toRectF();
    const bool mirroredX = GetMirrors().testFlag(Mirror::Horizontal),
               mirroredY = GetMirrors().testFlag(Mirror::Vertical);
    QTransform mirror = QTransform::fromTranslate(area.center().x(), area.center().y());
    mirror.scale(mirroredX ? -1 : 1, mirroredY ? -1 : 1).translate(-area.center().x(), -area.center().y());
    // Mirrored first, about the middle of the area, and turned after that.
    const QTransform place = mirror * GetTransform();

    std::vector<std::unique_ptr<CDrawObj>> made;
    const std::optional<double> plan = GetPlanScale();
    // They remain a plan; what is exactly at 100 is none.
    const double scale = plan == 100 ? std::nextafter(100.0, 101.0) : plan.value_or(100);
    const auto addFigure = [&](const QPainterPath &path, const ObjectStyle &style) {
        // Nothing is left of a path that lies outside the area, and a lone starting point draws
        // nothing.
        if (path.elementCount() < 2)
            return;
        auto figure = std::make_unique<CDrawRect>(Rect(), page, ObjectKind::FreeOutline);
        const CPathDiagram outline = CPathDiagram::FromPainterPath(atLeastADot(place.map(path)));
        figure->SetFreeOutline(style.fillOn ? closed(outline) : outline);
        figure->SetStyle(style);
        figure->SetScaleDenominator(scale);
        made.push_back(std::move(figure));
    };
    const auto addPicture = [&](const MetaShape &shape) {
        const QRectF box = shape.path.boundingRect() & area;
        const QRectF whole = shape.path.boundingRect();
        if (box.isEmpty())
            return;
        // Pixels per unit of the page. If 200 pixels span 400 units and the area begins 100 units
        // into them, the source begins at pixel 50.
        const double x = shape.imageSource.width() / whole.width(), y = shape.imageSource.height() / whole.height();
        const QRectF source(shape.imageSource.left() + (box.left() - whole.left()) * x,
                            shape.imageSource.top() + (box.top() - whole.top()) * y, box.width() * x, box.height() * y);
        auto picture = std::make_unique<CDrawImage>(Rect(), page);
        if (!picture->ImportDib(shape.image.copy(source.toAlignedRect()).mirrored(mirroredX, mirroredY), false))
            return;
        // The pixels are already flipped, so here only the place is mirrored. TransformObject adds
        // the turn afterwards; with it in this rectangle the picture would be turned twice.
        picture->SetPosition(Rect::fromRectF(mirror.mapRect(box)));
        picture->SetLineOn(false);
        picture->SetFillOn(false);
        picture->SetTransparency(qRound((1 - shape.opacity) * 100));
        TransformObject(*picture, GetTransform());
        made.push_back(std::move(picture));
    };
    const ColorMap colors = GetColors().toColorMap();
    // Numbers that the page has left, without the group's.
    const size_t most = size_t(std::max<qsizetype>(0, NoObject - 2 - page->GetObjects().size()));
    // The shapes are laid out over the whole drawing, even if it is cropped; cutting them to the
    // area applies the crop.
    GetDrawing().visit(GetWholeRect(), &colors, [&](const MetaShape &shape) {
        // Stops making more once the limit is passed. The count stays above it, which is how the
        // check after the visit knows that there were too many.
        if (made.size() > most)
            return;
        if (!shape.image.isNull())
            return addPicture(shape);
        if (shape.brush.style() == Qt::TexturePattern)
            return addPicture(pictured(shape));
        const bool line = shape.type != MetaShape::FillOnly && shape.pen.style() != Qt::NoPen;
        const bool fill = shape.type != MetaShape::LineOnly && shape.brush.style() != Qt::NoBrush;
        // One figure can carry both pen and fill only if the border cuts nothing; otherwise the
        // pen would also draw along the cut. Then the fill comes first and the line, as a figure
        // of its own, on top of it.
        if (line && fill && area.contains(shape.path.controlPointRect()))
            return addFigure(areaWithin(area, shape.path), styleOf(shape, true, true));
        if (fill)
            addFigure(areaWithin(area, shape.path), styleOf(shape, false, true));
        if (line)
            addFigure(linesWithin(area, shape.path), styleOf(shape, true, false));
    });
    if (made.empty())
        return nothing;
    if (made.size() > most)
        return Error(ErrorCode::NotSupported, u"図形が多すぎるため変換できません（最大%1個）。"_s.arg(most));

    CDrawObjList shapes;
    for (std::unique_ptr<CDrawObj> &object : made) {
        // Opacities multiply: a shape at 50 percent in a drawing at 50 percent ends up with a
        // transparency of 75.
        const double opacity = OpacityOf(object->GetTransparency()) * OpacityOf(GetTransparency());
        object->SetTransparency(qRound((1 - opacity) * 100));
        // Each goes right after the one before it, the first after the drawing, so they keep the
        // order in which they were painted.
        shapes.append(page->InsertAfter(shapes.isEmpty() ? this : shapes.last(), std::move(object)));
    }
    CDrawObj *result = ReplaceWithParts(*this, shapes);
    if (view)
        view->Select(result, true);
    return result;
}
