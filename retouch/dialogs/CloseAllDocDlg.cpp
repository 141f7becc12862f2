#include "retouch/dialogs/CloseAllDocDlg.h"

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
    auto *buttons = new LastButtons(this);
    buttons->addButton(InLanguage(u"保存(&S)", u"&Save"), QDialogButtonBox::AcceptRole);
    auto *discard = buttons->addButton(InLanguage(u"全て破棄(&D)", u"&Discard all"), QDialogButtonBox::DestructiveRole);
    buttons->addButton(InLanguage(u"キャンセル", u"Cancel"), QDialogButtonBox::RejectRole);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(discard, &QPushButton::clicked, this, [this] {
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

} // namespace retouch
