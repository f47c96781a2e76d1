#include "base/Sort.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace vantrel {

namespace {

/// Sorts pointers to the elements. The elements themselves are only moved at the end, by SortItems().
class PlaceSorter {
public:
    PlaceSorter(bool (*isBefore)(void*, const void*, const void*), void* comparer)
        : _isBefore(isBefore), _comparer(comparer) {}

    void Sort(const void** places, const void** scratch, size_t count) const {
        if (count <= ShortRun) return Insert(places, count);
        const size_t half = count / 2;
        Sort(places, scratch, half);
        Sort(places + half, scratch, count - half);
        // Nothing is left to do if the second half already follows the first. This is common, because many lists are
        // sorted repeatedly.
        if (!IsBefore(places[half], places[half - 1])) return;

        std::copy_n(places, half, scratch);
        const void** to = places;
        size_t left = 0, right = half;
        while (left < half && right < count)
            *to++ = IsBefore(places[right], scratch[left]) ? places[right++] : scratch[left++];
        std::copy(scratch + left, scratch + half, to);
    }

private:
    static constexpr size_t ShortRun = 8;

    bool IsBefore(const void* a, const void* b) const { return _isBefore(_comparer, a, b); }
    void Insert(const void** places, size_t count) const {
        for (size_t i = 1; i < count; ++i) {
            const void* place = places[i];
            size_t to = i;
            for (; to > 0 && IsBefore(place, places[to - 1]); --to) places[to] = places[to - 1];
            places[to] = place;
        }
    }

    bool (*_isBefore)(void*, const void*, const void*);
    void* _comparer;
};

void MoveItems(const ElementTraits& traits, void* to, void* from, size_t count) {
    if (traits.move)
        traits.move(to, from, count);
    else
        std::memcpy(to, from, traits.size * count);
}

}

/// First sorts only the addresses of the elements, because these are cheaper to move. Then brings the elements into
/// this order.
void SortItems(void* items, size_t count, const ElementTraits& traits,
               bool (*isBefore)(void* comparer, const void* a, const void* b), void* comparer) {
    if (count < 2) return;
    auto* const first = static_cast<std::byte*>(items);
    std::vector<const void*> places(count + count / 2);  // the sorter uses the last third as working space
    for (size_t i = 0; i < count; ++i) places[i] = first + i * traits.size;
    PlaceSorter(isBefore, comparer).Sort(places.data(), places.data() + count, count);
    if (std::is_sorted(places.data(), places.data() + count)) return;  // the elements were already in order

    const std::unique_ptr<std::byte[]> sorted(new std::byte[traits.size * count]);
    for (size_t i = 0; i < count; ++i)
        MoveItems(traits, sorted.get() + i * traits.size, const_cast<void*>(places[i]), 1);
    MoveItems(traits, items, sorted.get(), count);
}

}
