/*
 * Lets the user cut a picture out of the screen. InsertScreenArea hides the program's window,
 * waits, grabs the screen and shows the grab in a CScreenAreaWnd; a drag there ends in the chosen
 * signal, whose handler brings the program back and inserts the part. Mouse positions count in
 * logical pixels but the grab in device pixels, so areas are multiplied by the pixel ratio before
 * cutting.
 */
#include "editor/dialogs/ScreenArea.h"

#include "common/Look.h"
#include "editor/commands/Cmd.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/InsertObjects.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QTimer>

using namespace Qt::StringLiterals;

CScreenAreaWnd::CScreenAreaWnd(const QPixmap &screen) : m_screen(screen)
{
    setWindowFlags(Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
    setAttribute(Qt::WA_DeleteOnClose);
    // The program's own window is hidden meanwhile, so closing this one could otherwise count as
    // closing the last window and end the program.
    setAttribute(Qt::WA_QuitOnClose, false);
    setCursor(Qt::CrossCursor);
}

QRect CScreenAreaWnd::GetArea() const
{
    // Takes the smaller coordinates and the distances, so the direction does not matter: from
    // (300, 200) to (100, 100) gives 200 by 100 at (100, 100).
    return m_start ? QRect(std::min(m_start->x(), m_end.x()), std::min(m_start->y(), m_end.y()),
                           std::abs(m_start->x() - m_end.x()), std::abs(m_start->y() - m_end.y()))
                   : QRect();
}

void CScreenAreaWnd::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_screen);
    painter.fillRect(rect(), QColor(255, 255, 255, 128));
    const QRect area = GetArea();
    if (!area.isEmpty()) {
        const double ratio = m_screen.devicePixelRatio();
        // The chosen part is drawn again over the pale layer, in full colour. At a ratio of 2, 200
        // by 100 at (100, 100) is read from 400 by 200 at (200, 200).
        painter.drawPixmap(area, m_screen, QRectF(area.topLeft() * ratio, area.size() * ratio).toRect());
        painter.setPen(Qt::black);
        // The frame lies just outside the area, so it hides nothing that will be taken.
        painter.drawRect(area.adjusted(-1, -1, 0, 0));
    }
    if (m_start)
        return;
    const QString hint = u"取り込む範囲をドラッグしてください。Escで中止します。"_s;
    QRect box = fontMetrics().boundingRect(hint).adjusted(-16, -8, 16, 8);
    box.moveCenter({width() / 2, 40});
    painter.fillRect(box, Qt::white);
    painter.drawText(box, Qt::AlignCenter, hint);
}

void CScreenAreaWnd::mousePressEvent(QMouseEvent *event)
{
    // Pressing another button cancels, even in the middle of a drag.
    if (event->button() != Qt::LeftButton)
        return Finish({});
    m_start = m_end = event->position().toPoint();
    update();
}

void CScreenAreaWnd::mouseMoveEvent(QMouseEvent *event)
{
    m_end = event->position().toPoint();
    update();
}

void CScreenAreaWnd::mouseReleaseEvent(QMouseEvent *event)
{
    if (!m_start || event->button() != Qt::LeftButton)
        return;
    m_end = event->position().toPoint();
    const QRect area = GetArea();
    const double ratio = m_screen.devicePixelRatio();
    if (area.isEmpty()) { // a mere click: the next drag counts
        m_start.reset();
        return update();
    }
    QImage part = m_screen.copy(QRectF(area.topLeft() * ratio, area.size() * ratio).toRect()).toImage();
    // The image counts in plain pixels from here on, and its resolution carries the scale instead:
    // 96 dots an inch at a ratio of 2 give 7559 dots a metre.
    part.setDevicePixelRatio(1);
    const int perMetre = qRound(logicalDpiX() * ratio * 100 / 2.54);
    part.setDotsPerMeterX(perMetre);
    part.setDotsPerMeterY(perMetre);
    Finish(part.convertToFormat(QImage::Format_RGB32));
}

void CScreenAreaWnd::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        Finish({});
}

void CScreenAreaWnd::closeEvent(QCloseEvent *event)
{
    // Closing the window by other means still has to answer, or the program would stay hidden.
    // After Finish the flag is set and nothing more is sent.
    if (!std::exchange(m_finished, true))
        emit chosen({});
    QWidget::closeEvent(event);
}

void CScreenAreaWnd::Finish(const QImage &part)
{
    // The flag is set before the signal, so neither a second call nor the close below answers
    // again.
    if (std::exchange(m_finished, true))
        return;
    emit chosen(part);
    close();
}

namespace {

QMdiSubWindow *SubWindowOf(QWidget *view)
{
    // The loop ends at a sub-window or at null, and the cast holds for both.
    while (view && !qobject_cast<QMdiSubWindow *>(view))
        view = view->parentWidget();
    return static_cast<QMdiSubWindow *>(view);
}

// Boards come to the front as they are shown again, the last one stays there.
void ComeBack(QWidget &window, CDrawView *view)
{
    window.show();
    window.activateWindow();
    if (QMdiSubWindow *board = SubWindowOf(view))
        board->mdiArea()->setActiveSubWindow(board);
}

// The program steps aside for it: what people want to show lies behind. It comes back even when the board has gone.
void InsertScreenArea(CDrawView &view)
{
    constexpr int untilGone = 500; // milliseconds in which desktops fade windows out
    QWidget *window = view.window();
    QScreen *screen = window->screen();
    window->hide();
    // The window is the context here, so the timer does nothing once it is gone. The view may
    // vanish earlier and is therefore held by a QPointer.
    QTimer::singleShot(untilGone, window, [view = QPointer(&view), window, screen] {
        const QPixmap picture = screen->grabWindow(0);
        if (!view || picture.isNull()) {
            ComeBack(*window, view);
            if (view)
                view->ShowMessage(u"この環境では、画面を取り込めません。"_s);
            return;
        }
        // It has no parent and deletes itself when closed.
        auto *area = new CScreenAreaWnd(picture);
        QObject::connect(area, &CScreenAreaWnd::chosen, window, [view, window](const QImage &part) {
            // This comes before the tests because the program must return after a cancelled drag
            // too.
            ComeBack(*window, view);
            if (view && !part.isNull())
                InsertPicture(*view, part, view->FreeMiddle(), u"スクリーンショットからの貼り付けです.png"_s);
        });
        area->setGeometry(screen->geometry());
        area->showFullScreen();
        area->activateWindow();
    });
}

} // namespace

void BindScreenCommands(const CommandBinder &binder)
{
    binder.Bind(Cmd::Screenshot, InsertScreenArea);
}
