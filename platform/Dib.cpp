/*
 * Converts between packed bitmaps and QImage. On the way in, fromDib finds where the pixels begin
 * and passes both halves to decodeDib, which parses the header, gathers the palette and picks
 * readRuns or readPlain by compression and depth. Whole pictures in place of pixels go to
 * decodePacked, which hands BMP files back to fromDib and leaves the others to QImageReader. These
 * steps share the Header that readHeader has checked and normalised. On the way out, toDib
 * flattens the image to the wanted depth and writes header, palette and rows.
 */
#include "platform/Dib.h"

#include "platform/Bytes.h"

#include <QBuffer>
#include <QImageReader>
#include <QPainter>
#include <QtEndian>

#include <algorithm>
#include <array>
#include <bit>

using namespace Qt::StringLiterals;

namespace {

// Bounds width times height, so that later products of row size and height stay far within 64
// bits.
constexpr qint64 mostPixels = 1'000'000'000;

// The values are the numbers stored at offset 16 of the header.
enum Compression { Plain = 0, Rle8 = 1, Rle4 = 2, Masks = 3, Jpeg = 4, Png = 5, AlphaMasks = 6 };

// The header after normalising: height is positive with its sign moved to topDown, and masks are
// filled in even where the file names none.
struct Header
{
    qint64 size = 0; // of the header itself
    qint64 width = 0, height = 0;
    bool topDown = false;
    int bits = 0;
    // For up to 8 bits colors is the real size of the palette. Above that it stays as stored, so
    // that tableEnd also skips a palette which the pixels do not use.
    quint32 compression = Plain, colors = 0;
    int colorBytes = 4; // an entry of the colour table
    int perMetreX = 0, perMetreY = 0;
    // An alpha mask of 0 means that the picture is opaque.
    std::array<quint32, 4> masks{}; // red, green, blue, alpha
    qint64 maskBytes = 0;           // behind the header

    qint64 tableStart() const { return size + maskBytes; }
    qint64 tableEnd() const { return tableStart() + qint64(colors) * colorBytes; }
    // Rows are padded to whole groups of 4 bytes: 13 pixels of 24 bits use 39 bytes and take 40.
    qint64 rowBytes() const { return (width * bits + 31) / 32 * 4; }
};

Error damaged()
{
    return {ErrorCode::CannotDecode, u"The bitmap is damaged."_s};
}

Result<Header> readHeader(const Bytes &data)
{
    Header h;
    h.size = data.u32(0);
    if (h.size == 12) { // the oldest form: 16-bit sizes, colours of three bytes
        h.width = data.u16(4);
        h.height = data.u16(6);
        h.bits = data.u16(10);
        h.colorBytes = 3;
    } else if (h.size >= 40 && h.size <= 256) {
        h.width = data.i32(4);
        h.height = data.i32(8);
        h.bits = data.u16(14);
        h.compression = data.u32(16);
        h.perMetreX = data.i32(24);
        h.perMetreY = data.i32(28);
        h.colors = data.u32(32);
    } else {
        return damaged();
    }
    if (!data.holds(0, h.size))
        return damaged();
    // The sign must be read before it is dropped: a height of -2 means two rows, top row first. In
    // 64 bits even the lowest 32-bit number has a positive counterpart.
    h.topDown = h.height < 0;
    h.height = std::abs(h.height);
    // Dividing instead of multiplying keeps the test itself from overflowing.
    if (h.width <= 0 || h.height == 0 || h.width > mostPixels / h.height)
        return damaged();
    // A count of 0 stands for the full palette, 16 colours at 4 bits, and larger counts are cut to
    // it. The 12-byte header has no such field.
    if (h.bits <= 8)
        h.colors = h.colors && h.size != 12 ? std::min(h.colors, 1u << h.bits) : 1u << h.bits;

    if (h.compression == Masks || h.compression == AlphaMasks) {
        // Only the 40-byte header has its masks behind it, which moves the colour table. Longer
        // headers contain them, but at the same offset 40, so one loop reads both.
        if (h.size == 40)
            h.maskBytes = h.compression == Masks ? 12 : 16;
        const bool hasAlpha = h.size >= 56 || h.maskBytes == 16;
        for (int i = 0; i < (hasAlpha ? 4 : 3); ++i)
            h.masks[i] = data.u32(40 + 4 * i);
    } else if (h.bits == 16) {
        // Without masks, 16 bits mean five for each colour and an unused top bit.
        h.masks = {0x7C00, 0x3E0, 0x1F, 0};
    } else {
        h.masks = {0xFF0000, 0xFF00, 0xFF, 0};
    }
    return h;
}

QList<QRgb> readColors(const Header &h, const Bytes &header, const DibParts &parts)
{
    // The list has an entry for every index the depth can express, so pixels beyond a short table
    // come out black.
    QList<QRgb> colors(1 << h.bits, qRgb(0, 0, 0));
    // Counts the whole entries really present, whatever the header claims; it is 0 if the bytes
    // end before the table.
    const qint64 held = std::max<qint64>(0, header.size() - h.tableStart()) / h.colorBytes;
    if (h.bits == 1 && held < 2)
        return {parts.monochrome[0], parts.monochrome[1]};
    for (int i = 0; i < std::min<qint64>(h.colors, held); ++i) {
        const quint64 at = quint64(h.tableStart() + qint64(i) * h.colorBytes);
        // Entries are stored as blue, green, red.
        colors[i] = qRgb(header.u8(at + 2), header.u8(at + 1), header.u8(at));
    }
    return colors;
}

// The bits of a mask spread to the range 0 to 255.
struct Channel
{
    // For a mask of 0, countr_zero would give 32, and shifting a 32-bit number that far is
    // undefined.
    explicit Channel(quint32 mask) : shift(mask ? std::countr_zero(mask) : 0), most(mask >> shift) {}
    int operator()(quint32 pixel) const
    {
        // Scales with rounding: 16 out of 31 gives (16 * 255 + 15) / 31 = 132. An empty mask gives
        // 0 instead of a division by zero, and 64 bits leave room for a mask of all 32 bits.
        return most ? int((quint64((pixel >> shift) & most) * 255 + most / 2) / most) : 0;
    }
    // Must stay declared before most, whose initialiser uses it.
    int shift;
    quint32 most;
};

// Expects 16 or 32 bits; readPlain deals with the other depths before it gets here.
void readMaskedRow(const Header &h, const uchar *from, QRgb *to)
{
    const Channel red(h.masks[0]), green(h.masks[1]), blue(h.masks[2]), alpha(h.masks[3]);
    for (qint64 x = 0; x < h.width; ++x) {
        const quint32 p = h.bits == 16 ? qFromLittleEndian<quint16>(from + 2 * x)
                                       : qFromLittleEndian<quint32>(from + 4 * x);
        to[x] = qRgba(red(p), green(p), blue(p), h.masks[3] ? alpha(p) : 255);
    }
}

// Plain pictures of 32 bits have room for alpha, which some writers use and most leave zero.
bool usesFourthByte(const Header &h, const uchar *pixels)
{
    // Rows of 32 bits need no padding, so the picture can be scanned as one run. The caller must
    // have checked that all rows are there.
    const qint64 count = h.width * h.height;
    for (qint64 i = 0; i < count; ++i) {
        if (pixels[4 * i + 3])
            return true;
    }
    return false;
}

// The result is null if the memory cannot be had; callers turn that into an error.
QImage newImage(const Header &h, QImage::Format format)
{
    QImage image(int(h.width), int(h.height), format);
    if (!image.isNull()) {
        image.setDotsPerMeterX(std::max(0, h.perMetreX));
        image.setDotsPerMeterY(std::max(0, h.perMetreY));
    }
    return image;
}

// Takes the header by value because it may add an alpha mask for this picture.
Result<QImage> readPlain(Header h, const QList<QRgb> &colors, const Bytes &pixels)
{
    const qint64 row = h.rowBytes(), lastRow = (h.width * h.bits + 7) / 8;
    // The last row may lack its padding: 16 pixels of 1 bit need 2 bytes there, not 4.
    if (!pixels.holds(0, quint64(row * (h.height - 1) + lastRow)))
        return damaged();
    const auto *data = reinterpret_cast<const uchar *>(pixels.view().data());

    // A single fourth byte other than 0 turns alpha on for the whole picture. If all are 0, taking
    // them as alpha would make it invisible.
    if (h.bits == 32 && h.compression == Plain && usesFourthByte(h, data))
        h.masks[3] = 0xFF000000;
    // Depths of 2 and 4 bits are widened to one byte per pixel, as QImage has no format for them.
    const QImage::Format format = h.bits == 1       ? QImage::Format_Mono
                                  : h.bits <= 8     ? QImage::Format_Indexed8
                                  : h.masks[3] != 0 ? QImage::Format_ARGB32
                                                    : QImage::Format_RGB32;
    QImage image = newImage(h, format);
    if (image.isNull())
        return {ErrorCode::Memory};
    if (h.bits <= 8)
        image.setColorTable(colors);

    // Here the stored bytes already match QRgb in memory, so whole rows can be copied.
    const bool native = h.bits == 32 && h.masks[0] == 0xFF0000 && h.masks[1] == 0xFF00 && h.masks[2] == 0xFF &&
                        (h.masks[3] == 0 || h.masks[3] == 0xFF000000) && Q_BYTE_ORDER == Q_LITTLE_ENDIAN;
    for (qint64 y = 0; y < h.height; ++y) {
        // Rows normally run from the bottom up: with 5 rows, y = 0 reads stored row 4.
        const uchar *from = data + row * (h.topDown ? y : h.height - 1 - y);
        uchar *to = image.scanLine(int(y));
        auto *rgb = reinterpret_cast<QRgb *>(to);
        if (h.bits == 1 || h.bits == 8) {
            // Copies only the used bytes, since the last stored row may end there.
            std::memcpy(to, from, size_t(lastRow));
        } else if (h.bits == 2) {
            // The leftmost pixel sits in the highest bits: 0x1B gives 0, 1, 2, 3.
            for (qint64 x = 0; x < h.width; ++x)
                to[x] = from[x / 4] >> (6 - 2 * (x % 4)) & 3;
        } else if (h.bits == 4) {
            // The high half comes first: 0xA5 gives 10, then 5.
            for (qint64 x = 0; x < h.width; ++x)
                to[x] = x % 2 ? from[x / 2] & 15 : from[x / 2] >> 4;
        } else if (h.bits == 24) {
            for (qint64 x = 0; x < h.width; ++x)
                rgb[x] = qRgb(from[3 * x + 2], from[3 * x + 1], from[3 * x]);
        } else if (native) {
            std::memcpy(to, from, size_t(lastRow));
            if (!h.masks[3]) {
                // The fourth byte is not alpha here, and Format_RGB32 wants it to be 0xFF.
                for (qint64 x = 0; x < h.width; ++x)
                    rgb[x] |= 0xFF000000;
            }
        } else {
            readMaskedRow(h, from, rgb);
        }
    }
    return image;
}

// Run-length forms: pairs of count and value; a count of 0 introduces line end, end, a jump or plain pixels.
Result<QImage> readRuns(const Header &h, const QList<QRgb> &colors, const Bytes &pixels)
{
    // Two bytes give at most 255 pixels: what claims more than that is no picture.
    if (h.width * h.height > (qint64(pixels.size()) + 2) * 256)
        return damaged();
    QImage image = newImage(h, QImage::Format_Indexed8);
    if (image.isNull())
        return {ErrorCode::Memory};
    image.setColorTable(colors);
    // Jumps, short lines and an early end leave pixels unwritten; they show colour 0.
    image.fill(0);

    const bool four = h.bits == 4;
    qint64 x = 0, y = 0;
    // Pixels outside the picture are dropped but still move x, so a run that is too long never
    // spills into the next row.
    const auto put = [&](int index) {
        if (x < h.width && y < h.height)
            image.scanLine(int(h.topDown ? y : h.height - 1 - y))[x] = uchar(index);
        ++x;
    };
    // Ends after the last row or at an end mark; data that stops before either is damaged.
    for (qint64 at = 0; y < h.height;) {
        if (!pixels.holds(at, 2))
            return damaged();
        const int count = pixels.u8(at), value = pixels.u8(at + 1);
        at += 2;
        if (count) {
            // At 4 bits the value holds two colours that alternate: count 3 with 0x12 gives 1, 2,
            // 1.
            for (int i = 0; i < count; ++i)
                put(four ? (i % 2 ? value & 15 : value >> 4) : value);
        } else if (value == 0) {
            x = 0;
            ++y;
        } else if (value == 1) {
            break;
        } else if (value == 2) {
            // A jump counts from the present position, so unlike a line end it keeps x.
            x += pixels.u8(at);
            y += pixels.u8(at + 1);
            at += 2;
        } else {
            // Plain pixels fill an even number of bytes: 5 pixels of 4 bits take 3 bytes, and at
            // moves on by 4.
            const int length = four ? (value + 1) / 2 : value;
            if (!pixels.holds(at, length))
                return damaged();
            for (int i = 0; i < value; ++i)
                put(four ? (i % 2 ? pixels.u8(at + i / 2) & 15 : pixels.u8(at + i / 2) >> 4) : pixels.u8(at + i));
            at += (length + 1) / 2 * 2;
        }
    }
    return image;
}

QImage onWhite(const QImage &image)
{
    if (!image.hasAlphaChannel())
        return image;
    // A new image has a default resolution, so that of the source is carried over.
    QImage flat(image.size(), QImage::Format_RGB32);
    flat.setDotsPerMeterX(image.dotsPerMeterX());
    flat.setDotsPerMeterY(image.dotsPerMeterY());
    flat.fill(Qt::white);
    QPainter(&flat).drawImage(QPoint(), image);
    return flat;
}

QImage inDepth(const QImage &image, int bits)
{
    switch (bits) {
    case 1:
        return onWhite(image).convertToFormat(QImage::Format_Mono);
    case 8:
        return onWhite(image).convertToFormat(QImage::Format_Indexed8);
    case 32:
        return image.convertToFormat(QImage::Format_ARGB32);
    default:
        // BGR888 has the byte order of stored 24-bit pixels, which lets toDib copy rows as they
        // are.
        return onWhite(image).convertToFormat(QImage::Format_BGR888);
    }
}

} // namespace

QByteArray toDib(const QImage &image, int bits)
{
    // A null image gives an empty array, not a header without pixels.
    if (image.isNull())
        return {};
    const int depth = bits == 1 || bits == 8 || bits == 32 ? bits : 24;
    const QImage stored = inDepth(image, depth);
    // row includes the padding and used does not. Only used bytes are copied, so the padding keeps
    // the zeros from the allocation.
    const qsizetype row = (qsizetype(stored.width()) * depth + 31) / 32 * 4,
                    used = (stored.width() * qsizetype(depth) + 7) / 8;
    const QList<QRgb> colors = depth <= 8 ? stored.colorTable() : QList<QRgb>();

    QByteArray dib(40 + 4 * colors.size() + row * stored.height(), '\0');
    char *to = dib.data();
    // The fourth number packs two 16-bit fields: 1 in the low half and the depth in the high half,
    // where readHeader finds it at offset 14.
    const quint32 header[] = {40,
                              quint32(stored.width()),
                              quint32(stored.height()),
                              1u | quint32(depth) << 16,
                              Plain,
                              quint32(row * stored.height()),
                              quint32(stored.dotsPerMeterX()),
                              quint32(stored.dotsPerMeterY()),
                              quint32(colors.size()),
                              0};
    for (const quint32 number : header) {
        qToLittleEndian(number, to);
        to += 4;
    }
    for (const QRgb color : colors) {
        // Clears the alpha that QRgb carries, as the fourth byte of an entry is stored as 0.
        qToLittleEndian(quint32(color & 0xFFFFFF), to);
        to += 4;
    }
    // The height is written as positive, so the bottom row has to come first.
    for (int y = stored.height() - 1; y >= 0; --y, to += row)
        std::memcpy(to, stored.constScanLine(y), size_t(used));
    return dib;
}

Result<QImage> decodeDib(const DibParts &parts)
{
    const Bytes header(parts.header);
    const Result<Header> read = readHeader(header);
    if (!read)
        return read.error();
    const Header &h = *read;
    const Bytes pixels(parts.pixels);
    // Comes before the check of the depth, because the embedded file brings its own.
    if (h.compression == Jpeg || h.compression == Png)
        return decodePacked(parts.pixels);

    // readColors shifts by the depth and readPlain knows only these, so others must stop here.
    constexpr int depths[] = {1, 2, 4, 8, 16, 24, 32};
    if (std::ranges::find(depths, h.bits) == std::end(depths))
        return damaged();
    const QList<QRgb> colors = h.bits <= 8 ? readColors(h, header, parts) : QList<QRgb>();
    if ((h.compression == Rle8 && h.bits == 8) || (h.compression == Rle4 && h.bits == 4))
        return readRuns(h, colors, pixels);
    if (h.compression == Plain || ((h.compression == Masks || h.compression == AlphaMasks) && h.bits >= 16))
        return readPlain(h, colors, pixels);
    return damaged();
}

Result<QImage> decodePacked(QByteArrayView file)
{
    QByteArray bytes = file.toByteArray();
    if (bytes.startsWith("BM"))
        return fromDib(bytes);
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    static const QByteArrayList known{"png", "jpeg", "gif", "tiff"}; // others may name files to read
    // The limit is 268435456 pixels: 16384 by 16384 just passes. Format and size are tested ahead
    // of read, so a refused picture is never decoded.
    constexpr qint64 most = 1 << 28;                                 // a few bytes can stand for that many pixels
    const QSize size = reader.size();
    QImage image;
    if (!known.contains(reader.format()) || qint64(size.width()) * size.height() > most || !reader.read(&image))
        return damaged();
    return image;
}

Result<QImage> fromDib(const QByteArray &dib)
{
    if (dib.startsWith("\xFF\xD8"))
        return decodePacked(dib);
    const Bytes all(dib);
    const bool isFile = dib.startsWith("BM");
    // From here on, offsets count from the header, whether or not a file header came first.
    const Bytes data = isFile ? all.from(14) : all;
    const Result<Header> header = readHeader(data);
    if (!header)
        return header.error();
    qint64 start = header->tableEnd();
    // The offset in a file counts from its very start: 54 becomes 40. One that points into the
    // header is ignored in favour of the end of the colour table.
    if (isFile && all.u32(10) >= 14 + header->size)
        start = qint64(all.u32(10)) - 14;
    if (start > data.size())
        return damaged();
    // Everything ahead of the pixels goes along as header, so decodeDib finds masks and palette in
    // it.
    return decodeDib({data.view().first(start), data.view().sliced(start)});
}
