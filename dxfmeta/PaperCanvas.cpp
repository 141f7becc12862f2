/*
 * Turns lines, areas, texts and marks in entity coordinates into painter calls on a metafile
 * recorder. The drawing methods map their input to paper, leave out what isVisible() refuses, add
 * to m_points for isFull(), and draw. Pen colour and width are remembered between calls, so code
 * that changes the painter's pen has to keep m_color and m_width in step. Broken lines go through
 * DashedPath(), which lets a DashWalk cut them into dashes. finish() ends the painter and comes
 * last.
 */
#include "dxfmeta/PaperCanvas.h"

#include "platform/FontSubstitution.h"

#include <algorithm>
#include <cmath>

namespace dxf {

namespace {

constexpr double shortestPattern = 5;       // 0.01 mm; finer dashes look like a line
constexpr double mostDashes = 100'000;      // of one entity
constexpr qint64 mostInserted = 10'000'000; // points
constexpr QPointF dot(2, 0);                // 0.01 mm: as small as a line can be and still be printed

// Walks along lines and hands out the pieces that are drawn.
class DashWalk
{
public:
    // A positive entry is a dash, a negative one a gap and zero a dot. At least one entry must
    // differ from zero, or skipDots() would not end; DashedPath() sees to that with its least
    // period. Both arguments are kept by reference.
    DashWalk(const QList<double> &dashes, QPainterPath &drawn) : m_dashes(dashes), m_drawn(drawn)
    {
        m_left = std::abs(dashes.first());
    }

    void start(QPointF at)
    {
        m_at = at;
        m_isDown = false;
        skipDots();
    }

    // With dashes 3, -2 and a line of 10 this draws 0 to 3 and 5 to 8, then leaves a gap up to 10.
    // What is left of an entry carries over to the next call, so the pattern runs on around
    // corners.
    void go(QPointF to)
    {
        double length = std::hypot(to.x() - m_at.x(), to.y() - m_at.y());
        while (length > 0) {
            const double step = std::min(length, m_left);
            const QPointF next = step == length ? to : m_at + (to - m_at) * (step / length);
            if (isDash()) {
                if (!m_isDown)
                    m_drawn.moveTo(m_at);
                m_drawn.lineTo(next);
            }
            m_isDown = isDash();
            m_at = next;
            length -= step;
            m_left -= step;
            if (m_left <= 0) {
                advance();
                skipDots();
            }
        }
    }

private:
    bool isDash() const { return m_dashes[m_index] > 0; }

    void advance()
    {
        m_index = (m_index + 1) % m_dashes.size();
        m_left = std::abs(m_dashes[m_index]);
        m_isDown = false;
    }

    void skipDots() // they take no room; some other entry does
    {
        while (m_dashes[m_index] == 0) {
            m_drawn.moveTo(m_at);
            m_drawn.lineTo(m_at + dot);
            advance();
        }
    }

    const QList<double> &m_dashes;
    QPainterPath &m_drawn;
    qsizetype m_index = 0;
    double m_left = 0;
    QPointF m_at;
    bool m_isDown = false;
};

} // namespace

QPainterPath DashedPath(const QPainterPath &path, const QList<double> &dashes)
{
    double period = 0, length = 0;
    for (const double dash : dashes)
        period += std::abs(dash);
    const QList<QPolygonF> lines = path.toSubpathPolygons();
    for (const QPolygonF &line : lines) {
        for (qsizetype i = 1; i < line.size(); ++i)
            length += std::hypot(line[i].x() - line[i - 1].x(), line[i].y() - line[i - 1].y());
    }
    // The negated comparisons also catch values that are not numbers. Four entries with a period
    // of 10 along 1,000,000 units would make 400,000 pieces, more than mostDashes, so the path
    // stays solid.
    if (!(period >= shortestPattern) || !std::isfinite(period) ||
        !(length * double(dashes.size()) <= period * mostDashes))
        return path;
    QPainterPath drawn;
    for (const QPolygonF &line : lines) {
        DashWalk walk(dashes, drawn);
        walk.start(line.first());
        for (qsizetype i = 1; i < line.size(); ++i)
            walk.go(line[i]);
    }
    return drawn;
}

// The painter opens on the recorder, so the header has to declare m_recorder before m_painter.
PaperCanvas::PaperCanvas(const DrawingPaper &paper, const DxfOptions &options, qsizetype fileSize)
    : m_paper(paper), m_toPaper(paper.toPaper),
      m_recorder(paper.size, MetaSheet{-paper.toPaper.map(QPointF()) / 100, paper.scale}), m_painter(&m_recorder),
      m_mostPoints(mostInserted + fileSize)
{
    constexpr double margin = 1000; // the widest line, and texts that are wider than expected
    const QRectF frame(QPointF(), 100 * paper.size);
    m_visible = frame.adjusted(-margin, -margin, margin, margin);
    if (options.part)
        m_painter.setClipRect(frame);
}

// Touching counts, and so do flat boxes: a level line has a box without height, which
// QRectF::intersects() would refuse. Coordinates that are not numbers fail the comparisons, and
// the figure is left out.
bool PaperCanvas::isVisible(const QRectF &onPaper) const
{
    constexpr double farthest = 1e9; // the numbers of metafiles end a little later
    return onPaper.left() > -farthest && onPaper.right() < farthest && onPaper.top() > -farthest &&
           onPaper.bottom() < farthest && onPaper.left() <= m_visible.right() && onPaper.right() >= m_visible.left() &&
           onPaper.top() <= m_visible.bottom() && onPaper.bottom() >= m_visible.top();
}

void PaperCanvas::usePen(int color, int width)
{
    if (color == m_color && width == m_width)
        return;
    m_color = color;
    m_width = width;
    m_painter.setPen(QPen(QColor(colorTable[size_t(color)]), width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
}

void PaperCanvas::draw(const QPainterPath &onPaper, const LinePen &pen)
{
    if (!isVisible(onPaper.boundingRect()))
        return;
    usePen(pen.color, pen.width);
    if (!pen.type || pen.type->lineClass == LineClass::Solid) {
        m_points += perFigure + onPaper.elementCount();
        m_painter.drawPath(onPaper);
        return;
    }
    QList<double> dashes = pen.type->dashes;
    // From drawing units to 0.01 mm: with 50 units per mm and a dash scale of 1, a dash of 500
    // becomes 1000, which is 10 mm.
    for (double &dash : dashes)
        dash *= 100 / m_paper.unitsPerMm * pen.dashScale;
    const QPainterPath dashed = DashedPath(onPaper, dashes);
    m_points += perFigure + dashed.elementCount();
    m_painter.drawPath(dashed);
}

void PaperCanvas::line(QPointF from, QPointF to, const LinePen &pen)
{
    const QPointF start = m_toPaper.map(from), end = m_toPaper.map(to);
    QPainterPath path(start);
    path.lineTo((start - end).manhattanLength() < 1 ? start + dot : end);
    draw(path, pen);
}

void PaperCanvas::stroke(const QPainterPath &path, const LinePen &pen)
{
    if (!path.isEmpty())
        draw(m_toPaper.map(path), pen);
}

void PaperCanvas::fill(const QPainterPath &area, int color)
{
    constexpr double thin = 10; // 0.01 mm; thinner areas would not show everywhere
    const QPainterPath onPaper = m_toPaper.map(area);
    const QRectF box = onPaper.boundingRect();
    if (area.isEmpty() || !isVisible(box))
        return;
    m_points += perFigure + onPaper.elementCount();
    // A box of 300 by 6 gets a hairline of the same colour around it; one of 300 by 10 is filled
    // without an outline.
    if (std::min(box.width(), box.height()) < thin) {
        usePen(color, 0);
    } else {
        m_painter.setPen(Qt::NoPen);
        // Matches no colour, so the next usePen() sets a pen again instead of keeping NoPen.
        m_color = -1;
    }
    m_painter.setBrush(QColor(colorTable[size_t(color)]));
    m_painter.drawPath(onPaper);
    // Lines are drawn with drawPath() too and would be filled if the brush stayed.
    m_painter.setBrush(Qt::NoBrush);
}

void PaperCanvas::text(const TextRun &run, int color)
{
    const double scale = run.em / fontPixels;
    // The font keeps the size fontPixels and the transform scales it: a text three em wide
    // measures 3 * fontPixels and, with an em of 250, spans 750 times its width factor. The minus
    // turns the font's downward y upward.
    const QTransform place = QTransform(scale * run.width, 0, 0, -scale, 0, 0) * run.place * m_toPaper;
    const double width = m_widths.widthOf(run.face, run.text) * fontPixels;
    if (!isVisible(place.mapRect(QRectF(0, -fontPixels, width, fontPixels))) || !place.isInvertible())
        return;
    usePen(color, 0);
    QFont font = substitutedFont(run.face, fontPixels);
    font.setItalic(run.isItalic);
    font.setBold(run.isBold);
    if (font != m_painter.font())
        m_painter.setFont(font);
    m_painter.setTransform(place);
    m_recorder.drawText(m_painter, {}, run.text, m_widths.ends(run.face, run.text, fontPixels));
    m_painter.resetTransform();
    m_points += perFigure + run.text.size();
}

void PaperCanvas::mark(QPointF at, const QPainterPath &shape, int color)
{
    const QPointF center = m_toPaper.map(at);
    if (!isVisible({center, QSizeF()}))
        return;
    constexpr int visibleDot = 25; // 0.01 mm
    usePen(color, shape.isEmpty() ? visibleDot : 0);
    QPainterPath path(center);
    if (shape.isEmpty())
        path.lineTo(center + dot);
    else
        path = QTransform(m_paper.pointSize, 0, 0, -m_paper.pointSize, center.x(), center.y()).map(shape);
    m_points += perFigure + path.elementCount();
    m_painter.drawPath(path);
}

Metafile PaperCanvas::finish()
{
    m_painter.end();
    return m_recorder.finish();
}

} // namespace dxf
