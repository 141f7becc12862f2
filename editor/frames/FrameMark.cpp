#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ImageGuideBox.h"

// The mark of a piece of equipment: on the plan where it stands, and as a label above its frame.

namespace {

constexpr int labelHeight = 40, labelGap = 5; // 0.1 mm

} // namespace

bool CImageGuideBox::HasMark() const
{
    return IsEquipmentFrame() && m_frame.equipment.markNumber > 0;
}

QRectF CImageGuideBox::GetMarkBox() const
{
    QRectF box(0, 0, m_frame.equipment.markWidth, m_frame.equipment.markHeight);
    box.moveCenter(GetAnchor());
    return box;
}

void CImageGuideBox::DrawAnchorMark(DrawContext &context) const
{
    const CEquipInfo &mark = m_frame.equipment;
    EquipMark::DrawMarkSymbol(context.painter, GetMarkBox(), mark.markNumber, fromColorRef(mark.markColour),
                              mark.markLineWidth / 10.0, mark.markAngle);
}

void CImageGuideBox::DrawMark(DrawContext &context) const
{
    if (!HasMark() || !IsShown())
        return;
    const CEquipInfo &mark = m_frame.equipment;
    const QColor color = fromColorRef(mark.markColour);
    const double lineWidth = mark.markLineWidth / 10.0;
    if (m_leader.anchorMarkerShown && HasAnchor() && !IsGrouped())
        DrawAnchorMark(context);
    if (IsMarkOnlyFrame() || mark.markHeight <= 0)
        return;
    const double scale = std::min(1.0, double(labelHeight) / mark.markHeight);
    QRectF label({}, QSizeF(mark.markWidth, mark.markHeight) * scale);
    const Rect frame = GetPositionRef().normalized();
    label.moveBottomLeft(QPointF(frame.left, frame.top - labelGap - (labelHeight - label.height()) / 2));
    EquipMark::DrawMarkSymbol(context.painter, label, mark.markNumber, color, lineWidth * scale);
}

QRectF CImageGuideBox::GetMarkBounds() const
{
    if (!HasMark())
        return {};
    const CEquipInfo &mark = m_frame.equipment;
    QRectF bounds = GetPositionRef().normalized().toRectF().adjusted(0, -labelHeight - labelGap, mark.markWidth, 0);
    if (m_leader.anchorMarkerShown && HasAnchor()) {
        const double reach = std::hypot(mark.markWidth, mark.markHeight) / 2 + mark.markLineWidth / 10.0;
        bounds |= QRectF(GetAnchor() - QPointF(reach, reach), QSizeF(reach, reach) * 2);
    }
    return bounds;
}

void CImageGuideBox::GetMarkFields(PROPINFO &info) const
{
    if (!IsEquipmentFrame())
        return;
    const CEquipInfo &mark = m_frame.equipment;
    info.parts |= PROPINFO::Mark;
    info.mark = {.number = std::max(mark.markNumber, 0),
                 .width = mark.markWidth,
                 .height = mark.markHeight,
                 .lineWidth = mark.markLineWidth,
                 .angle = mark.markAngle,
                 .color = fromColorRef(mark.markColour)};
}

void CImageGuideBox::SetMarkFields(const PROPINFO &info)
{
    CEquipInfo &mark = m_frame.equipment;
    mark.markNumber = info.mark.number.value_or(mark.markNumber);
    mark.markWidth = info.mark.width.value_or(mark.markWidth);
    mark.markHeight = info.mark.height.value_or(mark.markHeight);
    mark.markLineWidth = info.mark.lineWidth.value_or(mark.markLineWidth);
    mark.markAngle = info.mark.angle.value_or(mark.markAngle);
    if (info.mark.color)
        mark.markColour = toColorRef(*info.mark.color);
}
