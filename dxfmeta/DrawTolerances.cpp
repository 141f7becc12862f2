/*
 * Draws tolerance frames as rows of boxes that hold signs and texts. DrawToleranceEntity sets up
 * coordinates in which a row is 1 high, splits the text into rows and cells and goes through each
 * cell from left to right. The helpers for signs and texts draw at the place they are given and
 * return the width they took, which moves the right edge on. A box is therefore drawn only after
 * its content, when its width is known.
 */
#include "dxfmeta/EntityDrawer.h"
#include "dxfmeta/TextCodes.h"
#include "platform/FontSubstitution.h"

#include <QTextStream>

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Qt::StringLiterals;

namespace dxf {

// Frames of geometric tolerances: rows of cells with signs and texts.

namespace {

// The position in the table is the letter that stands for the sign, so entries must keep their
// order and a sign without strokes still needs one.
struct ToleranceSymbol
{
    double width;        // of its cell; this and all lengths are parts of the height of the frame
    const char *strokes; // M and L go to a point; A draws an arc: centre, radius, start and sweep in degrees
    // Drawn in addition to the strokes; 0 for none.
    char16_t letter;
};

// The M puts the pen where the arc begins, at 0.625 + 0.425 = 1.05. Strokes that lead into an arc
// must end at its start in the same way.
constexpr char circle[] = "M 1.05 0.5 A 0.625 0.5 0.425 0 360";

// The letters of the fonts that hold the signs, from a on.
constexpr ToleranceSymbol symbols[] = {
    {1.2, "M 1.0 0.2 L 0.2 0.2 L 1.0 0.7", 0},                                                    // angularity
    {1.5, "M 1.3 0.1 L 0.2 0.1 M 0.75 0.1 L 0.75 0.8", 0},                                        // square to
    {1.5, "M 1.1 0.2 L 0.2 0.2 L 0.4 0.8 L 1.3 0.8 L 1.1 0.2", 0},                                // flatness
    {1.5, "M 0.2 0.2 L 1.3 0.2 A 0.75 0.2 0.55 0 180", 0},                                        // surface profile
    {1.25, circle, 0},                                                                            // roundness
    {1.2, "M 0.2 0.1 L 0.6 0.9 M 0.6 0.1 L 1.0 0.9", 0},                                          // parallel to
    {1.5, "M 0.2 0.1 L 0.6 0.9 M 0.9 0.1 L 1.3 0.9 M 1.05 0.5 A 0.75 0.5 0.3 0 360", 0},          // cylindricity
    {1.2, "M 0.2 0.1 L 0.7 0.6 M 0.6 0.7 L 0.8 0.5 L 1.0 0.9 L 0.6 0.7", 0},                      // run-out
    {1.25, "M 0.2 0.5 L 1.05 0.5 M 0.4 0.2 L 0.85 0.2 M 0.4 0.8 L 0.85 0.8", 0},                  // symmetry
    {1.25, "M 0.2 0.5 L 1.05 0.5 M 0.625 0.1 L 0.625 0.9 M 0.95 0.5 A 0.625 0.5 0.325 0 360", 0}, // position
    {1.5, "M 1.3 0.2 A 0.75 0.2 0.55 0 180", 0},                                                  // line profile
    {1.25, circle, u'L'},                                                                         // least material
    {1.25, circle, u'M'},                                                                         // most material
    {1.0, "M 0.2 0.1 L 0.8 0.9 M 0.8 0.5 A 0.5 0.5 0.3 0 360", 0},                                // diameter
    {1.0, "M 0.2 0.2 L 0.2 0.8 L 0.8 0.8 L 0.8 0.2 L 0.2 0.2", 0},                                // square
    {1.25, circle, u'P'},                                                                         // projected zone
    {1.0, "", 0},                                                                                 //
    {1.25, "M 1.05 0.5 A 0.625 0.5 0.425 0 360 M 0.85 0.5 A 0.625 0.5 0.225 0 360", 0},           // concentric
    {1.25, circle, u'S'},                                                                         // any size
    {1.8,
     "M 0.7 0.6 L 0.2 0.1 L 0.7 0.1 L 1.2 0.6 M 0.6 0.7 L 1.0 0.9 L 0.8 0.5 L 0.6 0.7 "
     "M 1.1 0.7 L 1.5 0.9 L 1.3 0.5 L 1.1 0.7",
     0},                                                                               // total run-out
    {1.5, "M 0.2 0.5 L 1.3 0.5", 0},                                                   // straightness
    {1.5, "M 0.2 0.8 L 0.2 0.2 L 1.1 0.2 L 1.1 0.8", 0},                               // counterbore
    {1.5, "M 0.2 0.7 L 0.75 0.2 L 1.3 0.7", 0},                                        // countersink
    {1.0, "M 0.2 0.9 L 0.8 0.9 M 0.5 0.9 L 0.5 0.2 M 0.3 0.7 L 0.5 0.2 L 0.7 0.7", 0}, // depth
    {2.4, "M 0.2 0.8 L 0.2 0.2 L 2.0 0.2 L 0.2 0.8", 0},                               // slope
    {2.9, "M 0.2 0.5 L 2.5 0.5 M 0.4 0.0 L 0.4 1.0 L 2.3 0.5 L 0.4 0.0", 0},           // taper
};

QPainterPath pathOf(const ToleranceSymbol &symbol)
{
    QPainterPath path;
    // The stream reads the literal in place without a copy, which holds because literals last as
    // long as the program.
    QTextStream strokes(QByteArray::fromRawData(symbol.strokes, qsizetype(qstrlen(symbol.strokes))));
    constexpr double radians = std::numbers::pi / 180;
    // Reads a letter and then its numbers, all parted by blanks. For "M 0.2 0.5 L 1.3 0.5", two
    // rounds move to (0.2, 0.5) and draw to (1.3, 0.5); the third finds no letter and the end, and
    // stops. An empty string stops at once. Letters other than M and L are taken as arcs, which
    // read three more numbers.
    for (QString action; !(strokes >> action).atEnd();) {
        double x = 0, y = 0;
        strokes >> x >> y;
        if (action == u"M") {
            path.moveTo(x, y);
        } else if (action == u"L") {
            path.lineTo(x, y);
        } else {
            double radius = 0, start = 0, sweep = 0;
            strokes >> radius >> start >> sweep;
            addArc(path, {x, y}, radius, start * radians, sweep * radians);
        }
    }
    return path;
}

} // namespace

// Returns the width of the cell.
double EntityDrawer::DrawToleranceSymbol(QChar code, const QTransform &cell)
{
    // Other characters take no room and draw nothing. Within the range the index is 0 to 25, so
    // the table needs all 26 entries: j is 9, the sign for position, 1.25 wide.
    if (code < u'a' || code > u'z')
        return 0;
    const ToleranceSymbol &symbol = symbols[code.unicode() - u'a'];
    strokePath(pathOf(symbol), cell);
    if (symbol.letter)
        drawToleranceText(QString(QChar(symbol.letter)), QTransform::fromTranslate(0.45, 0.15) * cell);
    return symbol.width;
}

// The letters stand apart like those of forms. The place is the lower left corner of the text.
double EntityDrawer::drawToleranceText(const QString &text, const QTransform &place)
{
    constexpr double height = 0.7, narrow = 0.5, wide = 0.7, descent = 0.14;
    // The room depends only on the number of narrow and wide characters, and the font is stretched
    // towards it: "0.05" gets 4 * 0.5 = 2. If it is naturally 1.6 wide, the factor is 1.25; at
    // 1.25 it would be 1.6 and is held at 1.3. The room is returned in full either way, also for
    // blanks, which aren't drawn.
    double width = 0;
    for (const QChar c : text)
        width += IsNarrowText(QStringView(&c, 1)) ? narrow : wide;
    const double em = emSizeOfCell(plainFace, height), natural = m_widths.widthOf(plainFace, text) * em;
    if (natural > 0 && !text.trimmed().isEmpty())
        m_canvas.text({text, plainFace, em, std::min(1.3, width / natural), false, false,
                       QTransform::fromTranslate(0, descent * em) * place},
                      m_pen.color);
    return width;
}

void EntityDrawer::DrawToleranceEntity(const DxfEntity &entity)
{
    m_pen.type = nullptr;
    const DimStyle style = m_file.dimStyle(entity);
    const double height = 2 * style.textHeight * style.overallScale;
    QPointF along = entity.has(11) ? entity.point(11) : QPointF(1, 0);
    // A direction without length would make the division below fail.
    if (along.isNull())
        along = {1, 0};
    // Along becomes as long as a row is high, and the frame's second axis is the same vector
    // turned by 90 degrees. For (3, 4) and a height of 10, they are (6, 8) and (-8, 6). One unit
    // in the frame is thus one row height both ways.
    along *= height / std::hypot(along.x(), along.y());
    const QPointF at = entity.point();
    const QTransform frame(along.x(), along.y(), -along.y(), along.x(), at.x(), at.y());
    const QTransform place = frame * m_insertion.place;

    // Rows end with ^J, cells with %%v; {\Fgdt;j} holds signs.
    const QString rows = m_file.text(entity.text(1)).replace(u"^J"_s, u"\n"_s);
    // The first row reaches from -0.5 to 0.5, so the entity's point is at half its height; further
    // rows go down by 1 each.
    double bottom = -0.5;
    for (const QString &row : rows.split(u'\n')) {
        double left = 0;
        for (const QString &cell : row.split(u"%%v"_s, Qt::KeepEmptyParts, Qt::CaseInsensitive)) {
            constexpr double margin = 0.15;
            double right = left;
            // Each round takes the text up to the next brace and then the signs within it.
            // "{\Fgdt;j}0.05" first gives no text and the sign j, 1.25 wide, then the text with 2
            // of room and two margins of 0.15. The cell is 3.55 wide.
            for (qsizetype i = 0; i < cell.size();) {
                const qsizetype sign = cell.indexOf(u'{', i), end = sign < 0 ? cell.size() : sign;
                if (const QString text = ReplaceSpecialCodes(cell.mid(i, end - i)); !text.isEmpty())
                    right += 2 * margin +
                             drawToleranceText(text, QTransform::fromTranslate(right + margin, bottom + 0.1) * place);
                i = end;
                if (sign < 0)
                    break;
                const qsizetype codes = cell.indexOf(u';', sign) + 1, last = cell.indexOf(u'}', sign);
                // Starts behind the semicolon, as the letters of the font's name would be drawn as
                // signs too. Without a semicolon codes is 0, and the character after the brace is
                // the first. Without a closing brace the signs go on to the end of the cell.
                for (qsizetype k = std::max(codes, sign + 1); k < (last < 0 ? cell.size() : last); ++k)
                    right += DrawToleranceSymbol(cell[k], QTransform::fromTranslate(right, bottom) * place);
                i = last < 0 ? cell.size() : last + 1;
            }
            // An empty cell gets no box and takes no room. Otherwise the next cell starts at this
            // one's right edge, so neighbours share a border.
            if (right > left) {
                QPainterPath box;
                box.addRect(left, bottom, right - left, 1);
                strokePath(box, place);
            }
            left = right;
        }
        bottom -= 1;
    }
}

} // namespace dxf
