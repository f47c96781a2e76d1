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

/// What every collection can be asked, here for a `List<Ref<Unit>>`:
///
///     units.Where([](const auto& unit) { return unit->Level > 3; }).Sum(&Unit::Count)
///
/// Whatever takes an element can be a lambda, a field or a method. Results are computed at once and are lists of their
/// own. An absent collection throws, except for `IsNullOrEmpty`. A dictionary's elements are its pairs.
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

    // An element, or the default value (absent, 0) when there is none.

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
    /// The only such element; several throw.
    template <class Test>
    T SingleOrDefault(Test test) const {
        const List<T> found = Where(test);
        if (found.Count() > 1) ThrowDuplicateKey();
        return found.FirstOrDefault();
    }
    /// The element whose key is smallest, the first of several.
    template <class Key>
    T FindMin(Key key) const {
        return FindBest(key, [](const auto& a, const auto& b) { return a < b; });
    }
    template <class Key>
    T FindMax(Key key) const {
        return FindBest(key, [](const auto& a, const auto& b) { return b < a; });
    }

    // Over the values that `value` gives. An empty collection has the sum 0; the others throw.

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
    /// The elements of all the collections that `values` gives.
    template <class Values>
    auto SelectMany(Values values) const {
        auto result = List<typename ResultOf<Values>::value_type>::New();
        for (const T& item : Items())
            for (const auto& value : std::invoke(values, item)) result.Add(value);
        return result;
    }
    /// At most that many, from the start.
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
    /// Without repetitions.
    List<T> Distinct() const { return ToHashSet().ToList(); }

    /// Sorted by a key, which is asked for once an element; by several with `std::tuple(unit->Level, unit->Id)`.
    /// Elements with equal keys keep their order.
    template <class Key>
    List<T> OrderBy(Key key) const {
        return Ordered(key, [](const auto& a, const auto& b) { return a.Key < b.Key; });
    }
    template <class Key>
    List<T> OrderByDescending(Key key) const {
        return Ordered(key, [](const auto& a, const auto& b) { return b.Key < a.Key; });
    }

    // The next ones need the header of what they give.

    /// Two elements with one key throw.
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
    /// Lists of the elements with one key, in the order in which the keys turn up.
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
