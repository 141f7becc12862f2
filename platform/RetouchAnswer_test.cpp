/*
 * Checks IsSenderGone on three states of the lock file: absent, held by a live process and left
 * behind by a dead one.
 */
#include "platform/RetouchAnswer.h"
#include "platform/WriteFile.h"

#include <QLockFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(RetouchAnswer, TellsWhetherTheEditorHasCrashed)
{
    const QTemporaryDir all;
    const QString file = all.filePath(u"1-1/a.png"_s), lock = all.filePath(u"1-1.lock"_s);
    EXPECT_FALSE(RetouchAnswer::IsSenderGone(file)) << "no run has that folder";
    {
        QLockFile held(lock);
        ASSERT_TRUE(held.tryLock(0));
        EXPECT_FALSE(RetouchAnswer::IsSenderGone(file));
    }
    // The first line is a process id, too high for any running process, so the lock counts as left
    // behind.
    ASSERT_TRUE(WriteFile(lock, QByteArray("999999999\nTAVLO_P\n\n\n\n")));
    EXPECT_TRUE(RetouchAnswer::IsSenderGone(file));
}
