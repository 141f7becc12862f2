/*
 * Moves the files selected when the dialog opens to the place of an item the user then clicks in
 * the view. The constructor remembers the selection and clears it; from then on the view's
 * selection is the target, and OK follows it. Both ways out select the moved files again.
 */
#include "album/browse/KORDIAView.h"
#include "album/dialogs/FileDialogs.h"
#include "albumdb/Thumbnails.h"
#include "common/DialogParts.h"
#include "common/Messages.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace album {

CFileMove::CFileMove(CKdDatabase &cabinet, CKORDIAView &view, QWidget *parent)
    : QDialog(parent), m_cabinet(cabinet), m_view(&view), m_moved(view.GetSelectedItemIDs())
{
    setWindowTitle(u"並べ替え"_s);
    setAttribute(Qt::WA_DeleteOnClose);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    InColumn(
        this,
        {new QLabel(u"%1個のファイルを移動します。\n移動先にあるサムネイルを選択してください。"_s.arg(m_moved.size())),
         buttons});
    const auto update = [this, ok = buttons->button(QDialogButtonBox::Ok)] { ok->setEnabled(GetTarget().has_value()); };
    connect(&view, &CKORDIAView::selectionMade, this, update);
    // The view can go while the dialog is open. The QPointer is null by then, for which reject
    // checks.
    connect(&view, &QObject::destroyed, this, &QDialog::reject);
    view.SelectAll(false);
    update();
}

std::optional<ItemId> CFileMove::GetTarget() const
{
    const ItemIds chosen = m_view->GetSelectedItemIDs();
    // Exactly one item, and not one of those being moved, as they cannot stand before themselves.
    if (chosen.size() != 1 || std::ranges::find(m_moved, chosen.front()) != m_moved.end())
        return {};
    return chosen.front();
}

void CFileMove::accept()
{
    const std::optional<ItemId> target = GetTarget();
    if (!target)
        return;
    ShowFailure(this, DB2_OrderChange(m_cabinet, *target, false, m_moved));
    m_view->SelectItems(m_moved);
    // Bound to the view and not to the dialog, which deletes itself on closing and may be gone
    // before the view has loaded.
    connect(
        m_view, &CKORDIAView::loaded, m_view, [view = m_view.data()] { view->scrollTo(view->currentIndex()); },
        Qt::SingleShotConnection); // to their new place
    QDialog::accept();
}

void CFileMove::reject()
{
    if (m_view) // its cabinet may have been closed
        m_view->SelectItems(m_moved);
    QDialog::reject();
}

} // namespace album
