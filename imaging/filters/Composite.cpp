/*
 * Sets one picture in front of a photograph: placeOf turns shares of the photograph into a
 * rectangle in pixels, and composed shrinks, mirrors and draws the picture there.
 */
#include "imaging/filters/Composite.h"

#include "imaging/Picture.h"

#include <QPainter>

QRectF placeOf(const Foreground &foreground, QSize photo)
{
    const bool fills = foreground.width <= 0;
    const double width = photo.width() * (fills ? 1 : foreground.width);
    // The picture's proportions give the height: on a photograph 1000 wide, a width of 0.5 and a
    // picture of 200 × 100 make 500 × 250.
    const double height = width * foreground.picture.height() / std::max(1, foreground.picture.width());
    return {fills ? 0 : photo.width() * foreground.left, photo.height() * (fills ? 1 : foreground.bottom) - height,
            width, height};
}

QImage composed(QImage photo, const Foreground &foreground)
{
    if (foreground.picture.isNull())
        return photo;
    QImage picture = foreground.picture;
    const QRectF place = placeOf(foreground, photo.size());
    if (const QSize size = place.size().toSize().expandedTo({1, 1}); size.width() < picture.width())
        picture = picture::resized(picture, size); // a painter would skip pixels
    if (foreground.mirrored)
        picture = picture.mirrored(true, false);
    photo.convertTo(QImage::Format_ARGB32);
    {
        // The inner block ends the painter before the photograph it paints on is converted again.
        QPainter painter(&photo);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.setCompositionMode(QPainter::CompositionMode_SourceAtop); // the photograph's own opacity stays
        painter.drawImage(place, picture);
    }
    photo.convertTo(QImage::Format_RGBA8888);
    return photo;
}
