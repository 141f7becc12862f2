/*
 * Runs CKdDatabase against real files in a temporary folder. The shared fixture creates a fresh
 * database with one table t for each test, so no test sees another's rows. Some tests work inside
 * that one database, with bound values, nested changes and a full disk. Others open, copy or
 * rename files to check error numbers, locks and the repair of a half-written file. Expected
 * failures come back as Result objects, whose error carries the engine's code.
 */
#include "platform/Database.h"

#include <QDir>
#include <QFile>
#include <QLockFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#ifdef Q_OS_LINUX
#include <fcntl.h>
#endif

using namespace Qt::StringLiterals;

namespace {

struct DatabaseTest : testing::Test
{
    // The order of the members matters: path is built from folder, and db is destroyed first, so
    // its file is closed before the folder is deleted.
    QTemporaryDir folder;
    QString path = folder.filePath(u"a.mms"_s);
    CKdDatabase db;
    void SetUp() override
    {
        // A failed ASSERT here keeps the test body from running on a database that does not exist.
        ASSERT_TRUE(db.Create(path));
        db.ExecuteScript("PRAGMA synchronous = OFF"); // tests need no disk
        db.ExecuteScript("CREATE TABLE t (id INTEGER PRIMARY KEY, name TEXT, bytes BLOB, time INTEGER)");
    }
    // count(*) gives one row even for an empty table, so the result is dereferenced without a
    // check.
    int count() { return *FirstValue<int>(db, "SELECT count(*) FROM t"); }
};

} // namespace

TEST_F(DatabaseTest, ValuesComeBack)
{
    const QDateTime now = QDateTime::fromMSecsSinceEpoch(1234567890123);
    // The explicit length keeps the leading zero byte; without it the array would end there and be
    // empty.
    const QByteArray bytes("\0x", 2);
    // The id needs more than 32 bits, and the name holds a quote and a character that takes two
    // UTF-16 units, so narrowing or bad quoting would show.
    db.Execute("INSERT INTO t VALUES (?, ?, ?, ?)", 5'000'000'000, u"写真'😀"_s, bytes, now);
    db.Execute("INSERT INTO t VALUES (?, ?, ?, ?)", 1, QString(), QByteArray(), QDateTime());
    CKdRecordset rows(db, "SELECT id, name, bytes, time FROM t ORDER BY id DESC");
    ASSERT_TRUE(rows.MoveNext());
    qint64 id;
    QString name;
    QByteArray blob;
    QDateTime time;
    rows.Read(id, name, blob, time);
    EXPECT_EQ(id, 5'000'000'000);
    EXPECT_EQ(name, u"写真'😀"_s);
    EXPECT_EQ(blob, bytes);
    EXPECT_EQ(time, now);
    ASSERT_TRUE(rows.MoveNext());
    EXPECT_FALSE(rows.IsNull(1)); // an empty text is a text
    EXPECT_TRUE(rows.IsNull(2));
    EXPECT_FALSE(rows.Get<QDateTime>(3).isValid());
    EXPECT_FALSE(rows.MoveNext());
}

TEST_F(DatabaseTest, TransactionsNest)
{
    const auto add = [this](int id) { db.Execute("INSERT INTO t (id) VALUES (?)", id); };
    // Rows 1 and 3 stay and both inserts of 2 go, hence a count of 2.
    const Result<> outer = Change(db, [&] {
        add(1);
        EXPECT_FALSE(Change(db, [&] {
            add(2);
            add(2); // the same id: this part is undone, the rest stays
        }));
        EXPECT_TRUE(Change(db, [&] { add(3); }));
    });
    EXPECT_TRUE(outer);
    EXPECT_EQ(count(), 2);

    // The inner change reports success, yet the outer Rollback still takes row 4 away.
    db.Begin();
    EXPECT_TRUE(Change(db, [&] { add(4); }));
    db.Rollback();
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(db.TransactionDepth(), 0);
}

TEST_F(DatabaseTest, FullDiskUndoesEverything)
{
    const int pages = *FirstValue<int>(db, "PRAGMA page_count");
    // Two spare pages hold the small rows but not the blob of 1048576 bytes.
    FirstValue<int>(db, "PRAGMA max_page_count = " + QByteArray::number(pages + 2));
    const Result<> result = Change(db, [&] {
        db.Execute("INSERT INTO t (id) VALUES (1)");
        // The engine rolls back everything here; what follows must not slip in as if alone.
        EXPECT_FALSE(
            Change(db, [&] { db.Execute("INSERT INTO t (id, bytes) VALUES (2, ?)", QByteArray(1 << 20, 'x')); }));
        db.Execute("INSERT INTO t (id) VALUES (3)");
    });
    // Both outcomes are allowed: the outer change succeeds with rows 1 and 3, or it fails and
    // leaves nothing. A count of 1 would mean that row 3 was stored without row 1.
    EXPECT_EQ(count(), result ? 2 : 0);
    const Result<> alone = Change(db,
                                  [&] { db.Execute("INSERT INTO t (bytes) VALUES (?)", QByteArray(1 << 20, 'x')); });
    ASSERT_FALSE(alone);
    EXPECT_EQ(alone.error().engineCode, EngineDiskFull);
}

TEST_F(DatabaseTest, FailuresHaveTheirNumbers)
{
    CKdDatabase other;
    EXPECT_EQ(other.Create(path).error().engineCode, EngineFileExists);
    EXPECT_EQ(other.Open(folder.filePath(u"none"_s)).error().engineCode, EngineCannotOpen);
    EXPECT_EQ(Answer([&] { db.Execute("DELETE FROM missing"); }).error().engineCode, EngineNoTable);
    QFile text(folder.filePath(u"text"_s));
    ASSERT_TRUE(text.open(QIODevice::WriteOnly));
    text.write(QByteArray(5000, 'x'));
    text.close();
    EXPECT_EQ(other.Open(text.fileName()).error().code, 17);
    EXPECT_FALSE(other.IsOpen());

    // From here db holds the lock: a second open of the same kind is refused, while a read-only
    // one gets in.
    db.Close();
    ASSERT_TRUE(db.Open(path, true));
    EXPECT_EQ(other.Open(path, true).error().engineCode, EngineInUse);
    EXPECT_TRUE(CKdDatabase::IsLocked(path));
    EXPECT_TRUE(other.Open(path, false, true));
    EXPECT_TRUE(other.IsReadOnly());
    EXPECT_FALSE(Answer([&] { other.Execute("DELETE FROM t"); }));
    // other still has the file open for reading, but that does not count as a lock.
    db.Close();
    EXPECT_FALSE(CKdDatabase::IsLocked(path));
    EXPECT_FALSE(QFile::exists(path + u".lock"_s));
    // A run that was killed while it took the lock left no name in it.
    ASSERT_TRUE(QFile(path + u".lock"_s).open(QIODevice::WriteOnly));
    EXPECT_TRUE(db.Open(path, true));
}

TEST_F(DatabaseTest, SettlesWhatAKilledRunLeft)
{
    for (int i = 1; i <= 200; ++i)
        db.Execute("INSERT INTO t (id, bytes) VALUES (?, ?)", i, QByteArray(3000, 'a'));
    // In the middle of a change whose pages are already on the disk, the files are what a killed run leaves.
    db.ExecuteScript("PRAGMA cache_size = 1");
    const QString left = folder.filePath(u"left.mms"_s);
    db.Begin();
    db.Execute("UPDATE t SET bytes = ?", QByteArray(3000, 'b'));
    // SQLite finds a journal by the name of its database, so both copies need the same stem. They
    // must be taken before Rollback, which puts the old pages back.
    ASSERT_TRUE(QFile::copy(path, left) && QFile::copy(path + u"-journal"_s, left + u"-journal"_s));
    db.Rollback();
    QFile file(left);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    // Proves that unfinished pages reached the copy; otherwise the last check would pass even if
    // Settle did nothing.
    ASSERT_TRUE(file.readAll().contains("bbbb"));
    ASSERT_TRUE(CKdDatabase::Settle(left));
    EXPECT_FALSE(QFile::exists(left + u"-journal"_s));
    file.seek(0);
    EXPECT_FALSE(file.readAll().contains("bbbb"));
}

TEST_F(DatabaseTest, FoldsTextsLikeTheProgram)
{
    // Full-width letter, capitals and trailing space must all fold away.
    db.Execute("INSERT INTO t (name) VALUES (?)", u"ＡBC "_s);
    EXPECT_EQ(FirstValue<int>(db, "SELECT 1 FROM t WHERE fold(name) = 'abc'"), 1);
}

#ifdef Q_OS_LINUX
// Else the next program that opens the file and closes it would remove what stands beside it.
TEST_F(DatabaseTest, ALookAtTheHeadLeavesTheLocks)
{
    ASSERT_TRUE(db.ShareWithReaders());
    EXPECT_EQ(count(), 0);
    EXPECT_EQ(CKdDatabase::ReadHead(path, 15), "SQLite format 3");
    EXPECT_EQ(CKdDatabase::ReadHead(folder.filePath(u"none"_s), 15), "");
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    // Length 0 means up to the end of the file. The query sets l_type to F_UNLCK if nothing stands
    // in the way. Asking as an open file description lets it see locks of this same process, which
    // closing another descriptor of the file, as a careless ReadHead might, would drop.
    struct flock whole = {};
    whole.l_type = F_WRLCK;
    ASSERT_EQ(fcntl(file.handle(), F_OFD_GETLK, &whole), 0);
    EXPECT_NE(whole.l_type, F_UNLCK);
}
#endif

// A colleague renames the folder of a file that is in use here: it can be saved in its new place.
TEST_F(DatabaseTest, ALockThatMovedAwayIsNoObstacle)
{
    ASSERT_TRUE(QDir(folder.path()).mkdir(u"a"_s));
    auto lock = CKdDatabase::Lock(folder.filePath(u"a/x.mms"_s));
    ASSERT_TRUE(lock && QDir().rename(folder.filePath(u"a"_s), folder.filePath(u"b"_s)));
    const QString moved = folder.filePath(u"b/x.mms"_s);
    // The lock file moved along with the folder and its holder still lives, so the new path is
    // refused until reset.
    EXPECT_FALSE(CKdDatabase::Lock(moved));
    lock->reset();
    EXPECT_TRUE(CKdDatabase::Lock(moved));
}
