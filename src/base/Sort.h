#pragma once

#include <functional>
#include <span>
#include <type_traits>

#include "base/ListStorage.h"

namespace vantrel {

/// Sorts `count` elements in place. Equal elements keep their order. If the results of `isBefore` contradict each
/// other, the order is arbitrary, but no element is lost. If `isBefore` throws, nothing has moved.
void SortItems(void* items, size_t count, const ElementTraits& traits,
               bool (*isBefore)(void* comparer, const void* a, const void* b), void* comparer);

/// Sorts a list. Use this instead of `std::sort`, which can read outside the list if the results of a comparison
/// contradict each other. `compare(a, b)` returns true, or a value below zero, if a comes first. Lists have a method
/// for this: `units.Sort(compare)`.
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
