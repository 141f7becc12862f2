/*
 * Checks that a process killed while it changes and saves a cabinet leaves both of its files
 * whole. One test fills a work cabinet, then six times starts this same program as a child that
 * runs the disabled test, waits until the child reports a save, kills it at a random moment and
 * opens both files. The child writes one rising number to the comments of the items with each
 * command, so mixed numbers in a file betray a half-done command. The two processes share the
 * folder, whose path goes through an environment variable, and the child's output.
 */
#include "albumdb/CabinetFixture.h"
#include "albumdb/Store.h"
#include "albumdb/WorkCabinet.h"

#include <QCoreApplication>
#include <QProcess>
#include <QRandomGenerator>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {

constexpr char folderVariable[] = "SUITE_KILLED_RUN";

QString workIn(const QString &folder)
{
    return folder + u"/work.mms"_s;
}
QString savedIn(const QString &folder)
{
    return folder + u"/saved.mms"_s;
}

// The number that the last whole command wrote to every item; -1 when the file holds half of one.
int lastCommandIn(CKdDatabase &db)
{
    // With 50 items at 7 the count is 1; with 30 at 8 and 20 at 7 it is 2, and the answer is -1.
    if (FirstValue<QString>(db, "PRAGMA integrity_check") != u"ok"_s ||
        FirstValue<int>(db, "SELECT count(DISTINCT Comment) FROM Item") != 1)
        return -1;
    return FirstValue<QString>(db, "SELECT Comment FROM Item")->toInt();
}

} // namespace

// What the next test starts and kills: changes its work copy and saves it, again and again.
TEST(KilledRuns, DISABLED_ChangeAndSave)
{
    const QString folder = qEnvironmentVariable(folderVariable);
    WorkCabinet cabinet;
    ASSERT_TRUE(cabinet.Open(workIn(folder)));
    CKdDatabase &db = cabinet.db;
    const ItemIds items = store::Ids<ItemId>(db, "SELECT itemID FROM Item");
    // Goes on from the number in the file, so the numbers keep rising from one run to the next, as
    // the other test expects. The loop ends by the kill or a failed assertion.
    for (int command = lastCommandIn(db) + 1;; ++command) {
        ASSERT_TRUE(Change(db, [&] {
            for (const ItemId item : items)
                Need(DB2_infoUpdate(db, item, {}, QString::number(command)));
        }));
        ASSERT_TRUE(DB2_DBSave(db, savedIn(folder)));
        puts("saved");
        // Without this the word could stay in the buffer of the piped output while the parent
        // waits for it.
        fflush(stdout);
    }
}

TEST(KilledRuns, LeaveWholeCabinetsThatOpenAtOnce)
{
    const QTemporaryDir folder;
    {
        // The block closes the cabinet before the first child opens it.
        CKdDatabase db;
        ASSERT_TRUE(DB2_DBCreate(workIn(folder.path())));
        ASSERT_TRUE(DB2_DBOpenExclude(workIn(folder.path()), db));
        const FolderId album = *DB2_DBRegisterFO(db, u"R"_s);
        for (int i = 0; i < 50; ++i) {
            RegistFileInfo file;
            static_cast<FileLocation &>(file) = FileLocation::fromText(u"/%1.jpg"_s.arg(i));
            file.thumbnail.ThumbBin = QByteArray(20'000, 'p');
            ASSERT_TRUE(DB2_DBRegisterFI(db, album, file));
        }
    }
    int last = 0;
    for (int kill = 0; kill < 6; ++kill) {
        QProcess run;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QLatin1StringView(folderVariable), folder.path());
        environment.remove(u"GTEST_TOTAL_SHARDS"_s); // what is run may belong to another part of the tests
        environment.remove(u"GTEST_SHARD_INDEX"_s);
        run.setProcessEnvironment(environment);
        run.start(QCoreApplication::applicationFilePath(),
                  {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=KilledRuns.DISABLED_*"_s});
        QByteArray said;
        // The word proves that at least one save is complete, so the saved file exists before the
        // kill.
        while (!said.contains("saved") && run.waitForReadyRead(60'000))
            said += run.readAll();
        ASSERT_TRUE(said.contains("saved")) << said.toStdString();
        // Waits 0 to 39 ms, so the kill falls at different points of the commands that follow.
        QThread::msleep(QRandomGenerator::global()->bounded(40));
        run.kill();
        run.waitForFinished();

        CKdDatabase saved, work;
        ASSERT_TRUE(DB2_DBOpenExclude(savedIn(folder.path()), saved));
        ASSERT_TRUE(DB2_DBOpenExclude(workIn(folder.path()), work));
        const int now = lastCommandIn(saved);
        // Greater, not equal: each child saves at least one new number before it is killed. The
        // work copy is changed before it is saved, so it may be ahead of the saved one, but not
        // behind.
        EXPECT_GT(now, last) << "the saved cabinet is not whole, or an older one";
        EXPECT_GE(lastCommandIn(work), now);
        last = now;
    }
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).filter(u".new"_s), QStringList());
}
