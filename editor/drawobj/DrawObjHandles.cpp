/*
 * Finds what the pointer hits on an object, tells where its handles are, and turns the drag of a
 * handle into a new size, angle, slant or shadow. BeginTrack keeps the frame as it was,
 * TrackHandle works out each step from that start and not from the step before, so rounding does
 * not add up, and TrackFinished drops it. Handles 1 to 8 run clockwise round the frame from the
 * upper left corner. Resizing goes from a wanted size through GetPulled, which applies proportions
 * and decides what stays in place.
 */
#include "editor/drawobj/DrawObjPrivate.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredValues.h"

#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

constexpr double LeastSize = 10;      // a dragged edge stops there before the other one
constexpr double LargestSlant = 5.67; // 80 degrees

// Which edges a handle moves: -1 left or top, 1 right or bottom, 0 none.
constexpr QPoint directions[9] = {{}, {-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}};

// Direction (-1, -1) gives the corner at left and top, (0, 0) the middle. With a negative width,
// left is still the stored left edge.
QPointF pointOf(const QRectF &r, QPoint direction)
{
    return r.center() + QPointF(direction.x() * r.width() / 2, direction.y() * r.height() / 2);
}

Qt::KeyboardModifiers modifiersOf(const EditHost *view)
{
    return view ? view->Modifiers() : Qt::NoModifier;
}

// A side that a handle changes gets a whole length; it keeps its direction and a least length. Lines and folds may run
// backwards.
double grown(double side, double by, bool moves)
{
    constexpr double besideHandle = 0.75; // that lies in a whole place, the side perhaps not
    // A side of 100.4 pulled by 0.5 keeps its fraction; pulled by 3 it becomes 103.
    if (!moves || std::abs(by) < besideHandle)
        return side;
    const double now = std::round(side + by);
    // A side of 50 pulled by -45 stops at 10, and one of -50 pulled by 45 at -10, so no drag turns
    // an object over. A side of 0 counts as running forwards.
    return side < 0 ? std::min(now, -LeastSize) : std::max(now, LeastSize);
}

// The wanted size in the proportions that another one has within its rim. The side that changes more counts.
QSizeF inProportion(QSizeF before, QSizeF wanted, QSizeF rim)
{
    const QSizeF within = before - rim;
    // There are no proportions to keep for a flat inner size, and the divisions below would fail.
    if (within.width() == 0 || within.height() == 0)
        return wanted;
    // With 110 by 60 before, a rim of 10 by 10 and 210 by 70 wanted, the inner 100 by 50 would
    // grow by 2 and by 1.2. The 2 counts, which gives 210 by 110. The least factor keeps the
    // shorter inner side at 10.
    const double wide = (wanted.width() - rim.width()) / within.width(),
                 high = (wanted.height() - rim.height()) / within.height(),
                 least = LeastSize / std::min(std::abs(within.width()), std::abs(within.height()));
    return within * std::max(std::abs(wide - 1) > std::abs(high - 1) ? wide : high, least) + rim;
}

// The middle half of an object is there to move it by, however thin it is and however far its handles reach.
bool isToMoveBy(const CDrawObj &object, int handle, QPoint at)
{
    if (!Handle::IsOfFrame(handle) || !object.IsOnFrame(handle))
        return false;
    const QRectF box = object.GetPositionRef().normalized().toRectF();
    // The pointer is mapped back into the upright box, so the test also holds for turned and
    // slanted objects.
    const QPointF away = object.GetTransform().inverted().map(QPointF(at)) - box.center();
    const QPoint direction = directions[handle];
    // Only the axis that the handle moves is tested. In a box 100 high the top handle gives way
    // less than 25 from the middle, wherever the pointer is sideways.
    return (!direction.x() || std::abs(away.x()) < box.width() / 4) &&
           (!direction.y() || std::abs(away.y()) < box.height() / 4);
}

} // namespace

// ---- Hitting

int CDrawObj::HitTest(QPoint at, const EditHost *view, bool selected) const
{
    if (!m_canBeHit)
        return 0;
    // An object that is not selected answers just 1 or 0, for a hit on its outline; a selected one
    // answers with the number of the handle.
    if (!selected) {
        // Line width and pick margin are halved because the square grows by the margin to both
        // sides of the point.
        const double margin = view ? (GetLineWidth() * UnitsPerPoint + view->PickMargin()) / 2 : 5;
        return Intersects(Rect(at.x(), at.y(), at.x(), at.y()).grown(int(margin)));
    }
    if (const int shadow = ShadowHandleAt(at, view))
        return shadow;
    // Counts down, so where handles overlap the higher number wins. Handles above 8 cannot be hit
    // from handle level 2 on.
    for (int handle = GetHandleCount(); handle > 0; --handle)
        if ((handle <= 8 || !view || view->HandleLevel() < 2) && IsHandleShown(handle) &&
            GetHandleRect(handle, view).contains(at) && !isToMoveBy(*this, handle, at))
            return handle;
    return 0;
}

int CDrawObj::ShadowHandleAt(QPoint at, const EditHost *view) const
{
    const ShadowKind shadow = GetShadowStyle();
    const int handle = shadow == ShadowKind::Drop   ? int(Handle::DropShadow)
                       : shadow == ShadowKind::Cast ? int(Handle::CastShadow)
                                                    : 0;
    return handle && GetHandleRect(handle, view).contains(at) ? handle : 0;
}

bool CDrawObj::Intersects(const Rect &area) const
{
    return OutlineMeets(GetOutline(), area.normalized().toRectF(), true, 0);
}

bool CDrawObj::IsInRect(const Rect &area) const
{
    // Edges are compared one by one because QRectF::contains refuses a rectangle without width or
    // height, as the bounds of a level line can be. Touching edges count as inside.
    const QRectF bounds = GetOutlineBounds(), around = area.normalized().toRectF();
    return around.left() <= bounds.left() && around.top() <= bounds.top() && around.right() >= bounds.right() &&
           around.bottom() >= bounds.bottom();
}

// ---- Places of the handles

QPoint CDrawObj::GetHandle(int handle) const
{
    if (IsShadowHandle(handle)) {
        QRectF bounds = GetOutlineBounds();
        // An outline without an area gives no useful bounds, so the frame stands in.
        if (bounds.isEmpty())
            bounds = m_position.normalized().toRectF();
        const CShadowData &shadow = m_style.shadow;
        if (handle == Handle::DropShadow)
            return ToPlace(bounds.center()) + QPoint(shadow.offsetX, shadow.offsetY);
        // The height is a percentage of the bounds. With bounds 200 high, a height of 50 and an
        // angle of 45 degrees, the handle lies 100 right of the right edge and 100 above the
        // bottom.
        const double height = bounds.height() * shadow.height / 100;
        return ToPlace({bounds.right() + std::tan(qDegreesToRadians(shadow.angle)) * height, bounds.bottom() - height});
    }
    if (!Handle::IsOfFrame(handle))
        return {};
    const int x = directions[handle].x(), y = directions[handle].y();
    const Rect &r = m_position;
    const QPoint at(x < 0   ? r.left
                    : x > 0 ? r.right
                            : r.left + r.width() / 2,
                    y < 0   ? r.top
                    : y > 0 ? r.bottom
                            : r.top + r.height() / 2);
    // An upright frame keeps its whole numbers and does not pass through the transform and its
    // rounding.
    return m_angle == 0 && !IsSlanted() ? at : ToPlace(GetTransform().map(QPointF(at)));
}

Rect CDrawObj::GetHandleRect(int handle, const EditHost *view) const
{
    // Measured in pixels and converted to units, so a handle stays about as large on the screen
    // when the view is zoomed.
    const int half = qRound(4.5 * (view ? view->UnitsPerPixel() : 1));
    return Rect(GetHandle(handle), {1, 1}).grown(half);
}

QList<QPoint> CDrawObj::GetConnectionPoints() const
{
    if (!Can(Ability::OfferConnections) && m_connections.points.isEmpty()) // those that are there stay
        return {};
    // The qualified call takes the places on the frame, whatever a derived class makes of
    // GetHandle.
    const auto middle = [&](int handle) { return CDrawObj::GetHandle(handle); };
    return {middle(Handle::Top), middle(Handle::Right), middle(Handle::Bottom), middle(Handle::Left)};
}

Qt::CursorShape CDrawObj::GetHandleCursor(int handle) const
{
    if (!Handle::IsOfFrame(handle))
        return Qt::CrossCursor;
    if (m_dragMode == DragMode::Rotate && Handle::IsCorner(handle))
        return Qt::PointingHandCursor;
    static constexpr std::array shapes{Qt::SizeFDiagCursor, Qt::SizeVerCursor, Qt::SizeBDiagCursor, Qt::SizeHorCursor};
    // Each 45 degrees moves on by one shape: the top handle has the vertical cursor, and at 90
    // degrees 1 + 2 = 3 gives the horizontal one. The doubled remainder below keeps the index in
    // range for negative angles.
    const int turned = handle - 1 + int(std::lround(m_angle / 45)); // by eighths
    return shapes[size_t((turned % 4 + 4) % 4)];
}

// ---- Dragging

void CDrawObj::CycleDragMode()
{
    // Relies on the drag modes being numbered 0 to 2.
    m_dragMode = DragMode((int(m_dragMode) + 1) % 3);
}

// Pulling a side changes the proportions on purpose, so they are taken anew; -1 asks for the same.
// A corner leaves them, except that a ratio of 1.0 counts as not yet set. A flat object keeps its
// old ratio, which also avoids a division by zero.
void CDrawObj::UpdateAspectRatio(int handle)
{
    const bool always = handle == -1 || (Handle::IsOfFrame(handle) && !Handle::IsCorner(handle));
    if ((always || m_ratio == 1.0) && m_position.width() && m_position.height())
        m_ratio = double(m_position.width()) / m_position.height();
}

void CDrawObj::BeginTrack(int handle)
{
    UpdateAspectRatio(handle);
    m_trackStart = std::make_unique<const GroupFrame>(GetExactFrame());
}

void CDrawObj::TrackFinished(int handle)
{
    m_trackStart.reset();
    UpdateAspectRatio(handle);
}

GroupFrame CDrawObj::GetExactFrame() const
{
    return {GetExactPlace(), m_angle, m_slantX, m_slantY};
}

// Outside a drag the present frame is the start, so handles can also be moved in a single call
// without BeginTrack.
GroupFrame CDrawObj::GetTrackStart() const
{
    return m_trackStart ? *m_trackStart : GetExactFrame();
}

// Rotating works at the corners only and slanting at the sides only; in either mode the remaining
// frame handles still resize.
void CDrawObj::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (IsShadowHandle(handle))
        DragShadowHandle(handle, to, view);
    else if (m_dragMode == DragMode::Rotate && Handle::IsCorner(handle))
        RotateByHandle(handle, to, view);
    else if (m_dragMode == DragMode::Slant && Handle::IsOfFrame(handle) && !Handle::IsCorner(handle))
        SlantByHandle(handle, to, view);
    else
        MoveHandleTo(handle, to, view);
}

void CDrawObj::DragShadowHandle(int handle, QPoint to, EditHost *view)
{
    const QRectF bounds = GetOutlineBounds();
    CShadowData shadow = m_style.shadow;
    if (handle == Handle::DropShadow) {
        const QPoint offset = to - ToPlace(bounds.center());
        shadow.offsetX = offset.x();
        shadow.offsetY = offset.y();
    } else if (bounds.height() > 0) {
        const double height = bounds.bottom() - to.y();
        // The reverse of GetHandle. A pointer above the bottom edge gives a positive height, one
        // below it a negative height.
        shadow.height = height * 100 / bounds.height();
        // Close to the bottom edge the quotient would jump wildly, so the old angle stays.
        if (std::abs(height) >= 1)
            shadow.angle = std::clamp(qRadiansToDegrees(std::atan((to.x() - bounds.right()) / height)), -89.0, 89.0);
    }
    // Invalidated before and after the change, so that both the old and the new area are drawn
    // again.
    Invalidate(view);
    SetShadow(shadow);
    Invalidate(view);
}

void CDrawObj::MoveHandleTo(int handle, QPoint to, EditHost *view)
{
    if (!Handle::IsOfFrame(handle))
        return;
    const GroupFrame start = GetTrackStart();
    const QPoint direction = directions[handle];
    const Qt::KeyboardModifiers keys = modifiersOf(view);

    // The size that brings the handle under the pointer, in the object's own directions.
    const QPointF travel = start.GetTransform().inverted().map(QPointF(to)) - pointOf(start.rect, direction);
    // With Ctrl the middle stays and both sides move, so the size changes by twice the travel: a
    // width of 100 pulled by 20 becomes 140 instead of 120.
    const double twice = keys & Qt::ControlModifier ? 2 : 1;
    const QSizeF size(grown(start.rect.width(), twice * direction.x() * travel.x(), direction.x()),
                      grown(start.rect.height(), twice * direction.y() * travel.y(), direction.y()));
    SetRectTracked(GetPulled(handle, size, keys), view);
}

// With Ctrl about the middle, else about the other side.
QRectF CDrawObj::GetPulled(int handle, QSizeF size, Qt::KeyboardModifiers keys) const
{
    const GroupFrame start = GetTrackStart();
    if (KeepsScale())
        return start.rect;
    // An object that keeps its form does so at each handle; others only at a corner, when they are
    // scaled or Shift is held.
    if (KeepsForm() || (Handle::IsCorner(handle) && (IsScaled() || keys & Qt::ShiftModifier)))
        size = inProportion(start.rect.size(), size, GetRim());
    // The opposite direction names what stays: pulling the lower right corner (1, 1) holds the
    // upper left (-1, -1).
    return start.Resized(size, keys & Qt::ControlModifier ? QPoint() : -directions[handle]);
}

void CDrawObj::ResizeBy(int handle, double wide, double high, EditHost *view)
{
    if (!Handle::IsOfFrame(handle))
        return;
    const QSizeF before = GetTrackStart().rect.size();
    // The factors refer to the size at the start of the drag: a width of 80 with 1.5 grows by 40.
    // A factor of 1 or a side of 0 changes nothing.
    const QSizeF size(grown(before.width(), before.width() * (wide - 1), wide != 1 && before.width() != 0),
                      grown(before.height(), before.height() * (high - 1), high != 1 && before.height() != 0));
    MoveExactly(GetPulled(handle, size, modifiersOf(view)), view);
}

void CDrawObj::ResizeTo(QSize size, EditHost *view)
{
    const GroupFrame before = GetExactFrame();
    const auto side = [](double exact, int shown, int wanted) { // lines that run backwards still do
        // If 100.4 is shown as 100 and 100 is wanted, the exact side stays. If 50 is wanted for a
        // side of -80, it becomes -50.
        return std::abs(shown) == std::abs(wanted) ? exact : std::copysign(wanted, exact);
    };
    QSizeF wanted(side(before.rect.width(), m_position.width(), size.width()),
                  side(before.rect.height(), m_position.height(), size.height()));
    if (KeepsForm())
        wanted = inProportion(before.rect.size(), wanted, GetRim());
    if (wanted != before.rect.size() && !KeepsScale())
        MoveExactly(before.Resized(wanted, before.GetFirstCorner()), view);
}

void CDrawObj::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    ScaleLook(letters);
    MoveExactly(share, view);
}

void CDrawObj::ScaleLook(double factor)
{
    // The height of a cast shadow needs no factor, because it is a percentage of the object's own
    // height.
    m_style.lineWidth *= factor;
    m_style.shadow.offsetX = qRound(m_style.shadow.offsetX * factor);
    m_style.shadow.offsetY = qRound(m_style.shadow.offsetY * factor);
}

void CDrawObj::FitSize(QSize size, QPoint staying)
{
    GroupFrame frame = GetExactFrame();
    // Made to run forwards first, since the wanted size is positive and the staying side should
    // mean the visible one.
    frame.rect = frame.rect.normalized();
    SetExactPlace(frame.Resized(size, staying));
}

void CDrawObj::TakeShownPlace(const PROPINFO &info, EditHost *view)
{
    // Size comes first, because resizing a turned object can shift its shown corner; the offset is
    // then measured from where that corner really is. Values that are not given keep the present
    // ones.
    ResizeTo({info.width.value_or(m_position.width()), info.height.value_or(m_position.height())}, view);
    const QPoint at = GetShownPlace().topLeft();
    Offset(info.left.value_or(at.x()) - at.x(), info.top.value_or(at.y()) - at.y(), view);
}

QSize CDrawObj::InProportion(QSize wanted) const
{
    return inProportion(GetExactPlace().normalized().size(), wanted, GetRim()).toSize();
}

Rect CDrawObj::GetAllowedPlace(const Rect &wanted) const
{
    // A mere move is allowed for each object.
    if (wanted.size() == m_position.size() || (!KeepsScale() && !KeepsForm()))
        return wanted;
    if (KeepsScale())
        return Rect(wanted.topLeft(), m_position.size());
    const QSizeF before = GetExactPlace().size() - GetRim(), after = wanted.size() - GetRim();
    // Tells rounding from real distortion. Without a rim, 100 by 50 made 151 by 75 is askew by 50,
    // within the limit of 150, and stays. 200 by 50 is askew by 5000 and becomes 200 by 100.
    const double askew = std::abs(after.width() * before.height() - after.height() * before.width());
    const bool isOnlyRounded = askew <= before.width() + before.height();
    return isOnlyRounded ? wanted : Rect(wanted.topLeft(), InProportion(wanted.size()));
}

void CDrawObj::TurnTo(double angle, EditHost *view)
{
    // fmod keeps the sign, so -30 stays negative here and becomes 330 below, while 370 becomes 10.
    angle = std::fmod(angle, 360);
    Invalidate(view);
    SetAngle(angle < 0 ? angle + 360 : angle);
    Invalidate(view);
}

void CDrawObj::RotateByHandle(int handle, QPoint to, EditHost *view)
{
    const GroupFrame start = GetTrackStart();
    const QPointF centre = start.rect.center(), was = start.GetTransform().map(pointOf(start.rect, directions[handle]));
    const auto direction = [&](QPointF p) { return std::atan2(p.y() - centre.y(), p.x() - centre.x()); };
    // Adds the angle between where the handle was and where the pointer is. The jump of atan2 at
    // half a turn only adds a full turn, which TurnTo removes. From 20 degrees a pull of 37 gives
    // 57, with Shift 60.
    double angle = start.angle + qRadiansToDegrees(direction(to) - direction(was));
    if (modifiersOf(view) & Qt::ShiftModifier)
        angle = std::round(angle / 15) * 15;
    TurnTo(angle, view);
}

void CDrawObj::SlantByHandle(int handle, QPoint to, EditHost *view)
{
    const GroupFrame start = GetTrackStart();
    const QRectF &box = start.rect;
    // The slants below are divided by both sides.
    if (box.width() == 0 || box.height() == 0)
        return;
    const QPoint direction = directions[handle];
    const QTransform before = start.GetTransform();
    // Only the rotation is taken out, so the travel is measured along the object's unslanted
    // directions.
    const QPointF travel = QTransform().rotate(-start.angle).map(QPointF(to) - before.map(pointOf(box, direction)));
    const auto limited = [](double slant) { return std::clamp(slant, -LargestSlant, LargestSlant); };
    // A slant is a tangent: in a box 100 high, pulling the bottom handle 50 along gives 0.5 more,
    // and pulling the top handle the same way 0.5 less.
    const GroupFrame now{box, start.angle, limited(start.slantX + direction.y() * travel.x() / box.height()),
                         limited(start.slantY + direction.x() * travel.y() / box.width())};

    // The edge across keeps its place.
    const QPointF across = pointOf(box, -direction);
    // The new slant alone would carry the opposite edge away; the box is moved by just that
    // difference.
    const QPointF shift = before.map(across) - now.GetTransform().map(across);
    Invalidate(view);
    SetSlantX(now.slantX);
    SetSlantY(now.slantY);
    SetRectTracked(box.translated(shift), view);
    Invalidate(view);
}
