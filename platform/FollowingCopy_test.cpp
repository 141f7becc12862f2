/*
 * Checks a database copy that is opened before its content has arrived, against a real source
 * database in a temporary folder. Each test begins a copy and then disturbs its course: by writing
 * to the target early, by taking its files as a killed run would leave them, or by cutting the
 * source short. What comes out is compared through the database, byte for byte, or both ways.
 */
#include "platform/Database.h"
#include "platform/FollowingCopy.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct FollowingCopyTest : testing::Test
{
    QTemporaryDir folder;
    const QString source = folder.filePath(u"source"_s), target = folder.filePath(u"target"_s);
    // 300 rows of 20,000 bytes make about 6 MB, so a source cut to 1 MiB has lost most of them.
    static constexpr int rows = 300, rowSize = 20'000;

    void SetUp() override
    {
        CKdDatabase db;
        ASSERT_TRUE(db.Create(source));
        ASSERT_TRUE(Change(db, [&] {
            db.ExecuteScript("CREATE TABLE t (id INTEGER PRIMARY KEY, bytes BLOB)");
            for (int i = 1; i <= rows; ++i)
                db.Execute("INSERT INTO t VALUES (?, ?)", i, QByteArray(rowSize, char(i)));
        }));
    }
    static bool has(CKdDatabase &db, int row)
    {
        // The cast wraps above 8 bits in the same way as in SetUp(): row 300 is expected to hold
        // byte 44.
        return FirstValue<QByteArray>(db, "SELECT bytes FROM t WHERE id = ?", row) == QByteArray(rowSize, char(row));
    }
    static QByteArray content(const QString &path)
    {
        // A file that cannot be opened gives the same empty array as an empty one.
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
};

} // namespace

TEST_F(FollowingCopyTest, IsReadAndWrittenBeforeAndAfterItsContentIsThere)
{
    const QByteArray before = content(source);
    auto copy = FollowingCopy::Begin(source, target);
    ASSERT_TRUE(copy);
    CKdDatabase db, reader;
    ASSERT_TRUE(db.Open(target, true) && db.ShareWithReaders() && reader.Open(target, false, true));
    EXPECT_TRUE(has(db, 1) && has(reader, rows));
    // Row 300 held byte 44 until now, so a 7 read later cannot stem from the source.
    db.Execute("UPDATE t SET bytes = ? WHERE id = ?", QByteArray(rowSize, char(7)), rows);
    db.Execute("DELETE FROM t WHERE id = 1");
    EXPECT_FALSE((*copy)->IsWhole());

    ASSERT_TRUE((*copy)->CopyRest() && (*copy)->WriteToDisk());
    copy->reset();
    // From here on, anything still sought in the source could not be found.
    ASSERT_TRUE(QFile::remove(source));
    db.ExecuteScript("PRAGMA wal_checkpoint(TRUNCATE)");
    EXPECT_EQ(content(target + u"-wal"_s).size(), 0) << "its log ends now";
    reader.Close();
    db.Close();
    ASSERT_TRUE(db.Open(target));
    EXPECT_EQ(FirstValue<QString>(db, "PRAGMA integrity_check"), u"ok"_s);
    EXPECT_EQ(FirstValue<int>(db, "SELECT count(*) FROM t"), rows - 1);
    EXPECT_EQ(FirstValue<QByteArray>(db, "SELECT bytes FROM t WHERE id = ?", rows), QByteArray(rowSize, char(7)));
    EXPECT_TRUE(has(db, rows - 1));
    EXPECT_EQ(before.size(), content(target).size());
}

// Whatever part had been copied when the run was killed.
TEST_F(FollowingCopyTest, ARunThatIsCutOffLosesNoChange)
{
    const QString left = folder.filePath(u"left"_s);
    {
        const auto copy = FollowingCopy::Begin(source, target);
        CKdDatabase db;
        ASSERT_TRUE(copy && db.Open(target) && db.ShareWithReaders());
        ASSERT_TRUE(Change(db, [&] { db.Execute("DELETE FROM t WHERE id % 2"); }));
        // CopyRest() has not been called, so this checkpoint runs while content is still
        // outstanding. The database file and its log are then taken together, with the connection
        // still open.
        db.ExecuteScript("PRAGMA wal_checkpoint");
        ASSERT_TRUE(QFile::copy(target, left) && QFile::copy(target + u"-wal"_s, left + u"-wal"_s));
    }
    ASSERT_TRUE(FollowingCopy::Restore(source, left));
    CKdDatabase db;
    ASSERT_TRUE(db.Open(left));
    EXPECT_EQ(FirstValue<QString>(db, "PRAGMA integrity_check"), u"ok"_s);
    // The odd rows went, which leaves the 150 even ones, row 300 among them.
    EXPECT_EQ(FirstValue<int>(db, "SELECT count(*) FROM t"), rows / 2);
    EXPECT_TRUE(has(db, rows));
}

TEST_F(FollowingCopyTest, ADriveThatWasAwayIsReadOnceItIsBack)
{
    const auto copy = FollowingCopy::Begin(source, target);
    ASSERT_TRUE(copy);
    QFile file(source);
    const qint64 size = file.size();
    const QByteArray whole = content(source);
    ASSERT_TRUE(file.resize(1 << 20));
    EXPECT_FALSE((*copy)->CopyRest());
    EXPECT_FALSE((*copy)->IsWhole());
    // The file stays open during the next copy, so flush() has to push the buffered bytes out
    // first.
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(whole) == size && file.flush());
    EXPECT_TRUE((*copy)->CopyRest());
    EXPECT_EQ(content(target), whole);
}
