#pragma once

#include <functional>
#include <span>
#include <type_traits>

#include "base/ListStorage.h"

namespace vantrel {

/// Sorts `count` elements in place, equal ones keeping their order. Whatever `isBefore` says, also when it contradicts
/// itself, the result is the same elements in some order; when it throws, nothing has moved.
void SortItems(void* items, size_t count, const ElementTraits& traits,
               bool (*isBefore)(void* comparer, const void* a, const void* b), void* comparer);

/// The sort for everything that the model or a screen orders, where comparers contradict themselves and `std::sort`
/// would run out of its range. `compare(a, b)` says whether a comes first, or gives a number or ordering below zero
/// when it does. Lists have it as a method: `units.Sort(compare)`.
template <class T, class Compare>
void Sort(std::span<T> items, Compare compare) {
    const auto isBefore = [](void* comparer, const void* a, const void* b) -> bool {
        const auto result =
            std::invoke(*static_cast<Compare*>(comparer), *static_cast<const T*>(a), *static_cast<const T*>(b));
        if constexpr (std::is_same_v<decltype(result), const bool>)
            return result;
        else
            return result < 0;
    };
    SortItems(items.data(), items.size(), TraitsOf<T>, isBefore, &compare);
}

}
