/*
 * Reads and writes whole files, so that a caller gets everything or an error. New content goes
 * into a QSaveFile beside the target; CommitFile first gives it the target's access rights, then
 * flushes it and lets it take the target's place. When writing fails, WriteFailure turns the
 * system's error into DiskFull or CannotWrite.
 */
#include "platform/WriteFile.h"

#include "platform/Paths.h"

#include <QFileInfo>
#include <QSaveFile>

#include <algorithm>
#include <cerrno>
#include <iterator>
#ifdef Q_OS_WIN
#include <qt_windows.h>
#else
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>
#endif

namespace {

#ifdef Q_OS_WIN
constexpr int noRoom[] = {ERROR_DISK_FULL, ERROR_HANDLE_DISK_FULL, ERROR_DISK_QUOTA_EXCEEDED, ENOSPC, EFBIG};
#else
constexpr int noRoom[] = {ENOSPC, EDQUOT, EFBIG};
#endif

} // namespace

Result<QByteArray> ReadFile(const QString &path, qint64 most)
{
    QFile file(path);
    if (!OpenToRead(file))
        return file.exists() ? ErrorCode::CannotOpen : ErrorCode::NoSuchFile;
    if (file.size() > most)
        return ErrorCode::Memory;
    QByteArray bytes = file.readAll();
    // readAll() also returns what it got before an error, so only this test keeps a part from
    // passing as the whole.
    if (file.error() != QFileDevice::NoError)
        return ErrorCode::CannotOpen;
    return bytes;
}

Result<> WriteFile(const QString &path, const Result<QByteArray> &bytes)
{
    // Returns before the target is touched.
    if (!bytes)
        return bytes.error();
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(*bytes) != bytes->size())
        return WriteFailure(file);
    return CommitFile(file);
}

Result<> CommitFile(QSaveFile &file)
{
    // Must come before commit(): until then the name still leads to the old file, and the new one
    // still has an open handle.
    KeepAccess(file, file.fileName());
    return file.flush() && file.commit() ? Result<>() : WriteFailure(file);
}

void KeepAccess(QFileDevice &finished, const QString &target)
{
#ifdef Q_OS_WIN
    if (QFileInfo::exists(target))
        finished.setPermissions(QFileInfo(target).permissions());
#else
    const QByteArray path = QFile::encodeName(target);
    const int file = finished.handle();
    struct stat before;
    // A target that does not exist yet leaves nothing to keep.
    if (file < 0 || ::stat(path.constData(), &before) != 0)
        return;
    if (::fchown(file, before.st_uid, before.st_gid) != 0) // only administrators give files away
        (void)!::fchown(file, uid_t(-1), before.st_gid);
    (void)!::fchmod(file, before.st_mode & 0777);
    constexpr auto others = "system.posix_acl_access"; // the system's list of further users and groups
    // Linux allows 65536 bytes for one attribute, so the list fits.
    QByteArray list(1 << 16, Qt::Uninitialized);
    if (const ssize_t size = ::getxattr(path.constData(), others, list.data(), size_t(list.size())); size > 0)
        (void)!::fsetxattr(file, others, list.constData(), size_t(size), 0);
    else
        (void)!::fremovexattr(file, others); // what the folder hands on
#endif
}

// A device keeps the words of the system's error, not its number. Where a file took a part of what was to be written,
// only the next try tells why.
Error WriteFailure(QIODevice &device)
{
    const auto isFull = [&device] {
        return std::any_of(std::begin(noRoom), std::end(noRoom),
                           [&device](int error) { return device.errorString() == qt_error_string(error); });
    };
    if (auto *file = qobject_cast<QFileDevice *>(&device); file && file->isWritable() && !isFull()) {
        // The zeros spoil the content, so the file must not be committed afterwards; flushing
        // makes the system answer at once.
        file->write(QByteArray(1 << 16, '\0'));
        file->flush();
    }
    return {isFull() ? ErrorCode::DiskFull : ErrorCode::CannotWrite, device.errorString()};
}

Error WriteFailure(int systemError)
{
    const bool full = std::find(std::begin(noRoom), std::end(noRoom), systemError) != std::end(noRoom);
    return {full ? ErrorCode::DiskFull : ErrorCode::CannotWrite, qt_error_string(systemError)};
}
