/*
 * Lets the user rearrange tool bars and give commands other keys, working on copies so that
 * nothing is written to the registry from here. The constructor builds both pages before it fills
 * them, because UpdateKeyButtons also needs the OK button. On the bar page a change goes into
 * m_bars first and FillEntries then draws the list anew; only dragging runs the other way, from
 * the list back through TakeEntries. On the key page SetKeys records what differs from the
 * standard keys and ShowKeys draws the key column again.
 */
#include "common/commands/CustomizeDlg.h"

#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QHeaderView>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTabWidget>
#include <QTreeWidget>

using namespace Qt::StringLiterals;

namespace {

// Holds a command's number in trees and lists; 0 is a separator in the list of a bar.
constexpr int commandRole = Qt::UserRole;

// The label lands at index 0 and the content at 1, so a caller puts more widgets between them with
// insertWidget(1, ...).
QVBoxLayout *titled(const QString &title, QWidget *content)
{
    return InColumn({new QLabel(title), {content, 1}}, Space::inside);
}

// Shows the commands whose name or menu contains the text.
void filter(QTreeWidget &tree, const QString &text)
{
    for (int i = 0; i < tree.topLevelItemCount(); ++i) {
        QTreeWidgetItem *group = tree.topLevelItem(i);
        // A menu title that matches brings all its commands along. Empty text is contained in
        // every title, so clearing the search shows everything again.
        const bool whole = group->text(0).contains(text, Qt::CaseInsensitive);
        bool any = false;
        for (int j = 0; j < group->childCount(); ++j) {
            const bool shown = whole || group->child(j)->text(0).contains(text, Qt::CaseInsensitive);
            group->child(j)->setHidden(!shown);
            any |= shown;
        }
        group->setHidden(!any);
        // Groups with matches open during a search, and all fold up again when the text is
        // cleared.
        group->setExpanded(any && !text.isEmpty());
    }
}

QLineEdit *makeSearch(QTreeWidget &commands)
{
    auto *search = new QLineEdit;
    search->setPlaceholderText(InLanguage(u"コマンドを探す", u"Find a command"));
    search->setClearButtonEnabled(true);
    // The tree is the context object, so the connection ends with it and the captured reference is
    // not used afterwards.
    QObject::connect(search, &QLineEdit::textChanged, &commands,
                     [&commands](const QString &text) { filter(commands, text); });
    return search;
}

} // namespace

CCustomizeDlg::CCustomizeDlg(CommandRegistry &commands, const QList<ToolBarContent> &bars, QWidget *parent)
    : CDialog2(parent), m_commands(commands), m_bars(bars), m_shortcuts(commands.GetChangedShortcuts()),
      m_barsBefore(bars), m_shortcutsBefore(m_shortcuts)
{
    setWindowTitle(InLanguage(u"ユーザー設定", u"Customize"));
    auto *pages = new QTabWidget;
    pages->addTab(MakeBarPage(), InLanguage(u"ツールバー", u"Toolbars"));
    pages->addTab(MakeKeyPage(), InLanguage(u"キーボード", u"Keyboard"));
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    InColumn(this, {{pages, 1}, buttons});
    ResizeWithinScreen(*this, {720, 560});
    FillBarList(0);
    ShowKeys();
}

// Every command that works, under the menu in which it stands.
QTreeWidget *CCustomizeDlg::MakeCommandTree()
{
    auto *tree = new QTreeWidget;
    tree->setHeaderHidden(true);
    tree->setRootIsDecorated(true);
    for (const CommandGroup &group : commandGroups(m_commands)) {
        // Menu titles get no number, which is how CommandOf tells them from commands.
        auto *top = new QTreeWidgetItem(tree, {group.title});
        for (const int id : group.commands) {
            auto *item = new QTreeWidgetItem(top, {m_commands.caption(id)});
            item->setIcon(0, m_commands.action(id)->icon());
            item->setData(0, commandRole, id);
        }
    }
    return tree;
}

// Missing data reads as 0, so a selected menu title counts as no command, just like a tree without
// a current item.
int CCustomizeDlg::CommandOf(const QTreeWidget &tree)
{
    return tree.currentItem() ? tree.currentItem()->data(0, commandRole).toInt() : 0;
}

// ---- Tool bars

QWidget *CCustomizeDlg::MakeBarPage()
{
    m_barCommands = MakeCommandTree();
    m_bar = new QComboBox;
    m_entries = new QListWidget;
    m_entries->setDragDropMode(QAbstractItemView::InternalMove);
    m_add = MakeButton(InLanguage(u"追加(&D) >", u"A&dd >"));
    m_remove = MakeButton(InLanguage(u"< 外す(&R)", u"< &Remove"));
    m_up = MakeButton(InLanguage(u"上へ(&U)", u"&Up"));
    m_down = MakeButton(InLanguage(u"下へ(&W)", u"Do&wn"));
    auto *separator = MakeButton(InLanguage(u"区切り(&P)", u"Se&parator"));
    m_newBar = MakeButton(InLanguage(u"新規(&N)...", u"&New..."));
    m_renameBar = MakeButton(InLanguage(u"名前(&M)...", u"Na&me..."));
    m_deleteBar = MakeButton(InLanguage(u"削除(&L)", u"De&lete"));
    auto *reset = MakeButton(InLanguage(u"既定に戻す(&T)", u"Rese&t"));

    auto *left = titled(InLanguage(u"コマンド", u"Commands"), m_barCommands);
    left->insertWidget(1, makeSearch(*m_barCommands));
    auto *right = titled(InLanguage(u"ツールバー", u"Toolbars"), m_entries);
    right->insertWidget(1, m_bar);
    right->addLayout(InRow({{m_newBar, 1}, {m_renameBar, 1}, {m_deleteBar, 1}}, Space::inside));
    right->addWidget(reset);

    auto *page = new QWidget;
    InRow(page, {{left, 1}, InColumn({{}, m_add, m_remove, separator, m_up, m_down, {}}, Space::rows), {right, 1}},
          Space::around);

    connect(m_barCommands, &QTreeWidget::currentItemChanged, this, &CCustomizeDlg::UpdateBarButtons);
    connect(m_barCommands, &QTreeWidget::itemDoubleClicked, this, [this] { AddEntry(CommandOf(*m_barCommands)); });
    connect(m_add, &QPushButton::clicked, this, [this] { AddEntry(CommandOf(*m_barCommands)); });
    connect(separator, &QPushButton::clicked, this, [this] { AddEntry(0); });
    connect(m_remove, &QPushButton::clicked, this, &CCustomizeDlg::RemoveEntry);
    connect(m_up, &QPushButton::clicked, this, [this] { MoveEntry(-1); });
    connect(m_down, &QPushButton::clicked, this, [this] { MoveEntry(1); });
    connect(m_bar, &QComboBox::currentIndexChanged, this, &CCustomizeDlg::FillEntries);
    connect(m_entries, &QListWidget::currentRowChanged, this, &CCustomizeDlg::UpdateBarButtons);
    // The list moves a dragged row by itself, so its new order has to be copied back into m_bars.
    connect(m_entries->model(), &QAbstractItemModel::rowsMoved, this, &CCustomizeDlg::TakeEntries);
    connect(m_newBar, &QPushButton::clicked, this, [this] { NameBar(true); });
    connect(m_renameBar, &QPushButton::clicked, this, [this] { NameBar(false); });
    connect(m_deleteBar, &QPushButton::clicked, this, [this] {
        m_bars.removeAt(m_bar->currentIndex());
        // The combo box still has its old rows here, so its index is that of the deleted bar:
        // deleting bar 2 selects bar 1. The button is off for bar 0, so the result cannot fall
        // below 0.
        FillBarList(m_bar->currentIndex() - 1);
    });
    connect(reset, &QPushButton::clicked, this, [this] {
        // Only bar 0 has a default to go back to; the user's own bars stay as they are.
        m_bars.first() = ToolBars::Standard(m_commands);
        FillBarList(0);
    });
    return page;
}

void CCustomizeDlg::FillBarList(int selected)
{
    {
        // Clearing sets the index to -1 and the first addItem sets it to 0. Without the blocker
        // FillEntries would run in between and look up m_bars at -1.
        const QSignalBlocker quiet(m_bar);
        m_bar->clear();
        for (const ToolBarContent &bar : std::as_const(m_bars))
            m_bar->addItem(bar.title);
        m_bar->setCurrentIndex(selected);
    }
    // The signal was held back, so the entries are filled here, once, even if the index is the
    // same as before.
    FillEntries();
}

void CCustomizeDlg::FillEntries()
{
    // Keeps TakeEntries from reading a half-filled list back into m_bars.
    m_filling = true;
    // This drops the current row too, so callers that want an entry selected set the row after
    // FillEntries.
    m_entries->clear();
    for (const int id : std::as_const(m_bars[m_bar->currentIndex()].commands)) {
        // A number other than 0 must have an action in the registry, because its icon is read
        // below.
        auto *item = new QListWidgetItem(id ? m_commands.caption(id) : u"――――――"_s, m_entries);
        if (id)
            item->setIcon(m_commands.action(id)->icon());
        else
            item->setForeground(lookColours().softText);
        item->setData(commandRole, id);
    }
    m_filling = false;
    UpdateBarButtons();
}

// Rebuilds the bar's commands from the rows from top to bottom; the number stored in each row is
// enough, and separators come back as 0.
void CCustomizeDlg::TakeEntries()
{
    if (m_filling)
        return;
    QList<int> &commands = m_bars[m_bar->currentIndex()].commands;
    commands.clear();
    for (int row = 0; row < m_entries->count(); ++row)
        commands += m_entries->item(row)->data(commandRole).toInt();
}

// Behind the selected entry.
void CCustomizeDlg::AddEntry(int command)
{
    QList<int> &commands = m_bars[m_bar->currentIndex()].commands;
    // A command stands on a bar once, so adding it again only selects the entry that is there.
    // Separators are 0 and may repeat.
    if (command && commands.contains(command)) {
        m_entries->setCurrentRow(int(commands.indexOf(command)));
        return;
    }
    // With three entries and row 0 selected the new one goes to 1; with nothing selected it goes
    // to 3, the end.
    const int row = m_entries->currentRow() < 0 ? int(commands.size()) : m_entries->currentRow() + 1;
    commands.insert(row, command);
    FillEntries();
    // Selecting the new entry lets several commands added in turn line up one behind the other.
    m_entries->setCurrentRow(row);
}

// Needs a selected row; UpdateBarButtons turns the button off without one.
void CCustomizeDlg::RemoveEntry()
{
    const int row = m_entries->currentRow();
    m_bars[m_bar->currentIndex()].commands.removeAt(row);
    FillEntries();
    // The entry that moved up becomes current. Removing row 2 of three selects row 1, and removing
    // the only entry gives -1, which selects nothing.
    m_entries->setCurrentRow(std::min(row, m_entries->count() - 1));
}

// Takes -1 for up and 1 for down. The buttons are off at the ends of the list, which keeps row +
// by within it.
void CCustomizeDlg::MoveEntry(int by)
{
    const int row = m_entries->currentRow();
    m_bars[m_bar->currentIndex()].commands.move(row, row + by);
    FillEntries();
    m_entries->setCurrentRow(row + by);
}

void CCustomizeDlg::NameBar(bool create)
{
    const int index = m_bar->currentIndex();
    // The count includes bar 0, so the first bar of the user's own is proposed as number 1.
    const QString proposed = create ? InLanguage(u"ツールバー %1", u"Tool Bar %1").arg(m_bars.size())
                                    : m_bars[index].title;
    QInputDialog question(this);
    question.setWindowTitle(create ? InLanguage(u"新しいツールバー", u"New Tool Bar")
                                   : InLanguage(u"ツールバーの名前", u"Name of the Tool Bar"));
    question.setLabelText(InLanguage(u"名前:", u"Name:"));
    question.setTextValue(proposed);
    question.resize(320, 0);
    // Cancelling and a name of blanks both end up empty here and change nothing. Names are not
    // compared with each other, as bars are told apart by their index.
    const QString name = question.exec() == QDialog::Accepted ? question.textValue().trimmed() : QString();
    if (name.isEmpty())
        return;
    if (create)
        m_bars += ToolBarContent{name, {}};
    else
        m_bars[index].title = name;
    FillBarList(create ? int(m_bars.size()) - 1 : index);
}

void CCustomizeDlg::UpdateBarButtons()
{
    const int row = m_entries->currentRow();
    m_add->setEnabled(CommandOf(*m_barCommands) != 0);
    m_remove->setEnabled(row >= 0);
    m_up->setEnabled(row > 0);
    m_down->setEnabled(row >= 0 && row + 1 < m_entries->count());
    // Bar 0 counts in the size but not in the limit. If mostOwn were 5, a size of 5 would still
    // allow one more, giving bar 0 and five own ones.
    m_newBar->setEnabled(m_bars.size() <= ToolBars::mostOwn);
    // Bar 0 can be neither renamed nor deleted, so m_bars does not become empty and the lookups by
    // index have something to find.
    const bool own = m_bar->currentIndex() > 0;
    m_renameBar->setEnabled(own);
    m_deleteBar->setEnabled(own);
}

// ---- Keys

QWidget *CCustomizeDlg::MakeKeyPage()
{
    m_keyCommands = MakeCommandTree();
    m_keyCommands->setHeaderHidden(false);
    m_keyCommands->setColumnCount(2);
    m_keyCommands->setHeaderLabels({InLanguage(u"コマンド", u"Commands"), InLanguage(u"キー", u"Keys")});
    // Otherwise the key column, being the last, would take the spare width that is meant for the
    // captions.
    m_keyCommands->header()->setStretchLastSection(false);
    m_keyCommands->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    m_keyCommands->header()->resizeSection(1, 140);
    m_keys = new KeyEdit;
    m_keyUser = new QLabel;
    m_keyUser->setForegroundRole(QPalette::PlaceholderText);
    m_assign = MakeButton(InLanguage(u"割り当て(&A)", u"&Assign"));
    m_clear = MakeButton(InLanguage(u"解除(&C)", u"&Clear"));
    auto *reset = MakeButton(InLanguage(u"すべて既定に戻す(&T)", u"Rese&t All"));

    auto *page = new QWidget;
    InColumn(page,
             {makeSearch(*m_keyCommands),
              {m_keyCommands, 1},
              InRow({MakeLabel(InLanguage(u"新しいキー(&K):", u"New &keys:"), m_keys), {m_keys, 1}, m_assign, m_clear},
                    Space::rows),
              InRow({{m_keyUser, 1}, reset})});

    // Keys pressed for one command must not be assigned to the next. Clearing an empty field sends
    // no signal, so the buttons are updated explicitly.
    connect(m_keyCommands, &QTreeWidget::currentItemChanged, this, [this] {
        m_keys->clear();
        UpdateKeyButtons();
    });
    connect(m_keys, &QKeySequenceEdit::keySequenceChanged, this, &CCustomizeDlg::UpdateKeyButtons);
    connect(m_assign, &QPushButton::clicked, this, [this] {
        // A key runs one command.
        const QKeySequence keys(m_keys->keySequence()[0]);
        // Frees the key before it is given away; in the other order the loop would take it from
        // its new command too. If Save has Ctrl+S as standard and Export is given it, m_shortcuts
        // gets an empty entry for Save and Ctrl+S for Export.
        for (const QAction *action : m_commands.actions()) {
            if (KeysOf(action->data().toInt()) == keys)
                SetKeys(action->data().toInt(), {});
        }
        SetKeys(CommandOf(*m_keyCommands), keys);
        m_keys->clear();
        ShowKeys();
    });
    connect(m_clear, &QPushButton::clicked, this, [this] {
        SetKeys(CommandOf(*m_keyCommands), {});
        ShowKeys();
    });
    connect(reset, &QPushButton::clicked, this, [this] {
        // No entries means that every command has its standard key.
        m_shortcuts.clear();
        ShowKeys();
    });
    return page;
}

// An entry wins even when it is empty: that means the user took the key away, while a missing
// entry means the standard key.
QKeySequence CCustomizeDlg::KeysOf(int command) const
{
    return m_shortcuts.contains(command) ? m_shortcuts[command] : m_commands.StandardShortcut(command);
}

// Going back to the standard key removes the entry instead of storing it, so a change that was
// undone no longer counts as a difference in HoldsWork.
void CCustomizeDlg::SetKeys(int command, const QKeySequence &keys)
{
    if (keys == m_commands.StandardShortcut(command))
        m_shortcuts.remove(command);
    else
        m_shortcuts[command] = keys;
}

void CCustomizeDlg::ShowKeys()
{
    for (int i = 0; i < m_keyCommands->topLevelItemCount(); ++i) {
        QTreeWidgetItem *group = m_keyCommands->topLevelItem(i);
        for (int j = 0; j < group->childCount(); ++j) {
            const int command = group->child(j)->data(0, commandRole).toInt();
            group->child(j)->setText(1, KeysOf(command).toString(QKeySequence::NativeText));
        }
    }
    UpdateKeyButtons();
}

void CCustomizeDlg::UpdateKeyButtons()
{
    const int command = CommandOf(*m_keyCommands);
    const QKeySequence keys = m_keys->keySequence();
    // Keys held by something other than a command cannot be taken, so an owner here blocks
    // assigning. Keys of another command can be, and the loop below only tells whose they are.
    const QString owner = keys.isEmpty() ? QString() : m_commands.FurtherKeyOwner(keys);
    m_keys->setEnabled(command);
    m_assign->setEnabled(command && !keys.isEmpty() && owner.isEmpty());
    m_clear->setEnabled(command && !KeysOf(command).isEmpty());
    (m_assign->isEnabled() ? m_assign : m_ok)->setDefault(true); // Return gives the key that was just pressed
    QString user = owner.isEmpty()
                       ? owner
                       : InLanguage(u"このキーは「%1」に使われています。", u"These keys belong to \"%1\".").arg(owner);
    for (const QAction *action : m_commands.actions()) {
        const int other = action->data().toInt();
        // Compares the first stroke alone, since that is all the assign button hands out.
        if (!keys.isEmpty() && other != command && KeysOf(other) == QKeySequence(keys[0]))
            user = InLanguage(u"このキーは「%1」に割り当てられています。", u"These keys run \"%1\".")
                       .arg(m_commands.caption(other));
    }
    m_keyUser->setText(command ? user
                               : InLanguage(u"コマンドを選んで、新しいキーを押してください。",
                                            u"Choose a command and press the new keys."));
}
