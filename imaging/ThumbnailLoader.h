#pragma once

#include "platform/Result.h"

#include <QCache>
#include <QImage>
#include <QObject>
#include <QSet>
#include <QThreadPool>

#include <functional>

// Small pictures of files, made in the background on all cores and kept in the user's cache folder. A file that
// changed gets a new one: they are found again by its path, size and time.
class ThumbnailLoader : public QObject
{
    Q_OBJECT

public:
    // Makes the small picture of a file, at most side pixels long; runs on any thread.
    using Maker = std::function<Result<QImage>(const QString &path, int side)>;
    static Result<QImage> ofPicture(const QString &path, int side);

    explicit ThumbnailLoader(int side = 300, QObject *parent = nullptr);
    ~ThumbnailLoader() override;
    // For boards, movies and whatever else the caller can show.
    void setMaker(Maker maker) { m_maker = std::move(maker); }

    // The picture when it is at hand. Else a null one, and ready() or failed() follows; what was asked for last
    // comes first, since that is what the user looks at.
    QImage thumbnail(const QString &path);
    // Drops what is still waiting, when its place has scrolled out of view.
    void cancelWaiting();

signals:
    void ready(const QString &path, const QImage &thumbnail);
    void failed(const QString &path, const Error &error);

private:
    struct Job;
    void finish(const QString &path, const QString &key, const Result<QImage> &image);

    int m_side;
    Maker m_maker = ofPicture;
    QThreadPool m_pool;
    QCache<QString, QImage> m_recent; // by key; the cost is its bytes
    QSet<QString> m_waiting;          // paths
    int m_order = 0;
};
