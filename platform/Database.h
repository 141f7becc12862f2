#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QDateTime>
#include <QElapsedTimer>
#include <QHash>
#include <QString>
#include <QStringList>
#include <QVariant>

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <type_traits>
#include <utility>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;
class QLockFile;

// A statement that failed. Statements throw it; Answer() and Change() turn it into an Error, so that it never leaves
// the function that spoke to the database.
using CKdException = Failure;

// What the engine reports, as Error::engineCode.
enum EngineCode {
    EngineDamaged = 11,
    EngineDiskFull = 3026,
    EngineCannotOpen = 3043,
    EngineTooManyFiles = 3048,
    EngineNoTable = 3078,
    EngineFileExists = 3204,
    EngineInUse = 3356,
};
constexpr int DatabaseError = 20000; // Error::code of most of them
Error DiskFullError(const QString &path);

// One open SQLite file, used from one thread at a time. Foreign keys hold, and SQL may use fold(text), which is
// CompareKey, and counted(text), which is OrderKey.
class CKdDatabase
{
public:
    CKdDatabase();
    ~CKdDatabase();
    CKdDatabase(const CKdDatabase &) = delete;
    CKdDatabase &operator=(const CKdDatabase &) = delete;

    Result<> Create(const QString &path); // a file that exists stays untouched: EngineFileExists
    // Exclusive: nobody else of the suite opens the file for writing meanwhile, on any computer.
    Result<> Open(const QString &path, bool exclusive = false, bool readOnly = false);
    void Close(); // gives up the lock too

    // Lets other connections read while this one writes, and the other way round. For files in a local folder that
    // nobody takes elsewhere: until the last connection is closed, a part of the content lies beside the file.
    Result<> ShareWithReaders();

    bool IsOpen() const { return m_db; }
    bool IsReadOnly() const { return m_readOnly; }
    const QString &GetName() const { return m_path; }
    qint64 GetOpening() const { return m_opening; } // of this run; each Open() has a number of its own
    static bool IsLocked(const QString &path);      // held exclusively, here or elsewhere
    // What an exclusive database holds, for work on the file as a file. Given up when the lock goes.
    static Result<std::unique_ptr<QLockFile>> Lock(const QString &path);
    static void RemoveFile(const QString &path); // with what a killed run left beside it
    // The first bytes of any file. Whoever reads a database otherwise while it is open takes its locks away from this
    // program: other ones would then clear away what is written.
    static QByteArray ReadHead(const QString &path, int size);
    // Undoes what a killed run left half done. Needed before a database file is copied or replaced as a file.
    static Result<> Settle(const QString &path);

    // One statement with its values in the order of the "?"; gives the number of rows it changed.
    template <class... V>
    int Execute(const QByteArray &sql, const V &...values);
    void ExecuteScript(const QByteArray &sql); // several statements without values
    qint64 LastId() const;
    bool HasTable(const QString &name);
    QStringList FieldNames(const QString &table); // empty when there is no such table

    // Nest. A part that is rolled back leaves what was done before it.
    void Begin();
    void Commit();
    void Rollback();
    int TransactionDepth() const { return m_depth; }

    // Called again and again while a statement takes long; false stops it: it fails with ErrorCode::Cancelled, and a
    // transaction that it wrote in is rolled back. The call must leave this database alone. Gives the former one back.
    using Pulse = std::function<bool()>;
    Pulse SetPulse(Pulse pulse);

    // For those who show what a database holds. SQL, in triggers above all, calls noted(kind, id); the listener gets
    // what the outermost transaction noted once it is committed, and never what was rolled back. Until Close().
    using Notes = std::set<std::pair<int, qint64>>;
    using Listener = std::function<void(const Notes &)>;
    void SetListener(Listener listener) { m_listener = std::move(listener); }

private:
    friend class CKdQueryDef;
    struct Hooks; // what the engine calls
    [[noreturn]] void Throw(int result);
    Result<> OpenFile(const QString &path, int flags);
    sqlite3_stmt *Prepare(const QByteArray &sql);
    void Recycle(const QByteArray &sql, sqlite3_stmt *statement);
    void CheckTransaction();
    void TellListener();

    sqlite3 *m_db = nullptr;
    QString m_path;
    bool m_readOnly = false;
    qint64 m_opening = 0;
    int m_depth = 0;
    std::unique_ptr<QLockFile> m_lock;
    QHash<QByteArray, sqlite3_stmt *> m_idle;
    Pulse m_pulse;
    QElapsedTimer m_sincePulse;
    bool m_pulsing = false;
    Listener m_listener;
    std::vector<Notes> m_notes{1}; // of each open transaction, the outermost last but the single statements' first
};

// A prepared statement, to be run as often as wanted. Values: numbers, enums, texts, bytes, times, optional ones.
class CKdQueryDef
{
public:
    CKdQueryDef(CKdDatabase &db, const QByteArray &sql);
    ~CKdQueryDef();
    CKdQueryDef(const CKdQueryDef &) = delete;
    CKdQueryDef &operator=(const CKdQueryDef &) = delete;

    // A QVariantList among them stands for as many values as it holds.
    template <class... V>
    void SetParams(const V &...values)
    {
        Reset();
        [[maybe_unused]] int index = 0;
        (BindNext(index, values), ...);
    }
    template <class... V>
    int Execute(const V &...values)
    {
        SetParams(values...);
        return Run();
    }

protected:
    bool Step(); // false: no more rows
    CKdDatabase &m_database;
    sqlite3_stmt *m_statement = nullptr;

private:
    int Run();
    void Reset();
    template <class T>
    void BindNext(int &index, const T &value)
    {
        Bind(++index, value);
    }
    void BindNext(int &index, const QVariantList &values)
    {
        for (const QVariant &value : values)
            Bind(++index, value);
    }
    void BindNumber(int index, qint64 value);
    void BindReal(int index, double value);
    void Bind(int index, const QString &value);
    void Bind(int index, const QByteArray &value);
    void Bind(int index, const QDateTime &value); // milliseconds since 1970 in UTC
    void Bind(int index, const QVariant &value);
    void Bind(int index, std::nullptr_t);
    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) void Bind(int index, T value)
    {
        if constexpr (std::is_floating_point_v<T>)
            BindReal(index, value);
        else
            BindNumber(index, static_cast<qint64>(value));
    }
    template <class T>
    void Bind(int index, const std::optional<T> &value)
    {
        if (value)
            Bind(index, *value);
        else
            Bind(index, nullptr);
    }

    QByteArray m_sql;
};

// The rows of a query, from the first to the last:
//     CKdRecordset rows(db, "SELECT FolderName FROM VirtualFolder WHERE SelectFlag = ?", false);
//     while (rows.MoveNext())
//         names << rows.Get<QString>(0);
class CKdRecordset : public CKdQueryDef
{
public:
    template <class... V>
    CKdRecordset(CKdDatabase &db, const QByteArray &sql, const V &...values) : CKdQueryDef(db, sql)
    {
        SetParams(values...);
    }
    bool MoveNext() { return Step(); }

    int GetFieldCount() const;
    QString GetFieldName(int index) const;
    QVariant GetFieldValue(int index) const;
    bool IsNull(int index) const;

    template <class T>
    T Get(int index) const
    {
        if constexpr (std::is_same_v<T, QString>)
            return Text(index);
        else if constexpr (std::is_same_v<T, QByteArray>)
            return Bytes(index);
        else if constexpr (std::is_same_v<T, QDateTime>)
            return Time(index);
        else if constexpr (std::is_floating_point_v<T>)
            return T(Real(index));
        else if constexpr (std::is_same_v<T, bool>)
            return Number(index) != 0;
        else
            return static_cast<T>(Number(index));
    }
    // The fields from the first one on, into one variable each.
    template <class... T>
    void Read(T &...fields) const
    {
        int index = 0;
        ((fields = Get<T>(index++)), ...);
    }

private:
    QString Text(int index) const;
    QByteArray Bytes(int index) const;
    QDateTime Time(int index) const;
    double Real(int index) const;
    qint64 Number(int index) const;

    // Folders, extensions and the like repeat from row to row: equal neighbours share one text.
    struct LastText
    {
        QByteArray bytes;
        QString text;
    };
    mutable std::vector<LastText> m_last;
};

template <class... V>
int CKdDatabase::Execute(const QByteArray &sql, const V &...values)
{
    return CKdQueryDef(*this, sql).Execute(values...);
}

// The first field of the first row, or nothing.
template <class T, class... V>
std::optional<T> FirstValue(CKdDatabase &db, const QByteArray &sql, const V &...values)
{
    CKdRecordset rows(db, sql, values...);
    if (!rows.MoveNext())
        return {};
    return rows.Get<T>(0);
}

// Rolls back at the end of its scope unless it was committed.
class CKdTransaction
{
public:
    explicit CKdTransaction(CKdDatabase &db) : m_database(db) { m_database.Begin(); }
    ~CKdTransaction()
    {
        if (!m_done)
            m_database.Rollback();
    }
    void Commit()
    {
        m_done = true;
        m_database.Commit();
    }
    CKdTransaction(const CKdTransaction &) = delete;
    CKdTransaction &operator=(const CKdTransaction &) = delete;

private:
    CKdDatabase &m_database;
    bool m_done = false;
};

// Runs work that changes a database: all of it happens, or nothing.
template <class Work>
auto Change(CKdDatabase &db, Work work) -> Result<std::invoke_result_t<Work>>
{
    return Answer([&] {
        CKdTransaction transaction(db);
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>) {
            work();
            transaction.Commit();
        } else {
            auto value = work();
            transaction.Commit();
            return value;
        }
    });
}
