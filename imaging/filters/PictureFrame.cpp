/*
 * Fits a drawn frame to a picture's proportions and puts the picture behind its opening.
 * pictureFrame sizes the drawing, finds the dark opening around the middle, widens the mat if
 * needed, looks for the opening again and makes it transparent. The opening is kept in shares of
 * the frame, so pictureIn can place a picture at any size.
 */
#include "imaging/filters/PictureFrame.h"

#include "imaging/filters/FrameParts.h"

#include <QPainter>

namespace {

// Transparent pixels have no colour either. Cameras and JPEG files leave traces in black.
bool isOpen(QRgb pixel)
{
    constexpr int darkest = 8;
    // Opacity is not looked at: (8, 5, 0) is open, (9, 0, 0) is not.
    return std::max({qRed(pixel), qGreen(pixel), qBlue(pixel)}) <= darkest;
}

// What is open around the middle.
QRect windowOf(const QImage &frame)
{
    const QPoint middle(frame.width() / 2, frame.height() / 2);
    // Goes from the middle in one direction to the last open pixel or the picture's edge. The step
    // back is right only if the middle itself is open, which is checked before the first call.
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
    // A drawing of 600 × 800 for sides of 3000 × 2000 becomes 900 × 600. Both sides must be above
    // 0.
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
    // The window's share of the short side should hold for the long side too. In a frame of 900 ×
    // 600 with a window of 700 × 400, it should be 600 long, so each end gets 50 more.
    const double share = lies ? double(window.height()) / frame.height() : double(window.width()) / frame.width();
    const int side = std::max(frame.width(), frame.height()), bevel = std::min(frame.width(), frame.height()) / 60;
    const int cut = along(window.topLeft()) - bevel, length = along(window.bottomRight()) - along(window.topLeft()) + 1;
    const int more = int(length - share * side) / 2;
    // Two places just outside the window's bevelled edge, at the left or top end. Only if they
    // look alike is there a plain mat to widen.
    const QPoint mat = lies ? QPoint(cut - 1, frame.height() / 2) : QPoint(frame.width() / 2, cut - 1);
    const QPoint beside = lies ? mat - QPoint(bevel, 0) : mat - QPoint(0, bevel);
    if (more <= 0 || !frame.valid(beside) || !areAlike(frame.pixel(mat), frame.pixel(beside)))
        return frame;
    QImage image = frame;
    QPainter painter(&image);
    // Replaces pixels together with their opacity instead of blending them.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    // The far end mirrors the near one, which takes the window to lie centred along the frame.
    const int end = side - cut, inner = bevel * 2;
    // One line of mat is stretched over the gap, then the old edge is set down further in. Reading
    // from the untouched `frame` keeps the overlapping pieces from copying what was just painted.
    painter.drawImage(part(cut, more), frame, part(cut - 1, 1));
    painter.drawImage(part(cut + more, inner), frame, part(cut, inner));
    painter.drawImage(part(end - more, more), frame, part(end, 1));
    painter.drawImage(part(end - more - inner, inner), frame, part(end - inner, inner));
    return image;
}

} // namespace

QRectF PictureFrame::pictureIn(const QRectF &place) const
{
    // The larger share counts for both sides, so the picture keeps the proportions of the place
    // and fills the window. A window of 0.8 × 0.6 in 1000 × 500 gets a picture of 800 × 400, with
    // 50 rows hidden above and below.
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
    // A drawing whose middle is not open gives an empty frame.
    if (windowOf(image).isEmpty())
        return {};
    image = withWiderMat(image, windowOf(image));
    // The wider mat has moved the window's ends, so the earlier one no longer holds.
    const QRect window = windowOf(image);
    // Only open pixels are cleared: ornaments that reach into the rectangle stay, and so do dark
    // places outside it.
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
    // The picture goes first, because the frame has to hide what reaches beyond the window. The
    // result is as large as the picture was.
    painter.drawImage(frame.pictureIn(picture.rect()), picture);
    painter.drawImage(QRectF(picture.rect()), frame.image);
    return framed;
}
