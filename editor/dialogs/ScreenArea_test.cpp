/*
 * Tests the screen window by sending it mouse and key events over a plain red pixmap instead of a
 * real screen. Drag collects what chosen sends, so the tests can check both the picture and that
 * there was exactly one answer.
 */
#include "editor/dialogs/ScreenArea.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointer>

#include <gtest/gtest.h>

namespace {

// Answers what a drag from one point to the other gives.
QList<QImage> Drag(QPoint from, QPoint to, bool escape = false)
{
    QPixmap screen(400, 300);
    screen.fill(Qt::red);
    QList<QImage> chosen;
    QPointer area = new CScreenAreaWnd(screen);
    QObject::connect(area, &CScreenAreaWnd::chosen, [&](const QImage &part) { chosen += part; });
    area->resize(screen.size());
    const auto send = [&](QEvent::Type type, QPoint at) {
        QMouseEvent event(type, at, at, Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(area, &event);
    };
    send(QEvent::MouseButtonPress, from);
    send(QEvent::MouseMove, to);
    if (escape) {
        QKeyEvent key(QEvent::KeyPress, Qt::Key_Escape, {});
        QCoreApplication::sendEvent(area, &key);
    } else {
        send(QEvent::MouseButtonRelease, to);
    }
    // After a mere click the window stays open for another drag, so it is closed here, which
    // brings the null answer.
    if (chosen.isEmpty())
        area->close();
    // No event loop runs here, so the deletion that follows closing is carried out by hand. The
    // QPointer then shows that the window really went.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_TRUE(area.isNull());
    return chosen;
}

} // namespace

TEST(ScreenArea, GivesThePartThatWasDraggedOutInAnyDirection)
{
    for (const auto &[from, to] : {std::pair(QPoint(100, 100), QPoint(300, 200)), {{300, 200}, {100, 100}}}) {
        const QList<QImage> chosen = Drag(from, to);
        ASSERT_EQ(chosen.size(), 1);
        EXPECT_EQ(chosen[0].size(), QSize(200, 100));
        // Pure red proves that the pale layer is not part of the picture.
        EXPECT_EQ(chosen[0].pixelColor(50, 50), QColor(Qt::red));
    }
}

TEST(ScreenArea, GivesNothingForAClickOrAfterEscape)
{
    for (const bool escape : {false, true}) {
        const QList<QImage> chosen = Drag({10, 10}, escape ? QPoint(50, 50) : QPoint(10, 10), escape);
        ASSERT_EQ(chosen.size(), 1); // the program that stepped aside comes back
        EXPECT_TRUE(chosen[0].isNull());
    }
}
