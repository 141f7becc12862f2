/*
 * Drives the information, dictionary, pattern and file name dialogs as a user would and checks
 * what reaches the database. A typical test makes a cabinet, registers a picture from the fixture,
 * defines information items, sends keys or clicks to a dialog and reads the stored values back.
 * MessageAnswers holds the answers to message boxes and collects their texts, so it has to exist
 * before the step that asks. Where a call opens a modal dialog and waits for it, a timer set
 * beforehand closes it. Cabinets are marked unmodified at the end.
 */
#include "album/app/AlbumFixture.h"
#include "album/cabinet/InfoBases.h"
#include "album/cabinet/Registration.h"
#include "album/dialogs/DictionaryDialogs.h"
#include "album/dialogs/FileDialogs.h"
#include "album/dialogs/InfoInputDlg.h"
#include "album/dialogs/ItemChooser.h"
#include "album/dialogs/Notice.h"
#include "album/dialogs/PatternDialogs.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "common/Messages.h"

#include <QClipboard>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>
#include <QToolButton>

using namespace Qt::StringLiterals;
using namespace album;

using InfoDialogs = AlbumTest;

// A pattern that was just created and has no items must keep the dialog from closing, and the
// message has to name that pattern.
TEST_F(InfoDialogs, APatternNeedsAnItem)
{
    CCreateInfoPatternDlg dialog(app.Bases(), PatternKind::Information);
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog)); // typing ends with the focus
    for (QPushButton *button : dialog.findChildren<QPushButton *>()) {
        if (button->text().startsWith(u"新規"_s))
            button->click();
    }
    const MessageAnswers answers;
    dialog.accept();
    // A new QDialog already has the result Rejected, so this says that accept() did not get
    // through.
    EXPECT_EQ(dialog.result(), QDialog::Rejected);
    EXPECT_EQ(answers.texts, QStringList(u"[新しいパターン]に、項目を一つ以上設定してください。"_s));
}

// Whoever only presses OK takes what is usual.
TEST_F(InfoDialogs, ChoicesStandOnWhatIsUsual)
{
    // Has to be called before the dialog opens: the timer fires in the modal dialog's own event
    // loop, while the caller is still waiting for it. The name is captured by value because the
    // inner function runs after this one has returned.
    const auto answer = [](const QString &name = {}) {
        QTimer::singleShot(0, [name] {
            auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            if (auto *field = dialog->findChild<QLineEdit *>())
                field->setText(name);
            dialog->accept();
        });
    };
    // Accepts the question about prices untouched, so the result is whatever was preselected.
    answer();
    EXPECT_EQ(AskPriceKind(nullptr, u"old.mms"_s), PriceKind::WithTax);

    CKdDatabase &dictionary = app.Bases()[InfoDatabase::Information];
    CInfoDictionaryDlg dialog(dictionary);
    // Must precede the click, which does not return until the dialog for the new entry is closed.
    answer(u"施工年"_s);
    for (QPushButton *button : dialog.findChildren<QPushButton *>())
        if (button->text() == u"新規(&N)..."_s)
            button->click();
    dialog.accept();
    const std::vector<DictionaryItemRecord> entries = *LoadDictionary(dictionary);
    const auto made = std::ranges::find(entries, u"施工年"_s, &DictionaryItemRecord::name);
    ASSERT_NE(made, entries.end());
    // Only the name was given, so the kind is the preselected one.
    EXPECT_EQ(made->attribute, InfoText);
}

// The user adds a category to a pattern while a cabinet that follows it is open.
TEST_F(InfoDialogs, OpenCabinetsFollowTheirCategoryPattern)
{
    CKORDIADoc &cabinet = app.NewCabinet()->GetCabinet();
    CKdDatabase &patterns = app.Bases()[InfoDatabase::CategoryPatterns];
    std::vector<PatternRecord> all = *LoadPatterns(patterns);
    all.push_back({0, u"住宅"_s, {{u"施工例"_s}, {u"図面"_s}}});
    ASSERT_TRUE(SavePatterns(patterns, all));
    // Ties the cabinet to the pattern by name; FollowCategoryPattern then has something to follow.
    ASSERT_TRUE(DB2_SetPatternCate(cabinet.Db(), u"住宅"_s));
    const auto names = [&cabinet] {
        QStringList found;
        for (const CategoryRecord &category : *DB2_GetCategoryItem(cabinet.Db()))
            found += category.CateName;
        // Only the first two categories are compared, so others behind them would not fail the
        // test.
        return found.mid(0, 2);
    };
    ASSERT_TRUE(FollowCategoryPattern(cabinet));
    EXPECT_EQ(names(), QStringList({u"施工例"_s, u"図面"_s}));
    // Changes are told before the flag is cleared, so that news of the first run cannot count
    // against the second. The same call after the second run makes sure that a change there would
    // show up in IsModified.
    cabinet.Work().TellNow();
    cabinet.SetModifiedFlag(false);
    ASSERT_TRUE(FollowCategoryPattern(cabinet));
    cabinet.Work().TellNow();
    EXPECT_FALSE(cabinet.IsModified()) << "nothing was to be changed";
    cabinet.SetModifiedFlag(false);
}

// A product comes once more, with another photograph: the album's item can take that over.
TEST_F(InfoDialogs, AProductNumberIsWantedOnlyOnce)
{
    CKdDatabase &dictionary = app.Bases()[InfoDatabase::Information];
    std::vector<DictionaryItemRecord> entries = *LoadDictionary(dictionary);
    // Makes 品番 the one unique entry and clears the mark on all others, メーカー名 included, which the
    // checks below depend on.
    for (DictionaryItemRecord &entry : entries)
        entry.itemUnique = entry.name == u"品番"_s;
    ASSERT_TRUE(SaveDictionary(dictionary, entries));
    CChildFrame *frame = app.NewCabinet();
    CKdDatabase &db = frame->GetCabinet().Db();
    const FolderId album = shownAlbum(*frame);
    app.Register(*frame, album, {picture(u"old.png"_s)});
    const ItemId item = AllFileItems(db)->front().itemID;
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"品番"_s, u"KT-2550"_s));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"メーカー名"_s, u"港キッチン"_s));

    const QString file = picture(u"new.png"_s);
    // Asks which items of the album already have this one value, as if the new file were about to
    // come in with it.
    const auto same = [&](const QString &name, const QString &value) {
        return *ItemsWithSameInformation(db, dictionary, album, file, {{name, InfoText, value}});
    };
    EXPECT_EQ(same(u"品番"_s, u"KT-2550"_s), ItemIds{item});
    EXPECT_EQ(same(u"品番"_s, u"KT-2551"_s), ItemIds());
    EXPECT_EQ(same(u"メーカー名"_s, u"港キッチン"_s), ItemIds()) << "many products have one maker";
    // The item changes its file but keeps its id and its information: new.png takes the place of
    // old.png, and the number is still KT-2550. Asking again for the same file then finds nothing,
    // as the item is no longer another one.
    ASSERT_TRUE(ReplaceProduct(db, item, file));
    EXPECT_EQ(*DB2_getFilenameFromitemIDDbobj(db, item), file);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品番"_s), u"KT-2550"_s);
    EXPECT_EQ(same(u"品番"_s, u"KT-2550"_s), ItemIds()) << "the file is there now";
    frame->GetCabinet().SetModifiedFlag(false);
}

// Covers two things with one save: Delete empties the date, and full-width digits in a
// specification become ordinary ones. Only digits change, so 幅１２０ｃｍ is stored as 幅120ｃｍ with its
// wide letters kept.
TEST_F(InfoDialogs, ADateCanBeTakenAwayAndSpecificationsHaveOneKindOfDigits)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    CKdDatabase &db = cabinet.Db();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s)});
    const ItemId item = AllFileItems(db)->front().itemID;
    ASSERT_TRUE(DB2_EditInfoItem(db, {{{}, u"発売日"_s, InfoDate}}));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"発売日"_s, u"2026/04/01"_s));

    CInfoInputDlg dialog(cabinet, {item}, 0, app.GetOptions());
    QTest::keyClick(dialog.findChild<CInfoInputList *>(), Qt::Key_Delete);
    dialog.findChildren<QPlainTextEdit *>().front()->setPlainText(u"幅１２０ｃｍ"_s);
    const MessageAnswers answers({QMessageBox::Yes}); // save?
    // Closing with changes asks whether to save. The Yes given above is what brings both values
    // into the database.
    dialog.reject();
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"発売日"_s), QString());
    EXPECT_EQ(DB2_DBGetItem(db, item)->Spec, u"幅120ｃｍ"_s);
    cabinet.SetModifiedFlag(false);
}

// A value still in its open field must count as input: typing alone enables OK, and clicking OK
// stores the text without a separate step to end the editing.
TEST_F(InfoDialogs, WhatIsBeingTypedCanBeSavedAtOnce)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    CKdDatabase &db = cabinet.Db();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s)});
    const ItemId item = AllFileItems(db)->front().itemID;
    ASSERT_TRUE(DB2_EditInfoItem(db, {{{}, u"メモ"_s, InfoText}}));

    CInfoLumpInputDlg dialog(cabinet, {item}, app.MainFrame().Progress());
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog)); // typing ends with the focus
    auto *list = dialog.findChild<CInfoInputList *>();
    QPushButton *ok = dialog.findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok);
    EXPECT_FALSE(ok->isEnabled());
    list->editItem(list->topLevelItem(0), CInfoInputList::ValueColumn);
    // The list places its editing field inside the viewport, so it is searched for there and not
    // in the whole dialog.
    auto *field = list->viewport()->findChild<QLineEdit *>();
    ASSERT_TRUE(field);
    QTest::keyClicks(field, u"KT"_s);
    ASSERT_TRUE(ok->isEnabled());
    QTest::mouseClick(ok, Qt::LeftButton);
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    // The name is taken from the first row, so the test does not depend on which item the list
    // puts there.
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, list->GetContents().front().InfoName), u"KT"_s);
    cabinet.SetModifiedFlag(false);
}

TEST_F(InfoDialogs, AnItemWithValuesIsOnlyRemovedAfterAQuestion)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s)});
    const ItemId item = AllFileItems(cabinet.Db())->front().itemID;
    ASSERT_TRUE(DB2_SetInfoItemConAllQD(cabinet.Db(), item, {{u"部屋"_s, InfoText, u"玄関"_s}}));
    // Empties the list of chosen items, which would remove 部屋 together with its value, and then
    // closes the dialog either way.
    const auto close = [](bool accept) {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        dialog->findChild<ItemChooser *>()->SetItems({}, {});
        accept ? dialog->accept() : dialog->reject();
    };
    // No has to come first: it leaves 玄関 in place for the second pass, whereas Yes removes it.
    for (const auto &[answer, kept] : {std::pair{QMessageBox::No, u"玄関"_s}, {QMessageBox::Yes, u""_s}}) {
        const MessageAnswers answers({answer});
        QTimer::singleShot(0, [&] {
            // After No the dialog is shown a second time within the same call. This timer is set
            // before the first closing and fires in the reopened dialog, which it cancels; without
            // it the call would wait forever.
            if (answer == QMessageBox::No) // it opens again then
                QTimer::singleShot(0, [&] { close(false); });
            close(true);
        });
        EXPECT_EQ(EditAdditionalItems(cabinet, nullptr), answer == QMessageBox::Yes);
        EXPECT_EQ(answers.texts.size(), 1);
        EXPECT_EQ(*DB2_GetInfoItemCon(cabinet.Db(), item, u"部屋"_s), kept);
    }
    cabinet.SetModifiedFlag(false);
}

// Letters, words that an input method puts together before it gives them, and what is pasted follow the click at once:
// into the row that was current and into another.
TEST_F(InfoDialogs, AClickedValueTakesEveryLetter)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s)});
    const ItemId item = AllFileItems(cabinet.Db())->front().itemID;
    ASSERT_TRUE(DB2_EditInfoItem(cabinet.Db(), {{{}, u"メモ"_s, InfoText}, {{}, u"型"_s, InfoText}}));

    CInfoLumpInputDlg dialog(cabinet, {item}, app.MainFrame().Progress());
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    auto *list = dialog.findChild<CInfoInputList *>();
    // Clicks the middle of a cell, in the coordinates of the viewport, as a user would to start
    // typing there.
    const auto click = [list](int row, int column) {
        const QModelIndex cell = list->model()->index(row, column);
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(cell).center());
    };
    // Plays an input method: the first text is still being composed and only shown, the second is
    // final. The event goes to whatever has the focus, so the click before must already have
    // opened a field.
    const auto compose = [](const QString &shown, const QString &given) {
        QInputMethodEvent event(shown, {});
        event.setCommitString(given);
        QCoreApplication::sendEvent(QApplication::focusWidget(), &event);
    };
    // A click on the name must open the value just as a click on the value itself does. Rows 0, 1,
    // 0 let the typing start both in the first row and in the second.
    for (const int column : {CInfoInputList::ValueColumn, CInfoInputList::NameColumn}) {
        for (const int row : {0, 1, 0}) {
            click(row, column);
            for (const char letter : std::string_view("TestMaker"))
                QTest::keyClick(QApplication::focusWidget(), letter);
            ASSERT_TRUE(list->TakeEditing());
            EXPECT_EQ(list->GetContents()[size_t(row)].Contents, u"TestMaker"_s) << row << column;

            click(1 - row, column);
            // Two stages of composing leave nothing behind by themselves; the two final pieces 家具
            // and 店 add up to 家具店.
            compose(u"か"_s, {});
            compose(u"かぐ"_s, {});
            compose({}, u"家具"_s);
            compose({}, u"店"_s);
            ASSERT_TRUE(list->TakeEditing());
            EXPECT_EQ(list->GetContents()[size_t(1 - row)].Contents, u"家具店"_s) << row << column;
            // The row already holds TestMaker. The expected result is ソファ alone, so what is pasted
            // must replace the old value and not join it.
            QApplication::clipboard()->setText(u"ソファ"_s);
            click(row, column);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_V, Qt::ControlModifier);
            ASSERT_TRUE(list->TakeEditing());
            EXPECT_EQ(list->GetContents()[size_t(row)].Contents, u"ソファ"_s) << row << column;
            // Empties both rows again, so that the next pass cannot succeed on values left by this
            // one.
            list->SetContents({{u"メモ"_s, InfoText, {}}, {u"型"_s, InfoText, {}}});
        }
    }
    cabinet.SetModifiedFlag(false);
}

// The name is typed without its ending, and the file becomes bed.png both on the disk and in the
// database. The dialog stays open after Enter, even with a single file.
TEST_F(InfoDialogs, EnterGivesAFileItsNewName)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    app.Register(*frame, shownAlbum(*frame), {picture(u"IMG_1.png"_s)});
    const ItemId item = AllFileItems(cabinet.Db())->front().itemID;
    CChangeFileNameDlg dialog(cabinet, {item}, 0, app.GetOptions());
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    // Nothing is clicked first: the dialog itself must have put the focus into the name, and
    // typing must replace the old one.
    QTest::keyClicks(QApplication::focusWidget(), u"bed"_s);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_TRUE(QFileInfo::exists(path(u"bed.png"_s)));
    EXPECT_EQ(*DB2_getFilenameFromitemIDDbobj(cabinet.Db(), item), path(u"bed.png"_s));
    cabinet.SetModifiedFlag(false);
}

// Prices are typed one below the other. A value that is refused keeps the row.
TEST_F(InfoDialogs, EnterGoesOnToTheNextValue)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s)});
    const ItemId item = AllFileItems(cabinet.Db())->front().itemID;
    ASSERT_TRUE(DB2_EditInfoItem(cabinet.Db(), {{{}, u"定価"_s, InfoNumber}, {{}, u"売価"_s, InfoNumber}}));

    CInfoInputDlg dialog(cabinet, {item}, 0, app.GetOptions());
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    // The first answer is for the message about the refused value, the second for the question
    // whether to save on closing.
    const MessageAnswers answers({QMessageBox::Ok, QMessageBox::Yes});
    // 39800 goes into the first row and Enter moves on. The second row refuses "cheap" and stays
    // current, so 35000 takes its place there and not in a row further down.
    for (const std::string_view typed : {"39800", "cheap", "35000"}) {
        for (const char letter : typed)
            QTest::keyClick(QApplication::focusWidget(), letter);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QCoreApplication::processEvents(); // a field closes a moment later
    }
    // Counted before reject(), which asks a question of its own.
    ASSERT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(answers.texts.front().contains(u"cheap"_s)) << "what was wrong with it?";
    dialog.reject();
    EXPECT_EQ(*DB2_GetInfoItemCon(cabinet.Db(), item, u"定価"_s), u"39800"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(cabinet.Db(), item, u"売価"_s), u"35000"_s);
    cabinet.SetModifiedFlag(false);
}

TEST_F(InfoDialogs, TheNextFileWaitsForAPriceThatIsANumber)
{
    CChildFrame *frame = app.NewCabinet();
    CKORDIADoc &cabinet = frame->GetCabinet();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s), picture(u"b.png"_s)});
    ASSERT_TRUE(DB2_EditInfoItem(cabinet.Db(), {{{}, u"価格"_s, InfoNumber}}));
    const std::vector<ItemRecord> items = *AllFileItems(cabinet.Db());
    CInfoInputDlg dialog(cabinet, {items[0].itemID, items[1].itemID}, 0, app.GetOptions());
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    auto *list = dialog.findChild<CInfoInputList *>();
    const MessageAnswers answers;
    // With 5x the click on the next file is refused, so the first item stays. 12,800,000 is
    // accepted and the second item appears; the commas are dropped, which leaves 12800000 in the
    // database.
    for (const auto &[typed, shown] : {std::pair{u"5x"_s, items[0].itemID}, {u"12,800,000"_s, items[1].itemID}}) {
        list->editItem(list->topLevelItem(0), CInfoInputList::ValueColumn);
        QTest::keyClicks(list->viewport()->findChild<QLineEdit *>(), typed);
        for (QToolButton *button : dialog.findChildren<QToolButton *>()) {
            if (button->toolTip().startsWith(u"次のファイル"_s))
                button->click();
        }
        EXPECT_EQ(dialog.GetItem(), shown);
        // Without this, the next pass could find the old field in the viewport and type into that
        // one.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // the closed field
    }
    // The single message is the one about 5x, so going on to the next file stores the price
    // without asking.
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_EQ(*DB2_GetInfoItemCon(cabinet.Db(), items[0].itemID, u"価格"_s), u"12800000"_s);
    cabinet.SetModifiedFlag(false);
}
