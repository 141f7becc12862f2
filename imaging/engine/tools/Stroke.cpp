/*
 * Makes brush tips and lays them on a layer as one stroke. A Stroke copies the layer at its start
 * and gathers the coverage of its dabs; each dab works out its area anew from that copy and the
 * coverage so far. The StrokeWork given to begin() decides what coverage does: paint, erase or
 * bring in other pixels. After begin(), dab() sets single marks, and lineTo() spaces them along a
 * path.
 */
#include "imaging/engine/tools/Stroke.h"

#include "imaging/engine/Pixels.h"

#include <cmath>
#include <cstring>

namespace engine {

QImage roundTip(double diameter, double hardness)
{
    // Two pixels more leave a margin for the smooth rim: diameter 4 gives a side of 6 with its
    // middle at 2.5.
    const int side = std::max(1, int(std::ceil(diameter))) + 2;
    QImage tip(side, side, QImage::Format_Grayscale8);
    const double middle = (side - 1) / 2.0, radius = std::max(diameter, 1.0) / 2,
                 full = radius * std::clamp(hardness, 0.0, 1.0);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            const double distance = std::hypot(x - middle, y - middle);
            const double edge = std::clamp(radius + 0.5 - distance, 0.0, 1.0); // smooth also when hard
            // At hardness 1 `full` equals `radius`, and the second test avoids a division by zero.
            const double soft = distance <= full || radius <= full
                                    ? 1
                                    : std::clamp((radius - distance) / (radius - full), 0.0, 1.0);
            // The cubic eases the fall at both ends: 0.25 becomes 0.16, 0.5 stays 0.5. The smaller
            // value wins, so a soft tip keeps within the hard rim.
            tip.scanLine(y)[x] = uchar(std::lround(255 * std::min(edge, soft * soft * (3 - 2 * soft))));
        }
    }
    return tip;
}

StrokeWork painting(const QColor &color, double opacity)
{
    return [color, opacity](const QImage &before, QPoint, const QImage &cover) {
        QImage now = before;
        const int width = now.width();
        if (now.format() == QImage::Format_Grayscale8) { // a mask: white selects
            const int value = 255 - qGray(color.rgb());
            for (int y = 0; y < now.height(); ++y) {
                uchar *row = now.scanLine(y);
                for (int x = 0; x < width; ++x) {
                    const double share = cover.constScanLine(y)[x] * opacity / 255;
                    row[x] = uchar(std::lround(row[x] + (value - row[x]) * share));
                }
            }
            return now;
        }
        const PixelType type = now.format() == QImage::Format_RGBA64 ? PixelType::Rgba16 : PixelType::Rgba8;
        const int size = bytesPerPixel(type);
        const quint64 paint = pixelOf(color, type);
        std::vector<uchar> above(qsizetype(width) * size);
        for (int y = 0; y < now.height(); ++y) {
            const uchar *amount = cover.constScanLine(y);
            for (int x = 0; x < width; ++x) {
                // The row holds the paint with its alpha scaled by coverage, ready to be laid over
                // the old pixels. Opaque paint at opacity 0.5 under coverage 128 gets alpha 64.
                std::memcpy(&above[x * size], &paint, size);
                const double alpha = color.alphaF() * opacity * amount[x] / 255;
                if (type == PixelType::Rgba16)
                    reinterpret_cast<quint16 *>(above.data())[4 * x + 3] = quint16(std::lround(alpha * 65535));
                else
                    above[4 * x + 3] = uchar(std::lround(alpha * 255));
            }
            pixels::over(type, above.data(), now.scanLine(y), width);
        }
        return now;
    };
}

StrokeWork erasing(const Layer &layer, const Page &page)
{
    // Masks and the background layer are painted over instead of losing alpha.
    if (layer.isMask())
        return painting(layer.newArea() ? Qt::black : Qt::white, 1);
    if (layer.background)
        return painting(page.background, 1);
    return [](const QImage &before, QPoint, const QImage &cover) {
        QImage now = before;
        for (int y = 0; y < now.height(); ++y) {
            const uchar *amount = cover.constScanLine(y);
            uchar *row = now.scanLine(y);
            for (int x = 0; x < now.width(); ++x) {
                if (now.format() == QImage::Format_RGBA64) {
                    quint16 &alpha = reinterpret_cast<quint16 *>(row)[4 * x + 3];
                    alpha = quint16(alpha * (255 - amount[x]) / 255);
                } else {
                    // Adding 127 rounds to the nearest: alpha 200 under coverage 128 gives 25527 /
                    // 255 = 100.
                    row[4 * x + 3] = uchar((row[4 * x + 3] * (255 - amount[x]) + 127) / 255);
                }
            }
        }
        return now;
    };
}

StrokeWork replacing(std::function<QImage(const QRect &)> with, double opacity)
{
    return [with = std::move(with), opacity](const QImage &before, QPoint at, const QImage &cover) {
        QImage now = before;
        // As dab() calls this, `with` gets an area in the layer's own pixels, not the page's, and
        // must return at least that size. A null image changes nothing.
        const QImage other = with(QRect(at, before.size())).convertToFormat(before.format());
        const PixelType type = now.format() == QImage::Format_RGBA64     ? PixelType::Rgba16
                               : now.format() == QImage::Format_RGBA8888 ? PixelType::Rgba8
                                                                         : PixelType::Byte;
        std::vector<uchar> amount(now.width());
        for (int y = 0; !other.isNull() && y < now.height(); ++y) {
            const uchar *full = cover.constScanLine(y);
            std::transform(full, full + now.width(), amount.begin(),
                           [&](uchar v) { return uchar(std::lround(v * opacity)); });
            pixels::mix(type, other.constScanLine(y), amount.data(), AllChannels, now.scanLine(y), now.width());
        }
        return now;
    };
}

Stroke::Stroke(CQXImageManager &images, LayerId target, const Layer &before, StrokeWork work)
    : m_images(&images), m_target(target), m_before(before), m_work(std::move(work)),
      m_cover(before.pixels.size(), PixelType::Byte, 0)
{}

Result<Stroke> Stroke::begin(CQXImageManager &images, LayerId target, StrokeWork work)
{
    // Opened just to learn whether the target can be written; dabs write through the store.
    if (auto writable = PixelWriter::open(images, target); !writable)
        return writable.error();
    return Stroke(images, target, *images.store().layer(target), std::move(work));
}

void Stroke::dab(QPointF onPage, const QImage &tip)
{
    // Noted even if the dab misses the layer, so a line from outside continues from the right
    // place.
    m_last = onPage;
    m_begun = true;
    const QPoint corner = (onPage - QPointF(tip.width(), tip.height()) / 2).toPoint() - m_before.offset;
    const QRect area = QRect(corner, tip.size()) & m_before.pixels.rect();
    if (area.isEmpty())
        return;
    m_cover.edit(area, [&](const QRect &part, uchar *bits) {
        for (int y = part.top(); y <= part.bottom(); ++y, bits += Tiles::Side) {
            const uchar *shape = tip.constScanLine(y - corner.y()) + part.left() - corner.x();
            // The uncovered shares are multiplied, so coverage never falls or passes 255: 128 over
            // 128 gives 192.
            for (int x = 0; x < part.width(); ++x)
                bits[x] = uchar(255 - (255 - bits[x]) * (255 - shape[x]) / 255);
        }
    });
    // From the pixels before the stroke, so that a half-selected place stays half painted however often it is passed.
    const Page &page = *m_images->store().page(m_images->store().pageOf(m_target));
    const QImage old = visiblePixels(page, m_before, area);
    QImage now = m_before.pixels.image(area);
    // The selection limits what is painted, except on the selection mask itself, which could not
    // grow otherwise.
    const bool selectedOnly = !(m_before.isMask() && m_before.mask == MaskKind::Selection);
    if (!mixPart(page, m_before, area, m_work(old, area.topLeft(), m_cover.image(area)), selectedOnly, now.bits(),
                 now.bytesPerLine()))
        return;
    m_images->store().edit(m_target)->pixels.write(area.topLeft(), now);
    const QRect shown = area.translated(m_before.offset);
    m_changed |= shown;
    m_images->NotifyLayerUpdateRT(m_target, shown);
}

void Stroke::lineTo(QPointF onPage, const std::function<QImage(double)> &tip, double spacing)
{
    if (!m_begun) {
        dab(onPage, tip(1));
        return;
    }
    // Copied, because dab() overwrites m_last inside the loop.
    const QPointF from = m_last, way = onPage - from;
    // At least half a pixel, so the loop moves on even with spacing 0.
    const double length = std::hypot(way.x(), way.y()), step = std::max(0.5, spacing);
    // m_rest is the way gone since the last dab. With spacing 4, a line of 10 gets dabs at 4 and 8
    // and leaves 2, so the next line starts its dabs at 2.
    double at = step - m_rest;
    for (; at <= length; at += step)
        dab(from + way * (at / length), tip(at / length));
    m_rest = length - (at - step);
    // The line's end, not the last dab's place.
    m_last = onPage;
}

} // namespace engine
