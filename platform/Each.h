#pragma once

#include <functional>

// What each of the items gives, by its member or a function: Each<QStringList>(files, &File::name).
template <class Result, class Items, class Value>
Result Each(const Items &items, Value value)
{
    Result result;
    for (const auto &item : items)
        result.insert(result.end(), std::invoke(value, item));
    return result;
}
