#pragma once

#include "imaging/Picture.h"

#include <QFile>
#include <QMutex>

#include <memory>

namespace kvc {

// An open file, or bytes in memory, read in pieces from any thread. It stays readable when a newer file takes
// its place.
class Store
{
public:
    static Result<std::shared_ptr<Store>> open(const picture::Source &source);
    qint64 size() const { return m_size; }
    QByteArray read(qint64 offset, qint64 size); // fewer at the end

private:
    std::unique_ptr<QFile> m_file;
    QMutex m_lock;
    QByteArray m_bytes;
    qint64 m_size = 0;
};

// Encoded bytes: in memory, or still in the file that they were read from. Copies share them.
class Stream
{
public:
    Stream() = default;
    Stream(QByteArray bytes) : m_bytes(std::move(bytes)), m_size(m_bytes.size()) {}
    Stream(std::shared_ptr<Store> file, qint64 offset, qint64 size)
        : m_file(std::move(file)), m_offset(offset), m_size(size)
    {}
    qint64 size() const { return m_size; }
    bool isEmpty() const { return !m_size; }
    QByteArray bytes() const { return m_file ? m_file->read(m_offset, m_size) : m_bytes; }

private:
    std::shared_ptr<Store> m_file;
    QByteArray m_bytes;
    qint64 m_offset = 0, m_size = 0;
};

// How pixels are packed for a file.
struct Packing
{
    bool lossless = true;
    int quality = 95; // where not lossless
    int tileSide = 0; // 0: one piece
};

// The pixels of a layer, a mask or a merged page: one picture, or tiles row by row.
// A tile without bytes is transparent; in masks it is black.
struct Plane
{
    enum Codec : quint16 { Png = 1, Jpeg = 2 };
    Codec codec = Png;
    int tileSide = 0;
    QSize size;
    QList<Stream> tiles;

    bool isNull() const { return tiles.isEmpty(); }
    int columns() const { return tileSide ? (size.width() + tileSide - 1) / tileSide : 1; }
    int rows() const { return tileSide ? (size.height() + tileSide - 1) / tileSide : 1; }
    QRect tileRect(int index) const;

    // Some tiles cannot be read: they are left empty, and damaged is set.
    QImage image(bool *damaged = nullptr) const { return part(QRect({}, size), damaged); }
    QImage part(const QRect &area, bool *damaged = nullptr) const; // reads only the tiles that it meets
    QImage scaled(QSize wanted, bool *damaged = nullptr) const;
    QImage tile(int index, bool *damaged = nullptr) const;

    static Result<Plane> fromImage(const QImage &image, Codec codec = Png, int quality = 95, int tileSide = 0);
    static Plane fromFile(const QByteArray &bytes, Codec codec, QSize size); // one piece, taken as it is
};

// A picture as one or two planes: the second holds the opacity that a JPEG has no room for.
struct PlanePair
{
    Plane colors, opacity;

    QImage image(QSize wanted = {}, bool *damaged = nullptr) const;
    static Result<PlanePair> fromImage(const QImage &image, const Packing &packing = {});
};

} // namespace kvc
