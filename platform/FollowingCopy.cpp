/*
 * Lets SQLite work on a copy of a database while it is still being copied. Begin() reserves the
 * target, brings the first piece and enters the shared State in a registry by path;
 * FollowingCopyAccess() then names a VFS whose files find that State. Reads of a missing piece go
 * to the source, and a write brings its piece first. CopyRest() fetches the rest in order, and
 * WriteToDisk() belongs after it. Until the copy is on disk and its FollowingCopy is gone, the log
 * is kept from going into the file.
 */
#include "platform/FollowingCopy.h"

#include "platform/WriteFile.h"

#include <QFile>
#include <QFileInfo>
#include <QHash>
#include <QTemporaryFile>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <mutex>
#include <new>
#include <sqlite3.h>
#include <vector>
#ifdef Q_OS_LINUX
#include <fcntl.h>
#include <unistd.h>
#endif

using namespace Qt::StringLiterals;

namespace {

// So a page never crosses two pieces, and Has() for its offset answers for the whole page. The
// largest page of SQLite, 65536 bytes, fits in 16 times.
constexpr qint64 pieceSize = 1 << 20; // a multiple of every page size
constexpr char accessName[] = "following";

std::mutex registryMutex;
// The pointers are weak, so that an entry does not keep a finished copy and its files open.
QHash<QString, std::weak_ptr<FollowingCopy::State>> &registry()
{
    static QHash<QString, std::weak_ptr<FollowingCopy::State>> copies;
    return copies;
}

std::shared_ptr<FollowingCopy::State> find(const QString &path)
{
    const std::lock_guard lock(registryMutex);
    return registry().isEmpty() ? nullptr : registry().value(QFileInfo(path).canonicalFilePath()).lock();
}

void enter(const std::shared_ptr<FollowingCopy::State> &copy, const QString &path)
{
    const std::lock_guard lock(registryMutex);
    registry().removeIf([](const auto &entry) { return entry.value().expired(); });
    // The canonical path of a missing file is empty, so the target must exist by now.
    registry().insert(QFileInfo(path).canonicalFilePath(), copy);
}

// A file of that size, which nothing that is written later can find too small a disk for.
Result<> reserve(QFile &file, qint64 size)
{
    // Unbuffered, so that a piece is in the file, where the engine's own handle sees it, before it
    // is marked as there.
    if (!file.open(QIODevice::ReadWrite | QIODevice::Truncate | QIODevice::Unbuffered) || !file.resize(size))
        return WriteFailure(file);
#ifdef Q_OS_LINUX
    if (::fallocate(file.handle(), 0, 0, size) != 0 && errno != EOPNOTSUPP && errno != ENOSYS)
        return WriteFailure(errno);
#endif
    return {};
}

} // namespace

struct FollowingCopy::State
{
    // Both stay open as long as any connection: to close a file gives up all locks that the process has on it.
    QFile source, target;
    // Must be declared before there, whose length is computed from it: 2.5 MiB make 3 pieces.
    qint64 size = 0;
    std::mutex reading, writing;
    std::vector<std::atomic<bool>> there;
    std::atomic<size_t> next = 0; // for CopyRest()
    std::atomic<bool> whole = false, onDisk = false, stopped = false, logMayEnd = false;

    State(const QString &from, const QString &to)
        : source(from), target(to), size(QFileInfo(from).size()), there(size_t((size + pieceSize - 1) / pieceSize))
    {}

    // Needs no lock. Past the last piece the source has nothing to give, so the target is used:
    // with 3 pieces, an offset of 3 MiB is piece 3 and counts as there.
    bool Has(qint64 offset) const
    {
        const size_t piece = size_t(offset / pieceSize);
        return whole || piece >= there.size() || there[piece];
    }

    Result<QByteArray> ReadSource(qint64 offset, qint64 bytes)
    {
        const std::lock_guard lock(reading);
        if (!source.isOpen() && !source.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
            return Error(ErrorCode::CannotOpen, source.errorString());
        QByteArray piece;
        if (source.seek(offset))
            piece = source.read(bytes);
        if (piece.size() == std::min(bytes, size - offset))
            return piece;
        const Error error = Error(ErrorCode::CannotOpen, source.errorString());
        source.close(); // its drive may come back
        return error;
    }

    Result<> Bring(qint64 offset)
    {
        const std::lock_guard lock(writing);
        // Asked again under the lock: while this call waited, another may have brought the piece
        // and the engine changed it. Bringing it twice would put old bytes over new ones.
        if (Has(offset))
            return {};
        // Offset 1500000 lies in piece 1, which begins at 1048576.
        const qint64 begin = offset / pieceSize * pieceSize;
        const Result<QByteArray> piece = ReadSource(begin, pieceSize);
        if (!piece)
            return piece.error();
        if (!target.seek(begin) || target.write(*piece) != piece->size())
            return WriteFailure(target);
        // Comes last, since readers go to the target as soon as they see it.
        there[size_t(offset / pieceSize)] = true;
        return {};
    }
};

namespace {

// One open copy, as the engine sees it. The engine's own file, which does all but reading and the first write, lies
// behind it.
struct OpenCopy
{
    sqlite3_file head;
    std::shared_ptr<FollowingCopy::State> state;

    sqlite3_file *Own() { return reinterpret_cast<sqlite3_file *>(this + 1); }
    static OpenCopy &Of(sqlite3_file *file) { return *reinterpret_cast<OpenCopy *>(file); }
};

// Calls the same method of the engine's own file, with that file in place of the OpenCopy.
template <auto Method, class... Arguments>
auto passOn(sqlite3_file *file, Arguments... arguments)
{
    sqlite3_file *own = OpenCopy::Of(file).Own();
    return (own->pMethods->*Method)(own, arguments...);
}

int closeCopy(sqlite3_file *file)
{
    const int result = passOn<&sqlite3_io_methods::xClose>(file);
    // The engine frees the memory without running a destructor. Its own file is closed first,
    // since the State may end here and close its files too.
    OpenCopy::Of(file).state.~shared_ptr();
    return result;
}

int readCopy(sqlite3_file *file, void *bytes, int count, sqlite3_int64 offset)
{
    FollowingCopy::State &state = *OpenCopy::Of(file).state;
    if (state.Has(offset))
        return passOn<&sqlite3_io_methods::xRead>(file, bytes, count, offset);
    const Result<QByteArray> read = state.ReadSource(offset, count);
    if (!read) // unless it has arrived just now
        return state.Has(offset) ? passOn<&sqlite3_io_methods::xRead>(file, bytes, count, offset) : SQLITE_IOERR_READ;
    std::memcpy(bytes, read->constData(), size_t(read->size()));
    if (read->size() == count)
        return SQLITE_OK;
    // SQLite expects the missing rest of a short read to be zeros.
    std::memset(static_cast<char *>(bytes) + read->size(), 0, size_t(count - read->size()));
    return SQLITE_IOERR_SHORT_READ;
}

int writeCopy(sqlite3_file *file, const void *bytes, int count, sqlite3_int64 offset)
{
    FollowingCopy::State &state = *OpenCopy::Of(file).state;
    // A page is smaller than a piece. Written alone, it would be overwritten when its piece came
    // from the source later.
    if (!state.Has(offset) && !state.Bring(offset))
        return SQLITE_IOERR_WRITE;
    return passOn<&sqlite3_io_methods::xWrite>(file, bytes, count, offset);
}

// Before the log goes into the file, it asks for this lock.
int lockCopy(sqlite3_file *file, int offset, int count, int flags)
{
    constexpr int endOfLog = 1;
    // Refuses to take this one lock, but not to release it, nor to take a longer range that begins
    // with it.
    if (offset == endOfLog && count == 1 && (flags & SQLITE_SHM_LOCK) && !OpenCopy::Of(file).state->logMayEnd)
        return SQLITE_BUSY;
    return passOn<&sqlite3_io_methods::xShmLock>(file, offset, count, flags);
}

const sqlite3_io_methods methods = {
    2, // without mapped memory, which would go past readCopy()
    closeCopy,
    readCopy,
    writeCopy,
    passOn<&sqlite3_io_methods::xTruncate>,
    passOn<&sqlite3_io_methods::xSync>,
    passOn<&sqlite3_io_methods::xFileSize>,
    passOn<&sqlite3_io_methods::xLock>,
    passOn<&sqlite3_io_methods::xUnlock>,
    passOn<&sqlite3_io_methods::xCheckReservedLock>,
    passOn<&sqlite3_io_methods::xFileControl>,
    passOn<&sqlite3_io_methods::xSectorSize>,
    passOn<&sqlite3_io_methods::xDeviceCharacteristics>,
    passOn<&sqlite3_io_methods::xShmMap>,
    lockCopy,
    passOn<&sqlite3_io_methods::xShmBarrier>,
    passOn<&sqlite3_io_methods::xShmUnmap>,
    nullptr,
    nullptr,
};

int openCopy(sqlite3_vfs *access, const char *name, sqlite3_file *file, int flags, int *openedWith)
{
    auto *system = static_cast<sqlite3_vfs *>(access->pAppData);
    const auto state = flags & SQLITE_OPEN_MAIN_DB ? find(QString::fromUtf8(name)) : nullptr;
    if (!state)
        return system->xOpen(system, name, file, flags, openedWith);
    // The head has no methods until the open succeeds, so the engine does not close a failed one;
    // the state is then let go by hand below.
    auto *copy = new (file) OpenCopy{{nullptr}, state};
    const int result = system->xOpen(system, name, copy->Own(), flags, openedWith);
    if (result == SQLITE_OK)
        copy->head.pMethods = &methods;
    else
        copy->state.~shared_ptr();
    return result;
}

} // namespace

FollowingCopy::FollowingCopy(std::shared_ptr<State> state) : m_state(std::move(state)) {}

FollowingCopy::~FollowingCopy()
{
    // A copy that did not reach the disk keeps its log out of the file, also for connections that
    // are still open.
    m_state->logMayEnd = bool(m_state->onDisk);
}

Result<std::unique_ptr<FollowingCopy>> FollowingCopy::Begin(const QString &source, const QString &target)
{
    if (!HasSharedMemory(target))
        return ErrorCode::NotSupported;
    const auto state = std::make_shared<State>(source, target);
    Result<> begun = reserve(state->target, state->size);
    if (begun)
        begun = state->Bring(0);
    if (!begun) {
        state->target.remove();
        return begun.error();
    }
    enter(state, target);
    return std::unique_ptr<FollowingCopy>(new FollowingCopy(state));
}

Result<> FollowingCopy::CopyRest()
{
    // The counter moves on after a success, so another call resumes at the piece that failed.
    // Bring() passes over pieces that a write has already brought.
    for (; m_state->next < m_state->there.size(); ++m_state->next) {
        if (m_state->stopped)
            return ErrorCode::Cancelled;
        if (const Result<> brought = m_state->Bring(qint64(m_state->next) * pieceSize); !brought)
            return brought;
    }
    // Set before the source closes, so that new reads go to the target and do not open the source
    // again.
    m_state->whole = true;
    const std::lock_guard lock(m_state->reading);
    m_state->source.close();
    return {};
}

int FollowingCopy::Percent() const
{
    return int(m_state->next * 100 / std::max<size_t>(1, m_state->there.size()));
}

bool FollowingCopy::IsWhole() const
{
    return m_state->whole;
}

// By parts, since nothing can stop the system while it writes one.
Result<> FollowingCopy::WriteToDisk()
{
#ifdef Q_OS_LINUX
    constexpr qint64 part = 8 * pieceSize;
    constexpr int andWait = SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    const int file = m_state->target.handle();
    for (qint64 offset = 0; offset < m_state->size && !m_state->stopped; offset += part)
        (void)::sync_file_range(file, offset, part, andWait); // fdatasync() tells of failures
    if (!m_state->stopped && ::fdatasync(file) != 0)
        return WriteFailure(errno);
#endif
    if (m_state->stopped)
        return ErrorCode::Cancelled;
    m_state->onDisk = true;
    return {};
}

void FollowingCopy::Stop()
{
    m_state->stopped = true;
}

bool FollowingCopy::IsStopped() const
{
    return m_state->stopped;
}

Result<> FollowingCopy::Restore(const QString &source, const QString &target)
{
    QFile from(source), to(target);
    if (!from.open(QIODevice::ReadOnly))
        return Error(ErrorCode::CannotOpen, from.errorString());
    if (!to.open(QIODevice::ReadWrite) || !to.resize(from.size()))
        return WriteFailure(to);
    while (!from.atEnd()) {
        const bool first = from.pos() == 0;
        QByteArray piece = from.read(pieceSize);
        // Nothing read before the end means a failure; without this the loop would not end.
        if (piece.isEmpty())
            return Error(ErrorCode::CannotOpen, from.errorString());
        constexpr qsizetype formats = 18; // in the file's head: for those who write and who read
        constexpr char withLog = 2;
        // Bytes 18 and 19 exist from a size of 20 on. With 2 in both, SQLite opens the file in its
        // log mode, whatever the source had.
        if (first && piece.size() > formats + 1)
            piece[formats] = piece[formats + 1] = withLog;
        if (to.write(piece) != piece.size())
            return WriteFailure(to);
    }
    return to.flush() ? Result<>() : WriteFailure(to);
}

bool HasSharedMemory(const QString &path)
{
    QTemporaryFile memory(path + u".XXXXXX"_s);
    // The engine shares the index of its log through a mapped file beside the database. A byte
    // must exist before it can be mapped.
    return memory.open() && memory.resize(1) && memory.map(0, 1);
}

const char *FollowingCopyAccess(const QString &path)
{
    const auto state = find(path);
    if (!state)
        return nullptr;
    static const bool known = [] {
        static sqlite3_vfs access = *sqlite3_vfs_find(nullptr);
        access.pAppData = sqlite3_vfs_find(nullptr);
        access.pNext = nullptr;
        access.zName = accessName;
        // Makes room for the OpenCopy in front of the engine's own file.
        access.szOsFile += int(sizeof(OpenCopy));
        access.xOpen = openCopy;
        return sqlite3_vfs_register(&access, 0) == SQLITE_OK;
    }();
    return known ? accessName : nullptr;
}
