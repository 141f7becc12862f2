#pragma once

#include "platform/Result.h"

#include <QCache>
#include <QHash>
#include <QImage>
#include <QObject>
#include <QThreadPool>

#include <functional>
#include <memory>

// Small pictures, made in the background on all cores. Each is asked for by a key: the path of a file, or "kind:rest"
// for whatever else has a maker, as the items of a cabinet. Those of files are kept in the user's cache folder too and
// found again by path, size and time, so that a file that changed gets a new one.
class ThumbnailLoader : public QObject
{
    Q_OBJECT

public:
    // Makes the small picture, at most side pixels long; runs on any thread.
    using Maker = std::function<Result<QImage>(const QString &key, int side)>;
    static Result<QImage> ofPicture(const QString &path, int side); // of every file that can show one

    explicit ThumbnailLoader(int side = 300, QObject *parent = nullptr);
    ~ThumbnailLoader() override;
    void setMaker(const QString &kind, Maker maker); // what another one made of this kind is forgotten

    // The picture when it is at hand. Else a null one, and ready() or failed() follows; what was asked for last
    // comes first, since that is what the user looks at.
    QImage thumbnail(const QString &key);
    // What a key of a kind of its own shows has changed: it is made anew when it is asked for.
    void forget(const QString &key);
    // Drops what is still waiting, when its place has scrolled out of view.
    void cancelWaiting();

signals:
    void ready(const QString &key, const QImage &thumbnail);
    void failed(const QString &key, const Error &error);

private:
    struct Job;
    void finish(Job *job);

    int m_side;
    QHash<QString, Maker> m_makers{{QString(), ofPicture}};
    QThreadPool m_pool;
    QCache<QString, QImage> m_recent; // the cost is its bytes
    QHash<QString, std::shared_ptr<Job>> m_jobs;
    int m_order = 0;
};
