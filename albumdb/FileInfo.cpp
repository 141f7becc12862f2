#include "albumdb/FileInfo.h"

#include "imaging/Picture.h"

#include <QFileInfo>

Result<RegistFileInfo> ReadPictureInfo(const QString &path, int side)
{
    const QFileInfo file(path);
    const Result<picture::Info> info = picture::probe(file.absoluteFilePath());
    if (!info)
        return info.error();
    if (info->pages.isEmpty())
        return ErrorCode::CannotDecode;
    const picture::PageInfo &page = info->pages.front();
    const Result<QImage> small = picture::decode(file.absoluteFilePath(),
                                                 {.size = picture::fitted(page.size, side), .over = Qt::white});
    if (!small)
        return small.error();
    const Result<QByteArray> bytes = picture::encode(*small, PictureKind::Kvc);
    if (!bytes)
        return bytes.error();

    RegistFileInfo result;
    static_cast<FileLocation &>(result) = FileLocation::fromText(file.absoluteFilePath());
    result.Stamp = file.lastModified();
    result.FileSize = quint64(file.size());
    result.ImgSizeW = page.size.width();
    result.ImgSizeH = page.size.height();
    result.ResW = result.ResH = qRound(page.perMetre * 0.0254);
    result.Bpp = page.bits;
    result.thumbnail = {QStringLiteral("KVC"), *bytes, small->width(), small->height()};
    return result;
}
