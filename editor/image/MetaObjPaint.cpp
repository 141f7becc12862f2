/*
 * Paints a drawing with its shadow, fill and outline, and records it again as a metafile for
 * export. DrawContent chooses between three ways: pixels with effects, a kept picture for large
 * drawings on the screen, or the records themselves, which also serve when one of the others
 * yields nothing. Kept pictures are shared by all objects and found by drawing, colours, look,
 * place and size. The helpers change the transform and clip of the painter and leave them so,
 * which is why their callers hold a PainterState.
 */
#include "editor/drawobj/OutlinePainter.h"
#include "editor/image/DrawImage.h"
#include "editor/image/MetaObj.h"

#include <QCoreApplication>
#include <QThread>

#include <algorithm>

// How drawings come onto the screen and into files.

namespace {

// Where the device begins, in pixels of the window that it is part of.
QPointF cornerOf(const QPainter &painter)
{
    // The device transform contains the offset of the device and the plain one does not, so their
    // difference is that offset: with 50 and 10 at a pixel ratio of 1, the device begins at 40.
    return painter.deviceTransform().map(QPointF()) -
           painter.transform().map(QPointF()) * painter.device()->devicePixelRatioF();
}

QRect pixelsOf(const QPainter &painter)
{
    return QRectF(cornerOf(painter), QSizeF(painter.window().size()) * painter.device()->devicePixelRatioF())
        .toAlignedRect();
}

// On whole pixels a picture stays sharp.
void drawOnPixels(QPainter &painter, QPoint corner, const QImage &picture)
{
    // The new transform replaces the old one and makes one unit one pixel of the device. The
    // offset is subtracted because the painter adds it again.
    const QPointF at = corner - cornerOf(painter);
    const double pixel = 1 / painter.device()->devicePixelRatioF();
    painter.setTransform(QTransform::fromScale(pixel, pixel));
    painter.drawImage(at, picture);
}

} // namespace

void CMetaObj::Draw(DrawContext &context) const
{
    if (!IsLoaded())
        return CImageBalloon::Draw(context);
    if (!IsShown())
        return;
    const OutlineLook look = GetOutlineLook();
    // Painted from back to front: shadow, fill, drawing, outline. Without a fill one can see
    // through the box, so the lines of the drawing throw a shadow themselves.
    DrawShadow(context, look);
    if (HasShadow() && !IsFillOn())
        DrawContentShadow(context);
    PaintFill(context, look);
    DrawContent(context);
    DrawOutlineStroke(context, look);
}

void CMetaObj::PlaceContent(QPainter &painter) const
{
    painter.setTransform(TransformOfPicture(*this), true);
    if (!IsCropped())
        return;
    // Lines on an edge where nothing was taken off keep their full width.
    const QRectF seen = GetPositionRef().normalized().toRectF(), whole = GetWholeRect();
    constexpr double near = 1, lines = 20;
    // With a whole from 0 to 1000 and 0 to 600 seen, the clip opens to -20 on the left and stays
    // at 600 on the right. It is set after the transform, so it turns with the drawing.
    painter.setClipRect(seen.adjusted(seen.left() - whole.left() < near ? -lines : 0,
                                      seen.top() - whole.top() < near ? -lines : 0,
                                      whole.right() - seen.right() < near ? lines : 0,
                                      whole.bottom() - seen.bottom() < near ? lines : 0),
                        Qt::IntersectClip);
}

void CMetaObj::DrawContent(DrawContext &context) const
{
    const PainterState state(context.painter);
    QPainter &painter = context.painter;
    painter.setOpacity(painter.opacity() * OpacityOf(GetTransparency()));
    PlaceContent(painter);
    const QRectF whole = GetWholeRect();
    // Effects work on pixels. When all are off, or no picture comes of it, the drawing is painted
    // as usual.
    if (std::ranges::any_of(GetEffectList(), [](const auto &effect) { return !effect->off; })) {
        if (const QImage picture = GetShownPixels(context, GetEffectSource()); !picture.isNull()) {
            painter.setRenderHint(QPainter::SmoothPixmapTransform);
            painter.drawImage(whole, picture);
            return;
        }
    }
    constexpr int quicklyDrawn = 300'000; // bytes
    // Only on the screen: elsewhere the drawing keeps its lines at any size.
    if (context.OnScreen() && GetDrawing().emf().size() > quicklyDrawn && DrawScreenPicture(context))
        return;
    m_drawing.Render(painter, whole, context.ThinnestLine());
}

// Large drawings take longer than the screen waits while it scrolls: a picture is kept, of what is seen of them when
// all would be too large.
bool CMetaObj::DrawScreenPicture(DrawContext &context) const
{
    QPainter &painter = context.painter;
    const QRectF whole = GetWholeRect();
    const QTransform device = painter.deviceTransform();
    constexpr int longest = 4000; // pixels
    const QSize shown = (whole.size() * context.PixelsPerUnit()).toSize().expandedTo({1, 1});
    const bool fits = std::max(shown.width(), shown.height()) <= longest;
    if (!fits && context.fullQuality) {
        // Just the visible pixels are painted, so the picture is no larger than the window,
        // however far one has zoomed in.
        const QRect seen = device.mapRect(whole).toAlignedRect() & pixelsOf(painter);
        // Nothing of it is visible. That counts as done, or the caller would render the whole
        // drawing for nothing.
        if (seen.isEmpty())
            return true;
        // Moves the first visible pixel to 0, 0 of the picture. As the place is compared too, a
        // view that has moved gets a new picture.
        const QTransform place = device * QTransform::fromTranslate(-seen.left(), -seen.top());
        const QImage part = GetScreenPicture({.size = seen.size(), .place = place}, [&](QPainter &screen) {
            screen.setTransform(place);
            m_drawing.Render(screen, whole, context.ThinnestLine());
        });
        drawOnPixels(painter, seen.topLeft(), part);
        return !part.isNull();
    }

    // For quick drawing a picture that is too large is reduced: 8000 by 2000 becomes 4000 by 1000
    // and is stretched below.
    const QSize size = fits ? shown : shown.scaled(longest, longest, Qt::KeepAspectRatio).expandedTo({1, 1});
    const QImage picture = GetScreenPicture(
        {.size = size, .canBeCoarser = !context.fullQuality},
        [&](QPainter &screen) { m_drawing.Render(screen, screen.window(), context.ThinnestLine()); });
    // Pixel for pixel only when nothing is turned or mirrored and the size is exactly the shown
    // one. A coarser picture from the list has another size and has to be stretched.
    if (device.type() <= QTransform::TxScale && device.m11() > 0 && device.m22() > 0 && picture.size() == shown) {
        drawOnPixels(painter, device.map(whole.topLeft()).toPoint(), picture);
    } else {
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(whole, picture);
    }
    return !picture.isNull();
}

CImageFile CMetaObj::GetEffectSource() const
{
    // Made again only when the drawing or one of its colours has changed.
    if (!IsLoaded() || (m_raster.drawing == GetDrawing().id() && m_raster.colors == GetColors()))
        return IsLoaded() ? m_raster.file : CImageFile();
    constexpr int shortest = 2000, longest = 6000; // of the longer side
    const QSizeF natural = m_drawing.GetExtents() * unitsPerMm;
    const double side = std::max({natural.width(), natural.height(), 1.0});
    // One pixel for each 0.1 mm, within the limits: a drawing of 100 by 50 mm would have 1000 by
    // 500 pixels and gets 2000 by 1000. The least side of 1 avoids a division by zero.
    const QSize size = (natural * (std::clamp<double>(side, shortest, longest) / side)).toSize().expandedTo({1, 1});
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    constexpr double thinnestMm = 0.3; // zoomed out, thinner lines would turn pale
    // Converted to pixels of this picture: 0.3 mm on 2000 pixels for 100 mm are 6 pixels.
    m_drawing.Render(painter, image.rect(), thinnestMm * size.width() / m_drawing.GetExtents().width());
    painter.end();
    // Marked before encoding, so a picture that cannot be encoded is not tried again for the same
    // drawing and colours.
    m_raster = {GetDrawing().id(), GetColors(), {}};
    if (const Result<QByteArray> bytes = picture::encode(image, PictureKind::Png))
        (void)m_raster.file.SetFromData(*bytes);
    return m_raster.file;
}

// The last ones are kept, also for copies of the object.
QImage CMetaObj::GetScreenPicture(const ScreenPicture &wanted, const std::function<void(QPainter &)> &paint) const
{
    struct Kept
    {
        quint64 drawing = 0;
        CMetaColorList colors;
        ScreenPicture shown;
        QImage image;
    };
    static QList<Kept> kept; // boards are drawn on the screen by the main thread alone
    // The list has no lock. Other threads neither look into it nor add to it, and paint their
    // picture each time.
    const bool keeps = QThread::currentThread() == QCoreApplication::instance()->thread();
    const auto find = [&](auto isLargeEnough) {
        return std::ranges::find_if(kept, [&](const Kept &one) {
            return one.drawing == GetDrawing().id() && one.shown.look == wanted.look &&
                   one.shown.place == wanted.place && isLargeEnough(one.shown.size) && one.colors == GetColors();
        });
    };
    if (keeps) {
        // The exact size is preferred. For a moment half the width is enough: where 1000 pixels
        // are wanted, a kept picture of 500 will do.
        auto found = find([&](QSize size) { return size == wanted.size; });
        if (found == kept.end() && wanted.canBeCoarser)
            found = find([&](QSize size) { return 2 * size.width() >= wanted.size.width(); });
        if (found != kept.end()) {
            // The picture just used moves to the front, since the oldest at the end are dropped
            // first.
            std::rotate(kept.begin(), found, found + 1);
            return kept.first().image;
        }
    }
    QImage image(wanted.size, QImage::Format_ARGB32_Premultiplied);
    // A size for which no image can be made gives an empty result, and DrawScreenPicture then
    // reports that nothing was drawn.
    if (image.isNull())
        return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    paint(painter);
    painter.end();
    if (keeps) {
        constexpr qsizetype most = 256 << 20; // bytes
        kept.prepend({GetDrawing().id(), GetColors(), wanted, image});
        qsizetype bytes = 0;
        // The sum runs from the newest to the oldest: of three pictures of 100 MB each, the third
        // passes the limit and goes. The new picture is returned even if it is too large to be
        // kept.
        kept.removeIf([&](const Kept &one) { return (bytes += one.image.sizeInBytes()) > most; });
    }
    return image;
}

// Every line and area throws its own, not the box around them. Soft ones are pictures, which are kept on the screen.
void CMetaObj::DrawContentShadow(DrawContext &context) const
{
    const CShadowData &shadow = GetStyle().shadow;
    if (shadow.transparency >= 100 || (shadow.style == ShadowKind::Cast && shadow.height == 0))
        return;
    const PainterState state(context.painter);
    QPainter &painter = context.painter;
    // Set before PlaceContent, so the drawing is turned first and its shadow falls from there,
    // measured from the lower edge of the turned outline.
    painter.setTransform(ShadowTransform(shadow, GetOutlineBounds().bottom()), true);
    painter.setOpacity(painter.opacity() * OpacityOf(shadow.transparency));
    PlaceContent(painter);
    const QRectF whole = GetWholeRect();
    const QColor color = fromColorRef(shadow.color);
    const auto paint = [&](QPainter &on, const QRectF &place) {
        GetDrawing().visit(place, nullptr, [&](const MetaShape &shape) {
            // An image throws the shadow of its outline, as a filled area does, whatever its
            // pixels show.
            if (!shape.image.isNull() || shape.brush.style() != Qt::NoBrush)
                on.fillPath(shape.path, color);
            if (shape.pen.style() == Qt::NoPen)
                return;
            QPen pen = shape.pen;
            pen.setColor(color);
            // At least one unit wide, or the shadow of the thinnest lines would hardly be seen.
            pen.setWidthF(std::max(pen.widthF(), 1.0));
            on.strokePath(shape.path, pen);
        });
    };
    // A hard shadow needs no picture and keeps its sharp lines in files.
    if (shadow.blur <= 0)
        return paint(painter, whole);

    constexpr double softest = 30; // 3 mm on either side of a line
    const double edge = std::max(1.0, softest * std::min(shadow.blur, 100) / 100);
    // Room for the soft edge on all sides: blur 50 gives an edge of 15, so a drawing of 1000 by
    // 400 needs 1030 by 430 and becomes a picture of 137 by 57 pixels.
    const QRectF room = whole.adjusted(-edge, -edge, edge, edge);
    // Reduced until the edge is one pixel wide, and enlarged again by the painter.
    constexpr double longest = 3000;
    const double fine = std::min({2 / edge, longest / room.width(), longest / room.height()});
    const QSize size = (room.size() * fine).toSize().expandedTo({1, 1});
    // Colour and blur tell the shadows of one drawing apart. The last bit keeps them from 0, the
    // look of the drawing itself.
    const quint64 look = quint64(shadow.color) << 16 | quint64(shadow.blur) << 1 | 1;
    const QImage picture = GetScreenPicture({.size = size, .look = look}, [&](QPainter &soft) {
        // Computed from the rounded size, so that the room fills the picture exactly.
        soft.scale(size.width() / room.width(), size.height() / room.height());
        soft.translate(-room.topLeft());
        paint(soft, whole);
    });
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(room, picture);
}

// Recorded anew only where that shows: the drawing's own records say more than painting them tells.
Metafile CMetaObj::RecordDrawing() const
{
    const QRectF whole = GetWholeRect();
    const QSizeF grown = whole.size() - m_drawing.GetExtents() * unitsPerMm;
    const bool isRecoloured = std::ranges::any_of(
        GetColors(), [](const CMetaColor &color) { return color.replacement != color.source; });
    // Without new colours or a shadow, and within one unit of its natural size, the drawing is
    // passed on unchanged.
    if (!isRecoloured && !HasShadow() && std::abs(grown.width()) <= 1 && std::abs(grown.height()) <= 1)
        return GetDrawing();
    // A helper with the same drawing and shadow in the whole, uncropped place. It has no turn,
    // crop or mirrors, so PlaceContent adds none of them to the record.
    CMetaObj upright(Rect::around(whole), GetDocument());
    upright.m_drawing = m_drawing;
    upright.SetShadow(GetStyle().shadow);
    MetafileRecorder recorder(whole.size() / unitsPerMm);
    QPainter painter(&recorder);
    painter.scale(10, 10); // the recorder counts in 0.01 mm
    painter.translate(-whole.topLeft());
    painter.setClipRect(whole.adjusted(0, 0, 1, 1));
    // The purpose keeps DrawContent from putting a screen picture in place of the lines.
    DrawContext context(painter, DrawContext::Purpose::Export);
    if (HasShadow())
        upright.DrawContentShadow(context);
    upright.DrawContent(context);
    // The painter has to be finished before the recorder closes the record.
    painter.end();
    return recorder.finish();
}
