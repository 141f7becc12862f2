#include "platform/Folders.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QLockFile>
#include <QStandardPaths>
#include <QUuid>

#include <filesystem>
#include <memory>
#include <mutex>
#ifndef Q_OS_WIN
#include <unistd.h>
#endif

namespace {

QString below(const QString &folder, const QString &name)
{
    return name.isEmpty() ? folder : folder + u'/' + name;
}

QString writable(const char *variable, QStandardPaths::StandardLocation standard, const QString &name)
{
    const QString own = qEnvironmentVariable(variable);
    const QString folder = own.isEmpty() ? QStandardPaths::writableLocation(standard) + QStringLiteral("/tavlo") : own;
    QDir().mkpath(folder);
    return below(folder, name);
}

// Whether the folder is the user's own and closed to others, so that nobody else can have put anything into it.
bool makeOwn(const QString &folder)
{
    constexpr auto owner = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;
    QDir().mkdir(folder, owner);
    const QFileInfo made(folder);
#ifdef Q_OS_WIN
    return made.isDir();
#else
    return made.isDir() && !made.isSymLink() && made.ownerId() == ::geteuid() && QFile::setPermissions(folder, owner);
#endif
}

// The folder of this run, held by a lock file beside it, so that others can tell it from a crashed run's.
class RunFolder
{
public:
    ~RunFolder() { Leave(); }

    QString Path()
    {
        const std::lock_guard guard(m_mutex);
        if (m_lock && QFileInfo(m_path).isDir()) // whoever clears the caches may take it away
            return m_path;
        Leave();
        // Some homes are full or belong to somebody else. The other place often lies in memory: too small for films.
        if (!MakeIn(Folders::cache()) && !MakeIn(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation)))
            m_path = Folders::cache(QStringLiteral("runs/none")); // whoever writes there is told why he cannot
        return m_path;
    }

private:
    bool MakeIn(const QString &place)
    {
        const QDir runs(place + QStringLiteral("/runs"));
        if (place.isEmpty() || !makeOwn(runs.path()))
            return false;
        for (const QString &name : runs.entryList(QDir::Dirs | QDir::NoSymLinks | QDir::NoDotAndDotDot)) {
            QLockFile other(LockOf(runs.filePath(name)));
            other.setStaleLockTime(0);
            if (other.tryLock(0))
                RemoveFolder(runs.filePath(name));
        }
        m_path = runs.filePath(QUuid::createUuid().toString(QUuid::Id128));
        m_lock = std::make_unique<QLockFile>(LockOf(m_path));
        m_lock->setStaleLockTime(0);
        if (m_lock->tryLock(0) && QDir().mkdir(m_path))
            return true;
        m_lock.reset();
        return false;
    }
    void Leave()
    {
        if (m_lock)
            RemoveFolder(m_path);
        m_lock.reset();
    }
    static QString LockOf(const QString &folder) { return folder + QStringLiteral(".lock"); }

    std::mutex m_mutex;
    QString m_path;
    std::unique_ptr<QLockFile> m_lock;
};

} // namespace

QString Folders::data(const QString &name)
{
    const QString own = qEnvironmentVariable("TAVLO_DATA_DIR");
    static const QString installed = QDir::cleanPath(QCoreApplication::applicationDirPath() +
                                                     QStringLiteral("/../share/tavlo"));
    return below(own.isEmpty() ? installed : own, name);
}

QString Folders::user(const QString &name)
{
    return writable("TAVLO_USER_DIR", QStandardPaths::GenericConfigLocation, name);
}

QString Folders::cache(const QString &name)
{
    return writable("TAVLO_CACHE_DIR", QStandardPaths::GenericCacheLocation, name);
}

QString Folders::temporary()
{
    static RunFolder folder;
    return folder.Path();
}

QString Folders::documents()
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

QString Folders::pictures()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    return QFileInfo(folder).isDir() ? folder : documents();
}

void RemoveFolder(const QString &path)
{
    std::error_code left; // what cannot go stays, as a file in use does
    std::filesystem::remove_all(QFileInfo(path).filesystemFilePath(), left);
}
