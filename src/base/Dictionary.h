#pragma once

#include <initializer_list>
#include <iterator>
#include <utility>

#include "base/DictionaryStorage.h"
#include "base/Equality.h"
#include "base/List.h"

namespace vantrel {

template <class K, class V>
struct KeyValuePair {
    K Key;
    V Value;
};

/// Walks a dictionary in insertion order, under the rules of `ListIterator`.
template <class Entry, class Item>
class EntryIterator {
public:
    using iterator_concept = std::forward_iterator_tag;
    using iterator_category = std::forward_iterator_tag;
    using value_type = std::remove_const_t<Item>;
    using difference_type = std::ptrdiff_t;
    using pointer = Item*;
    using reference = Item&;

    EntryIterator() noexcept = default;
    EntryIterator(ListIterator<Entry> entry, Entry* end) noexcept : _entry(std::move(entry)), _end(end) { Skip(); }

    Item& operator*() const noexcept { return _entry->Seen(); }
    Item* operator->() const noexcept { return &_entry->Seen(); }
    EntryIterator& operator++() {
        ++_entry;
        Skip();
        return *this;
    }
    EntryIterator operator++(int) {
        auto before = *this;
        ++*this;
        return before;
    }
    friend bool operator==(const EntryIterator& a, const EntryIterator& b) noexcept { return a._entry == b._entry; }

private:
    void Skip() {
        while (_entry.Place() != _end && !_entry->Hash) ++_entry;
    }

    ListIterator<Entry> _entry;
    Entry* _end = nullptr;
};

/// Keyed values in insertion order. A handle like `List`: copies share, absent differs from empty, access is checked.
template <class K, class V>
class Dictionary : public Sequence<Dictionary<K, V>, KeyValuePair<K, V>> {
public:
    using Pair = KeyValuePair<K, V>;
    using value_type = Pair;
    static constexpr bool IsPlainMemory = true;

    struct Entry {
        static constexpr bool IsPlainMemory = vantrel::IsPlainMemory<K> && vantrel::IsPlainMemory<V>;
        uint32_t Hash;
        Pair Item;
        Pair& Seen() noexcept { return Item; }
        const Pair& Seen() const noexcept { return Item; }
    };

    constexpr Dictionary() noexcept = default;
    constexpr Dictionary(std::nullptr_t) noexcept {}
    Dictionary(std::initializer_list<Pair> items) : Dictionary(New()) {
        for (const auto& item : items) Add(item.Key, item.Value);
    }
    Dictionary(const Dictionary& other) noexcept : _storage(other._storage) {
        if (_storage) _storage->AddRef();
    }
    Dictionary(Dictionary&& other) noexcept : _storage(std::exchange(other._storage, nullptr)) {}
    ~Dictionary() {
        if (_storage) _storage->Release();
    }
    Dictionary& operator=(Dictionary other) noexcept {
        std::swap(_storage, other._storage);
        return *this;
    }

    static Dictionary New() {
        static_assert(alignof(Entry) <= 8);
        Dictionary dictionary;
        dictionary._storage = new DictionaryStorage(TraitsOf<Entry>);
        return dictionary;
    }

    bool IsNull() const noexcept { return !_storage; }
    explicit operator bool() const noexcept { return _storage; }
    int32_t Count() const { return Storage().Count(); }
    using Sequence<Dictionary, Pair>::Count;

    /// The value, good until the dictionary changes; null when the key is missing.
    V* Find(const K& key) {
        auto* entry = Lookup(key);
        return entry ? &entry->Item.Value : nullptr;
    }
    const V* Find(const K& key) const { return const_cast<Dictionary*>(this)->Find(key); }
    bool ContainsKey(const K& key) const { return Lookup(key); }
    /// A missing key throws `KeyNotFoundException`; `Set` is the way to write one.
    V& operator[](const K& key) { return Known(key)->Item.Value; }
    const V& operator[](const K& key) const { return Known(key)->Item.Value; }
    V GetValueOrDefault(const K& key, V missing = V()) const {
        auto* entry = Lookup(key);
        return entry ? entry->Item.Value : std::move(missing);
    }
    bool TryGetValue(const K& key, V& value) const {
        auto* entry = Lookup(key);
        if (entry) value = entry->Item.Value;
        return entry;
    }

    /// A key that is there already throws.
    void Add(K key, V value) {
        if (!TryAdd(std::move(key), std::move(value))) ThrowDuplicateKey();
    }
    bool TryAdd(K key, V value) {
        const auto hash = DictionaryStorage::Spread(HashOf(key));
        if (Lookup(key, hash)) return false;
        new (Storage().Append(hash)) Entry{hash, {std::move(key), std::move(value)}};
        return true;
    }
    /// Adds the key with a default value and gives its place; null when the key is there already.
    V* AddDefault(K key) {
        const auto hash = DictionaryStorage::Spread(HashOf(key));
        if (Lookup(key, hash)) return nullptr;
        auto* entry = new (Storage().Append(hash)) Entry{hash, {std::move(key), V()}};
        return &entry->Item.Value;
    }
    /// Adds or replaces; a replaced value keeps its place in the order.
    void Set(K key, V value) {
        if (auto* entry = Lookup(key))
            entry->Item.Value = std::move(value);
        else
            TryAdd(std::move(key), std::move(value));
    }
    /// The value of the key, added with its default when missing.
    V& GetOrAdd(const K& key) {
        if (auto* entry = Lookup(key)) return entry->Item.Value;
        TryAdd(key, V());
        return Lookup(key)->Item.Value;
    }
    bool Remove(const K& key) {
        auto* entry = Lookup(key);
        if (!entry) return false;
        const int32_t index = Storage().Unlink(reinterpret_cast<std::byte*>(entry));
        [[maybe_unused]] const Entry removed =
            std::exchange(*reinterpret_cast<Entry*>(Storage().Entry(index)), Entry{});
        return true;
    }
    void Clear() { Storage().Clear(); }

    auto begin() { return Begin<Entry, Pair>(); }
    auto end() { return End<Entry, Pair>(); }
    auto begin() const { return Begin<const Entry, const Pair>(); }
    auto end() const { return End<const Entry, const Pair>(); }

    List<K> Keys() const {
        auto keys = List<K>::New(Count());
        for (const auto& item : *this) keys.Add(item.Key);
        return keys;
    }
    List<V> Values() const {
        auto values = List<V>::New(Count());
        for (const auto& item : *this) values.Add(item.Value);
        return values;
    }

    /// A dictionary of its own with the same entries; absent stays absent.
    Dictionary Clone() const {
        Dictionary clone;
        if (_storage) clone._storage = _storage->Clone();
        return clone;
    }

    friend bool operator==(const Dictionary& a, const Dictionary& b) noexcept { return a._storage == b._storage; }
    friend bool operator==(const Dictionary& a, std::nullptr_t) noexcept { return !a._storage; }

private:
    DictionaryStorage& Storage() const {
        if (!_storage) ThrowNullReference();
        return *_storage;
    }
    Entry* Lookup(const K& key, uint32_t hash) const {
        return reinterpret_cast<Entry*>(Storage().Find(hash, [&](const std::byte* entry) {
            return AreEqual(reinterpret_cast<const Entry*>(entry)->Item.Key, key);
        }));
    }
    Entry* Lookup(const K& key) const { return Lookup(key, DictionaryStorage::Spread(HashOf(key))); }
    Entry* Known(const K& key) const {
        auto* entry = Lookup(key);
        if (!entry) ThrowKeyNotFound();
        return entry;
    }
    template <class E, class I>
    EntryIterator<E, I> Begin() const {
        auto& entries = Storage().Entries();
        auto* first = reinterpret_cast<E*>(entries.Items());
        return {{entries.Block(), first}, first + entries.Count()};
    }
    template <class E, class I>
    EntryIterator<E, I> End() const {
        auto& entries = Storage().Entries();
        auto* end = reinterpret_cast<E*>(entries.Items()) + entries.Count();
        return {{nullptr, end}, end};
    }

    DictionaryStorage* _storage = nullptr;
};

}
