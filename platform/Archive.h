#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QHash>
#include <QString>

#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

class QFile;
class QIODevice;
class CArchive;

// What can be stored by name: an archive writes the class name once, then the object's own record.
class CObject
{
public:
    virtual ~CObject() = default;
    virtual const char *ClassName() const = 0; // as files spell it
    // Reads or writes the record. Writing changes nothing.
    virtual void Serialize(CArchive &ar) = 0;
};

// What the objects of one file need to know while they are read or written. Kinds of files derive from it.
struct ArchiveContext
{
    virtual ~ArchiveContext() = default;
    int version = 1000;
};

// The framework archive, byte for byte: little-endian and packed, texts in code page 932.
// Reading never trusts the file. The first fault is kept in error(); from then on every read
// gives zero or nothing, so that callers may check once, at the end of a record.
class CArchive
{
public:
    explicit CArchive(QByteArray data);   // reads
    explicit CArchive(QFile &source);     // reads an open file, which must not close before
    explicit CArchive(QIODevice *target); // writes; call Close() and look at error()
    ~CArchive();
    CArchive(const CArchive &) = delete;
    CArchive &operator=(const CArchive &) = delete;

    bool IsLoading() const { return !m_target; }
    bool IsStoring() const { return m_target; }

    bool ok() const { return !m_failed; }
    const Error &error() const { return m_error; }
    void Fail(Error error);
    void FailDamaged(); // the stored bytes make no sense
    // Writes what is still buffered.
    Result<> Close();

    ArchiveContext &Context() { return *m_context; }
    template <class T>
    T &ContextAs()
    {
        return static_cast<T &>(*m_context);
    }
    void SetContext(ArchiveContext *context) { m_context = context ? context : &m_ownContext; }
    int Version() const { return m_context->version; }

    // Numbers. Only for values whose C++ type is the stored type.
    template <class T>
    requires(std::is_arithmetic_v<T>) CArchive &operator>>(T &value)
    {
        Read(&value, sizeof value);
        return *this;
    }
    template <class T>
    requires(std::is_arithmetic_v<T>) CArchive &operator<<(T value)
    {
        Write(&value, sizeof value);
        return *this;
    }
    template <class T>
    T Get()
    {
        T value{};
        *this >> value;
        return value;
    }
    // One line for both directions: the member goes through the stored type.
    template <class Stored, class T>
    CArchive &Field(T &member)
    {
        if (IsLoading())
            member = static_cast<T>(Get<Stored>());
        else
            *this << static_cast<Stored>(member);
        return *this;
    }

    CArchive &operator>>(QString &text);
    CArchive &operator<<(const QString &text);
    CArchive &Field(QString &text) { return IsLoading() ? *this >> text : *this << text; }

    // Runs of bytes. A short file fails and leaves zeros.
    void Read(void *to, qsizetype size)
    {
        if (!m_failed && size <= m_end - m_at) {
            std::memcpy(to, m_at, size_t(size));
            m_at += size;
        } else {
            ReadPastEnd(to, size);
        }
    }
    void Write(const void *from, qsizetype size);
    QByteArray ReadBytes(qsizetype size);
    void WriteBytes(const QByteArray &bytes) { Write(bytes.constData(), bytes.size()); }

    // A length of 32 bits, then that many bytes; an empty one is "none".
    QByteArray ReadBlob() { return ReadBytes(Get<quint32>()); }
    void WriteBlob(const QByteArray &bytes);
    CArchive &Blob(QByteArray &bytes);

    // A count that a file states, refused when the remaining bytes cannot hold that many of the least size.
    bool CanHold(quint64 count, qsizetype leastBytesEach);
    // How many a list has. One that is read gets that size, or none.
    template <class Stored = quint32, class List>
    CArchive &Length(List &list, qsizetype leastBytesEach)
    {
        quint64 count = quint64(list.size());
        Field<Stored>(count);
        if (IsLoading()) {
            list.clear();
            list.resize(CanHold(count, leastBytesEach) ? count : 0);
        }
        return *this;
    }
    // The framework's count: 16 bits, from 65535 on 32 more.
    quint32 ReadCount(qsizetype leastBytesEach = 1);
    void WriteCount(quint32 count);

    // Objects with their class. Null is a value of its own: check ok() to tell it from a fault.
    std::unique_ptr<CObject> ReadObject();
    void WriteObject(CObject *object);
    template <class T>
    void Objects(std::vector<std::unique_ptr<T>> &list) // of other classes, those that are read are left out
    {
        if (IsStoring()) {
            WriteCount(quint32(list.size()));
            for (const auto &object : list)
                WriteObject(object.get());
            return;
        }
        list.clear();
        for (quint32 left = ReadCount(2); left && ok(); --left)
            if (std::unique_ptr<T> object = ReadObjectAs<T>())
                list.push_back(std::move(object));
    }
    template <class T>
    std::unique_ptr<T> ReadObjectAs()
    {
        std::unique_ptr<CObject> object = ReadObject();
        T *wanted = dynamic_cast<T *>(object.get());
        if (object && !wanted)
            FailDamaged();
        else
            object.release();
        return std::unique_ptr<T>(wanted);
    }

    // From the start of the file.
    qint64 Position() const { return m_target ? m_written + m_data.size() : m_at - m_data.constData(); }
    qsizetype BytesLeft() const { return m_failed ? 0 : m_end - m_at; }
    // The next bytes without taking them; fewer at the end of the file.
    QByteArrayView Peek(qsizetype size) const { return {m_at, std::min(size, BytesLeft())}; }
    void Seek(qint64 position); // reading only

private:
    struct Entry
    {
        QByteArray className; // of a class, or of the object's class
        bool isClass = false;
        qint64 start = 0; // where an object's record begins
    };
    void ReadPastEnd(void *to, qsizetype size);
    void Flush();
    std::unique_ptr<CObject> ReadRecord(const QByteArray &className);
    std::unique_ptr<CObject> ReadAgain(quint32 index);

    ArchiveContext m_ownContext;
    ArchiveContext *m_context = &m_ownContext;
    Error m_error;
    bool m_failed = false;

    QByteArray m_data; // what is read, or what waits to be written
    QFile *m_source = nullptr;
    uchar *m_mapped = nullptr; // the source's bytes, which m_data then shows
    const char *m_at = nullptr;
    const char *m_end = nullptr;
    QIODevice *m_target = nullptr;
    qint64 m_written = 0;

    std::vector<Entry> m_entries; // index 1 is the first
    QHash<QByteArray, quint32> m_classes;
    int m_depth = 0, m_repeats = 0;
};

// What is written into an archive in memory. Nothing when that fails.
QByteArray Archived(const std::function<void(CArchive &ar)> &write, ArchiveContext *context = nullptr);

// The classes that files may name. Each registers itself beside its code:
//     static const ArchiveClass<CDrawRect> registration("CDrawRect");
class ArchiveRegistry
{
public:
    using Maker = std::unique_ptr<CObject> (*)();
    static void Add(const char *className, Maker maker);
    static std::unique_ptr<CObject> Make(const QByteArray &className);
    static bool Knows(const QByteArray &className);
    static QList<QByteArray> Names();
};

template <class T>
struct ArchiveClass
{
    explicit ArchiveClass(const char *className)
    {
        ArchiveRegistry::Add(className, []() -> std::unique_ptr<CObject> { return std::make_unique<T>(); });
    }
};
