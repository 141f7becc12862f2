/*
 * Lays out paragraphs with formats and draws them on a canvas. drawBlock() reads the codes into
 * lines, breaks them at the column with wrapped(), works out the distances and hands the lines to
 * drawLine(), which goes through drawPlain() or DrawStackedFraction() piece by piece. A line is
 * laid out with its baseline at y = 0 and y growing upward; a transform then places it. Breaking,
 * aligning and advancing share widthOf(), so a change there affects all three.
 */
#include "dxfmeta/TextWriter.h"

#include "platform/FontSubstitution.h"

#include <QTextBoundaryFinder>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace dxf {

namespace {

const QString &faceOf(const TextFormat &format)
{
    return format.face.isEmpty() ? plainFace : format.face;
}

} // namespace

double emOf(const QString &face, double height)
{
    return emSizeOfCell(face, 1.1 * height);
}

double TextWriter::widthOf(const TextPiece &piece, double em)
{
    constexpr double slash = 0.3;
    const QString &face = faceOf(piece.format);
    const double upper = m_widths.widthOf(face, piece.text), lower = m_widths.widthOf(face, piece.lower);
    // Halves of 0.5 and 0.8 em take 0.8 em when one stands above the other, but 1.6 em with a
    // slash between them.
    const double both = piece.kind == TextPiece::Slanted ? upper + lower + slash : std::max(upper, lower);
    return both * em * piece.format.size * piece.format.width;
}

double TextWriter::widthOf(const TextLine &line, double em)
{
    double width = 0;
    for (const TextPiece &piece : line)
        width += widthOf(piece, em);
    return width;
}

// Blank text is left out; drawLine() still moves on by its width.
void TextWriter::drawPlain(const QString &text, const TextFormat &format, double em, int color, const QTransform &place)
{
    if (!text.trimmed().isEmpty())
        m_canvas.text({text, faceOf(format), em * format.size, format.width, format.isItalic, format.isBold, place},
                      color);
}

// The upper half begins in the middle of the line; the lower one touches it and stays on the line.
void TextWriter::DrawStackedFraction(const TextPiece &piece, double em, int color, const QTransform &place)
{
    const double size = em * piece.format.size, width = widthOf(piece, em);
    // With an em of 10 and size 1 the lower half drops to min(5 - 10, 0) = -5, so that its top
    // meets the middle. At size 0.5 or less the result is 0 and it stays on the baseline.
    const double middle = em / 2, low = std::min(middle - size, 0.0);
    // Beside a slash the lower half is set flush right, measured as a plain piece of its own.
    const double right = piece.kind == TextPiece::Slanted ? width - widthOf({piece.lower, piece.format}, em) : 0;
    drawPlain(piece.text, piece.format, em, color, QTransform::fromTranslate(0, middle) * place);
    drawPlain(piece.lower, piece.format, em, color, QTransform::fromTranslate(right, low) * place);
    const auto rule = [&](QPointF from, QPointF to) {
        m_canvas.line(place.map(from), place.map(to), {.color = color});
    };
    const double bar = middle - descent / 2 * em;
    if (piece.kind == TextPiece::Fraction)
        rule({0, bar}, {width, bar});
    else if (piece.kind == TextPiece::Slanted)
        rule({width / 2 - size / 4, 0}, {width / 2 + size / 4, em});
}

void TextWriter::drawLine(const TextLine &line, double em, int plainColor, const QTransform &place)
{
    double x = 0;
    for (const TextPiece &piece : line) {
        const double width = widthOf(piece, em), below = -descent * em * piece.format.size;
        const int color = piece.format.color < 0 || m_isMonochrome ? plainColor : piece.format.color;
        // The shift comes first in the product, so x runs along the text even when place turns it.
        const QTransform here = QTransform::fromTranslate(x, 0) * place;
        if (piece.kind == TextPiece::Plain)
            drawPlain(piece.text, piece.format, em, color, here);
        else
            DrawStackedFraction(piece, em, color, here);
        if (piece.format.isUnderlined)
            m_canvas.line(here.map(QPointF(0, below)), here.map(QPointF(width, below)), {.color = color});
        x += width;
    }
}

// Breaks a paragraph where it would become wider than its column.
QList<TextLine> TextWriter::wrapped(const TextLine &paragraph, double em, double column)
{
    // A stack counts as one character, so it cannot be broken, and positions in this string match
    // the lengths counted below. The finder sees the whole paragraph, so that a change of format
    // within a word makes no break.
    QString all;
    for (const TextPiece &piece : paragraph)
        all += piece.kind == TextPiece::Plain ? piece.text : QString(QChar::ObjectReplacementCharacter);
    QTextBoundaryFinder finder(QTextBoundaryFinder::Line, all);

    QList<TextLine> lines(1);
    TextLine word;
    double used = 0;
    const auto endWord = [&] {
        // Spaces at the end of a word may hang over the column. With a column of 10, 7 used and a
        // word of 3 plus a space of 1, the word still fits; used becomes 11 and the next word
        // starts a new line.
        TextLine bare = word;
        if (!bare.isEmpty()) {
            while (bare.last().text.endsWith(u' '))
                bare.last().text.chop(1);
        }
        // A word wider than the column stays whole. Without the test for used, it would leave an
        // empty line before it at the start of a paragraph.
        if (used > 0 && used + widthOf(bare, em) > column) {
            lines << TextLine();
            used = 0;
        }
        used += widthOf(word, em);
        for (const TextPiece &piece : word) {
            TextLine &line = lines.last();
            const bool isSame = !line.isEmpty() && line.last().kind == TextPiece::Plain &&
                                piece.kind == TextPiece::Plain && line.last().format == piece.format;
            if (isSame)
                line.last().text += piece.text;
            else
                line << piece;
        }
        word.clear();
    };
    qsizetype start = 0;
    for (const TextPiece &piece : paragraph) {
        const qsizetype length = piece.kind == TextPiece::Plain ? piece.text.size() : 1;
        for (qsizetype at = 0; at < length;) {
            finder.setPosition(start + at);
            const qsizetype next = finder.toNextBoundary();
            // The boundary counts from the start of the paragraph. With start 4, length 5 and next
            // 12, end is 5 and the word stays open for the following piece.
            const qsizetype end = next < 0 ? length : std::min(length, next - start);
            if (piece.kind == TextPiece::Plain)
                word << TextPiece{piece.text.mid(at, end - at), piece.format};
            else
                word << piece;
            at = end;
            if (start + at == next)
                endWord();
        }
        start += length;
    }
    endWord();
    return lines;
}

void TextWriter::drawBlock(const TextBlock &block, const QTransform &outer, int color)
{
    if (block.codes.isEmpty() || !(block.height > 0))
        return;
    const double em = emOf(plainFace, block.height);
    QList<TextLine> lines;
    for (const TextLine &paragraph : ParagraphsOf(block.codes, block.height))
        lines += block.column > 0 ? wrapped(paragraph, em, block.column) : QList<TextLine>{paragraph};

    // Larger letters and stacks need more room, unless the distance is fixed.
    constexpr double leastTall = 0.7; // stacks up to this size stay between the lines
    const double pitch = 1.1 * block.height * 1.67 / 1.2 * std::clamp(block.spacing, 0.25, 4.0);
    QList<double> pitches;
    double firstSize = 1, stackAbove = 0;
    for (const TextLine &line : lines) {
        double largest = 1, stack = 0;
        for (const TextPiece &piece : line) {
            largest = std::max(largest, piece.format.size);
            if (piece.kind != TextPiece::Plain)
                stack = std::max(stack, piece.format.size - leastTall);
        }
        if (pitches.isEmpty() && !block.isFixed)
            firstSize = largest;
        // The distance from the line above. A stack of size 1 adds 0.3 em to the distance of its
        // own line and to that of the line below.
        pitches << (block.isFixed ? pitch : pitch * largest + em * (stackAbove + stack));
        stackAbove = stack;
    }
    const int attachment = std::clamp(block.attachment, 1, 9) - 1;
    // From the first baseline to the last; the first entry has no line above it and is skipped.
    // There is at least one line, as ParagraphsOf() and wrapped() return no empty list, and the
    // maximum of the widths below needs that too.
    const double whole = std::accumulate(pitches.cbegin() + 1, pitches.cend(), 0.0);
    // The first baseline as seen from the point: below it when the top is attached, and when the
    // bottom is, so high that the last baseline ends up descent * em above it.
    double y = attachment / 3 == 0   ? -ascent * em * firstSize
               : attachment / 3 == 1 ? (whole + em) / 2 - ascent * em
                                     : whole + descent * em;
    // The direction must not have zero length, since it is divided by that length.
    const QPointF along = block.along / std::hypot(block.along.x(), block.along.y());
    const double side = block.isSeenFromBelow ? -1 : 1;
    const QTransform place = QTransform(along.x(), along.y(), -along.y() * side, along.x() * side, block.at.x(),
                                        block.at.y()) *
                             outer;
    QList<double> widths;
    for (const TextLine &line : lines)
        widths << widthOf(line, em);
    const double room = block.column > 0 ? block.column : std::ranges::max(widths);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const int stated = lines[i].isEmpty() ? -1 : lines[i].first().format.alignment;
        const int across = attachment % 3, alignment = stated < 0 ? across : stated;
        // In a room of 100 that is attached at its centre, a line of 60 starts at -50 when set
        // left, and at -10 when set right, where it ends at 50.
        const double x = (room * (alignment - across) - widths[i] * alignment) / 2;
        y -= i > 0 ? pitches[i] : 0;
        drawLine(lines[i], em, color, QTransform::fromTranslate(x, y) * place);
    }
}

} // namespace dxf
