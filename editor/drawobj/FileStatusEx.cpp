/*
 * Takes down a file's times, size and path, and later tells whether the file is still the same by
 * filling a second record from the disk and comparing the two.
 */
#include "editor/drawobj/FileStatusEx.h"

#include "platform/Archive.h"
#include "platform/Paths.h"

#include <QDateTime>
#include <QFileInfo>

namespace {

qint32 seconds(const QDateTime &time)
{
    // Not every file system knows a creation time; an unknown time is stored as 0.
    return time.isValid() ? qint32(time.toSecsSinceEpoch()) : 0;
}

} // namespace

bool CFileStatusEx::SetFromFile(const QString &file)
{
    const QFileInfo info(file);
    if (file.isEmpty() || !info.isFile())
        return false;
    creationTime = seconds(info.birthTime());
    modificationTime = seconds(info.lastModified());
    accessTime = seconds(info.lastRead());
    size = qint32(info.size());
    attribute = info.isWritable() ? 0 : 1;
    path = info.absoluteFilePath();
    return true;
}

bool CFileStatusEx::IsSameFile(const QString &file) const
{
    CFileStatusEx now;
    // Folder, letter case and the other times do not count, so a moved file can still match.
    return now.SetFromFile(file) && GetFileName(now.path).compare(GetFileName(path), Qt::CaseInsensitive) == 0 &&
           now.modificationTime == modificationTime && now.size == size;
}

void CFileStatusEx::Serialize(CArchive &ar)
{
    ar.Field<qint32>(creationTime).Field<qint32>(modificationTime).Field<qint32>(accessTime).Field<qint32>(size);
    ar.Field<quint16>(attribute).Field(path);
}
