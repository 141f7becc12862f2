/*
 * Two dialogs over a list of image titles: one picks which images to save before all are closed,
 * the other picks windows and what to do with them. Both answer with row numbers, which are places
 * in the list of titles given to the constructor, as the rows are neither sorted nor moved. The
 * caller must therefore keep its own list in the same order until it has read the answer.
 */
#include "retouch/dialogs/ImageListDialogs.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QListWidget>

namespace retouch {

CCloseAllDocDlg::CCloseAllDocDlg(const QStringList &titles, QWidget *owner) : QDialog(owner), m_list(new QListWidget)
{
    setWindowTitle(InLanguage(u"全ての画像を閉じる", u"Close All Images"));
    for (const QString &title : titles) {
        auto *row = new QListWidgetItem(title, m_list);
        row->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
        row->setCheckState(Qt::Checked);
    }
    m_list->setCurrentRow(0);
    auto *buttons = new QDialogButtonBox(this);
    buttons->addButton(InLanguage(u"保存(&S)", u"&Save"), QDialogButtonBox::AcceptRole);
    // A button of this role sets off neither accepted nor rejected, so its click is connected
    // separately below.
    auto *discard = buttons->addButton(InLanguage(u"全て破棄(&D)", u"&Discard all"), QDialogButtonBox::DestructiveRole);
    buttons->addButton(InLanguage(u"キャンセル", u"Cancel"), QDialogButtonBox::RejectRole);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(discard, &QPushButton::clicked, this, [this] {
        // Discarding also ends with OK; the flag makes GetSaved return an empty list, whatever is
        // still ticked. To the caller it looks the same as Save with no ticks.
        m_discard = true;
        accept();
    });
    InColumn(this,
             {MakeLabel(InLanguage(u"保存する画像(&I):", u"Saving &Images:"), m_list), m_list, Space::rows, buttons});
    resize(400, 280);
}

QList<int> CCloseAllDocDlg::GetSaved() const
{
    QList<int> saved;
    for (int i = 0; !m_discard && i < m_list->count(); ++i)
        if (m_list->item(i)->checkState() == Qt::Checked)
            saved += i;
    return saved;
}

CWindowsDlg::CWindowsDlg(const QStringList &titles, int front, QWidget *owner) : QDialog(owner), m_list(new QListWidget)
{
    setWindowTitle(InLanguage(u"ウィンドウ", u"Windows"));
    m_list->addItems(titles);
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_list->setCurrentRow(front);
    auto *layout = MakeColumn(this, {m_list});
    auto *buttons = new QDialogButtonBox(this);
    const auto add = [&](const QString &text, Wish wish) {
        // Action buttons do not close a dialog by themselves. Each one stores its wish first and
        // then accepts, so GetWish is valid once the dialog is done.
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
    // Goes through the button, whose click does nothing while it is disabled: with several rows
    // selected, a double click brings up no window.
    connect(m_list, &QListWidget::itemActivated, activate, &QPushButton::click);
    // Just one window can come to the front, while Save and Close take several rows.
    const auto follow = [this, activate] { activate->setEnabled(m_list->selectedItems().size() == 1); };
    connect(m_list, &QListWidget::itemSelectionChanged, this, follow);
    layout->addWidget(buttons);
    resize(440, 280);
}

QList<int> CWindowsDlg::GetChosen() const
{
    QList<int> rows;
    for (int i = 0; i < m_list->count(); ++i)
        if (m_list->item(i)->isSelected())
            rows += i;
    return rows;
}

} // namespace retouch
