/*
 * Keeps a sheet of pixels as square tiles, each either one value for all its pixels or a counted
 * buffer that copies of the sheet share. Changes go through writable(), which gives a tile a
 * buffer of its own and a new stamp, so that comparing two sheets can skip tiles with equal
 * stamps. Larger operations run over the tiles in parallel, each task touching only its own tile,
 * after the list of tiles has been detached once. After writing an image or resizing, simplify()
 * turns buffers of one value back into plain values.
 */
#include "imaging/engine/Tiles.h"

#include "imaging/Parallel.h"

#include <QColor>

#include <atomic>
#include <cstring>

namespace engine {

namespace {

// One counter serves all sheets, because tiles wander between them and equal stamps must mean the
// same buffer contents. It is atomic since tiles are written on several threads.
std::atomic<quint64> lastStamp = 0;
std::atomic<qint64> allBytes = 0;

template <class T>
void fillRow(uchar *to, int count, quint64 value)
{
    std::fill_n(reinterpret_cast<T *>(to), count, T(value));
}

void fillPixels(uchar *to, int count, int pixelBytes, quint64 value)
{
    if (pixelBytes == 1)
        fillRow<quint8>(to, count, value);
    else if (pixelBytes == 4)
        fillRow<quint32>(to, count, value);
    else
        fillRow<quint64>(to, count, value);
}

// The bytes above the pixel stay zero, so values of narrow pixels can be compared as whole
// numbers.
quint64 pixelAt(const uchar *bits, int pixelBytes)
{
    quint64 value = 0;
    std::memcpy(&value, bits, pixelBytes); // little-endian, as everywhere the suite runs
    return value;
}

// Rows are Side pixels apart even in a tile cut off by the sheet's edge; width and height limit
// the test to what lies on the sheet.
template <class T>
bool allEqual(const uchar *bits, int width, int height)
{
    const T first = *reinterpret_cast<const T *>(bits);
    for (int y = 0; y < height; ++y) {
        const T *row = reinterpret_cast<const T *>(bits) + y * Tiles::Side;
        if (!std::all_of(row, row + width, [first](T v) { return v == first; }))
            return false;
    }
    return true;
}

} // namespace

int bytesPerPixel(PixelType type)
{
    return type == PixelType::Byte ? 1 : type == PixelType::Rgba8 ? 4 : 8;
}

QImage::Format imageFormat(PixelType type)
{
    return type == PixelType::Byte    ? QImage::Format_Grayscale8
           : type == PixelType::Rgba8 ? QImage::Format_RGBA8888
                                      : QImage::Format_RGBA64;
}

// The first channel sits in the lowest bits, which puts the bytes in the order QImage expects:
// opaque red as Rgba8 is 0xff0000ff.
quint64 pixelOf(const QColor &color, PixelType type)
{
    const QRgba64 c = color.rgba64();
    if (type == PixelType::Rgba16)
        return quint64(c.red()) | quint64(c.green()) << 16 | quint64(c.blue()) << 32 | quint64(c.alpha()) << 48;
    if (type == PixelType::Rgba8)
        return quint32(c.red8()) | quint32(c.green8()) << 8 | quint32(c.blue8()) << 16 | quint32(c.alpha8()) << 24;
    return qGray(color.rgb());
}

QColor colorOf(quint64 p, PixelType type)
{
    if (type == PixelType::Rgba16)
        return QColor::fromRgba64(p & 0xffff, p >> 16 & 0xffff, p >> 32 & 0xffff, p >> 48);
    if (type == PixelType::Rgba8)
        return QColor(p & 255, p >> 8 & 255, p >> 16 & 255, p >> 24 & 255);
    return QColor(p & 255, p & 255, p & 255);
}

Tiles::Bits::Bits(int size) : data(new uchar[size]), bytes(size), stamp(++lastStamp)
{
    allBytes += bytes;
}

// A detached copy gets a stamp of its own, as it is about to differ from its source.
Tiles::Bits::Bits(const Bits &other) : QSharedData(other), data(new uchar[other.bytes]), bytes(other.bytes)
{
    std::memcpy(data.get(), other.data.get(), bytes);
    stamp = ++lastStamp;
    allBytes += bytes;
}

Tiles::Bits::~Bits()
{
    allBytes -= bytes;
}

// A new sheet has no buffers at all, only the fill value in each tile, so even a large blank page
// costs little.
Tiles::Tiles(QSize size, PixelType type, quint64 fill) : m_size(size), m_type(type)
{
    if (!size.isEmpty())
        m_tiles = QList<Tile>(qsizetype(columns()) * rows(), Tile{{}, fill});
}

Tiles Tiles::fromImage(const QImage &image, PixelType type)
{
    Tiles tiles(image.size(), type);
    tiles.write({}, image);
    return tiles;
}

// The result counts in tiles, not pixels. When nothing is met it is a null QRect, whose width is 0
// and whose bottom lies above its top, so the callers' loops run zero times.
QRect Tiles::tilesAt(const QRect &area) const
{
    const QRect inside = area & rect();
    return inside.isEmpty() ? QRect()
                            : QRect(QPoint(inside.left() / Side, inside.top() / Side),
                                    QPoint(inside.right() / Side, inside.bottom() / Side));
}

const uchar *Tiles::bits(int column, int row) const
{
    const auto &bits = tile(column, row).bits;
    return bits ? bits.constData()->data.get() : nullptr;
}

quint64 Tiles::stamp(int column, int row) const
{
    const Tile &t = tile(column, row);
    const QSize size = tileRect(column, row).size(); // a shared tile may go on behind the edge of this sheet
    // Nine bits each for width and height: a tile of 100 by 50 gives 100 * 512 + 50 = 51250. The
    // extent is part of the stamp because the same buffer shows fewer pixels where the sheet ends.
    const quint64 extent = quint64(size.width()) << 9 | quint64(size.height());
    // Tiles without a buffer have no stamp of their own, so one is mixed from their value. The top
    // bit sets them apart from counted stamps.
    return t.bits ? t.bits.constData()->stamp << 18 | extent
                  : (t.value * 0x9e3779b97f4a7c15u ^ t.value >> 7 ^ extent << 40) | quint64(1) << 63;
}

// Call this only on a tile of a list that is already detached, and before the change, since the
// new stamp is what tells differing() about it. Different tiles may be prepared on different
// threads.
uchar *Tiles::writable(Tile &tile) const
{
    if (!tile.bits) {
        const int pixelBytes = bytesPerPixel(m_type);
        tile.bits = new Bits(Side * Side * pixelBytes);
        // The whole tile is filled, since the caller may change only a part of it and the rest
        // must still show the old value.
        fillPixels(tile.bits->data.get(), Side * Side, pixelBytes, tile.value);
    } else {
        tile.bits->stamp = ++lastStamp; // detaches first when others share the tile
    }
    return tile.bits->data.get();
}

void Tiles::read(const QRect &area, uchar *to, qsizetype stride, quint64 outside) const
{
    const int pixelBytes = bytesPerPixel(m_type);
    const QRect inside = area & rect();
    // Where the area reaches beyond the sheet it is first filled completely with the outside
    // value; the tiles it meets are then copied over that.
    if (inside != area)
        for (int y = 0; y < area.height(); ++y)
            fillPixels(to + y * stride, area.width(), pixelBytes, outside);
    const QRect met = tilesAt(area);
    for (int row = met.top(); row <= met.bottom(); ++row) {
        for (int column = met.left(); column <= met.right(); ++column) {
            const QRect part = tileRect(column, row) & inside;
            const uchar *from = bits(column, row);
            // The first byte in the target for this tile's part: rows down from the top of the
            // area, then pixels in from its left.
            uchar *line = to + (part.top() - area.top()) * stride + qsizetype(part.left() - area.left()) * pixelBytes;
            for (int y = part.top(); y <= part.bottom(); ++y, line += stride) {
                if (from)
                    std::memcpy(line, from + ((y % Side) * Side + part.left() % Side) * pixelBytes,
                                qsizetype(part.width()) * pixelBytes);
                else
                    fillPixels(line, part.width(), pixelBytes, value(column, row));
            }
        }
    }
}

QImage Tiles::image(const QRect &area, quint64 outside) const
{
    QImage image(area.size(), imageFormat(m_type));
    if (image.isNull())
        return image;
    // Fetched once before the threads start, because bits() on a shared QImage detaches it. Each
    // run then writes only its own rows.
    uchar *bits = image.bits();
    const qsizetype stride = image.bytesPerLine();
    parallelRuns(area.height(), Side, [&](int from, int to) {
        read(QRect(area.left(), area.top() + from, area.width(), to - from), bits + from * stride, stride, outside);
    });
    return image;
}

quint64 Tiles::pixel(QPoint at, quint64 outside) const
{
    if (!rect().contains(at))
        return outside;
    const uchar *from = bits(at.x() / Side, at.y() / Side);
    const int pixelBytes = bytesPerPixel(m_type);
    return from ? pixelAt(from + ((at.y() % Side) * Side + at.x() % Side) * pixelBytes, pixelBytes)
                : value(at.x() / Side, at.y() / Side);
}

// The callback gets its part in sheet coordinates and a pointer to that part's first pixel; its
// next row is Side pixels further on, not the part's width. It runs on several threads at once.
// Tiles keep their buffers afterwards, even if they end up with one value, until simplify() is
// called.
bool Tiles::edit(const QRect &area, const std::function<void(const QRect &, uchar *)> &change, const Progress &progress)
{
    const QRect met = tilesAt(area);
    if (met.isEmpty())
        return true;
    Tile *tiles = m_tiles.data(); // detached here, once, before the cores begin
    const int pixelBytes = bytesPerPixel(m_type);
    const auto one = [&](int i) {
        // With three tiles across, task 4 is the second tile of the second row.
        const int column = met.left() + i % met.width(), row = met.top() + i / met.width();
        const QRect part = tileRect(column, row) & area;
        uchar *bits = writable(tiles[row * columns() + column]);
        change(part, bits + ((part.top() % Side) * Side + part.left() % Side) * pixelBytes);
    };
    return parallelFor(met.width() * met.height(), one, progress);
}

// The callback must treat each pixel alike, whatever its place or neighbours: a tile without a
// buffer is passed as a single pixel, any other as the full Side * Side, including what lies
// behind the sheet's edge.
void Tiles::change(const std::function<void(uchar *, int)> &each)
{
    Tile *tiles = m_tiles.data();
    parallelFor(int(m_tiles.size()), [&](int i) {
        if (tiles[i].bits) {
            each(writable(tiles[i]), Side * Side);
            return;
        }
        quint64 value = tiles[i].value;
        each(reinterpret_cast<uchar *>(&value), 1);
        tiles[i].value = value;
    });
}

void Tiles::write(QPoint at, const QImage &image)
{
    const QImage source = image.format() == imageFormat(m_type) ? image : image.convertToFormat(imageFormat(m_type));
    const int pixelBytes = bytesPerPixel(m_type);
    const QRect area(at, source.size());
    edit(area, [&](const QRect &part, uchar *bits) {
        // An image may start outside the sheet: with at.x() = -10 the part begins at 0 and copying
        // starts at column 10 of the source.
        for (int y = part.top(); y <= part.bottom(); ++y, bits += Side * pixelBytes)
            std::memcpy(bits, source.constScanLine(y - at.y()) + qsizetype(part.left() - at.x()) * pixelBytes,
                        qsizetype(part.width()) * pixelBytes);
    });
    simplify(area);
}

// Both sheets need the same pixel type, since a tile does not carry its own. Afterwards the two
// tiles share buffer and stamp, so differing() finds no change there.
void Tiles::share(int column, int row, const Tiles &from)
{
    m_tiles[row * columns() + column] = from.tile(column, row);
}

void Tiles::fill(const QRect &area, quint64 value)
{
    const QRect met = tilesAt(area);
    for (int row = met.top(); row <= met.bottom(); ++row) {
        for (int column = met.left(); column <= met.right(); ++column) {
            const QRect whole = tileRect(column, row), part = whole & area;
            Tile &tile = m_tiles[row * columns() + column];
            // A tile covered completely needs no pixels: it lets go of its buffer and keeps just
            // the value. At the edge of the sheet, covering the visible part is enough.
            if (part == whole) {
                tile = {{}, value};
                continue;
            }
            // Filling part of a plain tile with the value it already has would only create a
            // buffer and a new stamp.
            if (!tile.bits && tile.value == value)
                continue;
            const int pixelBytes = bytesPerPixel(m_type);
            uchar *bits = writable(tile) + ((part.top() % Side) * Side + part.left() % Side) * pixelBytes;
            for (int y = 0; y < part.height(); ++y)
                fillPixels(bits + y * Side * pixelBytes, part.width(), pixelBytes, value);
        }
    }
}

void Tiles::simplify(const QRect &area)
{
    const QRect met = tilesAt(area);
    Tile *tiles = m_tiles.data();
    const int pixelBytes = bytesPerPixel(m_type);
    parallelFor(met.width() * met.height(), [&](int i) {
        const int column = met.left() + i % met.width(), row = met.top() + i / met.width();
        Tile &tile = tiles[row * columns() + column];
        if (!tile.bits)
            return;
        const uchar *bits = tile.bits.constData()->data.get();
        const QSize size = tileRect(column, row).size();
        const auto equal = pixelBytes == 1 ? allEqual<quint8> : pixelBytes == 4 ? allEqual<quint32> : allEqual<quint64>;
        // Only the pixels on the sheet are compared, and what a buffer holds behind the edge is
        // given up with it. The value is read before the assignment releases the buffer.
        if (equal(bits, size.width(), size.height()))
            tile = {{}, pixelAt(bits, pixelBytes)};
    });
}

// The offset is where the old top left corner comes to lie on the new sheet. Each new tile is made
// in the cheapest way that fits: shared, taken over as a plain value, or copied pixel by pixel.
// Tiles that the old sheet does not reach keep the fill value.
Tiles Tiles::resized(QSize size, QPoint offset, quint64 fill) const
{
    if (size == m_size && offset.isNull())
        return *this;
    Tiles result(size, m_type, fill);
    // Only when the sheet moves by whole tiles do old and new borders coincide. Moved right by
    // Side, new column 1 is old column 0. Negative multiples of Side count too, as their remainder
    // is also 0.
    const bool aligned = offset.x() % Side == 0 && offset.y() % Side == 0;
    const QRect met = result.tilesAt(rect().translated(offset));
    Tile *tiles = result.m_tiles.data();
    parallelFor(met.width() * met.height(), [&](int i) {
        const int column = met.left() + i % met.width(), row = met.top() + i / met.width();
        const QRect there = result.tileRect(column, row), here = there.translated(-offset);
        Tile &tile = tiles[row * result.columns() + column];
        // A tile that reaches beyond the old sheet cannot be shared, even when aligned: its buffer
        // may hold anything behind the old edge, where the fill value has to appear.
        if (aligned && rect().contains(here)) {
            tile = this->tile(here.left() / Side, here.top() / Side);
            return;
        }
        const QRect from = tilesAt(here);
        // Even across tile borders no buffer is needed if the new tile lies wholly within one old
        // tile of a single value.
        if (rect().contains(here) && from.size() == QSize(1, 1) && !bits(from.left(), from.top())) {
            tile.value = value(from.left(), from.top());
            return;
        }
        const int pixelBytes = bytesPerPixel(m_type);
        read(here, result.writable(tile), Side * pixelBytes, fill);
    });
    result.simplify(result.rect());
    return result;
}

Tiles Tiles::converted(PixelType type) const
{
    if (type == m_type)
        return *this;
    Tiles result(m_size, type);
    Tile *tiles = result.m_tiles.data();
    parallelFor(int(m_tiles.size()), [&](int i) {
        const Tile &from = m_tiles.at(i);
        if (!from.bits) {
            tiles[i].value = pixelOf(colorOf(from.value, m_type), type);
            return;
        }
        const int column = i % columns(), row = i / columns();
        const QSize size = tileRect(column, row).size();
        const uchar *source = from.bits.constData()->data.get();
        uchar *to = result.writable(tiles[i]);
        if (m_type == PixelType::Rgba8 && type == PixelType::Rgba16) {
            // 257 maps 0 to 0 and 255 to 65535, so the full range is kept.
            for (int n = 0; n < Side * Side * 4; ++n)
                reinterpret_cast<quint16 *>(to)[n] = source[n] * 257;
        } else if (m_type == PixelType::Rgba16 && type == PixelType::Rgba8) {
            // Rounds to the nearest step: 128 gives 0 and 129 gives 1. A value widened from 8 bits
            // comes back unchanged, as 128 * 257 + 128 divided by 257 is again 128.
            for (int n = 0; n < Side * Side * 4; ++n)
                to[n] = (reinterpret_cast<const quint16 *>(source)[n] + 128) / 257;
        } else {
            // Wraps the tile's buffer without copying it, so the buffer must outlive this image.
            // The row length is that of a full tile, even where the sheet's edge cuts it off.
            const QImage old(source, size.width(), size.height(), Side * bytesPerPixel(m_type), imageFormat(m_type));
            const QImage now = old.convertToFormat(imageFormat(type));
            for (int y = 0; y < size.height(); ++y)
                std::memcpy(to + y * Side * bytesPerPixel(type), now.constScanLine(y),
                            qsizetype(size.width()) * bytesPerPixel(type));
        }
    });
    return result;
}

// The smallest rectangle around the pixels that count, or a null one if there are none. The
// predicate is called from several threads, and just once for a tile without a buffer.
QRect Tiles::boundsOf(const std::function<bool(quint64)> &counts) const
{
    const int pixelBytes = bytesPerPixel(m_type);
    QList<QRect> found(m_tiles.size());
    QRect *out = found.data();
    parallelFor(int(m_tiles.size()), [&](int i) {
        const QRect area = tileRect(i % columns(), i / columns());
        const Tile &tile = m_tiles.at(i);
        if (!tile.bits) {
            out[i] = counts(tile.value) ? area : QRect();
            return;
        }
        const uchar *bits = tile.bits.constData()->data.get();
        int left = Side, right = -1, top = Side, bottom = -1;
        for (int y = 0; y < area.height(); ++y) {
            const uchar *line = bits + y * Side * pixelBytes;
            const auto at = [&](int x) { return counts(pixelAt(line + x * pixelBytes, pixelBytes)); };
            int x = 0;
            while (x < area.width() && !at(x))
                ++x;
            if (x == area.width())
                continue;
            left = std::min(left, x), top = std::min(top, y), bottom = y;
            // Searching from the right can stop at the furthest column found so far: after a row
            // counted at 3 and 7, a row counted only at 5 is searched no further than down to 7.
            for (x = area.width() - 1; x > right && !at(x);)
                --x;
            right = std::max(right, x);
        }
        if (bottom >= 0)
            out[i] = QRect(QPoint(left, top), QPoint(right, bottom)).translated(area.topLeft());
    });
    QRect bounds;
    for (const QRect &part : found)
        bounds |= part;
    return bounds;
}

// Answers in whole tiles and by stamps alone, without reading pixels. A tile rewritten with the
// same pixels is therefore reported as changed. Sheets of different size or type differ
// everywhere.
QRect Tiles::differing(const Tiles &other) const
{
    if (m_size != other.m_size || m_type != other.m_type)
        return rect() | other.rect();
    QRect changed;
    for (int row = 0; row < rows(); ++row)
        for (int column = 0; column < columns(); ++column)
            if (stamp(column, row) != other.stamp(column, row))
                changed |= tileRect(column, row);
    return changed;
}

// Counts the buffers that the other sheet does not hold at the same index; plain tiles count
// nothing. For a copy with two tiles changed since, that is two buffers.
qint64 Tiles::memory(const Tiles *sharedWith) const
{
    qint64 sum = 0;
    for (qsizetype i = 0; i < m_tiles.size(); ++i) {
        const auto *bits = m_tiles.at(i).bits.constData();
        const bool shared = sharedWith && i < sharedWith->m_tiles.size() && sharedWith->m_tiles.at(i).bits == bits;
        sum += bits && !shared ? bits->bytes : 0;
    }
    return sum;
}

// Each living buffer is counted once, however many sheets share it.
qint64 Tiles::totalMemory()
{
    return allBytes;
}

bool Tiles::operator==(const Tiles &other) const
{
    if (m_size != other.m_size || m_type != other.m_type)
        return false;
    for (int row = 0; row < rows(); ++row)
        for (int column = 0; column < columns(); ++column)
            if (stamp(column, row) != other.stamp(column, row) &&
                image(tileRect(column, row)) != other.image(tileRect(column, row)))
                return false;
    return true;
}

} // namespace engine
