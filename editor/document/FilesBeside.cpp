/*
 * Writes to files that a board links to in such a way that their former content can be brought
 * back. Write keeps the content first, then lets the caller write, then stamps the file, and a
 * later call compares that stamp to see whether somebody else has written since.
 */
#include "editor/document/FilesBeside.h"

#include "platform/Paths.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

namespace {

// Pictures that show a file read it anew when its time differs.
Result<> copyWithTime(const QString &from, const QString &to)
{
    const Result<> copied = CopyFileOrFail(from, to);
    if (QFile file(to); copied && file.open(QIODevice::ReadWrite))
        file.setFileTime(QFileInfo(from).lastModified(), QFileDevice::FileModificationTime);
    return copied;
}

} // namespace

Result<FormerFile> FormerFile::Keep(const QString &path)
{
    FormerFile kept;
    kept.m_path = path;
    if (!QFileInfo(path).isFile())
        return kept;
    kept.m_content = CTemporaryFile::Adopt(path, GetTempFileNameWithExt(GetFileExtension(path)));
    const Result<> copied = copyWithTime(path, kept.m_content->Path());
    return copied ? Result(kept) : copied.error();
}

Result<> FormerFile::PutBack() const
{
    return m_content ? copyWithTime(m_content->Path(), m_path) : Result<>();
}

Result<FormerFile> FilesBeside::Write(const QString &path, const std::function<Result<>()> &write)
{
    Result<FormerFile> before = FormerFile::Keep(path);
    if (!before)
        return before;
    // Content A overwritten by B and then C is still remembered as A. If another program wrote D
    // after B, D is remembered instead, so that its work is not lost.
    const auto known = m_saved.constFind(path);
    FormerFile saved = known != m_saved.cend() && known->IsAsLeft() ? *known : *before;
    if (const Result<> written = write(); !written)
        return written.error();
    before->Leave();
    saved.Leave();
    m_saved.insert(path, saved);
    if (!m_kept.contains(path))
        m_kept.insert(path, {});
    return before;
}

void FilesBeside::KeepForOthers(const QString &path)
{
    m_saved.remove(path);
    if (const auto kept = m_kept.find(path); kept != m_kept.end())
        *kept = FileStamp(path);
}

Result<> FilesBeside::BringBackSaved()
{
    Result<> all;
    // The list is emptied before the loop, so a second call finds nothing to do. Files changed by
    // others in the meantime are left alone.
    for (const FormerFile &file : std::exchange(m_saved, {}))
        if (const Result<> done = file.IsAsLeft() ? file.PutBack() : Result<>(); !done)
            all = Error(done.error().code, done.error().text + u'\n' + file.Path());
    return all;
}
