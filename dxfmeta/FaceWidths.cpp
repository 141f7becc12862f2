/*
 * Measures how much room text takes in a font, as parts of the em size, and tells whether text has
 * only narrow characters. Characters are measured singly at fontPixels and kept for each face, so
 * that longer texts are added up from the table, without kerning between neighbours.
 */
#include "dxfmeta/FaceWidths.h"

#include "platform/FontSubstitution.h"

#include <QFontMetricsF>

#include <algorithm>

namespace dxf {

double FaceWidths::widthOf(const QString &face, char32_t character)
{
    QHash<char32_t, double> &widths = m_faces[face];
    const auto found = widths.constFind(character);
    if (found != widths.cend())
        return *found;
    const QFontMetricsF metrics(substitutedFont(face, fontPixels));
    return *widths.insert(character, metrics.horizontalAdvance(QString::fromUcs4(&character, 1)) / fontPixels);
}

double FaceWidths::widthOf(const QString &face, QStringView text)
{
    double width = 0;
    for (const char32_t character : text.toUcs4())
        width += widthOf(face, character);
    return width;
}

QList<double> FaceWidths::ends(const QString &face, QStringView text, double em)
{
    QList<double> ends;
    double at = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        // A surrogate pair gives the same end twice, so that the list has one entry for each QChar
        // of the text.
        const bool isPair = text[i].isHighSurrogate() && i + 1 < text.size();
        at += em * widthOf(face, isPair ? QChar::surrogateToUcs4(text[i], text[i + 1]) : char32_t(text[i].unicode()));
        ends << at;
        if (isPair) {
            ends << at;
            ++i;
        }
    }
    return ends;
}

// Empty text counts as narrow.
bool IsNarrowText(QStringView text)
{
    constexpr char16_t firstWide = 0x2E80, firstNarrowKana = 0xFF61, lastNarrowKana = 0xFF9F;
    return std::ranges::none_of(text, [](QChar c) {
        return c.unicode() >= firstWide && (c.unicode() < firstNarrowKana || c.unicode() > lastNarrowKana);
    });
}

} // namespace dxf
