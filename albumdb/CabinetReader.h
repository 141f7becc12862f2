#pragma once

#include "albumdb/Types.h"

#include <QFutureWatcher>
#include <QtConcurrentRun>

#include <condition_variable>
#include <memory>
#include <mutex>

// Reads a cabinet on any thread while its owner writes: neither waits for the other. Reads should be short and give
// their answer at once; each sees what was committed when it began.
class CabinetReader : public std::enable_shared_from_this<CabinetReader>
{
public:
    explicit CabinetReader(QString path);
    ~CabinetReader();
    void Close(); // waits for reads that are on their way; later ones fail

    // On this thread. The work gets a read-only database and gives a Result:
    //     reader->Read([item](CKdDatabase &db) { return DB2_DBGetItem(db, item); })
    template <class Work>
    auto Read(Work work) -> std::invoke_result_t<Work, CKdDatabase &>
    {
        const Result<Connection> db = Take();
        if (!db)
            return db.error();
        return work(**db);
    }

    // On a worker. done gets the answer on this thread, unless the receiver is gone by then.
    template <class Work, class Done>
    void Ask(QObject *receiver, Work work, Done done)
    {
        using Answer = std::invoke_result_t<Work, CKdDatabase &>;
        auto *watcher = new QFutureWatcher<Answer>(receiver);
        QObject::connect(watcher, &QFutureWatcherBase::finished, receiver, [watcher, done] {
            watcher->deleteLater();
            done(watcher->result());
        });
        watcher->setFuture(QtConcurrent::run([reader = shared_from_this(), work] { return reader->Read(work); }));
    }

private:
    using Connection = std::shared_ptr<CKdDatabase>; // gives itself back
    Result<Connection> Take();

    const QString m_path;
    std::mutex m_mutex;
    std::condition_variable m_back;
    std::vector<std::unique_ptr<CKdDatabase>> m_idle;
    int m_taken = 0;
    bool m_closed = false;
};
