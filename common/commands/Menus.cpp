/*
 * Builds menus from the text tables of a program. menuLines cuts the menu bar's text into lines
 * with a depth, and fill turns these into nested menus for the bar and for submenus that context
 * menus borrow; commandGroups reads the same lines as flat lists. Context menus are put together
 * by addEntries, cleaned by tidy and then given their own captions. The rest adds lists that
 * change while the program runs: open windows and recent files.
 */
#include "common/commands/Menus.h"

#include "common/commands/CommandRegistry.h"

#include <QActionGroup>
#include <QFileInfo>
#include <QMenu>

using namespace Qt::StringLiterals;

namespace {

// One line of the menu bar's text without its indent; depth 0 is a menu of the bar itself.
struct Line
{
    int depth;
    QString text;
};

std::vector<Line> menuLines(const CommandRegistry &commands)
{
    std::vector<Line> lines;
    for (const QString &line : commands.tables().menuBar.split(u'\n', Qt::SkipEmptyParts)) {
        const QString text = line.trimmed();
        // Two blanks make a level, so a text that starts at column 4 has depth 2.
        lines.push_back({int(line.indexOf(text)) / 2, text});
    }
    return lines;
}

// Of a line that opens a submenu.
QString titleOf(const QString &text)
{
    // Skips "> ". From "> ファイル(&F) | &File" English gets "&File"; a title without a bar serves
    // every language.
    const QString both = text.mid(2);
    const qsizetype bar = both.indexOf(u" | "_s);
    if (bar < 0)
        return both;
    return GetLanguage() == Language::Japanese ? both.left(bar) : both.mid(bar + 3);
}

QString plainTitleOf(const QString &text)
{
    return CommandRegistry::PlainCaption(titleOf(text));
}

// Fills the menu with the lines from at on that lie deeper than depth; answers the first line behind them.
size_t fill(QMenu *menu, const std::vector<Line> &lines, size_t at, int depth, CommandRegistry &commands)
{
    while (at < lines.size() && lines[at].depth > depth) {
        const auto &[own, text] = lines[at];
        if (text.startsWith(u'>')) {
            // For depths 1, 1, 2, 1, with a submenu in second place, the inner call takes the line
            // of depth 2 and returns the index of the fourth, where this loop goes on.
            at = fill(menu->addMenu(titleOf(text)), lines, at + 1, own, commands);
            continue;
        }
        // Only the number before the first blank is read, and numbers without an action are passed
        // over. Commands that nobody has bound do appear here, unlike in addCommands.
        if (text == u"-")
            menu->addSeparator();
        else if (QAction *action = commands.action(text.section(u' ', 0, 0).toInt()))
            menu->addAction(action);
        ++at;
    }
    return at;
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
    const std::vector<Line> lines = menuLines(commands);
    for (size_t i = 0; i < lines.size(); ++i) {
        // The tables name a menu by its Japanese title, so that is compared in every language; the
        // submenu is still shown under the title of the current one.
        if (!lines[i].text.startsWith(u'>') ||
            CommandRegistry::PlainCaption(lines[i].text.mid(2).section(u" | "_s, 0, 0)) != name)
            continue;
        fill(menu->addMenu(plainTitleOf(lines[i].text)), lines, i + 1, lines[i].depth, commands);
        return;
    }
}

void addEntries(QMenu *menu, const QString &entries, CommandRegistry &commands)
{
    // Each line is a letter, one character between and the entries: the letter is the key and the
    // text from the third character on is the value.
    QHash<QString, QString> blocks;
    for (const QString &line : commands.tables().contextBlocks.split(u'\n', Qt::SkipEmptyParts))
        blocks.insert(line.left(1), line.mid(2));
    for (const QString &group : entries.split(u" / "_s)) {
        // Put before every group, even the first or an empty one; tidy removes those that are not
        // needed.
        menu->addSeparator();
        QStringList words = group.split(u' ');
        while (!words.isEmpty()) {
            const QString word = words.takeFirst();
            if (blocks.contains(word)) {
                const QString block = blocks.value(word);
                // A block may itself be a submenu: the text up to the colon is its title and the
                // numbers follow after ": ".
                if (block.startsWith(u'>'))
                    addCommands(menu->addMenu(block.mid(1).section(u':', 0, 0)), block.section(u": "_s, 1).split(u' '),
                                commands);
                else
                    addCommands(menu, block.split(u' '), commands);
            } else if (word.startsWith(u'>') && word.endsWith(u':')) {
                // ">名前: 1 2 3" was split at the blanks, so the title ends in a colon and all words
                // left in this group belong to the submenu.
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
    // Starting as if a separator had just gone by drops one at the very top.
    bool separated = true;
    QAction *last = nullptr;
    for (QAction *action : menu->actions()) {
        if (QMenu *inner = action->menu()) {
            // Inner menus go first, so one that held only separators is empty by now and goes as
            // well.
            tidy(inner);
            if (inner->isEmpty()) {
                delete inner;
                // The flag stays as it is, so separators on both sides of a removed menu also
                // shrink to one.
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

// An entry that does the same under another caption.
void renameEntry(QMenu *menu, QAction *command, const QString &caption)
{
    for (QAction *entry : menu->actions()) {
        if (QMenu *inner = entry->menu())
            renameEntry(inner, command, caption);
        if (entry != command)
            continue;
        auto *own = new QAction(command->icon(), caption, menu);
        own->setShortcut(command->shortcut());
        own->setStatusTip(command->statusTip());
        own->setEnabled(command->isEnabled());
        QObject::connect(own, &QAction::triggered, command, &QAction::trigger);
        menu->insertAction(command, own);
        menu->removeAction(command);
    }
}

} // namespace

void buildMenuBar(QMenuBar *bar, CommandRegistry &commands)
{
    // Allows building the bar again, for instance in another language. Submenus are children of
    // their menus and go with them.
    qDeleteAll(bar->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
    const std::vector<Line> lines = menuLines(commands);
    for (size_t i = 0; i < lines.size();) {
        QMenu *menu = bar->addMenu(titleOf(lines[i].text));
        // fill returns at least i + 1, so the loop moves on even when a menu has no lines.
        i = fill(menu, lines, i + 1, 0, commands);
        QObject::connect(menu, &QMenu::aboutToShow, &commands, &CommandRegistry::refreshNow);
    }
}

// Commands of submenus are listed under the menu of the bar they hang in. The first line must have
// depth 0, since it opens the group that later lines add to.
QList<CommandGroup> commandGroups(const CommandRegistry &commands)
{
    QList<CommandGroup> groups;
    for (const Line &line : menuLines(commands)) {
        if (line.depth == 0)
            groups += CommandGroup{plainTitleOf(line.text), {}};
        const int id = line.text.section(u' ', 0, 0).toInt(); // 0 for submenus and separators
        if (commands.isBound(id) && !groups.last().commands.contains(id))
            groups.last().commands += id;
    }
    groups += commands.tables().elsewhere;
    groups.removeIf([](const CommandGroup &group) { return group.commands.isEmpty(); });
    return groups;
}

std::unique_ptr<QMenu> makeContextMenu(int index, CommandRegistry &commands)
{
    for (const ContextMenuInfo &info : commands.tables().contextMenus) {
        if (std::ranges::find(info.indexes, index) == info.indexes.end())
            continue;
        // Must come before the entries are made, because renameEntry copies whether a command is
        // enabled.
        commands.refreshNow();
        auto menu = std::make_unique<QMenu>();
        addEntries(menu.get(), info.entries, commands);
        tidy(menu.get());
        for (const auto &[id, caption] : info.captions)
            renameEntry(menu.get(), commands.action(id), caption.text());
        return menu;
    }
    return nullptr;
}

// Actions also hang on tool bars and other widgets, hence the cast. Of several menus the last one
// found is returned, and null if there is none.
QMenu *MenuOf(const CommandRegistry &commands, int command)
{
    QMenu *menu = nullptr;
    for (QObject *owner : commands.action(command)->associatedObjects())
        if (auto *found = qobject_cast<QMenu *>(owner))
            menu = found;
    return menu;
}

void ListWindows(CommandRegistry &commands, int besideCommand, std::function<QList<OpenWindow>()> windows)
{
    // The command must already be in a menu, so call this after buildMenuBar, and again once that
    // has replaced the menus.
    QMenu *menu = MenuOf(commands, besideCommand);
    if (!menu)
        return;
    auto *entries = new QActionGroup(menu);
    QObject::connect(menu, &QMenu::aboutToShow, entries, [menu, entries, windows = std::move(windows)] {
        // The separator is in the group as well, so the whole list of the last time disappears
        // before the new one is added.
        qDeleteAll(entries->actions());
        const QList<OpenWindow> open = windows();
        if (!open.isEmpty())
            entries->addAction(menu->addSeparator());
        for (int i = 0; i < open.size(); ++i) {
            // A single "&" in a title would be taken for an accelerator.
            const QString title = QString(open[i].title).replace(u'&', u"&&"_s);
            // The first nine windows get the digits 1 to 9 as accelerators; from the tenth on the
            // title stands alone.
            QAction *entry = entries->addAction(i < 9 ? u"&%1 %2"_s.arg(i + 1).arg(title) : title);
            entry->setCheckable(true);
            entry->setChecked(open[i].active);
            QObject::connect(entry, &QAction::triggered, entries, open[i].activate);
            menu->addAction(entry);
        }
    });
}

static QString captionOf(const QStringList &files, int index)
{
    return u"&%1 %2"_s.arg(QString::number(index + 1), NamesOfFiles(files).value(index).replace(u'&', u"&&"_s));
}

// With most 3, opening b after a, b, c gives b, a, c, and opening d then gives d, b, a.
void RememberFile(QStringList &files, const QString &path, int most)
{
    files.removeAll(path);
    files.prepend(path);
    files = files.mid(0, most);
}

QStringList NamesOfFiles(const QStringList &files)
{
    QStringList names;
    for (const QString &path : files)
        names += QFileInfo(path).fileName();
    QStringList shown = names;
    for (const auto folder : {&QDir::dirName, &QDir::path}) { // which may have the same name, too
        // Counting in a copy matters: once the first of two equal names was changed, the second
        // would look unique. For /a/x/r.txt and /b/x/r.txt the first round gives "r.txt (x)"
        // twice, and the second puts the full folders there.
        const QStringList before = shown;
        for (qsizetype i = 0; i < names.size(); ++i)
            if (before.count(before[i]) > 1 && names[i] != files[i])
                shown[i] = u"%1 (%2)"_s.arg(names[i], (QFileInfo(files[i]).dir().*folder)());
    }
    return shown;
}

// The list is held by reference, so it must outlive the bindings; changes to it show at the next
// refresh. The handler and the rule are copied.
void BindRecentFiles(CommandRegistry &commands, int first, int most, const QStringList &files,
                     const std::function<void(const QString &)> &open, const CommandRegistry::Rule &rule)
{
    for (int i = 0; i < most; ++i)
        commands.bind(
            first + i, [&files, i, open] { open(QString(files.value(i))); },
            [&commands, &files, i, first, rule] {
                // With two files and most 4, the last two commands are hidden and disabled,
                // whatever the given rule says.
                commands.action(first + i)->setVisible(i < files.size());
                CommandState state = rule ? rule() : CommandState();
                state.enabled = state.enabled && i < files.size();
                state.caption = captionOf(files, i);
                return state;
            });
}

void FillRecentFiles(QMenu &menu, const QStringList &files, const std::function<void(const QString &)> &open)
{
    menu.clear();
    for (int i = 0; i < files.size(); ++i) {
        // The path is copied into the entry, so it stays right if the list is reordered while the
        // menu exists.
        QAction *entry = menu.addAction(captionOf(files, i), &menu, [open, path = files[i]] { open(path); });
        entry->setToolTip(files[i]);
    }
    // Menus do not show tool tips unless told to, and the full path appears only there.
    menu.setToolTipsVisible(true);
}
