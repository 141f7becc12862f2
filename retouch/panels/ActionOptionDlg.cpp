/*
 * Asks for an action's name and its shortcut, and closes with OK only when the name edit validates
 * and the caller's check returns an empty text. Callers read both values after exec() has returned
 * Accepted.
 */
#include "retouch/panels/ActionOptionDlg.h"

#include "common/DialogParts.h"
#include "common/KeyEdit.h"
#include "common/Messages.h"
#include "common/NameEdit.h"
#include "imaging/engine/ActionManager.h"

#include <QFormLayout>

namespace retouch {

CActionOptionDlg::CActionOptionDlg(const QString &title, const QString &name, const QKeySequence &key, Check check,
                                   QWidget *owner)
    : QDialog(owner), m_check(std::move(check)), m_name(new CQXCharEdit), m_key(new KeyEdit(key))
{
    setWindowTitle(title);
    m_name->setMaxLength(engine::CQXActionManager::TypedNameLimit);
    m_name->setText(name);
    m_name->selectAll();
    m_name->setMinimumWidth(260);
    auto *form = new QFormLayout(this);
    form->addRow(InLanguage(u"アクション名(&N):", u"&Name:"), m_name);
    form->addRow(InLanguage(u"ショートカット(&S):", u"&Shortcut:"), m_key);
    form->addRow(MakeOkCancel(this));
}

QString CActionOptionDlg::GetName() const
{
    return m_name->GetNormalizedText();
}

QKeySequence CActionOptionDlg::GetKey() const
{
    return m_key->keySequence();
}

void CActionOptionDlg::accept()
{
    // The edit's own validation comes first, so the check sees only names that passed it. A text
    // from the check is shown as a warning, and the dialog stays open with what was entered.
    if (!m_name->Validate())
        return;
    if (const QString fault = m_check(GetName(), GetKey()); !fault.isEmpty()) {
        AppMessageBox(this, fault, QMessageBox::Warning);
        return;
    }
    QDialog::accept();
}

} // namespace retouch
