/*
 * Turns colours into decimal "r,g,b" text and back; numbers after the third are ignored, and only
 * the low 8 bits of each count.
 */
#include "platform/Colors.h"

#include "platform/Text.h"

using namespace Qt::StringLiterals;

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
