#include "common/Dialog2.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"

#include <QApplication>
#include <QLineEdit>
#include <QTabWidget>
#include <QTimer>
#include <QVBoxLayout>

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

CCtrlCheckInfoList::CCtrlCheckInfoList(QWidget *window) : QObject(window), m_window(window)
{
    connect(qApp, &QApplication::focusChanged, this, &CCtrlCheckInfoList::followFocus);
}

void CCtrlCheckInfoList::AddCheck(QWidget *field, const NumberRule &rule)
{
    editorOf(field)->setAttribute(Qt::WA_InputMethodEnabled, false); // full-width digits are no numbers here
    m_fields.push_back({field, rule});
    if (field->hasFocus())
        followFocus(nullptr, field);
}

std::optional<NumberRule> CCtrlCheckInfoList::ruleOf(QWidget *field) const
{
    if (const auto *number = qobject_cast<CNumEdit *>(field))
        return number->GetRule();
    const auto found = std::find_if(m_fields.begin(), m_fields.end(),
                                    [&](const Field &f) { return f.control == field; });
    return found == m_fields.end() ? std::nullopt : std::optional(found->rule);
}

QWidget *CCtrlCheckInfoList::fieldOf(QWidget *focused) const
{
    for (QWidget *widget = focused; widget && widget != m_window; widget = widget->parentWidget())
        if (m_window->isAncestorOf(widget) && ruleOf(widget))
            return widget;
    return nullptr;
}

void CCtrlCheckInfoList::followFocus(QWidget *from, QWidget *to)
{
    QWidget *left = fieldOf(from), *entered = fieldOf(to);
    if (m_telling || left == entered)
        return;
    // After the click or key that moved the focus has done its work; leaving by Cancel needs no right numbers.
    if (left && to && to->window() == m_window->window() && !isCancelButton(to))
        QTimer::singleShot(0, this, [this, field = QPointer(left)] {
            if (field && field->isVisible())
                CheckCtrlInput(field);
        });
    // Whoever comes back from another window may be in the middle of a number.
    if (entered && !editorOf(entered)->isModified())
        m_former[entered] = editorOf(entered)->text();
}

bool CCtrlCheckInfoList::CheckCtrlInput(QWidget *field)
{
    const std::optional<NumberRule> rule = ruleOf(field);
    QLineEdit *editor = editorOf(field);
    if (!rule || m_telling || !field->isVisibleTo(m_window) || !field->isEnabled() || !editor->isModified())
        return true;
    const auto former = m_former.constFind(field);
    const QString text = editor->text();
    const NumberRule::Check check = rule->Test(text);
    if (check == NumberRule::Check::Good || (former != m_former.cend() && text == *former)) {
        if (!qobject_cast<CNumEdit *>(field) && check == NumberRule::Check::Good && !text.isEmpty())
            editor->setText(QString::number(*rule->Read(text), 'f', rule->decimals));
        editor->setModified(false);
        m_former[field] = editor->text();
        return true;
    }
    m_telling = true;
    if (former != m_former.cend())
        editor->setText(*former);
    AppMessageBox(m_window, rule->Explain(check), QMessageBox::Warning);
    field->setFocus();
    editor->selectAll();
    m_telling = false;
    // What followed the wrong number follows the former one now.
    if (auto *number = qobject_cast<CNumEdit *>(field); number && !number->IsEmpty())
        emit number->valueCommitted(number->GetValue());
    return false;
}

bool CCtrlCheckInfoList::CheckAll()
{
    QList<QWidget *> fields;
    for (CNumEdit *number : m_window->findChildren<CNumEdit *>())
        fields += number;
    for (const Field &field : m_fields)
        if (field.control)
            fields += field.control;
    return std::all_of(fields.begin(), fields.end(), [this](QWidget *field) { return CheckCtrlInput(field); });
}

CDialog2::CDialog2(QWidget *parent) : QDialog(parent), m_checks(this) {}

void CDialog2::accept()
{
    if (m_checks.CheckAll())
        QDialog::accept();
}

CPropertyPage2::CPropertyPage2(QWidget *parent) : QWidget(parent), m_checks(this) {}

// The owner is the whole window: an area of windows would take Ctrl+Tab from its children.
CPropertySheet2::CPropertySheet2(const QString &title, QWidget *parent)
    : QDialog(parent ? parent->window() : nullptr), m_tabs(new QTabWidget)
{
    setWindowTitle(title);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::around);
    layout->addWidget(m_tabs);
    layout->addWidget(MakeOkCancel(this));
    connect(m_tabs, &QTabWidget::currentChanged, this, &CPropertySheet2::changePage);
}

void CPropertySheet2::AddTab(CPropertyPage2 *page, const QString &title)
{
    m_pages += page;
    m_tabs->addTab(page, title);
}

void CPropertySheet2::changePage(int index)
{
    if (m_changing || index == m_current)
        return;
    m_changing = true;
    m_tabs->setCurrentIndex(m_current);
    if (m_pages[m_current]->Checks().CheckAll()) {
        m_tabs->setCurrentIndex(index);
        m_current = index;
    }
    m_changing = false;
}

void CPropertySheet2::accept()
{
    if (m_pages.isEmpty() || m_pages[m_current]->Checks().CheckAll())
        QDialog::accept();
}
