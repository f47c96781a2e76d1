#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/Register.h"

namespace vantrel {

/// Values by thresholds: what a number of points or a place in a rating is worth. Keys are unique.
template <class TKey, class TValue>
class Scale : public Object {
    VANTREL_OBJECT(Scale)
    Dictionary<TKey, TValue> Items = Dictionary<TKey, TValue>::New();

    /// Gives itself; a key that is there already throws.
    Scale& Add(TKey key, TValue value) {
        Items.Add(key, std::move(value));
        return *this;
    }

    /// The value of the greatest key up to this one.
    bool TryGetPrev(TKey key, TValue& value) const {
        return TryGet(value, [key](TKey item) { return item <= key; }, [](TKey a, TKey b) { return a > b; });
    }
    /// The value of the smallest key from this one on.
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
    /// By ascending keys.
    List<TValue> Values() const {
        return Items.OrderBy([](const auto& item) { return item.Key; }).Select([](const auto& item) {
            return item.Value;
        });
    }

    bool IsEmpty() const { return Items.IsNullOrEmpty(); }

protected:
    /// The same values in a scale of its own.
    template <class T>
    Ref<T> CloneAs() const {
        auto clone = New<T>();
        clone->Items = Items.Clone();
        return clone;
    }

private:
    /// The server may send the keys in any order.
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

/// An absent scale is empty too.
template <class TKey, class TValue>
bool IsNullOrEmpty(const Ref<const Scale<TKey, TValue>>& scale) {
    return !scale || scale->IsEmpty();
}

}
