/*
 * Draws a picture before and after an effect and lets the mouse pull the dividing line or a box
 * over it. New values or a new size lead to Start, which has a pool thread make the images and
 * hands them to Finish on the main thread; Finish then starts the next run if values are waiting.
 * PicturePlace fits the unturned picture into the widget, Turn maps that to what is seen, and
 * WholePlace and BoxPlace turn shares of the picture into widget coordinates. Painting and mouse
 * handling use the same geometry, so a handle is gripped where it is drawn.
 */
#include "filterdlg/PreviewPane.h"

#include "common/Look.h"

#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QThreadPool>

using namespace Qt::StringLiterals;

namespace {
constexpr int margin = 11, captionHeight = 28;
// handle and reach are in widget units, leastBox is a share of the whole picture's side.
constexpr double handle = 8, reach = 12, leastBox = 0.02;
} // namespace

PreviewPane::PreviewPane(const FilterPicture &picture, Compare compare, QWidget *parent)
    : QWidget(parent), m_picture(picture), m_compare(compare)
{
    // Without tracking, moves arrive only while a button is down, and the cursor could not show
    // which grip lies under it.
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

// Emits no boxMoved, so a dialog may answer that signal by setting the box again without going in
// circles.
void PreviewPane::SetBox(const std::optional<QRectF> &box, bool keepsShape)
{
    m_box = box;
    m_keepsShape = keepsShape;
    update();
}

void PreviewPane::SetHint(const QString &hint)
{
    m_hint = hint;
    update();
}

void PreviewPane::ShowValues(const QVariantMap &values)
{
    // A run takes m_next away, while m_wanted stays so that resizeEvent can ask for the same
    // values in the new size.
    m_wanted = m_next = values;
    Start();
}

void PreviewPane::resizeEvent(QResizeEvent *)
{
    if (m_wanted) {
        m_next = m_wanted;
        Start();
    }
}

// One picture at a time is worked out; what came meanwhile follows, and only the last of it.
void PreviewPane::Start()
{
    // In device pixels: a widget of 352 by 286 leaves 330 by 247 at ratio 1 and 660 by 494 at
    // ratio 2. If that is too small or a run is going on, m_next stays where it is for a later
    // call.
    const QSize room = ((QSizeF(size()) - QSizeF(2 * margin, margin + captionHeight)) * devicePixelRatioF()).toSize();
    if (m_busy || !m_next || room.width() < 16 || room.height() < 16)
        return;
    m_busy = true;
    // The job gets copies of what it needs and touches no member of the pane. The earlier "before"
    // goes along if it was made for the same room, so that new values cost just the "after". The
    // pane may be deleted meanwhile; its pointer is therefore tested back on the main thread.
    QThreadPool::globalInstance()->start([pane = QPointer(this), picture = m_picture, room,
                                          values = *std::exchange(m_next, {}),
                                          before = m_size == room ? m_before : QImage()] {
        const QImage first = before.isNull() ? picture.before(room) : before;
        const QImage second = picture.after(room, values);
        QMetaObject::invokeMethod(qApp, [=] {
            if (pane)
                pane->Finish(first, second, room);
        });
    });
}

void PreviewPane::Finish(const QImage &before, const QImage &after, QSize size)
{
    m_busy = false;
    m_before = before;
    m_size = size;
    // A null result leaves the previous picture standing.
    if (!after.isNull())
        m_after = after;
    // Has to follow the new m_before, whose size and alpha channel decide the place and whether
    // something shows through.
    LookUnder();
    update();
    // Works because m_busy is already off; without this call, values that came during the run
    // would wait for the next change.
    Start();
}

// Once in the present size, and only where something of it shows.
void PreviewPane::LookUnder()
{
    const QSize size = (SeenPlace().size() * devicePixelRatioF()).toSize();
    const bool seen = m_picture.opacity < 1 || !m_picture.turn.isIdentity() || m_before.hasAlphaChannel();
    if (m_picture.under && seen && m_under.size() != size)
        m_under = m_picture.under(size);
}

// The factor comes from the bounds of the turned picture, but is applied to the unturned one. For
// example, 300 by 100 turned by 90 degrees in a room of 330 by 247 has bounds of 100 by 300; the
// factor is 247 / 300, and the result is 247 by about 82, which fits once turned.
QRectF PreviewPane::PicturePlace() const
{
    const QRectF room = QRectF(rect()).adjusted(margin, margin, -margin, -captionHeight);
    QSizeF size(m_picture.pixels.width() * m_picture.visible.width(),
                m_picture.pixels.height() * m_picture.visible.height());
    if (!m_picture.sides.isEmpty())
        size = m_picture.sides;
    else if (!m_before.isNull())
        size = m_before.size();
    const QSizeF turned = m_picture.turn.mapRect(QRectF({}, size)).size();
    size *= std::min(room.width() / turned.width(), room.height() / turned.height());
    return {room.center() - QPointF(size.width(), size.height()) / 2, size};
}

// Moves the middle to the origin, turns there and moves back, so that the picture stays centred in
// the room.
QTransform PreviewPane::Turn() const
{
    const QPointF middle = PicturePlace().center();
    return QTransform::fromTranslate(-middle.x(), -middle.y()) * m_picture.turn *
           QTransform::fromTranslate(middle.x(), middle.y());
}

// Where all of the picture would lie.
QRectF PreviewPane::WholePlace() const
{
    // If the part from 0.25 to 0.75 is seen 200 wide at x = 11, the whole is 400 wide and begins
    // at 11 - 100 = -89.
    const QRectF place = PicturePlace(), &seen = m_picture.visible;
    const QSizeF size(place.width() / seen.width(), place.height() / seen.height());
    return {place.topLeft() - QPointF(seen.left() * size.width(), seen.top() * size.height()), size};
}

// Still unturned, and m_box must be set: callers test that first.
QRectF PreviewPane::BoxPlace() const
{
    const QRectF place = WholePlace();
    return {place.left() + m_box->left() * place.width(), place.top() + m_box->top() * place.height(),
            m_box->width() * place.width(), m_box->height() * place.height()};
}

void PreviewPane::DrawPicture(QPainter &painter, const QImage &image) const
{
    const QRectF seen = SeenPlace();
    painter.fillRect(seen, Qt::white); // paper shows through
    if (!m_under.isNull())
        painter.drawImage(seen, m_under);
    painter.save();
    // Combined with the painter's own transform instead of replacing it. Turn and opacity hold for
    // the picture alone; the white and what lies under it are drawn before, upright and opaque.
    painter.setTransform(Turn(), true);
    painter.setOpacity(m_picture.opacity);
    painter.drawImage(PicturePlace(), image);
    painter.restore();
}

void PreviewPane::paintEvent(QPaintEvent *)
{
    const LookColours &look = lookColours();
    QPainter p(this);
    p.fillRect(rect(), look.desk);
    const QRectF place = SeenPlace();
    p.setRenderHint(QPainter::SmoothPixmapTransform);
    p.setRenderHint(QPainter::Antialiasing);
    const QImage &after = m_after.isNull() ? m_before : m_after;
    if (after.isNull()) {
        p.fillRect(place, look.panel);
        return;
    }
    DrawPicture(p, after);
    const bool compares = m_compare == Compare::Beside;
    const double x = place.left() + m_split * place.width();
    // The "before" is painted over the left part of the "after". Its white ground covers the
    // "after" there, which would otherwise shine through transparent places. The clip is set
    // before any turn, so the edge stays vertical even for a turned picture.
    if (compares) {
        p.setClipRect(QRectF(place.left(), place.top(), x - place.left(), place.height()));
        DrawPicture(p, m_before);
        p.setClipping(false);
    }
    p.setBrush(Qt::NoBrush);
    p.setPen(QPen(look.softText, 1));
    p.drawRect(place);
    p.setPen(look.text);
    const QRectF caption(place.left(), place.bottom() + 4, place.width(), captionHeight - 6);
    if (compares) {
        p.drawText(caption, Qt::AlignLeft | Qt::AlignVCenter, u"いまの画像"_s);
        p.drawText(caption, Qt::AlignRight | Qt::AlignVCenter, u"変更後"_s);
        p.setPen(QPen(Qt::white, 2));
        p.drawLine(QPointF(x, place.top()), QPointF(x, place.bottom()));
        const QPointF middle(x, place.center().y());
        p.setPen(QPen(look.line, 1));
        p.setBrush(Qt::white);
        p.drawEllipse(middle, 10, 10);
        p.setPen(QPen(look.accent, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        p.setBrush(Qt::NoBrush);
        for (const int side : {-1, 1})
            p.drawPolyline(QPolygonF{middle + QPointF(side * 2.5, -3.5), middle + QPointF(side * 6, 0),
                                     middle + QPointF(side * 2.5, 3.5)});
    } else if (!m_hint.isEmpty()) {
        p.drawText(caption, Qt::AlignCenter, m_hint);
    }
    if (!m_box)
        return;
    const QRectF box = BoxPlace();
    // Stays in force to the end, so the frame and its handles turn with the picture.
    p.setTransform(Turn(), true);
    p.setPen(QPen(look.accent, 1));
    p.setBrush(Qt::NoBrush);
    p.drawRect(box);
    p.setBrush(Qt::white);
    for (const QPointF &corner : {box.topLeft(), box.topRight(), box.bottomLeft(), box.bottomRight()})
        p.drawRect(QRectF(corner - QPointF(handle, handle) / 2, QSizeF(handle, handle)));
}

// A box takes precedence: while there is one, the dividing line cannot be gripped.
PreviewPane::Grip PreviewPane::GripAt(QPointF at) const
{
    if (m_box) {
        const QRectF box = BoxPlace();
        // The box is known unturned, so the pointer is turned back instead of the box forward.
        at = Turn().inverted().map(at);
        const auto near = [&](QPointF corner) { return (corner - at).manhattanLength() < reach; };
        // The first hit wins. In a tiny box several corners are near at once, and the bottom right
        // one is then taken, with which the box can be pulled larger. Near means that both
        // distances together are below 12: 5 and 6 hit, 6 and 6 do not.
        return near(box.bottomRight())  ? BottomRight
               : near(box.topRight())   ? TopRight
               : near(box.bottomLeft()) ? BottomLeft
               : near(box.topLeft())    ? TopLeft
               : box.contains(at)       ? Whole
                                        : NoGrip;
    }
    const QRectF place = SeenPlace();
    return m_compare == Compare::Beside && std::abs(at.x() - place.left() - m_split * place.width()) < reach ? Line
                                                                                                             : NoGrip;
}

void PreviewPane::mousePressEvent(QMouseEvent *event)
{
    m_grip = event->button() == Qt::LeftButton ? GripAt(event->position()) : NoGrip;
    m_pressedAt = event->position();
    // Moves are reckoned from this box and not from the last one, so rounding does not add up and
    // a box held at its least size follows the pointer again correctly.
    m_pressedBox = m_box.value_or(QRectF());
}

void PreviewPane::mouseMoveEvent(QMouseEvent *event)
{
    const QRectF place = SeenPlace();
    if (m_grip == NoGrip) {
        const Grip grip = GripAt(event->position());
        setCursor(grip == Line                             ? Qt::SplitHCursor
                  : grip == Whole                          ? Qt::SizeAllCursor
                  : grip == TopLeft || grip == BottomRight ? Qt::SizeFDiagCursor
                  : grip == TopRight || grip == BottomLeft ? Qt::SizeBDiagCursor
                                                           : Qt::ArrowCursor);
        return;
    }
    if (m_grip == Line) {
        m_split = std::clamp((event->position().x() - place.left()) / place.width(), 0.0, 1.0);
        update();
        return;
    }
    const QTransform unturned = Turn().inverted();
    // A difference of two points, in which the shift within Turn cancels out. Divided by the whole
    // picture's size it becomes a share: 40 units on a width of 400 are 0.1.
    const QPointF moved = unturned.map(event->position()) - unturned.map(m_pressedAt);
    const QSizeF whole = WholePlace().size();
    const QPointF by(moved.x() / whole.width(), moved.y() / whole.height());
    QRectF box = m_pressedBox;
    if (m_grip == Whole) {
        box.translate(by);
    } else {
        const bool left = m_grip == TopLeft || m_grip == BottomLeft, top = m_grip == TopLeft || m_grip == TopRight;
        // The limit keeps a side from shrinking to nothing or turning over when the pointer passes
        // the opposite edge. With a fixed shape the width alone decides: 0.4 by 0.2 pulled to a
        // width of 0.6 gets a height of 0.3.
        const double width = std::max(leastBox, box.width() + (left ? -by.x() : by.x()));
        const double height = m_keepsShape ? box.height() * width / box.width()
                                           : std::max(leastBox, box.height() + (top ? -by.y() : by.y()));
        // The opposite edge stays put: a box from 0.2 to 0.6 whose left side is pulled by 0.1 gets
        // the width 0.3 and begins at 0.6 - 0.3 = 0.3.
        if (left)
            box.setLeft(box.right() - width);
        if (top)
            box.setTop(box.bottom() - height);
        box.setSize({width, height});
    }
    // Not held within the picture: shares below 0 or above 1 can reach whoever listens to
    // boxMoved.
    m_box = box;
    update();
    emit boxMoved(box);
}
