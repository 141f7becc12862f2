/*
 * Checks that tool bars come back the same from their stored texts, and that a key given to one
 * command is taken from another. Both tests build a registry from the same small table of four
 * commands. The second works the dialog's own widgets, then hands the resulting shortcuts to the
 * registry.
 */
#include "common/commands/CommandRegistry.h"
#include "common/commands/CustomizeDlg.h"

#include <QKeySequenceEdit>
#include <QMainWindow>
#include <QPushButton>
#include <QShortcut>
#include <QToolBar>
#include <QTreeWidget>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The same numbers stand as text in menuBar and standardBar below, so both places must change
// together.
enum : int { newFile = 57600, save = 57603, print = 57607, customise = 36281 };

const CommandTables &tables()
{
    static const CommandTables tables{
        .commands = {{newFile, u"新規作成(&N)", u"Ctrl+N"},
                     {save, u"上書き保存(&S)", u"Ctrl+S"},
                     {print, u"印刷(&P)...", u"Ctrl+P"},
                     {customise, u"ユーザー設定..."}},
        .menuBar = u"> ファイル(&F)\n  57600\n  57603\n  57607\n"_s,
        .standardBar = u"57600 57603 / 57607 / 36281"_s,
        .customise = customise,
    };
    return tables;
}

} // namespace

TEST(ToolBars, KeepWhatTheUserPutOnThem)
{
    CommandRegistry commands{tables()};
    QMainWindow window;
    ToolBars bars(window, commands);
    QList<ToolBarContent> contents = bars.GetContents();
    // The title holds the sign that divides title and commands in the stored text, and the 0
    // between the commands must come back as a separator.
    contents += ToolBarContent{u"私の|バー"_s, {save, 0, print}};
    bars.SetContents(contents);
    const QStringList stored = bars.ToTexts();
    EXPECT_EQ(stored.first(), QString()) << "an unchanged bar follows the program's later versions";

    // A second window, so that the bars found in it can only come from the stored texts.
    QMainWindow next;
    ToolBars restored(next, commands);
    restored.FromTexts(stored);
    EXPECT_EQ(restored.GetContents(), contents);
    const auto *own = next.findChild<QToolBar *>(u"UserBar1"_s);
    ASSERT_TRUE(own);
    // Two commands and the separator, which is an action too.
    EXPECT_EQ(own->actions().size(), 3);
    EXPECT_EQ(own->actions()[0]->iconText(), u"上書き保存"_s);
    EXPECT_TRUE(own->actions()[1]->isSeparator());

    restored.FromTexts({u"標準|57600 999999"_s}); // a command that is no more
    EXPECT_EQ(restored.GetStandardBar()->actions().size(), 1);
    // One text means one bar: the user's bar from before must be gone at once, not at the next
    // turn of the event loop.
    EXPECT_FALSE(next.findChild<QToolBar *>(u"UserBar1"_s));
}

TEST(CustomizeDlg, AKeyRunsOneCommand)
{
    CommandRegistry commands{tables()};
    for (const int id : {save, print})
        commands.bind(id, [] {});
    CCustomizeDlg dialog(commands, {ToolBars::Standard(commands)});
    QTreeWidget *tree = nullptr; // the one with a column for the keys
    for (QTreeWidget *candidate : dialog.findChildren<QTreeWidget *>())
        tree = candidate->columnCount() == 2 ? candidate : tree;
    const QList<QTreeWidgetItem *> found = tree->findItems(u"印刷"_s, Qt::MatchExactly | Qt::MatchRecursive);
    ASSERT_EQ(found.size(), 1);
    tree->setCurrentItem(found.first());
    // Ctrl+S belongs to save at this point, so giving it to print must leave save without a key.
    dialog.findChild<QKeySequenceEdit *>()->setKeySequence(QKeySequence(u"Ctrl+S"_s));
    for (QPushButton *button : dialog.findChildren<QPushButton *>()) {
        // click() does nothing on a disabled button, so the checks below also show that this key
        // could be assigned.
        if (button->text().startsWith(u"割り当て"_s))
            button->click();
    }
    commands.SetShortcuts(dialog.GetShortcuts());
    EXPECT_EQ(commands.action(print)->shortcut(), QKeySequence(u"Ctrl+S"_s));
    EXPECT_TRUE(commands.action(save)->shortcut().isEmpty());
    // Both count as changed: print with its new key, and save with none.
    EXPECT_EQ(commands.GetChangedShortcuts().size(), 2);
    // An empty set of changes brings back the keys of the table.
    commands.SetShortcuts({});
    EXPECT_EQ(commands.action(save)->shortcut(), QKeySequence(u"Ctrl+S"_s));

    QWidget window;
    // A shortcut that is no command of the registry. KeyOwner still finds it and names it by its
    // "what's this" text.
    QShortcut recorded(QKeySequence(u"F8"_s), &window);
    recorded.setWhatsThis(u"明るく"_s);
    EXPECT_EQ(commands.KeyOwner(QKeySequence(u"F8"_s)), u"明るく"_s);
    dialog.findChild<QKeySequenceEdit *>()->setKeySequence(QKeySequence(u"F8"_s));
    // Unlike Ctrl+S, which moved from one command to another, this key cannot be taken from its
    // owner, so the button to assign it must stay disabled.
    for (const QPushButton *button : dialog.findChildren<QPushButton *>())
        EXPECT_FALSE(button->text().startsWith(u"割り当て"_s) && button->isEnabled()) << "two on one key silence both";
}
