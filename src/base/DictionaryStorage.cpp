#include "base/DictionaryStorage.h"

#include <algorithm>
#include <bit>

namespace vantrel {

void DictionaryStorage::Link(uint32_t hash, int32_t index) noexcept {
    uint32_t slot = hash >> _shift;
    while (_slots[slot] != Unused) slot = (slot + 1) & _mask;
    _slots[slot] = index;
    ++_taken;
}

/// Removes the gaps that removed entries have left, and creates a new hash table that has room for `entries` entries.
void DictionaryStorage::Rebuild(int32_t entries) {
    const bool hasGaps = _live < _entries->Count();
    if (hasGaps) {
        // Copy the remaining entries to a new list. Don't move them, because the body of a loop may still use an entry
        // of the old list.
        auto* kept = new ListStorage(_entries->Traits());
        try {
            kept->Reserve(entries);
            const auto& traits = _entries->Traits();
            for (int32_t i = 0; i < _entries->Count(); ++i) {
                const bool isRemoved = !HashAt(Entry(i));  // only removed entries have the hash 0
                if (isRemoved) continue;
                auto* place = kept->MakeRoom(kept->Count(), 1);
                if (traits.copy)
                    traits.copy(place, Entry(i), 1);
                else
                    std::memcpy(place, Entry(i), traits.size);
            }
            _entries->Exchange(*kept);
        } catch (...) {
            kept->Release();
            throw;
        }
        kept->Release();
    }
    // Create the hash table. Its size is a power of two. At most three quarters of the slots are used, because a search
    // becomes slow in a full table.
    const auto size = std::bit_ceil(static_cast<uint32_t>(std::max(entries, 6)) * 4u / 3u + 1u);
    _slots = std::make_unique_for_overwrite<int32_t[]>(size);
    std::fill_n(_slots.get(), size, Unused);
    _mask = size - 1;
    _shift = 32 - std::countr_zero(size);  // the highest bits of a hash select the slot
    _taken = 0;
    for (int32_t i = 0; i < _entries->Count(); ++i) Link(HashAt(Entry(i)), i);
}

std::byte* DictionaryStorage::Append(uint32_t hash) {
    // A search becomes slow if more than three quarters of the slots are taken. Removed entries still take their slots.
    const bool needsNewTable = _slots && static_cast<uint32_t>(_taken + 1) * 4 > (_mask + 1) * 3;
    // The first few entries are searched one by one, without a hash table.
    const bool needsFirstTable = !_slots && _entries->Count() == Few;
    if (needsNewTable || needsFirstTable) Rebuild(2 * _live + 1);  // room for twice as many entries
    const int32_t index = _entries->Count();
    auto* entry = static_cast<std::byte*>(_entries->MakeRoom(index, 1));
    if (_slots) Link(hash, index);
    ++_live;
    return entry;
}

int32_t DictionaryStorage::Unlink(const std::byte* entry) {
    const auto index = static_cast<int32_t>((entry - _entries->Items()) / _entries->Traits().size);
    _entries->Touch();  // makes a running loop over the entries throw at its next step
    --_live;
    if (!_slots) return index;  // there is no hash table yet
    // Find the slot of the entry. The search begins at the slot that the hash selects. If this slot was taken when the
    // entry was added, Link() has used the next free one.
    uint32_t slot = HashAt(Entry(index)) >> _shift;
    while (_slots[slot] != index) slot = (slot + 1) & _mask;
    _slots[slot] = Removed;  // not `Unused`, because a search for another entry would stop there
    return index;
}

void DictionaryStorage::Clear() {
    _slots.reset();
    _live = _taken = 0;
    _entries->Clear();
}

/// Returns a copy with the same entries. The caller owns it. The hash table isn't copied, but built again, which also
/// removes the gaps that removed entries have left.
DictionaryStorage* DictionaryStorage::Clone() const {
    auto* clone = new DictionaryStorage(_entries->Traits());
    try {
        auto* entries = _entries->Clone();
        clone->_entries->Release();
        clone->_entries = entries;
        clone->_live = _live;
        if (_slots) clone->Rebuild(_live);
    } catch (...) {
        clone->Release();
        throw;
    }
    return clone;
}

}
