#pragma once

#include "common/commands/CommandTables.h"

#include <QAction>
#include <QHash>
#include <QKeySequence>
#include <QMap>
#include <QObject>
#include <QTimer>

#include <functional>
#include <optional>

// What a command's rule answers about it at the moment.
struct CommandState
{
    bool enabled = true;
    std::optional<bool> checked = {}; // set: the command has a tick
    QString caption = {};             // set: takes the place of the table's caption
    QString reason = {};              // why it is disabled, for the status bar
};

// Every command of a program: its action for menus and bars, its handler and its rule.
// Whoever carries out a command binds it here; a command that nobody has bound is disabled and says so.
class CommandRegistry : public QObject
{
    Q_OBJECT
public:
    using Handler = std::function<void()>;
    using Rule = std::function<CommandState()>;

    explicit CommandRegistry(const CommandTables &tables, QObject *parent = nullptr); // the tables outlive it

    const CommandTables &tables() const { return m_tables; }

    QAction *action(int id) const { return m_actions.value(resolve(id)); } // null for numbers that are no command
    QList<QAction *> actions() const { return m_actions.values(); }
    QString caption(int id) const; // without its accelerator and dots, for tips and lists

    // Keys that the user gave to commands, where they differ from the program's own.
    QMap<int, QKeySequence> GetChangedShortcuts() const;
    void SetShortcuts(const QMap<int, QKeySequence> &changed); // all others get the program's own
    QKeySequence StandardShortcut(int id) const;
    // Whose a key is: the caption of a command, or what a further shortcut of the windows calls itself (whatsThis), or
    // a tool that a letter takes. "" for nobody.
    QString KeyOwner(const QKeySequence &keys) const;
    QString FurtherKeyOwner(const QKeySequence &keys) const; // without the commands
    void SetLetters(std::function<QString(const QKeySequence &)> toolOf) { m_toolOf = std::move(toolOf); }
    // Binds a command. A later binding takes the place of an earlier one.
    void bind(int id, Handler handler, Rule rule = {});
    // Lets another one look at a bound command first. True: it has done the work, in its own way.
    void intercept(int id, std::function<bool()> instead);
    bool isBound(int id) const { return m_bindings.contains(resolve(id)); }
    bool isEnabled(int id) const; // asks the rule now

    // Runs the command if its rule allows it. Menus, bars, keys, other programs and tests all come through here.
    bool execute(int id);

    // While set, a command that the user chooses is handed over and does not run; all can be chosen.
    void Pick(std::function<void(int id)> picked);

    // Asks every rule anew, once, when the program next waits for events.
    void refresh();
    void refreshNow();

    // Why commands are disabled whose rules do not say it; "" for no common reason.
    void setCommonReason(std::function<QString()> reason) { m_commonReason = std::move(reason); }

    // After the language has changed.
    void ShowTexts();

    // A caption without its accelerator and dots, for tips and lists: "開く(&O)..." gives "開く".
    static QString PlainCaption(QString caption);

    // Runs before every command, so that editing in progress can end; false stops the command.
    void setGuard(std::function<bool(int id)> guard) { m_guard = std::move(guard); }

signals:
    void executed(int id);
    void refreshed(); // every rule was asked anew

private:
    struct Binding
    {
        Handler handler;
        Rule rule;
    };
    int resolve(int id) const { return m_aliases.value(id, id); }
    void apply(int id, QAction *action);

    const CommandTables &m_tables;
    QHash<int, QAction *> m_actions;
    QHash<int, Binding> m_bindings;
    QHash<int, int> m_aliases;
    QHash<int, const CommandInfo *> m_infos;
    std::function<bool(int)> m_guard;
    std::function<void(int)> m_picked;
    std::function<QString()> m_commonReason;
    std::function<QString(const QKeySequence &)> m_toolOf;
    QTimer m_refresh{this};
};
