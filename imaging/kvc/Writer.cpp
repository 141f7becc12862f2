/*
 * Writes a document as header, index and streams, in that order. The index is nested records, each
 * a tag, a length and a body, and it names the place of each stream in the file. Index builds it
 * and collects the streams on the way; write() runs it twice, first to learn its length and then
 * with the real places. save() and toBytes() wrap write() for a file and for memory. The order of
 * fields must match what the Reader takes.
 */
#include "imaging/kvc/Document.h"
#include "imaging/kvc/Format.h"
#include "platform/Archive.h"
#include "platform/WriteFile.h"

#include <QBuffer>
#include <QSaveFile>

#include <zlib.h>

namespace kvc {

namespace {

// Writes the index; the streams that it names follow it in the order in which they were named.
class Index
{
public:
    explicit Index(qint64 streamsAt) : m_next(streamsAt) {}

    // To be called once for each Index: it moves m_next on and adds to m_streams, so a second call
    // would give later places and list the streams twice.
    QByteArray bytes(const Document &document)
    {
        const QByteArray index = Archived([&](CArchive &ar) {
            for (const Page &page : document.pages)
                record(ar, "PAGE", [&](CArchive &inner) { write(inner, page); });
            common(ar, document.parameters, document.unknown);
        });
        return index;
    }
    const QList<Stream> &streams() const { return m_streams; }

private:
    using Write = std::function<void(CArchive &)>;

    // The content is built in memory first, because its length goes before it. Records nest this
    // way: a layer is finished before the page around it.
    static void record(CArchive &ar, const char *tag, const Write &write)
    {
        const QByteArray content = Archived(write);
        ar.Write(tag, 4);
        ar.WriteBlob(content);
    }
    static void name(CArchive &ar, const QString &text)
    {
        // An empty name leaves no record, and the reader then keeps the default.
        if (!text.isEmpty())
            record(ar, "name", [&](CArchive &inner) { inner.WriteBytes(text.left(longestName).toUtf8()); });
    }
    // The count is of bytes after encoding, while the cut is in UTF-16 units, which take up to
    // three bytes each. longestName must therefore stay at or below 21845 for the count to fit 16
    // bits.
    static void shortText(CArchive &ar, const QString &text)
    {
        const QByteArray utf8 = text.left(longestName).toUtf8();
        ar << quint16(utf8.size());
        ar.WriteBytes(utf8);
    }
    static void point(CArchive &ar, QPoint at) { ar << qint32(at.x()) << qint32(at.y()); }
    static void size(CArchive &ar, QSize size) { ar << quint32(size.width()) << quint32(size.height()); }

    // Takes 12 bytes whatever the values are, which keeps the length of the index independent of
    // the places. With m_next at 5000, tiles of 300, 0 and 200 bytes get the places 5000, 0 and
    // 5300, and m_next ends at 5500. The order of m_streams is the order in the file, so both must
    // change together.
    void stream(CArchive &ar, const Stream &stream)
    {
        ar << quint64(stream.isEmpty() ? 0 : m_next) << quint32(stream.size());
        if (stream.isEmpty())
            return;
        m_next += stream.size();
        m_streams.append(stream);
    }

    void plane(CArchive &ar, const char *tag, const Plane &plane)
    {
        // No tiles means no record. A plane whose tiles are merely empty is still written, with
        // its size.
        if (plane.isNull())
            return;
        record(ar, tag, [&](CArchive &inner) {
            inner << quint16(plane.codec) << quint16(plane.tileSide);
            size(inner, plane.size);
            inner << quint32(plane.tiles.size());
            for (const Stream &tile : plane.tiles)
                stream(inner, tile);
        });
    }

    // Unknown records go after the known ones, with tag and body unchanged, so that a file keeps
    // them through reading and saving.
    static void common(CArchive &ar, const QList<ParameterSet> &sets, const QList<Record> &unknown)
    {
        if (!sets.isEmpty())
            record(ar, "prms", [&](CArchive &inner) {
                inner << quint32(sets.size());
                for (const ParameterSet &set : sets) {
                    shortText(inner, set.name);
                    inner << quint32(set.parameters.size());
                    for (const Parameter &parameter : set.parameters) {
                        shortText(inner, parameter.name);
                        inner << parameter.type;
                        inner.WriteBlob(parameter.value);
                    }
                }
            });
        // record() takes four bytes from the tag, so a kept tag must have that many.
        for (const Record &kept : unknown)
            record(ar, kept.tag.constData(), [&](CArchive &inner) { inner.WriteBytes(kept.body); });
    }

    // Planes and layouts name their streams as they are written here, so this order also decides
    // how the streams lie in the file.
    void write(CArchive &ar, const Page &page)
    {
        record(ar, "head", [&](CArchive &inner) {
            size(inner, page.size);
            inner << page.perMetre << quint16(page.colorType) << quint16(page.transparentPixels);
            point(inner, page.anchor);
            point(inner, page.trim.topLeft());
            // Sent as unsigned and read back as signed; the 32 bits are the same.
            size(inner, page.trim.size());
            inner << page.activeLayer << page.backgroundIndex << page.transparentIndex << page.background;
        });
        name(ar, page.name);
        plane(ar, "thmb", page.thumbnail);
        plane(ar, "merg", page.merged.colors);
        plane(ar, "mgal", page.merged.opacity);
        for (const Layer &layer : page.layers)
            record(ar, "LAYR", [&](CArchive &inner) { write(inner, layer); });
        for (const Mask &mask : page.masks)
            record(ar, "MASK", [&](CArchive &inner) { write(inner, mask); });
        if (!page.guides.isEmpty())
            record(ar, "guid", [&](CArchive &inner) {
                // 16 bytes for each guide; the zero fills the four that the reader skips.
                for (const Guide &guide : page.guides)
                    inner << quint8(guide.vertical) << quint8(guide.color.red()) << quint8(guide.color.green())
                          << quint8(guide.color.blue()) << quint32(0) << guide.position;
            });
        if (!page.palette.isEmpty())
            record(ar, "palt", [&](CArchive &inner) {
                // The record has 256 entries whatever the palette holds: 16 colors are followed by
                // 240 zeros.
                for (int i = 0; i < 256; ++i)
                    inner << quint32(page.palette.value(i));
            });
        if (!page.channels.isEmpty())
            record(ar, "chan", [&](CArchive &inner) {
                for (const Channel &channel : page.channels)
                    inner << quint8(channel.shown) << quint8(channel.active);
            });
        for (const Layout &layout : page.layouts)
            record(ar, "layt", [&](CArchive &inner) {
                inner << quint32(layout.kind);
                shortText(inner, layout.name);
                stream(inner, layout.csv);
            });
        common(ar, page.parameters, page.unknown);
    }

    void write(CArchive &ar, const Layer &layer)
    {
        record(ar, "head", [&](CArchive &inner) {
            // The flags share one byte, so a new one must fit into its 8 bits.
            const int flags = (layer.visible ? LayerVisible : 0) | (layer.background ? LayerBackground : 0) |
                              (layer.locked ? LayerLocked : 0);
            inner << quint8(layer.kind) << quint8(flags) << layer.blend << layer.opacity << layer.linkGroup
                  << layer.mask;
            point(inner, layer.at);
            size(inner, layer.size);
        });
        name(ar, layer.name);
        plane(ar, "pict", layer.picture.colors);
        plane(ar, "alph", layer.picture.opacity);
        common(ar, layer.parameters, layer.unknown);
    }

    void write(CArchive &ar, const Mask &mask)
    {
        record(ar, "head", [&](CArchive &inner) {
            const int flags = (mask.inUse ? MaskInUse : 0) | (mask.linked ? MaskLinked : 0) |
                              (mask.inverted ? MaskInverted : 0);
            inner << mask.number << quint8(mask.kind) << quint8(flags);
            point(inner, mask.at);
            size(inner, mask.size);
        });
        name(ar, mask.name);
        plane(ar, "pict", mask.picture);
        // The empty list stands for parameter sets, which masks do not have; no "prms" record
        // comes from it.
        common(ar, {}, mask.unknown);
    }

    // Place in the file, counted from its start, where the next stream that is not empty will lie.
    qint64 m_next;
    QList<Stream> m_streams;
};

} // namespace

Result<> write(const Document &document, QIODevice &target)
{
    // The reader refuses the same page counts, as it does an index over longestIndex, so neither
    // gets written.
    if (document.pages.isEmpty() || document.pages.size() > mostPages)
        return ErrorCode::BadArgument;
    // The places of the streams do not change the length of the index.
    const qsizetype length = Index(0).bytes(document).size();
    if (length > longestIndex)
        return ErrorCode::Memory;
    // The second pass knows where the streams begin: right after the header and the index.
    Index index(headerSize + length);
    const QByteArray bytes = index.bytes(document);
    quint64 total = headerSize + quint64(length);
    for (const Stream &stream : index.streams())
        total += quint64(stream.size());

    CArchive ar(&target);
    ar.WriteBytes(fileMark.toByteArray());
    // The types of the constants decide how many bytes go out; read() takes one for each version
    // and four for the header length. The checksum is over the index alone.
    ar << minorVersion << majorVersion << headerSize << quint32(length)
       << quint32(crc32(0, reinterpret_cast<const Bytef *>(bytes.constData()), uInt(bytes.size())))
       << quint32(document.pages.size()) << total;
    ar.WriteBytes(bytes);
    for (const Stream &stream : index.streams()) {
        // Streams are loaded one at a time, so pixels still in a file need not fit into memory
        // together.
        const QByteArray content = stream.bytes();
        // A stream of another length would shift those after it away from the places already
        // written in the index.
        if (content.size() != stream.size())
            return ErrorCode::CannotDecode; // the file that it came from is damaged
        ar.WriteBytes(content);
    }
    return ar.Close();
}

Result<QByteArray> toBytes(const Document &document)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    if (const Result<> written = write(document, buffer); !written)
        return written.error();
    return buffer.data();
}

// QSaveFile writes beside the target and replaces it on commit. An early return leaves the old
// file as it was, and streams of the document may still be read from that file while the new one
// is written.
Result<> save(const Document &document, const QString &path)
{
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return WriteFailure(file);
    if (const Result<> written = write(document, file); !written)
        return written;
    return CommitFile(file);
}

} // namespace kvc
