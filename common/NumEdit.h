#pragma once

#include "common/NumberLine.h"

#include <QAbstractSpinBox>

class QLabel;

// The number field of all programs: a text that stands for a number within limits, with its unit and small arrows.
// NumberLine says what becomes of a wrong text; dialogs derive from CDialog2, whose OK asks it.
//     auto *width = new CNumEdit({1, 2000}, "mm");
class CNumEdit : public QAbstractSpinBox
{
    Q_OBJECT

public:
    using Check = NumberRule::Check;

    explicit CNumEdit(QWidget *parent = nullptr);
    explicit CNumEdit(const NumberRule &rule, const QString &unit = {}, QWidget *parent = nullptr);

    // How numbers look. No decimals: only whole numbers are well formed.
    void SetDecimals(int decimals); // 1 at first
    void SetTrimZeros(bool trim) { m_line->rule.trimZeros = trim; }
    void SetUnit(const QString &unit);
    void SetButtons(bool shown);

    // What is allowed. Negative numbers are when the minimum is below 0.
    void SetRange(double minimum, double maximum); // the text is not checked again
    void GetRange(double &minimum, double &maximum) const;
    void SetStep(double step) { m_step = step; } // 0.1 at first
    double GetStep() const { return m_step; }

    Check CheckText(const QString &text) const { return m_line->rule.Test(text); }
    Check CheckWindowText() const { return CheckText(text()); }
    bool IsEmpty() const { return text().isEmpty(); }
    bool IsBeingTyped() const { return m_line->isModified(); } // not handed on yet

    // A number outside the limits changes nothing and gives false. A text that already stands for the value stays
    // as it was typed.
    bool SetValue(double value);
    bool SetValueClamped(double value);
    void Clear() { m_line->Show({}); } // for several objects that differ
    // Rounded to the decimals and brought within the limits. For a text that is no number the last good one, and the
    // minimum when there is none.
    double GetValue() const { return m_line->GetValue().value_or(m_line->rule.Nearest(m_line->rule.minimum)); }
    int GetInt() const;

    void stepBy(int steps) override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    QValidator::State validate(QString &text, int &position) const override;

signals:
    // Enter, an arrow, or leaving the field after typing: a good value.
    void valueCommitted(double value);
    // Around a run of steps by a held arrow, so that the run can be one undo step.
    void steppingStarted();
    void steppingFinished();

protected:
    bool event(QEvent *event) override;
    StepEnabled stepEnabled() const override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void changeEvent(QEvent *event) override;

private:
    void setStepping(bool on);
    void placeUnit();

    NumberLine *m_line;
    double m_step = 0.1;
    bool m_stepping = false;
    QLabel *m_unit = nullptr;
};
