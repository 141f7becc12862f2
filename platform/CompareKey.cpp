/*
 * Builds the strings by which texts are compared, sorted and searched. Keys and search patterns
 * both go through folded(), which composes marks, then reduces width, then folds case, so that a
 * pattern meets keys in the same form. OrderKey() further rewrites the numbers in a key so that
 * plain string comparison sorts them by value.
 */
#include "platform/CompareKey.h"

#include <algorithm>

namespace {

// Signs that have a full-width and a half-width form. "＼" is left alone: it is not the separator "\".
bool hasWidth(QChar c)
{
    return c == u'\u3000' || (c >= u'\uFF01' && c <= u'\uFFEE' && c != u'\uFF3C');
}

QString withoutWidth(const QString &text)
{
    const auto first = std::ranges::find_if(text, hasWidth);
    if (first == text.end())
        return text;
    QString result(text.constData(), first - text.begin());
    for (auto at = first; at != text.end();) {
        const auto runEnd = std::find_if_not(at, text.end(), hasWidth);
        // A whole run is normalized at once, since half-width "ｶﾞ" is two signs that must join
        // into "ガ". Signs outside the runs are copied as they are, or "①" would become "1".
        result += QString(at, runEnd - at).normalized(QString::NormalizationForm_KC);
        at = std::find_if(runEnd, text.end(), hasWidth);
        result += QStringView(runEnd, at);
    }
    return result;
}

// Files that come from a Mac have "ガ" as two signs.
QString composed(const QString &text)
{
    const auto isMark = [](QChar c) { return c >= u'\u0300' && c.isMark(); };
    return std::ranges::any_of(text, isMark) ? text.normalized(QString::NormalizationForm_C) : text;
}

QString folded(const QString &text)
{
    return withoutWidth(composed(text)).toCaseFolded();
}

} // namespace

QString CompareKey(const QString &text)
{
    QString key = folded(text);
    qsizetype size = key.size();
    while (size > 0 && key[size - 1] == u' ')
        --size;
    key.truncate(size);
    return key;
}

QString OrderKey(const QString &text)
{
    const QString key = CompareKey(text);
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    QString result;
    result.reserve(key.size() + 8);
    for (auto at = key.begin(); at != key.end();) {
        if (!isDigit(*at)) {
            result += *at++;
            continue;
        }
        const auto end = std::find_if_not(at, key.end(), isDigit);
        const auto first = std::find_if(at, end, [](QChar c) { return c != u'0'; });
        // Longer numbers are larger ones; zeros in front decide only between equal ones.
        result += u'0';
        result += QChar(char16_t(u'0' + (end - first)));
        result += QStringView(first, end);
        result += QChar(char16_t(u'0' + (first - at)));
        at = end;
    }
    return result;
}

bool ComesBefore(const QString &a, const QString &b)
{
    // Names such as "ABC" and "abc" share a key; the raw text then decides, which keeps the order
    // strict.
    return std::pair(OrderKey(a), a) < std::pair(OrderKey(b), b);
}

QString ComparePattern(const QString &value)
{
    QString pattern = QStringLiteral("*");
    QString piece;
    const auto closePiece = [&] {
        // Folding can itself yield "*" or "?" from full-width signs; these are literal and get
        // brackets, while wildcards typed in ASCII bypass this step. "IMG#*" gives "*img[0-9]**".
        for (const QChar c : folded(piece)) {
            if (c == u'[' || c == u'*' || c == u'?')
                pattern += u'[' + QString(c) + u']';
            else
                pattern += c;
        }
        piece.clear();
    };
    for (const QChar c : value) {
        if (c != u'*' && c != u'?' && c != u'#') {
            piece += c;
            continue;
        }
        closePiece();
        pattern += c == u'#' ? QStringLiteral("[0-9]") : QString(c);
    }
    closePiece();
    return pattern + u'*';
}
