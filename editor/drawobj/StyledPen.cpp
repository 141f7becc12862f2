/*
 * Makes pens from stored style words and straightens line ends. The dash pattern is worked out in
 * board units first, then corrected for round caps and turned into the multiples of pen width that
 * Qt expects.
 */
#include "editor/drawobj/StyledPen.h"

#include <QtMath>

#include <cmath>

namespace {

// Dashes and gaps in board units.
QList<double> dashes(int kind, double width)
{
    const double mm = width / 10;
    // A width of 3 gives 7.5, 10 gives 12, and 40 only 28.8.
    const double unit = mm <= 0.5 ? 7.5 : mm <= 2 ? 1.2 * width : 1.2 * (mm / 10 + 2) * 10;
    const double spread = mm >= 7.8 ? 0.4 : mm >= 5.8 ? 0.6 : mm >= 3.8 ? 0.8 : 1;
    const double gap = spread * unit, dash = unit * (mm > 0.4 ? 4 : 3), dot = width;
    switch (kind) {
    case 1:
        return {unit * 3, gap};
    case 2:
        return mm <= 0.4 ? QList<double>{2, 9} : QList<double>{dot, spread * width};
    case 3:
        return {dash, gap, dot, gap};
    case 4:
        return {dash, gap, dot, gap, dot, gap};
    default:
        return {};
    }
}

} // namespace

QPen CreateStyledPen(quint32 style, double width, const QColor &color)
{
    const bool flat = style & 0xF00;
    // Also keeps the division by width below from meeting zero.
    width = std::max(width, 1.0);
    QPen pen(color, width, Qt::SolidLine, flat ? Qt::FlatCap : Qt::RoundCap, flat ? Qt::MiterJoin : Qt::RoundJoin);
    pen.setMiterLimit(flat ? 10 : 2);
    QList<double> pattern = dashes(int(style & 0xF), width);
    for (qsizetype i = 0; i < pattern.size(); ++i) {
        // At width 10, a dash of 36 and a gap of 12 become 26 and 22; the caps add the 10 again. A
        // dot would shrink to 0, hence the least length.
        if (!flat) // round caps reach into the gaps
            pattern[i] = std::max(pattern[i] + (i % 2 ? width : -width), 0.01);
        pattern[i] /= width;
    }
    if (!pattern.isEmpty())
        pen.setDashPattern(pattern);
    return pen;
}

QPointF StraightFrom(QPointF start, QPointF end, double lean)
{
    const QPointF by = end - start;
    const bool upright = std::abs(by.x()) < std::abs(by.y());
    if (std::abs(upright ? by.x() : by.y()) <= lean)
        upright ? end.setX(start.x()) : end.setY(start.y());
    return end;
}

QPoint SnapPointToAngleStep(QPoint end, QPoint start)
{
    const QPoint away = end - start;
    // From the origin, (100, 20) leans 11.3 degrees and turns to 15, giving (99, 26).
    const double step = M_PI / 12, angle = std::round(std::atan2(away.y(), away.x()) / step) * step;
    const double length = std::hypot(away.x(), away.y());
    return start + QPoint(qRound(length * std::cos(angle)), qRound(length * std::sin(angle)));
}
