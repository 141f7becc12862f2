/*
 * Shapes, measures and paints the three callouts whose tail is part of their outline. They work on
 * the normalized position and on the tail points kept by CDrawBalloon, both in the coordinates of
 * the unturned box. BuildOutlinePath gives the shape with or without a tail, and GetBodyRect the
 * part left to the text. The rounded box paints through the base class; the other two bring their
 * own DrawCallout, which leaves the shadow out.
 */
#include "editor/text/BalloonShapes.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/OutlinePainter.h"

namespace {

const ArchiveClass<CDrawGuideBox> roundedRegistration("CDrawGuideBox");
const ArchiveClass<CDrawGuideBox2> cloudRegistration("CDrawGuideBox2");
const ArchiveClass<CDrawGuideBox6> ellipseRegistration("CDrawGuideBox6");

constexpr QPoint FirstTip(-200, 200); // from the middle of a new callout

QPainterPath ellipseIn(const Rect &rect)
{
    QPainterPath path;
    path.addEllipse(rect.normalized().toRectF());
    return path;
}

void paintWithoutShadow(DrawContext &context, ObjectStyle style, const CPathDiagram &path, const Rect &box,
                        const QTransform &turn)
{
    style.shadow.style = ShadowKind::None;
    const QPainterPath outline = turn.map(path.ToPainterPath());
    PaintOutline(context, {style, outline, box, turn});
}

} // namespace

// ---- Rounded box

CDrawGuideBox::CDrawGuideBox(const Rect &position, CDrawDoc *document) : CDrawBalloon(position, document)
{
    // Corner first, tip second: GetTipNumber is 2 here, so in the other order the tail would point
    // at the corner size.
    AddTailPoint({200, 200});
    AddTailPoint(position.center() + FirstTip);
}

// The corners are dragged at the middle of the curve's box, right below.
QPoint CDrawGuideBox::GetLeaderPoint(int n) const
{
    if (n != 1)
        return CDrawBalloon::GetLeaderPoint(n);
    const Rect r = GetPositionRef().normalized();
    const QPoint corner = GetCornerSize(); // may be that of a larger box
    // The corner is limited to the present box before it is halved. From (100, 100) to (200, 160),
    // a corner of 400 by 200 counts as 100 by 60, which puts the handle at (150, 130).
    return r.bottomRight() - QPoint(std::clamp(corner.x(), 0, r.width()), std::clamp(corner.y(), 0, r.height())) / 2;
}

void CDrawGuideBox::MoveTailPoint(int n, QPoint to)
{
    if (n != 1) {
        CDrawBalloon::MoveTailPoint(n, to);
        return;
    }
    const Rect r = GetPositionRef().normalized();
    const auto corner = [](int at, int start, int end) { // not past the middle, and never quite sharp
        // Reverses GetLeaderPoint: the distance from the far edge counts twice. Between 100 and
        // 500, a drag to 0 stops at 300 and gives 400. The std::max keeps the limits in order when
        // the side is 0.
        return 2 * (end - std::clamp(at, start + (end - start) / 2, std::max(end - 1, start)));
    };
    CDrawBalloon::MoveTailPoint(1, {corner(to.x(), r.left, r.right), corner(to.y(), r.top, r.bottom)});
}

// The corner size is a length and scales with the look; the tip is a place, which TakeShare moves
// by itself.
void CDrawGuideBox::ScaleLook(double factor)
{
    CDrawBalloon::ScaleLook(factor);
    if (!m_tailPoints.isEmpty())
        m_tailPoints[0] *= factor;
}

Rect CDrawGuideBox::GetBodyRect() const
{
    const Rect r = GetPositionRef().normalized();
    const auto inset = [](int corner, int side) { return int(std::clamp(corner, 0, side) / 6.0 + 0.5); };
    const int x = inset(GetCornerSize().x(), r.width()), y = inset(GetCornerSize().y(), r.height());
    return r.adjusted(x, y, -x, -y);
}

CPathDiagram CDrawGuideBox::BuildOutlinePath() const
{
    const QRectF r = GetPositionRef().normalized().toRectF();
    const QPoint corner = GetCornerSize();
    CPathDiagram path;
    // With fewer than two points GetTip would answer (0, 0), and the tail would run there.
    if (m_tailPoints.size() < 2)
        path.SetRoundRectPath(r, corner.x(), corner.y());
    else
        path.SetRoundCalloutPath(r, corner.x(), corner.y(), GetTip());
    return path;
}

// ---- Cloud and ellipse

CRoundCallout::CRoundCallout(const Rect &position, CDrawDoc *document) : CDrawBalloon(position, document)
{
    AddTailPoint(position.center() + FirstTip);
}

Abilities CRoundCallout::GetAbilities() const
{
    Abilities abilities = CDrawBalloon::GetAbilities();
    abilities.setFlag(Ability::Shadow, false);
    return abilities;
}

QPainterPath CRoundCallout::GetHitPath() const
{
    return GetTransform().map(ellipseIn(GetPositionRef()));
}

// ---- Cloud

Abilities CDrawGuideBox2::GetAbilities() const
{
    Abilities abilities = CRoundCallout::GetAbilities();
    abilities.setFlag(Ability::Transparency, false);
    return abilities;
}

// Between the hollows of the cloud.
Rect CDrawGuideBox2::GetBodyRect() const
{
    const Rect r = GetPositionRef().normalized();
    // Shares are cut to whole units. A box from (100, 100) to (500, 300) leaves the text (162,
    // 135) to (433, 256).
    const auto x = [&](double share) { return r.left + int(share * r.width()); };
    const auto y = [&](double share) { return r.top + int(share * r.height()); };
    return {x(0.156), y(0.179), x(0.833), y(0.784)};
}

CPathDiagram CDrawGuideBox2::BuildOutlinePath() const
{
    const QRectF r = GetPositionRef().normalized().toRectF();
    CPathDiagram path;
    if (m_tailPoints.isEmpty())
        path.SetCloudPath(r);
    else
        path.SetCloudCalloutPath(r, GetTip());
    return path;
}

void CDrawGuideBox2::DrawCallout(DrawContext &context) const
{
    const Rect box = GetPositionRef().normalized();
    ObjectStyle style = m_style;
    style.pen.style &= ~0xF00u; // round corners: pointed ones would reach far into the cloud
    CPathDiagram part;
    // The bubbles come first, so that the cloud covers what reaches under it.
    if (!m_tailPoints.isEmpty()) {
        part.SetBubbleTailPath(box.toRectF(), GetTip());
        paintWithoutShadow(context, style, part, box, GetTransform());
    }
    part.SetCloudPath(box.toRectF());
    paintWithoutShadow(context, style, part, box, GetTransform());
}

// ---- Ellipse

Rect CDrawGuideBox6::GetBodyRect() const
{
    const Rect r = GetPositionRef().normalized();
    // A sixth of each side, rounded: 400 by 200 loses 67 left and right, 33 above and below. The
    // corners of the rest stay within the ellipse, as 4/9 + 4/9 is below 1.
    const int x = int(r.width() / 6.0 + 0.5), y = int(r.height() / 6.0 + 0.5);
    return r.adjusted(x, y, -x, -y);
}

CPathDiagram CDrawGuideBox6::BuildOutlinePath() const
{
    const QRectF r = GetPositionRef().normalized().toRectF();
    CPathDiagram path;
    // A tip inside the ellipse leaves no tail to show, so the plain ellipse is built until it is
    // dragged out.
    if (m_tailPoints.isEmpty() || ellipseIn(GetPositionRef()).contains(GetTip()))
        path.SetEllipsePath(r);
    else
        path.SetPointerPath(r, GetTip());
    return path;
}

void CDrawGuideBox6::DrawCallout(DrawContext &context) const
{
    paintWithoutShadow(context, m_style, BuildOutlinePath(), GetPositionRef(), GetTransform());
}
