#pragma once

#include "common/Look.h"

#include <QAbstractScrollArea>
#include <QLabel>
#include <QPainter>

// One line that gives way to everything else, and says so when it is cut. A status bar with it never grows.
class CutLabel : public QLabel
{
public:
    QSize minimumSizeHint() const override { return {0, QLabel::minimumSizeHint().height()}; }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        const QRect place = contentsRect();
        style()->drawItemText(&painter, place, Qt::AlignVCenter | Qt::AlignLeft, palette(), isEnabled(),
                              fontMetrics().elidedText(text(), Qt::ElideRight, place.width()), foregroundRole());
    }
};

// For units, hints and names of values, which stand back behind the values.
inline QLabel *MakeSoft(QLabel *label)
{
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, lookColours().softText);
    label->setPalette(palette);
    return label;
}

inline QLabel *MakeBold(QLabel *label)
{
    QFont font = label->font();
    font.setBold(true);
    label->setFont(font);
    return label;
}

// In a list without rows, from its paintEvent: what to do next.
inline void PaintEmptyText(QAbstractScrollArea &list, const QString &text)
{
    QPainter painter(list.viewport());
    painter.setPen(list.palette().color(QPalette::PlaceholderText));
    painter.drawText(list.viewport()->rect().adjusted(Space::around, Space::around, -Space::around, -Space::around),
                     Qt::AlignCenter | Qt::TextWordWrap, text);
}
