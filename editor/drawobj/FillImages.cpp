/*
 * Finds the picture files for textures and patterns, decodes them and turns them into tiles with a
 * scale in board units. A stored name is first resolved to a path, then loadOnce looks for the
 * result in a cache and makes it only if it is absent. Each type of result has its own cache and
 * mutex.
 */
#include "editor/drawobj/FillImages.h"

#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QCache>
#include <QFileInfo>
#include <QMutex>
#include <QPainter>

#include <functional>

using namespace Qt::StringLiterals;

namespace {

QString findFile(const QString &stored, const QString &folder)
{
    if (stored.isEmpty() || QFileInfo(stored).isFile())
        return stored;
    // Stored paths may use either slash. Only the last part is looked up among the installed
    // pictures: C:\x\wood.jpg is searched as wood.jpg.
    const qsizetype slash = std::max(stored.lastIndexOf(u'\\'), stored.lastIndexOf(u'/'));
    return Folders::data(folder + u'/' + stored.mid(slash + 1));
}

bool isOwn(const QString &stored, const QString &folder)
{
    const QString found = findFile(stored, folder);
    // A missing file that has no installed namesake also counts as own.
    return !stored.isEmpty() && (found == stored || !QFileInfo(found).isFile());
}

// What was made of a file, once for as long as the file stays the same.
template <class T>
T loadOnce(const QString &key, const std::function<T()> &load, const std::function<qsizetype(const T &)> &size)
{
    static QMutex mutex;
    static QCache<QString, T> known(64 * 1024); // KB
    {
        const QMutexLocker lock(&mutex);
        if (const T *found = known.object(key))
            return *found;
    }
    // The lock is not held while loading, so a slow picture does not hold up other threads. Two
    // may then make the same one, and the later insert replaces the earlier.
    const T made = load();
    const QMutexLocker lock(&mutex);
    // The cache deletes at once what exceeds its limit, so the value returned is the local one,
    // not the cached one.
    known.insert(key, new T(made), std::max<qsizetype>(size(made) / 1024, 1));
    return made;
}

QString keyOf(const QFileInfo &file)
{
    // A file that is written again gets a new key, and its old entry is no longer asked for.
    return file.filePath() + u'|' + QString::number(file.lastModified().toMSecsSinceEpoch());
}

// The bytes stay where they are as long as the picture is known by their place.
using Decoded = std::pair<QImage, QByteArray>;

QImage loadPicture(const QString &path, const QByteArray &content = {})
{
    const QFileInfo file(path);
    if (content.isEmpty() && !file.isFile())
        return {};
    const QString key = content.isEmpty() ? keyOf(file) : u'|' + QString::number(quintptr(content.constData()));
    const picture::Source source = content.isEmpty() ? picture::Source(path) : picture::Source(content);
    // A failed decoding is kept too, as a null image, and is not tried again under the same key.
    return loadOnce<Decoded>(
               key, [&] { return Decoded(picture::decode(source).value_or(QImage()), content); },
               [](const Decoded &made) { return made.first.sizeInBytes() + made.second.size(); })
        .first;
}

// Pictures that do not tell their resolution count as 150 dpi.
FillTile tile(const QImage &image)
{
    // 5906 dots per metre make 150 dpi, and with 254 board units to the inch about 1.69 units per
    // pixel.
    const double dpi = std::floor(image.dotsPerMeterX() * 2.54 / 100);
    return {image, 254 / (dpi <= 1 ? 150 : dpi)};
}

} // namespace

QString GetTexturePath(const QString &stored)
{
    return findFile(stored, u"テクスチャ"_s);
}

QString GetPatternPath(const QString &stored)
{
    return findFile(stored, u"パターン"_s);
}

bool IsOwnTexture(const QString &stored)
{
    return isOwn(stored, u"テクスチャ"_s);
}

bool IsOwnPattern(const QString &stored)
{
    return isOwn(stored, u"パターン"_s);
}

QByteArray ReadOwnPicture(const QString &stored)
{
    const QFileInfo info(stored);
    if (!IsOwnTexture(stored) || !info.isFile())
        return {};
    return loadOnce<QByteArray>( // many objects may share it
        keyOf(info),
        [&] { // a board can name any file, and what it holds goes back to its sender
            const Result<picture::Info> found = picture::probe(stored);
            const bool tiles = found && picture::photographs.contains(found->kind);
            return tiles ? picture::Source(stored).bytes().value_or(QByteArray()) : QByteArray();
        },
        [](const QByteArray &bytes) { return bytes.size(); });
}

FillTile LoadTextureTile(const CTextureInfo &texture)
{
    return tile(loadPicture(GetTexturePath(texture.file), texture.content));
}

FillTile LoadPatternTile(const CPatternInfo &pattern)
{
    const QImage picture = loadPicture(GetPatternPath(pattern.file));
    if (picture.isNull())
        return {};
    // In this format a pixel is one QRgb, on which the loop relies. Writing detaches the image, so
    // the cached picture keeps its colours.
    QImage image = picture.convertToFormat(QImage::Format_RGB32);
    const QRgb dark = fromColorRef(pattern.color1).rgb(), light = fromColorRef(pattern.color2).rgb();
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        // A grey of 127 becomes colour 1, one of 128 colour 2.
        for (int x = 0; x < image.width(); ++x)
            line[x] = qGray(line[x]) < 128 ? dark : light;
    }
    return tile(image);
}

QImage MakeFillPicture(QSize size, const FillTile &tile)
{
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // The tile is laid pixel for pixel, without its scale; without an image the picture stays
    // white.
    if (!tile.image.isNull())
        QPainter(&picture).fillRect(picture.rect(), QBrush(tile.image));
    return picture;
}
