/*
 * Checks how nested work shares one bar, how a status bar shows work and lets Esc stop it, and
 * what a LongWork holds back while it lasts. Real widgets and timers are used, so events have to
 * be posted and processed here as in a running program. The scopes matter: what is expected after
 * a block closes depends on the destructors of StatusWork and LongWork having run.
 */
#include "common/StatusProgress.h"
#include "platform/Progress.h"

#include <QApplication>
#include <QLabel>
#include <QMainWindow>
#include <QProgressBar>
#include <QPushButton>
#include <QStatusBar>
#include <QTest>
#include <QThread>
#include <QTimer>

#include <ctime>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ProgressScale, AnInnerOperationTakesHalfOfWhatIsLeft)
{
    ProgressScale scale;
    scale.Begin(100);
    EXPECT_EQ(scale.Set(40), 40);
    scale.Begin(10);
    EXPECT_EQ(scale.Set(5), 55);
    EXPECT_EQ(scale.Set(10), 70);
    scale.End();
    // The inner operation had the bar from 40 to 70. The outer positions 40 to 100 now share 70 to
    // 100, so 70 lies halfway, at 85.
    EXPECT_EQ(scale.Set(70), 85);
    // A length of 0 counts as 1, and beginning alone does not move the bar.
    scale.Begin(0);
    EXPECT_EQ(scale.Set(0), 85);
    scale.End();
    EXPECT_EQ(scale.Set(100), 100);
}

TEST(StatusProgress, DropsInputAndStopsOnEsc)
{
    QMainWindow window;
    QPushButton button(u"実行"_s, &window);
    window.setCentralWidget(&button);
    window.show();
    int clicks = 0;
    QObject::connect(&button, &QPushButton::clicked, [&] { ++clicks; });
    StatusProgress progress(window.statusBar());
    const auto press = [&](int key, Qt::KeyboardModifiers modifiers = {}) {
        QApplication::postEvent(&window, new QKeyEvent(QEvent::KeyPress, key, modifiers));
        QTest::qSleep(40); // events are looked at thirty times a second
    };

    press(Qt::Key_Escape);
    {
        StatusWork work(progress, u"登録中"_s, 3);
        EXPECT_TRUE(work.Set(1)) << "Esc came before the work";
        QTest::mouseClick(&button, Qt::LeftButton);
        // Esc with Ctrl held must not count as a stop; the plain one after it must.
        press(Qt::Key_Escape, Qt::ControlModifier);
        EXPECT_TRUE(work.Set(2));
        press(Qt::Key_Escape);
        EXPECT_FALSE(work.Set(3));
    }
    // The click made during the work is to be lost, not delivered late.
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(progress.IsRunning());
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_EQ(clicks, 1);
}

TEST(StatusProgress, ShowsTheTextOfTheInnermostOperationAndThenTheOuterOne)
{
    QStatusBar bar;
    StatusProgress progress(&bar);
    const auto shown = [&] { return bar.findChild<QLabel *>()->text(); };
    StatusWork outer(progress, u"登録中"_s);
    {
        StatusWork inner(progress, u"縮小中"_s);
        EXPECT_EQ(shown(), u"縮小中"_s);
        inner.Set(50, u"保存中"_s);
        EXPECT_EQ(shown(), u"保存中"_s);
        // Work without a text leaves the one around it on show.
        StatusWork nameless(progress, {});
        EXPECT_EQ(shown(), u"保存中"_s);
    }
    EXPECT_EQ(shown(), u"登録中"_s);
    progress.SetEnabled(false);
    {
        StatusWork hidden(progress, u"変換中"_s);
        EXPECT_TRUE(hidden.Set(1));
        // Enabled again before hidden ends, so that its destructor runs while progress is on and
        // must still leave outer running.
        progress.SetEnabled(true);
    }
    EXPECT_TRUE(progress.IsRunning()) << "work that was never shown ended the work around it";
}

TEST(StatusProgress, FollowsAFunctionThatTellsItsProgress)
{
    QStatusBar bar;
    StatusProgress progress(&bar);
    StatusWork work(progress, u"変換中"_s, 1000);
    const Progress told = std::ref(work);
    const auto *shown = bar.findChild<QProgressBar *>();
    EXPECT_TRUE(told(3, 4));
    EXPECT_EQ(shown->value(), 750);
    // One number alone counts in hundredths: 80 becomes 800 of 1000, as 3 of 4 became 750.
    EXPECT_TRUE(told(80));
    EXPECT_EQ(shown->value(), 800);
}

TEST(LongWork, NoticesArriveWhileTheTimersOfWindowsWait)
{
    QWidget window;
    QTimer notice, ofWindow(&window);
    int notices = 0, changes = 0;
    QObject::connect(&notice, &QTimer::timeout, [&] { ++notices; });
    QObject::connect(&ofWindow, &QTimer::timeout, [&] { ++changes; });
    notice.setSingleShot(true);
    notice.start(0);
    ofWindow.start(0);
    const std::clock_t before = std::clock();
    LongWork(false).RunBeside([] { QThread::msleep(300); });
    // std::clock counts processor time, so the 300 ms of sleep should hardly show in it.
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC / 10) << "the timer that waits keeps a core busy";
    EXPECT_EQ(notices, 1);
    EXPECT_EQ(changes, 0);
    EXPECT_TRUE(QTest::qWaitFor([&] { return changes > 0; }));
}

// Who presses Alt+F4 while a cabinet is saved wants to leave.
TEST(LongWork, AWindowThatIsAskedToCloseDoesSoAfterwards)
{
    QWidget window;
    window.show();
    {
        LongWork work(false);
        window.windowHandle()->close(); // as a window manager does
        work.KeepAlive();
        EXPECT_TRUE(window.isVisible());
    }
    // The request to close was held back by work; it takes effect once that is gone and events are
    // processed.
    QCoreApplication::processEvents();
    EXPECT_FALSE(window.isVisible());
}

TEST(LongWork, TheDialogThatBeganItWaitsButItsQuestionsDoNot)
{
    QDialog dialog;
    QPushButton ok(u"OK"_s, &dialog);
    dialog.setModal(true);
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    int clicks = 0;
    QObject::connect(&ok, &QPushButton::clicked, [&] { ++clicks; });
    // dialog is already open when the work begins and gets no clicks; question opens during the
    // work and does.
    LongWork work(false);
    QTest::mouseClick(&ok, Qt::LeftButton);
    EXPECT_EQ(clicks, 0);
    QDialog question(&dialog);
    QPushButton yes(u"はい"_s, &question);
    question.setModal(true);
    question.show();
    QObject::connect(&yes, &QPushButton::clicked, [&] { ++clicks; });
    QTest::mouseClick(&yes, Qt::LeftButton);
    EXPECT_EQ(clicks, 1);
}
