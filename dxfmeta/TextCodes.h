#pragma once

#include <QList>
#include <QPointF>
#include <QString>

namespace dxf {

// Texts of drawings hold signs and formats as codes: "%%c25", "{\H0.7x;\S+0.1^-0.2;}".

struct TextFormat
{
    QString face;    // empty: that of all texts
    double size = 1; // of the height that the entity states
    double width = 1;
    int color = -1; // of colorTable; -1: that of the entity
    bool isItalic = false, isBold = false, isUnderlined = false;
    int alignment = -1; // of its paragraph: 0 left, 1 centred, 2 right; -1: as the whole text is attached
    bool operator==(const TextFormat &) const = default;
};

struct TextPiece
{
    QString text; // of a stack its upper half
    TextFormat format;
    enum Kind { Plain, Deviations, Fraction, Slanted } kind = Plain;
    QString lower = {};
};
using TextLine = QList<TextPiece>;

// Paragraphs as an entity places them.
struct TextBlock
{
    QString codes;
    QPointF at;
    double height = 0;
    double column = 0;      // lines are broken at this width; 0: never
    QPointF along = {1, 0}; // the direction of the lines
    bool isSeenFromBelow = false;
    int attachment = 1; // 1 to 9: which of its corners and middles stands at the point, from the upper left
    double spacing = 1;
    bool isFixed = false; // the distance of lines, whatever stands in them
};

// %%c, %%d and %%p as the signs φ, ° and ±; switches for underlining go.
QString ReplaceSpecialCodes(const QString &text);

// For narrow texts that are to fill some room: letters, digits and kana as wide as Japanese characters.
QString ToFullWidth(const QString &text);
// A pair of brackets for something that is still to be written gets more room.
QString WidenEmptyBrackets(const QString &text);

// The paragraphs of a text with formats. The height is that of the entity: some formats state their own.
QList<TextLine> ParagraphsOf(const QString &codes, double height);

// What is left of a single line without its formats. Text that only looks like codes stays.
QString StripFormatCodes(const QString &text);

} // namespace dxf
