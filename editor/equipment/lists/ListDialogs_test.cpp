/*
 * Tests the plan sheet, the plan table, the product window and the room names through their real
 * widgets and files. Buttons and fields are found by their visible Japanese text, so a changed
 * label breaks these tests. AnswerNextDialog is set up before a command that opens a modal dialog,
 * and where a window refreshes later, the tests process events or wait before they look at it.
 */
#include "editor/dialogs/DialogFixture.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProgramSettings.h"
#include "editor/equipment/lists/EquipInfoDlg.h"
#include "editor/equipment/lists/EquipPlanDlg.h"
#include "editor/equipment/lists/EquipPlanInfoDlg.h"
#include "editor/equipment/lists/EquipRoomDlg.h"
#include "editor/equipment/lists/ListCommands.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/view/ViewFixture.h"
#include "platform/Cp932.h"
#include "platform/Folders.h"

#include <QComboBox>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

void addProduct(CDrawDoc &page, const QString &number, const QString &price, const QString &netPrice = {})
{
    auto frame = std::make_unique<CImageGuideBox>(Rect(0, 0, 100, 100), &page);
    CDrawPart::PartData data;
    data.partNumber = number;
    data.price = price;
    data.unit = netPrice;
    frame->SetPartData(data);
    page.Add(std::move(frame));
}

// The part numbers in the order of the rows, joined by spaces, so that one comparison checks both
// order and content.
QString numbersIn(const CEquipInfoDlg &dialog)
{
    const auto *list = dialog.findChild<CEquipInfoList *>();
    QStringList numbers;
    for (int row = 0; row < list->GetRowCount(); ++row)
        numbers += list->GetText(row, 3);
    return numbers.join(u' ');
}

// Needs the exact text, including the dots of "出力...", and gives null if there is no such button.
QPushButton *button(const QWidget &dialog, const QString &text)
{
    for (QPushButton *found : dialog.findChildren<QPushButton *>()) {
        if (found->text() == text)
            return found;
    }
    return nullptr;
}

} // namespace

TEST(PlanSheet, KeepsWhatItIsGiven)
{
    EQUIPPLANINFO plan;
    // Even an empty plan comes back with all its texts and with today's date as a proposal.
    const EQUIPPLANINFO empty = CEquipPlanDlg(plan).GetPlan();
    EXPECT_EQ(empty.texts.size(), EQUIPPLANINFO::TextCount);
    EXPECT_EQ(empty.texts[EQUIPPLANINFO::Date], QDate::currentDate().toString(u"yyyy/M/d"_s));

    // Starts from the proposed texts, since an empty field filled by the dialog would make the
    // comparison with the plan fail.
    plan.texts = empty.texts;
    plan.texts[EQUIPPLANINFO::Date] = u"2010/3/5"_s;
    plan.texts[EQUIPPLANINFO::ChangeDate] = u"5月中旬"_s;
    plan.texts[EQUIPPLANINFO::Subject] = u"佐藤様邸 \"新築\", 1期"_s;
    plan.texts[EQUIPPLANINFO::Route] = u"6"_s;
    // Both amounts exceed 4,294,967,295, so a 32-bit number anywhere on the way would spoil them.
    plan.categories[1] = {2, 9'800'000'000, 10'780'000'000};
    CEquipPlanDlg dialog(plan);
    EXPECT_EQ(dialog.GetPlan(), plan);
    // The quotes and the comma in the subject have to survive the text form as well.
    EXPECT_EQ(EQUIPPLANINFO::FromText(plan.ToText()), plan);
    Field<QLineEdit>(dialog, u"施主名(&E):"_s)->setText(u"佐藤"_s);
    Field<QComboBox>(dialog, u"照明器具(&L):"_s)->setCurrentIndex(3);
    EXPECT_EQ(dialog.GetPlan().texts[EQUIPPLANINFO::Owner], u"佐藤"_s);
    EXPECT_EQ(dialog.GetPlan().categories[1].status, 3);
}

using PlanCommand = DrawViewTest;

TEST_F(PlanCommand, MakesAPlanOfABoardAsSoonAsItsSheetIsConfirmed)
{
    CEnviron environment;
    const ActiveView active = [this] { return &view; };
    BindListCommands(commands, active, environment, nullptr);
    // The first confirmation creates the plan and modifies the board. The second finds the same
    // plan and must leave the board unmodified.
    for (const bool first : {true, false}) {
        board.SetModifiedFlag(false);
        AnswerNextDialog([](QDialog &) {});
        EXPECT_TRUE(commands.execute(Cmd::PlanInfo));
        EXPECT_EQ(board.PlanInfo().texts.size(), EQUIPPLANINFO::TextCount);
        EXPECT_EQ(board.IsModified(), first);
    }
}

TEST_F(PlanCommand, KnowsTheOwnFirmOnTheNextBoard)
{
    CEnviron environment;
    const ActiveView active = [this] { return &view; };
    BindListCommands(commands, active, environment, nullptr);
    AnswerNextDialog([](QDialog &dialog) {
        Field<QLineEdit>(dialog, u"自社名(&A):"_s)->setText(u"北町ホーム"_s);
        Field<QLineEdit>(dialog, u"担当営業マン(&L):"_s)->setText(u"佐々木"_s);
        Field<QLineEdit>(dialog, u"施主名(&E):"_s)->setText(u"山田"_s);
    });
    EXPECT_TRUE(commands.execute(Cmd::PlanInfo));
    // Storing and loading stands for a restart of the program: the firm has to come from the
    // settings.
    CProfile settings;
    environment.Store(settings);
    environment.Load(settings);
    // An empty plan makes this board look like one that nobody has planned.
    board.PlanInfo() = {};
    AnswerNextDialog([](QDialog &) {});
    EXPECT_TRUE(commands.execute(Cmd::PlanInfo));
    const QStringList &texts = board.PlanInfo().texts;
    EXPECT_EQ(texts[EQUIPPLANINFO::OwnCompany], u"北町ホーム"_s);
    EXPECT_EQ(texts[EQUIPPLANINFO::Salesperson], u"佐々木"_s);
    // The owner was typed into the same sheet but does not belong to the own firm, so it must not
    // carry over.
    EXPECT_EQ(texts[EQUIPPLANINFO::Owner], QString());
}

TEST(PlanSheet, ComesBackFromThePartnerAsItWentThere)
{
    EQUIPPLANINFO plan;
    plan.texts = QStringList(EQUIPPLANINFO::TextCount);
    plan.texts[EQUIPPLANINFO::Date] = u"2027/1/5"_s;
    plan.texts[EQUIPPLANINFO::Subject] = u"佐藤様邸 \"新築\", 2期"_s;
    plan.texts[EQUIPPLANINFO::Salesperson] = u"高橋"_s;
    QTemporaryDir folder;
    const QString path = folder.filePath(u"plan.txt"_s);
    // ASSERT_TRUE needs a function without a result, and a failure leaves only this lambda, not
    // the test.
    const auto write = [&path](const QString &text) { ASSERT_TRUE(WriteFile(path, Cp932::encode(text))); };
    write(u"\"TESSARO-Vm5→KT4\",\"1.00.00\"\r\n"_s + plan.FormatExportFields() + u"\r\n"_s);
    EQUIPPLANINFO read;
    ASSERT_TRUE(read.ReadPartnerHandOver(path));
    EXPECT_EQ(read.texts, plan.texts);
    write(
        u"\"TESSARO-Vm5→KT4\",\"1.00.00\"\r\n\"2027/1/5\",\"\",\"佐藤様邸 \"新築\", 2期\",\"\",\"\",\"\",\"高橋\"\r\n"_s);
    ASSERT_TRUE(read.ReadPartnerHandOver(path)); // quotes as the partner writes them
    EXPECT_EQ(read.texts, plan.texts);
    // The first line is what differs from a valid file; reading has to fail and leave the earlier
    // texts alone.
    write(u"別のファイル\r\n\"x\"\r\n"_s);
    EXPECT_FALSE(read.ReadPartnerHandOver(path));
    EXPECT_EQ(read.texts, plan.texts); // what is no such file changes nothing
}

TEST(PlanTable, HoldsTheBoardsOfAFolder)
{
    QTemporaryDir folder;
    // Covers a plain file, one in a subfolder with its suffix in capitals, and a board without a
    // plan.
    for (const QString &name : {u"a.dmt"_s, u"下/b.DMT"_s, u"unplanned.dmt"_s}) {
        NewBoard board;
        if (!name.startsWith(u'u')) {
            board.PlanInfo().texts = QStringList(EQUIPPLANINFO::TextCount);
            board.PlanInfo().texts[EQUIPPLANINFO::Subject] = name;
            // An index outside the labels; the row has to be listed all the same.
            board.PlanInfo().texts[EQUIPPLANINFO::Property] = u"-1"_s;
            board.PlanInfo().categories[0].status = 7;
            addProduct(*board.GetPage(1), u"A"_s, u"1,358,024"_s, u"1,234,567"_s); // after the plan was filled in
        }
        // The subfolder has to exist before the second board is saved into it.
        QDir(folder.path()).mkpath(u"下"_s);
        ASSERT_TRUE(board.OnSaveDocument(folder.filePath(name)));
    }
    // An empty file with the right suffix is no board and must not add a row.
    QFile(folder.filePath(u"broken.dmt"_s)).open(QIODevice::WriteOnly);

    QStringList folders{folder.path()};
    CEquipPlanInfoDlg dialog(folders);
    auto *list = dialog.findChild<CListCtrlEx *>();
    // The output button is enabled only when the scan has ended with at least one row, so it also
    // serves as the sign that reading is finished.
    ASSERT_TRUE(QTest::qWaitFor([&] { return button(dialog, u"出力..."_s)->isEnabled(); }));
    ASSERT_EQ(list->GetRowCount(), 2);
    // Columns 0 to 18 hold the texts, so 19 is the first amount.
    EXPECT_EQ(list->GetText(0, 19), u"1,234,567"_s);

    EQUIPPLANINFO plan;
    // Only four texts, so the rest of the row has to be filled with blanks.
    plan.texts = QStringList{u"2027/1/5"_s, {}, {}, u"6\" 管"_s};
    plan.categories[0].amountWithoutTax = 1234567;
    const QString text = Cp932::decode(CEquipPlanInfoDlg::MakePlanFormTable({CEquipPlanInfoDlg::PlanRow(plan)}));
    EXPECT_TRUE(text.contains(u",\"施主名\t\",\"全体合計金額（税抜）\",\"全体状況\",\"照明器具合計金額（税抜）\","_s));
    // A quote inside a field is doubled.
    EXPECT_TRUE(text.contains(u"\r\n\"2027/1/5\",\"\",\"\",\"6\"\" 管\","_s));
    // The amount is written without commas, and the blank status as a single space.
    EXPECT_TRUE(text.contains(u",\"1234567\",\" \","_s));
}

TEST(ProductWindow, GivesItsOrderToThePage)
{
    NewBoard board;
    CDrawDoc &page = *board.GetPage(1);
    addProduct(page, u"A"_s, u"900"_s);
    addProduct(page, u"B"_s, u"10,000"_s);
    addProduct(page, u"C"_s, u"9,000"_s);
    ToolBox tools;
    CDrawView view(board, tools);
    view.SetPage(&page);
    CEquipInfoDlg dialog;
    dialog.ShowDocument(&view);
    EXPECT_EQ(numbersIn(dialog), u"A B C"_s);

    auto *list = dialog.findChild<CEquipInfoList *>();
    // Moves the third row to the top. The same order is then expected after the window has handled
    // its pending events.
    list->MoveRows({2}, 0);
    QCoreApplication::processEvents();
    EXPECT_EQ(numbersIn(dialog), u"C A B"_s);
    // Undo on the view brings the old order back, so the order belongs to the board and not just
    // to the list.
    view.OnEditUndo();
    QCoreApplication::processEvents();
    EXPECT_EQ(numbersIn(dialog), u"A B C"_s);

    // As numbers, 900, 9,000 and 10,000 give A C B; as text, "10,000" would put B first.
    emit list->header()->sectionClicked(9); // by price: numbers, not letters
    QCoreApplication::processEvents();
    EXPECT_EQ(numbersIn(dialog), u"A C B"_s);
    // With a price of 1, D would come first if the list were sorted again.
    addProduct(page, u"D"_s, u"1"_s); // what is new comes last
    dialog.ShowDocument(nullptr);
    dialog.ShowDocument(&view);
    EXPECT_EQ(numbersIn(dialog), u"A C B D"_s);
    EXPECT_EQ(list->GetText(3, 0), u"4"_s);
}

TEST(RoomNames, AreKeptAsThePartsOfTheDialogSay)
{
    EXPECT_FALSE(LoadRoomNames().isEmpty());
    // Returns what a fresh read of the file finds after the dialog has closed, not what its list
    // held.
    const auto addRoom = [](CEquipRoomDlg::KeepList keep, const QString &name, QDialog::DialogCode how) {
        CEquipRoomDlg dialog({}, keep);
        dialog.findChild<QLineEdit *>()->setText(name);
        button(dialog, u"新規"_s)->click();
        dialog.done(how);
        return LoadRoomNames().contains(name);
    };
    // The same name is first discarded with Cancel, then kept with OK. With KeepList::Always, even
    // Cancel keeps the change.
    EXPECT_FALSE(addRoom(CEquipRoomDlg::KeepList::WithOk, u"納戸"_s, QDialog::Rejected));
    EXPECT_TRUE(addRoom(CEquipRoomDlg::KeepList::WithOk, u"納戸"_s, QDialog::Accepted));
    EXPECT_TRUE(addRoom(CEquipRoomDlg::KeepList::Always, u"サンルーム"_s, QDialog::Rejected));
    CEquipRoomDlg list({}, CEquipRoomDlg::KeepList::WithOk);
    list.findChild<QLineEdit *>()->setText(u"テラス"_s);
    // The button for a new name is not pressed here; done has to add the typed name.
    list.accept(); // by Enter
    EXPECT_TRUE(LoadRoomNames().contains(u"テラス"_s));
    // Code page 932 has no "é", so this checks that a name outside it survives saving and loading.
    EXPECT_TRUE(addRoom(CEquipRoomDlg::KeepList::Always, u"Café"_s, QDialog::Rejected));

    const QString file = Folders::user(u"部屋名.ini"_s);
    // Checks that the blank line and the "a" that repeats "A" are skipped.
    ASSERT_TRUE(WriteFile(file, "A\r\na\r\n\r\n\x8C\xBA\x8A\xD6\r\n"_ba));
    EXPECT_EQ(LoadRoomNames(), QStringList({u"A"_s, u"玄関"_s}));
    // No room is called just "玄", so nothing can be removed, but the entry that begins with it is
    // preselected and can be renamed.
    CEquipRoomDlg dialog(u"玄"_s);
    EXPECT_FALSE(button(dialog, u"削除"_s)->isEnabled());
    EXPECT_TRUE(button(dialog, u"変更"_s)->isEnabled());
    // A list left behind would make the first check for "納戸" fail in the next run.
    QFile::remove(file);
}
