/*
 * Lays a frame and its fill over a photograph, strip by strip in parallel. For each strip, frontOf
 * starts with the fill, adds the frame's colours or relief if the style asks for them, and cuts it
 * to what the frame covers; framed then blends it into the photograph's own rows. All drawing uses
 * coordinates of the whole photograph, so that patterns and edges meet between strips.
 */
#include "imaging/filters/PhotoFrame.h"

#include "imaging/Parallel.h"
#include "imaging/filters/FrameParts.h"
#include "imaging/filters/Underlay.h"

#include <QPainter>

namespace {

// So many rows of it, from `top` on, of a photograph with that size.
struct Strip
{
    QSize photo;
    int top, height;

    QImage blank(QImage::Format format, const QColor &color) const
    {
        QImage image(photo.width(), height, format);
        image.fill(color);
        return image;
    }
    // In a strip with top 64, row 70 of the photograph is drawn at row 6.
    void moveTo(QPainter &painter) const { painter.translate(0, -top); }
};

QImage fillOf(const PhotoFrame &frame, const Strip &strip)
{
    const QSize size = strip.photo;
    QImage fill = strip.blank(QImage::Format_ARGB32_Premultiplied, frame.color);
    QPainter painter(&fill);
    strip.moveTo(painter);
    // A gradation goes before a tile when both are given.
    if (frame.gradation) {
        CGradation::Prepare(painter, QRectF(QPointF(), size), *frame.gradation);
    } else if (!frame.tile.isNull()) {
        // 300 dots an inch on a picture whose longer side has 1000 pixels.
        const double dpi = frame.tile.dotsPerMeterX() * 0.0254;
        // A tile without a usable resolution counts as 150 dots an inch. On a photograph 2000
        // pixels long it is then enlarged 300 / 150 · 2 = 4 times.
        const double scale = 300 / (dpi <= 1 ? 150 : dpi) * std::max(size.width(), size.height()) / 1000.0;
        QBrush brush(frame.tile);
        brush.setTransform(QTransform::fromScale(scale, scale));
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.fillRect(QRect(QPoint(), size), brush);
    }
    return fill;
}

// What lies in front of the photograph. The frame picture lies in that place.
QImage frontOf(const PhotoFrame &frame, const QImage &picture, const QRectF &place, const Strip &strip)
{
    const auto over = [&](QImage &target, QPainter::CompositionMode mode) {
        QPainter painter(&target);
        strip.moveTo(painter);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.setCompositionMode(mode);
        painter.drawImage(place, picture);
    };

    QImage front = fillOf(frame, strip);
    if (frame.style == PhotoFrame::Solid) {
        // Grey of 128 stays wherever the frame picture is transparent or does not reach.
        QImage relief = strip.blank(QImage::Format_ARGB32_Premultiplied, QColor(128, 128, 128));
        over(relief, QPainter::CompositionMode_SourceOver);
        front = underlaid(front, {relief, true}).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    } else if (frame.style == PhotoFrame::Design) {
        over(front, QPainter::CompositionMode_SourceOver);
    }
    // Inside the rectangle only as much stays as the frame covers.
    QImage cover = strip.blank(QImage::Format_Alpha8, Qt::black);
    {
        // The block ends this painter before `over` opens another on the same picture; only one
        // may be active at a time.
        QPainter painter(&cover);
        strip.moveTo(painter);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(place, Qt::black);
    }
    // Outside the rectangle the cover stays opaque, inside it takes the frame's opacity. Where
    // that is 0, nothing of the front remains and the photograph shows.
    over(cover, QPainter::CompositionMode_SourceOver);
    QPainter painter(&front);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, cover);
    // The painter has to let go of the picture before it is handed back.
    painter.end();
    return front;
}

} // namespace

QImage framed(QImage photo, const PhotoFrame &frame)
{
    // Without a frame picture the photograph keeps its format; otherwise it comes back as
    // RGBA8888.
    if (frame.frame.isNull())
        return photo;
    const QSize size = photo.size();
    const QRectF place = frame.place.isEmpty() ? QRectF(QPointF(), size) : frame.place;
    // A place far larger than the photograph does not need a picture as large: 5000 × 400 on a
    // photograph of 1000 × 800 gives 2000 × 400, and drawing stretches the rest.
    const QImage picture = frame.style == PhotoFrame::Design
                               ? frameAt(frame.frame, place.size().toSize().boundedTo(size * 2).expandedTo({1, 1}))
                               : frame.frame.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    photo.convertTo(QImage::Format_ARGB32);
    // Fetched once before the runs start, since bits() may detach the picture from other copies.
    uchar *bits = photo.bits();
    const qsizetype stride = photo.bytesPerLine();
    parallelRuns(size.height(), 64, [&](int from, int to) {
        const QImage front = frontOf(frame, picture, place, {size, from, to - from});
        // Wraps the photograph's memory without a copy, so painting here changes the photograph
        // itself. The runs share no rows.
        QImage rows(bits + from * stride, size.width(), to - from, stride, photo.format());
        QPainter painter(&rows);
        painter.setOpacity(1 - frame.transparency);
        painter.setCompositionMode(QPainter::CompositionMode_SourceAtop); // the photograph's own opacity stays
        painter.drawImage(0, 0, front);
    });
    photo.convertTo(QImage::Format_RGBA8888);
    return photo;
}
