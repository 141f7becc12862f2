/*
 * Brings about several kinds of sudden end and expects the message of the kept work on stderr and
 * the exit code of a failure. EXPECT_EXIT runs each in a child process, so neither the handlers
 * nor the cut-off reach the test program itself.
 */
#include "platform/SuddenEnd.h"

#include <QCoreApplication>
#include <QLibrary>

#include <csignal>
#include <gtest/gtest.h>
#include <iostream>
#include <thread>

#ifndef Q_OS_WIN
TEST(SuddenEnd, KeepsTheWorkFirst)
{
    const auto end = [](const std::function<void()> &cause) {
        KeepAtSuddenEnd([] { std::cerr << "work is kept"; });
        cause();
        // A raised signal only wakes the event loop, so the loop has to run before anything is
        // kept.
        for (;;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    };
    const testing::ExitedWithCode cutOff(EXIT_FAILURE);
    EXPECT_EXIT(end([] { std::raise(SIGTERM); }), cutOff, "work is kept");
    EXPECT_EXIT(end([] { std::raise(SIGHUP); }), cutOff, "work is kept");
    EXPECT_EXIT(end([] { qWarning("The X11 connection broke (error 1). Did the X11 server die?"); }), cutOff,
                "work is kept");
    // The message comes from another thread, so the work is kept by way of the event loop.
    const auto compositorGoes = [] { std::thread([] { qWarning("The Wayland connection broke."); }).detach(); };
    EXPECT_EXIT(end(compositorGoes), cutOff, "work is kept");
    const auto sessionManagerGoes = [] {
        using Handler = void (*)(void *);
        const QFunctionPointer handle = QLibrary::resolve(QStringLiteral("ICE"), 6, "IceSetIOErrorHandler");
        reinterpret_cast<Handler (*)(Handler)>(handle)(nullptr)(nullptr); // it hands out the last handler
    };
    EXPECT_EXIT(end(sessionManagerGoes), cutOff, "work is kept");
}
#endif
