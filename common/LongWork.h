#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>
#include <QWindow>

#include <atomic>
#include <functional>

// While one exists the program does one thing. Windows keep painting, clicks and keys are thrown away, the timers of
// windows wait; those of objects without a window go on, so that the work's own notices arrive. Only Esc and the given
// window are heard, and the dialogs that the work itself opens. A window that is asked to close does so afterwards.
class LongWork : public QObject
{
    Q_OBJECT

public:
    explicit LongWork(bool cancelable, QWidget *heard = nullptr);
    ~LongWork() override;

    static bool IsRunning(); // others refuse to begin then

    // Call it once an item: paints what has changed, at most thirty times a second. False when the user wants to stop.
    bool KeepAlive();
    void Cancel();
    bool IsCancelled() const { return m_cancelled; } // on any thread: work beside asks it whether to go on

    // Does the work on another thread and keeps the windows alive until it is done.
    void RunBeside(const std::function<void()> &work);

signals:
    void cancelled();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool asksItself() const;
    bool isHeard(QObject *watched) const;

    QPointer<QWidget> m_heard;
    QPointer<QWidget> m_before; // the dialog that began the work; it waits like everything else
    qint64 m_lastPaint = 0;
    QPointer<QWindow> m_closeAfter;
    const bool m_cancelable;
    std::atomic<bool> m_cancelled = false;
    bool m_timerWaits = false;
};
