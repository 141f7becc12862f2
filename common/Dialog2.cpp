#include "common/Dialog2.h"

#include "common/Messages.h"
#include "platform/Text.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTimer>

namespace {

QLineEdit *editorOf(QWidget *field)
{
    auto *edit = qobject_cast<QLineEdit *>(field);
    return edit || !field ? edit : field->findChild<QLineEdit *>();
}

bool isCancelButton(QWidget *widget)
{
    auto *button = qobject_cast<QAbstractButton *>(widget);
    auto *box = button ? qobject_cast<QDialogButtonBox *>(button->parentWidget()) : nullptr;
    return box && box->buttonRole(button) == QDialogButtonBox::RejectRole;
}

} // namespace

CCtrlCheckInfoList::CCtrlCheckInfoList(QWidget *window) : QObject(window), m_window(window) {}

void CCtrlCheckInfoList::AddIntCheck(QWidget *field, int minimum, int maximum, const QString &message)
{
    add({field, CCtrlCheckInfo::Kind::Integer, double(minimum), double(maximum), message, 0});
}

void CCtrlCheckInfoList::AddDoubleCheck(QWidget *field, double minimum, double maximum, const QString &message,
                                        int decimals)
{
    add({field, CCtrlCheckInfo::Kind::Real, minimum, maximum, message, decimals});
}

void CCtrlCheckInfoList::add(CCtrlCheckInfo check)
{
    if (QLineEdit *editor = editorOf(check.field)) {
        editor->installEventFilter(this);
        editor->setAttribute(Qt::WA_InputMethodEnabled, false);
        if (editor->hasFocus()) {
            m_current = check.field;
            m_previousText = editor->text();
        }
        m_checks.push_back(std::move(check));
    }
}

const CCtrlCheckInfo *CCtrlCheckInfoList::FindCheck(const QWidget *field) const
{
    const auto found = std::find_if(m_checks.begin(), m_checks.end(),
                                    [field](const auto &check) { return check.field == field; });
    return found == m_checks.end() ? nullptr : &*found;
}

QWidget *CCtrlCheckInfoList::fieldOf(QObject *editor) const
{
    for (const CCtrlCheckInfo &check : m_checks)
        if (check.field && editorOf(check.field) == editor)
            return check.field;
    return nullptr;
}

bool CCtrlCheckInfoList::CheckCtrlInput(QWidget *field)
{
    const CCtrlCheckInfo *check = FindCheck(field);
    if (!check || !field->isVisible() || !field->isEnabled() || m_telling)
        return true;
    QLineEdit *editor = editorOf(field);
    const QString text = editor->text();
    const bool watched = field == m_current;
    if (watched && text == m_previousText)
        return true;
    const bool whole = check->kind == CCtrlCheckInfo::Kind::Integer;
    if (IsValidNumberText(text) && !(whole && text.contains(u'.'))) {
        const double value = ParseNumberText(text);
        if (value >= check->minimum && value <= check->maximum) {
            editor->setText(QString::number(value, 'f', check->decimals));
            if (watched)
                m_previousText = editor->text();
            return true;
        }
    }
    m_telling = true;
    if (watched)
        editor->setText(m_previousText);
    AppMessageBox(m_window, check->message, QMessageBox::Warning);
    field->setFocus();
    editor->selectAll();
    m_telling = false;
    return false;
}

bool CCtrlCheckInfoList::CheckCurrent()
{
    return !m_current || CheckCtrlInput(m_current);
}

bool CCtrlCheckInfoList::eventFilter(QObject *watched, QEvent *event)
{
    QWidget *field = fieldOf(watched);
    if (!field)
        return false;
    if (event->type() == QEvent::FocusIn && !m_telling) {
        m_current = field;
        m_previousText = editorOf(field)->text();
    } else if (event->type() == QEvent::FocusOut && !m_telling) {
        // After the click or key that moved the focus has done its work; leaving by Cancel needs no right numbers.
        const auto reason = static_cast<QFocusEvent *>(event)->reason();
        if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason)
            QTimer::singleShot(0, this, [this, field = QPointer(field)] {
                if (field && field == m_current && !isCancelButton(QApplication::focusWidget()))
                    CheckCtrlInput(field);
            });
    } else if (event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter)
            return !CheckCtrlInput(field);
    }
    return false;
}

CDialog2::CDialog2(QWidget *parent) : QDialog(parent), m_checks(this) {}

void CDialog2::accept()
{
    if (m_checks.CheckCurrent())
        QDialog::accept();
}

CPropertyPage2::CPropertyPage2(QWidget *parent) : QWidget(parent), m_checks(this) {}
