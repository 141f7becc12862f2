#include "editor/view/SelectTool.h"

#include "editor/document/InsertClones.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"
#include "editor/view/Snapping.h"

#include <QKeyEvent>
#include <QPainter>

namespace {

constexpr quint64 settleTime = 150; // milliseconds after a press in which a shaking hand moves nothing
constexpr double settlePixels = 3;
constexpr quint64 nudgePause = 3000; // arrow keys closer together are one undo step

Qt::CursorShape ToCursor(PointerShape shape)
{
    switch (shape) {
    case PointerShape::Arrow:
        return Qt::ArrowCursor;
    case PointerShape::Move:
        return Qt::SizeAllCursor;
    case PointerShape::SizeVertical:
        return Qt::SizeVerCursor;
    case PointerShape::SizeHorizontal:
        return Qt::SizeHorCursor;
    case PointerShape::SizeDiagonalDown:
        return Qt::SizeFDiagCursor;
    case PointerShape::SizeDiagonalUp:
        return Qt::SizeBDiagCursor;
    case PointerShape::Turn:
        return Qt::PointingHandCursor;
    case PointerShape::Adjust:
        return Qt::CrossCursor;
    }
    return Qt::ArrowCursor;
}

// The handle of the selection at a point; 0 when there is none.
int handleAt(const CDrawView &view, QPoint at, CDrawObj **owner)
{
    for (CDrawObj *object : view.GetSelection()) {
        if (const int handle = object->IsEditable() ? object->HitTest(at, &view, true) : 0) {
            *owner = object;
            return handle;
        }
    }
    return 0;
}

} // namespace

void CSelectTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    Reset(view);
    m_down = event;
    m_snappedDown = event.at;
    m_handle = handleAt(view, event.at, &m_pressed);
    if (const CDrawObj *at = view.ObjectAt(event.at); !m_handle && (!at || at->GetOuterGroupId() == -1))
        view.CloseOpenGroups(); // a press outside ends work on their members
    if (m_handle) {
        m_mode = Mode::Handle;
        for (CDrawObj *object : view.GetSelection()) {
            object->UpdateAspectRatio(m_handle);
            object->SetResizeBaseRect(object->GetPositionRef());
        }
        m_pressed->BeginTrack(m_handle);
    } else if (CDrawObj *object = view.ObjectAt(event.at)) {
        const bool shift = event.modifiers & Qt::ShiftModifier;
        m_pressed = object;
        if (!view.IsSelected(object))
            view.Select(object, shift);
        else if (shift)
            m_deselectOnClick = object;
        else if (view.GetSelection().size() == 1 && object->HitTestText(event.at))
            m_typeOnClick = object;
        m_mode = Mode::Move;
        m_snappedDown = view.SnapPoint(event.at);
        object->OnMouseDownAt(&view, event.at);
    } else {
        if (!(event.modifiers & Qt::ShiftModifier))
            view.ClearSelection();
        m_mode = Mode::RubberBand;
        m_band = QRectF(event.client, event.client);
    }
    for (CDrawObj *object : view.GetSelection()) {
        object->SetDragStartRect(object->GetPositionRef());
        m_starts.push_back({object, object->GetPositionRef()});
    }
}

void CSelectTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (m_mode == Mode::None) {
        CDrawObj *owner = nullptr;
        const int handle = handleAt(view, event.at, &owner);
        const CDrawObj *object = handle ? owner : view.ObjectAt(event.at);
        m_cursor = handle                             ? ToCursor(owner->GetHandleCursor(handle))
                   : object && !object->IsProtected() ? ToCursor(object->GetMoveCursor())
                                                      : Qt::ArrowCursor;
        emit view.statusText(object ? object->GetInfoText() : QString());
        return;
    }
    const bool settled = m_changed || event.time - m_down.time > settleTime ||
                         (event.client - m_down.client).manhattanLength() > settlePixels * 2;
    if (!settled)
        return;
    switch (m_mode) {
    case Mode::RubberBand:
        m_band.setBottomRight(event.client);
        view.viewport()->update();
        break;
    case Mode::Move:
        MoveObjects(view, event);
        break;
    case Mode::Handle:
        DragHandle(view, event);
        break;
    case Mode::None:
        break;
    }
}

void CSelectTool::BeginChange(CDrawView &view)
{
    if (m_changed)
        return;
    m_changed = true;
    view.PushUndo();
    view.BeginDrag(view.GetSelection());
}

void CSelectTool::MoveObjects(CDrawView &view, const ToolEvent &event)
{
    if (view.GetSelection().AnyProtected() || m_starts.empty())
        return;
    QPoint by = view.SnapPoint(event.at) - m_snappedDown;
    if (event.modifiers & Qt::ShiftModifier)
        std::abs(by.x()) >= std::abs(by.y()) ? by.setY(0) : by.setX(0);
    const Rect first = m_starts.front().position.translated(by);
    by += view.SnapRect(first).topLeft() - first.topLeft();
    if (event.modifiers & Qt::ShiftModifier)
        std::abs(event.at.x() - m_down.at.x()) >= std::abs(event.at.y() - m_down.at.y()) ? by.setY(0) : by.setX(0);
    if (!m_changed && by.isNull())
        return;
    BeginChange(view);
    for (const auto &[object, position] : m_starts)
        object->MoveTo(position.translated(by), &view);
    if (!view.viewport()->rect().contains(event.client.toPoint())) {
        const QPointF inside(std::clamp(event.client.x(), 0., double(view.viewport()->width())),
                             std::clamp(event.client.y(), 0., double(view.viewport()->height())));
        view.ScrollBy((event.client - inside).toPoint());
        view.BeginDrag(view.GetSelection());
    }
}

void CSelectTool::DragHandle(CDrawView &view, const ToolEvent &event)
{
    BeginChange(view);
    if (view.IsCropping()) {
        m_pressed->TrackCropHandle(m_handle, event.at, &view);
        return;
    }
    const Rect before = m_pressed->GetResizeBaseRect();
    m_pressed->TrackHandle(m_handle, view.SnapPoint(event.at), &view);
    if (m_starts.size() < 2 || m_handle > Handle::Left || m_pressed->GetDragMode() != DragMode::Resize)
        return;
    // The others grow by the same factors, each about its own opposite handle.
    const Rect now = m_pressed->GetPositionRef();
    const double fx = before.width() ? double(now.width()) / before.width() : 1;
    const double fy = before.height() ? double(now.height()) / before.height() : 1;
    const bool fromRight = m_handle == Handle::TopLeft || m_handle == Handle::Left || m_handle == Handle::BottomLeft;
    const bool fromBottom = m_handle == Handle::TopLeft || m_handle == Handle::Top || m_handle == Handle::TopRight;
    for (const auto &[object, position] : m_starts) {
        if (object == m_pressed || !object->IsEditable())
            continue;
        Rect r = position;
        const int width = qRound(position.width() * fx), height = qRound(position.height() * fy);
        (fromRight ? r.left : r.right) = fromRight ? r.right - width : r.left + width;
        (fromBottom ? r.top : r.bottom) = fromBottom ? r.bottom - height : r.top + height;
        object->MoveTo(r, &view);
    }
}

// Ctrl while moving: the originals go back, copies stay at the new place.
void CSelectTool::CopyInstead(CDrawView &view)
{
    CDrawDoc &page = *view.GetDocument();
    std::vector<std::unique_ptr<CDrawObj>> clones = CloneObjects(page, view.GetSelection());
    const QPoint at = view.GetSelection().GetUnionRect().topLeft();
    Rect all;
    for (const CDrawObj *object : view.GetSelection())
        all |= object->GetPositionRef().normalized();
    PutBack(view);
    view.Select(InsertClones(page, std::move(clones), {true, all.isEmpty() ? at : all.topLeft(), 0}));
}

void CSelectTool::PutBack(CDrawView &view)
{
    for (const auto &[object, position] : m_starts)
        object->MoveTo(position, &view);
}

void CSelectTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    const Mode mode = m_mode;
    const bool changed = m_changed;
    view.EndDrag();
    if (mode == Mode::RubberBand) {
        const QRectF band = m_band.normalized();
        m_band = {};
        view.viewport()->update();
        if (band.width() > 1 || band.height() > 1)
            view.SelectInRect(Rect::around(view.Transform().toDoc(band)), event.modifiers & Qt::ShiftModifier);
    } else if (changed) {
        if (mode == Mode::Move && event.modifiers & Qt::ControlModifier) {
            CopyInstead(view);
        } else if (mode == Mode::Move && !m_starts.empty() && !(event.modifiers & Qt::AltModifier)) {
            const Rect now = m_starts.front().object->GetPositionRef();
            const QPoint by = Snapping(view).MovedToObjects(now).topLeft() - now.topLeft();
            if (!by.isNull()) {
                for (const Start &start : m_starts)
                    start.object->Offset(by.x(), by.y(), &view);
            }
        }
        m_pressed->TrackFinished(m_handle);
        view.NotifySelectionChanged();
    } else if (m_deselectOnClick) {
        view.Deselect(m_deselectOnClick);
    }
    CDrawObj *typeInto = changed ? nullptr : m_typeOnClick;
    CDrawObj *linked = changed || mode != Mode::Move || event.modifiers != Qt::ControlModifier ? nullptr : m_pressed;
    m_changed = false; // what happened is kept
    Reset(view);
    if (linked && linked->HasHyperLinks()) {
        if (view.GetSingleSelection() != linked)
            view.Select(linked);
        emit view.linkClicked();
        return;
    }
    if (typeInto && typeInto->StartInPlaceEdit(&view)) {
        QMouseEvent press(QEvent::MouseButtonPress, event.at, event.client, Qt::LeftButton, Qt::LeftButton,
                          event.modifiers);
        typeInto->OnEditEvent(press, &view);
        QMouseEvent release(QEvent::MouseButtonRelease, event.at, event.client, Qt::LeftButton, Qt::NoButton,
                            event.modifiers);
        typeInto->OnEditEvent(release, &view);
    }
}

void CSelectTool::OnLButtonDblClk(CDrawView &view, const ToolEvent &event)
{
    Reset(view);
    if (CDrawObj *object = view.ObjectAt(event.at); object && object->IsEditable()) {
        view.Select(object);
        object->OnDoubleClick(&view, event.at);
    }
}

void CSelectTool::OnRButtonDown(CDrawView &view, const ToolEvent &event)
{
    if (m_mode != Mode::None) {
        OnCancel(view);
        return;
    }
    CDrawObj *object = view.ObjectAt(event.at);
    if (object && !view.IsSelected(object))
        view.Select(object);
    const QPoint global = view.viewport()->mapToGlobal(event.client.toPoint());
    constexpr int forSeveral = 11, forPaper = 14;
    if (!object)
        emit view.contextMenuWanted(forPaper, global);
    else
        emit view.contextMenuWanted(view.GetSelection().size() > 1 ? forSeveral : object->GetContextMenuIndex(true),
                                    global);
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
    default:
        return false;
    }
    if (view.GetSelection().isEmpty())
        return false;
    const CProfileInfo &options = view.GetBoard().DefaultAttributes();
    if (!(event.modifiers() & Qt::ControlModifier)) // with it, the smallest step there is
        by = {qRound(by.x() * options.moveX * 10), qRound(by.y() * options.moveY * 10)};
    if (event.modifiers() & Qt::ShiftModifier)
        by *= options.moveFactor;
    Nudge(view, by, event.timestamp());
    return true;
}

void CSelectTool::Nudge(CDrawView &view, QPoint by, quint64 time)
{
    if (view.GetSelection().AnyProtected())
        return;
    if (!m_lastNudge || time - m_lastNudge >= nudgePause)
        view.PushUndo();
    m_lastNudge = time;
    for (CDrawObj *object : view.GetSelection())
        object->Offset(by.x(), by.y(), &view);
    view.NotifySelectionChanged();
}

void CSelectTool::OnCancel(CDrawView &view)
{
    if (m_changed) {
        view.EndDrag();
        view.OnEditUndo();
    }
    m_changed = false;
    Reset(view);
}

void CSelectTool::Reset(CDrawView &view)
{
    m_mode = Mode::None;
    m_handle = 0;
    m_changed = false;
    m_pressed = m_deselectOnClick = m_typeOnClick = nullptr;
    m_starts.clear();
    m_lastNudge = 0;
    if (!m_band.isNull()) {
        m_band = {};
        view.viewport()->update();
    }
}

QCursor CSelectTool::GetCursor(const CDrawView &) const
{
    return m_mode == Mode::RubberBand ? QCursor(Qt::ArrowCursor) : m_cursor;
}

void CSelectTool::Paint(QPainter &painter, const CDrawView &) const
{
    DrawTrackerRect(painter, m_band);
}
