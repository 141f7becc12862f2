#include "common/NameEdit.h"

#include "common/Messages.h"

#include <QRegularExpressionValidator>
#include <QToolTip>

using namespace Qt::StringLiterals;

CQXCharEdit::CQXCharEdit(QWidget *parent) : QLineEdit(parent)
{
    connect(this, &QLineEdit::textEdited, this, &CQXCharEdit::ShowHint);
}

void CQXCharEdit::SetAccepts(Accepts accepts)
{
    delete validator();
    setValidator(nullptr);
    m_takesWords = accepts == Accepts::Everything;
    if (accepts == Accepts::Everything)
        return;
    const QString allowed = accepts == Accepts::LettersAndDigits ? u"[0-9A-Za-z]*"_s : u"[0-9/]*"_s;
    setValidator(new QRegularExpressionValidator(QRegularExpression(allowed), this));
}

QVariant CQXCharEdit::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return query == Qt::ImEnabled && !m_takesWords ? QVariant(false) : QLineEdit::inputMethodQuery(query);
}

CQXCharEdit::Check CQXCharEdit::CheckText(const QString &text) const
{
    const QString name = TrimSpaces(text);
    const auto holdsOneOf = [&name](QStringView characters) {
        return std::any_of(characters.begin(), characters.end(), [&name](QChar c) { return name.contains(c); });
    };
    if (name.isEmpty())
        return m_allowEmpty ? Check::Good : Check::Empty;
    if (m_fileName && holdsOneOf(u"\\/:,;*?\"<>|"))
        return Check::FileNameCharacter;
    return holdsOneOf(m_forbidden) ? Check::ForbiddenCharacter : Check::Good;
}

QString CQXCharEdit::Refusal() const
{
    const Check check = CheckText(text());
    const auto message = GetMessageByCode(check == Check::Empty ? 25 : 24);
    if (check == Check::Good || !message)
        return {};
    return check == Check::ForbiddenCharacter ? message->text.section(u'\n', 0, 0) + u'\n' + m_forbidden
                                              : message->text;
}

void CQXCharEdit::ShowHint()
{
    const bool obvious = CheckText(text()) == Check::Empty;
    QToolTip::showText(mapToGlobal(QPoint(0, height() / 2)), m_showErrors && !obvious ? Refusal() : QString(), this);
}

bool CQXCharEdit::Validate(bool show)
{
    if (IsTextAllowed())
        return true;
    if (show && m_showErrors) {
        selectAll();
        AppMessageBox(this, Refusal(), QMessageBox::Warning);
        setFocus();
        selectAll();
    }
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
