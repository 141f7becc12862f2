/*
 * Keeps copies of modified boards in a folder per run, each with an .ini file that holds title,
 * path and file stamp. WhatToWrite() picks the boards that need a copy, writeCopy() writes them,
 * either at once or in a worker, and Finish() records the outcome in m_copies. A lock file beside
 * the folder shows other runs that this one is alive; LeftBehind() gathers the copies of runs
 * whose lock is gone or stale.
 */
#include "editor/app/Recovery.h"

#include "editor/document/MultiDoc.h"
#include "platform/Folders.h"
#include "platform/Profile.h"

#include <QDir>
#include <QUuid>
#include <QtConcurrent>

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

Result<> writeCopy(const CMultiDoc &board, const QString &file)
{
    QDir().mkpath(QFileInfo(file).path());
    if (const Result<> saved = board.SaveCopy(file); !saved)
        return saved;
    CProfile info;
    info.SetString(section, u"Title"_s, board.GetTitle());
    info.SetString(section, u"Path"_s, board.GetPathName());
    info.SetString(section, u"Stamp"_s, board.GetFileStamp().ToText());
    return info.Save(infoFile(file));
}

} // namespace

Recovery::Recovery() : m_run(QUuid::createUuid().toString(QUuid::Id128))
{
    // The folder must exist before a lock file can be created in it.
    QDir().mkpath(backups());
    m_lock = std::make_unique<QLockFile>(lockOf(m_run));
    // With 0 the lock never counts as stale through its age, however long the program runs.
    m_lock->setStaleLockTime(0);
    m_lock->tryLock(0);
    QObject::connect(&m_worker, &QFutureWatcherBase::finished, &m_worker, [this] { FinishBeside(); });
}

Recovery::~Recovery()
{
    // Disconnected first, so that the finished signal cannot call FinishBeside() on an object that
    // is going. The last round is then booked here, without telling the callback.
    m_worker.disconnect();
    m_worker.waitForFinished();
    (void)Finish(std::move(m_beside));
}

std::vector<Recovery::Job> Recovery::WhatToWrite(const QList<CMultiDoc *> &boards)
{
    std::vector<Job> jobs;
    for (const CMultiDoc *board : boards) {
        if (!board->IsModified()) { // all was taken back
            Forget(board);
            continue;
        }
        // Makes the entry if there is none. The name is given once and then kept, such as
        // <run>/1.dmt for the first board, so later rounds replace the same copy.
        Written &copy = m_copies[board];
        if (copy.file.isEmpty())
            copy.file = backups() + u"/%1/%2.dmt"_s.arg(m_run).arg(m_next++);
        if (copy.changes != board->GetChangeCount())
            jobs.push_back({board, copy.file, board->GetChangeCount(), nullptr});
    }
    return jobs;
}

// Books the count taken when the job was made, not the present one: if it was 7 then and is 9 now,
// the next round writes again. After a failure the old count stays, so the board is tried again.
Result<> Recovery::Finish(std::vector<Job> jobs)
{
    Result<> all;
    for (const Job &job : jobs) {
        const auto copy = m_copies.find(job.board);
        if (copy == m_copies.end() || copy->file != job.file) // saved or closed meanwhile
            Remove({job.file, {}, {}, {}});
        else if (job.written)
            copy->changes = job.changes;
        else
            all = job.written;
    }
    return all;
}

Result<> Recovery::WriteBackups(const QList<CMultiDoc *> &boards)
{
    m_worker.waitForFinished(); // else an older copy may come last
    std::vector<Job> jobs = WhatToWrite(boards);
    for (Job &job : jobs)
        job.written = writeCopy(*job.board, job.file);
    return Finish(std::move(jobs));
}

bool Recovery::WriteBeside(const QList<CMultiDoc *> &boards, std::function<void(const Result<> &)> written)
{
    // Not empty from the start of a round until FinishBeside() has run; until then the worker may
    // be using these jobs.
    if (!m_beside.empty())
        return false;
    m_beside = WhatToWrite(boards);
    if (m_beside.empty())
        return false;
    // Made in the caller's thread. The worker reads these copies alone, so the user may change or
    // close the boards meanwhile.
    for (Job &job : m_beside)
        job.copy = job.board->CopyForSaving();
    m_written = std::move(written);
    m_worker.setFuture(QtConcurrent::run([this] {
        for (Job &job : m_beside)
            job.written = writeCopy(*job.copy, job.file);
    }));
    return true;
}

void Recovery::FinishBeside()
{
    // Both members are emptied before the callback runs, so that it may itself start the next
    // round.
    const Result<> all = Finish(std::exchange(m_beside, {}));
    std::exchange(m_written, {})(all);
}

void Recovery::Forget(const CMultiDoc *board)
{
    // The entry goes even while a worker writes: Finish() then misses it and deletes the copy that
    // arrives late.
    const Written copy = m_copies.take(board);
    if (copy.file.isEmpty())
        return;
    if (m_beside.empty()) {
        Remove({copy.file, {}, {}, {}});
    } else { // another copy is on its way into the folder, which stays
        QFile::remove(copy.file);
        QFile::remove(infoFile(copy.file));
    }
}

Result<> Recovery::LeaveCopy(CMultiDoc &board)
{
    // The next round thus gets a new file name, and what the worker still writes under the old one
    // is removed by Finish().
    Forget(&board); // a worker may still write its last copy
    const Result<> written = WriteBackups({&board});
    // Drops the entry but not the file, so that a later Forget() of this board cannot delete the
    // copy.
    if (written)
        m_copies.remove(&board);
    return written;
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
    // A run counts as ended when it has no lock file or when its stale one could be removed.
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
        // Not empty while copies were listed above; those folders go with Remove().
        if (folder.isEmpty())
            all.rmdir(run);
    }
    // The pattern is the last part of the lock path, "*.lock". A lock with a folder of its name is
    // left to the loop above, and one whose process still runs is not removed, our own included.
    for (const QString &lock : all.entryList({lockOf(u"*"_s).section(u'/', -1)}, QDir::Files))
        if (!all.exists(QFileInfo(lock).baseName()))
            QLockFile(all.filePath(lock)).removeStaleLockFile(); // of a run that was cut off and left nothing
    return copies;
}

} // namespace editor
