/*
 * Plays the EMF+ records found in the comments of a metafile into a MetaSink. forEachRecord
 * unpacks them, and play sends each by its type either to code that changes the state or to code
 * that draws with it. Objects are kept in a numbered table that later records refer to, and an
 * object split over several records is gathered in m_part first. Drawing sends shapes, pictures
 * and texts with the current GDI state, whose matrix updateTransform rebuilds after changes to the
 * world or page. Changes to that state are noted in the sink's change flags. isNeeded can be asked
 * beforehand, without a player.
 */
#include "platform/metafile/EmfPlusPlayer.h"

#include "platform/FontSubstitution.h"

#include <QFontMetricsF>
#include <QTextLayout>

#include <algorithm>
#include <cmath>

namespace {

// Entries without a number count on from the one before, so FillRects is 0x400A and DrawString
// 0x401C. The dispatch in play compares ranges of these values, so the order can't be changed
// freely.
enum Type : quint16 {
    Header = 0x4001,
    Object = 0x4008,
    Clear,
    FillRects,
    DrawRects,
    FillPolygon,
    DrawLines,
    FillEllipse,
    DrawEllipse,
    FillPie,
    DrawPie,
    DrawArc,
    FillRegion,
    FillPath,
    DrawPath,
    FillClosedCurve,
    DrawClosedCurve,
    DrawCurve,
    DrawBeziers,
    DrawImage,
    DrawImagePoints,
    DrawString,
    Save = 0x4025,
    Restore,
    BeginContainer,
    BeginContainerNoParams,
    EndContainer,
    SetWorldTransform,
    ResetWorldTransform,
    MultiplyWorldTransform,
    TranslateWorldTransform,
    ScaleWorldTransform,
    RotateWorldTransform,
    SetPageTransform,
    ResetClip,
    SetClipRect,
    SetClipPath,
};

// Bounds the memory that a file full of saves can claim.
constexpr int mostSaved = 256;

double number(const Bytes &data, quint64 at)
{
    const float value = data.f32(at);
    return std::isfinite(value) ? double(value) : 0;
}

QRectF rectAt(const Bytes &data, quint64 at, bool whole)
{
    if (whole)
        return QRectF(data.i16(at), data.i16(at + 2), data.i16(at + 4), data.i16(at + 6));
    return QRectF(number(data, at), number(data, at + 4), number(data, at + 8), number(data, at + 12));
}

QPainterPath lines(const QList<QPointF> &points, bool closed)
{
    QPainterPath path;
    path.addPolygon(points);
    if (closed)
        path.closeSubpath();
    return path;
}

// A smooth line through the points, which pull it as strongly as the tension says.
QPainterPath curve(const QList<QPointF> &points, double tension, bool closed)
{
    const qsizetype count = points.size();
    QPainterPath path;
    if (count < 2)
        return path;
    // Neighbours beyond the ends: a closed line wraps around, so with 4 points index -1 is point
    // 3; an open one repeats its end point.
    const auto at = [&](qsizetype i) {
        return points[closed ? (i + count) % count : std::clamp<qsizetype>(i, 0, count - 1)];
    };
    path.moveTo(points[0]);
    // A closed line has one segment more, from the last point back to the first.
    for (qsizetype i = 0; i < (closed ? count : count - 1); ++i) {
        const QPointF from = at(i), to = at(i + 1);
        // The direction at a point follows the line between its two neighbours. For points at 0,
        // 30 and 60 with tension 0.5, the segment from 30 to 60 has its controls at 30 + 60 * 0.5
        // / 3 = 40 and 60 - 30 * 0.5 / 3 = 55.
        path.cubicTo(from + (to - at(i - 1)) * tension / 3, to - (at(i + 2) - from) * tension / 3, to);
    }
    if (closed)
        path.closeSubpath();
    return path;
}

// Angles are negated because the records count them clockwise and Qt counterclockwise. A pie
// starts at the centre, and arcTo adds the line out to the arc; an open arc moves to its start
// first, or a stray line would lead there.
QPainterPath arc(const QRectF &box, double start, double sweep, bool pie)
{
    QPainterPath path;
    sweep = std::clamp(sweep, -360.0, 360.0);
    if (pie)
        path.moveTo(box.center());
    else
        path.arcMoveTo(box, -start);
    path.arcTo(box, -start, -sweep);
    if (pie)
        path.closeSubpath();
    return path;
}

// Calls for every newer record in the comments of a metafile.
template <class Call>
void forEachRecord(QByteArrayView emf, Call call)
{
    constexpr int headSize = 12;
    EmfRecords records(emf);
    for (EmfRecord r; records.next(r);) {
        // Other records give empty bytes, which fail the test for the mark just below.
        const Bytes comment = r.type == Emr::Comment ? r.data.part(12, r.data.u32(8)) : Bytes();
        if (!comment.view().startsWith(emfPlusComment))
            continue;
        // One comment can hold many records, lined up behind the mark.
        for (quint64 at = 4; comment.holds(at, headSize);) {
            const quint32 size = comment.u32(at + 4), dataSize = comment.u32(at + 8);
            // A size of at least 12 guarantees that the loop moves forward and that the
            // subtraction can't wrap below zero. A bad record ends only its own comment; the next
            // comment is still read.
            if (size < headSize || !comment.holds(at, size) || dataSize > size - headSize)
                break;
            // The caller stops the whole walk by returning false.
            if (!call(comment.u16(at), comment.u16(at + 2), comment.part(at + headSize, dataSize)))
                return;
            at += size;
        }
    }
}

} // namespace

// Judges by the first record alone. The answer is yes if that is a header without the bit for both
// languages, since the older records then don't tell the whole drawing; a file with no such record
// gives no.
bool EmfPlusPlayer::isNeeded(QByteArrayView emf)
{
    constexpr quint16 inBothLanguages = 1;
    constexpr qsizetype beginning = 4096; // where the first one must stand
    bool needed = false;
    forEachRecord(emf.first(std::min(emf.size(), beginning)), [&](quint16 type, quint16 flags, const Bytes &) {
        needed = type == Header && !(flags & inBothLanguages);
        return false; // the first one tells
    });
    return needed;
}

EmfPlusPlayer::EmfPlusPlayer(const EmfHeader &header, const QRectF &target, MetaSink &sink) : m_sink(sink)
{
    const double x = target.width() / header.frame.width(), y = target.height() / header.frame.height();
    m_pixelsToTarget = QTransform(header.pixel.width() * x, 0, 0, header.pixel.height() * y,
                                  target.left() - header.frame.left() * x, target.top() - header.frame.top() * y);
    // Frame units are hundredths of a millimetre, 2540 to the inch, so a pixel 26.46 wide means 96
    // dpi.
    m_dpi = 2540 / header.pixel.width();
    // The two directions may scale differently; this is their geometric mean.
    m_state.gdi.unitInTarget = std::sqrt(std::abs(x * y));
    m_state.gdi.opaqueBackground = false;
    // Has to follow m_pixelsToTarget, which goes into the matrix.
    updateTransform();
}

void EmfPlusPlayer::play(QByteArrayView emf)
{
    forEachRecord(emf, [this](quint16 type, quint16 flags, const Bytes &data) {
        play({type, flags, data});
        return true;
    });
}

// Types with no branch here are passed over. The saved state's number stands at 0 in most of these
// records, but at 32 in BeginContainer.
void EmfPlusPlayer::play(const Record &r)
{
    if (r.type == Object)
        keepObject(r);
    else if (r.type >= FillRects && r.type <= DrawBeziers)
        shapes(r);
    else if (r.type == DrawImage || r.type == DrawImagePoints)
        picture(r);
    else if (r.type == DrawString)
        string(r);
    else if (r.type == Save || r.type == BeginContainerNoParams)
        save(r.data.u32(0));
    else if (r.type == BeginContainer)
        save(r.data.u32(32));
    else if (r.type == Restore || r.type == EndContainer)
        restore(r.data.u32(0));
    else if (r.type >= SetWorldTransform && r.type <= SetPageTransform)
        transform(r);
    else if (r.type >= ResetClip && r.type <= SetClipPath)
        clip(r);
}

void EmfPlusPlayer::keepObject(const Record &r)
{
    constexpr quint16 goesOn = 0x8000;
    if (r.flags & goesOn) { // the whole size stands before every part
        // Parts pile up until the stated whole is reached: of 100000 bytes sent as 65000 and
        // 35000, the first part returns early and the second goes on to be read. A last part may
        // also come without the bit and is then added further down.
        m_part += r.data.from(4).view();
        if (quint32(m_part.size()) < r.data.u32(0))
            return;
    } else if (m_part.isEmpty()) {
        m_part = r.data.view().toByteArray();
    } else {
        m_part += r.data.view();
    }
    // Empties the buffer even if the object turns out unusable, so that the next one starts
    // afresh.
    const QByteArray whole = std::exchange(m_part, {});
    // The kind sits in bits 8 to 14, and the mask drops the continuation bit: flags 0x8305 give
    // kind 3. An index past the table is ignored.
    if (const size_t index = size_t(r.object()); index < m_objects.size())
        m_objects[index] = readPlusObject(r.flags >> 8 & 0x7F, Bytes(whole));
}

// The same four bytes are either a colour or the number of a kept brush, as the record's flags
// tell. A missing brush gives an empty one, which fill then declines to draw.
QBrush EmfPlusPlayer::brush(const Record &r, quint64 at) const
{
    if (r.hasColor())
        return plusColor(r.data.u32(at));
    const auto *kept = objectAs<QBrush>(r.data.u32(at));
    return kept ? *kept : QBrush();
}

void EmfPlusPlayer::shapes(const Record &r)
{
    const Bytes &data = r.data;
    // Points follow their count directly. Fills pass 4 as the place of the count because the brush
    // comes first; most strokes pass 0.
    const auto points = [&](quint64 countAt) {
        return PlusPoints::read(data, countAt + 4, data.u32(countAt), r.flags).points;
    };
    const auto rects = [&](quint64 countAt) {
        QPainterPath path;
        // Overlapping rectangles should fill as one area; the odd-even rule would leave holes
        // where two of them meet.
        path.setFillRule(Qt::WindingFill);
        const quint32 count = data.u32(countAt), each = r.isWhole() ? 8 : 16;
        if (data.holds(countAt + 4, count, each)) {
            for (quint32 i = 0; i < count; ++i)
                path.addRect(rectAt(data, countAt + 4 + quint64(i) * each, r.isWhole()));
        }
        return path;
    };
    const auto ellipse = [&](quint64 at) {
        QPainterPath path;
        path.addEllipse(rectAt(data, at, r.isWhole()));
        return path;
    };
    const auto piece = [&](quint64 at, bool pie) {
        return arc(rectAt(data, at + 8, r.isWhole()), number(data, at), number(data, at + 4), pie);
    };
    // For FillPath and DrawPath this number names the path, and the pen of DrawPath stands in the
    // data.
    const quint32 pen = quint32(r.object());
    // One bit with two meanings: whether DrawLines closes its line, and the fill rule of
    // FillClosedCurve.
    constexpr quint16 closed = 0x2000, winding = 0x2000;
    switch (r.type) {
    case FillRects:
        return fill(rects(4), brush(r, 0));
    case DrawRects:
        return stroke(rects(0), pen);
    case FillPolygon:
        return fill(lines(points(4), true), brush(r, 0));
    case DrawLines:
        return stroke(lines(points(0), r.flags & closed), pen);
    case FillEllipse:
        return fill(ellipse(4), brush(r, 0));
    case DrawEllipse:
        return stroke(ellipse(0), pen);
    case FillPie:
        return fill(piece(4, true), brush(r, 0));
    case DrawPie:
        return stroke(piece(0, true), pen);
    case DrawArc:
        return stroke(piece(0, false), pen);
    case FillPath:
        if (const auto *path = objectAs<QPainterPath>(pen))
            fill(*path, brush(r, 0));
        return;
    case DrawPath:
        if (const auto *path = objectAs<QPainterPath>(pen))
            stroke(*path, data.u32(0));
        return;
    case FillClosedCurve: {
        QPainterPath path = curve(points(8), number(data, 4), true);
        path.setFillRule(r.flags & winding ? Qt::WindingFill : Qt::OddEvenFill);
        return fill(path, brush(r, 0));
    }
    case DrawClosedCurve:
        return stroke(curve(points(4), number(data, 0), true), pen);
    case DrawCurve: { // tension, first and number of the segments, points
        const QList<QPointF> all = points(12);
        // A run of n segments needs n + 1 points: first 1 with 2 segments takes points 1, 2 and 3.
        // Clamping keeps a wild start inside the list.
        const qsizetype first = std::clamp<qsizetype>(data.u32(4), 0, all.size());
        return stroke(curve(all.mid(first, qsizetype(data.u32(8)) + 1), number(data, 0), false), pen);
    }
    case DrawBeziers: {
        const QList<QPointF> all = points(0);
        QPainterPath path;
        if (!all.isEmpty())
            path.moveTo(all[0]);
        // After the start, each curve takes three points, and an incomplete group at the end is
        // dropped: 8 points make two curves and leave one over.
        for (qsizetype i = 1; i + 2 < all.size(); i += 3)
            path.cubicTo(all[i], all[i + 1], all[i + 2]);
        return stroke(path, pen);
    }
    }
}

// The brush goes into the state because the sink is given the whole state, and the change is
// flagged before the figure is sent.
void EmfPlusPlayer::fill(const QPainterPath &path, const QBrush &brush)
{
    if (path.isEmpty() || brush.style() == Qt::NoBrush)
        return;
    m_state.gdi.brush = brush;
    m_sink.changes |= MetaSink::BrushChanged;
    m_sink.figure(path, MetaShape::FillOnly, m_state.gdi, false);
}

void EmfPlusPlayer::stroke(const QPainterPath &path, quint32 index)
{
    const auto *pen = objectAs<PlusPen>(index);
    if (path.isEmpty() || !pen)
        return;
    m_state.gdi.pen = pen->pen;
    if (const double pixels = plusUnit(pen->unit, m_dpi); pixels > 0) { // a width in fixed units
        // The sink's matrix scales the path by world and page, so a width in fixed units is
        // divided by that scale beforehand. A pen of 2 points at 96 dpi is 2.67 pixels; under a
        // world scale of 2 it is set to 1.33. The small floor avoids dividing by zero when the
        // world is flat.
        const double scale = std::sqrt(std::abs(m_state.world.determinant())) * m_state.page;
        m_state.gdi.pen.pen.setWidthF(std::min(pen->pen.pen.widthF() * pixels / std::max(scale, 1e-6), 32767.0));
    }
    m_sink.changes |= MetaSink::PenChanged;
    m_sink.figure(path, MetaShape::LineOnly, m_state.gdi, false);
}

void EmfPlusPlayer::picture(const Record &r)
{
    const auto *image = objectAs<QImage>(quint32(r.object()));
    if (!image || image->isNull())
        return;
    MetaPicture picture;
    picture.image = *image;
    // The part asked for is cut down to the image, and nothing is drawn if they don't meet.
    picture.source = rectAt(r.data, 8, false) & QRectF(image->rect());
    if (picture.source.isEmpty())
        return;
    // Maps the unit square to where the picture goes. A box at (10, 20), 30 wide and 40 high,
    // takes (0, 0) to (10, 20) and (1, 1) to (40, 60).
    QTransform unit;
    if (r.type == DrawImage) {
        const QRectF box = rectAt(r.data, 24, r.isWhole());
        unit = QTransform(box.width(), 0, 0, box.height(), box.x(), box.y());
    } else {
        const QList<QPointF> p = PlusPoints::read(r.data, 28, r.data.u32(24), r.flags).points;
        if (p.size() < 3)
            return;
        // Three corners are given: the origin, the end of the top edge and the end of the left
        // edge. The fourth follows from them, so the picture may be turned or skewed.
        const QPointF across = p[1] - p[0], down = p[2] - p[0];
        unit = QTransform(across.x(), across.y(), down.x(), down.y(), p[0].x(), p[0].y());
    }
    picture.toTarget = unit * m_state.gdi.toTarget;
    m_sink.picture(picture, m_state.gdi);
}

void EmfPlusPlayer::string(const Record &r)
{
    constexpr int fontPixels = 60; // larger ones never become bold
    const auto *font = objectAs<PlusFont>(quint32(r.object()));
    const quint32 length = r.data.u32(8);
    if (!font || font->size <= 0 || !r.data.holds(28, length, 2))
        return;
    QString content;
    for (quint32 i = 0; i < length; ++i)
        content += QChar(r.data.u16(28 + 2 * quint64(i)));
    // QTextLayout breaks lines at this separator. One character replaces one, so the positions it
    // reports still fit the content.
    content.replace(u'\n', QChar::LineSeparator);
    const auto *stored = objectAs<PlusFormat>(r.data.u32(4));
    const PlusFormat format = stored ? *stored : PlusFormat();
    const QRectF box = rectAt(r.data, 12, false);

    MetaText text;
    text.font = substitutedFont(font->face, fontPixels);
    text.font.setBold(font->bold);
    text.font.setItalic(font->italic);
    text.font.setUnderline(font->underline);
    text.font.setStrikeOut(font->strikeOut);
    text.color = brush(r, 0).color();
    const double pixels = plusUnit(font->unit, m_dpi);
    // Text is laid out at 60 pixels and scaled to its true size: 12 points at 96 dpi with a page
    // of 1 give 16 / 60 = 0.267. The page factor is divided out because toTarget applies it again.
    const double scale = font->size * (pixels > 0 ? pixels / m_state.page : 1) / fontPixels;

    const QFontMetricsF metrics(text.font);
    const double width = box.width() / scale, height = box.height() / scale;
    const double margin = format.margin * fontPixels;
    // A box without width gives no edge to wrap at, so the text breaks only at its own separators.
    const bool wraps = format.wraps && width > 0;
    QTextLayout layout(content, text.font);
    layout.beginLayout();
    double y = 0;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(wraps ? width : 1e6);
        const double spare = width - line.naturalTextWidth();
        const double x = format.across == PlusFormat::Centre ? spare / 2
                         : format.across == PlusFormat::Far  ? spare - margin
                                                             : margin;
        QString piece = content.mid(line.textStart(), line.textLength());
        piece.remove(QChar::LineSeparator);
        // Pieces are placed by their baseline, hence the ascent below the top of the line.
        text.pieces << MetaText::Piece{piece, QPointF(x, y + metrics.ascent())};
        y += metrics.height();
    }
    layout.endLayout();
    // Known only now, when y has grown to the height of all lines.
    const double top = format.down == PlusFormat::Centre ? (height - y) / 2
                       : format.down == PlusFormat::Far  ? height - y
                                                         : 0;
    // top is in layout units and is scaled back to those of the box.
    text.toTarget = QTransform(scale, 0, 0, scale, box.x(), box.y() + top * scale) * m_state.gdi.toTarget;
    m_sink.text(text, m_state.gdi);
}

void EmfPlusPlayer::transform(const Record &r)
{
    constexpr quint16 behind = 0x2000;
    const auto n = [&r](int i) { return number(r.data, 4 * quint64(i)); };
    const QTransform matrix(n(0), n(1), n(2), n(3), n(4), n(5));
    const auto multiply = [&](const QTransform &by) {
        // Qt applies the left factor first. With a world that doubles and a shift by 10, the point
        // 0 goes to 20 by default, but to 10 when the flag puts the shift behind.
        m_state.world = r.flags & behind ? m_state.world * by : by * m_state.world;
    };
    switch (r.type) {
    case SetWorldTransform:
        m_state.world = matrix;
        break;
    case ResetWorldTransform:
        m_state.world.reset();
        break;
    case MultiplyWorldTransform:
        multiply(matrix);
        break;
    case TranslateWorldTransform:
        multiply(QTransform::fromTranslate(n(0), n(1)));
        break;
    case ScaleWorldTransform:
        multiply(QTransform::fromScale(n(0), n(1)));
        break;
    case RotateWorldTransform:
        multiply(QTransform().rotate(n(0)));
        break;
    case SetPageTransform: {
        const double unit = plusUnit(r.object(), m_dpi);
        // Missing or non-positive factors count as 1, so what is set here stays above zero; string
        // divides by it.
        m_state.page = (unit > 0 ? unit : 1) * (n(0) > 0 ? n(0) : 1);
        break;
    }
    }
    updateTransform();
}

// Runs from drawing units through the world and the page to device pixels, then to the target. It
// has to be called after each change to world or page, as the drawing code reads only the result.
void EmfPlusPlayer::updateTransform()
{
    m_state.gdi.toTarget = m_state.world * QTransform::fromScale(m_state.page, m_state.page) * m_pixelsToTarget;
    m_sink.changes |= MetaSink::TransformChanged;
}

void EmfPlusPlayer::clip(const Record &r)
{
    constexpr int replace = 0, both = 1;
    QPainterPath area;
    if (r.type == SetClipRect)
        area.addRect(rectAt(r.data, 0, false));
    else if (const auto *path = objectAs<QPainterPath>(quint32(r.object())); path && r.type == SetClipPath)
        area = *path;
    const int mode = r.flags >> 8 & 15;
    // Replacing empties the list first and then adds the new area below, while a reset only
    // empties it.
    if (r.type == ResetClip || mode == replace)
        m_state.gdi.clips.clear();
    // The area is mapped at once, so later changes of the transform don't move a clip already set.
    if (r.type != ResetClip && (mode == replace || mode == both))
        m_state.gdi.clips << m_state.gdi.toTarget.map(area);
    m_sink.changes |= MetaSink::ClipChanged;
}

void EmfPlusPlayer::save(quint32 index)
{
    // Beyond the limit a save is dropped, and a restore with its number then finds nothing.
    if (m_saved.size() < mostSaved)
        m_saved.insert(index, m_state);
}

// An unknown number leaves the state alone. A found one is used up, so a second restore with it
// does nothing unless it is saved again.
void EmfPlusPlayer::restore(quint32 index)
{
    const auto found = m_saved.constFind(index);
    if (found == m_saved.constEnd())
        return;
    m_state = *found;
    m_saved.erase(found);
    // Brush, pen, clips and transform may all differ from what the sink saw last, so everything is
    // marked.
    m_sink.changes = MetaSink::EverythingChanged;
}
