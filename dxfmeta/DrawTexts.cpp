#include "dxfmeta/EntityDrawer.h"
#include "dxfmeta/TextCodes.h"
#include "platform/FontSubstitution.h"

#include <QTextBoundaryFinder>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace dxf {

using namespace Qt::StringLiterals;

namespace {

// Parts of the em size.
constexpr double descent = 0.14, ascent = 0.86, capitals = 0.7;

// Texts are a little higher than they state, as CAD programs show them with faces of this kind.
double emOf(const QString &face, double height)
{
    return emSizeOfCell(face, 1.1 * height);
}

} // namespace

double EntityDrawer::widthOf(const TextPiece &piece, double em)
{
    const QString &face = piece.format.face.isEmpty() ? plainFace : piece.format.face;
    const double upper = m_widths.widthOf(face, piece.text), lower = m_widths.widthOf(face, piece.lower);
    const double both = piece.kind == TextPiece::Slanted ? upper + lower + 0.3 : std::max(upper, lower);
    return both * em * piece.format.size * piece.format.width;
}

// Draws pieces behind one another from the start of the baseline.
void EntityDrawer::drawPieces(const TextLine &line, double em, const QTransform &place)
{
    double x = 0;
    for (const TextPiece &piece : line) {
        const TextFormat &format = piece.format;
        const double size = em * format.size, width = widthOf(piece, em);
        const int color = format.color < 0 || m_options.monochrome ? m_pen.color : format.color;
        const auto put = [&](const QString &text, double right, double up) {
            if (text.trimmed().isEmpty())
                return;
            m_canvas.text({text, format.face.isEmpty() ? plainFace : format.face, size, format.width, format.isItalic,
                           format.isBold, QTransform::fromTranslate(x + right, up) * place},
                          color);
        };
        const auto rule = [&](QPointF from, QPointF to) {
            m_canvas.line(place.map(from), place.map(to), {.color = color});
        };
        if (piece.kind == TextPiece::Plain) {
            put(piece.text, 0, 0);
            if (format.isUnderlined)
                rule({x, -descent * size}, {x + width, -descent * size});
        } else {
            // The upper half begins in the middle of the line, the lower one touches it and stays on the line.
            const double middle = em / 2, low = std::min(middle - size, 0.0);
            put(piece.text, 0, middle);
            put(piece.lower, piece.kind == TextPiece::Slanted ? width - widthOf({piece.lower, format}, em) : 0, low);
            const double bar = middle - descent / 2 * em;
            if (piece.kind == TextPiece::Fraction)
                rule({x, bar}, {x + width, bar});
            else if (piece.kind == TextPiece::Slanted)
                rule({x + width / 2 - size / 4, 0}, {x + width / 2 + size / 4, em});
        }
        x += width;
    }
}

void EntityDrawer::drawTextLine(const DxfEntity &entity, int verticalCode)
{
    enum Across { Left, Center, Right, Aligned, Middle, Fit };
    enum Upright { Baseline, Bottom, Half, Top };
    enum Generation { Backward = 2, UpsideDown = 4 };
    const QString text = StripFormatCodes(m_file.text(entity.text(1)));
    const double height = entity.number(40);
    if (text.trimmed().isEmpty() || !(height > 0))
        return;

    const bool isNarrow = IsNarrowText(text);
    double em = emOf(plainFace, height), width = entity.number(41, 1);
    if (!(width > 0))
        width = 1;
    if (m_options.textMode) {
        width = std::min(width, 1.0);
        if (!isNarrow)
            em /= 1.3;
    }
    const int across = entity.whole(72), upright = entity.whole(verticalCode);
    const QPointF first = entity.point(10), second = entity.has(11) ? entity.point(11) : first;
    double angle = entity.number(50);
    double length = m_widths.widthOf(plainFace, text) * em * width;
    QPointF at = across || upright ? second : first, shift;
    if ((across == Aligned || across == Fit) && first != second) {
        const QPointF way = second - first;
        const double room = std::hypot(way.x(), way.y());
        angle = std::atan2(way.y(), way.x()) * 180 / M_PI;
        (across == Fit ? width : em) *= room / length;
        length = room;
        at = first;
    }
    if (across == Center || across == Middle)
        shift.setX(-length / 2);
    else if (across == Right)
        shift.setX(-length);
    // Japanese texts stand on the lower edge of their cells, others on the line.
    const double foot = isNarrow ? 0 : descent, head = isNarrow ? capitals : ascent;
    if (across == Middle || upright == Half)
        shift.setY((foot * (isNarrow ? 0 : 1) - head) / 2 * em);
    else if (upright == Top)
        shift.setY(-head * em);
    else
        shift.setY((upright == Bottom ? descent : foot) * em);

    const int generation = entity.whole(71);
    QTransform place = QTransform::fromTranslate(shift.x(), shift.y());
    place *= QTransform::fromScale(generation & Backward ? -1 : 1, generation & UpsideDown ? -1 : 1);
    place *= QTransform().rotate(angle) * QTransform::fromTranslate(at.x(), at.y()) * placeOf(entity);
    m_canvas.text({text, plainFace, em, width, int(entity.number(51)) != 0, false, place}, m_pen.color);
}

void EntityDrawer::DrawTextEntity(const DxfEntity &entity)
{
    if (resolve(entity, false))
        drawTextLine(entity, 73);
}

void EntityDrawer::DrawAttribEntity(const DxfEntity &entity)
{
    enum { Invisible = 1, Constant = 2 };
    const int flags = entity.whole(70);
    const bool isPattern = entity.name == "ATTDEF" && !(flags & Constant); // only what is inserted has a text
    if (resolve(entity, false) && !(flags & Invisible) && !isPattern)
        drawTextLine(entity, 74);
}

// Breaks a paragraph where it would become wider than its column.
QList<TextLine> EntityDrawer::wrapped(const TextLine &paragraph, double em, double column)
{
    QString all;
    for (const TextPiece &piece : paragraph)
        all += piece.kind == TextPiece::Plain ? piece.text : QString(QChar::ObjectReplacementCharacter);
    QTextBoundaryFinder finder(QTextBoundaryFinder::Line, all);

    QList<TextLine> lines(1);
    TextLine word;
    const auto widthOfAll = [&](const TextLine &pieces) {
        double width = 0;
        for (const TextPiece &piece : pieces)
            width += widthOf(piece, em);
        return width;
    };
    double used = 0;
    const auto endWord = [&] {
        TextLine bare = word;
        if (!bare.isEmpty()) {
            while (bare.last().text.endsWith(u' '))
                bare.last().text.chop(1);
        }
        if (used > 0 && used + widthOfAll(bare) > column) {
            lines << TextLine();
            used = 0;
        }
        used += widthOfAll(word);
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

void EntityDrawer::drawTextBlock(const TextBlock &block)
{
    if (block.codes.isEmpty() || !(block.height > 0))
        return;
    const double em = emOf(plainFace, block.height);
    QList<TextLine> lines;
    for (const TextLine &paragraph : ParagraphsOf(block.codes, block.height))
        lines += block.column > 0 ? wrapped(paragraph, em, block.column) : QList<TextLine>{paragraph};

    // Larger letters need more room, unless the distance is fixed.
    const double pitch = 1.1 * block.height * 1.67 / 1.2 * std::clamp(block.spacing, 0.25, 4.0);
    QList<double> pitches;
    for (const TextLine &line : lines) {
        double largest = 1;
        for (const TextPiece &piece : line)
            largest = std::max(largest, piece.format.size);
        pitches << pitch * (block.isFixed ? 1 : largest);
    }
    const int attachment = std::clamp(block.attachment, 1, 9) - 1;
    const double whole = std::accumulate(pitches.cbegin() + 1, pitches.cend(), 0.0);
    double y = attachment / 3 == 0   ? -ascent * em * pitches[0] / pitch
               : attachment / 3 == 1 ? (whole + em) / 2 - ascent * em
                                     : whole + descent * em;
    const QPointF along = block.along / std::hypot(block.along.x(), block.along.y());
    const double side = block.isSeenFromBelow ? -1 : 1;
    const QTransform place = QTransform(along.x(), along.y(), -along.y() * side, along.x() * side, block.at.x(),
                                        block.at.y()) *
                             m_insertion.place;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        double width = 0;
        for (const TextPiece &piece : lines[i])
            width += widthOf(piece, em);
        y -= i > 0 ? pitches[i] : 0;
        drawPieces(lines[i], em, QTransform::fromTranslate(-width * (attachment % 3) / 2, y) * place);
    }
}

void EntityDrawer::DrawMTextEntity(const DxfEntity &entity)
{
    if (!resolve(entity, false))
        return;
    QByteArray bytes; // in pieces of 250, which may end inside a character
    for (const DxfGroup &group : entity.groups) {
        if (group.code == 1 || group.code == 3)
            bytes += group.value;
    }
    TextBlock block;
    block.codes = m_file.text(bytes);
    block.at = entity.point();
    block.height = entity.number(40);
    block.column = entity.number(41);
    const double angle = entity.number(50) * M_PI / 180;
    block.along = entity.has(11) ? entity.point(11) : QPointF();
    if (block.along.isNull())
        block.along = {std::cos(angle), std::sin(angle)};
    block.isSeenFromBelow = entity.number(230, 1) < 0;
    block.attachment = entity.whole(71, 1);
    block.spacing = entity.number(44, 1);
    constexpr int fixed = 2;
    block.isFixed = entity.whole(73) == fixed;
    drawTextBlock(block);
}

} // namespace dxf
