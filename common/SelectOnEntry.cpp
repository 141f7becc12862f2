/*
 * Notes in m_entered that the mouse brought the focus, and selects the line's text once the button
 * is released over it.
 */
#include "common/SelectOnEntry.h"

#include <QFocusEvent>

SelectOnEntry::SelectOnEntry(QWidget &field, QLineEdit &line) : QObject(&field), m_line(line)
{
    field.installEventFilter(this);
    line.installEventFilter(this);
}

bool SelectOnEntry::eventFilter(QObject *watched, QEvent *event)
{
    // The release is awaited because the press itself sets the caret. Text selected by dragging
    // stays as it is.
    if (event->type() == QEvent::FocusIn)
        m_entered = static_cast<QFocusEvent *>(event)->reason() == Qt::MouseFocusReason;
    else if (event->type() == QEvent::MouseButtonPress && watched != &m_line)
        m_entered = false; // on an arrow
    else if (event->type() == QEvent::MouseButtonRelease && watched == &m_line && std::exchange(m_entered, false) &&
             !m_line.hasSelectedText())
        m_line.selectAll();
    return false;
}
