#pragma once

#include "platform/FileStamp.h"
#include "platform/Result.h"
#include "platform/TemporaryFile.h"

#include <QHash>

#include <functional>

// What a file held before something else was written to it.
class FormerFile
{
public:
    FormerFile() = default;
    static Result<FormerFile> Keep(const QString &path); // what it holds now

    const QString &Path() const { return m_path; }
    bool IsAsLeft() const { return m_left.Compare(m_path) == FileStamp::Now::Same; } // nobody else has been there
    void Leave() { m_left = FileStamp(m_path); }
    Result<> PutBack() const;

private:
    QString m_path;
    CTemporaryFile::Ptr m_content;
    FileStamp m_left;
};

// Linked files that changes of a board write to. They belong to it: closed without saving, it leaves them as they were
// when it was saved last. What another board was saved with stays.
class FilesBeside
{
public:
    Result<FormerFile> Write(const QString &path, const std::function<Result<>()> &write);
    Result<FormerFile> Exchange(const FormerFile &by)
    {
        return Write(by.Path(), [&] { return by.PutBack(); });
    }
    void TakeAsSaved() { m_saved.clear(); }
    Result<> BringBackSaved();
    void KeepForOthers(const QString &path); // one of them was saved with what the file holds now
    bool IsKeptForOthers(const QString &path) const { return m_kept.value(path).Compare(path) == FileStamp::Now::Same; }

private:
    QHash<QString, FormerFile> m_saved; // by path
    QHash<QString, FileStamp> m_kept;   // of all that were written
};
