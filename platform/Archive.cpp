/*
 * Reads and writes a binary stream of numbers, texts, blobs and objects in the layout of MFC's
 * CArchive. Loading works on a mapped file or on bytes in memory, storing goes through a buffer to
 * a device. The first failure is kept: after it nothing more goes to the device, and Close reports
 * it, so callers need not test each step. Objects are made by class name through ArchiveRegistry
 * and then serialize themselves, while m_entries numbers classes and objects alike on both sides.
 */
#include "platform/Archive.h"

#include "platform/Cp932.h"
#include "platform/Memory.h"
#include "platform/WriteFile.h"

#include <QBuffer>
#include <QFile>
#include <QtEndian>

static_assert(Q_BYTE_ORDER == Q_LITTLE_ENDIAN, "archives are read and written in the machine's own order");

namespace {

constexpr quint32 maxShortIndex = 0x7FFF; // from here on an index takes 32 bits more
// Bounds for damaged files: the 33rd nested object and the 10001st repeated one make the reading
// fail.
constexpr int maxDepth = 32;
constexpr int maxRepeats = 10000;
constexpr qsizetype bufferSize = 1 << 16;

// The table is made at the first call, so classes can be registered during static initialisation,
// in whatever order that runs.
QHash<QByteArray, ArchiveRegistry::Maker> &makers()
{
    static QHash<QByteArray, ArchiveRegistry::Maker> table;
    return table;
}

} // namespace

void ArchiveRegistry::Add(const char *className, Maker maker)
{
    makers().insert(className, maker);
}

std::unique_ptr<CObject> ArchiveRegistry::Make(const QByteArray &className)
{
    const Maker maker = makers().value(className);
    return maker ? maker() : nullptr;
}

bool ArchiveRegistry::Knows(const QByteArray &className)
{
    return makers().contains(className);
}

QList<QByteArray> ArchiveRegistry::Names()
{
    return makers().keys();
}

CArchive::CArchive(QByteArray data) : m_data(std::move(data)), m_at(m_data.constData()), m_end(m_at + m_data.size()) {}

// The system brings in only what is looked at, so that a file of many pictures does not lie in memory twice.
CArchive::CArchive(QFile &source) : m_source(&source), m_mapped(source.map(0, source.size()))
{
    // fromRawData copies nothing, so m_data is good only while the mapping lasts. The file must
    // outlive the archive, which unmaps it at the end and reads large pieces through it.
    if (m_mapped)
        m_data = QByteArray::fromRawData(reinterpret_cast<const char *>(m_mapped), source.size());
    else
        m_data = source.readAll();
    m_at = m_data.constData();
    m_end = m_at + m_data.size();
}

CArchive::CArchive(QIODevice *target) : m_target(target)
{
    m_data.reserve(bufferSize);
}

// A write that fails here can no longer be reported. Call Close first to learn of it.
CArchive::~CArchive()
{
    Flush();
    if (m_mapped)
        m_source->unmap(m_mapped);
}

void CArchive::Fail(Error error)
{
    // Later failures mostly follow from the first, so that one is kept.
    if (m_failed)
        return;
    m_failed = true;
    m_error = std::move(error);
}

void CArchive::FailDamaged()
{
    Fail({ErrorCode::CannotDecode, QStringLiteral("読み込んだファイルが壊れています！")});
}

Result<> CArchive::Close()
{
    Flush();
    if (m_failed)
        return m_error;
    return {};
}

// The caller gets zeros instead of chance values. A count or an object tag read this way is then
// 0, which ends the reading of that part.
void CArchive::ReadPastEnd(void *to, qsizetype size)
{
    std::memset(to, 0, size_t(size));
    FailDamaged();
}

void CArchive::Write(const void *from, qsizetype size)
{
    // The buffer goes out first, so the bytes keep their order even when the new piece bypasses
    // it. With 65530 bytes held, 10 more cause a flush and are then buffered; a piece of 65536
    // goes straight to the device.
    if (m_data.size() + size > bufferSize)
        Flush();
    if (size >= bufferSize) {
        if (!m_failed && m_target->write(static_cast<const char *>(from), size) != size)
            Fail(WriteFailure(*m_target));
        m_written += size;
    } else {
        m_data.append(static_cast<const char *>(from), size);
    }
}

void CArchive::Flush()
{
    if (!m_target || m_data.isEmpty())
        return;
    if (!m_failed && m_target->write(m_data) != m_data.size())
        Fail(WriteFailure(*m_target));
    m_written += m_data.size();
    m_data.resize(0); // keeps the memory
}

QByteArray CArchive::ReadBytes(qsizetype size)
{
    // The size is checked against what is left before memory is taken, so a damaged length cannot
    // ask for gigabytes.
    if (size < 0 || !CanHold(quint64(size), 1))
        return {};
    QByteArray bytes(size, Qt::Uninitialized);
    TakeInLargePieces(bytes.constData(), size);
    if (m_mapped && size >= bufferSize) { // pictures come straight from the file
        if (!m_source->seek(Position()) || m_source->read(bytes.data(), size) != size) {
            Fail({ErrorCode::CannotOpen, m_source->errorString()});
            return {};
        }
    } else {
        std::memcpy(bytes.data(), m_at, size_t(size));
    }
    // Moves on also when the bytes came through the file, so that the next read starts behind
    // them.
    m_at += size;
    return bytes;
}

void CArchive::WriteBlob(const QByteArray &bytes)
{
    // The length in front of the data has 32 bits. Larger data fails before anything of it is
    // written.
    if (quint64(bytes.size()) > 0xFFFFFFFFu) {
        Fail({ErrorCode::Memory, QStringLiteral("データが大きすぎます。")});
        return;
    }
    *this << quint32(bytes.size());
    WriteBytes(bytes);
}

CArchive &CArchive::Blob(QByteArray &bytes)
{
    if (IsLoading())
        bytes = ReadBlob();
    else
        WriteBlob(bytes);
    return *this;
}

// Call before making room for a count that was read. Dividing avoids an overflow: with 100 bytes
// left and at least 8 for each, 12 fit and 13 do not. A false answer has also marked the archive
// as failed.
bool CArchive::CanHold(quint64 count, qsizetype leastBytesEach)
{
    if (!m_failed && count <= quint64(BytesLeft()) / quint64(std::max<qsizetype>(leastBytesEach, 1)))
        return true;
    FailDamaged();
    return false;
}

// 0xFFFF announces a 32-bit count, so 65534 takes two bytes and 65535 already takes six. A count
// that cannot fit gives 0, and loops over it do not run.
quint32 CArchive::ReadCount(qsizetype leastBytesEach)
{
    quint32 count = Get<quint16>();
    if (count == 0xFFFF)
        count = Get<quint32>();
    return CanHold(count, leastBytesEach) ? count : 0;
}

void CArchive::WriteCount(quint32 count)
{
    if (count < 0xFFFF)
        *this << quint16(count);
    else
        *this << quint16(0xFFFF) << count;
}

CArchive &CArchive::operator>>(QString &text)
{
    // A length comes in one of three forms; FF FFFE in front of it marks UTF-16.
    bool wide = false;
    quint32 length = Get<quint8>();
    if (length == 0xFF) {
        length = Get<quint16>();
        if (length == 0xFFFE) {
            wide = true;
            length = Get<quint8>();
            if (length == 0xFF)
                length = Get<quint16>();
        }
        // Serves both kinds of text. The length counts bytes for CP932 but 16-bit units for
        // UTF-16, hence the factor 2 below.
        if (length == 0xFFFF)
            length = Get<quint32>();
    }
    // A failed read leaves an empty text and not the former one.
    text.clear();
    if (!CanHold(length, wide ? 2 : 1))
        return *this;
    if (wide) {
        text.resize(length);
        Read(text.data(), qsizetype(length) * 2);
    } else {
        text = Cp932::decode({m_at, qsizetype(length)});
        m_at += length;
    }
    return *this;
}

CArchive &CArchive::operator<<(const QString &text)
{
    // 254 bytes take the short form, and 300 give FF and then 300 in 16 bits. 0xFFFE must take the
    // 32-bit form, as the reader would take it for the UTF-16 mark.
    const auto writeLength = [this](quint32 length) {
        if (length < 0xFF)
            *this << quint8(length);
        else if (length < 0xFFFE)
            *this << quint8(0xFF) << quint16(length);
        else
            *this << quint8(0xFF) << quint16(0xFFFF) << length;
    };
    // CP932 is tried first; UTF-16 is used only when a character would be lost.
    bool lost = false;
    const QByteArray bytes = Cp932::encode(text, &lost);
    if (lost) {
        *this << quint8(0xFF) << quint16(0xFFFE);
        writeLength(quint32(text.size()));
        Write(text.constData(), text.size() * 2);
    } else {
        writeLength(quint32(bytes.size()));
        WriteBytes(bytes);
    }
    return *this;
}

// A tag is 0 for no object, 0xFFFF for a new class, or a number from 1 on, with the high bit set
// for a class. The first object of a new class makes entries 1 (class) and 2 (object). The next of
// that class has tag 0x8001 and becomes entry 3, while tag 2 names the first object again.
std::unique_ptr<CObject> CArchive::ReadObject()
{
    quint32 tag = Get<quint16>();
    if (!ok() || tag == 0)
        return nullptr;
    QByteArray className;
    if (tag == 0xFFFF) {
        const auto schema = Get<quint16>();
        className = ReadBytes(Get<quint16>());
        if (schema != 0 || !ArchiveRegistry::Knows(className)) {
            FailDamaged();
            return nullptr;
        }
        m_entries.push_back({className, true, 0});
    } else {
        bool isClass = tag & 0x8000;
        quint32 index = tag & 0x7FFF;
        if (tag == maxShortIndex) {
            index = Get<quint32>();
            isClass = index & 0x80000000u;
            index &= 0x7FFFFFFFu;
        }
        // A number that is not given yet, or that names an object where a class is meant, can only
        // come from a damaged file.
        if (index == 0 || index > m_entries.size() || m_entries[index - 1].isClass != isClass) {
            FailDamaged();
            return nullptr;
        }
        if (!isClass)
            return ReadAgain(index);
        className = m_entries[index - 1].className;
    }
    // Entered before the record is read, because objects inside it take the numbers that follow.
    // The position is where ReadAgain starts.
    m_entries.push_back({className, false, Position()});
    return ReadRecord(className);
}

std::unique_ptr<CObject> CArchive::ReadRecord(const QByteArray &className)
{
    std::unique_ptr<CObject> object = ArchiveRegistry::Make(className);
    if (!object || ++m_depth > maxDepth) {
        FailDamaged();
        return nullptr;
    }
    object->Serialize(*this);
    --m_depth;
    return object;
}

// An object that the file names a second time: its record is read once more, as it was read then.
std::unique_ptr<CObject> CArchive::ReadAgain(quint32 index)
{
    // A repeated record may itself contain repeats, so the work can multiply; the count bounds it.
    // An object that names itself ends at maxDepth.
    if (++m_repeats > maxRepeats) {
        FailDamaged();
        return nullptr;
    }
    const qint64 back = Position();
    // With 9 entries and index 4, entries 5 to 9 are set aside, so that objects inside the record
    // get the numbers from 5 on as they did the first time. Afterwards the list is cut back to 4,
    // the old 5 to 9 return, and reading goes on at the old place. The caller gets an object of
    // its own, not a shared one.
    std::vector<Entry> later(m_entries.begin() + index, m_entries.end());
    m_entries.resize(index);
    Seek(m_entries[index - 1].start);
    std::unique_ptr<CObject> object = ReadRecord(m_entries[index - 1].className);
    m_entries.resize(index);
    m_entries.insert(m_entries.end(), later.begin(), later.end());
    Seek(back);
    return object;
}

void CArchive::WriteObject(CObject *object)
{
    if (!object) {
        *this << quint16(0);
        return;
    }
    const QByteArray className = object->ClassName();
    // Numbers start at 1, so 0 means that the class has not been written yet.
    const quint32 known = m_classes.value(className);
    if (!known) {
        *this << quint16(0xFFFF) << quint16(0) << quint16(className.size());
        WriteBytes(className);
        m_entries.push_back({className, true, 0});
        m_classes.insert(className, quint32(m_entries.size()));
    } else if (known < maxShortIndex) {
        *this << quint16(0x8000 | known);
    } else {
        *this << quint16(maxShortIndex) << quint32(0x80000000u | known);
    }
    // Objects are numbered too, although the writer never refers back to one: the reader counts
    // them, and later class numbers must agree.
    m_entries.push_back({className, false, 0});
    object->Serialize(*this);
}

void CArchive::Seek(qint64 position)
{
    // The position just behind the last byte is allowed; it means that nothing is left.
    if (position < 0 || position > m_data.size())
        FailDamaged();
    else
        m_at = m_data.constData() + position;
}

QByteArray Archived(const std::function<void(CArchive &)> &write, ArchiveContext *context)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive ar(&buffer);
    ar.SetContext(context);
    write(ar);
    // Close comes before the buffer is read, as it sends out what the archive still holds. A
    // failure gives an empty array, not a part of the data.
    return ar.Close() ? buffer.data() : QByteArray();
}
