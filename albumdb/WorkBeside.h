#pragma once

#include "albumdb/Types.h"
#include "imaging/engine/Attended.h"

#include <chrono>
#include <future>

// Runs work on another thread, and meanwhile tells the progress, which keeps the caller's window alive. Nothing is told
// of work that is done at once.
//
// Work that takes an engine::Attendance can be stopped: then this returns right away, whatever the work waits for, such
// as a server that does not answer. So it must own what it uses. Any other work is waited for.
template <class Work>
auto WorkBeside(const Progress &progress, Work work)
{
    if constexpr (std::is_invocable_v<Work &, const engine::Attendance &>) {
        Progress tell;
        if (progress)
            tell = [&progress, atOnce = true](int percent) mutable {
                return std::exchange(atOnce, false) || progress(percent, 100);
            };
        return engine::attended(tell, std::move(work));
    } else {
        constexpr std::chrono::milliseconds betweenSigns(40);
        auto running = std::async(std::launch::async, std::move(work));
        while (progress && running.wait_for(betweenSigns) != std::future_status::ready)
            (void)progress(99, 100);
        return running.get();
    }
}
