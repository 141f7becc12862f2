/*
 * Turns the texts of the menu tables into Qt menus whose entries are the actions of the command
 * registry. The menu bar text is first cut into lines with a depth, which are then nested
 * recursively; the list of commands by menu and the named submenus of context menus come from the
 * same lines. A context menu is built generously, with a separator before each group, and what is
 * superfluous is taken out afterwards, so the tidying has to come last.
 */
#include "editor/frame/Menus.h"

#include "editor/frame/CommandRegistry.h"
#include "editor/frame/MenuTable.h"

using namespace Qt::StringLiterals;

namespace {

struct Line
{
    // Two spaces of indent make one level: a text that begins at column 4 has depth 2.
    int depth;
    QString text;
};

std::vector<Line> menuLines()
{
    std::vector<Line> lines;
    for (const QString &line : QString::fromUtf16(menuBarText).split(u'\n', Qt::SkipEmptyParts)) {
        const QString text = line.trimmed();
        lines.push_back({int(line.indexOf(text)) / 2, text});
    }
    return lines;
}

// Fills the menu with the lines from at on that lie deeper than depth; answers the first line behind them.
size_t fill(QMenu *menu, const std::vector<Line> &lines, size_t at, int depth, CommandRegistry &commands)
{
    while (at < lines.size() && lines[at].depth > depth) {
        const auto &[own, text] = lines[at];
        if (text.startsWith(u'>')) {
            // The submenu takes the lines deeper than its own, and at jumps to the first line
            // behind them, so the ++at below must be skipped.
            at = fill(menu->addMenu(text.mid(2)), lines, at + 1, own, commands);
            continue;
        }
        // Of a command line only the number before the first space counts. A number for which the
        // registry answers no action is passed over.
        if (text == u"-")
            menu->addSeparator();
        else if (QAction *action = commands.action(text.section(u' ', 0, 0).toInt()))
            menu->addAction(action);
        ++at;
    }
    return at;
}

QString titleWithoutKey(const QString &title)
{
    return title.section(u'(', 0, 0);
}

void addCommands(QMenu *menu, const QStringList &words, CommandRegistry &commands)
{
    for (const QString &word : words) {
        if (word == u"-") {
            menu->addSeparator();
        } else if (const int id = word.toInt(); commands.isBound(id)) {
            menu->addAction(commands.action(id));
        }
    }
}

// The submenu of the menu bar that has this name.
void addNamedMenu(QMenu *menu, const QString &name, CommandRegistry &commands)
{
    // The first match at any depth wins, and no match adds nothing.
    const std::vector<Line> lines = menuLines();
    for (size_t i = 0; i < lines.size(); ++i) {
        if (!lines[i].text.startsWith(u'>') || titleWithoutKey(lines[i].text.mid(2)) != name)
            continue;
        fill(menu->addMenu(name), lines, i + 1, lines[i].depth, commands);
        return;
    }
}

void addEntries(QMenu *menu, const QString &entries, CommandRegistry &commands)
{
    // Split once, at the first call, and then kept. A line "A 1 2" gives the key "A" and the value
    // "1 2".
    static const QHash<QString, QString> blocks = [] {
        QHash<QString, QString> blocks;
        for (const QString &line : QString::fromUtf16(contextBlockText).split(u'\n', Qt::SkipEmptyParts))
            blocks.insert(line.left(1), line.mid(2));
        return blocks;
    }();
    for (const QString &group : entries.split(u" / "_s)) {
        // This also puts one before the first group; tidy takes it away again.
        menu->addSeparator();
        QStringList words = group.split(u' ');
        while (!words.isEmpty()) {
            const QString word = words.takeFirst();
            if (blocks.contains(word)) {
                // The words of a block go straight to addCommands, so a block cannot refer to
                // another block.
                const QString block = blocks.value(word);
                if (block.startsWith(u'>'))
                    addCommands(menu->addMenu(block.mid(1).section(u':', 0, 0)), block.section(u": "_s, 1).split(u' '),
                                commands);
                else
                    addCommands(menu, block.split(u' '), commands);
            } else if (word.startsWith(u'>') && word.endsWith(u':')) {
                // The submenu swallows the rest of its group: in "1 >名前: 2 3 / 4" it gets 2 and 3,
                // while 4 stands in the outer menu again.
                addCommands(menu->addMenu(word.mid(1, word.size() - 2)), words, commands);
                words.clear();
            } else if (word.startsWith(u'>')) {
                addNamedMenu(menu, word.mid(1), commands);
            } else {
                addCommands(menu, {word}, commands);
            }
        }
    }
}

// Takes away menus without entries and separators that are doubled, first or last.
void tidy(QMenu *menu)
{
    // Starting as if a separator had just passed drops one at the top.
    bool separated = true;
    QAction *last = nullptr;
    for (QAction *action : menu->actions()) {
        if (QMenu *inner = action->menu()) {
            tidy(inner);
            if (inner->isEmpty()) {
                // Deleting the menu also takes its action out of the outer menu. separated stays
                // as it was, so "1 - menu - 2" with an empty menu ends as "1 - 2".
                delete inner;
                continue;
            }
        }
        if (action->isSeparator() && separated) {
            menu->removeAction(action);
            continue;
        }
        separated = action->isSeparator();
        last = action;
    }
    if (last && last->isSeparator())
        menu->removeAction(last);
}

} // namespace

void buildMenuBar(QMenuBar *bar, CommandRegistry &commands)
{
    const std::vector<Line> lines = menuLines();
    for (size_t i = 0; i < lines.size();) {
        QMenu *menu = bar->addMenu(lines[i].text.mid(2));
        // Stops at the next line of depth 0, which opens the next menu of the bar.
        i = fill(menu, lines, i + 1, 0, commands);
        QObject::connect(menu, &QMenu::aboutToShow, &commands, &CommandRegistry::refreshNow);
    }
}

QList<CommandGroup> commandGroups(const CommandRegistry &commands)
{
    QList<CommandGroup> groups;
    for (const Line &line : menuLines()) {
        if (line.depth == 0)
            groups += CommandGroup{titleWithoutKey(line.text.mid(2)), {}};
        const int id = line.text.section(u' ', 0, 0).toInt(); // 0 for submenus and separators
        // last() needs a text that opens with a line of depth 0. Commands in submenus count for
        // the top menu, and one that stands there twice is listed once.
        if (commands.isBound(id) && !groups.last().commands.contains(id))
            groups.last().commands += id;
    }
    // isBound is not asked for these four, so this group is there even if the menus yield none.
    groups += CommandGroup{u"パレット"_s, {36347, 36263, 36264, 36343}};
    groups.removeIf([](const CommandGroup &group) { return group.commands.isEmpty(); });
    return groups;
}

std::unique_ptr<QMenu> makeContextMenu(int index, CommandRegistry &commands)
{
    for (const ContextMenuInfo &info : contextMenus()) {
        if (std::find(info.indexes.begin(), info.indexes.end(), index) == info.indexes.end())
            continue;
        // Unlike the menus of the bar, this one is not connected to aboutToShow, so the refresh
        // happens here.
        commands.refreshNow();
        auto menu = std::make_unique<QMenu>();
        addEntries(menu.get(), QString::fromUtf16(info.entries), commands);
        tidy(menu.get());
        return menu;
    }
    return nullptr;
}
