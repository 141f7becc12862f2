#include "imaging/FileNotes.h"
#include "imaging/codecs/Codec.h"
#include "imaging/codecs/Exif.h"
#include "imaging/codecs/Gif.h"
#include "imaging/codecs/Jpeg.h"
#include "imaging/codecs/JpegHeader.h"
#include "imaging/kvc/Turn.h"
#include "platform/WriteFile.h"

#include <QFileInfo>

namespace picture {

namespace {

QImage turned(const QImage &image, int quarterTurns)
{
    constexpr int orientations[] = {1, 6, 3, 8}; // those that a camera would note for such a turn
    return upright(image, orientations[quarterTurns]);
}

Result<QByteArray> turnJpeg(const QByteArray &bytes, int quarterTurns)
{
    const Result<JpegHeader> header = JpegHeader::read(bytes);
    if (!header)
        return header.error();
    Result<QByteArray> result = turnJpegLossless(bytes, header->orientation, quarterTurns);
    if (!result) {
        constexpr int quality = 95;
        const Result<QImage> image = decode(bytes);
        if (!image)
            return image.error();
        result = encode(turned(*image, quarterTurns), PictureKind::Jpeg,
                        {.quality = quality, .perMetre = header->perMetre});
        if (!result)
            return result;
        result = withNotesOf(*result, bytes);
    }
    const bool exchanged = swapsSides(header->orientation) != (quarterTurns % 2 == 1);
    return withExif(*result, exifOf(header->exif, exchanged ? header->size.transposed() : header->size));
}

Result<QByteArray> turnPages(const QByteArray &bytes, PictureKind kind, int quarterTurns)
{
    const Result<Info> info = probe(bytes);
    if (!info)
        return info.error();
    if (info->partly)
        return ErrorCode::CannotDecode;
    QList<QImage> pages;
    for (int i = 0; i < info->pages.size(); ++i) {
        const Result<QImage> page = decode(bytes, {.page = i, .deep = true});
        if (!page)
            return page.error();
        pages.append(turned(*page, quarterTurns));
    }
    const Result<QByteArray> result = codecOf(kind)->encode(pages, {});
    return result ? withCameraData(*result, exifOf(FileNotes::of(bytes).exif, pages.first().size())) : result;
}

Result<QByteArray> turnKvc(const QByteArray &bytes, int quarterTurns)
{
    Result<kvc::Document> document = kvc::read(bytes);
    if (!document)
        return document.error();
    if (const Result<> turned = kvc::turn(*document, quarterTurns); !turned)
        return turned.error();
    return kvc::toBytes(*document);
}

} // namespace

Result<> turnFile(const QString &path, int quarterTurnsClockwise)
{
    const Result<QByteArray> bytes = Source(path).bytes();
    if (!bytes)
        return bytes.error();
    if (!QFileInfo(path).isWritable())
        return ErrorCode::CannotWrite;
    const int quarterTurns = quarterTurnsClockwise & 3;
    const PictureKind kind = kindByContent(*bytes);
    const Codec *codec = codecOf(kind);
    if (!codec || !codec->encode || (kind == PictureKind::Gif && isAnimatedGif(*bytes)))
        return ErrorCode::NotSupported;
    const Result<QByteArray> result = kind == PictureKind::Jpeg  ? turnJpeg(*bytes, quarterTurns)
                                      : kind == PictureKind::Kvc ? turnKvc(*bytes, quarterTurns)
                                                                 : turnPages(*bytes, kind, quarterTurns);
    return WriteFile(path, result);
}

} // namespace picture
