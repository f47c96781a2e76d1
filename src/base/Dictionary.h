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

/// Iterates over a dictionary in the order in which its entries were added. If the loop adds or removes an entry, its
/// next step throws.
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

/// Stores values by their keys, in the order in which they were added. Like a `List`, it is a handle: if you copy a
/// dictionary, both variables refer to the same entries. Use Clone() to copy the entries. `Dictionary<K, V>()` is null,
/// and `New()` creates an empty dictionary. Using a null dictionary throws.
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

    /// Returns a pointer to the value of the key, or null if the key is missing. The pointer is valid until the
    /// dictionary changes.
    V* Find(const K& key) {
        auto* entry = Lookup(key);
        return entry ? &entry->Item.Value : nullptr;
    }
    const V* Find(const K& key) const { return const_cast<Dictionary*>(this)->Find(key); }
    bool ContainsKey(const K& key) const { return Lookup(key); }
    /// Returns the value of the key. Throws `KeyNotFoundException` if the key is missing, so use Set() to add a value.
    V& operator[](const K& key) { return LookupOrThrow(key)->Item.Value; }
    const V& operator[](const K& key) const { return LookupOrThrow(key)->Item.Value; }
    V GetValueOrDefault(const K& key, V missing = V()) const {
        auto* entry = Lookup(key);
        return entry ? entry->Item.Value : std::move(missing);
    }
    bool TryGetValue(const K& key, V& value) const {
        auto* entry = Lookup(key);
        if (entry) value = entry->Item.Value;
        return entry;
    }

    /// Throws if the key exists.
    void Add(K key, V value) {
        if (!TryAdd(std::move(key), std::move(value))) ThrowDuplicateKey();
    }
    bool TryAdd(K key, V value) {
        const auto hash = DictionaryStorage::Spread(HashOf(key));
        if (Lookup(key, hash)) return false;
        new (Storage().Append(hash)) Entry{hash, {std::move(key), std::move(value)}};
        return true;
    }
    /// Adds the key with a default value and returns the value. Returns null if the key exists.
    V* AddDefault(K key) {
        const auto hash = DictionaryStorage::Spread(HashOf(key));
        if (Lookup(key, hash)) return nullptr;
        auto* entry = new (Storage().Append(hash)) Entry{hash, {std::move(key), V()}};
        return &entry->Item.Value;
    }
    /// Adds or replaces a value. A replaced value keeps its position.
    void Set(K key, V value) {
        if (auto* entry = Lookup(key))
            entry->Item.Value = std::move(value);
        else
            TryAdd(std::move(key), std::move(value));
    }
    /// Returns the value of the key. If the key is missing, it is added with a default value.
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

    /// Returns a new dictionary with the same entries. Null stays null.
    Dictionary Clone() const {
        Dictionary clone;
        if (_storage) clone._storage = _storage->Clone();
        return clone;
    }

    friend bool operator==(const Dictionary& a, const Dictionary& b) noexcept { return a._storage == b._storage; }
    friend bool operator==(const Dictionary& a, std::nullptr_t) noexcept { return !a._storage; }

private:
    /// Throws if the dictionary is null.
    DictionaryStorage& Storage() const {
        if (!_storage) ThrowNullReference();
        return *_storage;
    }
    /// Returns the entry of the key, or null if the key is missing.
    Entry* Lookup(const K& key, uint32_t hash) const {
        return reinterpret_cast<Entry*>(Storage().Find(hash, [&](const std::byte* entry) {
            return AreEqual(reinterpret_cast<const Entry*>(entry)->Item.Key, key);
        }));
    }
    Entry* Lookup(const K& key) const { return Lookup(key, DictionaryStorage::Spread(HashOf(key))); }
    /// Like Lookup(), but throws if the key is missing.
    Entry* LookupOrThrow(const K& key) const {
        auto* entry = Lookup(key);
        if (!entry) ThrowKeyNotFound();
        return entry;
    }
    template <class E, class I>
    EntryIterator<E, I> Begin() const {
        auto& entries = Storage().Entries();
        auto* first = reinterpret_cast<E*>(entries.Items());
        // If the loop changes the dictionary, the entries are copied to a new block of memory. The body of the loop may
        // still use its current entry, so this iterator keeps the old block alive. The iterator from End() is only
        // compared, so it needs no block.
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
