/*
 * Makes paths for temporary files and ties the life of such a file to a shared object. FromBytes
 * writes a new file under a numbered name, Adopt takes one that is there, and the destructor
 * deletes either. Of the given name, only a plain extension reaches the path.
 */
#include "platform/TemporaryFile.h"

#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QFile>

#include <algorithm>
#include <atomic>

using namespace Qt::StringLiterals;

namespace {

// Names come from boards: only a plain extension goes into the path of a file here.
QString plainExtension(const QString &extension)
{
    // The first character is taken to be the dot, so extension must not be empty here. A single
    // blank in it drops the whole extension.
    const bool plain = extension.size() <= 16 && std::all_of(extension.begin() + 1, extension.end(), [](QChar c) {
                           return c.isLetterOrNumber() || c == u'_' || c == u'-';
                       });
    return plain ? extension : QString();
}

// Where the file that stands for name goes; empty for no name.
QString newPath(const QString &name, const QString &folder)
{
    if (name.isEmpty())
        return {};
    const QString path = GetTempFileNameWithExt(GetFileExtension(name));
    return folder.isEmpty() ? path : folder + u'/' + GetFileName(path);
}

} // namespace

QString GetTempFileNameWithExt(const QString &extension)
{
    // Atomic, so that threads asking at once get different names, such as tmp1.png and tmp2.png.
    static std::atomic<int> number = 0;
    return Folders::temporary() + "/tmp"_L1 + QString::number(++number) +
           (extension.isEmpty() ? QString() : plainExtension(extension));
}

CTemporaryFile::Ptr CTemporaryFile::FromBytes(const QString &name, const QByteArray &bytes, const QString &folder)
{
    const QString path = newPath(name, folder);
    if (path.isEmpty())
        return {};
    QFile file(path);
    // QFile buffers what it writes, so a full disk may show only at the flush.
    if (file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush())
        return Ptr(new CTemporaryFile(name, path));
    // A half-written file must not stay behind, since no object would delete it.
    file.remove();
    return {};
}

CTemporaryFile::Ptr CTemporaryFile::Adopt(const QString &source, const QString &path)
{
    return path.isEmpty() ? Ptr() : Ptr(new CTemporaryFile(source, path));
}

CTemporaryFile::~CTemporaryFile()
{
    DeleteFileForce(m_path);
}
