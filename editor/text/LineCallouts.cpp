/*
 * Keeps a text box and its leader line together while either is dragged, resized, flipped or
 * scaled. The tip is stored, while the point at the box follows from the box, the gap and the
 * landing length and is copied into the second tail point. The shared base asks GetPlaceBesideTip
 * where the box may stand, moves it there and then calls FitTailToBox. The subclasses differ in
 * that place and in their leader points: one binds the tip to a line along an edge, one starts at
 * the side that faces the tip, and one adds a bend.
 */
#include "editor/text/LineCallouts.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlinePainter.h"

#include <array>

namespace {

const ArchiveClass<CDrawGuideBox3> registration1("CDrawGuideBox3");
const ArchiveClass<CDrawGuideBox4> registration2("CDrawGuideBox4");
const ArchiveClass<CDrawGuideBox5> registration3("CDrawGuideBox5");

constexpr int StartSize = 500;
constexpr int TailHandles = 9;

} // namespace

CLineCallout::CLineCallout(const Rect &position, CDrawDoc *document) : CDrawBalloon(position, document)
{
    // Only the top left corner of the position counts here, as the size is fixed. Both ends of the
    // line start in that corner, and TrackCreation then moves point 2 and with it the box.
    SetPosition(Rect(position.topLeft(), {StartSize, StartSize}));
    AddTailPoint(position.topLeft());
    AddTailPoint(position.topLeft());
}

// ---- Drawing

QPainterPath CLineCallout::GetLeaderPath() const
{
    QPainterPath path;
    // The callers take an empty path to mean that there is no line to draw or to measure.
    if (m_tailPoints.isEmpty())
        return path;
    const QList<QPoint> points = GetLeader();
    path.moveTo(points.first());
    for (const QPoint &point : points.sliced(1))
        path.lineTo(point);
    return GetTransform().map(path);
}

void CLineCallout::DrawCallout(DrawContext &context) const
{
    const QPainterPath leader = GetLeaderPath();
    // Both shadows are painted before both outlines, so no shadow falls on the other part. The
    // copy then loses its shadow, which leaves m_style as it is and keeps the outlines from
    // bringing a second one.
    ObjectStyle style = m_style;
    if (style.transparency < 100) {
        if (style.shadow.style == ShadowKind::Drop && !leader.isEmpty())
            DrawShadow(context, {style, leader, GetPositionRef(), GetTransform(), true});
        DrawShadow(context, GetOutlineLook());
    }
    style.shadow.style = ShadowKind::None;
    if (!leader.isEmpty())
        PaintOutline(context, {style, leader, GetPositionRef(), GetTransform(), true});
    PaintOutline(context, {style, GetOutline(), GetPositionRef(), GetTransform()});
}

Rect CLineCallout::GetBoundRect(const EditHost *view) const
{
    const Rect bounds = CDrawBalloon::GetBoundRect(view);
    const QPainterPath leader = GetLeaderPath();
    if (leader.isEmpty())
        return bounds;
    // Heads can be wider than the line itself, so the larger extent counts. For a view, 5 of its
    // pixels are added.
    const double reach = std::max(GetLineWidth() * UnitsPerPoint / 2, LineEndExtent(m_style)) + 1 +
                         (view ? 5 * view->UnitsPerPixel() : 0);
    QRectF area = leader.boundingRect().adjusted(-reach, -reach, reach, reach);
    if (m_style.shadow.style == ShadowKind::Drop)
        area |= area.translated(m_style.shadow.offsetX, m_style.shadow.offsetY);
    return bounds | Rect::around(area);
}

// ---- Box and line keep together

void CLineCallout::KeepAttachPoint()
{
    // The list counts from 0 and leader points count from 1, so index 1 holds point 2.
    if (m_tailPoints.size() > 1)
        m_tailPoints[1] = GetLeaderPoint(2);
}

void CLineCallout::MoveTo(const Rect &position, EditHost *view)
{
    CDrawBalloon::MoveTo(position, view);
    FitTailToBox();
}

void CLineCallout::SetRectTracked(const QRectF &position, EditHost *view)
{
    MoveBox(GetPlaceBesideTip(Rect::fromRectF(position)), view);
    FitTailToBox();
}

void CLineCallout::SetGap(double gap)
{
    CDrawBalloon::SetGap(gap);
    // The same tip with the new gap shifts the box. The call names the class, so that the override
    // which may choose another side isn't run.
    CLineCallout::AimAt(GetTip());
}

void CLineCallout::AimAt(QPoint tip)
{
    CDrawBalloon::AimAt(tip);
    // The tip has to be set by now, as the place is measured from it.
    MoveBox(GetPlaceBesideTip(GetPositionRef().normalized()), nullptr);
    FitTailToBox();
}

// ---- With a line along an edge

void CDrawGuideBox3::Serialize(CArchive &ar)
{
    CLineCallout::Serialize(ar);
    // Archives before version 500 hold no side. Reading one leaves m_side as it was, which is 8 in
    // a new object.
    if (ar.IsStoring() || ar.Version() >= 500)
        ar.Field<qint32>(m_side);
}

void CDrawGuideBox3::CopyAttributesTo(CDrawObj &target) const
{
    CLineCallout::CopyAttributesTo(target);
    if (auto *callout = dynamic_cast<CDrawGuideBox3 *>(&target))
        callout->m_side = m_side;
}

QPoint CDrawGuideBox3::GetLeaderPoint(int n) const
{
    if (n != 2 || m_tailPoints.size() < 2)
        return n == 1 ? GetTip() : QPoint();
    const Rect r = GetPositionRef().normalized();
    const int gap = int(m_gap), landing = CalcLandingLength();
    // Sides 1 and 4 lie above the box, 5 and 8 below it, 2 and 7 at its left, 3 and 6 at its
    // right. The landing length is measured from a corner. With a box from 0 to 500 both ways, a
    // gap of 20 and a landing of 100, side 1 gives (400, -20) and side 8 gives (400, 520).
    switch (m_side) {
    case 1:
        return {r.right - landing, r.top - gap};
    case 2:
        return {r.left - gap, r.bottom - landing};
    case 3:
        return {r.right + gap, r.bottom - landing};
    case 4:
        return {r.left + landing, r.top - gap};
    case 5:
        return {r.left + landing, r.bottom + gap};
    case 6:
        return {r.right + gap, r.top + landing};
    case 7:
        return {r.left - gap, r.top + landing};
    case 8:
        return {r.right - landing, r.bottom + gap};
    default:
        return {};
    }
}

Rect CDrawGuideBox3::GetPlaceBesideTip(const Rect &box) const
{
    const Rect r = box.normalized();
    if (m_tailPoints.isEmpty())
        return r;
    const QPoint tip = GetTip();
    const int gap = int(m_gap);
    // The reverse of GetLeaderPoint: the box moves only across the line, until the line runs
    // through the tip. On side 1, a tip at y 300 and a gap of 20 put the top at 320, and the line
    // is back at 300.
    switch (m_side) {
    case 1:
    case 4:
        return r.translated(0, tip.y() + gap - r.top);
    case 2:
    case 7:
        return r.translated(tip.x() + gap - r.left, 0);
    case 3:
    case 6:
        return r.translated(tip.x() - gap - r.right, 0);
    case 5:
    case 8:
        return r.translated(0, tip.y() - gap - r.bottom);
    default:
        return r;
    }
}

void CDrawGuideBox3::MoveTo(const Rect &position, EditHost *view)
{
    // A new side is chosen only when the tip stays behind; 0 keeps the present one. It must be set
    // before the move, since fitting the tail reads it.
    const int side = CarriesTail() || m_tailPoints.isEmpty() ? 0 : CalcSideCode(position, GetTip());
    if (side)
        m_side = side;
    CLineCallout::MoveTo(position, view);
}

bool CDrawGuideBox3::Flip(Mirror mirror, EditHost *view)
{
    // Vertical swaps above and below: 1 with 8, 2 with 7, 3 with 6, 4 with 5. The other mirror
    // swaps left and right: 1 with 4, 2 with 3, 5 with 8, 6 with 7.
    if (m_side >= 1 && m_side <= 8)
        m_side = mirror == Mirror::Vertical ? 9 - m_side : m_side < 5 ? 5 - m_side : 13 - m_side;
    return CLineCallout::Flip(mirror, view);
}

void CDrawGuideBox3::AimAt(QPoint tip)
{
    const QPoint attach = GetLeaderPoint(2);
    // A tip that only slides along the present line keeps its side.
    const bool onLine = RunsUpright() ? tip.x() == attach.x() : tip.y() == attach.y();
    if (const int side = onLine ? 0 : CalcSideCode(GetPositionRef(), tip))
        m_side = side;
    CLineCallout::AimAt(tip);
}

void CDrawGuideBox3::FitTailToBox()
{
    if (m_tailPoints.isEmpty())
        return;
    // Moving the tip to where it is already looks idle, but MoveTailPoint puts it back on the line
    // along the edge.
    MoveTailPoint(1, GetTip());
    KeepAttachPoint();
}

void CDrawGuideBox3::MoveTailPoint(int n, QPoint to)
{
    if (n == 1) {
        // One coordinate comes from the attach point, which keeps the line parallel to the edge.
        // On side 8 with that point at (400, 520), a drag to (100, 600) puts the tip at (100,
        // 520).
        const QPoint attach = GetLeaderPoint(2);
        CLineCallout::MoveTailPoint(1, RunsUpright() ? QPoint(attach.x(), to.y()) : QPoint(to.x(), attach.y()));
    } else if (n == 2) {
        m_tailFollows = false;
        // Here the target is the top left corner of the box, not the attach point.
        MoveTo(Rect(to, GetPositionRef().normalized().size()));
    }
}

// The edge along which the line runs stands still.
void CDrawGuideBox3::TrackHandle(int handle, QPoint to, EditHost *view)
{
    // What each of the eight handles does instead, by the edge that the line occupies.
    static constexpr std::array<int, 9> left{0, 2, 2, 3, 4, 5, 6, 6, 0}, right{0, 1, 2, 2, 0, 6, 6, 7, 8},
        top{0, 8, 0, 4, 4, 5, 6, 7, 8}, bottom{0, 1, 2, 3, 4, 4, 0, 8, 8};
    if (!m_creating && !m_tailPoints.isEmpty() && handle >= Handle::TopLeft && handle < TailHandles) {
        const auto &instead = m_side == 2 || m_side == 7   ? left
                              : m_side == 3 || m_side == 6 ? right
                              : m_side == 5 || m_side == 8 ? bottom
                                                           : top;
        // With the line at the left, for instance, the corner handle 1 acts as handle 2 and
        // changes the top alone, while handle 8 gives 0 and does nothing.
        handle = instead[size_t(handle)];
        if (!handle)
            return;
    }
    CLineCallout::TrackHandle(handle, to, view);
}

// ---- With a straight line

QPoint CDrawGuideBox4::GetAttachPoint(const Rect &box) const
{
    const int gap = int(m_gap), y = box.top + CalcLandingLength();
    // A tip exactly at the centre counts as lying to the right.
    return GetTip().x() < box.center().x() ? QPoint(box.left - gap, y) : QPoint(box.right + gap, y);
}

QPoint CDrawGuideBox4::GetLeaderPoint(int n) const
{
    if (n == 2 && !m_tailPoints.isEmpty())
        return GetAttachPoint(GetPositionRef().normalized());
    return n == 1 ? GetTip() : QPoint();
}

// The box never lies above or below the tip, where its line would cross it.
Rect CDrawGuideBox4::GetPlaceBesideTip(const Rect &box) const
{
    const Rect r = box.normalized();
    const int attach = GetAttachPoint(r).x(), tip = GetTip().x(), gap = int(m_gap);
    if (m_tailPoints.isEmpty() || tip == attach)
        return r;
    // The attach point keeps its place and the box goes to its far side. For a box from 0 to 500,
    // a gap of 20 and a tip at 100, the attach point is -20, so the right edge moves to -40 and
    // the line runs freely to the tip. A box that stands clear of the tip is shifted by 0.
    return r.translated(tip < attach ? attach + gap - r.left : attach - gap - r.right, 0);
}

// An edge that is dragged towards the tip stops before it.
void CDrawGuideBox4::SetRectTracked(const QRectF &position, EditHost *view)
{
    Rect r = Rect::fromRectF(position.normalized());
    const int tip = GetTip().x(), attach = GetLeaderPoint(2).x(), gap = int(m_gap);
    if (!m_tailPoints.isEmpty() && tip < attach)
        r.left = std::max(r.left, tip + gap);
    else if (!m_tailPoints.isEmpty() && tip > attach)
        r.right = std::min(r.right, tip - gap);
    MoveBox(r, view);
    FitTailToBox();
}

void CDrawGuideBox4::MoveTailPoint(int n, QPoint to)
{
    Rect box = GetPositionRef().normalized();
    if (n == 1)
        CLineCallout::MoveTailPoint(1, to);
    else if (n == 2)
        box = box.translated(to - GetAttachPoint(box));
    else
        return;
    MoveBox(GetPlaceBesideTip(box), nullptr);
    FitTailToBox();
}

// ---- With a bend

CDrawGuideBox5::CDrawGuideBox5(const Rect &position, CDrawDoc *document) : CDrawGuideBox4(position, document)
{
    // Not a place but a share: the bend starts half way.
    AddTailPoint({50, 0});
}

void CDrawGuideBox5::ConvertOldUnits(double dpi)
{
    // The base treats tail points as places. The percentage is no length, so it is put back
    // afterwards.
    const QPoint bend = m_tailPoints.value(2);
    CDrawGuideBox4::ConvertOldUnits(dpi);
    if (m_tailPoints.size() > 2)
        m_tailPoints[2] = bend;
}

void CDrawGuideBox5::ScaleBy(double factor)
{
    const QPoint bend = m_tailPoints.value(2);
    CDrawGuideBox4::ScaleBy(factor);
    if (m_tailPoints.size() > 2)
        m_tailPoints[2] = bend;
    KeepAttachPoint();
}

QPoint CDrawGuideBox5::GetLeaderPoint(int n) const
{
    if (n != 3)
        return CDrawGuideBox4::GetLeaderPoint(n);
    const QPoint tip = GetTip(), attach = GetLeaderPoint(2);
    // The way is counted from the box. With the attach point at x 100, the tip at 300 and 25
    // percent, the bend lies at x 150, level with the attach point.
    const double way = std::clamp(m_tailPoints.value(2, {50, 0}).x(), 0, 100) / 100.0;
    if (tip.x() == attach.x())
        return {attach.x(), attach.y() + int(way * (tip.y() - attach.y()))};
    return {attach.x() + int(way * (tip.x() - attach.x())), attach.y()};
}

void CDrawGuideBox5::MoveTailPoint(int n, QPoint to)
{
    if (n == 3)
        MoveBend(to);
    else
        CDrawGuideBox4::MoveTailPoint(n, to);
}

// The bend takes the box along: up and down, away from the tip, and to the other side when it is dragged past the tip.
void CDrawGuideBox5::MoveBend(QPoint to)
{
    if (m_tailPoints.size() < 3)
        return;
    const QPoint tip = GetTip();
    QPoint attach = GetLeaderPoint(2);
    double way = m_tailPoints[2].x() / 100.0;
    if (tip.x() == attach.x()) {
        const auto [least, most] = std::minmax(tip.y(), attach.y());
        if (least != most)
            way = double(std::clamp(to.y(), least, most) - attach.y()) / (tip.y() - attach.y());
    } else {
        const int side = tip.x() < attach.x() ? 1 : -1; // of the box, seen from the tip
        if ((to.x() - tip.x()) * side < 0) {
            // Past the tip the attach point is mirrored: with the tip at 100 it goes from 300 to
            // -100. The percentage stays.
            MoveTailPoint(2, {2 * tip.x() - attach.x(), to.y()});
        } else {
            const bool beyond = (to.x() - attach.x()) * side > 0;
            MoveTailPoint(2, {beyond ? to.x() : attach.x(), to.y()});
            // Read again, because the box has moved. With this point at 300, the tip at 100 and
            // the bend dragged to 250, the way is 50 / 200, stored as 25. Dragged beyond the box,
            // it becomes 0.
            attach = GetLeaderPoint(2);
            way = double(attach.x() - to.x()) / (attach.x() - tip.x());
        }
    }
    m_tailPoints[2] = {int(std::clamp(way, 0.0, 1.0) * 100), 0};
}
