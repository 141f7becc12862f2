/*
 * Builds single metafile records that create a pen, a brush or a font from Qt's own types. Each
 * builder leaves the object's number at 0, so one finished record can serve several times;
 * numbered() then writes the number into a copy. Widths and heights are rounded to whole units
 * here.
 */
#include "platform/metafile/EmfObjects.h"

#include "platform/FontSubstitution.h"
#include "platform/metafile/EmfWriter.h"

#include <QFont>
#include <QPen>

#include <algorithm>
#include <cmath>

namespace {

quint32 endsOf(const QPen &pen)
{
    const quint32 caps = pen.capStyle() == Qt::FlatCap ? 0x200 : pen.capStyle() == Qt::SquareCap ? 0x100 : 0;
    const quint32 joins = pen.joinStyle() == Qt::BevelJoin ? 0x1000 : pen.joinStyle() == Qt::RoundJoin ? 0 : 0x2000;
    return caps | joins;
}

} // namespace

QByteArray penObject(const QPen &pen, double width)
{
    constexpr quint32 geometric = 0x10000, ownDashes = 7;
    const quint32 whole = quint32(std::lround(width)), ends = endsOf(pen), color = toColorRef(pen.color());
    EmfWriter emf;
    // The short record has no place for caps and joins and means round ones, so a solid line takes
    // it only when endsOf() gives 0. A width that rounds to 0 takes it with any style.
    if (whole == 0 || (pen.style() == Qt::SolidLine && ends == 0)) {
        const quint32 style = pen.style() <= Qt::DashDotDotLine ? quint32(pen.style()) - 1 : 0;
        emf.record(Emr::CreatePen, {0, style, whole, 0, color});
        return emf.records();
    }
    QList<quint32> dashes;
    if (pen.style() != Qt::SolidLine) {
        // Qt gives dashes in pen widths, the record wants lengths: an entry of 3 at width 2.5
        // becomes 8. At least 1 keeps a short dash from vanishing.
        for (const qreal entry : pen.dashPattern())
            dashes << quint32(std::max(1l, std::lround(entry * width)));
    }
    emf.begin(Emr::ExtCreatePen);
    for (int i = 0; i < 5; ++i) // number, no pattern
        emf.put(quint32(0));
    emf.put(geometric | ends | (dashes.isEmpty() ? 0 : ownDashes)).put(whole);
    emf.put(quint32(0)).put(color).put(quint32(0)).put(quint32(dashes.size()));
    for (const quint32 dash : dashes)
        emf.put(dash);
    emf.end();
    return emf.records();
}

QByteArray brushObject(const QColor &color)
{
    EmfWriter emf;
    emf.record(Emr::CreateBrush, {0, 0, toColorRef(color), 0});
    return emf.records();
}

QByteArray fontObject(const QString &face, const QFont &font, double em, double width, double degrees)
{
    constexpr int recordSize = 332;
    constexpr quint8 western = 0, japanese = 128;
    constexpr quint8 fixedPitch = 1, variablePitch = 2, roman = 0x10, swiss = 0x20;
    const qint32 turn = qint32(std::lround(degrees * 10));
    // The kind of face lets other machines find their own counterpart of a Japanese one.
    const QString original = documentFace(face);
    const bool isJapanese = original != face || std::ranges::any_of(face, [](QChar c) { return c.unicode() > 0x2E80; });
    const quint8 kind = (original.contains(u'Ｐ') ? variablePitch : fixedPitch) |
                        (original.contains(u"明朝") ? roman : swiss);
    EmfWriter emf;
    emf.begin(Emr::ExtCreateFont);
    // A negative height asks for the em; a positive one would mean the whole cell of a line.
    emf.put(quint32(0)).put(qint32(-std::lround(em))).put(qint32(std::lround(width)));
    emf.put(turn).put(turn).put(qint32(font.weight() >= QFont::DemiBold ? 700 : 400));
    emf.put(quint8(font.italic())).put(quint8(0)).put(quint8(0)).put(isJapanese ? japanese : western);
    emf.put(quint8(0)).put(quint8(0)).put(quint8(0)).put(isJapanese ? kind : quint8(0));
    // At most 31 characters, so that the 32nd place of the name stays zero and ends it.
    for (const QChar c : face.left(31))
        emf.put(quint16(c.unicode()));
    emf.put(QByteArray(qsizetype(recordSize - emf.size()), '\0'));
    emf.end();
    return emf.records();
}

QByteArray numbered(QByteArray object, int handle)
{
    // The number follows the type and the size, four bytes each, so the object must hold at least
    // 12 bytes.
    qToLittleEndian(quint32(handle), object.data() + 8);
    return object;
}
