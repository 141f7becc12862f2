/*
 * Works out where a point or box being placed catches nearby. A single point tries the points of
 * other objects first; failing that, each axis shifts on its own to a guide, else to a paper edge,
 * else to the grid. Lines that end at a wall try corners first, then find out where they would end
 * without the wall and carry that place over to it. Boxes catch with their edges and middle.
 * Nothing is changed here: the methods read the board's options and the page and return a place.
 */
#include "editor/view/Snapping.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/image/MetaObj.h"
#include "editor/view/DrawView.h"

namespace {

constexpr double reachPixels = 10;

// How far the nearest candidate is from the nearest line; nothing beyond the reach.
std::optional<int> nearest(const QList<int> &lines, std::initializer_list<int> candidates, double reach)
{
    std::optional<int> best;
    for (const int line : lines) {
        for (const int candidate : candidates) {
            const int distance = line - candidate;
            if (std::abs(distance) <= reach && (!best || std::abs(distance) < std::abs(*best)))
                best = distance;
        }
    }
    return best;
}

// A side that runs close to the pointer, with the id of its object, kept until all objects are
// known and crossings can be sought.
struct NearLine
{
    QLineF line;
    int object;
};

bool passes(const QLineF &line, QPointF at, double reach)
{
    // A side without length has no direction, and dividing by its length would give no usable
    // number.
    const double length = line.length();
    if (length == 0)
        return false;
    const QPointF along = (line.p2() - line.p1()) / length;
    // The foot of the perpendicular, held between both ends, so that beyond an end the distance to
    // that end counts. On a side from (0,0) to (100,0), the point (104,3) is measured from (100,0)
    // and is 5 away.
    const double way = std::clamp(QPointF::dotProduct(at - line.p1(), along), 0.0, length);
    return QLineF(line.p1() + along * way, at).length() <= reach;
}

// Plans are measured along the middle of their walls, and from post to post of a door.
QPainterPath catchLine(const CDrawObj &object)
{
    // The order matters: a drawing is asked for its exact outline first, then whatever has a
    // wall's thickness for its middle line. Only then do fittings give their opening, and all else
    // its plain outline.
    if (const auto *drawing = dynamic_cast<const CMetaObj *>(&object))
        return drawing->GetExactOutline();
    const auto *part = dynamic_cast<const CHousingObj *>(&object);
    if (part && part->GetPaperThickness() > 0)
        return part->GetMiddleLine();
    if (!part || part->GetKind() != ObjectKind::Fitting)
        return object.GetOutline();
    QPainterPath opening(part->GetOpening().p1());
    opening.lineTo(part->GetOpening().p2());
    return opening;
}

} // namespace

struct Snapping::Lines
{
    // Kept apart because a guide within reach wins over a paper edge, even a nearer one. A grid
    // step of 0 means that the grid is off.
    QList<int> guides, paper;
    int gridStep = 0, gridStart = 0;
};

// The reach is worked out once, for the zoom at this moment: at 2.5 units per pixel it is 25.
// After zooming, a new object is needed.
Snapping::Snapping(const CDrawView &view) : m_view(view), m_reach(reachPixels * view.UnitsPerPixel()) {}

Snapping::Lines Snapping::Collect(bool vertical) const
{
    const CDrawDoc &page = *m_view.GetDocument();
    const PageSettings &settings = page.Settings();
    const SnapSettings &snap = m_view.GetBoard().DefaultAttributes();
    Lines lines;
    if (snap.snapToGuides && settings.guidesShown) {
        const auto add = [&](const QList<GuideLine> &guides) {
            for (const GuideLine &guide : guides) {
                // Vertical guides stop movement in x, the others in y, so each call takes only
                // those of its own axis.
                if (guide.vertical == vertical)
                    lines.guides += vertical ? guide.position.x() : guide.position.y();
            }
        };
        add(settings.guides);
        // Guides of the master page count too; whether they are shown is decided by this page's
        // setting alone.
        if (const CDrawDoc *master = m_view.GetBoard().GetAppliedMasterPage(&page))
            add(master->Settings().guides);
    }
    if (snap.snapToPaper) {
        const int length = vertical ? page.GetExtent().width() : page.GetExtent().height();
        lines.paper = {0, length};
    }
    if (snap.snapToGrid) {
        const PageGrid &grid = settings.back.grid;
        // At least 10, however small the spacing, so that Shift can divide by the step. A spacing
        // of 5 gives qRound(50.05) = 50.
        lines.gridStep = std::max(qRound((vertical ? grid.spacingX : grid.spacingY) * 10 + 0.05), 10);
        lines.gridStart = vertical ? settings.gridOffset.x() : settings.gridOffset.y();
    }
    return lines;
}

int Snapping::Shift(bool vertical, std::initializer_list<int> candidates, std::initializer_list<int> forGrid) const
{
    const Lines lines = Collect(vertical);
    if (const auto shift = nearest(lines.guides, candidates, m_reach))
        return *shift;
    if (const auto shift = nearest(lines.paper, candidates, m_reach))
        return *shift;
    // Unlike guides and paper, the grid has no reach: once it is on, whatever caught on nothing
    // else moves to the nearest grid line.
    if (!lines.gridStep)
        return 0;
    // Only the first entry is used, so the list must not be empty. With the grid starting at 20 in
    // steps of 50, 93 lies 1.46 steps along, goes to 70 and gives -23.
    const int from = *forGrid.begin();
    return lines.gridStart + qRound(double(from - lines.gridStart) / lines.gridStep) * lines.gridStep - from;
}

int Snapping::GetId(const CDrawObj &object) const
{
    // Seen objects may belong to another document than the viewed page; their ids would mean
    // nothing here, so they get -1.
    return object.GetDocument() == m_view.GetDocument() ? object.GetId() : -1;
}

QPoint Snapping::Point(QPoint at, std::optional<QPoint> from) const
{
    // Whoever traces a plan wants its corners, which lie on no grid.
    const int corners = m_view.GetBoard().DefaultAttributes().snapToObjects ? Ends : 0;
    // A caught object point is final: neither the grid nor the start of the side moves it
    // afterwards.
    if (const auto point = ToObjectPoint(at, m_view.GetBoard().DefaultAttributes().snapPosition | corners))
        return ToPlace(point->at);
    QPoint caught = at + QPoint(Shift(true, {at.x()}, {at.x()}), Shift(false, {at.y()}, {at.y()}));
    // Measured from the pointer, not from the caught point, so that a grid step does not decide
    // what counts as leaning. With a reach of 10, a side from (103,100) to (108,400) leans by 5
    // and becomes upright at x = 103, whatever the grid says for x.
    const QPoint lean = from && m_view.GetBoard().DefaultAttributes().snapToGrid ? *from - at : QPoint();
    const bool upright = std::abs(lean.x()) < std::abs(lean.y());
    if (!lean.isNull() && std::abs(upright ? lean.x() : lean.y()) <= m_reach)
        upright ? caught.setX(from->x()) : caught.setY(from->y());
    return caught;
}

std::optional<ObjectPoint> Snapping::ToObjectPoint(QPoint at, int kinds) const
{
    std::optional<ObjectPoint> best;
    // The handicap `behind` is added to the true distance when points compete, but the reach is
    // tested without it. With a reach of 10 a dimension line carries 17, so that it catches only
    // within 3, where the sum stays within the starting 20.
    double distance = 2 * m_reach, behind = 0;
    const auto offer = [&](int kind, QPointF point, int object) {
        const double away = QLineF(point, at).length();
        if (!(kinds & kind) || away > m_reach || away + behind > distance)
            return;
        distance = away + behind;
        best = {point, object};
    };
    constexpr int mostLines = 50; // where thousands of lines lie on one spot, no crossing is worth finding
    QList<NearLine> near;
    for (const CDrawObj *object : kinds ? m_view.GetDocument()->GetSeenObjects() : CDrawObjList()) {
        // The bounds are widened by the reach, as a point just outside may still catch. This also
        // rules out distant objects before their outline is built.
        const QRectF bounds = object->GetOutlineBounds();
        if (!object->IsShown() || object->IsGroup() || m_view.IsSelected(object) ||
            !bounds.adjusted(-m_reach, -m_reach, m_reach, m_reach).contains(at) ||
            m_view.IsSelected(object->GetTopGroup())) // it moves itself
            continue;
        // Corners of walls come before posts beside them and before all else that ends there: walls take measures
        // along. Other dimensions come last, and only from near: they only measure something there. So do texts, whose
        // frames nobody sees.
        const ObjectKind kind = object->GetKind();
        // With a reach of 10, posts carry 2.5: one 3 away counts as 5.5 and loses to a wall corner
        // 5 away, but one 2 away wins.
        const bool isUnseen = object->IsTextObject() && !object->IsLineOn();
        behind = kind == ObjectKind::DimensionLine || isUnseen ? m_reach * 1.7
                 : kind == ObjectKind::Fitting                 ? m_reach / 4
                 : kind == ObjectKind::Wall                    ? 0
                                                               : m_reach / 4;
        const int id = GetId(*object);
        offer(Centres, bounds.center(), id);
        const QPainterPath outline = catchLine(*object);
        // In a curve only the end point is offered. The index skips to it, and by then its element
        // counts neither as a line nor as the start of a curve.
        for (int i = 0; i < outline.elementCount(); ++i) {
            const QPainterPath::Element point = outline.elementAt(i);
            if (point.isCurveTo())
                ++i; // two control points, then the end
            else if (point.isLineTo())
                offer(Middles, (QPointF(outline.elementAt(i - 1)) + point) / 2, id);
            if (!point.isCurveTo())
                offer(Ends, point, id);
        }
        if (const auto *drawing = kinds & Ends ? dynamic_cast<const CMetaObj *>(object) : nullptr)
            if (const auto end = drawing->GetLineEndNear(at, m_reach))
                offer(Ends, *end, id);
        if (!(kinds & Crossings))
            continue;
        // Curves come as short straight pieces. Only sides within reach are kept, since a crossing
        // within reach lies on two such sides. The limit holds for all objects together.
        for (const QPolygonF &figure : outline.toSubpathPolygons())
            for (qsizetype i = 0; i + 1 < figure.size() && near.size() < mostLines; ++i)
                if (const QLineF side(figure[i], figure[i + 1]); passes(side, at, m_reach))
                    near.append({side, id});
    }
    // Otherwise crossings would carry the handicap of whichever object was looked at last.
    behind = 0;
    // Each pair is tried once. Sides with the same id are passed over, so an object's own corners
    // are no crossings, and both sides must really reach the meeting point.
    for (qsizetype i = 0; i < near.size(); ++i)
        for (qsizetype j = 0; j < i; ++j)
            if (QPointF cross; near[i].object != near[j].object &&
                               near[i].line.intersects(near[j].line, &cross) == QLineF::BoundedIntersection)
                offer(Crossings, cross, near[i].object);
    return best;
}

std::optional<ObjectPoint> Snapping::ToWall(QPoint at, std::optional<QPointF> from, WallLine line) const
{
    // Whatever is selected is left out, alone or within a selected group, so that a wall does not
    // catch on itself.
    QList<const CHousingObj *> walls;
    for (const CDrawObj *object : m_view.GetDocument()->GetSeenObjects())
        if (const auto *wall = dynamic_cast<const CHousingObj *>(object); wall && wall->GetPaperThickness() > 0 &&
                                                                          wall->IsShown() && !m_view.IsSelected(wall) &&
                                                                          !m_view.IsSelected(wall->GetTopGroup()))
            walls.append(wall);
    std::optional<ObjectPoint> corner;
    // Shrinks with each corner found, so that later walls and drawings are asked with the smaller
    // distance.
    double away = m_reach;
    for (const CHousingObj *wall : std::as_const(walls))
        if (const auto near = line == WallLine::ByAngle ? std::nullopt : wall->GetCornerAt(at, away)) {
            corner = {*near, GetId(*wall)};
            away = QLineF(at, *near).length();
        }
    if (line == WallLine::Free) // whoever traces a drawing wants its corners
        for (const CDrawObj *object : m_view.GetDocument()->GetSeenObjects())
            if (const auto *drawing = dynamic_cast<const CMetaObj *>(object); drawing && drawing->IsShown())
                if (const auto end = drawing->GetLineEndNear(at, away)) {
                    corner = {*end, GetId(*drawing)};
                    away = QLineF(at, *end).length();
                }
    if (corner)
        return corner;
    // Where it would end without that wall.
    const QPoint start = ToPlace(from.value_or(QPointF()));
    const QPoint end = line == WallLine::ByAngle
                           ? SnapPointToAngleStep(at, start)
                           : Point(at, from && line == WallLine::Free ? std::optional(start) : std::nullopt);
    const QPointF level = from && line == WallLine::Measures ? StraightFrom(*from, at, m_reach) : at;
    // A measure counts as level or upright only if it shares a co-ordinate exactly with its start.
    // Then the pointer's own place is kept and the grid has no say.
    const bool isLevel = from && line == WallLine::Measures && (level.x() == from->x() || level.y() == from->y());
    const QPointF aim = isLevel ? level : from ? StraightFrom(*from, end) : end;
    // The first side near enough decides, not the nearest one.
    for (const CHousingObj *wall : std::as_const(walls))
        for (const QLineF &side : wall->GetSides()) {
            if (!passes(side, at, std::max(wall->GetPaperThickness(), m_reach) / 2))
                continue;
            // The line from the start is lengthened if necessary, so that it keeps its direction
            // up to the wall. The grid or angle may have moved the aim off the pointer, and that
            // distance is allowed on top: with a reach of 10 and an aim 15 away, the meeting may
            // lie 25 away.
            if (QPointF meeting; from && QLineF(*from, aim).intersects(side, &meeting) != QLineF::NoIntersection &&
                                 QLineF(meeting, at).length() <= m_reach + QLineF(aim, at).length())
                return ObjectPoint{meeting, GetId(*wall)};
            // Reached without a start, with a parallel line, or when the meeting is too far off.
            // The aim is then dropped square onto the side. Sides without length were turned away
            // by `passes`, so the division holds.
            const QPointF along = (side.p2() - side.p1()) / side.length();
            const double place = std::clamp(QPointF::dotProduct(aim - side.p1(), along), 0.0, side.length());
            return ObjectPoint{side.p1() + along * place, GetId(*wall)};
        }
    return {};
}

Rect Snapping::Moved(const Rect &rect) const
{
    const QPoint middle = rect.center();
    // Guides and paper may catch either edge or the middle, but the grid takes the left and top
    // edges only. The size stays as it is.
    return rect.translated(Shift(true, {rect.left, rect.right, middle.x()}, {rect.left}),
                           Shift(false, {rect.top, rect.bottom, middle.y()}, {rect.top}));
}

Rect Snapping::MovedToObjects(const Rect &rect) const
{
    if (!m_view.GetBoard().DefaultAttributes().snapToObjects)
        return rect;
    QList<int> xs, ys;
    for (const CDrawObj *object : m_view.GetDocument()->GetObjects()) {
        // Members of groups are left out, and so is the selection, whose own edges would otherwise
        // be the nearest.
        if (!object->IsShown() || object->IsGrouped() || m_view.IsSelected(object))
            continue;
        const Rect r = object->GetDisplayRect().normalized();
        xs << r.left << r.right << r.center().x();
        ys << r.top << r.bottom << r.center().y();
    }
    const QPoint middle = rect.center();
    // An axis on which nothing is within reach stays where it is.
    return rect.translated(nearest(xs, {rect.left, rect.right, middle.x()}, m_reach).value_or(0),
                           nearest(ys, {rect.top, rect.bottom, middle.y()}, m_reach).value_or(0));
}
