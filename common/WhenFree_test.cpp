/*
 * Checks that a callback waits for each reason in turn, starts only from the event loop and is
 * dropped with its owner.
 */
#include "common/LongWork.h"
#include "common/WhenFree.h"

#include <QDialog>
#include <QTest>

#include <gtest/gtest.h>

TEST(WhenFree, WaitsForDialogsLongWorkAndWhatTheProgramKnows)
{
    QObject owner;
    bool done = false, choosing = true;
    auto dialog = std::make_unique<QDialog>();
    dialog->setModal(true);
    dialog->show();
    auto work = std::make_unique<LongWork>(false);
    RunWhenFree(
        &owner, [&] { done = true; }, [&] { return choosing || IsUserBusy(); });
    const auto stillWaits = [&] {
        // Longer than the 100 ms between two checks, so the reasons were looked at again before
        // the answer.
        QTest::qWait(150);
        return !done;
    };
    EXPECT_TRUE(stillWaits());
    dialog.reset();
    EXPECT_TRUE(stillWaits()) << "the work goes on";
    work.reset();
    EXPECT_TRUE(stillWaits()) << "the program has a reason of its own";
    choosing = false;
    EXPECT_TRUE(QTest::qWaitFor([&] { return done; }));
}

TEST(WhenFree, NothingRunsInsideTheCallerOrWithoutItsOwner)
{
    int runs = 0;
    QObject owner;
    RunWhenFree(&owner, [&] { ++runs; });
    {
        QObject gone;
        RunWhenFree(&gone, [&] { ++runs; });
    }
    // Even without a delay the timer needs the event loop, which first runs in the wait below.
    EXPECT_EQ(runs, 0);
    QTest::qWait(50);
    EXPECT_EQ(runs, 1);
}
