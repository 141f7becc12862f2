/*
 * Changes the size and opacity of images without touching the one passed in; where nothing needs
 * doing, the same image comes back. fitted() only reckons a size, which resized() or a decoder can
 * then be given.
 */
#include "imaging/Picture.h"
#include "imaging/filters/Resample.h"

#include <QColorSpace>
#include <QPainter>

namespace picture {

QImage flattened(const QImage &image, const QColor &ground)
{
    if (image.isNull() || !image.hasAlphaChannel())
        return image;
    // Images of 64 bits keep their 16 bits for each channel.
    QImage result(image.size(), image.depth() == 64 ? QImage::Format_RGBX64 : QImage::Format_RGB32);
    if (result.isNull())
        return result;
    // A new QImage does not know the resolution of the old one, so it is carried over by hand.
    result.setDotsPerMeterX(image.dotsPerMeterX());
    result.setDotsPerMeterY(image.dotsPerMeterY());
    result.fill(ground);
    QPainter painter(&result);
    painter.drawImage(QRect(QPoint(), image.size()), image);
    return result;
}

QImage resized(const QImage &image, QSize size)
{
    if (image.size() == size || image.isNull() || size.isEmpty())
        return image;
    // Qt's own scaling serves true colour and any enlarging; only shallow images that get smaller
    // go on to the mean.
    if (image.depth() >= 24 || size.width() > image.width() || size.height() > image.height())
        return image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    // Black and white become greys, colours of a table others between them.
    QImage result = resample(image, size, Sampling::Mean);
    if (result.format() == QImage::Format_RGBA8888)
        result.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    result.setDotsPerMeterX(image.dotsPerMeterX());
    result.setDotsPerMeterY(image.dotsPerMeterY());
    result.setColorSpace(image.colorSpace());
    return result;
}

QSize fitted(QSize size, int box, bool enlarge)
{
    const int longer = std::max(size.width(), size.height());
    if (size.isEmpty() || (longer <= box && !enlarge))
        return size;
    // 10000 x 3 in a box of 1000 becomes 1000 x 1: the short side would be 0 without the lower
    // limit. The product is taken in 64 bits, as it can exceed an int.
    const auto side = [&](int length) { return std::max(1, int(qint64(length) * box / longer)); };
    return {side(size.width()), side(size.height())};
}

QImage withKey(const QImage &image, QRgb key, int range)
{
    // The range counts the values that match in each channel: 4 gives two below and one above, so
    // a key of 100 takes 98 to 101. 0 and 1 both mean the exact value.
    const int spread = std::max(range - 1, 0);
    const int below = (spread + 1) / 2, above = spread / 2;
    const auto near = [&](int value, int wanted) { return value >= wanted - below && value <= wanted + above; };
    QImage result = image.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < result.height(); ++y) {
        QRgb *line = reinterpret_cast<QRgb *>(result.scanLine(y));
        // All three channels must be near. The opacity of the pixel and of the key plays no part,
        // and the other pixels keep theirs.
        for (int x = 0; x < result.width(); ++x)
            if (near(qRed(line[x]), qRed(key)) && near(qGreen(line[x]), qGreen(key)) &&
                near(qBlue(line[x]), qBlue(key)))
                line[x] = 0;
    }
    return result;
}

} // namespace picture
