#pragma once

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
    /// Returns an empty list.
    static List<T> Get() {
        auto& unused = UnusedLists();
        if (unused.Count() == 0) return List<T>::New();
        auto list = unused.Last();
        unused.RemoveAt(unused.Count() - 1);
        return list;
    }
    /// Empties the list and keeps it for the next Get(). `list` becomes null, because it now belongs to the pool.
    static void Release(List<T>& list) {
        list.Clear();
        UnusedLists().Add(std::exchange(list, nullptr));
    }

private:
    static List<List<T>>& UnusedLists() {
        // `lists` is never destroyed, so that other static objects can use the pool while the program ends.
        static auto& lists = *new List<List<T>>(List<List<T>>::New());
        return lists;
    }
};

}
