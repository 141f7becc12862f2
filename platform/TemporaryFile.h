#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QMap>
#include <QString>

#include <memory>

class CArchive;

// A path for a new temporary file, in this run's own folder. extension has its dot.
QString GetTempFileNameWithExt(const QString &extension = {});

// Embedded data written out so that other code can open it by path. The file lives as long as its last user.
// Every maker gives null when the file cannot be written.
class CTemporaryFile
{
public:
    using Ptr = std::shared_ptr<CTemporaryFile>;
    // name tells the extension and becomes the source; folder: instead of this run's temporary one.
    static Ptr FromBytes(const QString &name, const QByteArray &bytes, const QString &folder = {});
    // Takes over a file that is there already, and deletes it in the end.
    static Ptr Adopt(const QString &source, const QString &path);
    ~CTemporaryFile();
    CTemporaryFile(const CTemporaryFile &) = delete;
    CTemporaryFile &operator=(const CTemporaryFile &) = delete;

    const QString &Path() const { return m_path; }
    const QString &Source() const { return m_source; } // the path or name that the file stands for
    bool MoveTo(const QString &newPath);

private:
    CTemporaryFile(QString source, QString path) : m_source(std::move(source)), m_path(std::move(path)) {}
    QString m_source, m_path;
};

// The temporary files of a board by the paths they stand for; boards store them with their content.
class CTemporaryFileTable
{
public:
    bool Register(const CTemporaryFile::Ptr &file); // takes the place of an earlier one of the same source
    CTemporaryFile::Ptr Lookup(const QString &source) const { return m_files.value(source); }
    bool Remove(const QString &source) { return m_files.remove(source) > 0; }
    void ReleaseAll() { m_files.clear(); }
    void Serialize(CArchive &ar);

private:
    QMap<QString, CTemporaryFile::Ptr> m_files;
};
