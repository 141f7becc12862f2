#include "imaging/filters/PhotoFrame.h"

#include "imaging/filters/FrameParts.h"
#include "imaging/filters/Underlay.h"

#include <QPainter>

static QImage fillOf(const PhotoFrame &frame, QSize size)
{
    QImage fill(size, QImage::Format_ARGB32_Premultiplied);
    fill.fill(frame.color);
    QPainter painter(&fill);
    if (frame.gradation) {
        CGradation::Prepare(painter, QRectF(QPointF(), size), *frame.gradation);
    } else if (!frame.tile.isNull()) {
        // 300 dots an inch on a picture whose longer side has 1000 pixels.
        const double dpi = frame.tile.dotsPerMeterX() * 0.0254;
        const double scale = 300 / (dpi <= 1 ? 150 : dpi) * std::max(size.width(), size.height()) / 1000.0;
        QBrush brush(frame.tile);
        brush.setTransform(QTransform::fromScale(scale, scale));
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.fillRect(QRect(QPoint(), size), brush);
    }
    return fill;
}

// What lies in front of a photograph with that size.
static QImage frontOf(const PhotoFrame &frame, QSize size)
{
    const QRectF all(QPointF(), size), place = frame.place.isEmpty() ? all : frame.place;
    const QImage picture = frame.style == PhotoFrame::Design
                               ? frameAt(frame.frame, place.size().toSize().boundedTo(size * 2).expandedTo({1, 1}))
                               : frame.frame.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const auto over = [&](QImage &target, QPainter::CompositionMode mode) {
        QPainter painter(&target);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.setCompositionMode(mode);
        painter.drawImage(place, picture);
    };

    QImage front = fillOf(frame, size);
    if (frame.style == PhotoFrame::Solid) {
        QImage relief(size, QImage::Format_ARGB32_Premultiplied);
        relief.fill(QColor(128, 128, 128));
        over(relief, QPainter::CompositionMode_SourceOver);
        front = underlaid(front, {relief, true}).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    } else if (frame.style == PhotoFrame::Design) {
        over(front, QPainter::CompositionMode_SourceOver);
    }
    // Inside the rectangle only as much stays as the frame covers.
    QImage cover(size, QImage::Format_Alpha8);
    cover.fill(Qt::black);
    {
        QPainter painter(&cover);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(place, Qt::black);
    }
    over(cover, QPainter::CompositionMode_SourceOver);
    QPainter painter(&front);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, cover);
    painter.end();
    return front;
}

QImage framed(const QImage &photo, const PhotoFrame &frame)
{
    if (frame.frame.isNull())
        return photo;
    const QImage front = frontOf(frame, photo.size());
    QImage result = photo.convertToFormat(QImage::Format_ARGB32);
    QPainter painter(&result);
    painter.setOpacity(1 - frame.transparency);
    painter.setCompositionMode(QPainter::CompositionMode_SourceAtop); // the photograph's own opacity stays
    painter.drawImage(0, 0, front);
    painter.end();
    return std::move(result).convertToFormat(QImage::Format_RGBA8888);
}
