/*
 * Keeps one chain of handlers for each event number and runs it through the plug-in manager.
 * Handlers are called in the order they were added, until one answers something other than 0.
 */
#include "imaging/engine/AppEvents.h"

namespace engine {

namespace {

constexpr int eventCommand = 70, longestName = 63, alreadyThere = 9019, notThere = 7;

} // namespace

Result<> CQXCustomAppProcArray::Add(int event, const EventHandler &handler)
{
    if (event < 0 || event >= EventCount || handler.command < 1 || handler.plugin.isEmpty() ||
        handler.plugin.size() > longestName)
        return ErrorCode::BadArgument;
    // Kind, command and plug-in are compared together, so one plug-in may stand in a chain twice
    // with different commands.
    if (m_chains[event].contains(handler))
        return Error(alreadyThere);
    m_chains[event] += handler;
    return {};
}

Result<> CQXCustomAppProcArray::RemoveHandler(int event, const EventHandler &handler)
{
    if (event < 0 || event >= EventCount)
        return ErrorCode::BadArgument;
    return m_chains[event].removeOne(handler) ? Result<>() : Result<>(Error(notThere));
}

bool CQXCustomAppProcArray::HasHandlers(int event) const
{
    return event >= 0 && event < EventCount && !m_chains[event].isEmpty();
}

int CQXCustomAppProcArray::ExecuteEvent(int event, const QVariantList &arguments) const
{
    if (!HasHandlers(event))
        return int(ErrorCode::BadArgument);
    const QList<EventHandler> chain = m_chains[event]; // a handler may leave while it runs
    // A handler gets its own command number, the event and then the arguments. An answer of 9018
    // ends the chain but reaches the caller as 0; 16 arrives as it is.
    for (const EventHandler &handler : chain)
        if (const int answer = m_plugins.ExecPluginCommand(handler.kind, handler.plugin, eventCommand,
                                                           QVariantList{handler.command, event} + arguments))
            return answer == Claimed ? Next : answer;
    return Next;
}

} // namespace engine
