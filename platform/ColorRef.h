#pragma once

#include <QColor>

// Colours as files hold them: 0x00BBGGRR. The top byte is no part of the colour.
constexpr quint32 toColorRef(QRgb rgb)
{
    return quint32(qRed(rgb)) | quint32(qGreen(rgb)) << 8 | quint32(qBlue(rgb)) << 16;
}
inline quint32 toColorRef(const QColor &color)
{
    return toColorRef(color.rgb());
}
inline QColor fromColorRef(quint32 value)
{
    return QColor(int(value & 0xFF), int(value >> 8 & 0xFF), int(value >> 16 & 0xFF));
}
