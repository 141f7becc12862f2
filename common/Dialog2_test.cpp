/*
 * Opens real dialogs and sends them keys, clicks and close requests. The first test runs a table
 * of ways to leave, with prepared answers in place of a person, and counts the questions asked.
 * The second prepares one dialog for three sizes of room in turn and walks through it with Tab
 * each time.
 */
#include "common/Dialog2.h"
#include "common/DialogOpening.h"
#include "common/DialogParts.h"
#include "common/Messages.h"

#include <QCheckBox>
#include <QPlainTextEdit>
#include <QTabWidget>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(CDialog2, AsksBeforeTypedTextIsLostAndOnlyThen)
{
    enum Way { Esc, CloseButton, CancelButton };
    struct Case
    {
        Way way;
        bool typed;
        QMessageBox::StandardButton answer;
        // How many questions must appear, and whether the dialog is still open afterwards. For the
        // cancel button the answer goes unused, as no question comes.
        int questions;
        bool stays;
    };
    for (const auto &[way, typed, answer, questions, stays] :
         {Case{Esc, false, QMessageBox::No, 0, false}, Case{Esc, true, QMessageBox::Cancel, 1, true},
          Case{Esc, true, QMessageBox::No, 1, true}, Case{Esc, true, QMessageBox::Yes, 1, false},
          Case{CloseButton, true, QMessageBox::Cancel, 1, true}, Case{CloseButton, true, QMessageBox::Yes, 1, false},
          Case{CancelButton, true, QMessageBox::No, 0, false}}) {
        CDialog2 dialog;
        // Filled before the show, so "before" is the text that later ones are compared with.
        auto *text = new QPlainTextEdit(u"before"_s, &dialog);
        const QDialogButtonBox *buttons = MakeOkCancel(&dialog);
        dialog.show();
        if (typed)
            text->setPlainText(u"a long description"_s);
        const MessageAnswers messages({answer});
        // The key goes to the text edit, which leaves Esc to the dialog around it.
        if (way == Esc)
            QTest::keyClick(text, Qt::Key_Escape);
        else if (way == CloseButton)
            dialog.close();
        else
            buttons->button(QDialogButtonBox::Cancel)->click();
        EXPECT_EQ(messages.texts.size(), questions) << way << typed << answer;
        EXPECT_EQ(dialog.isVisible(), stays) << way << typed << answer;
    }
}

TEST(Dialogs, TabGoesThroughThemAsTheyAreReadAndSmallScreensShowTheirButtons)
{
    applyLook();
    QDialog dialog;
    auto *text = new QPlainTextEdit(&dialog);
    // Made in the opposite order to how they are read, so the order of creation would fail the
    // walk below.
    auto *second = new QLineEdit(&dialog), *first = new QLineEdit(&dialog);
    text->setMinimumSize(500, 500);
    // Otherwise Tab would type a tab into the text and the walk would end there.
    text->setTabChangesFocus(true);
    auto *buttons = MakeOkCancel(&dialog);
    InColumn(&dialog, {first, second, text, buttons});
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    const QWidgetList order{first, second, text, buttons->button(QDialogButtonBox::Ok)};
    // The text needs 500 × 500: the first room holds it, the second is too low, and the third is
    // too narrow as well. The same dialog goes through all three, so the later rounds also meet
    // what the earlier ones rebuilt.
    for (const QSize room : {QSize(600, 700), QSize(600, 400), QSize(450, 400)}) {
        PrepareDialog(dialog, room);
        dialog.resize(room);
        QCoreApplication::processEvents();
        // A minimum size left over from the large text would keep the dialog bigger than the room.
        EXPECT_EQ(dialog.size(), room);
        EXPECT_TRUE(dialog.rect().contains({buttons->mapTo(&dialog, QPoint()), buttons->size()}));
        first->setFocus();
        for (const QWidget *field : order) {
            EXPECT_EQ(QApplication::focusWidget(), field) << room.width();
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        }
    }
}
