/*
 * Runs slow work on a pool thread while the caller wakes every 30 ms to ask progress. Both sides
 * own one Shared block, so either may go first. Its state decides between them: it leaves Running
 * once, to Finishing by the work or to Left by the caller, and whoever comes second has to accept
 * that.
 */
#include "imaging/engine/Attended.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <atomic>
#include <condition_variable>
#include <mutex>

namespace engine {

struct Attendance::Shared
{
    enum State { Running, Finishing, Left };
    std::atomic<State> state = Running;
    std::atomic<int> percent = 0;
    std::mutex lock;
    std::condition_variable ended;
    bool done = false;
};

bool Attendance::operator()(int percent) const
{
    if (!m_shared)
        return true;
    m_shared->percent = percent;
    return isWanted();
}

bool Attendance::isWanted() const
{
    return !m_shared || m_shared->state != Shared::Left;
}

bool Attendance::finish() const
{
    // A failed exchange writes the state it found into running. So a second call still gives true
    // after Finishing, and Left gives false.
    Shared::State running = Shared::Running;
    return !m_shared || m_shared->state.compare_exchange_strong(running, Shared::Finishing) ||
           running == Shared::Finishing;
}

// Not the pool of everybody: whoever waits may come from there, and all its threads may wait.
static QThreadPool &threads()
{
    static QThreadPool pool;
    static const bool once = [] {
        pool.setMaxThreadCount(256);
        qAddPostRoutine([] { pool.waitForDone(); }); // work that was left still uses the application
        return true;
    }();
    Q_UNUSED(once)
    return pool;
}

bool runBeside(const Progress &progress, std::function<void(const Attendance &)> work)
{
    if (!progress(0))
        return false;
    using Shared = Attendance::Shared;
    const auto shared = std::make_shared<Shared>();
    threads().start([shared, work = std::move(work)]() mutable {
        work(Attendance(shared));
        work = {}; // what it held is gone before anybody goes on
        const std::lock_guard guard(shared->lock);
        shared->done = true;
        shared->ended.notify_all();
    });
    std::unique_lock lock(shared->lock);
    while (!shared->ended.wait_for(lock, std::chrono::milliseconds(30), [&] { return shared->done; })) {
        // progress runs without the lock, or work that ends meanwhile would be held up at its
        // guard.
        lock.unlock();
        Shared::State running = Shared::Running;
        // When the work is already Finishing the exchange fails, and the wait goes on although
        // progress said stop.
        if (!progress(std::clamp(shared->percent.load(), 0, 100)) &&
            shared->state.compare_exchange_strong(running, Shared::Left))
            return false;
        lock.lock();
    }
    return true;
}

} // namespace engine
