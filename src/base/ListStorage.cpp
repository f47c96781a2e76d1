#include "base/ListStorage.h"

#include <algorithm>

#include "base/Exception.h"

namespace vantrel {

namespace {

ListBlock* NewBlock(const ElementTraits& traits, int32_t capacity) {
    const size_t size = sizeof(ListBlock) + size_t{traits.size} * static_cast<size_t>(capacity);
    auto* block = new (::operator new(size)) ListBlock();
    block->capacity = capacity;
    block->traits = &traits;
    return block;
}

void CopyItems(const ElementTraits& traits, std::byte* to, const std::byte* from, int32_t count) {
    if (count == 0) return;
    if (traits.copy)
        traits.copy(to, from, static_cast<size_t>(count));
    else
        std::memcpy(to, from, size_t{traits.size} * static_cast<size_t>(count));
}

void MoveItems(const ElementTraits& traits, std::byte* to, std::byte* from, int32_t count) {
    if (count == 0 || to == from) return;
    if (traits.move)
        traits.move(to, from, static_cast<size_t>(count));
    else
        std::memmove(to, from, size_t{traits.size} * static_cast<size_t>(count));
}

}

void ListBlock::Free() noexcept {
    if (traits->destroy && count) traits->destroy(Items(), static_cast<size_t>(count));
    this->~ListBlock();
    ::operator delete(this);
}

/// A list must not change while a loop runs over it. So if a loop uses the old block, marks this block as outdated, and
/// the loop throws at its next step. Until then, the loop needs its elements, so they are copied instead of moved.
void ListStorage::MoveTo(int32_t capacity) {
    auto* block = NewBlock(*_traits, capacity);
    if (_block) {
        const bool isUnusedByLoops = _block->refs.load(std::memory_order_acquire) == 1;
        if (isUnusedByLoops) {
            MoveItems(*_traits, block->Items(), _block->Items(), _block->count);
            block->count = std::exchange(_block->count, 0);
        } else {
            try {
                CopyItems(*_traits, block->Items(), _block->Items(), _block->count);
            } catch (...) {
                block->Release();
                throw;
            }
            block->count = _block->count;
            _block->outdated.store(true, std::memory_order_release);
        }
        _block->Release();
    }
    _block = block;
}

void ListStorage::Touch() {
    if (_block && _block->refs.load(std::memory_order_acquire) != 1) MoveTo(_block->capacity);
}

void ListStorage::Reserve(int32_t capacity) {
    if (capacity > Capacity()) MoveTo(capacity);
}

void* ListStorage::MakeRoom(int32_t index, int32_t count) {
    const int32_t oldCount = Count();
    if (index < 0 || index > oldCount || count < 0) ThrowIndexOutOfRange();
    if (count > INT32_MAX - oldCount) throw ArgumentOutOfRangeException("count");
    const int32_t needed = oldCount + count;
    const int32_t capacity = Capacity();
    if (needed > capacity) {
        // Double the capacity. Otherwise each new element would move all others.
        constexpr int32_t LeastCapacity = 4;
        const int32_t doubled = capacity > INT32_MAX / 2 ? INT32_MAX : capacity * 2;
        MoveTo(std::max({needed, doubled, LeastCapacity}));
    } else {
        Touch();  // makes a running loop over the list throw at its next step, as MoveTo() also does
    }
    if (!_block) return nullptr;  // the list is empty, and `count` is 0
    auto* place = _block->Items() + size_t{_traits->size} * static_cast<size_t>(index);
    MoveItems(*_traits, place + size_t{_traits->size} * static_cast<size_t>(count), place, oldCount - index);
    _block->count = needed;
    return place;
}

void* ListStorage::AddDefault() {
    auto* place = MakeRoom(Count(), 1);
    if (_traits->construct)
        _traits->construct(place, 1);
    else
        std::memset(place, 0, _traits->size);
    return place;
}

/// Removes `count` elements from `index` on. The elements behind them move forward.
void ListStorage::RemoveRange(int32_t index, int32_t count) {
    const int32_t oldCount = Count();
    if (index < 0 || count < 0 || index > oldCount - count) ThrowIndexOutOfRange();
    if (count == 0) return;
    Touch();  // makes a running loop over the list throw at its next step
    const size_t size = _traits->size;
    auto* place = _block->Items() + size * static_cast<size_t>(index);
    // Destructors of the removed elements may use this list. So take the elements out first, and destroy them last.
    const size_t bytes = size * static_cast<size_t>(count);
    if (_traits->destroy) {
        auto* removed = NewBlock(*_traits, count);
        MoveItems(*_traits, removed->Items(), place, count);
        removed->count = count;
        MoveItems(*_traits, place, place + bytes, oldCount - index - count);
        _block->count = oldCount - count;
        removed->Release();
    } else {
        MoveItems(*_traits, place, place + bytes, oldCount - index - count);
        _block->count = oldCount - count;
    }
}

void ListStorage::Exchange(ListStorage& other) {
    Touch();
    other.Touch();
    std::swap(_block, other._block);
}

/// Returns a copy with the same elements. The caller owns it.
ListStorage* ListStorage::Clone() const {
    auto* clone = new ListStorage(*_traits);
    if (const int32_t count = Count()) {
        try {
            clone->Reserve(count);
            CopyItems(*_traits, clone->_block->Items(), _block->Items(), count);
            clone->_block->count = count;
        } catch (...) {
            clone->Release();
            throw;
        }
    }
    return clone;
}

}
