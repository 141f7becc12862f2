#include "editor/app/Recovery.h"

#include "editor/document/MultiDoc.h"
#include "platform/Folders.h"
#include "platform/Profile.h"

#include <QCoreApplication>
#include <QLockFile>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

const QString section = u"Board"_s;

QString infoFile(const QString &copy)
{
    return copy + u".ini"_s;
}

QString lockFile()
{
    return Folders::user(u"backup/%1.lock"_s);
}

} // namespace

Recovery::Recovery()
{
    const qint64 pid = QCoreApplication::applicationPid();
    m_folder = Folders::user(u"backup/%1"_s.arg(pid));
    QDir().mkpath(Folders::user(u"backup"_s));
    // Held until the process ends, however it ends.
    static QLockFile lock(lockFile().arg(pid));
    lock.setStaleLockTime(0);
    lock.tryLock(0);
}

void Recovery::WriteBackups(const QList<CMultiDoc *> &boards)
{
    for (CMultiDoc *board : boards) {
        if (!board->IsModified())
            continue;
        QDir().mkpath(m_folder);
        QString &copy = m_copies[board];
        if (copy.isEmpty())
            copy = m_folder + u"/%1.dmt"_s.arg(m_next++);
        if (!board->SaveCopy(copy))
            continue;
        CProfile info;
        info.SetString(section, u"Title"_s, board->GetTitle());
        info.SetString(section, u"Path"_s, board->GetPathName());
        (void)info.Save(infoFile(copy));
    }
}

void Recovery::Forget(const CMultiDoc *board)
{
    if (const QString copy = m_copies.take(board); !copy.isEmpty())
        Remove({copy, {}, {}});
}

void Recovery::Remove(const Copy &copy)
{
    QFile::remove(copy.file);
    QFile::remove(infoFile(copy.file));
    QDir().rmdir(QFileInfo(copy.file).path()); // only when it was the last one
}

QList<Recovery::Copy> Recovery::LeftBehind() const
{
    QList<Copy> copies;
    const QDir all(Folders::user(u"backup"_s));
    for (const QString &run : all.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (all.filePath(run) == m_folder)
            continue;
        QLockFile lock(lockFile().arg(run));
        lock.setStaleLockTime(0);
        if (!lock.tryLock(0))
            continue; // that program still runs
        const QDir folder(all.filePath(run));
        for (const QString &name : folder.entryList({u"*.dmt"_s}, QDir::Files, QDir::Name)) {
            CProfile info;
            info.Load(infoFile(folder.filePath(name)));
            copies.append(
                {folder.filePath(name), info.GetString(section, u"Title"_s, name), info.GetString(section, u"Path"_s)});
        }
        if (folder.isEmpty())
            all.rmdir(run);
    }
    return copies;
}

} // namespace editor
