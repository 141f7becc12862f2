#pragma once

#include "platform/Text.h"

#include <QLineEdit>

// The text field of names: it can refuse an empty text and characters that a name must not hold. A hint below it names
// these as soon as one is typed, since dialogs turn their OK off meanwhile.
class CQXCharEdit : public QLineEdit
{
    Q_OBJECT

public:
    enum class Accepts { Everything, LettersAndDigits, DigitsAndSlash }; // other characters cannot be typed or pasted
    enum class Check { Good, Empty, FileNameCharacter, ForbiddenCharacter };

    explicit CQXCharEdit(QWidget *parent = nullptr);

    void SetAccepts(Accepts accepts);
    void SetAllowEmpty(bool allow) { m_allowEmpty = allow; }
    void SetFileName(bool isFileName) { m_fileName = isFileName; }             // refuses \ / : , ; * ? " < > |
    void SetForbidden(const QString &characters) { m_forbidden = characters; } // further ones
    void SetShowErrors(bool show) { m_showErrors = show; }
    void SetValidText(const QString &text) { m_validText = text; } // what Recover puts back

    QString GetNormalizedText() const { return TrimSpaces(text()); }
    Check CheckText(const QString &text) const;
    bool IsTextAllowed() const { return CheckText(text()) == Check::Good; }

    bool Validate(bool show = true); // says what is wrong, selects the text and gives false
    void Recover();

    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

private:
    QString Refusal() const; // what is wrong with the text, in words
    void ShowHint();

    QString m_validText;
    QString m_forbidden;
    bool m_allowEmpty = false;
    bool m_fileName = false;
    bool m_showErrors = true;
    bool m_takesWords = true;
};

using CEditEx = CQXCharEdit;
