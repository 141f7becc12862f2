#pragma once

#include <QPainterPath>
#include <QString>

class QFontMetricsF;

// A caption that fits into a width: its end gives way to "...", and a file's extension stays readable behind that.
QString FitTextWithEllipsis(const QFontMetricsF &metrics, const QString &text, double width,
                            bool keepExtension = false);

// A frame with round corners: their radius is the pen's width, at least 5; square when there is no room for them.
void AddRoundRectPath(QPainterPath &path, const QRectF &rect, double penWidth);
