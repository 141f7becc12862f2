#include "platform/FileStamp.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#ifdef Q_OS_UNIX
#include <csignal>
#include <sys/resource.h>
#endif

using namespace Qt::StringLiterals;

#ifdef Q_OS_UNIX
// A limit for the size of files stands for the end of the disk: it takes a part of the bytes as well.
TEST(WriteFile, ADiskThatEndsHalfwayIsCalledFull)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("before")));
    rlimit before{};
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &before), 0);
    const rlimit small{100'000, before.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    const Result<> written = WriteFile(path, QByteArray(150'000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    ASSERT_FALSE(written);
    EXPECT_TRUE(written.error().is(ErrorCode::DiskFull)) << qPrintable(written.error().text);
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "before");
    EXPECT_TRUE(WriteFile(u"/proc/none/a"_s, QByteArray()).error().is(ErrorCode::CannotWrite));
}
#endif
