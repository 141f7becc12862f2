/*
 * Guards the ways out of a dialog. OK passes only when SettleNumbers agrees, while Esc and the
 * close button compare the texts of several lines with a copy taken at the first show and ask if
 * they differ. The sheet of tabs settles a page whenever it is left, so its OK has only the
 * current page to settle.
 */
#include "common/Dialog2.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumberLine.h"
#include "platform/Language.h"

#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QTabWidget>
#include <QTextEdit>

void CDialog2::accept()
{
    if (SettleNumbers(*this))
        QDialog::accept();
}

// A read-only edit gives an empty string, so text that the program writes there never counts as
// typed.
static QStringList textsIn(const QWidget &dialog)
{
    QStringList texts;
    for (const QPlainTextEdit *edit : dialog.findChildren<QPlainTextEdit *>())
        texts += edit->isReadOnly() ? QString() : edit->toPlainText();
    for (const QTextEdit *edit : dialog.findChildren<QTextEdit *>())
        texts += edit->isReadOnly() ? QString() : edit->toPlainText();
    return texts;
}

// False before the first show, when there is no copy yet. Text typed and then taken back to what
// it was is no work either.
bool CDialog2::HoldsWork() const
{
    return m_texts && *m_texts != textsIn(*this);
}

void CDialog2::showEvent(QShowEvent *event)
{
    // Only the first show takes the copy, so hiding and showing again does not make typed text
    // count as old. Texts must be filled in before that.
    if (!m_texts)
        m_texts = textsIn(*this);
    QDialog::showEvent(event);
}

bool CDialog2::mayLeave()
{
    return !HoldsWork() ||
           AskYesNo(this, InLanguage(u"入力した内容を破棄しますか？", u"Discard what you have entered?"), Reply::No) ==
               Reply::Yes;
}

void CDialog2::keyPressEvent(QKeyEvent *event)
{
    // QDialog turns Esc into a reject; without a Yes the key goes no further.
    if (!event->matches(QKeySequence::Cancel) || mayLeave())
        QDialog::keyPressEvent(event);
}

void CDialog2::closeEvent(QCloseEvent *event)
{
    // A dialog that is already hidden closes without a question.
    if (isVisible() && !mayLeave())
        event->ignore();
    else
        QDialog::closeEvent(event);
}

// The owner is the whole window: an area of windows would take Ctrl+Tab from its children.
CPropertySheet2::CPropertySheet2(const QString &title, QWidget *parent)
    : CDialog2(parent ? parent->window() : nullptr), m_tabs(new QTabWidget)
{
    setWindowTitle(title);
    MakeColumn(this, {m_tabs, MakeOkCancel(this)});
    connect(m_tabs, &QTabWidget::currentChanged, this, &CPropertySheet2::changePage);
}

void CPropertySheet2::AddTab(QWidget *page, const QString &title)
{
    // Pages and tabs are added together, as an index into one also serves for the other.
    m_pages += page;
    m_tabs->addTab(new ScrolledPage(page), title);
    page->layout()->invalidate(); // behind a tab it has other margins
}

void CPropertySheet2::ShowPage(QWidget *page)
{
    m_tabs->setCurrentIndex(int(m_pages.indexOf(page)));
}

void CPropertySheet2::showEvent(QShowEvent *event)
{
    ResizeWithinScreen(*this, sizeHint());
    CDialog2::showEvent(event);
}

// The signal comes when the new tab is already in front. Going from 0 to 2, the sheet first
// returns to 0, settles its numbers there, and moves to 2 only if they are right; otherwise 0
// stays. m_changing swallows the signals that these steps send themselves.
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
    // Without pages there is no m_pages[0] to settle.
    if (m_pages.isEmpty() || SettleNumbers(*m_pages[m_current]))
        QDialog::accept();
}
