/*
 * Turns the bitmap records of a metafile into pictures for m_sink. Each handler finds an image,
 * the part of it to show and a transform from the unit square to the target, then passes them to
 * drawPicture. That crops to the image and holds back SrcAnd and SrcPaint pictures in
 * m_pendingPicture, because a mask and its picture often come as two records that must be joined
 * into one transparent image. What finds no partner leaves through flushPicture, which text
 * drawing also calls first to keep the order.
 */
#include "platform/Dib.h"
#include "platform/metafile/EmfPlayer.h"
#include "platform/metafile/PictureCache.h"

#include <algorithm>
#include <cmath>

namespace {

QRectF sized(const Bytes &data, quint64 position, quint64 size)
{
    // Width and height may be negative and stay so; unitTo then mirrors the picture.
    return QRectF(data.point(position), QSizeF(data.i32(size), data.i32(size + 4)));
}

bool isSamePlace(const QTransform &a, const QTransform &b)
{
    // The tolerance grows with the value: about 0.001 near 0, about 1 near 1000.
    const auto near = [&](double x, double y) { return std::abs(x - y) <= 1e-3 * (1 + std::abs(x)); };
    return near(a.m11(), b.m11()) && near(a.m12(), b.m12()) && near(a.m21(), b.m21()) && near(a.m22(), b.m22()) &&
           near(a.dx(), b.dx()) && near(a.dy(), b.dy());
}

template <class Change>
QImage changed(const QImage &image, Change change)
{
    // Not premultiplied, so a change can set colour and alpha independently. Writing through
    // scanLine detaches the copy, so the caller's image keeps its pixels.
    QImage result = image.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < result.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(result.scanLine(y));
        for (int x = 0; x < result.width(); ++x)
            line[x] = change(line[x], x, y);
    }
    return result;
}

// The picture with the mask as its transparency.
QImage masked(const QImage &picture, QImage mask, bool whiteShows)
{
    // The loop indexes the mask with the picture's coordinates, so both need the same size, and
    // one byte per pixel.
    if (mask.size() != picture.size())
        mask = mask.scaled(picture.size());
    mask = mask.convertToFormat(QImage::Format_Grayscale8);
    return changed(picture, [&](QRgb color, int x, int y) {
        const int grey = mask.constScanLine(y)[x];
        return qRgba(qRed(color), qGreen(color), qBlue(color), whiteShows ? grey : 255 - grey);
    });
}

// A raster operation with what lies below, said with transparency: it looks the same on white and works in print.
QImage darkening(const QImage &picture)
{
    return changed(picture, [](QRgb c, int, int) {
        // White becomes fully transparent. (255, 128, 128) gets alpha 127 and the colour (255, 0,
        // 0), which on white gives (255, 128, 128) again.
        const int alpha = 255 - std::min({qRed(c), qGreen(c), qBlue(c)});
        const auto rest = [alpha](int v) { return alpha ? (v - 255 + alpha) * 255 / alpha : 0; };
        return qRgba(rest(qRed(c)), rest(qGreen(c)), rest(qBlue(c)), alpha);
    });
}

QImage brightening(const QImage &picture)
{
    return changed(picture, [](QRgb c, int, int) {
        // The counterpart for black: (100, 50, 0) gets alpha 100 and the colour (255, 127, 0), and
        // black itself vanishes.
        const int alpha = std::max({qRed(c), qGreen(c), qBlue(c)});
        const auto rest = [alpha](int v) { return alpha ? v * 255 / alpha : 0; };
        return qRgba(rest(qRed(c)), rest(qGreen(c)), rest(qBlue(c)), alpha);
    });
}

} // namespace

QTransform EmfPlayer::unitTo(const QRectF &box) const
{
    // Qt applies the left matrix first: unit square to box, then box to target.
    return QTransform(box.width(), 0, 0, box.height(), box.x(), box.y()) * m_state.toTarget;
}

QImage EmfPlayer::kept(PictureStep step, const std::function<QImage()> &make) const
{
    // Pictures of two colours take those of the texts.
    const quint64 colors = quint64(m_state.textColor.rgb()) << 32 | m_state.backColor.rgb();
    // The factor 4 keeps the steps of one record apart from each other and from the next record,
    // as long as a step stays below 4.
    return PictureCache::get({m_drawing, quint64(m_recordStart - m_start) * 4 + step, colors, {}}, make);
}

QImage EmfPlayer::dib(const EmfRecord &r, quint32 at) const
{
    // Four numbers start at this offset: place and size of the header, then place and size of the
    // pixels. Missing or undecodable data gives a null image, which callers must test for.
    DibParts parts;
    parts.header = r.data.part(r.data.u32(at), r.data.u32(at + 4)).view();
    parts.pixels = r.data.part(r.data.u32(at + 8), r.data.u32(at + 12)).view();
    parts.monochrome[0] = m_state.textColor.rgb();
    parts.monochrome[1] = m_state.backColor.rgb();
    if (parts.header.isEmpty() || parts.pixels.isEmpty())
        return {};
    return decodeDib(parts).value_or({});
}

void EmfPlayer::fillBox(const QRectF &box, quint32 operation)
{
    QPainterPath path;
    path.addRect(box.normalized());
    // Operations not named here draw nothing.
    if (operation == PatCopy || operation == PatInvert || operation == PatPaint)
        fill(path, m_state.brush);
    else if (operation == Blackness || operation == Whiteness)
        fill(path, operation == Blackness ? Qt::black : Qt::white);
}

// The picture of a bitBlt record with all that makes it transparent.
QImage EmfPlayer::bltPicture(const EmfRecord &r) const
{
    constexpr int hasAlpha = 1;
    QImage image = dib(r, 84);
    if (image.isNull())
        return {};
    if (r.type == Emr::MaskBlt) {
        const QImage mask = dib(r, 112);
        // Without a usable mask the picture shows whole.
        return mask.isNull() ? image : masked(image, mask, true);
    }
    if (r.type == Emr::TransparentBlt) {
        const QRgb key = fromColorRef(r.data.u32(40)).rgb();
        // The key is opaque, so the pixel's alpha is forced to 255 before comparing. A match
        // becomes 0, fully transparent.
        return changed(image, [key](QRgb c, int, int) { return (c | 0xFF000000) == key ? 0 : c; });
    }
    if (r.type != Emr::AlphaBlend)
        return image;

    if (r.data.u8(43) & hasAlpha) {
        if (!image.hasAlphaChannel())
            return {}; // transparent all over
        // The stored colours are already multiplied by their alpha. Only the label changes; a
        // conversion would multiply them again.
        image.reinterpretAsFormat(QImage::Format_ARGB32_Premultiplied);
    } else {
        // Drops whatever the fourth byte holds, so that each pixel counts as opaque.
        image.convertTo(QImage::Format_RGB32);
    }
    const int constant = r.data.u8(42);
    if (constant == 255)
        return image;
    return changed(image, [constant](QRgb c, int, int) {
        // The constant scales the pixel's own alpha: 255 with a constant of 128 gives 128.
        return qRgba(qRed(c), qGreen(c), qBlue(c), qAlpha(c) * constant / 255);
    });
}

void EmfPlayer::bitBlt(const EmfRecord &r)
{
    const QRectF box = sized(r.data, 24, 32);
    const bool combines = r.type == Emr::BitBlt || r.type == Emr::StretchBlt;
    // In the other records a picture is simply copied, with its transparency already in the image.
    const quint32 operation = combines ? r.data.u32(40) : quint32(SrcCopy);
    if (r.data.u32(88) == 0) { // no picture: only the brush or a fixed colour
        if (combines || r.type == Emr::MaskBlt)
            fillBox(box, r.data.u32(40));
        return;
    }
    MetaPicture picture;
    picture.image = kept(Decoded, [&] { return bltPicture(r); });
    if (picture.image.isNull())
        return;
    if (r.type == Emr::BitBlt || r.type == Emr::MaskBlt) { // one pixel of the source for one of the device
        // These records give no source size. It is the length of the mapped box edges in device
        // pixels, which also holds under rotation: a width of 100 at a scale of 0.5 takes 50
        // source pixels.
        const QTransform toDevice = m_state.mapping.toDevice(m_header.pixel);
        const QPointF zero = toDevice.map(QPointF());
        const QPointF across = toDevice.map(QPointF(box.width(), 0)) - zero;
        const QPointF down = toDevice.map(QPointF(0, box.height())) - zero;
        const QSizeF size(std::hypot(across.x(), across.y()), std::hypot(down.x(), down.y()));
        picture.source = QRectF(r.data.point(44), size);
    } else {
        picture.source = sized(r.data, 44, 100);
    }
    picture.toTarget = unitTo(box);
    drawPicture(std::move(picture), operation);
}

void EmfPlayer::plgBlt(const EmfRecord &r)
{
    MetaPicture picture;
    picture.image = kept(Decoded, [&] {
        const QImage image = dib(r, 96), mask = dib(r, 124);
        return image.isNull() || mask.isNull() ? image : masked(image, mask, true);
    });
    if (picture.image.isNull())
        return;
    picture.source = sized(r.data, 48, 56);
    // Three corners define the parallelogram. (1, 0) lands on the second, (0, 1) on the third, and
    // the fourth follows from them.
    const QPointF corner = r.data.point(24), right = r.data.point(32) - corner, down = r.data.point(40) - corner;
    picture.toTarget = QTransform(right.x(), right.y(), down.x(), down.y(), corner.x(), corner.y()) * m_state.toTarget;
    drawPicture(std::move(picture), SrcCopy);
}

void EmfPlayer::stretchDib(const EmfRecord &r)
{
    const bool stretches = r.type == Emr::StretchDiBits;
    const quint32 operation = stretches ? r.data.u32(68) : quint32(SrcCopy);
    // Without stretching there is no separate target size, so the source size serves for both.
    QRectF box = stretches ? sized(r.data, 24, 72) : sized(r.data, 24, 40);
    if (r.data.u32(52) == 0) {
        fillBox(box, operation);
        return;
    }
    MetaPicture picture;
    picture.image = kept(Decoded, [&] { return dib(r, 48); });
    if (picture.image.isNull())
        return;
    picture.source = sized(r.data, 32, 40);
    // A negative height in the bitmap header means that the rows are stored from the top.
    const bool topDown = r.data.part(r.data.u32(48), r.data.u32(52)).i32(8) < 0;
    // In an image 100 high, a part 20 high at 10 from the bottom starts at 70 from the top.
    if (!topDown) // counted from the lowest row
        picture.source.moveTop(picture.image.height() - picture.source.top() - picture.source.height());
    if (stretches) {
        picture.toTarget = unitTo(box);
    } else {
        // Only the position follows the mapping. The size is in device pixels, hence
        // m_deviceToTarget instead of the full transform.
        const QPointF at = m_state.mapping.toDevice(m_header.pixel).map(box.topLeft());
        picture.toTarget = QTransform(box.width(), 0, 0, box.height(), at.x(), at.y()) * m_deviceToTarget;
    }
    drawPicture(std::move(picture), operation);
}

void EmfPlayer::drawPicture(MetaPicture picture, quint32 operation)
{
    if (operation == Blackness || operation == Whiteness || m_inPath)
        return;
    // What lies outside the picture is not drawn.
    QRectF &source = picture.source;
    // A zero or negative size selects the whole image, which also keeps the divisions below away
    // from 0.
    if (source.isEmpty())
        source = picture.image.rect();
    const QRectF inside = source & QRectF(picture.image.rect());
    if (inside.isEmpty())
        return;
    if (inside != source) {
        // Shrinks the target with the source so that the scale stays. If 10 of 100 source columns
        // lie left of the image, the rest covers 0.1 to 1 of the unit width.
        picture.toTarget = QTransform(inside.width() / source.width(), 0, 0, inside.height() / source.height(),
                                      (inside.x() - source.x()) / source.width(),
                                      (inside.y() - source.y()) / source.height()) *
                           picture.toTarget;
        source = inside;
    }

    if (m_pendingPicture && isSamePlace(m_pendingPicture->picture.toTarget, picture.toTarget)) {
        const quint32 first = m_pendingPicture->operation;
        // With SrcAnd, black in the mask clears the ground for the picture that follows. In the
        // reverse order SrcPaint whitens it, and the picture shows where the mask is white.
        const bool blackShows = first == SrcAnd && (operation == SrcPaint || operation == SrcInvert);
        const bool whiteShows = first == SrcPaint && operation == SrcAnd;
        if (blackShows || whiteShows) {
            picture.image = kept(Masked,
                                 [&] { return masked(picture.image, m_pendingPicture->picture.image, whiteShows); });
            operation = SrcCopy;
            // Only after the mask has been read, and before flushPicture, which would otherwise
            // draw the mask as a picture of its own.
            m_pendingPicture.reset();
        }
    }
    // An unmatched earlier picture must go out before this one is held or drawn.
    flushPicture();
    if (operation == SrcAnd || operation == SrcPaint)
        m_pendingPicture = {std::move(picture), operation};
    else
        m_sink.picture(picture, m_state);
}

void EmfPlayer::flushPicture()
{
    if (!m_pendingPicture)
        return;
    MetaPicture picture = std::move(m_pendingPicture->picture);
    const bool darkens = m_pendingPicture->operation == SrcAnd;
    m_pendingPicture.reset();
    // No partner came, so the operation is imitated with transparency alone.
    picture.image = kept(Combined, [&] { return darkens ? darkening(picture.image) : brightening(picture.image); });
    m_sink.picture(picture, m_state);
}
