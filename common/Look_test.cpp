/*
 * Sends hand-made events and QTest input to real widgets under the applied look, then compares the
 * state the widgets are left in. The cases cover the wheel, Enter and arrow keys, plain text in
 * labels, pasting, lit buttons, colours, text still being composed by an input method, and windows
 * placed off the screen. The look belongs to the whole application and outlives a test, so the
 * case that runs through several looks sets Look::Blue again at its end.
 */
#include "common/Look.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QDialog>
#include <QEventLoop>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>
#include <QSlider>
#include <QSpinBox>
#include <QTest>
#include <QTimer>
#include <QToolButton>
#include <QToolTip>
#include <QWheelEvent>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Look, TheWheelChangesOnlyTheFieldThatHasTheKeyboard)
{
    applyLook();
    QWidget window;
    auto *list = new QComboBox(&window);
    list->addItems({u"A3"_s, u"A4"_s, u"A5"_s});
    auto *number = new QSpinBox(&window);
    auto *slider = new QSlider(&window);
    slider->setValue(50);
    window.show();
    QCoreApplication::processEvents(); // it becomes the active window
    // One notch towards the user: -120 takes a spin box down by one and a combo box to its next
    // entry. The event goes straight to the field, wherever the real pointer is.
    const auto turn = [](QWidget *field) {
        QWheelEvent wheel({5, 5}, field->mapToGlobal(QPointF(5, 5)), {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase,
                          false);
        QApplication::sendEvent(field, &wheel);
    };
    number->setValue(50);
    number->setFocus();
    turn(list);
    turn(slider);
    EXPECT_EQ(list->currentIndex(), 0);
    EXPECT_EQ(slider->value(), 50);
    turn(number);
    EXPECT_EQ(number->value(), 49);
    // The roles are swapped: the list now goes from 0 to 1, and the number stays at 49.
    list->setFocus();
    turn(list);
    EXPECT_EQ(list->currentIndex(), 1);
    turn(number);
    EXPECT_EQ(number->value(), 49);
}

// Markup can have any file read, also one without end.
TEST(Look, NamesThatLookLikeMarkupAreShownAsTheyAre)
{
    applyLook();
    const QString markup = u"椅子<img src=\"a.png\">.jpg"_s;
    QLabel name(markup);
    name.show();
    // The toolkit shows a tooltip in a top-level label of its own, which the loop below finds
    // beside the label made here.
    QToolTip::showText({5, 5}, markup, &name);
    int labels = 0;
    for (const QWidget *window : QApplication::topLevelWidgets())
        if (const auto *label = qobject_cast<const QLabel *>(window); label && label->text() == markup) {
            EXPECT_EQ(label->textFormat(), Qt::PlainText);
            ++labels;
        }
    // One is the label, the other the tooltip. Without the count, the test would also pass if the
    // loop met neither.
    EXPECT_EQ(labels, 2);
    QToolTip::hideText();
}

TEST(Look, PastingFromAnEmptyClipboardDoesNothing)
{
    applyLook();
    QGuiApplication::clipboard()->setText(u"椅子"_s);
    QPlainTextEdit box;
    box.show();
    QTest::keyClick(&box, Qt::Key_V, Qt::ControlModifier);
    // Mime data without any format, which is not the same as an empty string. The clipboard takes
    // ownership of it.
    QGuiApplication::clipboard()->setMimeData(new QMimeData);
    QTest::keyClick(&box, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(box.toPlainText(), u"椅子"_s);
}

TEST(Look, EnterPressesTheButtonThatHasTheKeyboard)
{
    applyLook();
    QDialog dialog;
    auto *ok = new QPushButton(u"OK"_s, &dialog), *browse = new QPushButton(u"参照"_s, &dialog);
    ok->setDefault(true);
    // A push button that is neither default nor auto-default leaves Enter to its dialog, which
    // would click OK. The look has to make the difference here.
    browse->setAutoDefault(false);
    int saved = 0, browsed = 0;
    QObject::connect(ok, &QPushButton::clicked, [&] { ++saved; });
    QObject::connect(browse, &QPushButton::clicked, [&] { ++browsed; });
    dialog.show();
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QApplication::sendEvent(browse, &enter);
    EXPECT_EQ(std::pair(saved, browsed), std::pair(0, 1));
    // Enter on the dialog itself must still reach the default button, so only the first count goes
    // up.
    QApplication::sendEvent(&dialog, &enter);
    EXPECT_EQ(std::pair(saved, browsed), std::pair(1, 1));
}

// The toolkit never tells it when the pointer goes on from there.
TEST(Look, TheFirstArrowKeyInAListChoosesItsFirstEntry)
{
    applyLook();
    QListWidget list;
    list.addItems({u"a"_s, u"b"_s});
    list.show();
    list.setFocus();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&list));
    for (const int row : {0, 1}) {
        QTest::keyClick(&list, Qt::Key_Down);
        EXPECT_EQ(list.row(list.selectedItems().value(0)), row);
    }
}

TEST(Look, AButtonDoesNotStayLitThatThePointerEntersWhileADialogCloses)
{
    applyLook();
    QToolButton button;
    button.show();
    // The application sets the under-mouse state when it delivers an enter event, and underMouse()
    // reads it back.
    const auto isLit = [&button] {
        QEnterEvent enter({1, 1}, {1, 1}, {1, 1});
        QApplication::sendEvent(&button, &enter);
        return button.underMouse();
    };
    EXPECT_TRUE(isLit());
    // The loop named program plays the main loop, and dialog the one that a modal dialog runs
    // inside it. The same enter event that lights the button outside must not do so in the inner
    // loop.
    QEventLoop program, dialog;
    QTimer::singleShot(0, &program, [&] {
        // Has to be set up before dialog.exec(), which does not return until this timer has called
        // quit().
        QTimer::singleShot(0, &dialog, [&] {
            EXPECT_FALSE(isLit());
            dialog.quit();
        });
        dialog.exec();
        program.quit();
    });
    program.exec();
}

TEST(Look, ChangesColoursButMovesNothing)
{
    // Made before the look is applied, so the test also covers widgets that already exist when the
    // look changes.
    QPushButton button(u"適用"_s);
    applyLook(Look::Blue);
    const QSize size = button.sizeHint();
    for (int i = 0; i < lookCount; ++i) {
        applyLook(Look(i));
        EXPECT_EQ(qApp->palette().color(QPalette::Window), lookColours().window);
        EXPECT_EQ(button.sizeHint(), size) << i;
    }
    applyLook(Look::Blue);
}

TEST(Look, WhatIsBeingComposedCountsBeforeAnythingIsClickedOrClosed)
{
    applyLook();
    QDialog dialog;
    auto *name = new QLineEdit(&dialog);
    auto *ok = new QPushButton(u"OK"_s, &dialog);
    ok->setDefault(true);
    ok->move(0, 60);
    QObject::connect(name, &QLineEdit::textChanged, ok, [ok](const QString &text) { ok->setEnabled(!text.isEmpty()); });
    QString confirmed;
    QObject::connect(ok, &QPushButton::clicked, [&] { confirmed += name->text(); });
    dialog.show();
    // Text that is composed but not committed. An empty string ends the composition and leaves
    // nothing behind.
    const auto compose = [name](const QString &text) {
        QInputMethodEvent event(text, {});
        QCoreApplication::sendEvent(name, &event);
    };
    // The field starts out empty without having sent textChanged, so the state that goes with it
    // is set by hand.
    ok->setEnabled(false);
    compose(u"みどり"_s);
    QCoreApplication::processEvents();
    EXPECT_TRUE(ok->isEnabled());
    compose({}); // given up
    EXPECT_FALSE(ok->isEnabled());
    compose(u"みどり"_s);
    EXPECT_TRUE(name->text().isEmpty());
    // The press has to commit the composed text before the click is reported, or the handler would
    // read an empty field. As it appends, a second click would show up as doubled text.
    QTest::mouseClick(ok, Qt::LeftButton);
    EXPECT_EQ(confirmed, u"みどり"_s) << "the first click does it";
    // The input method may still commit the text that the look has already put in. It must not
    // stand there twice.
    QInputMethodEvent late;
    late.setCommitString(u"みどり"_s);
    QCoreApplication::sendEvent(name, &late);
    EXPECT_EQ(name->text(), u"みどり"_s) << "what the method gives once more";
    compose(u"の"_s);
    dialog.close();
    EXPECT_EQ(name->text(), u"みどりの"_s);
    QTest::mouseClick(ok, Qt::LeftButton);
    EXPECT_EQ(name->text(), u"みどりの"_s) << "only once";
}

TEST(Look, WhatIsBeingComposedStaysWhenSomebodyTurnsToAnotherProgram)
{
    applyLook();
    QLineEdit name;
    name.show();
    const auto compose = [&name](const QString &text) {
        QInputMethodEvent event(text, {});
        QCoreApplication::sendEvent(&name, &event);
    };
    // Tells the window that the focus is about to leave for another program. windowHandle() is
    // null until the window has been shown.
    const auto turnAway = [&name] {
        QFocusEvent event(QEvent::FocusAboutToChange, Qt::ActiveWindowFocusReason);
        QCoreApplication::sendEvent(name.windowHandle(), &event);
    };
    compose(u"にわ"_s);
    turnAway();
    EXPECT_EQ(name.text(), u"にわ"_s);
    compose(u"き"_s);
    // Seen from the field, this is the same empty composition as the one given up with Esc further
    // down. What follows decides: a focus change keeps き, the release of Esc drops いけ.
    compose({}); // dropped by the method, which heard of it first
    turnAway();
    EXPECT_EQ(name.text(), u"にわき"_s);
    turnAway();
    EXPECT_EQ(name.text(), u"にわき"_s) << "only once";
    compose(u"いけ"_s);
    compose({}); // by Esc, which only the method sees go down
    QTest::keyRelease(&name, Qt::Key_Escape);
    turnAway();
    EXPECT_EQ(name.text(), u"にわき"_s) << "given up";
}

TEST(Look, AWindowWhoseScreenIsGoneComesBackWholly)
{
    const QRect screen = QApplication::primaryScreen()->availableGeometry();
    // In turn: partly beyond the right edge, wholly beyond it, over the top left corner, and
    // larger than an ordinary screen.
    for (const QRect &left : {QRect(screen.right() - 100, 50, 400, 300), QRect(screen.right() + 900, 50, 400, 300),
                              QRect(-300, -200, 400, 300), QRect(100, 100, 4000, 3000)}) {
        QWidget window;
        window.setGeometry(left);
        KeepOnScreen(window);
        EXPECT_TRUE(screen.contains(window.geometry())) << left.x();
        // Only a window wider than the screen may come back smaller; the others are moved and keep
        // their size.
        EXPECT_TRUE(left.width() > screen.width() || window.size() == left.size()) << left.x();
    }
    QWidget inside;
    inside.setGeometry(150, 120, 400, 300);
    KeepOnScreen(inside);
    EXPECT_EQ(inside.geometry(), QRect(150, 120, 400, 300));
}
