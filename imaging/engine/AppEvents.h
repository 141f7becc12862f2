#pragma once

#include "imaging/engine/PluginManager.h"

#include <array>
#include <memory>
#include <vector>

namespace engine {

// An element that wants to hear of an event of the application, by its plug-in and the number of its command there.
struct EventHandler
{
    PluginKind kind = PluginKind::Command;
    int command = 1;
    QString plugin;
    bool operator==(const EventHandler &) const = default;
};

// Who hears of what: each event has a chain of handlers, first come first served. Closing the program and an image have
// an event before, instead and after, like saving; others are views that paint, status texts and the command line.
class CQXCustomAppProcArray
{
public:
    static constexpr int EventCount = 17;
    enum Answer { Next = 0, Stop = 16, Claimed = 9018 }; // 9018: nobody else hears of it, and all is well

    explicit CQXCustomAppProcArray(CQXPluginManager &plugins) : m_plugins(plugins) {}

    // Fails with 2 for what cannot be a handler, with 9019 for one that is there already.
    Result<> Add(int event, const EventHandler &handler);
    Result<> RemoveHandler(int event, const EventHandler &handler); // 7: it is not there
    bool HasHandlers(int event) const;
    int ExecuteEvent(int event, const QVariantList &arguments = {}) const; // 2: there is no such event or nobody hears

private:
    CQXPluginManager &m_plugins;
    std::array<QList<EventHandler>, EventCount> m_chains;
};

} // namespace engine
