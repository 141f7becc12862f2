#include "platform/Database.h"

#include "platform/CompareKey.h"
#include "platform/FollowingCopy.h"
#include "platform/Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <QRandomGenerator>
#include <QStorageInfo>
#include <QThread>
#include <QTimeZone>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <limits>
#include <sqlite3.h>
#ifdef Q_OS_WIN
#include <qt_windows.h>
#else
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#endif

using namespace Qt::StringLiterals;

namespace {

constexpr int busyWaitMs = 3000;
constexpr int mostIdleStatements = 256;
constexpr QLatin1StringView besides[] = {"-journal"_L1, "-wal"_L1, "-shm"_L1}; // what a killed run leaves
constexpr int pulseMs = 40;
constexpr int pulseSteps = 5000; // of the engine's machine, far less than pulseMs

// A function from text to text.
template <QString key(const QString &)>
void textFunction(sqlite3_context *context, int, sqlite3_value **values)
{
    if (sqlite3_value_type(values[0]) == SQLITE_NULL) {
        sqlite3_result_null(context);
        return;
    }
    // The text is fetched before its size: fetching may convert the value, and the size must be
    // that of the converted form.
    const auto *text = reinterpret_cast<const char *>(sqlite3_value_text(values[0]));
    const int size = sqlite3_value_bytes(values[0]);
    const QByteArray result = key(QString::fromUtf8(text, size)).toUtf8();
    // The engine has to copy the bytes, as result ends with this function.
    sqlite3_result_text(context, result.constData(), int(result.size()), SQLITE_TRANSIENT);
}

Error engineError(int result, int systemError, const QString &message, const QString &source)
{
    // The low byte is the primary code; an extended one has details above it.
    // SQLITE_BUSY_SNAPSHOT, 517, is thus handled as SQLITE_BUSY, 5.
    switch (result & 0xFF) {
    case SQLITE_FULL:
        return DiskFullError(source);
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return {DatabaseError, u"ファイルは、ほかのユーザーまたはプログラムが使用中です。"_s, EngineInUse, source};
    case SQLITE_CANTOPEN:
        if (systemError == EMFILE || systemError == ENFILE)
            return {20015, u"開いているファイルが多すぎます。"_s, EngineTooManyFiles, source};
        return {DatabaseError, u"ファイルを開けません。"_s, EngineCannotOpen, source};
    case SQLITE_IOERR:
        return {DatabaseError, u"ディスクを読み書きできませんでした。"_s, EngineCannotOpen, source};
    case SQLITE_READONLY:
        return {DatabaseError, u"ファイルは読み取り専用です。"_s, SQLITE_READONLY, source};
    case SQLITE_INTERRUPT:
        return {int(ErrorCode::Cancelled), message, SQLITE_INTERRUPT, source};
    case SQLITE_NOTADB:
        return {17, u"ファイルの内容が正しくないため、開けません。"_s, SQLITE_NOTADB, source};
    case SQLITE_CORRUPT:
        return {DatabaseError, u"ファイルが壊れています。"_s, EngineDamaged, source};
    default:
        // The engine has no code of its own for a missing table, just the general SQLITE_ERROR, so
        // the message has to tell.
        if (message.startsWith("no such table"_L1))
            return {DatabaseError, u"ファイルの内容が正しくありません。\n(%1)"_s.arg(message), EngineNoTable, source};
        return {DatabaseError, u"ファイルの処理に失敗しました。\n(%1)"_s.arg(message), result & 0xFF, source};
    }
}

// Times are shown in local time. Asking the system for the offset of each one would cost more than all other
// fields together, so the offset is kept for as long as it holds.
QDateTime localTime(qint64 milliseconds)
{
    struct Span
    {
        qint64 from = 0, to = 0;
        int offset = 0;
    };
    // The span starts out empty: with both ends at 0 any time lies outside it, so the first call
    // on each thread fills it.
    static thread_local Span span;
    if (milliseconds < span.from || milliseconds >= span.to) {
        const QTimeZone zone = QTimeZone::systemTimeZone();
        const QDateTime time = QDateTime::fromMSecsSinceEpoch(milliseconds, Qt::UTC);
        // previousTransition looks strictly before the time it is given. The added millisecond
        // lets a time that is itself a transition begin its span, which matches the test above:
        // from belongs to the span, to doesn't.
        const QDateTime last = zone.previousTransition(time.addMSecs(1)).atUtc, next = zone.nextTransition(time).atUtc;
        span = {last.isValid() ? last.toMSecsSinceEpoch() : std::numeric_limits<qint64>::min(),
                next.isValid() ? next.toMSecsSinceEpoch() : std::numeric_limits<qint64>::max(),
                zone.offsetFromUtc(time)};
    }
    return QDateTime::fromMSecsSinceEpoch(milliseconds, Qt::OffsetFromUTC, span.offset);
}

QString lockPath(const QString &path)
{
    return QFileInfo(path).absoluteFilePath() + ".lock"_L1;
}

constexpr qint64 longestLock = 4096; // bytes
constexpr int namingMs = 200;        // within it, whoever takes a lock has written his name into it

struct LockOwner
{
    qint64 process = 0;
    QString host = {}, program = {};
};

// Gives nothing when the lock file is gone or can't be read as one, which Lock treats as a name
// still being written.
std::optional<LockOwner> ownerOf(const QLockFile &lock)
{
    LockOwner owner;
    return lock.getLockInfo(&owner.process, &owner.host, &owner.program) ? std::optional(owner) : std::nullopt;
}

// What a crash leaves can be removed by whoever may write the cabinet. By name: a second open file could end the lock.
// In a shared folder somebody may put a link to another file in its place meanwhile.
void letOthersClear([[maybe_unused]] const QString &lock, [[maybe_unused]] const QString &path)
{
#ifndef Q_OS_WIN
    // The lock gets the cabinet's group and its read and write bits, plus reading and writing for
    // the owner: 0664 gives 0664, and 0444 gives 0644. lchown and AT_SYMLINK_NOFOLLOW act on a
    // link itself and not on its target. Failures are passed over, since the lock is held either
    // way.
    const QByteArray name = QFile::encodeName(lock);
    struct stat cabinet;
    if (::stat(QFile::encodeName(path).constData(), &cabinet) != 0)
        return;
    (void)!::lchown(name.constData(), uid_t(-1), cabinet.st_gid);
    (void)!::fchmodat(AT_FDCWD, name.constData(), (cabinet.st_mode & 0666) | S_IRUSR | S_IWUSR, AT_SYMLINK_NOFOLLOW);
#endif
}

// Whether the volume is one that people plug in here and there. Nobody else can use it meanwhile.
bool isOnCarriedDrive(const QString &path)
{
    const QStorageInfo volume(QFileInfo(path).absolutePath());
#ifdef Q_OS_WIN
    return ::GetDriveTypeW(reinterpret_cast<const wchar_t *>(QDir::toNativeSeparators(volume.rootPath()).utf16())) ==
           DRIVE_REMOVABLE;
#else
    const QString root = volume.rootPath();
    const QLatin1StringView places[] = {"/media/"_L1, "/run/media/"_L1, "/Volumes/"_L1};
    // The place alone isn't enough: a network share can be mounted there too, but its device
    // doesn't begin with /dev/.
    return volume.device().startsWith("/dev/") &&
           std::any_of(std::begin(places), std::end(places), [&](auto place) { return root.startsWith(place); });
#endif
}

} // namespace

Error DiskFullError(const QString &path)
{
    return {DatabaseError,
            u"ディスクの空き容量が不足しています。\n不要なファイルを削除してから、もう一度実行してください。"_s,
            EngineDiskFull, path};
}

struct CKdDatabase::Hooks
{
    static int pulse(void *self)
    {
        auto &db = *static_cast<CKdDatabase *>(self);
        // The engine calls this every pulseSteps steps, and the clock thins that out to one pulse
        // in pulseMs at most. The clock restarts after the callback, so the time spent in it
        // doesn't count.
        if (db.m_pulsing || db.m_sincePulse.elapsed() < pulseMs)
            return 0;
        db.m_pulsing = true;
        const bool goOn = db.m_pulse();
        db.m_pulsing = false;
        db.m_sincePulse.restart();
        // For the engine anything but 0 means stop, so the answer is turned round.
        return !goOn;
    }
    static void noted(sqlite3_context *context, int, sqlite3_value **values)
    {
        // Notes go to the innermost level, so that rolling it back drops them too. A null id is
        // passed over.
        auto &db = *static_cast<CKdDatabase *>(sqlite3_user_data(context));
        if (sqlite3_value_type(values[1]) != SQLITE_NULL)
            db.m_notes.back().emplace(sqlite3_value_int(values[0]), sqlite3_value_int64(values[1]));
    }
};

CKdDatabase::CKdDatabase() = default;

CKdDatabase::~CKdDatabase()
{
    Close();
}

void CKdDatabase::Throw(int result)
{
    if (m_depth == 0)
        m_notes.front().clear(); // a statement of its own, and nothing of it holds
    // Message and system error belong to the engine's latest call on this connection, so they are
    // read before another call can replace them. Without a connection only the general text for
    // the code is left.
    throw CKdException{engineError(
        result, m_db ? sqlite3_system_errno(m_db) : 0,
        m_db ? QString::fromUtf8(sqlite3_errmsg(m_db)) : QString::fromUtf8(sqlite3_errstr(result)), m_path)};
}

Result<> CKdDatabase::Create(const QString &path)
{
    Close();
    if (QFileInfo::exists(path))
        return Error{DatabaseError, u"同じ名前のファイルが既に存在します。"_s, EngineFileExists, path};
    return OpenFile(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
}

Result<> CKdDatabase::Open(const QString &path, bool exclusive, bool readOnly)
{
    Close();
    if (!QFileInfo(path).isFile())
        return Error{DatabaseError, u"ファイルが見つかりません。"_s, EngineCannotOpen, path};
    if (exclusive) {
        Result<std::unique_ptr<QLockFile>> lock = Lock(path);
        if (!lock)
            return lock.error();
        // Stored after the Close above, which would give it up again. If OpenFile fails, its own
        // Close releases the lock.
        m_lock = *std::move(lock);
    }
    return OpenFile(path, readOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE);
}

Result<> CKdDatabase::OpenFile(const QString &path, int flags)
{
    static std::atomic<qint64> openings =
        QRandomGenerator::global()->generate(); // a later run may read what files note of it
    m_path = path;
    m_opening = ++openings;
    const Result<> opened = Answer([&] {
        if (const int result = sqlite3_open_v2(path.toUtf8().constData(), &m_db, flags, FollowingCopyAccess(path)))
            Throw(result);
        // A lock of another connection is waited for up to 3 seconds before the statement fails as
        // in use.
        sqlite3_busy_timeout(m_db, busyWaitMs);
        constexpr int flags = SQLITE_UTF8 | SQLITE_DETERMINISTIC;
        sqlite3_create_function_v2(m_db, "fold", 1, flags, nullptr, textFunction<CompareKey>, nullptr, nullptr,
                                   nullptr);
        sqlite3_create_function_v2(m_db, "counted", 1, flags, nullptr, textFunction<OrderKey>, nullptr, nullptr,
                                   nullptr);
        // Not declared deterministic, unlike the two above: the engine could then leave out
        // repeated calls, and their notes would be missing. It keeps a pointer to this object,
        // which therefore can't be copied.
        sqlite3_create_function_v2(m_db, "noted", 2, SQLITE_UTF8, this, Hooks::noted, nullptr, nullptr, nullptr);
        m_readOnly = sqlite3_db_readonly(m_db, "main") == 1;
        // These hold for the connection and not for the file, so each opening sets them again. A
        // negative cache size counts KiB: 65536 of them are 64 MiB.
        ExecuteScript("PRAGMA foreign_keys = ON; PRAGMA cache_size = -65536; PRAGMA trusted_schema = OFF; PRAGMA "
                      "temp_store = MEMORY");
        // Reads the file's head, so that a file of another kind is refused here and not later.
        FirstValue<int>(*this, "PRAGMA schema_version");
    });
    // A failed sqlite3_open_v2 can leave a handle as well, which Close frees. The error has its
    // copy of the path by then.
    if (!opened)
        Close();
    return opened;
}

void CKdDatabase::Close()
{
    for (sqlite3_stmt *statement : std::as_const(m_idle))
        sqlite3_finalize(statement);
    m_idle.clear();
    // Takes a null handle too, so Close also works on an object that was never opened.
    sqlite3_close_v2(m_db);
    m_db = nullptr;
    // Only after the connection is closed, for the engine may still write to the file while it
    // closes.
    m_lock.reset();
    m_path.clear();
    m_readOnly = false;
    m_depth = 0;
    m_pulse = {};
    m_listener = {};
    // One set must always be there: it collects for statements outside a transaction, and front()
    // and back() are used without asking.
    m_notes.assign(1, {});
}

Result<> CKdDatabase::ShareWithReaders()
{
    return Answer([this] {
        if (HasSharedMemory(m_path)) // else they wait for each other
            FirstValue<QString>(*this, "PRAGMA journal_mode = WAL");
        // With a write-ahead log, commits then no longer wait for the disk: a power cut may cost
        // the last ones but doesn't damage the file.
        ExecuteScript("PRAGMA synchronous = NORMAL");
    });
}

Result<std::unique_ptr<QLockFile>> CKdDatabase::Lock(const QString &path)
{
    auto lock = std::make_unique<QLockFile>(lockPath(path));
    lock->setStaleLockTime(0); // else another computer takes it over after a while
    bool held = lock->tryLock(0);
    if (!held && lock->error() == QLockFile::LockFailedError && !ownerOf(*lock)) {
        // Somebody is just writing his name, or was killed while he did.
        QThread::msleep(namingMs);
        // Asked again after the wait: if a name has appeared meanwhile, the lock stays with its
        // owner.
        if (!ownerOf(*lock))
            lock->removeStaleLockFile();
        held = lock->tryLock(0);
    }
    // A drive that was pulled out somewhere else still carries the lock, and a folder that was renamed meanwhile that
    // of this run. No program here holds it, else it cannot go.
    const LockOwner owner = ownerOf(*lock).value_or(LockOwner());
    const bool isForeign = owner.host != QSysInfo::machineHostName();
    const bool isOwn = !isForeign && owner.process == QCoreApplication::applicationPid();
    if (!held && (isOwn || isOnCarriedDrive(path)) && lock->removeStaleLockFile())
        held = lock->tryLock(0);
    // Any error but LockFailedError means that the lock file could not be made, rather than that
    // somebody has it. Missing room is one cause and gets its own message.
    if (!held && lock->error() != QLockFile::LockFailedError && !HasRoomFor(path, longestLock))
        return DiskFullError(path);
    if (held) {
        letOthersClear(lockPath(path), path);
        return lock;
    }
    if (lock->error() != QLockFile::LockFailedError)
        return engineError(SQLITE_CANTOPEN, 0, u"ファイルを開けません。"_s, path);
    Error error = engineError(SQLITE_BUSY, 0, {}, path);
    if (isForeign && !owner.host.isEmpty())
        error.text +=
            u"\n(コンピュータ: %1)\n\nそのコンピュータで誰も使っていなければ、次のファイルを削除すると開けます。\n%2"_s
                .arg(owner.host, QDir::toNativeSeparators(lockPath(path)));
    return error;
}

QByteArray CKdDatabase::ReadHead(const QString &path, int size)
{
    QByteArray head(size, 0);
    sqlite3 *db = nullptr;
    sqlite3_file *file = nullptr;
    // The engine's own file object does the reading, because on POSIX systems closing a separate
    // handle would drop the locks that this process has on the file. A file shorter than size
    // makes xRead report a short read, so the result is empty, not filled up with zeros.
    const bool isRead = sqlite3_open_v2(path.toUtf8().constData(), &db, SQLITE_OPEN_READONLY, nullptr) == SQLITE_OK &&
                        sqlite3_file_control(db, "main", SQLITE_FCNTL_FILE_POINTER, &file) == SQLITE_OK &&
                        file->pMethods && file->pMethods->xRead(file, head.data(), size, 0) == SQLITE_OK;
    sqlite3_close(db);
    return isRead ? head : QByteArray();
}

bool CKdDatabase::IsLocked(const QString &path)
{
    if (!QFileInfo::exists(lockPath(path)))
        return false;
    // The lock file alone proves nothing, as a crash may have left it. So the lock is really taken
    // and given back on return. Only EngineInUse counts as locked, not a folder where no lock can
    // be made.
    const auto lock = Lock(path);
    return !lock && lock.error().engineCode == EngineInUse;
}

CKdDatabase::Pulse CKdDatabase::SetPulse(Pulse pulse)
{
    Pulse former = std::exchange(m_pulse, std::move(pulse));
    m_sincePulse.start();
    // Without an open file the pulse is merely stored, and Open drops it, since it closes first:
    // set it after opening. An empty pulse switches the handler off.
    if (m_db)
        sqlite3_progress_handler(m_db, pulseSteps, m_pulse ? Hooks::pulse : nullptr, this);
    return former;
}

void CKdDatabase::ExecuteScript(const QByteArray &sql)
{
    if (const int result = sqlite3_exec(m_db, sql.constData(), nullptr, nullptr, nullptr))
        Throw(result);
}

qint64 CKdDatabase::LastId() const
{
    return sqlite3_last_insert_rowid(m_db);
}

bool CKdDatabase::HasTable(const QString &name)
{
    // The engine ignores case in table names, but a plain comparison with the stored name would
    // not.
    return FirstValue<int>(*this, "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ? COLLATE NOCASE", name)
        .has_value();
}

QStringList CKdDatabase::FieldNames(const QString &table)
{
    QStringList names;
    CKdRecordset rows(*this, "SELECT name FROM pragma_table_info(?)", table);
    while (rows.MoveNext())
        names << rows.Get<QString>(0);
    return names;
}

sqlite3_stmt *CKdDatabase::Prepare(const QByteArray &sql)
{
    if (!m_db)
        throw CKdException{{DatabaseError, u"ファイルが開いていません。"_s, EngineCannotOpen, m_path}};
    if (m_pulsing) // the engine stands in the middle of a statement
        throw CKdException{
            {DatabaseError, u"ファイルは、ほかのユーザーまたはプログラムが使用中です。"_s, EngineInUse, m_path}};
    CheckTransaction();
    // Taken out of the idle ones while in use, so a second user of the same SQL meanwhile gets a
    // statement of his own.
    if (sqlite3_stmt *statement = m_idle.take(sql))
        return statement;
    sqlite3_stmt *statement = nullptr;
    // The size includes the closing zero, which spares the engine a copy of the SQL.
    if (const int result = sqlite3_prepare_v3(m_db, sql.constData(), int(sql.size()) + 1, SQLITE_PREPARE_PERSISTENT,
                                              &statement, nullptr))
        Throw(result);
    return statement;
}

void CKdDatabase::Recycle(const QByteArray &sql, sqlite3_stmt *statement)
{
    // Ends a query that was left before its last row; until then it would go on holding its read
    // lock.
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    // A second statement for the same SQL is finalized, not inserted: it would replace the first
    // in the hash, and nobody would finalize that one.
    if (m_idle.size() >= mostIdleStatements || m_idle.contains(sql))
        sqlite3_finalize(statement);
    else
        m_idle.insert(sql, statement);
}

// Some failures make the engine roll back everything at once. What then still runs inside a transaction
// must not write as if there had been none.
void CKdDatabase::CheckTransaction()
{
    // The engine is in autocommit mode only outside a transaction, so together with a depth above
    // 0 this shows that it has rolled back on its own.
    if (m_depth > 0 && sqlite3_get_autocommit(m_db))
        throw CKdException{{DatabaseError, u"変更は取り消されました。"_s, SQLITE_ABORT, m_path}};
}

// Only the inner ones are savepoints: below an outer savepoint the engine would keep a copy of every page that each
// of them touches until the end. The outermost takes its turn among the writers at once: one that had read before
// could not wait for it any more.
void CKdDatabase::Begin()
{
    // Depth and notes grow only once the statement has worked, so a failed Begin leaves nothing to
    // undo. All savepoints can share one name, because the engine takes the latest of that name.
    Execute(m_depth ? "SAVEPOINT step" : m_readOnly ? "BEGIN" : "BEGIN IMMEDIATE");
    ++m_depth;
    m_notes.emplace_back();
}

void CKdDatabase::Commit()
{
    try {
        Execute(m_depth > 1 ? "RELEASE step" : "COMMIT");
    } catch (const CKdException &) {
        // A COMMIT that fails, for instance because the file is busy, can leave the transaction
        // open. CKdTransaction counts itself as done before it calls Commit, so its destructor
        // wouldn't roll back.
        Rollback();
        throw;
    }
    --m_depth;
    const Notes notes = std::move(m_notes.back());
    m_notes.pop_back();
    // The notes pass to the next level out and are still lost if that one is rolled back. From the
    // outermost they reach the first set, which TellListener hands on.
    m_notes.back().insert(notes.begin(), notes.end());
    TellListener();
}

void CKdDatabase::Rollback()
{
    if (m_depth == 0)
        return;
    --m_depth;
    m_notes.pop_back();
    // ROLLBACK TO undoes the work but keeps the savepoint, so RELEASE must follow. The result is
    // dropped and nothing thrown, as this also runs in the destructor of CKdTransaction.
    if (!sqlite3_get_autocommit(m_db)) // else the engine did it already
        sqlite3_exec(m_db, m_depth ? "ROLLBACK TO step; RELEASE step" : "ROLLBACK", nullptr, nullptr, nullptr);
}

void CKdDatabase::TellListener()
{
    if (m_depth > 0 || m_notes.front().empty())
        return;
    // Emptied before the call, so that a statement run by the listener doesn't report the same
    // notes again.
    const Notes notes = std::exchange(m_notes.front(), {});
    if (m_listener)
        m_listener(notes);
}

void CKdDatabase::RemoveFile(const QString &path)
{
    QFile::remove(path);
    for (const QLatin1StringView beside : besides)
        QFile::remove(path + beside);
}

Result<> CKdDatabase::Settle(const QString &path)
{
    CKdDatabase db;
    const bool left = std::any_of(std::begin(besides), std::end(besides),
                                  [&](QLatin1StringView beside) { return QFileInfo::exists(path + beside); });
    // Opening is enough: OpenFile reads from the file, and before its first read the engine plays
    // back a journal that was left. The connection closes on return.
    return left ? db.Open(path) : Result<>();
}

// If Prepare throws, the destructor doesn't run, so Recycle never gets a statement that was not
// made.
CKdQueryDef::CKdQueryDef(CKdDatabase &db, const QByteArray &sql)
    : m_database(db), m_statement(db.Prepare(sql)), m_sql(sql)
{}

CKdQueryDef::~CKdQueryDef()
{
    m_database.Recycle(m_sql, m_statement);
}

void CKdQueryDef::Reset()
{
    sqlite3_reset(m_statement);
}

bool CKdQueryDef::Step()
{
    const int result = sqlite3_step(m_statement);
    if (result == SQLITE_ROW)
        return true;
    if (result != SQLITE_DONE)
        m_database.Throw(result);
    return false;
}

int CKdQueryDef::Run()
{
    // Prepare has checked this too, but a statement that is kept may run long after, when the
    // engine has rolled back meanwhile.
    m_database.CheckTransaction();
    const int before = sqlite3_total_changes(m_database.m_db);
    while (Step()) {
    }
    // sqlite3_changes keeps the number of the last INSERT, UPDATE or DELETE, so after a BEGIN,
    // say, it would still give an old one. It belongs to this statement only if the total has
    // grown.
    const int changed = sqlite3_total_changes(m_database.m_db) == before ? 0 : sqlite3_changes(m_database.m_db);
    // Before the listener is told, so that it doesn't find this statement still under way.
    Reset();
    m_database.TellListener();
    return changed;
}

void CKdQueryDef::BindNumber(int index, qint64 value)
{
    sqlite3_bind_int64(m_statement, index, value);
}

void CKdQueryDef::BindReal(int index, double value)
{
    sqlite3_bind_double(m_statement, index, value);
}

void CKdQueryDef::Bind(int index, const QString &value)
{
    const QByteArray text = value.toUtf8();
    // A null text is stored as an empty one, not as NULL; an optional without a value gives NULL.
    sqlite3_bind_text64(m_statement, index, text.isNull() ? "" : text.constData(), sqlite3_uint64(text.size()),
                        SQLITE_TRANSIENT, SQLITE_UTF8);
}

void CKdQueryDef::Bind(int index, const QByteArray &value)
{
    // Unlike with texts, null and empty differ here: null bytes become NULL, empty ones a blob of
    // length 0.
    if (value.isNull())
        sqlite3_bind_null(m_statement, index);
    else
        sqlite3_bind_blob64(m_statement, index, value.constData(), sqlite3_uint64(value.size()), SQLITE_TRANSIENT);
}

void CKdQueryDef::Bind(int index, const QDateTime &value)
{
    // An invalid time is stored as NULL, and Time() makes an invalid one of that again.
    if (value.isValid())
        BindNumber(index, value.toMSecsSinceEpoch());
    else
        Bind(index, nullptr);
}

void CKdQueryDef::Bind(int index, const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::UnknownType:
    case QMetaType::Nullptr:
        return Bind(index, nullptr);
    case QMetaType::QByteArray:
        return Bind(index, value.toByteArray());
    case QMetaType::QDateTime:
        return Bind(index, value.toDateTime());
    case QMetaType::Double:
        return BindReal(index, value.toDouble());
    case QMetaType::QString:
        return Bind(index, value.toString());
    default:
        return BindNumber(index, value.toLongLong());
    }
}

void CKdQueryDef::Bind(int index, std::nullptr_t)
{
    sqlite3_bind_null(m_statement, index);
}

int CKdRecordset::GetFieldCount() const
{
    return sqlite3_column_count(m_statement);
}

QString CKdRecordset::GetFieldName(int index) const
{
    return QString::fromUtf8(sqlite3_column_name(m_statement, index));
}

QVariant CKdRecordset::GetFieldValue(int index) const
{
    // The type is that of the value in this row, as a column may hold several kinds. Times come
    // out as whole numbers, the milliseconds that Bind stored.
    switch (sqlite3_column_type(m_statement, index)) {
    case SQLITE_NULL:
        return {};
    case SQLITE_INTEGER:
        return Number(index);
    case SQLITE_FLOAT:
        return Real(index);
    case SQLITE_BLOB:
        return Bytes(index);
    default:
        return Text(index);
    }
}

bool CKdRecordset::IsNull(int index) const
{
    return sqlite3_column_type(m_statement, index) == SQLITE_NULL;
}

QString CKdRecordset::Text(int index) const
{
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(m_statement, index));
    const qsizetype size = sqlite3_column_bytes(m_statement, index);
    // NULL and an empty text both give an empty text that isn't null; IsNull tells them apart.
    if (size == 0)
        return u""_s;
    if (m_last.size() <= size_t(index))
        m_last.resize(size_t(index) + 1);
    LastText &last = m_last[size_t(index)];
    // The bytes are compared with those of the text last read from this column, and only a
    // difference is decoded. A folder name repeated in a hundred rows is thus decoded once, and
    // the results share its memory.
    if (last.bytes.size() != size || std::memcmp(last.bytes.constData(), text, size_t(size)) != 0) {
        last.bytes.resize(size);
        std::memcpy(last.bytes.data(), text, size_t(size));
        last.text = QString::fromUtf8(text, size);
    }
    return last.text;
}

QByteArray CKdRecordset::Bytes(int index) const
{
    // For an empty blob the engine gives a null pointer, so it reads as null bytes, just as NULL
    // does.
    const auto *bytes = static_cast<const char *>(sqlite3_column_blob(m_statement, index));
    return {bytes, sqlite3_column_bytes(m_statement, index)};
}

QDateTime CKdRecordset::Time(int index) const
{
    return IsNull(index) ? QDateTime() : localTime(Number(index));
}

double CKdRecordset::Real(int index) const
{
    return sqlite3_column_double(m_statement, index);
}

qint64 CKdRecordset::Number(int index) const
{
    // NULL gives 0 here, and Get<bool> false; where that matters, ask IsNull.
    return sqlite3_column_int64(m_statement, index);
}
