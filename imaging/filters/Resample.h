#pragma once

#include "platform/Progress.h"

#include <QImage>
#include <QTransform>

#include <functional>

// How new pixels are made from old ones: the nearest, a line between neighbours, the finest (three lobes when
// shrinking, softer when enlarging, so that edges do not ring), or the mean of what each new one covers.
enum class Sampling { Nearest, Linear, Fine, Mean };

// Pictures in other sizes and places. Any format comes in; RGBA8888, RGBA64 or Grayscale8 goes out.
QImage resample(const QImage &image, QSize size, Sampling sampling, const Progress &progress = {});

// The part `target` of the plane after the picture, lying at the origin, went through the transform. Outside of the
// picture colours are transparent, and grey is `outside`.
QImage warp(const QImage &image, const QTransform &transform, const QRect &target, Sampling sampling,
            quint8 outside = 0);
