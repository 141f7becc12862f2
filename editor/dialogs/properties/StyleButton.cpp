/*
 * A checkable tool button with a third, mixed state, which is kept beside the checked state and
 * drawn over it. A click ends the mixed state.
 */
#include "editor/dialogs/properties/StyleButton.h"

#include "common/Look.h"

#include <QPainter>

StyleButton::StyleButton(const QString &icon, const QString &tip, QWidget *parent) : QToolButton(parent)
{
    setIcon(Icon(icon));
    setToolTip(tip);
    setCheckable(true);
    setFocusPolicy(Qt::TabFocus);
    connect(this, &QToolButton::clicked, this, [this](bool on) {
        m_mixed = false;
        emit changed(on);
    });
}

void StyleButton::SetValue(std::optional<bool> on)
{
    m_mixed = !on;
    setChecked(on.value_or(false));
    // From off to mixed the checked state stays the same, so setChecked() would not repaint.
    update();
}

void StyleButton::paintEvent(QPaintEvent *event)
{
    QToolButton::paintEvent(event);
    if (!m_mixed)
        return;
    // Some have it, some do not: half of the mark of a pressed button.
    QPainter painter(this);
    painter.setPen(Qt::NoPen);
    painter.setBrush(lookColours().accent);
    painter.drawRect(QRect(6, height() - 4, width() - 12, 2));
}
