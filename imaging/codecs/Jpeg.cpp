/*
 * Reads, writes and turns JPEG files with TurboJPEG, while JpegHeader supplies orientation,
 * resolution, colour profile and the Adobe mark. decode holds the claimed size against the general
 * limits and the file's length before taking memory, has the decoder shrink the picture where it
 * can, and only then deals with colours. Turning works on the compressed data instead, and shares
 * the judgement of errors with decode.
 */
#include "imaging/codecs/Jpeg.h"

#include "imaging/codecs/Codec.h"
#include "imaging/codecs/Inks.h"
#include "imaging/codecs/JpegHeader.h"
#include "platform/Language.h"

#include <QColorSpace>

#include <memory>
#include <turbojpeg.h>

namespace picture {

namespace {

struct Handle : std::unique_ptr<void, decltype(&tjDestroy)>
{
    explicit Handle(tjhandle handle) : unique_ptr(handle, &tjDestroy) {}
};

const uchar *unsignedData(const QByteArray &bytes)
{
    return reinterpret_cast<const uchar *>(bytes.constData());
}

// Whether the last call met a file that ends too early. Other warnings are oddities of cameras.
bool isCut(tjhandle handle)
{
    // TurboJPEG has no error code of its own for this, so the message tells. It belongs to the
    // handle's latest error, so ask before using the handle again.
    return QByteArrayView(tjGetErrorStr2(handle)).startsWith("Premature end of JPEG file");
}

// A result other than 0 may be a mere warning, and the picture is then kept. A cut file is also
// reported as a warning, so it has to be tested by itself, before the test for fatal errors.
Result<> check(int result, tjhandle handle)
{
    if (result != 0 && isCut(handle))
        return Error(ErrorCode::CannotDecode,
                     InLanguage(u"ファイルが途中で切れています。", u"The file ends too early."));
    if (result != 0 && tjGetErrorCode(handle) == TJERR_FATAL)
        return Error(ErrorCode::CannotDecode, QString::fromLatin1(tjGetErrorStr2(handle)));
    return {};
}

// Each block of 8 × 8 takes at least one bit.
bool canHold(const QByteArray &bytes, QSize size)
{
    // 8000 × 8000 pixels are a million blocks and need 125,000 bytes. All divisions round down, so
    // small pictures are not refused by mistake.
    return qint64(size.width() / 8) * (size.height() / 8) / 8 <= bytes.size();
}

Result<Info> probe(QIODevice &file)
{
    const JpegHeader header = Need(JpegHeader::read(file));
    PageInfo page;
    // The size is given as seen upright, although the file stores it unturned.
    page.size = swapsSides(header.orientation) ? header.size.transposed() : header.size;
    page.bits = header.components * header.bitsPerComponent;
    page.perMetre = header.perMetre;
    page.orientation = header.orientation;
    return Info{PictureKind::Jpeg, {page}};
}

// The smallest size that the decoder gives for free and that is still as large as wanted.
QSize decodedSize(QSize stored, QSize wanted)
{
    // Of 4000 × 3000 with 900 × 600 wanted, a quarter gives 1000 × 750 and is taken; an eighth,
    // 500 × 375, is too small. Factors above 1 never win, as a candidate must be narrower than the
    // best so far. Without a wanted size the stored one remains.
    int count = 0;
    const tjscalingfactor *factors = tjGetScalingFactors(&count);
    QSize best = stored;
    for (int i = 0; i < count && !wanted.isEmpty(); ++i) {
        const QSize size(TJSCALED(stored.width(), factors[i]), TJSCALED(stored.height(), factors[i]));
        if (size.width() >= wanted.width() && size.height() >= wanted.height() && size.width() < best.width())
            best = size;
    }
    return best;
}

Result<Decoded> decode(const QByteArray &bytes, const Want &want)
{
    const JpegHeader header = Need(JpegHeader::read(bytes));
    const Handle handle(tjInitDecompress());
    int width = 0, height = 0, sampling = 0, colors = 0;
    // Warnings do not stop the reading here; decompression meets the same data again and check
    // decides.
    if (tjDecompressHeader3(handle.get(), unsignedData(bytes), ulong(bytes.size()), &width, &height, &sampling,
                            &colors) != 0 &&
        tjGetErrorCode(handle.get()) == TJERR_FATAL)
        return Error(ErrorCode::CannotDecode, QString::fromLatin1(tjGetErrorStr2(handle.get())));
    Need(checkSize(width, height));
    if (!canHold(bytes, {width, height}))
        return ErrorCode::CannotDecode;

    // The wanted size is meant for the upright picture, but the decoder shrinks the stored one, so
    // for quarter turns the sides change places.
    const bool turned = want.upright && swapsSides(header.orientation);
    const QSize size = decodedSize({width, height}, turned ? want.size.transposed() : want.size);
    const bool grey = colors == TJCS_GRAY, inks = colors == TJCS_CMYK || colors == TJCS_YCCK;
    QImage image = Need(newImage(size, grey ? QImage::Format_Grayscale8 : QImage::Format_RGB32));
    const int format = grey ? TJPF_GRAY : inks ? TJPF_CMYK : TJPF_BGRA;
    // The flag limits the number of progressive scans, which could otherwise keep the decoder busy
    // for very long with a small file.
    const int result = tjDecompress2(handle.get(), unsignedData(bytes), ulong(bytes.size()), image.bits(), size.width(),
                                     int(image.bytesPerLine()), size.height(), format, TJFLAG_LIMITSCANS);
    Need(check(result, handle.get()));
    // Files with the Adobe mark store inks inverted, 255 being none. The profile for inks is used
    // up here, so it is not attached to the image; other profiles are only attached and still to
    // be applied.
    if (inks)
        Inks{header.iccProfile, header.adobe}.toColors(image);
    else if (!header.iccProfile.isEmpty())
        image.setColorSpace(QColorSpace::fromIccProfile(header.iccProfile));
    setPerMetre(image, header.perMetre);
    return Decoded{std::move(image), header.orientation};
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &how)
{
    const QImage &image = pages.first();
    // Values outside 1 to 100 mean 93, which is above the limit for full colour resolution below.
    const int quality = how.quality >= 1 && how.quality <= 100 ? how.quality : 93;
    const bool grey = image.isGrayscale() && !image.hasAlphaChannel();
    const QImage source = image.convertToFormat(grey ? QImage::Format_Grayscale8 : QImage::Format_RGB32);
    if (source.isNull())
        return ErrorCode::Memory;
    constexpr int finest = 90; // from here on colours keep their full resolution, for lettering and plans
    const int sampling = grey ? TJSAMP_GRAY : quality >= finest ? TJSAMP_444 : TJSAMP_420;
    const Handle handle(tjInitCompress());
    uchar *bytes = nullptr;
    ulong length = 0;
    const int failed = tjCompress2(handle.get(), source.constBits(), source.width(), int(source.bytesPerLine()),
                                   source.height(), grey ? TJPF_GRAY : TJPF_BGRX, &bytes, &length, sampling, quality,
                                   how.smallest ? TJFLAG_PROGRESSIVE : 0);
    // TurboJPEG allocates the buffer, so tjFree must release it, also when compression failed
    // halfway.
    const std::unique_ptr<uchar, decltype(&tjFree)> owner(bytes, &tjFree);
    if (failed)
        return Error(ErrorCode::CannotWrite, QString::fromLatin1(tjGetErrorStr2(handle.get())));
    const QByteArray jpeg(reinterpret_cast<const char *>(bytes), qsizetype(length));
    // A resolution asked for goes before the image's own.
    return withJpegDensity(jpeg, how.perMetre > 0 ? how.perMetre : perMetre(image));
}

} // namespace

const Codec jpegCodec{PictureKind::Jpeg, probe, decodeAll<decode>, encode};

} // namespace picture

// orientation is used as an index and must lie from 0 to 8; turns may be any number, since only
// the lowest two bits count: -1 becomes 3. Orientation 6 with one more turn runs two quarter turns
// one after the other, the second on the output of the first.
Result<QByteArray> turnJpegLossless(const QByteArray &jpeg, int orientation, int quarterTurnsClockwise)
{
    // The steps that put the picture upright, then the turns that were asked for.
    constexpr int steps[9][2] = {{TJXOP_NONE, 0},   {TJXOP_NONE, 0},       {TJXOP_HFLIP, 0},
                                 {TJXOP_ROT180, 0}, {TJXOP_VFLIP, 0},      {TJXOP_TRANSPOSE, 0},
                                 {TJXOP_ROT90, 0},  {TJXOP_TRANSVERSE, 0}, {TJXOP_ROT270, 0}};
    constexpr int turns[] = {TJXOP_NONE, TJXOP_ROT90, TJXOP_ROT180, TJXOP_ROT270};
    QByteArray result = jpeg;
    for (int operation : {steps[orientation][0], turns[quarterTurnsClockwise & 3]}) {
        if (operation == TJXOP_NONE)
            continue;
        const picture::Handle handle(tjInitTransform());
        tjtransform transform{};
        transform.op = operation;
        // Makes the call fail where incomplete blocks at an edge cannot be moved. Otherwise that
        // strip would stay behind unturned.
        transform.options = TJXOPT_PERFECT;
        uchar *bytes = nullptr;
        ulong length = 0;
        const int failed = tjTransform(handle.get(), picture::unsignedData(result), ulong(result.size()), 1, &bytes,
                                       &length, &transform, TJFLAG_LIMITSCANS);
        const std::unique_ptr<uchar, decltype(&tjFree)> owner(bytes, &tjFree);
        if (const Result<> good = picture::check(failed, handle.get()); !good)
            return good.error();
        // Copied before owner frees the buffer at the end of this round.
        result = QByteArray(reinterpret_cast<const char *>(bytes), qsizetype(length));
    }
    return result;
}
