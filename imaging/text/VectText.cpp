/*
 * Turns a laid-out text into runs of glyphs and paints them in the way that suits the device. Draw
 * fetches the layout, has the runs made once for it and hands both to drawRuns. That sends glyphs
 * to engines that handle them well, text records to metafiles, and text or outlines to PDFs, with
 * invisible text added where outlines could not be searched. Layout and runs are cached together:
 * a new text revision or another frame replaces the layout and drops the runs. Measuring with
 * another size or without a frame works beside this cache.
 */
#include "imaging/text/VectText.h"

#include "imaging/text/CharMetrics.h"
#include "imaging/text/TextLayout.h"
#include "platform/FontSubstitution.h"
#include "platform/Metafile.h"

#include <QGlyphRun>
#include <QPaintEngine>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr double UnderlineWidth = 3;
constexpr int Swash = 100; // how far glyphs and hanging marks may leave their line

// The page's coordinates as a painter turned by 90 degrees sees them.
QPointF turned(QPointF point)
{
    // Turning the painter by 90 degrees maps (a, b) to (-b, a), and this is the inverse: (30, 50)
    // becomes (50, -30), which the turned painter puts back at (30, 50).
    return {point.y(), -point.x()};
}

// The part of the underline below one character, or to the right of it in a column. It lies just
// inside the line, at least one unit from its edge: with a thickness of 42 that is 1 unit in a row
// and 2 in a column. Neighbouring parts in a line share their end points if the characters touch,
// which makeRuns uses to join them.
QLineF underlineOf(const TextLayout &layout, const TextLayout::Line &line, const TextLayout::Char &c)
{
    if (layout.frame.isVertical()) {
        const double x = line.edge + line.thickness - std::max(1, int(line.thickness * 0.0625));
        return {x, c.start, x, c.end};
    }
    const double y = line.edge + line.thickness - std::max(1, int(line.thickness * 0.03125));
    return {c.start, y, c.end, y};
}

// Whether the device keeps glyphs as pictures, which is fast. Others get outlines: their own handling of fonts
// would lose vertical forms or the text itself.
bool drawsGlyphs(const QPainter &painter)
{
    switch (painter.paintEngine()->type()) {
    case QPaintEngine::Raster:
    case QPaintEngine::OpenGL2:
    case QPaintEngine::Windows:
    case QPaintEngine::CoreGraphics:
    case QPaintEngine::Direct2D:
        return true;
    default:
        return false;
    }
}

// From 64 pixels on, the system's fonts forget to embolden.
constexpr double LargestBold = 60;

void drawOutlines(QPainter &painter, const TextRuns::Run &run)
{
    // The font stays at or below the size where bold still works, and the outlines are enlarged
    // instead: an em of 150 takes the font at 60 and a scale of 2.5.
    const QRawFont &font = run.face->Sized(std::min(run.em, LargestBold));
    const double scale = run.em / font.pixelSize();
    QPainterPath path;
    // Strokes of a glyph may overlap. With the odd-even rule the overlaps would become holes.
    path.setFillRule(Qt::WindingFill);
    for (qsizetype i = 0; i < run.glyphs.size(); ++i) {
        const QPointF &at = run.positions[i];
        path.addPath(QTransform(scale, 0, 0, scale, at.x(), at.y()).map(font.pathForGlyph(run.glyphs[i])));
    }
    painter.fillPath(path, run.color);
}

// Metafiles keep text as text, with the places that its characters have here.
void recordText(MetafileRecorder &recorder, QPainter &painter, const CGlyphText &text, const TextLayout &layout,
                const TextRuns::Run &run)
{
    // The whole run is written in the font's own size under a scaled painter, so places are
    // divided by that scale. With a scale of 2, a character that ends 42 units after the run's
    // start gets 21. The run must have at least one glyph, as those of makeRuns do.
    const QFont &font = run.face->Font();
    const double scale = run.em / font.pixelSize(), start = layout.chars[run.chars.first].start;
    QString string;
    QList<double> ends;
    for (int i = run.chars.first; i < run.chars.end; ++i) {
        const QString character = QString::fromUcs4(&text.Chars()[i].m_code, 1);
        string += character;
        // One entry for each UTF-16 unit, not each character: one outside the basic plane has two
        // units, and both get the same end.
        ends.insert(ends.size(), character.size(), (layout.chars[i].end - start) / scale);
    }
    painter.save();
    painter.scale(scale, scale);
    painter.setFont(font);
    painter.setPen(run.color);
    recorder.drawText(painter, run.positions.first() / scale, string, ends);
    painter.restore();
}

// With the font in the size of the device's pixels: a font made bold by the system has the right weight only there.
void drawGlyphs(QPainter &painter, const TextRuns::Run &run, const QTransform &page, double pixelsPerUnit)
{
    const QRawFont &font = run.face->Sized(run.em * pixelsPerUnit);
    // Taken from the size that the font really has. With an em of 42 at half a pixel per unit and
    // a font of 21 pixels it is 0.5: the position (100, 200) becomes (50, 100), and the doubled
    // transform below brings it back to its place.
    const double scale = font.pixelSize() / run.em;
    QList<QPointF> positions = run.positions;
    for (QPointF &position : positions)
        position *= scale;
    QGlyphRun glyphs;
    glyphs.setRawFont(font);
    glyphs.setGlyphIndexes(run.glyphs);
    glyphs.setPositions(positions);
    // This replaces the painter's transform and leaves it so. drawRuns sets it again for what
    // follows.
    painter.setWorldTransform(QTransform::fromScale(1 / scale, 1 / scale) * page);
    painter.setPen(run.color);
    painter.drawGlyphRun({}, glyphs);
}

// Readers search and copy this text, though nobody sees it. Their programs find only faces that map back to characters,
// and only lines that are written in one piece.
void writeSearchable(QPainter &painter, const CGlyphText &text, const TextLayout &layout, const TextLayout::Line &line)
{
    const QString string = text.GetString({line.first, line.end}).remove(u'\n');
    // Blank lines have nothing to find, and a length of zero would squeeze the text to nothing.
    if (string.trimmed().isEmpty() || line.length <= 0)
        return;
    QFont font = substitutedFont(u"ＭＳ ゴシック"_s, std::max(1, line.thickness));
    const double width = QFontMetricsF(font).horizontalAdvance(string);
    painter.save();
    painter.setFont(font);
    painter.setPen(QColor(0, 0, 0, 0));
    if (layout.frame.isVertical()) {
        painter.translate(line.edge + line.thickness * 0.12, line.start);
        painter.rotate(90);
    } else {
        painter.translate(line.start, line.edge + line.ascent);
    }
    // The substitute face has other widths, so the string is stretched as a whole to cover the
    // visible line: 200 units of text over a line of 210 are scaled by 1.05. Selections then
    // roughly match what is seen.
    if (width > 0)
        painter.scale(line.length / width, 1);
    painter.drawText(QPointF(), string);
    painter.restore();
}

// Lines that a PDF keeps as text, in a tenth of the room that outlines take: upright ones in one piece, in a face as it
// is, whose glyphs readers understand.
std::vector<bool> linesKeptAsText(const CGlyphText &text, const TextLayout &layout, const TextRuns &runs)
{
    // Vertical lines start as false and stay so. Horizontal ones are kept until a run speaks
    // against them, and a line without runs has nothing to write.
    std::vector<bool> kept(layout.lines.size(), !layout.frame.isVertical());
    int last = -1;
    for (const TextRuns::Run &run : runs.runs) {
        const auto chars = text.Chars().begin();
        const bool plain = !run.face->Font().bold() && !run.face->Font().italic();
        // A second run in the same line means that it is not in one piece, for example because one
        // word has another colour. This relies on runs being in the order of their lines. The
        // exchange comes first so that the line is remembered whatever the other tests say.
        if (std::exchange(last, run.line) == run.line || !plain ||
            !std::all_of(chars + run.chars.first, chars + run.chars.end,
                         [&](const CCharData &c) { return run.face->IsKnownByGlyph(c.m_code); }))
            kept[size_t(run.line)] = false;
    }
    return kept;
}

} // namespace

// The layout must have been made from this text as it is now, because characters, places and
// metrics are matched by index.
TextRuns makeRuns(const CGlyphText &text, const TextLayout &layout)
{
    const bool vertical = layout.frame.isVertical();
    const std::vector<CharMetrics> metrics = measureChars(text, layout.frame);
    TextRuns result;
    for (int i = 0; i < text.Count(); ++i) {
        const CCharData &c = text.Chars()[i];
        const TextLayout::Char &place = layout.chars[i];
        const TextLayout::Line &line = layout.lines[place.line];
        // Before the test for a face below, so that blanks are underlined too.
        if ((c.m_underline || text.Composition().contains(i)) && !c.IsLineBreak()) {
            const QLineF part = underlineOf(layout, line, place);
            // Joined only if the end points are equal, so a part in another line begins a new
            // underline.
            if (!result.underlines.empty() && result.underlines.back().line.p2() == part.p1() &&
                result.underlines.back().color == c.m_color)
                result.underlines.back().line.setP2(part.p2());
            else
                result.underlines.push_back({part, c.m_color});
        }

        const CharMetrics &m = metrics[i];
        // Without a face there is no glyph to draw. The run is not broken by that: its range grows
        // over such a character as soon as another glyph follows, while trailing ones stay
        // outside.
        if (!m.glyph.face)
            continue;
        const TextRuns::Run *last = result.runs.empty() ? nullptr : &result.runs.back();
        if (!last || last->face != m.glyph.face || last->em != m.em || last->onSide != m.glyph.onSide ||
            last->line != place.line || last->color != c.m_color)
            result.runs.push_back({m.glyph.face, m.em, c.m_color, m.glyph.onSide, place.line, {i, i}, {}, {}});
        result.runs.back().chars.end = i + 1;
        result.runs.back().glyphs << m.glyph.index;
        QList<QPointF> &positions = result.runs.back().positions;
        // Vertical glyphs are placed from the middle of the column, with the origin in ems.
        // Halving as a double keeps the half unit of odd widths: 35 gives 17.5.
        const double middle = line.edge + line.thickness / 2.0;
        if (!vertical)
            positions << QPointF(place.start, line.edge + line.ascent);
        else if (m.glyph.onSide)
            positions << turned({middle - m.glyph.origin.y() * m.em, place.start});
        else
            positions << QPointF(middle, place.start) + m.glyph.origin * m.em;
    }
    return result;
}

void drawRuns(QPainter &painter, const CGlyphText &text, const TextLayout &layout, const TextRuns &runs)
{
    const bool asGlyphs = drawsGlyphs(painter);
    auto *recorder = dynamic_cast<MetafileRecorder *>(painter.device());
    const bool searchable = painter.paintEngine()->type() == QPaintEngine::Pdf;
    const std::vector<bool> asText = searchable ? linesKeptAsText(text, layout, runs) : std::vector<bool>();
    const bool clipped = asGlyphs && painter.hasClipping();
    // Asked for before any transform is changed, as the rectangle is in the painter's current
    // coordinates, which are those of the layout here.
    const QRectF visible = clipped ? painter.clipBoundingRect() : QRectF();
    const auto isHidden = [&](int line) {
        return clipped && !visible.intersects(layout.CellOfLine(layout.lines[line]).grown(Swash).toRectF());
    };
    painter.save();
    for (size_t i = 0; i < asText.size(); ++i)
        if (!asText[i])
            writeSearchable(painter, text, layout, layout.lines[i]);
    // The mean scale of the device, also under rotation or mirroring: at 0.378 both ways the
    // determinant is 0.143 and its root 0.378 again.
    const double pixelsPerUnit = std::sqrt(std::abs(painter.deviceTransform().determinant()));
    // The rotation stands on the left and so acts first. The page's own transform then applies to
    // the turned glyphs.
    const QTransform upright = painter.worldTransform(), lying = QTransform().rotate(90) * upright;
    for (const TextRuns::Run &run : runs.runs) {
        if (isHidden(run.line))
            continue;
        const QTransform &page = run.onSide ? lying : upright;
        // An em of 42 at 2 pixels per unit is 84 pixels, beyond what the system emboldens, so a
        // bold run is filled as outlines even here.
        if (asGlyphs && run.em * pixelsPerUnit > LargestBold && run.face->Font().bold()) {
            painter.setWorldTransform(page);
            drawOutlines(painter, run);
        } else if (asGlyphs || (searchable && asText[size_t(run.line)])) {
            drawGlyphs(painter, run, page, pixelsPerUnit);
        } else {
            painter.setWorldTransform(page);
            if (recorder && (run.onSide || !layout.frame.isVertical())) // upright vertical forms have no text record
                recordText(*recorder, painter, text, layout, run);
            else
                drawOutlines(painter, run);
        }
    }
    // The runs leave their own transforms behind, but underlines are in the coordinates of the
    // page.
    painter.setWorldTransform(upright);
    for (const TextRuns::Underline &underline : runs.underlines) {
        painter.setPen(QPen(underline.color, UnderlineWidth, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        painter.drawLine(underline.line);
    }
    painter.restore();
}

// The reference is good until a call with another frame or a changed text, which replaces the
// layout. Whoever needs two at once has to copy.
const TextLayout &CVectText::Layout(const TextFrame &frame) const
{
    if (!m_cache.layout || m_cache.revision != Revision() || m_cache.layout->frame != frame) {
        m_cache.layout = std::make_shared<const TextLayout>(layoutText(*this, frame));
        m_cache.revision = Revision();
        // The old runs hold the places and line numbers of the old layout.
        m_cache.runs.reset();
    }
    return *m_cache.layout;
}

void CVectText::Draw(QPainter &painter, const TextFrame &frame) const
{
    // Has to come before the look at the runs, since it discards those that no longer fit.
    const TextLayout &layout = Layout(frame);
    if (!m_cache.runs)
        m_cache.runs = std::make_shared<const TextRuns>(makeRuns(*this, layout));
    drawRuns(painter, *this, layout, *m_cache.runs);
}

std::optional<Rect> CVectText::MeasureWithSizeDelta(const TextFrame &frame, int sizeDelta) const
{
    // Line breaks are exempt, as they have no visible size. The limit holds for a change of zero
    // as well.
    for (const CCharData &c : Chars())
        if (!c.IsLineBreak() && c.m_size + sizeDelta < MinSize)
            return {};
    // Only the unchanged size goes through the cache. Trying out several sizes leaves the layout
    // and runs for drawing as they are.
    return sizeDelta ? layoutText(*this, frame, sizeDelta).bounds : Layout(frame).bounds;
}

QSize CVectText::GetTextBounds(TextDirection direction, bool uprightHalfWidth) const
{
    // A kilometre in units of 0.1 mm, far more than a line will fill. Columns that start at the
    // right lie that far out, but only the size of the bounds is returned.
    constexpr int Endless = 10'000'000;
    const TextFrame frame{{0, 0, Endless, Endless}, direction, false, uprightHalfWidth};
    return layoutText(*this, frame).bounds.size();
}
