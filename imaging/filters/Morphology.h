#pragma once

#include <QImage>

// The largest grey value within a round neighbourhood (x² + y² ≤ radius²): white areas grow. Beyond the edge is black.
QImage dilated(const QImage &gray, int radius);

// The smallest: white areas shrink, also from the edge when it counts as black.
QImage eroded(const QImage &gray, int radius, bool blackOutside = false);
