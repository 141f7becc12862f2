#include "platform/FontSubstitution.h"
#include "platform/metafile/EmfPlayer.h"
#include "platform/metafile/GdiCharsets.h"
#include "platform/metafile/GdiFonts.h"

#include <QFontMetricsF>
#include <QTextLayout>

#include <algorithm>
#include <cmath>

namespace {

constexpr double defaultEm = 423; // 12 points in 0.01 mm
constexpr int fontPixels = 60;    // texts are laid out at this size and scaled; larger ones never become bold

enum Option { Opaque = 2, Clipped = 4, GlyphNumbers = 16, PairsOfSpacing = 0x2000 };
enum Align { AtPosition = 1, Right = 2, Centred = 6, Bottom = 8, Baseline = 24 };

// In vertical lines Japanese characters stand upright, while dashes and brackets follow the line.
bool standsUpright(QChar c)
{
    constexpr QStringView followsLine = u"\u2010\u2011\u2012\u2013\u2014\u2015\u2026\u2025ー～〜－￣＿｜‖：；＝＜＞"
                                        u"（）〔〕［］｛｝〈〉《》「」『』【】";
    return c.unicode() >= 0x2E80 && c.unicode() < 0xFF61 && !followsLine.contains(c);
}

// Where each character begins when the font alone decides, and where the last one ends.
QList<double> naturalPlaces(const QString &text, const QFont &font)
{
    QTextLayout layout(text, font);
    layout.beginLayout();
    const QTextLine line = layout.createLine();
    layout.endLayout();
    QList<double> places;
    places.reserve(text.size() + 1);
    for (int i = 0; i <= text.size(); ++i)
        places << line.cursorToX(i);
    return places;
}

// A character that stays with the one before it.
bool belongsToPrevious(QChar c)
{
    return c.isLowSurrogate() || c.isMark();
}

// A font at the size that texts are laid out in, and how long its pixels are in logical units.
struct LaidOutFont
{
    QFont font;
    double along, across; // the line
};

// unit: 0.01 mm of a logical unit
LaidOutFont layOut(const GdiFont &wanted, double unit)
{
    QFont font = substitutedFont(wanted.face, fontPixels);
    font.setWeight(wanted.weight >= 550 ? QFont::Bold : QFont::Normal);
    font.setItalic(wanted.italic);
    const double em = wanted.height < 0   ? -wanted.height
                      : wanted.height > 0 ? emSizeOfCell(wanted.face, wanted.height)
                                          : defaultEm / unit;
    double stretch = 1;
    if (wanted.width > 0) {
        const double natural = averageWidthOf(wanted.face) * em;
        if (std::abs(wanted.width - natural) > std::max(1.0, 0.03 * natural)) // more than rounding
            stretch = std::clamp(wanted.width / std::max(natural, 1e-6), 0.1, 10.0);
    }
    const double scale = em / fontPixels;
    return {font, scale * stretch, scale};
}

// Where the characters begin and the last one ends, in pixels of the font.
QList<QPointF> placesOf(const QList<double> &natural, const QList<QPointF> &spacing, const LaidOutFont &font)
{
    QList<QPointF> places{QPointF()};
    for (qsizetype i = 0; i + 1 < natural.size(); ++i)
        places << places.last() + (spacing.isEmpty()
                                       ? QPointF(natural[i + 1] - natural[i], 0)
                                       : QPointF(spacing[i].x() / font.along, -spacing[i].y() / font.across));
    return places;
}

// Characters that lie where the font puts them anyway stay one piece.
QList<MetaText::Piece> piecesOf(const QString &text, const QList<QPointF> &places, const QList<double> &natural,
                                bool vertical)
{
    constexpr double tolerance = 1.5;
    QList<MetaText::Piece> pieces;
    for (qsizetype i = 0, start = 0; i < text.size(); ++i) {
        const bool turned = vertical && standsUpright(text[i]);
        const QPointF drift = places[i] - places[start] - QPointF(natural[i] - natural[start], 0);
        const bool joins = i > start && !turned && !pieces.last().turned && drift.manhattanLength() < tolerance;
        if (i > 0 && (joins || belongsToPrevious(text[i]))) {
            pieces.last().text += text[i];
        } else {
            pieces << MetaText::Piece{text.mid(i, 1), places[i], turned};
            start = i;
        }
    }
    return pieces;
}

} // namespace

struct EmfPlayer::TextRecord
{
    QString text;
    QPointF at;
    quint32 options = 0;
    QRectF box;
    QList<QPointF> spacing; // to the next character, logical units; empty: the font decides
};

void EmfPlayer::extTextOut(const EmfRecord &r)
{
    text(r, 36, r.type == Emr::ExtTextOutW);
}

void EmfPlayer::polyTextOut(const EmfRecord &r)
{
    constexpr quint32 textSize = 40;
    const quint32 count = r.data.u32(36);
    if (!r.data.holds(40, count, textSize))
        return;
    for (quint32 i = 0; i < count; ++i)
        text(r, 40 + i * textSize, r.type == Emr::PolyTextOutW);
}

void EmfPlayer::text(const EmfRecord &r, quint32 at, bool wide)
{
    const Bytes head = r.data.from(at);
    TextRecord text;
    text.at = QPointF(head.i32(0), head.i32(4));
    text.options = head.u32(16);
    text.box = QRectF(QPointF(head.i32(20), head.i32(24)), QPointF(head.i32(28), head.i32(32)));
    const quint32 count = head.u32(8), start = head.u32(12), spacing = head.u32(36);
    if (!r.data.holds(start, count, wide ? 2 : 1))
        return;
    const Bytes stored = r.data.part(start, quint64(count) * (wide ? 2 : 1));
    if (wide) {
        text.text.resize(qsizetype(count));
        for (quint32 i = 0; i < count; ++i)
            text.text[i] = QChar(stored.u16(2 * quint64(i)));
    } else {
        text.text = GdiCharset::decode(stored.view(), m_state.font.charset);
    }
    const quint32 each = text.options & PairsOfSpacing ? 8 : 4;
    if (spacing && r.data.holds(spacing, count, each) && text.text.size() <= qsizetype(count)) {
        // In East Asian text of 8 bits a character takes one or two bytes, and the room of them all.
        quint64 byte = 0;
        for (qsizetype character = 0; character < text.text.size(); ++character) {
            const int bytes = wide ? 1 : GdiCharset::bytesOf(stored.u8(byte), m_state.font.charset);
            QPointF room;
            for (int i = 0; i < bytes && byte < count; ++i, ++byte) {
                const quint64 entry = spacing + byte * each;
                room += QPointF(r.data.i32(entry), each == 8 ? r.data.i32(entry + 4) : 0);
            }
            text.spacing << room;
        }
    }
    draw(text);
}

void EmfPlayer::smallTextOut(const EmfRecord &r)
{
    constexpr quint32 noBox = 0x100, narrow = 0x200;
    TextRecord text;
    text.at = QPointF(r.data.i32(8), r.data.i32(12));
    text.options = r.data.u32(20);
    quint64 start = 36;
    if (!(text.options & noBox)) {
        text.box = QRectF(QPointF(r.data.i32(36), r.data.i32(40)), QPointF(r.data.i32(44), r.data.i32(48)));
        start = 52;
    } else {
        text.options &= ~quint32(Opaque | Clipped);
    }
    const quint32 count = r.data.u32(16);
    const bool wide = !(text.options & narrow);
    if (!r.data.holds(start, count, wide ? 2 : 1))
        return;
    for (quint32 i = 0; i < count; ++i)
        text.text += wide ? QChar(r.data.u16(start + 2 * quint64(i))) : QChar(r.data.u8(start + i));
    text.options &= ~quint32(GlyphNumbers | PairsOfSpacing);
    draw(text);
}

// 0.01 mm of a logical unit.
double EmfPlayer::unit() const
{
    const double pixels = std::sqrt(std::abs(m_state.mapping.toPage(m_header.pixel).determinant()));
    return std::max(1e-6, pixels * m_header.pixel.height());
}

void EmfPlayer::draw(const TextRecord &record)
{
    flushPicture();
    if (m_gradient != Gradient::None)
        drawInverted();
    if (record.options & Opaque) {
        QPainterPath path;
        path.addRect(record.box.normalized());
        fill(path, m_state.backColor);
    }
    // Numbers of glyphs mean nothing without the very font that they were made with.
    if (record.text.isEmpty() || (record.options & GlyphNumbers))
        return;

    const GdiFont &wanted = m_state.font;
    const LaidOutFont font = layOut(wanted, unit());
    const QFontMetricsF metrics(font.font);
    const QList<double> natural = naturalPlaces(record.text, font.font);
    const QList<QPointF> places = placesOf(natural, record.spacing, font);
    const double width = places.last().x();

    MetaText text;
    text.font = font.font;
    text.color = m_state.textColor;
    text.pieces = piecesOf(record.text, places, natural, wanted.isVertical());

    const quint32 align = m_state.textAlign;
    const bool atPosition = align & AtPosition;
    const QPointF at = atPosition ? m_state.position : record.at;
    const double x = (align & Centred) == Centred ? -width / 2 : (align & Right) ? -width : 0;
    const double y = (align & Baseline) == Baseline ? 0 : (align & Bottom) ? -metrics.descent() : metrics.ascent();

    // Letters stay upright where the page counts upwards; only the world transform turns them over.
    const double up = m_state.mirrored ? -1 : 1;
    QTransform toLogical;
    toLogical.translate(at.x(), at.y());
    toLogical.scale(1, up);
    toLogical.rotate(-wanted.escapement);
    if (atPosition)
        m_state.position = toLogical.map(QPointF(width * font.along, 0));
    toLogical.scale(font.along, font.across);
    toLogical.translate(x, y);
    text.toTarget = toLogical * m_state.toTarget;

    const auto bar = [&toLogical](double top, double length, double height) {
        QPainterPath path;
        path.addRect(QRectF(0, top, length, height));
        return toLogical.map(path);
    };
    if (m_state.opaqueBackground && !(record.options & Opaque))
        fill(bar(-metrics.ascent(), width, metrics.height()), m_state.backColor);

    const QList<QPainterPath> clips = m_state.clips;
    if (record.options & Clipped) {
        QPainterPath path;
        path.addRect(record.box.normalized());
        m_state.clips << m_state.toTarget.map(path);
        m_sink.changes |= MetaSink::ClipChanged;
    }
    if (m_inPath) {
        for (const MetaText::Piece &piece : text.pieces) {
            QPainterPath outline;
            outline.addText(piece.at, text.font, piece.text);
            m_path.addPath(toLogical.map(outline));
        }
    } else {
        m_sink.text(text, m_state);
        // Lines reach to the end of the last character, however much room it was given.
        const qsizetype last = record.text.size() - 1;
        const double inked = places[last].x() + natural[last + 1] - natural[last];
        if (wanted.underline)
            fill(bar(metrics.underlinePos(), inked, metrics.lineWidth()), m_state.textColor);
        if (wanted.strikeOut)
            fill(bar(-metrics.strikeOutPos(), inked, metrics.lineWidth()), m_state.textColor);
    }
    if (record.options & Clipped) {
        m_state.clips = clips;
        m_sink.changes |= MetaSink::ClipChanged;
    }
}
