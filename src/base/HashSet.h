#pragma once

#include <initializer_list>
#include <utility>

#include "base/Dictionary.h"

namespace vantrel {

/// A set of distinct values, in the order in which they were added. Like a `List`, it is a handle: copies share their
/// content, and it may be null.
template <class T>
class HashSet : public Sequence<HashSet<T>, T> {
    struct None {
        static constexpr bool IsPlainMemory = true;
    };
    using Items = Dictionary<T, None>;

public:
    using value_type = T;
    static constexpr bool IsPlainMemory = true;

    constexpr HashSet() noexcept = default;
    constexpr HashSet(std::nullptr_t) noexcept {}
    HashSet(std::initializer_list<T> items) : HashSet(New()) {
        for (const auto& item : items) Add(item);
    }
    static HashSet New() {
        HashSet set;
        set._items = Items::New();
        return set;
    }

    bool IsNull() const noexcept { return _items.IsNull(); }
    explicit operator bool() const noexcept { return !IsNull(); }
    int32_t Count() const { return _items.Count(); }
    using Sequence<HashSet, T>::Count;
    bool Contains(const T& item) const { return _items.ContainsKey(item); }
    /// Adds the value. Returns false if the set already contains it.
    bool Add(T item) { return _items.TryAdd(std::move(item), {}); }
    bool Remove(const T& item) { return _items.Remove(item); }
    void Clear() { _items.Clear(); }
    List<T> ToList() const { return _items.Keys(); }
    HashSet Clone() const {
        HashSet clone;
        clone._items = _items.Clone();
        return clone;
    }

    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = const T*;
        using reference = const T&;

        Iterator() noexcept = default;
        explicit Iterator(decltype(std::declval<const Items&>().begin()) entry) : _entry(std::move(entry)) {}
        const T& operator*() const noexcept { return _entry->Key; }
        const T* operator->() const noexcept { return &_entry->Key; }
        Iterator& operator++() {
            ++_entry;
            return *this;
        }
        Iterator operator++(int) {
            auto before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator& a, const Iterator& b) noexcept { return a._entry == b._entry; }

    private:
        decltype(std::declval<const Items&>().begin()) _entry;
    };
    Iterator begin() const { return Iterator(std::as_const(_items).begin()); }
    Iterator end() const { return Iterator(std::as_const(_items).end()); }

    friend bool operator==(const HashSet& a, const HashSet& b) noexcept { return a._items == b._items; }
    friend bool operator==(const HashSet& a, std::nullptr_t) noexcept { return a.IsNull(); }

private:
    Items _items;
};

}
