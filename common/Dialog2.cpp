#include "common/Dialog2.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumberLine.h"

#include <QTabWidget>
#include <QVBoxLayout>

void CDialog2::accept()
{
    if (SettleNumbers(*this))
        QDialog::accept();
}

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

void CPropertySheet2::AddTab(QWidget *page, const QString &title)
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
    if (SettleNumbers(*m_pages[m_current])) {
        m_tabs->setCurrentIndex(index);
        m_current = index;
    }
    m_changing = false;
}

void CPropertySheet2::accept()
{
    if (m_pages.isEmpty() || SettleNumbers(*m_pages[m_current]))
        QDialog::accept();
}
