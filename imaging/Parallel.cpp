/*
 * Shares numbered work between the calling thread and idle threads of the global pool. All of them
 * draw the next number from one atomic counter, so a slow item holds up only its own thread. An
 * exception or a refused progress sets a common stop flag that is read before each new number.
 */
#include "imaging/Parallel.h"

#include <QElapsedTimer>
#include <QSemaphore>
#include <QThreadPool>

#include <atomic>
#include <exception>

bool parallelFor(int count, const std::function<void(int)> &work, const Progress &progress)
{
    std::atomic<int> next = 0;
    std::atomic<bool> stopped = false, failed = false;
    std::exception_ptr failure;
    const auto one = [&](int i) {
        try {
            work(i);
        } catch (...) { // the memory may have run out
            // The exchange lets a single thread write failure, so only the first exception is
            // kept.
            if (!failed.exchange(true))
                failure = std::current_exception();
            stopped = true;
        }
    };
    const auto run = [&] {
        for (int i; !stopped && (i = next++) < count;)
            one(i);
    };

    // Helpers are only started on threads that are free at once: nobody waits for a queue.
    QSemaphore done;
    int helpers = 0;
    auto *pool = QThreadPool::globalInstance();
    // The caller counts as one worker: 3 numbers on 8 threads start at most 2 helpers, and 0 or 1
    // number starts none.
    for (; helpers < std::min(count, pool->maxThreadCount()) - 1; ++helpers)
        if (!pool->tryStart([&] { run(), done.release(); }))
            break;

    if (!progress) {
        run();
    } else {
        QElapsedTimer asked;
        asked.start();
        for (int i; !stopped && (i = next++) < count;) {
            one(i);
            if (asked.elapsed() >= 30) {
                // The counter runs past count when threads find no more work, hence the min; 100LL
                // keeps large counts from overflowing.
                if (!progress(int(100LL * std::min(next.load(), count) / count)))
                    stopped = true;
                asked.restart();
            }
        }
    }
    // Helpers use the local variables of this call, so it must not return before each has
    // released. Only then is failure read.
    done.acquire(helpers);
    if (failure)
        std::rethrow_exception(failure);
    return !stopped;
}

void parallelFor(int count, const std::function<void(int)> &work)
{
    parallelFor(count, work, {});
}

void parallelRuns(int length, int grain, const std::function<void(int, int)> &work)
{
    grain = std::max(grain, 1);
    // Rounded up, with a shorter last run: length 35 and grain 16 give 0 to 16, 16 to 32 and 32 to
    // 35.
    parallelFor((length + grain - 1) / grain, [&](int i) { work(i * grain, std::min(length, (i + 1) * grain)); });
}
