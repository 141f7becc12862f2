#pragma once

#include <QPainterPath>
#include <QRectF>

// Whether an outline, painted with a line of that width (0: none) and perhaps filled, meets an area. Touching counts.
bool OutlineMeets(const QPainterPath &outline, const QRectF &area, bool filled, double lineWidth);
