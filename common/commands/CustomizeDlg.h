/*
 * Declares the dialog in which the user edits copies of the tool bars and of the changed keys. The
 * caller passes in the bars, and after the dialog is accepted it reads the results from the two
 * getters and puts them to use itself.
 */
#pragma once

#include "common/Dialog2.h"
#include "common/commands/ToolBars.h"

#include <QKeySequence>
#include <QMap>

class QComboBox;
class QKeySequenceEdit;
class QLabel;
class QListWidget;
class QPushButton;
class QTreeWidget;

// What stands on the tool bars, and which keys run the commands.
class CCustomizeDlg : public CDialog2
{
    Q_OBJECT
public:
    CCustomizeDlg(CommandRegistry &commands, const QList<ToolBarContent> &bars, QWidget *parent = nullptr);

    // Refers to the dialog's own list, so copy it if it must outlive the dialog.
    const QList<ToolBarContent> &GetBars() const { return m_bars; }
    // Those that differ from the program's own.
    const QMap<int, QKeySequence> &GetShortcuts() const { return m_shortcuts; }

protected:
    // Compares contents, so changes that cancel each other out leave no work to lose.
    bool HoldsWork() const override { return m_bars != m_barsBefore || m_shortcuts != m_shortcutsBefore; }

private:
    QWidget *MakeBarPage();
    QWidget *MakeKeyPage();
    QTreeWidget *MakeCommandTree();
    static int CommandOf(const QTreeWidget &tree); // 0 for none

    void FillBarList(int selected);
    void FillEntries();
    void TakeEntries(); // after the user has dragged them
    void AddEntry(int command);
    void RemoveEntry();
    void MoveEntry(int by);
    void NameBar(bool create);
    void UpdateBarButtons();

    QKeySequence KeysOf(int command) const;
    void SetKeys(int command, const QKeySequence &keys);
    void ShowKeys();
    void UpdateKeyButtons();

    CommandRegistry &m_commands;
    // In the order of the combo box, whose index is used here directly; bar 0 is the standard one.
    QList<ToolBarContent> m_bars;
    QMap<int, QKeySequence> m_shortcuts;
    const QList<ToolBarContent> m_barsBefore;
    // Copied from m_shortcuts in the constructor, so it has to be declared after it.
    const QMap<int, QKeySequence> m_shortcutsBefore;

    QTreeWidget *m_barCommands, *m_keyCommands;
    QComboBox *m_bar;
    QListWidget *m_entries;
    QPushButton *m_add, *m_remove, *m_up, *m_down, *m_newBar, *m_renameBar, *m_deleteBar;
    QKeySequenceEdit *m_keys;
    QPushButton *m_ok;
    QLabel *m_keyUser;
    QPushButton *m_assign, *m_clear;
    bool m_filling = false;
};
