/*
 * Joins the tools, the page on show and the undo steps of its board: it keeps the selection, the
 * text edited in place and the object being drawn. Tools and objects call in here, changes are
 * enclosed by BeginTransaction and EndTransaction, and the signals of the page come back to
 * repaint, to renew a running drag and to report the selection. The selection holds plain
 * pointers, which an undo step makes stale, so whatever must outlast a step is remembered by
 * object id and looked up afterwards. Typing and begun figures have to be ended before the page is
 * exchanged.
 */
#include "editor/view/DrawView.h"

#include "common/Composition.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "editor/document/Derived.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/frames/ImageGroup.h"
#include "editor/show/MMediaObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/LinkedBoxes.h"
#include "editor/view/DragLayers.h"
#include "editor/view/MediaStage.h"
#include "editor/view/Snapping.h"

#include <QDesktopServices>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr int dragReports = 40; // milliseconds between two looks at the selection while it is dragged

} // namespace

CDrawView::CDrawView(CMultiDoc &board, ToolBox &tools, QWidget *parent)
    : QAbstractScrollArea(parent), m_board(board), m_tools(tools), m_guides(*this), m_points(*this)
{
    setFrameShape(NoFrame);
    // Without tracking, Qt reports moves only while a button is down, and tools also want those
    // without one.
    viewport()->setMouseTracking(true);
    // Qt no longer clears the background, so painting has to cover the whole exposed area itself.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    setAcceptDrops(true);
    m_qualityTimer.setSingleShot(true);
    connect(&m_qualityTimer, &QTimer::timeout, this, [this] {
        m_draft = false;
        RenewDrag();
        viewport()->update();
    });
    connect(&m_caretTimer, &QTimer::timeout, this, &CDrawView::BlinkCaret);
    connect(&m_edgeTimer, &QTimer::timeout, this, &CDrawView::ScrollAtEdge);
    // Input methods ask again whether and where one can type.
    connect(this, &CDrawView::selectionChanged, this, [this] { updateMicroFocus(); });
    // Queued: undo takes the selection away and brings it back at once.
    const auto endCropping = [this] {
        if (!IsCropping())
            m_cropped.reset();
    };
    connect(this, &CDrawView::selectionChanged, this, endCropping, Qt::QueuedConnection);
    // Single shot, so that a run of changed objects ends in one selectionChanged, sent when
    // control is back in the event loop.
    m_changeTimer.setSingleShot(true);
    connect(&m_changeTimer, &QTimer::timeout, this, &CDrawView::selectionChanged);
    connect(&m_tools, &ToolBox::toolChanged, this, [this] {
        UpdateCursor();
        emit statusText(m_tools.Current().GetPrompt());
        viewport()->update();
    });
    // The pointer to the page has to be given up while the page still exists, because SetPage ends
    // editing and clears the selection in it.
    connect(&m_board, &CMultiDoc::pageAboutToBeRemoved, this, [this](CDrawDoc *page) {
        if (page == m_page)
            SetPage(nullptr);
    });
    connect(&m_board, &CMultiDoc::linksRenewed, this, [this] {
        // Only noted here. ApplyPlace reads it after an undo step, which may bring back objects
        // with the links of before.
        m_haveLinksChanged = true;
        if (m_productDrags)
            m_productDrags->keepClear(m_board);
        viewport()->update();
        emit selectionChanged();
    });
}

CDrawView::~CDrawView()
{
    if (m_page)
        GiveUpTool(); // tools are shared by all views and must not keep this one's objects
    m_tools.Forget(*this);
    m_tools.disconnect(this); // panels that go with this view may still change the tool
}

void CDrawView::SetProductDrags(const ProductDrags &drags)
{
    // What keepClear does to the board here is no edit by the user: a board that was unmodified is
    // set back to that, and one with unsaved changes keeps its mark.
    const bool modified = m_board.IsModified();
    m_productDrags = drags;
    drags.keepClear(m_board); // files of plans may have changed since it was saved
    if (!modified)
        m_board.SetModifiedFlag(false);
}

// ---- Page

void CDrawView::SetPage(CDrawDoc *page)
{
    if (page == m_page)
        return;
    // All this needs the former page still in m_page: text and figures are settled in it, and its
    // objects are told that they are no longer selected. EndEditing comes before GiveUpTool, so
    // that what can stand is kept before the rest is dropped.
    if (m_page) {
        EndEditing();
        GiveUpTool();
        CloseOpenGroups();
        ClearSelection();
        m_page->disconnect(this);
        m_guides.DeselectAll();
        if (m_stage)
            m_stage->StopAll();
    }
    // The layers hold pointers to objects of the former page.
    m_drag.reset();
    m_page = page;
    if (page) {
        // Runs before the signals are connected, so its changes are not reported here one by one.
        // The repaint at the end covers them.
        RenewFields(*page);
        if (page->GetObjects().Any(&CDrawObj::IsMovieObject))
            Stage().ReadStills(*page);
        connect(page, &CDrawDoc::areaChanged, this, [this](const Rect &area, CDrawObj *object) {
            InvalRect(area);
            if (const auto *group = object ? dynamic_cast<CImageGroup *>(object->GetTopGroup()) : nullptr;
                group && group->IsOpen())
                InvalObj(group); // its frame follows the members
            FollowInDrag(object);
        });
        connect(page, &CDrawDoc::objectChanged, this, [this](CDrawObj *object) {
            InvalObj(object);
            // One answer for all objects that a command or a drag changes.
            if (!m_changeTimer.isActive() && IsSelected(object))
                m_changeTimer.start(m_drag ? dragReports : 0);
        });
        connect(page, &CDrawDoc::objectAboutToBeRemoved, this, &CDrawView::ForgetObject);
        connect(page, &CDrawDoc::objectsChanged, this, [this] {
            RenewDrag();
            viewport()->update();
        });
        connect(page, &CDrawDoc::settingsChanged, this, [this] {
            UpdateScrollSizes();
            RenewDrag();
            viewport()->update();
        });
    }
    if (m_fitted)
        FitPage();
    else
        UpdateScrollSizes();
    viewport()->update();
    emit statusText(m_tools.Current().GetPrompt()); // what lay under the pointer is gone
    emit pageChanged(page);
    emit selectionChanged();
}

void CDrawView::ForgetObject(CDrawObj *object)
{
    // The object still exists at this moment, and its bounds are needed to repaint the place it
    // leaves.
    InvalObj(object);
    if (m_selection.removeAll(object))
        emit selectionChanged();
    ForgetInDrag(object);
    if (m_stage)
        m_stage->Stop(dynamic_cast<CMMediaObj *>(object));
}

// ---- Selection

void CDrawView::Select(CDrawObj *object, bool add)
{
    if (!add)
        ClearSelection();
    // Select(nullptr) therefore just empties the selection, and with add it does nothing.
    if (!object || (!object->IsShown() && !object->LeavesMark()))
        return;
    // Matters only with add, since a plain call has just emptied the selection: picking an object
    // a second time takes it out again.
    if (IsSelected(object)) {
        Deselect(object);
        return;
    }
    // Protected and free objects never mix, so that a command means the same for all that is selected.
    for (const CDrawObj *other : m_selection)
        if (other->IsProtected() != object->IsProtected())
            return;
    if (!m_selection.isEmpty())
        InvalObj(m_selection.last()); // it no longer leads
    m_selection.append(object);
    object->OnListMembership(true);
    InvalObj(object);
    emit selectionChanged();
}

// The list must not be m_selection itself, which is emptied before the list is read.
void CDrawView::Select(const CDrawObjList &objects)
{
    ClearSelection();
    // One free object is enough to leave the protected ones out: of three free and two protected
    // objects three are selected, while a list of protected ones alone is taken whole.
    const bool someFree = !objects.isEmpty() && !objects.All(&CDrawObj::IsProtected);
    for (CDrawObj *object : objects) {
        if (!object->IsShown() || IsSelected(object) || (someFree && object->IsProtected()))
            continue;
        m_selection.append(object);
        object->OnListMembership(true);
        InvalObj(object);
    }
    // If nothing was taken, ClearSelection has already reported the loss of a former selection.
    if (!m_selection.isEmpty())
        emit selectionChanged();
}

void CDrawView::SelectWhole(CDrawObj &object)
{
    Select(object.IsGrouped() ? object.GetTopGroup() : &object);
}

void CDrawView::Deselect(CDrawObj *object)
{
    if (!m_selection.contains(object))
        return;
    InvalObj(object);
    m_selection.removeAll(object);
    if (!m_selection.isEmpty())
        InvalObj(m_selection.last()); // it leads now
    object->OnListMembership(false);
    emit selectionChanged();
}

void CDrawView::ClearSelection()
{
    if (m_selection.isEmpty())
        return;
    for (CDrawObj *object : m_selection)
        InvalObj(object);
    // The list is emptied before the objects are told, so that one which asks the view meanwhile
    // finds itself no longer selected.
    const CDrawObjList former = std::exchange(m_selection, {});
    for (CDrawObj *object : former)
        object->OnListMembership(false);
    emit selectionChanged();
}

void CDrawView::SelectInRect(const Rect &area, bool add)
{
    if (!m_page)
        return;
    // Select starts from nothing, so with add the present selection is put into the new list
    // first. The test with contains keeps its objects from entering twice.
    CDrawObjList found = add ? m_selection : CDrawObjList();
    // Mode 1 takes what the frame touches, otherwise an object has to lie in it completely.
    const bool partly = m_board.DefaultAttributes().selectionMode == 1;
    CDrawObjList captions; // they go with their frames: framed alone, they are meant themselves
    for (CDrawObj *object : m_page->GetObjects()) {
        if (object->IsShown() && !object->IsProtected() && !object->IsGrouped() &&
            (partly ? object->Intersects(area) : object->IsInRect(area)) && !found.contains(object))
            (object->HasOwner() ? captions : found).append(object);
    }
    const auto takesMarks = [&area](CDrawObj *object) {
        auto *frame = dynamic_cast<CImageGuideBox *>(object);
        return frame && !frame->IsProtected() && frame->SelectMarksIn(area);
    };
    // A plan that is framed only in part is the ground of its marks.
    const auto isGround = [&area](const CDrawObj *object) {
        return object->IsImage() && !object->IsImageGuideBox() && !object->IsInRect(area);
    };
    CDrawObjList marked;
    // all_of is true for an empty list as well, so a frame that catches no object at all still
    // looks for marks. One ordinary object that was caught is enough to leave the marks alone.
    if (captions.isEmpty() && std::ranges::all_of(found, isGround))
        std::ranges::copy_if(m_page->GetObjects(), std::back_inserter(marked), takesMarks);
    if (marked.isEmpty())
        return Select(found.isEmpty() ? captions : found);
    Select(marked);
    std::ranges::for_each(marked, takesMarks); // a new selection has none
}

CDrawObj *CDrawView::ObjectAt(QPoint at) const
{
    if (!m_page)
        return nullptr;
    const CDrawObjList &objects = m_page->GetObjects();
    // Searched from the end of the list, where the objects drawn last are. Members of a group are
    // passed over, so the group object has to answer for them.
    for (auto it = objects.crbegin(); it != objects.crend(); ++it) {
        const bool seen = (*it)->IsShown() || (*it)->LeavesMark();
        if (!seen || (*it)->IsGrouped() || !(*it)->HitInside(at, this))
            continue;
        // Doors and windows lie in walls, whichever was drawn last.
        if ((*it)->GetKind() == ObjectKind::Wall) {
            // Searching on from the wall is enough: a door or window later in the list would have
            // been met by the outer loop before the wall.
            const auto door = std::find_if(it, objects.crend(), [&](const CDrawObj *object) {
                return object->GetKind() == ObjectKind::Fitting && !object->IsGrouped() && object->IsShown() &&
                       object->HitInside(at, this);
            });
            return door == objects.crend() ? *it : *door;
        }
        // The caption of a frame in a group is as good as the group.
        const CDrawObj *owner = (*it)->GetRelatedObject();
        return owner && owner->IsGrouped() ? owner->GetTopGroup() : *it;
    }
    return nullptr;
}

CDrawObj *CDrawView::NextNearest(const CDrawObjList &among)
{
    CDrawObj *current = GetSingleSelection();
    if (!current)
        return nullptr;
    // The order is kept between calls, because sorting anew around each object reached would jump
    // back and forth between two neighbours. With B 10 and C 30 units from A, calls starting at A
    // give B, C and then A again. It is sorted anew once the current object is not in it or the
    // number of objects differs.
    const bool stale = !m_nearestOrder.contains(current->GetId()) || m_nearestOrder.size() != among.size();
    if (stale) {
        const QPoint from = current->GetPositionRef().center();
        CDrawObjList sorted = among;
        std::ranges::stable_sort(sorted, [from](const CDrawObj *a, const CDrawObj *b) {
            const auto distance = [from](const CDrawObj *o) {
                const QPoint by = o->GetPositionRef().center() - from;
                // Cut to whole units. Objects equally far by that measure keep their order in the
                // list, as the sort is stable.
                return int(std::hypot(by.x(), by.y()));
            };
            return distance(a) < distance(b);
        });
        m_nearestOrder.clear();
        for (const CDrawObj *object : sorted)
            m_nearestOrder.append(object->GetId());
    }
    // Only those that the window shows, unless there is no other.
    const Rect seen = Rect::around(VisibleArea());
    const qsizetype count = m_nearestOrder.size(), from = m_nearestOrder.indexOf(current->GetId());
    // Starts behind the current object and wraps round, without trying that object itself. Ids
    // whose object has been removed since are passed over.
    for (qsizetype i = 1; i < count; ++i) {
        CDrawObj *next = m_page->FindObject(m_nearestOrder[(from + i) % count]);
        if (next && next->GetPositionRef().normalized().grown(1).intersects(seen))
            return next;
    }
    return current;
}

// ---- Undo

EditPlace CDrawView::GetPlace() const
{
    EditPlace place{m_page, {}};
    // The order is kept, since the last selected object leads and shall lead again after
    // ApplyPlace.
    for (const CDrawObj *object : m_selection)
        place.selection.append(object->GetId());
    return place;
}

void CDrawView::BeginTransaction(UndoScope scope)
{
    for (const CDrawObj *object : m_selection)
        InvalObj(object); // its handles may go
    // The place is noted before the change, as this is where undo returns to.
    m_board.Undo().Begin(GetPlace(), scope);
}

void CDrawView::EndTransaction(TransactionEnd how)
{
    // Asked before the step is closed: FollowChange may remove the page on show, which sets m_page
    // to null, and its index could then not be found any more.
    const int shown = m_board.GetPageIndex(m_page);
    switch (m_board.Undo().End(how, m_board.DefaultAttributes().undoDepth)) {
    case CUndoDataPool::Outcome::Inner:
    case CUndoDataPool::Outcome::Nothing:
        break;
    case CUndoDataPool::Outcome::Step:
        m_board.NoteChange();
        FollowChange();
        if (shown >= 0 && !m_page) { // a list of products needed its last pages no more
            // Normal pages stand at the end, so first is the index of the first of them. If index
            // 5 was shown and five pages remain, four of them normal, min(5, 5) - 1 gives 4, the
            // new last page, and the result cannot fall below 5 - 4 = 1.
            const int count = m_board.GetPageCount(), first = count - m_board.GetNormalPageCount();
            SetPage(m_board.GetPage(std::max(std::min(shown, count) - 1, first)));
        }
        for (const CDrawObj *object : m_selection)
            InvalObj(object);
        NotifySelectionChanged();
        if (const int cutOff = m_board.Undo().CountCutOff())
            emit statusText(u"用紙からはみ出したものが %1 点あります。"_s.arg(cutOff));
        break;
    case CUndoDataPool::Outcome::TakeBack:
        TakeBackUndo();
        break;
    }
}

void CDrawView::FollowChange()
{
    if (m_productDrags)
        m_productDrags->keepClear(m_board);
    RenewDerived(m_board);
}

void CDrawView::MarkStepAsTyping()
{
    m_board.Undo().MarkLastAsTyping();
}

void CDrawView::JoinTypingSteps(bool keep)
{
    // Joined first, so that one DropLast removes all that was typed and not just the last piece of
    // it.
    m_board.Undo().JoinTyping();
    if (!keep) {
        m_board.Undo().DropLast();
        return;
    }
    FollowChange(); // the text may be the price of a product
    emit m_board.undoChanged();
    emit selectionChanged();
}

void CDrawView::TakeBackUndo()
{
    // Not by ClearSelection, which would report a change and call objects that are about to be
    // replaced.
    m_selection.clear(); // the step brings other objects with the same ids
    if (const std::optional<EditPlace> place = m_board.Undo().TakeBackLast())
        ApplyPlace(*place);
}

void CDrawView::UndoRedo(bool redo)
{
    // A step shared by two boards, such as moving pages between them, bears the same number in
    // both. Zero means that it concerns this board alone.
    const quint64 common = m_board.Undo().GetCommon(redo);
    CDrawView *other = nullptr;
    // Other views answer through GoAlong by writing themselves into other. This works only with
    // direct connections, as the answer is read as soon as emit returns.
    if (common != 0)
        emit stepsTogether(common, redo, other);
    // Has to be settled before Step, which uses up the very step that is asked about here.
    const bool stays = common != 0 && !other && m_board.Undo().KeepPages(redo); // it would be in neither board
    Step(redo);
    if (stays)
        emit statusText(
            u"もう一方のボードがその後変更されたか閉じられたため、移したページはこのボードに残しました。"_s);
    if (!other)
        return;
    other->Step(redo);
    emit statusText(
        (redo ? u"「%1」でもやり直しました。"_s : u"「%1」でも元に戻しました。"_s).arg(other->m_board.GetTitle()));
}

void CDrawView::GoAlong(quint64 common, bool redo, CDrawView *&other)
{
    if (m_board.Undo().GetCommon(redo) == common)
        other = this;
}

// Takes one step back or forth and lets the user go on where they were. What is edited is noted by
// id, typing is paused, the step exchanges the objects, and then the text or the figure with the
// noted id is opened again.
void CDrawView::Step(bool redo)
{
    GiveUpTool();
    // Whoever takes a word or a point back wants to go on there.
    const CDrawObj *text = GetEditedObject(), *figure = m_points.Figure();
    const quint16 typedInto = text ? text->GetId() : NoObject, pointsOf = figure ? figure->GetId() : NoObject;
    const bool isNew = text && text->IsNewText();
    // Not EndTyping, which would join the single steps into one, so that undo would take back the
    // whole text instead of its last piece.
    PauseTyping();
    const EditPlace now = GetPlace();
    m_selection.clear(); // the step brings other objects with the same ids
    Result<> file;
    const LinkedTexts texts(m_board);
    // Without an answer from the undo data the place of before is applied, which also brings back
    // the selection just cleared.
    ApplyPlace(m_board.Undo().UndoRedo(now, redo, &file).value_or(now));
    texts.Follow(*this);
    ShowFailure(this, file);
    if (!m_page)
        return;
    CDrawObj *again = m_page->FindObject(typedInto);
    CDrawObj *waiting = GetSingleSelection(); // a new box that came back, before anything was typed
    // Redo can bring back a text box that is still empty. It is opened for typing although no text
    // was being edited before.
    const bool waits = redo && waiting && waiting->GetKind() == ObjectKind::TextBox && waiting->GetText().isEmpty();
    if (waits)
        again = waiting;
    if (again && IsSelected(again)) {
        // The object found is not the one that was edited, so it has to be told again that its
        // text is new. Only then can EndTyping still discard it.
        if (isNew || waits)
            again->ContinueNewText();
        again->StartInPlaceEdit(this);
        NotifySelectionChanged(); // the bars show what holds at the caret again
    }
    if (auto *again = dynamic_cast<CDrawPoly *>(m_page->FindObject(pointsOf)))
        m_points.Resume(*again);
}

void CDrawView::ApplyPlace(const EditPlace &place)
{
    m_guides.DeselectAll();
    SetPage(place.page);
    m_selection.clear();
    if (m_haveLinksChanged) // the step still has the former ones
        (void)RenewLinkedFiles(m_board);
    // Done before the ids are looked up, because renewing can remove the page on show. That is why
    // m_page is tested again below.
    RenewDerived(m_board);
    if (m_page)
        for (const quint16 id : place.selection)
            if (CDrawObj *object = m_page->FindObject(id))
                m_selection.append(object);
    viewport()->update();
    emit selectionChanged();
}

// ---- Editing in place, and objects under construction

CDrawObj *CDrawView::GetEditedObject() const
{
    for (CDrawObj *object : m_selection)
        if (object->IsEditing())
            return object;
    return nullptr;
}

void CDrawView::SetCropping(bool on)
{
    const CDrawObj *object = on ? GetSingleSelection() : nullptr;
    // Kept as an id, so that cropping goes on when undo brings the same object back as another
    // instance. Objects that are neither pictures nor OLE objects end it, as does switching it
    // off.
    m_cropped = object && (object->IsImage() || object->IsOleObject()) ? std::optional<int>(object->GetId())
                                                                       : std::nullopt;
}

bool CDrawView::IsCropping() const
{
    const CDrawObj *object = GetSingleSelection();
    // An empty m_cropped equals no id, so this is false while nothing is cropped.
    return object && m_cropped == object->GetId();
}

// A selected text box or shape takes the first character that is typed.
CDrawObj *CDrawView::GetTypingTarget() const
{
    CDrawObj *edited = GetEditedObject();
    return edited || m_selection.size() != 1 ? edited : m_selection.first();
}

void CDrawView::TypeInto(CDrawObj &text, QPoint at)
{
    // A click at the point is played to the text, so that the caret lands where the user pointed.
    // The events carry board units as local position and pixels of the view as global position.
    if (!text.StartInPlaceEdit(this))
        return;
    const QPointF client = DocToClient(at);
    QMouseEvent press(QEvent::MouseButtonPress, at, client, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    text.OnEditEvent(press, this);
    // The press needs its release, or the text would take later moves for a drag. No button is
    // named as held, just as Qt reports a release.
    QMouseEvent release(QEvent::MouseButtonRelease, at, client, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
    text.OnEditEvent(release, this);
}

// Keeps what can stand, unlike GiveUpTool. The tool is asked only if it is busy in this view,
// since the tools are shared with others.
void CDrawView::EndEditing()
{
    EndTyping();
    m_points.End();
    if (m_tools.IsBusyIn(*this))
        m_tools.Current().OnEndEditing(*this);
}

// The text keeps its single steps. The answer is the object that remains.
CDrawObj *CDrawView::PauseTyping()
{
    CDrawObj *object = GetEditedObject();
    if (!object)
        return nullptr;
    SettleComposition(); // it belongs to this text
    // The object may not outlive the end of its editing, so only the returned pointer may be used
    // from here on.
    CDrawObj *remaining = object->EndEdit(this);
    if (remaining)
        remaining->SetEditMode(false);
    return remaining;
}

void CDrawView::EndTyping()
{
    CDrawObj *remaining = PauseTyping();
    if (!remaining)
        return;
    const bool fresh = remaining->IsNewText();
    // New text that is refused leaves neither an object nor a step, so undo cannot bring the
    // discarded box back. Text that existed before is not put to this question.
    if (fresh && !remaining->AcceptNewContent(this, -1)) {
        remaining->Delete();
        JoinTypingSteps(false);
        return;
    }
    InvalObj(remaining);
    JoinTypingSteps(true);
}

void CDrawView::CloseOpenGroups()
{
    if (!m_page || m_page->CloseOpenGroup().isEmpty())
        return;
    // Members cannot stay selected by themselves once their group is closed.
    ClearSelection();
    viewport()->update();
}

// Takes three cases: a first object begins a drawing, another one replaces it without a new
// beginning, and null gives it up. PlaceUnderConstruction is the way to keep it.
void CDrawView::SetUnderConstruction(std::unique_ptr<CDrawObj> object)
{
    const bool begins = object && !m_construction;
    // The revision is noted only if the board was unmodified, so that giving up can restore that
    // state.
    if (begins)
        m_unchangedSince = m_board.IsModified() ? std::nullopt : std::optional(m_board.Undo().Revision());
    else if (!object && m_construction)
        ForgetDrawing();
    m_construction = std::move(object);
    // The drag is begun without moving objects: the page at rest is then painted once, and not
    // again with each move of the pointer.
    if (!m_construction)
        EndDrag();
    else if (!m_drag)
        BeginDrag({});
    if (begins)
        emit selectionChanged(); // undo means its points now
    viewport()->update();
}

// An object that is being drawn marks the board as changed, and is not part of it yet.
void CDrawView::ForgetDrawing()
{
    // If drawing began at revision 7 and is given up at 7, nothing else has happened and the mark
    // goes. At revision 8 a real step lies between, and it stays. An empty value equals no
    // revision, so a board that was modified before stays modified.
    if (m_unchangedSince == m_board.Undo().Revision())
        m_board.SetModifiedFlag(false);
    m_unchangedSince.reset();
}

CDrawObj *CDrawView::PlaceUnderConstruction(QPoint at)
{
    EndDrag();
    // Before the object enters the page, because the transaction there makes a real change, whose
    // mark must not be taken away.
    ForgetDrawing();
    // Moving leaves m_construction null, so that the next object handed to SetUnderConstruction
    // counts as a new beginning.
    CDrawObj *placed = m_construction ? PutIntoPage(std::move(m_construction), at) : nullptr;
    m_justDrawn = placed ? placed->GetId() : NoObject;
    return placed;
}

bool CDrawView::IsJustDrawn() const
{
    const CDrawObj *object = GetSingleSelection();
    return object && m_justDrawn != NoObject && object->GetId() == m_justDrawn;
}

CDrawObj *CDrawView::PutIntoPage(std::unique_ptr<CDrawObj> object, QPoint at)
{
    if (!m_page || !object)
        return nullptr;
    // Adding, joining the open group, selecting and OnPlaced belong to one transaction, so a
    // single undo takes all of it back.
    Transaction change(this);
    CDrawObj *placed = m_page->Add(std::move(object));
    // Both areas are grown by one unit, so an object that merely touches the edge of the group
    // joins it too. The new one is normalized first, as it may have been dragged to the left or
    // upwards.
    if (const CDrawObj *group = m_page->GetOpenGroup(); // what is drawn in it belongs to it
        group && group->GetDisplayRect().grown(1).intersects(placed->GetDisplayRect().normalized().grown(1)))
        placed->SetOuterGroupId(group->GetId());
    Select(placed);
    placed->OnPlaced(this, at);
    change.commit();
    // Only after the commit, since the mark goes to the last recorded step. The step that made the
    // box thus joins the typing in it, and a box left without accepted text disappears with both.
    if (placed->IsNewText())
        MarkStepAsTyping();
    return placed;
}

// ---- What objects ask of the editor

std::optional<ObjectPoint> CDrawView::CatchEnd(QPoint at, std::optional<QPointF> from) const
{
    // Alt switches off all catching, here and in the three methods that follow.
    if (!m_page || m_modifiers & Qt::AltModifier)
        return {};
    // Ends of objects come first, then walls, then the plain surface of a drawing. The first that
    // answers wins.
    if (auto end = Snapping(*this).ToObjectPoint(at, Snapping::Ends)) {
        // An end found on a measure line is passed on to the object which that line measures
        // there, if one of its points lies less than a unit away. Otherwise the line itself stays
        // the answer.
        if (const auto *line = dynamic_cast<const CMeasureLine *>(m_page->FindObject(quint16(end->object))))
            for (const CMeasureLine::Point &point : line->GetPoints()) // what that measures is meant
                if (QLineF(point.at, end->at).length() < 1)
                    end->object = point.objectId;
        return end;
    }
    if (const auto wall = Snapping(*this).ToWall(at, from, Snapping::WallLine::Measures))
        return wall;
    const bool onDrawing = std::ranges::any_of(m_page->GetObjects(), [at](const CDrawObj *object) {
        return object->IsImage() && object->KeepsForm() && object->IsShown() && object->Intersects(Rect(at, {0, 0}));
    });
    // On a drawing the point counts as it is, tied to no object, which -1 stands for. Beside it
    // there is no answer at all.
    return onDrawing ? std::optional(ObjectPoint{at, -1}) : std::nullopt;
}

std::optional<ObjectPoint> CDrawView::CatchWall(QPoint at, std::optional<QPointF> from) const
{
    return m_page && !(m_modifiers & Qt::AltModifier)
               ? Snapping(*this).ToWall(
                     at, from, m_modifiers & Qt::ShiftModifier ? Snapping::WallLine::ByAngle : Snapping::WallLine::Free)
               : std::nullopt;
}

QPoint CDrawView::SnapPoint(QPoint at, std::optional<QPoint> from) const
{
    return m_page && !(m_modifiers & Qt::AltModifier) ? Snapping(*this).Point(at, from) : at;
}

Rect CDrawView::SnapRect(const Rect &rect) const
{
    return m_page && !(m_modifiers & Qt::AltModifier) ? Snapping(*this).Moved(rect) : rect;
}

QPoint CDrawView::CursorPosition() const
{
    return m_transform.toDoc(viewport()->mapFromGlobal(QCursor::pos()));
}

void CDrawView::InvalObj(const CDrawObj *object)
{
    if (object)
        InvalRect(object->GetBoundRect(this));
}

void CDrawView::InvalRect(const Rect &area)
{
    // A crowd is painted as one picture, so the area of a single member says little. Qt merges the
    // repeated calls into one repaint.
    if (m_drag && m_drag->IsCrowd())
        return viewport()->update();
    // Lines may reach over their bounds by half a pixel, handles by their size.
    viewport()->update(m_transform.toClient(area.normalized()).toAlignedRect().adjusted(-8, -8, 8, 8));
}

void CDrawView::ShowMessage(const QString &text)
{
    // A message box in the middle of a drag would take the release of the button away from the
    // tool. The text therefore waits until the current event is done.
    if (IsToolHeld()) {
        // An object refuses to be dragged like this. It says so once, and the drag is over.
        if (m_refusal.isEmpty())
            QTimer::singleShot(0, this, [this] {
                // The tool has to let go first, or ShowMessage would only put the text off again.
                GiveUpTool();
                ShowMessage(std::exchange(m_refusal, {}));
            });
        // Further refusals before the timer fires replace the text without starting another timer,
        // so one box appears with the latest of them.
        m_refusal = text;
        return;
    }
    AppMessageBox(this, text);
}

std::optional<QString> CDrawView::ChooseFile(const FileQuestion &question)
{
    // Shared by all views while the program runs: the folder of the last chosen file serves
    // questions that name none.
    static QString last;
    FileDialogRequest request;
    request.save = question.mode == FileQuestion::Save;
    request.title = question.title;
    request.folder = question.folder.isEmpty() ? last : question.folder;
    request.name = question.name;
    for (const QString &filter : question.filters) { // "JPEG (*.jpg *.jpeg)"
        // The example becomes "JPEG|*.jpg;*.jpeg|". Each filter has to end with its bracket, as
        // the last character is cut off unseen.
        const qsizetype bracket = filter.lastIndexOf(u'(');
        const QString patterns = filter.mid(bracket + 1).chopped(1).replace(u' ', u';');
        request.filters += u"%1|%2|"_s.arg(filter.first(bracket).trimmed(), patterns);
    }
    const QString path = PromptFileName(this, request);
    // An empty path means that nothing was chosen, and the remembered folder stays.
    if (path.isEmpty())
        return {};
    last = QFileInfo(path).path();
    return path;
}

bool CDrawView::EditProperties(CDrawObj *object)
{
    // The view opens no dialog itself. True says that the request was passed on, not that anything
    // was changed.
    emit propertiesWanted(object);
    return true;
}

bool CDrawView::EditText(CDrawObj *object)
{
    emit textDialogWanted(object);
    return true;
}

bool CDrawView::EditSpecially(CDrawObj *object, QPoint at)
{
    // Without a special editor the answer is false, so the caller can go on in the ordinary way.
    return m_specialEditor && m_specialEditor(*this, *object, at);
}

MediaStage &CDrawView::Stage()
{
    // Made when first needed. Code that merely stops playing tests m_stage instead, so as not to
    // create a stage for nothing.
    if (!m_stage) {
        m_stage = std::make_unique<MediaStage>();
        connect(m_stage.get(), &MediaStage::failed, this, &CDrawView::ShowMessage);
        connect(m_stage.get(), &MediaStage::addressOpened, this, &CDrawView::OpenExternally);
    }
    return *m_stage;
}

void CDrawView::PlayMedia(CMMediaObj &media)
{
    Stage().Toggle(media);
}

void CDrawView::OpenExternally(const QString &target)
{
    QDesktopServices::openUrl(QUrl::fromUserInput(target, {}, QUrl::AssumeLocalFile));
}
