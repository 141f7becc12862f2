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
    const auto first = std::find_if(text.begin(), text.end(), hasWidth);
    if (first == text.end())
        return text;
    QString result(text.constData(), first - text.begin());
    for (auto at = first; at != text.end();) {
        const auto runEnd = std::find_if_not(at, text.end(), hasWidth);
        result += QString(at, runEnd - at).normalized(QString::NormalizationForm_KC);
        at = std::find_if(runEnd, text.end(), hasWidth);
        result += QStringView(runEnd, at);
    }
    return result;
}

QString folded(const QString &text)
{
    return withoutWidth(text).toCaseFolded();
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

QString ComparePattern(const QString &value)
{
    QString pattern = QStringLiteral("*");
    QString piece;
    const auto closePiece = [&] {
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
