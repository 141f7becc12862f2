/*
 * Shows window titles in a list and ends with a wish and a set of rows. An action button stores
 * its wish before accepting, so the caller reads GetWish and GetChosen after the dialog was
 * accepted.
 */
#include "retouch/dialogs/WindowsDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QListWidget>

namespace retouch {

CWindowsDlg::CWindowsDlg(const QStringList &titles, int front, QWidget *owner) : QDialog(owner), m_list(new QListWidget)
{
    setWindowTitle(InLanguage(u"ウィンドウ", u"Windows"));
    m_list->addItems(titles);
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_list->setCurrentRow(front);
    auto *layout = MakeColumn(this, {m_list});
    auto *buttons = new LastButtons(this);
    const auto add = [&](const QString &text, Wish wish) {
        QPushButton *button = buttons->addButton(text, QDialogButtonBox::ActionRole);
        connect(button, &QPushButton::clicked, this, [this, wish] {
            m_wish = wish;
            accept();
        });
        return button;
    };
    QPushButton *activate = add(InLanguage(u"表示(&A)", u"&Activate"), Activate);
    activate->setDefault(true);
    add(InLanguage(u"保存(&S)", u"&Save"), Save);
    add(InLanguage(u"閉じる(&C)", u"&Close Window"), Close);
    buttons->addButton(InLanguage(u"キャンセル", u"Cancel"), QDialogButtonBox::RejectRole);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    // Activating an item goes through the button, so it does nothing while the button is disabled.
    connect(m_list, &QListWidget::itemActivated, activate, &QPushButton::click);
    // One window alone can come to the front; Save and Close stay enabled for several rows.
    const auto follow = [this, activate] { activate->setEnabled(m_list->selectedItems().size() == 1); };
    connect(m_list, &QListWidget::itemSelectionChanged, this, follow);
    layout->addWidget(buttons);
    resize(440, 280);
}

// Rows come in ascending order and are indexes into the titles given to the constructor.
QList<int> CWindowsDlg::GetChosen() const
{
    QList<int> rows;
    for (int i = 0; i < m_list->count(); ++i)
        if (m_list->item(i)->isSelected())
            rows += i;
    return rows;
}

} // namespace retouch
