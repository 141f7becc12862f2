/*
 * Turns figures, texts and pictures of a metafile into MetaShape values in target coordinates and
 * hands them to m_shape. figure() maps path, pen and brush, and leaves hatching and textures to
 * pattern(), which may send several shapes from the bottom up: background, pattern, outline. Texts
 * become filled outlines, and pictures an outline with an image in it.
 */
#include "platform/metafile/Hatching.h"
#include "platform/metafile/Sinks.h"

#include <cmath>

namespace {

QColor inMode(const QColor &color, int rasterMode)
{
    // These two modes paint black or white, whatever colour was chosen.
    return rasterMode == 1 ? QColor(Qt::black) : rasterMode == 16 ? QColor(Qt::white) : color;
}

} // namespace

double ShapeSink::opacityIn(const GdiState &state) const
{
    constexpr int mixed = 9;
    // Mixing with what lies below is imitated by half the opacity: 0.8 becomes 0.4.
    return state.rasterMode == mixed ? opacity / 2 : opacity;
}

void ShapeSink::figure(const QPainterPath &path, MetaShape::Type type, const GdiState &state, bool fixedForm)
{
    const bool lines = type != MetaShape::FillOnly && state.pen.pen.style() != Qt::NoPen;
    const bool fills = type != MetaShape::LineOnly && state.brush.style() != Qt::NoBrush;
    // A figure of fixed form is passed on even if neither line nor area shows.
    if (path.elementCount() < 2 || (!lines && !fills && !fixedForm))
        return;

    MetaShape shape;
    shape.path = state.toTarget.map(path);
    // The end point is doubled, so a line from a to b becomes a, b, b and looks the same.
    if (path.elementCount() == 2) { // a figure has at least three points
        const QPointF first = shape.path.elementAt(0), last = shape.path.elementAt(1);
        shape.path = QPainterPath();
        shape.path.addPolygon(QPolygonF{first, last, last});
    }
    shape.type = type;
    shape.opacity = opacityIn(state);
    shape.pen = Qt::NoPen;
    if (lines) {
        // The path is mapped already, so the width has to be scaled too, by the mean of both
        // directions: a scale of 2 by 8 makes it 4 times as wide.
        shape.pen = QPen(inMode(state.pen.pen.color(), state.rasterMode),
                         state.pen.pen.widthF() * std::sqrt(std::abs(state.toTarget.determinant())), state.pen.kind,
                         state.pen.pen.capStyle(), state.pen.pen.joinStyle());
    }
    if (fills) {
        shape.brush = state.brush;
        if (shape.brush.style() != Qt::TexturePattern)
            shape.brush.setColor(inMode(shape.brush.color(), state.rasterMode));
        // Gradients are given in the coordinates of the unmapped path and have to follow it.
        if (shape.brush.gradient())
            shape.brush.setTransform(state.toTarget);
    }
    if (fills && (isHatched(shape.brush) || shape.brush.style() == Qt::TexturePattern))
        return pattern(shape, state);
    m_shape(shape);
}

// Hatching becomes the lines that it consists of.
void ShapeSink::pattern(MetaShape shape, const GdiState &state)
{
    // A hatch repeats after 8 of these pixels, which are also the width of its lines and the size
    // of a texture's pixel.
    const double pixel = hatchDistance / 8 * state.unitInTarget;
    const MetaShape whole = shape;
    shape.pen = Qt::NoPen;
    shape.type = MetaShape::FillOnly;
    if (shape.brush.style() == Qt::TexturePattern) {
        shape.brush.setTransform(QTransform::fromScale(pixel, pixel));
        m_shape(shape);
    } else {
        const Qt::BrushStyle style = shape.brush.style();
        const QColor color = shape.brush.color();
        // Goes first, since the hatch lines have to lie on top of it.
        if (state.opaqueBackground) {
            shape.brush = state.backColor;
            m_shape(shape);
        }
        // The lines are laid over the whole bounding box and then cut off at the figure.
        shape.path = linesInside(hatchLines(whole.path.boundingRect(), style, pixel * 8), whole.path);
        shape.type = MetaShape::LineOnly;
        shape.brush = Qt::NoBrush;
        shape.pen = QPen(color, pixel);
        if (!shape.path.isEmpty())
            m_shape(shape);
    }
    if (whole.pen.style() == Qt::NoPen)
        return;
    // The outline comes last, so that the pattern does not cover its inner half.
    shape = whole;
    shape.type = MetaShape::LineOnly;
    shape.brush = Qt::NoBrush;
    m_shape(shape);
}

void ShapeSink::text(const MetaText &text, const GdiState &state)
{
    QPainterPath outlines;
    // With the winding rule, letters that overlap leave no holes in each other.
    outlines.setFillRule(Qt::WindingFill);
    for (const MetaText::Piece &piece : text.pieces) {
        QPainterPath outline;
        outline.addText(piece.at, text.font, piece.text);
        outlines.addPath(piece.turned ? text.turnOf(piece).map(outline) : outline);
    }
    // Text of nothing but spaces has no outlines and sends no shape.
    if (outlines.isEmpty())
        return;
    MetaShape shape;
    shape.path = text.toTarget.map(outlines);
    shape.type = MetaShape::FillOnly;
    shape.pen = Qt::NoPen;
    shape.brush = text.color;
    shape.opacity = opacityIn(state);
    m_shape(shape);
}

void ShapeSink::picture(const MetaPicture &picture, const GdiState &state)
{
    MetaShape shape;
    // The transform takes the unit square to the place of the picture.
    shape.path.addPolygon(picture.toTarget.map(QPolygonF(QRectF(0, 0, 1, 1))));
    shape.type = MetaShape::FillOnly;
    shape.pen = Qt::NoPen;
    shape.opacity = opacityIn(state);
    shape.image = picture.image;
    shape.imageSource = picture.source;
    const bool mirroredX = picture.toTarget.m11() < 0, mirroredY = picture.toTarget.m22() < 0;
    if (mirroredX || mirroredY) {
        const QRectF &s = picture.source;
        shape.image = shape.image.mirrored(mirroredX, mirroredY);
        // The source has to move with the mirrored pixels: in an image 100 wide, 10 to 30 becomes
        // 70 to 90.
        shape.imageSource = QRectF(mirroredX ? shape.image.width() - s.right() : s.left(),
                                   mirroredY ? shape.image.height() - s.bottom() : s.top(), s.width(), s.height());
    }
    // A clip that lies within the picture is its outline.
    constexpr double margin = 2;
    // The margin accepts a clip that sticks out by up to 2 units on a side. Only the last clip is
    // looked at, and an empty one leaves the rectangle.
    const QRectF widened = shape.path.boundingRect().adjusted(-margin, -margin, margin, margin);
    if (!state.clips.isEmpty() && !state.clips.last().isEmpty() && widened.contains(state.clips.last().boundingRect()))
        shape.path = state.clips.last();
    m_shape(shape);
}
