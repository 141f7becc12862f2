/*
 * Looks through a program's command tables and through a built menu bar for faults, and gives them
 * as text with a line each. The check of the tables goes from the command rows to the lines of the
 * menu bar, and then to context menus and the standard bar. The rows leave the captions and the
 * menu bar leaves the submenu names that later steps compare with, so this order has to stay.
 */
#pragma once

#include "common/commands/CommandRegistry.h"

#include <QKeySequence>
#include <QMenu>
#include <QMenuBar>
#include <QRegularExpression>

// What the tables of a program's commands can have wrong without the compiler telling. A line each; "" for nothing.
inline std::string FaultsOf(const CommandRegistry &commands)
{
    using namespace Qt::StringLiterals;
    const CommandTables &tables = commands.tables();
    QStringList faults;
    QHash<int, QString> captions;
    QHash<QString, QString> keys;
    for (const CommandInfo &info : tables.commands) {
        const QString name = u"%1 %2"_s.arg(info.id).arg(info.caption.text());
        if (captions.contains(info.id))
            faults += name + u": two rows for one number"_s;
        // Kept by number, for the words of the menu bar are held against these captions below.
        captions.insert(info.id, CommandRegistry::PlainCaption(info.caption.text()));
        if (!info.icon.isEmpty() && commands.action(info.id)->icon().isNull())
            faults += name + u": no icon "_s + info.icon;
        const QString key = info.shortcut.text();
        if (!key.isEmpty() && keys.contains(key))
            faults += name + u": has the key of "_s + keys[key];
        keys.insert(key, name);
    }
    QStringList submenus;
    for (const QString &line : tables.menuBar.split(u'\n', Qt::SkipEmptyParts)) {
        // A line such as "12 Open" falls into the number 12 and the words "Open"; after a > the
        // words name a submenu. A line "-" has no number to look up and no words, so it passes.
        const QString text = line.trimmed(), words = CommandRegistry::PlainCaption(text.section(u' ', 1));
        if (text.startsWith(u'>'))
            submenus += words.section(u" | "_s, 0, 0);
        else if (const int id = text.section(u' ', 0, 0).toInt(); text != u"-" && !commands.action(id))
            faults += text + u": no command of the menu bar"_s;
        else if (!words.isEmpty() && words != captions[id])
            faults += text + u": stands in the menu bar, but is "_s + captions[id];
    }
    QStringList entries = tables.contextBlocks.split(u'\n') + QStringList{tables.standardBar};
    for (const ContextMenuInfo &menu : tables.contextMenus)
        entries += menu.entries;
    for (const QString &word : entries.join(u' ').split(u' ', Qt::SkipEmptyParts)) {
        bool isNumber = false;
        const int id = word.toInt(&isNumber);
        if (isNumber && !commands.action(id))
            faults += word + u": no command of context menus and bars"_s;
        // A word that ends with a colon is not looked up among the submenus.
        if (word.startsWith(u'>') && !word.endsWith(u':') && !submenus.contains(word.mid(1)))
            faults += word + u": no submenu of the menu bar"_s;
    }
    return faults.join(u'\n').toStdString();
}

// Entries of one menu that are reached with the same access key: it would do nothing at once. A line each.
inline std::string SharedAccessKeys(const QMenuBar &bar)
{
    QStringList faults;
    QList<const QWidget *> menus = {&bar};
    for (const QMenu *menu : bar.findChildren<QMenu *>())
        menus += menu;
    for (const QWidget *menu : menus) {
        // New for each menu, as the same access key in two menus is no clash.
        QHash<QKeySequence, QString> entries;
        for (const QAction *entry : menu->actions()) {
            const QKeySequence key = QKeySequence::mnemonic(entry->text());
            if (key.isEmpty() || !entry->isVisible())
                continue;
            if (entries.contains(key))
                faults += entries[key] + QStringLiteral(" / ") + entry->text();
            // The later entry takes the place of the earlier: three on one key give the lines "A /
            // B" and "B / C".
            entries.insert(key, entry->text());
        }
    }
    return faults.join(u'\n').toStdString();
}
