/*
 * Answers requests for small pictures from memory or queues a job that finds or makes them on a
 * pool thread. A job works from its own copies of key, side and maker and hands itself back to the
 * loader's thread, where finish() stores the result and emits a signal. So the hashes and the
 * memory cache are touched on that thread only and need no lock.
 */
#include "imaging/ThumbnailLoader.h"

#include "imaging/FileThumbnail.h"
#include "imaging/Picture.h"
#include "platform/FileResults.h"

#include <QThread>

using namespace Qt::StringLiterals;

namespace {

// 64 MiB: at 300 by 300 pixels of four bytes, 360,000 bytes each, about 186 pictures stay in
// memory.
constexpr qsizetype recentBytes = 64 << 20;

const FileResults &kept()
{
    static const FileResults results(u"thumbnails"_s);
    return results;
}

void keep(const QString &key, const QImage &image)
{
    // JPEG has no alpha channel, so pictures with one go to PNG. If encoding fails nothing is
    // kept, and the picture is made again next time.
    const PictureKind kind = image.hasAlphaChannel() ? PictureKind::Png : PictureKind::Jpeg;
    if (const Result<QByteArray> bytes = picture::encode(image, kind, {.quality = 90}))
        kept().Put(key, *bytes);
}

} // namespace

// One picture on its way, on a thread of the pool.
struct ThumbnailLoader::Job : QRunnable
{
    ThumbnailLoader *loader;
    QString key, state; // state: where it is kept, "" when its maker keeps it
    int side;
    // A copy, so that setMaker() can replace the loader's maker while this one runs.
    Maker maker;
    Result<QImage> image = ErrorCode::Other;
    bool outdated = false;

    void run() override
    {
        if (state.isEmpty()) {
            image = maker(key, side);
        } else {
            image = picture::decode(kept().Get(state));
            if (!image) {
                image = maker(key, side);
                // Failures are not kept, so a later request tries the maker again.
                if (image)
                    keep(state, *image);
            }
        }
        // The loader waits for its pool before it goes, and keeps the job until it has finished it.
        QMetaObject::invokeMethod(loader, [this] { loader->finish(this); });
    }
};

Result<QImage> ThumbnailLoader::ofPicture(const QString &path, int side)
{
    const Result<FileThumbnail> made = MakeFileThumbnail(path, {.side = side, .textSide = side});
    if (!made)
        return made.error();
    // A mere icon counts as a failure here: with the reason it came with, or NotSupported if that
    // has no code.
    if (made->isIcon)
        return made->reason.code ? made->reason : Error(ErrorCode::NotSupported);
    return made->image;
}

ThumbnailLoader::ThumbnailLoader(int side, QObject *parent) : QObject(parent), m_side(side), m_recent(recentBytes)
{
    m_pool.setMaxThreadCount(QThread::idealThreadCount());
}

ThumbnailLoader::~ThumbnailLoader()
{
    // Jobs hold a plain pointer to the loader, and m_jobs, which owns them, is destroyed before
    // m_pool. So the waiting ones are dropped and the running ones waited for while everything
    // still exists.
    m_pool.clear();
    m_pool.waitForDone();
}

void ThumbnailLoader::setMaker(const QString &kind, Maker maker)
{
    m_makers[kind] = std::move(maker);
    // The colon belongs to the prefix, so that a new maker for "item" leaves "items:1" alone.
    // keys() returns copies, which lets forget() remove entries during the loop.
    const QString start = kind + u':';
    for (const QString &key : m_recent.keys() + m_jobs.keys())
        if (!kind.isEmpty() && key.startsWith(start))
            forget(key);
}

QImage ThumbnailLoader::thumbnail(const QString &key)
{
    const qsizetype colon = key.indexOf(u':');
    // "item:1" finds the maker of "item"; a path such as "C:/a.jpg" finds none for "C" and is
    // treated as a file.
    const auto own = colon > 0 ? m_makers.constFind(key.left(colon)) : m_makers.constEnd();
    const bool isFile = own == m_makers.constEnd();
    const QString state = isFile ? FileResults::KeyOf(key, QByteArray::number(m_side)) : QString();
    // Files are looked up by state, so a changed file misses its old picture.
    if (const QImage *image = m_recent.object(isFile ? state : key))
        return *image;
    // One job per key: asking again while it waits or runs starts nothing new.
    if (!m_jobs.contains(key)) {
        const auto job = std::make_shared<Job>();
        // The shared pointer in m_jobs owns the job, so the pool must not delete it. The rising
        // priority puts the latest request first.
        job->setAutoDelete(false);
        job->loader = this;
        job->key = key;
        job->state = state;
        job->side = m_side;
        job->maker = isFile ? m_makers[{}] : *own;
        m_jobs.insert(key, job);
        m_pool.start(job.get(), ++m_order);
    }
    return {};
}

void ThumbnailLoader::forget(const QString &key)
{
    m_recent.remove(key);
    if (const auto job = m_jobs.value(key))
        job->outdated = true;
}

void ThumbnailLoader::cancelWaiting()
{
    // tryTake() succeeds only for jobs that have not started. These go without a signal; running
    // ones stay listed until finish().
    m_jobs.removeIf([this](const auto &job) { return m_pool.tryTake(job.value().get()); });
}

void ThumbnailLoader::finish(Job *done)
{
    // Taken out before any signal, so that a slot asking for the same key again can start a new
    // job. The local pointer keeps the job alive until the end.
    const std::shared_ptr<Job> job = m_jobs.take(done->key);
    if (job->outdated) {
        // The result was made from something that has changed since: it is dropped without a
        // signal, and a new job starts.
        thumbnail(job->key);
    } else if (!job->image) {
        emit failed(job->key, job->image.error());
    } else {
        m_recent.insert(job->state.isEmpty() ? job->key : job->state, new QImage(*job->image),
                        std::max<qsizetype>(1, job->image->sizeInBytes()));
        // The job's own image is sent, as the cache is free to drop what was just inserted.
        emit ready(job->key, *job->image);
    }
}
