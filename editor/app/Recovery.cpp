#include "editor/app/Recovery.h"

#include "editor/document/MultiDoc.h"
#include "platform/Folders.h"
#include "platform/Profile.h"

#include <QDir>
#include <QUuid>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

const QString section = u"Board"_s;

QString infoFile(const QString &copy)
{
    return copy + u".ini"_s;
}

QString backups()
{
    return Folders::user(u"backup"_s);
}

QString lockOf(const QString &run)
{
    return backups() + u"/%1.lock"_s.arg(run);
}

} // namespace

Recovery::Recovery() : m_run(QUuid::createUuid().toString(QUuid::Id128))
{
    QDir().mkpath(backups());
    m_lock = std::make_unique<QLockFile>(lockOf(m_run));
    m_lock->setStaleLockTime(0);
    m_lock->tryLock(0);
}

Recovery::~Recovery() = default;

Result<> Recovery::WriteBackups(const QList<CMultiDoc *> &boards)
{
    Result<> all;
    for (CMultiDoc *board : boards) {
        if (!board->IsModified()) { // all was taken back
            Forget(board);
            continue;
        }
        Written &copy = m_copies[board];
        if (copy.changes == board->GetChangeCount())
            continue;
        const QString folder = backups() + u'/' + m_run;
        QDir().mkpath(folder);
        if (copy.file.isEmpty())
            copy.file = folder + u"/%1.dmt"_s.arg(m_next++);
        const quint64 changes = board->GetChangeCount();
        if (const Result<> saved = board->SaveCopy(copy.file); !saved) {
            all = saved;
            continue;
        }
        copy.changes = changes;
        CProfile info;
        info.SetString(section, u"Title"_s, board->GetTitle());
        info.SetString(section, u"Path"_s, board->GetPathName());
        info.SetString(section, u"Stamp"_s, board->GetFileStamp().ToText());
        if (const Result<> saved = info.Save(infoFile(copy.file)); !saved)
            all = saved;
    }
    return all;
}

void Recovery::Forget(const CMultiDoc *board)
{
    if (const Written copy = m_copies.take(board); !copy.file.isEmpty())
        Remove({copy.file, {}, {}, {}});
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
    const QDir all(backups());
    for (const QString &run : all.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        // Only the system knows whether that program still runs: numbers of processes begin anew in containers.
        if (run == m_run || (QFile::exists(lockOf(run)) && !QLockFile(lockOf(run)).removeStaleLockFile()))
            continue;
        const QDir folder(all.filePath(run));
        for (const QString &name : folder.entryList({u"*.dmt"_s}, QDir::Files, QDir::Name)) {
            CProfile info;
            info.Load(infoFile(folder.filePath(name)));
            copies.append({folder.filePath(name), info.GetString(section, u"Title"_s, name),
                           info.GetString(section, u"Path"_s),
                           FileStamp::FromText(info.GetString(section, u"Stamp"_s))});
        }
        if (folder.isEmpty())
            all.rmdir(run);
    }
    return copies;
}

} // namespace editor
