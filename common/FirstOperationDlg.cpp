/*
 * Offers the first steps of a program as large buttons in two columns, with a list of recent files
 * below if the caller has one. A button stores its choice, the list and a drop store files, and
 * all of them end in accept(). A choice of 0 therefore sends the caller to the files, which are
 * empty too when the dialog was cancelled.
 */
#include "common/FirstOperationDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "platform/DroppedFiles.h"
#include "platform/Language.h"

#include <QDropEvent>
#include <QGridLayout>
#include <QListWidget>
#include <QPushButton>
#include <QToolButton>

CFirstOperationDlg::CFirstOperationDlg(const QList<Step> &steps, const std::optional<QStringList> &recentFiles,
                                       QWidget *owner)
    : QDialog(owner),
      m_show(new QCheckBox(InLanguage(u"起動時にこのダイアログを表示する(&V)", u"&Show this dialog again")))
{
    setWindowTitle(InLanguage(u"処理の選択", u"Selection Process"));
    setAcceptDrops(true);
    auto *rows = new QVBoxLayout(this);
    auto *grid = new QGridLayout;
    grid->setSpacing(Space::rows);
    rows->addLayout(grid);
    for (int place = 0; const Step &step : steps) {
        auto *button = new QToolButton;
        button->setIcon(Icon(step.icon));
        button->setIconSize({40, 60}); // in the middle above its text
        button->setText(step.text);
        button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        button->setFixedSize(170, 104);
        // Places 0, 1 and 2 become row 0 column 0, row 0 column 1 and row 1 column 0.
        grid->addWidget(button, place / 2, place % 2);
        connect(button, &QToolButton::clicked, this, [this, choice = step.choice] {
            m_choice = choice;
            accept();
        });
        // With the focus on the first step, Enter works at once, without a click or Tab before it.
        if (place++ == 0)
            button->setFocus();
    }
    // An empty list still gets its place; only a missing one leaves it out. The check box was made
    // without a parent, so one of the two branches has to put it into the layout.
    if (recentFiles)
        rows->addLayout(makeRecent(*recentFiles));
    else
        rows->addWidget(m_show);
    m_show->setChecked(true);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

QLayout *CFirstOperationDlg::makeRecent(const QStringList &files)
{
    m_recent = new QListWidget;
    // The list given as parent takes the item in and owns it. The tool tip holds the whole path,
    // since the row may show it shortened.
    for (const QString &path : files)
        (new QListWidgetItem(path, m_recent))->setToolTip(path);
    m_recent->setTextElideMode(Qt::ElideMiddle); // the name and the drive
    m_recent->setFixedHeight(112);
    auto *label = MakeLabel(InLanguage(u"最近使ったファイル(&L):", u"Recent Fi&les:"), m_recent);
    auto *open = new QPushButton(InLanguage(u"開く(&P)", u"O&pen"));
    // openChosen() needs a current row, so the button stays off until something is selected.
    open->setEnabled(false);
    connect(m_recent, &QListWidget::itemSelectionChanged, open,
            [this, open] { open->setEnabled(!m_recent->selectedItems().isEmpty()); });
    connect(m_recent, &QListWidget::itemActivated, this, &CFirstOperationDlg::openChosen);
    connect(open, &QPushButton::clicked, this, &CFirstOperationDlg::openChosen);
    return InColumn({label, m_recent, InRow({m_show, {}, open})});
}

void CFirstOperationDlg::openChosen()
{
    m_files = {m_recent->currentItem()->text()};
    accept();
}

void CFirstOperationDlg::keyPressEvent(QKeyEvent *event)
{
    // A tool button does not take Enter as a click, and QDialog would spend the key on a default
    // button instead.
    auto *step = qobject_cast<QToolButton *>(focusWidget());
    if (step && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        step->click();
    else
        QDialog::keyPressEvent(event);
}

void CFirstOperationDlg::dragEnterEvent(QDragEnterEvent *event)
{
    // A drag that is not accepted here never becomes a drop, so dropEvent() is reached only with
    // files.
    if (!FilesOf(*event->mimeData()).isEmpty())
        event->acceptProposedAction();
}

void CFirstOperationDlg::dropEvent(QDropEvent *event)
{
    event->acceptProposedAction();
    m_files = FilesOf(*event->mimeData());
    // The toolkit answers the other program through this window: it has to be there until then.
    QMetaObject::invokeMethod(this, &QDialog::accept, Qt::QueuedConnection);
}
