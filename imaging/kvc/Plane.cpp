/*
 * Stores pictures as encoded tiles and decodes them when pixels are asked for. A Store gives out
 * ranges of bytes from memory or from an open file; a Plane checks and decodes its tiles and joins
 * them into the wanted part; a PlanePair puts colours and a separate opacity together. A tile
 * without bytes is a hole and not damage, whereas one that does not match its plane sets the
 * damaged flag and is then treated like a hole.
 */
#include "imaging/kvc/Plane.h"

#include "imaging/Parallel.h"

namespace kvc {

Result<std::shared_ptr<Store>> Store::open(const picture::Source &source)
{
    auto store = std::make_shared<Store>();
    if (source.isBytes()) {
        store->m_bytes = *source.bytes();
        store->m_size = store->m_bytes.size();
        return store;
    }
    store->m_file = std::make_unique<QFile>(source.path());
    if (!store->m_file->exists())
        return ErrorCode::NoSuchFile;
    if (!store->m_file->open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        return Error(ErrorCode::CannotOpen, store->m_file->errorString());
    // The size is taken once, and read keeps to it from then on.
    store->m_size = store->m_file->size();
    return store;
}

// May return fewer bytes than asked for: of 100 bytes, 20 from offset 90 give 10. An offset
// outside gives none.
QByteArray Store::read(qint64 offset, qint64 size)
{
    if (offset < 0 || size < 0 || offset >= m_size)
        return {};
    // Compared with what is left instead of adding offset and size, a sum that could overflow with
    // huge numbers.
    size = std::min(size, m_size - offset);
    if (!m_file)
        return m_bytes.sliced(offset, size);
    // A file has one position, so seek and read must stay together when several threads ask. Bytes
    // in memory are only read and need no lock.
    const QMutexLocker lock(&m_lock);
    return m_file->seek(offset) ? m_file->read(size) : QByteArray();
}

namespace {

void note(bool *damaged)
{
    if (damaged)
        *damaged = true;
}

PictureKind kindOf(Plane::Codec codec)
{
    return codec == Plane::Jpeg ? PictureKind::Jpeg : PictureKind::Png;
}

// An opaque picture gets room for what is transparent; masks have black there.
QImage withRoomForHoles(const QImage &image)
{
    if (image.hasAlphaChannel() || image.format() == QImage::Format_Grayscale8)
        return image;
    return image.convertToFormat(image.depth() == 64 ? QImage::Format_RGBA64 : QImage::Format_ARGB32);
}

// `area` is in the coordinates of `to`, and `at` is where the top left of `from` lies in them.
// Both pictures need the same format, with whole bytes per pixel.
void copyRect(QImage &to, const QImage &from, QPoint at, const QRect &area)
{
    const int bytes = from.depth() / 8;
    for (int y = area.top(); y <= area.bottom(); ++y)
        std::copy_n(from.constScanLine(y - at.y()) + qsizetype(area.left() - at.x()) * bytes,
                    qsizetype(area.width()) * bytes, to.scanLine(y) + qsizetype(area.left()) * bytes);
}

// Zero bytes mean transparent in formats with alpha and black in grey ones.
void clearRect(QImage &image, const QRect &area)
{
    const int bytes = image.depth() / 8;
    for (int y = area.top(); y <= area.bottom(); ++y)
        std::fill_n(image.scanLine(y) + qsizetype(area.left()) * bytes, qsizetype(area.width()) * bytes, 0);
}

} // namespace

QRect Plane::tileRect(int index) const
{
    // A side of 0 means a single tile as large as the plane.
    if (!tileSide)
        return QRect({}, size);
    const QPoint at(index % columns() * tileSide, index / columns() * tileSide);
    // Tiles at the right and bottom are cut to the plane. With a side of 256 and 4 columns, tile 7
    // of a 1000 x 600 plane starts at (768, 256) and is 232 x 256.
    return QRect(at, QSize(tileSide, tileSide)) & QRect({}, size);
}

QImage Plane::tile(int index, bool *damaged) const
{
    const Stream &stream = tiles[index];
    if (stream.isEmpty())
        return {};
    const QByteArray bytes = stream.bytes();
    const Result<picture::Info> info = picture::probe(bytes);
    // Kind and size are compared before decoding, so a tile that does not fit costs no full
    // decode, and part can rely on each tile filling its rectangle.
    if (!info || info->kind != kindOf(codec) || info->pages[0].size != tileRect(index).size()) {
        note(damaged);
        return {};
    }
    // Not turned upright, since the size was checked as stored.
    Result<QImage> image = picture::decode(bytes, {.upright = false, .deep = true});
    if (!image) {
        note(damaged);
        return {};
    }
    return *std::move(image);
}

QImage Plane::part(const QRect &wanted, bool *damaged) const
{
    const QRect area = wanted & QRect({}, size);
    if (isNull() || area.isEmpty())
        return {};
    if (tiles.size() == 1) {
        const QImage all = tile(0, damaged);
        return area.size() == size ? all : all.copy(area);
    }
    struct Piece
    {
        int index;
        QImage image;
        bool damaged = false;
    };
    QImage result;
    bool holes = false;
    // One row of tiles at a time: its tiles are decoded side by side, then copied in order, so
    // only one row is held decoded.
    for (int row = area.top() / tileSide; row <= area.bottom() / tileSide; ++row) {
        QList<Piece> pieces;
        for (int column = area.left() / tileSide; column <= area.right() / tileSide; ++column)
            pieces.append(Piece{row * columns() + column, {}});
        // Taken before the threads start, so that they write straight into separate pieces. Each
        // has its own damaged flag too, and `damaged` itself is set only afterwards, by this
        // thread.
        Piece *const first = pieces.data();
        parallelFor(int(pieces.size()), [&](int i) { first[i].image = tile(first[i].index, &first[i].damaged); });
        for (const Piece &one : std::as_const(pieces)) {
            QImage piece = one.image;
            if (one.damaged)
                note(damaged);
            // The tile's place within the result; it may stick out. For an area starting at x =
            // 300, the tile at 256 lands at -44.
            const QRect place = tileRect(one.index).translated(-area.topLeft());
            // A hole needs a result with opacity. If none exists yet, `holes` remembers it for
            // later. An opaque one is converted, which makes its unfilled pixels opaque black, so
            // the place must be cleared as well.
            if (piece.isNull()) {
                holes = true;
                if (!result.isNull()) {
                    result = withRoomForHoles(result);
                    clearRect(result, place & result.rect());
                }
                continue;
            }
            // Tiles may have different palettes, and copyRect cannot handle pixels smaller than a
            // byte.
            if (piece.depth() < 8 || piece.format() == QImage::Format_Indexed8)
                piece = piece.convertToFormat(QImage::Format_ARGB32);
            // The first tile with pixels settles format and resolution; if there is none, the
            // result stays null.
            if (result.isNull()) {
                result = QImage(area.size(), holes ? withRoomForHoles(piece).format() : piece.format());
                if (result.isNull())
                    return {};
                result.fill(piece.format() == QImage::Format_Grayscale8 ? Qt::black : Qt::transparent);
                result.setDotsPerMeterX(piece.dotsPerMeterX());
                result.setDotsPerMeterY(piece.dotsPerMeterY());
            } else if (piece.hasAlphaChannel() && !result.hasAlphaChannel()) {
                // A later tile with opacity widens the whole result, so that its transparency is
                // not lost in the copy.
                result = result.convertToFormat(piece.format());
            }
            copyRect(result, piece.convertToFormat(result.format()), place.topLeft(), place & result.rect());
        }
    }
    return result;
}

QImage Plane::scaled(QSize wanted, bool *damaged) const
{
    // The short way works only for a single JPEG tile at another size; everything else is decoded
    // in full and then resized.
    if (wanted.isEmpty() || wanted == size || tiles.size() != 1 || codec != Jpeg)
        return picture::resized(image(damaged), wanted);
    // A JPEG is read at a smaller size much faster.
    const QByteArray bytes = tiles[0].bytes();
    const Result<picture::Info> info = picture::probe(bytes);
    const Result<QImage> image = info && info->kind == PictureKind::Jpeg && info->pages[0].size == size
                                     ? picture::decode(bytes, {.size = wanted, .upright = false})
                                     : ErrorCode::CannotDecode;
    if (!image)
        note(damaged);
    return image.value_or(QImage());
}

Result<Plane> Plane::fromImage(const QImage &image, Codec codec, int quality, int tileSide)
{
    Plane plane{codec, tileSide, image.size(), {}};
    // Row by row from the top left, the order that tileRect expects. The first tile that fails
    // ends it with its error.
    for (int i = 0; i < plane.columns() * plane.rows(); ++i) {
        Result<QByteArray> bytes = picture::encode(tileSide ? image.copy(plane.tileRect(i)) : image, kindOf(codec),
                                                   {.quality = quality});
        if (!bytes)
            return bytes.error();
        plane.tiles.append(Stream(*std::move(bytes)));
    }
    return plane;
}

// The bytes are taken as they are; whether codec and size fit them is checked when the plane is
// read.
Plane Plane::fromFile(const QByteArray &bytes, Codec codec, QSize size)
{
    return {codec, 0, size, {Stream(bytes)}};
}

QImage PlanePair::image(QSize wanted, bool *damaged) const
{
    QImage image = colors.scaled(wanted, damaged);
    if (image.isNull() || opacity.isNull())
        return image;
    image = image.convertToFormat(QImage::Format_ARGB32);
    // Both planes are read at the same wanted size, so the opacity matches the colours pixel by
    // pixel.
    image.setAlphaChannel(opacity.scaled(wanted, damaged).convertToFormat(QImage::Format_Grayscale8));
    return image;
}

Result<PlanePair> PlanePair::fromImage(const QImage &image, const Packing &packing)
{
    constexpr int leastJpegSide = 64;
    // Grey, indexed and one-bit pictures have a lower depth and become PNG, as does anything with
    // a side under 64 pixels.
    const bool jpeg = !packing.lossless && image.depth() >= 24 && image.width() >= leastJpegSide &&
                      image.height() >= leastJpegSide;
    PlanePair pair;
    // JPEG carries no opacity, so it goes into a plane of its own; a PNG keeps it with the
    // colours.
    const bool apart = jpeg && image.hasAlphaChannel();
    const QImage colors = apart ? image.convertToFormat(QImage::Format_RGB32) : image;
    Result<Plane> plane = Plane::fromImage(colors, jpeg ? Plane::Jpeg : Plane::Png,
                                           packing.quality > 0 ? packing.quality : 95, packing.tileSide);
    if (!plane)
        return plane.error();
    pair.colors = *std::move(plane);
    if (apart) {
        QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
        // Both formats have one byte per pixel, so only the meaning changes: opacity 255 becomes
        // white.
        alpha.reinterpretAsFormat(QImage::Format_Grayscale8);
        plane = Plane::fromImage(alpha, Plane::Png, -1, packing.tileSide);
        if (!plane)
            return plane.error();
        pair.opacity = *std::move(plane);
    }
    return pair;
}

} // namespace kvc
