/*
 * Works out how members lie in a group's frame and how they follow when it is resized, turned,
 * slanted or mirrored. A place is stored as ratios of the upright frame and calculated back from
 * them; just its centre passes through the frame's transform, so the turn does not alter a
 * member's size. TransformObject first lets an object transform its own points and falls back on
 * TransformBox, which splits the transform into place, size, angle and slant.
 */
#include "editor/drawobj/GroupLayout.h"

#include "editor/drawobj/StoredValues.h"
#include "platform/Geometry.h"

#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

constexpr double Whole = 10000;

} // namespace

QTransform GroupFrame::GetTransform() const
{
    // Points are slanted first and turned afterwards, both about the centre, which therefore stays
    // put.
    return About(rect.center(), QTransform().rotate(angle).shear(slantX, slantY));
}

QPoint GroupFrame::GetFirstCorner() const
{
    const QTransform turn = GetTransform();
    const auto first = [&](QPointF along) {
        const QPointF way = turn.map(along) - turn.map(QPointF());
        // The tolerance makes a tie count as left or top. At 90 degrees the width runs down and
        // the height to the left, which gives (-1, 1), the lower left corner.
        return way.x() + way.y() > -0.001 ? -1 : 1;
    };
    return {first({1, 0}), first({0, 1})};
}

QRectF GroupFrame::Resized(QSizeF size, QPoint staying) const
{
    const QSizeF gained = size - rect.size();
    // If the left side stays and the width gains 20, way.x is -10 and the centre moves 10 along
    // the turned width.
    const QPointF way(staying.x() * gained.width() / 2, staying.y() * gained.height() / 2);
    QRectF after(QPointF(), size);
    after.moveCenter(GetTransform().map(rect.center() - way));
    return after;
}

QRectF StoreMemberRatios(const GroupFrame &frame, const QRectF &member)
{
    const QRectF box = frame.rect.normalized();
    const QRectF upright = member.translated(frame.GetTransform().inverted().map(member.center()) - member.center());
    // In a frame 200 wide, a member that starts 50 from its left and is 50 wide gets 2500 for
    // both. A side below 1 gives 0 instead of a huge ratio or a division by zero.
    const auto ratio = [](double at, double size) { return size < 1 ? 0 : at * Whole / size; };
    return {ratio(upright.left() - box.left(), box.width()), ratio(upright.top() - box.top(), box.height()),
            ratio(upright.width(), box.width()), ratio(upright.height(), box.height())};
}

QRectF CalcMemberRect(const GroupFrame &frame, const QRectF &ratio)
{
    const QRectF box = frame.rect.normalized();
    const QRectF upright(box.left() + ratio.left() / Whole * box.width(),
                         box.top() + ratio.top() / Whole * box.height(), ratio.width() / Whole * box.width(),
                         ratio.height() / Whole * box.height());
    const QPointF centre = frame.GetTransform().map(upright.center());
    return upright.translated(centre - upright.center());
}

QTransform ResizingOf(const GroupFrame &before, const GroupFrame &after)
{
    const QRectF from = before.rect.normalized(), to = after.rect.normalized();
    // One factor serves both directions, so the proportions hold: 400 x 300 to 600 x 450 gives
    // 1.5.
    const double factor = from.width() > from.height() ? to.width() / from.width() : to.height() / from.height();
    return before.GetTransform().inverted() * QTransform::fromTranslate(-from.left(), -from.top()) *
           QTransform::fromScale(factor, factor) * QTransform::fromTranslate(to.left(), to.top()) *
           after.GetTransform();
}

void FlipAbout(QPointF middle, CDrawObj &object, Mirror mirror, EditHost *view)
{
    object.Flip(mirror, view); // where it is
    // Twice the way to the middle: a centre at 70 mirrored about 100 moves by 60 to 130.
    const QPointF across = (middle - object.GetExactPlace().center()) * 2;
    object.MoveExactly(object.GetExactPlace().translated(mirror == Mirror::Horizontal ? QPointF(across.x(), 0)
                                                                                      : QPointF(0, across.y())),
                       view);
}

void TransformObject(CDrawObj &object, const QTransform &transform)
{
    if (!object.TransformPoints(transform))
        TransformBox(object, transform);
}

void TransformBox(CDrawObj &object, const QTransform &transform)
{
    const QRectF box = object.GetExactPlace();
    const QPointF centre = transform.map(box.center());
    // Every picture of a box is a box again, slanted along its width and turned.
    const QTransform all = object.GetTransform() * transform;
    const double turn = std::atan2(all.m12(), all.m11()), length = std::hypot(all.m11(), all.m12());
    // The transformed height is split into a part along the turned width, which is the slant, and
    // a part square to it, which is the new height.
    const double along = all.m21() * std::cos(turn) + all.m22() * std::sin(turn);
    const double across = all.m22() * std::cos(turn) - all.m21() * std::sin(turn);
    // A box pressed flat has no angle or slant to calculate, so the object stays as it was.
    if (length == 0 || across == 0)
        return;
    double angle = std::fmod(qRadiansToDegrees(turn), 360);
    const double slant = along / across;
    // Mirroring makes across negative; a box looks the same from both sides of its centre, so the
    // positive height with the same slant gives the same outline.
    QSizeF size(box.width() * length, box.height() * std::abs(across));
    if (!object.CanSlant() && std::abs(slant) > 1e-9)
        size = box.size();
    QRectF after(QPointF(), size);
    after.moveCenter(centre);

    object.MoveExactly(after);
    if (object.CanRotate())
        object.SetAngle(angle < 0 ? angle + 360 : angle);
    if (object.CanSlant()) {
        object.SetSlantX(std::abs(slant) < 1e-9 ? 0 : slant);
        object.SetSlantY(0);
    }
}
