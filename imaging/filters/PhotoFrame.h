#pragma once

#include "imaging/Gradation.h"

#include <QImage>

#include <optional>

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
