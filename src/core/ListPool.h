#pragma once

// The game doesn't use this: small allocations are pooled already, see `base/Pool.h`.

#include "base/List.h"

namespace vantrel {

/// Lists for a short use in every frame or refresh, which keep their memory in between:
///
///     auto tiles = ListPool<Ref<MapTile>>::Get();
///     ...
///     ListPool<Ref<MapTile>>::Release(tiles);  // nobody may use it from here on
///
/// For the main thread.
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
