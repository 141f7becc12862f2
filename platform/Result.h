#pragma once

#include <QString>

#include <utility>
#include <variant>

// Codes that several parts of the suite share. A code is also the number of the message that the user sees.
enum class ErrorCode {
    Other = 1,
    BadArgument = 2,
    Memory = 3,
    NoSuchFile = 9,
    CannotOpen = 12,
    CannotDecode = 13,
    CannotWrite = 14,
    NotInThisBuild = 15,
    Cancelled = 16,
    NoMetafile = 17,
    CannotMakeMetafile = 20,
    NotSupported = 402,
    DiskFull = 20016,
};

struct Error
{
    int code = 0;
    QString text;
    int engineCode = 0; // only from databases
    QString source;     // only from databases

    Error() = default;
    Error(int number, QString message = {}) : code(number), text(std::move(message)) {}
    Error(ErrorCode number, QString message = {}) : code(int(number)), text(std::move(message)) {}
    Error(int number, QString message, int engine, QString from)
        : code(number), text(std::move(message)), engineCode(engine), source(std::move(from))
    {}
    bool is(ErrorCode number) const { return code == int(number); }
};

// A value, or the reason why there is none. Whoever shows the reason to the user does so once.
template <class T = void>
class [[nodiscard]] Result
{
public:
    Result(T value) : m_state(std::in_place_index<0>, std::move(value)) {}
    Result(Error error) : m_state(std::in_place_index<1>, std::move(error)) {}
    Result(ErrorCode code, QString text = {}) : Result(Error(code, std::move(text))) {}

    explicit operator bool() const { return m_state.index() == 0; }
    T &operator*() & { return std::get<0>(m_state); }
    const T &operator*() const & { return std::get<0>(m_state); }
    // By value, so that "for (x : *f())" keeps what it walks through.
    T operator*() && { return std::get<0>(std::move(m_state)); }
    T *operator->() { return &std::get<0>(m_state); }
    const T *operator->() const { return &std::get<0>(m_state); }
    const Error &error() const { return std::get<1>(m_state); }
    T value_or(T other) const & { return *this ? **this : std::move(other); }
    T value_or(T other) && { return *this ? std::get<0>(std::move(m_state)) : std::move(other); }

private:
    std::variant<T, Error> m_state;
};

template <>
class [[nodiscard]] Result<void>
{
public:
    Result() = default;
    Result(Error error) : m_error(std::move(error)), m_failed(true) {}
    Result(ErrorCode code, QString text = {}) : Result(Error(code, std::move(text))) {}

    explicit operator bool() const { return !m_failed; }
    const Error &error() const { return m_error; }

private:
    Error m_error;
    bool m_failed = false;
};

// Work of several steps that can fail: the first failure ends it and is that of the whole.
//     return Answer([&] {
//         const PageId page = Need(images.CreatePage(image, spec, 1));
//         Need(images.SetPageName(page, name));
//         return page;
//     });
struct Failure
{
    Error error;
};

template <class T>
T Need(Result<T> result)
{
    if (!result)
        throw Failure{result.error()};
    if constexpr (!std::is_void_v<T>)
        return *std::move(result);
}

template <class T>
struct ResultOf
{
    using Type = Result<T>;
};
template <class T>
struct ResultOf<Result<T>>
{
    using Type = Result<T>;
};

template <class Work>
auto Answer(Work work) -> typename ResultOf<std::invoke_result_t<Work>>::Type
{
    try {
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>) {
            work();
            return {};
        } else {
            return work();
        }
    } catch (const Failure &failure) {
        return failure.error;
    }
}
