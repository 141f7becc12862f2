#pragma once

#include <QColor>
#include <QString>

QString FormatRGBText(const QColor &color); // "255,0,128"
// Numbers that are missing count as 0.
QColor ParseRGBText(QStringView text);
