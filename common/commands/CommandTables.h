#pragma once

#include "platform/Language.h"

#include <vector>

// A text of a command table. Programs of one language write only the Japanese one.
class CommandText
{
public:
    CommandText(const char16_t *japanese = u"", const char16_t *english = nullptr)
        : m_texts{QString::fromUtf16(japanese), QString::fromUtf16(english ? english : japanese)}
    {}
    CommandText(Caption both) : m_texts(std::move(both)) {}

    const QString &text() const { return m_texts.in(GetLanguage()); }

private:
    Caption m_texts;
};

// A program names its commands in an enum; settings, recorded actions and other programs know them by their numbers.
using CommandId = int;

// One row a command.
struct CommandInfo
{
    CommandId id;
    CommandText caption;       // with its "&" and "..."
    CommandText shortcut = {}; // as QKeySequence reads it
    CommandText prompt = {};   // for the status bar
    CommandText tip = {};
    QString icon = {}; // a file of assets/icons without its ending
};

// Numbers that mean the same command as another one.
struct CommandAlias
{
    CommandId id, command;
};

// "/" is a separator. A capital letter stands for a block of contextBlocks, ">名前" for the submenu of that
// name in the menu bar, ">名前: 1 2 3" for one with these commands.
struct ContextMenuInfo
{
    std::vector<int> indexes; // the kinds of place that have this menu
    QString entries;
    std::vector<std::pair<CommandId, CommandText>> captions = {}; // where those of the menu bar would not do
};

struct CommandGroup
{
    QString title;
    QList<CommandId> commands;
};

// All that a program tells its shell: commands, menus and the tool bar that it comes with.
struct CommandTables
{
    std::vector<CommandInfo> commands = {};
    std::vector<CommandAlias> aliases = {};
    // "> title" opens a submenu, "-" is a separator; of a command's line only the number counts. Deeper lines are
    // indented by two more blanks. "> 日本語 | English" has a title for each language.
    QString menuBar = {};
    QString contextBlocks = {}; // a line a block: its letter and its entries
    std::vector<ContextMenuInfo> contextMenus = {};
    CommandText standardBarTitle = u"標準";
    QString standardBar = {};    // numbers, "/" is a separator
    CommandId customise = 0;     // opens the dialog for bars and keys
    CommandGroup elsewhere = {}; // commands outside the menus that the user may put on bars
};
