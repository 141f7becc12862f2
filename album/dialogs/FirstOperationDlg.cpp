/*
 * Offers the first steps of a session: large buttons, a list of recent files and a place to drop
 * files. Buttons and list end in Choose, which stores the choice and accepts the dialog; GetChoice
 * and GetPath then tell what was picked. Dropped files take another way: the dialog is rejected
 * with the choice still None, and filesDropped hands them on.
 */
#include "album/dialogs/FirstOperationDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "platform/DroppedFiles.h"

#include <QCheckBox>
#include <QDropEvent>
#include <QLabel>
#include <QListWidget>
#include <QMimeData>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

CFirstOperationDlg::CFirstOperationDlg(const QStringList &recentFiles, QWidget *parent)
    : QDialog(parent), m_recent(new QListWidget), m_show(new QCheckBox(u"起動時にこのダイアログを表示する(&V)"_s))
{
    setWindowTitle(u"処理の選択"_s);
    setAcceptDrops(true);
    struct Button
    {
        Choice choice;
        const char16_t *icon, *text;
    };
    constexpr Button buttons[] = {{New, u"new", u"新しくキャビネットを\n作成する(&N)"},
                                  {Open, u"open", u"既存のキャビネットを\n開く(&O)"},
                                  {Sample, u"cabinet", u"見本カタログを\n見る(&S)"}};
    auto *first = new QHBoxLayout;
    for (const Button &button : buttons) {
        auto *made = new QToolButton;
        made->setIcon(Icon(QString::fromUtf16(button.icon)));
        made->setIconSize({32, 32});
        made->setText(QString::fromUtf16(button.text));
        made->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        made->setFixedSize(148, 96);
        first->addWidget(made);
        connect(made, &QToolButton::clicked, this, [this, choice = button.choice] { Choose(choice); });
    }
    auto *label = new QLabel(u"最近使ったファイル(&L):"_s);
    label->setBuddy(m_recent);
    auto *openRecent = new QPushButton(u"開く(&P)"_s);
    openRecent->setEnabled(false);
    for (const QString &path : recentFiles) {
        auto *item = new QListWidgetItem(Icon(u"cabinet"_s), path, m_recent);
        // The list shortens long paths in the middle, so the tip shows the whole.
        item->setToolTip(path);
    }
    m_recent->setTextElideMode(Qt::ElideMiddle);
    m_recent->setFixedHeight(112);
    connect(m_recent, &QListWidget::itemSelectionChanged, openRecent,
            [this, openRecent] { openRecent->setEnabled(!m_recent->selectedItems().isEmpty()); });
    connect(m_recent, &QListWidget::itemActivated, this, [this] { Choose(OpenRecent); });
    connect(openRecent, &QPushButton::clicked, this, [this] { Choose(OpenRecent); });
    m_show->setChecked(true);

    auto *last = new QHBoxLayout;
    last->addWidget(m_show);
    last->addStretch();
    last->addWidget(openRecent);
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(first);
    rows->addSpacing(Space::rows);
    rows->addWidget(label);
    rows->addWidget(m_recent);
    rows->addLayout(last);
    // The dialog takes the size its layout wants, and the user cannot resize it.
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

void CFirstOperationDlg::Choose(Choice choice)
{
    m_choice = choice;
    accept();
}

// QDialog gives Enter to its default push button, and a tool button cannot be that. Without this,
// Enter on a focused tool button would not choose it.
void CFirstOperationDlg::keyPressEvent(QKeyEvent *event)
{
    auto *button = qobject_cast<QToolButton *>(focusWidget());
    if (button && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        button->click();
    else
        QDialog::keyPressEvent(event);
}

// Empty if no entry is current. The text is the full path, as shortening affects only the drawing.
QString CFirstOperationDlg::GetPath() const
{
    const QListWidgetItem *item = m_recent->currentItem();
    return item ? item->text() : QString();
}

bool CFirstOperationDlg::ShowAtStart() const
{
    return m_show->isChecked();
}

// A drag that is not accepted here gets no dropEvent, so drags without URLs end at this point.
void CFirstOperationDlg::dragEnterEvent(QDragEnterEvent *event)
{
    if (event->mimeData()->hasUrls())
        event->acceptProposedAction();
}

void CFirstOperationDlg::dropEvent(QDropEvent *event)
{
    event->acceptProposedAction();
    // The toolkit answers the other program through this window: it has to be there until then.
    QMetaObject::invokeMethod(
        this,
        [this, files = FilesOf(*event->mimeData())] {
            // The files were copied out while the event was alive, as its data does not outlast
            // it. Closing comes before the signal, so receivers find the dialog already hidden.
            reject();
            emit filesDropped(files);
        },
        Qt::QueuedConnection);
}

} // namespace album
