/*
 * Holds what the codecs share: finding the codec of a kind, limits on size, turning by
 * orientation, resolution, and reading and writing through Qt. Codecs pass sizes from a file
 * through checkSize() or newImage() before they allocate. Resolution goes through perMetre() and
 * setPerMetre(), because a QImage has no way to say that it is unknown.
 */
#include "imaging/codecs/Codec.h"

#include "platform/Memory.h"

#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>
#include <QTransform>

namespace picture {

const Codec *codecOf(PictureKind kind)
{
    // A kind without a codec gives null, which the caller has to test for.
    for (const Codec *codec : {&bmpCodec, &jpegCodec, &kvcCodec, &tiffCodec, &pngCodec, &gifCodec, &pdfCodec})
        if (codec->kind == kind)
            return codec;
    return nullptr;
}

Result<> checkSize(qint64 width, qint64 height)
{
    constexpr qint64 longestSide = 500'000, mostPixels = qint64(1) << 30;
    if (width < 1 || height < 1)
        return ErrorCode::CannotDecode;
    // The sides are tested first, so the product stays far within 64 bits. 30,000 by 30,000
    // passes, while 40,000 by 30,000 exceeds the 1,073,741,824 pixels allowed.
    if (width > longestSide || height > longestSide || width * height > mostPixels)
        return ErrorCode::Memory;
    return {};
}

Result<QImage> newImage(QSize size, QImage::Format format)
{
    if (const Result<> fits = checkSize(size.width(), size.height()); !fits)
        return fits.error();
    // The pixels are not initialised; the caller has to fill them all.
    QImage image(size, format);
    if (image.isNull())
        return ErrorCode::Memory;
    TakeInLargePieces(image.constBits(), image.sizeInBytes());
    return image;
}

bool swapsSides(int orientation)
{
    return orientation >= 5 && orientation <= 8;
}

QImage upright(const QImage &image, int orientation)
{
    // Mirrored first, then turned clockwise.
    struct Turn
    {
        bool mirror;
        int degrees;
    };
    // Indexed by orientation, with an unused entry for 0. Values outside 2 to 8 return before the
    // lookup, as there is nothing to turn.
    constexpr Turn turns[] = {{},          {false, 0},  {true, 0},  {false, 180}, {true, 180},
                              {true, 270}, {false, 90}, {true, 90}, {false, 270}};
    if (orientation < 2 || orientation > 8)
        return image;
    const auto [mirror, degrees] = turns[orientation];
    const QImage source = mirror ? image.mirrored(true, false) : image;
    if (!degrees)
        return source;
    QImage result = source.transformed(QTransform().rotate(degrees));
    // After a quarter turn, what was the horizontal resolution applies to the vertical and the
    // other way round.
    if (swapsSides(orientation)) {
        result.setDotsPerMeterX(image.dotsPerMeterY());
        result.setDotsPerMeterY(image.dotsPerMeterX());
    }
    return result;
}

namespace {

int claimedPerMetre()
{
    // What Qt gives a new image that nobody set a resolution for. An image with just this value
    // counts as having none.
    static const int claimed = QImage(1, 1, QImage::Format_RGB32).dotsPerMeterX();
    return claimed;
}

} // namespace

double perMetre(const QImage &image)
{
    return image.dotsPerMeterX() == claimedPerMetre() ? 0 : image.dotsPerMeterX();
}

void setPerMetre(QImage &image, double perMetre)
{
    // The upper bound keeps qRound() within an int. Zero, negative and NaN values fail the
    // comparisons and are stored as unknown.
    int whole = perMetre > 0 && perMetre < 1e8 ? std::max(1, qRound(perMetre)) : claimedPerMetre();
    if (whole == claimedPerMetre() && perMetre > 0)
        --whole; // a true one that looks like the claimed one; the same in whole dots per inch
    if (image.dotsPerMeterX() == whole && image.dotsPerMeterY() == whole)
        return; // setting it would copy shared pixels
    image.setDotsPerMeterX(whole);
    image.setDotsPerMeterY(whole);
}

double perInch(double perMetre)
{
    const int whole = qRound(perMetre * 0.0254);
    // Whole dots per inch are returned if they lead back to the same value: 11811 per metre gives
    // 300. For 3000, 76 would lead back to 2992, so the exact 76.2 is returned.
    return qRound(whole / 0.0254) == qRound(perMetre) ? whole : perMetre * 0.0254;
}

bool isBlackAndWhite(const QImage &image)
{
    constexpr QRgb black = 0xff000000, white = 0xffffffff;
    // Either index may be the black one, since both pairs are put in order first. The depth is
    // tested before the colour table is read.
    return image.depth() == 1 && std::minmax(image.color(0), image.color(1)) == std::minmax(black, white);
}

Result<Decoded> readWithQt(const QByteArray &bytes, const char *format)
{
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer, format);
    // Only the named format is tried, and any orientation is left for the caller to apply.
    reader.setAutoDetectImageFormat(false);
    reader.setAutoTransform(false);
    static const bool raised = (QImageReader::setAllocationLimit(8192), true); // callers check the size, more strictly
    Q_UNUSED(raised)
    Decoded result;
    // If the size is unknown or over the limits, the image stays null and Qt allocates its own.
    if (Result<QImage> room = newImage(reader.size(), reader.imageFormat()))
        result.image = *std::move(room); // Qt reads into an image that fits
    if (!reader.read(&result.image) || result.image.isNull())
        return Error(ErrorCode::CannotDecode, reader.errorString());
    return result;
}

Result<QByteArray> writeWithQt(const QImage &image, const char *format, int quality)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, format);
    writer.setQuality(quality);
    if (!writer.write(image))
        return Error(ErrorCode::CannotWrite, writer.errorString());
    return buffer.data();
}

} // namespace picture
