/*
 * Helps with typing into single fields. CQXCharEdit judges its text in CheckText, and both the
 * hint while typing and the message in Validate take their words from Refusal. KeyEdit records one
 * key stroke, and SelectOnEntry watches a field and its line to select the whole text when someone
 * enters.
 */
#include "common/Edits.h"

#include "common/Messages.h"

#include <QFocusEvent>
#include <QKeyEvent>
#include <QToolTip>

CQXCharEdit::CQXCharEdit(QWidget *parent) : QLineEdit(parent)
{
    // textEdited comes from typing only, so setText shows no hint.
    connect(this, &QLineEdit::textEdited, this, &CQXCharEdit::ShowHint);
}

CQXCharEdit::Check CQXCharEdit::CheckText(const QString &text) const
{
    // Spaces at the ends do not count: a text of blanks is empty. Characters are checked only for
    // file names, so "a?b" is good elsewhere.
    const QString name = text.trimmed();
    if (name.isEmpty())
        return m_allowEmpty ? Check::Good : Check::Empty;
    constexpr QStringView forbidden = u"\\/:,;*?\"<>|";
    const bool bad = m_fileName && std::ranges::any_of(forbidden, [&name](QChar c) { return name.contains(c); });
    return bad ? Check::FileNameCharacter : Check::Good;
}

QString CQXCharEdit::Refusal() const
{
    const Check check = CheckText(text());
    const auto message = GetMessageByCode(check == Check::Empty ? 25 : 24);
    return check == Check::Good || !message ? QString() : message->text;
}

void CQXCharEdit::ShowHint()
{
    // An empty field explains itself; the empty string also takes away a hint still showing.
    const bool obvious = CheckText(text()) == Check::Empty;
    QToolTip::showText(mapToGlobal(QPoint(0, height() / 2)), obvious ? QString() : Refusal(), this);
}

bool CQXCharEdit::Validate()
{
    if (IsTextAllowed())
        return true;
    selectAll();
    AppMessageBox(this, Refusal(), QMessageBox::Warning);
    setFocus();
    selectAll();
    return false;
}

// Puts m_validText back without a message, where Validate asks the user to correct the text.
void CQXCharEdit::Recover()
{
    if (IsTextAllowed())
        return;
    setText(m_validText);
    setFocus();
    selectAll();
}

void KeyEdit::keyPressEvent(QKeyEvent *event)
{
    constexpr int ofDialogs[] = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape, Qt::Key_Tab, Qt::Key_Backtab};
    // With Ctrl or Alt these keys can be recorded; alone or with Shift they go on to the dialog.
    const bool alone = !(event->modifiers() & ~(Qt::KeypadModifier | Qt::ShiftModifier));
    if (alone && std::find(std::begin(ofDialogs), std::end(ofDialogs), event->key()) != std::end(ofDialogs))
        return event->ignore();
    clear(); // the next stroke takes the place of the one before
    QKeySequenceEdit::keyPressEvent(event);
    // So far only a modifier is down.
    if (keySequence().isEmpty())
        return;
    // Taken before the clear below empties the sequence.
    const QKeySequence pressed(keySequence()[0]);
    clear(); // without it, nobody would hear of the change before a second is over
    setKeySequence(pressed);
}

// Owned by the field, so it goes when the field does.
SelectOnEntry::SelectOnEntry(QWidget &field, QLineEdit &line) : QObject(&field), m_line(line)
{
    field.installEventFilter(this);
    line.installEventFilter(this);
}

// A click brings the focus first, then the press, which would undo a selection made at once. So
// m_entered waits for the release, and a part selected by dragging is kept. exchange uses it up,
// and the next click just places the cursor. Focus given by the program selects immediately. No
// event is held back.
bool SelectOnEntry::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::FocusIn) {
        const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
        m_entered = reason == Qt::MouseFocusReason;
        if (reason == Qt::OtherFocusReason)
            m_line.selectAll();
    } else if (event->type() == QEvent::MouseButtonPress && watched != &m_line) {
        m_entered = false; // on an arrow
    } else if (event->type() == QEvent::MouseButtonRelease && watched == &m_line && std::exchange(m_entered, false) &&
               !m_line.hasSelectedText()) {
        m_line.selectAll();
    }
    return false;
}
