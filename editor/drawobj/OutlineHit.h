#pragma once

#include <QLineF>
#include <QPainterPath>
#include <QRectF>

#include <optional>

std::optional<QLineF> PartWithin(const QRectF &area, const QLineF &line);

// Whether an outline, painted with a line of that width (0: none) and perhaps filled, meets an area. Touching counts.
bool OutlineMeets(const QPainterPath &outline, const QRectF &area, bool filled, double lineWidth);
