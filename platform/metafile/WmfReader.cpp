/*
 * Turns the 16-bit records of a Windows metafile into those of an enhanced one. A first pass looks
 * for a window extent and the end record; with the placeable header and the caller's wish this
 * settles window and frame. A translator then maps the window onto the whole frame and goes
 * through the records again, writing the supported ones with their numbers widened and reordered.
 * Objects must be numbered just as the old format does, or later selections would hit the wrong
 * one. The search for an embedded enhanced metafile stands apart and shares just the record
 * reader.
 */
#include "platform/metafile/WmfReader.h"

#include "platform/Cp932.h"
#include "platform/metafile/EmfWriter.h"
#include "platform/metafile/GdiCharsets.h"

#include <algorithm>
#include <cmath>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

constexpr quint32 placeableKey = 0x9AC6CDD7;
constexpr int placeableSize = 22, headerSize = 18;
constexpr int devicePixelsPerMm = 100; // so that a pixel is a unit of the frame
constexpr double longerSide = 10000;   // 0.01 mm, of drawings that have no size

// A function number without a name here matches no case in translate and is dropped.
enum class Wmr : quint16 {
    End = 0x0000,
    SaveDc = 0x001E,
    SetBkMode = 0x0102,
    SetMapMode = 0x0103,
    SetRop2 = 0x0104,
    SetPolyFillMode = 0x0106,
    RestoreDc = 0x0127,
    SelectClipRegion = 0x012C,
    SelectObject = 0x012D,
    SetTextAlign = 0x012E,
    DibCreatePatternBrush = 0x0142,
    CreatePalette = 0x00F7,
    DeleteObject = 0x01F0,
    CreatePatternBrush = 0x01F9,
    SetBkColor = 0x0201,
    SetTextColor = 0x0209,
    SetWindowOrg = 0x020B,
    SetWindowExt = 0x020C,
    SetViewportOrg = 0x020D,
    SetViewportExt = 0x020E,
    OffsetWindowOrg = 0x020F,
    OffsetViewportOrg = 0x0211,
    LineTo = 0x0213,
    MoveTo = 0x0214,
    OffsetClipRgn = 0x0220,
    CreatePen = 0x02FA,
    CreateFont = 0x02FB,
    CreateBrush = 0x02FC,
    Polygon = 0x0324,
    Polyline = 0x0325,
    ScaleWindowExt = 0x0410,
    ScaleViewportExt = 0x0412,
    ExcludeClipRect = 0x0415,
    IntersectClipRect = 0x0416,
    Ellipse = 0x0418,
    Rectangle = 0x041B,
    SetPixel = 0x041F,
    TextOut = 0x0521,
    PolyPolygon = 0x0538,
    RoundRect = 0x061C,
    PatBlt = 0x061D,
    Escape = 0x0626,
    CreateRegion = 0x06FF,
    Arc = 0x0817,
    Pie = 0x081A,
    Chord = 0x0830,
    DibBitBlt = 0x0940,
    ExtTextOut = 0x0A32,
    DibStretchBlt = 0x0B41,
    SetDibToDevice = 0x0D33,
    StretchDib = 0x0F43,
};

// One record; words are counted from its parameters on.
struct WmfRecord
{
    Wmr function = Wmr::End;
    Bytes parameters;
    int word(quint64 index) const { return parameters.i16(2 * index); }
    quint32 number(quint64 index) const { return parameters.u32(2 * index); }
    QPointF point(quint64 index) const { return QPointF(word(index + 1), word(index)); } // y stands first
    // Bottom, right, top, left.
    QRectF rect(quint64 index) const
    {
        // The words 80, 120, 10, 20 give the rectangle from (20, 10) to (120, 80).
        return QRectF(QPointF(word(index + 3), word(index + 2)), QPointF(word(index + 1), word(index)));
    }
};

class WmfRecords
{
public:
    explicit WmfRecords(Bytes data) : m_data(data) {}
    // Gives the next record, the end record included, and false after it. The length counts words
    // and covers the six bytes of length and function, so 5 words leave 4 bytes of parameters. A
    // length under six bytes or beyond the data stops the walk without setting m_ended; by that
    // ended() tells a complete file from a broken one.
    bool next(WmfRecord &record)
    {
        const quint64 length = quint64(m_data.u32(m_at)) * 2;
        if (m_ended || length < 6 || !m_data.holds(m_at, length))
            return false;
        record.function = Wmr(m_data.u16(m_at + 4));
        record.parameters = m_data.part(m_at + 6, length - 6);
        m_at += length;
        m_ended = record.function == Wmr::End;
        return true;
    }
    bool ended() const { return m_ended; }

private:
    Bytes m_data;
    quint64 m_at = 0;
    bool m_ended = false;
};

class WmfTranslator
{
public:
    WmfTranslator(QRectF window, QSizeF frame) : m_window(window), m_frame(frame) {}
    QByteArray translate(const Bytes &records);

private:
    void translate(const WmfRecord &r);
    void setViewport(const WmfRecord &r);
    void poly(const WmfRecord &r, Emr type);
    void polyPolygon(const WmfRecord &r);
    void box(Emr type, const WmfRecord &r, quint64 index, std::initializer_list<quint32> more = {});
    void createFont(const WmfRecord &r);
    void patternBrush(const WmfRecord &r);
    void textOut(QPointF at, quint32 options, const QRectF &clip, QByteArrayView text, const Bytes &spacing);
    void extTextOut(const WmfRecord &r);
    void picture(const WmfRecord &r);
    quint32 newObject();
    void forward(Emr type, const WmfRecord &r) { m_emf.record(type, {quint32(r.word(0))}); }

    EmfWriter m_emf;
    // Its size serves for the first mapping; after that just its corner follows the file, as the
    // base for offsets.
    QRectF m_window;
    QSizeF m_frame;    // 0.01 mm
    QSizeF m_viewport; // the first extent that the file names stands for the whole frame
    QPointF m_viewportOrigin;
    // Entry i stands for handle i + 1, because handle 0 of an enhanced metafile is the file
    // itself.
    std::vector<bool> m_used;
};

// Maps the window onto the whole frame before the first record, so that a file which sets no
// mapping still fills the frame. Negative coordinates pass through quint32 as two's complement: -5
// becomes 0xFFFFFFFB and reads back as -5.
QByteArray WmfTranslator::translate(const Bytes &records)
{
    const auto point = [this](Emr type, double x, double y) {
        m_emf.record(type, {quint32(std::lround(x)), quint32(std::lround(y))});
    };
    m_emf.record(Emr::SetMapMode, {8});
    point(Emr::SetViewportOrg, 0, 0);
    point(Emr::SetViewportExt, m_frame.width(), m_frame.height());
    point(Emr::SetWindowOrg, m_window.x(), m_window.y());
    point(Emr::SetWindowExt, m_window.width(), m_window.height());

    WmfRecords reader(records);
    for (WmfRecord record; reader.next(record);)
        translate(record);
    return m_emf.finish(QRectF(QPointF(), m_frame), devicePixelsPerMm, int(m_used.size()));
}

void WmfTranslator::translate(const WmfRecord &r)
{
    const auto point = [&](Emr type) { m_emf.record(type, {quint32(r.word(1)), quint32(r.word(0))}); };
    // The words before the box are end y, end x, start y, start x; taken backwards they give start
    // and end, each with x first.
    const auto rays = [&](Emr type) {
        box(type, r, 4, {quint32(r.word(3)), quint32(r.word(2)), quint32(r.word(1)), quint32(r.word(0))});
    };
    switch (r.function) {
    case Wmr::SaveDc:
        return m_emf.record(Emr::SaveDc);
    case Wmr::RestoreDc:
        return forward(Emr::RestoreDc, r);
    case Wmr::SetBkMode:
        return forward(Emr::SetBkMode, r);
    case Wmr::SetRop2:
        return forward(Emr::SetRop2, r);
    case Wmr::SetPolyFillMode:
        return forward(Emr::SetPolyFillMode, r);
    case Wmr::SetTextAlign:
        return forward(Emr::SetTextAlign, r);
    case Wmr::SetMapMode:
        // Modes in pixels say nothing about a picture that is stretched to its frame.
        if (r.word(0) >= 2 && r.word(0) <= 6)
            forward(Emr::SetMapMode, r);
        return;
    case Wmr::SetBkColor:
        return m_emf.record(Emr::SetBkColor, {r.number(0)});
    case Wmr::SetTextColor:
        return m_emf.record(Emr::SetTextColor, {r.number(0)});

    case Wmr::SetWindowOrg:
        m_window.moveTopLeft(r.point(0));
        return point(Emr::SetWindowOrg);
    case Wmr::OffsetWindowOrg:
        // The enhanced format has no record for a window offset, so the origin is summed here and
        // set outright.
        m_window.translate(r.point(0));
        return m_emf.record(Emr::SetWindowOrg, {quint32(int(m_window.x())), quint32(int(m_window.y()))});
    case Wmr::SetWindowExt:
        return point(Emr::SetWindowExt);
    case Wmr::SetViewportExt:
    case Wmr::SetViewportOrg:
    case Wmr::OffsetViewportOrg:
        return setViewport(r);
    case Wmr::ScaleWindowExt:
    case Wmr::ScaleViewportExt:
        return m_emf.record(r.function == Wmr::ScaleWindowExt ? Emr::ScaleWindowExt : Emr::ScaleViewportExt,
                            {quint32(r.word(3)), quint32(r.word(2)), quint32(r.word(1)), quint32(r.word(0))});

    case Wmr::MoveTo:
        return point(Emr::MoveTo);
    case Wmr::LineTo:
        return point(Emr::LineTo);
    case Wmr::OffsetClipRgn:
        return point(Emr::OffsetClipRgn);
    case Wmr::ExcludeClipRect:
        return box(Emr::ExcludeClipRect, r, 0);
    case Wmr::IntersectClipRect:
        return box(Emr::IntersectClipRect, r, 0);
    case Wmr::SelectClipRegion: // regions are not kept: everything shows again
        return m_emf.record(Emr::ExtSelectClipRgn, {0, 5});
    case Wmr::Rectangle:
        return box(Emr::Rectangle, r, 0);
    case Wmr::Ellipse:
        return box(Emr::Ellipse, r, 0);
    case Wmr::RoundRect:
        return box(Emr::RoundRect, r, 2, {quint32(r.word(1)), quint32(r.word(0))});
    case Wmr::Arc:
        return rays(Emr::Arc);
    case Wmr::Chord:
        return rays(Emr::Chord);
    case Wmr::Pie:
        return rays(Emr::Pie);
    case Wmr::SetPixel:
        return m_emf.record(Emr::SetPixel, {quint32(r.word(3)), quint32(r.word(2)), r.number(0)});
    case Wmr::Polygon:
        return poly(r, Emr::Polygon16);
    case Wmr::Polyline:
        return poly(r, Emr::Polyline16);
    case Wmr::PolyPolygon:
        return polyPolygon(r);

    case Wmr::CreatePen:
        return m_emf.record(Emr::CreatePen,
                            {newObject(), quint32(quint16(r.word(0))), quint32(r.word(1)), 0, r.number(3)});
    case Wmr::CreateBrush:
        return m_emf.record(Emr::CreateBrush, {newObject(), quint32(r.word(0)), r.number(1), quint32(r.word(3))});
    case Wmr::CreateFont:
        return createFont(r);
    case Wmr::DibCreatePatternBrush:
        return patternBrush(r);
    case Wmr::CreatePatternBrush:
    case Wmr::CreatePalette:
    case Wmr::CreateRegion:
        newObject(); // takes a number and draws nothing
        return;
    case Wmr::SelectObject:
        return m_emf.record(Emr::SelectObject, {quint32(quint16(r.word(0))) + 1});
    case Wmr::DeleteObject:
        if (const size_t index = quint16(r.word(0)); index < m_used.size())
            m_used[index] = false;
        return m_emf.record(Emr::DeleteObject, {quint32(quint16(r.word(0))) + 1});

    case Wmr::TextOut: {
        const quint32 length = quint32(std::max(0, r.word(0)));
        const Bytes text = r.parameters.part(2, length);
        // The text is padded to a whole word and the point follows: 5 letters fill words 1 to 3,
        // so y stands in word 4 and x in word 5.
        return textOut(r.point(1 + (length + 1) / 2), 0, {}, text.view(), {});
    }
    case Wmr::ExtTextOut:
        return extTextOut(r);
    case Wmr::PatBlt:
    case Wmr::DibBitBlt:
    case Wmr::DibStretchBlt:
    case Wmr::StretchDib:
    case Wmr::SetDibToDevice:
        return picture(r);
    case Wmr::Escape:
    case Wmr::End:
        return;
    }
}

// Scales viewport numbers from the file's device units to the frame. The first extent with two
// sides other than 0 is the yardstick: if it is 200 wide and the frame 10000, a later extent of
// 100 becomes 5000 and one of -200 becomes -10000, which keeps a mirrored axis. Without a
// yardstick there is no scale, and the record is left out. Offsets are summed in the file's units,
// so that rounding errors do not add up.
void WmfTranslator::setViewport(const WmfRecord &r)
{
    const bool isExtent = r.function == Wmr::SetViewportExt;
    QPointF value = r.point(0);
    if (isExtent && m_viewport.isEmpty())
        m_viewport = QSizeF(std::abs(value.x()), std::abs(value.y()));
    if (m_viewport.isEmpty())
        return;
    if (!isExtent)
        value = m_viewportOrigin = r.function == Wmr::SetViewportOrg ? value : m_viewportOrigin + value;
    m_emf.record(isExtent ? Emr::SetViewportExt : Emr::SetViewportOrg,
                 {quint32(std::lround(value.x() * m_frame.width() / m_viewport.width())),
                  quint32(std::lround(value.y() * m_frame.height() / m_viewport.height()))});
}

void WmfTranslator::box(Emr type, const WmfRecord &r, quint64 index, std::initializer_list<quint32> more)
{
    m_emf.begin(type);
    m_emf.put(r.rect(index));
    for (const quint32 number : more)
        m_emf.put(number);
    m_emf.end();
}

// Points are pairs of 16-bit numbers with x first in both formats, so their bytes are copied as
// they are. A record without points, or too short for its count, is dropped before anything is
// written.
void WmfTranslator::poly(const WmfRecord &r, Emr type)
{
    const quint32 count = quint16(r.word(0));
    if (count == 0 || !r.parameters.holds(2, count, 4))
        return;
    m_emf.begin(type);
    m_emf.putBounds().put(count).put(r.parameters.part(2, quint64(count) * 4).view().toByteArray());
    m_emf.end();
}

void WmfTranslator::polyPolygon(const WmfRecord &r)
{
    const quint32 figures = quint16(r.word(0));
    quint32 points = 0;
    // The sum fits: 65535 figures of 65535 points make 4294836225, just under 2^32.
    for (quint32 i = 0; i < figures; ++i)
        points += quint16(r.word(1 + i));
    // Two figures of 3 and 4 points have their points from byte 6 on, 28 bytes in all.
    const quint64 start = 2 + 2 * quint64(figures);
    if (figures == 0 || !r.parameters.holds(start, points, 4))
        return;
    m_emf.begin(Emr::PolyPolygon16);
    m_emf.putBounds().put(figures).put(points);
    for (quint32 i = 0; i < figures; ++i)
        m_emf.put(quint32(quint16(r.word(1 + i))));
    m_emf.put(r.parameters.part(start, quint64(points) * 4).view().toByteArray());
    m_emf.end();
}

// Takes the lowest free slot, as Windows does when it plays an old metafile, where records name
// objects by that number alone. If 0, 1 and 2 are in use and 1 is deleted, the next object gets
// index 1 and handle 2. Objects that are not carried over must take a number too, or those after
// them would shift.
quint32 WmfTranslator::newObject()
{
    const auto free = std::ranges::find(m_used, false);
    // Worked out before push_back, which makes the iterator invalid.
    const size_t index = size_t(free - m_used.begin());
    if (free != m_used.end())
        *free = true;
    else if (m_used.size() < size_t(mostHandles) - 1)
        m_used.push_back(true);
    return quint32(index) + 1;
}

// Widens the five leading words to 32 bits, copies the eight single bytes behind them and turns
// the face name into UTF-16. One of those bytes is the charset, which decides how the name is
// decoded.
void WmfTranslator::createFont(const WmfRecord &r)
{
    constexpr int charsetAt = 13, faceAt = 18, recordSize = 332;
    m_emf.begin(Emr::ExtCreateFont);
    m_emf.put(newObject());
    for (int i = 0; i < 5; ++i) // height, width, escapement, orientation, weight
        m_emf.put(qint32(r.word(i)));
    for (int i = 10; i < faceAt; ++i)
        m_emf.put(r.parameters.u8(i));
    QByteArray face = r.parameters.from(faceAt)
                          .view()
                          .first(std::clamp<qsizetype>(r.parameters.size() - faceAt, 0, 32))
                          .toByteArray();
    if (face.contains('\0'))
        face.truncate(face.indexOf('\0'));
    const int charset = r.parameters.u8(charsetAt);
    // The field has room for 32 characters. Keeping 31 leaves one for the closing zero, which
    // comes from the padding below.
    const QString name =
        (charset == GdiCharset::Western ? Cp932::decode(face) : GdiCharset::decode(face, charset)).left(31);
    for (const QChar c : name)
        m_emf.put(quint16(c.unicode()));
    m_emf.put(QByteArray(qsizetype(recordSize - m_emf.size()), '\0'));
    m_emf.end();
}

// The bitmap goes in as one block behind 32 bytes of fixed fields, and the offsets split it into
// head and pixels. With a head of 48 bytes the pixels start at byte 80.
void WmfTranslator::patternBrush(const WmfRecord &r)
{
    constexpr quint32 headAt = 32;
    const QByteArray dib = r.parameters.from(4).view().toByteArray();
    const quint32 head = dibHeaderSize(dib);
    m_emf.begin(Emr::CreateDibPatternBrush);
    m_emf.put(newObject()).put(quint32(0)).put(headAt).put(head).put(headAt + head).put(quint32(dib.size()) - head);
    m_emf.put(dib);
    m_emf.end();
}

// Writes the text as bytes, undecoded, and the distances behind it if there are two bytes of them
// for each letter; else the offset 0 says that there are none. Distances start at a multiple of 4:
// 5 letters from byte 76 end at 81, so three zero bytes follow and spacingAt is 84.
void WmfTranslator::textOut(QPointF at, quint32 options, const QRectF &clip, QByteArrayView text, const Bytes &spacing)
{
    constexpr quint32 textAt = 76;
    if (text.isEmpty())
        return;
    const quint32 length = quint32(text.size()), spacingAt = (textAt + length + 3) / 4 * 4;
    const bool spaced = spacing.size() >= 2 * text.size();
    m_emf.begin(Emr::ExtTextOutA);
    m_emf.putBounds().put(quint32(1)).put(1.0f).put(1.0f);
    m_emf.put(qint32(at.x())).put(qint32(at.y())).put(length).put(textAt).put(options).put(clip);
    m_emf.put(spaced ? spacingAt : 0u).put(text.toByteArray());
    if (spaced) {
        m_emf.put(QByteArray(qsizetype(spacingAt - m_emf.size()), '\0'));
        for (quint32 i = 0; i < length; ++i)
            m_emf.put(qint32(spacing.i16(2 * quint64(i))));
    }
    m_emf.end();
}

// A rectangle stands before the text if either bit of hasRect is set, here as left, top, right,
// bottom, and moves the text from byte 8 to 16. Distances start at an even byte: 5 letters from
// byte 8 end at 13, so they begin at 14. Option bits outside known are not passed on.
void WmfTranslator::extTextOut(const WmfRecord &r)
{
    constexpr quint32 hasRect = 6, known = 0x16;
    const quint32 length = quint32(std::max(0, r.word(2))), options = quint16(r.word(3));
    const quint64 textAt = options & hasRect ? 16 : 8;
    QRectF clip;
    if (options & hasRect)
        clip = QRectF(QPointF(r.word(4), r.word(5)), QPointF(r.word(6), r.word(7)));
    const Bytes text = r.parameters.part(textAt, length);
    textOut(r.point(0), options & known, clip, text.view(), r.parameters.from(textAt + (length + 1) / 2 * 2));
}

// The record types differ in where their numbers stand, so the switch picks word indices and one
// piece of code reads them all. A negative width or height of the target keeps its sign.
void WmfTranslator::picture(const WmfRecord &r)
{
    // Where the target stands (height, width, y, x) and the source before it; the picture comes last.
    struct Layout
    {
        int target, source; // words
        bool sourceSized;
        int dib;
    };
    Layout layout;
    quint32 operation = r.number(0);
    switch (r.function) {
    case Wmr::PatBlt:
        layout = {2, -1, false, 6};
        break;
    case Wmr::DibBitBlt:
        layout = {4, 2, false, 8};
        break;
    case Wmr::DibStretchBlt:
        layout = {6, 2, true, 10};
        break;
    case Wmr::StretchDib:
        layout = {7, 3, true, 11};
        break;
    default: // usage, rows, first row, source y and x, then the target
        layout = {5, 3, false, 9};
        operation = SrcCopy;
    }
    QByteArray dib = r.parameters.from(2 * quint64(layout.dib)).view().toByteArray();
    // The smallest bitmap header has 12 bytes, so up to that there are no pixels, and the
    // operation is passed on without a source.
    const bool hasPicture = dib.size() > 12;
    if (!hasPicture) {
        dib.clear();
        if (r.function == Wmr::DibBitBlt || r.function == Wmr::DibStretchBlt)
            ++layout.target; // a spare word stands before it
    }
    const QRectF target(r.point(quint64(layout.target) + 2),
                        QSizeF(r.word(quint64(layout.target) + 1), r.word(quint64(layout.target))));
    // A source without a size of its own is as large as the target, one pixel to a unit, and takes
    // no sign from it.
    QRect source;
    if (hasPicture && layout.sourceSized)
        source = QRect(r.word(quint64(layout.source) + 3), r.word(quint64(layout.source) + 2),
                       r.word(quint64(layout.source) + 1), r.word(quint64(layout.source)));
    else if (hasPicture)
        source = QRect(r.word(quint64(layout.source) + 1), r.word(quint64(layout.source)),
                       int(std::abs(target.width())), int(std::abs(target.height())));
    m_emf.dib(target, source, dib, operation);
}

Error damaged()
{
    return {ErrorCode::CannotDecode, u"The metafile is damaged."_s};
}

} // namespace

// Joins the pieces in the order of the file. Each is an Escape record with function 15 and the
// mark WMFC at byte 4; its length stands at byte 26 and its data start at byte 38. Without such
// comments the result is empty.
QByteArray emfHiddenInWmf(QByteArrayView wmf)
{
    constexpr int comment = 15;
    const Bytes data(wmf);
    QByteArray emf;
    WmfRecords reader(data.from(headerSize + (data.u32(0) == placeableKey ? placeableSize : 0)));
    for (WmfRecord record; reader.next(record);) {
        const Bytes &p = record.parameters;
        if (record.function == Wmr::Escape && record.word(0) == comment && p.from(4).view().startsWith("WMFC"))
            emf += p.part(38, p.u32(26)).view();
    }
    return emf;
}

Result<QByteArray> emfFromWmf(QByteArrayView wmf, QSizeF frameMm)
{
    const Bytes data(wmf);
    const bool placeable = data.u32(0) == placeableKey;
    const Bytes head = placeable ? data.from(placeableSize) : data;
    if ((head.u16(0) != 1 && head.u16(0) != 2) || head.u16(2) != headerSize / 2)
        return {ErrorCode::NoMetafile, u"This is no metafile."_s};
    const Bytes records = head.from(headerSize);

    QRectF window;
    WmfRecords reader(records);
    // Takes the first extent with an area, but reads on to the end: without an end record the file
    // is refused.
    for (WmfRecord record; reader.next(record);) {
        if (record.function == Wmr::SetWindowExt && window.isEmpty())
            window.setSize(QSizeF(std::abs(record.word(1)), std::abs(record.word(0))));
    }
    if (!reader.ended())
        return damaged();

    QSizeF frame = frameMm * 100;
    if (placeable) {
        const int perInch = data.u16(14) ? data.u16(14) : 1440;
        window = QRectF(QPointF(data.i16(6), data.i16(8)), QPointF(data.i16(10), data.i16(12))).normalized();
        // 1440 units at 1440 to the inch give 2540, that is 25.4 mm.
        if (frame.isEmpty())
            frame = window.size() * 2540 / perInch;
    }
    if (window.isEmpty())
        window.setSize(QSizeF(1000, 1000));
    // A window of 400 by 200 is multiplied by 25 and gives 10000 by 5000.
    if (frame.isEmpty())
        frame = window.size() * (longerSide / std::max(window.width(), window.height()));
    // At least 1, so that no side vanishes, and at most 1e8, which a 32-bit number can hold.
    frame = QSizeF(std::clamp(std::round(frame.width()), 1.0, 1e8), std::clamp(std::round(frame.height()), 1.0, 1e8));
    return WmfTranslator(window, frame).translate(records);
}
