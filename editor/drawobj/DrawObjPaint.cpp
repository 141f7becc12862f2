/*
 * Builds an object's outline on the page from its place, angle and slant, and derives bounds,
 * selection frame, handles and side lengths from these values. CachedOutline holds the finished
 * path, already turned and slanted, so painting code must not apply GetTransform to it again. Code
 * that starts from m_position, such as the frame or the name text, still has to apply the
 * transform itself.
 */
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjPrivate.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/LengthText.h"
#include "editor/drawobj/OutlinePainter.h"
#include "platform/FontSubstitution.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

constexpr QColor Grey(128, 128, 128);

// Soft shadows of figures that are round already, or too fine for it, keep their corners.
bool roundsShadow(ObjectKind kind)
{
    static constexpr std::array sharp{ObjectKind::RoundRect, ObjectKind::Ellipse, ObjectKind::Line,
                                      ObjectKind::ArtText,   ObjectKind::Sector,  ObjectKind::Arc,
                                      ObjectKind::Bezier,    ObjectKind::Callout, ObjectKind::Metafile};
    return std::ranges::find(sharp, kind) == sharp.end();
}

} // namespace

// Rebuilds the outline when one of the values stored with it differs from the object's own. Values
// outside that comparison, such as the corner size that CDrawRect::SetPropData changes, go
// unnoticed here, which is why such code calls OutlineChanged. The reference may dangle once a
// later call has replaced m_outline.
const CDrawObj::Outline &CDrawObj::CachedOutline() const
{
    const bool valid = m_outline && m_outline->position == m_position && m_outline->exactPlace == m_exactPlace &&
                       m_outline->kind == m_kind && m_outline->angle == m_angle && m_outline->slantX == m_slantX &&
                       m_outline->slantY == m_slantY && m_outline->mirrors == m_mirrors;
    if (!valid) {
        CPathDiagram path = BuildOutlinePath();
        if (m_angle != 0 || IsSlanted())
            path.Transform(GetTransform());
        QPainterPath painted = path.ToPainterPath();
        const QRectF bounds = painted.boundingRect();
        m_outline = std::make_shared<const Outline>(Outline{m_position, m_exactPlace, m_angle, m_slantX, m_slantY,
                                                            m_mirrors, m_kind, std::move(painted), bounds});
    }
    return *m_outline;
}

const QPainterPath &CDrawObj::GetOutline() const
{
    return CachedOutline().path;
}

QRectF CDrawObj::GetOutlineBounds() const
{
    return CachedOutline().bounds;
}

// Gives the figure upright and unslanted; CachedOutline and GetPathDiagram add the transform, so
// applying it here would turn the figure twice. The place is normalized because its right edge may
// lie left of its left one.
CPathDiagram CDrawObj::BuildOutlinePath() const
{
    CPathDiagram path;
    path.SetRectPath(m_position.normalized().toRectF());
    return path;
}

CPathDiagram CDrawObj::GetPathDiagram() const
{
    CPathDiagram path = BuildOutlinePath();
    path.Transform(GetTransform());
    return path;
}

// Starts from the outline's bounds and grows them by line and line ends, shadow, dimension texts
// and, if there is a view, frame and handles. The line comes before the shadow because it throws
// one too. A null view gives the extent on the page alone.
Rect CDrawObj::GetBoundRect(const EditHost *view) const
{
    constexpr double hair = 1; // lines without a width are drawn, too
    const double reach = IsLineOn() ? std::max({GetLineWidth() * UnitsPerPoint / 2, LineEndExtent(m_style), hair}) : 0;
    QRectF area = GetOutlineBounds().adjusted(-reach, -reach, reach, reach);
    const CShadowData &shadow = m_style.shadow;
    if (shadow.style == ShadowKind::Drop) {
        area |= area.translated(shadow.offsetX, shadow.offsetY);
    } else if (shadow.style == ShadowKind::Cast) {
        // The shadow's height is a percentage of the figure's, and its angle leans it sideways. An
        // area from (0, 0) to (100, 40) with height 50 and angle 45 gives height 20 and lean 20,
        // so the shadow spans (0, 20) to (120, 40). The clamp keeps the tangent from running away
        // near 90 degrees.
        const double height = area.height() * shadow.height / 100;
        const double lean = std::tan(std::clamp(shadow.angle, -89.0, 89.0) * M_PI / 180) * height;
        area |= QRectF(QPointF(area.left() + std::min(lean, 0.0), area.bottom() - std::max(height, 0.0)),
                       QPointF(area.right() + std::max(lean, 0.0), area.bottom() - std::min(height, 0.0)));
    }
    if (m_measure.showDimensions && !m_measure.sides.isEmpty()) {
        const double text = m_measure.textStyle.pointSize * UnitsPerPoint * 2 + m_measure.textOffset * 10;
        area.adjust(-text, -text, text, text);
    }
    if (view) {
        // Frame, handles and the shapes' own handles beside them.
        const double handles = 5 * view->UnitsPerPixel() + (GetLastHandle() > 8 ? 100 : 0);
        area |= GetTransform().mapRect(m_position.normalized().toRectF());
        area.adjust(-handles, -handles, handles, handles);
    }
    return Rect::around(area);
}

void CDrawObj::Draw(DrawContext &) const {}

OutlineLook CDrawObj::GetOutlineLook() const
{
    return {m_style, GetOutline(), m_position, GetTransform(), IsOpenOutline(), roundsShadow(m_kind)};
}

// The outline is drawn first because it is in page coordinates already. The transform set further
// down is for the text alone, whose box is the unturned place.
void CDrawObj::DrawNamedFrame(DrawContext &context, const QString &name) const
{
    const PainterState state(context.painter);
    context.painter.setPen(QPen(Grey, 3));
    context.painter.setBrush(Qt::NoBrush);
    context.painter.drawPath(GetOutline());
    if (name.isEmpty())
        return;
    // Large enough to be read, small enough for the frame.
    const QRectF box = m_position.normalized().toRectF();
    QFont font(installedFace(u"ＭＳ ゴシック"_s));
    // A box 600 wide with a name of 5 characters gives 600 / 6 = 100. Wide boxes stop at 169 and
    // narrow ones at 12, where the name may be wider than its box.
    font.setPixelSize(std::clamp(int(box.width() / (name.size() + 1)), 12, 169));
    context.painter.setFont(font);
    context.painter.setTransform(GetTransform(), true);
    context.painter.drawText(box, Qt::AlignCenter, name);
}

void CDrawObj::DrawPlaceholder(DrawContext &context) const
{
    DrawNamedFrame(context, GetTemplateInfo().GetCaption());
}

// ---- What the view paints over the page

void CDrawObj::DrawDragOutline(QPainter &painter) const
{
    painter.setPen(QPen(QColor(48, 48, 48), 0, Qt::DotLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawPath(GetOutline());
}

// The first state that applies decides: an object both fixed and locked shows the colour for
// fixed, and a leading one shows green whatever else holds.
QColor CDrawObj::GetSelectionFrameColor(const EditHost &view) const
{
    if (view.IsLeading(this))
        return QColor(0x1F, 0x9D, 0x4D);
    if (IsFixed())
        return QColor(0xC2, 0x30, 0xC2);
    if (IsLocked())
        return QColor(0xD0, 0x30, 0x30);
    if (!IsPrintable())
        return QColor(0xE0, 0x80, 0x10);
    return EditHost::accentColor;
}

void CDrawObj::DrawSelectionFrame(QPainter &painter, const EditHost &view) const
{
    painter.setPen(QPen(GetSelectionFrameColor(view), 0));
    painter.setBrush(Qt::NoBrush);
    painter.drawPolygon(GetTransform().map(QPolygonF(m_position.normalized().toRectF())));
    DrawHandles(painter, view);
}

void CDrawObj::DrawHandles(QPainter &painter, const EditHost &view) const
{
    if (!IsEditable())
        return;
    for (int handle = 1; handle <= GetHandleCount(); ++handle)
        if (IsHandleShown(handle))
            DrawHandleMarker(painter, view, handle);
    if (HasShadow())
        DrawHandleMarker(painter, view, GetShadowStyle() == ShadowKind::Drop ? Handle::DropShadow : Handle::CastShadow);
}

void CDrawObj::DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const
{
    // Half a marker's side in page units, which makes it 7 pixels across at any zoom.
    const double half = 3.5 * view.UnitsPerPixel();
    const QPointF at = GetHandle(handle);
    const QRectF place(at - QPointF(half, half), at + QPointF(half, half));
    painter.setPen(QPen(GetSelectionFrameColor(view), 0));
    painter.setBrush(GetHandleColor(view, handle));
    // Round handles turn, pointed ones slant.
    const bool corner = Handle::IsCorner(handle), ofFrame = Handle::IsOfFrame(handle);
    if (ofFrame && m_dragMode == DragMode::Rotate && corner)
        painter.drawEllipse(place);
    else if (ofFrame && m_dragMode == DragMode::Slant && !corner)
        painter.drawPolygon(QPolygonF(
            {{at.x(), place.top()}, {place.right(), at.y()}, {at.x(), place.bottom()}, {place.left(), at.y()}}));
    else
        painter.drawRect(place);
}

QColor CDrawObj::GetHandleColor(const EditHost &, int handle) const
{
    return Handle::IsOfFrame(handle) ? QColor(Qt::white) : QColor(Qt::yellow);
}

void CDrawObj::DrawSideLengths(DrawContext &context) const
{
    if (!m_measure.showDimensions || m_measure.sides.isEmpty())
        return;
    const CPathDiagram path = GetPathDiagram();
    const int n = path.Count();
    LengthText how{m_measure.textStyle,
                   fromColorRef(m_measure.textStyle.color),
                   m_measure.textOffset,
                   path.GetTurnSense() == 1,
                   {}};
    for (int i = 0; i < n && i < m_measure.sides.size(); ++i) {
        const QLineF line(path.GetPoint(i), path.GetPoint((i + 1) % n));
        // Side i runs from point i to the next one. The last side wraps round, with 4 points from
        // point 3 to point 0, and exists only in a closed path.
        if (m_measure.sides[i].showLength && (i + 1 < n || path.IsClosedPath()))
            DrawLengthText(context.painter, line, FormatLength(GetLengthOf(i, line), m_scale), how);
    }
}

// A typed length is exact where the points are rounded; it no longer counts once the side was changed.
double CDrawObj::GetLengthOf(int side, const QLineF &line) const
{
    // Typed lengths are in millimetres, the points in units of 0.1 mm. A typed 25.4 becomes 254
    // and stands for a side measuring 253.2; once the side measures 260, the difference is 6 and
    // the measured length counts.
    const double given = m_measure.sides[side].givenLength * 10;
    return std::abs(given - line.length()) < 2 ? given : line.length();
}
