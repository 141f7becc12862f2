/*
 * Selects, moves, reshapes and nudges objects. A press picks a mode: dragging a handle, moving the
 * selection or drawing a rubber band; without one, mouse moves only update cursor and hint. The
 * state of the selected objects at the press is kept in m_starts, from which moves are reckoned.
 * The first real change sets m_changed and opens the undo step m_step, which Drop commits on
 * release and OnCancel takes back. Reset clears what belongs to a press but leaves m_step alone,
 * so whoever ends a drag has to deal with the step as well.
 */
#include "editor/view/SelectTool.h"

#include "editor/document/InsertClones.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"
#include "editor/view/Snapping.h"

#include <QKeyEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr quint64 settleTime = 150; // milliseconds after a press in which a shaking hand moves nothing
constexpr double settlePixels = 3;
constexpr quint64 nudgePause = 3000; // arrow keys closer together are one undo step

// The handle of the selection at a point; 0 when there is none. Where several meet, the last selected has it.
int handleAt(const CDrawView &view, QPoint at, CDrawObj **owner)
{
    // The owner is written on a hit only, so callers set it to null beforehand; for m_pressed,
    // Reset does that.
    const CDrawObjList &selection = view.GetSelection();
    for (auto object = selection.crbegin(); object != selection.crend(); ++object) {
        if (const int handle = (*object)->IsEditable() ? (*object)->HitTest(at, &view, true) : 0) {
            *owner = *object;
            return handle;
        }
    }
    return 0;
}

// The group between whose members a point lies: pictures take a double click themselves.
CDrawObj *groupAround(const CDrawView &view, QPoint at)
{
    // Searched from the end, so of overlapping groups the later one in the list is found. Groups
    // within other groups are passed over.
    const CDrawObjList &objects = view.GetDocument()->GetObjects();
    const auto found = std::find_if(objects.crbegin(), objects.crend(), [at](const CDrawObj *object) {
        return object->IsImageGroup() && !object->IsGrouped() && object->IsShown() && object->GetOutline().contains(at);
    });
    return found == objects.crend() ? nullptr : *found;
}

// Null when the object is selected itself, and none of its marks.
CImageGuideBox *frameOfSelectedMarks(CDrawObj *object)
{
    auto *frame = dynamic_cast<CImageGuideBox *>(object);
    return frame && frame->HasMark() && frame->GetMarkSelected(-1) ? frame : nullptr;
}

// The marks of a piece of equipment change places.
bool RotateMarks(CDrawView &view, bool up)
{
    auto *frame = dynamic_cast<CImageGuideBox *>(view.GetSingleSelection());
    // A false result makes OnKeyDown report the space key as not handled. With fewer than two
    // marks there is nothing to exchange.
    if (!frame || !frame->IsEquipmentFrame() || frame->GetMarkCount() < 2 || frame->IsProtected())
        return false;
    Transaction change(view);
    frame->RotateMarks(up);
    change.commit();
    return true;
}

// What the mouse can do where it is.
QString hoverHint(CDrawView &view, const CDrawObj *object, bool onHandle)
{
    // While points are edited, their prompt goes before hints about handles and objects.
    if (const QString points = view.Points().GetPrompt(); !points.isEmpty())
        return points;
    if (onHandle)
        return u"ドラッグで形や大きさを変えます"_s;
    if (object && object->GetKind() == ObjectKind::Fitting && !object->IsProtected())
        return u"ダブルクリックでドアや窓の種類が変わります"_s;
    if (object)
        return object->IsProtected() ? QString() : u"クリックで選択、ドラッグで移動します"_s;
    return view.GetDocument()->GetObjects().isEmpty()
               ? u"挿入メニューから図形や画像を置きます。ファイルをドロップすることもできます"_s
               : u"ドラッグで囲んで選択します"_s;
}

} // namespace

void CSelectTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    Reset(view);
    m_down = event;
    m_handle = handleAt(view, event.at, &m_pressed);
    const CDrawObj *at = view.ObjectAt(event.at);
    if (at && at->GetRelatedObject()) // a caption lies where its frame does
        at = at->GetRelatedObject();
    if (!m_handle && (!at || at->GetOuterGroupId() == -1))
        view.CloseOpenGroups(); // a press outside ends work on their members
    auto *frame = dynamic_cast<CImageGuideBox *>(m_handle ? m_pressed : nullptr);
    if (const int mark = frame ? frame->GetMarkOfHandle(m_handle) : -1; mark >= 0) {
        // A press on a mark that is selected already leaves the selection as it is, so marks of
        // several frames can be dragged together. On an unselected mark without Shift, only its
        // own frame stays selected.
        const bool adds = event.modifiers & Qt::ShiftModifier || frame->GetMarkSelected(mark);
        if (frame->HasMark() && !adds && view.GetSelection().size() > 1)
            view.Select(frame);
        frame->OnMouseDownAt(&view, event.at); // with Shift, further marks are selected, too
    }
    // A handle goes before the object under it, and an object before the paper. The object is
    // looked up anew, because the variable above may name the frame of a caption and closing
    // groups may have changed what is found here.
    if (m_handle)
        PressHandle(view);
    else if (CDrawObj *object = view.ObjectAt(event.at))
        PressObject(view, *object);
    else
        PressPaper(view);
    // Collected last, since the press itself may change the selection.
    for (CDrawObj *object : view.GetSelection())
        m_starts.push_back({object});
}

void CSelectTool::PressHandle(CDrawView &view)
{
    m_mode = Mode::Handle;
    m_gripStart = m_pressed->GetHandle(m_handle);
    // Keeps the handle from jumping to the pointer. With the handle at (100, 100) and a press at
    // (103, 98), this is (-3, 2); when the pointer gets to (203, 98), the handle goes to (200,
    // 100).
    m_grip = m_gripStart - m_down.at;
    view.viewport()->update();
}

void CSelectTool::PressObject(CDrawView &view, CDrawObj &object)
{
    const bool shift = m_down.modifiers & Qt::ShiftModifier;
    // Deselecting and typing are only noted here and happen on release, because the press may
    // still become a drag.
    if (!view.IsSelected(&object))
        view.Select(&object, shift);
    else if (shift)
        m_deselectOnClick = &object;
    else if (view.GetSelection().size() == 1 && object.HitTestText(m_down.at))
        m_typeOnClick = &object;
    if (!view.IsSelected(&object)) // protected and free objects do not mix
        return;
    m_pressed = &object;
    m_mode = Mode::Move;
    // GetTravel compares the snapped pointer with this, so both ends of the way are snapped alike.
    m_snappedDown = view.SnapPoint(m_down.at);
    object.OnMouseDownAt(&view, m_down.at);
    // A handle found only now turns the move into a handle drag: PressHandle replaces the mode set
    // above.
    m_handle = object.IsEditable() ? object.GetLooseHandleAt(m_down.at) : 0;
    if (m_handle)
        PressHandle(view);
}

void CSelectTool::PressPaper(CDrawView &view)
{
    if (!(m_down.modifiers & Qt::ShiftModifier))
        view.ClearSelection();
    m_mode = Mode::RubberBand;
    // With both corners at the press the band is null, and Paint draws nothing until the mouse has
    // moved.
    m_band = QRectF(m_down.at, m_down.at);
}

void CSelectTool::Hover(CDrawView &view, const ToolEvent &event)
{
    CDrawObj *owner = nullptr;
    const int handle = handleAt(view, event.at, &owner);
    const CDrawObj *object = handle ? owner : view.ObjectAt(event.at);
    if (handle)
        m_cursor = owner->GetHandleCursor(handle);
    else if (object)
        m_cursor = object->IsProtected() ? Qt::ArrowCursor : Qt::SizeAllCursor;
    else
        m_cursor = view.GuideLines().CursorAt(event.at);
    const auto *frame = dynamic_cast<const CImageGuideBox *>(owner);
    const quint64 revision = object ? view.GetDocument()->GetRevision() : 0;
    // The text is fetched again only for another object or after a change to the document, not on
    // each mouse move.
    if (m_told.object != object || m_told.revision != revision) // the text may ask a file server
        m_told = {object, revision, object ? object->GetInfoText() : QString()};
    const QString info = frame && frame->IsLeaderHandle(handle)
                             ? u"ドラッグで引出線を動かします。ダブルクリックで直線や折れ線に変わります"_s
                             : m_told.text;
    emit view.statusText(info.isEmpty() ? hoverHint(view, object, handle) : info);
}

void CSelectTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    // A hand that shakes while it clicks moves nothing.
    const bool settled = m_changed || (event.time - m_down.time > settleTime &&
                                       (event.client - m_down.client).manhattanLength() >= settlePixels);
    // Time and distance must both be exceeded: 40 pixels within 100 milliseconds still do nothing.
    // No way is lost by that, as it is measured from the press. Once something has changed, small
    // moves count as well.
    if (m_mode != Mode::None && !settled)
        return;
    switch (m_mode) {
    case Mode::None:
        Hover(view, event);
        break;
    case Mode::RubberBand:
        // The band changes no object, so it sets the flag itself and opens no undo step through
        // BeginChange.
        if (!std::exchange(m_changed, true))
            view.BeginDrag({});
        m_band.setBottomRight(event.at);
        view.viewport()->update();
        break;
    case Mode::Move:
        m_typeOnClick = m_deselectOnClick = nullptr; // it is a drag, also where the grid lets nothing move
        MoveObjects(view, event);
        break;
    case Mode::Handle:
        DragHandle(view, event);
        // Tested after the drag, since TakeMarkOut may have reset the tool and left no pressed
        // object.
        if (m_pressed && m_pressed->GetKind() == ObjectKind::Wall)
            emit view.statusText(m_pressed->GetInfoText()); // its length
        break;
    }
    view.GetBoard().Undo().FollowPlans();
}

void CSelectTool::BeginChange(CDrawView &view, bool onlyMoves)
{
    if (m_changed)
        return;
    m_changed = true;
    // TakeMarkOut may have opened the step already, and its new frame has to stay in the same one.
    if (!m_step)
        m_step.emplace(view);
    if (m_mode == Mode::Handle)
        for (CDrawObj *object : view.GetSelection())
            if (object == m_pressed || m_handle <= Handle::Left) // the others have no part in its marks and points
                object->BeginTrack(m_handle);
    view.BeginDrag(view.GetSelection(), onlyMoves);
}

// How far the selection goes: the pointer's way, the first object on what it catches, with Shift along one axis.
QPoint CSelectTool::GetTravel(const CDrawView &view, const ToolEvent &event) const
{
    const QPoint way = event.at - m_down.at, caught = view.SnapPoint(event.at) - m_snappedDown;
    // Nothing moves while the pointer still catches the same point as at the press, even if it has
    // gone a few units.
    if (caught.isNull())
        return caught;
    // What the pointer catches on an object counts. A grid counts once, for the object: else it moves twice as far.
    const bool onObject =
        Snapping(view).ToObjectPoint(event.at, view.GetBoard().DefaultAttributes().snapPosition).has_value();
    QPoint by = onObject ? caught : way;
    // The box of the first object is snapped in its turn and the difference added. If the way is
    // 47 and the box starts at 10, it comes to 57; caught at 60, it makes the travel 50. The other
    // objects go the same way and keep their distances.
    const Rect first = m_starts.front().seen.translated(by);
    by += view.SnapRect(first).topLeft() - first.topLeft();
    // Whoever pulls a wall along one axis doesn't want the other, on which typed lengths lie beside the grid. A door is
    // pulled along its wall, which may stand obliquely.
    const CDrawObj &object = *m_starts.front().object;
    const bool isDoor = object.GetKind() == ObjectKind::Fitting, isPlan = object.HasExactPoints() || object.KeepsForm();
    const bool straight = event.modifiers & Qt::ShiftModifier;
    const QTransform axes = QTransform().rotate(isDoor && !straight ? object.GetAngle() : 0);
    // The way as seen along the door. For a door turned by 90 degrees, a way of (0, 40) becomes
    // (40, 0): 40 along its wall and 0 across.
    const QPointF own = axes.inverted().map(QPointF(way));
    const double along = std::max(std::abs(own.x()), std::abs(own.y())),
                 across = std::min(std::abs(own.x()), std::abs(own.y()));
    // Parts of plans keep to one axis while the way across is less than a tenth of the way along:
    // (100, 9) is held, (100, 10) goes free. Shift holds any object, however oblique the way.
    if (!straight && !(isPlan && across * 10 < along))
        return by;
    QPointF only = axes.inverted().map(QPointF(by));
    // The axis is chosen by the pointer's way, not by the snapped one, and at equal lengths it is
    // the first. The result is then turned back to the axes of the page.
    std::abs(own.x()) >= std::abs(own.y()) ? only.setY(0) : only.setX(0);
    return axes.map(only).toPoint();
}

void CSelectTool::MoveObjects(CDrawView &view, const ToolEvent &event)
{
    if (m_starts.empty() || view.GetSelection().AnyProtected())
        return;
    const QPoint by = GetTravel(view, event);
    // Before the first change no travel means nothing to do. Later it has to go through, as it
    // brings the objects back to where they began.
    if (!m_changed && by.isNull())
        return;
    BeginChange(view, true);
    // With Ctrl the originals stay, and outlines show where the copies will lie.
    const bool copies = event.modifiers & Qt::ControlModifier;
    // Reckoned from the start each time, so snapping doesn't add up over many moves, and pressing
    // Ctrl halfway puts the originals back.
    for (const Start &start : m_starts)
        start.object->MoveTo(copies ? start.position : start.position.translated(by), &view);
    if (copies || m_copies)
        view.viewport()->update();
    // Set before FindSet, which looks for no set while copies are made. Paint and Drop take the
    // offset from here.
    m_copies = copies ? std::optional(by) : std::nullopt;
    FindSet(view, event);
}

// True means that the drag goes on, with the new frame or, if no mark was held, with the old one.
// After false the tool has been reset, and the caller must not touch m_pressed.
bool CSelectTool::TakeMarkOut(CDrawView &view)
{
    auto *frame = dynamic_cast<CImageGuideBox *>(m_pressed);
    const int mark = frame && frame->HasMark() ? frame->GetMarkOfHandle(m_handle) : -1;
    if (mark < 0)
        return true;
    if (frame->IsGroup()) {
        Reset(view);
        view.ShowMessage(u"グループ商品は、コピーできません。"_s);
        return false;
    }
    // Opened before the frame is added, so that cancelling takes the frame away again.
    m_step.emplace(view);
    CImageGuideBox *own = AddProductFrame(*view.GetDocument(), frame->CopyMark(mark));
    own->UpdateEquipTexts(&view);
    view.Select(own);
    // From here on the drag belongs to the new frame: pressed object, handle and starts change
    // together, and the frame it was copied from stays as it is.
    m_pressed = own;
    m_handle = own->GetHandleOfMark(0);
    m_starts = {{own}};
    own->BeginTrack(m_handle);
    m_tookOut = true;
    return true;
}

void CSelectTool::FindSet(CDrawView &view, const ToolEvent &event)
{
    // Remembered so that the view is painted once more when a set is no longer found, which
    // removes the bar.
    const bool before = m_joins.has_value();
    m_joins.reset();
    CImageGuideBox *frame = PlacedProduct(view.GetSingleSelection());
    if (view.GetProductDrags() && !m_copies && !(event.modifiers & Qt::AltModifier) && frame && !frame->IsGroupMember())
        if (const auto bar = view.GetProductDrags()->findSet(*frame, event.at))
            m_joins = {event.at, *bar};
    if (before || m_joins)
        view.viewport()->update();
}

bool CSelectTool::GiveMarks(CDrawView &view, QPoint at)
{
    auto *frame = IsEquipImageFrame(m_pressed) ? static_cast<CImageGuideBox *>(m_pressed) : nullptr;
    // A mark just taken out as a copy is not given away, and a handle that belongs to no mark has
    // nothing to give.
    if (!frame || m_tookOut || !frame->HasMark() || frame->GetMarkOfHandle(m_handle) < 0)
        return false;
    const CDrawObjList &objects = view.GetDocument()->GetObjects();
    // Takes the last matching frame in the list that lies under the pointer and shows the same
    // product. IsEquipImageFrame is asked first, as the casts rely on it.
    const auto found = std::find_if(objects.crbegin(), objects.crend(), [&](const CDrawObj *object) {
        return object != frame && IsEquipImageFrame(object) && object->IsEditable() && !object->IsGroupMember() &&
               object->GetPositionRef().normalized().contains(at) &&
               IdentityOf(*static_cast<const CImageGuideBox *>(object)) == IdentityOf(*frame);
    });
    if (found == objects.crend())
        return false;
    auto *other = static_cast<CImageGuideBox *>(*found);
    // The way back to where the handle was grabbed: from (100, 100) to (400, 250) it is (-300,
    // -150).
    const QPoint back = m_gripStart - frame->GetHandle(m_handle);
    // GiveMarksTo is told no mark, so the dragged one is selected first if none is.
    if (!frame->GetMarkSelected(-1))
        frame->SetMarkSelected(frame->GetMarkOfHandle(m_handle), CImageGuideBox::MarkSelected);
    // Emptied so that the rest of Drop doesn't go on working with the frame that gave its marks.
    m_starts.clear();
    m_pressed = nullptr;
    view.Select(other);
    frame->GiveMarksTo(*other, back);
    return true;
}

void CSelectTool::DragHandle(CDrawView &view, const ToolEvent &event)
{
    const QPoint to = event.at + m_grip;
    // Ctrl counts only until the first change; pressed later in the drag, it takes nothing out.
    if (!m_changed && event.modifiers & Qt::ControlModifier && !view.IsCropping() && !TakeMarkOut(view))
        return;
    BeginChange(view, false);
    if (view.IsCropping()) {
        m_pressed->TrackCropHandle(m_handle, to, &view);
        return;
    }
    // Handles numbered above Handle::Left are marks and points. Those just resize, and the rest of
    // the selection doesn't follow them as it follows a frame.
    const bool ofFrame = m_handle <= Handle::Left;
    const DragMode mode = ofFrame ? m_pressed->GetDragMode() : DragMode::Resize;
    const bool turns = mode == DragMode::Rotate && Handle::IsCorner(m_handle);
    // Turning and slanting by the steps of a grid would only jump.
    const bool catches = mode == DragMode::Resize && !m_pressed->IsFreeHandle(m_handle);
    // Has to be read before TrackHandle: the marks selected in other frames move by the difference
    // that this one step makes.
    const QPoint before = m_pressed->GetHandle(m_handle);
    const bool isPoint = !m_pressed->IsOnFrame(m_handle);
    m_pressed->TrackHandle(m_handle, catches ? view.SnapPoint(to) : to, &view);
    const CImageGuideBox *marked = frameOfSelectedMarks(m_pressed);
    for (const Start &start : m_starts) {
        CImageGuideBox *other = frameOfSelectedMarks(start.object);
        if (other && other != m_pressed && marked && marked->GetMarkOfHandle(m_handle) >= 0)
            other->MoveSelectedMarks(m_pressed->GetHandle(m_handle) - before);
    }
    // The parts of a plan would come apart. What was drawn on a picture follows that.
    const bool isPlan = m_pressed->KeepsForm() || std::ranges::any_of(m_starts, [](const Start &start) {
                            return start.object->GetKind() == ObjectKind::Wall ||
                                   start.object->GetKind() == ObjectKind::DimensionLine;
                        });
    if (!ofFrame || isPoint || m_starts.size() < 2 || isPlan)
        return;
    // Used without a check for the end: handles are found on selected objects, and those are
    // listed in m_starts. TakeMarkOut lists its new frame there, too.
    const auto own = std::find_if(m_starts.begin(), m_starts.end(),
                                  [this](const Start &start) { return start.object == m_pressed; });
    // The width of what is nearly upright tells nothing about that of others.
    const Rect &was = own->position, now = m_pressed->GetPositionRef();
    // For a box 10 wide and 400 high the limit is 20, so its width gives the factor 1, while a
    // height going from 400 to 600 gives 1.5. A side of 0 never gets to the division.
    const int thin = std::max(std::abs(was.width()), std::abs(was.height())) / 20;
    const auto factor = [=](int before, int now) { return std::abs(before) > thin ? double(now) / before : 1; };
    for (const Start &start : m_starts) {
        if (start.object == m_pressed || !start.object->IsEditable())
            continue;
        // Others turn by the same difference, not to the same angle: when the pressed object goes
        // from 10 to 55 degrees, one that began at 30 comes to 75.
        if (turns && start.object->CanRotate())
            start.object->TurnTo(start.angle + m_pressed->GetAngle() - own->angle, &view);
        else if (mode == DragMode::Resize)
            start.object->ResizeBy(m_handle, factor(own->position.width(), now.width()),
                                   factor(own->position.height(), now.height()), &view);
    }
}

void CSelectTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    const bool changed = m_changed;
    if (changed && m_mode == Mode::Move && view.IsOverAnotherBoard(event.client)) {
        OnCancel(view); // beside their own paper they would be out of sight
        view.ShowMessage(u"別のボードへは、コピーと貼り付けで移せます。"_s);
        return;
    }
    view.EndDrag();
    if (m_mode == Mode::RubberBand) {
        if (changed)
            view.SelectInRect(Rect::around(m_band.normalized()), event.modifiers & Qt::ShiftModifier);
    } else if (changed) {
        Drop(view, event);
    } else if (m_deselectOnClick) {
        view.Deselect(m_deselectOnClick);
    }
    // What is needed after Reset is copied before it. Typing and following a link come last, when
    // the tool holds no press any more.
    CDrawObj *typeInto = changed ? nullptr : m_typeOnClick;
    // Ctrl has to be the only modifier; together with Shift the click follows no link.
    const bool clicked = !changed && m_mode == Mode::Move && event.modifiers == Qt::ControlModifier;
    CDrawObj *linked = clicked ? m_pressed : nullptr;
    Reset(view);
    if (linked && linked->HasHyperLinks()) {
        if (view.GetSingleSelection() != linked)
            view.Select(linked);
        emit view.linkClicked();
        return;
    }
    if (typeInto)
        view.TypeInto(*typeInto, event.at);
}

void CSelectTool::Drop(CDrawView &view, const ToolEvent &event)
{
    // One ending applies, and the order decides: copies, joining a set, giving marks back, a mark
    // taken out, and last the catching on other objects. Drop is called after a changed move or
    // handle drag only, so BeginChange has opened the step that is committed below.
    if (m_copies) {
        CDrawDoc &page = *view.GetDocument();
        view.Select(InsertClones(
            page, CloneObjects(view.GetSelection()),
            {.samePage = true, .offset = *m_copies, .exclusiveButtons = page.Settings().exclusiveButtons}));
    } else if (m_joins) {
        auto &frame = static_cast<CImageGuideBox &>(*view.GetSingleSelection());
        view.ClearSelection();
        view.Select(view.GetProductDrags()->joinSet(view, frame, m_joins->at));
    } else if (m_mode == Mode::Handle && GiveMarks(view, event.at)) {
        // they are back in their places
    } else if (m_tookOut) {
        if (view.GetProductDrags())
            view.GetProductDrags()->takeOut(static_cast<CImageGuideBox &>(*m_pressed));
    } else if (m_mode == Mode::Move && !(event.modifiers & Qt::AltModifier)) {
        // The pressed object decides what is caught, and the whole selection is shifted by its
        // difference. Alt leaves it where it was dropped.
        const Rect now = m_pressed->GetDisplayRect().normalized();
        const QPoint by = Snapping(view).MovedToObjects(now).topLeft() - now.topLeft();
        for (const Start &start : m_starts)
            start.object->Offset(by.x(), by.y(), &view);
    }
    QList<CImageGuideBox *> moved;
    for (const Start &start : m_starts) {
        start.object->TrackFinished(m_handle);
        if (IsEquipObject(start.object))
            moved += static_cast<CImageGuideBox *>(start.object);
    }
    // Done before the commit, so that whatever this changes is undone together with the move.
    if (m_mode == Mode::Move && !m_copies && !m_joins && !moved.isEmpty() && view.GetProductDrags())
        view.GetProductDrags()->settle(moved);
    m_step->commit();
    m_step.reset();
}

void CSelectTool::OnLButtonDblClk(CDrawView &view, const ToolEvent &event)
{
    Reset(view);
    CDrawObj *owner = nullptr;
    const int handle = handleAt(view, event.at, &owner);
    if (auto *frame = dynamic_cast<CImageGuideBox *>(owner); frame && frame->IsLeaderHandle(handle)) {
        Transaction change(view);
        frame->ChangeLeaderKind();
        return change.commit();
    }
    // Where no object is hit, the point may still lie between the members of a group, which is
    // then taken instead.
    CDrawObj *object = view.ObjectAt(event.at);
    if (!object)
        object = groupAround(view, event.at);
    if (!object || !object->IsEditable())
        return;
    const CDrawObjList &selection = view.GetSelection();
    const auto texts = std::count_if(selection.begin(), selection.end(),
                                     [](const CDrawObj *selected) { return selected->IsTextObject(); });
    if (texts > 1 && object->IsTextObject() && view.IsSelected(object)) {
        view.EditText(nullptr); // all of them together
        return;
    }
    if (view.GetSingleSelection() != object)
        view.Select(object);
    // On a mark the double click opens the properties; elsewhere the object decides for itself
    // what it does.
    if (const auto *frame = dynamic_cast<const CImageGuideBox *>(object); frame && frame->MarkAt(event.at) >= 0)
        view.EditProperties(object); // those of the mark
    else
        object->OnDoubleClick(&view, event.at);
    if (CDrawObj *text = view.GetEditedObject()) // the object itself may be gone
        view.TypeInto(*text, event.at);
}

void CSelectTool::OnRButtonDown(CDrawView &view, const ToolEvent &event)
{
    // A right press during a drag cancels it and opens no menu.
    if (m_mode != Mode::None) {
        OnCancel(view);
        return;
    }
    CDrawObj *object = view.ObjectAt(event.at);
    if (object && !view.IsSelected(object))
        view.Select(object);
    if (object && object->IsImageGuideBox())
        object->OnMouseDownAt(&view, event.at); // the menu is about the frame or one of its marks
    // With Shift held over an object, the menu opens only when several are selected.
    if (!object || !(event.modifiers & Qt::ShiftModifier) || view.GetSelection().size() > 1)
        view.OpenContextMenu(object, event.client.toPoint());
}

bool CSelectTool::OnKeyDown(CDrawView &view, QKeyEvent &event)
{
    QPoint by;
    switch (event.key()) {
    case Qt::Key_Left:
        by = {-1, 0};
        break;
    case Qt::Key_Right:
        by = {1, 0};
        break;
    case Qt::Key_Up:
        by = {0, -1};
        break;
    case Qt::Key_Down:
        by = {0, 1};
        break;
    case Qt::Key_Space:
        return RotateMarks(view, event.modifiers() & Qt::ShiftModifier);
    default:
        return false;
    }
    if (view.GetSelection().isEmpty())
        return false;
    const CProfileInfo &options = view.GetBoard().DefaultAttributes();
    // With moveX at 2.5 a press goes 25 board units, and with Shift and a moveFactor of 4 it goes
    // 100. Ctrl alone makes it 1 unit, Ctrl and Shift make it 4.
    if (!(event.modifiers() & Qt::ControlModifier)) // with it, the smallest step there is
        by = {qRound(by.x() * options.moveX * 10), qRound(by.y() * options.moveY * 10)};
    if (event.modifiers() & Qt::ShiftModifier)
        by *= options.moveFactor;
    Nudge(view, by, event.timestamp());
    return true;
}

// Presses that follow each other closely are one undo step, unless something else was done between.
void CSelectTool::Nudge(CDrawView &view, QPoint by, quint64 time)
{
    if (view.GetSelection().AnyProtected())
        return;
    CUndoDataPool &undo = view.GetBoard().Undo();
    // The pause between two presses counts, not the whole time: presses at 0, 2.5 and 5 seconds
    // make one step. Another edit changes the revision, and a mouse press clears m_nudgeStep;
    // either one starts a new step.
    const bool goesOn = m_nudgeStep == undo.Revision() && time - m_lastNudge < nudgePause;
    m_lastNudge = time;
    Transaction change(view);
    for (CDrawObj *object : view.GetSelection()) {
        if (CImageGuideBox *frame = frameOfSelectedMarks(object))
            frame->MoveSelectedMarks(by);
        else
            object->Offset(by.x(), by.y(), &view);
    }
    change.commit();
    if (goesOn)
        undo.JoinLast();
    // Read after the joining, so that it is the revision the next press will find.
    m_nudgeStep = undo.Revision();
}

void CSelectTool::OnCancel(CDrawView &view)
{
    // The pointers are cleared before the step is taken back, as that also removes a frame which
    // TakeMarkOut had added.
    view.EndDrag();
    Reset(view);
    m_step.reset(); // all lies again where it was
}

void CSelectTool::Reset(CDrawView &view)
{
    // Asked before the members are cleared, since they tell whether a band, a bar or outlines are
    // still on the screen.
    if (m_mode == Mode::RubberBand || m_copies || m_joins)
        view.viewport()->update();
    m_joins.reset();
    m_tookOut = false;
    m_mode = Mode::None;
    m_handle = 0;
    m_changed = false;
    m_pressed = m_deselectOnClick = m_typeOnClick = nullptr;
    m_starts.clear();
    m_copies.reset();
    m_nudgeStep.reset();
    m_band = {};
}

QCursor CSelectTool::GetCursor(const CDrawView &) const
{
    return m_mode == Mode::RubberBand ? QCursor(Qt::ArrowCursor) : m_copies ? QCursor(Qt::DragCopyCursor) : m_cursor;
}

void CSelectTool::Paint(QPainter &painter, const CDrawView &view) const
{
    // Band and bar are mapped to the window here and drawn without a transform; the outlines below
    // are drawn in board units with the painter transformed.
    if (!m_band.isNull())
        DrawTrackerRect(painter, view.Transform().matrix().mapRect(m_band.normalized()));
    if (m_joins) {
        const QRectF bar = view.Transform().matrix().mapRect(m_joins->bar.toRectF());
        painter.fillRect(bar, QColor(255, 0, 0, 128));
    }
    if (!m_copies)
        return;
    painter.save();
    painter.setTransform(view.Transform().matrix(), true);
    // The originals haven't moved, so their outlines are shifted by the offset at which Drop will
    // insert the copies.
    painter.translate(*m_copies);
    for (const Start &start : m_starts)
        start.object->DrawDragOutline(painter);
    painter.restore();
}
