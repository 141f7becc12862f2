#pragma once

#include "common/NoInputMethod.h"

#include <QLineEdit>
#include <QString>

#include <optional>

// The numbers that a field may hold, how it writes them, and what it says about other texts. Every field asks the same
// way, whatever control it is. Full-width digits, points, commas and signs are read as what they mean.
struct NumberRule
{
    double minimum = 0, maximum = 0;
    int decimals = 0;        // 0: whole numbers only
    QString message = {};    // "": the common words, with the limits
    bool mayBeEmpty = false; // then the field shows nothing for several objects that differ
    bool trimZeros = false;  // 2.5 and 3 instead of 2.50 and 3.00
    QString unit = {};       // may be typed behind the number

    enum class Check { Good, OutOfRange, NoNumber };
    Check Test(const QString &text) const;
    std::optional<double> Read(const QString &text) const; // none when it is no number, whatever the limits
    QString Write(double value) const;
    // As it would be written, within the limits.
    double Nearest(double value) const { return std::clamp(Write(value).toDouble(), minimum, maximum); }
    QString Explain(Check fault) const;
};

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
