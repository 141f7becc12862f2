#include "platform/Colors.h"

#include "platform/Text.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

Hsl RgbToHsl(Rgb color)
{
    const auto [r, g, b] = color;
    const float most = std::max({r, g, b}), least = std::min({r, g, b}), span = most - least;
    Hsl result{0, 0, (most + least) / 2};
    if (result.l > 0 && result.l < 1)
        result.s = span / (result.l < 0.5f ? 2 * result.l : 2 - 2 * result.l);
    if (span == 0)
        return result;
    if (r == most && g != most)
        result.h = (g - b) / span;
    else if (g == most && b != most)
        result.h = (b - r) / span + 2;
    else
        result.h = (r - g) / span + 4;
    result.h *= 60;
    return result;
}

Rgb HslToRgb(Hsl color)
{
    const float h = color.h - 360 * std::floor(color.h / 360);
    Rgb pure;
    if (h < 120)
        pure = {(120 - h) / 60, h / 60, 0};
    else if (h < 240)
        pure = {0, (240 - h) / 60, (h - 120) / 60};
    else
        pure = {(h - 240) / 60, 0, (360 - h) / 60};
    const auto mixed = [&](float channel) {
        const float m = 1 - color.s + 2 * color.s * std::min(channel, 1.0f);
        return color.l < 0.5f ? color.l * m : 2 * color.l + m * (1 - color.l) - 1;
    };
    return {mixed(pure.r), mixed(pure.g), mixed(pure.b)};
}

QString FormatRGBText(const QColor &color)
{
    return u"%1,%2,%3"_s.arg(color.red()).arg(color.green()).arg(color.blue());
}

QColor ParseRGBText(QStringView text)
{
    int channel[3] = {};
    int count = 0;
    for (const QStringView part : text.split(u',')) {
        if (count < 3)
            channel[count++] = ParseInt(part) & 0xFF;
    }
    return QColor(channel[0], channel[1], channel[2]);
}

QString retouch::FormatRGBText(const QColor &color)
{
    return u"赤:%1, 緑:%2, 青:%3"_s.arg(color.red()).arg(color.green()).arg(color.blue());
}

QColor retouch::ParseRGBText(const QString &text)
{
    static const QRegularExpression form(u"^赤:\\s*(\\d+),\\s*緑:\\s*(\\d+),\\s*青:\\s*(\\d+)"_s);
    const QRegularExpressionMatch match = form.match(text);
    if (!match.hasMatch())
        return {};
    return QColor(match.captured(1).toUInt() & 0xFF, match.captured(2).toUInt() & 0xFF,
                  match.captured(3).toUInt() & 0xFF);
}
