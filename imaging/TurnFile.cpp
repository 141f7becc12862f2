/*
 * Turns a picture file by quarter turns and writes it back in its own format. turnedBytes() reads
 * the file, tells its kind by content and picks one of three ways: JPEG without loss where
 * possible, KVC through its document, and the others page by page through their codec. The new
 * bytes are complete before they are handed to WriteFile().
 */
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
    // Indexed by quarter turns, which must be 0 to 3: one turn is orientation 6, which upright()
    // turns by 90 degrees clockwise.
    constexpr int orientations[] = {1, 6, 3, 8}; // those that a camera would note for such a turn
    return upright(image, orientations[quarterTurns]);
}

Result<QByteArray> turnJpeg(const QByteArray &bytes, int quarterTurns)
{
    const JpegHeader header = Need(JpegHeader::read(bytes));
    Result<QByteArray> result = turnJpegLossless(bytes, header.orientation, quarterTurns);
    // When the lossless way fails, the picture is decoded, turned and encoded anew, and the notes
    // of the old bytes are put back.
    if (!result) {
        constexpr int quality = 95;
        const QImage image = Need(decode(bytes));
        result = withNotesOf(Need(encode(turned(image, quarterTurns), PictureKind::Jpeg,
                                         {.quality = quality, .perMetre = header.perMetre})),
                             bytes);
    }
    // An orientation that swaps the sides and an odd turn cancel out. Stored as 4000 by 3000 with
    // orientation 6, one more quarter makes a half turn, so the size stays; with orientation 1 it
    // becomes 3000 by 4000.
    const bool exchanged = swapsSides(header.orientation) != (quarterTurns % 2 == 1);
    return withExif(*result, exifOf(header.exif, exchanged ? header.size.transposed() : header.size));
}

Result<QByteArray> turnPages(const QByteArray &bytes, PictureKind kind, int quarterTurns)
{
    const Info info = Need(probe(bytes));
    // The file is replaced by the pages decoded here, so one that is only partly readable is
    // refused.
    if (info.partly)
        return ErrorCode::CannotDecode;
    QList<QImage> pages;
    for (int i = 0; i < info.pages.size(); ++i) {
        const QImage page = Need(decode(bytes, {.page = i, .deep = true}));
        pages.append(turned(page, quarterTurns));
    }
    const Result<QByteArray> result = codecOf(kind)->encode(pages, {});
    // The size noted is that of the first page after its turn.
    return result ? withCameraData(*result, exifOf(FileNotes::of(bytes).exif, pages.first().size())) : result;
}

Result<QByteArray> turnKvc(const QByteArray &bytes, int quarterTurns)
{
    kvc::Document document = Need(kvc::read(bytes));
    Need(kvc::turn(document, quarterTurns));
    return kvc::toBytes(document);
}

Result<QByteArray> turnedBytes(const QString &path, int quarterTurns)
{
    const QByteArray bytes = Need(Source(path).bytes());
    // Tested before the costly decoding and encoding.
    if (!QFileInfo(path).isWritable())
        return ErrorCode::CannotWrite;
    const PictureKind kind = kindByContent(bytes);
    const Codec *codec = codecOf(kind);
    // turnPages() calls encode without a test of its own and relies on this one. Animated GIFs are
    // refused, though GIF has a codec.
    if (!codec || !codec->encode || (kind == PictureKind::Gif && isAnimatedGif(bytes)))
        return ErrorCode::NotSupported;
    return kind == PictureKind::Jpeg  ? turnJpeg(bytes, quarterTurns)
           : kind == PictureKind::Kvc ? turnKvc(bytes, quarterTurns)
                                      : turnPages(bytes, kind, quarterTurns);
}

} // namespace

Result<> turnFile(const QString &path, int quarterTurnsClockwise)
{
    // The mask brings any number of turns into 0 to 3, also negative ones: -1 becomes 3 and 5
    // becomes 1.
    return WriteFile(path, Answer([&] { return turnedBytes(path, quarterTurnsClockwise & 3); }));
}

} // namespace picture
