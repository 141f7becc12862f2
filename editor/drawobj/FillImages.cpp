#include "editor/drawobj/FillImages.h"

#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QCache>
#include <QFileInfo>
#include <QMutex>

using namespace Qt::StringLiterals;

namespace {

QString findFile(const QString &stored, const QString &folder)
{
    if (stored.isEmpty() || QFileInfo(stored).isFile())
        return stored;
    const qsizetype slash = std::max(stored.lastIndexOf(u'\\'), stored.lastIndexOf(u'/'));
    return Folders::data(folder + u'/' + stored.mid(slash + 1));
}

// The picture of a file, read once for as long as the file stays the same.
QImage loadPicture(const QString &path)
{
    static QMutex mutex;
    static QCache<QString, QImage> pictures(64 * 1024); // KB
    const QFileInfo file(path);
    if (!file.isFile())
        return {};
    const QString key = path + u'|' + QString::number(file.lastModified().toMSecsSinceEpoch());
    {
        const QMutexLocker lock(&mutex);
        if (const QImage *known = pictures.object(key))
            return *known;
    }
    const QImage image = picture::decode(path).value_or({});
    const QMutexLocker lock(&mutex);
    pictures.insert(key, new QImage(image), std::max<qsizetype>(image.sizeInBytes() / 1024, 1));
    return image;
}

// Pictures that do not tell their resolution count as 150 dpi.
FillTile tile(const QImage &image)
{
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

FillTile LoadTextureTile(const CTextureInfo &texture)
{
    return tile(loadPicture(GetTexturePath(texture.file)));
}

FillTile LoadPatternTile(const CPatternInfo &pattern)
{
    const QImage picture = loadPicture(GetPatternPath(pattern.file));
    if (picture.isNull())
        return {};
    QImage image = picture.convertToFormat(QImage::Format_RGB32);
    const QRgb dark = fromColorRef(pattern.color1).rgb(), light = fromColorRef(pattern.color2).rgb();
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            line[x] = qGray(line[x]) < 128 ? dark : light;
    }
    return tile(image);
}
