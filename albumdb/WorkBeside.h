#pragma once

#include "albumdb/Types.h"

#include <chrono>
#include <future>

// Runs work on large files on another thread, and meanwhile tells the progress, which keeps the caller's window alive.
// The work cannot be stopped.
template <class Work>
auto WorkBeside(const DBProgress &progress, const Work &work)
{
    constexpr std::chrono::milliseconds betweenSigns(40);
    auto running = std::async(std::launch::async, work);
    while (progress && running.wait_for(betweenSigns) != std::future_status::ready)
        (void)progress(99, 100);
    return running.get();
}
