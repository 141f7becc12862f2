/*
 * Builds an enhanced metafile in memory as one growing byte array. A record is opened by begin(),
 * filled by put() calls and closed by end(), which writes the size that begin() left open;
 * record(), dib(), blend() and path() do this themselves. Parts made by other writers can be
 * appended between records. finish() comes last: it adds the closing record and sets the file
 * header in front, because only then are the total size and the number of records known.
 */
#include "platform/metafile/EmfWriter.h"

#include "platform/Dib.h"

#include <cmath>
#include <cstring>
#include <utility>

namespace {

constexpr quint32 headerSize = 108;
constexpr int deviceMm = 1000; // always the same, so that the result depends on no screen or printer

} // namespace

// Adds up header, masks and colour table. A 40-byte header with 8 bits and no stated count has 256
// entries of 4 bytes: 40 + 1024 = 1064. Up to 8 bits a stated count holds only if it is below the
// full table; with more bits it is taken as it stands. The sum has 64 bits, as a huge count times
// 4 would overflow 32, and is capped at the size of the data, so that callers can subtract it
// without wrapping.
quint32 dibHeaderSize(const QByteArray &dib)
{
    const Bytes data(dib);
    const quint32 size = data.u32(0), bits = size == 12 ? data.u16(10) : data.u16(14);
    const quint32 entry = size == 12 ? 3 : 4, masks = size == 40 && data.u32(16) == 3 ? 12 : 0;
    const quint32 stated = size == 12 ? 0 : data.u32(32), most = bits <= 8 ? 1u << bits : 0;
    const quint64 all = quint64(size) + masks + quint64(entry) * (stated && (stated < most || !most) ? stated : most);
    return quint32(std::min<quint64>(all, quint64(dib.size())));
}

void EmfWriter::append(const EmfWriter &part)
{
    m_data += part.m_data;
    m_records += part.m_records;
}

void EmfWriter::appendRecord(const QByteArray &record)
{
    // No begin() and end() run here, so the record has to be counted by hand.
    m_data += record;
    ++m_records;
}

void EmfWriter::begin(Emr type)
{
    // Kept as an offset, not a pointer: the array may move while it grows.
    m_start = m_data.size();
    put(quint32(type)).put(quint32(0));
}

EmfWriter &EmfWriter::put(float value)
{
    quint32 bits;
    std::memcpy(&bits, &value, sizeof bits);
    return put(bits);
}

EmfWriter &EmfWriter::put(const QRectF &rect)
{
    for (const double side : {rect.left(), rect.top(), rect.right(), rect.bottom()})
        put(qint32(std::lround(side)));
    return *this;
}

EmfWriter &EmfWriter::putPoints(const QPainterPath &path, int first, int end)
{
    // Makes room for all points at once, 8 bytes each, and writes in place. The element at end is
    // not included.
    const qsizetype at = m_data.size();
    m_data.resize(at + 8 * qsizetype(end - first));
    char *to = m_data.data() + at;
    for (int i = first; i < end; ++i, to += 8) {
        const QPainterPath::Element element = path.elementAt(i);
        qToLittleEndian(qint32(std::lround(element.x)), to);
        qToLittleEndian(qint32(std::lround(element.y)), to + 4);
    }
    return *this;
}

void EmfWriter::end()
{
    // Padding comes before the size is written, because the size includes it: 13 bytes become 16.
    while (m_data.size() % 4)
        m_data.append('\0');
    qToLittleEndian(quint32(m_data.size() - m_start), m_data.data() + m_start + 4);
    ++m_records;
}

void EmfWriter::record(Emr type, std::initializer_list<quint32> numbers)
{
    begin(type);
    for (const quint32 number : numbers)
        put(number);
    end();
}

void EmfWriter::dib(const QRectF &target, const QRect &source, const QByteArray &dib, quint32 operation)
{
    // Bytes of the fixed fields below, from the record's type to the target's height. The bitmap
    // follows directly, so a field added or removed changes this offset.
    constexpr quint32 headAt = 80;
    const quint32 header = dibHeaderSize(dib);
    begin(Emr::StretchDiBits);
    putBounds();
    put(qint32(std::lround(target.x()))).put(qint32(std::lround(target.y())));
    put(qint32(source.x())).put(qint32(source.y())).put(qint32(source.width())).put(qint32(source.height()));
    put(headAt).put(header).put(headAt + header).put(quint32(dib.size()) - header);
    put(quint32(0)).put(operation);
    put(qint32(std::lround(target.width()))).put(qint32(std::lround(target.height())));
    put(dib);
    end();
}

void EmfWriter::blend(const QRectF &target, const QImage &image, double opacity)
{
    constexpr quint32 headAt = 108, hasAlpha = 1;
    // The record takes colours already multiplied by their alpha: half transparent red 0x80FF0000
    // becomes 0x80800000. The new format is only a label and leaves these bytes as they are.
    QImage premultiplied = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    premultiplied.reinterpretAsFormat(QImage::Format_ARGB32);
    const QByteArray dib = toDib(premultiplied, 32);
    const quint32 header = dibHeaderSize(dib);
    begin(Emr::AlphaBlend);
    putBounds();
    for (const double number : {target.x(), target.y(), target.width(), target.height()})
        put(qint32(std::lround(number)));
    // Opacity goes into bits 16 to 23 and the alpha flag into the top byte: 0.5 gives 128, so
    // 0x01800000.
    put(quint32(std::lround(opacity * 255)) << 16 | hasAlpha << 24);
    put(quint32(0)).put(quint32(0));
    for (const float number : {1.f, 0.f, 0.f, 1.f, 0.f, 0.f})
        put(number);
    put(quint32(0xFFFFFF)).put(quint32(0));
    put(headAt).put(header).put(headAt + header).put(quint32(dib.size()) - header);
    put(qint32(image.width())).put(qint32(image.height()));
    put(dib);
    end();
}

void EmfWriter::path(const QPainterPath &path)
{
    record(Emr::BeginPath);
    const int count = path.elementCount();
    for (int i = 0, start = 0; i < count;) {
        const QPainterPath::Element first = path.elementAt(i);
        int last = i + 1;
        if (first.isMoveTo()) {
            start = i;
            begin(Emr::MoveTo);
            putPoints(path, i, last);
            end();
        } else {
            // A run of lines, or of curves, is one record.
            const bool lines = first.isLineTo();
            while (last < count && (lines ? path.elementAt(last).isLineTo()
                                          : !path.elementAt(last).isMoveTo() && !path.elementAt(last).isLineTo()))
                ++last;
            begin(lines ? Emr::PolylineTo : Emr::PolyBezierTo);
            putBounds().put(quint32(last - i)).putPoints(path, i, last);
            end();
        }
        // A figure is closed when it ends where it began. A triangle has 4 elements, the last on
        // the first, and gets the record; a line out and back has 3 and gets it too, but a single
        // line with 2 does not.
        const bool endsFigure = last == count || path.elementAt(last).isMoveTo();
        if (endsFigure && last - start > 2 && QPointF(path.elementAt(last - 1)) == QPointF(path.elementAt(start)))
            record(Emr::CloseFigure);
        i = last;
    }
    record(Emr::EndPath);
}

QByteArray EmfWriter::finish(const QRectF &frame, int pixelsPerMm, int highestHandle)
{
    // The last number repeats the size of this record: 8 bytes of type and size and 3 numbers of 4
    // make 20.
    record(Emr::Eof, {0, 16, 20});

    // From 0.01 mm to pixels: at 10 pixels a millimetre a frame 10000 wide is 1000 pixels.
    const double pixels = pixelsPerMm / 100.0;
    EmfWriter header;
    header.begin(Emr::Header);
    header.put(QRectF(frame.topLeft() * pixels, frame.size() * pixels)).put(frame);
    header.put(quint32(0x464D4520)).put(quint32(0x10000)); // " EMF", version
    // Both totals include the header itself, which stands in another writer and is not yet counted
    // here.
    header.put(headerSize + quint32(m_data.size())).put(m_records + 1);
    header.put(quint16(highestHandle + 1)).put(quint16(0));
    header.put(quint32(0)).put(quint32(0)).put(quint32(0)); // no description, no palette
    header.put(qint32(deviceMm * pixelsPerMm)).put(qint32(deviceMm * pixelsPerMm));
    header.put(qint32(deviceMm)).put(qint32(deviceMm));
    header.put(quint32(0)).put(quint32(0)).put(quint32(0)); // no pixel format, no OpenGL
    header.put(qint32(deviceMm * 1000)).put(qint32(deviceMm * 1000));
    header.end();
    const qsizetype size = m_data.size();
    m_data.resize(size + headerSize); // moved within its room: a second one of this size costs more
    // The regions overlap, which memcpy would not allow.
    std::memmove(m_data.data() + headerSize, m_data.constData(), size_t(size));
    std::memcpy(m_data.data(), header.m_data.constData(), headerSize);
    return std::exchange(m_data, {});
}
