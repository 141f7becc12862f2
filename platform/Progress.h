#pragma once

#include <QString>

#include <algorithm>
#include <functional>
#include <type_traits>

// Long work tells its listener how far it is, and now and then what it does. False: the user wants to stop.
class Progress
{
public:
    Progress() = default; // nobody listens, and nobody stops the work
    // A listener takes done and total, or a percentage alone; "doing" where it has room for it.
    template <class Listener>
    requires(std::is_invocable_r_v<bool, Listener &, int> || std::is_invocable_r_v<bool, Listener &, int, int> ||
             std::is_invocable_r_v<bool, Listener &, int, int, QString>) Progress(Listener listener)
    {
        if constexpr (std::is_invocable_r_v<bool, Listener &, int, int, QString>)
            m_listener = std::move(listener);
        else if constexpr (std::is_invocable_r_v<bool, Listener &, int, int>)
            m_listener = [tell = std::move(listener)](int done, int total, const QString &) mutable {
                return tell(done, total);
            };
        else
            m_listener = [tell = std::move(listener)](int done, int total, const QString &) mutable {
                return tell(int(100LL * done / std::max(1, total)));
            };
    }

    explicit operator bool() const { return bool(m_listener); }
    bool operator()(int done, int total = 100, const QString &doing = {}) const
    {
        return !m_listener || m_listener(done, total, doing);
    }

private:
    std::function<bool(int done, int total, const QString &doing)> m_listener;
};
