/*
 * Reads and writes numbers, dates and lists as text. ParseInt and ParseDouble both let
 * leadingNumber cut out what counts as the number, so text behind it does no harm.
 * IsValidNumberText is stricter and looks at the whole text, while ReadDate tries a fixed row of
 * forms.
 */
#include "platform/Text.h"

#include <algorithm>
#include <climits>

using namespace Qt::StringLiterals;

namespace {

// The length of the number at the beginning of text, after its blanks; point: with fraction and exponent.
QStringView leadingNumber(QStringView text, bool point)
{
    constexpr qsizetype longest = 1000; // the time it takes grows with the square
    text = text.trimmed().left(longest);
    qsizetype at = !text.isEmpty() && (text[0] == u'-' || text[0] == u'+') ? 1 : 0;
    const auto digits = [&] {
        const qsizetype start = at;
        while (at < text.size() && text[at] >= u'0' && text[at] <= u'9')
            ++at;
        return at - start;
    };
    qsizetype count = digits();
    if (point && at < text.size() && text[at] == u'.') {
        ++at;
        count += digits();
    }
    // Digits on either side of the point will do, so ".5" and "5." are numbers, but "-" and "."
    // give an empty view, which is read as 0.
    if (count == 0)
        return {};
    if (point && at < text.size() && (text[at] == u'e' || text[at] == u'E')) {
        // Remembers where the exponent begins, to step back when no digits follow: "1.5e" is 1.5
        // and "2e+" is 2.
        const qsizetype mantissa = at++;
        if (at < text.size() && (text[at] == u'-' || text[at] == u'+'))
            ++at;
        if (digits() == 0)
            at = mantissa;
    }
    return text.left(at);
}

} // namespace

int ParseInt(QStringView text)
{
    const double value = leadingNumber(text, false).toDouble();
    // Clamped while still a double, because casting one that is out of range to int is undefined;
    // 99999999999 becomes INT_MAX.
    return int(std::clamp(value, double(INT_MIN), double(INT_MAX)));
}

double ParseDouble(QStringView text)
{
    return leadingNumber(text, true).toDouble();
}

QString FormatIntWithCommas(qint64 number)
{
    QString text = QString::number(number);
    const qsizetype first = number < 0 ? 1 : 0;
    // Goes from right to left, so that an inserted comma doesn't shift the places still to come:
    // -1234567 gets commas at 5 and 2. Stopping at first keeps -123 from becoming "-,123".
    for (qsizetype at = text.size() - 3; at > first; at -= 3)
        text.insert(at, u',');
    return text;
}

bool IsValidNumberText(QStringView text)
{
    if (text.isEmpty())
        return false;
    // Counted with the sign. A text this short may have an incomplete group: "1,2" passes, "12,34"
    // doesn't.
    const bool isShort = text.size() < 4;
    if (text[0] == u'-')
        text = text.mid(1);
    qsizetype comma = -1, point = -1;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const QChar c = text[at];
        // True just behind three characters after the last comma, where the next comma or the
        // point has to stand. The first comma may stand at 1 to 3.
        const bool groupEnds = comma >= 0 && at == comma + 4;
        if (c == u',') {
            if (at == 0 || point >= 0 || (comma < 0 ? at > 3 : !groupEnds))
                return false;
            comma = at;
        } else if (c == u'.') {
            if (point >= 0 || (comma >= 0 && !groupEnds))
                return false;
            point = at;
        } else if (c < u'0' || c > u'9') {
            return false;
        }
    }
    // A point behind the comma has had its group checked above; otherwise the text must end with a
    // full group. "12,34" has its comma at 2 and would need size 6, but has 5.
    return comma < 0 || isShort || point > comma || text.size() == comma + 4;
}

QString NormalizeDigits(QString text)
{
    for (QChar &c : text)
        if ((c >= u'０' && c <= u'９') || c == u'－' || c == u'＋' || c == u'．')
            c = QChar(c.unicode() - 0xFEE0); // the distance to the half-width form
    return text;
}

QDate ReadDate(const QString &text)
{
    // This form turns full-width digits and slashes into plain ones, so the patterns below need no
    // second set.
    const QString plain = text.normalized(QString::NormalizationForm_KC).trimmed();
    for (const QString &form : {u"yyyy/M/d"_s, u"yyyy-M-d"_s, u"yyyy.M.d"_s, u"yyyy年M月d日"_s, u"yyyyMMdd"_s})
        if (const QDate date = QDate::fromString(plain, form); date.isValid())
            return date;
    return {};
}

QStringList SplitString(QStringView text, QChar separator)
{
    QStringList parts;
    for (const QStringView part : text.split(separator))
        parts << part.trimmed().toString();
    // split gives at least one part, so last() is there even for an empty text. Just one part
    // goes: "a,," gives "a" and "".
    if (parts.last().isEmpty())
        parts.removeLast();
    return parts;
}
