#pragma once

#include "common/commands/CommandRegistry.h"

#include <QStringList>

class QMenu;

// The files that a program opened last, the newest first. Its options keep their paths.

void RememberFile(QStringList &files, const QString &path, int most);
QStringList NamesOfFiles(const QStringList &files); // those of one name are told apart by their folders

// The entries of the menu, commands from `first` on. The files live as long as the commands.
void BindRecentFiles(CommandRegistry &commands, int first, int most, const QStringList &files,
                     const std::function<void(const QString &path)> &open, const CommandRegistry::Rule &rule = {});
// For programs that have a menu of their own for them.
void FillRecentFiles(QMenu &menu, const QStringList &files, const std::function<void(const QString &path)> &open);
