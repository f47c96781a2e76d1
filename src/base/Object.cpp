#include "base/Object.h"

#include <new>

#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

Object::~Object() = default;

String Object::ToString() const { return GetType().Name(); }

int32_t Object::GetHashCode() const {
    const auto address = reinterpret_cast<uintptr_t>(this) >> 4;
    return static_cast<int32_t>(address ^ (address >> 32));
}

bool RefCounts::TryAddRef() noexcept {
    int32_t count = strong.load(std::memory_order_relaxed);
    while (count > 0) {
        if (strong.compare_exchange_weak(count, count + 1, std::memory_order_acq_rel, std::memory_order_relaxed))
            return true;
    }
    return false;
}

void RefCounts::ReleaseWeak() noexcept {
    // If this is the last weak reference, no other thread can change the count. So free the block without the slower
    // subtraction.
    if (weak.load(std::memory_order_acquire) == 1 || weak.fetch_sub(1, std::memory_order_acq_rel) == 1)
        ::operator delete(this);
}

void Object::Destroy() const noexcept {
    auto& counts = Counts();
    // The destructor may create and drop references to this object, for example to unsubscribe from an event. Without
    // this line, dropping such a reference would destroy the object a second time. Weak references treat an object with
    // a negative count as destroyed.
    counts.strong.store(INT32_MIN / 2, std::memory_order_relaxed);
    const_cast<Object*>(this)->~Object();
    counts.ReleaseWeak();
}

void* Object::operator new(size_t size) {
    static_assert(sizeof(RefCounts) <= HeaderSize);
    auto* block = static_cast<char*>(::operator new(HeaderSize + size));
    new (block) RefCounts();
    return block + HeaderSize;
}

void Object::operator delete(void* object) noexcept {
    // Only called if a constructor throws. Objects with references are freed by Destroy().
    if (object) ::operator delete(static_cast<char*>(object) - HeaderSize);
}

}
