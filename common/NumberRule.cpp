/*
 * Decides which texts count as numbers, whether they lie within the limits, how a number is
 * written and what is said about a wrong text. Test builds on Read, and Nearest on Write, so a
 * value that is handed on matches its written form.
 */
#include "common/NumberRule.h"

#include "common/Messages.h"
#include "platform/Text.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<double> NumberRule::Read(const QString &text) const
{
    static const QRegularExpression whole(u"^[+-]?[0-9]+$"_s);
    static const QRegularExpression decimal(u"^[+-]?(?=[0-9.])[0-9]*\\.?[0-9]*$"_s);
    static const QRegularExpression grouped(u"^[+-]?[0-9]{1,3}(,[0-9]{3})+(\\.|$)"_s);
    QString trimmed = NormalizeDigits(text.trimmed()).replace(u'，', u',');
    if (trimmed.isEmpty())
        return mayBeEmpty ? std::optional(0.0) : std::nullopt;
    // "12,345" loses its comma and reads as 12345; "12,34" keeps it and is no number.
    if (grouped.match(trimmed).hasMatch())
        trimmed.remove(u',');
    if (!(decimals > 0 ? decimal : whole).match(trimmed).hasMatch())
        return {};
    return trimmed.toDouble(); // a lone point counts as 0
}

NumberRule::Check NumberRule::Test(const QString &text) const
{
    const std::optional<double> value = Read(text);
    if (!value)
        return Check::NoNumber;
    const bool empty = text.trimmed().isEmpty();
    // An allowed empty text is good even where its 0 lies outside the limits.
    return empty || (*value >= minimum && *value <= maximum) ? Check::Good : Check::OutOfRange;
}

QString NumberRule::Write(double value) const
{
    QString text = QString::number(value, 'f', decimals);
    // 2.50 becomes 2.5 and 3.00 becomes 3, while 100 has no point and keeps its zeros.
    if (trimZeros && text.contains(u'.')) {
        while (text.endsWith(u'0'))
            text.chop(1);
        if (text.endsWith(u'.'))
            text.chop(1);
    }
    return text == u"-0" ? u"0"_s : text;
}

QString NumberRule::Explain(Check fault) const
{
    if (!message.isEmpty())
        return message;
    // The minimum fills the first %s, the maximum the next.
    QString text = GetMessageByCode(fault == Check::OutOfRange ? 30 : 26).value_or(AppMessage()).text;
    for (const double limit : {minimum, maximum})
        if (const qsizetype at = text.indexOf(u"%s"_s); at >= 0)
            text.replace(at, 2, QString::number(limit, 'g', 10));
    return text;
}
