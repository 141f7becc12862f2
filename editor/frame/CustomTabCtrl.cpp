/*
 * Adds renaming in place and drag and drop to a QTabBar. A rename runs from EditLabel through the
 * event filter on the edit box to EndEdit, which asks the virtual Rename. A drag starts in
 * mouseMoveEvent of the source strip, whose m_dragged tells the target strip which tab is meant;
 * the target finds the place, asks MayDrop and shows a mark there. The drop itself is merely
 * announced by a signal, and the tabs are left for the owner to move.
 */
#include "editor/frame/CustomTabCtrl.h"

#include "common/Look.h"

#include <QApplication>
#include <QDrag>
#include <QDropEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QPainter>
#include <QToolButton>

CCustomTabCtrl::CCustomTabCtrl(QWidget *parent) : QTabBar(parent)
{
    setDrawBase(false);
    setExpanding(false);
    setElideMode(Qt::ElideNone); // too many tabs are scrolled, not squeezed
    setFocusPolicy(Qt::NoFocus);
    setAcceptDrops(true);
    connect(&m_scroll, &QTimer::timeout, this, &CCustomTabCtrl::ScrollAtEnd);
}

// ---- Renaming in place

void CCustomTabCtrl::EditLabel(int index)
{
    // One edit box at a time: a second call leaves the running edit as it is.
    if (m_edit || index < 0 || index >= count())
        return;
    m_edited = index;
    m_edit = new QLineEdit(GetItemName(index), this);
    m_edit->setMaxLength(128);
    m_edit->setGeometry(tabRect(index).adjusted(2, 2, -2, -2));
    m_edit->installEventFilter(this);
    connect(m_edit, &QLineEdit::textEdited, this, [this](const QString &text) {
        // Room for what is typed, as far as the strip goes.
        const int wanted = fontMetrics().horizontalAdvance(text) + 24;
        // The box grows and never shrinks. At x 100 in a strip of 300, a box 60 wide goes to 90
        // when 90 is wanted, but to 200 when 250 is. The inner maximum keeps the upper bound from
        // falling below the lower one, which std::clamp does not allow.
        m_edit->resize(std::clamp(wanted, m_edit->width(), std::max(m_edit->width(), width() - m_edit->x())),
                       m_edit->height());
    });
    m_edit->show();
    m_edit->selectAll();
    m_edit->setFocus();
}

void CCustomTabCtrl::EndEdit(bool keep)
{
    if (!m_edit || m_ending)
        return;
    m_ending = true; // a message about the name takes the focus away
    // Tested in this order so that Rename is asked neither when the edit is given up nor when the
    // name is unchanged.
    const bool done = !keep || m_edit->text() == GetItemName(m_edited) || Rename(m_edited, m_edit->text());
    m_ending = false;
    // Rename is the owner's code and may run an event loop; m_edit is null here if the box was
    // deleted meanwhile.
    if (!m_edit)
        return;
    if (done) {
        QLineEdit *edit = std::exchange(m_edit, nullptr); // hiding it takes its focus, which would end it again
        edit->hide();
        // Not deleted at once, because this may be running inside the handling of one of the box's
        // own events.
        edit->deleteLater();
        return;
    }
    m_edit->setFocus();
    m_edit->selectAll();
}

bool CCustomTabCtrl::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != m_edit)
        return QTabBar::eventFilter(watched, event);
    // An accepted override makes Qt deliver the key as an ordinary key press instead of looking
    // for a shortcut.
    if (event->type() == QEvent::ShortcutOverride) {
        event->accept(); // Esc and Return are not for the page
        return true;
    }
    if (event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Escape) {
            EndEdit(key != Qt::Key_Escape);
            return true;
        }
    }
    // A popup, such as the box's own context menu, takes the focus just for a while and does not
    // end the edit.
    if (event->type() == QEvent::FocusOut && static_cast<QFocusEvent *>(event)->reason() != Qt::PopupFocusReason)
        EndEdit(true);
    return false;
}

void CCustomTabCtrl::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton && tabAt(event->position().toPoint()) == currentIndex())
        EditLabel(currentIndex());
}

// ---- Dragging

CCustomTabCtrl *CCustomTabCtrl::SourceOf(const QDropEvent &event)
{
    // Null for drags from other programs and for other widgets. A strip counts just while
    // m_dragged names a tab.
    auto *source = qobject_cast<CCustomTabCtrl *>(event.source());
    return source && source->m_dragged >= 0 ? source : nullptr;
}

void CCustomTabCtrl::mousePressEvent(QMouseEvent *event)
{
    QTabBar::mousePressEvent(event);
    m_pressed = event->position().toPoint();
    m_pressedTab = event->button() == Qt::LeftButton ? tabAt(m_pressed) : -1;
}

void CCustomTabCtrl::mouseMoveEvent(QMouseEvent *event)
{
    QTabBar::mouseMoveEvent(event);
    const int moved = (event->position().toPoint() - m_pressed).manhattanLength();
    if (!(event->buttons() & Qt::LeftButton) || m_pressedTab < 0 || moved < QApplication::startDragDistance())
        return;
    // Clearing m_pressedTab keeps further moves of the same press from starting another drag.
    m_dragged = std::exchange(m_pressedTab, -1);
    const QRect place = tabRect(m_dragged);
    auto *drag = new QDrag(this);
    auto *data = new QMimeData;
    data->setText(GetItemName(m_dragged));
    drag->setMimeData(data);
    drag->setPixmap(grab(place));
    drag->setHotSpot({place.width() / 2, -12}); // below the pointer, where it does not hide the mark
    // Returns when the drag is over. The target's dropEvent runs before that and reads m_dragged,
    // so it is reset afterwards.
    drag->exec(Qt::CopyAction | Qt::MoveAction, Qt::MoveAction);
    m_dragged = -1;
    EndDragOver();
}

// The middle of each tab decides. With two tabs 80 wide, x 30 gives 0, x 50 gives 1 and x 130
// gives 2, which is count() and means behind the last one.
int CCustomTabCtrl::InsertionAt(QPoint at) const
{
    for (int i = 0; i < count(); ++i)
        if (at.x() < tabRect(i).center().x())
            return i;
    return count();
}

bool CCustomTabCtrl::ShowMark()
{
    // Works from the stored drag state and not from an event, so that ScrollAtEnd can call it too.
    const int before = InsertionAt(m_dragAt);
    const bool good = m_dragSource && MayDrop(*m_dragSource, m_dragSource->m_dragged, before, m_dragCopies);
    SetMark(good ? before : -1);
    return good;
}

void CCustomTabCtrl::SetMark(int before)
{
    if (m_mark == before)
        return;
    m_mark = before;
    update();
}

QToolButton *CCustomTabCtrl::ScrollButton(Qt::ArrowType direction) const
{
    // QTabBar offers no access to its scroll buttons, so they are found among its children by
    // their arrows. A disabled one has nothing more to show on its side.
    for (auto *button : findChildren<QToolButton *>(Qt::FindDirectChildrenOnly))
        if (button->arrowType() == direction && button->isVisible())
            return button->isEnabled() ? button : nullptr;
    return nullptr;
}

// Tabs out of sight come into it while the pointer is held at the end of the strip.
void CCustomTabCtrl::ScrollAtEnd()
{
    constexpr int end = 24;
    QToolButton *back = ScrollButton(Qt::LeftArrow), *on = ScrollButton(Qt::RightArrow);
    // The strip ends where the first usable scroll button begins. In a width of 400 with buttons
    // at 360 and 380, right is 360, and scrolling on starts beyond x 336.
    int right = width();
    for (const QToolButton *button : {back, on})
        right = button ? std::min(right, button->x()) : right;
    QToolButton *wanted = m_dragAt.x() < end ? back : m_dragAt.x() > right - end ? on : nullptr;
    if (!wanted)
        return;
    wanted->click();
    // Other tabs now lie under a pointer that may not have moved, so the place is worked out
    // again.
    ShowMark();
}

void CCustomTabCtrl::EndDragOver()
{
    m_scroll.stop();
    SetMark(-1);
}

void CCustomTabCtrl::dragEnterEvent(QDragEnterEvent *event)
{
    event->setAccepted(SourceOf(*event)); // a refusal here would be the last word
}

void CCustomTabCtrl::dragMoveEvent(QDragMoveEvent *event)
{
    m_dragSource = SourceOf(*event);
    if (!m_dragSource)
        return event->ignore();
    m_dragAt = event->position().toPoint();
    m_dragCopies = event->modifiers() & Qt::ControlModifier;
    // Started once and not at each move, since a restart would put off the scrolling for as long
    // as the pointer moves.
    if (!m_scroll.isActive())
        m_scroll.start(200);
    event->setDropAction(m_dragCopies ? Qt::CopyAction : Qt::MoveAction);
    event->setAccepted(ShowMark());
}

void CCustomTabCtrl::dropEvent(QDropEvent *event)
{
    // Read first, as EndDragOver clears the mark. Without a mark the place was refused, and so is
    // the drop.
    const int before = m_mark;
    EndDragOver();
    CCustomTabCtrl *source = SourceOf(*event);
    if (!source || before < 0)
        return event->ignore();
    event->accept();
    emit dropped(source, source->m_dragged, before, event->modifiers() & Qt::ControlModifier);
}

void CCustomTabCtrl::paintEvent(QPaintEvent *event)
{
    QTabBar::paintEvent(event);
    if (m_mark < 0)
        return;
    // Behind the last tab there is no tab to take a left edge from, so the mark stands at the
    // right edge of the last one.
    const int x = m_mark < count() ? tabRect(m_mark).left() : tabRect(count() - 1).right();
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(lookColours().mark);
    painter.drawRect(QRectF(x - 1, 0, 2, height()));
    painter.drawPolygon(QPolygonF({{x - 5.0, 0.0}, {x + 5.0, 0.0}, {double(x), 6.0}}));
}
