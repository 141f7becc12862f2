/*
 * Fits drawn frames around pictures and lays frame pictures over photographs. For the first,
 * pictureFrame() brings a drawing to the picture's proportions with frameAt(), finds the window,
 * widens the mat and clears the window; inPictureFrame() then paints the frame over the picture.
 * For the second, framed() works through the photograph in strips, and frontOf() builds what lies
 * in front of each. The painters of a strip are moved, so they draw in the photograph's
 * coordinates and a pattern runs on from strip to strip.
 */
#include "imaging/filters/Frames.h"

#include "imaging/Parallel.h"
#include "imaging/filters/Underlay.h"

#include <QPainter>

#include <cmath>

namespace {

// What gets longer: an eighth of the longer side, in the middle of each. It may hold a pattern twice.
int middleOf(const QImage &frame)
{
    return std::max(frame.width(), frame.height()) / 8;
}

struct Part
{
    int from, length; // in the frame picture
    int at, size;     // in the new one
};

// Whether both halves of the middle look the same, and more than one colour runs along the side.
bool repeats(const QImage &frame, bool across)
{
    const int side = across ? frame.width() : frame.height(), other = across ? frame.height() : frame.width();
    const int half = middleOf(frame) / 2, start = side / 2 - half;
    const auto pixel = [&](int along, int beside) {
        return reinterpret_cast<const QRgb *>(frame.constScanLine(across ? beside : along))[across ? along : beside];
    };
    const auto gap = [](QRgb a, QRgb b) {
        return std::abs(qRed(a) - qRed(b)) + std::abs(qGreen(a) - qGreen(b)) + std::abs(qBlue(a) - qBlue(b)) +
               std::abs(qAlpha(a) - qAlpha(b));
    };
    qint64 halves = 0, ends = 0;
    for (int beside = 0; beside < other; beside += 2)
        for (int i = 0; i < half; ++i) {
            halves += gap(pixel(start + i, beside), pixel(start + half + i, beside));
            ends += gap(pixel(start + i, beside), pixel(start, beside));
        }
    return ends > 0 && halves * 8 < ends;
}

QList<Part> cut(int side, int middle, int wanted, bool pattern)
{
    // When less is wanted than both ends have, they are cut where they meet: 800 pixels with a
    // middle of 100 have ends of 350, but at 600 wanted these are 300 each and the gap is 0.
    const int corner = std::min((side - middle) / 2, wanted / 2);
    const int gap = wanted - 2 * corner;
    QList<Part> parts{{0, corner, 0, corner}};
    const int length = pattern ? middle / 2 : middle;
    // Whole copies, a little stretched or squeezed: a gap of 620 and a length of 50 give 12 copies
    // of 51 or 52 pixels.
    const int count = pattern ? std::max(1, int(std::lround(double(gap) / length))) : 1;
    for (int i = 0; i < count && gap > 0; ++i) {
        const int at = gap * i / count;
        parts.append({(side - middle) / 2, length, corner + at, gap * (i + 1) / count - at});
    }
    parts.append({side - corner, corner, wanted - corner, corner});
    return parts;
}

} // namespace

QImage frameAt(const QImage &frame, QSize size)
{
    if (frame.isNull() || size.isEmpty())
        return {};
    const QImage picture = frame.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    // The parts are put together at the frame's own scale and resized in one go at the end, so the
    // corners grow evenly. For 800 by 600 at 2600 by 1200 the scale is 2 and `wanted` is 1300 by
    // 600.
    const double scale = double(std::min(size.width(), size.height())) / std::min(frame.width(), frame.height());
    const QSize wanted = (QSizeF(size) / scale).toSize().expandedTo({2, 2});
    QImage made(wanted, QImage::Format_ARGB32_Premultiplied);
    made.fill(Qt::transparent);
    QPainter painter(&made);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    const QList<Part> columns = cut(frame.width(), middleOf(frame), wanted.width(), repeats(picture, true));
    // Each part is copied out before it is drawn, so smooth scaling can't mix in pixels from
    // beyond its edge.
    for (const Part &row : cut(frame.height(), middleOf(frame), wanted.height(), repeats(picture, false)))
        for (const Part &column : columns)
            painter.drawImage(QRect(column.at, row.at, column.size, row.size),
                              picture.copy(column.from, row.from, column.length, row.length));
    painter.end();
    return made.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QRect areaBelow(const QImage &image, int value)
{
    const auto isBelow = [value](uchar pixel) { return pixel < value; };
    QRect area;
    for (int y = 0; y < image.height(); ++y) {
        const uchar *const row = image.constScanLine(y), *const end = row + image.width();
        const uchar *const first = std::find_if(row, end, isBelow);
        const auto last = std::find_if(std::reverse_iterator(end), std::reverse_iterator(first), isBelow);
        if (first != end)
            area |= QRect(QPoint(int(first - row), y), QPoint(int(last.base() - row) - 1, y));
    }
    return area;
}

namespace {

// Transparent pixels have no colour either. Cameras and JPEG files leave traces in black.
bool isOpen(QRgb pixel)
{
    constexpr int darkest = 8;
    // In premultiplied pixels faint ones are dark as well: white at an opacity of 8 in 255 is
    // stored as 8, 8, 8 and counts as open.
    return std::max({qRed(pixel), qGreen(pixel), qBlue(pixel)}) <= darkest;
}

// What is open around the middle.
QRect windowOf(const QImage &frame)
{
    const QPoint middle(frame.width() / 2, frame.height() / 2);
    // Walks from the middle until a pixel is closed or outside, then takes the one before. Four
    // such walks give the rectangle, so what is open away from this cross isn't seen.
    const auto reach = [&](QPoint step) {
        QPoint at = middle;
        while (frame.valid(at) && isOpen(frame.pixel(at)))
            at += step;
        return at - step;
    };
    if (!frame.valid(middle) || !isOpen(frame.pixel(middle)))
        return {};
    return QRect(QPoint(reach({-1, 0}).x(), reach({0, -1}).y()), QPoint(reach({1, 0}).x(), reach({0, 1}).y()));
}

// As long as the place is, with shorter sides as in the drawing. A strip of a frame is stretched in the end.
QSize sizeFor(const QImage &drawing, QSizeF sides)
{
    constexpr double longest = 8;
    const int side = std::min(drawing.width(), drawing.height());
    // Neither side may be 0 here; pictureFrame() has turned that away. A drawing of 800 by 600
    // comes to 1800 by 600 for sides of 3 to 1, and stops at 4800 by 600 for 20 to 1.
    const double wide = sides.width() / std::min(sides.width(), sides.height()),
                 high = sides.height() / std::min(sides.width(), sides.height());
    return {int(std::min(wide, longest) * side), int(std::min(high, longest) * side)};
}

bool areAlike(QRgb a, QRgb b)
{
    constexpr int slight = 8;
    return std::abs(qRed(a) - qRed(b)) + std::abs(qGreen(a) - qGreen(b)) + std::abs(qBlue(a) - qBlue(b)) <= slight;
}

// A frame of even width leaves a longer window than the picture is. Its mat gets wider at both ends, so that the whole
// picture shows. Frames without a mat stay as they are.
QImage withWiderMat(const QImage &frame, const QRect &window)
{
    const bool lies = frame.width() > frame.height();
    const auto along = [lies](QPoint at) { return lies ? at.x() : at.y(); };
    const auto part = [&](int from, int length) {
        return lies ? QRect(from, 0, length, frame.height()) : QRect(0, from, frame.width(), length);
    };
    // A frame of 1500 by 1000 with borders of 100 has a window of 1300 by 800. The share across is
    // 0.8, and 0.8 of 1500 is 1200, so `more` is 50 at either end.
    const double share = lies ? double(window.height()) / frame.height() : double(window.width()) / frame.width();
    const int side = std::max(frame.width(), frame.height()), bevel = std::min(frame.width(), frame.height()) / 60;
    const int cut = along(window.topLeft()) - bevel, length = along(window.bottomRight()) - along(window.topLeft()) + 1;
    const int more = int(length - share * side) / 2;
    const QPoint mat = lies ? QPoint(cut - 1, frame.height() / 2) : QPoint(frame.width() / 2, cut - 1);
    // Two pixels a bevel's width apart are compared: with nearly the same colour there, one line
    // of the mat can be drawn out without showing.
    const QPoint beside = lies ? mat - QPoint(bevel, 0) : mat - QPoint(0, bevel);
    if (more <= 0 || !frame.valid(beside) || !areAlike(frame.pixel(mat), frame.pixel(beside)))
        return frame;
    QImage image = frame;
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    // In the same frame `bevel` is 16 and `cut` 84: column 83 fills 84 to 133, then the 32 columns
    // around the window's edge move to 134. The far end mirrors this, which takes the frame to be
    // symmetric. Reading from `frame` keeps a step from picking up what was just painted.
    const int end = side - cut, inner = bevel * 2;
    painter.drawImage(part(cut, more), frame, part(cut - 1, 1));
    painter.drawImage(part(cut + more, inner), frame, part(cut, inner));
    painter.drawImage(part(end - more, more), frame, part(end, 1));
    painter.drawImage(part(end - more - inner, inner), frame, part(end - inner, inner));
    return image;
}

} // namespace

QRectF PictureFrame::pictureIn(const QRectF &place) const
{
    // The larger share decides, so the window is filled both ways. With shares of 0.8 and 0.7 on a
    // place of 1000 by 1000 the picture gets 800 by 800, and the frame hides 50 at the top and at
    // the bottom.
    const QSizeF size = place.size() * std::max(window.width(), window.height());
    const QPointF middle(place.left() + window.center().x() * place.width(),
                         place.top() + window.center().y() * place.height());
    return {middle - QPointF(size.width(), size.height()) / 2, size};
}

PictureFrame pictureFrame(const QImage &drawing, QSizeF sides)
{
    if (drawing.isNull() || sides.isEmpty())
        return {};
    QImage image = frameAt(drawing, sizeFor(drawing, sides));
    if (windowOf(image).isEmpty())
        return {};
    image = withWiderMat(image, windowOf(image));
    // Looked for again, since a wider mat has moved its edges.
    const QRect window = windowOf(image);
    // Dark traces in the window have to go, or they would lie over the picture. Dark parts of the
    // drawing outside this rectangle stay.
    for (int y = window.top(); y <= window.bottom(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = window.left(); x <= window.right(); ++x)
            if (isOpen(line[x]))
                line[x] = 0;
    }
    const double width = image.width(), height = image.height();
    return {image, {window.x() / width, window.y() / height, window.width() / width, window.height() / height}};
}

QImage inPictureFrame(const QImage &picture, const QImage &drawing)
{
    const PictureFrame frame = pictureFrame(drawing, picture.size());
    if (frame.isNull())
        return {};
    QImage framed(picture.size(), QImage::Format_ARGB32_Premultiplied);
    framed.fill(Qt::transparent);
    QPainter painter(&framed);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(frame.pictureIn(picture.rect()), picture);
    painter.drawImage(QRectF(picture.rect()), frame.image);
    return framed;
}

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
    // Row 100 of the photograph lands in row 36 of a strip that begins at 64.
    void moveTo(QPainter &painter) const { painter.translate(0, -top); }
};

QImage fillOf(const PhotoFrame &frame, const Strip &strip)
{
    const QSize size = strip.photo;
    QImage fill = strip.blank(QImage::Format_ARGB32_Premultiplied, frame.color);
    QPainter painter(&fill);
    strip.moveTo(painter);
    if (frame.gradation) {
        CGradation::Prepare(painter, QRectF(QPointF(), size), *frame.gradation);
    } else if (!frame.tile.isNull()) {
        // 300 dots an inch on a picture whose longer side has 1000 pixels.
        const double dpi = frame.tile.dotsPerMeterX() * 0.0254;
        // A tile of 300 dots an inch on a longer side of 4000 pixels is drawn 4 times as large. A
        // resolution of 1 or less counts as none and 150 takes its place, which makes it 8 times.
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
        QImage relief = strip.blank(QImage::Format_ARGB32_Premultiplied, QColor(128, 128, 128));
        over(relief, QPainter::CompositionMode_SourceOver);
        front = underlaid(front, {relief, true}).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    } else if (frame.style == PhotoFrame::Design) {
        over(front, QPainter::CompositionMode_SourceOver);
    }
    // Inside the rectangle only as much stays as the frame covers.
    QImage cover = strip.blank(QImage::Format_Alpha8, Qt::black);
    {
        // In a block of its own, since `over` opens another painter on `cover` and an image takes
        // one at a time.
        QPainter painter(&cover);
        strip.moveTo(painter);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(place, Qt::black);
    }
    over(cover, QPainter::CompositionMode_SourceOver);
    QPainter painter(&front);
    // Multiplies the front's opacity by the cover's. That is full outside the rectangle and the
    // frame's own inside, so a half transparent frame pixel leaves half of the fill.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, cover);
    painter.end();
    return front;
}

} // namespace

QImage framed(QImage photo, const PhotoFrame &frame)
{
    // Without a frame the photograph keeps its format; with one it comes back as RGBA8888.
    if (frame.frame.isNull())
        return photo;
    const QSize size = photo.size();
    const QRectF place = frame.place.isEmpty() ? QRectF(QPointF(), size) : frame.place;
    // The same for every strip, so it is made once. At most twice the photograph's size is built,
    // however large the place is, and drawing stretches the rest. It is at least 1 by 1, as
    // frameAt() gives nothing for an empty size.
    const QImage picture = frame.style == PhotoFrame::Design
                               ? frameAt(frame.frame, place.size().toSize().boundedTo(size * 2).expandedTo({1, 1}))
                               : frame.frame.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    photo.convertTo(QImage::Format_ARGB32);
    // Taken before the work is shared out: bits() may copy the pixels, and from then on the strips
    // write into this one buffer, each in its own rows.
    uchar *bits = photo.bits();
    const qsizetype stride = photo.bytesPerLine();
    parallelRuns(size.height(), 64, [&](int from, int to) {
        const QImage front = frontOf(frame, picture, place, {size, from, to - from});
        QImage rows(bits + from * stride, size.width(), to - from, stride, photo.format());
        QPainter painter(&rows);
        painter.setOpacity(1 - frame.transparency);
        painter.setCompositionMode(QPainter::CompositionMode_SourceAtop); // the photograph's own opacity stays
        painter.drawImage(0, 0, front);
    });
    photo.convertTo(QImage::Format_RGBA8888);
    return photo;
}
