#pragma once

#include <QMenu>
#include <QMenuBar>

#include <memory>

class CommandRegistry;

// Fills a menu bar from the tables. Menus ask the rules anew each time they open.
void buildMenuBar(QMenuBar *bar, CommandRegistry &commands);

// The commands that work, by the menu of the menu bar in which they stand.
struct CommandGroup
{
    QString title;
    QList<int> commands;
};
QList<CommandGroup> commandGroups(const CommandRegistry &commands);

// The menu of an object, tab or empty paper; null for an unknown index. Entries without a handler are left out.
std::unique_ptr<QMenu> makeContextMenu(int index, CommandRegistry &commands);
