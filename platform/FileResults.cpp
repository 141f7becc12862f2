/*
 * Keeps results as files in a cache folder, named by a hash of the source file's path, size and
 * time. KeyOf() gives the name under which Put() stores a result and Get() finds it. The first use
 * of an object's folder creates it and clears out old files, among them unfinished ones.
 */
#include "platform/FileResults.h"

#include "platform/Folders.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QTemporaryFile>

#include <filesystem>

using namespace Qt::StringLiterals;

QString FileResults::KeyOf(const QString &path, const QByteArray &how)
{
    const QFileInfo file(path);
    const QString state =
        u"%1|%2|%3|"_s.arg(file.absoluteFilePath()).arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
    return QString::fromLatin1(QCryptographicHash::hash(state.toUtf8() + how, QCryptographicHash::Sha1).toHex());
}

QString FileResults::Folder() const
{
    const QString folder = Folders::cache(m_name);
    // Once for each object; other threads wait here until the folder is ready.
    std::call_once(m_prepared, [&] {
        constexpr int days = 60;
        QDir().mkpath(folder);
        const QDateTime oldest = QDateTime::currentDateTime().addDays(-days);
        for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files))
            if (file.lastModified() < oldest)
                QFile::remove(file.filePath());
    });
    return folder;
}

QString FileResults::PathOf(const QString &key) const
{
    return Folder() + u'/' + key;
}

QByteArray FileResults::Get(const QString &key) const
{
    QFile file(PathOf(key));
    // ReadWrite alone would create an empty file for a result that is missing.
    if (!file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        return {};
    const QDateTime now = QDateTime::currentDateTime();
    // Marks the result as used for the clearing by age in Folder(). Within a week of the last mark
    // nothing is written.
    if (file.fileTime(QFileDevice::FileModificationTime).daysTo(now) > 7)
        file.setFileTime(now, QFileDevice::FileModificationTime);
    return file.readAll();
}

// Whole or not at all, for who asks meanwhile. Nobody waits for the disk: what a crash leaves behind is made again.
void FileResults::Put(const QString &key, const QByteArray &bytes) const
{
    // In the same folder, so that the rename below stays within one file system.
    QTemporaryFile file(PathOf(u"new-XXXXXX"_s));
    if (!file.open() || file.write(bytes) != bytes.size() || !file.flush())
        return;
    std::error_code error;
    // Replaces a result that another thread has stored meanwhile, which QFile::rename() would
    // refuse.
    std::filesystem::rename(file.fileName().toStdU16String(), PathOf(key).toStdU16String(), error);
    if (!error)
        file.setAutoRemove(false);
}
