#pragma once

#include <functional>
#include <optional>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/Sort.h"

namespace vantrel {

template <class T>
class List;
template <class K, class V>
class Dictionary;
template <class T>
class HashSet;

/// Functions that all collections have, for example a `List<Ref<Unit>>`:
///
///     units.Where([](const auto& unit) { return unit->Level > 3; }).Sum(&Unit::Count)
///
/// Their arguments can be lambdas, fields or methods of the elements. The results are computed at once, and returned
/// lists are new. All functions except IsNullOrEmpty() throw if the collection is null. The elements of a dictionary
/// are its pairs.
template <class Self, class T>
class Sequence {
    template <class F>
    using ResultOf = std::remove_cvref_t<std::invoke_result_t<F&, const T&>>;

public:
    bool IsNullOrEmpty() const { return Items().IsNull() || Items().Count() == 0; }

    template <class Test>
    bool Any(Test test) const {
        for (const T& item : Items())
            if (std::invoke(test, item)) return true;
        return false;
    }
    template <class Test>
    bool All(Test test) const {
        for (const T& item : Items())
            if (!std::invoke(test, item)) return false;
        return true;
    }
    template <class Test>
    int32_t Count(Test test) const {
        int32_t count = 0;
        for (const T& item : Items())
            if (std::invoke(test, item)) ++count;
        return count;
    }

    // Return an element, or a default value (null or 0) if there is none.

    T FirstOrDefault() const {
        for (const T& item : Items()) return item;
        return T();
    }
    template <class Test>
    T FirstOrDefault(Test test) const {
        for (const T& item : Items())
            if (std::invoke(test, item)) return item;
        return T();
    }
    template <class Test>
    T LastOrDefault(Test test) const {
        T last = T();
        for (const T& item : Items())
            if (std::invoke(test, item)) last = item;
        return last;
    }
    /// Returns the only element for which the test is true, or a default value if there is none. Throws if there are
    /// several.
    template <class Test>
    T SingleOrDefault(Test test) const {
        const List<T> found = Where(test);
        if (found.Count() > 1) ThrowDuplicateKey();
        return found.FirstOrDefault();
    }
    /// Returns the element with the smallest key. If there are several, returns the first.
    template <class Key>
    T FindMin(Key key) const {
        return FindBest(key, [](const auto& a, const auto& b) { return a < b; });
    }
    template <class Key>
    T FindMax(Key key) const {
        return FindBest(key, [](const auto& a, const auto& b) { return b < a; });
    }

    // Compute the sum, the minimum and the maximum of the values that `value` returns. The sum of an empty collection
    // is 0. Min() and Max() throw if it is empty.

    template <class Value>
    auto Sum(Value value) const {
        auto sum = decltype(ResultOf<Value>() + ResultOf<Value>())();
        for (const T& item : Items()) sum = sum + std::invoke(value, item);
        return sum;
    }
    template <class Value>
    auto Min(Value value) const {
        return BestOf(value, [](const auto& a, const auto& b) { return a < b; });
    }
    template <class Value>
    auto Max(Value value) const {
        return BestOf(value, [](const auto& a, const auto& b) { return b < a; });
    }

    template <class Test>
    List<T> Where(Test test) const {
        auto result = List<T>::New();
        for (const T& item : Items())
            if (std::invoke(test, item)) result.Add(item);
        return result;
    }
    template <class Value>
    auto Select(Value value) const {
        auto result = List<ResultOf<Value>>::New(Items().Count());
        for (const T& item : Items()) result.Add(std::invoke(value, item));
        return result;
    }
    /// `values` returns a collection for each element. Returns the elements of all these collections as one list.
    template <class Values>
    auto SelectMany(Values values) const {
        auto result = List<typename ResultOf<Values>::value_type>::New();
        for (const T& item : Items())
            for (const auto& value : std::invoke(values, item)) result.Add(value);
        return result;
    }
    /// Returns the first `count` elements, or fewer if there aren't enough.
    List<T> Take(int32_t count) const {
        auto result = List<T>::New();
        for (const T& item : Items()) {
            if (result.Count() >= count) break;
            result.Add(item);
        }
        return result;
    }
    List<T> Skip(int32_t count) const {
        auto result = List<T>::New();
        for (const T& item : Items())
            if (--count < 0) result.Add(item);
        return result;
    }
    List<T> ToList() const {
        auto result = List<T>::New(Items().Count());
        for (const T& item : Items()) result.Add(item);
        return result;
    }
    /// Returns the elements without duplicates.
    List<T> Distinct() const { return ToHashSet().ToList(); }

    /// Returns the elements, sorted by a key. For several keys use `std::tuple(unit->Level, unit->Id)`. Elements with
    /// equal keys keep their order. The key of each element is computed only once.
    template <class Key>
    List<T> OrderBy(Key key) const {
        return Ordered(key, [](const auto& a, const auto& b) { return a.Key < b.Key; });
    }
    template <class Key>
    List<T> OrderByDescending(Key key) const {
        return Ordered(key, [](const auto& a, const auto& b) { return b.Key < a.Key; });
    }

    // The following functions need the header of the collection that they return.

    /// Returns a dictionary in which each element is stored under its key. Throws if two elements have the same key.
    template <class Key>
    auto ToDictionary(Key key) const {
        return ToDictionary(key, [](const T& item) -> const T& { return item; });
    }
    template <class Key, class Value>
    auto ToDictionary(Key key, Value value) const {
        auto result = Dictionary<ResultOf<Key>, ResultOf<Value>>::New();
        for (const T& item : Items()) result.Add(std::invoke(key, item), std::invoke(value, item));
        return result;
    }
    /// Returns a list for each key, with the elements that have this key. The order is that in which the keys first
    /// occur.
    template <class Key>
    auto GroupBy(Key key) const {
        auto result = Dictionary<ResultOf<Key>, List<T>>::New();
        for (const T& item : Items()) {
            auto& group = result.GetOrAdd(std::invoke(key, item));
            if (!group) group = List<T>::New();
            group.Add(item);
        }
        return result;
    }
    auto ToHashSet() const {
        auto result = HashSet<T>::New();
        for (const T& item : Items()) result.Add(item);
        return result;
    }

private:
    const Self& Items() const noexcept { return static_cast<const Self&>(*this); }

    template <class Key, class Better>
    T FindBest(Key& key, Better isBetter) const {
        T best = T();
        std::optional<ResultOf<Key>> bestKey;
        for (const T& item : Items()) {
            auto itemKey = std::invoke(key, item);
            if (bestKey && !isBetter(itemKey, *bestKey)) continue;
            bestKey = std::move(itemKey);
            best = item;
        }
        return best;
    }
    template <class Value, class Better>
    auto BestOf(Value& value, Better isBetter) const {
        std::optional<ResultOf<Value>> best;
        for (const T& item : Items()) {
            auto itemValue = std::invoke(value, item);
            if (!best || isBetter(itemValue, *best)) best = std::move(itemValue);
        }
        if (!best) ThrowEmptySequence();
        return *std::move(best);
    }
    template <class KeyOf, class Compare>
    List<T> Ordered(KeyOf& key, Compare compare) const {
        struct Keyed {
            ResultOf<KeyOf> Key;
            T Item;
        };
        std::vector<Keyed> keyed;
        keyed.reserve(static_cast<size_t>(Items().Count()));
        for (const T& item : Items()) keyed.push_back({std::invoke(key, item), item});
        vantrel::Sort(std::span(keyed), compare);
        auto result = List<T>::New(Items().Count());
        for (auto& each : keyed) result.Add(std::move(each.Item));
        return result;
    }
};

}
