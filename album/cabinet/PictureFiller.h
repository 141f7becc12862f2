#pragma once

#include "albumdb/WorkCabinet.h"
#include "imaging/ThumbnailLoader.h"

#include <deque>

namespace album {

// Makes the pictures of newly registered files in the background, on all cores, while the user works on.
class PictureFiller : public QObject
{
    Q_OBJECT
public:
    explicit PictureFiller(WorkCabinet &cabinet, QObject *parent = nullptr);

    void Add(const ItemIds &items);
    int GetLeft() const { return int(m_waiting.size()) + m_running; }

signals:
    void progressed(int done, int total);
    void finished(const ItemIds &withoutPicture);

private:
    void StartNext();
    void Done(const QString &key, bool failed);

    WorkCabinet &m_cabinet;
    ThumbnailLoader m_loader;
    std::deque<ItemId> m_waiting;
    std::map<QString, ItemId> m_asked;
    ItemIds m_failed;
    int m_running = 0, m_total = 0;
};

} // namespace album
