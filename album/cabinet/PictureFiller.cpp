#include "album/cabinet/PictureFiller.h"

#include "albumdb/Thumbnails.h"

#include <QThread>

namespace album {

namespace {

constexpr int side = 300; // of stored pictures

} // namespace

PictureFiller::PictureFiller(WorkCabinet &cabinet, QObject *parent)
    : QObject(parent), m_cabinet(cabinet), m_loader(side)
{
    cabinet.ServePictures(m_loader);
    connect(&m_loader, &ThumbnailLoader::ready, this, [this](const QString &key) { Done(key, false); });
    connect(&m_loader, &ThumbnailLoader::failed, this, [this](const QString &key) { Done(key, true); });
}

void PictureFiller::Add(const ItemIds &items)
{
    m_waiting.insert(m_waiting.end(), items.begin(), items.end());
    m_total += int(items.size());
    StartNext();
}

// Enough at a time to keep all cores busy; more would only take memory.
void PictureFiller::StartNext()
{
    while (!m_waiting.empty() && m_running < 2 * QThread::idealThreadCount()) {
        const ItemId item = m_waiting.front();
        m_waiting.pop_front();
        const QString key = WorkCabinet::PictureKey(item);
        if (!m_asked.emplace(key, item).second)
            continue;
        m_loader.forget(key);
        ++m_running;
        m_loader.thumbnail(key);
    }
}

void PictureFiller::Done(const QString &key, bool failed)
{
    const auto asked = m_asked.find(key);
    if (asked == m_asked.end())
        return;
    // A file that cannot be read has the icon of its kind by now.
    const auto stored = DB2_DBSearchThumb(m_cabinet.db, asked->second);
    if (failed || (stored && *stored && (*stored)->ThumbExtension == u"Icon"))
        m_failed.push_back(asked->second);
    m_asked.erase(asked);
    --m_running;
    StartNext();
    emit progressed(m_total - GetLeft(), m_total);
    if (GetLeft() > 0)
        return;
    m_total = 0;
    emit finished(std::exchange(m_failed, {}));
}

} // namespace album
