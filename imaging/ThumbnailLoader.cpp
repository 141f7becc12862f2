#include "imaging/ThumbnailLoader.h"

#include "imaging/Picture.h"
#include "platform/Folders.h"
#include "platform/Metafile.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QPainter>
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

Result<QImage> ofMetafile(const QString &path, int side)
{
    const Result<Metafile> drawing = Metafile::load(path);
    if (!drawing)
        return drawing.error();
    const QSizeF mm = drawing->sizeMm();
    const QSize size = mm.scaled(side, side, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    drawing->paint(painter, QRectF({}, size));
    return image;
}

} // namespace

// One file on its way, on a thread of the pool.
struct ThumbnailLoader::Job : QRunnable
{
    ThumbnailLoader *loader;
    QString path, key;
    int side;
    Maker maker;

    void run() override
    {
        static std::once_flag prepared;
        std::call_once(prepared, prepareCache);
        Result<QImage> image = fromCache(key);
        if (!image) {
            image = maker(path, side);
            if (image)
                toCache(key, *image);
        }
        // The loader waits for its pool before it goes.
        QMetaObject::invokeMethod(
            loader, [loader = loader, path = path, key = key, image] { loader->finish(path, key, image); });
    }
};

Result<QImage> ThumbnailLoader::ofPicture(const QString &path, int side)
{
    const PictureKind named = picture::kindByExtension(path);
    if (named == PictureKind::Emf || named == PictureKind::Wmf)
        return ofMetafile(path, side);
    const Result<picture::Info> info = picture::probe(path);
    if (!info)
        return info.error();
    return picture::decode(path, {.size = picture::fitted(info->pages[0].size, side)});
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

QImage ThumbnailLoader::thumbnail(const QString &path)
{
    const QString key = keyOf(QFileInfo(path), m_side);
    if (const QImage *image = m_recent.object(key))
        return *image;
    if (!m_waiting.contains(path)) {
        m_waiting.insert(path);
        auto *job = new Job;
        job->loader = this;
        job->path = path;
        job->key = key;
        job->side = m_side;
        job->maker = m_maker;
        m_pool.start(job, ++m_order);
    }
    return {};
}

void ThumbnailLoader::cancelWaiting()
{
    m_pool.clear();
    m_waiting.clear(); // those on their way still arrive
}

void ThumbnailLoader::finish(const QString &path, const QString &key, const Result<QImage> &image)
{
    m_waiting.remove(path);
    if (!image) {
        emit failed(path, image.error());
        return;
    }
    m_recent.insert(key, new QImage(*image), std::max<qsizetype>(1, image->sizeInBytes()));
    emit ready(path, *image);
}
