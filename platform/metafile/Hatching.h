#pragma once

#include <QBrush>
#include <QPainterPath>

// Hatched areas keep the distance of their lines on paper, whatever the units of the drawing are.

constexpr double hatchDistance = 212; // 0.01 mm between the lines: 8 pixels of an ordinary screen

inline bool isHatched(const QBrush &brush)
{
    return brush.style() >= Qt::HorPattern && brush.style() <= Qt::DiagCrossPattern;
}

// Lines across a rectangle in one of the six directions of hatching.
QPainterPath hatchLines(const QRectF &area, Qt::BrushStyle style, double step);
// The parts of straight lines that lie in an area.
QPainterPath linesInside(const QPainterPath &lines, const QPainterPath &area);
