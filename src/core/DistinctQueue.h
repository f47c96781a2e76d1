#pragma once

#include <list>
#include <mutex>
#include <unordered_map>

#include "base/Equality.h"

namespace vantrel {

/// A queue that contains each item only once. If an item is added again, it moves to the end. Can be used by any
/// thread.
template <class T>
class DistinctQueue {
public:
    int32_t Count() const {
        const std::lock_guard lock(_lock);
        return static_cast<int32_t>(_list.size());
    }
    /// Adds an item at the end, unless it is null.
    void Enqueue(T item) {
        if (!item) return;
        std::list<T> dropped;  // destroyed after unlocking, because destructors may use this queue
        const std::lock_guard lock(_lock);
        Take(item, dropped);
        _list.push_back(std::move(item));
        _places.emplace(&_list.back(), std::prev(_list.end()));
    }
    /// Removes and returns the first item. Throws if the queue is empty.
    T Dequeue() {
        const std::lock_guard lock(_lock);
        if (_list.empty()) ThrowEmptySequence();
        _places.erase(&_list.front());
        T item = std::move(_list.front());
        _list.pop_front();
        return item;
    }
    T Peek() const {
        const std::lock_guard lock(_lock);
        if (_list.empty()) ThrowEmptySequence();
        return _list.front();
    }
    bool Remove(const T& item) {
        std::list<T> dropped;
        const std::lock_guard lock(_lock);
        return Take(item, dropped);
    }
    void Clear() {
        std::list<T> dropped;
        const std::lock_guard lock(_lock);
        _places.clear();
        dropped.swap(_list);
    }

private:
    struct Hash {
        size_t operator()(const T* item) const { return HashOf(*item); }
    };
    struct Equal {
        bool operator()(const T* a, const T* b) const { return AreEqual(*a, *b); }
    };

    bool Take(const T& item, std::list<T>& to) {
        const auto place = _places.find(&item);
        if (place == _places.end()) return false;
        const auto at = place->second;
        _places.erase(place);
        to.splice(to.end(), _list, at);
        return true;
    }

    mutable std::mutex _lock;
    std::list<T> _list;
    std::unordered_map<const T*, typename std::list<T>::iterator, Hash, Equal> _places;
};

}
