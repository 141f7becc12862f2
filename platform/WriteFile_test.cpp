/*
 * Checks that saving either replaces a file completely or leaves it as it was, that a lack of room
 * is told from other errors, and that access rights survive. A FullDisk limits the room while it
 * lives, so the tests that read the target again keep it inside a lambda. The tests about rights
 * change owners or the effective user, which takes an administrator, and are skipped otherwise.
 * All of them are built on Unix only.
 */
#include "platform/Paths.h"
#include "platform/WriteFile.h"
#include "tests/FullDisk.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>
#include <QTemporaryDir>

#include <functional>
#include <gtest/gtest.h>
#ifdef Q_OS_UNIX
#include <sys/stat.h>
#include <unistd.h>
#endif

using namespace Qt::StringLiterals;

#ifdef Q_OS_UNIX
TEST(WriteFile, ADiskThatEndsHalfwayIsCalledFull)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("before")));
    const Result<> written = [&path] {
        const FullDisk disk(100'000);
        return WriteFile(path, QByteArray(150'000, 'x'));
    }();
    ASSERT_FALSE(written);
    EXPECT_TRUE(written.error().is(ErrorCode::DiskFull)) << qPrintable(written.error().text);
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "before");
    EXPECT_TRUE(WriteFile(u"/proc/none/a"_s, QByteArray()).error().is(ErrorCode::CannotWrite));
}

// What is small, and the end of what is written in pieces, reaches the disk only when the file is put in place.
TEST(WriteFile, ADiskWithoutRoomForTheLastPieceLeavesWhatWasThere)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("before")));
    for (const int room : {0, 500, 20'000}) {
        const Result<> written = [&] {
            const FullDisk disk(room);
            QSaveFile file(path);
            EXPECT_TRUE(file.open(QIODevice::WriteOnly));
            // The loop writes one piece more than fits: one for 0 and 500, 21 for 20'000. Each
            // write still reports success because the excess waits in Qt's buffer, so only
            // CommitFile can find the lack of room.
            for (int size = 0; size <= room; size += 1000)
                EXPECT_EQ(file.write(QByteArray(1000, 'x')), 1000);
            return CommitFile(file);
        }();
        EXPECT_TRUE(!written && written.error().is(ErrorCode::DiskFull)) << room;
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        EXPECT_EQ(file.readAll(), "before") << room;
    }
}

TEST(WriteFile, ADiskThatEndsBetweenSmallPiecesIsCalledFull)
{
    const QTemporaryDir folder;
    QSaveFile file(folder.filePath(u"a"_s));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    const FullDisk disk(100'000);
    // Ends at the first piece that is not taken whole, wherever the buffer happens to be flushed.
    while (file.write(QByteArray(1000, 'x')) == 1000) {
    }
    EXPECT_TRUE(WriteFailure(file).is(ErrorCode::DiskFull)) << qPrintable(file.errorString());
}

TEST(WriteFile, WhoeverMayUseAFileStillMayAfterItWasSaved)
{
    if (::geteuid() != 0)
        GTEST_SKIP() << "only administrators can give a file to a group that they are not in";
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a"_s), finished = folder.filePath(u"b"_s);
    const std::function<Result<>()> doors[] = {[&] { return WriteFile(path, QByteArray("new")); },
                                               [&] {
                                                   const Result<> written = WriteFile(finished, QByteArray("newer"));
                                                   return written ? ReplaceFile(finished, path) : written;
                                               }};
    ASSERT_TRUE(WriteFile(path, QByteArray("old")));
    ASSERT_EQ(::chown(qPrintable(path), 1234, 4321), 0);
    ASSERT_EQ(::chmod(qPrintable(path), 0664), 0);
    // The second way starts from the file that the first one left, so the rights have to survive
    // both saves.
    for (const auto &save : doors) {
        ASSERT_TRUE(save());
        const QFileInfo now(path);
        EXPECT_EQ(now.ownerId(), 1234);
        EXPECT_EQ(now.groupId(), 4321);
        // A new file under the usual umask of 022 would lack the group's right to write.
        EXPECT_TRUE(now.permission(QFile::WriteGroup) && !now.permission(QFile::WriteOther));
    }
}

TEST(WriteFile, InFoldersWhereOnlyOwnersReplaceFilesTheOthersAreProtected)
{
    if (::geteuid() != 0)
        GTEST_SKIP() << "only administrators can be somebody else";
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("x")));
    ASSERT_EQ(::chmod(qPrintable(path), 0666), 0);
    for (const bool onlyOwners : {false, true}) {
        // 01777 adds the sticky bit: user 1234 may write to the file, but only its owner, the
        // folder's owner or an administrator may replace it.
        ASSERT_EQ(::chmod(qPrintable(folder.path()), onlyOwners ? 01777 : 0777), 0);
        ASSERT_EQ(::seteuid(1234), 0);
        const bool isProtected = IsWriteProtected(path), takesNothing = IsWriteProtected(folder.path());
        // The rights come back before the results are checked, so that the next round can change
        // the folder's mode again.
        ASSERT_EQ(::seteuid(0), 0);
        EXPECT_EQ(isProtected, onlyOwners);
        EXPECT_FALSE(takesNothing) << "such folders hold folders that are open to all";
    }
}
#endif
