/*
 * Holds the program to one task: while an object of it lives, an event filter on the application
 * discards input, holds back the timers of windows and notes a window that the system asked to
 * close. The filter acts while events are pumped, which the constructor, KeepAlive, RunBeside and
 * the destructor do. It turns Esc into Cancel, and the work learns of that from the result of
 * KeepAlive or from IsCancelled. The objects share one counter, which IsRunning reads.
 */
#include "common/LongWork.h"

#include <QApplication>
#include <QDateTime>
#include <QEventLoop>
#include <QKeyEvent>
#include <QThread>

namespace {
// A count, not a flag: when one of two objects ends, 1 is left and IsRunning stays true.
int running = 0;

// The parents count too: a plain object below a widget belongs to its window. Null belongs to
// none.
bool belongsToWindow(const QObject *object)
{
    while (object && !object->isWidgetType() && !object->isWindowType())
        object = object->parent();
    return object;
}
} // namespace

LongWork::LongWork(bool cancelable, QWidget *heard)
    : m_heard(heard), m_before(QApplication::activeModalWidget()), m_cancelable(cancelable)
{
    // Raised before events are pumped, so that a slot run from there already finds IsRunning true.
    ++running;
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    qApp->installEventFilter(this);
    // What was pressed before the work began is no answer to it.
    QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
    // An old Esc in the queue goes through the filter as well and may have set this.
    m_cancelled = false;
}

LongWork::~LongWork()
{
    // What was clicked meanwhile is dropped, not done afterwards.
    QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
    // Not before the events are pumped: without the filter the waiting clicks would be carried
    // out.
    qApp->removeEventFilter(this);
    QGuiApplication::restoreOverrideCursor();
    --running;
    if (m_closeAfter)
        QMetaObject::invokeMethod( // not by the window, which hands all calls on to its widget
            qApp,
            [window = m_closeAfter] {
                // The QPointer is empty if the window was deleted before this queued call came.
                if (window)
                    window->close();
            },
            Qt::QueuedConnection);
}

bool LongWork::IsRunning()
{
    return running > 0;
}

bool LongWork::KeepAlive()
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    // With the last painting at 1000, a call at 1020 skips and one at 1033 paints. The absolute
    // value keeps painting going when the clock is set back.
    if (std::abs(now - m_lastPaint) >= 33) {
        QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
        // Read again, so that the time spent on painting does not count towards the next 33 ms.
        m_lastPaint = QDateTime::currentMSecsSinceEpoch();
    }
    return !m_cancelled;
}

void LongWork::Cancel()
{
    if (!m_cancelable || m_cancelled)
        return;
    // Set before the signal, so that its receivers find IsCancelled true. A second Cancel emits
    // nothing.
    m_cancelled = true;
    emit cancelled();
}

void LongWork::RunBeside(const std::function<void()> &work)
{
    const std::unique_ptr<QThread> thread(QThread::create(work));
    bool done = false;
    // Queued, so that the flag is written on this object's thread and the loop below wakes up for
    // it.
    connect(
        thread.get(), &QThread::finished, this, [&done] { done = true; }, Qt::QueuedConnection);
    thread->start();
    while (!done) {
        QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers | QEventLoop::WaitForMoreEvents);
        // A timer that is held back stays due: without a rest, asking for it again would take a core from the work.
        if (std::exchange(m_timerWaits, false))
            thread->wait(5);
    }
    // The signal comes shortly before the thread really ends, and a QThread must not be deleted
    // while it runs.
    thread->wait();
}

// Whether a question of the work itself is open.
bool LongWork::asksItself() const
{
    const QWidget *modal = QApplication::activeModalWidget();
    return modal && modal != m_heard && modal != m_before;
}

bool LongWork::isHeard(QObject *watched) const
{
    if (asksItself())
        return true;
    if (!m_heard)
        return false;
    if (auto *widget = qobject_cast<QWidget *>(watched))
        return widget->window() == m_heard;
    // Input reaches the native window first and goes on to widgets from there, so this one must
    // pass too.
    return watched == m_heard->windowHandle();
}

bool LongWork::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::ShortcutOverride: {
        if (asksItself())
            return false;
        const auto *key = static_cast<QKeyEvent *>(event);
        // One press may come here twice, as ShortcutOverride and as KeyPress. Cancel ignores the
        // second.
        if (key->key() == Qt::Key_Escape && !key->modifiers().testFlag(Qt::ControlModifier))
            Cancel();
        return true;
    }
    case QEvent::KeyRelease:
    case QEvent::Shortcut:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::NonClientAreaMouseButtonPress:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
        return !isHeard(watched);
    case QEvent::Close:
        // A close() from the program's own code is not spontaneous and passes. What the window
        // system asks for is put off.
        if (isHeard(watched) || !event->spontaneous())
            return false;
        if (auto *window = qobject_cast<QWindow *>(watched))
            m_closeAfter = window;
        event->ignore();
        return true;
    case QEvent::Timer: // comes again when the work is done
        if (!belongsToWindow(watched) || isHeard(watched))
            return false;
        // Tells RunBeside to rest a little before it pumps again.
        m_timerWaits = true;
        return true;
    default:
        return false;
    }
}
