#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/Register.h"

namespace vantrel {

/// A table that maps numbers to values, for example points to prizes. For a number between two entries, TryGetPrev()
/// finds the lower entry, and TryGetNext() the higher one. For example, if there are prizes for 100 and 500 points,
/// TryGetPrev(300) finds those for 100 points.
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
    /// Returns a copy as an object of the derived class `T`. Entries can be added to the copy without changing the
    /// original. Both share the values if these are references.
    template <class T>
    Ref<T> CloneAs() const {
        auto clone = New<T>();
        clone->Items = Items.Clone();
        return clone;
    }

private:
    /// Chooses a key and sets `value` to its value. `fits` says which keys are allowed, and `better` says which of two
    /// allowed keys to choose. If no key is allowed, returns false and sets `value` to its default. The server may send
    /// the keys in any order, so this function checks all of them.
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
    FIELD(Items, "s"))

using PointsScale = Scale<int64_t, double>;

/// Returns true if the scale has no entries or is null.
template <class TKey, class TValue>
bool IsNullOrEmpty(const Ref<const Scale<TKey, TValue>>& scale) {
    return !scale || scale->IsEmpty();
}

}
