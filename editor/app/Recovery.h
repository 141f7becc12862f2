#pragma once

#include "platform/FileStamp.h"
#include "platform/Result.h"

#include <QFutureWatcher>
#include <QHash>
#include <QLockFile>
#include <QString>

#include <functional>
#include <memory>
#include <vector>

class CMultiDoc;

namespace editor {

// Copies of unsaved boards, for the day on which the program or the machine stops. Each board has its own copy, which
// goes once the board was saved or given up. What a run left behind is offered at the next start.
class Recovery
{
public:
    Recovery();
    ~Recovery();

    // Writes a copy of each modified board that changed since its last copy. Where that fails the last one stays.
    Result<> WriteBackups(const QList<CMultiDoc *> &boards);
    // The same while the user works on; written is told afterwards. False: there is nothing to write, or the last
    // round is still under way.
    bool WriteBeside(const QList<CMultiDoc *> &boards, std::function<void(const Result<> &)> written);
    void Forget(const CMultiDoc *board);  // saved, or closed by the user
    Result<> LeaveCopy(CMultiDoc &board); // for the next start: it is closed and nobody was asked

    struct Copy
    {
        QString file, title, originalPath;
        FileStamp original = {}; // the board's file when it was opened or last saved
    };
    QList<Copy> LeftBehind() const; // by runs that ended without an end
    static void Remove(const Copy &copy);

private:
    struct Written
    {
        QString file;
        quint64 changes = 0; // of the board when it was written
    };
    struct Job
    {
        const CMultiDoc *board = nullptr; // only to know it by: it may be gone
        QString file;
        quint64 changes = 0;
        std::unique_ptr<CMultiDoc> copy;
        Result<> written = {};
    };
    std::vector<Job> WhatToWrite(const QList<CMultiDoc *> &boards);
    Result<> Finish(std::vector<Job> jobs);
    void FinishBeside();

    QString m_run; // a name that no other run has
    QHash<const CMultiDoc *, Written> m_copies;
    int m_next = 1;
    std::unique_ptr<QLockFile> m_lock; // held until the process ends, however it ends
    std::vector<Job> m_beside;         // belongs to the worker while it runs
    std::function<void(const Result<> &)> m_written;
    QFutureWatcher<void> m_worker;
};

} // namespace editor
