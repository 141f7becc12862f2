/*
 * Draws the figures, texts and pictures of a metafile with a QPainter. Each of these calls first
 * runs apply(), which carries over what the flags in changes name: the clip, the transformation,
 * then pen and brush, and last the opacity. The painter's own transformation and opacity are kept
 * from the start and combined with those of the drawing. One saved painter state stays open from
 * constructor to destructor, and applyClip() goes back to it.
 */
#include "platform/metafile/Hatching.h"
#include "platform/metafile/PictureCache.h"
#include "platform/metafile/Sinks.h"

#include <QPaintEngine>
#include <QPainter>

#include <algorithm>
#include <cmath>

namespace {

constexpr double hairlineMm = 0.1; // where pixels are too fine to be seen

// The factor for lengths, averaged over both directions: a scale of 4 across and 1 down gives 2.
double scaleOf(const QTransform &t)
{
    return std::sqrt(std::abs(t.determinant()));
}

bool isDrawable(const QTransform &t)
{
    return std::isfinite(t.determinant()) && t.determinant() != 0 && std::isfinite(t.dx()) && std::isfinite(t.dy());
}

bool isRect(const QPainterPath &path, QRectF *rect)
{
    if (path.elementCount() != 5)
        return false;
    const QRectF box = path.boundingRect();
    for (int i = 0; i < 5; ++i) {
        const QPointF p = path.elementAt(i);
        if ((p.x() != box.left() && p.x() != box.right()) || (p.y() != box.top() && p.y() != box.bottom()) ||
            path.elementAt(i).isCurveTo())
            return false;
    }
    *rect = box;
    // Opposite corners must differ in both directions, which rules out a path that runs to and fro
    // along one side.
    return path.elementAt(0).x != path.elementAt(2).x && path.elementAt(0).y != path.elementAt(2).y;
}

} // namespace

PainterSink::PainterSink(QPainter &painter, double thinnestLine)
    : m_painter(painter), m_base(painter.transform()), m_baseOpacity(painter.opacity()), m_thinnestLine(thinnestLine)
{
    const QPaintEngine *engine = painter.paintEngine();
    m_isScreen = engine && engine->type() != QPaintEngine::Pdf && engine->type() != QPaintEngine::Picture;
    const int dpi = painter.device() ? painter.device()->logicalDpiX() : 96;
    // Width 0 gives the thinnest line a screen can show. On paper it could vanish, so there it is
    // 0.1 mm: about 4.7 dots at 1200 dpi.
    m_hairline = std::max(m_isScreen ? 0 : hairlineMm / 25.4 * dpi, thinnestLine);
    m_painter.save();
    beginFrame();
}

PainterSink::~PainterSink()
{
    m_painter.restore();
}

void PainterSink::beginFrame()
{
    m_painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    m_opacity = 1;
    // Equal to no type of shape, so the next setStyle() sets pen and brush anew.
    m_type = -1;
}

void PainterSink::applyClip(const GdiState &state)
{
    // Clips can be narrowed but not widened again, so each change starts from the saved state. The
    // caller's own clip is part of that state and stays in force.
    m_painter.restore();
    m_painter.save();
    beginFrame();
    m_painter.setTransform(m_base);
    for (const QPainterPath &area : state.clips) {
        if (QRectF rect; isRect(area, &rect))
            m_painter.setClipRect(rect, Qt::IntersectClip);
        else
            m_painter.setClipPath(area, Qt::IntersectClip);
    }
    // restore() also took back transformation, pen and brush, so everything but the clip has to be
    // set again.
    changes = EverythingChanged & ~ClipChanged;
}

void PainterSink::apply(const GdiState &state)
{
    if (changes & ClipChanged)
        applyClip(state);
    if (changes & TransformChanged)
        m_painter.setTransform(state.toTarget * m_base);
    // The least width of a line depends on the scale, so a new transformation needs a new pen.
    // penFor() reads the painter's transformation, which must therefore be set before.
    if (changes & (PenChanged | TransformChanged)) {
        m_pen = penFor(state);
        m_type = -1;
    }
    if (changes & BrushChanged) {
        m_brush = state.brush;
        m_type = -1;
    }
    changes = 0;
    constexpr int mixed = 9;
    // Mode 9 mixes with the ground, which half the opacity imitates: 0.8 becomes 0.4.
    if (const double wanted = state.rasterMode == mixed ? opacity / 2 : opacity; wanted != m_opacity) {
        m_opacity = wanted;
        m_painter.setOpacity(m_baseOpacity * wanted);
    }
}

QPen PainterSink::penFor(const GdiState &state) const
{
    QPen pen = state.pen.pen;
    if (pen.style() == Qt::NoPen)
        return pen;
    // These modes draw black or white whatever the colour is; setStyle() does the same for
    // brushes.
    if (state.rasterMode == 1 || state.rasterMode == 16)
        pen.setColor(state.rasterMode == 1 ? Qt::black : Qt::white);
    if (pen.isCosmetic())
        pen.setWidthF(m_hairline);
    else if (m_thinnestLine > 0)
        pen.setWidthF(std::max(pen.widthF(), m_thinnestLine / scaleOf(m_painter.deviceTransform())));
    if (pen.style() != Qt::SolidLine) {
        // Dashes finer than the device's pixels only cost time.
        const double pixels = scaleOf(m_painter.deviceTransform()) * (pen.isCosmetic() ? 0 : pen.widthF());
        const QList<qreal> pattern = pen.dashPattern();
        double length = 0;
        for (const qreal entry : pattern)
            length += entry;
        // Patterns count in pen widths. Dashes of 4 and 2 with a pen of 0.05 pixels repeat every
        // 0.3 pixels and become a solid line.
        if (length * (pen.isCosmetic() ? 1 : pixels) < 0.5)
            pen.setStyle(Qt::SolidLine);
    }
    return pen;
}

void PainterSink::setStyle(MetaShape::Type type, const GdiState &state)
{
    // Holds only after apply(), which resets the type when pen or brush have changed.
    if (m_type == type)
        return;
    m_type = type;
    m_painter.setPen(type == MetaShape::FillOnly ? QPen(Qt::NoPen) : m_pen);
    if (type == MetaShape::LineOnly)
        m_painter.setBrush(Qt::NoBrush);
    else if (state.rasterMode == 1 || state.rasterMode == 16)
        m_painter.setBrush(m_brush.style() == Qt::NoBrush ? m_brush
                                                          : QBrush(state.rasterMode == 1 ? Qt::black : Qt::white));
    else
        m_painter.setBrush(m_brush);
}

void PainterSink::figure(const QPainterPath &path, MetaShape::Type type, const GdiState &state, bool)
{
    // Leaves before apply(), so pending changes wait for the next figure that can be drawn.
    if (!isDrawable(state.toTarget))
        return;
    apply(state);
    if (type != MetaShape::LineOnly && (isHatched(m_brush) || m_brush.style() == Qt::TexturePattern)) {
        fillPattern(path, state);
        if (type == MetaShape::FillOnly)
            return;
        type = MetaShape::LineOnly;
    }
    setStyle(type, state);
    m_painter.drawPath(path);
}

// Patterns keep their size on paper, whatever the units of the drawing are.
void PainterSink::fillPattern(const QPainterPath &path, const GdiState &state)
{
    const QPainterPath area = state.toTarget.map(path);
    const double unit = state.unitInTarget;
    m_painter.save();
    m_painter.setTransform(m_base);
    if (m_brush.style() == Qt::TexturePattern) {
        QBrush brush = m_brush;
        const double pixel = hatchDistance / 8 * unit;
        brush.setTransform(QTransform::fromScale(pixel, pixel));
        m_painter.fillPath(area, brush);
    } else {
        if (state.opaqueBackground)
            m_painter.fillPath(area, state.backColor);
        // The lines cover the whole bounding box of the area and are cut to its shape here.
        m_painter.setClipPath(area, Qt::IntersectClip);
        m_painter.strokePath(hatchLines(area.boundingRect(), m_brush.style(), hatchDistance * unit),
                             QPen(m_brush.color(), hatchDistance / 8 * unit));
    }
    m_painter.restore();
}

void PainterSink::text(const MetaText &text, const GdiState &state)
{
    if (!isDrawable(text.toTarget))
        return;
    apply(state);
    const QTransform place = text.toTarget * m_base;
    m_painter.setTransform(place);
    m_painter.setPen(text.color);
    m_painter.setFont(text.font);
    // The system's pictures of letters cannot be stretched without limit (from 600 pixels on, flat ones end the
    // program), and reduced ones that it made bold are too heavy.
    constexpr double largestLetter = 300;
    const QTransform t = m_painter.deviceTransform();
    // The longer axis counts, since a letter may be stretched in one direction only.
    const double stretched = std::max(std::hypot(t.m11(), t.m12()), std::hypot(t.m21(), t.m22()));
    const bool asOutlines = m_isScreen && (text.font.bold() || stretched * text.font.pixelSize() > largestLetter);
    for (const MetaText::Piece &piece : text.pieces) {
        if (piece.turned)
            m_painter.setTransform(text.turnOf(piece) * place);
        if (asOutlines) {
            QPainterPath outlines;
            // Strokes of a letter may overlap; the odd-even rule would leave holes there.
            outlines.setFillRule(Qt::WindingFill);
            outlines.addText(piece.at, text.font, piece.text);
            m_painter.fillPath(outlines, text.color);
        } else {
            m_painter.drawText(piece.at, piece.text);
        }
        if (piece.turned)
            m_painter.setTransform(place);
    }
    // This also makes apply() renew the pen, which now has the colour of the text.
    changes |= TransformChanged;
}

void PainterSink::picture(const MetaPicture &picture, const GdiState &state)
{
    if (!isDrawable(picture.toTarget))
        return;
    apply(state);
    m_painter.setTransform(picture.toTarget * m_base);
    changes |= TransformChanged;

    QImage image = picture.image;
    QRectF source = picture.source;
    if (m_isScreen) {
        // Painters look at four pixels only: what is shown much smaller is reduced first.
        const QTransform t = m_painter.deviceTransform();
        // The picture fills the unit square, so the lengths of the two axes are its size in
        // pixels. A source 1000 wide shown at 400 is reduced, as 800 is less than 1000.
        const double width = std::hypot(t.m11(), t.m12()), height = std::hypot(t.m21(), t.m22());
        if (width * 2 < source.width() || height * 2 < source.height()) {
            const QSize size(std::clamp(int(std::ceil(width)), 1, image.width()),
                             std::clamp(int(std::ceil(height)), 1, image.height()));
            const QRect part = source.toAlignedRect();
            // The part belongs to the key, so two cuts from one image at the same size stay apart.
            const size_t partKey = qHashMulti(0, part.x(), part.y(), part.width(), part.height());
            image = PictureCache::get({quint64(image.cacheKey()), partKey, 0, size}, [&] {
                return picture.image.copy(part).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
            });
            // The reduced image holds just the wanted part, so the old source rectangle no longer
            // fits it.
            source = image.rect();
        }
    }
    m_painter.drawImage(QRectF(0, 0, 1, 1), image, source);
}
