/*
 * Draws a group as one figure made from the outlines of its members. GetRegion collects up to two
 * outlines and CombineOutlines joins them by the mode; drawing and hit testing both start from
 * that region, so they agree on the shape. The members stay on the page as objects, and SetShown
 * decides which of them are visible beside the figure. A change of mode therefore has to pass
 * through SetCombineMode, which renews their visibility.
 */
#include "editor/drawobj/DrawCombine.h"

#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredTags.h"

namespace {
const ArchiveClass<CDrawCombine> registration("CDrawCombine");

// What comes out of joining areas is open where it began, and its line would lack a side.
QPainterPath closed(const QPainterPath &area)
{
    QPainterPath path;
    path.setFillRule(area.fillRule());
    for (int i = 0; i < area.elementCount(); ++i) {
        const QPainterPath::Element point = area.elementAt(i);
        // A new start ends the part before it, so that part is closed first. At the first element
        // there is nothing to close yet; the last part is closed after the loop.
        if (point.isMoveTo() && i > 0)
            path.closeSubpath();
        if (point.isMoveTo())
            path.moveTo(point);
        else if (point.isLineTo())
            path.lineTo(point);
        else if (i + 2 < area.elementCount()) // two control points, then the end
            path.cubicTo(point, area.elementAt(i + 1), area.elementAt(i + 2));
        // A curve takes up three elements: one that begins at 5 also uses 6 and 7, so i moves to 7
        // here and the loop goes on with 8.
        i += point.isCurveTo() ? 2 : 0;
    }
    path.closeSubpath();
    return path;
}
} // namespace

QPainterPath CombineOutlines(const QPainterPath &first, const QPainterPath &second, CDrawCombine::Mode mode)
{
    using Mode = CDrawCombine::Mode;
    switch (mode) {
    case Mode::Intersection:
        return closed(first.intersected(second));
    case Mode::Union:
        return closed(first.united(second));
    case Mode::ExclusiveOr:
        // What either covers, less what both cover.
        return closed(first.united(second).subtracted(first.intersected(second)));
    case Mode::Difference:
        return closed(first.subtracted(second));
    // None and Copy, as well as unknown numbers from a file, give the first outline unchanged.
    default:
        return first;
    }
}

void CDrawCombine::CopyAttributesTo(CDrawObj &target) const
{
    if (auto *combine = dynamic_cast<CDrawCombine *>(&target))
        combine->m_mode = m_mode;
    CDrawGroup::CopyAttributesTo(target);
}

// Members are taken in their order, which matters for Difference: the second is cut out of the
// first. A nested combination contributes its own joined region. Open lines enclose no area and
// are passed over, except with ExclusiveOr, and do not use up one of the two places.
QPainterPath CDrawCombine::GetRegion() const
{
    QList<QPainterPath> figures;
    for (const CDrawObj *member : GetMembers()) {
        if (figures.size() == 2)
            break;
        if (const auto *inner = dynamic_cast<const CDrawCombine *>(member))
            figures.append(inner->GetRegion());
        else if (!member->IsOpenOutline() || m_mode == Mode::ExclusiveOr)
            figures.append(member->GetOutline());
    }
    if (figures.isEmpty())
        return GetOutline();
    return figures.size() == 1 ? figures.first() : CombineOutlines(figures[0], figures[1], m_mode);
}

void CDrawCombine::SetCombineMode(Mode mode)
{
    m_mode = mode;
    // The group's own state stays the same; the call is made for the members, whose visibility
    // depends on the new mode.
    SetShown(IsShown());
}

void CDrawCombine::SetShown(bool on)
{
    CDrawObj::SetShown(on);
    for (CDrawObj *member : GetMembers())
        member->SetShown(on && (m_mode == Mode::None || (m_mode == Mode::Union && member->IsOpenOutline())));
}

void CDrawCombine::Draw(DrawContext &context) const
{
    if (!IsShown() || m_mode == Mode::None)
        return;
    const QPainterPath region = GetRegion();
    PaintOutline(context, {m_style, region, Rect::around(region.boundingRect()), {}, false, true});
}

bool CDrawCombine::Intersects(const Rect &area) const
{
    // For a joined figure the centre of the area decides: an area from 0 to 10 both ways hits if
    // the region contains (5, 5). A hole in the figure is therefore not hit, nor is a figure that
    // the area touches at its edge alone.
    return m_mode == Mode::None ? CDrawGroup::Intersects(area)
                                : GetRegion().contains(area.normalized().toRectF().center());
}

void CDrawCombine::StoreExtraData(CSerializeDataList &list) const
{
    CDrawGroup::StoreExtraData(list);
    list.SetValue<qint32>(StoredTag::CombineMode, qint32(m_mode));
}

void CDrawCombine::LoadExtraData(const CSerializeDataList &list)
{
    CDrawGroup::LoadExtraData(list);
    // Data without this entry gives Union, the same as a new object has.
    m_mode = Mode(list.Value<qint32>(StoredTag::CombineMode).value_or(qint32(Mode::Union)));
}
