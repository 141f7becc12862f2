#pragma once

#include <QColor>
#include <QString>

// Components from 0 to 1, the hue in degrees. Full saturation at half lightness is the pure colour, whose
// channels are clipped and not blended: "yellow" at 60 degrees is (1, 1, 0).
struct Hsl
{
    float h = 0, s = 0, l = 0;
};
struct Rgb
{
    float r = 0, g = 0, b = 0;
};
Hsl RgbToHsl(Rgb color);
Rgb HslToRgb(Hsl color);

QString FormatRGBText(const QColor &color); // "255,0,128"
// Numbers that are missing count as 0.
QColor ParseRGBText(QStringView text);

// The retouch program's own form: "赤:255, 緑:0, 青:128".
namespace retouch {
QString FormatRGBText(const QColor &color);
QColor ParseRGBText(const QString &text); // invalid when the text has another form

// 16 bits a channel, from the low word upwards blue, green, red, alpha.
constexpr quint64 Argb32To64(QRgb color)
{
    return quint64(qBlue(color)) * 257 | quint64(qGreen(color)) * 257 << 16 | quint64(qRed(color)) * 257 << 32 |
           quint64(qAlpha(color)) * 257 << 48;
}

constexpr double InchesToMetres(double inches)
{
    return inches * 0.0254;
}
constexpr double MetresToInches(double metres)
{
    return metres * 39.3700787401575;
}
} // namespace retouch
