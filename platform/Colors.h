#pragma once

#include <QColor>
#include <QString>

QString FormatRGBText(const QColor &color); // "255,0,128"
// Numbers that are missing count as 0.
QColor ParseRGBText(QStringView text);

// The retouch program's own form: "赤:255, 緑:0, 青:128".
namespace retouch {
QString FormatRGBText(const QColor &color);
QColor ParseRGBText(const QString &text); // invalid when the text has another form
} // namespace retouch
