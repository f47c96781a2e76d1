#pragma once

// The game doesn't use this class. All small allocations come from a pool already, see `base/Pool.h`.

#include "base/List.h"

namespace vantrel {

/// Reuses lists that are needed only for a short time, so that their memory isn't allocated again and again:
///
///     auto tiles = ListPool<Ref<MapTile>>::Get();
///     ...
///     ListPool<Ref<MapTile>>::Release(tiles);  // don't use the list after this
///
/// Can only be used on the main thread.
template <class T>
class ListPool {
public:
    static List<T> Get() {
        auto& waiting = Waiting();
        if (waiting.Count() == 0) return List<T>::New();
        auto list = waiting.Last();
        waiting.RemoveAt(waiting.Count() - 1);
        return list;
    }
    static void Release(List<T>& list) {
        list.Clear();
        Waiting().Add(std::exchange(list, nullptr));
    }

private:
    static List<List<T>>& Waiting() {
        static auto& waiting = *new List<List<T>>(List<List<T>>::New());
        return waiting;
    }
};

}
