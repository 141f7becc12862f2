/*
 * Paints the symbol of a mark into a box, turned and with lines of a given width. MarkDrawing
 * reads the sketch that GetMarkSketch supplies and turns it into parts that already lie in the
 * box, each with an ink. DrawMarkSymbol then goes over these parts up to three times: for a white
 * rim below everything, for the parts themselves in the order of the sketch, and for the outlines
 * of the grounds. Inks stay relative until painting, so that a mark and its counterpart with
 * exchanged colours can share a sketch.
 */
#include "editor/drawobj/DrawContext.h"
#include "editor/frames/EquipMarkSketches.h"
#include "editor/frames/EquipMarks.h"
#include "platform/FontSubstitution.h"

#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace {

constexpr double letterHeight = 45, lettersHeight = 35; // one of them, two of them

constexpr double letterStroke = 5; // strengthens them to the strokes of the other figures

// Letters as outlines, about a point.
QPainterPath letters(const QString &text, QPointF centre)
{
    const QFont font = substitutedFont(u"MS UI Gothic"_s, 100);
    QPainterPath capital, path;
    capital.addText({}, font, u"H"_s);
    path.addText({}, font, text);
    // The height of an H decides, not that of the text, so letters have one size whatever their
    // shape. If the H is 70 high, two letters are scaled by 0.5 and a single one by about 0.64.
    const double scale = (text.size() > 1 ? lettersHeight : letterHeight) / capital.boundingRect().height();
    const QPointF middle = path.boundingRect().center();
    // QTransform applies the last call first: the middle of the text goes to the origin, is scaled
    // there and then moved to its place.
    return QTransform::fromTranslate(centre.x(), centre.y())
        .scale(scale, scale)
        .translate(-middle.x(), -middle.y())
        .map(path);
}

// A sketch in the place and with the lines that it gets.
class MarkDrawing
{
public:
    // Sketches count the shorter side of the mark as 100: a nominal size of 50 by 100 gives a
    // sketch of 100 by 200. Width and height are fitted to the box separately, so a box of other
    // proportions stretches the figure. Reading comes last because it needs the size, the
    // transform and the line width.
    MarkDrawing(int mark, const QRectF &box, double lineWidth) : m_lineWidth(lineWidth)
    {
        const QSizeF nominal = EquipMark::GetMarkSymbolSize(mark);
        const double unit = std::min(nominal.width(), nominal.height()) / 100;
        m_size = nominal / unit;
        m_toBox.translate(box.left(), box.top());
        m_toBox.scale(box.width() / m_size.width(), box.height() / m_size.height());
        Read(GetMarkSketch(mark));
    }

    struct Part
    {
        // A ground is a surface that gets a rim, and a line stands beside it. Figures are filled
        // and figure lines are stroked, both in the ink of the part.
        enum Kind { Ground, Line, Figure, FigureLine, Letters } kind;
        enum Ink { Own, Paper, Black } ink; // own: the other one than what lies below
        QPainterPath path;
    };
    const std::vector<Part> &GetParts() const { return m_parts; }
    // The smaller of the two scales, so that letters do not get too heavy in a stretched box.
    double GetUnit() const { return std::min(m_toBox.m11(), m_toBox.m22()); }

private:
    // A word that starts a command is known by its first character, and the numbers up to the next
    // word that is none belong to it: "Q 50 3 97 90 3 90" is one triangle. Only t takes its next
    // word as it stands, as the text to show.
    void Read(const QString &sketch)
    {
        const QStringList words = sketch.split(u' ', Qt::SkipEmptyParts);
        for (qsizetype i = 0; i < words.size();) {
            const char16_t letter = words[i++][0].unicode();
            if (letter == u't') {
                const QPointF middle(m_size.width() / 2, m_size.height() / 2);
                Add(Part::Letters, letters(words.value(i++), middle));
                continue;
            }
            QList<double> numbers;
            for (bool number = true; i < words.size(); ++i) {
                const double value = words[i].toDouble(&number);
                if (!number)
                    break;
                numbers += value;
            }
            Take(letter, numbers);
        }
    }

    void Add(Part::Kind kind, const QPainterPath &path)
    {
        // A second ground lies beside the first and not on it, so it gets the own colour again
        // although the ink has changed to paper. The two discs of "D 26 46 22 D 74 46 22" thus
        // look alike.
        const bool ground = kind == Part::Ground && m_ink == Part::Paper;
        m_parts.push_back({kind, ground ? Part::Own : m_ink, m_toBox.map(path)});
    }

    void Take(char16_t letter, const QList<double> &n)
    {
        QPainterPath path;
        const auto disc = [&](double r) { path.addEllipse(QPointF(n.value(0), n.value(1)), r, r); };
        const double w = m_size.width(), h = m_size.height();
        // Half the line width in units of the sketch: a line of 4 at a scale of 2 gives 1. A
        // stroke reaches that far beyond its path, so d, q, v and D shrink by it to stay within
        // the box.
        const double rim = m_lineWidth / m_toBox.m11() / 2; // it lies within
        switch (letter) {
        // k, g and f make no part. They set the ink for those that follow.
        case u'k':
            m_ink = Part::Black;
            return;
        case u'g':
            m_ink = Part::Own;
            return;
        case u'f':
            m_ink = Part::Paper;
            return;
        case u'd':
            path.addEllipse(QRectF(0, 0, w, h).adjusted(rim, rim, -rim, -rim));
            break;
        case u'q':
            path.addRoundedRect(QRectF(2.5, 2.5, w - 5, h - 5).adjusted(rim, rim, -rim, -rim), 8, 8);
            break;
        case u'v':
            path.addPolygon(QPolygonF{{w / 2, 1 + rim}, {w - 1 - rim, h / 2}, {w / 2, h - 1 - rim}, {1 + rim, h / 2}});
            path.closeSubpath();
            break;
        case u'D':
            disc(std::max(n.value(2) - rim, 1.0));
            break;
        case u'c':
        case u'r':
            disc(n.value(2));
            break;
        case u'Q':
        case u'p': {
            QPolygonF points;
            for (qsizetype i = 0; i + 1 < n.size(); i += 2)
                points += QPointF(n[i], n[i + 1]);
            path.addPolygon(points);
            path.closeSubpath();
            break;
        }
        // Both make the same path but differ in kind: L is painted in the mark's colour unless the
        // ink is black and can get a white rim, while l takes the current ink.
        case u'l':
        case u'L':
            path.moveTo(n.value(0), n.value(1));
            path.lineTo(n.value(2), n.value(3));
            break;
        // The numbers are centre, radius, start and sweep, in degrees counter-clockwise from the
        // right. An arc has to move to its start first, or arcTo would draw a line to it. A wedge
        // starts at the centre on purpose and is closed: "w 50 50 50 180 180" is the lower half of
        // a disc.
        case u'a':
        case u'w': {
            const QRectF circle(n.value(0) - n.value(2), n.value(1) - n.value(2), 2 * n.value(2), 2 * n.value(2));
            if (letter == u'a')
                path.arcMoveTo(circle, n.value(3));
            else
                path.moveTo(circle.center());
            path.arcTo(circle, n.value(3), n.value(4));
            if (letter == u'w')
                path.closeSubpath();
            break;
        }
        }
        const bool ground = QStringView(u"dqvDQ").contains(letter);
        Add(ground                                               ? Part::Ground
            : letter == u'L'                                     ? Part::Line
            : letter == u'l' || letter == u'a' || letter == u'r' ? Part::FigureLine
                                                                 : Part::Figure,
            path);
        // Black stays in force after a ground, so a figure on a black one needs another ink first,
        // as the f in "k D 50 66 30 f r 50 66 15".
        if (ground && m_ink == Part::Own)
            m_ink = Part::Paper; // what lies on it
    }

    double m_lineWidth;
    QSizeF m_size;
    QTransform m_toBox;
    Part::Ink m_ink = Part::Own;
    std::vector<Part> m_parts;
};

bool within(int mark, int first, int last)
{
    return first <= mark && mark <= last;
}

} // namespace

// Most marks come twice, the second time with their colours exchanged.
bool EquipMark::IsOutlineMark(int mark)
{
    return within(mark, 110, 137) || within(mark, 178, 253) || within(mark, 427, 549) || within(mark, 602, 653) ||
           within(mark, 666, 671);
}

void EquipMark::DrawMarkSymbol(QPainter &painter, const QRectF &box, int mark, const QColor &color, double lineWidth,
                               double angle, double whiteRim)
{
    if (mark <= 0 || mark >= count || box.isEmpty())
        return;
    const PainterState state(painter);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.center());
    // The angle counts counter-clockwise, but QPainter turns clockwise for positive values.
    painter.rotate(-angle);
    painter.translate(-box.center());

    using Part = MarkDrawing::Part;
    const MarkDrawing drawing(mark, box, lineWidth);
    const auto pen = [](const QColor &ink, double width) {
        // A QPen of width 0 would still draw a line one pixel wide, so no width has to mean no
        // pen.
        return width > 0 ? QPen(ink, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin) : QPen(Qt::NoPen);
    };
    // All white goes down before any part is painted, so the rim of one part cannot cover another.
    // The pen is centred on the path: a line of 30 with a rim of 10 needs 50, which leaves 10 on
    // each side.
    if (whiteRim > 0) {
        for (const Part &part : drawing.GetParts()) {
            if (part.kind != Part::Ground && part.kind != Part::Line)
                continue;
            painter.setPen(pen(Qt::white, lineWidth + 2 * whiteRim));
            painter.setBrush(part.kind == Part::Ground ? QBrush(Qt::white) : QBrush());
            painter.drawPath(part.path);
        }
    }

    const bool outline = IsOutlineMark(mark);
    // Exchanging these two is all that makes an outline mark; black is the same in both.
    const QColor paper = outline ? color : QColor(Qt::white), own = outline ? QColor(Qt::white) : color;
    for (const Part &part : drawing.GetParts()) {
        const QColor ink = part.ink == Part::Black ? QColor(Qt::black) : part.ink == Part::Own ? own : paper;
        if (part.kind == Part::Ground || part.kind == Part::Figure) {
            painter.fillPath(part.path, ink);
        } else if (part.kind == Part::Letters) {
            painter.setPen(pen(ink, letterStroke * drawing.GetUnit()));
            painter.setBrush(ink);
            painter.drawPath(part.path);
        } else {
            // Behind a ground the ink is paper, which would make the stem in "D 50 69 28 L 50 30
            // 50 6" white on a mark that is not an outline one. Lines beside the ground therefore
            // take the mark's colour.
            const bool coloured = part.kind == Part::Line && part.ink != Part::Black;
            painter.strokePath(part.path, pen(coloured ? color : ink, lineWidth));
        }
    }
    // The rim comes last: some figures reach it. That of plain figures is black where there is one.
    if (IsFillOnlyMark(mark))
        return;
    for (const Part &part : drawing.GetParts())
        if (part.kind == Part::Ground && lineWidth > 0)
            painter.strokePath(part.path,
                               pen(part.ink == Part::Black || within(mark, 654, 659) ? Qt::black : color, lineWidth));
}
