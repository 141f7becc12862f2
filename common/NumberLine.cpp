/*
 * Turns typed text into numbers and back by a NumberRule, and settles what the user leaves in a
 * NumberLine. QLineEdit's modified flag marks text that was typed and not handed on yet; m_kept
 * holds the text to return to. Enter and leaving the line lead to HandOn for a good text and to
 * Settle for a wrong one, which tells the user and corrects the line. SettleNumbers asks the lines
 * of a window the same before their numbers are used.
 */
#include "common/NumberLine.h"

#include "common/Messages.h"
#include "platform/Text.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QPointer>
#include <QRegularExpression>
#include <QTimer>

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<double> NumberRule::Read(const QString &text) const
{
    static const QRegularExpression whole(u"^[+-]?[0-9]+$"_s);
    static const QRegularExpression decimal(u"^[+-]?(?=[0-9.])[0-9]*\\.?[0-9]*$"_s);
    static const QRegularExpression grouped(u"^[+-]?[0-9]{1,3}(,[0-9]{3})+(\\.|$)"_s);
    QString trimmed = NormalizeDigits(text.trimmed()).replace(u'，', u',');
    if (trimmed.isEmpty())
        return mayBeEmpty ? std::optional(0.0) : std::nullopt;
    const auto plain = [](const QString &word) { return word.normalized(QString::NormalizationForm_KC).toLower(); };
    // Width and case do not matter for the unit: with "mm", the text "12 MM" loses its last two
    // characters and then the space, and 12 is left.
    if (!unit.isEmpty() && plain(trimmed.right(unit.size())) == plain(unit))
        trimmed = trimmed.chopped(unit.size()).trimmed();
    // Commas go only where they part groups of three: "1,234.5" becomes 1234.5, while "1,23" keeps
    // its comma and fails the test below.
    if (grouped.match(trimmed).hasMatch())
        trimmed.remove(u',');
    if (!(decimals > 0 ? decimal : whole).match(trimmed).hasMatch())
        return {};
    return trimmed.toDouble(); // a lone point counts as 0
}

NumberRule::Check NumberRule::Test(const QString &text) const
{
    const std::optional<double> value = Read(text);
    if (!value)
        return Check::NoNumber;
    const bool empty = text.trimmed().isEmpty();
    // An empty text that Read accepted is good whatever the limits. From 1 to 2000 it passes,
    // though it reads as 0, but a typed 0 is out of range.
    return empty || (*value >= minimum && *value <= maximum) ? Check::Good : Check::OutOfRange;
}

QString NumberRule::Write(double value) const
{
    QString text = QString::number(value, 'f', decimals);
    // Without a point the zeros count: 100 must not become 1. With one decimal, -0.04 goes from
    // "-0.0" to "-0" and at last to "0".
    if (trimZeros && text.contains(u'.')) {
        while (text.endsWith(u'0'))
            text.chop(1);
        if (text.endsWith(u'.'))
            text.chop(1);
    }
    return text == u"-0" ? u"0"_s : text;
}

QString NumberRule::Explain(Check fault) const
{
    if (!message.isEmpty())
        return message;
    QString text = GetMessageByCode(fault == Check::OutOfRange ? 30 : 26).value_or(AppMessage()).text;
    // Each limit replaces the first %s still there, so the minimum takes the first place and the
    // maximum the second. A text without places stays as it is.
    for (const double limit : {minimum, maximum})
        if (const qsizetype at = text.indexOf(u"%s"_s); at >= 0)
            text.replace(at, 2, QString::number(limit, 'g', 10));
    return text;
}

using Check = NumberRule::Check;

namespace {

bool isCancelButton(QWidget *widget)
{
    auto *button = qobject_cast<QAbstractButton *>(widget);
    auto *box = button ? qobject_cast<QDialogButtonBox *>(button->parentWidget()) : nullptr;
    return box && box->buttonRole(button) == QDialogButtonBox::RejectRole;
}

} // namespace

NumberLine::NumberLine(const NumberRule &rule) : rule(rule)
{
    connect(this, &QLineEdit::textChanged, this, [this](const QString &text) {
        // Text set by the program, also by a plain setText, becomes the one to return to. Typing
        // sets the modified flag first and leaves m_kept alone.
        if (!isModified())
            m_kept = text;
    });
}

void NumberLine::Show(const QString &text)
{
    if (text != this->text()) // else the caret stays
        setText(text);
    setModified(false);
    m_kept = text;
}

std::optional<double> NumberLine::GetValue() const
{
    // Usable while the user still types: a lone "-" gives the last good number, and 5000 in a
    // range up to 2000 gives 2000 with the text left as it is.
    std::optional<double> value = rule.Read(text());
    if (!value)
        value = rule.Read(m_kept);
    return value ? std::optional(rule.Nearest(*value)) : std::nullopt;
}

void NumberLine::HandOn()
{
    // Read before Show replaces the text. "1,234" is then written as "1234"; an empty text stays
    // empty and sends no signal.
    const std::optional<double> value = text().isEmpty() ? std::nullopt : rule.Read(text());
    if (isModified())
        Show(value ? rule.Write(*value) : text());
    if (value)
        emit committed(rule.Nearest(*value));
}

bool NumberLine::Settle()
{
    if (!isModified() || m_telling)
        return true;
    const Check check = rule.Test(text());
    if (check == Check::Good || text() == m_kept) {
        HandOn();
        return true;
    }
    const bool outside = check == Check::OutOfRange;
    // From 1 to 2000, a typed 5000 is to become "2000"; a text that is no number gives way to
    // m_kept.
    const QString next = outside ? rule.Write(rule.Nearest(*rule.Read(text()))) : m_kept;
    // The message takes the keyboard away, and the focusOutEvent that follows must not settle the
    // same text again.
    m_telling = true;
    selectAll();
    const QPointer self(this);
    AppMessageBox(this, rule.Explain(check), QMessageBox::Warning);
    // The line may have been destroyed while the message stood, so no member may be touched before
    // this test.
    if (!self)
        return false;
    m_telling = false;
    Show(next);
    setFocus();
    selectAll();
    // The limit is a new value and has to be sent; after a text that was no number the old value
    // still holds. The result is false either way, so that the user sees the correction before a
    // dialog closes.
    if (outside)
        HandOn();
    return false;
}

void NumberLine::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Space: // no part of a number
        return;
    case Qt::Key_Escape:
        if (isModified())
            Show(QString(m_kept));
        event->ignore(); // closes a dialog, leaves a bar
        return;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // Enter also confirms a number that was not typed, which Settle would pass without a
        // signal.
        if (!isModified() && rule.Test(text()) == Check::Good)
            HandOn();
        else if (!Settle())
            return; // a dialog stays open
        selectAll();
        event->ignore(); // a dialog's default button still answers
        return;
    default:
        QLineEdit::keyPressEvent(event);
    }
}

void NumberLine::mouseDoubleClickEvent(QMouseEvent *event)
{
    QLineEdit::mouseDoubleClickEvent(event); // a third click belongs to it
    selectAll();                             // a number is one word, also with its point
}

void NumberLine::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    if (!isModified() || m_telling)
        return;
    // A good number goes out at once. A wrong one waits, and it is left alone while only the
    // window changes or a popup opens, as the user may come back to it.
    if (rule.Test(text()) == Check::Good)
        HandOn();
    else if (event->reason() != Qt::ActiveWindowFocusReason && event->reason() != Qt::PopupFocusReason)
        QTimer::singleShot(0, this, &NumberLine::Leave);
}

// After the click or key that moved the keyboard has done its work.
void NumberLine::Leave()
{
    // A message during a press would come between it and its release, so this asks again every 20
    // ms until the buttons are up.
    if (QApplication::mouseButtons() != Qt::NoButton) {
        constexpr int soon = 20;
        QTimer::singleShot(soon, this, &NumberLine::Leave);
        return;
    }
    if (!isVisible() || hasFocus() || isCancelButton(QApplication::focusWidget()))
        return;
    if (text().trimmed().isEmpty())
        Show(QString(m_kept)); // nobody has typed another one
    else
        Settle();
}

bool SettleNumbers(const QWidget &window)
{
    const QList<NumberLine *> lines = window.findChildren<NumberLine *>();
    // Stops at the first wrong line, so one message comes at a time. Hidden and disabled lines are
    // passed over.
    return std::ranges::all_of(lines, [&window](NumberLine *line) {
        return !line->isVisibleTo(&window) || !line->isEnabled() || line->Settle();
    });
}
