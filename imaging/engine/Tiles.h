#pragma once

#include "platform/Progress.h"

#include <QImage>
#include <QList>
#include <QRect>
#include <QSharedData>

#include <functional>

namespace engine {

// What one pixel of a sheet is. Grey layers are kept as colour with three equal channels, so that every filter,
// blend and brush exists once; a tile of one colour costs nothing either way.
enum class PixelType : quint8 { Byte, Rgba8, Rgba16 };

int bytesPerPixel(PixelType type);
QImage::Format imageFormat(PixelType type);

// A pixel as one number, in memory order.
quint64 pixelOf(const QColor &color, PixelType type);
QColor colorOf(quint64 pixel, PixelType type);

// Pixels of any extent in square tiles. Copies share their tiles until one side writes, so a copy is a snapshot:
// cheap to keep for undo, safe to read on any thread while the owner goes on. A tile of one value is one value.
class Tiles
{
public:
    static constexpr int Side = 256;

    Tiles() = default;
    Tiles(QSize size, PixelType type, quint64 fill = 0);
    static Tiles fromImage(const QImage &image, PixelType type);

    QSize size() const { return m_size; }
    QRect rect() const { return {QPoint(), m_size}; }
    PixelType type() const { return m_type; }
    bool isNull() const { return m_tiles.isEmpty(); }
    int columns() const { return (m_size.width() + Side - 1) / Side; }
    int rows() const { return (m_size.height() + Side - 1) / Side; }
    QRect tileRect(int column, int row) const { return QRect(column * Side, row * Side, Side, Side) & rect(); }
    QRect tilesAt(const QRect &area) const; // columns and rows that an area meets

    const uchar *bits(int column, int row) const; // rows of Side pixels; null: value() stands for all
    quint64 value(int column, int row) const { return tile(column, row).value; }
    quint64 stamp(int column, int row) const; // equal stamps: as many pixels, and equal ones

    QImage image(const QRect &area, quint64 outside = 0) const;
    QImage image() const { return image(rect()); }
    void read(const QRect &area, uchar *to, qsizetype stride, quint64 outside = 0) const;
    quint64 pixel(QPoint at, quint64 outside = 0) const;

    void write(QPoint at, const QImage &image);
    void share(int column, int row, const Tiles &from); // takes that tile of pixels of the same size and type
    void fill(const QRect &area, quint64 value);
    // Hands every tile that the area meets to change, on several cores: bits is the pixel at part's top left,
    // whose rows are Side pixels apart. False when progress stopped it half-way.
    bool edit(const QRect &area, const std::function<void(const QRect &part, uchar *bits)> &change,
              const Progress &progress = {});
    // The same change for every pixel, wherever it lies: tiles of one value stay so.
    void change(const std::function<void(uchar *pixels, int count)> &each);
    void simplify(const QRect &area); // finds tiles that became one value

    Tiles resized(QSize size, QPoint offset, quint64 fill) const; // old pixels lie at offset
    Tiles converted(PixelType type) const;
    QRect boundsOf(const std::function<bool(quint64 pixel)> &counts) const;
    QRect differing(const Tiles &other) const; // where whole tiles differ
    qint64 memory(const Tiles *sharedWith = nullptr) const;
    static qint64 totalMemory(); // of all tiles that exist

    bool operator==(const Tiles &other) const; // by pixels

private:
    struct Bits : QSharedData
    {
        explicit Bits(int bytes);
        Bits(const Bits &other);
        ~Bits();
        std::unique_ptr<uchar[]> data;
        int bytes;
        quint64 stamp;
    };
    struct Tile
    {
        QSharedDataPointer<Bits> bits;
        quint64 value = 0;
    };
    const Tile &tile(int column, int row) const { return m_tiles.at(row * columns() + column); }
    uchar *writable(Tile &tile) const;

    QSize m_size;
    PixelType m_type = PixelType::Rgba8;
    QList<Tile> m_tiles;
};

} // namespace engine
