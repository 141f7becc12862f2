/*
 * Fills the table of numbered pens, brushes and fonts and copies them from there into the drawing
 * state. The create methods read a record and pass the object to keep(), which stores it under the
 * record's handle; selectObject() looks a handle up, or makes a stock object, and select() copies
 * it into m_state. Because of that copy, deleting or replacing a table entry leaves the present
 * state as it is.
 */
#include "platform/Each.h"
#include "platform/metafile/EmfPlayer.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr Qt::BrushStyle hatches[] = {Qt::HorPattern,   Qt::VerPattern,   Qt::FDiagPattern,
                                      Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern};

QBrush hatchedBrush(const QColor &color, quint32 hatch)
{
    return {color, hatch < std::size(hatches) ? hatches[hatch] : Qt::SolidPattern};
}

void setLineStyle(GdiPen &pen, quint32 style)
{
    constexpr Qt::PenStyle styles[] = {Qt::SolidLine,      Qt::DashLine, Qt::DotLine,  Qt::DashDotLine,
                                       Qt::DashDotDotLine, Qt::NoPen,    Qt::SolidLine};
    // Dashes are three widths long, and as far apart as they are wide.
    static const QList<qreal> dashes[] = {{}, {3, 1}, {1, 1}, {3, 1, 1, 1}, {3, 1, 1, 1, 1, 1}};
    const quint32 number = style & 15;
    pen.kind = number < std::size(styles) ? styles[number] : Qt::SolidLine;
    // setDashPattern() makes the style a custom one, so kind keeps the named style. A cosmetic pen
    // takes the plain style instead, which is why setWidth() must run before this.
    if (number >= 1 && number <= 4 && !pen.pen.isCosmetic())
        pen.pen.setDashPattern(dashes[number]);
    else
        pen.pen.setStyle(pen.kind);
    pen.insideFrame = number == 6;
}

// Dashes of the pen's own, in units of its width.
void setDashes(GdiPen &pen, const QList<quint32> &entries)
{
    const double width = std::max(1.0, pen.pen.widthF());
    auto pattern = Each<QList<qreal>>(entries, [&](const quint32 entry) { return entry / width; });
    if (pattern.size() % 2) // runs on with its first entry
        pattern += pattern;
    // The list must not be empty, as max and min need a value; extCreatePen() sees to that.
    if (std::ranges::max(pattern) <= 0)
        return;
    const bool longer = std::ranges::min(pattern) > 1;
    // kind is a rough name for the pattern: entries of 30 and 20 at width 10 give 3 and 2, both
    // above 1, hence dashes, while 10 and 10 give dots.
    pen.kind = entries.size() == 4 ? Qt::DashDotLine : entries.size() == 2 && longer ? Qt::DashLine : Qt::DotLine;
    pen.pen.setDashPattern(pattern);
}

void setEnds(QPen &pen, quint32 style)
{
    // These are the bits that endsOf() writes; values not listed fall back to round.
    const quint32 ends = style & 0xF00, joins = style & 0xF000;
    pen.setCapStyle(ends == 0x100 ? Qt::SquareCap : ends == 0x200 ? Qt::FlatCap : Qt::RoundCap);
    pen.setJoinStyle(joins == 0x1000 ? Qt::BevelJoin : joins == 0x2000 ? Qt::SvgMiterJoin : Qt::RoundJoin);
    pen.setMiterLimit(10);
}

// A pen of one pixel, however large the drawing is shown.
void setWidth(QPen &pen, double width)
{
    constexpr double widest = 32767; // of a QPen
    pen.setWidthF(std::min(width, widest));
    pen.setCosmetic(width <= 0);
}

GdiObject stockObject(quint32 number)
{
    constexpr int greys[] = {255, 192, 128, 64, 0};
    if (number < std::size(greys))
        return QBrush(QColor(greys[number], greys[number], greys[number]));
    switch (number) {
    case 5:
        return QBrush(Qt::NoBrush);
    case 6:
    case 7:
    case 8:
    case 19: {
        GdiPen pen;
        pen.pen = QPen(number == 6 ? Qt::white : Qt::black, 0, number == 8 ? Qt::NoPen : Qt::SolidLine);
        pen.pen.setCosmetic(true);
        return pen;
    }
    case 18:
        return QBrush(Qt::white);
    case 10:
    case 11:
    case 12:
    case 13:
    case 14:
    case 16:
    case 17:
        return GdiFont{};
    default:
        return {};
    }
}

} // namespace

QColor EmfPlayer::mapped(quint32 color) const
{
    // The top byte is cut off as it was for the keys of m_colors, or the lookup would miss. A
    // colour without an entry stays as it is.
    color &= 0xFFFFFF;
    return fromColorRef(m_colors.isEmpty() ? color : m_colors.value(color, color));
}

void EmfPlayer::keep(quint32 handle, GdiObject object)
{
    // The limit keeps a damaged record from growing the table without bound. A handle used again
    // replaces its object.
    if (handle == 0 || handle > quint32(mostHandles))
        return;
    if (handle >= m_objects.size())
        m_objects.resize(handle + 1);
    m_objects[handle] = std::move(object);
}

void EmfPlayer::createPen(const EmfRecord &r)
{
    const quint32 style = r.data.u32(12);
    GdiPen pen;
    pen.pen = QPen(mapped(r.data.u32(24)));
    setWidth(pen.pen, std::abs(double(r.data.i32(16))));
    setLineStyle(pen, style);
    setEnds(pen.pen, style);
    keep(r.data.u32(8), pen);
}

void EmfPlayer::extCreatePen(const EmfRecord &r)
{
    constexpr quint32 geometric = 0x10000, ownDashes = 7, noBrush = 1;
    const quint32 style = r.data.u32(28), entries = r.data.u32(48);
    GdiPen pen;
    pen.pen = QPen(mapped(r.data.u32(40)));
    // A pen that is not geometric gets width 0 and so becomes cosmetic, whatever width the record
    // gives.
    setWidth(pen.pen, style & geometric ? r.data.u32(32) : 0);
    setLineStyle(pen, r.data.u32(36) == noBrush ? 5 : style);
    setEnds(pen.pen, style);
    if ((style & 15) == ownDashes && entries > 0 && r.data.holds(52, entries, 4)) {
        QList<quint32> dashes;
        for (quint32 i = 0; i < entries; ++i)
            dashes << r.data.u32(52 + 4 * quint64(i));
        setDashes(pen, dashes);
    }
    keep(r.data.u32(8), pen);
}

void EmfPlayer::createBrush(const EmfRecord &r)
{
    const QColor color = mapped(r.data.u32(16));
    const quint32 style = r.data.u32(12);
    keep(r.data.u32(8), style == 1   ? QBrush(Qt::NoBrush)
                        : style == 2 ? hatchedBrush(color, r.data.u32(20))
                                     : QBrush(color));
}

void EmfPlayer::createPatternBrush(const EmfRecord &r)
{
    const QImage tile = dib(r, 16);
    // A tile that cannot be read gives a brush that paints nothing, rather than a solid one.
    keep(r.data.u32(8), tile.isNull() ? QBrush(Qt::NoBrush) : QBrush(tile));
}

void EmfPlayer::createFont(const EmfRecord &r)
{
    GdiFont font;
    font.height = r.data.i32(12);
    font.width = std::abs(double(r.data.i32(16)));
    // Tenths of a degree: 900 becomes 90.
    font.escapement = r.data.i32(20) / 10.0;
    font.weight = r.data.i32(28);
    font.italic = r.data.u8(32);
    font.underline = r.data.u8(33);
    font.strikeOut = r.data.u8(34);
    font.charset = r.data.u8(35);
    // The name ends at the first zero or after 32 characters, so a full field needs no zero.
    for (int i = 0; i < 32 && r.data.u16(40 + 2 * i); ++i)
        font.face += QChar(r.data.u16(40 + 2 * i));
    keep(r.data.u32(8), font);
}

void EmfPlayer::selectObject(const EmfRecord &r)
{
    const quint32 handle = r.data.u32(8);
    // Stock objects are made afresh from their number and take no place in the table. A handle
    // that is neither stock nor within the table changes nothing.
    if (handle >= stockObjects)
        select(stockObject(handle - stockObjects));
    else if (handle < m_objects.size())
        select(m_objects[handle]);
}

void EmfPlayer::select(const GdiObject &object)
{
    if (const auto *pen = std::get_if<GdiPen>(&object)) {
        m_state.pen = *pen;
        m_sink.changes |= MetaSink::PenChanged;
    } else if (const auto *brush = std::get_if<QBrush>(&object)) {
        m_state.brush = *brush;
        m_sink.changes |= MetaSink::BrushChanged;
    } else if (const auto *font = std::get_if<GdiFont>(&object)) {
        m_state.font = *font;
    }
}

void EmfPlayer::deleteObject(const EmfRecord &r)
{
    if (const quint32 handle = r.data.u32(8); handle < m_objects.size())
        m_objects[handle] = {};
}
