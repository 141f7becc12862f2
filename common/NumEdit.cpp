/*
 * Puts a NumberLine into a QAbstractSpinBox: the line holds the rule, the text and the last good
 * text, and the box adds arrows, steps, a unit label and its size. Numbers set by the program go
 * through SetValue to the line's Show and count as not typed. Typed ones are settled by the line,
 * whose committed signal goes on as valueCommitted. Steps send valueCommitted themselves, between
 * steppingStarted and steppingFinished while an arrow is held.
 */
#include "common/NumEdit.h"

#include "common/Edits.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QStyle>
#include <QStyleOptionSpinBox>

#include <cmath>
#include <limits>

namespace {
constexpr double noLimit = std::numeric_limits<float>::max();
} // namespace

CNumEdit::CNumEdit(QWidget *parent) : CNumEdit({-noLimit, noLimit, 1}, {}, parent) {}

CNumEdit::CNumEdit(const NumberRule &rule, const QString &unit, QWidget *parent)
    : QAbstractSpinBox(parent), m_line(new NumberLine(rule)), m_step(rule.decimals ? 0.1 : 1)
{
    setLineEdit(m_line);
    new SelectOnEntry(*this, *m_line);
    setKeyboardTracking(false);
    setAlignment(Qt::AlignRight);
    setAccelerated(true);
    connect(m_line, &NumberLine::committed, this, &CNumEdit::valueCommitted);
    SetRange(rule.minimum, rule.maximum);
    if (!unit.isEmpty())
        SetUnit(unit);
}

// Among whole numbers a step below 1 would go nowhere: 5 + 0.1 is written as 5 again. Going back
// to decimals later does not bring the smaller step back.
void CNumEdit::SetDecimals(int decimals)
{
    m_line->rule.decimals = std::max(0, decimals);
    if (decimals <= 0 && m_step < 1)
        m_step = 1;
}

void CNumEdit::SetUnit(const QString &unit)
{
    // The label is made with the first unit and lies on the line itself, so clicks have to pass
    // through it to the text.
    if (!m_unit) {
        m_unit = new QLabel(m_line);
        m_unit->setForegroundRole(QPalette::Shadow);
        m_unit->setAttribute(Qt::WA_TransparentForMouseEvents);
        connect(m_line, &QLineEdit::textChanged, this, &CNumEdit::placeUnit);
    }
    m_unit->setText(unit);
    m_line->rule.unit = unit;
    placeUnit();
    updateGeometry();
}

void CNumEdit::SetButtons(bool shown)
{
    setButtonSymbols(shown ? UpDownArrows : NoButtons);
}

void CNumEdit::SetRange(double minimum, double maximum)
{
    m_line->rule.minimum = minimum;
    // std::clamp needs its limits in order; SetRange(5, 2) therefore allows just 5.
    m_line->rule.maximum = std::max(minimum, maximum);
    updateGeometry();
}

void CNumEdit::GetRange(double &minimum, double &maximum) const
{
    minimum = m_line->rule.minimum;
    maximum = m_line->rule.maximum;
}

bool CNumEdit::SetValue(double value)
{
    const NumberRule &rule = m_line->rule;
    // Put as a negation so that NaN, which fails both comparisons, is refused too.
    if (!(value >= rule.minimum && value <= rule.maximum))
        return false;
    const QString wanted = rule.Write(value);
    // Both are compared as the rule writes them: with two decimals a typed 2.5 already stands for
    // 2.50 and stays. An empty text is tested by itself, because where it is allowed it reads as
    // 0, and setting 0 would leave the field empty.
    const auto shown = rule.Read(text());
    m_line->Show(IsEmpty() || !shown || rule.Write(*shown) != wanted ? wanted : text());
    update(); // the arrows may reach a limit
    return true;
}

bool CNumEdit::SetValueClamped(double value)
{
    const NumberRule &rule = m_line->rule;
    // std::clamp would hand NaN through and SetValue refuse it, so the minimum takes its place.
    return SetValue(std::isnan(value) ? rule.minimum : std::clamp(value, rule.minimum, rule.maximum));
}

int CNumEdit::GetInt() const
{
    // Limited before the cast, which is undefined for a double beyond int: 3e9 gives 2147483647.
    constexpr double lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    return int(std::clamp(std::round(GetValue()), lowest, highest));
}

void CNumEdit::stepBy(int steps)
{
    // From 9.5, a step of 1 under a maximum of 10 ends at 10. The new text counts as not typed, so
    // leaving the field would not hand it on; the signal is sent here.
    SetValueClamped(GetValue() + steps * m_step);
    selectAll();
    emit valueCommitted(GetValue());
}

QAbstractSpinBox::StepEnabled CNumEdit::stepEnabled() const
{
    if (isReadOnly())
        return StepNone;
    const double value = GetValue();
    const NumberRule &rule = m_line->rule;
    return (value < rule.maximum ? StepUpEnabled : StepNone) | (value > rule.minimum ? StepDownEnabled : StepNone);
}

void CNumEdit::setStepping(bool on)
{
    // A held key asks again with each repeat. Only a change is told, so every start gets one
    // finish.
    if (m_stepping == on)
        return;
    m_stepping = on;
    on ? emit steppingStarted() : emit steppingFinished();
}

bool CNumEdit::event(QEvent *event)
{
    // Without typed text there is nothing to undo here: the keys are for the window.
    if (event->type() == QEvent::ShortcutOverride && !IsBeingTyped()) {
        const auto *key = static_cast<QKeyEvent *>(event);
        // An accepted ShortcutOverride would keep the key here as a plain key press; ignored, it
        // can still trigger the window's shortcut.
        if (key->matches(QKeySequence::Undo) || key->matches(QKeySequence::Redo)) {
            event->ignore();
            return false;
        }
    }
    return QAbstractSpinBox::event(event);
}

void CNumEdit::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        // The line decides alone: after a wrong text it leaves the event accepted, which keeps a
        // dialog open.
        m_line->event(event);
        return;
    }
    // Ahead of the base class, so that steppingStarted comes before the first valueCommitted.
    if (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down)
        setStepping(true);
    QAbstractSpinBox::keyPressEvent(event);
}

void CNumEdit::keyReleaseEvent(QKeyEvent *event)
{
    QAbstractSpinBox::keyReleaseEvent(event);
    // Repeats of a held key may bring releases of their own, which must not end the run.
    if (!event->isAutoRepeat() && (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down))
        setStepping(false);
}

void CNumEdit::mousePressEvent(QMouseEvent *event)
{
    setStepping(true);
    QAbstractSpinBox::mousePressEvent(event);
}

void CNumEdit::mouseReleaseEvent(QMouseEvent *event)
{
    QAbstractSpinBox::mouseReleaseEvent(event);
    setStepping(false);
}

void CNumEdit::focusInEvent(QFocusEvent *event)
{
    // As long as needed and no longer; the sign takes one place.
    const auto length = [](double limit) { return int(QString::number(limit, 'f', 0).size()); };
    const NumberRule &rule = m_line->rule;
    const int digits = std::max(length(rule.minimum), length(rule.maximum)) + (rule.minimum < 0 ? 1 : 0);
    const int commas = digits / 4;
    // With decimals the limits do not tell how many places may be typed, so QLineEdit's usual
    // 32767 stays.
    const int longest = rule.decimals == 0 ? std::min(digits + commas + int(rule.unit.size()), 32767) : 32767;
    if (m_line->maxLength() != longest) {
        const bool marked = m_line->hasSelectedText(); // the next line would take that back
        m_line->setMaxLength(longest);
        if (marked)
            selectAll();
    }
    QAbstractSpinBox::focusInEvent(event);
}

void CNumEdit::focusOutEvent(QFocusEvent *event)
{
    QAbstractSpinBox::focusOutEvent(event);
    // A key still held is released in another widget, so the run has to end here.
    setStepping(false);
}

void CNumEdit::resizeEvent(QResizeEvent *event)
{
    QAbstractSpinBox::resizeEvent(event);
    // Only now does the line have its new width, which placeUnit reads.
    placeUnit();
}

void CNumEdit::changeEvent(QEvent *event)
{
    QAbstractSpinBox::changeEvent(event);
    if (event->type() == QEvent::FontChange || event->type() == QEvent::StyleChange)
        placeUnit();
}

// Beside a number that needs the whole field there is none.
void CNumEdit::placeUnit()
{
    if (!m_unit)
        return;
    constexpr int aroundText = 4; // the line's own margins
    const int width = m_unit->text().isEmpty() ? 0 : m_unit->sizeHint().width() + 2;
    // With a line of 80 pixels and a width of 20 for the unit, a text of 50 needs 74 and the unit
    // shows; a text of 60 needs 84 and gets the whole line. The margin keeps the text from running
    // under the label.
    const bool fits = m_line->fontMetrics().horizontalAdvance(text()) + aroundText + width <= m_line->width();
    m_unit->setVisible(fits);
    m_line->setTextMargins(0, 0, fits ? width : 0, 0);
    m_unit->setGeometry(m_line->width() - width, 0, width - 2, m_line->height());
}

QSize CNumEdit::sizeHint() const
{
    // Room for the longest allowed number, at least four digits and at most nine characters.
    const NumberRule &rule = m_line->rule;
    const auto length = [&rule](double limit) {
        return std::abs(limit) >= noLimit ? 7 : int(rule.Write(limit).size());
    };
    // 0 to 100 without decimals needs 3 characters and gets 5; 0 to 2000 with one decimal gets the
    // 6 of 2000.0.
    const int characters = std::clamp(std::max(length(rule.minimum), length(rule.maximum)), 5, 9);
    const int unit = m_unit && !m_unit->text().isEmpty() ? m_unit->sizeHint().width() + 2 : 0;
    QStyleOptionSpinBox option;
    initStyleOption(&option);
    const QSize content(fontMetrics().horizontalAdvance(QString(characters, u'0')) + unit + 6, fontMetrics().height());
    return style()->sizeFromContents(QStyle::CT_SpinBox, &option, content, this);
}

QValidator::State CNumEdit::validate(QString &, int &) const
{
    // Everything passes, so the base class refuses no key; NumberLine judges the text on Enter or
    // on leaving.
    return QValidator::Acceptable;
}
