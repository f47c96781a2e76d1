#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/Register.h"

namespace vantrel {

/// Maps thresholds to values. For example, it returns the prize for a number of points or a place in a rating.
template <class TKey, class TValue>
class Scale : public Object {
    VANTREL_OBJECT(Scale)
    Dictionary<TKey, TValue> Items = Dictionary<TKey, TValue>::New();

    /// Adds an entry and returns this scale. Throws if the key already exists.
    Scale& Add(TKey key, TValue value) {
        Items.Add(key, std::move(value));
        return *this;
    }

    /// Finds the value of the greatest key that is less than or equal to `key`. Returns false if there is no such key.
    bool TryGetPrev(TKey key, TValue& value) const {
        return TryGet(value, [key](TKey item) { return item <= key; }, [](TKey a, TKey b) { return a > b; });
    }
    /// Finds the value of the smallest key that is greater than or equal to `key`. Returns false if there is no such
    /// key.
    bool TryGetNext(TKey key, TValue& value) const {
        return TryGet(value, [key](TKey item) { return item >= key; }, [](TKey a, TKey b) { return a < b; });
    }
    bool TryGetExact(TKey key, TValue& value) const {
        return TryGet(value, [key](TKey item) { return item == key; }, [](TKey, TKey) { return false; });
    }
    TValue GetPrev(TKey key, TValue defaultValue) const {
        TValue value{};
        return TryGetPrev(key, value) ? value : defaultValue;
    }
    TValue GetNext(TKey key, TValue defaultValue) const {
        TValue value{};
        return TryGetNext(key, value) ? value : defaultValue;
    }
    TValue Get(TKey key, TValue defaultValue) const { return Items.GetValueOrDefault(key, defaultValue); }
    /// Returns the values, sorted by key.
    List<TValue> Values() const {
        return Items.OrderBy([](const auto& item) { return item.Key; }).Select([](const auto& item) {
            return item.Value;
        });
    }

    bool IsEmpty() const { return Items.IsNullOrEmpty(); }

protected:
    /// Copies the dictionary but not the values in it.
    template <class T>
    Ref<T> CloneAs() const {
        auto clone = New<T>();
        clone->Items = Items.Clone();
        return clone;
    }

private:
    /// Finds the value of the best key that passes `fits`. `better` says which of two keys is better. Sets `value` to
    /// the default value and returns false if no key passes. Checks all entries, because the server may send the keys
    /// in any order.
    template <class Fits, class Better>
    bool TryGet(TValue& value, Fits fits, Better better) const {
        const TKey* best = nullptr;
        value = {};
        for (const auto& item : Items) {
            if (!fits(item.Key) || (best && !better(item.Key, *best))) continue;
            best = &item.Key;
            value = item.Value;
        }
        return best;
    }
};

VANTREL_TEMPLATE_TYPE((class TKey, class TValue), Scale, (TKey, TValue), Object,
    "Assets.Core.Model.Gameplay.Quests.Scale",
    FIELD(Items, "s"))

using PointsScale = Scale<int64_t, double>;

/// Returns true if the scale has no entries or is null.
template <class TKey, class TValue>
bool IsNullOrEmpty(const Ref<const Scale<TKey, TValue>>& scale) {
    return !scale || scale->IsEmpty();
}

}
