#pragma once

#include <concepts>

#include "base/Dictionary.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// The requirement for records in a `CachedList`. Key() must not change while the record is in the list.
template <class T, class TKey>
concept ICacheEntity = requires(const T& item) {
    { item.Key() } -> std::convertible_to<TKey>;
};

/// A list of records that can also be found by a key. Each key is unique. Like a `List`, it is a handle: copies share
/// their content, and it may be null. In JSON it looks like a normal list.
template <class TValue, class TKey>
class CachedList : public Sequence<CachedList<TValue, TKey>, Ref<TValue>> {
    using Item = Ref<TValue>;

public:
    using value_type = Item;
    static constexpr bool IsPlainMemory = true;

    constexpr CachedList() noexcept = default;
    constexpr CachedList(std::nullptr_t) noexcept {}
    CachedList(std::initializer_list<Item> items) : CachedList(New()) { AddRange(items); }
    static CachedList New() {
        CachedList list;
        list._values = List<Item>::New();
        list._cache = Dictionary<TKey, Item>::New();
        return list;
    }

    bool IsNull() const noexcept { return _values.IsNull(); }
    explicit operator bool() const noexcept { return !IsNull(); }
    int32_t Count() const { return _values.Count(); }
    using Sequence<CachedList, Item>::Count;

    /// Returns the record with this key, or null.
    Item Get(const TKey& key) const { return _cache.GetValueOrDefault(key); }
    const Item& operator[](int32_t index) const { return _values[index]; }
    int32_t IndexOf(const TKey& key) const {
        const auto item = Get(key);
        return item ? _values.IndexOf(item) : -1;
    }
    int32_t IndexOf(const Item& item) const { return _values.IndexOf(item); }
    /// Returns true if the list contains a record with the key of `item`.
    bool Contains(const Item& item) const { return _cache.ContainsKey(KeyOf(item)); }
    auto begin() const { return _values.begin(); }
    auto end() const { return _values.end(); }

    /// Adds a record. Throws if the list already contains a record with the same key.
    void Add(const Item& item) { Insert(Count(), item); }
    void Insert(int32_t index, const Item& item) {
        if (index < 0 || index > Count()) ThrowIndexOutOfRange();
        _cache.Add(KeyOf(item), item);
        _values.Insert(index, item);
    }
    /// Adds the records one by one. Throws if one can't be added. The records before it then stay in the list.
    template <class Items>
    void AddRange(const Items& items) {
        for (const Item& item : items) Add(item);
    }
    /// Replaces a record by another one with the same key. Throws if the keys differ.
    void Set(int32_t index, const Item& item) {
        const auto key = KeyOf(item);
        if (KeyOf(_values[index]) != key) ThrowKeyNotFound();
        _values[index] = item;
        _cache.Set(key, item);
    }
    /// Removes the record with the key of `item`. Throws if there is none.
    void Remove(const Item& item) { RemoveAt(_values.IndexOf(Item(_cache[KeyOf(item)]))); }
    void RemoveAt(int32_t index) {
        _cache.Remove(KeyOf(_values[index]));
        _values.RemoveAt(index);
    }
    /// Removes all records for which `test` returns true, and returns their number. Goes from the last record to the
    /// first, because a removal changes the indexes of all later records.
    template <class Test>
    int32_t RemoveAll(Test test) {
        int32_t removed = 0;
        for (int32_t i = Count() - 1; i >= 0; --i) {
            if (!std::invoke(test, std::as_const(_values)[i])) continue;
            RemoveAt(i);
            ++removed;
        }
        return removed;
    }
    void Clear() {
        _cache.Clear();
        _values.Clear();
    }

    /// Returns true if `a` and `b` are handles of the same list. Doesn't compare the records.
    friend bool operator==(const CachedList& a, const CachedList& b) noexcept { return a._values == b._values; }
    friend bool operator==(const CachedList& a, std::nullptr_t) noexcept { return a.IsNull(); }

private:
    friend struct TypeFor<CachedList>;

    static TKey KeyOf(const Item& item) {
        static_assert(ICacheEntity<TValue, TKey>);
        return item->Key();
    }

    List<Item> _values;  // the first member, so that code for lists can also use a CachedList
    Dictionary<TKey, Item> _cache;
};

template <class TValue, class TKey>
struct TypeFor<CachedList<TValue, TKey>> {
    using Table = CachedList<TValue, TKey>;
    static constexpr TypeInfo Description = {
        .name = "CachedList",
        .kind = TypeKind::List,
        .element = TypeOf<Ref<TValue>>,
        .traits = &TraitsOf<Table>,
        .reset = [](void* at) { *static_cast<Table*>(at) = Table::New(); },
        .filled =
            [](void* at) {
                auto& table = *static_cast<Table*>(at);
                table._cache = nullptr;  // a copied list still shares the cache of the original
                if (!table) return;
                table._cache = Dictionary<TKey, Ref<TValue>>::New();
                for (const auto& item : std::as_const(table._values)) table._cache.Add(Table::KeyOf(item), item);
            },
    };
    static constexpr const TypeInfo* Info = &Description;
};

}
