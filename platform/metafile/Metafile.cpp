/*
 * Loads metafiles and plays them. Bytes become a Metafile only through fromEmf(), which checks
 * header and records; older WMF files are turned into EMF first. Painting and visiting share
 * playInto(), which reads the header, picks the player for the kind of records and lets it draw
 * into a sink. Only the sink differs: one paints, the other reports shapes.
 */
#include "platform/Metafile.h"

#include "platform/WriteFile.h"
#include "platform/metafile/EmfPlayer.h"
#include "platform/metafile/EmfPlusPlayer.h"
#include "platform/metafile/Sinks.h"
#include "platform/metafile/WmfReader.h"

#include <QPainter>

#include <atomic>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 largestFile = 1'000'000'000;

Error noMetafile()
{
    return {ErrorCode::NoMetafile, u"This is no metafile."_s};
}

Error damaged()
{
    return {ErrorCode::CannotDecode, u"The metafile is damaged."_s};
}

bool isEmf(const Bytes &data)
{
    constexpr quint32 signature = 0x464D4520; // " EMF"
    return data.u32(0) == 1 && data.u32(40) == signature;
}

// Nothing when the header names no size.
std::optional<EmfHeader> readHeader(const Bytes &data)
{
    EmfHeader header;
    header.bounds = data.rect(8);
    header.frame = data.rect(24);
    const QSizeF pixels(data.i32(72), data.i32(76));
    // Millimetres to units of 0.01 mm. Headers of 108 bytes or more also state micrometres, which
    // replace this when positive.
    QSizeF size(data.i32(80) * 100.0, data.i32(84) * 100.0);
    if (data.u32(4) >= 108 && data.i32(100) > 0 && data.i32(104) > 0) // the exact one
        size = QSizeF(data.i32(100) / 10.0, data.i32(104) / 10.0);
    // Size of one pixel in 0.01 mm: 10000 pixels over 100000 units give 10. Without usable numbers
    // 96 pixels an inch are assumed, about 26.5.
    if (pixels.width() > 0 && pixels.height() > 0 && size.width() > 0 && size.height() > 0)
        header.pixel = QSizeF(size.width() / pixels.width(), size.height() / pixels.height());
    else
        header.pixel = QSizeF(2540.0 / 96, 2540.0 / 96);
    // An empty frame is derived from the bounds, which are in pixels, so the pixel size has to be
    // known by now.
    if (header.frame.width() <= 0 || header.frame.height() <= 0) {
        header.frame = QRectF(header.bounds.left() * header.pixel.width(), header.bounds.top() * header.pixel.height(),
                              header.bounds.width() * header.pixel.width(),
                              header.bounds.height() * header.pixel.height());
    }
    if (header.frame.width() <= 0 || header.frame.height() <= 0)
        return {};
    return header;
}

void playInto(MetaSink &sink, const QByteArray &emf, quint64 id, const QRectF &target, const ColorMap *colors)
{
    const std::optional<EmfHeader> header = readHeader(Bytes(emf));
    // Only a width or height of exactly 0 is refused; a target that runs backwards goes on to the
    // player.
    if (!header || target.width() == 0 || target.height() == 0)
        return;
    // Replacement colours reach only the EmfPlayer; a drawing that stands in EMF+ records alone is
    // played without them.
    if (EmfPlusPlayer::isNeeded(emf))
        EmfPlusPlayer(*header, target, sink).play(emf);
    else
        EmfPlayer(*header, id, target, colors, sink).play(emf);
}

} // namespace

Metafile::Metafile() = default;

Metafile::Metafile(QByteArray emf) : m_emf(std::move(emf))
{
    // Atomic, so that metafiles made in different threads get different numbers.
    static std::atomic<quint64> last = 0;
    m_id = ++last;
}

Result<Metafile> Metafile::load(const QString &path)
{
    const Result<QByteArray> bytes = ReadFile(path, largestFile);
    if (!bytes)
        return bytes.error();
    return isEmf(Bytes(*bytes)) ? fromEmf(*bytes) : fromWmf(*bytes);
}

Result<Metafile> Metafile::fromEmf(const QByteArray &bytes)
{
    const Bytes data(bytes);
    if (!isEmf(data))
        return noMetafile();
    if (!readHeader(data))
        return damaged();
    EmfRecords records(bytes);
    // The walk itself is the check: next() stops at the first record it cannot take, and ended()
    // then tells whether that was the proper end.
    for (EmfRecord record; records.next(record);) {
    }
    if (!records.ended()) // cut, or a record of impossible length
        return damaged();
    return Metafile(bytes);
}

Result<Metafile> Metafile::fromWmf(const QByteArray &bytes, QSizeF frameMm)
{
    const Result<QByteArray> emf = emfFromWmf(bytes, frameMm);
    if (!emf)
        return emf.error();
    // An EMF carried inside the WMF is preferred, if it passes the checks. Otherwise the converted
    // records are used, and the conversion has to succeed in either case.
    const Result<Metafile> hidden = fromEmf(emfHiddenInWmf(bytes));
    return hidden ? hidden : fromEmf(*emf);
}

QSizeF Metafile::sizeMm() const
{
    const std::optional<EmfHeader> header = readHeader(Bytes(m_emf));
    return header ? header->frame.size() / 100 : QSizeF();
}

MetaSheet Metafile::sheet() const
{
    // The header's own size leads to the record behind it. If that is not the sheet comment, the
    // frame's corner in millimetres stands in.
    const Bytes data(m_emf), first = data.from(data.u32(4));
    const std::optional<EmfHeader> header = readHeader(data);
    if (first.u32(0) != quint32(Emr::Comment) || !first.from(12).view().startsWith(sheetComment))
        return {header ? header->frame.topLeft() / 100 : QPointF()};
    const double x = first.get<double>(16), y = first.get<double>(24), scale = first.get<double>(32);
    // The doubles come straight from the file and may be infinite or no number; one such value
    // discards all three.
    return std::isfinite(x) && std::isfinite(y) && std::isfinite(scale) ? MetaSheet{{x, y}, scale} : MetaSheet();
}

void Metafile::paint(QPainter &painter, const QRectF &target, const ColorMap *colors, double thinnestLine) const
{
    PainterSink sink(painter, thinnestLine);
    playInto(sink, m_emf, m_id, target, colors);
}

void Metafile::visit(const QRectF &target, const ColorMap *colors,
                     const std::function<void(const MetaShape &)> &shape) const
{
    ShapeSink sink(shape);
    playInto(sink, m_emf, m_id, target, colors);
}
