#pragma once

#include <QImage>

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
