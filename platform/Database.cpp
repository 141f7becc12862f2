#include "platform/Database.h"

#include "platform/CompareKey.h"

#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <QTimeZone>

#include <cerrno>
#include <cstring>
#include <limits>
#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int busyWaitMs = 3000;
constexpr int mostIdleStatements = 256;

// fold(text): the form in which texts are compared.
void fold(sqlite3_context *context, int, sqlite3_value **values)
{
    if (sqlite3_value_type(values[0]) == SQLITE_NULL) {
        sqlite3_result_null(context);
        return;
    }
    const auto *text = reinterpret_cast<const char *>(sqlite3_value_text(values[0]));
    const int size = sqlite3_value_bytes(values[0]);
    const QByteArray key = CompareKey(QString::fromUtf8(text, size)).toUtf8();
    sqlite3_result_text(context, key.constData(), int(key.size()), SQLITE_TRANSIENT);
}

Error engineError(int result, int systemError, const QString &message, const QString &source)
{
    switch (result & 0xFF) {
    case SQLITE_FULL:
        return {DatabaseError, u"ディスクの空き容量が不足しています。"_s, EngineDiskFull, source};
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return {DatabaseError, u"データベースは使用中です。"_s, EngineInUse, source};
    case SQLITE_CANTOPEN:
        if (systemError == EMFILE || systemError == ENFILE)
            return {20015, u"開いているファイルが多すぎます。"_s, EngineTooManyFiles, source};
        return {DatabaseError, message, EngineCannotOpen, source};
    case SQLITE_IOERR:
        return {DatabaseError, message, EngineCannotOpen, source};
    case SQLITE_NOTADB:
        return {17, message, SQLITE_NOTADB, source};
    default:
        if (message.startsWith("no such table"_L1))
            return {DatabaseError, message, EngineNoTable, source};
        return {DatabaseError, message, result & 0xFF, source};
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
    static thread_local Span span;
    if (milliseconds < span.from || milliseconds >= span.to) {
        const QTimeZone zone = QTimeZone::systemTimeZone();
        const QDateTime time = QDateTime::fromMSecsSinceEpoch(milliseconds, Qt::UTC);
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

} // namespace

CKdDatabase::CKdDatabase() = default;

CKdDatabase::~CKdDatabase()
{
    Close();
}

void CKdDatabase::Throw(int result)
{
    throw CKdException{engineError(
        result, m_db ? sqlite3_system_errno(m_db) : 0,
        m_db ? QString::fromUtf8(sqlite3_errmsg(m_db)) : QString::fromUtf8(sqlite3_errstr(result)), m_path)};
}

Result<> CKdDatabase::Create(const QString &path)
{
    Close();
    if (QFileInfo::exists(path))
        return Error{DatabaseError, u"同じ名前のデータベースが既に存在します。"_s, EngineFileExists, path};
    return OpenFile(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
}

Result<> CKdDatabase::Open(const QString &path, bool exclusive, bool readOnly)
{
    Close();
    if (!QFileInfo(path).isFile())
        return Error{DatabaseError, u"データベースが見つかりません。"_s, EngineCannotOpen, path};
    if (exclusive) {
        auto lock = std::make_unique<QLockFile>(lockPath(path));
        lock->setStaleLockTime(0); // else another computer takes it over after a while
        if (!lock->tryLock(0))
            return engineError(lock->error() == QLockFile::LockFailedError ? SQLITE_BUSY : SQLITE_CANTOPEN, 0,
                               u"データベースを開くことができません。"_s, path);
        m_lock = std::move(lock);
    }
    return OpenFile(path, readOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE);
}

Result<> CKdDatabase::OpenInMemory()
{
    Close();
    return OpenFile(u":memory:"_s, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
}

Result<> CKdDatabase::OpenFile(const QString &path, int flags)
{
    m_path = path;
    const Result<> opened = Answer([&] {
        if (const int result = sqlite3_open_v2(path.toUtf8().constData(), &m_db, flags, nullptr))
            Throw(result);
        sqlite3_busy_timeout(m_db, busyWaitMs);
        sqlite3_create_function_v2(m_db, "fold", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, fold, nullptr, nullptr,
                                   nullptr);
        m_readOnly = sqlite3_db_readonly(m_db, "main") == 1;
        ExecuteScript("PRAGMA foreign_keys = ON; PRAGMA cache_size = -65536; PRAGMA trusted_schema = OFF");
        // Reads the file's head, so that a file of another kind is refused here and not later.
        FirstValue<int>(*this, "PRAGMA schema_version");
    });
    if (!opened)
        Close();
    return opened;
}

void CKdDatabase::Close()
{
    for (sqlite3_stmt *statement : std::as_const(m_idle))
        sqlite3_finalize(statement);
    m_idle.clear();
    sqlite3_close_v2(m_db);
    m_db = nullptr;
    m_lock.reset();
    m_path.clear();
    m_readOnly = false;
    m_depth = 0;
    clientFlags = 0;
}

bool CKdDatabase::IsLocked(const QString &path)
{
    if (!QFileInfo::exists(lockPath(path)))
        return false;
    QLockFile lock(lockPath(path));
    lock.setStaleLockTime(0);
    return !lock.tryLock(0) && lock.error() == QLockFile::LockFailedError;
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
        throw CKdException{{DatabaseError, u"データベースが開いていません。"_s, EngineCannotOpen, m_path}};
    CheckTransaction();
    if (sqlite3_stmt *statement = m_idle.take(sql))
        return statement;
    sqlite3_stmt *statement = nullptr;
    if (const int result = sqlite3_prepare_v3(m_db, sql.constData(), int(sql.size()) + 1, SQLITE_PREPARE_PERSISTENT,
                                              &statement, nullptr))
        Throw(result);
    return statement;
}

void CKdDatabase::Recycle(const QByteArray &sql, sqlite3_stmt *statement)
{
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    if (m_idle.size() >= mostIdleStatements || m_idle.contains(sql))
        sqlite3_finalize(statement);
    else
        m_idle.insert(sql, statement);
}

// Some failures make the engine roll back everything at once. What then still runs inside a transaction
// must not write as if there had been none.
void CKdDatabase::CheckTransaction()
{
    if (m_depth > 0 && sqlite3_get_autocommit(m_db))
        throw CKdException{{DatabaseError, u"データベースの変更は取り消されました。"_s, SQLITE_ABORT, m_path}};
}

// Only the inner ones are savepoints: below an outer savepoint the engine would keep a copy of every page that each
// of them touches until the end.
void CKdDatabase::Begin()
{
    Execute(m_depth ? "SAVEPOINT step" : "BEGIN");
    ++m_depth;
}

void CKdDatabase::Commit()
{
    try {
        Execute(m_depth > 1 ? "RELEASE step" : "COMMIT");
        --m_depth;
    } catch (const CKdException &) {
        Rollback();
        throw;
    }
}

void CKdDatabase::Rollback()
{
    if (m_depth == 0)
        return;
    --m_depth;
    if (!sqlite3_get_autocommit(m_db)) // else the engine did it already
        sqlite3_exec(m_db, m_depth ? "ROLLBACK TO step; RELEASE step" : "ROLLBACK", nullptr, nullptr, nullptr);
}

void CKdDatabase::RemoveFile(const QString &path)
{
    QFile::remove(path);
    QFile::remove(path + "-journal"_L1);
}

Result<> CKdDatabase::Settle(const QString &path)
{
    CKdDatabase db;
    return QFileInfo::exists(path + "-journal"_L1) ? db.Open(path) : Result<>();
}

Result<> CKdWorkspace::BeginTrans()
{
    return Answer([this] { m_database->Begin(); });
}

Result<> CKdWorkspace::CommitTrans()
{
    return Answer([this] { m_database->Commit(); });
}

void CKdWorkspace::Rollback()
{
    m_database->Rollback();
}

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
    m_database.CheckTransaction();
    const int before = sqlite3_total_changes(m_database.m_db);
    while (Step()) {
    }
    const int changed = sqlite3_total_changes(m_database.m_db) == before ? 0 : sqlite3_changes(m_database.m_db);
    Reset();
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
    sqlite3_bind_text64(m_statement, index, text.isNull() ? "" : text.constData(), sqlite3_uint64(text.size()),
                        SQLITE_TRANSIENT, SQLITE_UTF8);
}

void CKdQueryDef::Bind(int index, const QByteArray &value)
{
    if (value.isNull())
        sqlite3_bind_null(m_statement, index);
    else
        sqlite3_bind_blob64(m_statement, index, value.constData(), sqlite3_uint64(value.size()), SQLITE_TRANSIENT);
}

void CKdQueryDef::Bind(int index, const QDateTime &value)
{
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
    if (size == 0)
        return u""_s;
    if (m_last.size() <= size_t(index))
        m_last.resize(size_t(index) + 1);
    LastText &last = m_last[size_t(index)];
    if (last.bytes.size() != size || std::memcmp(last.bytes.constData(), text, size_t(size)) != 0) {
        last.bytes.resize(size);
        std::memcpy(last.bytes.data(), text, size_t(size));
        last.text = QString::fromUtf8(text, size);
    }
    return last.text;
}

QByteArray CKdRecordset::Bytes(int index) const
{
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
    return sqlite3_column_int64(m_statement, index);
}
