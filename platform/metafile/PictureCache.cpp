/*
 * Keeps finished pictures in one process-wide cache that drops the least recently used first; a
 * mutex guards it, but is free while a missing picture is made.
 */
#include "platform/metafile/PictureCache.h"

#include <QCache>
#include <QMutex>

namespace PictureCache {

size_t qHash(const Key &key, size_t seed = 0)
{
    return qHashMulti(seed, key.drawing, key.part, key.variant, key.size.width(), key.size.height());
}

QImage get(const Key &key, const std::function<QImage()> &make)
{
    constexpr int mostKilobytes = 256 * 1024;
    static QMutex mutex;
    static QCache<Key, QImage> pictures(mostKilobytes);
    {
        const QMutexLocker lock(&mutex);
        if (const QImage *kept = pictures.object(key))
            return *kept;
    }
    // Made without the lock, so that slow work holds nobody up; two threads may make the same
    // picture, and the later insert replaces the earlier one.
    const QImage image = make();
    const QMutexLocker lock(&mutex);
    // The cost counts in kilobytes, as the limit does; the added 1 gives even a tiny picture a
    // cost.
    pictures.insert(key, new QImage(image), 1 + image.sizeInBytes() / 1024);
    return image;
}

} // namespace PictureCache
