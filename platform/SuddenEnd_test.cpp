#include "platform/SuddenEnd.h"

#include <QCoreApplication>

#include <csignal>
#include <gtest/gtest.h>
#include <iostream>

#ifndef Q_OS_WIN
TEST(SuddenEnd, KeepsTheWorkFirst)
{
    const auto end = [](const std::function<void()> &cause) {
        KeepAtSuddenEnd([] { std::cerr << "work is kept"; });
        cause();
        for (;;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    };
    const testing::ExitedWithCode cutOff(EXIT_FAILURE);
    EXPECT_EXIT(end([] { std::raise(SIGTERM); }), cutOff, "work is kept");
    EXPECT_EXIT(end([] { std::raise(SIGHUP); }), cutOff, "work is kept");
    EXPECT_EXIT(end([] { qWarning("The X11 connection broke (error 1). Did the X11 server die?"); }), cutOff,
                "work is kept");
}
#endif
