/*
 * Drives a colour button through its popup by keyboard, checking that closing the popup leaves the
 * mixed state alone while choosing a colour ends it. The helper needs a running event loop,
 * because the popup's keys are sent from a timer.
 */
#include "common/ColorButton.h"

#include <QApplication>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// Opens the popup with Space and sends a key to it.
static void pressInPopup(CColorItemButton &button, const QList<Qt::Key> &keys)
{
    // Set up before Space is sent, so the keys go out as soon as an event loop runs with the popup
    // open.
    QTimer::singleShot(0, [keys] {
        QWidget *popup = QApplication::activePopupWidget();
        ASSERT_TRUE(popup);
        auto *grid = popup->findChild<QWidget *>(u"palette"_s);
        ASSERT_TRUE(grid);
        grid->setFocus();
        for (const Qt::Key key : keys)
            QTest::keyClick(key == Qt::Key_Escape ? popup : grid, key);
    });
    QTest::keyClick(&button, Qt::Key_Space);
}

TEST(ColorButton, AChoiceEndsTheMixedStateAndClosingDoesNot)
{
    CColorItemButton button;
    button.SetPalette({Qt::red, Qt::green, Qt::blue});
    button.SetColor(Qt::red);
    button.SetMixed(true);
    button.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&button));
    QList<QColor> chosen;
    QObject::connect(&button, &CColorItemButton::colorChosen, [&](const QColor &color) { chosen << color; });

    pressInPopup(button, {Qt::Key_Escape});
    EXPECT_TRUE(button.IsMixed());
    EXPECT_FALSE(button.IsChanged());

    // Red is the first of three colours, so two steps right should land on blue.
    pressInPopup(button, {Qt::Key_Right, Qt::Key_Right, Qt::Key_Return});
    EXPECT_FALSE(button.IsMixed());
    EXPECT_TRUE(button.IsChanged());
    EXPECT_EQ(button.GetColor(), QColor(Qt::blue));
    EXPECT_EQ(chosen, QList<QColor>{Qt::blue});
}
