/*
 * Turns lists of command numbers into tool bars and keeps the two in step: m_contents[i] describes
 * the bar m_bars[i], and index 0 is the standard bar. Changes from the constructor, the quick menu
 * and stored texts all pass through SetContents, which adds or deletes bars at the end and has
 * Fill put the actions on each. The quick menu and the list of the user's own bars are built when
 * their menus open, so they show the state of that moment. ToTexts and FromTexts carry the
 * contents to and from the settings.
 */
#include "common/commands/ToolBars.h"

#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "platform/Each.h"

#include <QMainWindow>
#include <QMenu>
#include <QToolBar>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace {

// A word that is no number becomes 0, which is how a separator is kept: "57600 / 57607" gives
// 57600, 0, 57607.
QList<int> commandsOf(const QString &words)
{
    // The separator is no number.
    return Each<QList<int>>(words.split(u' ', Qt::SkipEmptyParts), [](const QString &word) { return word.toInt(); });
}

} // namespace

ToolBars::ToolBars(QMainWindow &window, CommandRegistry &commands)
    : QObject(&window), m_window(window), m_commands(commands), m_quickMenu(new QMenu(&window))
{
    connect(m_quickMenu, &QMenu::aboutToShow, this, &ToolBars::FillQuickMenu);
    // From here on there is a standard bar, on which GetStandardBar and the quick menu rely.
    SetContents({Standard(m_commands)});
}

ToolBarContent ToolBars::Standard(const CommandRegistry &commands)
{
    return {commands.tables().standardBarTitle.text(), commandsOf(commands.tables().standardBar)};
}

// The list must hold at least the standard bar, as other methods take its first entry. What
// exceeds eleven entries is cut off. Bars that exist are filled anew rather than replaced, so when
// the first of two own bars is taken out, the widget UserBar1 goes on with the contents of the
// second and UserBar2 is deleted.
void ToolBars::SetContents(const QList<ToolBarContent> &contents)
{
    m_contents = contents.mid(0, mostOwn + 1);
    while (m_bars.size() > m_contents.size())
        delete m_bars.takeLast();
    for (int i = 0; i < m_contents.size(); ++i) {
        if (i == m_bars.size()) {
            auto *bar = new QToolBar;
            // QMainWindow saves and restores the places of bars by object name, so the name
            // follows the position and not the title, which the user may choose.
            bar->setObjectName(i == 0 ? u"StandardBar"_s : u"UserBar%1"_s.arg(i));
            m_window.addToolBar(bar);
            m_bars += bar;
        }
        Fill(i);
    }
}

// The entries are set again at each opening, because SetContents may have added or deleted bars
// since. A deleted bar takes its toggle action out of the menu with it, so only those of the
// present bars need removing.
void ToolBars::ListOwn(int standardBarCommand)
{
    QMenu *menu = MenuOf(m_commands, standardBarCommand);
    if (!menu)
        return;
    connect(menu, &QMenu::aboutToShow, this, [this, menu, standardBarCommand] {
        const QList<QToolBar *> own = m_bars.mid(1);
        for (const QToolBar *bar : own)
            menu->removeAction(bar->toggleViewAction()); // from the last time
        const QList<QAction *> entries = menu->actions();
        // If the command is the last entry, value() gives null, and insertAction then appends.
        // Inserting each bar before the same entry keeps their order.
        QAction *below = entries.value(entries.indexOf(m_commands.action(standardBarCommand)) + 1);
        for (const QToolBar *bar : own)
            menu->insertAction(below, bar->toggleViewAction());
    });
}

void ToolBars::Fill(int index)
{
    QToolBar &bar = *m_bars[index];
    bar.setWindowTitle(m_contents[index].title);
    for (QAction *action : bar.actions()) {
        bar.removeAction(action);
        // The bar owns only its separators. The other actions belong to commands and may stand in
        // menus and other bars, so they are just taken off.
        if (action->parent() == &bar) // a separator
            action->deleteLater();
    }
    for (const int id : std::as_const(m_contents[index].commands)) {
        QAction *action = id ? m_commands.action(id) : nullptr;
        if (!id)
            bar.addSeparator();
        // Passes over separators, which are already added, and numbers without a command, which
        // old settings may still hold.
        if (!action)
            continue;
        bar.addAction(action);
        auto *button = qobject_cast<QToolButton *>(bar.widgetForAction(action));
        // The customise button keeps its own click and gets the quick menu at its arrow. Other
        // commands with a menu open it from the whole button.
        if (button && id == m_commands.tables().customise) {
            button->setMenu(m_quickMenu);
            button->setPopupMode(QToolButton::MenuButtonPopup);
        } else if (button && action->menu()) {
            button->setPopupMode(QToolButton::InstantPopup);
        }
    }
}

void ToolBars::FillQuickMenu()
{
    m_quickMenu->clear();
    const QList<int> standard = Standard(m_commands).commands;
    for (const int id : standard) {
        if (id == m_commands.tables().customise)
            continue;
        if (!id) {
            m_quickMenu->addSeparator();
            continue;
        }
        // An entry of its own with the command's icon and caption: choosing it changes the bar and
        // does not run the command.
        QAction *entry = m_quickMenu->addAction(m_commands.action(id)->icon(), m_commands.caption(id));
        entry->setCheckable(true);
        // Set before toggled is connected, so that filling the menu does not change the bar.
        entry->setChecked(m_contents.first().commands.contains(id));
        const auto show = [this, id, standard](bool on) {
            QList<ToolBarContent> contents = m_contents;
            QList<int> &shown = contents.first().commands;
            // Back to where it came from: behind the nearest one before it that is still there.
            qsizetype before = standard.indexOf(id) - 1;
            // Separators are passed over, as their 0 may stand in several places. With the
            // standard 1 2 0 3 and a bar 1 0, switching on 3 passes 0 and the absent 2, finds 1,
            // and gives 1 3 0. If none is found, the command goes to the front.
            while (before >= 0 && (standard[before] == 0 || !shown.contains(standard[before])))
                --before;
            if (on)
                shown.insert(before < 0 ? 0 : shown.indexOf(standard[before]) + 1, id);
            else
                shown.removeAll(id);
            SetContents(contents);
        };
        connect(entry, &QAction::toggled, this, show, Qt::QueuedConnection); // the button of this menu is made anew
    }
    m_quickMenu->addSeparator();
    const auto reset = [this] {
        QList<ToolBarContent> contents = m_contents;
        // Only the standard bar is reset; the user's own bars stay.
        contents.first() = Standard(m_commands);
        SetContents(contents);
    };
    connect(m_quickMenu->addAction(InLanguage(u"既定に戻す", u"Reset")), &QAction::triggered, this, reset,
            Qt::QueuedConnection);
    m_quickMenu->addAction(m_commands.action(m_commands.tables().customise));
}

QStringList ToolBars::ToTexts() const
{
    QStringList texts;
    for (const ToolBarContent &content : m_contents) {
        // `texts` is empty only at the first bar, so one of the user's own with the same commands
        // is still written out in full.
        const bool untouched = texts.isEmpty() && content.commands == Standard(m_commands).commands;
        const auto words = Each<QStringList>(content.commands,
                                             [](int id) { return id ? QString::number(id) : u"/"_s; });
        texts += untouched ? QString() : content.title + u'|' + words.join(u' ');
    }
    return texts;
}

void ToolBars::FromTexts(const QStringList &texts)
{
    QList<ToolBarContent> contents;
    for (const QString &text : texts) {
        // A title may contain the sign itself, but the numbers behind it cannot, so the last one
        // divides them.
        const qsizetype bar = text.lastIndexOf(u'|');
        const bool first = contents.isEmpty();
        if (bar > 0) // the standard bar has its name in the language of the program
            contents += ToolBarContent{first ? Standard(m_commands).title : text.left(bar),
                                       commandsOf(text.mid(bar + 1))};
        else if (first)
            contents += Standard(m_commands);
    }
    if (!contents.isEmpty())
        SetContents(contents);
}
