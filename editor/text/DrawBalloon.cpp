/*
 * Implements what the callouts share: a text box whose tail is a list of points, one of them the
 * tip. A new callout starts with m_creating on; TrackHandle then stretches it, and OnPlaced ends
 * that state and opens the text. Later m_tailFollows decides in MoveTo whether the tip goes along
 * or stays: OnMouseDownAt and BeginTrack set it for a drag, and TrackFinished turns it on again.
 * Tail points are kept in the coordinates of the unturned box, so handles and mouse places pass
 * through GetTransform or its inverse.
 */
#include "editor/text/DrawBalloon.h"

#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/text/BalloonShapes.h"
#include "editor/text/LineCallouts.h"
#include "platform/Geometry.h"

#include <QScopedValueRollback>

#include <array>

namespace {

const ArchiveClass<CDrawBalloon> registration("CDrawBalloon");

// Handles 1 to 8 belong to the box, so tail point n has handle 8 + n.
constexpr int FirstTailHandle = 9;
constexpr int BodyInset = 20;

} // namespace

CDrawBalloon::CDrawBalloon(const Rect &position, CDrawDoc *document) : CDrawEdit(position, document), m_creating(true)
{
    SetKind(ObjectKind::Callout);
}

std::unique_ptr<CDrawBalloon> MakeCallout(CalloutKind kind, QPoint at, CDrawDoc *document)
{
    const Rect place(at, {10, 10}); // without a size it would grow as wide as its text
    switch (kind) {
    case CalloutKind::Rounded:
        return std::make_unique<CDrawGuideBox>(place, document);
    case CalloutKind::Cloud:
        return std::make_unique<CDrawGuideBox2>(place, document);
    case CalloutKind::Line1:
        return std::make_unique<CDrawGuideBox3>(place, document);
    case CalloutKind::Line2:
        return std::make_unique<CDrawGuideBox4>(place, document);
    case CalloutKind::Line3:
        return std::make_unique<CDrawGuideBox5>(place, document);
    case CalloutKind::Ellipse:
        return std::make_unique<CDrawGuideBox6>(place, document);
    case CalloutKind::Plain:
        break;
    }
    return nullptr;
}

// ---- Storing

void CDrawBalloon::Serialize(CArchive &ar)
{
    CDrawEdit::Serialize(ar);
    if (ar.IsLoading() && ar.Version() < 500)
        return;
    ar.Length(m_tailPoints, 8);
    for (QPoint &point : m_tailPoints)
        SerializePlace(ar, point);
    // Left out for a plain balloon in both directions, or reading would fall out of step with
    // writing.
    if (GetCalloutKind() != CalloutKind::Plain)
        ar.Field<qint32>(m_tailFollows);
    OutlineChanged();
}

void CDrawBalloon::StoreExtraData(CSerializeDataList &list) const
{
    CDrawEdit::StoreExtraData(list);
    // The gap comes first; LoadExtraData reads the two in the same order and ignores an entry of
    // less than 16 bytes.
    const double values[] = {m_gap, m_landingLength};
    list.SetSerializeData(StoredTag::CalloutGap, QByteArray(reinterpret_cast<const char *>(values), sizeof values));
}

void CDrawBalloon::LoadExtraData(const CSerializeDataList &list)
{
    CDrawEdit::LoadExtraData(list);
    const QByteArray *bytes = list.FindSerializeData(StoredTag::CalloutGap);
    if (!bytes || bytes->size() < 16)
        return;
    double gap = 0, landing = 0;
    CArchive(*bytes) >> gap >> landing;
    // Each value is judged on its own, and NaN fails as well. The upper limit is 10 m in units of
    // 0.1 mm; a value that fails leaves the present one.
    const auto sound = [](double v) { return v >= 0 && v <= 100'000; };
    m_gap = sound(gap) ? gap : m_gap;
    m_landingLength = sound(landing) ? landing : m_landingLength;
}

void CDrawBalloon::ConvertOldUnits(double dpi)
{
    CDrawEdit::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    m_gap = units.wholeMm(m_gap);
    for (QPoint &point : m_tailPoints)
        point = {units.wholeMm(point.x()), units.wholeMm(point.y())};
    OutlineChanged();
}

void CDrawBalloon::CopyAttributesTo(CDrawObj &target) const
{
    CDrawEdit::CopyAttributesTo(target);
    if (auto *balloon = dynamic_cast<CDrawBalloon *>(&target)) {
        balloon->m_tailPoints = m_tailPoints;
        balloon->m_gap = m_gap;
        balloon->m_landingLength = m_landingLength;
        // A copy takes no part in the drag that may still be making the source, and its tail
        // follows until a press or a pull decides otherwise.
        balloon->m_tailFollows = true;
        balloon->m_creating = false;
    }
}

void CDrawBalloon::CopyAttributesKeepLinks(CDrawObj &target) const
{
    CDrawEdit::CopyAttributesKeepLinks(target);
    if (auto *balloon = dynamic_cast<CDrawBalloon *>(&target))
        balloon->m_tailFollows = m_tailFollows;
}

void CDrawBalloon::InitDefaults(const CProfileInfo &defaults)
{
    ApplyDefaultTextStyle(TextDefaultsOf::Balloon, defaults);
}

void CDrawBalloon::GetPropData(PROPINFO &info) const
{
    CDrawEdit::GetPropData(info);
    if (HasLeaderOptions())
        info.leader.gap = m_gap / 10;
}

void CDrawBalloon::SetPropData(const PROPINFO &info)
{
    // What the base moves through MoveTo takes the tip along; the state before the call comes back
    // afterwards.
    const bool followed = std::exchange(m_tailFollows, true);
    CDrawEdit::SetPropData(info);
    m_tailFollows = followed;
    if (HasLeaderOptions() && info.leader.gap)
        SetGap(*info.leader.gap * 10);
}

Abilities CDrawBalloon::GetAbilities() const
{
    Abilities abilities = CDrawEdit::GetAbilities();
    abilities.setFlag(Ability::Rotate, false);
    abilities.setFlag(Ability::Flip, false);
    abilities.setFlag(Ability::Shadow, true);
    return abilities;
}

// ---- The tail

void CDrawBalloon::MoveTailPoint(int n, QPoint to)
{
    // A number without a point is ignored, so PutFirstTip leaves a callout without tail points as
    // it is.
    if (n < 1 || n > m_tailPoints.size())
        return;
    m_tailPoints[n - 1] = to;
    OutlineChanged();
}

Rect CDrawBalloon::GetBodyRect() const
{
    const Rect body = GetPositionRef().normalized().grown(-GetPadding(BodyInset));
    // Padding larger than the box would turn the body inside out, so it shrinks to a point in the
    // middle.
    return body.isEmpty() ? Rect(body.center(), {}) : body;
}

// ---- Place

void CDrawBalloon::MoveTo(const Rect &position, EditHost *view)
{
    if (position == GetPositionRef())
        return;
    Invalidate(view);
    // The shift is measured from the old place, so this must come before MoveBox. When the box
    // goes from (300, 300) to (400, 350), a tip at (420, 900) goes to (520, 950).
    if (CarriesTail())
        AimTail(GetTip() + position.normalized().topLeft() - GetPositionRef().normalized().topLeft());
    MoveBox(CarriesTail() ? position : GetPlaceBesideTip(position), view);
}

void CDrawBalloon::MoveBox(const Rect &position, EditHost *view)
{
    if (m_creating) // not in the page yet
        SetPosition(position);
    else
        CDrawEdit::MoveTo(position, view);
}

void CDrawBalloon::AimTail(QPoint tip)
{
    if (m_tailPoints.size() >= GetTipNumber())
        m_tailPoints[GetTipNumber() - 1] = tip;
    OutlineChanged();
}

// In a group that is turned or mirrored the text stays readable, and the tail points at the same thing as before.
bool CDrawBalloon::TransformPoints(const QTransform &transform)
{
    // The tip is first taken to its new place on the page. TransformBox may change the callout's
    // own turn, so the way back needs the transform as it is afterwards.
    const QPoint tip = transform.map(GetTransform().map(GetTip()));
    TransformBox(*this, transform);
    AimAt(GetTransform().inverted().map(tip));
    return true;
}

bool CDrawBalloon::Flip(Mirror mirror, EditHost *view)
{
    Invalidate(view);
    // Both are read before AimAt, which a shape may override. The tip is mirrored about the middle
    // of the box: with sides at 300 and 900, x 420 becomes 780.
    const Rect r = GetPositionRef();
    const QPoint tip = GetTip();
    AimAt(mirror == Mirror::Horizontal ? QPoint(r.left + r.right - tip.x(), tip.y())
                                       : QPoint(tip.x(), r.top + r.bottom - tip.y()));
    MirrorTurn();
    Invalidate(view);
    return true;
}

void CDrawBalloon::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    const QRectF from = GetExactPlace().normalized(), to = share.normalized();
    // The way from corner to tip grows with the sides: if 400 by 200 becomes 800 by 200, (80, 240)
    // becomes (160, 240). It is set out from the old corner, because the tail is told to follow
    // the move below.
    const QPointF away = GetTip() - from.topLeft();
    ScaleLook(letters);
    if (!from.isEmpty()) // it goes along with the box then
        AimTail(ToPlace(from.topLeft() +
                        QPointF(away.x() * to.width() / from.width(), away.y() * to.height() / from.height())));
    const QScopedValueRollback follows(m_tailFollows, true);
    MoveExactly(share, view);
}

void CDrawBalloon::ScaleLook(double factor)
{
    CDrawEdit::ScaleLook(factor);
    m_gap *= factor;
    m_landingLength *= factor;
}

void CDrawBalloon::ScaleBy(double factor)
{
    // Scaled from a copy taken beforehand, so that anything the base does to the tail while
    // scaling the box is overwritten. Fractions are cut off: 333 by 0.5 gives 166.
    QList<QPoint> scaled = m_tailPoints;
    for (QPoint &point : scaled)
        point = {int(point.x() * factor), int(point.y() * factor)};
    CDrawEdit::ScaleBy(factor);
    m_tailPoints = scaled;
    m_gap = int(m_gap * factor);
    m_landingLength = int(m_landingLength * factor);
    OutlineChanged();
}

// A callout keeps the size that the user gave it; only a text that has no room makes it larger.
void CDrawBalloon::FitToText(bool onlyGrow)
{
    if (!onlyGrow || GetFitMode() != TextFit::BoxFollowsText || GetVectText().IsEmpty() || m_creating)
        return;
    const bool vertical = GetDirection() != TextDirection::Horizontal;
    for (int attempt = 0; attempt < 40; ++attempt) { // the body takes only a part of what the callout gains
        // Measured afresh each time. An ellipse that grows by 60 gives its body about 40, so 20
        // are still missing next time, then about 7.
        const QSize missing = CalcFitSize() - GetBodyRect().size();
        const int by = vertical ? missing.width() : missing.height();
        if (by <= 0)
            return;
        const Rect r = GetPositionRef().normalized();
        // Asked before the box changes, because IsAimed compares the tip with a place worked out
        // from the box.
        const bool aimed = IsAimed();
        SetPosition(GetPlaceBesideTip(vertical ? r.adjusted(0, 0, by, 0) : r.adjusted(0, 0, 0, by)));
        if (!aimed)
            PutFirstTip();
    }
}

// ---- Drawing

void CDrawBalloon::DrawCallout(DrawContext &context) const
{
    PaintOutline(context, GetOutlineLook());
}

void CDrawBalloon::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    // While being drawn out, a shape without leader options shows only a dotted outline; a pen of
    // width 0 stays one pixel wide at any scale.
    if (m_creating && !HasLeaderOptions()) {
        context.painter.setPen(QPen(QColor(48, 48, 48), 0, Qt::DotLine));
        context.painter.setBrush(Qt::NoBrush);
        context.painter.drawPath(GetOutline());
        return;
    }
    DrawCallout(context);
    DrawText(context);
}

// ---- Hitting and dragging

bool CDrawBalloon::Intersects(const Rect &area) const
{
    return OutlineMeets(GetHitPath(), area.normalized().toRectF(), true, 0);
}

int CDrawBalloon::HitTest(QPoint at, const EditHost *view, bool selected) const
{
    const int hit = CDrawEdit::HitTest(at, view, selected);
    // With several objects selected a tail handle answers 0, in step with DrawHandleMarker, which
    // does not show it.
    const bool ofTail = selected && hit >= FirstTailHandle && !IsShadowHandle(hit);
    return ofTail && view && view->SelectionCount() > 1 ? 0 : hit;
}

bool CDrawBalloon::HitTestText(QPoint at) const
{
    return !GetVectText().IsEmpty() && CDrawEdit::HitTestText(at);
}

// Boards may hold more points than a shape uses.
int CDrawBalloon::GetHandleCount() const
{
    // The order is that of CalloutKind and must change with it. An ellipse loaded with three
    // points still shows one tail handle, and a callout without points only the eight of the box.
    static constexpr std::array dragged{0, 2, 1, 1, 2, 3, 1}; // by kind
    return 8 + std::min(int(m_tailPoints.size()), dragged[size_t(GetCalloutKind())]);
}

QPoint CDrawBalloon::GetHandle(int handle) const
{
    if (handle < FirstTailHandle || IsShadowHandle(handle))
        return CDrawEdit::GetHandle(handle);
    return GetTransform().map(GetLeaderPoint(handle - FirstTailHandle + 1));
}

// Among several selected objects the tail cannot be dragged.
void CDrawBalloon::DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const
{
    if (handle < FirstTailHandle || IsShadowHandle(handle) || view.SelectionCount() == 1)
        CDrawEdit::DrawHandleMarker(painter, view, handle);
}

void CDrawBalloon::BeginTrack(int handle)
{
    m_tailFollows = false; // the tip stays while the box gets another size
    CDrawEdit::BeginTrack(handle);
}

void CDrawBalloon::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (m_creating) {
        TrackCreation(to);
    } else if (handle < FirstTailHandle || IsShadowHandle(handle)) {
        const bool aimed = IsAimed();
        CDrawEdit::TrackHandle(handle, to, view);
        if (!aimed)
            PutFirstTip();
    } else {
        Invalidate(view);
        MoveTailPoint(handle - FirstTailHandle + 1, GetTransform().inverted().map(to));
        Invalidate(view);
        SetDocModified();
    }
}

void CDrawBalloon::TrackFinished(int handle)
{
    m_tailFollows = true;
    CDrawEdit::TrackFinished(handle);
    GrowToText();
}

// Held at the text, the callout moves with its tail; held elsewhere, it goes on pointing at the same spot.
void CDrawBalloon::OnMouseDownAt(EditHost *view, QPoint at)
{
    CDrawEdit::OnMouseDownAt(view, at);
    m_tailFollows = GetBodyRect().contains(GetTransform().inverted().map(at));
}

void CDrawBalloon::OnDoubleClick(EditHost *view, QPoint)
{
    StartInPlaceEdit(view);
}

// ---- Making it

// A tail to the lower left, until the user gives it an aim. A larger box must not swallow it.
QPoint CDrawBalloon::GetFirstTip() const
{
    const Rect r = GetPositionRef().normalized();
    // A fifth of the height below the box: from (100, 100) to (500, 300) the tip is (180, 340),
    // and with the bottom at 900 it is (180, 1060).
    return {r.left + r.width() / 5, r.bottom + r.height() / 5};
}

bool CDrawBalloon::IsAimed() const
{
    // No flag remembers this: a tip at its first place counts as not aimed, even if the user put
    // it there. Leader lines and missing points count as aimed, so that TrackHandle and FitToText
    // do not reset their tip.
    return HasLeaderOptions() || m_tailPoints.size() < GetTipNumber() ||
           GetLeaderPoint(GetTipNumber()) != GetFirstTip();
}

void CDrawBalloon::TrackCreation(QPoint to)
{
    const QPoint from = GetPositionRef().topLeft();
    // Not normalized yet, so that the press point stays the first corner even when the drag goes
    // up or left; OnPlaced puts the sides in order.
    SetPosition({from.x(), from.y(), to.x(), to.y()});
    PutFirstTip();
}

void CDrawBalloon::OnPlaced(EditHost *view, QPoint)
{
    if (!m_creating)
        return;
    // Must be off before editing starts, because FitToText does nothing while it is on.
    m_creating = false;
    m_tailFollows = true;
    SetPosition(GetPositionRef().normalized());
    SetNewText(true); // what is typed now belongs to the step that made it
    StartInPlaceEdit(view);
}
