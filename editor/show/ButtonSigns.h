#pragma once

#include <QPainterPath>
#include <QRectF>

// What the built-in actions of link buttons show: arrows, a house, a question mark and so on, stretched into an area.
// Empty for the end of the show and for unknown numbers.
QPainterPath MakeButtonSign(int action, const QRectF &area);
