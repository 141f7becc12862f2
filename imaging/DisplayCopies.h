#pragma once

#include "platform/Result.h"

#include <QHash>
#include <QImage>
#include <QObject>
#include <QPointer>
#include <QSize>
#include <QThreadPool>

#include <functional>

// Pictures in the size in which the screen shows them, made in the background. Painting takes what is at hand and
// never waits; when something better is ready, whoever asked is told. What the screen no longer shows is dropped.
// For the main thread.
class DisplayCopies : public QObject
{
    Q_OBJECT

public:
    static DisplayCopies &instance();

    struct Picture
    {
        QByteArray id;                                  // equal ids look equal
        QSize size;                                     // of the whole picture, in its own pixels
        std::function<Result<QImage>(QSize size)> make; // on any thread
        QByteArray family = {};                         // until it is there, the last one of its family is shown
    };

    // A copy for a picture that is shown this many screen pixels large: a coarser one or none while the right one is
    // being made. whenReady is called once it is there, unless the receiver has gone.
    QImage copy(const Picture &picture, QSize shown, QObject *receiver, std::function<void()> whenReady);
    // Only what is at hand.
    QImage atHand(const QByteArray &id) const { return m_entries.value(id).image; }
    // A copy that was made elsewhere, unless a finer one is there.
    void keep(const QByteArray &id, const QImage &image);
    // Why there will never be a copy; nothing while all is well.
    const Error *failure(const QByteArray &id) const;
    // There is a better source for it now: the copy stays until another one is made.
    void renew(const QByteArray &id);

    bool isBusy() const;     // for tests and for those who must wait
    qsizetype bytes() const; // that the copies take

private:
    explicit DisplayCopies(QObject *parent);
    ~DisplayCopies() override;

    struct Waiting
    {
        QPointer<QObject> receiver;
        std::function<void()> tell;
    };
    struct Entry
    {
        QImage image;
        QSize inWork; // the size that is being made
        bool outdated = false;
        QList<Waiting> waiting;
        std::optional<Error> failure;
        QByteArray family;
        quint64 lastUse = 0;
    };
    void start(const Picture &picture, QSize size);
    void finish(const QByteArray &id, const Result<QImage> &image);
    void makeRoom();

    QHash<QByteArray, Entry> m_entries;
    QHash<QByteArray, QByteArray> m_lastOf; // family: id
    QThreadPool m_pool;
    quint64 m_clock = 0;
};
