#include "platform/metafile/RecordingEngine.h"

#include "platform/Dib.h"
#include "platform/FontSubstitution.h"
#include "platform/metafile/GdiFonts.h"

#include <QPainter>
#include <QRawFont>
#include <QTextLayout>

#include <algorithm>
#include <cmath>

namespace {

constexpr double pictureDpi = 300, gradientDpi = 100; // gradients are smooth: their edge is a vector
constexpr double unitsPerInch = 2540;
constexpr double hairline = 10; // what a pixel of a cosmetic pen is worth
constexpr int largestPicture = 8000;

double scaleOf(const QTransform &t)
{
    return std::sqrt(std::abs(t.determinant()));
}

// Keeps shapes: turned, scaled alike in both directions, maybe mirrored.
bool isSimilar(const QTransform &t)
{
    const double size = scaleOf(t) * 1e-3;
    const auto same = [size](double a, double b) { return std::abs(a - b) <= size; };
    return (same(t.m11(), t.m22()) && same(t.m12(), -t.m21())) || (same(t.m11(), -t.m22()) && same(t.m12(), t.m21()));
}

quint32 endsOf(const QPen &pen)
{
    const quint32 caps = pen.capStyle() == Qt::FlatCap ? 0x200 : pen.capStyle() == Qt::SquareCap ? 0x100 : 0;
    const quint32 joins = pen.joinStyle() == Qt::BevelJoin ? 0x1000 : pen.joinStyle() == Qt::RoundJoin ? 0 : 0x2000;
    return caps | joins;
}

// Objects are written without their number, which use() puts in.
QByteArray penObject(const QPen &pen, double width)
{
    constexpr quint32 geometric = 0x10000, ownDashes = 7;
    const quint32 whole = quint32(std::lround(width)), ends = endsOf(pen), color = bgrOf(pen.color());
    EmfWriter emf;
    if (whole == 0 || (pen.style() == Qt::SolidLine && ends == 0)) {
        const quint32 style = pen.style() <= Qt::DashDotDotLine ? quint32(pen.style()) - 1 : 0;
        emf.record(Emr::CreatePen, {0, style, whole, 0, color});
        return emf.records();
    }
    QList<quint32> dashes;
    if (pen.style() != Qt::SolidLine) {
        for (const qreal entry : pen.dashPattern())
            dashes << quint32(std::max(1l, std::lround(entry * width)));
    }
    emf.begin(Emr::ExtCreatePen);
    for (int i = 0; i < 5; ++i) // number, no pattern
        emf.put(quint32(0));
    emf.put(geometric | ends | (dashes.isEmpty() ? 0 : ownDashes)).put(whole);
    emf.put(quint32(0)).put(color).put(quint32(0)).put(quint32(dashes.size()));
    for (const quint32 dash : dashes)
        emf.put(dash);
    emf.end();
    return emf.records();
}

QByteArray brushObject(const QColor &color)
{
    EmfWriter emf;
    emf.record(Emr::CreateBrush, {0, 0, bgrOf(color), 0});
    return emf.records();
}

QByteArray fontObject(const QString &face, const QFont &font, double em, double width, double degrees)
{
    constexpr int recordSize = 332;
    constexpr quint8 western = 0, japanese = 128;
    constexpr quint8 fixedPitch = 1, variablePitch = 2, roman = 0x10, swiss = 0x20;
    const qint32 turn = qint32(std::lround(degrees * 10));
    // The kind of face lets other machines find their own counterpart of a Japanese one.
    const QString original = documentFace(face);
    const bool isJapanese = original != face || std::ranges::any_of(face, [](QChar c) { return c.unicode() > 0x2E80; });
    const quint8 kind = (original.contains(u'Ｐ') ? variablePitch : fixedPitch) |
                        (original.contains(u"明朝") ? roman : swiss);
    EmfWriter emf;
    emf.begin(Emr::ExtCreateFont);
    emf.put(quint32(0)).put(qint32(-std::lround(em))).put(qint32(std::lround(width)));
    emf.put(turn).put(turn).put(qint32(font.weight() >= QFont::DemiBold ? 700 : 400));
    emf.put(quint8(font.italic())).put(quint8(0)).put(quint8(0)).put(isJapanese ? japanese : western);
    emf.put(quint8(0)).put(quint8(0)).put(quint8(0)).put(isJapanese ? kind : quint8(0));
    for (const QChar c : face.left(31))
        emf.put(quint16(c.unicode()));
    emf.put(QByteArray(qsizetype(recordSize - emf.size()), '\0'));
    emf.end();
    return emf.records();
}

QByteArray numbered(QByteArray object, int handle)
{
    qToLittleEndian(quint32(handle), object.data() + 8);
    return object;
}

// Plain polygons and lines have records of their own, which other programs can edit.
void writeFigure(EmfWriter &emf, const QPainterPath &path, Emr paint)
{
    const int count = path.elementCount();
    const bool closed = count > 3 && QPointF(path.elementAt(0)) == QPointF(path.elementAt(count - 1));
    const bool fills = paint != Emr::StrokePath;
    bool simple = fills ? count > 2 && (closed || paint == Emr::FillPath) : count > 1 && !closed;
    for (int i = 1; i < count && simple; ++i)
        simple = path.elementAt(i).isLineTo();
    if (!simple) {
        emf.path(path);
        emf.begin(paint);
        emf.putBounds();
        emf.end();
        return;
    }
    const int points = closed ? count - 1 : count;
    emf.begin(fills ? Emr::Polygon : Emr::Polyline);
    emf.putBounds().put(quint32(points));
    for (int i = 0; i < points; ++i)
        emf.put(qint32(std::lround(path.elementAt(i).x))).put(qint32(std::lround(path.elementAt(i).y)));
    emf.end();
}

QImage reduced(const QImage &image, QSizeF units)
{
    const double most = pictureDpi / unitsPerInch;
    const QSize size(std::clamp(int(std::ceil(std::abs(units.width()) * most)), 1, largestPicture),
                     std::clamp(int(std::ceil(std::abs(units.height()) * most)), 1, largestPicture));
    if (image.width() <= size.width() && image.height() <= size.height())
        return image;
    return image.scaled(size.boundedTo(image.size()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

bool isOpaque(const QImage &image)
{
    if (!image.hasAlphaChannel())
        return true;
    const QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
    for (int y = 0; y < alpha.height(); ++y) {
        const uchar *line = alpha.constScanLine(y);
        if (std::any_of(line, line + alpha.width(), [](uchar a) { return a != 255; }))
            return false;
    }
    return true;
}

// The face that really has the characters: a text may fall back to one behind the first.
QString faceFor(const QFont &font, const QString &text)
{
    const auto seen = std::ranges::find_if(text, [](QChar c) { return !c.isSpace() && !c.isSurrogate(); });
    const QStringList families = font.families().isEmpty() ? QStringList{font.family()} : font.families();
    if (seen != text.end()) {
        for (const QString &family : families) {
            if (QRawFont::fromFont(substitutedFont(family, 16)).supportsCharacter(*seen))
                return family;
        }
    }
    return families.first();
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
    return true;
}

QByteArray RecordingEngine::finish(QSizeF frame)
{
    return m_emf.finish(QRectF(QPointF(), frame), 10, FontHandle);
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
        if (state.clipOperation() != Qt::IntersectClip)
            m_clips.clear();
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
    m_emf.record(Emr::ExtSelectClipRgn, {0, replace});
    if (!m_clipEnabled)
        return;
    for (const QPainterPath &clip : m_clips) {
        const QRectF box = clip.boundingRect();
        QPainterPath rect;
        rect.addRect(box);
        if (clip == rect) {
            m_emf.begin(Emr::IntersectClipRect);
            m_emf.put(box);
            m_emf.end();
        } else {
            setFillRule(clip.fillRule());
            m_emf.path(clip);
            m_emf.record(Emr::SelectClipPath, {both});
        }
    }
}

void RecordingEngine::setFillRule(Qt::FillRule rule)
{
    if (m_fillRule != rule)
        m_emf.record(Emr::SetPolyFillMode, {rule == Qt::WindingFill ? 2u : 1u});
    m_fillRule = rule;
}

void RecordingEngine::use(Handle handle, const QByteArray &object)
{
    if (m_used[handle] == object)
        return;
    constexpr quint32 none[] = {0, stockObjects + 8, stockObjects + 5, stockObjects + 13};
    if (!m_used[handle].isEmpty()) {
        m_emf.record(Emr::SelectObject, {none[handle]});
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
    use(PenHandle, pen);
    use(BrushHandle, brush);
    if (paint != Emr::StrokePath)
        setFillRule(outline.fillRule());
    writeFigure(m_emf, outline, paint);
}

void RecordingEngine::transparent(double opacity, const QColor &color, const QPainterPath &outline,
                                  const EmfWriter &drawing)
{
    QColor half = color;
    half.setAlphaF(float(opacity));
    QImage pixels(2, 2, QImage::Format_ARGB32);
    pixels.fill(half);
    EmfWriter plain;
    plain.record(Emr::SaveDc);
    plain.record(Emr::SetPolyFillMode, {outline.fillRule() == Qt::WindingFill ? 2u : 1u});
    plain.path(outline);
    plain.record(Emr::SelectClipPath, {1});
    plain.blend(outline.boundingRect(), pixels, 1);
    plain.record(Emr::RestoreDc, {quint32(-1)});

    m_emf.begin(Emr::Comment);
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
    applyClip();
    const QPainterPath outline = m_transform.map(path);
    const auto isPlain = [this](Qt::BrushStyle style, const QColor &color) {
        return style == Qt::SolidPattern && color.alphaF() * m_opacity > 0.998;
    };
    if (m_pen.style() != Qt::NoPen && isPlain(m_brush.style(), m_brush.color()) &&
        isPlain(m_pen.brush().style(), m_pen.color()) && (m_pen.isCosmetic() || isSimilar(m_transform))) {
        figure(outline, Emr::StrokeAndFillPath, penObject(m_pen, penWidth()), brushObject(m_brush.color()));
        return;
    }
    if (m_brush.style() != Qt::NoBrush)
        fill(outline);
    stroke(path);
}

void RecordingEngine::fill(const QPainterPath &outline)
{
    if (m_brush.style() != Qt::SolidPattern) {
        fillWithPicture(outline);
        return;
    }
    const double opacity = m_brush.color().alphaF() * m_opacity;
    const QByteArray brush = brushObject(m_brush.color());
    if (opacity > 0.998) {
        figure(outline, Emr::FillPath, {}, brush);
    } else if (opacity > 0) {
        EmfWriter drawing;
        drawing.record(Emr::SaveDc);
        drawing.appendRecord(numbered(brush, TransparentHandle));
        drawing.record(Emr::SelectObject, {TransparentHandle});
        drawing.record(Emr::SelectObject, {stockObjects + 8});
        drawing.record(Emr::SetPolyFillMode, {outline.fillRule() == Qt::WindingFill ? 2u : 1u});
        writeFigure(drawing, outline, Emr::FillPath);
        drawing.record(Emr::RestoreDc, {quint32(-1)});
        drawing.record(Emr::DeleteObject, {TransparentHandle});
        transparent(opacity, m_brush.color(), outline, drawing);
    }
}

// In units of the records; 0 for the thinnest line that a device can draw.
double RecordingEngine::penWidth() const
{
    if (m_pen.isCosmetic() || m_pen.widthF() == 0)
        return m_pen.widthF() <= 1 ? 0 : m_pen.widthF() * hairline;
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
        m_brush = brush;
        return;
    }
    const QPainterPath line = m_transform.map(path);
    const QByteArray pen = penObject(m_pen, penWidth());
    if (opacity > 0.998) {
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
    const double scale = std::min(dpi / unitsPerInch, largestPicture / std::max(box.width(), box.height()));
    QImage image(std::max(1, int(std::ceil(box.width() * scale))), std::max(1, int(std::ceil(box.height() * scale))),
                 QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.setTransform(m_transform * QTransform::fromTranslate(-box.x(), -box.y()) *
                         QTransform::fromScale(image.width() / box.width(), image.height() / box.height()));
    painter.setBrushOrigin(m_brushOrigin);
    if (const QGradient *gradient = m_brush.gradient();
        gradient && gradient->coordinateMode() != QGradient::LogicalMode) {
        painter.resetTransform(); // counts in parts of the figure
        painter.fillRect(image.rect(), m_brush);
    } else {
        painter.fillRect(painter.transform().inverted().mapRect(QRectF(image.rect())), m_brush);
    }
    painter.end();

    m_emf.record(Emr::SaveDc);
    m_emf.record(Emr::SetPolyFillMode, {outline.fillRule() == Qt::WindingFill ? 2u : 1u});
    m_emf.path(outline);
    m_emf.record(Emr::SelectClipPath, {1});
    picture(box, image);
    m_emf.record(Emr::RestoreDc, {quint32(-1)});
}

void RecordingEngine::picture(const QRectF &target, const QImage &image)
{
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
    const QRect part = source.toAlignedRect() & image.rect();
    if (part.isEmpty() || target.isEmpty())
        return;
    const QImage whole = part == image.rect() ? image : image.copy(part);
    if (m_transform.type() <= QTransform::TxScale) {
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
    painter.drawImage(target, reduced(whole, target.size() * scaleOf(m_transform)));
    painter.end();
    picture(box, turned);
}

void RecordingEngine::drawTextItem(const QPointF &at, const QTextItem &item)
{
    const QString text = item.text();
    if (text.isEmpty() || m_pen.style() == Qt::NoPen)
        return;
    applyClip();
    const QFont font = item.font();
    const double pixels = font.pixelSize() > 0 ? font.pixelSize() : font.pointSizeF() * unitsPerInch / 72;

    // Letters that lean or are turned over have no record: they become areas.
    const QPointF across(m_transform.m11(), m_transform.m12()), down(m_transform.m21(), m_transform.m22());
    const double wide = std::hypot(across.x(), across.y()), high = std::hypot(down.x(), down.y());
    const bool upright = std::abs(QPointF::dotProduct(across, down)) < 1e-3 * wide * high &&
                         m_transform.determinant() > 0;
    const double opacity = m_pen.color().alphaF() * m_opacity;
    const auto outlines = [&] {
        QPainterPath path;
        path.setFillRule(Qt::WindingFill);
        path.addText(at, font, text);
        return m_transform.map(path);
    };
    if (!upright) {
        const QBrush brush = std::exchange(m_brush, m_pen.brush());
        fill(outlines());
        m_brush = brush;
        return;
    }

    const QString face = faceFor(font, text);
    const double em = pixels * high;
    const bool isStretched = std::abs(wide / high - 1) > 0.01;
    const QByteArray object = fontObject(face, font, em, isStretched ? averageWidthOf(face) * pixels * wide : 0,
                                         -std::atan2(across.y(), across.x()) * 180 / M_PI);
    QTextLayout layout(text, font);
    layout.beginLayout();
    const QTextLine line = layout.createLine();
    layout.endLayout();

    EmfWriter drawing;
    constexpr quint32 textAt = 76;
    const quint32 length = quint32(text.size()), spacingAt = (textAt + 2 * length + 3) / 4 * 4;
    const QPointF start = m_transform.map(at);
    drawing.begin(Emr::ExtTextOutW);
    drawing.putBounds().put(quint32(2)).put(1.0f).put(1.0f);
    drawing.put(qint32(std::lround(start.x()))).put(qint32(std::lround(start.y())));
    drawing.put(length).put(textAt).put(quint32(0)).putBounds().put(spacingAt);
    for (const QChar c : text)
        drawing.put(quint16(c.unicode()));
    drawing.put(QByteArray(qsizetype(spacingAt - drawing.size()), '\0'));
    qint32 last = 0;
    for (int i = 1; i <= text.size(); ++i) { // from whole place to whole place, so that no error adds up
        const qint32 place = qint32(std::lround(line.cursorToX(i) * wide));
        drawing.put(std::max(0, place - last));
        last = place;
    }
    drawing.end();

    use(FontHandle, object);
    if (m_textColor != m_pen.color()) {
        m_textColor = m_pen.color();
        m_emf.record(Emr::SetTextColor, {bgrOf(m_textColor)});
    }
    if (opacity > 0.998)
        m_emf.append(drawing);
    else if (opacity > 0)
        transparent(opacity, m_pen.color(), outlines(), drawing);
}
