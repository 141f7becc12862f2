#pragma once

#include "common/NoInputMethod.h"

#include <QKeySequenceEdit>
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

// One stroke for a command. Return, Esc and Tab alone are for the dialog around it.
class KeyEdit : public NoInputMethod<QKeySequenceEdit>
{
public:
    using NoInputMethod::NoInputMethod;

protected:
    void keyPressEvent(QKeyEvent *event) override;
};

// Whoever enters a field, or is led there, finds selected what stands in it, so that typing replaces it. Further clicks
// set the caret.
class SelectOnEntry : public QObject
{
public:
    // field: the widget around the line that has the keyboard for it, a spin box or a combo box.
    SelectOnEntry(QWidget &field, QLineEdit &line);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QLineEdit &m_line;
    bool m_entered = false;
};
