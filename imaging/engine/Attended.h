#pragma once

#include "imaging/engine/Types.h"

#include <memory>
#include <new>
#include <optional>

namespace engine {

// What slow work asks while somebody waits for it.
class Attendance
{
public:
    struct Shared;
    Attendance() = default;
    explicit Attendance(std::shared_ptr<Shared> shared) : m_shared(std::move(shared)) {}
    bool operator()(int percent) const; // false: nobody waits any more
    bool isWanted() const;
    // Before a step that cannot be taken back. True: whoever waits now does so until the end.
    bool finish() const;

private:
    std::shared_ptr<Shared> m_shared;
};

// Runs work on another thread and asks progress on this one, first and then every 30 ms, whatever the work does. False
// when progress said stop: then the work goes on unheard until it asks next, so it must own all that it uses.
bool runBeside(const Progress &progress, std::function<void(const Attendance &)> work);

// The same for work with a result, which is an error when the memory runs out. Without progress it runs right here.
template <class Work>
auto attended(const Progress &progress, Work given) -> std::invoke_result_t<Work, const Attendance &>
{
    using Made = std::invoke_result_t<Work, const Attendance &>;
    auto work = [given = std::move(given)](const Attendance &attendance) mutable -> Made {
        try {
            return Answer([&] { return given(attendance); });
        } catch (const std::bad_alloc &) {
            return ErrorCode::Memory;
        }
    };
    if (!progress)
        return work(Attendance());
    const auto answer = std::make_shared<std::optional<Made>>();
    const bool heard = runBeside(progress, [answer, work = std::move(work)](const Attendance &attendance) mutable {
        answer->emplace(work(attendance));
    });
    return heard ? std::move(**answer) : Made(ErrorCode::Cancelled);
}

} // namespace engine
