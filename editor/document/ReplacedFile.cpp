/*
 * Swaps the content of a file with a kept copy, so that a command on it can be undone and redone.
 * Replace and Exchange both go through Put, which saves the present content before it overwrites
 * the file.
 */
#include "editor/document/ReplacedFile.h"

#include "platform/Paths.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

namespace {

// Pictures that show a file read it anew when its time differs.
void copyTime(const QString &from, const QString &to)
{
    QFile file(to);
    if (file.open(QIODevice::ReadWrite))
        file.setFileTime(QFileInfo(from).lastModified(), QFileDevice::FileModificationTime);
}

} // namespace

Result<ReplacedFile::Ptr> ReplacedFile::Replace(const QString &path, const QString &by)
{
    Ptr file(new ReplacedFile(path));
    if (const Result<> put = file->Put(by); !put)
        return put.error();
    return file;
}

Result<> ReplacedFile::Exchange()
{
    // Holds the old copy during Put, which puts a new one into m_kept.
    const CTemporaryFile::Ptr kept = m_kept;
    const Result<> put = Put(kept->Path());
    if (put) {
        copyTime(kept->Path(), m_path);
        // Stamped again, because setting the time has outdated the stamp from Put.
        m_left = FileStamp(m_path);
    }
    return put;
}

Result<> ReplacedFile::Put(const QString &content)
{
    CTemporaryFile::Ptr before = CTemporaryFile::Adopt(m_path, GetTempFileNameWithExt(GetFileExtension(m_path)));
    Result<> done = CopyFileOrFail(m_path, before->Path());
    if (!done)
        return done;
    // The copy carries the original time, from which Exchange restores it.
    copyTime(m_path, before->Path());
    done = CopyFileOrFail(content, m_path);
    // After a failed copy m_kept and m_left stay as they were.
    if (done) {
        m_kept = std::move(before);
        m_left = FileStamp(m_path);
    }
    return done;
}
