/*
 * Creates, opens, saves, compacts and backs up cabinet files, and keeps the version record in
 * their table Man. A file is never built in its final place: creating and saving write to a
 * neighbour with the ending ".new" and put it in place once it is complete, so a failure leaves an
 * existing cabinet as it was. Opening ends with checkCabinet, which closes a database that lacks
 * the expected tables. kvDBase2Startup checks the engine that all of this needs.
 */
#include "albumdb/CabinetFile.h"

#include "albumdb/Albums.h"
#include "albumdb/JetReader.h"
#include "albumdb/Store.h"
#include "albumdb/WorkBeside.h"
#include "dxfmeta/kvDxtoMe.h"
#include "imaging/FileThumbnail.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/Text.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {

// By the permissions, which the superuser's powers do not change.
bool canWrite(const QFileInfo &file)
{
    return (file.permissions() & (QFile::WriteOwner | QFile::WriteGroup | QFile::WriteOther)) && file.isWritable();
}

// The folder counts too, because SQLite creates its journal files beside the database.
bool canWriteDatabase(const QString &path)
{
    const QFileInfo file(path);
    return canWrite(file) && canWrite(QFileInfo(file.absolutePath()));
}

Result<> checkCabinet(CKdDatabase &db)
{
    const Result<bool> known = Answer([&] { return db.HasTable(u"Man"_s) && db.HasTable(u"VirtualFolder"_s); });
    if (known && *known)
        return {};
    // Taken before closing, as the message still needs the path. The caller gets back a closed
    // database on failure.
    const QString path = db.GetName();
    db.Close();
    return known ? Error(store::notACabinet, u"%1はキャビネットではありません。"_s.arg(path)) : known.error();
}

const QString beingWritten = u".new"_s; // stands behind the path while a file grows beside the one that it will replace

// The engine does not say how far it is; the growing file does.
Result<> copyCompacted(CKdDatabase &db, const QString &growing, const Progress &progress)
{
    return Answer(
        [&] {
            // The size of the source serves as the expected size. With 1000 pages of 4096 bytes,
            // 2048000 bytes written make 50 percent. Free pages are not copied, so the new file
            // may end up smaller.
            const qint64 bytes = *FirstValue<qint64>(db, "PRAGMA page_count") *
                                 *FirstValue<qint64>(db, "PRAGMA page_size");
            // Stays at 99 at most, because the copy still has to be put in place. Without a
            // progress function an empty one is passed on.
            const Progress percent = progress ? [&](int, int) {
            return progress(int(std::min<qint64>(99, QFileInfo(growing).size() * 100 / bytes)), 100);
        } : Progress();
            store::Steps steps(percent, 1, {&db});
            db.Execute("VACUUM INTO ?", growing);
            steps.Next();
        });
}

void writeVersion(CKdDatabase &db, const QString &dbVersion, const QString &appname, const QString &appVersion)
{
    // Changes rows that exist and adds none; on an empty Man it has no effect.
    db.Execute("UPDATE Man SET DBversion = ?, Appname = ?, AppVersion = ?", dbVersion, appname, appVersion);
}

} // namespace

Result<> DB2_DBCreate(const QString &path)
{
    CKdDatabase db;
    if (QFileInfo::exists(path))
        return db.Create(path); // says so
    const QString growing = path + beingWritten;
    // A leftover from an interrupted attempt would be in the way.
    CKdDatabase::RemoveFile(growing);
    Result<> created = db.Create(growing);
    // One transaction, so the schema is there completely or not at all.
    if (created)
        created = Answer([&] { db.ExecuteScript("BEGIN;" + store::cabinetSchema + "COMMIT"); });
    db.Close();
    // QFile::rename does not overwrite. If another file has appeared at the path meanwhile, that
    // one stays and creating fails.
    if (created && !QFile::rename(growing, path))
        created = ErrorCode::CannotWrite;
    if (!created)
        CKdDatabase::RemoveFile(growing);
    return created;
}

Result<> DB2_DBOpen(const QString &path, CKdDatabase &db)
{
    // Falls back to reading when the file or its folder is write-protected or somebody else holds
    // the lock.
    const bool readOnly = !canWriteDatabase(path) || CKdDatabase::IsLocked(path);
    const Result<> opened = db.Open(path, false, readOnly);
    return opened ? checkCabinet(db) : opened;
}

Result<> DB2_DBOpenExclude(const QString &path, CKdDatabase &db)
{
    const bool writable = canWriteDatabase(path);
    // Without write permission this opens for reading only, so success alone does not mean that
    // the cabinet can be changed.
    const Result<> opened = db.Open(path, writable, !writable);
    if (!opened)
        return opened;
    if (writable)
        CKdDatabase::RemoveFile(path + beingWritten); // of a save that was killed: under this lock nobody saves
    return checkCabinet(db);
}

Result<> DB2_DBSave(CKdDatabase &work, const QString &target, const std::function<Result<>(CKdDatabase &)> &prepare,
                    const Progress &progress)
{
    // Follows a link to its file; replacing the link itself would leave the real cabinet with its
    // old content.
    const QString path = QFileInfo(target).isSymLink() ? QFileInfo(target).canonicalFilePath() : target;
    const auto lock = CKdDatabase::Lock(path);
    if (!lock)
        return lock.error().engineCode == EngineCannotOpen ? Error(ErrorCode::CannotWrite, path) : lock.error();
    // Putting a new file in place can succeed with rights on the folder alone, so the protection
    // of the old file has to be checked here.
    if (QFileInfo::exists(path) && !canWrite(QFileInfo(path)))
        return Error(ErrorCode::CannotWrite, path);
    if (const Result<> settled = CKdDatabase::Settle(path); !settled)
        return settled;

    const QString growing = path + beingWritten;
    // VACUUM INTO refuses a target that exists and is not empty.
    CKdDatabase::RemoveFile(growing);
    Result<> saved = copyCompacted(work, growing, progress);
    // The caller's changes go into the copy: the work database does not see them, and if they fail
    // the target is still untouched.
    if (saved && prepare) {
        CKdDatabase copy;
        saved = copy.Open(growing);
        if (saved)
            saved = prepare(copy);
        if (saved)
            saved = Answer([&] {
                // A fresh copy has no free pages, so those found here come from prepare. A second
                // pass is made only above a tenth: of 1000 pages, 100 free ones stay and 101 are
                // cleared.
                const int pages = *FirstValue<int>(copy, "PRAGMA page_count");
                if (*FirstValue<int>(copy, "PRAGMA freelist_count") > pages / 10)
                    copy.Execute("VACUUM");
            });
    }
    if (saved)
        saved = WorkBeside(progress, [&] { // waits for the disk
            // If the old Jet file cannot be kept, it is not replaced either.
            const Result<> kept = IsJetFile(path) ? KeepJetFile(path) : Result<>();
            return kept ? ReplaceFile(growing, path) : kept;
        });
    if (saved)
        return {};
    CKdDatabase::RemoveFile(growing);
    return saved.error().engineCode == EngineDiskFull ? DiskFullError(path) : saved.error();
}

Result<> DB2_DBCompact(const QString &path, const Progress &progress)
{
    CKdDatabase db;
    return Answer([&] {
        // VACUUM rewrites the file, which is why the exclusive way of opening is used; on a
        // cabinet opened for reading only it fails with an error.
        Need(DB2_DBOpenExclude(path, db));
        store::Steps steps(progress, 1, {&db});
        db.Execute("VACUUM");
        steps.Next();
    });
}

Result<QString> DB2_DBBackup(const QString &path, const QString &folder)
{
    const QDir place(folder.isEmpty() ? Folders::user(u"BK"_s) : folder);
    const QString name = QFileInfo(path).fileName();
    const QString target = place.filePath(
        FreeName(name, [&](const QString &free) { return place.exists(free); }, {u"%2%1"_s, 1}));
    if (!place.mkpath(u"."_s))
        return Error(ErrorCode::CannotWrite, target);
    const Result<> settled = CKdDatabase::Settle(path);
    const Result<> copied = settled ? store::CopyFile(path, target) : settled;
    return copied ? Result<QString>(target) : copied.error();
}

Result<> DB2_DBChangeAlbumname(CKdDatabase &db, const QString &rootName)
{
    return Change(db, [&] {
        if (rootName.isEmpty() || rootName.contains(u'\\'))
            store::Fail(ErrorCode::BadArgument);
        std::vector<store::Album> albums = store::Albums(db, "ORDER BY FolderKey");
        // The longest remainder from the first "\" on decides how long the root name may be. For
        // "R\BB\moved\x\" that is 12, which leaves 255 - 12 = 243 characters. A longer name is
        // cut, not refused.
        qsizetype below = 0;
        for (const store::Album &album : albums)
            below = std::max(below, album.path.size() - album.path.indexOf(u'\\'));
        const QString fitting = rootName.left(std::max<qsizetype>(1, longestAlbumPath - below));
        for (store::Album &album : albums)
            album.path.replace(0, album.path.indexOf(u'\\'), fitting);
        store::SetPaths(db, albums);
    });
}

Result<> DB2_EraserRecord(CKdDatabase &db)
{
    return Change(db, [&] {
        // Empties the tables but leaves them in place. Items go before the albums whose ids they
        // hold, and clearing sqlite_sequence makes automatic ids start over. Man loses its row
        // too, so DB2_InVersion has to run before DB2_EditVersion can record anything.
        for (const char *table : {"Man", "Relation", "InfoContents", "Thumbnail", "Item", "VirtualFolder", "InfoItem",
                                  "RelCateItem", "sqlite_sequence"})
            db.Execute(QByteArray("DELETE FROM ") + table);
    });
}

Result<> DB2_InVersion(CKdDatabase &db, const QString &appname, const QString &appVersion)
{
    return Change(db, [&] {
        // Adds a row only when there is none, so that the update after it has something to change
        // and repeated calls do not pile up rows.
        db.Execute("INSERT INTO Man (DBversion) SELECT '' WHERE NOT EXISTS (SELECT 1 FROM Man)");
        writeVersion(db, DB2_GetDB2Version(), appname, appVersion);
    });
}

Result<> DB2_EditVersion(CKdDatabase &db, const QString &appname, const QString &appVersion)
{
    // The version of the program goes in as DBversion; the one of the library stands in when the
    // program has set none.
    const QString program = QCoreApplication::applicationVersion();
    return Change(db,
                  [&] { writeVersion(db, program.isEmpty() ? DB2_GetDB2Version() : program, appname, appVersion); });
}

Result<CabinetVersion> DB2_GetVersion(const QString &path)
{
    CKdDatabase db;
    const Result<> opened = db.Open(path, false, true);
    if (!opened)
        return opened.error();
    return Answer([&] {
        CabinetVersion version;
        CKdRecordset rows(db, "SELECT DBversion, Appname, AppVersion FROM Man");
        // A Man without rows is no error; the version then comes back as it was constructed.
        if (rows.MoveNext())
            rows.Read(version.DBversion, version.Appname, version.AppVersion);
        return version;
    });
}

// Gives 1 when a is newer and 0 otherwise, so 0 can mean equal or older. Parts are compared as
// numbers: "10.0.0" is newer than "9.5.0", though it sorts before it as text. A fourth part is
// ignored.
int DB2_VerCompare(const QString &a, const QString &b)
{
    const QStringList first = a.split(u'.'), second = b.split(u'.');
    for (int i = 0; i < 3; ++i) {
        const int x = ParseInt(first.value(i)), y = ParseInt(second.value(i));
        if (x != y)
            return x > y;
    }
    return 0;
}

Result<bool> DB2_IsNeedCabinetConvert(const QString &path)
{
    // Comes first, because a Jet file is no SQLite database and reading its version would only
    // fail.
    if (IsJetFile(path))
        return true;
    const Result<CabinetVersion> version = DB2_GetVersion(path);
    if (!version)
        return version.error().engineCode == EngineNoTable
                   ? Error(store::notACabinet, u"キャビネットではありません。"_s)
                   : version.error();
    // The current version has to be the first argument: 1 then means that the cabinet is older.
    // One written by a newer program needs no conversion.
    return DB2_VerCompare(store::currentVersion, version->AppVersion) == 1;
}

namespace {

constexpr std::array<int, 4> libraryVersion = {10, 0, 0, 0};
constexpr int oldestEngine = 3037000; // STRICT tables

} // namespace

Result<> kvDBase2Startup()
{
    SetDrawingReader([](const QString &path) { return kvMetaMake(path); });
    // Asks the library that is loaded at run time, which can be older than the header used for
    // building. The error carries its version.
    if (sqlite3_libversion_number() < oldestEngine || sqlite3_initialize() != SQLITE_OK)
        return Error(ErrorCode::Other, QString::fromLatin1(sqlite3_libversion()));
    return {};
}

// The text has three parts, as many as DB2_VerCompare looks at; numbers may be null and otherwise
// receives all four.
QString DB2_GetDB2Version(std::array<int, 4> *numbers)
{
    if (numbers)
        *numbers = libraryVersion;
    return QStringLiteral("%1.%2.%3").arg(libraryVersion[0]).arg(libraryVersion[1]).arg(libraryVersion[3]);
}
