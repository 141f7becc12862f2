#pragma once

#include <QPainterPath>

// What the developer menu draws over images, step by step: pure functions of the step.
namespace retouch::figures {

using Figure = QPainterPath (*)(int step);

QPainterPath Line(int step);
QPainterPath Polyline(int step);
QPainterPath Rectangle(int step);
QPainterPath Ellipse(int step);
QPainterPath Fan(int step);   // many lines at once, on their way
QPainterPath Brush(int step); // an outline of several parts
QPainterPath Region(int step);

QPainterPath OnPixels(QPainterPath figure);

} // namespace retouch::figures
