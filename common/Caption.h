#pragma once

#include <QString>

class QFontMetricsF;

// A caption that fits into a width: its end gives way to "...", and a file's extension stays readable behind that.
QString FitTextWithEllipsis(const QFontMetricsF &metrics, const QString &text, double width,
                            bool keepExtension = false);
