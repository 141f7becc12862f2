/*
 * A maximized dialog around an ItemViewer, which does the showing; the dialog adds the title, the
 * close button and the arrow keys.
 */
#include "album/view/PlayFileDlg.h"

#include "album/view/ItemViewer.h"
#include "common/DialogParts.h"
#include "common/Look.h"

#include <QShortcut>

using namespace Qt::StringLiterals;

namespace album {

CPlayFileDlg::CPlayFileDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                           QWidget *parent)
    : QDialog(parent), m_viewer(new ItemViewer(cabinet, items, options))
{
    auto *buttons = new LastButtons(QDialogButtonBox::Close);
    buttons->button(QDialogButtonBox::Close)->setText(u"閉じる"_s);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_viewer, &ItemViewer::itemShown, this,
            [this] { setWindowTitle(u"拡大・再生 - [%1]"_s.arg(m_viewer->GetPath())); });
    InColumn(this, {{m_viewer, 1}, buttons}, Space::rows,
             QMargins(Space::around, Space::rows, Space::around, Space::around));
    // The shortcuts belong to the dialog, so the arrow keys change the file even while the zoom
    // slider has the focus.
    for (const auto &[key, by] : {std::pair{Qt::Key_Left, -1}, {Qt::Key_Right, 1}})
        connect(new QShortcut(key, this), &QShortcut::activated, m_viewer, [this, by = by] { m_viewer->Step(by); });
    setWindowState(Qt::WindowMaximized);
    // Comes after itemShown is connected, so that the first file gets its title too.
    m_viewer->ShowItem(first);
}

ItemId CPlayFileDlg::GetItem() const
{
    return m_viewer->GetItem();
}

void CPlayFileDlg::done(int result)
{
    // Closing by button or Escape ends here, so sound does not outlast the window.
    m_viewer->Stop();
    QDialog::done(result);
}

} // namespace album
