#pragma once

#include <QImage>

// The picture painted with brush strokes that carry its colours: long ones first, finer ones along edges.
QImage brushed(const QImage &image);
