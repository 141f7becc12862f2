#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Connections.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"

#include <QContextMenuEvent>
#include <QMdiSubWindow>
#include <QStyleHints>

// What the window hears: it turns into plain events for the text that is edited, or for the current tool.

namespace {

constexpr int guideMenu = 42, menuOfSeveral = 11, menuOfPaper = 14;
constexpr int edgePause = 25;      // milliseconds between two steps at the edge of the window
constexpr double fastestStep = 40; // pixels

bool isModifier(int key)
{
    return key == Qt::Key_Shift || key == Qt::Key_Control || key == Qt::Key_Alt;
}

std::optional<CharAttributes> AtCaret(const CDrawView &view)
{
    const std::optional<PROPINFO> info = view.GetEditedObject() ? PropertiesAtCaret(view) : std::nullopt;
    return info ? std::optional(info->GetCharAttributes()) : std::nullopt;
}

// Hands an event to a text. When the caret comes to characters that look different, or leaves, the bars show it.
template <class Handler>
bool FollowCaret(CDrawView &view, const Handler &handler)
{
    const auto look = [](const CharAttributes &c) {
        return std::tie(c.face, c.size, c.bold, c.italic, c.underline, c.color);
    };
    const std::optional<CharAttributes> before = AtCaret(view);
    const bool taken = handler();
    const std::optional<CharAttributes> now = AtCaret(view);
    if (before.has_value() != now.has_value() || (now && look(*before) != look(*now)))
        view.NotifySelectionChanged();
    return taken;
}

} // namespace

ToolEvent CDrawView::MakeEvent(const QMouseEvent &event)
{
    m_modifiers = event.modifiers();
    return {m_transform.toDoc(event.position()), event.position(), event.modifiers(), event.timestamp()};
}

void CDrawView::ShowCaret()
{
    if (!m_caretShown)
        BlinkCaret();
    const int flash = QGuiApplication::styleHints()->cursorFlashTime();
    if (flash > 0 && GetEditedObject())
        m_caretTimer.start(flash / 2);
}

void CDrawView::BlinkCaret()
{
    const CDrawObj *edited = GetEditedObject();
    m_caretShown = !edited || !m_caretShown;
    if (!edited) {
        m_caretTimer.stop();
        return;
    }
    const QRect caret = inputMethodQuery(Qt::ImCursorRectangle).toRectF().toAlignedRect();
    viewport()->update(caret.translated(-viewport()->pos()).adjusted(-3, -3, 3, 3));
}

void CDrawView::UpdateCursor()
{
    if (const QCursor cursor = m_tools.Current().GetCursor(*this); cursor != viewport()->cursor())
        viewport()->setCursor(cursor);
}

// ---- The pointer

// A text that is edited takes what happens over it. False: the event is for others.
bool CDrawView::GiveToText(const QMouseEvent &event)
{
    CDrawObj *edited = m_tools.CurrentId() == ToolId::Select ? GetEditedObject() : nullptr;
    if (!edited)
        return false;
    QMouseEvent inPage(event.type(), ClientToDoc(event.position()), event.globalPosition(), event.button(),
                       event.buttons(), event.modifiers());
    const bool taken = FollowCaret(*this, [&] { return edited->OnEditEvent(inPage, this); });
    updateMicroFocus();
    return taken;
}

void CDrawView::GiveUpTool()
{
    if (m_tools.IsBusyIn(*this))
        m_tools.GiveUp();
    else if (m_construction)
        SetUnderConstruction(nullptr);
    m_held.reset();
    m_edgeTimer.stop();
}

void CDrawView::mousePressEvent(QMouseEvent *event)
{
    if (!m_page)
        return;
    const ToolEvent press = MakeEvent(*event);
    m_nearestOrder.clear();
    m_pressedTool = m_tools.CurrentId();
    m_justDrawn = NoObject;
    ShowCaret();
    if (event->button() == Qt::MiddleButton)
        return BorrowHand(press);
    if (event->button() == Qt::LeftButton && GiveToText(*event))
        return;
    // Hand and zoom only show another part of the page; a menu over the text is for the text.
    const CDrawObj *edited = GetEditedObject();
    const bool looksOnly = m_tools.CurrentId() == Cmd::Hand || m_tools.CurrentId() == Cmd::Zoom;
    if (edited && !looksOnly && !(event->button() == Qt::RightButton && edited->HitInside(press.at, this)))
        EndTyping();
    const CDrawPoly *figure = m_points.Figure();
    if (figure && !looksOnly && !figure->HitTest(press.at, this, true) && ObjectAt(press.at) != figure)
        m_points.End();
    if (PressGuideLine(press, event->button(), event->globalPosition().toPoint()))
        return;
    m_tools.WorkIn(*this);
    if (event->button() == Qt::LeftButton) {
        m_held = press;
        m_tools.Current().OnLButtonDown(*this, press);
    } else if (event->button() == Qt::RightButton) {
        m_tools.Current().OnRButtonDown(*this, press);
    }
    UpdateCursor();
}

// While the middle button is held, the page is moved.
void CDrawView::BorrowHand(const ToolEvent &press)
{
    const int current = m_tools.CurrentId();
    if (m_savedTool || m_held || press.modifiers & Qt::ControlModifier ||
        (current != ToolId::Select && current != Cmd::Zoom))
        return;
    m_savedTool = current;
    m_tools.SetCurrent(Cmd::Hand);
    m_tools.WorkIn(*this);
    m_tools.Current().OnLButtonDown(*this, press);
}

// Objects lie over guide lines: a line takes the press only where there is none.
bool CDrawView::PressGuideLine(const ToolEvent &press, Qt::MouseButton button, QPoint global)
{
    if (m_tools.CurrentId() != ToolId::Select)
        return false;
    const bool free = !IsObjectAt(press.at);
    if (free && button == Qt::LeftButton && m_guides.BeginDrag(press.at, press.modifiers & Qt::ShiftModifier))
        return true;
    if (free && button == Qt::RightButton && m_guides.SelectAt(press.at, false)) {
        emit contextMenuWanted(guideMenu, global);
        return true;
    }
    m_guides.DeselectAll();
    return false;
}

// An object, or a handle of the selection beside it.
bool CDrawView::IsObjectAt(QPoint at) const
{
    return ObjectAt(at) || std::ranges::any_of(m_selection, [&](const CDrawObj *object) {
               return object->HitTest(at, this, true) != 0;
           });
}

void CDrawView::mouseReleaseEvent(QMouseEvent *event)
{
    if (!m_page)
        return;
    const ToolEvent release = MakeEvent(*event);
    if (m_guides.IsDragging()) {
        m_guides.EndDrag(!viewport()->rect().contains(event->position().toPoint()));
        return;
    }
    if (event->button() == Qt::MiddleButton) {
        if (!m_savedTool)
            return;
        m_tools.Current().OnLButtonUp(*this, release);
        m_tools.SetCurrent(*std::exchange(m_savedTool, {}));
    } else if (event->button() == Qt::LeftButton) {
        if (m_held)
            Release(release);
        else
            GiveToText(*event);
    } else if (event->button() == Qt::RightButton) {
        m_tools.Current().OnRButtonUp(*this, release);
    }
    UpdateCursor();
}

void CDrawView::Release(const ToolEvent &release)
{
    m_held.reset();
    m_edgeTimer.stop();
    m_tools.Current().OnLButtonUp(*this, release);
}

void CDrawView::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_page)
        return;
    const ToolEvent move = MakeEvent(*event);
    emit pointerMoved(ClientToDoc(event->position()));
    if (m_held && !(event->buttons() & Qt::LeftButton)) // a dialog took the release
        Release(move);
    if (!m_held && GiveToText(*event))
        return;
    if (m_guides.IsDragging()) {
        m_guides.Drag(move.at);
        return;
    }
    if (!m_tools.IsBusyElsewhere(*this))
        MoveTool(move);
    UpdateCursor();
    if (!m_held)
        return;
    m_held = move;
    const bool outside = !viewport()->rect().contains(move.client.toPoint());
    if (!outside || IsOverAnotherBoard(move.client) || !m_tools.IsBusyIn(*this))
        m_edgeTimer.stop();
    else if (!m_edgeTimer.isActive())
        m_edgeTimer.start(edgePause);
}

bool CDrawView::IsOverAnotherBoard(QPointF client) const
{
    const QWidget *own = viewport();
    while (own && !qobject_cast<const QMdiSubWindow *>(own))
        own = own->parentWidget();
    const QWidget *desk = own ? own->parentWidget() : nullptr;
    const QWidget *there = desk ? desk->childAt(viewport()->mapTo(desk, client).toPoint()) : nullptr;
    return there && there != own && !own->isAncestorOf(there);
}

// The pointer is held outside the window: the page comes along, the faster the farther it is, and the work goes on.
void CDrawView::ScrollAtEdge()
{
    if (!m_held || !m_tools.IsBusyIn(*this)) {
        m_edgeTimer.stop();
        return;
    }
    const auto step = [](double at, double length) {
        const double beyond = at < 0 ? at : at > length ? at - length : 0;
        return int(std::clamp(beyond, -fastestStep, fastestStep));
    };
    ScrollBy({step(m_held->client.x(), viewport()->width()), step(m_held->client.y(), viewport()->height())});
    RepeatMove();
}

// The pointer rests, but what it means has changed.
void CDrawView::RepeatMove()
{
    ToolEvent move = *m_held;
    move.at = m_transform.toDoc(move.client);
    move.modifiers = m_modifiers;
    MoveTool(move);
}

void CDrawView::MoveTool(const ToolEvent &move)
{
    m_tools.Current().OnMouseMove(*this, move);
    if (m_held && m_page) // connectors come along already while something is dragged
        FollowObjects(*m_page);
}

void CDrawView::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!m_page || event->button() != Qt::LeftButton || GiveToText(*event))
        return;
    if (m_pressedTool.value_or(m_tools.CurrentId()) != m_tools.CurrentId())
        return; // its first click has finished a figure
    m_tools.WorkIn(*this);
    m_tools.Current().OnLButtonDblClk(*this, MakeEvent(*event));
}

void CDrawView::contextMenuEvent(QContextMenuEvent *event)
{
    if (!m_page || event->reason() != QContextMenuEvent::Keyboard) // a press has opened its menu already
        return;
    const QPointF middle = m_selection.isEmpty() ? QRectF(viewport()->rect()).center()
                                                 : DocToClient(m_selection.GetUnionRect().normalized().center());
    const QRect seen = viewport()->rect();
    OpenContextMenu(
        m_selection.isEmpty() ? nullptr : m_selection.last(),
        QPoint(std::clamp(int(middle.x()), 0, seen.right()), std::clamp(int(middle.y()), 0, seen.bottom())));
}

void CDrawView::OpenContextMenu(CDrawObj *object, QPoint client)
{
    const int menu = !object ? menuOfPaper : m_selection.size() > 1 ? menuOfSeveral : object->GetContextMenuIndex();
    emit contextMenuWanted(menu, viewport()->mapToGlobal(client));
}

// ---- Wheel and keys

void CDrawView::wheelEvent(QWheelEvent *event)
{
    m_modifiers = event->modifiers();
    event->accept();
    const QPoint turn = event->pixelDelta().isNull() ? event->angleDelta() / 2 : event->pixelDelta();
    if (event->modifiers() & Qt::ControlModifier) { // scroll bars would take Ctrl for whole pages
        ScrollBy(-(event->modifiers() & Qt::ShiftModifier ? turn.transposed() : turn));
        return;
    }
    // Touch pads send many small turns, wheels whole notches.
    m_wheelTurn += event->angleDelta().y();
    if (std::abs(m_wheelTurn) < QWheelEvent::DefaultDeltasPerStep)
        return;
    const int direction = std::exchange(m_wheelTurn, 0) > 0 ? 1 : -1;
    const CProfileInfo &options = m_board.DefaultAttributes();
    if (options.wheelZoom != 1 && m_page)
        ZoomStepTo(direction, Rect({}, m_page->GetExtent()).toRectF().center());
    else if (options.wheelZoomAtObject && !m_selection.isEmpty())
        ZoomStepTo(direction, m_selection.GetUnionRect().normalized().toRectF().center());
    else
        ZoomStepAt(direction, event->position());
}

void CDrawView::keyPressEvent(QKeyEvent *event)
{
    m_modifiers = event->modifiers();
    m_leansLines = m_leansLines || event->key() == Qt::Key_A;
    if (isModifier(event->key()))
        ModifiersChanged();
    ShowCaret();
    CDrawObj *text = m_held ? nullptr : GetTypingTarget();
    if (text && FollowCaret(*this, [&] { return text->OnEditEvent(*event, this); })) {
        updateMicroFocus(); // the input method's window follows the caret
        return;
    }
    if (!m_page || m_tools.IsBusyElsewhere(*this) || !m_tools.Current().OnKeyDown(*this, *event))
        QAbstractScrollArea::keyPressEvent(event);
}

void CDrawView::focusOutEvent(QFocusEvent *event)
{
    m_leansLines = false;
    QAbstractScrollArea::focusOutEvent(event);
}

void CDrawView::keyReleaseEvent(QKeyEvent *event)
{
    m_modifiers = event->modifiers();
    m_leansLines = m_leansLines && (event->key() != Qt::Key_A || event->isAutoRepeat());
    if (isModifier(event->key()))
        ModifiersChanged();
    QAbstractScrollArea::keyReleaseEvent(event);
}

// Shift, Ctrl and Alt count at once, not only when the pointer moves on.
void CDrawView::ModifiersChanged()
{
    if (m_held && m_tools.IsBusyIn(*this))
        RepeatMove();
    UpdateCursor();
}

void CDrawView::inputMethodEvent(QInputMethodEvent *event)
{
    ShowCaret();
    if (CDrawObj *text = GetTypingTarget())
        text->OnEditEvent(*event, this);
    event->accept();
    updateMicroFocus();
}

QVariant CDrawView::inputMethodQuery(Qt::InputMethodQuery query) const
{
    CDrawObj *edited = GetEditedObject();
    // Letters and blanks over other objects are for commands. With an input method on, they would vanish in its window.
    if (query == Qt::ImEnabled) {
        const CDrawObj *target = GetTypingTarget();
        return target && (target->IsEditing() || target->TakesTyping());
    }
    if (!edited)
        return QAbstractScrollArea::inputMethodQuery(query);
    QInputMethodQueryEvent question(query);
    edited->OnEditEvent(question, nullptr);
    const QVariant answer = question.value(query);
    if (query == Qt::ImCursorRectangle || query == Qt::ImAnchorRectangle) {
        // Empty ones are dropped, and the candidates would stand anywhere.
        const QRectF place = m_transform.matrix().mapRect(answer.toRectF()).translated(viewport()->pos());
        return QRectF(place.topLeft(), place.size().expandedTo({1, 1}));
    }
    return answer;
}

// The status bar no longer speaks of what lay under the pointer.
void CDrawView::leaveEvent(QEvent *event)
{
    emit statusText(m_tools.Current().GetPrompt());
    QAbstractScrollArea::leaveEvent(event);
}

void CDrawView::hideEvent(QHideEvent *event)
{
    GiveUpTool();
    QAbstractScrollArea::hideEvent(event);
}

bool CDrawView::event(QEvent *event)
{
    // Keys that are shortcuts elsewhere belong to a text while it is edited, those of Japanese input (F6 to F10) too.
    if (event->type() == QEvent::ShortcutOverride && GetEditedObject()) {
        const auto *key = static_cast<QKeyEvent *>(event);
        const bool plain = !(key->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
        const bool command = key->key() >= Qt::Key_F1 && key->key() <= Qt::Key_F5;
        if ((plain && !command) || key->matches(QKeySequence::Copy) || key->matches(QKeySequence::Cut) ||
            key->matches(QKeySequence::Paste) || key->matches(QKeySequence::SelectAll)) {
            event->accept();
            return true;
        }
    }
    if (event->type() == QEvent::KeyPress && GetEditedObject()) { // Tab is typed, and leads nowhere
        keyPressEvent(static_cast<QKeyEvent *>(event));
        return true;
    }
    return QAbstractScrollArea::event(event);
}
