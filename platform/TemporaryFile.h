#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QString>

#include <memory>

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

private:
    CTemporaryFile(QString source, QString path) : m_source(std::move(source)), m_path(std::move(path)) {}
    QString m_source, m_path;
};
