/*
 * Turns a page file into a Document without loading its pixels. read() opens the source as a
 * Store, checks the header and the checksum of the index, then hands the index to a Reader, which
 * walks it as nested records: document, page, layer or mask. Pixels and layout tables become
 * Streams that share the Store and are read on demand. Damage inside nested records sets one flag
 * that document() tests at the end, so the methods in between return what they have and carry on.
 */
#include "imaging/codecs/Codec.h"
#include "imaging/kvc/Document.h"
#include "imaging/kvc/Format.h"
#include "platform/Archive.h"

#include <algorithm>
#include <zlib.h>

// Sizes, counts and lengths in here come from outside: each is held against the bytes that are there.
namespace kvc {

namespace {

QString text(const QByteArray &utf8)
{
    return QString::fromUtf8(utf8).left(longestName);
}
// A 16-bit count of UTF-8 bytes, not of characters, then the bytes: "Größe" has a count of 7.
QString shortText(CArchive &ar)
{
    return text(ar.ReadBytes(ar.Get<quint16>()));
}
QPoint point(CArchive &ar)
{
    const int x = ar.Get<qint32>();
    return {x, ar.Get<qint32>()};
}
// Layers may lie beside their page. Farther out they would only take memory, gigabytes when they are merged.
template <class Item>
void bringNear(QList<Item> &items, QSize page)
{
    // The gap between an item and its page is at most this wide. On a page 1000 wide, an item 200
    // wide keeps an x from -5200 to 6000.
    constexpr int farthest = 5000;
    for (Item &item : items)
        item.at = {std::clamp(item.at.x(), -farthest - item.size.width(), farthest + page.width()),
                   std::clamp(item.at.y(), -farthest - item.size.height(), farthest + page.height())};
}
// A refused size fails the archive itself, so callers need no test of their own beyond ar.ok().
QSize size(CArchive &ar)
{
    const auto width = ar.Get<quint32>(), height = ar.Get<quint32>();
    if (!picture::checkSize(width, height))
        ar.FailDamaged();
    return ar.ok() ? QSize(int(width), int(height)) : QSize();
}

class Reader
{
public:
    explicit Reader(std::shared_ptr<Store> store) : m_store(std::move(store)) {}

    // The number of PAGE records must match the count in the header. Records with other tags go to
    // document.unknown, from where the writer puts them back.
    Result<Document> document(const QByteArray &index, quint32 pageCount)
    {
        Document document;
        const bool good = records(index, document.unknown, [&](const QByteArray &tag, const QByteArray &body) {
            if (tag == "prms")
                return parameters(body, document.parameters);
            if (tag != "PAGE")
                return false;
            document.pages.append(page(body));
            return true;
        });
        if (!good || m_failed || quint32(document.pages.size()) != pageCount)
            return ErrorCode::CannotDecode;
        return document;
    }

private:
    using Take = std::function<bool(const QByteArray &tag, const QByteArray &body)>;

    // Hands out the records of a body; those that nobody takes are kept.
    bool records(const QByteArray &body, QList<Record> &unknown, const Take &take)
    {
        CArchive ar(body);
        while (ar.BytesLeft() > 0) {
            const QByteArray tag = ar.ReadBytes(4);
            // The length leaves out the tag and itself: a name of 5 bytes takes 13 in the body.
            const QByteArray content = ar.ReadBytes(ar.Get<quint32>());
            if (!ar.ok())
                return !(m_failed = true);
            // False from take means "not mine", not "damaged"; damage is told through m_failed.
            if (!take(tag, content))
                unknown.append({tag, content});
        }
        return true;
    }

    void require(const CArchive &ar) { m_failed = m_failed || !ar.ok(); }

    // Returns true even for a damaged plane: the tag was known, so the record must not land among
    // the unknown ones. The failure travels in m_failed.
    bool plane(const QByteArray &body, Plane &plane)
    {
        CArchive ar(body);
        plane.codec = Plane::Codec(ar.Get<quint16>());
        plane.tileSide = ar.Get<quint16>();
        plane.size = size(ar);
        const auto count = ar.Get<quint32>();
        // 1000 x 600 pixels in tiles of 256 need 4 x 3 = 12 entries; without tiles there is one.
        // Each entry takes 12 bytes, 8 for the offset and 4 for the length, so a count that the
        // body cannot hold is refused before the list grows.
        if (!ar.ok() || count != quint64(plane.columns()) * quint64(plane.rows()) || !ar.CanHold(count, 12))
            return m_failed = true;
        for (quint32 i = 0; i < count; ++i) {
            const auto offset = ar.Get<quint64>();
            const auto length = ar.Get<quint32>();
            // Length 0 marks an empty tile. The offset is capped because a Stream counts in signed
            // 64 bits. Whether the bytes are really there shows when the stream is read.
            plane.tiles.append(length ? Stream(m_store, qint64(std::min<quint64>(offset, INT64_MAX)), length)
                                      : Stream());
        }
        return true;
    }

    bool parameters(const QByteArray &body, QList<ParameterSet> &sets)
    {
        CArchive ar(body);
        // Both loops also stop when the archive fails, so a huge count ends where the bytes do.
        for (auto left = ar.Get<quint32>(); left && ar.ok(); --left) {
            ParameterSet set{shortText(ar), {}};
            for (auto parameter = ar.Get<quint32>(); parameter && ar.ok(); --parameter) {
                const QString name = shortText(ar);
                const auto type = ar.Get<quint16>();
                set.parameters.append({name, type, ar.ReadBytes(ar.Get<quint32>())});
            }
            sets.append(set);
        }
        require(ar);
        return true;
    }

    // The result of records() is not needed here: a broken record has set m_failed already.
    Page page(const QByteArray &body)
    {
        Page page;
        records(body, page.unknown, [&](const QByteArray &tag, const QByteArray &content) {
            CArchive ar(content);
            if (tag == "head") {
                page.size = size(ar);
                ar >> page.perMetre;
                page.colorType = ColorType(ar.Get<quint16>());
                page.transparentPixels = ar.Get<quint16>() & 1;
                page.anchor = point(ar);
                // The extent is read as a signed pair and not through size(), so a trim is not
                // held to checkSize.
                const QPoint at = point(ar), extent = point(ar);
                page.trim = QRect(at, QSize(extent.x(), extent.y()));
                ar >> page.activeLayer >> page.backgroundIndex >> page.transparentIndex >> page.background;
                // An unusable resolution counts as none and does not cost the whole document.
                if (!std::isfinite(page.perMetre) || page.perMetre < 0)
                    page.perMetre = 0;
                require(ar);
            } else if (tag == "name") {
                page.name = text(content);
            } else if (tag == "thmb") {
                plane(content, page.thumbnail);
            } else if (tag == "merg") {
                plane(content, page.merged.colors);
            } else if (tag == "mgal") {
                plane(content, page.merged.opacity);
            } else if (tag == "LAYR") {
                page.layers.append(layer(content));
            } else if (tag == "MASK") {
                page.masks.append(mask(content));
            } else if (tag == "guid") {
                // A guide takes 16 bytes: direction, three color bytes, four bytes that are
                // skipped, and the position as a double. A shorter rest is ignored.
                while (ar.BytesLeft() >= 16) {
                    const bool vertical = ar.Get<quint8>();
                    const int red = ar.Get<quint8>(), green = ar.Get<quint8>(), blue = ar.Get<quint8>();
                    ar.Get<quint32>();
                    page.guides.append({vertical, QColor(red, green, blue), ar.Get<double>()});
                }
            } else if (tag == "palt") {
                while (ar.BytesLeft() >= 4 && page.palette.size() < 256)
                    page.palette.append(ar.Get<quint32>()); // blue, green, red, alpha: a QRgb
            } else if (tag == "chan") {
                while (ar.BytesLeft() >= 2) {
                    const bool shown = ar.Get<quint8>();
                    page.channels.append({shown, ar.Get<quint8>() != 0});
                }
            } else if (tag == "layt") {
                Layout layout;
                ar.Field<quint32>(layout.kind);
                layout.name = shortText(ar);
                // Read in a statement of its own: the arguments of a call may be evaluated in any
                // order, and the offset lies before the length.
                const auto offset = ar.Get<quint64>();
                layout.csv = Stream(m_store, qint64(std::min<quint64>(offset, INT64_MAX)), ar.Get<quint32>());
                require(ar);
                page.layouts.append(layout);
            } else if (tag == "prms") {
                parameters(content, page.parameters);
            } else {
                return false;
            }
            return true;
        });
        // Done after the loop, since the head with the page size may follow the layers and masks.
        bringNear(page.layers, page.size);
        bringNear(page.masks, page.size);
        // Merged planes cover the page exactly, or are absent. The thumbnail has a size of its own
        // and is not compared.
        for (const Plane *whole : {&page.merged.colors, &page.merged.opacity})
            if (!whole->isNull() && whole->size != page.size)
                m_failed = true;
        // Also catches a page that came without a head.
        if (page.size.isEmpty())
            m_failed = true;
        return page;
    }

    // Like page(), keeps unknown records and reports damage through m_failed. The place is as
    // stored; page() brings it near afterwards.
    Layer layer(const QByteArray &body)
    {
        Layer layer;
        records(body, layer.unknown, [&](const QByteArray &tag, const QByteArray &content) {
            CArchive ar(content);
            if (tag == "head") {
                ar.Field<quint8>(layer.kind);
                const int flags = ar.Get<quint8>();
                layer.visible = flags & LayerVisible;
                layer.background = flags & LayerBackground;
                layer.locked = flags & LayerLocked;
                ar >> layer.blend >> layer.opacity >> layer.linkGroup >> layer.mask;
                layer.at = point(ar);
                layer.size = size(ar);
                require(ar);
            } else if (tag == "name") {
                layer.name = text(content);
            } else if (tag == "pict") {
                plane(content, layer.picture.colors);
            } else if (tag == "alph") {
                plane(content, layer.picture.opacity);
            } else if (tag == "prms") {
                parameters(content, layer.parameters);
            } else {
                return false;
            }
            return true;
        });
        // Checked once the records are through, because the planes may come before the head. A
        // layer without pixels passes.
        for (const Plane *whole : {&layer.picture.colors, &layer.picture.opacity})
            if (!whole->isNull() && whole->size != layer.size)
                m_failed = true;
        return layer;
    }

    // A mask has no parameter sets of its own, so a "prms" record in it is kept as unknown.
    Mask mask(const QByteArray &body)
    {
        Mask mask;
        records(body, mask.unknown, [&](const QByteArray &tag, const QByteArray &content) {
            CArchive ar(content);
            if (tag == "head") {
                ar >> mask.number;
                ar.Field<quint8>(mask.kind);
                const int flags = ar.Get<quint8>();
                mask.inUse = flags & MaskInUse;
                mask.linked = flags & MaskLinked;
                mask.inverted = flags & MaskInverted;
                mask.at = point(ar);
                mask.size = size(ar);
                require(ar);
            } else if (tag == "name") {
                mask.name = text(content);
            } else if (tag == "pict") {
                plane(content, mask.picture);
            } else {
                return false;
            }
            return true;
        });
        if (!mask.picture.isNull() && mask.picture.size != mask.size)
            m_failed = true;
        return mask;
    }

    // Shared with the streams handed out, which keep the file open after the Reader is gone.
    std::shared_ptr<Store> m_store;
    // Never cleared, so a Reader serves one document.
    bool m_failed = false;
};

} // namespace

Result<Document> read(const picture::Source &source)
{
    const Result<std::shared_ptr<Store>> store = Store::open(source);
    if (!store)
        return store.error();
    // A short file is not noticed here; the reads below fail, and header.ok() tells it before a
    // value is used.
    CArchive header((*store)->read(0, headerSize));
    const QByteArray mark = header.ReadBytes(fileMark.size());
    header.Get<quint8>(); // the minor version only adds records
    const auto major = header.Get<quint8>();
    const auto headerLength = header.Get<quint32>(), indexLength = header.Get<quint32>(), sum = header.Get<quint32>();
    const auto pages = header.Get<quint32>();
    // A header longer than headerSize is accepted: the index is looked for at headerLength, which
    // skips the extra fields. The limit on the index is tested before its bytes are read into
    // memory.
    if (!header.ok() || mark != fileMark || major != majorVersion || headerLength < headerSize ||
        indexLength > longestIndex || !pages || pages > mostPages)
        return ErrorCode::CannotDecode;
    const QByteArray index = (*store)->read(headerLength, indexLength);
    // The checksum covers the index alone. Damage in the pixels shows when a tile is decoded.
    if (index.size() != indexLength ||
        crc32(0, reinterpret_cast<const Bytef *>(index.constData()), uInt(index.size())) != sum)
        return ErrorCode::CannotDecode;
    return Reader(*store).document(index, pages);
}

} // namespace kvc
