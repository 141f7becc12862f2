/*
 * Collects the points of a pointer's way in page units, paints them, and turns the finished stroke
 * into an object of the page. Points come in through AddPoint, the newest bounds tell what to
 * repaint, and Simplify thins the points once the stroke is complete. A highlighter is a filled
 * area swept by an upright nib, other kinds are a smooth curve with a round pen. MakeObject builds
 * on the same two shapes, so that the object matches what was shown.
 */
#include "editor/show/InkPenStroke.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/PathEdit.h"
#include "editor/image/MetaObj.h"

#include <QLineF>
#include <QPainter>

#include <algorithm>

namespace {

// A point is 0.3514 mm and a page unit 0.1 mm. A width of 4 points thus makes 14.056 units, which
// is also the nib's thickness.
constexpr double unitsPerPoint = 3.514;
constexpr double nib = 4 * unitsPerPoint; // how thick a highlighter is across its edge
constexpr double tremble = 1;             // 0.1 mm
constexpr size_t leastToSimplify = 30;    // points
constexpr float highlighterOpacity = 0.5f;

} // namespace

double CInkPenStroke::GetWidth() const
{
    return m_width * unitsPerPoint;
}

void CInkPenStroke::AddPoint(QPointF at)
{
    // A resting pointer adds nothing. HitTest divides by the squared distance between neighbours,
    // so equal ones must not follow each other; a place that is reached again later is kept.
    if (m_points.empty() || m_points.back() != at)
        m_points.push_back(at);
}

QRectF CInkPenStroke::GetBounds(size_t first) const
{
    QPolygonF points;
    for (size_t i = first; i < m_points.size(); ++i)
        points += m_points[i];
    // The full width is added on every side, not half of it, because the nib hangs to the right of
    // and below its point and a curve can swing out beyond its points.
    const double width = std::max(GetWidth(), nib);
    return points.isEmpty() ? QRectF() : points.boundingRect().adjusted(-width, -width, width, width);
}

QRectF CInkPenStroke::GetNewestBounds() const
{
    constexpr size_t bent = 4; // a new point bends the curve before it
    // Of 10 points the last 4 count, from index 6 on. The comparison comes first because the size
    // is unsigned: 3 - 4 would wrap to a huge index.
    return GetBounds(m_points.size() > bent ? m_points.size() - bent : 0);
}

// Measures against the straight lines between the points, not the drawn curve. The stroke's width
// plays no part, so the tolerance has to allow for it. A single point has no line and is not
// found.
bool CInkPenStroke::HitTest(QPointF at, double tolerance) const
{
    for (size_t i = 1; i < m_points.size(); ++i) {
        const QPointF from = m_points[i - 1], along = m_points[i] - from;
        const double length = QPointF::dotProduct(along, along);
        // The clamp keeps the nearest place within the segment. From (0, 0) to (10, 0), the point
        // (13, 4) gives 1.3, held at 1, and so a distance of 5 from the end.
        const double part = std::clamp(QPointF::dotProduct(at - from, along) / length, 0.0, 1.0);
        if (QLineF(at, from + part * along).length() <= tolerance)
            return true;
    }
    return false;
}

void CInkPenStroke::Simplify()
{
    if (m_points.size() >= leastToSimplify)
        m_points = PathEdit::simplify(m_points, tremble);
}

CPathDiagram CInkPenStroke::GetCurve() const
{
    std::vector<CPathDiagram::Point> points;
    for (const QPointF &p : m_points)
        points.push_back({p.x(), p.y(), CPathDiagram::SmoothCurve});
    return CPathDiagram(std::move(points));
}

QPainterPath CInkPenStroke::GetNibPath() const
{
    QPainterPath path;
    // The pieces overlap heavily. With the even-odd rule the overlaps would become holes.
    path.setFillRule(Qt::WindingFill);
    const QPointF across(nib, 0), down(0, GetWidth());
    for (size_t i = 0; i < m_points.size(); ++i) {
        const QPointF to = m_points[i];
        path.addRect(QRectF(to, QSizeF(nib, GetWidth())));
        if (i == 0)
            continue;
        // Between two places of the nib lies what its two diagonals sweep. All turn the same way round.
        const QPointF from = m_points[i - 1];
        for (const auto &[a, b] : {std::pair(QPointF(), across + down), std::pair(across, down)}) {
            const QPointF side = b - a, way = to - from;
            // The sign of the cross product picks the order of the corners. Pieces that ran
            // opposite ways would cancel out where they overlap and leave gaps under the winding
            // rule.
            const bool clockwise = side.x() * way.y() - side.y() * way.x() > 0;
            path.addPolygon(clockwise ? QPolygonF({from + a, from + b, to + b, to + a, from + a})
                                      : QPolygonF({from + b, from + a, to + a, to + b, from + b}));
        }
    }
    return path;
}

void CInkPenStroke::Draw(QPainter &painter) const
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    if (IsHighlighter()) {
        QColor color = m_color;
        color.setAlphaF(highlighterOpacity);
        // One fill for the whole path: filled piece by piece, the half opacity would add up to
        // darker spots.
        painter.fillPath(GetNibPath(), color);
    } else {
        painter.strokePath(GetCurve().ToPainterPath(),
                           QPen(m_color, GetWidth(), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }
    painter.restore();
}

std::unique_ptr<CDrawObj> CInkPenStroke::MakeObject(CDrawDoc &page) const
{
    if (m_points.size() < 2)
        return nullptr;
    std::unique_ptr<CDrawObj> object;
    if (IsHighlighter()) {
        const QRectF area = GetNibPath().boundingRect();
        // The recorder's size is in millimetres: 500 units are 50 mm, and the scale below makes
        // them 5000 hundredths.
        MetafileRecorder recorder(area.size() / 10);
        QPainter painter(&recorder);
        painter.scale(10, 10); // the recorder counts in 0.01 mm
        painter.translate(-area.topLeft());
        Draw(painter);
        // The painter has to let go of the recorder before the recording is finished.
        painter.end();
        const Metafile drawing = recorder.finish();
        if (drawing.isNull())
            return nullptr;
        auto figure = std::make_unique<CMetaObj>(Rect::fromRectF(area), &page);
        figure->PlaceDrawing(drawing, {}, false);
        figure->SetPosition(Rect::fromRectF(area));
        figure->SetLineOn(false);
        figure->SetFillOn(false);
        object = std::move(figure);
    } else {
        auto line = std::make_unique<CDrawRect>(Rect(), &page, ObjectKind::FreeOutline);
        line->SetFreeOutline(GetCurve());
        line->SetFillOn(false);
        line->SetLineOn(true);
        line->SetLineColor(m_color);
        // In points, unlike the painting above, which needs GetWidth in page units.
        line->SetLineWidth(m_width);
        ObjectStyle look = line->GetStyle();
        look.pen.style &= ~0xF00u; // round ends, as the show drew them
        line->SetStyle(look);
        object = std::move(line);
    }
    // The width is cut to whole points here: 2.5 is kept as 2.
    object->SetFromInk(true, int(m_width));
    return object;
}

void CInkPenStrokeList::RenderAll(QPainter &painter) const
{
    for (const CInkPenStroke &stroke : *this)
        stroke.Draw(painter);
}

CInkPenStrokeList::iterator CInkPenStrokeList::FindHit(QPointF at, double tolerance)
{
    // Where strokes cross, the earliest one is found, although later ones are painted over it.
    return std::find_if(begin(), end(), [&](const CInkPenStroke &stroke) { return stroke.HitTest(at, tolerance); });
}
