/*
 * Makes pictures on background threads and keeps the results by id until they take up too much
 * room. Prepare starts the work, Wait blocks for its result, and AtHand gives what is finished.
 * The mutex guards the entries and the clock, while waiting and the notice happen outside it.
 */
#include "editor/image/FinishedPictures.h"

#include <QCoreApplication>
#include <QtConcurrentRun>

static constexpr qsizetype mostBytes = 256 << 20;

FinishedPictures &FinishedPictures::instance()
{
    static FinishedPictures pictures;
    return pictures;
}

void FinishedPictures::Prepare(const QByteArray &id, QSize size, std::function<QByteArray()> make,
                               std::function<void()> whenReady)
{
    QFuture<QByteArray> work;
    {
        const QMutexLocker lock(&m_mutex);
        Entry &entry = m_entries[id];
        entry.lastUse = ++m_clock;
        // A new entry has the size -1 by -1 and so goes on to start work. On this return whenReady
        // is not called.
        if (entry.size.width() >= size.width() && entry.size.height() >= size.height())
            return;
        entry.size = size;
        // A copy is kept for use after the lock, when the entry may have been thrown out.
        entry.work = work = QtConcurrent::run(std::move(make));
        MakeRoom();
    }
    work.then(QCoreApplication::instance(), [tell = std::move(whenReady)](const QByteArray &) { tell(); });
}

QByteArray FinishedPictures::Wait(const QByteArray &id)
{
    QFuture<QByteArray> work;
    {
        const QMutexLocker lock(&m_mutex);
        work = m_entries.value(id).work;
    }
    return work.isValid() ? work.result() : QByteArray();
}

FinishedPicture FinishedPictures::AtHand(const QByteArray &id)
{
    const QMutexLocker lock(&m_mutex);
    const auto entry = m_entries.find(id);
    if (entry == m_entries.end() || !entry->work.isFinished())
        return {};
    entry->lastUse = ++m_clock;
    return {entry->work.result(), entry->size};
}

void FinishedPictures::MakeRoom()
{
    // Work under way counts as nothing and is not thrown out.
    const auto bytesOf = [](const Entry &entry) { return entry.work.isFinished() ? entry.work.result().size() : 0; };
    qsizetype all = 0;
    for (const Entry &entry : std::as_const(m_entries))
        all += bytesOf(entry);
    while (all > mostBytes) {
        auto oldest = m_entries.end();
        for (auto i = m_entries.begin(); i != m_entries.end(); ++i)
            if (i->work.isFinished() && (oldest == m_entries.end() || i->lastUse < oldest->lastUse))
                oldest = i;
        if (oldest == m_entries.end())
            return;
        all -= bytesOf(*oldest);
        m_entries.erase(oldest);
    }
}
