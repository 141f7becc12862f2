#pragma once

#include "imaging/Gradation.h"

#include <QImage>

#include <optional>

// A frame picture at another size, in nine parts: corners keep their shape, all sides their width. Only the middle of
// each side gets longer; what repeats there, such as the holes of a film, goes on repeating.
QImage frameAt(const QImage &frame, QSize size);

// What is darker or less opaque than that, in an image of one byte a pixel: the smallest rectangle around it.
QRect areaBelow(const QImage &image, int value);

// A decorative frame as it stands around one picture.
struct PictureFrame
{
    QImage image;  // seen through in its window
    QRectF window; // in shares of the frame

    bool isNull() const { return image.isNull(); }
    // The picture fills the window in its own proportions; the frame covers what stands over. `place` is the frame's,
    // with the same proportions.
    QRectF pictureIn(const QRectF &place) const;
};

// The frame for a place with these sides. Its drawing is black or transparent where the window is; null without one.
PictureFrame pictureFrame(const QImage &drawing, QSizeF sides);

// A picture in its frame, as large as the picture is. Null when the drawing is no frame.
QImage inPictureFrame(const QImage &picture, const QImage &drawing);

// A photograph in a frame. The frame picture lies over a rectangle of the photograph; where it is transparent the
// photograph shows. Around it and under it lies the fill.
struct PhotoFrame
{
    enum Style { Shape, Design, Solid }; // the fill alone, the frame's own colours on it, or the frame as relief
    QImage frame;
    Style style = Shape;
    QRectF place;             // in pixels of the photograph; empty = all of it
    QColor color = Qt::white; // the fill, unless one of the next two is given
    std::optional<CGradationInfo> gradation = {};
    QImage tile = {};        // a pattern or texture, repeated at its own resolution
    double transparency = 0; // 0 to 1
};

QImage framed(QImage photo, const PhotoFrame &frame);
