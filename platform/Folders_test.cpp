/*
 * Checks on Unix where Folders::temporary() puts its folder, and what it and RemoveFolder()
 * delete. The fixture points the cache at a temporary directory and puts the variable back
 * afterwards.
 */
#include "platform/Folders.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

#ifdef Q_OS_UNIX
namespace {

class TemporaryFolder : public testing::Test
{
protected:
    // A variable that was unset comes back empty, which Folders treats alike.
    ~TemporaryFolder() override { qputenv("TAVLO_CACHE_DIR", m_before); }
    void UseCache(const QString &path)
    {
        qputenv("TAVLO_CACHE_DIR", path.toUtf8());
        // The whole process shares one folder, which would stay at its old place as long as it
        // exists.
        RemoveFolder(Folders::temporary()); // the next call makes another one
    }
    QTemporaryDir place, runtime;

private:
    QByteArray m_before = qgetenv("TAVLO_CACHE_DIR");
};

} // namespace

TEST_F(TemporaryFolder, TakesAwayWhatACrashLeftAndNothingBehindLinks)
{
    const QString home = place.filePath(u"home"_s), runs = place.filePath(u"cache/runs"_s);
    ASSERT_TRUE(QDir().mkpath(home + u"/写真"_s) && QDir().mkpath(runs + u"/crashed/a"_s));
    // One link lies beside the crashed folder and one inside it; neither may lead the removal into
    // home.
    ASSERT_TRUE(QFile::link(home, runs + u"/link"_s) && QFile::link(home, runs + u"/crashed/link"_s));
    UseCache(place.filePath(u"cache"_s));
    const QString made = Folders::temporary();
    EXPECT_TRUE(made.startsWith(runs + u'/') && QDir(made).exists()) << qPrintable(made);
    EXPECT_FALSE(QDir(runs + u"/crashed"_s).exists());
    EXPECT_TRUE(QDir(home + u"/写真"_s).exists());
    EXPECT_EQ(QFile::permissions(runs) & (QFile::ReadGroup | QFile::ReadOther), 0);
    EXPECT_EQ(Folders::temporary(), made);
    RemoveFolder(runs + u"/link"_s);
    // isSymLink() looks at the link itself, while exists() would follow it.
    EXPECT_FALSE(QFileInfo(runs + u"/link"_s).isSymLink());
    EXPECT_TRUE(QDir(home + u"/写真"_s).exists());
}

TEST_F(TemporaryFolder, LiesElsewhereWhereTheCacheIsNotTheUsersOwn)
{
    // The folder behind the link belongs to the user, so the link alone makes the place unfit.
    ASSERT_TRUE(QDir(place.path()).mkdir(u"others"_s) &&
                QFile::link(place.filePath(u"others"_s), place.filePath(u"runs"_s)));
    // Set before UseCache(), which may already make a folder.
    qputenv("XDG_RUNTIME_DIR", runtime.path().toUtf8());
    UseCache(place.path());
    EXPECT_TRUE(Folders::temporary().startsWith(runtime.path()) && QDir(Folders::temporary()).exists());
    EXPECT_TRUE(QDir(place.filePath(u"others"_s)).isEmpty());
}
#endif
