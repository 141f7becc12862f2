#include "editor/drawobj/LengthText.h"

#include "editor/drawobj/DrawContext.h"
#include "platform/FontSubstitution.h"

#include <QLocale>

QString FormatLength(double length, double scale)
{
    QLocale locale = QLocale::c();
    locale.setNumberOptions(QLocale::DefaultNumberOptions);
    return locale.toString(qint64(length * scale / 10));
}

void DrawLengthText(QPainter &painter, const QLineF &line, const QString &text, const LengthText &how)
{
    if (line.length() == 0 || text.isEmpty())
        return;
    // QLineF counts its angles the other way round.
    int angle = qRound(360 - line.angle()) % 360;
    bool above = how.left;
    if (angle >= 90 && angle <= 269) {
        angle += 180;
        above = !above;
    }
    const double height = how.style.pointSize * 3.514;
    QFont font = substitutedFont(how.style.font.face, std::max(qRound(height), 1));
    font.setBold(how.style.font.IsBold());
    font.setItalic(how.style.font.italic);
    const PainterState state(painter);
    painter.translate(line.center() + how.shift);
    painter.rotate(angle);
    painter.setFont(font);
    painter.setPen(how.color);
    const double width = QFontMetricsF(font).horizontalAdvance(text), distance = how.gap * 10 + height * 0.2;
    painter.drawText(QRectF(-width, above ? -distance - height : distance, width * 2, height),
                     Qt::AlignHCenter | Qt::AlignVCenter | Qt::TextDontClip, text);
}
