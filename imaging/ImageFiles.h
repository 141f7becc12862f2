/*
 * Gives the editor short calls for finding a picture file's kind, loading, encoding and saving it.
 * The inline functions only fill in the options of picture and return its results and errors
 * unchanged. The functions for TIFF, PDF and KVC files need several steps and are only declared
 * here.
 */
#pragma once

#include "imaging/KvcFile.h"
#include "imaging/Picture.h"

// The editor's own names for common work on picture files.

inline PictureKind GetImageFileKind(const QString &path)
{
    return picture::kindByContent(path);
}
inline PictureKind GetFileKindByExtension(const QString &path)
{
    return picture::kindByExtension(path);
}
inline QString ExtensionForKind(PictureKind kind)
{
    return picture::extension(kind);
}

inline Result<QImage> LoadImageFileAsDib(const QString &path, int page = 0, int layer = 0)
{
    return picture::decode(path, {.page = page, .layer = layer});
}
inline Result<QImage> LoadImageFileResized(const QString &path, QSize size, int page = 0, int layer = 0)
{
    return picture::decode(path, {.page = page, .layer = layer, .size = size});
}

inline Result<QByteArray> EncodeDibAsJpeg(const QImage &image, int quality = -1)
{
    return picture::encode(image, PictureKind::Jpeg, {.quality = quality});
}
inline Result<QByteArray> EncodeDibAsPng(const QImage &image)
{
    return picture::encode(image, PictureKind::Png);
}
inline Result<QByteArray> EncodeDibAsKvc(const QImage &image, bool lossless, int quality = -1)
{
    return picture::encode(image, PictureKind::Kvc, {.quality = quality, .lossless = lossless});
}
inline Result<> SaveDibAsImageFile(const QImage &image, const QString &path)
{
    return picture::save(image, path);
}

// Adds a page to a TIFF file, or begins one.
Result<> AppendDibToTiff(const QString &path, const QImage &page);
Result<> ConvertTiffToPdf(const QString &tiff, const QString &pdf);
Result<> SaveDibAsPdf(const QImage &image, const QString &pdf);
// The target comes first here, unlike in the two functions above.
Result<> ConvertJpegsToPdf(const QString &pdf, const QStringList &jpegs);

Result<QStringList> GetKvcPageNames(const QString &path);
// Lowest layer first, without an entry for the whole page. A page number out of range gives
// BadArgument.
Result<QStringList> GetKvcLayerNames(const QString &path, int page);
