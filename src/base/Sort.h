#pragma once

#include <functional>
#include <span>
#include <type_traits>

#include "base/ListStorage.h"

namespace vantrel {

/// Sorts `count` elements in place. Equal elements keep their order. If `isBefore` contradicts itself, for example with
/// a before b and b before a, the order is arbitrary, but no element is lost. If `isBefore` throws, nothing has moved.
void SortItems(void* items, size_t count, const ElementTraits& traits,
               bool (*isBefore)(void* comparer, const void* a, const void* b), void* comparer);

/// Sorts a list. `compare(a, b)` returns either a `bool`, which is true if `a` comes first, or a number, which is then
/// negative. Lists have a method for this: `units.Sort(compare)`. Don't use `std::sort`: if the comparison contradicts
/// itself, for example with a before b and b before a, `std::sort` can read outside the list.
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
