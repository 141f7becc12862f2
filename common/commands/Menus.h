#pragma once

#include "common/commands/CommandRegistry.h"
#include "common/commands/CommandTables.h"

#include <QMenu>
#include <QMenuBar>
#include <QStringList>

#include <functional>
#include <memory>

class CommandRegistry;
class QMenu;

// Fills a menu bar from the program's tables, anew when called again. Menus ask the rules anew each time they open.
void buildMenuBar(QMenuBar *bar, CommandRegistry &commands);

// The commands that work, by the menu of the menu bar in which they stand.
QList<CommandGroup> commandGroups(const CommandRegistry &commands);

// The menu of an object, tab or empty paper; null for an unknown index. Entries without a handler are left out.
std::unique_ptr<QMenu> makeContextMenu(int index, CommandRegistry &commands);

// The one of the menu bar in which a command stands; null for none.
QMenu *MenuOf(const CommandRegistry &commands, int command);

// The open documents, at the end of the menu in which the given command stands.
struct OpenWindow
{
    QString title;
    bool active;
    std::function<void()> activate;
};
void ListWindows(CommandRegistry &commands, int besideCommand, std::function<QList<OpenWindow>()> windows);

// The files that a program opened last, the newest first. Its options keep their paths.

void RememberFile(QStringList &files, const QString &path, int most);
QStringList NamesOfFiles(const QStringList &files); // those of one name with their folders, if they have one

// The entries of the menu, commands from `first` on. The files live as long as the commands.
void BindRecentFiles(CommandRegistry &commands, int first, int most, const QStringList &files,
                     const std::function<void(const QString &path)> &open, const CommandRegistry::Rule &rule = {});
// For programs that have a menu of their own for them.
void FillRecentFiles(QMenu &menu, const QStringList &files, const std::function<void(const QString &path)> &open);
