#include "platform/Folders.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QLockFile>
#include <QStandardPaths>

#include <memory>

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

// The folder of one run, held by a lock file beside it, so that others can tell it from a crashed run's.
struct RunFolder
{
    QString path;
    std::unique_ptr<QLockFile> lock;

    RunFolder()
    {
        const QDir all(QDir::tempPath() + QStringLiteral("/tavlo-") + qEnvironmentVariable("USER", "user"));
        all.mkpath(QStringLiteral("."));
        QFile::setPermissions(all.path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        for (const QString &name : all.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            QLockFile other(all.filePath(name + QStringLiteral(".lock")));
            other.setStaleLockTime(0);
            if (other.tryLock(0)) {
                QDir(all.filePath(name)).removeRecursively();
                other.unlock();
            }
        }
        for (int i = 1;; ++i) {
            const QString name = QStringLiteral("%1-%2").arg(QCoreApplication::applicationPid()).arg(i);
            lock = std::make_unique<QLockFile>(all.filePath(name + QStringLiteral(".lock")));
            lock->setStaleLockTime(0);
            if (lock->tryLock(0) && (all.mkdir(name) || i > 100)) {
                path = all.filePath(name);
                return;
            }
        }
    }
    ~RunFolder() { QDir(path).removeRecursively(); }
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
    static const RunFolder folder;
    return folder.path;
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
