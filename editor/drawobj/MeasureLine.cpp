/*
 * Keeps a row of measured points and derives the dimension lines from them each time they are
 * needed. GetLines projects the points onto the direction of the first two and yields extension
 * lines, spans and dots; GetTexts then adds the lengths. Drawing and hit testing use both results.
 * Dragging a point and transforming work on a copy of the points and hand it to SetPoints, which
 * renews position and outline. Places are in 0.1 mm but the measures in millimetres, hence the
 * factors of 10.
 */
#include "editor/drawobj/MeasureLine.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"

#include <algorithm>
#include <cmath>

namespace {
const ArchiveClass<CMeasureLine> registration("CMeasureLine");
} // namespace

CMeasureLine::CMeasureLine(const Rect &position, CDrawDoc *document) : CDrawObj(position, document)
{
    SetKind(ObjectKind::DimensionLine);
    SetFillOn(false);
}

// The aside is not part of this record; it travels in the extra data under MeasuredSpots.
void CMeasureLine::Point::Serialize(CArchive &ar)
{
    SerializePlace(ar, at);
    SerializePlace(ar, textShift);
    ar.Field<double>(givenLength).Field<qint32>(objectId);
    LimitStored(givenLength, 1e9, 0);
}

void CMeasureLine::Serialize(CArchive &ar)
{
    if (ar.IsLoading() && ar.Version() < 800)
        return; // such boards hold the name and nothing else
    CDrawObj::Serialize(ar);
    ar.Field<double>(m_measures.overallLine).Field<double>(m_measures.extension);
    ar.Field<double>(m_measures.lineDistance).Field<qint32>(m_measures.side);
    for (double *length : {&m_measures.overallLine, &m_measures.extension, &m_measures.lineDistance})
        LimitStored(*length, 1e5, 0);
    ar.Length(m_points, 28);
    for (Point &point : m_points)
        point.Serialize(ar);
    if (ar.IsLoading()) {
        // The point records must be read first, since the exact places are laid over them.
        TakePlaces(LoadExactPlaces(ExtraData(), GetPlaces()));
        const QByteArray *spots = ExtraData().FindSerializeData(StoredTag::MeasuredSpots);
        CArchive stored(spots ? *spots : QByteArray());
        // A point takes two doubles, 16 bytes. Where the block is absent or ends early, the
        // remaining points keep the aside they have.
        for (Point &point : m_points)
            if (stored.CanHold(1, 16)) {
                stored.Field<double>(point.aside.rx()).Field<double>(point.aside.ry());
                LimitStored(point.aside.rx(), 1e5, 0);
                LimitStored(point.aside.ry(), 1e5, 0);
            }
    }
    OutlineChanged();
}

QList<QPointF> CMeasureLine::GetPlaces() const
{
    QList<QPointF> places;
    for (const Point &point : m_points)
        places.append(point.at);
    return places;
}

// The places must be in the order of the points and no more than there are points; the number of
// points does not change here.
void CMeasureLine::TakePlaces(const QList<QPointF> &places)
{
    for (qsizetype i = 0; i < places.size(); ++i)
        m_points[size_t(i)].at = places[i];
}

void CMeasureLine::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    QByteArray options;
    // The block is filled only when one of the four values differs from its default in Measures;
    // otherwise it stays empty.
    if (m_measures.textGap != 0 || !m_measures.showDots || !m_measures.showExtensionLines || m_measures.fillDots) {
        options = Archived([this](CArchive &ar) {
            ar << m_measures.textGap << qint32(m_measures.showDots) << qint32(m_measures.showExtensionLines)
               << qint32(m_measures.fillDots);
        });
    }
    list.SetSerializeData(StoredTag::MeasureLineOptions, options);
    StoreExactPlaces(list, GetPlaces());
    // One aside is enough to store all of them, because loading matches them to the points by
    // order alone.
    const bool isAside = std::ranges::any_of(m_points, [](const Point &point) { return !point.aside.isNull(); });
    list.SetSerializeData(StoredTag::MeasuredSpots, !isAside ? QByteArray() : Archived([this](CArchive &ar) {
                              for (const Point &point : m_points)
                                  ar << point.aside.x() << point.aside.y();
                          }));
}

void CMeasureLine::LoadExtraData(const CSerializeDataList &list)
{
    CDrawObj::LoadExtraData(list);
    const QByteArray *block = list.FindSerializeData(StoredTag::MeasureLineOptions);
    // The gap takes 8 bytes and the three switches 4 each, 20 together. Without a full block the
    // measures stay as they are.
    if (!block || block->size() < 20)
        return;
    CArchive ar(*block);
    ar.Field<double>(m_measures.textGap).Field<qint32>(m_measures.showDots);
    LimitStored(m_measures.textGap, 1e5, 0);
    ar.Field<qint32>(m_measures.showExtensionLines).Field<qint32>(m_measures.fillDots);
}

void CMeasureLine::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    // Between two measure lines the points are copied too, with their typed lengths and text
    // shifts. Another kind of object gets only what the base copies.
    if (auto *line = dynamic_cast<CMeasureLine *>(&target)) {
        line->m_measures = m_measures;
        line->m_points = m_points;
    }
}

void CMeasureLine::RemapIds(const QHash<quint16, quint16> &newIds)
{
    CDrawObj::RemapIds(newIds);
    // An objectId of -1 means that the point lies on no object and is kept; an id that is not in
    // the map becomes NoObject.
    for (Point &point : m_points) // a copy does not measure what stayed behind
        if (point.objectId != -1)
            point.objectId = newIds.value(quint16(point.objectId), NoObject);
}

void CMeasureLine::SetPoints(std::vector<Point> points)
{
    m_points = std::move(points);
    // The base is called directly because this class's own SetPosition would fit the new points
    // into the rectangle and could clear their typed lengths.
    CDrawObj::SetPosition(Rect::fromRectF(BuildOutlinePath().GetBounds()));
    OutlineChanged();
}

// Needs two points. For a way of (300, 400) the length is 500 and the result (0.6, 0.8). The lower
// bound of 1 prevents a division by zero when both points coincide; the result is then a null
// vector.
QPointF CMeasureLine::GetAlong() const
{
    const QPointF way = m_points[1].at - m_points[0].at;
    return way / std::max(std::hypot(way.x(), way.y()), 1.0);
}

// With y growing downwards, a line running right has along (1, 0). Side 0 then gives (0, -1),
// above the line and to its left, and any other side gives (0, 1), below it.
QPointF CMeasureLine::GetAcross() const
{
    const QPointF along = GetAlong();
    return m_measures.side ? QPointF(-along.y(), along.x()) : QPointF(along.y(), -along.x());
}

void CMeasureLine::PlaceLines(QPoint through, bool sideOnly)
{
    if (m_points.size() < 2)
        return;
    // The distance from the measured line in millimetres, negative when the point lies on the side
    // opposite to the current one.
    const double away = QPointF::dotProduct(through - m_points[0].at, GetAcross()) / 10;
    if (away < 0)
        m_measures.side = !m_measures.side;
    if (!sideOnly)
        m_measures.lineDistance = std::max(std::abs(away) - m_measures.extension, 0.0);
}

bool CMeasureLine::TransformPoints(const QTransform &transform)
{
    std::vector<Point> points = m_points;
    const double longer = std::hypot(transform.m11(), transform.m12());
    // Typed lengths survive only if both axes are stretched alike: at double size 500 becomes
    // 1000. Otherwise they become 0, which means as measured.
    const bool keepsForm = std::abs(std::hypot(transform.m21(), transform.m22()) - longer) < 1e-6;
    for (Point &point : points) {
        // This must come before the point itself is moved. As a difference of two mapped places
        // the aside turns and grows with the transform, but a mere shift leaves it alone.
        point.aside = transform.map(point.GetSpot()) - transform.map(point.at);
        point.at = transform.map(point.at);
        point.givenLength *= keepsForm ? longer : 0;
    }
    if (transform.determinant() < 0) // what lay to the left of the line lies to its right
        m_measures.side = !m_measures.side;
    SetPoints(std::move(points));
    return true;
}

QPoint CMeasureLine::GetHandle(int handle) const
{
    if (handle >= 1 && handle <= int(m_points.size()))
        return ToPlace(m_points[size_t(handle) - 1].at);
    // The last handle sits on the first dimension line, beside the middle between the first two
    // points. With the default measures that is (10 + 5) * 10 = 150 units away, the same sum that
    // PlaceLines solves for, so the line follows the drag.
    if (handle != GetHandleCount() || m_points.size() < 2)
        return CDrawObj::GetHandle(handle);
    const QPointF middle = (m_points[0].at + m_points[1].at) / 2;
    return ToPlace(middle + GetAcross() * (m_measures.lineDistance + m_measures.extension) * 10);
}

QColor CMeasureLine::GetHandleColor(const EditHost &, int handle) const
{
    return handle == GetHandleCount() ? QColor(Qt::yellow) : QColor(Qt::white);
}

void CMeasureLine::TrackHandle(int handle, QPoint to, EditHost *view)
{
    Invalidate(view);
    if (handle == GetHandleCount()) {
        PlaceLines(to);
    } else if (handle >= 1 && handle <= int(m_points.size())) {
        std::vector<Point> points = m_points;
        Point &point = points[size_t(handle) - 1];
        // Shift switches catching off. The place is then snapped as usual and brought to an angle
        // step as seen from the first point, or from the second while the first is dragged.
        // Without a view the point goes just where it is told.
        const bool byAngle = view && view->Modifiers() & Qt::ShiftModifier;
        const auto caught = view && !byAngle ? view->CatchEnd(to, points[handle == 1 ? 1 : 0].at) : std::nullopt;
        if (view && !caught)
            to = view->SnapPoint(to);
        if (byAngle)
            to = SnapPointToAngleStep(to, ToPlace(points[handle == 1 ? 1 : 0].at));
        point.at = caught ? caught->at : to;
        point.aside = {};
        point.objectId = caught ? caught->object : -1; // as when it was drawn there
        // All lengths go, not just the neighbouring ones: the first two points set the direction
        // onto which every point is projected.
        for (Point &other : points)
            other.givenLength = 0; // lengths of the former place
        SetPoints(std::move(points));
    }
    Invalidate(view);
    SetDocModified();
}

void CMeasureLine::SetPosition(const Rect &position)
{
    CPathDiagram path = BuildOutlinePath();
    path.MoveWithRect(GetExactPlace(), position);
    // Compared before the base takes over the new position. A mere move keeps the typed lengths, a
    // new size clears them.
    const bool resized = position.size() != GetPositionRef().size();
    for (size_t i = 0; i < m_points.size(); ++i) {
        m_points[i].at = path.GetPoint(int(i));
        m_points[i].givenLength = resized ? 0 : m_points[i].givenLength;
    }
    CDrawObj::SetPosition(position);
}

CPathDiagram CMeasureLine::BuildOutlinePath() const
{
    std::vector<CPathDiagram::Point> points;
    for (const Point &p : m_points)
        points.push_back({p.at.x(), p.at.y(), points.empty() ? CPathDiagram::MoveTo : CPathDiagram::LineTo});
    return CPathDiagram(std::move(points));
}

// Without two distinct first points there is no direction, and the result is empty. With default
// measures and points at 0, 1000 and 400 along the line, the places sort to 0, 400 and 1000. The
// spans are 400 and 600 long at 150 units, and the whole length of 1000 follows at 200.
CMeasureLine::Lines CMeasureLine::GetLines() const
{
    Lines lines;
    if (m_points.size() < 2 || m_points[0].at == m_points[1].at)
        return lines;
    // Everything lies beside the line through the first two points.
    const QPointF along = GetAlong(), across = GetAcross(), origin = m_points[0].at;
    // The pointers lead into m_points, so the spans made from them hold only until the points
    // change. They also order points at equal places as they stand in the list.
    std::vector<std::pair<double, const Point *>> places;
    for (const Point &point : m_points)
        places.emplace_back(QPointF::dotProduct(point.at - origin, along), &point);
    std::sort(places.begin(), places.end());

    const double near = m_measures.lineDistance * 10, line = near + m_measures.extension * 10;
    const bool overall = m_measures.overallLine > 0 && m_points.size() > 2;
    const double far = line + m_measures.extension * 10;
    const auto at = [&](double place, double distance) { return origin + along * place + across * distance; };
    for (size_t i = 0; i < places.size(); ++i) {
        const bool end = i == 0 || i + 1 == places.size();
        // The outermost two reach on to the line of the whole length, if there is one.
        lines.extensions.append({at(places[i].first, near), at(places[i].first, overall && end ? far : line)});
        lines.dots.append(at(places[i].first, line));
        if (i > 0)
            lines.spans.append({{at(places[i - 1].first, line), at(places[i].first, line)}, places[i].second});
    }
    if (overall) {
        lines.spans.append({{at(places.front().first, far), at(places.back().first, far)}, nullptr});
        lines.dots << at(places.front().first, far) << at(places.back().first, far);
    }
    return lines;
}

void CMeasureLine::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    const Lines lines = GetLines();
    const PainterState state(context.painter);
    const QPen pen = CreateStyledPen(m_style);
    context.painter.setPen(pen);
    context.painter.setBrush(m_measures.fillDots ? GetLineColor() : QColor(Qt::white));
    if (m_measures.showExtensionLines)
        context.painter.drawLines(lines.extensions);
    for (const Span &span : lines.spans)
        context.painter.drawLine(span.line);
    // The dots come after the lines, so that their filling covers the line ends.
    if (m_measures.showDots)
        for (const QPointF &dot : lines.dots)
            context.painter.drawEllipse(dot, pen.widthF() * 3.5, pen.widthF() * 3.5);
    for (const Text &text : GetTexts(lines))
        DrawLengthText(context.painter, text.line, text.text, text.how);
}

QList<CMeasureLine::Text> CMeasureLine::GetTexts(const Lines &lines) const
{
    const ShortTextStyle &style = GetMeasureInfo().textStyle;
    QList<Text> texts;
    double whole = 0;
    for (const Span &span : lines.spans) {
        // A typed length wins over the measured one. For the whole length the sum of the texts so
        // far is used, so that the numbers add up: 400 typed for a span of 398, beside one of 600,
        // gives 1000 and not 998. This needs the span without an end to come last.
        const double given = span.end ? span.end->givenLength : whole, length = given > 0 ? given : span.line.length();
        whole += length; // the last one spans all
        texts.append({span.line,
                      FormatLength(length, GetScaleDenominator()),
                      {style, fromColorRef(style.color), m_measures.textGap, m_measures.side == 0,
                       span.end ? span.end->textShift : QPoint()}});
    }
    return texts;
}

QRectF CMeasureLine::GetDrawnArea() const
{
    const Lines lines = GetLines();
    // Room for one and a half text heights and the gap, about 53 units for 10 points without a
    // gap.
    const double text = GetMeasureInfo().textStyle.pointSize * 3.514 * 1.5 + m_measures.textGap * 10;
    QPolygonF corners;
    // The extension lines end on the dimension lines, so their ends bound these too, even while
    // they are not shown themselves.
    for (const QLineF &line : lines.extensions)
        corners << line.p1() << line.p2();
    return corners.boundingRect().adjusted(-text, -text, text, text);
}

Rect CMeasureLine::GetBoundRect(const EditHost *view) const
{
    // The base position covers just the measured points; the dimension lines lie outside it.
    return CDrawObj::GetBoundRect(view) | Rect::around(GetDrawnArea());
}

// Only what is drawn: the measured points themselves lie on other objects.
bool CMeasureLine::Intersects(const Rect &area) const
{
    const QRectF spot = area.normalized().toRectF();
    const Lines lines = GetLines();
    // Without spans nothing is drawn beside the points, so the line through them is tested
    // instead.
    QPainterPath drawn = lines.spans.isEmpty() ? GetOutline() : QPainterPath(), written;
    QList<QLineF> all = m_measures.showExtensionLines ? lines.extensions : QList<QLineF>();
    for (const Span &span : lines.spans)
        all.append(span.line);
    for (const QLineF &line : std::as_const(all)) {
        drawn.moveTo(line.p1());
        drawn.lineTo(line.p2());
    }
    // Where two text areas overlap, the odd-even rule could leave a hole in the middle.
    written.setFillRule(Qt::WindingFill);
    for (const Text &text : GetTexts(lines))
        written.addPolygon(GetLengthTextArea(text.line, text.text, text.how));
    return OutlineMeets(drawn, spot, false, std::max(GetLineWidth() * UnitsPerPoint, 1.0)) ||
           OutlineMeets(written, spot, true, 0);
}
