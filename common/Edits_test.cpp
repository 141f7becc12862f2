/*
 * Drives the number, name and key fields, the combo boxes and the dialog around them with made-up
 * key, mouse and focus events, then compares texts, values and selections. Where focus has to move
 * between widgets, a test first waits for its window to be active, since entering and leaving a
 * field is what it is about. MessageAnswers collects the texts of the message boxes, so a test can
 * tell a silent correction from one that the user is told of.
 */
#include "common/Combos.h"
#include "common/Dialog2.h"
#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/Messages.h"
#include "common/NumEdit.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QToolTip>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using Check = CNumEdit::Check;

// The range and the unit hold for the whole table; only the decimals change from case to case.
TEST(NumEdit, TellsNumbersFromOtherTexts)
{
    struct Case
    {
        QString text;
        int decimals;
        Check check;
    };
    CNumEdit edit;
    edit.SetRange(-10, 100);
    edit.SetUnit(u"％"_s);
    // Full-width digits, signs and points count like plain ones. A comma has to group thousands:
    // "１，２００" is 1200 and only too large, while "1,2" is no number. "12.0" fails with no decimals
    // although it equals 12. The unit may follow in either width, but not alone, and no other unit
    // may.
    for (const auto &[text, decimals, check] : {Case{u"12"_s, 0, Check::Good},
                                                Case{u"　12 "_s, 0, Check::Good},
                                                Case{u"１２"_s, 0, Check::Good},
                                                Case{u"－．５"_s, 1, Check::Good},
                                                Case{u"１，２００"_s, 1, Check::OutOfRange},
                                                Case{u"－"_s, 1, Check::NoNumber},
                                                Case{u"12.0"_s, 0, Check::NoNumber},
                                                Case{u"1,2"_s, 1, Check::NoNumber},
                                                Case{u""_s, 1, Check::NoNumber},
                                                Case{u"-"_s, 1, Check::NoNumber},
                                                Case{u"-.5"_s, 1, Check::Good},
                                                Case{u"."_s, 1, Check::Good},
                                                Case{u"1.2.3"_s, 1, Check::NoNumber},
                                                Case{u"12abc"_s, 1, Check::NoNumber},
                                                Case{u"1e1"_s, 1, Check::NoNumber},
                                                Case{u"50%"_s, 0, Check::Good},
                                                Case{u"2.5 ％"_s, 1, Check::Good},
                                                Case{u"%"_s, 1, Check::NoNumber},
                                                Case{u"50mm"_s, 0, Check::NoNumber},
                                                Case{u"100"_s, 1, Check::Good},
                                                Case{u"100.1"_s, 1, Check::OutOfRange}}) {
        // Goes before the check, whose answer depends on it: a point is refused at 0 decimals and
        // accepted at 1.
        edit.SetDecimals(decimals);
        EXPECT_EQ(edit.CheckText(text), check) << text.toStdString();
    }
}

TEST(NumEdit, ReadsTheNearestAllowedValueAndLeavesEqualTextsAlone)
{
    CNumEdit edit;
    edit.SetRange(0, 10);
    // Texts go straight into the inner line, because SetValue takes numbers only and could not
    // leave "よん" or an empty text there.
    auto *text = edit.findChild<QLineEdit *>();
    struct Case
    {
        QString text;
        double value;
    };
    // Reading clamps to 0 to 10 and rounds to the one decimal in force, so 15 gives 10 and 5.04
    // gives 5. A text without a number reads as 0.
    for (const auto &[typed, value] :
         {Case{u"15"_s, 10}, Case{u"-3"_s, 0}, Case{u"5.04"_s, 5}, Case{u"よん"_s, 0}, Case{u""_s, 0}}) {
        text->setText(typed);
        EXPECT_EQ(edit.GetValue(), value) << typed.toStdString();
    }
    // A text stays as typed if it already reads as the new value: "2.04" rounds to 2 and is kept,
    // "2.3" does not and becomes "2.0".
    for (const auto &[typed, kept] :
         {std::pair(u"2"_s, u"2"_s), std::pair(u"2.04"_s, u"2.04"_s), std::pair(u"2.3"_s, u"2.0"_s)}) {
        text->setText(typed);
        EXPECT_TRUE(edit.SetValue(2));
        EXPECT_EQ(edit.text(), kept);
    }
    // 11 lies outside the range: the call gives false and leaves the text from the last round of
    // the loop.
    EXPECT_FALSE(edit.SetValue(11));
    EXPECT_EQ(edit.text(), u"2.0"_s);
    // Without trimming, three decimals would show 2.500 and 3.000. For a whole number the point
    // goes too.
    edit.SetDecimals(3);
    edit.SetTrimZeros(true);
    edit.SetValue(2.5);
    EXPECT_EQ(edit.text(), u"2.5"_s);
    edit.SetValue(3);
    EXPECT_EQ(edit.text(), u"3"_s);
}

TEST(NumEdit, TypingReplacesAMarkedNumber)
{
    CNumEdit edit;
    edit.SetDecimals(0);
    edit.SetRange(1, 10000);
    edit.SetValue(100);
    edit.selectAll(); // as dialogs do before they open
    edit.show();
    // The focus event that comes with an activated window must not drop the selection made before.
    // If it did, "50" would join the 100 instead of replacing it.
    QFocusEvent focus(QEvent::FocusIn, Qt::ActiveWindowFocusReason);
    QCoreApplication::sendEvent(&edit, &focus);
    QTest::keyClicks(&edit, u"50"_s);
    EXPECT_EQ(edit.text(), u"50"_s);
}

TEST(TypedCombo, TypingReplacesTheTextToWhichADialogLeads)
{
    QWidget window;
    (new QPushButton(&window))->setFocus();
    // The button got the focus first, so that setFocus on the combo box is a real entry into it.
    auto *combo = new CTypedCombo(&window);
    combo->setEditText(u"/home/old.pdf"_s);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    combo->setFocus();
    QTest::keyClicks(combo->lineEdit(), u"new"_s);
    EXPECT_EQ(combo->currentText(), u"new"_s);
}

// Comparing with the whole text of the line makes the test fail if a click marks just a part of
// the number.
TEST(NumEdit, TwoAndThreeClicksMarkTheNumber)
{
    CNumEdit edit;
    edit.SetUnit(u"mm"_s);
    edit.SetValue(1048);
    edit.show();
    auto *line = edit.findChild<QLineEdit *>();
    const QPoint at = line->rect().center();
    QTest::mouseClick(line, Qt::LeftButton, {}, at);
    QTest::mouseDClick(line, Qt::LeftButton, {}, at);
    EXPECT_EQ(line->selectedText(), line->text());
    // A press soon after a double click counts as the third click. It is checked before the
    // release, so the selection has to stand from the press on.
    QTest::mousePress(line, Qt::LeftButton, {}, at);
    EXPECT_EQ(line->selectedText(), line->text());
    QTest::mouseRelease(line, Qt::LeftButton, {}, at);
}

// What is typed, then Enter, then leaving the field.
TEST(NumEdit, OnlyGoodNumbersAreHandedOn)
{
    QWidget window;
    auto *rows = new QVBoxLayout(&window);
    auto *edit = new CNumEdit;
    auto *other = new QLineEdit;
    rows->addWidget(edit);
    rows->addWidget(other);
    edit->SetDecimals(0);
    edit->SetRange(1, 100);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    MessageAnswers boxes;
    QList<double> values;
    QObject::connect(edit, &CNumEdit::valueCommitted, [&](double value) { values << value; });
    const QString outside = u"1 から 100 までの値を入力してください。"_s, wrong = u"値を入力してください。"_s;
    struct Case
    {
        QString typed, shown;
        QList<double> handedOn;
        QStringList told;
    };
    // "５０" is handed on as 50. 150 and 0 are moved to the nearer limit, handed on and explained.
    // "x" and the empty text bring back 40 and hand on nothing.
    for (const auto &[typed, shown, handedOn, told] :
         {Case{u"５０"_s, u"50"_s, {50}, {}}, Case{u"150"_s, u"100"_s, {100}, {outside}},
          Case{u"0"_s, u"1"_s, {1}, {outside}}, Case{u"x"_s, u"40"_s, {}, {wrong}}, Case{u""_s, u"40"_s, {}, {wrong}}})
        for (const bool leaves : {false, true}) {
            // 40 is inside the range and differs from every expected limit, so a text that falls
            // back to it is easy to tell from a clamped one.
            edit->SetValue(40);
            edit->setFocus();
            edit->selectAll();
            QTest::keyClick(edit, Qt::Key_Delete);
            edit->findChild<QLineEdit *>()->insert(typed); // as an input method does
            // Emptied only now, so that nothing from setting up the field counts as a result of
            // Enter or of leaving.
            values.clear();
            boxes.texts.clear();
            if (leaves)
                other->setFocus();
            else
                QTest::keyClick(edit, Qt::Key_Return);
            // Lets the event loop run once more, in case a message or a value arrives only after
            // the key or the focus change.
            QTest::qWait(1);
            EXPECT_EQ(edit->text(), shown) << typed.toStdString();
            EXPECT_EQ(values, handedOn) << typed.toStdString();
            // An empty field is the one case where the two ways differ: Enter brings the message,
            // leaving puts 40 back silently.
            EXPECT_EQ(boxes.texts, leaves && typed.isEmpty() ? QStringList() : told) << typed.toStdString();
        }
}

TEST(Fields, AnInputMethodStaysOutOfNumbersAndKeys)
{
    CNumEdit number;
    CLineWidthCombo width;
    KeyEdit key;
    CQXCharEdit name;
    // Qt asks the focused object this same question to decide whether an input method may work
    // there, so neither a window nor real focus is needed.
    const auto takesWords = [](QObject &field) {
        QInputMethodQueryEvent query(Qt::ImEnabled);
        QCoreApplication::sendEvent(&field, &query);
        return query.value(Qt::ImEnabled).toBool();
    };
    for (QWidget *field : std::initializer_list<QWidget *>{&number, &width, &key})
        EXPECT_FALSE(takesWords(*field)) << field->metaObject()->className();
    // The counterpart: names are words, and a query that always gave false would show up here.
    EXPECT_TRUE(takesWords(name));
}

// Enter gives 42 and the arrow 43. Leaving right after that adds nothing, as nothing was typed
// since; leaving after the 9 hands it on. The single arrow key makes one finished run of steps,
// and typed numbers make none.
TEST(NumEdit, CommitsOnEnterArrowsAndLeavingAfterTyping)
{
    QWidget window;
    auto *rows = new QVBoxLayout(&window);
    auto *edit = new CNumEdit;
    auto *other = new QLineEdit;
    rows->addWidget(edit);
    rows->addWidget(other);
    edit->SetRange(0, 50);
    edit->SetStep(1);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    edit->setFocus();
    QList<double> values;
    int runs = 0;
    QObject::connect(edit, &CNumEdit::valueCommitted, [&](double value) { values << value; });
    QObject::connect(edit, &CNumEdit::steppingFinished, [&] { ++runs; });
    QTest::keyClicks(edit, u"4 2"_s); // a blank is no part of a number
    QTest::keyClick(edit, Qt::Key_Return);
    QTest::keyClick(edit, Qt::Key_Up);
    other->setFocus();
    edit->setFocus();
    edit->selectAll();
    QTest::keyClicks(edit, u"9"_s);
    other->setFocus();
    EXPECT_EQ(values, QList<double>({42, 43, 9}));
    EXPECT_EQ(runs, 1);
}

// Blanks alone, the full-width one included, count as an empty name. A percent sign is not among
// the refused characters.
TEST(NameEdit, RefusesWhatANameMustNotHold)
{
    using Wrong = CQXCharEdit::Check;
    CQXCharEdit edit;
    edit.SetFileName(true);
    struct Case
    {
        QString text;
        Wrong check;
    };
    for (const auto &[text, check] :
         {Case{u"　 "_s, Wrong::Empty}, Case{u"a/b"_s, Wrong::FileNameCharacter}, Case{u"表示 50%"_s, Wrong::Good}})
        EXPECT_EQ(edit.CheckText(text), check) << text.toStdString();
    MessageAnswers boxes;
    edit.setText(u"a/b"_s);
    EXPECT_FALSE(edit.Validate());
    EXPECT_EQ(boxes.texts, QStringList(u"以下の文字を使用することはできません。\n\\/:,;*?\"<>|"_s));
}

// The hint has to come with the slash and still stand after "2F", because the text keeps holding
// the slash. Its words are those that Validate uses.
TEST(NameEdit, SaysWhatItRefusesWhileItIsTyped)
{
    CQXCharEdit edit;
    edit.SetFileName(true);
    edit.show();
    QTest::keyClicks(&edit, u"1F"_s);
    EXPECT_FALSE(QToolTip::isVisible());
    QTest::keyClicks(&edit, u"/2F"_s);
    EXPECT_EQ(QToolTip::text(), u"以下の文字を使用することはできません。\n\\/:,;*?\"<>|"_s);
}

TEST(Dialog2, StaysOpenUntilItsNumbersAreRight)
{
    CDialog2 dialog;
    auto *rows = new QVBoxLayout(&dialog);
    auto *field = new CNumEdit;
    rows->addWidget(field);
    QDialogButtonBox *buttons = MakeOkCancel(&dialog);
    rows->addWidget(buttons);
    field->SetDecimals(0);
    field->SetRange(0, 2000);
    field->SetValue(5);
    const MessageAnswers boxes;
    // The order matters, since a refused text brings back the last good value: "12.0" returns to
    // 5, 2001 is cut to 2000, and "abc" then returns to that 2000.
    for (const auto &[typed, shown] : {std::pair(u"12.0"_s, u"5"_s), {u"2001"_s, u"2000"_s}, {u"abc"_s, u"2000"_s}})
        for (const bool byKey : {true, false}) {
            dialog.show();
            ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
            field->setFocus();
            field->selectAll();
            QTest::keyClicks(field, typed);
            byKey ? QTest::keyClick(field, Qt::Key_Return) : buttons->button(QDialogButtonBox::Ok)->click();
            EXPECT_TRUE(dialog.isVisible()) << typed.toStdString();
            EXPECT_EQ(field->text(), shown) << typed.toStdString();
        }
    // Three texts, each confirmed by key and by button, make six messages: one for each try, not a
    // second from the dialog.
    EXPECT_EQ(boxes.texts.size(), 6);
    field->selectAll();
    // A grouped number is good, so a single Return both tidies the text to 1234 and closes the
    // dialog.
    QTest::keyClicks(field, u"1,234"_s);
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_EQ(field->text(), u"1234"_s);
    EXPECT_FALSE(dialog.isVisible());
}

TEST(NumEdit, TheClickThatEntersSelectsTheNumber)
{
    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *before = new QPushButton;
    auto *edit = new CNumEdit;
    layout->addWidget(before);
    layout->addWidget(edit);
    edit->SetValue(280);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    before->setFocus();
    auto *line = edit->findChild<QLineEdit *>();
    const auto click = [&] {
        // Sent to the window rather than to the line, so that the window finds the widget under
        // the pointer and moves the focus as for a real click.
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, line->mapTo(&window, line->rect().center()));
    };
    // Enters from the button and selects the 280, which the typed 12 then replaces.
    click();
    QTest::keyClicks(edit, u"12"_s);
    EXPECT_EQ(edit->text(), u"12"_s);
    click();
    EXPECT_FALSE(line->hasSelectedText()) << "the next one sets the caret";
}
