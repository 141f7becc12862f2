#pragma once

#include "common/NoInputMethod.h"
#include "common/NumberRule.h"

#include <QLineEdit>

// The line in which a number is typed, also inside other controls. What is typed wrong is never refused on the way;
// Enter, and leaving the line, settle it: no number gives way to the last good one, one outside the limits to the
// nearest limit. The user is told. Only good numbers are ever handed on.
class NumberLine : public NoInputMethod<QLineEdit>
{
    Q_OBJECT

public:
    explicit NumberLine(const NumberRule &rule);

    NumberRule rule;
    void Show(const QString &text); // not typed: what comes back in place of a wrong one
    // What is typed as far as it is a number, else the last good one; none when there is neither.
    std::optional<double> GetValue() const;
    bool Settle(); // false: it was wrong. The user has been told, and the line has the keyboard

signals:
    void committed(double value); // typed, and confirmed or left

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void HandOn();
    void Leave();

    QString m_kept; // what stood there before the user typed
    bool m_telling = false;
};

// Before anything uses the numbers of a window: false when one was wrong.
bool SettleNumbers(const QWidget &window);
