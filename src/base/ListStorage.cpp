#include "base/ListStorage.h"

#include <algorithm>

#include "base/Exception.h"

namespace vantrel {

namespace {

size_t BlockSize(const ElementTraits& traits, int32_t capacity) {
    return sizeof(ListBlock) + size_t{traits.size} * static_cast<size_t>(capacity);
}

ListBlock* NewBlock(const ElementTraits& traits, int32_t capacity) {
    auto* block = new (AllocateBlock(BlockSize(traits, capacity))) ListBlock();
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
    const auto size = BlockSize(*traits, capacity);
    this->~ListBlock();
    FreeBlock(this, size);
}

void ListStorage::MoveTo(int32_t capacity) {
    auto* block = NewBlock(*_traits, capacity);
    if (_block) {
        if (_block->refs.load(std::memory_order_acquire) == 1) {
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
    const int32_t had = Count();
    if (index < 0 || index > had || count < 0) ThrowIndexOutOfRange();
    if (count > INT32_MAX - had) throw ArgumentOutOfRangeException("count");
    const int32_t needed = had + count;
    const int32_t capacity = Capacity();
    if (needed > capacity)
        MoveTo(std::max({needed, capacity > INT32_MAX / 2 ? INT32_MAX : capacity * 2, 4}));
    else
        Touch();
    if (!_block) return nullptr;
    auto* place = _block->Items() + size_t{_traits->size} * static_cast<size_t>(index);
    MoveItems(*_traits, place + size_t{_traits->size} * static_cast<size_t>(count), place, had - index);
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

void ListStorage::RemoveRange(int32_t index, int32_t count) {
    const int32_t had = Count();
    if (index < 0 || count < 0 || index > had - count) ThrowIndexOutOfRange();
    if (count == 0) return;
    Touch();
    const size_t size = _traits->size;
    auto* place = _block->Items() + size * static_cast<size_t>(index);
    // Destructors of the removed elements may use this list. So the elements are taken out first and destroyed last.
    const size_t bytes = size * static_cast<size_t>(count);
    if (_traits->destroy) {
        auto* removed = NewBlock(*_traits, count);
        MoveItems(*_traits, removed->Items(), place, count);
        removed->count = count;
        MoveItems(*_traits, place, place + bytes, had - index - count);
        _block->count = had - count;
        removed->Release();
    } else {
        MoveItems(*_traits, place, place + bytes, had - index - count);
        _block->count = had - count;
    }
}

void ListStorage::Exchange(ListStorage& other) {
    Touch();
    other.Touch();
    std::swap(_block, other._block);
}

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
