#pragma once

#include <QByteArray>
#include <QFuture>
#include <QHash>
#include <QMutex>
#include <QSize>

#include <functional>

struct FinishedPicture
{
    QByteArray bytes; // a picture file
    QSize size;
};

// Pictures with their effects, worked out once for the board and then taken for the screen and for paper, too.
// For any thread.
class FinishedPictures
{
public:
    static FinishedPictures &instance();

    // Begins the work unless it is done or under way in at least this size. whenReady is called on the main thread.
    void Prepare(const QByteArray &id, QSize size, std::function<QByteArray()> make, std::function<void()> whenReady);
    QByteArray Wait(const QByteArray &id); // for what was begun
    FinishedPicture AtHand(const QByteArray &id);

private:
    struct Entry
    {
        QFuture<QByteArray> work;
        QSize size;
        quint64 lastUse = 0;
    };
    void MakeRoom();

    QMutex m_mutex;
    QHash<QByteArray, Entry> m_entries;
    quint64 m_clock = 0;
};
