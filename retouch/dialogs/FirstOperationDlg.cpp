/*
 * Lets the user start with a new image, the open dialog, a recent file or files dropped on the
 * window. Each of these ways ends in Choose, which notes the choice and closes the dialog with OK.
 * The caller then reads GetChoice and, for Files, GetFiles. Closing it in another way leaves the
 * choice at Nothing.
 */
#include "retouch/dialogs/FirstOperationDlg.h"

#include "common/Look.h"
#include "platform/DroppedFiles.h"
#include "platform/Language.h"

#include <QCheckBox>
#include <QDropEvent>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QMimeData>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace retouch {

CFirstOperationDlg::CFirstOperationDlg(const QStringList &recentFiles, bool showsAgain, QWidget *owner)
    : QDialog(owner), m_files(new QListWidget),
      m_again(new QCheckBox(InLanguage(u"起動時にこのダイアログを表示する(&V)", u"&Show this dialog again")))
{
    setWindowTitle(InLanguage(u"処理の選択", u"Selection Process"));
    const auto button = [this](const QString &icon, const QString &text, Choice choice) {
        auto *button = new QPushButton(Icon(icon), text);
        button->setIconSize({24, 24});
        button->setMinimumHeight(48);
        // Buttons in a dialog take over Enter when they have the focus. Without this, Enter could
        // start a new image where the default button Open is meant.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this, choice] { Choose(choice); });
        return button;
    };
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::rows);
    row->addWidget(button(u"new"_s, InLanguage(u"新しく画像を作成する(&N)", u"Create a &new image"), NewImage));
    row->addWidget(button(u"open"_s, InLanguage(u"既存の画像を開く(&O)", u"&Open existing image"), OpenDialog));
    for (const QString &path : recentFiles) {
        auto *item = new QListWidgetItem(QFileInfo(path).fileName(), m_files);
        // The row shows just the file name, so the full path that GetFiles returns travels with
        // the item.
        item->setData(Qt::UserRole, path);
        item->setToolTip(path);
    }
    auto *label = new QLabel(InLanguage(u"最近使ったファイル(&L):", u"Recent Fi&les:"));
    label->setBuddy(m_files);
    auto *open = new QPushButton(InLanguage(u"開く(&P)", u"O&pen"));
    open->setDefault(true);
    open->setEnabled(false);
    m_again->setChecked(showsAgain);
    auto *foot = new QHBoxLayout;
    foot->addWidget(m_again);
    foot->addStretch();
    foot->addWidget(open);
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(Space::around);
    layout->addLayout(row);
    layout->addWidget(label);
    layout->addWidget(m_files, 1);
    layout->addLayout(foot);
    connect(m_files, &QListWidget::itemSelectionChanged, open,
            [this, open] { open->setEnabled(!m_files->selectedItems().isEmpty()); });
    connect(m_files, &QListWidget::itemActivated, this, [this] { Choose(Files); });
    connect(open, &QPushButton::clicked, this, [this] { Choose(Files); });
    setAcceptDrops(true);
    resize(460, 340);
}

void CFirstOperationDlg::Choose(Choice choice)
{
    // Set before accept, since the caller may read the choice as soon as the dialog has closed.
    m_choice = choice;
    accept();
}

QStringList CFirstOperationDlg::GetFiles() const
{
    // Dropped files win over a marked row: the drop closes the dialog, whatever was marked in the
    // list before.
    if (!m_dropped.isEmpty())
        return m_dropped;
    return m_files->currentItem() ? QStringList{m_files->currentItem()->data(Qt::UserRole).toString()} : QStringList();
}

void CFirstOperationDlg::dragEnterEvent(QDragEnterEvent *event)
{
    // A drag without files is not accepted, so no drop of it arrives.
    if (!FilesOf(*event->mimeData()).isEmpty())
        event->acceptProposedAction();
}

void CFirstOperationDlg::dropEvent(QDropEvent *event)
{
    event->acceptProposedAction();
    // Taken out now, because the mime data belongs to the drag and may be gone when the queued
    // call runs.
    m_dropped = FilesOf(*event->mimeData());
    // The toolkit answers the other program through this window: it has to be there until then.
    QMetaObject::invokeMethod(
        this, [this] { Choose(Files); }, Qt::QueuedConnection);
}

bool CFirstOperationDlg::ShowsAgain() const
{
    return m_again->isChecked();
}

} // namespace retouch
