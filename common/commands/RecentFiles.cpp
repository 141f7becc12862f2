/*
 * Keeps a list of paths with the newest in front and shows it as numbered menu entries.
 * RememberFile changes the list; NamesOfFiles turns paths into names, and captionOf makes an
 * entry's text from them for both kinds of menu. Bound commands read the caller's list each time
 * they run or are asked for their state, while a menu that is filled directly keeps the paths of
 * that moment.
 */
#include "common/commands/RecentFiles.h"

#include <QFileInfo>
#include <QMenu>

using namespace Qt::StringLiterals;

// Both values go in with one arg call, so a "%1" within a file name stays as it is. "a&b.txt" at
// index 0 gives "&1 a&&b.txt", where the doubled sign shows as one and underlines nothing.
static QString captionOf(const QStringList &files, int index)
{
    return u"&%1 %2"_s.arg(QString::number(index + 1), NamesOfFiles(files).value(index).replace(u'&', u"&&"_s));
}

void RememberFile(QStringList &files, const QString &path, int most)
{
    // Taking the path out first keeps it from standing twice: with a, b, c and at most 3, opening
    // c again gives c, a, b.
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
    // Counts in `names`, which stays unchanged, so that the first of two equal names still counts
    // once the other has its folder: x/a.txt and y/a.txt become "a.txt (x)" and "a.txt (y)".
    for (qsizetype i = 0; i < names.size(); ++i)
        if (names.count(names[i]) > 1)
            shown[i] += u" (%1)"_s.arg(QFileInfo(files[i]).dir().dirName());
    return shown;
}

void BindRecentFiles(CommandRegistry &commands, int first, int most, const QStringList &files,
                     const std::function<void(const QString &)> &open, const CommandRegistry::Rule &rule)
{
    for (int i = 0; i < most; ++i)
        commands.bind(
            first + i, [&files, i, open] { open(QString(files.value(i))); },
            [&commands, &files, i, first, rule] {
                // Commands beyond the end of the list are hidden as well as disabled, whatever the
                // rule says.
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
        QAction *entry = menu.addAction(captionOf(files, i), &menu, [open, path = files[i]] { open(path); });
        entry->setToolTip(files[i]);
    }
    menu.setToolTipsVisible(true);
}
