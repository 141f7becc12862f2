/*
 * Turns the bytes of one stored drawing object into a Qt value: readPlusObject picks a reader by
 * kind, and the reader takes its fields from fixed offsets or from a position that moves past
 * optional ones. Counts from the data are checked against the bytes at hand before a loop trusts
 * them, and floats that are not finite become 0. Readers lean on each other: a pen ends in a
 * brush, a textured brush holds an image, and a path gradient may hold a path. PlusPoints::read
 * serves paths here and drawing records in the player, and reports where the points ended. No
 * state is kept between calls.
 */
#include "platform/metafile/EmfPlusObjects.h"

#include "platform/Dib.h"

#include <QLinearGradient>
#include <QRadialGradient>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

// The numbers readPlusObject takes as its kind. 4 has no entry, so it ends in the default branch
// and gives an empty object.
enum Kind { BrushObject = 1, PenObject = 2, PathObject = 3, ImageObject = 5, FontObject = 6, FormatObject = 7 };

float number(const Bytes &data, quint64 at)
{
    // An infinity or NaN would spread through every matrix and path computed from it, so it is
    // stopped here.
    const float value = data.f32(at);
    return std::isfinite(value) ? value : 0;
}

QPointF pointAt(const Bytes &data, quint64 at)
{
    return QPointF(number(data, at), number(data, at + 4));
}

QTransform transformAt(const Bytes &data, quint64 at)
{
    return {number(data, at),      number(data, at + 4),  number(data, at + 8),
            number(data, at + 12), number(data, at + 16), number(data, at + 20)};
}

QString textAt(const Bytes &data, quint64 at, quint32 length)
{
    QString text;
    // The whole length is checked before the loop, so a length larger than the data gives an empty
    // text and not a long loop.
    if (data.holds(at, length, 2)) {
        for (quint32 i = 0; i < length; ++i)
            text += QChar(data.u16(at + 2 * quint64(i)));
    }
    return text;
}

// Expects the stop count at the given offset, then all positions, then all values. With the count
// 3 at 48, positions stand at 52, 56 and 60, and values at 64, 68 and 72.
void setStops(QGradient &gradient, const Bytes &data, quint64 at, quint32 flags, const QColor &first,
              const QColor &last)
{
    enum { PresetColors = 4, Factors = 8 };
    // These two stops remain in force when no list is flagged or when it doesn't fit into the
    // data.
    gradient.setColorAt(0, first);
    gradient.setColorAt(1, last);
    const quint32 count = data.u32(at);
    if (!(flags & (PresetColors | Factors)) || count == 0 || !data.holds(at + 4, count, 8))
        return;
    QGradientStops stops;
    for (quint32 i = 0; i < count; ++i) {
        const double place = std::clamp(double(number(data, at + 4 + 4 * quint64(i))), 0.0, 1.0);
        const quint64 value = at + 4 + 4 * (quint64(count) + i);
        if (flags & PresetColors) {
            stops << QGradientStop(place, plusColor(data.u32(value)));
            continue;
        }
        // A factor says how far the colour has moved from first to last: red 0 to 200 with a
        // factor of 0.25 gives 50.
        const double mix = std::clamp(double(number(data, value)), 0.0, 1.0);
        const auto between = [mix](int a, int b) { return int(std::lround(a + (b - a) * mix)); };
        stops << QGradientStop(place, QColor(between(first.red(), last.red()), between(first.green(), last.green()),
                                             between(first.blue(), last.blue()), between(first.alpha(), last.alpha())));
    }
    gradient.setStops(stops);
}

QBrush linearGradient(const Bytes &data)
{
    constexpr quint32 hasTransform = 2;
    const quint32 flags = data.u32(8);
    // The rectangle at 16 gives the line its start and length; the line runs level, and a slant
    // comes from the brush transform.
    const QPointF corner = pointAt(data, 16);
    QLinearGradient gradient(corner, corner + QPointF(number(data, 24), 0));
    gradient.setSpread(data.u32(12) == 1   ? QGradient::ReflectSpread
                       : data.u32(12) == 4 ? QGradient::PadSpread
                                           : QGradient::RepeatSpread);
    // A transform takes six floats, 24 bytes from 48 on, so the stop list then begins at 72.
    setStops(gradient, data, flags & hasTransform ? 72 : 48, flags, plusColor(data.u32(32)), plusColor(data.u32(36)));
    QBrush brush(gradient);
    if (flags & hasTransform)
        brush.setTransform(transformAt(data, 48));
    return brush;
}

// Colours that run from a middle to an outline; the outline is taken as a circle.
QBrush pathGradient(const Bytes &data)
{
    constexpr quint32 hasPath = 1;
    const QPointF middle = pointAt(data, 20);
    const quint32 colors = data.u32(28);
    // Without a usable list of outline colours there is nothing to run towards, so the middle
    // colour fills all.
    if (colors == 0 || !data.holds(32, colors, 4))
        return plusColor(data.u32(16));
    // The outline follows the colours, led by its byte length for a path or its point count for
    // bare points. Two colours put that number at 40 and the outline itself at 44.
    const quint64 outline = 32 + 4 * quint64(colors);
    QRectF box;
    if (data.u32(8) & hasPath) {
        const PlusObject path = readPlusObject(PathObject, data.part(outline + 4, data.u32(outline)));
        if (const auto *shape = std::get_if<QPainterPath>(&path))
            box = shape->boundingRect();
    } else {
        box = QPolygonF(PlusPoints::read(data, outline + 4, data.u32(outline), 0).points).boundingRect();
    }
    // Half the longer side is the radius; the floor of 1 keeps it at 0.5 or more when the box is
    // empty.
    QRadialGradient gradient(middle, std::max({box.width(), box.height(), 1.0}) / 2);
    gradient.setColorAt(0, plusColor(data.u32(16)));
    gradient.setColorAt(1, plusColor(data.u32(32)));
    return gradient;
}

QImage readImage(const Bytes &data)
{
    enum { Bitmap = 1, Pixels = 0 };
    constexpr qint64 mostPixels = 1'000'000'000;
    if (data.u32(4) != Bitmap)
        return {};
    const qint64 width = data.i32(8), height = data.i32(12), stride = data.i32(16);
    const Bytes pixels = data.from(28);
    // Anything but raw pixels is an encoded picture, and a failed decoding becomes a null image.
    if (data.u32(24) != Pixels)
        return decodePacked(pixels.view()).value_or(QImage());
    struct Form
    {
        quint32 code;
        QImage::Format format;
        int bytes;
    };
    constexpr Form forms[] = {{0x26200A, QImage::Format_ARGB32, 4},
                              {0x0E200B, QImage::Format_ARGB32_Premultiplied, 4},
                              {0x022009, QImage::Format_RGB32, 4},
                              {0x021808, QImage::Format_BGR888, 3}};
    const auto form = std::ranges::find(forms, data.u32(20), &Form::code);
    // The order matters: height is known to be positive before it divides, and the stride test
    // also turns away negative strides. The last row needs only its pixels, not its padding: 10 by
    // 4 pixels of 3 bytes with a stride of 32 need 3 * 32 + 30 = 126 bytes.
    if (form == std::end(forms) || width <= 0 || height <= 0 || width > mostPixels / height ||
        stride < width * form->bytes ||
        !pixels.holds(0, quint64(stride) * quint64(height - 1) + quint64(width) * quint64(form->bytes)))
        return {};
    // This QImage constructor only borrows the memory, so the copy is what lets the result outlive
    // the data.
    return QImage(reinterpret_cast<const uchar *>(pixels.view().data()), int(width), int(height), stride, form->format)
        .copy();
}

QBrush readBrush(const Bytes &data)
{
    enum { Solid, Hatch, Texture, PathGradient, LinearGradient };
    constexpr Qt::BrushStyle hatches[] = {Qt::HorPattern,   Qt::VerPattern,   Qt::FDiagPattern,
                                          Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern};
    switch (data.u32(4)) {
    case Solid:
        return plusColor(data.u32(8));
    case Hatch:
        // Qt has few hatches; numbers past the table take its last entry, the diagonal cross.
        return {plusColor(data.u32(12)), hatches[std::min<size_t>(data.u32(8), std::size(hatches) - 1)]};
    case Texture: {
        const QImage tile = readImage(data.from(data.u32(8) & 2 ? 40 : 16));
        return tile.isNull() ? QBrush() : QBrush(tile);
    }
    case PathGradient:
        return pathGradient(data);
    case LinearGradient:
        return linearGradient(data);
    }
    return {};
}

// Optional fields follow each other without gaps, so their offsets depend on the flags, and the
// calls that step over them must keep the stored order. With only EndCap and Join set, the cap is
// at 20, the join at 24 and the brush at 28.
PlusPen readPen(const Bytes &data)
{
    enum {
        Transform = 1,
        StartCap = 2,
        EndCap = 4,
        Join = 8,
        Miter = 0x10,
        Style = 0x20,
        DashCap = 0x40,
        DashOffset = 0x80,
        Dashes = 0x100,
        Alignment = 0x200,
        Compound = 0x400,
        OwnStart = 0x800,
        OwnEnd = 0x1000
    };
    const quint32 flags = data.u32(8);
    quint64 at = 20;
    // Gives the field's offset and moves past it, or gives 0 when it is absent. 0 can't be
    // mistaken for a field, as these begin at 20.
    const auto next = [&](quint32 flag) {
        const quint64 here = at;
        at += flags & flag ? 4 : 0;
        return flags & flag ? here : 0;
    };
    PlusPen result;
    result.unit = data.i32(12);
    QPen pen(Qt::black, std::clamp(double(number(data, 16)), 0.0, 32767.0));
    pen.setCapStyle(Qt::FlatCap);
    pen.setJoinStyle(Qt::SvgMiterJoin);
    pen.setMiterLimit(10);
    if (flags & Transform)
        at += 24;
    const quint64 startCap = next(StartCap), endCap = next(EndCap), join = next(Join), miter = next(Miter),
                  style = next(Style);
    // The value isn't used, but skipping the call would shift all later fields by four bytes.
    next(DashCap);
    const quint64 offset = next(DashOffset);
    // QPen has one cap style for both ends, so the start cap wins when both are stored.
    const quint32 cap = data.u32(startCap ? startCap : endCap);
    if (startCap || endCap)
        pen.setCapStyle(cap == 1 ? Qt::SquareCap : cap == 2 ? Qt::RoundCap : Qt::FlatCap);
    if (join)
        pen.setJoinStyle(data.u32(join) == 1 ? Qt::BevelJoin : data.u32(join) == 2 ? Qt::RoundJoin : Qt::SvgMiterJoin);
    if (miter)
        pen.setMiterLimit(std::max(1.f, number(data, miter)));
    if (style && data.u32(style) >= 1 && data.u32(style) <= 4) {
        static const QList<qreal> patterns[] = {{}, {3, 1}, {1, 1}, {3, 1, 1, 1}, {3, 1, 1, 1, 1, 1}};
        constexpr Qt::PenStyle kinds[] = {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine,
                                          Qt::DashDotDotLine};
        pen.setDashPattern(patterns[data.u32(style)]);
        result.pen.kind = kinds[data.u32(style)];
    }
    // Reads a counted list of floats. The position moves on by the stated count even if the values
    // don't fit, in 64 bits so that a huge count can't wrap around.
    const auto list = [&](quint32 flag) {
        QList<qreal> values;
        if (!(flags & flag))
            return values;
        const quint32 count = data.u32(at);
        if (data.holds(at + 4, count, 4)) {
            for (quint32 i = 0; i < count; ++i)
                values << std::max(0.f, number(data, at + 4 + 4 * quint64(i)));
        }
        at += 4 + 4 * quint64(count);
        return values;
    };
    // QPen wants an even number of entries, so an odd list is doubled: 2, 1, 3 becomes 2, 1, 3, 2,
    // 1, 3. A list of zeros would draw nothing and is passed over.
    if (const QList<qreal> dashes = list(Dashes); dashes.size() > 1 && std::ranges::max(dashes) > 0) {
        pen.setDashPattern(dashes.size() % 2 ? dashes + dashes : dashes);
        result.pen.kind = dashes.size() == 4 ? Qt::DashDotLine : Qt::DashLine;
    }
    if (offset)
        pen.setDashOffset(number(data, offset));
    next(Alignment);
    list(Compound);
    // Custom caps are stepped over by their stated length to reach the brush behind them.
    for (const quint32 own : {OwnStart, OwnEnd}) {
        if (flags & own)
            at += 4 + quint64(data.u32(at));
    }
    // The brush comes last; if it can't be read, the pen keeps its black.
    const QBrush brush = readBrush(data.from(at));
    if (brush.style() != Qt::NoBrush)
        pen.setBrush(brush);
    pen.setCosmetic(pen.widthF() == 0);
    result.pen.pen = pen;
    return result;
}

QPainterPath readPath(const Bytes &data)
{
    enum { Line = 1, Curve = 3, Close = 0x80, KindBits = 7 };
    const quint32 count = data.u32(4), flags = data.u32(8);
    const PlusPoints read = PlusPoints::read(data, 12, count, flags);
    QPainterPath path;
    path.setFillRule(Qt::OddEvenFill);
    // The type bytes, one for each point, start where the points ended. That place is known only
    // after reading, since stepped points vary in length.
    if (!data.holds(read.end, count))
        return path;
    const QList<QPointF> &points = read.points;
    for (qsizetype i = 0; i < points.size(); ++i) {
        const int kind = data.u8(read.end + quint64(i)) & KindBits;
        qsizetype last = i;
        // A curve uses up three points, and the closing bit is looked up on its last one. Types 0,
        // 3, 3, 0x83 give a move, one curve and a close.
        if (kind == Curve && i + 2 < points.size()) {
            path.cubicTo(points[i], points[i + 1], points[i + 2]);
            last = i + 2;
        } else if (kind == Line) {
            path.lineTo(points[i]);
        } else {
            path.moveTo(points[i]);
        }
        if (data.u8(read.end + quint64(last)) & Close)
            path.closeSubpath();
        i = last;
    }
    return path;
}

PlusFont readFont(const Bytes &data)
{
    PlusFont font;
    font.size = std::abs(number(data, 4));
    font.unit = data.i32(8);
    const quint32 style = data.u32(12);
    font.bold = style & 1;
    font.italic = style & 2;
    font.underline = style & 4;
    font.strikeOut = style & 8;
    font.face = textAt(data, 24, data.u32(20));
    return font;
}

PlusFormat readFormat(const Bytes &data)
{
    constexpr quint32 noWrap = 0x1000;
    PlusFormat format;
    format.wraps = !(data.u32(4) & noWrap);
    format.across = data.i32(12);
    format.down = data.i32(16);
    format.margin = std::clamp<double>(number(data, 36), 0, 1);
    return format;
}

} // namespace

QColor plusColor(quint32 argb)
{
    return QColor::fromRgba(argb);
}

// For example, a point at 96 dpi is 96 / 72 = 1.33 pixels, so 12 points make 16.
double plusUnit(int unit, double dpi)
{
    switch (unit) {
    case 3:
        return dpi / 72;
    case 4:
        return dpi;
    case 5:
        return dpi / 300;
    case 6:
        return dpi / 25.4;
    default: // the drawing's own, or pixels
        return unit == 2 ? 1 : 0;
    }
}

// Steps takes precedence over Whole. If the count doesn't fit, the result has no points and its
// end stays at the start.
PlusPoints PlusPoints::read(const Bytes &data, quint64 start, quint32 count, quint32 flags)
{
    PlusPoints result;
    result.end = start;
    if (flags & Steps) { // numbers of one or two bytes
        QPointF at;
        const auto step = [&] {
            // A set top bit means 15 bits in two bytes, high byte first; otherwise the number has
            // 7 bits. The highest of those bits is the sign: 0x7F is 127 - 128 = -1, and 0xFF 0xFE
            // is 32766 - 32768 = -2.
            const quint8 first = data.u8(result.end++);
            const int value = first & 0x80 ? (first & 0x7F) << 8 | data.u8(result.end++) : first;
            const int sign = first & 0x80 ? 0x4000 : 0x40;
            return double(value & sign ? value - 2 * sign : value);
        };
        // Two bytes is the least a point can take, which is enough to bound the loop.
        if (!data.holds(start, count, 2))
            return result;
        for (quint32 i = 0; i < count; ++i) {
            // Separate declarations make sure x is read before y; as arguments of one call, their
            // order would not be fixed.
            const double x = step(), y = step();
            // Each step starts from the point before, the first from the origin: (10, 5) and (-1,
            // 2) give (10, 5) and (9, 7).
            at += QPointF(x, y);
            result.points << at;
        }
        return result;
    }
    const quint32 each = flags & Whole ? 4 : 8;
    if (!data.holds(start, count, each))
        return result;
    result.points.reserve(count);
    for (quint32 i = 0; i < count; ++i, result.end += each)
        result.points << (flags & Whole ? QPointF(data.i16(result.end), data.i16(result.end + 2))
                                        : pointAt(data, result.end));
    return result;
}

// A damaged image or path can still arrive under its own type, as a null image or an empty path,
// so callers test for that besides the type.
PlusObject readPlusObject(int kind, const Bytes &data)
{
    switch (kind) {
    case BrushObject:
        return readBrush(data);
    case PenObject:
        return readPen(data);
    case PathObject:
        return readPath(data);
    case ImageObject:
        return readImage(data);
    case FontObject:
        return readFont(data);
    case FormatObject:
        return readFormat(data);
    default:
        return {};
    }
}
