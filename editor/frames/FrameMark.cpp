/*
 * Lets the marks of an equipment frame stand, move and be chosen apart from the frame itself. The
 * first mark is the frame's own, centred on its anchor; the others belong to frames reached
 * through GetMarkObject, and most loops here go over all of them by index. Which marks are
 * selected decides what a drag, a deletion or the property page applies to. With none selected,
 * the page applies to them all.
 */
#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawEdit.h"
#include "platform/Geometry.h"

// The marks of a piece of equipment: on the plan, wherever it stands.

static constexpr double rim = EquipMark::planRim;

bool CImageGuideBox::HasMark() const
{
    return IsEquipmentFrame() && m_frame.equipment.markNumber > 0;
}

QRectF CImageGuideBox::GetMarkBox() const
{
    // The box is not turned. Whoever needs the outline of a turned mark has to apply its angle.
    QRectF box(0, 0, m_frame.equipment.markWidth, m_frame.equipment.markHeight);
    box.moveCenter(GetAnchor());
    return box;
}

void CImageGuideBox::SetEquipInfo(const CEquipInfo &info)
{
    // The new data is stored in any case. Linked parts take the colour only when it has really
    // changed, so that a colour given to them separately survives other edits.
    const quint32 before = std::exchange(m_frame.equipment, info).markColour;
    if (info.markColour == before || info.markNumber <= 0)
        return;
    if (info.colourLinks & CEquipInfo::Leader)
        m_leader.color = info.markColour;
    if (info.colourLinks & CEquipInfo::FrameLine)
        m_style.pen.color = info.markColour;
    if (info.colourLinks & CEquipInfo::Fill)
        m_style.brush.color = toColorRef(info.GetFillColor());
    if (CDrawEdit *quantity = GetCaption(CaptionLine::Other))
        quantity->SetTextColor(fromColorRef(info.markColour));
}

const CDrawObj *CImageGuideBox::FindPlan() const
{
    // A link of -1 means no plan. Other frames are images, too, and must not be taken for one.
    if (GetDocument() && GetLinkId() != -1)
        for (const CDrawObj *object : GetDocument()->GetObjects())
            if (object->GetSerialId() == GetLinkId() && object->IsImage() && !object->IsImageGuideBox())
                return object;
    return nullptr;
}

CEquipInfo CImageGuideBox::GetEquipInfoOnPlan() const
{
    CEquipInfo info = m_frame.equipment;
    const CDrawObj *plan = HasMark() && HasAnchor() ? FindPlan() : nullptr;
    const Rect place = plan ? plan->GetPositionRef().normalized() : Rect();
    // Guards the divisions below. Without a plan or a size the data goes out unchanged.
    if (place.isEmpty() || info.markWidth <= 0 || info.markHeight <= 0)
        return info;
    const double width = place.width(), height = place.height();
    // Shares of the plan, so that they hold at any scale: a mark 50 wide on a plan 2000 wide gives
    // 0.025, and one 500 from its left edge gives 0.25. The line width is a share of the mark
    // instead.
    info.planRelative = {info.markWidth / width, info.markHeight / height, double(info.markLineWidth) / info.markWidth,
                         (GetAnchor().x() - place.left) / width, (GetAnchor().y() - place.top) / height};
    return info;
}

bool CImageGuideBox::IsShown() const
{
    // A frame that is only a mark has no box to show or hide, so the flag of its mark answers for
    // it.
    return IsMarkOnlyFrame() ? m_leader.anchorMarkerShown : CImageBalloon::IsShown();
}

bool CImageGuideBox::Intersects(const Rect &area) const
{
    return IsMarkOnlyFrame() ? GetMarkBox().intersects(area.normalized().toRectF()) : CImageBalloon::Intersects(area);
}

int CImageGuideBox::MarkAt(QPoint at) const
{
    for (int i = ShowsMarks() ? GetMarkCount() : 0; i-- > 0;) // the last one lies above the others
        if (GetMarkObject(i)->GetMarkBox().contains(at))
            return i;
    return -1;
}

void CImageGuideBox::DrawAnchorMark(DrawContext &context) const
{
    const CEquipInfo &mark = m_frame.equipment;
    const QRectF box = GetMarkBox();
    // Stored in tenths: 5 means a width of 0.5.
    const double lineWidth = mark.markLineWidth / 10.0;
    EquipMark::DrawMarkSymbol(context.painter, box, mark.markNumber, fromColorRef(mark.markColour), lineWidth,
                              mark.markAngle, rim);
}

void CImageGuideBox::FollowPicture(const Rect &before, const Rect &after)
{
    if (!IsMarkOnlyFrame()) // which lies where its mark is
        CImageBalloon::FollowPicture(before, after);
    KeepMarksOn(before, after);
}

void CImageGuideBox::KeepMarksOn(const Rect &before, const Rect &after)
{
    for (int i = 0; HasAnchor() && i < GetMarkCount(); ++i)
        MoveMark(i, SpotAfter(GetMarkPosition(i), before, after));
}

QPoint CImageGuideBox::LeaveMark(QPoint towards) const
{
    const QRectF box = GetMarkBox();
    // Turned about its own centre, so the anchor stays inside and the way out meets the outline.
    const QTransform turn = About(box.center(), QTransform().rotate(-m_frame.equipment.markAngle));
    const QPolygonF outline = turn.map(QPolygonF(box)); // closed
    const QLineF way(GetAnchor(), towards);
    QPointF at;
    // The first corner is repeated at the end, which makes four edges. If the next point lies
    // inside the mark, none is met and the centre is the answer.
    for (qsizetype i = 1; i < outline.size(); ++i)
        if (way.intersects({outline[i - 1], outline[i]}, &at) == QLineF::BoundedIntersection)
            return at.toPoint();
    return GetAnchor();
}

void CImageGuideBox::DrawMarks(DrawContext &context) const
{
    if (!HasMark() || !HasAnchor() || !m_leader.anchorMarkerShown)
        return;
    for (int i = 0; i < GetMarkCount(); ++i)
        GetMarkObject(i)->DrawAnchorMark(context);
}

QRectF CImageGuideBox::GetMarkBounds() const
{
    QRectF bounds;
    // The same conditions as in DrawMarks, so marks that are not drawn do not enlarge the bounds.
    if (!HasMark() || !HasAnchor() || !m_leader.anchorMarkerShown)
        return bounds;
    for (int i = 0; i < GetMarkCount(); ++i) {
        const CEquipInfo &mark = GetMarkObject(i)->m_frame.equipment;
        // Half the diagonal covers the mark at every angle: 30 by 40 gives 25. Line width and rim
        // come on top.
        const double reach = std::hypot(mark.markWidth, mark.markHeight) / 2 + mark.markLineWidth / 10.0 + rim;
        bounds |= QRectF(GetMarkPosition(i) - QPointF(reach, reach), QSizeF(reach, reach) * 2);
    }
    return bounds;
}

// ---- Work on single marks

bool CImageGuideBox::AddMarksBeside(int count, bool below)
{
    return count > 0 && AddMarks(FindPlacesBeside(count, below ? 1 : 0));
}

// To the side where most of them find room. What finds none stands on the last place, so that the quantity is right.
QList<QPoint> CImageGuideBox::FindPlacesBeside(int count, int firstRow) const
{
    constexpr int inRow = 10, usual = 50;
    const QPoint start = GetAnchor();
    // Marks without a size are laid out as if they were 50 by 50.
    const QSize size(m_frame.equipment.markWidth < 1 ? usual : m_frame.equipment.markWidth,
                     m_frame.equipment.markHeight < 1 ? usual : m_frame.equipment.markHeight);
    const CDrawObj *plan = FindPlan();
    const auto isOnPlan = [&](QPoint at) {
        return plan &&
               plan->GetPositionRef().normalized().toRectF().contains(plan->GetTransform().inverted().map(QPointF(at)));
    };
    const Rect page({}, GetDocument()->GetExtent());
    const bool startsOnPlan = isOnPlan(start);
    // Marks that begin on the plan stay on it. Others may use the whole page.
    const auto isOnGround = [&](QPoint at) { return startsOnPlan ? isOnPlan(at) : page.contains(at); };
    QList<QRectF> taken; // also by other products, but not by parts of a set, which share their spots
    for (const CDrawObj *object : GetDocument()->GetObjects()) {
        const auto *frame = dynamic_cast<const CImageGuideBox *>(object);
        const bool counts = frame == this || (frame && frame->HasMark() && frame->GetAnchor() != start);
        for (int i = 0; counts && i < frame->GetMarkCount(); ++i)
            taken += frame->GetMarkObject(i)->GetMarkBox();
    }
    const auto isTaken = [&](QPoint at) {
        const QRectF box(at - QPointF(size.width(), size.height()) / 2, size);
        return std::ranges::any_of(taken, [&](const QRectF &mark) { return mark.intersects(box); });
    };
    QList<QPoint> best;
    // Right and down first, then left and down, right and up, left and up. The first direction
    // with room for all wins; otherwise the one with most places, and the earlier one on a tie.
    for (const QPoint way : {QPoint(1, 1), QPoint(-1, 1), QPoint(1, -1), QPoint(-1, -1)}) {
        QList<QPoint> places;
        const auto place = [&](int row, int column) {
            return start + QPoint(column * size.width() * way.x(), row * size.height() * way.y());
        };
        // The search in a direction ends at the first row whose beginning is off the ground. For
        // 12 marks from row 0 on free ground, the start is taken by the first mark, so 9 go beside
        // it and 3 into the next row.
        for (int row = firstRow; places.size() < count && isOnGround(place(row, 0)); ++row)
            for (int column = 0; places.size() < count && column < inRow; ++column)
                if (const QPoint at = place(row, column); isOnGround(at) && !isTaken(at))
                    places += at;
        if (places.size() > best.size())
            best = places;
        if (best.size() == count)
            return best;
    }
    const QPoint last = best.isEmpty() ? start : best.last();
    // If 5 are wanted and 3 found, the last two share the third place.
    best.resize(count, last);
    return best;
}

int CImageGuideBox::GetMarkOfHandle(int handle) const
{
    // The start is mark 0 even where there is no mark, so callers that need one must check. Mark 1
    // has FirstMarkHandle, mark 2 the one after it, and numbers past the last mark give -1.
    if (handle == FirstLeaderHandle)
        return 0;
    return handle >= FirstMarkHandle && handle - FirstMarkHandle + 1 < GetMarkCount() ? handle - FirstMarkHandle + 1
                                                                                      : -1;
}

int CImageGuideBox::GetLooseHandleAt(QPoint at) const
{
    const int mark = MarkAt(at);
    return mark < 0 ? 0 : GetHandleOfMark(mark);
}

void CImageGuideBox::OnMouseDownAt(EditHost *view, QPoint at)
{
    CImageBalloon::OnMouseDownAt(view, at);
    const int mark = MarkAt(at);
    // A press on a selected mark keeps the selection, so that several can be dragged together.
    if (mark >= 0 && GetMarkSelected(mark))
        return;
    if (mark < 0 || !view || !(view->Modifiers() & Qt::ShiftModifier))
        SetMarkSelected(-1, 0);
    // Written again without the flag of the leading mark, so that only the one pressed last leads.
    for (int i = 0; mark >= 0 && i < GetMarkCount(); ++i)
        if (GetMarkSelected(i))
            SetMarkSelected(i, MarkSelected);
    if (mark >= 0)
        SetMarkSelected(mark, MarkSelected | LeadingMark); // others are aligned to it
    if (view)
        view->InvalObj(this);
}

bool CImageGuideBox::SelectMarksIn(const Rect &area)
{
    bool any = false;
    for (int i = 0; i < GetMarkCount(); ++i) {
        const QPoint at = GetMarkPosition(i);
        // MarkAt finds nothing while the marks are not shown, which keeps hidden ones out of the
        // selection.
        if (!area.normalized().contains(at) || MarkAt(at) < 0)
            continue;
        SetMarkSelected(i, MarkSelected);
        any = true;
    }
    return any;
}

void CImageGuideBox::OnListMembership(bool added)
{
    CImageBalloon::OnListMembership(added);
    if (added) // what was selected last time
        SetMarkSelected(-1, 0);
}

void CImageGuideBox::BeginTrack(int handle)
{
    CImageBalloon::BeginTrack(handle);
    const int mark = ShowsMarks() ? GetMarkOfHandle(handle) : -1;
    // A mark taken by its handle without being selected becomes the only selected one.
    // MoveSelectedMarks would otherwise move different marks.
    if (mark >= 0 && !GetMarkSelected(mark)) {
        SetMarkSelected(-1, 0);
        SetMarkSelected(mark, MarkSelected);
    }
}

// A frame around it, so that its number can still be read.
void CImageGuideBox::DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const
{
    const int mark = ShowsMarks() ? GetMarkOfHandle(handle) : -1;
    const CImageGuideBox *frame = mark < 0 ? nullptr : GetMarkObject(mark);
    if (!frame)
        return CImageBalloon::DrawHandleMarker(painter, view, handle);
    if (!IsMarkChosen(mark))
        return;
    // Two pixels outside the rim at any zoom.
    const double by = rim + 2 * view.UnitsPerPixel();
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(GetHandleColor(view, handle), 2 * view.UnitsPerPixel()));
    painter.drawEllipse(frame->GetMarkBox().adjusted(-by, -by, by, by));
}

void CImageGuideBox::MoveSelectedMarks(QPoint by)
{
    if (m_leader.anchorLocked || by.isNull())
        return;
    Invalidate();
    for (int i = 0; i < GetMarkCount(); ++i)
        if (GetMarkSelected(i) || GetMarkCount() == 1)
            MoveMark(i, GetMarkPosition(i) + by);
    Invalidate();
    SetDocModified();
}

void CImageGuideBox::ResetMarkLayout()
{
    // The second mark stands one height below the first, each later one half a width further down.
    // With 50 by 50 at y = 1000 they are at 1050, 1075 and 1100.
    QPoint at = GetAnchor() + QPoint(0, m_frame.equipment.markHeight);
    for (int i = 1; i < GetMarkCount(); ++i) {
        MoveMark(i, at);
        at.ry() += GetMarkObject(i)->m_frame.equipment.markWidth / 2;
    }
    SetDocModified();
}

void CImageGuideBox::ChangeMarks(const std::function<void(CEquipInfo &)> &change)
{
    // The frame itself is included even if it has no marks. All are gathered before the first
    // change, and SetEquipInfo passes a new colour on to linked parts.
    QList<CImageGuideBox *> marks{this};
    for (int i = 0; i < GetMarkCount(); ++i)
        if (CImageGuideBox *mark = GetMarkObject(i); mark && mark != this)
            marks += mark;
    for (CImageGuideBox *mark : marks) {
        CEquipInfo look = mark->GetEquipInfo();
        change(look);
        mark->SetEquipInfo(look);
    }
}

void CImageGuideBox::RotateMarks(bool up)
{
    std::vector<std::tuple<CEquipInfo, QPoint, quint8>> marks;
    const int count = GetMarkCount();
    if (count < 2)
        return;
    // All are copied first, because the loop below overwrites them one by one.
    for (int i = 0; i < count; ++i)
        marks.emplace_back(GetMarkObject(i)->m_frame.equipment, GetMarkPosition(i), GetMarkSelected(i));
    // Up turns A, B, C into C, A, B, and down into B, C, A. Place and selection travel with the
    // look, so only the order changes and nothing moves on the plan.
    std::rotate(marks.begin(), up ? marks.end() - 1 : marks.begin() + 1, marks.end());
    for (int i = 0; i < count; ++i) {
        const auto &[look, place, flags] = marks[size_t(i)];
        GetMarkObject(i)->m_frame.equipment = look;
        MoveMark(i, place);
        SetMarkSelected(i, flags);
    }
    SetDocModified();
}

void CImageGuideBox::RemoveSelectedMarks()
{
    // From the back, so that removing one does not shift those still to be looked at. The last
    // remaining mark is kept.
    for (int i = GetMarkCount(); i-- > 0 && GetMarkCount() > 1;)
        if (GetMarkSelected(i))
            RemoveMark(i);
}

// Without all its marks the frame goes, too.
bool CImageGuideBox::DeleteGuarded(EditHost *view)
{
    int selected = 0;
    for (int i = 0; i < GetMarkCount(); ++i)
        selected += GetMarkSelected(i) != 0;
    // With none or all selected, the whole frame is meant.
    if (selected == 0 || selected == GetMarkCount())
        return CImageBalloon::DeleteGuarded(view);
    RemoveSelectedMarks();
    return true;
}

void CImageGuideBox::GetMarkFields(PROPINFO &info) const
{
    if (!IsEquipmentFrame())
        return;
    PROPINFO marks;
    for (int i = 0; i < GetMarkCount(); ++i) {
        // If some are selected, the page shows only those; otherwise it shows all. Their values
        // are merged into one set of fields.
        if (GetMarkSelected(-1) && !GetMarkSelected(i))
            continue;
        PROPINFO one;
        one.parts = PROPINFO::Mark;
        one.mark = PROPINFO::MarkFields::Of(GetMarkObject(i)->m_frame.equipment);
        marks.MergeMixed(one);
    }
    info.parts |= PROPINFO::Mark;
    info.mark = marks.mark;
}

void CImageGuideBox::SetMarkFields(const PROPINFO &info)
{
    const bool some = GetMarkSelected(-1);
    for (int i = 0; i < GetMarkCount(); ++i)
        if (CImageGuideBox *frame = GetMarkObject(i); frame != this && (!some || GetMarkSelected(i)))
            frame->SetMarkFields(info);
    // With a selection that does not include the first mark, the frame's own data stays as it is.
    if (some && !GetMarkSelected(0))
        return;
    CEquipInfo mark = m_frame.equipment;
    info.mark.ApplyTo(mark);
    SetEquipInfo(mark);
}
