/*
 * Holds one QAction per row of a command table and connects it to handlers and rules that are
 * bound later. A triggered action goes through execute, which asks the guard and the rule before
 * it runs the handler, then asks for a refresh. Refreshes are gathered by a timer and let each
 * rule set its action's state, text and status tip. Aliases are resolved on the way in, so
 * bindings are stored under the command's own id.
 */
#include "common/commands/CommandRegistry.h"

#include "common/Look.h"

#include <QApplication>
#include <QClipboard>
#include <QShortcut>

using namespace Qt::StringLiterals;

QString CommandRegistry::PlainCaption(QString caption)
{
    // Takes out a key in brackets as a whole, so "保存(&S)..." becomes "保存"; for "&Save..." the
    // later steps leave "Save".
    static const QRegularExpression accelerator(uR"([(（]&.[)）])"_s);
    return caption.remove(accelerator).remove(u'&').remove(u"..."_s);
}

CommandRegistry::CommandRegistry(const CommandTables &tables, QObject *parent) : QObject(parent), m_tables(tables)
{
    for (const CommandInfo &info : tables.commands) {
        auto *action = new QAction(this);
        // Points into the caller's table, whose rows have to outlive the registry.
        m_infos.insert(info.id, &info);
        action->setShortcut(StandardShortcut(info.id));
        if (!info.icon.isEmpty())
            action->setIcon(Icon(info.icon));
        action->setData(info.id);
        connect(action, &QAction::triggered, this, [this, id = info.id] { execute(id); });
        m_actions.insert(info.id, action);
    }
    for (const CommandAlias &alias : tables.aliases)
        m_aliases.insert(alias.id, alias.command);
    m_refresh.setSingleShot(true);
    m_refresh.setInterval(0);
    connect(&m_refresh, &QTimer::timeout, this, &CommandRegistry::refreshNow);
    // Another program may have copied what can be pasted now.
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &CommandRegistry::refresh);
    ShowTexts();
}

void CommandRegistry::ShowTexts()
{
    for (auto it = m_actions.cbegin(); it != m_actions.cend(); ++it) {
        const CommandInfo &info = *m_infos[it.key()];
        it.value()->setText(info.caption.text());
        it.value()->setIconText(PlainCaption(info.caption.text())); // on a tool bar, where there is no icon
        it.value()->setToolTip(info.tip.text().isEmpty() ? PlainCaption(info.caption.text()) : info.tip.text());
    }
    // The table's texts have just replaced those set by rules; the rules put theirs back here.
    refreshNow();
}

QString CommandRegistry::caption(int id) const
{
    const QAction *command = action(id);
    return command ? PlainCaption(command->text()) : QString();
}

QKeySequence CommandRegistry::StandardShortcut(int id) const
{
    const CommandInfo *info = m_infos.value(id);
    return info ? QKeySequence(info->shortcut.text(), QKeySequence::PortableText) : QKeySequence();
}

// The registry's own actions are asked first, then shortcuts of the windows, then the further
// lookup. An empty result means that no owner was found.
QString CommandRegistry::KeyOwner(const QKeySequence &keys) const
{
    for (const QAction *action : m_actions)
        if (action->shortcuts().contains(keys))
            return PlainCaption(action->text());
    return FurtherKeyOwner(keys);
}

QString CommandRegistry::FurtherKeyOwner(const QKeySequence &keys) const
{
    for (const QWidget *window : QApplication::topLevelWidgets())
        for (const QShortcut *shortcut : window->findChildren<QShortcut *>())
            if (shortcut->key() == keys && shortcut->context() != Qt::WidgetShortcut)
                return shortcut->whatsThis().isEmpty() ? InLanguage(u"別の操作", u"another function")
                                                       : shortcut->whatsThis();
    return m_toolOf ? m_toolOf(keys) : QString();
}

// Holds only what differs from the standard. A shortcut taken away is kept as an empty sequence,
// so SetShortcuts does not mistake it for an unchanged one, while commands missing from the map
// get their standard back.
QMap<int, QKeySequence> CommandRegistry::GetChangedShortcuts() const
{
    QMap<int, QKeySequence> changed;
    for (auto it = m_actions.cbegin(); it != m_actions.cend(); ++it) {
        if (it.value()->shortcut() != StandardShortcut(it.key()))
            changed.insert(it.key(), it.value()->shortcut());
    }
    return changed;
}

void CommandRegistry::SetShortcuts(const QMap<int, QKeySequence> &changed)
{
    for (auto it = m_actions.cbegin(); it != m_actions.cend(); ++it)
        it.value()->setShortcut(changed.value(it.key(), StandardShortcut(it.key())));
}

void CommandRegistry::bind(int id, Handler handler, Rule rule)
{
    id = resolve(id);
    if (!m_actions.contains(id)) // every start shows it to whoever has forgotten the row
        qFatal("Command %d has a handler, but no row in the table of commands", id);
    m_bindings.insert(id, {std::move(handler), std::move(rule)});
    refresh();
}

// Wraps the present handler: when instead returns true, that one is not called. A later bind
// replaces handler and wrapper together, so this has to come after it.
void CommandRegistry::intercept(int id, std::function<bool()> instead)
{
    Handler &handler = m_bindings[resolve(id)].handler;
    handler = [instead = std::move(instead), own = handler] {
        if (!instead() && own)
            own();
    };
}

bool CommandRegistry::isEnabled(int id) const
{
    const auto binding = m_bindings.constFind(resolve(id));
    return binding != m_bindings.cend() && (!binding->rule || binding->rule().enabled);
}

bool CommandRegistry::execute(int id)
{
    id = resolve(id);
    const auto binding = m_bindings.constFind(id);
    if (binding == m_bindings.cend())
        return false;
    // Picking comes before guard and rule, so a command that is disabled at the moment can be
    // picked too.
    if (m_picked) {
        const std::function<void(int)> picked = m_picked; // it may end the picking
        picked(id);
        return true;
    }
    if (m_guard && !m_guard(id))
        return false;
    // Asked anew, because the action's state may be older than the last change and execute can be
    // called without an action.
    if (binding->rule && !binding->rule().enabled) {
        refresh();
        return false;
    }
    const Handler handler = binding->handler; // the command may bind anew, as the last window's closing does
    handler();
    emit executed(id);
    refresh();
    return true;
}

void CommandRegistry::Pick(std::function<void(int id)> picked)
{
    m_picked = std::move(picked);
    if (m_picked)
        refreshNow();
    else
        refresh(); // the window may be closing
}

void CommandRegistry::refresh()
{
    // Many calls before the event loop's next turn end in a single refreshNow.
    if (!m_refresh.isActive())
        m_refresh.start();
}

void CommandRegistry::refreshNow()
{
    m_refresh.stop();
    for (auto it = m_actions.cbegin(); it != m_actions.cend(); ++it)
        apply(it.key(), it.value());
    emit refreshed();
}

void CommandRegistry::apply(int id, QAction *action)
{
    const auto binding = m_bindings.constFind(id);
    // Before the question of picking, so commands without a binding stay disabled even then.
    if (binding == m_bindings.cend()) {
        action->setEnabled(false);
        action->setStatusTip(
            InLanguage(u"「%1」は、このパソコンでは使えません。", u"\"%1\" is not available on this computer.")
                .arg(PlainCaption(action->text())));
        return;
    }
    if (m_picked) {
        action->setEnabled(true);
        return;
    }
    CommandState state = binding->rule ? binding->rule() : CommandState{};
    if (!state.enabled && state.reason.isEmpty() && m_commonReason)
        state.reason = m_commonReason();
    action->setEnabled(state.enabled);
    action->setCheckable(state.checked.has_value());
    // This emits toggled but not triggered, so showing a state does not execute the command.
    action->setChecked(state.checked.value_or(false));
    // An empty caption leaves the last text standing, so a rule that changes it has to give one
    // for every state.
    if (!state.caption.isEmpty())
        action->setText(state.caption);
    if (state.enabled)
        action->setStatusTip(m_infos[id]->prompt.text());
    else if (!state.reason.isEmpty())
        action->setStatusTip(state.reason);
    else
        action->setStatusTip(InLanguage(u"「%1」は今の状態では使えません。", u"\"%1\" cannot be used just now.")
                                 .arg(PlainCaption(action->text())));
}
