#pragma once

// The game's collections have such functions themselves, see `base/Sequence.h`.

#include <functional>

#include "base/Dictionary.h"

namespace vantrel {

/// A view of two lists as one sequence. It also shows items that are added to the lists later.
template <class T>
class ListConcatEnumerable : public Sequence<ListConcatEnumerable<T>, T> {
public:
    using value_type = T;

    ListConcatEnumerable(List<T> first, List<T> second) : _first(std::move(first)), _second(std::move(second)) {
        if (!_first || !_second) ThrowNullReference();
    }

    bool IsNull() const noexcept { return false; }
    int32_t Count() const { return _first.Count() + _second.Count(); }
    using Sequence<ListConcatEnumerable, T>::Count;
    const T& operator[](int32_t index) const {
        return index < _first.Count() ? _first[index] : _second[index - _first.Count()];
    }

    struct End {};
    class Iterator {
    public:
        explicit Iterator(const ListConcatEnumerable& lists) : _lists(lists) {}
        const T& operator*() const { return _lists[_index]; }
        Iterator& operator++() {
            ++_index;
            return *this;
        }
        friend bool operator==(const Iterator& a, End) { return a._index >= a._lists.Count(); }

    private:
        const ListConcatEnumerable& _lists;
        int32_t _index = 0;
    };
    Iterator begin() const { return Iterator(*this); }
    End end() const { return {}; }

private:
    List<T> _first;
    List<T> _second;
};

/// Functions for lists and dictionaries that may be null.
class EnumerableUtility {
public:
    /// Returns the element, or a default value if the index is out of range or the list is null.
    template <class T>
    static T ItemAtOrDefault(const List<T>& list, int32_t index) {
        return list && index >= 0 && index < list.Count() ? list[index] : T();
    }

    /// Adds `value` to the value that the dictionary has for this key. A new key starts with the default value, for
    /// example 0. `sum` can combine the two values in another way.
    template <class K, class V, class Sum = std::plus<V>>
    static void AddValueByKey(Dictionary<K, V>& dictionary, const std::type_identity_t<K>& key,
                              const std::type_identity_t<V>& value, Sum sum = {}) {
        dictionary.Set(key, sum(dictionary.GetValueOrDefault(key), value));
    }

    /// Adds the entries of `second` to `first`. If a key is in both dictionaries, `combine` computes its new value from
    /// the two old ones, by default their sum. Does nothing if one of the dictionaries is null.
    template <class K, class V, class Combine = std::plus<V>>
    static void Merge(Dictionary<K, V>& first, const Dictionary<K, V>& second, Combine combine = {}) {
        if (!first || !second) return;
        for (const auto& [key, value] : second) {
            if (auto* known = first.Find(key))
                *known = combine(*known, value);
            else
                first.Add(key, value);
        }
    }

    /// Like Merge(), but returns a new dictionary. If one dictionary is null, returns a copy of the other one. Returns
    /// null if both are null.
    template <class K, class V, class Combine = std::plus<V>>
    static Dictionary<K, V> Concat(const Dictionary<K, V>& first, const Dictionary<K, V>& second,
                                   Combine combine = {}) {
        if (!first) return second.Clone();
        auto both = first.Clone();
        Merge(both, second, combine);
        return both;
    }
    template <class T>
    static ListConcatEnumerable<T> Concat(const List<T>& first, const List<T>& second) {
        return {first, second};
    }
};

}
