#pragma once

#include <QLineEdit>

// The text field of names: it can refuse an empty text and characters that a name must not hold. A hint below it names
// these as soon as one is typed, since dialogs turn their OK off meanwhile.
class CQXCharEdit : public QLineEdit
{
    Q_OBJECT

public:
    enum class Check { Good, Empty, FileNameCharacter };

    explicit CQXCharEdit(QWidget *parent = nullptr);

    void SetAllowEmpty(bool allow) { m_allowEmpty = allow; }
    void SetFileName(bool isFileName) { m_fileName = isFileName; } // refuses \ / : , ; * ? " < > |
    void SetValidText(const QString &text) { m_validText = text; } // what Recover puts back

    QString GetNormalizedText() const { return text().trimmed(); }
    Check CheckText(const QString &text) const;
    bool IsTextAllowed() const { return CheckText(text()) == Check::Good; }

    bool Validate(); // says what is wrong, selects the text and gives false
    void Recover();

private:
    QString Refusal() const; // what is wrong with the text, in words
    void ShowHint();

    QString m_validText;
    bool m_allowEmpty = false, m_fileName = false;
};
