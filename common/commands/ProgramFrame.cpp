#include "common/commands/ProgramFrame.h"

#include "common/Messages.h"
#include "common/ProgramTitle.h"
#include "common/WhenFree.h"
#include "common/commands/CustomizeDlg.h"
#include "common/commands/ToolBars.h"
#include "platform/DroppedFiles.h"
#include "platform/Language.h"

#include <QActionGroup>
#include <QApplication>
#include <QCloseEvent>
#include <QDialog>
#include <QMimeData>
#include <QPainter>
#include <QSessionManager>
#include <QStatusBar>
#include <QTimer>
#include <QWindow>

namespace {

class Desk : public QMdiArea
{
public:
    Desk(const QString &hint, QColor LookColours::*ground) : m_hint(hint), m_ground(ground)
    {
        setBackground(lookColours().*m_ground);
    }
    void SetHint(const QString &hint)
    {
        m_hint = hint;
        viewport()->update();
    }

protected:
    void changeEvent(QEvent *event) override
    {
        QMdiArea::changeEvent(event);
        if (event->type() == QEvent::PaletteChange) // of another look
            setBackground(lookColours().*m_ground);
    }
    // Who closes a document goes on with the one that was in front before: it waits for what was copied there.
    bool viewportEvent(QEvent *event) override
    {
        if (event->type() != QEvent::ChildRemoved)
            return QMdiArea::viewportEvent(event);
        setActivationOrder(ActivationHistoryOrder);
        const bool done = QMdiArea::viewportEvent(event);
        setActivationOrder(CreationOrder);
        return done;
    }
    // It sees every key of the program. Those pressed in a dialog leave the document behind it in front.
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
        return !(isKey && QApplication::activeModalWidget()) && QMdiArea::eventFilter(watched, event);
    }
    void paintEvent(QPaintEvent *event) override
    {
        QMdiArea::paintEvent(event);
        if (!subWindowList().isEmpty())
            return;
        QPainter painter(viewport());
        painter.setPen(lookColours().softText);
        painter.drawText(viewport()->rect(), Qt::AlignCenter, m_hint);
    }

private:
    QString m_hint;
    QColor LookColours::*m_ground;
};

// A list that closes has done its work, whether something was chosen or not, in whichever bar or panel: the next keys
// are for the document.
class ListsReturnKeys : public QObject
{
public:
    ListsReturnKeys(QMainWindow &window, QMdiArea &documents)
        : QObject(&window), m_window(window), m_documents(documents)
    {
        qApp->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() == QEvent::Hide && watched->inherits("QComboBoxPrivateContainer") &&
            IsBeside(watched->parent()))
            QMetaObject::invokeMethod(
                &m_documents, [this] { Return(); }, Qt::QueuedConnection); // after the choice
        return false;
    }

private:
    bool IsBeside(const QObject *list) const
    {
        while (list && list != &m_window && list != &m_documents && !qobject_cast<const QDialog *>(list))
            list = list->parent();
        return list == &m_window;
    }
    void Return()
    {
        if (const QMdiSubWindow *front = m_documents.currentSubWindow(); front && !QApplication::activeModalWidget())
            front->widget()->setFocus();
    }

    QMainWindow &m_window;
    QMdiArea &m_documents;
};

const QWidget *NextByTab(const QWidget &from, bool next)
{
    const QWidget *to = &from;
    do
        to = next ? to->nextInFocusChain() : to->previousInFocusChain();
    while (to != &from &&
           !(to->focusPolicy() & Qt::TabFocus && !to->focusProxy() && to->isVisible() && to->isEnabled()));
    return to;
}

} // namespace

ProgramFrame::ProgramFrame(CommandRegistry &commands, const QString &hint, QColor LookColours::*ground)
    : m_commands(commands), m_area(new Desk(hint, ground))
{
    setObjectName(QStringLiteral("MainFrame"));
    m_area->setFrameShape(QFrame::NoFrame);
    setCentralWidget(m_area);
    setAcceptDrops(true);
    setAnimated(false); // bars whose controls change while they move stay empty
    new ListsReturnKeys(*this, *m_area);
    connect(qApp, &QGuiApplication::commitDataRequest, this, &ProgramFrame::CloseAtLogOut);
}

void ProgramFrame::ShowDeskHint(const QString &hint)
{
    static_cast<Desk *>(m_area)->SetHint(hint);
}

void ProgramFrame::ComeToFront()
{
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show(); // another program may have hidden it
    raise();
    activateWindow();
}

void ProgramFrame::CascadeDocuments()
{
    for (QMdiSubWindow *window : m_area->subWindowList())
        window->showNormal();
    m_area->cascadeSubWindows();
}

void ProgramFrame::TileDocuments(bool below)
{
    const QList<QMdiSubWindow *> windows = m_area->subWindowList();
    const QSize all = m_area->viewport()->size();
    const int count = int(windows.size());
    for (int i = 0; i < count; ++i) {
        windows[i]->showNormal();
        if (below)
            windows[i]->setGeometry(0, all.height() * i / count, all.width(), all.height() / count);
        else
            windows[i]->setGeometry(all.width() * i / count, 0, all.width() / count, all.height());
    }
}

void ProgramFrame::Customise(ToolBars &bars)
{
    CCustomizeDlg dialog(m_commands, bars.GetContents(), this);
    if (dialog.exec() != QDialog::Accepted)
        return;
    bars.SetContents(dialog.GetBars());
    m_commands.SetShortcuts(dialog.GetShortcuts());
}

void ProgramFrame::BindLooks(int first)
{
    auto *looks = new QActionGroup(this);
    for (int i = 0; i < lookCount; ++i) {
        looks->addAction(m_commands.action(first + i));
        m_commands.bind(
            first + i, [i] { applyLook(Look(i)); },
            [i] {
                return CommandState{true, currentLook() == Look(i)};
            });
    }
}

void ProgramFrame::BindPart(int command, QWidget *part)
{
    m_commands.bind(
        command, [part] { part->setVisible(part->isHidden()); },
        [part] {
            return CommandState{true, !part->isHidden()};
        });
}

// It opens on a screen that is there. The title that people see is the document's, which the desk has given, and the
// program's name.
bool ProgramFrame::event(QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::Show && !event->spontaneous() && !isMaximized())
        KeepOnScreen(*this);
    const bool done = QMainWindow::event(event);
    if (type == QEvent::KeyPress && !event->isAccepted())
        for (const QAction *action : m_commands.actions()) // the key of one that is disabled: it says why
            if (action->shortcuts().contains(QKeySequence(static_cast<QKeyEvent *>(event)->keyCombination())))
                statusBar()->showMessage(action->statusTip(), 5000);
    if (type != QEvent::Show && type != QEvent::WindowTitleChange && type != QEvent::ModifiedChange)
        return done;
    if (QWindow *window = windowHandle(); window && !window->title().endsWith(ProgramName()))
        window->setTitle(window->title().isEmpty() ? ProgramName()
                                                   : window->title() + QStringLiteral(" - ") + ProgramName());
    return done;
}

// Tab leads from bars and panes to the document in front, and so does a pane that is closed while it has the keyboard.
// The next in the chain may be another document, which would come to the front.
bool ProgramFrame::focusNextPrevChild(bool next)
{
    const QMdiSubWindow *front = m_area->currentSubWindow();
    const QWidget *from = focusWidget();
    if (!front || !from || (from->isVisible() && !m_area->isAncestorOf(NextByTab(*from, next))))
        return QMainWindow::focusNextPrevChild(next);
    front->widget()->setFocus();
    return true;
}

void ProgramFrame::closeEvent(QCloseEvent *event)
{
    bool refuse = false;
    emit closing(refuse);
    event->setAccepted(!refuse);
}

// The session waits for the questions, and stays when one is cancelled. What is open under a dialog cannot be saved.
void ProgramFrame::CloseAtLogOut(QSessionManager &session)
{
    const bool waits = IsUserBusy();
    if ((waits && m_area->subWindowList().isEmpty()) || !session.allowsInteraction())
        return;
    if (waits)
        AppMessageBox(this,
                      InLanguage(u"作業の途中のため、ログアウトを中止しました。\n"
                                 "開いているダイアログなどを閉じてから、もう一度ログアウトしてください。",
                                 u"You are not logged out, as work is still under way.\n"
                                 "Close the open dialog, then log out again."),
                      QMessageBox::Warning);
    if (!waits && close())
        QTimer::singleShot(0, qApp, &QCoreApplication::quit); // the last window does not end it meanwhile
    else
        session.cancel();
}

void ProgramFrame::dragEnterEvent(QDragEnterEvent *event)
{
    if (event->mimeData()->hasUrls())
        event->acceptProposedAction();
}

void ProgramFrame::dropEvent(QDropEvent *event)
{
    event->acceptProposedAction();
    // Opening may ask something, and the other program waits for the answer to the drop until this returns.
    QMetaObject::invokeMethod(
        this, [this, files = FilesOf(*event->mimeData())] { emit filesDropped(files); }, Qt::QueuedConnection);
}
