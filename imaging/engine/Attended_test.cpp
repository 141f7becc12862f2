/*
 * Tests the bargain between a waiting caller and the working thread, with semaphores to force the
 * order of events.
 */
#include "imaging/Parallel.h"
#include "imaging/engine/Attended.h"

#include <QSemaphore>

#include <gtest/gtest.h>

namespace engine {

TEST(Attended, ProgressIsAskedWhateverTheWorkDoes)
{
    const auto goOn = std::make_shared<QSemaphore>();
    int asked = 0;
    const Result<int> done = attended(
        [&](int) {
            // The first question comes before the work starts, the next two while it blocks. Were
            // progress asked only when the work reports, this would hang.
            if (++asked == 3)
                goOn->release();
            return true;
        },
        [goOn](const Attendance &) -> Result<int> { // says nothing of its own
            goOn->acquire();
            return 7;
        });
    EXPECT_EQ(*done, 7);
    EXPECT_GE(asked, 3);
}

TEST(Attended, WhoStopsDoesNotWaitAndTheWorkMayNotFinish)
{
    // Shared by pointer because the work goes on after attended has returned.
    struct Scene
    {
        QSemaphore left, ended;
        std::atomic<bool> finished = true;
    };
    const auto scene = std::make_shared<Scene>();
    const Result<int> done = attended([first = true](int) mutable { return std::exchange(first, false); },
                                      [scene](const Attendance &attendance) -> Result<int> {
                                          // Blocks until the caller has gone, so finish() finds
                                          // the state Left and answers false.
                                          scene->left.acquire();
                                          scene->finished = attendance.finish();
                                          scene->ended.release();
                                          return 1;
                                      });
    EXPECT_EQ(done.error().code, 16);
    scene->left.release();
    // Waits until the work has written finished, which is read next.
    scene->ended.acquire();
    EXPECT_FALSE(scene->finished);
}

TEST(Attended, MemoryThatRunsOutIsAnError)
{
    // Without progress the work runs on this thread, with it on another; the exception has to
    // become an error either way.
    for (const Progress &progress : {Progress(), Progress([](int) { return true; })}) {
        const Result<int> done = attended(progress, [](const Attendance &) -> Result<int> {
            parallelFor(100, [](int i) {
                if (i % 10 == 9)
                    throw std::bad_alloc();
            });
            return 1;
        });
        ASSERT_FALSE(done);
        EXPECT_TRUE(done.error().is(ErrorCode::Memory));
    }
}

TEST(Attended, WhatHasBegunToFinishIsWaitedFor)
{
    const auto asked = std::make_shared<QSemaphore>();
    const Result<int> done = attended(
        [&](int percent) {
            if (percent < 50)
                return true;
            asked->release();
            return false;
        },
        [asked](const Attendance &attendance) -> Result<int> {
            EXPECT_TRUE(attendance.finish());
            // 50 is reported only after finish(), so the false that it brings comes too late to
            // stop anything and the caller gets the 3.
            attendance(50);
            asked->acquire();
            return 3;
        });
    EXPECT_EQ(*done, 3);
}

} // namespace engine
