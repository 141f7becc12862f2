#pragma once

#include "editor/drawobj/MeasureInfo.h"

#include <QColor>
#include <QLineF>
#include <QPolygonF>

class QPainter;

// Real lengths in whole millimetres, as "12,340". length: 0.1 mm on paper; scale: the denominator of 1:n.
QString FormatLength(double length, double scale);

// How a length is written beside a line.
struct LengthText
{
    ShortTextStyle style;
    QColor color;
    double gap = 0;   // mm between line and text
    bool left = true; // seen along the line
    QPoint shift;     // from its place
};
// Along the line, never upside down.
void DrawLengthText(QPainter &painter, const QLineF &line, const QString &text, const LengthText &how);
QPolygonF GetLengthTextArea(const QLineF &line, const QString &text, const LengthText &how);
