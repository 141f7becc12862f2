#include "platform/Colors.h"

#include "platform/Text.h"

#include <QRegularExpression>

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
