#include "imaging/ThumbnailLoader.h"

#include "imaging/FileThumbnail.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QThread>

#include <mutex>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype recentBytes = 64 << 20;

// What tells one state of a file from another.
QString keyOf(const QFileInfo &file, int side)
{
    const QString text = u"%1|%2|%3|%4"_s.arg(file.absoluteFilePath())
                             .arg(file.size())
                             .arg(file.lastModified().toMSecsSinceEpoch())
                             .arg(side);
    return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha1).toHex());
}

QString cacheFolder()
{
    return Folders::cache(u"thumbnails"_s);
}

// Once a run: thumbnails that nobody asked for in two months go.
void prepareCache()
{
    constexpr int days = 60;
    QDir().mkpath(cacheFolder());
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-days);
    for (const QFileInfo &file : QDir(cacheFolder()).entryInfoList(QDir::Files))
        if (file.lastModified() < oldest)
            QFile::remove(file.filePath());
}

Result<QImage> fromCache(const QString &key)
{
    QFile file(cacheFolder() + u'/' + key);
    if (!file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        return ErrorCode::NoSuchFile;
    const QDateTime now = QDateTime::currentDateTime();
    if (file.fileTime(QFileDevice::FileModificationTime).daysTo(now) > 7)
        file.setFileTime(now, QFileDevice::FileModificationTime);
    return picture::decode(file.readAll());
}

void toCache(const QString &key, const QImage &image)
{
    const PictureKind kind = image.hasAlphaChannel() ? PictureKind::Png : PictureKind::Jpeg;
    const Result<QByteArray> bytes = picture::encode(image, kind, {.quality = 90});
    // A cut file, after a crash or on a full disk, cannot be decoded and is made again. So there is no need to
    // wait for the disk.
    QFile file(cacheFolder() + u'/' + key);
    if (bytes && file.open(QIODevice::WriteOnly))
        file.write(*bytes);
}

} // namespace

// One picture on its way, on a thread of the pool.
struct ThumbnailLoader::Job : QRunnable
{
    ThumbnailLoader *loader;
    QString key, state; // state: where it is kept, "" when its maker keeps it
    int side;
    Maker maker;
    Result<QImage> image = ErrorCode::Other;
    bool outdated = false;

    void run() override
    {
        if (state.isEmpty()) {
            image = maker(key, side);
        } else {
            static std::once_flag prepared;
            std::call_once(prepared, prepareCache);
            image = fromCache(state);
            if (!image) {
                image = maker(key, side);
                if (image)
                    toCache(state, *image);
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
    m_pool.clear();
    m_pool.waitForDone();
}

QImage ThumbnailLoader::thumbnail(const QString &key)
{
    const qsizetype colon = key.indexOf(u':');
    const auto own = colon > 0 ? m_makers.constFind(key.left(colon)) : m_makers.constEnd();
    const bool isFile = own == m_makers.constEnd();
    const QString state = isFile ? keyOf(QFileInfo(key), m_side) : QString();
    if (const QImage *image = m_recent.object(isFile ? state : key))
        return *image;
    if (!m_jobs.contains(key)) {
        const auto job = std::make_shared<Job>();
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
    m_jobs.removeIf([this](const auto &job) { return m_pool.tryTake(job.value().get()); });
}

void ThumbnailLoader::finish(Job *done)
{
    const std::shared_ptr<Job> job = m_jobs.take(done->key);
    if (job->outdated) {
        thumbnail(job->key);
    } else if (!job->image) {
        emit failed(job->key, job->image.error());
    } else {
        m_recent.insert(job->state.isEmpty() ? job->key : job->state, new QImage(*job->image),
                        std::max<qsizetype>(1, job->image->sizeInBytes()));
        emit ready(job->key, *job->image);
    }
}
