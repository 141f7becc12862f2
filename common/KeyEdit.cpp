#include "common/KeyEdit.h"

#include <QKeyEvent>

void KeyEdit::keyPressEvent(QKeyEvent *event)
{
    constexpr int ofDialogs[] = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape, Qt::Key_Tab, Qt::Key_Backtab};
    const bool alone = !(event->modifiers() & ~(Qt::KeypadModifier | Qt::ShiftModifier));
    if (alone && std::find(std::begin(ofDialogs), std::end(ofDialogs), event->key()) != std::end(ofDialogs))
        return event->ignore();
    clear(); // the next stroke takes the place of the one before
    QKeySequenceEdit::keyPressEvent(event);
    if (keySequence().isEmpty())
        return;
    const QKeySequence pressed(keySequence()[0]);
    clear(); // without it, nobody would hear of the change before a second is over
    setKeySequence(pressed);
}
