/*
 * Puts off a callback until a predicate says that nobody is busy, asking again by single-shot
 * timers instead of waiting for a signal.
 */
#include "common/WhenFree.h"

#include "common/LongWork.h"

#include <QApplication>
#include <QTimer>

namespace {

void runAfter(int delay, QObject *owner, std::function<void()> run, std::function<bool()> isBusy)
{
    // The owner is the timer's context: once it is destroyed, the pending call is dropped.
    QTimer::singleShot(delay, owner, [owner, run = std::move(run), isBusy = std::move(isBusy)] {
        constexpr int retry = 100; // milliseconds
        if (isBusy())
            runAfter(retry, owner, run, isBusy);
        else
            run();
    });
}

} // namespace

bool IsUserBusy()
{
    return QApplication::activeModalWidget() || LongWork::IsRunning();
}

void RunWhenFree(QObject *owner, std::function<void()> run, std::function<bool()> isBusy)
{
    runAfter(0, owner, std::move(run), std::move(isBusy));
}
