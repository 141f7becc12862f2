/*
 * Lists, decodes and writes KVC pictures by handing the work to KvcFile and KvcWriter, and offers
 * the three functions as one codec.
 */
#include "imaging/KvcFile.h"
#include "imaging/codecs/Codec.h"

#include <QFile>

namespace picture {

namespace {

Result<Info> probe(QIODevice &device)
{
    // A file on disk is opened by its name; any other device is first read to its end.
    const auto *file = qobject_cast<QFile *>(&device);
    const KvcFile kvc = Need(KvcFile::open(file ? Source(file->fileName()) : Source(device.readAll())));
    Info info{PictureKind::Kvc, {}};
    for (int i = 0; i < kvc.pageCount(); ++i)
        info.pages.append(kvc.page(i));
    return info;
}

// A layer that does not exist gives the merged page, a page that does not exist the first.
Result<Decoded> decode(const Source &source, const Want &want)
{
    const KvcFile file = Need(KvcFile::open(source));
    const int page = want.page > 0 && want.page < file.pageCount() ? want.page : 0;
    const auto layers = file.document().pages[page].layers.size();
    // Layers count from 1: of three layers, 3 gives the last and 4 the merged page. A page with a
    // single layer goes the merged way too, which takes the wanted size.
    const bool single = want.layer > 0 && want.layer <= layers && layers > 1;
    QImage image = single ? file.layer(page, want.layer) : file.merged(page, want.size);
    if (image.isNull() || file.isDamaged())
        return ErrorCode::CannotDecode;
    setPerMetre(image, file.page(page).perMetre);
    return Decoded{std::move(image)};
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &how)
{
    KvcWriter writer({how.lossless, how.quality, 0});
    for (const QImage &image : pages)
        Need(writer.addPage({.perMetre = how.perMetre}, image));
    return writer.bytes();
}

} // namespace

const Codec kvcCodec{PictureKind::Kvc, probe, decode, encode};

} // namespace picture
