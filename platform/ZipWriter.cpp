/*
 * Builds a ZIP archive on the device: for each file a header and its content, and at the end a
 * list that repeats the headers with their offsets. Add and AddFile note an entry only after its
 * bytes are written, so a file that failed is not in the list. The mutex guards the device and the
 * entries in both; Finish does not take it and must be called once, after all threads are done.
 * Positions and sizes have 32 bits, the number of files 16.
 */
#include "platform/ZipWriter.h"

#include "platform/WriteFile.h"

#include <QFile>
#include <QtEndian>

#include <limits>
#include <zlib.h>

using namespace Qt::StringLiterals;

namespace {

constexpr quint16 version = 20, namesAreUtf8 = 1 << 11, deflated = 8;
constexpr quint16 firstDay = (1 << 5) | 1; // 1980-01-01: the same content gives the same file
constexpr qint64 largest = std::numeric_limits<quint32>::max();

// Joins numbers in little-endian order without padding. The type of each argument sets its width,
// which is why callers cast even a zero: quint16(0) gives two bytes, a plain 0 four.
class Record
{
public:
    template <class... Numbers>
    explicit Record(Numbers... numbers)
    {
        (Put(numbers), ...);
    }
    operator QByteArray() const { return m_bytes; }

private:
    template <class T>
    void Put(T number)
    {
        const T stored = qToLittleEndian(number);
        m_bytes.append(reinterpret_cast<const char *>(&stored), sizeof stored);
    }
    QByteArray m_bytes;
};

quint32 crcOf(quint32 before, const QByteArray &bytes)
{
    return quint32(crc32_z(before, reinterpret_cast<const Bytef *>(bytes.constData()), size_t(bytes.size())));
}

Error TooLarge()
{
    return {ErrorCode::CannotWrite, u"ファイルが大きすぎます。"_s};
}

} // namespace

// 30 bytes and the name: the length does not depend on the sizes or the check sum, so AddFile can
// write the header again over the first.
QByteArray ZipWriter::Header(const Entry &entry)
{
    return QByteArray(Record(quint32(0x04034b50), version, namesAreUtf8, entry.method, quint16(0), firstDay, entry.crc,
                             entry.packed, entry.size, quint16(entry.name.size()), quint16(0))) +
           entry.name;
}

Result<> ZipWriter::Write(const QByteArray &bytes)
{
    if (m_device.pos() + bytes.size() > largest)
        return TooLarge();
    if (m_device.write(bytes) != bytes.size())
        return WriteFailure(m_device);
    return {};
}

Result<> ZipWriter::Add(const QString &name, const QByteArray &bytes, Packing packing)
{
    if (bytes.size() > largest)
        return TooLarge();
    Entry entry{name.toUtf8()};
    entry.crc = crcOf(0, bytes);
    entry.size = quint32(bytes.size());
    QByteArray content = bytes;
    if (packing == Deflate) {
        // Six are the 4 bytes of length from qCompress() and the 2 of the zlib header; the last
        // four are zlib's check sum. ZIP wants the bare data between.
        constexpr int before = 6, after = 4; // what zlib puts around the packed bytes
        content = qCompress(bytes).mid(before).chopped(after);
        entry.method = deflated;
    }
    entry.packed = quint32(content.size());
    // Packing is done by now, so threads do it side by side; from here the offset and both writes
    // must stay together.
    const std::lock_guard lock(m_mutex);
    entry.offset = quint32(m_device.pos());
    if (const Result<> head = Write(Header(entry)); !head)
        return head;
    if (const Result<> body = Write(content); !body)
        return body;
    m_entries += entry;
    return {};
}

Result<> ZipWriter::AddFile(const QString &name, const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Error(ErrorCode::CannotOpen, file.errorString());
    const std::lock_guard lock(m_mutex);
    Entry entry{name.toUtf8()};
    entry.offset = quint32(m_device.pos());
    if (const Result<> head = Write(Header(entry)); !head)
        return head;
    constexpr qint64 piece = 1 << 20;
    while (!file.atEnd()) {
        const QByteArray bytes = file.read(piece);
        // Nothing read before the end means an error; without this test the loop would not end.
        if (bytes.isEmpty())
            return Error(ErrorCode::CannotOpen, file.errorString());
        entry.crc = crcOf(entry.crc, bytes);
        entry.size += quint32(bytes.size());
        if (const Result<> body = Write(bytes); !body)
            return body;
    }
    entry.packed = entry.size;
    const qint64 end = m_device.pos(); // now the header can tell what follows it
    if (!m_device.seek(entry.offset))
        return WriteFailure(m_device);
    if (const Result<> head = Write(Header(entry)); !head)
        return head;
    // Otherwise the next entry would overwrite this content.
    if (!m_device.seek(end))
        return WriteFailure(m_device);
    m_entries += entry;
    return {};
}

Result<> ZipWriter::Finish()
{
    if (m_entries.size() > std::numeric_limits<quint16>::max())
        return TooLarge();
    const qint64 start = m_device.pos();
    QByteArray list;
    for (const Entry &e : std::as_const(m_entries))
        list += QByteArray(Record(quint32(0x02014b50), version, version, namesAreUtf8, e.method, quint16(0), firstDay,
                                  e.crc, e.packed, e.size, quint16(e.name.size()), quint16(0), quint16(0), quint16(0),
                                  quint16(0), quint32(0), e.offset)) +
                e.name;
    const quint16 count = quint16(m_entries.size());
    return Write(list + QByteArray(Record(quint32(0x06054b50), quint16(0), quint16(0), count, count,
                                          quint32(list.size()), quint32(start), quint16(0))));
}
