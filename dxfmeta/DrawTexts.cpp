/*
 * Draws texts of one line, attributes and texts of several lines. The first two share
 * drawTextLine, which works out size, stretch and alignment and then hands a TextRun to the
 * canvas, or to drawVertically for vertical styles. Texts of several lines are only gathered into
 * a TextBlock here and laid out by m_texts.
 */
#include "dxfmeta/EntityDrawer.h"

#include <algorithm>
#include <cmath>

namespace dxf {

// The upright alignment stands under 73 in a text but under 74 in an attribute, so the caller
// states the code.
void EntityDrawer::drawTextLine(const DxfEntity &entity, int verticalCode)
{
    enum Across { Left, Center, Right, Aligned, Middle, Fit };
    enum Upright { Baseline, Bottom, Half, Top };
    enum Generation { Backward = 2, UpsideDown = 4 };
    QString text = StripFormatCodes(m_file.text(entity.text(1)));
    const double height = entity.number(40);
    const int across = entity.whole(72), upright = entity.whole(verticalCode);
    // This must come before the measuring below, since it can change both the characters and their
    // width.
    if (m_options.textMode)
        text = across == Fit ? ToFullWidth(text) : WidenEmptyBrackets(text);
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
    const QPointF first = entity.point(10), second = entity.has(11) ? entity.point(11) : first;
    double angle = entity.number(50);
    double length = m_widths.widthOf(plainFace, text) * em * width;
    // Any alignment other than left on the baseline refers to the second point; without one,
    // second equals first.
    QPointF at = across || upright ? second : first, shift;
    // The text is made to span both points, and their direction replaces the stated angle. If it
    // is 20 long with 10 of room, Fit halves only the width factor, Aligned the whole size. Equal
    // points would give no direction, and a length of 0 can't be divided by.
    if ((across == Aligned || across == Fit) && first != second && length > 0) {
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
    // The shift moves the text so that the wanted height falls on the origin. With a foot of 0, a
    // head of 0.7 and an em of 10, the middle needs -3.5 and the top -7.
    if (across == Middle || upright == Half)
        shift.setY((foot - head) / 2 * em);
    else if (upright == Top)
        shift.setY(-head * em);
    else
        shift.setY((upright == Bottom ? descent : foot) * em);

    const int generation = entity.whole(71);
    // The order matters: the text is first shifted to its alignment point, then mirrored and
    // turned about that point, and only then moved to its place.
    QTransform place = QTransform::fromTranslate(shift.x(), shift.y());
    place *= QTransform::fromScale(generation & Backward ? -1 : 1, generation & UpsideDown ? -1 : 1);
    place *= QTransform().rotate(angle) * QTransform::fromTranslate(at.x(), at.y()) * placeOf(entity);
    // The angle of code 51 is cut to whole degrees, so a slant below one degree counts as none.
    const TextRun run{text, plainFace, em, width, int(entity.number(51)) != 0, false, place};
    if (m_file.isVertical(entity.text(7)))
        drawVertically(run);
    else
        m_canvas.text(run, m_pen.color);
}

// The line itself runs downwards; in it, each Japanese character is turned so that it stands upright.
void EntityDrawer::drawVertically(const TextRun &run)
{
    const QStringView lying = u"ー―…‥～－＝（）「」『』【】［］｛｝〔〕〈〉《》"; // they follow the line
    double x = 0;
    for (const QChar c : run.text) {
        TextRun one = run;
        one.text = c;
        const double room = m_widths.widthOf(run.face, one.text) * run.em * run.width;
        const QPointF middle(room / 2, (ascent - descent) / 2 * run.em);
        // A wide character is turned by a quarter about the middle of its own cell, so it keeps
        // its room in the line. Narrow ones and the signs in lying keep an empty transform and
        // follow the line. The step along x comes after the turn, or it would be turned as well.
        QTransform turn;
        if (!IsNarrowText(one.text) && !lying.contains(c))
            turn = QTransform::fromTranslate(-middle.x(), -middle.y()) * QTransform().rotate(90) *
                   QTransform::fromTranslate(middle.x(), middle.y());
        one.place = turn * QTransform::fromTranslate(x, 0) * run.place;
        if (!c.isSpace())
            m_canvas.text(one, m_pen.color);
        x += room;
    }
}

void EntityDrawer::DrawTextEntity(const DxfEntity &entity)
{
    drawTextLine(entity, 73);
}

void EntityDrawer::DrawAttribEntity(const DxfEntity &entity)
{
    enum { Invisible = 1, Constant = 2 };
    const int flags = entity.whole(70);
    // The text of an ATTDEF is drawn only if it is constant.
    const bool isPattern = entity.name == "ATTDEF" && !(flags & Constant); // only what is inserted has a text
    if (resolve(entity, false) && !(flags & Invisible) && !isPattern)
        drawTextLine(entity, 74);
}

void EntityDrawer::DrawMTextEntity(const DxfEntity &entity)
{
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
    // Angle 50 counts only when 11 gives no direction: 90 degrees become (0, 1).
    if (block.along.isNull())
        block.along = {std::cos(angle), std::sin(angle)};
    block.isSeenFromBelow = entity.number(230, 1) < 0;
    block.attachment = entity.whole(71, 1);
    block.spacing = entity.number(44, 1);
    constexpr int fixed = 2;
    block.isFixed = entity.whole(73) == fixed;
    m_texts.drawBlock(block, m_insertion.place, m_pen.color);
}

} // namespace dxf
