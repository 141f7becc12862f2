#include "common/NumEdit.h"

#include "common/Messages.h"
#include "common/SelectOnEntry.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QStyle>
#include <QStyleOptionSpinBox>

#include <cmath>
#include <limits>

using namespace Qt::StringLiterals;

namespace {
constexpr double noLimit = std::numeric_limits<float>::max();

// A number is one word, also with its point.
class NumberLine : public QLineEdit
{
protected:
    void mouseDoubleClickEvent(QMouseEvent *event) override
    {
        QLineEdit::mouseDoubleClickEvent(event); // a third click belongs to it
        selectAll();
    }
};
} // namespace

CNumEdit::CNumEdit(QWidget *parent) : QAbstractSpinBox(parent), m_rule{-noLimit, noLimit, 1}
{
    setLineEdit(new NumberLine);
    new SelectOnEntry(*this, *lineEdit());
    setKeyboardTracking(false);
    setAlignment(Qt::AlignRight);
    setAttribute(Qt::WA_InputMethodEnabled, false); // full-width digits are no numbers here
    lineEdit()->setAttribute(Qt::WA_InputMethodEnabled, false);
    setAccelerated(true);
    connect(lineEdit(), &QLineEdit::textEdited, this, [this] { m_typed = true; });
}

void CNumEdit::SetDecimals(int decimals)
{
    m_rule.decimals = std::max(0, decimals);
    if (m_rule.decimals == 0 && m_step < 1)
        m_step = 1;
}

void CNumEdit::SetUnit(const QString &unit)
{
    if (!m_unit) {
        m_unit = new QLabel(lineEdit());
        m_unit->setForegroundRole(QPalette::Shadow);
        m_unit->setAttribute(Qt::WA_TransparentForMouseEvents);
    }
    m_unit->setText(unit);
    placeUnit();
    updateGeometry();
}

void CNumEdit::SetButtons(bool shown)
{
    setButtonSymbols(shown ? UpDownArrows : NoButtons);
}

void CNumEdit::SetRange(double minimum, double maximum)
{
    m_rule.minimum = minimum;
    m_rule.maximum = std::max(minimum, maximum);
    updateGeometry();
}

void CNumEdit::GetRange(double &minimum, double &maximum) const
{
    minimum = m_rule.minimum;
    maximum = m_rule.maximum;
}

QString CNumEdit::format(double value) const
{
    QString text = QString::number(value, 'f', m_rule.decimals);
    if (m_trimZeros && text.contains(u'.')) {
        while (text.endsWith(u'0'))
            text.chop(1);
        if (text.endsWith(u'.'))
            text.chop(1);
    }
    return text == u"-0" ? u"0"_s : text;
}

bool CNumEdit::SetValue(double value)
{
    if (!(value >= m_rule.minimum && value <= m_rule.maximum))
        return false;
    const QString wanted = format(value);
    const auto shown = m_rule.Read(text());
    if (IsEmpty() || !shown || format(*shown) != wanted)
        lineEdit()->setText(wanted);
    m_typed = false;
    update(); // the arrows may reach a limit
    return true;
}

bool CNumEdit::SetValueClamped(double value)
{
    return SetValue(std::isnan(value) ? m_rule.minimum : std::clamp(value, m_rule.minimum, m_rule.maximum));
}

void CNumEdit::Clear()
{
    lineEdit()->clear();
    m_typed = false;
}

double CNumEdit::GetValue() const
{
    const auto value = m_rule.Read(text());
    return std::clamp(value ? format(*value).toDouble() : m_default.value_or(m_rule.minimum), m_rule.minimum,
                      m_rule.maximum);
}

int CNumEdit::GetInt() const
{
    constexpr double lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    return int(std::clamp(std::round(GetValue()), lowest, highest));
}

bool CNumEdit::Validate(bool show)
{
    const Check check = CheckWindowText();
    if (check != Check::Good && show) {
        selectAll();
        AppMessageBox(this, m_rule.Explain(check), QMessageBox::Warning);
        setFocus();
        selectAll();
    }
    return check == Check::Good;
}

void CNumEdit::Recover()
{
    if (CheckWindowText() == Check::Good)
        return;
    const double value = GetValue();
    lineEdit()->clear();
    SetValueClamped(value);
    setFocus();
    selectAll();
}

void CNumEdit::stepBy(int steps)
{
    SetValueClamped(GetValue() + steps * m_step);
    selectAll();
    commit();
}

QAbstractSpinBox::StepEnabled CNumEdit::stepEnabled() const
{
    if (isReadOnly())
        return StepNone;
    const double value = GetValue();
    return (value < m_rule.maximum ? StepUpEnabled : StepNone) | (value > m_rule.minimum ? StepDownEnabled : StepNone);
}

void CNumEdit::commit()
{
    m_typed = false;
    emit valueCommitted(GetValue());
}

void CNumEdit::setStepping(bool on)
{
    if (m_stepping == on)
        return;
    m_stepping = on;
    on ? emit steppingStarted() : emit steppingFinished();
}

bool CNumEdit::event(QEvent *event)
{
    // Without typed text there is nothing to undo here: the keys are for the window.
    if (event->type() == QEvent::ShortcutOverride && !m_typed) {
        const auto *key = static_cast<QKeyEvent *>(event);
        if (key->matches(QKeySequence::Undo) || key->matches(QKeySequence::Redo)) {
            event->ignore();
            return false;
        }
    }
    return QAbstractSpinBox::event(event);
}

void CNumEdit::keyPressEvent(QKeyEvent *event)
{
    if (!m_typed)
        m_kept = text();
    switch (event->key()) {
    case Qt::Key_Escape:
        if (std::exchange(m_typed, false))
            lineEdit()->setText(m_kept);
        event->ignore(); // closes a dialog, leaves a bar
        return;
    case Qt::Key_Space:
        return;
    case Qt::Key_Up:
    case Qt::Key_Down:
        setStepping(true);
        break;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        commit();
        selectAll();
        emit editingFinished();
        event->ignore(); // a dialog's default button still answers
        return;
    default:
        break;
    }
    QAbstractSpinBox::keyPressEvent(event);
}

void CNumEdit::keyReleaseEvent(QKeyEvent *event)
{
    QAbstractSpinBox::keyReleaseEvent(event);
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
    const int digits = std::max(length(m_rule.minimum), length(m_rule.maximum)) + (m_rule.minimum < 0 ? 1 : 0);
    const int longest = m_rule.decimals == 0 ? std::min(digits, 32767) : 32767;
    if (lineEdit()->maxLength() != longest) {
        const bool marked = lineEdit()->hasSelectedText(); // the next line would take that back
        lineEdit()->setMaxLength(longest);
        if (marked)
            selectAll();
    }
    m_kept = text();
    QAbstractSpinBox::focusInEvent(event);
}

void CNumEdit::focusOutEvent(QFocusEvent *event)
{
    QAbstractSpinBox::focusOutEvent(event);
    setStepping(false);
    if (m_typed)
        commit();
}

void CNumEdit::wheelEvent(QWheelEvent *event)
{
    // A wheel that scrolls a page must not change numbers on its way.
    hasFocus() ? QAbstractSpinBox::wheelEvent(event) : event->ignore();
}

void CNumEdit::resizeEvent(QResizeEvent *event)
{
    QAbstractSpinBox::resizeEvent(event);
    placeUnit();
}

void CNumEdit::changeEvent(QEvent *event)
{
    QAbstractSpinBox::changeEvent(event);
    if (event->type() == QEvent::FontChange || event->type() == QEvent::StyleChange)
        placeUnit();
}

void CNumEdit::placeUnit()
{
    if (!m_unit)
        return;
    const int width = m_unit->text().isEmpty() ? 0 : m_unit->sizeHint().width();
    lineEdit()->setTextMargins(0, 0, width ? width + 2 : 0, 0);
    m_unit->setGeometry(lineEdit()->width() - width - 2, 0, width, lineEdit()->height());
}

QSize CNumEdit::sizeHint() const
{
    // Room for the longest allowed number, at least four digits and at most nine characters.
    const auto length = [this](double limit) { return std::abs(limit) >= noLimit ? 7 : int(format(limit).size()); };
    const int characters = std::clamp(std::max(length(m_rule.minimum), length(m_rule.maximum)), 5, 9);
    const int unit = m_unit && !m_unit->text().isEmpty() ? m_unit->sizeHint().width() + 2 : 0;
    QStyleOptionSpinBox option;
    initStyleOption(&option);
    const QSize content(fontMetrics().horizontalAdvance(QString(characters, u'0')) + unit + 6, fontMetrics().height());
    return style()->sizeFromContents(QStyle::CT_SpinBox, &option, content, this);
}

QSize CNumEdit::minimumSizeHint() const
{
    return sizeHint();
}

QValidator::State CNumEdit::validate(QString &, int &) const
{
    return QValidator::Acceptable;
}
