#pragma once

#include <concepts>

#include "base/Dictionary.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// What a `CachedList` holds: records that tell their key, which stays the same as long as they are in one.
template <class T, class TKey>
concept ICacheEntity = requires(const T& item) {
    { item.Key() } -> std::convertible_to<TKey>;
};

/// A list of records, each findable by its key, which no other record of the list has. A handle like `List`. It is
/// changed only by its own methods, and travels as a plain list.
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

    /// The record with this key, or an absent one.
    Item Get(const TKey& key) const { return _cache.GetValueOrDefault(key); }
    const Item& operator[](int32_t index) const { return _values[index]; }
    int32_t IndexOf(const TKey& key) const {
        const auto item = Get(key);
        return item ? _values.IndexOf(item) : -1;
    }
    int32_t IndexOf(const Item& item) const { return _values.IndexOf(item); }
    /// Whether a record with its key is here.
    bool Contains(const Item& item) const { return _cache.ContainsKey(KeyOf(item)); }
    auto begin() const { return _values.begin(); }
    auto end() const { return _values.end(); }

    /// A key that is there already throws.
    void Add(const Item& item) { Insert(Count(), item); }
    void Insert(int32_t index, const Item& item) {
        if (index < 0 || index > Count()) ThrowIndexOutOfRange();
        _cache.Add(KeyOf(item), item);
        _values.Insert(index, item);
    }
    /// Stops at the first that fails; those before it stay.
    template <class Items>
    void AddRange(const Items& items) {
        for (const Item& item : items) Add(item);
    }
    /// Puts a record in the place of another one with the same key; a different key throws.
    void Set(int32_t index, const Item& item) {
        const auto key = KeyOf(item);
        if (KeyOf(_values[index]) != key) ThrowKeyNotFound();
        _values[index] = item;
        _cache.Set(key, item);
    }
    /// Removes the record that has the item's key. When there is none it throws.
    void Remove(const Item& item) { RemoveAt(_values.IndexOf(Item(_cache[KeyOf(item)]))); }
    void RemoveAt(int32_t index) {
        _cache.Remove(KeyOf(_values[index]));
        _values.RemoveAt(index);
    }
    /// Asks from the last record to the first; gives how many went.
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

    /// The same list, not equal records.
    friend bool operator==(const CachedList& a, const CachedList& b) noexcept { return a._values == b._values; }
    friend bool operator==(const CachedList& a, std::nullptr_t) noexcept { return a.IsNull(); }

private:
    friend struct TypeFor<CachedList>;

    static TKey KeyOf(const Item& item) {
        static_assert(ICacheEntity<TValue, TKey>);
        return item->Key();
    }

    List<Item> _values;  // first, so that it can be filled and walked like any list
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
                table._cache = nullptr;  // a copy still shares that of its original
                if (!table) return;
                table._cache = Dictionary<TKey, Ref<TValue>>::New();
                for (const auto& item : std::as_const(table._values)) table._cache.Add(Table::KeyOf(item), item);
            },
    };
    static constexpr const TypeInfo* Info = &Description;
};

}
