/*
 * Sends keys and mouse events to the shared lists, picture grid and combos and reads back what
 * they hold; caption shortening is called directly. The ProductList tests share a fixture with one
 * filled list, while the others build their own widgets. Cell editors are mostly reached through
 * the focus widget, so the list's window has to be active before anything is typed.
 */
#include "common/Caption.h"
#include "common/Combos.h"
#include "common/ListCtrlEx.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"

#include <QAbstractItemView>
#include <QAction>
#include <QApplication>
#include <QDateEdit>
#include <QDialog>
#include <QFontMetricsF>
#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using Kind = CListCtrlEx::Kind;

// Built anew for each test: quantities 12, 9, 100 and 1 in this order, a check mark on 9 only, and
// nothing in the room and date columns.
class ProductList : public testing::Test
{
protected:
    ProductList()
    {
        list.SetColumns({u"品名"_s, u"数量"_s, u"発注"_s, u"部屋"_s, u"納期"_s});
        const Kind kinds[] = {Kind::Text, Kind::Text, Kind::Check, Kind::List, Kind::Date};
        for (int column = 0; column < 5; ++column) {
            list.SetColumnKind(column, kinds[column]);
            list.setColumnWidth(column, 90);
        }
        // Has to come before the rows are added, or their numbers would not be aligned to the
        // right.
        list.SetColumnSort(1, CListCtrlEx::Sort::Integer);
        list.SetChoices([](int, int) { return QStringList{u"寝室"_s, u"玄関"_s}; });
        for (const QString &quantity : {u"12"_s, u"9"_s, u"100"_s, u"1"_s})
            list.SetCheck(list.AddRow({u"灯"_s + quantity, quantity}), 2, quantity == u"9");
        list.resize(600, 300);
        list.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&list));
    }
    QPoint cell(int row, int column) { return list.visualRect(list.model()->index(row, column)).center(); }
    void click(int row, int column) { QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, cell(row, column)); }
    QStringList column(int index)
    {
        QStringList texts;
        for (int row = 0; row < list.GetRowCount(); ++row)
            texts << list.GetText(row, index);
        return texts;
    }
    CListCtrlEx list;
};

// Nobody waits between the click and the first letter.
TEST_F(ProductList, ASecondClickEditsAtOnce)
{
    // Qt reports SelectedClicked only for a cell that was selected before the click, so the row is
    // selected first.
    list.SelectItem(0);
    const std::pair<int, QString> typed[] = {{0, u"Lamp"_s}, {1, u"34"_s}, {3, u"hall"_s}};
    for (const auto &[column, text] : typed) {
        click(0, column);
        QTest::keyClicks(QApplication::focusWidget(), text);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        // Qt's delegate commits after Return through the event queue, so events must run before
        // the cell is read.
        QCoreApplication::processEvents();
    }
    EXPECT_EQ(list.GetText(0, 0), u"Lamp"_s);
    EXPECT_EQ(list.GetText(0, 1), u"34"_s);
    EXPECT_EQ(list.GetText(0, 3), u"hall"_s);
}

TEST_F(ProductList, ADoubleClickOpensACellWithItsWholeTextSelected)
{
    list.SetText(0, 0, u"Test Maker"_s);
    list.SelectItem(0);
    click(0, 0);
    auto *edit = qobject_cast<QLineEdit *>(QApplication::focusWidget());
    ASSERT_TRUE(edit);
    // This comes within the double click interval after the cell opened. A line edit left to
    // itself would select only one word.
    QTest::mouseDClick(edit, Qt::LeftButton, {}, QPoint(10, 10));
    EXPECT_EQ(edit->selectedText(), u"Test Maker"_s);
}

TEST_F(ProductList, WhatIsBeingTypedStaysWhenItsRowIsRenewed)
{
    list.setCurrentItem(list.topLevelItem(0), 0);
    list.editItem(list.topLevelItem(0), 0);
    QTest::keyClicks(QApplication::focusWidget(), u"Lamp"_s);
    // The change reaches the view while the editor is open, and must not refill it over the typed
    // text.
    list.SetText(0, 0, u"Maker"_s); // by others
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_EQ(list.GetText(0, 0), u"Lamp"_s);
}

TEST_F(ProductList, WhoTurnsToAnotherProgramGoesOnTypingInTheSameCell)
{
    list.editItem(list.topLevelItem(0), 0);
    QTest::keyClicks(QApplication::focusWidget(), u"Lamp"_s);
    QApplication::setActiveWindow(nullptr);
    // Losing the window's focus already writes the text to the cell, yet the editor has to stay
    // open, with its cursor behind the text, for what is typed next.
    EXPECT_EQ(list.GetText(0, 0), u"Lamp"_s) << "whatever happens meanwhile";
    QApplication::setActiveWindow(&list);
    QTest::keyClicks(QApplication::focusWidget(), u" 2"_s);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_EQ(list.GetText(0, 0), u"Lamp 2"_s);
}

TEST_F(ProductList, TheArrowKeysGoThroughTheChoicesOfACell)
{
    list.SetChoices([](int, int) { return QStringList{u"bath"_s, u"hall"_s, u"kitchen"_s}; });
    list.setCurrentItem(list.topLevelItem(0), 3);
    list.editItem(list.topLevelItem(0), 3);
    // The cell is empty, so the first key goes to bath and the second to hall. If a step closed
    // the editor, the second key would miss the combo.
    for (int i = 0; i < 2; ++i)
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Down);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_EQ(list.GetText(0, 3), u"hall"_s);
}

TEST_F(ProductList, AnEmptyDateOpensOnTodayAndEscChangesNothing)
{
    list.setCurrentItem(list.topLevelItem(0), 4);
    list.editItem(list.topLevelItem(0), 4);
    auto *date = list.viewport()->findChild<QDateEdit *>();
    ASSERT_TRUE(date);
    EXPECT_EQ(date->date(), QDate::currentDate());
    // The editor shows today, but Esc must not commit it, so the cell stays empty.
    QTest::keyClick(date, Qt::Key_Escape);
    EXPECT_EQ(list.GetText(0, 4), QString());
}

TEST_F(ProductList, WhatIsNoDateStaysWhenItsCellIsLeft)
{
    // The first text cannot be read as a date and gets a plain line edit, which returns it
    // unchanged. The second opens the date editor, which writes it back in its own format.
    for (const auto &[before, after] : {std::pair{u"5月中旬"_s, u"5月中旬"_s}, {u"2027年1月5日"_s, u"2027/01/05"_s}}) {
        list.SetText(0, 4, before);
        list.editItem(list.topLevelItem(0), 4);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QCoreApplication::processEvents();
        EXPECT_EQ(list.GetText(0, 4), after);
    }
}

TEST_F(ProductList, AClickOnACheckMarkLeavesTheSelection)
{
    list.SelectItem(3);
    // Row 1 is the one the fixture checked, so the click takes its mark away while row 3 stays
    // selected.
    click(1, 2);
    EXPECT_FALSE(list.GetCheck(1, 2));
    EXPECT_EQ(list.GetSelectedRows(), QList<int>{3});
}

TEST_F(ProductList, SortsNumbersAsNumbersAndTurnsRound)
{
    list.SortByColumn(1);
    EXPECT_EQ(column(1), QStringList({u"1"_s, u"9"_s, u"12"_s, u"100"_s}));
    // The row with 9 went from the second place to the second place by way of a full sort, and its
    // mark came along.
    EXPECT_TRUE(list.GetCheck(1, 2));
    list.SortByColumn(1);
    EXPECT_EQ(column(1).first(), u"100"_s);
    // Another column starts ascending again, although the last sort was descending. The names hold
    // the quantities, and 9 has to come before 12 inside a text, too.
    list.SortByColumn(0); // texts as people count
    EXPECT_EQ(column(1), QStringList({u"1"_s, u"9"_s, u"12"_s, u"100"_s}));
}

TEST_F(ProductList, RowsMoveTogetherWithTheirMarks)
{
    struct Case
    {
        QList<int> rows;
        int before;
        QStringList after;
    };
    const QStringList start = column(1);
    // Each case starts from the order the one before has left. In the first, 12 and 9 leave the
    // top, the goal 3 becomes 1, and they land behind 100. In the third, 99 is past the end, so 9
    // goes last.
    for (const auto &[rows, before, after] :
         {Case{{0, 1}, 3, {u"100"_s, u"12"_s, u"9"_s, u"1"_s}}, Case{{2, 3}, 0, {u"9"_s, u"1"_s, u"100"_s, u"12"_s}},
          Case{{0}, 99, {u"1"_s, u"100"_s, u"12"_s, u"9"_s}}}) {
        list.MoveRows(rows, before);
        EXPECT_EQ(column(1), after);
        EXPECT_TRUE(list.GetCheck(int(after.indexOf(u"9"_s)), 2));
    }
}

TEST(ThumbnailGrid, ArrowKeysAndClicksChooseOnePicture)
{
    CThumbnailCtrl grid;
    grid.SetCellSize({60, 60});
    for (int i = 0; i < 7; ++i)
        grid.AddItem({u"/%1.png"_s.arg(i), QString::number(i), QImage(10, 10, QImage::Format_RGB32), {}});
    // Wide enough for three columns, so the items lie as 0 1 2, 3 4 5 and 6. Down from 1 gives 4,
    // and left from there gives 3.
    grid.resize(3 * grid.gridSize().width() + 20, 400);
    grid.show();
    grid.SelectItemByPath(u"/1.png"_s);
    QTest::keyClick(&grid, Qt::Key_Down);
    EXPECT_EQ(grid.GetSelectedIndex(), 4);
    QTest::keyClick(&grid, Qt::Key_Left);
    EXPECT_EQ(grid.GetSelectedPath(), u"/3.png"_s);
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, QPoint(2 * grid.gridSize().width() + 20, 20));
    EXPECT_EQ(grid.GetSelectedIndex(), 2);
    // This point lies below the pictures, and a click on empty ground takes the choice away.
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, QPoint(20, 390));
    EXPECT_EQ(grid.GetSelectedIndex(), -1);
}

// Whoever shows details of what lies under the pointer must not tell of another item, when the wheel or a key brings
// it there, or when one goes.
TEST(ThumbnailGrid, KnowsWhatLiesUnderThePointer)
{
    CThumbnailCtrl grid;
    for (int i = 0; i < 50; ++i)
        grid.AddItem({.caption = QString::number(i), .picture = QImage(10, 10, QImage::Format_RGB32)});
    grid.resize(3 * grid.gridSize().width() + 30, 300);
    grid.show();
    grid.SelectItem(4);
    int hovered = -1;
    QObject::connect(&grid, &CThumbnailCtrl::itemHovered, [&hovered](int index) { hovered = index; });
    const QPoint at = grid.visualRect(grid.model()->index(1, 0)).center();
    QTest::mouseMove(grid.viewport(), at);
    ASSERT_TRUE(QTest::qWaitFor([&] { return hovered == 1; }));

    // Thirty steps of the wheel, at 120 each, while the pointer rests. Another item slides under
    // it, and the grid has to tell of it without a mouse move.
    QWheelEvent wheel(at, grid.viewport()->mapToGlobal(at), {}, {0, -3600}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(grid.viewport(), &wheel);
    EXPECT_GT(hovered, 1);
    EXPECT_EQ(hovered, grid.HitTest(at));

    QTest::keyClick(&grid, Qt::Key_Home);
    EXPECT_EQ(hovered, -1) << "what was chosen by a key counts";
    QTest::mouseMove(grid.viewport(), at + QPoint(1, 1));
    ASSERT_TRUE(QTest::qWaitFor([&] { return hovered == grid.HitTest(at); }));
    // The pointer rests here as well, so the grid itself has to report that nothing is left under
    // it.
    grid.RemoveAllItems();
    EXPECT_TRUE(QTest::qWaitFor([&] { return hovered == -1; }));
}

TEST(Caption, KeepsTheExtensionAndWholeCharacters)
{
    const QFontMetricsF metrics(QApplication::font());
    const QString name = u"リビング照明プラン𠮷野邸.dmt"_s;
    EXPECT_EQ(FitTextWithEllipsis(metrics, name, 1000, true), name);
    // Each width is too small for the whole name, so each result has to be shortened, with three
    // dots before the extension.
    for (double width = 40; width < metrics.horizontalAdvance(name) - 1; width += 3) {
        const QString fitted = FitTextWithEllipsis(metrics, name, width, true);
        EXPECT_TRUE(fitted.endsWith(u"....dmt"_s));
        // The name holds a character of two UTF-16 units. Cut between them, the remaining half
        // would turn into these three bytes, the replacement character, in UTF-8.
        EXPECT_EQ(fitted.toUtf8().contains("\xEF\xBF\xBD"), false) << width;
    }
    // It has a dot, but what follows is no extension. Keeping that end would cost the number at
    // the beginning.
    const QString product = u"No.12 シーリングライト 調光調色"_s; // no file: its beginning says what it is
    EXPECT_TRUE(
        FitTextWithEllipsis(metrics, product, metrics.horizontalAdvance(product) - 4, true).startsWith(u"No.12"_s));
}

TEST(TypedCombo, WhatIsTypedCountsAndNothingCompletesIt)
{
    CNumberCombo scale({.minimum = 1, .maximum = 1000}, {u"200"_s, u"100"_s, u"20"_s});
    CTypedCombo room;
    room.addItems({u"Lamp white"_s, u"Lamp blue"_s});
    QList<double> values;
    QObject::connect(&scale, &CNumberCombo::valueCommitted, [&](double value) { values << value; });
    const MessageAnswers boxes;
    // 2 is taken as it is, not completed to 200 or 20. 5000 is brought down to 1000, and x gives
    // no value and puts 1000 back; these two bring up the two messages.
    for (const QString &text : {u"2"_s, u"5000"_s, u"x"_s}) {
        scale.lineEdit()->selectAll();
        QTest::keyClicks(&scale, text);
        QTest::keyClick(&scale, Qt::Key_Return);
    }
    EXPECT_EQ(values, QList<double>({2, 1000}));
    EXPECT_EQ(scale.currentText(), u"1000"_s);
    EXPECT_EQ(boxes.texts.size(), 2);
    room.lineEdit()->clear();
    QTest::keyClicks(&room, u"lamp"_s);
    EXPECT_EQ(room.currentText(), u"lamp"_s);
}

TEST(ComboBox, KeysOfAnOpenListChooseAndReachNoCommand)
{
    applyLook();
    QDialog window;
    auto *combo = new QComboBox(&window);
    combo->addItems({u"12"_s, u"24"_s, u"36"_s});
    QAction command(&window);
    // Both keys also close an open list, so a key that got through to the window would be counted
    // here.
    command.setShortcuts({Qt::Key_Escape, Qt::Key_F4});
    window.addAction(&command);
    int commands = 0;
    QObject::connect(&command, &QAction::triggered, [&commands] { ++commands; });
    struct Case
    {
        Qt::Key key;
        int chosen;
    };
    // Down has moved to the second entry by then. Esc drops that and keeps entry 0, while the
    // other three keys take entry 1.
    for (const auto &[key, chosen] :
         {Case{Qt::Key_Escape, 0}, Case{Qt::Key_Return, 1}, Case{Qt::Key_Enter, 1}, Case{Qt::Key_F4, 1}}) {
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
        // The case before may have left entry 1 chosen.
        combo->setCurrentIndex(0);
        combo->showPopup();
        QTest::keyClick(combo->view(), Qt::Key_Down);
        QTest::keyClick(combo->view(), key);
        EXPECT_FALSE(combo->view()->isVisible()) << key;
        EXPECT_EQ(combo->currentIndex(), chosen) << key;
        // A dialog closes on Esc, so it stays visible only if the list keeps the key to itself.
        EXPECT_TRUE(window.isVisible()) << "it presses OK, too";
    }
    EXPECT_EQ(commands, 0);
}

TEST(FontCombo, ListsJapaneseFontsFirstAndPutsAWrongNameBack)
{
    CFontCombo combo;
    const QStringList &names = CFontCombo::FontNames();
    ASSERT_FALSE(names.isEmpty());
    EXPECT_LT(names.indexOf(u"ＭＳ ゴシック"_s), names.indexOf(u"DejaVu Sans"_s));
    // A name set by the program is kept even if no such font is installed, unlike one that is
    // typed.
    combo.SetFontName(u"消えた書体"_s);
    EXPECT_EQ(combo.GetFontName(), u"消えた書体"_s);
    combo.SetFontName(names.last());
    // The unknown name has left no entry behind.
    EXPECT_EQ(combo.count(), names.size());
    const auto type = [&combo](const QString &text) {
        combo.setEditText(text);
        // Typed text is settled when the combo loses the focus, so the event is sent by hand.
        QFocusEvent leave(QEvent::FocusOut);
        QApplication::sendEvent(&combo, &leave);
        return combo.GetFontName();
    };
    EXPECT_EQ(type(u"xyz"_s), names.last());
    // A part of the name, a longer form and the reading in hiragana all have to find a font of
    // this style.
    for (const QString &typed : {u"明朝"_s, u"明朝体"_s, u"みんちょ"_s})
        EXPECT_TRUE(type(typed).contains(u"明朝"_s)) << typed.toStdString();
    EXPECT_TRUE(type(u"ごしっく"_s).contains(u"ゴシック"_s));
    // Small, narrow letters have to match the wide capitals of the font's name.
    EXPECT_EQ(type(u"ms ゴシック"_s), u"ＭＳ ゴシック"_s);
    // An empty text brings back the font chosen just before.
    EXPECT_EQ(type({}), u"ＭＳ ゴシック"_s);
}
