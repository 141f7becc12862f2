/*
 * Keeps the line that joins a frame to its start point, the anchor: it routes it, paints it,
 * exchanges it with the property pages and lets it be dragged. The stored shape and anchor are the
 * state; GetLeaderLine works out the actual points from them on demand, and drawing, bounds and
 * handles start from its result. Changes of shape go through SetLeaderShape, which keeps the
 * values in range. When a frame moves, its line is fitted anew only if it was still as fitted or
 * would begin to run across the frame.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

#include <QRandomGenerator>
#include <QtMath>

// The leader line of a frame: its attributes, its drawing and its handles.

namespace {

// Stands for an upright line, whose tangent has no usable value. It is also the largest slope that
// SetLeaderShape stores.
constexpr double notLeaning = 100;

double slopeOf(double degrees)
{
    // 45 degrees give a slope of 1. From 90 on the fixed value is taken, so that the tangent is
    // not asked for there.
    return degrees >= 90 ? notLeaning : std::tan(qDegreesToRadians(degrees));
}

// What PaintOutline needs for a line with the frame's heads.
ObjectStyle leaderStyle(const ObjectStyle &frame, const CImageBalloon::LeaderData &leader)
{
    ObjectStyle style = frame;
    style.lineOn = true;
    style.lineWidth = leader.width;
    style.pen.SetDash(leader.penStyle & 0xF);
    style.pen.color = leader.color;
    style.transparency = 0;
    // Without its marker the line has no heads at either end.
    if (!leader.anchorMarkerShown)
        style.startEnd.kind = style.endEnd.kind = 0;
    return style;
}

} // namespace

bool CImageGuideBox::HasAnchor() const
{
    const QPoint at = GetAnchor();
    // Both values mean "none", so neither can serve as a real start.
    return !at.isNull() && at != QPoint(-1, -1); // what frames hold that never had one
}

void CImageGuideBox::SetAnchor(QPoint at)
{
    if (m_leader.points.isEmpty())
        m_leader.points.resize(5); // as boards hold them
    m_leader.points[0] = at;
    // The side goes into the shape first, because the shape is then handed to FitLeader.
    m_leader.shape.side = SideTowards(GetPositionRef(), at);
    SetLeaderShape(FitLeader(GetLineBox(), at, GetLeaderShape()));
    SetLeaderShown(true);
}

// A line that nobody has shaped suits its new start, too.
void CImageGuideBox::SetAnchorPoint(QPoint at)
{
    const Rect frame = GetLineBox();
    const LeaderShape shape = GetLeaderShape();
    // This must be asked before the start changes: the line is compared with what FitLeader gives
    // for the old start. If they are equal, nobody has shaped it.
    const bool suited = HasAnchor() && shape == FitLeader(frame, GetAnchor(), shape);
    if (m_leader.points.isEmpty())
        m_leader.points.resize(5);
    m_leader.points[0] = at;
    // Such a frame has no box of its own, only an empty rectangle at its mark, which has to go
    // along.
    if (IsMarkOnlyFrame())
        SetPosition(Rect(at, QSize(0, 0)));
    if (suited)
        SetLeaderShape(FitLeader(frame, at, shape));
}

void CImageGuideBox::Hide(bool keepAnchor)
{
    SetShown(false);
    // SetShown leaves this flag alone when it hides, so it alone decides whether something stays
    // on the plan.
    m_leader.anchorMarkerShown = keepAnchor;
}

void CImageGuideBox::SetShown(bool on)
{
    // Brings back the start that Hide(false) took away. IsShown has to be asked before the base
    // class changes it.
    if (on && !IsShown() && m_leader.shown)
        m_leader.anchorMarkerShown = true;
    CImageBalloon::SetShown(on);
}

bool CImageGuideBox::LeavesMark() const
{
    // Frames that belong to a set leave nothing behind.
    return !IsShown() && m_leader.anchorMarkerShown && HasAnchor() && !FindSetOf(this);
}

// Hidden, it is where its mark or start point stayed.
int CImageGuideBox::HitTest(QPoint at, const EditHost *view, bool selected) const
{
    // For a selected object the answer is the number of the handle that was hit, otherwise 1 for a
    // hit anywhere. A mark whose handle is not shown does not count while selected, and the frame
    // itself is tested instead.
    if (!LeavesMark()) {
        const int mark = CanBeHit() ? MarkAt(at) : -1;
        if (mark < 0 || (selected && !IsHandleShown(GetHandleOfMark(mark))))
            return CImageBalloon::HitTest(at, view, selected);
        return selected ? GetHandleOfMark(mark) : 1;
    }
    constexpr double point = 20; // board units around it
    if (HasMark())
        return !selected && MarkAt(at) >= 0;
    // The empty rectangle at the start grows to a square of 40 by 40. While selected there is no
    // hit, as the answer would have to be a handle.
    return !selected && QRectF(GetAnchor(), QSizeF()).adjusted(-point, -point, point, point).contains(at);
}

int CImageGuideBox::GetContextMenuIndex() const
{
    // Chosen marks come first: their menu is wanted even if the frame holds a picture.
    if (IsShown() && ShowsMarks() && GetMarkSelected(-1))
        return ObjMenu::EquipmentMark;
    return !IsShown() ? ObjMenu::HiddenFrame : IsLoaded() ? ObjMenu::Frame : ObjMenu::EmptyFrame;
}

void CImageGuideBox::SetLeaderShape(LeaderShape shape)
{
    // With two bends, a position below 2 would put one of them practically at an end of the line.
    // Both then return to the middle: {1, 80} becomes {50, 50}.
    if (shape.kind == 2 && *std::ranges::min_element(shape.position) < 2)
        shape.position = {50, 50};
    shape.kind = std::clamp(shape.kind, 0, 2);
    shape.slope = std::min(shape.slope, notLeaning);
    // The angle is kept in degrees beside the slope: 1 gives 45. The upper limit is written as 90
    // outright, since the arc tangent of 100 is only about 89.4.
    m_frame.leaderAngle = shape.slope == notLeaning ? 90 : qRadiansToDegrees(std::atan(shape.slope));
    m_leader.shape = shape;
}

void CImageGuideBox::ApplyFrameProfile(const FrameDefaults &defaults)
{
    const LeaderDefaults &leader = defaults.leader;
    SetStyle(defaults.style);
    m_leader.shown = m_leader.anchorMarkerShown = leader.on;
    m_leader.anchorLocked = leader.startFixed;
    m_leader.penStyle = qint32(leader.pen.style);
    m_leader.color = leader.pen.color;
    m_leader.width = leader.width;
    // A kind outside 0 to 2, such as 3, has one of the three drawn at random for each frame the
    // profile is applied to.
    const bool known = leader.kind >= 0 && leader.kind <= 2;
    SetLeaderShape({.kind = known ? leader.kind : QRandomGenerator::global()->bounded(3),
                    .attachment = leader.attachment,
                    .slope = slopeOf(leader.angle),
                    .cornerRadius = leader.cornerRadius,
                    .gap = leader.gap});
}

std::optional<LeaderLine> CImageGuideBox::GetLeaderLine() const
{
    // Callers must expect nothing here: the line may be switched off, have no start, belong to a
    // frame that is only a mark, or to one in a set.
    if (!m_leader.shown || !HasAnchor() || IsMarkOnlyFrame() || FindSetOf(this))
        return std::nullopt;
    const LeaderShape shape = GetLeaderShape();
    // Beside its mark the frame has a line fitted for that place alone. The stored shape stays as
    // it is.
    if (const std::optional<Rect> place = GetPlaceBesideMark())
        return RouteLeader(*place, GetAnchor(), FitLeader(*place, GetAnchor(), shape));
    LeaderLine line = RouteLeader(GetLineBox(), GetAnchor(), shape);
    // The line may have to end elsewhere than at the box. Its attachment first takes over only the
    // coordinate across the way, so the bends are worked out for the distance to the box, and then
    // it goes to the real end.
    if (const QPoint end = GetLeaderEnd(line); end != line.attachment) {
        const bool upright = line.side == Side::Top || line.side == Side::Bottom;
        upright ? line.attachment.setX(end.x()) : line.attachment.setY(end.y());
        // A negative product means that box and end lie in opposite directions from the start.
        // With the start at (0, 0), the attachment at (30, -50) and the end at (30, 80) it is 900
        // - 4000, so the bends are worked out for the end itself.
        if (QPoint::dotProduct(line.attachment - line.anchor, end - line.anchor) < 0) // on the other side of the mark
            line.attachment = end;
        BendLeader(line, shape); // where it would if it ended at the box
        line.attachment = end;
        return line;
    }
    if (line.side != Side::Top && line.side != Side::Bottom)
        return line;
    // It begins above or below the captions that lie in its way.
    const Rect frame = GetPositionRef().normalized(), all = GetRectWithCaptions();
    if (all.top == frame.top && all.bottom == frame.bottom)
        return line;
    // Only top and bottom are widened to the captions. Left and right stay those of the frame, so
    // that wide captions do not shift the end sideways.
    return RouteLeader({frame.left, all.top, frame.right, all.bottom}, GetAnchor(), shape);
}

void CImageGuideBox::EnsureLeaderLength()
{
    const std::optional<LeaderLine> line = GetLeaderLine();
    if (!line)
        return;
    constexpr int least = 40;
    // The direction from the start to the frame. A line that reaches the left side comes from the
    // left, so the frame can only give way to the right.
    const QPoint away = line->side == Side::Left    ? QPoint(1, 0)
                        : line->side == Side::Right ? QPoint(-1, 0)
                        : line->side == Side::Top   ? QPoint(0, 1)
                                                    : QPoint(0, -1);
    // With the start at x = 100 and a left edge at 125, 15 are missing and the frame goes right by
    // 15. If the edge is at 90, the product is -10 and it goes by 50.
    if (const int missing = least - QPoint::dotProduct(line->attachment - line->anchor, away); missing > 0)
        Offset(away.x() * missing, away.y() * missing);
}

// ---- Properties

int CImageGuideBox::GetPageMask() const
{
    // Only an empty frame offers a fill, and pages for marks take the place of those for arrows
    // and shadow on equipment.
    const int frame = ObjPage::Line | ObjPage::Size | ObjPage::Leader | (IsLoaded() ? 0 : ObjPage::Fill);
    return frame | (IsEquipmentFrame() ? ObjPage::Mark | ObjPage::MarkColor : ObjPage::Arrows | ObjPage::Shadow);
}

void CImageGuideBox::GetLeaderFields(PROPINFO &info) const
{
    const LeaderShape &shape = m_leader.shape;
    info.parts |= PROPINFO::Leader;
    // A line without a start is reported as off, even if it is switched on. An upright one is
    // reported as 90 degrees, others between 1 and 90.
    info.leader = {.on = m_leader.shown && HasAnchor(),
                   .startFixed = m_leader.anchorLocked,
                   .color = fromColorRef(m_leader.color),
                   .width = m_leader.width,
                   .gap = shape.gap,
                   .cornerRadius = shape.cornerRadius,
                   .angle = shape.slope >= notLeaning ? 90 : std::clamp(m_frame.leaderAngle, 1.0, 90.0),
                   .pen = PropFields::Pen::Of({.style = quint32(m_leader.penStyle)}),
                   .kind = shape.kind,
                   .position = shape.attachment};
}

void CImageGuideBox::SetLeaderFields(const PROPINFO &info)
{
    // Fields without a value leave what the frame has, so that several frames can be changed
    // together without becoming alike in the rest.
    const PROPINFO::LeaderFields &fields = info.leader;
    if (fields.on && *fields.on != m_leader.shown)
        SetLeaderShown(*fields.on);
    m_leader.anchorLocked = fields.startFixed.value_or(m_leader.anchorLocked);
    if (fields.color)
        m_leader.color = toColorRef(*fields.color);
    m_leader.width = fields.width.value_or(m_leader.width);
    // The pen is built only to let the style be merged. Colour and width of the line have fields
    // of their own.
    LogPen pen{.style = quint32(m_leader.penStyle)};
    fields.pen.ApplyTo(pen);
    m_leader.penStyle = qint32(pen.style);
    LeaderShape shape = GetLeaderShape();
    shape.kind = fields.kind.value_or(shape.kind);
    shape.attachment = fields.position.value_or(shape.attachment);
    shape.cornerRadius = fields.cornerRadius.value_or(shape.cornerRadius);
    shape.gap = fields.gap.value_or(shape.gap);
    if (fields.angle)
        shape.slope = slopeOf(*fields.angle);
    // Must come before SetLeaderShape, which overwrites the stored attachment. An end put
    // elsewhere counts as work by hand, just as if it had been dragged.
    if (shape.attachment != m_leader.shape.attachment) {
        SetPlacedAutomatically(false);
        m_frame.isLineBent = true;
    }
    SetLeaderShape(shape);
}

void CImageGuideBox::GetPropData(PROPINFO &info) const
{
    CImageBalloon::GetPropData(info);
    GetLeaderFields(info);
    GetMarkFields(info);
}

void CImageGuideBox::SetPropData(const PROPINFO &info)
{
    const Rect before = GetPositionRef();
    CImageBalloon::SetPropData(info);
    // A new position from the page counts as placing by hand, but one that comes back unchanged
    // does not.
    if (GetPositionRef() != before)
        SetPlacedAutomatically(false);
    SetLeaderFields(info);
    SetMarkFields(info);
}

// ---- Drawing

void CImageGuideBox::DrawLeader(DrawContext &context) const
{
    std::optional<LeaderLine> line = GetLeaderLine();
    if (!line || !IsShown())
        return;
    ObjectStyle style = leaderStyle(m_style, m_leader);
    if (HasMark())
        style.startEnd.kind = style.endEnd.kind = LineEnd::None; // the mark stands there
    // This mark gets a line that begins at its outline instead of its centre, on the way to the
    // next point.
    if (HasMark() && m_frame.equipment.markNumber == EquipMark::openSpots)
        line->anchor = LeaveMark(line->GetPoints()[1]);
    QPainterPath path = line->ToPath(m_leader.shape.cornerRadius);
    if (const CDrawDoc *page = GetDocument()) {
        constexpr double radius = 10; // 0.1 mm
        // The crossings of a page are worked out once and shared through the context by all frames
        // drawn with it. Another page needs new ones.
        if (!context.crossings || context.crossings->GetPage() != page)
            context.crossings = std::make_shared<const LineCrossManager>(*page);
        path = MarkCrossings(path, context.crossings->GetCrossings(*this), CrossingStyle::Gap, radius);
    }
    // A little white around it, so that it can be followed across a drawing.
    constexpr double white = 0.65, around = 8.5;
    // Has to be painted before the line. The stroke is 8.5 units wider than the line, so 4.25 show
    // on each side.
    context.painter.strokePath(path, QPen(QColor::fromRgbF(1, 1, 1, white), m_leader.width * UnitsPerPoint + around,
                                          Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin));
    PaintOutline(context, {style, path, GetPositionRef(), {}, true});
}

// What stays of a hidden frame.
void CImageGuideBox::DrawAnchor(DrawContext &context) const
{
    if (HasMark())
        return DrawMarks(context);
    const ObjectStyle style = leaderStyle(m_style, m_leader);
    // The dot is as large as the line's head would reach, but its radius is never less than the
    // line width, so a line without heads leaves one, too.
    const double half = std::max(style.lineWidth * UnitsPerPoint, LineEndExtent(style));
    QPainterPath point;
    point.addEllipse(GetAnchor(), half, half);
    context.painter.fillPath(point, fromColorRef(m_leader.color));
}

void CImageGuideBox::Draw(DrawContext &context) const
{
    if (IsMarkOnlyFrame())
        return DrawMarks(context);
    if (!IsShown()) {
        if (LeavesMark())
            DrawAnchor(context);
        return;
    }
    // The order decides what covers what: the line lies over the frame, and the marks lie over the
    // end of the line.
    CImageBalloon::Draw(context);
    DrawLeader(context);
    DrawMarks(context);
}

Rect CImageGuideBox::GetLeaderBounds(const EditHost *view) const
{
    const std::optional<LeaderLine> line = GetLeaderLine();
    if (!line)
        return {};
    const ObjectStyle style = leaderStyle(m_style, m_leader);
    // Half the line or its head, whichever reaches further, with 1 for rounding. With a view, 5
    // pixels are added on every side, whatever the zoom.
    const double reach = std::max(style.lineWidth * UnitsPerPoint / 2, LineEndExtent(style)) + 1 +
                         (view ? 5 * view->UnitsPerPixel() : 0);
    // Corners are taken without rounding, as a rounded path lies within the sharp one.
    return Rect::around(line->ToPath(0).boundingRect().adjusted(-reach, -reach, reach, reach));
}

Rect CImageGuideBox::GetBoundRect(const EditHost *view) const
{
    const Rect bounds = CImageBalloon::GetBoundRect(view) | GetLeaderBounds(view);
    return HasMark() ? bounds | Rect::around(GetMarkBounds()) : bounds;
}

Abilities CImageGuideBox::GetAbilities() const
{
    Abilities abilities = CImageBalloon::GetAbilities();
    // A frame tied to a start by its line cannot be turned.
    if (m_leader.shown && HasAnchor())
        abilities.setFlag(Ability::Rotate, false);
    return abilities;
}

// ---- Place

static bool isSameGround(const PlanGround &a, const PlanGround &b)
{
    // Each outline, grown by 2, must contain the other, so the edges may differ a little either
    // way. An edge at 1000 matches one at 1001 but not one at 1003.
    constexpr int rounded = 2;
    return a.paper == b.paper && a.corner == b.corner && a.outline.grown(rounded).contains(b.outline) &&
           b.outline.grown(rounded).contains(a.outline);
}

std::optional<CImageGuideBox::Stand> CImageGuideBox::FindStand(const PlanGround &plan) const
{
    const auto stand = std::ranges::find_if(m_stands, [&](const Stand &s) { return isSameGround(s.plan, plan); });
    return stand == m_stands.end() ? std::nullopt : std::optional(*stand);
}

void CImageGuideBox::NoteStand(const PlanGround &plan)
{
    // What was noted holds only while the frame stands where it was left. Once it has moved
    // otherwise, all of it is dropped.
    if (m_stood != GetPositionRef())
        m_stands.clear();
    // Removing an equal ground first leaves one entry for each, with the latest places.
    m_stands.removeIf([&](const Stand &stand) { return isSameGround(stand.plan, plan); });
    Stand &stand = m_stands.emplace_back(plan, QHash<quint16, QRectF>(), GetLeaderShape(), IsPlacedAutomatically());
    for (const CDrawObj *picture : GetPictures())
        stand.pictures.insert(picture->GetId(), picture->GetExactPlace());
    KeepStand();
}

void CImageGuideBox::LeadLine(const LeaderShape &shape)
{
    SetLeaderShape(shape);
    // The reverse of what dragging does: this shape is not the user's, so the line does not count
    // as bent by hand.
    m_frame.isLineBent = false;
}

// Whether the point lies strictly outside the frame on that side. With a left edge at 500, x = 499
// does and x = 500 does not.
static bool isBefore(const Rect &frame, Side side, QPoint at)
{
    return side == Side::Left    ? at.x() < frame.left
           : side == Side::Right ? at.x() > frame.right
           : side == Side::Top   ? at.y() < frame.top
                                 : at.y() > frame.bottom;
}

void CImageGuideBox::KeepLeaderOutside()
{
    if (HasMark()) // those of the products in a set have moved without it
        MoveMark(0, GetMarkPosition(0));
    const Rect place = GetLineBox();
    // A line that still comes from outside keeps its shape, even an odd one.
    if (const LeaderShape shape = GetLeaderShape(); HasAnchor() && !isBefore(place, shape.side, GetAnchor()))
        SetLeaderShape(FitLeader(place, GetAnchor(), shape));
}

// A line that nobody has shaped suits the frame at its new place, too. None begins to run across its own frame.
void CImageGuideBox::MoveLeaderEnd(const Rect &from, const Rect &to)
{
    const LeaderShape shape = GetLeaderShape();
    // Two cases lead to a new fit. Either the line was as fitted at the old place, or its start
    // was in front of the frame and no longer is: with a start at x = 300 on the left side, a left
    // edge that goes from 500 to 200 passes it.
    if (!FindSetOf(this) && HasAnchor() && !from.isEmpty() &&
        (shape == FitLeader(LineBoxAt(from), GetAnchor(), shape) ||
         (isBefore(from, shape.side, GetAnchor()) && !isBefore(to, shape.side, GetAnchor()))))
        SetLeaderShape(FitLeader(LineBoxAt(to), GetAnchor(), shape));
}

// In a group the anchor goes along, unless it is a mark or lies on a plan. Else the frame may be put anywhere.
void CImageGuideBox::MoveTo(const Rect &position, EditHost *view)
{
    if (IsMarkOnlyFrame()) {
        // Once for the old place and once for the new, as the bounds change in between.
        Invalidate(view);
        SetAnchorPoint(position.center());
        Invalidate(view);
        return SetDocModified();
    }
    const Rect from = GetPositionRef().normalized(), to = position.normalized();
    // Has to come before the start itself is moved, because it compares the line with the fit for
    // the old one.
    MoveLeaderEnd(from, to);
    if (IsGrouped() && !HasMark() && HasAnchor() && !FindPlan() && !from.isEmpty()) {
        const QPoint away = GetAnchor() - from.center();
        // The distance from the centre scales with the frame: 300 to the left at a width of 600
        // become 200 at 400. The product is formed in 64 bits so that it cannot overflow.
        m_leader.points[0] = to.center() + QPoint(int(qint64(away.x()) * to.width() / from.width()),
                                                  int(qint64(away.y()) * to.height() / from.height()));
    }
    // Moves without a view, such as those made by other code, leave the frame marked as placed
    // automatically.
    if (view && position != GetPositionRef())
        SetPlacedAutomatically(false);
    CImageBalloon::MoveTo(position, view);
}

void CImageGuideBox::ScaleBy(double factor)
{
    // The points are scaled from a copy and put back afterwards, so nothing the base class does to
    // them can count twice. Fractions are cut off: 15 by 0.5 gives 7.
    QList<QPoint> points = m_leader.points;
    for (QPoint &point : points)
        point = {int(point.x() * factor), int(point.y() * factor)};
    CImageBalloon::ScaleBy(factor);
    m_leader.points = points;
    m_leader.shape.gap *= factor;
}

// ---- Handles: the anchor, the end at the frame, then the bends

int CImageGuideBox::GetHandleCount() const
{
    if (IsGrouped())
        return CImageBalloon::GetHandleCount();
    if (GetMarkCount() > 1)
        return FirstMarkHandle + GetMarkCount() - 2;
    const std::optional<LeaderLine> line = GetLeaderLine();
    // A line adds its start, its end and its bends. Marks without a line add only the start.
    return CImageBalloon::GetHandleCount() + (line ? 2 + int(line->bends.size()) : ShowsMarks() ? 1 : 0);
}

bool CImageGuideBox::IsLeaderHandle(int handle) const
{
    // The start counts as a handle of the line only if no mark stands there.
    return handle >= FirstLeaderHandle && !IsShadowHandle(handle) && GetLeaderLine() &&
           !(HasMark() && GetMarkOfHandle(handle) >= 0);
}

void CImageGuideBox::ChangeLeaderKind()
{
    LeaderShape shape = GetLeaderShape();
    // Goes round from 0 to 1 to 2 and back to 0, which is also the number of bends.
    shape.kind = (shape.kind + 1) % 3;
    shape.slope = notLeaning;
    // Bends close to an end would be hard to tell apart from it, so {5, 60} becomes {50, 50}.
    if (constexpr double least = 10; std::min(shape.position[0], shape.position[1]) < least)
        shape.position = {50, 50};
    Invalidate();
    SetLeaderShape(shape);
    Invalidate();
    SetDocModified();
}

int CImageGuideBox::GetLastHandle() const
{
    return std::max(CImageBalloon::GetLastHandle(), GetHandleCount());
}

bool CImageGuideBox::IsHandleShown(int handle) const
{
    // The first mark, number 0, shares its handle with the start of the line and is dealt with
    // below.
    if (const int mark = GetMarkOfHandle(handle); mark > 0)
        return ShowsMarks();
    if (handle < FirstLeaderHandle || IsShadowHandle(handle))
        return IsShown() && !IsMarkOnlyFrame() &&
               (!GetMarkSelected(-1) || GetMarkCount() == 1); // work on marks leaves the frame alone
    const std::optional<LeaderLine> line = GetLeaderLine();
    // After the start come the end and the bends: a line with two bends shows FirstLeaderHandle up
    // to FirstLeaderHandle + 3.
    return handle == FirstLeaderHandle ? line || ShowsMarks()
                                       : line && handle <= FirstLeaderHandle + 1 + int(line->bends.size());
}

QPoint CImageGuideBox::GetHandle(int handle) const
{
    if (handle < FirstLeaderHandle || IsShadowHandle(handle))
        return CImageBalloon::GetHandle(handle);
    if (const int mark = GetMarkOfHandle(handle); mark >= 0)
        return GetMarkPosition(mark);
    const std::optional<LeaderLine> line = GetLeaderLine();
    if (!line)
        return CImageBalloon::GetHandle(handle);
    // Never 0 here, as the handle of the start has been answered as mark 0, even for a frame
    // without a mark.
    const int n = handle - FirstLeaderHandle;
    return n == 1 ? line->attachment : line->bends.value(n - 2);
}

QColor CImageGuideBox::GetHandleColor(const EditHost &view, int handle) const
{
    const int mark = GetMarkOfHandle(handle);
    if (mark >= 0 && m_leader.anchorLocked)
        return Qt::red;
    return mark >= 0 && ShowsMarks() && IsMarkChosen(mark) ? EditHost::accentColor
                                                           : CImageBalloon::GetHandleColor(view, handle);
}

void CImageGuideBox::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (handle < FirstLeaderHandle || IsShadowHandle(handle)) {
        SetPlacedAutomatically(false);
        CImageBalloon::TrackHandle(handle, to, view);
        return;
    }
    // With several marks, or one without a line, a drag moves marks and not the line. All selected
    // ones go by the same distance.
    if (GetMarkOfHandle(handle) >= 0 && (GetMarkCount() > 1 || !GetLeaderLine())) {
        MoveSelectedMarks(to - GetHandle(handle));
        return;
    }
    Invalidate(view);
    // Points count from 1: the start, the end, then the bends from 3 on.
    MoveLeaderPoint(handle - FirstLeaderHandle + 1, to, view);
    Invalidate(view);
    SetDocModified();
}

void CImageGuideBox::MoveLeaderPoint(int n, QPoint to, EditHost *view)
{
    const std::optional<LeaderLine> line = GetLeaderLine();
    if (!line || (n == 1 && m_leader.anchorLocked))
        return;
    LeaderShape shape = GetLeaderShape();
    if (n == 1) {
        const bool snaps = view && view->Modifiers() & Qt::ShiftModifier;
        // With Shift the start snaps to steps of the angle, seen from where the line meets the
        // frame.
        SetAnchorPoint(snaps ? SnapPointToAngleStep(to, line->attachment) : to);
        return;
    }
    SetPlacedAutomatically(false); // a line that somebody has bent stays, and its frame with it
    m_frame.isLineBent = true;
    if (n == 2) {
        SetLeaderShape(AttachLeaderAt(GetLineBox(), line->anchor, shape, to));
        return;
    }
    if (view && view->LeansLines()) {
        // The line is first made upright and routed again, so that the slope is measured from
        // where the bend lies without any lean.
        shape.slope = notLeaning;
        SetLeaderShape(shape);
        shape.slope = CalcSlope(*GetLeaderLine(), n - 3, to);
        return SetLeaderShape(shape);
    }
    // The bend beside the frame takes it along, across the way. On the way, two bends stay level with each other.
    const bool upright = line->side == Side::Top || line->side == Side::Bottom;
    // The last bend is point 3 for one bend and point 4 for two. On a line from above or below it
    // moves the frame only sideways, otherwise only up or down.
    if (n == 2 + shape.kind) {
        const QPoint by = to - line->bends.last();
        MoveTo(GetPositionRef().translated(upright ? by.x() : 0, upright ? 0 : by.y()), view);
    }
    if (shape.kind == 2)
        shape.position.fill(CalcBendPosition(*line, to));
    SetLeaderShape(shape); // also when the move has fitted it anew
}
