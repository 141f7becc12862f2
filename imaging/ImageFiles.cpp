/*
 * Joins, converts and lists picture files by passing whole pages between the functions of picture
 * and KvcFile. TIFF pages are all decoded into memory before anything is written, and the first
 * error ends the work and is returned as it came. The listing functions open the file anew at each
 * call and keep nothing.
 */
#include "imaging/ImageFiles.h"

#include <QFile>

namespace {

// One page that cannot be decoded fails the whole file, so no caller goes on with a part of the
// pages.
Result<QList<QImage>> pagesOf(const QString &path)
{
    const Result<picture::Info> info = picture::probe(path);
    if (!info)
        return info.error();
    QList<QImage> pages;
    for (int i = 0; i < info->pages.size(); ++i) {
        Result<QImage> page = picture::decode(path, {.page = i, .deep = true});
        if (!page)
            return page.error();
        pages.append(*std::move(page));
    }
    return pages;
}

} // namespace

Result<> AppendDibToTiff(const QString &path, const QImage &page)
{
    // A missing file counts as one without pages, whereas an existing one that cannot be read is
    // an error and is left as it is.
    Result<QList<QImage>> pages = QFile::exists(path) ? pagesOf(path) : QList<QImage>();
    if (!pages)
        return pages.error();
    // The whole file is written again with the new page last, so each call costs as much as all
    // the pages together.
    return picture::savePages(*pages << page, path);
}

Result<> ConvertTiffToPdf(const QString &tiff, const QString &pdf)
{
    const Result<QList<QImage>> images = pagesOf(tiff);
    if (!images)
        return images.error();
    QList<picture::PdfPage> pages;
    for (const QImage &image : *images)
        pages.append({.image = image});
    return picture::writePdf(pages, pdf);
}

Result<> SaveDibAsPdf(const QImage &image, const QString &pdf)
{
    return picture::writePdf({{.image = image}}, pdf);
}

Result<> ConvertJpegsToPdf(const QString &pdf, const QStringList &jpegs)
{
    QList<picture::PdfPage> pages;
    for (const QString &path : jpegs) {
        Result<QByteArray> bytes = picture::Source(path).bytes();
        if (!bytes)
            return bytes.error();
        // The JPEG bytes are handed on as they were read and are not decoded here.
        pages.append({.jpeg = *std::move(bytes)});
    }
    return picture::writePdf(pages, pdf);
}

Result<QStringList> GetKvcPageNames(const QString &path)
{
    const Result<KvcFile> file = KvcFile::open(path);
    if (!file)
        return file.error();
    QStringList names;
    for (int i = 0; i < file->pageCount(); ++i)
        names.append(file->page(i).name);
    return names;
}

Result<QStringList> GetKvcLayerNames(const QString &path, int page)
{
    const Result<KvcFile> file = KvcFile::open(path);
    if (!file)
        return file.error();
    // The document's list is indexed directly below, so the range must be checked first.
    if (page < 0 || page >= file->pageCount())
        return ErrorCode::BadArgument;
    QStringList names;
    for (const kvc::Layer &layer : file->document().pages[page].layers)
        names.append(layer.name);
    return names;
}
