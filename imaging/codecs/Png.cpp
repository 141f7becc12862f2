/*
 * Reads and writes PNG, leaving the pixels to Qt. readHeader walks the chunks in front of the
 * pixel data, which is all that probing needs. Decoding first makes sure that the file reaches its
 * end mark and could hold as many pixels as it claims, and only then lets Qt unpack it. Encoding
 * writes the first page, so the list must not be empty.
 */
#include "imaging/codecs/Codec.h"

#include <QBuffer>
#include <QColorSpace>
#include <QtEndian>

namespace picture {

namespace {

struct PngHeader
{
    QSize size;
    int bitsPerSample = 0, colorType = 0;
    double perMetre = 0;
    bool alpha = false, hasProfile = false;

    int samples() const
    {
        // Indexed by colour type; 0 marks types that do not exist. Type 6 has four samples, so 8
        // bits each make 32 a pixel.
        constexpr int counts[] = {1, 0, 3, 1, 2, 0, 4};
        return colorType < 7 ? counts[colorType] : 0;
    }
};

Result<PngHeader> readHeader(QIODevice &file)
{
    PngHeader header;
    file.skip(8);
    for (;;) {
        const QByteArray start = file.read(8);
        if (start.size() < 8)
            break;
        const quint32 length = qFromBigEndian<quint32>(start.constData());
        const QByteArrayView tag = QByteArrayView(start).sliced(4);
        if (tag == "IDAT" || tag == "IEND")
            break;
        if (tag == "IHDR" || tag == "pHYs") {
            const QByteArray body = file.read(std::min<quint32>(length, 13));
            if (tag == "IHDR" && body.size() == 13) {
                header.size = QSize(qFromBigEndian<qint32>(body.constData()),
                                    qFromBigEndian<qint32>(body.constData() + 4));
                header.bitsPerSample = uchar(body[8]);
                header.colorType = uchar(body[9]);
                // This bit of the colour type stands for an alpha channel. Other types can still
                // gain transparency from a tRNS chunk below.
                header.alpha = header.colorType & 4;
            } else if (tag == "pHYs" && body.size() == 9 && body[8] == 1) {
                // Unit 1 is the metre. With any other unit the numbers give only a ratio, and the
                // density stays 0.
                header.perMetre = qFromBigEndian<quint32>(body.constData());
            }
            // Passes over what is left of the body and the checksum of 4 bytes.
            file.skip(qint64(length) - body.size() + 4);
            continue;
        }
        header.alpha |= tag == "tRNS";
        header.hasProfile |= tag == "iCCP";
        if (file.skip(qint64(length) + 4) != qint64(length) + 4)
            break;
    }
    if (header.size.isEmpty() || !header.samples())
        return ErrorCode::CannotDecode;
    return header;
}

Result<Info> probe(QIODevice &file)
{
    const PngHeader header = Need(readHeader(file));
    PageInfo page;
    page.size = header.size;
    page.bits = header.bitsPerSample * header.samples();
    page.perMetre = header.perMetre;
    page.alpha = header.alpha;
    return Info{PictureKind::Png, {page}};
}

// Whether the chunks go on to the end mark.
bool isWhole(const QByteArray &bytes)
{
    for (qint64 at = 8; at + 12 <= bytes.size();) {
        if (QByteArrayView(bytes).sliced(at + 4, 4) == "IEND")
            return true;
        // Length, tag and checksum take 12 bytes: a header chunk at 8 with 13 bytes leads to 33.
        // The step is never less than 12, so the loop ends.
        at += 12 + qint64(qFromBigEndian<quint32>(bytes.constData() + at));
    }
    return false;
}

Result<Decoded> decode(const QByteArray &bytes, const Want &)
{
    if (!isWhole(bytes))
        return ErrorCode::CannotDecode;
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    const PngHeader header = Need(readHeader(buffer));
    Need(checkSize(header.size.width(), header.size.height()));
    constexpr qint64 strongestPacking = 1032; // of the deflate method
    const qint64 pixels = qint64(header.size.width()) * header.size.height();
    // A picture of 10000 x 10000 in 24-bit colour unpacks to 300,000,000 bytes and so needs a file
    // of at least 290,697. A smaller one is refused before memory is taken for the pixels.
    if (pixels * header.bitsPerSample * header.samples() / 8 / strongestPacking > bytes.size())
        return ErrorCode::CannotDecode;
    Result<Decoded> result = readWithQt(bytes, "png");
    if (result) {
        // Files without a profile hold screen colours, whatever gamma they note.
        if (!header.hasProfile)
            result->image.setColorSpace({});
        setPerMetre(result->image, header.perMetre);
    }
    return result;
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &)
{
    constexpr int fast = 85; // a fifth of the time of the best packing for a fifth more bytes
    Result<QByteArray> bytes = writeWithQt(pages.first(), "png", fast);
    constexpr int resolutionSize = 4 + 4 + 9 + 4; // length, tag, numbers, checksum
    // Drops the density chunk if the picture has no density, so that readers do not take a default
    // for a real one. The chunk starts 4 bytes before its tag, with the length.
    if (const qsizetype tag = bytes ? bytes->indexOf("pHYs") : -1; tag > 0 && !perMetre(pages.first()))
        bytes->remove(tag - 4, resolutionSize);
    return bytes;
}

} // namespace

const Codec pngCodec{PictureKind::Png, probe, decodeAll<decode>, encode};

} // namespace picture
