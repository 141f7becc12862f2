#pragma once

#include "platform/FileStamp.h"
#include "platform/Result.h"
#include "platform/TemporaryFile.h"

#include <memory>

// A file beside the board whose content a command has replaced. The undo step of that command keeps it and brings the
// old content back with its time; redo brings the new one.
class ReplacedFile
{
public:
    using Ptr = std::shared_ptr<ReplacedFile>;
    static Result<Ptr> Replace(const QString &path, const QString &by);

    const QString &Path() const { return m_path; }
    bool IsAsLeft() const { return m_left.Compare(m_path) == FileStamp::Now::Same; } // nobody else has been there
    Result<> Exchange(); // the content that is kept and that of the file change places

private:
    explicit ReplacedFile(QString path) : m_path(std::move(path)) {}
    Result<> Put(const QString &content);

    QString m_path;
    CTemporaryFile::Ptr m_kept;
    FileStamp m_left;
};
