/*
 * Turns a cabinet in the Jet format into a SQLite database, reading it with mdbtools. CopyJetFile
 * starts the program again as a child and watches it, so a damaged file that crashes or hangs the
 * reader costs only that child. CopyJetTables does the reading and creates each user table in the
 * target with the same names and matching types. The two sides share nothing but the target file,
 * where the table LostRows carries the number of missing items back.
 */
#include "albumdb/JetReader.h"

#include "albumdb/Store.h"
#include "platform/Paths.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

#include <mdbtools.h>
#include <memory>

using namespace Qt::StringLiterals;

namespace {

// The size of each column's buffer and also the bind size given to mdbtools; the two must agree,
// or the library could write past the end. A table of 50 columns takes 50 MiB.
constexpr size_t longestText = 1 << 20;
constexpr int lookMs = 200;
constexpr int patienceMs = 20000;
// Turns the size of the file into a limit for the rows of one table: 80000000 bytes allow 10000000
// rows.
constexpr qint64 leastRow = 8; // bytes that a row takes at least
const QString unreadable = u"ファイルの内容が正しくないため、開けません。"_s;

// One deleter for both handles, chosen by overload. unique_ptr does not call it for null, so a
// failed open or read needs no care.
struct Closer
{
    void operator()(MdbHandle *file) const { mdb_close(file); }
    void operator()(MdbTableDef *table) const { mdb_free_tabledef(table); }
};
using File = std::unique_ptr<MdbHandle, Closer>;
using Table = std::unique_ptr<MdbTableDef, Closer>;

// SQL writes a quote inside a quoted name twice: a"b becomes "a""b".
QByteArray quoted(const char *name)
{
    return '"' + QByteArray(name).replace('"', "\"\"") + '"';
}

QByteArray typeOf(const MdbColumn &column)
{
    switch (column.col_type) {
    case MDB_BOOL:
    case MDB_BYTE:
    case MDB_INT:
    case MDB_LONGINT:
        return " INTEGER";
    case MDB_MONEY:
    case MDB_FLOAT:
    case MDB_DOUBLE:
    case MDB_NUMERIC:
        return " REAL";
    case MDB_OLE:
    case MDB_BINARY:
        return " BLOB";
    case MDB_TEXT:
    case MDB_MEMO:
    case MDB_DATETIME:
    case MDB_REPID:
        return " TEXT";
    default:
        // A type without a counterpart ends the whole copy, so no column goes missing unnoticed.
        store::Fail(ErrorCode::CannotDecode, QString::fromUtf8(column.name));
    }
}

// Gives the number of rows that the table should have and lacks.
int copyTable(MdbHandle *file, MdbTableDef *table, qint64 mostRows, CKdDatabase &to)
{
    const unsigned count = table->num_cols;
    std::vector<QByteArray> texts(count, QByteArray(qsizetype(longestText), '\0'));
    std::vector<int> lengths(count);
    QByteArray fields, marks;
    for (unsigned i = 0; i < count; ++i) {
        const auto &column = *static_cast<MdbColumn *>(g_ptr_array_index(table->columns, i));
        fields += (i ? ", " : "") + quoted(column.name) + typeOf(column);
        marks += i ? ", ?" : "?";
        // data() gives each array a block of its own, as the copies in the vector share one until
        // then. mdbtools keeps both addresses and fills them at every fetch, so neither vector may
        // grow or be reassigned after this.
        mdb_bind_column(table, int(i) + 1, texts[i].data(), &lengths[i]);
    }
    to.Execute("CREATE TABLE " + quoted(table->name) + " (" + fields + ")");
    CKdQueryDef insert(to, "INSERT INTO " + quoted(table->name) + " VALUES (" + marks + ")");
    mdb_rewind_table(table);
    qint64 read = 0;
    while (mdb_fetch_row(table)) {
        ++read;
        if (--mostRows < 0) // pages that name each other in a circle
            store::Fail(ErrorCode::CannotDecode, QString::fromUtf8(table->name));
        QVariantList values;
        for (unsigned i = 0; i < count; ++i) {
            auto *column = static_cast<MdbColumn *>(g_ptr_array_index(table->columns, i));
            if (column->col_type == MDB_OLE && lengths[i] > 0) {
                size_t size = 0;
                // The bound buffer holds only a reference to an OLE value; this reads the value
                // itself into memory from malloc, hence free.
                const std::unique_ptr<void, decltype(&free)> bytes(mdb_ole_read_full(file, column, &size), &free);
                values << (bytes ? QVariant(QByteArray(static_cast<const char *>(bytes.get()), qsizetype(size)))
                                 : QVariant());
            } else if (lengths[i] == 0 && column->col_type != MDB_BOOL) {
                // Length 0 becomes NULL, so an empty text and a missing one end up alike. Booleans
                // are excepted and go on as text.
                values << QVariant();
            } else {
                // Numbers are passed as text too; the type of the column makes SQLite store "24"
                // as the number 24.
                values << QString::fromUtf8(texts[i].constData());
            }
        }
        insert.Execute(values);
    }
    // The table's own row count against what could be fetched: 100 and 97 give 3. If more rows
    // came than announced, the answer is 0 and not negative.
    return int(std::max<qint64>(0, qint64(table->num_rows) - read));
}

} // namespace

bool IsJetFile(const QString &path)
{
    // Four bytes are skipped and the name takes 15, which makes 19.
    return CKdDatabase::ReadHead(path, 19).mid(4).startsWith("Standard Jet DB");
}

Result<std::optional<int>> CopyJetFile(const QString &path, const QString &target, const Progress &progress)
{
    return Answer([&] {
        QProcess reader;
        reader.setStandardOutputFile(QProcess::nullDevice());
        reader.setStandardErrorFile(QProcess::nullDevice());
        reader.start(QCoreApplication::applicationDirPath() + "/cabinet"_L1, {u"tables"_s, path, target});
        QElapsedTimer still; // since the target last grew
        still.start();
        // waitForFinished also returns false when the child never started, so the state is needed
        // to end the loop.
        for (qint64 size = 0; !reader.waitForFinished(lookMs) && reader.state() != QProcess::NotRunning;) {
            if (!progress(0, 1))
                store::Fail(ErrorCode::Cancelled);
            // Limits the standstill and not the whole time: a large file may take long as long as
            // the target grows. After the kill the loop runs on until the child has ended, and the
            // exit status then reports the failure.
            if (const qint64 now = QFileInfo(target).size(); now != size)
                still.restart(), size = now;
            else if (still.hasExpired(patienceMs))
                reader.kill();
        }
        // Comes before the exit status, which means nothing for a process that never ran.
        if (reader.error() == QProcess::FailedToStart)
            store::Fail(ErrorCode::NotInThisBuild, reader.errorString());
        if (reader.exitStatus() != QProcess::NormalExit || reader.exitCode() != 0)
            store::Fail(store::notACabinet, unreadable);
        CKdDatabase copy;
        Need(copy.Open(target, false, true));
        // Empty when no row was lost. 0 means that rows are missing, but none from Item.
        return FirstValue<int>(copy, "SELECT items FROM LostRows");
    });
}

Result<> CopyJetTables(const QString &path, const QString &target)
{
    // Texts of the oldest format carry no code page.
    if (!qEnvironmentVariableIsSet("MDB_JET3_CHARSET"))
        qputenv("MDB_JET3_CHARSET", "CP932");
    const File file(mdb_open(QFile::encodeName(path).constData(), MDB_NOFLAGS));
    if (!file || !mdb_read_catalog(file.get(), MDB_TABLE))
        return Error(store::notACabinet, unreadable);
    mdb_set_bind_size(file.get(), longestText);
    // Dates become text with the year first, so they sort by time as plain text.
    mdb_set_date_fmt(file.get(), "%Y-%m-%d %H:%M:%S");
    mdb_set_shortdate_fmt(file.get(), "%Y-%m-%d");
    // Booleans come as digits and not as words, which suits their INTEGER columns.
    mdb_set_boolean_fmt_numbers(file.get());
    return Answer([&] {
        CKdDatabase to;
        Need(to.Create(target));
        // Faster, but without a journal a failed copy cannot be rolled back, so the target is of
        // use only after a complete run.
        to.ExecuteScript("PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; PRAGMA cache_size = -4096");
        int lost = 0, lostItems = 0;
        for (unsigned i = 0; i < file->num_catalog; ++i) {
            auto *entry = static_cast<MdbCatalogEntry *>(g_ptr_array_index(file->catalog, i));
            if (entry->object_type != MDB_TABLE || !mdb_is_user_table(entry))
                continue;
            const Table table(mdb_read_table(entry));
            if (!table)
                store::Fail(store::notACabinet, unreadable);
            mdb_read_columns(table.get());
            const int less = Need(
                Change(to, [&] { return copyTable(file.get(), table.get(), QFileInfo(path).size() / leastRow, to); }));
            lost += less;
            lostItems += QByteArray(table->name) == "Item" ? less : 0;
        }
        to.Execute("CREATE TABLE LostRows (items INTEGER)");
        if (lost)
            to.Execute("INSERT INTO LostRows VALUES (?)", lostItems);
    });
}

Result<> KeepJetFile(const QString &path)
{
    return store::CopyFile(path, KeptJetPath(path));
}

QString KeptJetPath(const QString &path)
{
    // The suffix goes behind the extension: a.mdb asks for a.mdb_bak. qOverload picks the static
    // exists that takes a path, as QFileInfo has a member of the same name.
    return FreeName(path + "_bak"_L1, qOverload<const QString &>(&QFileInfo::exists), {u"%1%2"_s});
}
