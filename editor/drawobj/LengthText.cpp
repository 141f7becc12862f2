/*
 * Turns a length into text and places it beside a line. Drawing and hit area share one placement
 * step, which yields a transform, an unturned box and a font, so the area tested is the area
 * written to. The box is relative to the shifted middle of the line.
 */
#include "editor/drawobj/LengthText.h"

#include "editor/drawobj/DrawContext.h"
#include "platform/FontSubstitution.h"

#include <QLocale>

QString FormatLength(double length, double scale)
{
    QLocale locale = QLocale::c();
    // The C locale leaves out group separators until its options are reset. 1234 at 1:100 gives
    // 1234 * 100 / 10 = 12340, written as 12,340.
    locale.setNumberOptions(QLocale::DefaultNumberOptions);
    return locale.toString(qRound64(length * scale / 10));
}

namespace {

struct Placed
{
    QTransform turn;
    QRectF box;
    QFont font;
};

Placed place(const QLineF &line, const QString &text, const LengthText &how)
{
    // QLineF counts its angles the other way round.
    int angle = qRound(360 - line.angle()) % 360;
    bool above = how.left;
    // A line running left has angle 180 and gets 360, so its text reads from left to right. After
    // this half turn the text's own top faces the other side of the line, hence the flip of above.
    if (angle >= 90 && angle <= 269) {
        angle += 180;
        above = !above;
    }
    const double height = how.style.pointSize * 3.514;
    QFont font = substitutedFont(how.style.font.face, std::max(qRound(height), 1));
    font.setBold(how.style.font.IsBold());
    font.setItalic(how.style.font.italic);
    if (how.style.charSpacing > 0)
        font.setLetterSpacing(QFont::PercentageSpacing, how.style.charSpacing);
    const QPointF middle = line.center() + how.shift;
    const double width = QFontMetricsF(font).horizontalAdvance(text), distance = how.gap * 10 + height * 0.2;
    return {QTransform::fromTranslate(middle.x(), middle.y()).rotate(angle),
            {-width / 2, above ? -distance - height : distance, width, height},
            font};
}

} // namespace

void DrawLengthText(QPainter &painter, const QLineF &line, const QString &text, const LengthText &how)
{
    if (line.length() == 0 || text.isEmpty())
        return;
    const Placed placed = place(line, text, how);
    const PainterState state(painter);
    painter.setTransform(placed.turn, true);
    painter.setFont(placed.font);
    painter.setPen(how.color);
    painter.drawText(placed.box, Qt::AlignCenter | Qt::TextDontClip, text);
}

QPolygonF GetLengthTextArea(const QLineF &line, const QString &text, const LengthText &how)
{
    const Placed placed = place(line, text, how);
    return placed.turn.map(QPolygonF(placed.box));
}
