/*
 * Turns the calls of a QPainter into metafile records. updateState() only stores the painter's
 * state; the drawing calls write a changed clip first, map their geometry into record units and
 * select pen and brush before the figure. Opaque plain colours become vector records, half
 * transparent ones a comment with the vectors followed by a blended picture, and other brushes a
 * picture cut out by the outline. Clip, fill rule and selected objects are remembered, so that
 * records are written only when they change. Whatever changes for one figure alone stands between
 * SaveDc and RestoreDc, which keeps the remembered values true.
 */
#include "platform/metafile/RecordingEngine.h"

#include "platform/Dib.h"
#include "platform/metafile/EmfObjects.h"

#include <QPainter>

#include <algorithm>
#include <cmath>

namespace {

constexpr double pictureDpi = 300, gradientDpi = 100; // gradients are smooth: their edge is a vector
constexpr double unitsPerInch = 2540;
constexpr double hairline = 10; // what a pixel of a cosmetic pen is worth
constexpr int largestPicture = 8000;
// Of pen, brush and font: what is selected when none of ours is.
constexpr quint32 nothing[] = {0, stockObjects + 8, stockObjects + 5, stockObjects + 13};

double scaleOf(const QTransform &t)
{
    // The root of the area factor is the mean of both directions: scaling by 2 and 8 gives 4.
    // Mirroring makes the determinant negative, hence the absolute value.
    return std::sqrt(std::abs(t.determinant()));
}

// Keeps shapes: turned, scaled alike in both directions, maybe mirrored.
bool isSimilar(const QTransform &t)
{
    // The tolerance grows with the scale, a thousandth of it: 100 by 100.05 still counts as alike,
    // 100 by 101 does not.
    const double size = scaleOf(t) * 1e-3;
    const auto same = [size](double a, double b) { return std::abs(a - b) <= size; };
    return (same(t.m11(), t.m22()) && same(t.m12(), -t.m21())) || (same(t.m11(), -t.m22()) && same(t.m12(), t.m21()));
}

// How many corners each line has, when a path is nothing but lines that end elsewhere than they began.
QList<quint32> cornersOfLines(const QPainterPath &path)
{
    // An empty result means that the path is unfit. Move, line, line, move, line gives {3, 2}.
    QList<quint32> corners;
    const int count = path.elementCount();
    for (int i = 0, start = 0; i < count; ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo()) {
            start = i;
            corners << 0;
        } else if (!element.isLineTo()) {
            return {};
        }
        // A QPainterPath starts with a move, so there is an entry to count in before the first
        // line comes.
        const quint32 soFar = ++corners.last();
        const bool ends = i + 1 == count || path.elementAt(i + 1).isMoveTo();
        // A lone point or a closed line spoils the whole path, since a polyline would end in two
        // caps where a closed figure has a join. A line of two equal points passes.
        if (ends && (soFar < 2 || (soFar > 2 && QPointF(element) == QPointF(path.elementAt(start)))))
            return {};
    }
    return corners;
}

// Plain polygons and lines have records of their own, which other programs can edit.
void writeFigure(EmfWriter &emf, const QPainterPath &path, Emr paint)
{
    // A single line is left to the Polyline record below.
    if (const QList<quint32> corners = paint == Emr::StrokePath ? cornersOfLines(path) : QList<quint32>();
        corners.size() > 1) {
        emf.begin(Emr::PolyPolyline); // dashes: a path would take three times the room
        emf.putBounds().put(quint32(corners.size())).put(quint32(path.elementCount()));
        for (const quint32 count : corners)
            emf.put(count);
        emf.putPoints(path, 0, path.elementCount());
        emf.end();
        return;
    }
    const int count = path.elementCount();
    const bool closed = count > 3 && QPointF(path.elementAt(0)) == QPointF(path.elementAt(count - 1));
    const bool fills = paint != Emr::StrokePath;
    // A fill closes itself, so an open path may become a polygon. With a pen it must be closed
    // already, or the polygon would draw one side too many. A closed path that is only stroked
    // stays a path, because a polyline would not join its ends.
    bool simple = fills ? count > 2 && (closed || paint == Emr::FillPath) : count > 1 && !closed;
    // Starts behind the first move; a curve or a second move makes the figure a path.
    for (int i = 1; i < count && simple; ++i)
        simple = path.elementAt(i).isLineTo();
    if (!simple) {
        emf.path(path);
        emf.begin(paint);
        emf.putBounds();
        emf.end();
        return;
    }
    // The polygon record closes itself, so the repeated first point is dropped: a rectangle of
    // five elements is written with four points.
    const int points = closed ? count - 1 : count;
    emf.begin(fills ? Emr::Polygon : Emr::Polyline);
    emf.putBounds().put(quint32(points));
    emf.putPoints(path, 0, points);
    emf.end();
}

QImage reduced(const QImage &image, QSizeF units)
{
    const double most = pictureDpi / unitsPerInch;
    // Mirrored targets have negative sizes, hence the absolute values. A target 2000 units wide
    // needs 236.2 pixels and gets 237.
    const QSize size(std::clamp(int(std::ceil(std::abs(units.width()) * most)), 1, largestPicture),
                     std::clamp(int(std::ceil(std::abs(units.height()) * most)), 1, largestPicture));
    if (image.width() <= size.width() && image.height() <= size.height())
        return image;
    // Each direction only shrinks: 1000 by 100 pixels for a target of 237 by 237 become 237 by
    // 100. The proportions may change because the record stretches the picture to its target
    // anyway.
    return image.scaled(size.boundedTo(image.size()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

bool isOpaque(const QImage &image)
{
    if (!image.hasAlphaChannel())
        return true;
    // One byte for each pixel, whatever the format was, so that the scan needs no cases.
    const QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
    for (int y = 0; y < alpha.height(); ++y) {
        const uchar *line = alpha.constScanLine(y);
        if (std::any_of(line, line + alpha.width(), [](uchar a) { return a != 255; }))
            return false;
    }
    return true;
}

} // namespace

bool RecordingEngine::begin(QPaintDevice *)
{
    constexpr quint32 transparent = 1, onBaseline = 24;
    // A unit of the records is 0.01 mm, ten of them are a pixel of the device.
    m_emf.record(Emr::SetMapMode, {8});
    m_emf.record(Emr::SetWindowOrg, {0, 0});
    m_emf.record(Emr::SetWindowExt, {100000, 100000});
    m_emf.record(Emr::SetViewportOrg, {0, 0});
    m_emf.record(Emr::SetViewportExt, {10000, 10000});
    m_emf.record(Emr::SetBkMode, {transparent});
    m_emf.record(Emr::SetTextAlign, {onBaseline});
    // Empty entries in m_used stand for none, and use() writes nothing when the object is the
    // same. The file therefore has to start with none selected.
    for (const Handle handle : {PenHandle, BrushHandle}) // devices begin with a black pen
        m_emf.record(Emr::SelectObject, {nothing[handle]});
    return true;
}

void RecordingEngine::tell(const MetaSheet &sheet)
{
    m_emf.begin(Emr::Comment);
    // 28 is the number of bytes that follow in the comment: 4 of the identifier and 24 of the
    // three numbers.
    m_emf.put(quint32(28)).put(QByteArray(sheetComment, 4));
    m_emf.put(sheet.corner.x()).put(sheet.corner.y()).put(sheet.scale);
    m_emf.end();
}

void RecordingEngine::updateState(const QPaintEngineState &state)
{
    const DirtyFlags dirty = state.state();
    if (dirty & DirtyTransform)
        m_transform = state.transform();
    if (dirty & DirtyPen)
        m_pen = state.pen();
    if (dirty & DirtyBrush)
        m_brush = state.brush();
    if (dirty & DirtyBrushOrigin)
        m_brushOrigin = state.brushOrigin();
    if (dirty & DirtyOpacity)
        m_opacity = state.opacity();
    if (dirty & DirtyClipEnabled) {
        m_clipEnabled = state.isClipEnabled();
        m_clipChanged = true;
    }
    if (dirty & (DirtyClipPath | DirtyClipRegion)) {
        QPainterPath area;
        if (dirty & DirtyClipPath)
            area = state.clipPath();
        else
            area.addRegion(state.clipRegion());
        // Replacing and removing both drop the earlier areas; only an intersection keeps them and
        // adds one more.
        if (state.clipOperation() != Qt::IntersectClip)
            m_clips.clear();
        // Mapped with the transform of this moment, since a later change of the transform must not
        // move a clip that is already set.
        if (state.clipOperation() != Qt::NoClip)
            m_clips << state.transform().map(area);
        m_clipChanged = true;
    }
}

void RecordingEngine::applyClip()
{
    if (!m_clipChanged)
        return;
    constexpr quint32 replace = 5, both = 1;
    m_clipChanged = false;
    // Clips can only be narrowed by the records below, so every change starts again from no clip
    // and then applies the whole list.
    m_emf.record(Emr::ExtSelectClipRgn, {0, replace});
    if (!m_clipEnabled)
        return;
    std::optional<QRectF> seen; // of all rectangles: some programs take a second one away from the first
    for (const QPainterPath &clip : m_clips) {
        QPainterPath rect;
        rect.addRect(clip.boundingRect());
        // Rectangles are only collected here and written once, after the loop: 0 to 100 and 50 to
        // 200 become a single one from 50 to 100.
        if (clip == rect) {
            seen = seen.value_or(clip.boundingRect()) & clip.boundingRect();
        } else {
            setFillRule(clip.fillRule());
            m_emf.path(clip);
            m_emf.record(Emr::SelectClipPath, {both});
        }
    }
    if (seen) {
        m_emf.begin(Emr::IntersectClipRect);
        m_emf.put(*seen);
        m_emf.end();
    }
}

void RecordingEngine::setFillRule(Qt::FillRule rule)
{
    // The member starts as OddEvenFill, which is also what a new device context has, so the first
    // record comes with the first winding figure.
    if (m_fillRule != rule)
        m_emf.record(Emr::SetPolyFillMode, {rule == Qt::WindingFill ? 2u : 1u});
    m_fillRule = rule;
}

void RecordingEngine::use(Handle handle, const QByteArray &object)
{
    // The bytes of the creating record identify an object: equal bytes mean that it is selected
    // already.
    if (m_used[handle] == object)
        return;
    // A selected object cannot be deleted, so the stock one takes its place first. After that the
    // handle is free for the new object.
    if (!m_used[handle].isEmpty()) {
        m_emf.record(Emr::SelectObject, {nothing[handle]});
        m_emf.record(Emr::DeleteObject, {handle});
    }
    m_used[handle] = object;
    if (object.isEmpty())
        return;
    m_emf.appendRecord(numbered(object, handle));
    m_emf.record(Emr::SelectObject, {handle});
}

void RecordingEngine::figure(const QPainterPath &outline, Emr paint, const QByteArray &pen, const QByteArray &brush)
{
    // The outline is in record units by now, and the caller has already run applyClip().
    use(PenHandle, pen);
    use(BrushHandle, brush);
    if (paint != Emr::StrokePath)
        setFillRule(outline.fillRule());
    writeFigure(m_emf, outline, paint);
}

void RecordingEngine::transparent(double opacity, const QColor &color, const QPainterPath &outline,
                                  const EmfWriter &drawing)
{
    QImage pixels(2, 2, QImage::Format_ARGB32);
    // The alpha is left out of the pixels because the opacity already contains it; otherwise it
    // would count twice.
    pixels.fill(QColor(color.rgb()));
    // Built before the comment is written, since the comment has to contain the number of these
    // records.
    EmfWriter plain;
    plain.record(Emr::SaveDc);
    plain.record(Emr::SetPolyFillMode, {outline.fillRule() == Qt::WindingFill ? 2u : 1u});
    plain.path(outline);
    // The clip cuts the outline out of a single-coloured picture that is stretched over its
    // bounding box.
    plain.record(Emr::SelectClipPath, {1});
    plain.blend(outline.boundingRect(), pixels, opacity); // some programs show half transparent pixels too dark
    plain.record(Emr::RestoreDc, {quint32(-1)});

    m_emf.begin(Emr::Comment);
    // The 12 bytes before the vectors are the identifier, the opacity and the number of plain
    // records, 4 each. Those plain records follow directly behind the comment.
    m_emf.put(quint32(12 + drawing.records().size())).put(QByteArray(vectorComment, 4)).put(float(opacity));
    m_emf.put(plain.recordCount()).put(drawing.records());
    m_emf.end();
    m_emf.append(plain);
}

void RecordingEngine::drawPolygon(const QPointF *points, int count, PolygonDrawMode mode)
{
    if (count < 1)
        return;
    QPainterPath path(points[0]);
    for (int i = 1; i < count; ++i)
        path.lineTo(points[i]);
    // An open line is never filled, so it skips drawPath() and has to bring the clip up to date
    // itself.
    if (mode == PolylineMode) {
        applyClip();
        stroke(path);
        return;
    }
    path.closeSubpath();
    path.setFillRule(mode == WindingMode ? Qt::WindingFill : Qt::OddEvenFill);
    drawPath(path);
}

void RecordingEngine::drawPath(const QPainterPath &path)
{
    if (path.isEmpty())
        return;
    applyClip();
    const QPainterPath outline = m_transform.map(path);
    const auto isPlain = [this](Qt::BrushStyle style, const QColor &color) {
        // The limit lets through only full opacity or what differs by rounding: an alpha of 254 is
        // 0.996 and already counts as transparent.
        return style == Qt::SolidPattern && color.alphaF() * m_opacity > 0.998;
    };
    // One record can do both only if both colours are plain and opaque and the pen is equally wide
    // in all directions. Otherwise the area goes first and the line on top of it.
    if (m_pen.style() != Qt::NoPen && isPlain(m_brush.style(), m_brush.color()) &&
        isPlain(m_pen.brush().style(), m_pen.color()) && (m_pen.isCosmetic() || isSimilar(m_transform))) {
        figure(outline, Emr::StrokeAndFillPath, penObject(m_pen, penWidth()), brushObject(m_brush.color()));
        return;
    }
    if (m_brush.style() != Qt::NoBrush)
        fill(outline);
    // Gets the path unmapped, unlike fill(), because a stretched pen has to be widened before the
    // transform.
    stroke(path);
}

void RecordingEngine::fill(const QPainterPath &outline)
{
    // Reads m_brush, so stroke() and addText() put the pen's brush there while they call this.
    if (m_brush.style() != Qt::SolidPattern) {
        fillWithPicture(outline);
        return;
    }
    const double opacity = m_brush.color().alphaF() * m_opacity;
    const QByteArray brush = brushObject(m_brush.color());
    if (opacity > 0.998) {
        // Without a pen, since a polygon record would draw its border too.
        figure(outline, Emr::FillPath, {}, brush);
    } else if (opacity > 0) {
        // These records use a handle of their own, so the pen and brush that m_used remembers stay
        // as they are.
        EmfWriter drawing;
        drawing.record(Emr::SaveDc);
        drawing.appendRecord(numbered(brush, TransparentHandle));
        drawing.record(Emr::SelectObject, {TransparentHandle});
        drawing.record(Emr::SelectObject, {stockObjects + 8});
        drawing.record(Emr::SetPolyFillMode, {outline.fillRule() == Qt::WindingFill ? 2u : 1u});
        writeFigure(drawing, outline, Emr::FillPath);
        // Restoring selects the former objects again; only then may the temporary one be deleted.
        drawing.record(Emr::RestoreDc, {quint32(-1)});
        drawing.record(Emr::DeleteObject, {TransparentHandle});
        transparent(opacity, m_brush.color(), outline, drawing);
    }
}

// In units of the records; 0 for the thinnest line that a device can draw.
double RecordingEngine::penWidth() const
{
    // A cosmetic pen ignores the transform: width 1 gives 0, width 3 gives 30 units.
    if (m_pen.isCosmetic() || m_pen.widthF() == 0)
        return m_pen.widthF() <= 1 ? 0 : m_pen.widthF() * hairline;
    // At least one unit, because 0 would mean the thinnest line: width 0.2 at scale 2 is 0.4 and
    // becomes 1.
    return std::max(1.0, m_pen.widthF() * scaleOf(m_transform));
}

void RecordingEngine::stroke(const QPainterPath &path)
{
    if (m_pen.style() == Qt::NoPen || path.elementCount() < 2)
        return;
    const double opacity = m_pen.color().alphaF() * m_opacity;
    const bool stretched = !m_pen.isCosmetic() && !isSimilar(m_transform);
    const auto asArea = [&] {
        QPainterPathStroker stroker(m_pen);
        // The area is mapped afterwards, so the hairline is divided by the scale first: at scale 5
        // it is 2 wide here and 10 in the records. The lower limit avoids a division by zero when
        // the transform flattens everything.
        stroker.setWidth(m_pen.widthF() > 0 && !m_pen.isCosmetic() ? m_pen.widthF()
                                                                   : hairline / std::max(1e-6, scaleOf(m_transform)));
        QPainterPath area = stroker.createStroke(path);
        area.setFillRule(Qt::WindingFill);
        constexpr int quicklyJoined = 2000; // some programs know only the other fill rule when they clip
        return m_transform.map(area.elementCount() < quicklyJoined ? area.simplified() : area);
    };
    if (stretched || m_pen.brush().style() != Qt::SolidPattern) {
        // A line that is wider in one direction is an area.
        const QBrush brush = std::exchange(m_brush, m_pen.brush());
        fill(asArea());
        // updateState() sets the brush only when the painter changes it, so the old one has to
        // come back here.
        m_brush = brush;
        return;
    }
    const QPainterPath line = m_transform.map(path);
    const QByteArray pen = penObject(m_pen, penWidth());
    if (opacity > 0.998) {
        // Passing the brush that is selected already makes use() write nothing; a line does not
        // need one.
        figure(line, Emr::StrokePath, pen, m_used[BrushHandle]);
    } else if (opacity > 0) {
        EmfWriter drawing;
        drawing.record(Emr::SaveDc);
        drawing.appendRecord(numbered(pen, TransparentHandle));
        drawing.record(Emr::SelectObject, {TransparentHandle});
        writeFigure(drawing, line, Emr::StrokePath);
        drawing.record(Emr::RestoreDc, {quint32(-1)});
        drawing.record(Emr::DeleteObject, {TransparentHandle});
        transparent(opacity, m_pen.color(), asArea(), drawing);
    }
}

// Gradients, textures and hatching: a picture of the area, cut out with its outline.
void RecordingEngine::fillWithPicture(const QPainterPath &outline)
{
    const QRectF box = outline.boundingRect();
    if (box.isEmpty())
        return;
    const double dpi = m_brush.gradient() ? gradientDpi : pictureDpi;
    // The longer side gets at most 8000 pixels. A gradient over 2000 by 1000 units is 78.7 by 39.4
    // pixels, rounded up to 79 by 40.
    const double scale = std::min(dpi / unitsPerInch, largestPicture / std::max(box.width(), box.height()));
    QImage image(std::max(1, int(std::ceil(box.width() * scale))), std::max(1, int(std::ceil(box.height() * scale))),
                 QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // From the painter's units to the records, then to the corner of the box, then to pixels. The
    // last step takes the rounded size, so that the picture fills the box exactly.
    painter.setTransform(m_transform * QTransform::fromTranslate(-box.x(), -box.y()) *
                         QTransform::fromScale(image.width() / box.width(), image.height() / box.height()));
    painter.setBrushOrigin(m_brushOrigin);
    if (const QGradient *gradient = m_brush.gradient();
        gradient && gradient->coordinateMode() != QGradient::LogicalMode) {
        painter.resetTransform(); // counts in parts of the figure
        painter.fillRect(image.rect(), m_brush);
    } else {
        // The image's rectangle is mapped back into the painter's units; when the drawing is
        // turned, its bounding box still covers every pixel.
        painter.fillRect(painter.transform().inverted().mapRect(QRectF(image.rect())), m_brush);
    }
    painter.end();

    m_emf.record(Emr::SaveDc);
    m_emf.record(Emr::SetPolyFillMode, {outline.fillRule() == Qt::WindingFill ? 2u : 1u});
    m_emf.path(outline);
    m_emf.record(Emr::SelectClipPath, {1});
    // The painter above drew without m_opacity, so it is applied once, in here.
    picture(box, image);
    m_emf.record(Emr::RestoreDc, {quint32(-1)});
}

void RecordingEngine::picture(const QRectF &target, const QImage &image)
{
    // A plain bitmap record is enough when nothing shines through; all else needs the alpha blend.
    if (m_opacity > 0.998 && isOpaque(image))
        m_emf.dib(target, image.rect(), toDib(image), SrcCopy);
    else
        m_emf.blend(target, image, m_opacity);
}

void RecordingEngine::drawPixmap(const QRectF &target, const QPixmap &pixmap, const QRectF &source)
{
    drawImage(target, pixmap.toImage(), source, Qt::AutoColor);
}

void RecordingEngine::drawImage(const QRectF &target, const QImage &image, const QRectF &source,
                                Qt::ImageConversionFlags)
{
    applyClip();
    // Source edges within a pixel widen to whole pixels: 0.5 to 10.2 becomes 0 to 11.
    const QRect part = source.toAlignedRect() & image.rect();
    if (part.isEmpty() || target.isEmpty())
        return;
    const QImage whole = part == image.rect() ? image : image.copy(part);
    if (m_transform.type() <= QTransform::TxScale) {
        // Without rotation two corners are enough. Mirroring shows as a negative width or height,
        // which the next line turns into a mirrored image in a normalized box.
        const QRectF box(m_transform.map(target.topLeft()), m_transform.map(target.bottomRight()));
        picture(box.normalized(), reduced(whole, box.size()).mirrored(box.width() < 0, box.height() < 0));
        return;
    }
    // Turned pictures are turned here: few programs do it.
    const QRectF box = m_transform.mapRect(target);
    const double scale = std::min(pictureDpi / unitsPerInch, largestPicture / std::max(box.width(), box.height()));
    QImage turned(std::max(1, int(std::ceil(box.width() * scale))), std::max(1, int(std::ceil(box.height() * scale))),
                  QImage::Format_ARGB32_Premultiplied);
    turned.fill(Qt::transparent);
    QPainter painter(&turned);
    painter.setRenderHints(QPainter::SmoothPixmapTransform | QPainter::Antialiasing);
    painter.setTransform(m_transform * QTransform::fromTranslate(-box.x(), -box.y()) *
                         QTransform::fromScale(turned.width() / box.width(), turned.height() / box.height()));
    // Reduced beforehand, because the painter's smooth transform looks at just a few neighbouring
    // pixels and would skip others when it shrinks a lot.
    painter.drawImage(target, reduced(whole, target.size() * scaleOf(m_transform)));
    painter.end();
    picture(box, turned);
}
