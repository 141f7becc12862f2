/*
 * A line edit that judges its trimmed text. While the user types, a refusal appears as a tooltip;
 * Validate shows it in a box, and Recover puts m_validText back instead.
 */
#include "common/NameEdit.h"

#include "common/Messages.h"

#include <QToolTip>

CQXCharEdit::CQXCharEdit(QWidget *parent) : QLineEdit(parent)
{
    // textEdited comes from the user's typing and not from setText, so Recover brings up no hint.
    connect(this, &QLineEdit::textEdited, this, &CQXCharEdit::ShowHint);
}

CQXCharEdit::Check CQXCharEdit::CheckText(const QString &text) const
{
    const QString name = text.trimmed();
    if (name.isEmpty())
        return m_allowEmpty ? Check::Good : Check::Empty;
    constexpr QStringView forbidden = u"\\/:,;*?\"<>|";
    // The characters matter only when m_fileName is set.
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
    const bool obvious = CheckText(text()) == Check::Empty;
    // An empty text hides a tooltip that is still open, so the hint goes away once the name is
    // good.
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

void CQXCharEdit::Recover()
{
    if (IsTextAllowed())
        return;
    setText(m_validText);
    setFocus();
    selectAll();
}
