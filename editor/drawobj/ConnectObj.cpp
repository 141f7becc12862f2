/*
 * Keeps and draws a connector: two ends and the bends between them, where an end may be joined to
 * a connection point of another object. New ends go through SetEnds: Route works out the bends,
 * then EndsChanged refreshes outline and bounds. TakePoints instead places all points as given,
 * without a new route. JoinObjects notes which object and point lie at each end, and FollowObjects
 * uses these notes to bring the ends along. Loading needs its order: Serialize clears
 * m_knowsObjects, LoadExtraData sets it and FixUpAfterLoad acts on it.
 */
#include "editor/drawobj/ConnectObj.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/Connections.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"

namespace {

const ArchiveClass<CConnectObj> registration("CConnectObj");

// After both were resized or turned, an end may be a little off its point.
bool isAt(QPoint end, QPoint point)
{
    // The distance is the sum over both axes: an end off by (2, 1) counts as there, one off by (2,
    // 2) does not.
    return (end - point).manhattanLength() <= 3;
}

QPoint swapped(QPoint p)
{
    return {p.y(), p.x()};
}

// Level and upright lines from one end to the other, which leave both objects straight away from them.
QList<QPoint> MakeHook(QPoint from, QPoint first, QPoint to, QPoint last, double fraction)
{
    constexpr int clear = 50; // from an object
    // An upright start is solved as a level one with x and y exchanged, and the bends are
    // exchanged back. This goes one call deep, as the swapped direction has an x.
    if (first.x() == 0) {
        QList<QPoint> bends = MakeHook(swapped(from), swapped(first), swapped(to), swapped(last), fraction);
        std::ranges::transform(bends, bends.begin(), swapped);
        return bends;
    }
    const QPoint out = from + first * clear, in = to + last * clear;
    if (last.x() == 0) { // one bend, unless it would lie behind an end
        // From (0, 0) going right to (200, 100), which is left upwards, the single bend is (200,
        // 0). With the end at (-200, 100) that bend would lie behind the start, so both ends first
        // go 50 out: (50, 0), (50, 50), (-200, 50).
        if ((to.x() - from.x()) * first.x() >= 0 && (from.y() - to.y()) * last.y() >= 0)
            return {{to.x(), from.y()}};
        return {{out.x(), from.y()}, {out.x(), in.y()}, {to.x(), in.y()}};
    }
    if (first.x() == last.x()) { // around both
        const int x = first.x() > 0 ? std::max(out.x(), in.x()) : std::min(out.x(), in.x());
        return {{x, from.y()}, {x, to.y()}};
    }
    // The ends face each other, and the fraction places the upright piece: ends at x 0 and 100
    // with 0.5 give 50.
    if ((to.x() - from.x()) * first.x() >= 0) {
        const int x = from.x() + ToWhole(fraction * (to.x() - from.x()));
        return {{x, from.y()}, {x, to.y()}};
    }
    // The ends face away from each other: each goes 50 out, and the level piece between them runs
    // at half height. The fraction has no effect here.
    const int y = (from.y() + to.y()) / 2;
    return {{out.x(), from.y()}, {out.x(), y}, {in.x(), y}, {in.x(), to.y()}};
}

// Level and upright lines alone.
bool PassesThrough(const QList<QPoint> &line, const std::array<QRectF, 2> &objects)
{
    for (qsizetype i = 1; i < line.size(); ++i) {
        const QPoint a = line[i - 1], b = line[i];
        for (const QRectF &object : objects) {
            // The object is taken 1 smaller on each side, so a line that touches or follows its
            // edge does not count. An end without an object brings an empty rectangle at 0: a
            // level line would need a y above 1 and below -1 at once, so it is not hit, and
            // likewise an upright one.
            if (std::max(a.x(), b.x()) > object.left() + 1 && std::min(a.x(), b.x()) < object.right() - 1 &&
                std::max(a.y(), b.y()) > object.top() + 1 && std::min(a.y(), b.y()) < object.bottom() - 1)
                return true;
        }
    }
    return false;
}

// The shortest way from one end to the other that leaves both objects aside, with few bends. Nothing when there is
// none.
QList<QPoint> MakeWayAround(QPoint from, QPoint first, QPoint to, QPoint last, const std::array<QRectF, 2> &objects)
{
    QList<QPoint> best;
    int least = std::numeric_limits<int>::max();
    for (const int room : {50, 10}) { // little where the objects lie close together
        const QPoint out = from + first * room, in = to + last * room;
        QList<int> columns{out.x(), in.x()}, rows{out.y(), in.y()};
        for (const QRectF &object : objects) {
            columns << ToWhole(object.left()) - room << ToWhole(object.right()) + room;
            rows << ToWhole(object.top()) - room << ToWhole(object.bottom()) + room;
        }
        const auto consider = [&](const QList<QPoint> &way) {
            QList<QPoint> line;
            int length = 0;
            for (const QPoint point : way) {
                if (!line.isEmpty())
                    length += (point - line.last()).manhattanLength();
                const qsizetype n = line.size();
                // A point that carries on straight replaces the one before: (0, 0), (50, 0), (120,
                // 0) becomes (0, 0), (120, 0). The length is added up first and PassesThrough gets
                // the whole way, so a piece that doubles back still counts.
                if (n > 1 && ((line[n - 2].x() == line[n - 1].x() && line[n - 1].x() == point.x()) ||
                              (line[n - 2].y() == line[n - 1].y() && line[n - 1].y() == point.y())))
                    line.last() = point;
                else if (n == 0 || line.last() != point)
                    line += point;
            }
            // Each further bend weighs as much as a detour of room units.
            const int cost = length + int(line.size()) * room;
            if (cost < least && !PassesThrough(way, objects)) {
                least = cost;
                best = line.mid(1, line.size() - 2);
            }
        };
        for (const int x : columns) {
            for (const int y : rows) {
                consider({from, out, {x, out.y()}, {x, y}, {in.x(), y}, in, to});
                consider({from, out, {out.x(), y}, {x, y}, {x, in.y()}, in, to});
            }
        }
        if (!best.isEmpty())
            break;
    }
    return best;
}

} // namespace

CConnectObj::CConnectObj() : CConnectObj(Rect(), nullptr) {}

CConnectObj::CConnectObj(const Rect &position, CDrawDoc *document, Style style)
    : CDrawObj(position, document), m_connector(style), m_start{position.topLeft()}, m_end{position.bottomRight()}
{
    SetFillOn(false);
    // A Leader measures its fraction from the end and a Hook from the start, which m_axis tells
    // SetMidFraction.
    m_fraction = style == Style::Leader ? 0.2 : style == Style::Hook ? 0.5 : 0;
    m_axis = style == Style::Leader ? 1 : 0;
    Route();
}

void CConnectObj::Point::Serialize(CArchive &ar)
{
    SerializePlace(ar, at);
    ar.Field<qint32>(third);
}

void CConnectObj::Serialize(CArchive &ar)
{
    if (ar.IsLoading() && ar.Version() < 800)
        return; // such boards hold the name and nothing else
    // Stays false unless LoadExtraData finds the joined objects; FixUpAfterLoad then looks for
    // them by place.
    if (ar.IsLoading())
        m_knowsObjects = false;
    CDrawObj::Serialize(ar);
    ar.Field<qint32>(m_connector);
    m_start.Serialize(ar);
    m_end.Serialize(ar);
    ar.Length(m_middle, 12);
    for (Point &point : m_middle)
        point.Serialize(ar);
    ar.Field<double>(m_fraction).Field<double>(m_axis);
    for (quint8 &byte : m_rest)
        ar.Field<quint8>(byte);
    OutlineChanged();
}

void CConnectObj::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    QByteArray bytes;
    // Eight bytes: object id and point index of the start, then of the end, low byte first, so an
    // id of 258 is stored as 2, 1. An empty array stands for joins that are not known yet.
    for (const Joined &end : m_joined)
        for (const quint16 number : {end.object, end.point})
            bytes.append(char(number & 0xff)).append(char(number >> 8));
    list.SetSerializeData(StoredTag::JoinedObjects, m_knowsObjects ? bytes : QByteArray());
}

void CConnectObj::LoadExtraData(const CSerializeDataList &list)
{
    CDrawObj::LoadExtraData(list);
    const QByteArray *bytes = list.FindSerializeData(StoredTag::JoinedObjects);
    m_knowsObjects = bytes && bytes->size() == 8;
    for (int i = 0; m_knowsObjects && i < 2; ++i) {
        // The casts to quint8 keep a byte of 128 or more from turning negative where char is
        // signed and filling the upper bits.
        const auto number = [&](int at) { return quint16(quint8(bytes->at(at)) | quint8(bytes->at(at + 1)) << 8); };
        m_joined[size_t(i)] = {number(4 * i), number(4 * i + 2), {}};
    }
}

bool CConnectObj::FixUpAfterLoad()
{
    if (!m_knowsObjects)
        JoinObjects();
    // Notes where the joined points are now, so that FollowObjects does not take its first look
    // for a movement.
    for (Joined &end : m_joined)
        end.at = GetPoint(end).value_or(QPoint());
    return false;
}

void CConnectObj::RemapIds(const QHash<quint16, quint16> &newIds)
{
    CDrawObj::RemapIds(newIds);
    for (Joined &end : m_joined)
        end.object = newIds.value(end.object, end.object);
}

void CConnectObj::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    if (auto *connector = dynamic_cast<CConnectObj *>(&target)) {
        connector->m_connector = m_connector;
        connector->m_start = m_start;
        connector->m_end = m_end;
        connector->m_middle = m_middle;
        connector->m_joined = m_joined;
        connector->m_knowsObjects = m_knowsObjects;
        connector->m_fraction = m_fraction;
        connector->m_axis = m_axis;
        connector->m_rest = m_rest;
    }
}

Abilities CConnectObj::GetAbilities() const
{
    return Ability::LineWidth | Ability::Shadow | Ability::Transparency | Ability::Connect;
}

// Away from the object at an end; (0, 0) where there is none.
QPoint CConnectObj::GetWayOut(QPoint end, QRectF &object) const
{
    const ConnectionPoint point = GetDocument() ? FindConnectionPoint(*GetDocument(), end, this) : ConnectionPoint();
    // Only an exact hit counts, without the tolerance of isAt. Otherwise object is left alone, so
    // Route keeps an empty rectangle for that end.
    if (!point.object || point.at != end)
        return {};
    object = point.object->GetOutlineBounds();
    const QPointF away = QPointF(end) - object.center();
    return std::abs(away.x()) > std::abs(away.y()) ? QPoint(away.x() < 0 ? -1 : 1, 0)
                                                   : QPoint(0, away.y() < 0 ? -1 : 1);
}

// The bends between the ends.
void CConnectObj::Route()
{
    const QPoint from = m_start.at, to = m_end.at, way = to - from;
    m_middle.clear();
    if (m_connector == Style::Leader)
        m_middle = {{{to.x() - ToWhole(m_fraction * way.x()), to.y()}}};
    if (m_connector != Style::Hook)
        return;
    std::array<QRectF, 2> objects;
    QPoint first = GetWayOut(from, objects[0]), last = GetWayOut(to, objects[1]);
    const QPoint usual = std::abs(way.y()) > std::abs(way.x()) ? QPoint(0, way.y() < 0 ? -1 : 1)
                                                               : QPoint(way.x() < 0 ? -1 : 1, 0);
    // An end without an object takes the opposite direction of the other. With both free, a hook
    // from (0, 0) to (300, 100) starts to the right and, at a fraction of 0.5, bends at (150, 0)
    // and (150, 100).
    if (first.isNull())
        first = last.isNull() ? usual : -last;
    if (last.isNull())
        last = -first;
    QList<QPoint> bends = MakeHook(from, first, to, last, m_fraction);
    // The way around takes no notice of m_fraction; the plain hook stays when none is found.
    if (PassesThrough(QList<QPoint>{from} + bends + QList<QPoint>{to}, objects))
        if (const QList<QPoint> around = MakeWayAround(from, first, to, last, objects); !around.isEmpty())
            bends = around;
    for (const QPoint &bend : bends)
        m_middle.push_back({bend});
}

void CConnectObj::EndsChanged()
{
    OutlineChanged();
    // This must be the version of the base: the one of this class goes through TakePoints, which
    // would call EndsChanged again without end.
    CDrawObj::SetPosition(Rect::fromRectF(BuildOutlinePath().GetBounds()));
}

void CConnectObj::SetEnds(QPoint start, QPoint end)
{
    m_start.at = start;
    m_end.at = end;
    // The bounds cover the bends, so Route has to come before EndsChanged.
    Route();
    EndsChanged();
}

void CConnectObj::JoinObjects()
{
    for (const size_t i : {0, 1}) {
        const QPoint end = i ? m_end.at : m_start.at;
        const ConnectionPoint point = GetDocument() ? FindConnectionPoint(*GetDocument(), end, this)
                                                    : ConnectionPoint();
        m_joined[i] = {};
        if (!point.object || !isAt(end, point.at))
            continue;
        // Objects remember which of their points are used. Without that, an end of a former version only lies there.
        QList<quint32> &used = point.object->GetConnectInfo().points;
        if (!m_knowsObjects && !used.contains(quint32(point.index)))
            continue;
        point.object->GetConnectInfo().AddUnique(quint32(point.index));
        m_joined[i] = {point.object->GetId(), quint16(point.index), point.at};
    }
    // From now on an end without an object counts as free, not as unknown.
    m_knowsObjects = true;
}

std::optional<QPoint> CConnectObj::GetPoint(const Joined &end) const
{
    const CDrawObj *object = GetDocument() ? GetDocument()->FindObject(end.object) : nullptr;
    const QList<QPoint> points = object ? object->GetConnectionPoints() : QList<QPoint>();
    return end.point < points.size() ? std::optional(points[end.point]) : std::nullopt;
}

void CConnectObj::FollowObjects()
{
    if (!m_knowsObjects)
        JoinObjects();
    const std::array points{GetPoint(m_joined[0]), GetPoint(m_joined[1])};
    const auto hasMoved = [&](size_t i) { return points[i] && *points[i] != m_joined[i].at; };
    const bool moved = hasMoved(0) || hasMoved(1);
    std::array ends{m_start.at, m_end.at};
    for (const size_t i : {0, 1}) {
        // A join ends when its object or point is gone. It also ends when no point has moved and
        // the end lies elsewhere, as after the connector itself was moved away. Once either point
        // has moved, both ends go to theirs.
        if (!points[i] || (!moved && !isAt(ends[i], *points[i]))) {
            m_joined[i] = {};
            continue;
        }
        m_joined[i].at = *points[i];
        // When the point goes from (100, 100) to (102, 100), an end at (100, 100) stays; when it
        // goes to (150, 100), the end follows.
        if (!isAt(ends[i], *points[i]))
            ends[i] = *points[i];
    }
    if (ends == std::array{m_start.at, m_end.at})
        return;
    Invalidate();
    SetEnds(ends[0], ends[1]);
    Invalidate();
}

void CConnectObj::SetPosition(const Rect &position)
{
    TakePoints(m_moved.Move(BuildOutlinePath(), GetPositionRef(), position));
}

// The line as a whole goes elsewhere: its bends stay what they are, whether the objects at its ends are there yet or
// not.
void CConnectObj::TakePoints(const CPathDiagram &line)
{
    // Needs the points in the order of BuildOutlinePath and just as many: with two bends, 0 is the
    // start, 1 and 2 are the bends and 3 is the end.
    m_start.at = ToPlace(line.GetPoint(0));
    for (size_t i = 0; i < m_middle.size(); ++i)
        m_middle[i].at = ToPlace(line.GetPoint(int(i) + 1));
    m_end.at = ToPlace(line.GetPoint(int(m_middle.size()) + 1));
    EndsChanged();
}

CPathDiagram CConnectObj::BuildOutlinePath() const
{
    std::vector<CPathDiagram::Point> points{{double(m_start.at.x()), double(m_start.at.y()), CPathDiagram::MoveTo}};
    for (const Point &point : m_middle)
        points.push_back({double(point.at.x()), double(point.at.y())});
    points.push_back({double(m_end.at.x()), double(m_end.at.y())});
    return CPathDiagram(std::move(points));
}

void CConnectObj::Draw(DrawContext &context) const
{
    if (IsShown())
        PaintOutline(context, GetOutlineLook());
}

bool CConnectObj::Intersects(const Rect &area) const
{
    return OutlineMeets(GetOutline(), area.normalized().toRectF(), false,
                        std::max(GetLineWidth() * UnitsPerPoint, 1.0));
}

QPoint CConnectObj::GetHandle(int handle) const
{
    if (handle == 1)
        return m_start.at;
    if (handle == 2)
        return m_end.at;
    if (handle != 3 || m_middle.empty())
        return CDrawObj::GetHandle(handle);
    // With an odd count this is the middle bend, with an even one the point halfway between the
    // two inner bends.
    const size_t half = m_middle.size() / 2;
    return m_middle.size() % 2 ? m_middle[half].at : (m_middle[half - 1].at + m_middle[half].at) / 2;
}

void CConnectObj::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (IsShadowHandle(handle)) {
        DragShadowHandle(handle, to, view);
        return;
    }
    Invalidate(view);
    QPoint start = m_start.at, end = m_end.at;
    if (handle == 3) {
        SetMidFraction(to);
    } else {
        if (view && view->Modifiers() & Qt::ShiftModifier)
            to = SnapPointToAngleStep(to, handle == 1 ? end : start);
        (handle == 1 ? start : end) = GetDocument() ? SnapToConnectionPoint(*GetDocument(), to, *this) : to;
    }
    SetEnds(start, end);
    Invalidate(view);
    SetDocModified();
}

void CConnectObj::SetMidFraction(QPoint to)
{
    const bool upright = m_connector == Style::Hook && m_middle.size() == 2 && m_middle[0].at.y() == m_middle[1].at.y();
    const auto along = [&](QPoint p) { return upright ? p.y() : p.x(); };
    // With m_axis set, the fraction runs from the end to the start. For a Leader from x 0 to 100
    // dragged to 80 it is (80 - 100) / (0 - 100) = 0.2, and Route puts the bend back at 100 - 0.2
    // * 100 = 80. It is not limited: dragging beyond an end gives less than 0 or more than 1.
    const int first = along(m_axis != 0 ? m_end.at : m_start.at), second = along(m_axis != 0 ? m_start.at : m_end.at);
    m_fraction = first == second ? 0 : double(along(to) - first) / (second - first);
}

void CConnectObj::TrackFinished(int handle)
{
    CDrawObj::TrackFinished(handle);
    // JoinObjects marks points as used, so it waits for the end of the drag instead of marking
    // those passed on the way.
    if (handle == 1 || handle == 2)
        JoinObjects();
}

bool CConnectObj::TransformPoints(const QTransform &transform)
{
    CPathDiagram line = BuildOutlinePath();
    line.Transform(transform);
    // The bends are turned along, not routed: after a turn by 30 degrees the pieces are slanted
    // until Route runs again.
    TakePoints(line);
    return true;
}

// The shape gets the line as it runs now and the attributes of the base class; style, fraction and
// joins are not handed on.
std::unique_ptr<CDrawRect> CConnectObj::ConvertToShape(CDrawDoc *document) const
{
    auto shape = std::make_unique<CDrawRect>(GetPositionRef(), document);
    CDrawObj::CopyAttributesTo(*shape);
    shape->SetKind(ObjectKind::FreeOutline);
    shape->SetFreeOutline(BuildOutlinePath());
    return shape;
}
