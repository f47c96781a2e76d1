#pragma once

#include <memory>

#include "base/ListStorage.h"

namespace vantrel {

/// The entries of a `Dictionary` or `HashSet`, in the order in which they were added, and a hash table to find them. If
/// a `Dictionary` is copied, both copies share this object. Each entry begins with the hash of its key. A removed entry
/// leaves a gap in the list: its memory stays, and its hash is 0.
class DictionaryStorage {
public:
    explicit DictionaryStorage(const ElementTraits& entry) : _entries(new ListStorage(entry)) {}
    DictionaryStorage(const DictionaryStorage&) = delete;

    void AddRef() const noexcept { _refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept {
        if (_refs.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

    /// Mixes the bits of a hash code, because the highest bits select the slot in the hash table. The result is never
    /// 0, because 0 marks removed entries.
    static uint32_t Spread(size_t hash) noexcept {
        return static_cast<uint32_t>((hash * 0x9E3779B97F4A7C15u) >> 32) | 1u;
    }

    int32_t Count() const noexcept { return _live; }
    ListStorage& Entries() const noexcept { return *_entries; }

    /// Returns the entry with this hash for which `same(entry)` is true, or null if there is none.
    template <class Same>
    std::byte* Find(uint32_t hash, Same same) const {
        if (!_slots) {
            for (int32_t index = 0; index < _entries->Count(); ++index) {
                auto* entry = Entry(index);
                if (HashAt(entry) == hash && same(entry)) return entry;
            }
            return nullptr;
        }
        for (uint32_t slot = hash >> _shift;; slot = (slot + 1) & _mask) {
            const int32_t index = _slots[slot];
            if (index == Unused) return nullptr;
            if (index == Removed) continue;
            auto* entry = Entry(index);
            if (HashAt(entry) == hash && same(entry)) return entry;
        }
    }
    /// Adds an entry at the end and returns its uninitialised memory. The caller must at once create the entry there,
    /// beginning with the hash. If its constructor threw, the dictionary would contain an invalid entry.
    std::byte* Append(uint32_t hash);
    /// Removes the entry from the hash table, but not from Entries(). Returns its index there. Only the caller knows
    /// the types of the key and the value, so it must replace them by empty ones and set the hash to 0.
    int32_t Unlink(const std::byte* entry);
    void Clear();
    DictionaryStorage* Clone() const;

    std::byte* Entry(int32_t index) const noexcept {
        return _entries->Items() + size_t{_entries->Traits().size} * static_cast<size_t>(index);
    }
    static uint32_t HashAt(const std::byte* entry) noexcept { return *reinterpret_cast<const uint32_t*>(entry); }

private:
    static constexpr int32_t Unused = -1;
    static constexpr int32_t Removed = -2;
    static constexpr int32_t Few = 8;  // a search through so many entries needs no hash table

    ~DictionaryStorage() { _entries->Release(); }
    void Rebuild(int32_t entries);
    void Link(uint32_t hash, int32_t index) noexcept;

    mutable std::atomic<int32_t> _refs{1};
    ListStorage* _entries;
    std::unique_ptr<int32_t[]> _slots;  // null while there are only few entries, which are searched one by one
    uint32_t _mask = 0;
    int _shift = 0;
    int32_t _live = 0;
    int32_t _taken = 0;  // slots that aren't `Unused`
};

}
