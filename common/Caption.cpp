#include "common/Caption.h"

#include <QFontMetricsF>
#include <QTextBoundaryFinder>

using namespace Qt::StringLiterals;

QString FitTextWithEllipsis(const QFontMetricsF &metrics, const QString &text, double width, bool keepExtension)
{
    if (metrics.horizontalAdvance(text) <= width)
        return text;
    constexpr int longestExtension = 5; // more is no file's: "No.12 白 (壁付け)"
    qsizetype dot = keepExtension ? text.lastIndexOf(u'.') : -1;
    if (text.size() - dot - 1 > longestExtension)
        dot = -1;
    const QString end = u"..."_s + (dot >= 0 ? text.mid(dot) : QString());
    const QString body = dot >= 0 ? text.left(dot) : text;
    // Whole characters only: a pair of code units or a letter with its accent stays together.
    QList<qsizetype> cuts{0};
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, body);
    while (finder.toNextBoundary() > 0)
        cuts << finder.position();
    const auto tooLong = std::partition_point(cuts.begin() + 1, cuts.end(), [&](qsizetype cut) {
        return metrics.horizontalAdvance(body.left(cut) + end) <= width;
    });
    return body.left(*(tooLong - 1)) + end;
}
