/*
 * Reads and writes BMP. Both probe() and decode() start from readHeader(); decode() then checks
 * the size and that the pixel data is all there before it reads any. Plain files of 24 bits are
 * read in bands, so that a small picture costs little memory, and the rest goes through Qt. The
 * resolution is set afterwards in both cases, from the header.
 */
#include "imaging/codecs/Bands.h"
#include "imaging/codecs/Codec.h"

#include <QIODevice>
#include <QtEndian>

namespace picture {

namespace {

constexpr int fileHeaderSize = 14;
enum Compression { Plain = 0, Rle8 = 1, Rle4 = 2, BitFields = 3, AlphaBitFields = 6 };

struct BmpHeader
{
    QSize size;
    int bits = 0;
    quint32 compression = 0, pixelsAt = 0;
    double perMetre = 0;
    bool alpha = false, topDown = false;
    // Chooses readPixels(), which knows neither colour tables nor masks.
    bool holdsOnlyPixels = false; // of three bytes, and no colours or profile of its own

    bool isRunLength() const { return compression == Rle8 || compression == Rle4; }
    // Lines are padded to four bytes: 5 pixels of 24 bits are 120 bits, or 15 bytes, and take 16.
    // Counted in 64 bits, since width times bits can exceed an int.
    qint64 stride() const { return (qint64(size.width()) * bits + 31) / 32 * 4; }
    qint64 byteCount() const { return stride() * size.height(); }
};

Result<BmpHeader> readHeader(QIODevice &file)
{
    const QByteArray head = file.read(fileHeaderSize + 124);
    const auto u16 = [&](int at) {
        // A field beyond the end of a short file reads as 0, so that a cut header fails the size
        // test below instead of reading past the buffer.
        return at + 2 <= head.size() ? qFromLittleEndian<quint16>(head.constData() + at) : 0;
    };
    const auto i32 = [&](int at) {
        return at + 4 <= head.size() ? qFromLittleEndian<qint32>(head.constData() + at) : 0;
    };
    BmpHeader header;
    header.pixelsAt = quint32(i32(10));
    const qint32 length = i32(fileHeaderSize);
    // The oldest header has 16-bit sides and no compression, resolution or direction.
    if (length == 12) {
        header.size = {u16(18), u16(20)};
        // The height may be negative, which means the top row comes first. The smallest 32-bit
        // value is left out because std::abs() cannot represent its opposite.
        header.bits = u16(24);
    } else if (length >= 40 && i32(22) != std::numeric_limits<qint32>::min()) {
        header.size = {i32(18), std::abs(i32(22))};
        header.bits = u16(28);
        header.compression = quint32(i32(30));
        const int x = i32(38), y = i32(42);
        // The vertical resolution stands in if the horizontal one is missing; 0 means unknown.
        header.perMetre = std::max(0, x < 1 ? y : x);
        header.topDown = i32(22) < 0;
        header.holdsOnlyPixels = length == 40 && header.bits == 24 && header.compression == Plain;
        // The header has to be long enough to contain the alpha mask at 66, and the mask must not
        // be empty.
        header.alpha = header.bits == 32 && length >= 56 && header.compression != Plain && i32(66) != 0;
    }
    // Also catches header lengths that neither branch took, as their size is still unset.
    if (header.size.isEmpty() || header.bits < 1 || header.bits > 32)
        return ErrorCode::CannotDecode;
    return header;
}

Result<Info> probe(QIODevice &file)
{
    const BmpHeader header = Need(readHeader(file));
    PageInfo page{.size = header.size, .bits = header.bits, .perMetre = header.perMetre, .alpha = header.alpha};
    return Info{PictureKind::Bmp, {page}};
}

// Whether run-length pixels go on to their end mark or fill the picture.
bool runsAreWhole(QByteArrayView runs, const BmpHeader &header)
{
    qint64 x = 0, y = 0;
    for (qsizetype at = 0; at + 2 <= runs.size();) {
        const int count = uchar(runs[at]), value = uchar(runs[at + 1]);
        at += 2;
        // A count other than 0 repeats one value. After a 0, the second byte is a command: 0 ends
        // the line, 1 the picture, 2 is followed by two bytes of offset, and a larger one is the
        // number of pixels that follow one by one.
        if (count) {
            x += count;
        } else if (value == 0) {
            x = 0;
            ++y;
        } else if (value == 1) {
            return true;
        } else if (value == 2) {
            at += 2;
        } else {
            const int bytes = header.compression == Rle8 ? value : (value + 1) / 2;
            // Such pixels are padded to an even number of bytes: 5 of them take 5 and then 6 bytes
            // in Rle8, 3 and then 4 in Rle4.
            at += (bytes + 1) & ~1;
            x += value;
        }
        // The last row is full, so a missing end mark does no harm, provided that the last pixels
        // did not reach beyond the data.
        if (y >= header.size.height() || (y == header.size.height() - 1 && x >= header.size.width()))
            return at <= runs.size();
    }
    return false;
}

// A small picture of a large file needs little memory.
Result<Decoded> readPixels(QIODevice &file, const BmpHeader &header, QSize wanted)
{
    const int width = header.size.width(), height = header.size.height();
    // As many rows as fit into 1 MiB, but at least one: with 3000 bytes a line, 349 rows at a
    // time.
    const int together = int(std::clamp<qint64>((1 << 20) / header.stride(), 1, height));
    QByteArray rows(header.stride() * together, Qt::Uninitialized);
    PictureOfBands picture(header.size, wanted);
    if (!file.seek(header.pixelsAt))
        return ErrorCode::CannotDecode;
    for (int y = 0; y < height; y += together) {
        const int count = std::min(together, height - y);
        if (file.read(rows.data(), header.stride() * count) != header.stride() * count)
            return ErrorCode::CannotDecode;
        const auto *data = reinterpret_cast<const uchar *>(rows.constData());
        // This QImage only refers to the buffer, which the next read overwrites. That works
        // because add() copies the rows before it returns.
        Need(picture.add(QImage(data, width, count, header.stride(), QImage::Format_BGR888)));
    }
    QImage image = Need(picture.take());
    // Without a negative height the bottom row comes first in the file.
    if (!header.topDown)
        image.mirror();
    return Decoded{std::move(image)};
}

Result<Decoded> readOthers(const Source &source, const BmpHeader &header)
{
    const QByteArray bytes = Need(source.bytes());
    // sliced() needs an offset within the data; decode() has compared pixelsAt with the file size
    // before.
    if (header.isRunLength() && !runsAreWhole(QByteArrayView(bytes).sliced(header.pixelsAt), header))
        return ErrorCode::CannotDecode;
    return readWithQt(bytes, "bmp");
}

Result<Decoded> decode(const Source &source, const Want &want)
{
    const auto file = Need(source.open());
    const BmpHeader header = Need(readHeader(*file));
    Need(checkSize(header.size.width(), header.size.height()));
    // The length of run-length data is not known in advance, so readOthers() checks it by walking
    // through the runs.
    if (header.pixelsAt > file->size() ||
        (!header.isRunLength() && file->size() - header.pixelsAt < header.byteCount()))
        return ErrorCode::CannotDecode;
    Result<Decoded> result = header.holdsOnlyPixels ? readPixels(*file, header, want.size) : readOthers(source, header);
    if (result)
        setPerMetre(result->image, header.perMetre);
    return result;
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &)
{
    // Only the first page is written; -1 leaves the quality to Qt.
    Result<QByteArray> bytes = writeWithQt(pages.first(), "bmp", -1);
    constexpr int resolutionAt = 38, resolutionSize = 8;
    // Qt writes its default resolution even if none is known. Zeros in both fields make
    // readHeader() report it as unknown again.
    if (bytes && !perMetre(pages.first()))
        std::fill_n(bytes->data() + resolutionAt, resolutionSize, '\0');
    return bytes;
}

} // namespace

const Codec bmpCodec{PictureKind::Bmp, probe, decode, encode};

} // namespace picture
